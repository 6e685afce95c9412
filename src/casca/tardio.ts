import { soPaginaNova } from '../kit/arquivos';
import { type Aviso, naoDeu, recado } from '../kit/aviso';
import { umaVez } from '../kit/uma-vez';
import type { Familia } from '../porta/contrato';
import type { ContextoDoControle, Controle } from './contrato';

/** A shorter wait gets no "Abrindo…": it feels like any other tap. */
const DEMORA_MS = 400;
const BUSCANDO = recado('Abrindo…');

/** A feature whose files and slice of the port are fetched when somebody first needs it. */
export interface Tardio<K extends Controle = Controle> {
  /** Null until the feature has loaded. It is never null while something that the feature drew is on the screen. */
  readonly pronto: K | null;
  /**
   * The feature's actions begin with one of these: a tap on such a button, drawn by another screen, loads the feature.
   */
  readonly prefixos: readonly string[];
  /** Calls `faz` now, or once the feature has loaded, unless the person has gone elsewhere meanwhile. */
  com(faz: (k: K) => unknown): void;
  /**
   * As `com`, but for what nobody waits for: shows neither "Abrindo…" nor an error, and does not mind where the person
   * is by then.
   */
  emSilencio(faz: (k: K) => unknown): void;
  /** Fetches the feature's files and those of its slice of the port, so that a later tap finds them here. */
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
      const { fase, aba, sub, folha, aviso } = casca;
      const aqui = () => {
        // The sheet that asks to allow notices opens by itself: the person has not gone elsewhere.
        const mesmaFolha = casca.folha === folha || casca.folha?.t === 'avisos';
        return casca.fase === fase && casca.aba === aba && casca.sub === sub && mesmaFolha;
      };
      const demora = setTimeout(() => aqui() && casca.aviso === aviso && avisar(BUSCANDO), DEMORA_MS);
      // Several taps may wait for the same files. Each checks that the person is still here before any of them opens a
      // screen: so all are done, and the screen of the last one stays.
      const chegada = (k: K | null, falha?: unknown) => ({ k, falha, vale: aqui() });
      const { k, falha, vale } = await carregar().then(chegada, falha => chegada(null, falha));
      clearTimeout(demora);
      if (casca.aviso === BUSCANDO) casca.aviso = null;
      if (!vale) desenhar();
      else if (k) {
        // Other news has come meanwhile. A screen empties the status line as it opens: there it is told again.
        const novo = casca.aviso === aviso ? null : casca.aviso;
        faz(k);
        if (novo) avisar(casca.aviso ?? novo);
      } else {
        // Close the sheet from which the person wanted to go on: it would hide the error in the status line.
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
