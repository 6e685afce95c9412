import type { PortaDoAbastecimento } from '../telas/abastecimento/contrato';
import type { PortaDoAssistente } from '../telas/assistente/contrato';
import type { PortaDoCatalogo } from '../telas/catalogo/contrato';
import type { PortaDosClientes } from '../telas/clientes/contrato';
import type { PortaDaCobranca } from '../telas/cobranca/contrato';
import type { PortaDasCompras } from '../telas/compras/contrato';
import type { PortaDasContas } from '../telas/contas/contrato';
import type { PortaDoCrediario } from '../telas/crediario/contrato';
import type { PortaDasEntregas } from '../telas/entregas/contrato';
import type { PortaDoEstoque } from '../telas/estoque/contrato';
import type { PortaDasFotos } from '../telas/fotos/contrato';
import type { PortaDoModoTv, TvNaLoja } from '../telas/modo-tv/contrato';
import type { PortaDosModulos } from '../telas/modulos/contrato';
import type { PortaDoPrecificar } from '../telas/precificar/contrato';
import type { PortaDosProdutos } from '../telas/produtos/contrato';
import type { PortaDasPromocoes } from '../telas/promocoes/contrato';
import type { PortaDoFluxo } from '../telas/relatorios/fluxo/contrato';
import type { PortaDoKardex } from '../telas/relatorios/kardex/contrato';
import type { PortaDosPedidos } from '../telas/relatorios/pedidos/contrato';
import type { PortaDoResumo } from '../telas/relatorios/resumo/contrato';
import type { PortaDoSino } from '../telas/sino/contrato';
import type { PortaDoVender } from '../telas/vender/contrato';
import type { PortaDoVideo } from '../telas/video/contrato';
import type { CaixaAoVivo, CaixaComSangria, EstadoDoCaixa, FormaDePagamento, ResumoDoCaixa, Sangria } from './caixas';
import type { FuncoesDoApp } from './funcoes';
import type { ResultadoDaPorta } from './resultado';

/**
 * The one data port of the app. The cloud port and the demo port both satisfy it; a member that a
 * port lacks is absent, and the shell hides what needs it.
 *
 * Money is decimal text with a point. A value the person may not see is null and stays null.
 */
export interface Porta {
  // the device's link to its store
  pareamento(): Promise<Pareamento>;
  /**
   * Makes the link's store the active one. If the person has given up meanwhile (`sinal`), their active store stays,
   * even where the cloud has paired the device: the new store is only saved beside it, and this fails as aborted.
   */
  parear(
    codigo: string,
    nome: string,
    link: LinkDePareamento | null,
    sinal?: AbortSignal,
  ): Promise<ResultadoDaPorta<LojaEPessoa>>;
  transferencia?(): Promise<Transferencia | null>;
  readonly sessao?: {
    guardada(): Promise<ResumoDaSessao | null>;
    /**
     * Whether the store lets nobody in without a password now. Fails where it does not answer, and where it has no
     * passwords but the device was paired for somebody else.
     */
    pedeSenha(sinal?: AbortSignal): Promise<boolean>;
    entrar(usuario: string, senha: string, como?: ComoEntrar): Promise<ResultadoDaPorta<ResumoDaSessao>>;
    /** Logs out, and ends this port as `encerrar` does. */
    sair(antes?: () => Promise<unknown>): Promise<void>;
  };
  /**
   * Ends the login, before the page ends. What `antes` does is still sent as this person's, after it nothing more is
   * sent. Resolves once every write on its way has its answer.
   */
  encerrar?(antes?: () => Promise<unknown>): Promise<void>;
  pessoa(): Promise<Pessoa>;
  /**
   * Couriers and collectors must get in at a customer's door, also where the store does not answer. For them this is
   * what the store last said of them, today or late last night; it still judges all that they do. Null for all others.
   */
  pessoaDeHoje?(): Promise<Pessoa | null>;
  reconectar?(): Promise<{ ok: boolean; motivo: string }>;
  aoFuncaoDesligada?(ouvinte: (funcao: string | null) => void): void;
  /** The store has ended the login, or it has expired. The listener is called once, before the refused call answers. */
  aoSessaoAcabar?(ouvinte: () => void): void;
  /** Another window has opened another store: from now on all calls of this port fail. */
  aoLojaMudar?(ouvinte: () => void): void;
  readonly lojas?: {
    listar(): Promise<LojaPareada[]>;
    selecionar(id: string): Promise<boolean>;
    /**
     * The stores of this device that `listar` does not know: those of other companies and, while the open store has a
     * link of the older kind, those of its own company with a newer one. `abrir` makes one the open store.
     */
    readonly salvas?: { listar(): Promise<LojaPareada[]>; abrir(id: string): Promise<boolean> };
    descartar(): void;
    /**
     * Whether the person who is in is the one whom this device was paired for. The other stores know no login and take
     * every call as coming from that person: so nobody else may ask them.
     */
    mesmaPessoa(): Promise<boolean>;
    /** A listed store's own port, which ends with the login; null for any other id. */
    daLoja(id: string): PortaDaLoja | null;
  };

