import type {
  AvisosDoAparelho,
  Biometria,
  CameraDeFoto,
  CameraDeLeitura,
  ConfirmacaoLocal,
  DestinoDoAviso,
  ImpressoraBluetooth,
  SituacaoDosAvisos,
} from '../aparelho/contrato';
import type { Aviso } from '../kit/aviso';
import type { Marcacao } from '../kit/marcacao';
import type {
  LinkDePareamento,
  LojaEPessoa,
  LojaPareada,
  PainelDoDia,
  PedidoDeAprovacao,
  Pessoa,
  Porta,
  PortaDaEntrada,
  ResumoDaSessao,
} from '../porta/contrato';
import type { TelaDoAbastecimento } from '../telas/abastecimento/estado';
import type { FolhaDeAprovar, TelaDeAprovar } from '../telas/aprovar/estado';
import type { TelaDoAssistente } from '../telas/assistente/estado';
import type { FolhaDosAvisos } from '../telas/avisos/estado';
import type { TelaDoCatalogo } from '../telas/catalogo/estado';
import type { TelaDosClientes } from '../telas/clientes/estado';
import type { FolhaDaCobranca, TelaDaCobranca } from '../telas/cobranca/estado';
import type { TelaDasCompras } from '../telas/compras/estado';
import type { FolhaDasContas, TelaDasContas } from '../telas/contas/estado';
import type { TelaDoCrediario } from '../telas/crediario/estado';
import type { TelaDasEntregas } from '../telas/entregas/estado';
import type { FolhaDoEstoque, TelaDaContagem } from '../telas/estoque/estado';
import type { TelaDasEtiquetas } from '../telas/etiquetas/estado';
import type { TelaDasFotos } from '../telas/fotos/estado';
import type { FolhaDoInicio } from '../telas/inicio/estado';
import type { FolhaDoSeletor } from '../telas/lojas/estado';
import type { EstadoModoTv } from '../telas/modo-tv/estado';
import type { TelaDoModulo } from '../telas/modulos/estado';
import type { TelaDoPrecificar } from '../telas/precificar/estado';
import type { FolhaDoAjuste, TelaDosProdutos } from '../telas/produtos/estado';
import type { TelaDasPromocoes } from '../telas/promocoes/estado';
import type { FolhaDosRelatorios, TelaDosRelatorios } from '../telas/relatorios/estado';
import type { RumoDoAlerta } from '../telas/sino/contrato';
import type { FolhasDoSino, TelaDeMeusAlertas } from '../telas/sino/estado';
import type { FolhaDoVender, TelaDoVender } from '../telas/vender/estado';
import type { TelaDoVideo } from '../telas/video/estado';

export type Fase = 'carregando' | 'config' | 'entrada' | 'app';
export type Aba = 'inicio' | 'vender' | 'aprovar' | 'mais';

/**
 * The inner screen and the bottom sheet that are open, told apart by `t`. Each feature declares its
 * own members beside itself. A record lives as long as its screen is open: what changes on the
 * screen is replaced inside the record, so that a late answer can tell whether its screen is still there.
 */
export type TelaDeDentro =
  | TelaDeAprovar
  | TelaDaContagem
  | TelaDasEtiquetas
  | TelaDoCrediario
  | TelaDasContas
  | TelaDasCompras
  | TelaDoCatalogo
  | TelaDoModulo
  | TelaDosProdutos
  | TelaDosClientes
  | TelaDasFotos
  | TelaDoPrecificar
  | TelaDasPromocoes
  | TelaDoVideo
  | TelaDeMeusAlertas
  | TelaDoVender
  | TelaDoAssistente
  | TelaDaCobranca
  | TelaDoAbastecimento
  | EstadoModoTv
  | TelaDosRelatorios
  | TelaDasEntregas;
export type FolhaAberta =
  | FolhaDaCasca
  | FolhaDoInicio
  | FolhaDoSeletor
  | FolhaDeAprovar
  | FolhaDosAvisos
  | FolhaDoEstoque
  | FolhaDoAjuste
  | FolhaDasContas
  | FolhasDoSino
  | FolhaDoVender
  | FolhaDaCobranca
  | FolhaDosRelatorios;

/** Where somebody is in the app. */
export interface Lugar {
  aba: Aba;
  sub: TelaDeDentro | null;
  folha: FolhaAberta | null;
}

