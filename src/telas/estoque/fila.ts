import type { ContextoDoControle } from '../../casca/contrato';
import { espera } from '../../kit/espera';
import { desfecho } from '../../porta/resultado';
import type { Linha } from './devidas';
import type { EstadoDaContagem } from './estado';

type Contexto = Pick<ContextoDoControle, 'casca' | 'agora' | 'desenhar'> & {
  ler(c: EstadoDaContagem, linha: Linha): Promise<void>;
  falhou(c: EstadoDaContagem, falha: unknown): void;
};

/** Whoever gives one code after the other is not looking at the list. */
const PAUSA_MS = 4000;
const TENTAR_DE_NOVO_MS = 1000;
/** After so many in a row the store is away, and the rest would only wait for it. */
const SILENCIOS = 4;

/** What a count screen has to read, one at a time: a collector does not wait for answers. */
export const criarFila = ({ casca, agora, desenhar, ler, falhou }: Contexto) => {
  const aberta = (c: EstadoDaContagem) => casca.sub?.t === 'contagem' && casca.sub.c === c;
  /** What is being sent goes on without its screen. */
  const segue = (c: EstadoDaContagem) => aberta(c) || c.ocupada === 'enviando';
  const lendoEmSerie = (c: EstadoDaContagem) =>
    c.modo === 'CONTAGEM' && Math.abs(agora().getTime() - c.codigoEm) < PAUSA_MS;

  /** Takes from the line what comes to nothing: now it is the person's. */
  const paraALista = (c: EstadoDaContagem, linhas: readonly Linha[]) => {
    for (const linha of linhas) {
      // Another screen of this count may have settled it.
      if (!c.devidas.tem(linha)) continue;
      linha.onde = 'na-lista';
      c.devidas.guardar(linha);
    }
  };

  /**
   * Reads until nothing is left, or nothing more comes of it. As long as codes keep coming the person is
   * told nothing, and what got no answer is tried again. Answers why something is left.
   */
  const esvaziar = async (c: EstadoDaContagem): Promise<unknown> => {
    const recusadas: Linha[] = [];
    let falha: unknown = null;
    let silencios = 0;
    while (segue(c) && c.fila.length + recusadas.length > 0) {
      const [linha] = c.fila;
      if (!linha || silencios >= Math.min(c.fila.length, SILENCIOS)) {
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
      }
    }
    const restam = [...c.fila, ...recusadas];
    c.fila = [];
    paraALista(c, restam);
    return restam.length > 0 ? falha : null;
  };

  const fazer = async (c: EstadoDaContagem, como: 'lendo' | 'enviando', tarefa: () => Promise<void>) => {
    c.ocupada = como;
    desenhar();
    try {
      await tarefa();
    } catch (falha) {
      falhou(c, falha);
    }
    c.ocupada = 'lendo';
    const falha = await esvaziar(c);
    if (falha) falhou(c, falha);
    c.ocupada = null;
    desenhar();
  };

  return {
    aberta,
    segue,
    paraALista,
    esvaziar,
    /** Runs what may not overlap on a count screen, and then reads what came in meanwhile. */
    ocupar: (...oQue: Parameters<typeof fazer>) => {
      const [c] = oQue;
      c.emCurso = fazer(...oQue);
      return c.emCurso;
    },
  };
};
