import { chaveDeAcesso } from '../../kit/codigos';
import { compararNomes } from '../../kit/comparar-nomes';
import { dataValida, diaLocal, fimDoMes, inicioDoMes, somarDias } from '../../kit/dia';
import { centavos } from '../../kit/dinheiro';
import type { ConsultaDeCompras, NotaDeCompra } from './contrato';
import type { ColunaDasCompras, EstadoDasCompras, FiltroDasCompras, PeriodoDasCompras } from './estado';

export const BUSCA_MAX = 80;

export const estadoInicial = (): EstadoDasCompras => ({
  periodo: '30',
  filtro: 'TODAS',
  busca: '',
  ordem: { campo: 'DATA', dir: 'DESC' },
  lista: null,
  loading: false,
  erro: null,
  sel: null,
  nota: null,
  erroNota: null,
});

/** The first and the last day of a period. A month runs to its end, not to today. */
export const periodoCompras = (periodo: PeriodoDasCompras, agora: Date): Pick<ConsultaDeCompras, 'from' | 'to'> => {
  const hoje = diaLocal(agora);
  if (periodo === 'MES') return { from: inicioDoMes(hoje), to: fimDoMes(hoje) };
  return { from: somarDias(hoje, 1 - Number(periodo)), to: hoje };
};

/** What to ask the store for. An access key names its invoice's month: the period then reaches back to it. */
export const consultaDasCompras = (
  { periodo, busca }: Pick<EstadoDasCompras, 'periodo' | 'busca'>,
  agora: Date,
): ConsultaDeCompras => {
  const q = busca.trim();
  const { from, to } = periodoCompras(periodo, agora);
  const chave = chaveDeAcesso(q);
  const mes = chave && `20${chave.slice(2, 4)}-${chave.slice(4, 6)}-01`;
  return { from: mes && dataValida(mes) && mes < from ? mes : from, to, q };
};

const FECHADAS = ['RECEIVED', 'REFUSED_CLOSED'];

export const PASSA: Readonly<Record<FiltroDasCompras, (n: NotaDeCompra) => boolean>> = {
  TODAS: () => true,
  REVISAR: n => !n.cancelled && !n.priceReview,
  ENTRADA: n => !n.cancelled && !FECHADAS.includes(n.receivingStatus),
};

/** An invoice's total in cents. One without a total counts as zero. */
export const totalDa = ({ total }: NotaDeCompra): number => centavos(total ?? '0');
const comparar = (a: string, b: string) => (a < b ? -1 : a > b ? 1 : 0);

const COMPARA: Readonly<Record<ColunaDasCompras, (a: NotaDeCompra, b: NotaDeCompra) => number>> = {
  DATA: (a, b) => comparar(a.issueDate ?? '', b.issueDate ?? '') || comparar(a.number, b.number),
  FORNECEDOR: (a, b) => compararNomes(a.supplier.name, b.supplier.name),
  TOTAL: (a, b) => totalDa(a) - totalDa(b),
};

/** What the list shows, in its order. */
export const notasDaTela = ({
  lista,
  filtro,
  ordem,
}: Pick<EstadoDasCompras, 'lista' | 'filtro' | 'ordem'>): NotaDeCompra[] => {
  const sinal = ordem.dir === 'ASC' ? 1 : -1;
  const compara = COMPARA[ordem.campo];
  return (lista?.items ?? []).filter(PASSA[filtro]).sort((a, b) => sinal * compara(a, b));
};
