import './aprovar.css';
import type { ContextoDoControle, PartesDaTela, Valor } from '../../casca/contrato';
import { abrirPorCima } from '../../casca/por-cima';
import { porNome } from '../../kit/acoes';
import { naoDeu } from '../../kit/aviso';
import { listaBuscando } from '../../kit/lista';
import { esc, html, type Marcacao } from '../../kit/marcacao';
import { criarSequencia } from '../../kit/vez';
import type { PedidoDeAprovacao, Porta } from '../../porta/contrato';
import type { Ausencia, FonteDosPedidos } from '../../porta/fonte-dos-pedidos';
import { FRASE_FUNCAO_DESLIGADA } from '../../porta/funcoes';
import { fraseDaFalha, semResposta } from '../../porta/resultado';
import { folhaConfirmar, folhaRecusar, telaAprovar, telaPedido } from './aprovar-visoes';
import { criarDecisao } from './decisao';
import type { FolhaDeAprovar, TelaDeAprovar } from './estado';
import { mudouALista, podeAprovar } from './lista';
import { nomeDaAcao, textoDoAviso } from './pedido';

export type ContextoDeAprovar = Pick<
  ContextoDoControle,
  'casca' | 'agora' | 'desenhar' | 'levantarToast' | 'ligada' | 'opcoes'
> & {
  porta: Pick<Porta, 'pedidos' | 'decidir'>;
  /** Puts what waits elsewhere beside what waits here. */
  comOutras?(daqui: FonteDosPedidos): FonteDosPedidos;
};

const AUSENTE: Readonly<Record<Ausencia | 'sem-direito', string>> = {
  'sem-direito': FRASE_FUNCAO_DESLIGADA,
  buscando: 'Buscando o pedido…',
  'sem-resposta': 'Sem resposta da loja agora. Tentando de novo…',
  acabou: 'Este pedido já foi decidido ou venceu.',
};
const ausente = (porque: keyof typeof AUSENTE) => html`<p class="nota">${esc(AUSENTE[porque])}</p>`;

