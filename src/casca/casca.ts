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
  /** Every feature that has loaded: for what any of them may take. */
  todos(): readonly Controle[];
  readonly relogios: {
    /** Answers once each first reading is over, whatever came of it. */
    comecar(): Promise<unknown>;
    parar(): void;
  };
  /** The page is ending: done once what would be left half done, or lost with it, is finished. */
  terminar(): Promise<unknown>;
  /** The wide window's frame and keys; null where the phone's frame stands. */
  computador(): Computador | null;
  /** Fetches them, if the window has room. */
  prepararLargura(): Promise<void>;
  /** Before each redraw: what this person may not have open any more closes. */
  fecharSemDireito(): void;
  tela(): Marcacao;
  /** After each redraw: live pictures go into the markup that is now in place. */
  montar(): void;
}

/** The one record that the shell's modules share. Features never see it: they get a `ContextoDoControle`. */
export interface Casca {
  readonly raiz: HTMLElement;
  readonly porta: PortaDaEntrada;
  /** The whole port. What the device can do stands in the options by then. Says so when its files do not arrive. */
  completar(): Promise<Porta>;
  readonly opcoes: OpcoesDoApp;
  readonly estado: EstadoDoApp;
  /** Null until the inside of the app has loaded. */
  readonly dentro: Dentro | null;
  carregarDentro(): Promise<Dentro>;
  agora(): Date;
  /** This browser was paired at least once: the demo is no longer offered. */
  readonly marca: { ler(): boolean; gravar(): void };
  /** The way out: the only one from the app to the entry or the pairing screen. */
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
  /** The fragment that opens again the invite that the page was opened with; null once it is used up. */
  convite(): string | null;
  /** Gives up a pairing that is still on its way: it moves nobody any more. */
  desistir(): void;
  /** Done once no pairing is on its way. */
  acabar(): Promise<void>;
  parear(): Promise<void>;
  enviar(codigo: string, nome: string): void;
  lerQr(): Promise<void>;
  copiarConvite(): Promise<void>;
  continuar(): void;
  /** The store does not take this device, or not from this person: opens the invite kept at hand, if there is one. */
  usarConviteGuardado(codigo: string | null | undefined, motivo: string): boolean;
}

export interface Lojas {
  abrir(): Promise<void>;
  /** At one tap, from where the stores are in sight. */
  escolherDireto(id: string): Promise<void>;
  escolher(id: string): Promise<void>;
  adicionar(): void;
}

export interface Pessoas {
  funcaoDesligada(): Promise<void>;
  reler(): Promise<void>;
}
