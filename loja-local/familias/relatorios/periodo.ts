import type { Loja } from '../../loja.ts';
import { Recusa } from '../../rotas.ts';
import { diaLocal, diasEntre } from '../../tempo.ts';
import type { Situacao } from '../dia.ts';

/** A period of days, the first and the last one included. */
export interface Periodo {
  from: string;
  to: string;
}

/** The most days that a report covers. */
const MAXIMO = 366;
/** The store's records go back so many days. */
export const DIAS_DOS_LIVROS = 92;

export const lerPeriodo = (busca: URLSearchParams): Periodo => {
  const ler = (campo: string) => {
    const dia = busca.get(campo) ?? '';
    if (!/^\d{4}-\d\d-\d\d$/.test(dia)) throw new Recusa(400, 'FIELD_INVALID', { field: campo });
    return dia;
  };
  const periodo = { from: ler('from'), to: ler('to') };
  const dias = diasEntre(periodo.from, periodo.to) + 1;
  if (dias < 1) throw new Recusa(400, 'FIELD_INVALID', { field: 'to' });
  if (dias > MAXIMO) throw new Recusa(413, 'PAYLOAD_TOO_LARGE');
  return periodo;
};

export const noPeriodo = (dia: string, { from, to }: Periodo): boolean => dia >= from && dia <= to;

/** The shifts of these days, the oldest first. */
export const turnosDo = ({ turnos, agora }: Loja, periodo: Periodo): Situacao[] => {
  const dias = Math.min(DIAS_DOS_LIVROS, diasEntre(periodo.from, diaLocal(agora())) + 1);
  if (dias < 1) return [];
  const achados = turnos(dias).filter(t => noPeriodo(t.dia, periodo));
  return achados.sort((a, b) => a.dia.localeCompare(b.dia) || a.numero.localeCompare(b.numero));
};
