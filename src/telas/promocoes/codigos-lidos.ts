import type { ContextoDoControle } from '../../casca/contrato';
import type { PortaDasPromocoes, ProdutoDaPromocao } from './contrato';
import type { ListaLida } from './estado';

type Contexto = Pick<ContextoDoControle, 'desenhar'> & { porta: Pick<PortaDasPromocoes, 'buscar'> };
type Achados = readonly ProdutoDaPromocao[];

interface Destino {
  lista: ListaLida;
  /** Whoever has read it is still at this list. */
  vale(): boolean;
  /** `achado` is the product that the store means by the code. */
  porQueNao(achado: ProdutoDaPromocao | undefined, achados: Achados): string | null;
  adicionar(p: ProdutoDaPromocao): void;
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
  { desenhar, porta }: Contexto,
  codigo: string,
  { lista, vale, porQueNao, adicionar }: Destino,
): Promise<Achados> => {
  const faltar = (lendo: boolean, motivo: string | null) => {
    lista.faltam = new Map(lista.faltam).set(codigo, { lendo, motivo });
  };
  faltar(true, lista.faltam.get(codigo)?.motivo ?? null);
  desenhar();
  const r = await porta.buscar(codigo);
  // Read twice, it may be in the list by now.
  if (!vale() || !lista.faltam.has(codigo)) return [];
  const achados = r.ok ? r.data : [];
  const achado = doCodigo(achados, codigo);
  const motivo = r.ok ? porQueNao(achado, achados) : `${codigo}: ${r.talvezFeita ? 'a loja não respondeu.' : r.motivo}`;
  if (motivo !== null) faltar(false, motivo);
  else {
    largarCodigo(lista, codigo);
    if (achado) adicionar(achado);
  }
  desenhar();
  return achado ? [] : achados;
};

/** The store is being asked for some of them. */
export const lendoCodigos = ({ faltam }: ListaLida): boolean => [...faltam.values()].some(f => f.lendo);
