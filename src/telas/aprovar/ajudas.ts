import type { ContextoDoControle } from '../../casca/contrato';
import { irPara } from '../../casca/ir-para';
import { porNome } from '../../kit/acoes';
import { type Marcacao, VAZIO } from '../../kit/marcacao';
import { criarSequencia } from '../../kit/vez';
import type { PedidoDeAjuda, Porta } from '../../porta/contrato';
import { falhaApp, recusadaDeVez } from '../../porta/resultado';
import { textoDoAvisoAjuda, tituloDaAjuda } from './ajuda';
import { listaAjudas } from './ajudas-visoes';
import { mudouALista } from './lista';

export type ContextoDasAjudas = Pick<
  ContextoDoControle,
  'estado' | 'agora' | 'desenhar' | 'atualizarSoAvisos' | 'levantarToast' | 'ligada' | 'raiz'
> & { porta: Pick<Porta, 'ajudas'> };

export const criarControleAjudas = (ctx: ContextoDasAjudas) => {
  const { estado, porta, desenhar } = ctx;
  let ajudas: PedidoDeAjuda[] = [];
  const vistas = new Set<string>();
  /** The store keeps the help requests from this person for as long as the login lasts. */
  let recusada = false;
  let atendendo: string | null = null;
  let destaque: string | null = null;
  let erro: string | null = null;
  const { novaVez, descartarAntigas } = criarSequencia();

  const pode = () =>
    !!porta.ajudas && !recusada && !!estado.pessoa?.modulos.includes('APROVAR') && ctx.ligada('aprovar');

  const naAba = () => estado.fase === 'app' && estado.aba === 'aprovar' && !estado.sub && !estado.folha;

  /** What the store now lists that it did not before. */
  const ler = async () => {
    if (!porta.ajudas || !pode()) return null;
    const vale = novaVez();
    try {
      const lista = await porta.ajudas.lista();
      if (!vale()) return null;
      const novas = lista.filter(p => !vistas.has(p.requestId));
      const mudou = mudouALista(ajudas, lista);
      for (const p of lista) vistas.add(p.requestId);
      ajudas = lista;
      if (!lista.some(p => p.requestId === destaque)) destaque = null;
      return { novas, mudou };
    } catch (falha) {
      if (vale()) recusada = recusadaDeVez(falha);
      return null;
    }
  };

  const atualizar = async () => {
    const lida = await ler();
    if (!lida || estado.fase !== 'app') return;
    const [nova] = lida.novas;
    if (nova) ctx.levantarToast({ ...textoDoAvisoAjuda(nova), acao: `ajuda:${nova.requestId}` });
    if (lida.mudou && naAba()) desenhar();
    else if (nova || lida.mudou) ctx.atualizarSoAvisos();
  };

  const entrar = async () => {
    recusada = false;
    ajudas = [];
    descartarAntigas();
    await ler();
  };

  const atender = async (id: string) => {
    if (!porta.ajudas || atendendo !== null) return;
    const pedido = ajudas.find(p => p.requestId === id);
    atendendo = id;
    erro = null;
    desenhar();
    const r = await porta.ajudas.atender(id).catch(falhaApp);
    atendendo = null;
    if (r.ok) {
      // A list asked for before this still has the request: its turn is over.
      descartarAntigas();
      ajudas = ajudas.filter(p => p.requestId !== id);
      if (destaque === id) destaque = null;
      estado.aviso = `Atendido: ${pedido ? tituloDaAjuda(pedido) : 'pedido de ajuda'}. O caixa vê que você está indo.`;
    } else erro = r.motivo;
    desenhar();
  };

  /** Below the withdrawals and the other requests it could stand out of sight. */
  const mostrarDestaque = () => {
    const pedido = ctx.raiz.querySelector('.procurada');
    pedido?.scrollIntoView({ block: 'center' });
    return pedido !== null;
  };

  const abrir = async (id: string) => {
    irPara(estado, 'aprovar');
    destaque = id || null;
    erro = null;
    desenhar();
    const aVista = mostrarDestaque();
    // A list asked for before this may not have it yet.
    descartarAntigas();
    await atualizar();
    if (!naAba()) return;
    desenhar();
    if (!aVista) mostrarDestaque();
  };

  return {
    entrar,
    atualizar,
    numero: () => (pode() ? ajudas.length : 0),
    secao: (): Marcacao => (pode() ? listaAjudas(ajudas, ctx.agora(), { atendendo, destaque, erro }) : VAZIO),
    abrir: (id: string) => void abrir(id),
    limparErro: () => {
      erro = null;
    },
    clique: porNome<[id?: string]>({ 'ajuda-atender': (id = '') => void atender(id) }),
  };
};