export type FolhaDaCasca = { t: 'sair' } | FolhaDasLojas;
export interface FolhaDasLojas {
  t: 'lojas';
  /** The stores to choose from; null until the first answer. */
  lista: LojaPareada[] | null;
  /** Stores that this device is paired with and that `lista` does not name, as those of other companies. */
  salvas: LojaPareada[];
  /** Shows the owner the way to "Abastecimento", where stores supply each other. */
  abastecimento: boolean;
  /** A store's own card led here: the store that is chosen opens alone, not on the Home of all stores. */
  soUma: boolean;
  ocupada: boolean;
  erro: string | null;
}

export interface Toast {
  titulo: string;
  corpo: string;
  /** What the toast is about, and its key: "pedido:<id>", "ajuda:<id>" or "sangria-caixa:<id>". */
  acao: string;
}

/** The pairing form. */
export interface Config {
  codigo: string;
  nome: string;
  erro: string | null;
  enviando: boolean;
  lendoQr: boolean;
  feito: LojaEPessoa | null;
  iphoneSafari: boolean;
  iphoneIcone: boolean;
  /** Opened by an invite: the code is fixed and only the device's name is asked. */
  convite?: true;
  /** After pairing in the iPhone's browser: the invite that carries the pairing to the Home-Screen icon. */
  transferencia?: { link: string | null; code: string; ate: string };
}

export interface EstadoDoApp extends Lugar {
  fase: Fase;
  /**
   * Null unless this page may end. What it still waits for then stands below the logo; the text is empty, and the screen
   * stays, until that takes long.
   */
  esperando: string | null;
  config: Config;
  pessoa: Pessoa | null;
  painel: PainelDoDia | null;
  pedidos: PedidoDeAprovacao[];
  /** Registers whose withdrawal warning was already shown; one back under its limit leaves the set. */
  sangriasAvisadas: Set<string>;
  /** The device is asking for the fingerprint, the face or the PIN. */
  lendo: boolean;
  /** The error line of the entry screens. */
  erro: string | null;
  /** The one status line under the top bar. */
  aviso: Aviso | null;
  toast: Toast | null;
  /** Approval requests already seen; one that is not here becomes the toast. */
  avisados: Set<string>;
  avisos: SituacaoDosAvisos | null;
  /** Where a tapped notice leads, waiting until the person is in; for a while also where it has led. */
  destino: DestinoDoAviso | null;
  entrada: 'biometria' | 'senha';
  sessao: ResumoDaSessao | null;
  /** What the store is being asked: whether the password is right, or who this is. */
  entrando: 'senha' | 'pessoa' | null;
  usuario: string;
  /** Shows the hint that the app would also open without a network if this phone had a screen lock. */
  dicaDoBloqueio: boolean;
  loja: string | null;
  /** The open store's identity. */
  vinculo: string | null;
  lojaFora: 'nao' | 'fora' | 'reconectando';
  /** The store had no login route when it was last asked: there the device's own confirmation is the way in. */
  lojaSemSenha: boolean;
  /** This page took the place of one that could not load the whole app. */
  renovada: boolean;
  /** Money values hidden (the eye). */
  ocultar: boolean;
}

export interface OpcoesDoApp {
  digital: ConfirmacaoLocal;
  /** `digital` is a mere tap, which anybody can do: it opens no stored login. */
  toqueSimples?: boolean;
  /**
   * `digital` is a mere tap only for want of a screen lock: with one, the app could recognise the phone's owner.
   */
  semBloqueioDeTela?: boolean;
  biometria?: Biometria;
  camera?: CameraDeLeitura;
  cameraDeFoto?: CameraDeFoto;
  impressoraBluetooth?: ImpressoraBluetooth;
  avisos?: AvisosDoAparelho | null;
  /** `convite`: the fragment of an invite that the next page has to find in its address. */
  reiniciarApp?: (convite: string | null) => void;
  /** A computer: user and password at every opening. */
  senhaSempre?: boolean;
  computador?: boolean;
  dicaSenha?: string;
  iphoneSafari?: boolean;
  iphoneIcone?: boolean;
  conviteTransferido?: boolean;
  telaInicio?: { preparar(link: string): Promise<void>; limpar(): void };
  convite?: LinkDePareamento;
  demonstracao?: boolean;
  demonstracaoEntregador?: boolean;
  agora?: () => Date;
  intervaloMs?: number;
  pareadoUmaVez?: { ler(): boolean; gravar(): void };
  avisarPedido?: () => void;
}

