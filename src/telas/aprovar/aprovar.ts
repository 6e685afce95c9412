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
import { SE_FOR_DE_OUTRA } from '../../porta/frases';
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
  /** Adds the requests of the person's other stores to those of the open one. */
  comOutras?(daqui: FonteDosPedidos): FonteDosPedidos;
};

const ACABOU = 'Este pedido já foi decidido ou venceu.';
const AUSENTE: Readonly<Record<Ausencia | 'sem-direito', string>> = {
  'sem-direito': FRASE_FUNCAO_DESLIGADA,
  buscando: 'Buscando o pedido…',
  'sem-resposta': 'Sem resposta da loja agora. Tentando de novo…',
  acabou: ACABOU,
  desconhecido: `${ACABOU} ${SE_FOR_DE_OUTRA}`,
};
const ausente = (porque: keyof typeof AUSENTE) => html`<p class="nota">${esc(AUSENTE[porque])}</p>`;

export const criarControleAprovar = (ctx: ContextoDeAprovar) => {
  const { casca, porta, opcoes, desenhar } = ctx;
  const { novaVez, descartarAntigas } = criarSequencia();
  /** True until the first list has arrived. Its requests waited already at the login: they raise no toast. */
  let primeira = true;
  /** Why the last reading failed, so that the list may be out of date; null when it succeeded. */
  let queixa: string | null = null;
  /** The open request screen, once a list asked for after its opening has arrived: a request missing there is over. */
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

  /** The person is looking at this request already, as after a tap on its notice: it needs no toast. */
  const aVista = (id: string) => casca.sub?.t === 'pedido' && casca.sub.id === id;

  /** Keeps why the reading failed. True when that has changed since the last reading. */
  const queixar = (motivo: string | null) => {
    const mudou = motivo !== queixa;
    queixa = motivo;
    return mudou;
  };

  /** Reads the requests. Null when there is no answer that counts. */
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
    // The request as `achar` gives it: with the store's name before the register's while all stores are shown.
    return { nova: nova && achar(nova.requestId)?.pedido, mudou };
  };

  const atualizar = async (sinal?: AbortSignal) => {
    const lida = await ler(sinal);
    if (!lida || casca.fase !== 'app') return;
    const { nova, mudou } = lida;
    if (nova) ctx.levantarToast({ ...textoDoAviso(nova), acao: `pedido:${nova.requestId}` });
    if (mudou || nova) desenhar();
  };

  /** After a login, and after the store has changed the person's kind of profile: what was read before may not hold. */
  const entrar = () => {
    casca.pedidos = [];
    primeira = true;
    queixa = null;
    // Lists that are still on their way were asked for with the former rights.
    descartarAntigas();
  };

  /** Takes a decided request out. A list that was asked for before the decision still has it, and is dropped. */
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
    /** Opens a request from a notice or a toast: the list may not have it yet, so it is read again. */
    abrir: (id: string) => {
      abrirPedido(id);
      void atualizar();
    },
    numero: () => fonte.lista().length,
    /** The first request of this store, in a few words. */
    primeira: () => {
      const [p] = casca.pedidos;
      return p ? `${p.caixa} · ${nomeDaAcao(p.acao).toLowerCase()}` : null;
    },
    lista: (): Marcacao => {
      // This person never gets a request: "none is waiting for you" would let them expect one.
      if (!podeAprovar(ctx)) return ausente('sem-direito');
      const lista = fonte.lista();
      return primeira && !lista.length ? listaBuscando(html`Buscando os pedidos…`) : telaAprovar(lista, ctx.agora());
    },
    /**
     * Says that the list may be out of date. It is for people who don't see the day's figures, which would say it too.
     */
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
