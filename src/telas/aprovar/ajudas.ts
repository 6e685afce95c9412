import type { ContextoDoControle } from '../../casca/contrato';
import { abrirPorCima, fecharPedido } from '../../casca/por-cima';
import { porNome } from '../../kit/acoes';
import { tituloDaAjuda } from '../../kit/ajuda-do-caixa';
import { deuCerto, naoDeu } from '../../kit/aviso';
import { ateOFim, esquecerRecusa, saindoDoApp } from '../../kit/em-curso';
import { html, type Marcacao, VAZIO } from '../../kit/marcacao';
import { criarSequencia } from '../../kit/vez';
import type { PedidoDeAjuda, Porta } from '../../porta/contrato';
import { falhaApp, recusadaDeVez } from '../../porta/resultado';
import { textoDoAvisoAjuda } from './ajuda';
import { listaAjudas } from './ajudas-visoes';
import { mudouALista, podeAprovar } from './lista';

export type ContextoDasAjudas = Pick<
  ContextoDoControle,
  'casca' | 'agora' | 'desenhar' | 'levantarToast' | 'ligada' | 'raiz'
> & {
  porta: Pick<Porta, 'ajudas'>;
  /** Whether notices of other stores than the open one come to this device. */
  avisamOutras(): boolean;
  /** A register's name, with its store's before it while all stores are shown together. */
  comLoja(caixa: string): string;
  /** Called after each "Atender", whatever the store has answered. */
  aoAtender(): void;
};

export const criarControleAjudas = (ctx: ContextoDasAjudas) => {
  const { casca, porta, desenhar } = ctx;
  let ajudas: PedidoDeAjuda[] = [];
  const vistas = new Set<string>();
  /** True until the first list has arrived. Its requests waited already at the login: they raise no toast. */
  let primeira = true;
  /** The store refuses the help requests to this person for the rest of the login: it is not asked again. */
  let recusada = false;
  /** Requests whose "Atender" is on its way. Several may be: one that hangs must not hold up an SOS. */
  const atendendo = new Set<string>();
  let destaque: string | null = null;
  /** The highlighted request still has to be scrolled into view: it may stand below the others. */
  let aMostrar = false;
  /** The request of a tapped notice, until the next list shows whether it is still waiting. */
  let procurada: string | null = null;
  /** The list did not have the request of the tapped notice. */
  let faltou = false;
  let erro: string | null = null;
  const { novaVez, descartarAntigas } = criarSequencia();

  const comLoja = (p: PedidoDeAjuda) => ({ ...p, caixa: ctx.comLoja(p.caixa) });

  const pode = () => !!porta.ajudas && !recusada && podeAprovar(ctx);

  const ler = async (sinal?: AbortSignal) => {
    if (!porta.ajudas || !pode()) return null;
    const vale = novaVez();
    try {
      const lista = await porta.ajudas.lista(sinal);
      if (!vale()) return null;
      // The highlighted request was opened from its notice: the person is looking at it and needs no toast.
      const nova = !primeira && lista.find(p => !vistas.has(p.requestId) && p.requestId !== destaque);
      primeira = false;
      const falta = procurada !== null && !lista.some(p => p.requestId === procurada);
      procurada = null;
      faltou ||= falta;
      const mudou = falta || mudouALista(ajudas, lista);
      for (const p of lista) vistas.add(p.requestId);
      ajudas = lista;
      if (!lista.some(p => p.requestId === destaque)) destaque = null;
      return { nova, mudou };
    } catch (falha) {
      if (vale()) recusada = recusadaDeVez(falha);
      return null;
    }
  };

  const atualizar = async (sinal?: AbortSignal) => {
    const lida = await ler(sinal);
    if (!lida || casca.fase !== 'app') return;
    const { nova, mudou } = lida;
    if (nova) ctx.levantarToast({ ...textoDoAvisoAjuda(comLoja(nova)), acao: `ajuda:${nova.requestId}` });
    if (mudou || nova) desenhar();
  };

  /** After a login, and after the store has changed the person's kind of profile: what was read before may not hold. */
  const entrar = () => {
    recusada = false;
    ajudas = [];
    primeira = true;
    descartarAntigas();
  };

  const atender = async (id: string) => {
    if (!porta.ajudas || atendendo.has(id)) return;
    const pedido = ajudas.find(p => p.requestId === id);
    atendendo.add(id);
    erro = null;
    desenhar();
    const r = await ateOFim(porta.ajudas.atender(id).catch(falhaApp));
    atendendo.delete(id);
    const titulo = pedido ? tituloDaAjuda(comLoja(pedido)) : 'pedido de ajuda';
    if (r.ok) {
      // A list that was asked for before this answer still has the request: drop it when it comes.
      descartarAntigas();
      ajudas = ajudas.filter(p => p.requestId !== id);
      if (destaque === id) destaque = null;
      fecharPedido(casca, id);
      casca.aviso = deuCerto(`Atendido: ${titulo}. O caixa vê que você está indo.`);
    } else {
      const listaNaTela = casca.sub ? casca.sub.t === 'ajudas' : casca.aba === 'aprovar';
      if (listaNaTela && ajudas.some(p => p.requestId === id)) erro = r.motivo;
      else casca.aviso = naoDeu(`${titulo}: ${r.motivo}`);
      // The list may lie over the person's own screen, but the refusal is in sight.
      if (!saindoDoApp(casca)) esquecerRecusa(r);
    }
    desenhar();
    ctx.aoAtender();
  };

  const mostrarDestaque = () => {
    const pedido = aMostrar && ctx.raiz.querySelector('.procurada');
    if (!pedido) return;
    aMostrar = false;
    pedido.scrollIntoView({ block: 'center' });
  };

  const limparErro = () => {
    erro = null;
    faltou = false;
  };

  const secao = () => html`
    ${faltou && ctx.avisamOutras() && html`<p class="atencao" role="status">Este pedido de ajuda já foi atendido ou é de outra loja.</p>`}
    ${listaAjudas(ajudas.map(comLoja), ctx.agora(), { atendendo, destaque, erro })}`;

  const abrir = (id: string) => {
    const { aba, sub, folha } = casca;
    // On the Aprovar tab the requests stand in view already: there is no other screen to come back to.
    if (aba !== 'aprovar' || sub || folha) abrirPorCima(casca, 'ajudas', id);
    casca.toast = null;
    destaque = id || null;
    aMostrar = true;
    procurada = destaque;
    limparErro();
    desenhar();
    // A list that was asked for before the tap may not have the new request yet: drop it, and ask again.
    descartarAntigas();
    void atualizar();
  };

  return {
    entrar,
    atualizar,
    numero: () => (pode() ? ajudas.length : 0),
    secao: (): Marcacao => (pode() ? secao() : VAZIO),
    abrir,
    montar: mostrarDestaque,
    limparErro,
    clique: porNome<[id?: string]>({ 'ajuda-atender': (id = '') => void atender(id) }),
  };
};
