import type { Marcacao } from '../kit/marcacao';
import type { Porta, PortaDaEntrada } from '../porta/contrato';
import type { Computador } from './computador';
import type { Controle, EstadoDoApp, OpcoesDoApp } from './contrato';
import type { Controles } from './controles';
import type { criarRecomecar } from './recomeco';
import type { Tardio } from './tardio';

/** What is loaded once somebody enters: the features and the frame around them. */
export interface Dentro {
  readonly porta: Porta;
  readonly controles: Controles;
  readonly tardios: readonly Tardio[];
  /** Every feature that has loaded: each tap, form and field is offered to them. */
  todos(): readonly Controle[];
  readonly relogios: {
    /** Starts all polls. Done once the first reading of each has ended, well or not. */
    comecar(): Promise<unknown>;
    parar(): void;
  };
  /** Before the page ends: has each feature finish what would be lost with it or left half done. */
  terminar(): Promise<unknown>;
  /** What would be lost with the page all the same: the first sentence that a feature has for it (see `Controle`). */
  perderia(fica: boolean): string | undefined;
  /** The wide window's frame and keys; null where the phone's frame stands. */
  computador(): Computador | null;
  /** Fetches the wide window's frame and keys, if this window is wide. */
  prepararLargura(): Promise<void>;
  /** Called before each redraw: closes what this person may not have open any more. */
  fecharSemDireito(): void;
  tela(): Marcacao;
  /** Called after each redraw: has each feature put its live pictures, as a camera's, into the new markup. */
  montar(): void;
}

/** The one record that the shell's modules share. Features never see it: they get a `ContextoDoControle`. */
export interface Casca {
  readonly raiz: HTMLElement;
  readonly porta: PortaDaEntrada;
  /** Fetches the whole port, and adds to the options what the device can do. Fails when the files do not arrive. */
  completar(): Promise<Porta>;
  readonly opcoes: OpcoesDoApp;
  readonly estado: EstadoDoApp;
  /** The inside of the app; null until it has loaded. */
  readonly dentro: Dentro | null;
  carregarDentro(): Promise<Dentro>;
  agora(): Date;
  /** This browser was paired at least once: the demo is no longer offered. */
  readonly marca: { ler(): boolean; gravar(): void };
  /** Starts the page anew: the only way from the app back to the entry or the pairing screen. */
  readonly recomecar: ReturnType<typeof criarRecomecar>;

  desenhar(): void;

  readonly entrada: Entrada;
  readonly pareamento: Pareamento;
  readonly lojas: Lojas;
  readonly pessoas: Pessoas;
}

/** Getting in and out. */
export interface Entrada {
  entrarComSenha(usuario: string, senha: string): Promise<void>;
  /** Unlocks with the device's own confirmation. */
  entrar(): Promise<void>;
  /** Gives up a try that is still on its way: its answer opens nothing any more. */
  desistir(): void;
  /** The start after the store has confirmed the person. */
  depoisDeEntrar(): Promise<void>;
  sair(): void;
  /** Back to the password: the store has ended the login. */
  sessaoAcabou(): void;
}

export interface Pareamento {
  /** Asks the port what this device holds and opens the screen that follows from it. Done once that is drawn. */
  comecar(): Promise<void>;
  /**
   * The address fragment with which the next page opens the same invite as this one; null once the invite is used up.
   */
  convite(): string | null;
  /** Gives up a pairing that is still on its way: its answer opens no other screen any more. */
  desistir(): void;
  parear(): Promise<void>;
  enviar(codigo: string, nome: string): void;
  lerQr(): Promise<void>;
  copiarConvite(): Promise<void>;
  continuar(): void;
  /** The store does not take this device, or not from this person: opens the invite kept at hand, if there is one. */
  usarConviteGuardado(codigo: string | null | undefined, motivo: string): boolean;
}

export interface Lojas {
  /** `soUma`: the person has tapped one store's card, and wants to see that store alone. */
  abrir(soUma?: boolean): Promise<void>;
  /** Opens another store at once, without the sheet "Minhas lojas". */
  escolherDireto(id: string): Promise<void>;
  escolher(id: string): Promise<void>;
  adicionar(): void;
}

export interface Pessoas {
  funcaoDesligada(): Promise<void>;
  reler(): Promise<void>;
}
