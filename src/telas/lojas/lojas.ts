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
  /** The open store's day, which its own feature reads. */
  inicio: { podePainel(): boolean; recusa(): string | null; atualizarPainel(): unknown };
  podeAprovar(): boolean;
};

/** What the stores answer in one round is shown together, unless that takes longer. */
const JUNTAS_MS = 2000;

/** All stores at one glance, for whoever may see the whole day of more than one. */
export const criarControleLojas = (ctx: ContextoDasLojas) => {
  const { casca, porta, desenhar } = ctx;
  const vista = criarVista();
  /** Null until the first listing; empty where the other stores are shut to who is in. */
  let lista: readonly LojaPareada[] | null = null;
  let listando: Promise<void> | null = null;
  /** The Home waits to know whether it is one store's: it does not change under a finger. */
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
    // A choice goes by its place in the list: the sheet never shows an older one.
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

  const respostaDaqui = (): Resposta => {
    if (casca.lojaFora !== 'nao') return { tipo: 'calada' };
    const motivo = ctx.inicio.recusa();
    if (motivo) return { tipo: 'recusa', motivo };
    return { tipo: casca.painel ? 'certa' : 'nenhuma' };
  };

  /** The open store is not read twice: its figures and its requests are the shell's own. */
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
    semLista: () => lista === null && permitido(),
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
      // The list before this one still holds. Where it is refused there is no other store to ask.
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

  const verSoUma = () => {
    vista.escolher('LOJA');
    verInicio();
    void ctx.inicio.atualizarPainel();
  };

  const como = (larga: boolean) => ({ agora: ctx.agora(), ocultar: casca.ocultar, larga });

  return {
    entrar,
    listar,
    atualizar: () => (lista ? atualizar() : listar()),
    esperando: () => esperando,
    /** It will most likely be the Home of all stores: what only that of one has would come and go. */
    esperandoTodas: () => esperando && vista.conhecida(),
    varias,
    todas,
    /** The open store's name, for who might take it for another one. */
    aberta: () => (varias() ? nomeDaAberta() : null),
    comOutras: pedidos.comOutras,
    /** Puts the open store's name before a register's, where those of other stores are shown too. */
    comLoja: (caixa: string) => (todas() ? `${nomeDaAberta()} · ${caixa}` : caixa),
    /** The halves of the Home, where it is that of all stores. */
    partes: (larga: boolean) => (todas() ? partesTodas(lojas(), como(larga)) : null),
    /** Above the requests it takes one line: somebody may be waiting below it. */
    quadro: () => (todas() ? quadroSangriaTodas(lojas(), true) : null),
    folha: (larga: boolean): Marcacao => folhaSeletorLojas(lojas(), todas(), ctx.agora(), larga),
    botao: () => {
      if (!varias()) return null;
      // Any other screen is of the open store alone.
      const deTodas = todas() && !casca.sub && (casca.aba === 'inicio' || casca.aba === 'aprovar');
      return botaoSeletorLojas(deTodas ? 'Todas as lojas' : nomeDaAberta());
    },
    listadas: () => lista ?? [],
    /** By its place in the list. */
    loja: (i: number) => lista?.[i],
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
