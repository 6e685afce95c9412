import type { Ajuda } from './familias/ajudas.ts';
import type { Alerta } from './familias/alertas.ts';
import type { MudancaDaRota } from './familias/entregas.ts';
import type { Pedido } from './familias/pedidos.ts';
import type { AjusteDosVideos } from './familias/videos.ts';
import { type criarNuvem, escopoDe, type Filial, ORGANIZACAO } from './nuvem.ts';
import type { Pessoa } from './pessoas.ts';
import type { Aparelho } from './portaria.ts';
import type { AjusteDaTv } from './tela-da-tv.ts';
import type { criarTvs } from './tvs.ts';

export interface OpcoesDoConvite {
  /** The login of the person whom the invite is for; the owner when absent. */
  para?: string;
  /** A link of the older kind, which names no site and node. */
  legado?: boolean;
}

interface Partes {
  origem: string;
  usuario: string;
  nuvem: ReturnType<typeof criarNuvem>;
  tvs: ReturnType<typeof criarTvs>;
  filial: Filial;
  aparelhos: Aparelho[];
  aoMudar(): void;
  acertarRelogio(instante: string): void;
}

/**
 * What tests do to the cloud and to one store. Each command takes at most one value that JSON can carry, so the same
 * commands work from another process (see `controlar`). A family's commands get their lines here.
 */
