import './sino.css';
import type { ContextoDoControle, Valor } from '../../casca/contrato';
import { perfilSomenteCobranca, perfilSomenteEntregas } from '../../casca/perfis';
import { porNome } from '../../kit/acoes';
import type { Marcacao } from '../../kit/marcacao';
import { FalhaDaLoja, fraseDaFalha } from '../../porta/resultado';
import { folhaAlertas, type SangriaPedida } from './alertas-visoes';
import type { AbaDoSino, AlertaDoSino, PortaDoSino, RumoDoAlerta } from './contrato';
import type { FolhaDoSino, FolhaDosAlertas, FolhasDoSino, PassoDoSino } from './estado';
import { criarListas } from './listas';
import { criarMeusAlertas } from './meus-alertas';
import { folhaAlertaDetalhe, folhaSino } from './sino-visoes';

export type ContextoDoSino = Pick<
  ContextoDoControle,
  'casca' | 'agora' | 'desenhar' | 'ligada' | 'caminhoDoAlerta' | 'raiz'
> & {
  porta: PortaDoSino;
  sangrias(): readonly SangriaPedida[];
  /** The approval request that has waited longest, in words: register and action. */
  aprovacao(): string | null;
  /** The open store's name for people who have several: they get the alerts of all of them on this device. */
  loja(): string | null;
  /** Whether notices of other stores than the open one come to this device. */
  avisamOutras(): boolean;
};

const ABAS: readonly AbaDoSino[] = ['NEW', 'DONE'];
const frase = (falha: unknown) => fraseDaFalha(falha, 'Não deu para falar com a loja agora.');