  // push notices
  registrarAvisos?(registro: RegistroDeAvisos): Promise<boolean>;
  chaveWebPush?(): Promise<string | null>;
  diagnosticoAvisos?(): string | null;

  // the day
  painel(sinal?: AbortSignal): Promise<PainelDoDia>;
  resumoCaixa(cashSessionId: string, sinal?: AbortSignal): Promise<ResumoDoCaixa | null>;
  pedidos(sinal?: AbortSignal): Promise<PedidoDeAprovacao[]>;
  decidir(requestId: string, decisao: Decisao, motivo: string | null): Promise<ResultadoDaPorta<Decidido>>;
  readonly ajudas?: {
    lista(sinal?: AbortSignal): Promise<PedidoDeAjuda[]>;
    atender(requestId: string): Promise<ResultadoDaPorta<PedidoDeAjuda>>;
  };

  readonly familias: Familias;
}

/** The part of the port that the entry screens need at once. */
export interface PortaDaEntrada
  extends Pick<Porta, 'pareamento' | 'sessao' | 'encerrar' | 'aoFuncaoDesligada' | 'aoSessaoAcabar' | 'aoLojaMudar'> {
  readonly lojas?: Pick<NonNullable<Porta['lojas']>, 'descartar'>;
}

/** What may be asked of any listed store, open or not. */
export interface PortaDaLoja extends Pick<Porta, 'painel' | 'pedidos' | 'decidir'> {
  readonly abastecimento: Familia<PortaDoAbastecimento>;
  readonly tv?: Familia<TvNaLoja>;
}

/**
 * What the features ask of the store, each slice fetched with the feature that first needs it. Where a
 * port lacks one, its feature does not show.
 */
export interface Familias {
  readonly estoque?: Familia<PortaDoEstoque>;
  readonly entregas?: Familia<PortaDasEntregas>;
  readonly contasPagar?: Familia<PortaDasContas>;
  readonly compras?: Familia<PortaDasCompras>;
  readonly catalogo?: Familia<PortaDoCatalogo>;
  readonly modulos?: Familia<PortaDosModulos>;
  readonly produtos?: Familia<PortaDosProdutos>;
  readonly fotos?: Familia<PortaDasFotos>;
  readonly clientes?: Familia<PortaDosClientes>;
  readonly crediario?: Familia<PortaDoCrediario>;
  readonly precificar?: Familia<PortaDoPrecificar>;
  readonly promocoes?: Familia<PortaDasPromocoes>;
  readonly videoOfertas?: Familia<PortaDoVideo>;
  readonly sino?: Familia<PortaDoSino>;
  readonly vender?: Familia<PortaDoVender>;
  readonly cobranca?: Familia<PortaDaCobranca>;
  readonly assistente?: Familia<PortaDoAssistente>;
  readonly modoTv?: Familia<PortaDoModoTv>;
  readonly pedidosCompras?: Familia<PortaDosPedidos>;
  readonly fluxoCaixa?: Familia<PortaDoFluxo>;
  readonly kardex?: Familia<PortaDoKardex>;
  readonly resumoPeriodo?: Familia<PortaDoResumo>;
}
export type Familia<T> = () => Promise<T>;

// ---- links, session, person ----

/** What a pairing QR or an invite says. A scoped link names a site and a node; it has both or neither. */
export interface LinkDePareamento {
  nuvem: string;
  organizacao: string;
  codigo: string;
  physicalSiteId?: string;
  storeNodeId?: string;
  uso?: UsoDoAparelho;
}
export type UsoDoAparelho = 'LOJA' | 'QUALQUER';