export const criarControle = ({ origem, usuario, nuvem, tvs, filial, aparelhos, aoMudar, acertarRelogio }: Partes) => ({
  convite: ({ para = usuario, legado = false }: OpcoesDoConvite = {}) =>
    nuvem.convidar({ organizacao: ORGANIZACAO, escopo: legado ? null : escopoDe(filial.id) }, para, origem).inviteLink,

  /**
   * Sets the clock of the cloud and all stores; it runs on from there. A store invents its data at its first call, and
   * dates it by this clock.
   */
  acertarRelogio,

  ligar: (ligada: boolean) => {
    filial.ligada = ligada;
  },
  falhar: filial.falhas.marcar,
  pararDeFalhar: filial.falhas.limpar,

  /** Blocks every paired device, as the back office does, or lets them in again. */
  bloquear: (bloqueado = true) => {
    for (const aparelho of aparelhos) aparelho.bloqueado = bloqueado;
    aoMudar();
  },
  encerrarSessoes: () => filial.abrir().encerrarSessoes(),
  /** The back office switches functions of somebody's app profile off, or on again. */
  mudarFuncoes: ({ de, ...funcoes }: { de: string } & Pessoa['funcoes']) => {
    Object.assign(filial.abrir().pessoaDe(de).funcoes, funcoes);
  },
  /** The last push registration of each device. */
  avisos: () => [...nuvem.registros.values()],

  /** The TV with this code shows this store's sales, or those of `lojas`, as if the owner had linked it in the app. */
  ligarTv: (ligacao: { codigo: string; lojas?: string[]; modo?: 'LADO'; oculto?: boolean }) =>
    tvs.ligarPeloCodigo({ lojas: [filial.id], ...ligacao }),
  /** The back office makes the TV with this code an offers TV of this store. */
  ligarTvDeOfertas: ({ codigo, ...ajuste }: AjusteDaTv & { codigo: string }) =>
    tvs.ligarOfertas(codigo, filial.id, ajuste),
  /** The back office changes these settings on all offers TVs of this store. */
  ajustarTvsDeOfertas: (ajuste: AjusteDaTv) => tvs.ajustarOfertas(filial.id, ajuste),
  desligarTvs: tvs.desligarTodas,

  /** Whether this store may be linked to others that it supplies, or that supply it. */
  ligarAbastecimento: (ligado: boolean) => filial.abrir().abastecimento.ligar(ligado),
  abrirPedido: (dados: Partial<Pedido> = {}) => filial.abrir().pedidos.abrir({ action: 'ITEM_REMOVE', ...dados }),
  vencerPedido: (id: string) => filial.abrir().pedidos.vencer(id),
  decidirPedido: ({ id, aprovar }: { id: string; aprovar: boolean }) =>
    filial.abrir().pedidos.decidir(id, aprovar ? 'APPROVED' : 'DENIED'),
  /**
   * Gives the person with this login a delivery route. Without this command the store makes one when their app first
   * asks.
   */
  montarRota: ({ para, paradas }: { para: string; paradas: number }) => {
    const loja = filial.abrir();
    loja.entregas.montar(loja.pessoaDe(para), paradas);
  },
  mudarRota: ({ de, ...mudanca }: MudancaDaRota & { de: string }) => filial.abrir().entregas.mudar(de, mudanca),
  verRota: (de: string) => filial.abrir().entregas.ver(de),
  /** A register brings the quote of this number into a sale. */
  venderOrcamento: (numero: string) => filial.abrir().orcamentos.vender(numero, false),
  finalizarVenda: (numero: string) => filial.abrir().orcamentos.vender(numero, true),
  vencerPrecos: (numero: string) => filial.abrir().orcamentos.vencer(numero, false),
  vencerOrcamento: (numero: string) => filial.abrir().orcamentos.vencer(numero, true),
  recibosDeCobranca: () => filial.abrir().cobranca.recibos(),
  pagarNoBalcao: (nome: string) => filial.abrir().cobranca.pagarNoBalcao(nome),
  abrirAjuda: (dados: Partial<Ajuda> = {}) => filial.abrir().ajudas.abrir(dados),
  /** Sets how many questions to the assistant are left this month. */
  restarPerguntas: (restantes: number) => filial.abrir().assistente.restar(restantes),
  /** Another buyer of the store fulfils the requests of this group. */
  atenderPedidoDeCompra: (groupId: string) => filial.abrir().pedidosDeCompra.atender(groupId),
  /** The back office asks for a photo of the customer with this name; answers the request's id. */
  pedirFoto: (nome: string) => filial.abrir().clientes.pedirFoto(nome),
  abrirAlerta: (dados: Partial<Alerta> = {}) => filial.abrir().alertas.abrir(dados),
  resolverAlerta: (alertId: string) => filial.abrir().alertas.resolver(alertId),
  /** The back office prints the labels of the promotion with this code; answers how many. */
  imprimirEtiquetasDaPromocao: (codigo: string) => filial.abrir().promocoes.imprimirEtiquetas(codigo),
  conferirEstoqueNaTv: (confere: boolean) => filial.abrir().ofertasDaTv.conferirEstoque(confere),
  /** How many voices are left this month, who may make videos, and whether these may use the TVs' music. */
  ajustarVideos: (ajuste: AjusteDosVideos) => filial.abrir().videos.ajustar(ajuste),
  /** A promotion of so many products begins. */
  promover: (quantos: number) => filial.abrir().videos.promover(quantos),
  pagarConta: (conta: { titleId: string; valor?: string }) => filial.abrir().contas.pagarConta(conta),
});

export type Controle = ReturnType<typeof criarControle>;

export const CAMINHO_DO_CONTROLE = '/loja-local/controle';
/** A POST to this path replaces the cloud and its stores by fresh ones, unless they keep their data in a file. */
export const CAMINHO_DO_RECOMECO = '/loja-local/recomeco';

/**
 * The commands of a local store that runs in another process, served at `origem`; of the first one when `loja` is
 * absent.
 */
export const controlar =
  (origem: string, loja?: string) =>
  async <C extends keyof Controle>(
    comando: C,
    ...valores: Parameters<Controle[C]>
  ): Promise<ReturnType<Controle[C]>> => {
    const resposta = await fetch(`${origem}${CAMINHO_DO_CONTROLE}`, {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify({ loja, comando, valores }),
    });
    if (!resposta.ok) throw new Error(`${comando}: ${await resposta.text()}`);
    return resposta.json();
  };
