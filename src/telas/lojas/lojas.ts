import './lojas.css';
import type { ContextoDoControle } from '../../casca/contrato';
import { porNome } from '../../kit/acoes';
import { semEsperarMuito } from '../../kit/espera';
import type { Marcacao } from '../../kit/marcacao';
import type { LojaPareada, Porta } from '../../porta/contrato';
import { inicioRestrito } from '../../porta/funcoes';
import { FalhaDaLoja } from '../../porta/resultado';
import type { DadosDaLoja, Resposta } from './estado';
import { partesTodas, quadroSangriaTodas } from './inicio-visoes';
import { criarLeituras } from './leituras';
import { criarPedidosDasLojas } from './pedidos';
import { botaoSeletorLojas, folhaSeletorLojas } from './seletor-visoes';
import { criarVista } from './vista';

export type ContextoDasLojas = Pick<ContextoDoControle, 'casca' | 'agora' | 'desenhar' | 'ligada'> & {
  porta: Pick<Porta, 'lojas'>;
  /** The Home's own feature, which reads the open store's day. */
  inicio: { podePainel(): boolean; recusa(): string | null; atualizarPainel(): unknown };
  podeAprovar(): boolean;
};

/**
 * The stores' answers are drawn together, so that the Home does not jump at each; after this time with what has come.
 */
const JUNTAS_MS = 2000;

