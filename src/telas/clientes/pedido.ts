import type { PartesDaTela } from '../../casca/contrato';
import { type Aviso, deuCerto, naoDeu } from '../../kit/aviso';
import { ateOFim } from '../../kit/em-curso';
import { mudando } from '../../kit/em-dia';
import type { Marcacao } from '../../kit/marcacao';
import { SE_FOR_DE_OUTRA } from '../../porta/frases';
import type { PedidoDeFoto } from './contrato';
import type { FotoPedida, TelaDaFotoPedida } from './estado';
import type { ContextoDosClientes } from './formulario';
import { cartaoDaFoto, telaFotoApp } from './pedido-visoes';
import { criarRetrato, fotoDaUrl } from './retrato';

const ACABOU = 'Este pedido de foto já foi atendido ou venceu.';

/** The back office asks whoever stands beside a customer for a photo. It goes straight to the customer's record. */
export const criarPedidoDeFoto = (ctx: ContextoDosClientes) => {
  const { casca, desenhar } = ctx;
  const { crediario } = ctx.porta;
  /** The open requests, as the store last sent them. */
  let pedidos: PedidoDeFoto[] = [];

  const naTela = () => (casca.sub?.t === 'foto-cliente' ? casca.sub : null);
  const retrato = criarRetrato(ctx, 'cr', () => naTela()?.p.retrato ?? null);

  const lerPedidos = async () => {
    const r = await crediario.pedidosFoto();
    if (r.ok) pedidos = r.data.filter(p => p.state === 'ABERTO');
    return r;
  };
  const acharPedido = (requestId: string) => pedidos.find(p => p.requestId === requestId) ?? null;

  // ---- opening and leaving ----

  const avisar = (aviso: Aviso | null) => {
    casca.aviso = aviso;
    desenhar();
  };

  /** Back to the screen that was open before. */
  const sair = ({ volta }: TelaDaFotoPedida, aviso: Aviso | null) => {
    casca.sub = volta;
    avisar(aviso);
  };

  const buscar = async (tela: TelaDaFotoPedida) => {
    const { p } = tela;
    p.falhou = null;
    desenhar();
    const r = await lerPedidos();
    if (naTela() !== tela) return desenhar();
    p.pedido = acharPedido(p.requestId);
    if (r.ok && !p.pedido) return sair(tela, naoDeu(ctx.avisamOutras() ? `${ACABOU} ${SE_FOR_DE_OUTRA}` : ACABOU));
    if (!r.ok) p.falhou = r.motivo;
    desenhar();
  };

  /** `pedido` is null when a notice leads here: the store then still has to be asked for the request. */
  const abrir = (requestId: string, pedido: PedidoDeFoto | null) => {
    const p: FotoPedida = {
      requestId,
      direto: pedido === null,
      pedido,
      falhou: null,
      retrato: { autorizou: false, camera: false },
      enviando: false,
    };
    const { sub } = casca;
    const tela: TelaDaFotoPedida = { t: 'foto-cliente', p, volta: sub?.t === 'foto-cliente' ? sub.volta : sub };
    casca.sub = tela;
    casca.folha = null;
    casca.toast = null;
    casca.aviso = null;
    return tela;
  };

  // ---- the photo ----

  const enviar = async (tela: TelaDaFotoPedida) => {
    const { p } = tela;
    const { pedido } = p;
    const url = pedido && !p.enviando && (await retrato.tirar());
    if (!url) return;
    const { requestId, customerName } = pedido;
    p.enviando = true;
    casca.aviso = null;
    desenhar();
    const mandar = async () => {
      const r = await crediario.enviarFotoPedido(requestId, fotoDaUrl(url));
      // No answer came, but the photo may have arrived: then the store no longer lists the request as open.
      const chegou = !r.ok && r.talvezFeita && (await lerPedidos()).ok && !acharPedido(requestId);
      return chegou ? ({ ok: true } as const) : r;
    };
    const r = await mudando('clientes', ateOFim(mandar()));
    p.enviando = false;
    const aberta = naTela() === tela;
    if (!r.ok) return avisar(naoDeu(aberta ? r.motivo : `${customerName}: ${r.motivo}`));
    pedidos = pedidos.filter(outro => outro.requestId !== requestId);
    const aviso = deuCerto(`Foto enviada ao cadastro de ${customerName}.`);
    if (aberta) sair(tela, aviso);
    else avisar(aviso);
  };

  return {
    tela: ({ p }: TelaDaFotoPedida): PartesDaTela => ({
      corpo: telaFotoApp(p),
      titulo: 'Foto do cliente',
      subtitulo: 'pedida pela loja',
      voltar: 'cr-foto-voltar',
    }),
    /** The card of the first open request. It stands above the list of customers and the credit list. */
    cartao: (): Marcacao | null => (pedidos[0] ? cartaoDaFoto(pedidos[0]) : null),
    lerPedidos: () => void lerPedidos().then(desenhar),
    abrirDoAviso: (requestId: string) => void buscar(abrir(requestId, null)),

    acoes: {
      'cr-foto': (requestId?: string) => {
        const pedido = acharPedido(requestId ?? '');
        if (!pedido) return;
        abrir(pedido.requestId, pedido);
        desenhar();
      },
      'cr-foto-buscar': () => {
        const tela = naTela();
        if (tela?.p.falhou) void buscar(tela);
      },
      'cr-foto-voltar': () => {
        const tela = naTela();
        if (tela) sair(tela, null);
      },
      'cr-foto-camera': retrato.abrir,
      'cr-foto-tirar': () => {
        const tela = naTela();
        if (tela) void enviar(tela);
      },
      'cr-cam-virar': () => void retrato.virar(),
      'cr-cam-luz': retrato.luz,
    },

    autorizar: (autorizou: boolean) => {
      retrato.autorizar(autorizou);
      if (autorizou && naTela()?.p.direto && ctx.opcoes.cameraDeFoto) retrato.abrir();
    },

    montar: retrato.montar,
  };
};