export interface LojaEPessoa {
  loja: string;
  pessoa: string;
}
interface Pareado extends LojaEPessoa {
  pareado: true;
  /** The identity of the open store, and those of all that this device is paired with. */
  vinculo?: string;
  vinculos?: string[];
}
export type Pareamento = Pareado | { pareado: false; loja: null; pessoa: null };

export interface Transferencia {
  inviteLink?: string;
  code: string;
  expiresAt: string;
}

export interface ComoEntrar {
  /** A login that was given up lets nobody in here, even if the store accepts it later. */
  sinal?: AbortSignal;
  /** This device asks for the password at each opening. */
  soSenha?: boolean;
}

export interface ResumoDaSessao extends LojaEPessoa {
  /** This person gets in without a network, too. */
  semRede?: true;
  /** The device asked for the password at each opening when they logged in, as one without a screen lock does. */
  soSenha?: true;
  perfil: string;
  expiraEm: string;
}

export interface LojaPareada {
  id: string;
  nome: string;
  /** Whether the store can be reached; null where its cloud does not tell. */
  online: boolean | null;
  atual: boolean;
  legado: boolean;
  physicalSiteId?: string;
  storeNodeId?: string;
}

export interface RegistroDeAvisos {
  provider: 'FCM' | 'WEB_PUSH';
  token: string;
}

export interface Pessoa {
  nome: string;
  perfil: string;
  loja: string;
  unidade: string;
  modulos: Modulo[];
  scanner?: { count: boolean; manage: boolean };
  entregas?: { canClaimByQr?: boolean | undefined };
  /** False when the store keeps the home panel from this person; the demo leaves it out. */
  painel?: boolean;
  marca?: { nome: string; logo: string | null };
  razaoSocial?: Record<string, string>;
  assistente?: true;
  promocoes?: { canCreate: boolean; needsApproval: boolean; belowCost: boolean };
  precificar?: { canPrice: boolean; needsApproval: boolean };
  funcoes?: FuncoesDoApp;
}
export type Modulo =
  | 'PDV'
  | 'VENDEDOR'
  | 'CLIENTES'
  | 'ESTOQUE'
  | 'PRODUTOS'
  | 'FINANCEIRO'
  | 'APROVAR'
  | 'IMPRIMIR'
  | 'ALERTAS'
  | 'COBRANCA'
  | 'ENTREGAS'
  | 'INVENTARIO'
  | 'PEDIDO_COMPRAS'
  | 'RELATORIOS'
  | 'CONTAS_PAGAR';

// ---- the day panel ----

export type { CaixaAoVivo, CaixaComSangria, EstadoDoCaixa, FormaDePagamento, ResumoDoCaixa, Sangria };
export interface PainelDoDia {
  loja: string;
  unidade: string;
  vendasHoje: string | null;
  numeroVendas: number | null;
  ticketMedio: string | null;
  variacao: number | null;
  alertas: string[];
  aprovacoesPendentes: number;
  caixas: CaixaAoVivo[];
  atualizadoEm: string;
  sangrias?: CaixaComSangria[];
}

// ---- requests of the registers ----

export type Decisao = 'APROVAR' | 'RECUSAR';
/**
 * Null: this person has decided it. `por-alguem`: the answer got lost, and the store tells only that the request was
 * decided like this, perhaps by somebody else.
 */
export type Decidido = null | 'por-alguem';
export interface PedidoDeAprovacao {
  requestId: string;
  /** The store's kind code; kinds the app does not know are shown with a generic title. */
  acao: string;
  caixa: string;
  operador: string;
  valor: string | null;
  motivo: string;
  pedidoEm: string;
  venceEm: string;
  assunto: {
    descricao: string | null;
    itens: number | null;
    maisLinhas: number;
    linhas: { descricao: string; quantidade: string; total: string }[];
  };
  pedidosHojeDoOperador: number;
  cashOperation?: OperacaoDeCaixa;
}
export interface OperacaoDeCaixa {
  kind: string;
  stationName?: string | null;
  amount?: string | null;
  reason?: string | null;
  expectedCash?: string | null;
  countedCash?: string | null;
  difference?: string | number | null;
  justification?: string | null;
}
export interface PedidoDeAjuda {
  requestId: string;
  caixa: string;
  operador: string;
  motivo: string;
  pedidoEm: string;
  atendidoPor: string | null;
}
