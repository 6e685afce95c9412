import type { ResultadoDaPorta } from '../porta/resultado';

/** Asks the device whether its owner is there: biometrics, device code, passkey or a plain tap. */
export interface ConfirmacaoLocal {
  confirmar(titulo?: string): Promise<boolean>;
}

/** What a reading is for; it chooses the formats that the scanner looks for. */
export type ParaQueLer = 'VENDER' | 'CONTAGEM' | 'PROMOCAO' | 'CHAVE' | 'ENTREGA';
/**
 * No reading ever fails: every failure is null. After an empty text nothing was read either, but the person knows why and
 * needs no message.
 */
export interface CameraDeLeitura {
  /**
   * `salvo` is the code of a product just saved, which may still be held in front of the camera: this reading never
   * takes it.
   */
  ler(para?: ParaQueLer, salvo?: string): Promise<string | null>;
  lerQr?(): Promise<string | null>;
  /** Ends the open reading with an empty text. */
  fechar?(): void;
}

export type LadoDaCamera = 'TRASEIRA' | 'FRONTAL';
export interface CameraDeFoto {
  abrir(video: HTMLVideoElement): Promise<void>;
  lado(): LadoDaCamera;
  virar?(video: HTMLVideoElement): Promise<LadoDaCamera>;
  temLanterna(): boolean;
  lanterna?(ligada: boolean): Promise<boolean>;
  tirar(video: HTMLVideoElement): Promise<string>;
  fechar(): void;
}

/**
 * Push notices. `PEDIR`: the system may still ask the person. `NEGADO`: blocked. `INDISPONIVEL`: this device cannot
 * receive them.
 */
export type SituacaoDosAvisos = 'PEDIR' | 'NEGADO' | 'INDISPONIVEL' | 'ATIVO';
export type MeioDosAvisos = 'ANDROID' | 'NAVEGADOR' | 'IPHONE_SEM_INSTALAR' | 'DEMONSTRACAO';
export interface DestinoDoAviso {
  tipo: string;
  id: string;
}
export interface AvisosDoAparelho {
  readonly meio: MeioDosAvisos;
  situacao(): Promise<SituacaoDosAvisos>;
  /** Must be called inside the person's tap, with nothing awaited in between. */
  ativar(): Promise<ResultadoDaPorta>;
  aoTocar(abrir: (destino: DestinoDoAviso) => void): void;
  /** Calls when notices were allowed or blocked in the browser's settings, which may open over the app. */
  aoMudar?(avisar: () => void): void;
}

export interface ImpressoraBluetooth {
  listar(): Promise<{ id: string; nome: string }[]>;
  /** The lines have to be cut to the printer's width already. */
  imprimir(id: string, linhas: readonly string[]): Promise<boolean>;
}

export type Biometria = 'DIGITAL' | 'FACE_ID';
