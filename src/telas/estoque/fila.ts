import type { ContextoDoControle } from '../../casca/contrato';
import { ateOFim, saindoDoApp } from '../../kit/em-curso';
import { espera } from '../../kit/espera';
import { desfecho, fraseDaFalha } from '../../porta/resultado';
import type { Linha } from './devidas';
import type { EstadoDaContagem } from './estado';
import { perdeuSetor } from './setor-atual';

type Contexto = Pick<ContextoDoControle, 'casca' | 'agora' | 'desenhar'> & {
  ler(c: EstadoDaContagem, linha: Linha): Promise<void>;
  falhou(c: EstadoDaContagem, falha: unknown): void;
};

/** A person whose last code came less than this ago is still reading the shelf, and does not look at the screen. */
const PAUSA_MS = 4000;
const TENTAR_DE_NOVO_MS = 1000;
/** After so many readings in a row without an answer the store is away, and the others would only wait for it too. */
const SILENCIOS = 4;

/** The codes that a count screen still has to read, one at a time: a barcode reader does not wait for answers. */
export const criarFila = ({ casca, agora, desenhar, ler, falhou }: Contexto) => {
  const aberta = (c: EstadoDaContagem) => casca.sub?.t === 'contagem' && casca.sub.c === c;
  /** Whether the work of this screen goes on: while it is open, and after that until what it was sending is sent. */
  const segue = (c: EstadoDaContagem) => aberta(c) || c.ocupada === 'enviando';
  const lendoEmSerie = (c: EstadoDaContagem) =>
    !saindoDoApp(casca) && c.modo === 'CONTAGEM' && Math.abs(agora().getTime() - c.codigoEm) < PAUSA_MS;
  /**
   * How many readings in a row may stay without an answer. A person who is leaving the app waits for one, not for more:
   * the device keeps the codes. But a count that is being handed in has to reach the store whole.
   */
  const silenciosAte = (c: EstadoDaContagem) => (saindoDoApp(casca) && c.ocupada !== 'enviando' ? 1 : SILENCIOS);

  /** Lists on the screen what could not be counted: from now on the person decides when it is read again. */
  const paraALista = (c: EstadoDaContagem, linhas: readonly Linha[]) => {
    for (const linha of linhas) {
      // Another screen of this count may have got this line counted meanwhile.
      if (!c.devidas.tem(linha)) continue;
      linha.onde = 'na-lista';
      c.devidas.guardar(linha);
    }
  };

  /**
   * Reads the queue until it is empty or the store no longer answers. As long as new codes keep coming, the person is
   * told nothing, and codes without an answer are tried again. Answers the last failure if something could not be read.
   */
  const esvaziar = async (c: EstadoDaContagem): Promise<unknown> => {
    const recusadas: Linha[] = [];
    let falha: unknown = null;
    let silencios = 0;
    while (segue(c) && c.fila.length + recusadas.length > 0) {
      const [linha] = c.fila;
      if (!linha || silencios >= Math.min(c.fila.length, silenciosAte(c))) {
        if (!lendoEmSerie(c)) break;
        await espera(TENTAR_DE_NOVO_MS);
        silencios = 0;
        continue;
      }
      try {
        await ler(c, linha);
        c.fila.shift();
        silencios = 0;
      } catch (esta) {
        falha = esta;
        c.fila.shift();
        if (desfecho(esta) === 'talvez-feita') {
          c.fila.push(linha);
          silencios++;
        } else recusadas.push(linha);
        // The store counts nothing more here: the person is told at once, and not after a whole shelf.
        if (perdeuSetor(esta)) break;
      }
    }
    const restam = [...c.fila, ...recusadas];
    c.fila = [];
    paraALista(c, restam);
    return restam.length > 0 ? falha : null;
  };

  const fazer = async (c: EstadoDaContagem, como: 'lendo' | 'enviando', tarefa: () => Promise<void>) => {
    let falha: unknown = null;
    c.ocupada = como;
    desenhar();
    try {
      await tarefa();
    } catch (esta) {
      falha = esta;
      falhou(c, esta);
    }
    c.ocupada = 'lendo';
    const naFila = await esvaziar(c);
    if (naFila) falhou(c, naFila);
    c.ocupada = null;
    desenhar();
    return naFila ?? falha;
  };

  return {
    aberta,
    segue,
    paraALista,
    esvaziar,
    /** Runs what may not overlap on a count screen, and then reads what came in meanwhile. */
    ocupar: (c: EstadoDaContagem, como: 'lendo' | 'enviando', tarefa: () => Promise<void>) => {
      c.emCurso = fazer(c, como, tarefa);
      // Whoever leaves the app right after "Salvar" or "Terminar" is told by the next page if that failed.
      if (como === 'enviando')
        void ateOFim(c.emCurso.then(falha => falha && { ok: false, motivo: fraseDaFalha(falha) }));
      return c.emCurso;
    },
  };
};
