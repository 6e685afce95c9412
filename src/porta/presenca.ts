import { criarLer } from './ler';
import type { Nuvem } from './nuvem';
import type { Transporte } from './transporte';

/**
 * One login at one store. What is asked and sent through it goes out as that person and to that store, or not at all.
 * For work that may wait on the device longer than the login lasts.
 */
export interface Presenca extends Pick<Nuvem, 'ler' | 'chamar'> {
  /** Names this login. The same person's next login has another name. */
  readonly login: string;
  /** Keeps what waits for this store apart from what waits for others. */
  readonly namespace: string;
}

/** Fails while nobody is in, and on a blocked device. */
export const criarPresenca =
  ({ chamar, quemEsta, semBloqueio }: Pick<Transporte, 'chamar' | 'quemEsta' | 'semBloqueio'>) =>
  async (): Promise<Presenca> => {
    await semBloqueio();
    const { login, namespace } = await quemEsta();
    return {
      login,
      namespace,
      chamar: (metodo, rota, corpo) => chamar(metodo, rota, corpo, { login }),
      ler: criarLer((metodo, rota, corpo, opcoes) => chamar(metodo, rota, corpo, { ...opcoes, login })),
    };
  };
