import { soPaginaNova } from '../kit/arquivos';
import { type Aviso, naoDeu, recado } from '../kit/aviso';
import { umaVez } from '../kit/uma-vez';
import type { Familia } from '../porta/contrato';
import type { ContextoDoControle, Controle } from './contrato';

/** Until then a person takes the wait for the app's usual one. */
const DEMORA_MS = 400;
const BUSCANDO = recado('Abrindo…');

/** A feature whose files and slice of the port are fetched when somebody first needs it. */
export interface Tardio<K extends Controle = Controle> {
  /** Null until it has loaded. Whatever it has drawn is a proof that it has. */
  readonly pronto: K | null;
  /** Its own actions begin with one of these: a tap on one that somebody else has drawn loads the feature. */
  readonly prefixos: readonly string[];
  /** Does it now, or once the feature is there, unless the person has gone elsewhere meanwhile. */
  com(faz: (k: K) => unknown): void;
  /** The same for what nobody waits for: no word about it, and nothing when it cannot be loaded. */
  emSilencio(faz: (k: K) => unknown): void;
  /** Fetches its files and those of its slice of the port, so that a later tap finds them here. */
  aquecer(): Promise<unknown>;
}

/** `naoCarregou` is what to tell when a file does not arrive. */
export const criarTardios = ({ casca, desenhar }: ContextoDoControle, naoCarregou: string) => {
  const tardios: Tardio[] = [];

  const avisar = (aviso: Aviso) => {
    casca.aviso = aviso;
    desenhar();
  };

  const tarde = <M, P, K extends Controle>(
    familia: Familia<P> | undefined,
    arquivos: () => Promise<M>,
    criar: (m: M, porta: P) => K,
    ...prefixos: string[]
  ): Tardio<K> | undefined => {
    if (!familia) return undefined;
    let pronto: K | null = null;
    const carregar = umaVez(async () => {
      const [m, porta] = await Promise.all([arquivos(), familia()]);
      pronto = criar(m, porta);
      return pronto;
    });

    const esperar = async (faz: (k: K) => unknown) => {
      const { fase, aba, sub, folha } = casca;
      const aqui = () => {
        // The question about notices comes by itself.
        const mesmaFolha = casca.folha === folha || casca.folha?.t === 'avisos';
        return casca.fase === fase && casca.aba === aba && casca.sub === sub && mesmaFolha;
      };
      const demora = setTimeout(() => aqui() && avisar(BUSCANDO), DEMORA_MS);
      // All that wait are judged before the first of them opens its screen: the last tap is the one that counts.
      const chegada = (k: K | null, falha?: unknown) => ({ k, falha, vale: aqui() });
      const { k, falha, vale } = await carregar().then(chegada, falha => chegada(null, falha));
      clearTimeout(demora);
      if (casca.aviso === BUSCANDO) casca.aviso = null;
      if (!vale) desenhar();
      else if (k) faz(k);
      else {
        // Behind the sheet that the person wanted to leave nobody would see the line.
        if (casca.folha === folha) casca.folha = null;
        avisar({ ...naoDeu(naoCarregou), recarregar: soPaginaNova(falha) });
      }
    };

    const tardio: Tardio<K> = {
      get pronto() {
        return pronto;
      },
      prefixos,
      com: faz => void (pronto ? faz(pronto) : esperar(faz)),
      emSilencio: faz => void (pronto ? faz(pronto) : carregar().then(faz, () => {})),
      aquecer: () => Promise.all([arquivos(), familia()]),
    };
    tardios.push(tardio);
    return tardio;
  };
  return { tarde, tardios };
};
