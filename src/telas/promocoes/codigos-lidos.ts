import { semEsperarMuito } from '../../kit/espera';
import type { PortaDasPromocoes, ProdutoDaPromocao } from './contrato';
import type { ListaLida } from './estado';

type Achados = readonly ProdutoDaPromocao[];

interface Destino {
  lista: ListaLida;
  /** Whoever has read it is still at this list. */
  vale(): boolean;
  /** `achado` is the product that the store means by the code. */
  porQueNao(achado: ProdutoDaPromocao | undefined, achados: Achados): string | null;
  adicionar(p: ProdutoDaPromocao): void;
  /** Another code is being asked for, or more is known of one. */
  mudou(): void;
}

/** The one that has the code, else the only one that the store finds. */
const doCodigo = (achados: Achados, codigo: string) =>
  achados.find(p => p.mainCode === codigo || p.sku === codigo) ?? (achados.length === 1 ? achados[0] : undefined);

export const largarCodigo = (lista: ListaLida, codigo: string): void => {
  const faltam = new Map(lista.faltam);
  faltam.delete(codigo);
  lista.faltam = faltam;
};

/**
 * Nobody waits for the store between one code and the next: each adds its product, or is told as missing. Answers
 * the products among which the person has to choose.
 */
export const lerCodigo = async (
  porta: Pick<PortaDasPromocoes, 'buscar'>,
  codigo: string,
  { lista, vale, porQueNao, adicionar, mudou }: Destino,
): Promise<Achados> => {
  const faltar = (lendo: boolean, motivo: string | null) => {
    const falta = { lendo, motivo };
    lista.faltam = new Map(lista.faltam).set(codigo, falta);
    mudou();
    return () => vale() && lista.faltam.get(codigo) === falta;
  };
  let espera = faltar(true, lista.faltam.get(codigo)?.motivo ?? null);
  const pergunta = porta.buscar(codigo);
  // The store may stay silent for half a minute: whoever wants to go on sees for which one, and can do without it.
  if (!(await semEsperarMuito(pergunta)) && espera()) espera = faltar(true, `${codigo}: a loja ainda não respondeu.`);
  const r = await pergunta;
  // Read twice, it may be in the list by now, or the store has told more of it than this silence.
  if (!vale() || !lista.faltam.has(codigo) || !(r.ok || espera())) return [];
  const achados = r.ok ? r.data : [];
  const achado = doCodigo(achados, codigo);
  const motivo = r.ok ? porQueNao(achado, achados) : `${codigo}: ${r.talvezFeita ? 'a loja não respondeu.' : r.motivo}`;
  if (motivo !== null) faltar(false, motivo);
  else {
    largarCodigo(lista, codigo);
    if (achado) adicionar(achado);
    mudou();
  }
  return achado ? [] : achados;
};

/** The store is being asked for some of them. */
export const lendoCodigos = ({ faltam }: ListaLida): boolean => [...faltam.values()].some(f => f.lendo);