export const criarControleAprovar = (ctx: ContextoDeAprovar) => {
  const { casca, porta, opcoes, desenhar } = ctx;
  const { novaVez, descartarAntigas } = criarSequencia();
  /** The store has not yet said what waits. What it names first was there before the entry: no news. */
  let primeira = true;
  /** Why the store's last word may be an old one. */
  let queixa: string | null = null;
  /** The request screen that a list asked for after its opening has answered: what it lacks is gone. */
  let conferida: TelaDeAprovar | null = null;

  const daqui: FonteDosPedidos = {
    lista: () => casca.pedidos,
    achar: id => {
      const pedido = casca.pedidos.find(p => p.requestId === id);
      if (pedido) return { pedido, decidir: (d, motivo) => porta.decidir(id, d, motivo), tirar: () => tirar(id) };
      if (conferida && conferida === casca.sub) return 'acabou';
      return queixa === null ? 'buscando' : 'sem-resposta';
    },
  };
  const fonte = ctx.comOutras?.(daqui) ?? daqui;
  const achar = (id: string) => {
    const achado = fonte.achar(id);
    return typeof achado === 'string' ? null : achado;
  };

  // ---- reading the requests ----

  /** Whoever came by a request's notice is looking at it. */
  const aVista = (id: string) => casca.sub?.t === 'pedido' && casca.sub.id === id;

  /** Whether that is another one than before. */
  const queixar = (motivo: string | null) => {
    const mudou = motivo !== queixa;
    queixa = motivo;
    return mudou;
  };

  /** Null when there is nothing to tell. */
  const ler = async (sinal?: AbortSignal) => {
    if (!podeAprovar(ctx)) {
      casca.pedidos = [];
      return null;
    }
    const vale = novaVez();
    const tela = casca.sub;
    let lista: PedidoDeAprovacao[];
    try {
      lista = await porta.pedidos(sinal);
    } catch (falha) {
      if (sinal?.aborted || !vale()) return null;
      return { mudou: queixar(semResposta(falha) ? AUSENTE['sem-resposta'] : fraseDaFalha(falha)) };
    }
    if (!vale()) return null;
    const voltou = queixar(null);
    const nova = !primeira && lista.find(p => !casca.avisados.has(p.requestId) && !aVista(p.requestId));
    const esperava = tela?.t === 'pedido' && tela !== conferida && !achar(tela.id);
    const mudou = voltou || primeira || esperava || mudouALista(casca.pedidos, lista);
    primeira = false;
    if (tela?.t === 'pedido') conferida = tela;
    for (const p of lista) casca.avisados.add(p.requestId);
    casca.pedidos = lista;
    // As the list names it: with its store, where all are shown.
    return { nova: nova && achar(nova.requestId)?.pedido, mudou };
  };

  const atualizar = async (sinal?: AbortSignal) => {
    const lida = await ler(sinal);
    if (!lida || casca.fase !== 'app') return;
    const { nova, mudou } = lida;
    if (nova) ctx.levantarToast({ ...textoDoAviso(nova), acao: `pedido:${nova.requestId}` });
    if (mudou || nova) desenhar();
  };

  /** Nothing was read yet of what this person may see. */
  const entrar = () => {
    casca.pedidos = [];
    primeira = true;
    queixa = null;
    // What is still on its way was asked for with other rights.
    descartarAntigas();
  };

  /** Decided: a list asked for before still has the request, so its turn is over. */
  const tirar = (id: string) => {
    descartarAntigas();
    casca.pedidos = casca.pedidos.filter(p => p.requestId !== id);
  };

  const { abrirFolha, confirmar, recusar } = criarDecisao({ ...ctx, achar });

  // ---- on screen ----

  const tela = (sub: TelaDeAprovar): PartesDaTela => {
    const achado = podeAprovar(ctx) ? fonte.achar(sub.id) : 'sem-direito';
    const p = typeof achado === 'string' ? null : achado.pedido;
    return {
      corpo: typeof achado === 'string' ? ausente(achado) : telaPedido(achado.pedido, ctx.agora()),
      titulo: 'Pedido de aprovação',
      subtitulo: p ? `${p.caixa} · ${p.operador}` : '',
      subtituloPeloFim: true,
      voltar: 'fechar-sub',
    };
  };

  const folha = (f: FolhaDeAprovar): Marcacao =>
    f.t === 'recusar' ? folhaRecusar(f.pedido, f) : folhaConfirmar(f.pedido, { ...f, biometria: opcoes.biometria });

  const abrirPedido = (id: string) => {
    abrirPorCima(casca, 'pedido', id);
    desenhar();
  };

  return {
    entrar,
    pode: () => podeAprovar(ctx),
    atualizar,
    /** From outside the list, which may not know the request yet. */
    abrir: (id: string) => {
      abrirPedido(id);
      void atualizar();
    },
    numero: () => fonte.lista().length,
    /** The first that waits in this store, in a few words. */
    primeira: () => {
      const [p] = casca.pedidos;
      return p ? `${p.caixa} · ${nomeDaAcao(p.acao).toLowerCase()}` : null;
    },
    lista: (): Marcacao => {
      // No request ever reaches this person: "none waits for you" would have them wait.
      if (!podeAprovar(ctx)) return ausente('sem-direito');
      const lista = fonte.lista();
      return primeira && !lista.length ? listaBuscando(html`Buscando os pedidos…`) : telaAprovar(lista, ctx.agora());
    },
    /** What the list has to say of itself: for who has no figures of the day, which would tell. */
    aviso: () => (queixa === null ? undefined : naoDeu(queixa)),
    tela,
    folha,
    clique: porNome<[id?: string]>({
      pedido: id => id && abrirPedido(id),
      aprovar: id => id && abrirFolha('confirmar', id),
      recusar: id => id && abrirFolha('recusar', id),
      confirmar: id => id && void confirmar(id),
    }),
    enviar: (form: string, valor: Valor, elemento: HTMLFormElement) => {
      if (form !== 'recusar') return false;
      void recusar(elemento.dataset.pedido ?? '', valor('motivo').trim() || null);
      return true;
    },
  };
};