/** What the page starts the app with. */
export interface Partida {
  porta: PortaDaEntrada;
  opcoes: OpcoesDoApp;
  /** Fetches the rest of the app, once the entry is on the screen. */
  completar(): Promise<Resto>;
}
export interface Resto {
  porta: Porta;
  /** Cameras, printer and notices of this device: the app adds them to its options. */
  aparelho?: Pick<OpcoesDoApp, 'camera' | 'cameraDeFoto' | 'impressoraBluetooth' | 'avisos'>;
}

/** What a feature may read and change of the shell's state. */
export type EstadoDoControle = Pick<
  EstadoDoApp,
  | 'aba'
  | 'sub'
  | 'folha'
  | 'toast'
  | 'aviso'
  | 'painel'
  | 'pedidos'
  | 'sangriasAvisadas'
  | 'avisados'
  | 'avisos'
  | 'destino'
  | 'lojaFora'
  | 'ocultar'
> &
  Readonly<Pick<EstadoDoApp, 'fase' | 'esperando' | 'pessoa'>>;

/** All that a feature gets of the shell. Each declares the members it uses with `Pick`. */
export interface ContextoDoControle {
  readonly casca: EstadoDoControle;
  agora(): Date;
  /** Shows the state. Only what changed on screen is touched: whoever types or reads is not disturbed. */
  desenhar(): void;
  /** Sets the toast with its chime and its 9 s; the caller draws. */
  levantarToast(toast: Toast): void;
  /** The person's app function switch is on. */
  ligada(chave: string): boolean;
  /** Goes where an alert is handled; null where there is no screen for it, or not for this person. */
  caminhoDoAlerta(alerta: RumoDoAlerta): (() => unknown) | null;
  readonly opcoes: Pick<
    OpcoesDoApp,
    | 'digital'
    | 'biometria'
    | 'camera'
    | 'cameraDeFoto'
    | 'impressoraBluetooth'
    | 'avisos'
    | 'computador'
    | 'demonstracao'
    | 'demonstracaoEntregador'
    | 'intervaloMs'
  >;
  readonly raiz: HTMLElement;
}

export interface PartesDaTela {
  corpo: Marcacao;
  /**
   * Names a place within the screen, as the detail of a list. A new place begins at its top; back from it, the list
   * stands where it was left.
   */
  lugar?: string;
  titulo: string;
  subtitulo: string;
  /** A title that is too long loses its beginning: its end tells more. */
  tituloPeloFim?: true;
  subtituloPeloFim?: true;
  /** The action of the back button; no button without it. */
  voltar?: string;
  selo?: string;
  scannerAtivo?: boolean;
  /** What the status line says while nothing else is told. */
  aviso?: Aviso | undefined;
}

export type Campo = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement;
/** Reads a submitted form's field by name; the empty text when it has none. */
export type Valor = (nome: string) => string;

/**
 * What the shell asks of every feature; each gives the members it has. True means "mine, done":
 * the routing stops there.
 */
export interface Controle {
  clique?(acao: string, arg?: string): boolean;
  enviar?(form: string, valor: Valor, elemento: HTMLFormElement, botao: HTMLElement | null): boolean;
  /** A keystroke. Keeps the value and patches figures in place; never redraws. */
  digitar?(campo: Campo, form: string): boolean;
  mudar?(campo: Campo, form: string): boolean;
  /**
   * An arrow key on a wide window, while no field and no sheet has the keys: one line or one column further, or back.
   */
  seta?(sentido: 'linha' | 'coluna', passo: 1 | -1): boolean;
  /** SCANNER was tapped. True when the open screen reads the code for itself. */
  lerCodigo?(): boolean;
  /** False while the open sheet is writing: it stays until the answer is there. */
  podeFecharFolha?(): boolean;
  /**
   * Called before the page ends, and the login with it: finishes what would be lost or left half done. The login is
   * valid until this has answered.
   */
  terminar?(): unknown;
  /**
   * A sentence that names what would be lost with the page although `terminar` was called; null when nothing would.
   * `fica`: it is for a person who wanted another store or a newer version, and now stays. Otherwise the login is over,
   * and the page shows the sentence, waits and tries again.
   */
  perderia?(fica: boolean): string | null;
  /** The person has come back to the app, which other apps or windows had covered. */
  voltou?(): void;
  /**
   * Called after each redraw, when the new markup is on the page: puts live pictures into it, as a camera's, and ends
   * what is no longer shown.
   */
  montar?(): void;
}
