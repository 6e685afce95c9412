import { semEsperarMuito } from '../../kit/espera';
import type { PortaDasPromocoes, ProdutoDaPromocao } from './contrato';
import type { ListaLida } from './estado';

type Achados = readonly ProdutoDaPromocao[];

interface Destino {
  lista: ListaLida;
  /** The person who read the code is still at this list. */
  vale(): boolean;
  /**
   * Why the code adds no product, or null. `achado` is the product with the code, `achados` all that the store found.
   */
  porQueNao(achado: ProdutoDaPromocao | undefined, achados: Achados): string | null;
  adicionar(p: ProdutoDaPromocao): void;
  /** To be called when the store is asked for another code, and when more is known about one. */
  mudou(): void;
}

/** The product that has exactly this code, or else the only one that the store found. */
const doCodigo = (achados: Achados, codigo: string) =>
  achados.find(p => p.mainCode === codigo || p.sku === codigo) ?? (achados.length === 1 ? achados[0] : undefined);

export const largarCodigo = (lista: ListaLida, codigo: string): void => {
  const faltam = new Map(lista.faltam);
  faltam.delete(codigo);
  lista.faltam = faltam;
};

/**
 * Asks the store for the product of a code, while the person reads the next one. Adds the product, or shows the code as
 * missing. When several products fit, answers them: the person has to choose.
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
  // The store may stay silent for half a minute. Show which code waits: the person can leave it out and go on.
  if (!(await semEsperarMuito(pergunta)) && espera()) espera = faltar(true, `${codigo}: a loja ainda não respondeu.`);
  const r = await pergunta;
  // The same code may have been read again meanwhile. Then its product may be in the list already, and a failure of
  // this older question must not replace what the newer one has told.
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

/** The store is still being asked for at least one code. */
export const lendoCodigos = ({ faltam }: ListaLida): boolean => [...faltam.values()].some(f => f.lendo);