/** All stores on one Home, for people who may see the whole day of more than one. */
export const criarControleLojas = (ctx: ContextoDasLojas) => {
  const { casca, porta, desenhar } = ctx;
  const vista = criarVista();
  /**
   * The person's stores. Null until they were listed for the first time; empty if this person has no access to the
   * other ones.
   */
  let lista: readonly LojaPareada[] | null = null;
  let listando: Promise<void> | null = null;
  /** All stores that this device has, as of the last tapped notice. */
  let doAparelho: readonly LojaPareada[] = [];
  /**
   * It is not known yet whether the person has several stores. The Home waits, so that it does not change under a
   * finger.
   */
  let esperando = false;

  const permitido = () =>
    porta.lojas !== undefined && ctx.ligada('lojas.minhas') && !inicioRestrito(casca.pessoa) && ctx.inicio.podePainel();
  const varias = () => lista !== null && lista.length > 1 && permitido();
  const todas = () => varias() && vista.atual() === 'TODAS';
  const nomeDaAberta = () => lista?.find(l => l.atual)?.nome ?? '';

  // ---- what is shown of them ----

  let espera: ReturnType<typeof setTimeout> | undefined;
  let pedidosNaTela = 0;
  const mostrar = () => {
    clearTimeout(espera);
    espera = undefined;
    if (casca.fase !== 'app') return;
    const { aba, sub, folha } = casca;
    const naTela = sub ? 'sobre' in sub : aba === 'inicio' || aba === 'aprovar';
    // The sheet's buttons name a store by its place in the list, so the open sheet is drawn anew with each new list.
    const aVista = folha ? folha.t === 'lojas-seletor' : naTela;
    const esperam = leituras.todas().reduce((soma, d) => soma + d.pedidos.length, 0);
    if (aVista || esperam !== pedidosNaTela) desenhar();
    pedidosNaTela = esperam;
  };

  const mudou = () => {
    if (!leituras.chegando()) return mostrar();
    espera ??= setTimeout(mostrar, JUNTAS_MS);
  };

  const leituras = criarLeituras({
    daLoja: id => porta.lojas?.daLoja(id) ?? null,
    comPainel: todas,
    comPedidos: ctx.podeAprovar,
    mudou,
  });

  /**
   * Whether this device has stores that this login can't ask: another company's, or all others while somebody else than
   * the device's owner is in. Their notices come here too.
   */
  const temAlheias = () => doAparelho.some(l => !l.atual && !leituras.de(l.id));

  const respostaDaqui = (): Resposta => {
    if (casca.lojaFora !== 'nao') return { tipo: 'calada' };
    const motivo = ctx.inicio.recusa();
    if (motivo) return { tipo: 'recusa', motivo };
    return { tipo: casca.painel ? 'certa' : 'nenhuma' };
  };

  /** The open store's figures and requests are taken from the shell, which reads them anyway. */
  const daqui = (loja: LojaPareada): DadosDaLoja => ({
    loja,
    painel: casca.painel,
    pedidos: casca.pedidos,
    resposta: respostaDaqui(),
  });

  const lojas = (): DadosDaLoja[] => (lista ?? []).flatMap(l => (l.atual ? daqui(l) : (leituras.de(l.id) ?? [])));

  const pedidos = criarPedidosDasLojas({
    casca,
    porta,
    leituras,
    lojas,
    varias,
    todas,
    semDona: () => {
      if (lista === null && permitido()) return 'buscando';
      return temAlheias() ? 'desconhecido' : 'acabou';
    },
  });

  // ---- reading ----

  const ler = async () => {
    const { lojas } = porta;
    if (!lojas || !permitido()) return;
    try {
      const listadas = await lojas.listar();
      const pode = listadas.length < 2 || (await lojas.mesmaPessoa());
      lista = pode ? listadas : [];
      if (varias()) vista.escolher(vista.atual());
      leituras.listar(lista);
      atualizar();
      mudou();
    } catch (falha) {
      // Without an answer the former list still holds. A refusal means that this person has no other stores.
      const recusada = falha instanceof FalhaDaLoja && falha.status >= 400 && falha.status < 500;
      if (!recusada) return;
      lista ??= [];
      mudou();
    }
  };

  const listar = () => {
    listando ??= ler().finally(() => {
      listando = null;
    });
    return listando;
  };

  const verAparelho = async () => {
    const { lojas } = porta;
    const listas = await Promise.allSettled([lojas?.listar(), lojas?.salvas?.listar()]);
    doAparelho = listas.flatMap(l => (l.status === 'fulfilled' && l.value) || []);
    if (temAlheias()) desenhar();
  };

  const atualizar = () => {
    if (todas() || pedidos.procurando()) leituras.atualizar();
  };

  const entrar = () => {
    esperando = permitido() && vista.atual() === 'TODAS';
    if (esperando)
      void semEsperarMuito(listar()).then(() => {
        esperando = false;
        desenhar();
      });
  };

  // ---- choosing ----

  const verInicio = () => {
    casca.aba = 'inicio';
    casca.sub = null;
    casca.folha = null;
    casca.aviso = null;
    desenhar();
  };

  const verTodas = () => {
    vista.escolher('TODAS');
    verInicio();
    atualizar();
  };

  const soUma = () => vista.escolher('LOJA');
  const verSoUma = () => {
    soUma();
    verInicio();
    void ctx.inicio.atualizarPainel();
  };

  const como = (larga: boolean) => ({ agora: ctx.agora(), ocultar: casca.ocultar, larga });

  return {
    entrar,
    listar,
    atualizar: () => (lista ? atualizar() : listar()),
    esperando: () => esperando,
    /**
     * Most likely the Home of all stores is about to open, for this person has had several before. What only the Home of
     * one store has is not drawn meanwhile: it would go again at once.
     */
    esperandoTodas: () => esperando && vista.conhecida(),
    varias,
    todas,
    /** A notice was tapped: finds out whether it may be of a store that this login can't ask. */
    verAparelho,
    /** Whether notices of other stores than the open one come to this device. */
    avisamOutras: () => varias() || temAlheias(),
    /** The open store's name for people who have several; null for all others. */
    aberta: () => (varias() ? nomeDaAberta() : null),
    comOutras: pedidos.comOutras,
    /** Puts the open store's name before a register's, where those of other stores are shown too. */
    comLoja: (caixa: string) => (todas() ? `${nomeDaAberta()} · ${caixa}` : caixa),
    /** The two halves of the Home of all stores; null while the Home shows one store. */
    partes: (larga: boolean) => (todas() ? partesTodas(lojas(), como(larga)) : null),
    /** The withdrawals above the list of requests, in one line: the cashiers who wait in that list come first. */
    quadro: () => (todas() ? quadroSangriaTodas(lojas(), true) : null),
    folha: (larga: boolean): Marcacao => folhaSeletorLojas(lojas(), todas(), ctx.agora(), larga),
    botao: () => {
      if (!varias()) return null;
      // Home and Aprovar can show all stores. Every other screen is about the open one.
      const deTodas = todas() && !casca.sub && (casca.aba === 'inicio' || casca.aba === 'aprovar');
      return botaoSeletorLojas(deTodas ? 'Todas as lojas' : nomeDaAberta());
    },
    listadas: () => lista ?? [],
    /** The store at this place in the list. */
    loja: (i: number) => lista?.[i],
    /** The Home will show only the open store. */
    soUma,
    verSoUma,
    montar: pedidos.procurar,
    clique: porNome<[arg?: string]>({
      'lojas-seletor': () => {
        if (!varias()) return;
        casca.folha = { t: 'lojas-seletor' };
        desenhar();
      },
      'lojas-vista': verTodas,
    }),
  };
};
