import type { ContextoDoControle } from '../../casca/contrato';
import { abrirPorCima, fecharPedido } from '../../casca/por-cima';
import { porNome } from '../../kit/acoes';
import { tituloDaAjuda } from '../../kit/ajuda-do-caixa';
import { deuCerto, naoDeu } from '../../kit/aviso';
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
  /** There are other stores, whose notices come to this device too. */
  variasLojas(): boolean;
  /** A register's name, with its store's before it while all stores are shown together. */
  comLoja(caixa: string): string;
  /** The store was asked, whatever it answered. */
  aoAtender(): void;
};

export const criarControleAjudas = (ctx: ContextoDasAjudas) => {
  const { casca, porta, desenhar } = ctx;
  let ajudas: PedidoDeAjuda[] = [];
  const vistas = new Set<string>();
  /** The store has not yet said who waits. Whom it names first waited before the entry: no news. */
  let primeira = true;
  /** The store keeps the help requests from this person for as long as the login lasts. */
  let recusada = false;
  /** On their way to the store, side by side: one that hangs must not hold up an SOS. */
  const atendendo = new Set<string>();
  let destaque: string | null = null;
  /** The highlighted one still has to be brought into view: below the others it could stand out of sight. */
  let aMostrar = false;
  /** What a tapped notice asked for, until the store has told who waits. */
  let procurada: string | null = null;
  /** It was not among them. */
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
      // Whoever came by its notice is looking at it.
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

  /** Nothing was read yet of what this person may see. */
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
    const r = await porta.ajudas.atender(id).catch(falhaApp);
    atendendo.delete(id);
    const titulo = pedido ? tituloDaAjuda(comLoja(pedido)) : 'pedido de ajuda';
    if (r.ok) {
      // A list asked for before this still has the request: its turn is over.
      descartarAntigas();
      ajudas = ajudas.filter(p => p.requestId !== id);
      if (destaque === id) destaque = null;
      fecharPedido(casca, id);
      casca.aviso = deuCerto(`Atendido: ${titulo}. O caixa vê que você está indo.`);
    } else if (ajudas.some(p => p.requestId === id)) erro = r.motivo;
    else casca.aviso = naoDeu(`${titulo}: ${r.motivo}`);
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
    ${faltou && ctx.variasLojas() && html`<p class="atencao" role="status">Este pedido de ajuda já foi atendido ou é de outra loja.</p>`}
    ${listaAjudas(ajudas.map(comLoja), ctx.agora(), { atendendo, destaque, erro })}`;

  const abrir = (id: string) => {
    const { aba, sub, folha } = casca;
    // On their own tab there is nothing to come back to.
    if (aba !== 'aprovar' || sub || folha) abrirPorCima(casca, 'ajudas', id);
    casca.toast = null;
    destaque = id || null;
    aMostrar = true;
    procurada = destaque;
    limparErro();
    desenhar();
    // A list asked for before this may not have it yet.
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