/** The bell: what happens in the shop that somebody who is not there should know, and the way to it. */
export const criarControleSino = (ctx: ContextoDoSino) => {
  const { casca, agora, desenhar, raiz, porta } = ctx;
  const listas = criarListas(ctx);
  const ajustes = criarMeusAlertas(ctx);
  /** This store has no bell, as it said once. It is not asked again until the next login. */
  let semSino = false;

  const podeVer = () =>
    ctx.ligada('alertas.ver') && !perfilSomenteEntregas(casca.pessoa) && !perfilSomenteCobranca(casca.pessoa);

  // ---- a store without the bell ----

  const abrirAlertas = async () => {
    const folha: FolhaDosAlertas = { t: 'alertas', numeros: 'lendo' };
    casca.folha = folha;
    casca.aviso = null;
    desenhar();
    const numeros = await porta.alertas().catch(falha => ({ erro: frase(falha) }));
    if (casca.folha !== folha) return;
    folha.numeros = numeros;
    desenhar();
  };

  /** The store has just said that it has no bell. Whoever has the bell open sees the plain list of alerts instead. */
  const tirarSino = () => {
    semSino = true;
    const nosAjustes = casca.sub?.t === 'meus-alertas';
    if (nosAjustes) casca.sub = null;
    if (nosAjustes || casca.folha?.t === 'sino' || casca.folha?.t === 'sino-det') void abrirAlertas();
    else desenhar();
  };

  const ler = async (aba: AbaDoSino) => {
    try {
      await listas.ler(aba);
    } catch (falha) {
      if (falha instanceof FalhaDaLoja && falha.reason === 'ROUTE_NOT_ALLOWED') tirarSino();
      throw falha;
    }
  };

  // ---- the lists ----

  const mostrar = (folha: FolhaDoSino, passo: PassoDoSino) => {
    if (casca.folha !== folha) return;
    folha.passo = passo;
    desenhar();
  };

  /** Reads the open list. After a tapped notice: one list after the other, until its alert is found. */
  const carregar = async (folha: FolhaDoSino) => {
    const { procurado } = folha;
    const lendo: PassoDoSino = { passo: 'lendo' };
    // Meanwhile "mark all as seen" may have failed: that message stays.
    const acabar = (passo: PassoDoSino) => mostrar(folha, folha.passo === lendo ? passo : folha.passo);
    mostrar(folha, lendo);
    try {
      for (const aba of procurado === null ? [folha.aba] : ABAS) {
        await ler(aba);
        // The person has closed the bell meanwhile: no alert opens over what they do now.
        if (casca.folha !== folha) return;
        const achado = procurado !== null && listas.de(aba)?.items.find(a => a.alertId === procurado);
        if (achado) return abrirAlerta(folha.aba, achado);
      }
      folha.procurado = null;
      acabar({ passo: procurado === null ? 'lida' : 'sumiu' });
    } catch (falha) {
      acabar({ passo: 'falhou', motivo: frase(falha), tentar: 'sn-atualizar' });
    }
  };

  const abrirSino = (aba: AbaDoSino, procurado: string | null = null) => {
    // Back from an alert the whole list is drawn at once, so that it can stand where it was left.
    const inteira = casca.folha?.t === 'sino-det';
    const folha: FolhaDoSino = { t: 'sino', aba, procurado, passo: { passo: 'lendo' }, inteira };
    casca.folha = folha;
    casca.aviso = null;
    void carregar(folha);
  };

  /** The bell opens on top, also where it lies below a register's request already. */
  const abrirNoTopo = (procurado: string | null = null) => {
    casca.folha = null;
    if (semSino) void abrirAlertas();
    else abrirSino('NEW', procurado);
  };

  const trocarAba = (aba: AbaDoSino) => {
    abrirSino(aba);
    raiz.querySelector('.folha')?.scrollTo(0, 0);
  };

  const contarSino = async () => {
    if (semSino || casca.fase !== 'app' || !podeVer()) return;
    try {
      await ler('NEW');
    } catch {
      // The bell keeps the number that it shows.
      return;
    }
    const { folha } = casca;
    // The sheet said that the list did not come: now it has. A failed "mark all as seen" is another matter, and stays.
    const semLista = folha?.t === 'sino' && folha.passo.passo === 'falhou' && folha.passo.tentar === 'sn-atualizar';
    if (semLista && folha.aba === 'NEW' && folha.procurado === null) folha.passo = { passo: 'lida' };
    desenhar();
  };

  const marcarTodosVistos = async (folha: FolhaDoSino) => {
    const marcando = listas.marcar({ all: true });
    mostrar(folha, { passo: 'lida' });
    try {
      await marcando;
    } catch (falha) {
      return mostrar(folha, { passo: 'falhou', motivo: frase(falha), tentar: 'sn-vistos' });
    }
    await carregar(folha);
  };

  // ---- one alert ----

  const abrirAlerta = (aba: AbaDoSino, a: AlertaDoSino) => {
    casca.folha = { t: 'sino-det', aba, a };
    // If the store does not take the mark, the alert is drawn as unseen again.
    if (!a.seenAt && !a.resolvedAt) listas.marcar({ alertIds: [a.alertId] }).catch(desenhar);
    desenhar();
  };

  const irAte = (alerta: RumoDoAlerta) => {
    const ir = ctx.caminhoDoAlerta(alerta);
    if (!ir) return;
    casca.folha = null;
    casca.aviso = null;
    ir();
    desenhar();
  };

  const naFolha = (faz: (folha: FolhaDoSino) => unknown) => casca.folha?.t === 'sino' && faz(casca.folha);

  const clique = porNome<[arg?: string]>({
    'sn-aba': aba => (aba === 'NEW' || aba === 'DONE') && trocarAba(aba),
    'sn-atualizar': () => naFolha(carregar),
    'sn-vistos': () => naFolha(marcarTodosVistos),
    'sn-abrir': id =>
      naFolha(({ aba }) => {
        const a = listas.de(aba)?.items.find(a => a.alertId === id);
        if (a) abrirAlerta(aba, a);
      }),
    'sn-voltar': () => abrirSino(casca.folha?.t === 'sino-det' ? casca.folha.aba : 'NEW'),
    'sn-ir': () => casca.folha?.t === 'sino-det' && irAte(casca.folha.a),
    'sn-meus': (kind = '') => ajustes.abrir(kind || null),
    'al-atualizar': abrirAlertas,
    'al-fluxo': () => irAte({ kind: '', target: 'CASH_FLOW', targetId: null }),
    'al-estoque': () => irAte({ kind: '', target: 'STOCK_NEGATIVE', targetId: null }),
    'al-contas': () => irAte({ kind: '', target: 'PAYABLES', targetId: 'VENCIDAS' }),
  });

  const folha = (f: FolhasDoSino): Marcacao | null => {
    switch (f.t) {
      case 'sino':
        return folhaSino(f, listas.de(f.aba), agora(), ctx.loja(), ctx.avisamOutras());
      case 'sino-det':
        return folhaAlertaDetalhe(f.a, agora(), ctx.caminhoDoAlerta(f.a) !== null, ctx.loja());
      case 'alertas':
        return folhaAlertas(f, {
          sangrias: ctx.sangrias(),
          aprovacoes: casca.pedidos.length,
          aprovacao: ctx.aprovacao(),
          avisos: casca.painel?.alertas ?? [],
          vai: target => ctx.caminhoDoAlerta({ kind: '', target, targetId: null }) !== null,
        });
      default:
        return ajustes.folha(f);
    }
  };

  return {
    contarSino,
    /** How many alerts are unseen. Undefined before the first answer, and where the store has no bell. */
    numero: () => (semSino ? undefined : listas.de('NEW')?.unseenCount),
    abrir: () => abrirNoTopo(),
    abrirAjustes: () => (semSino ? void abrirAlertas() : ajustes.abrir(null)),
    /** Opens what a tapped notice leads to. That of the morning's summary names no single alert: it opens the list. */
    abrirAviso: (id: string) => {
      if (!podeVer()) return;
      casca.toast = null;
      abrirNoTopo(id === 'resumo' || !id ? null : id);
    },
    tela: ajustes.tela,
    folha,
    montar: () => {
      ajustes.montar();
      const { folha } = casca;
      if (folha?.t !== 'sino' || folha.inteira || !listas.de(folha.aba)) return;
      folha.inteira = true;
      requestAnimationFrame(() => setTimeout(desenhar));
    },
    clique: (acao: string, arg?: string) => clique(acao, arg) || ajustes.clique(acao, arg),
    enviar: (form: string, valor: Valor) => ajustes.enviar(form, valor),
  };
};
