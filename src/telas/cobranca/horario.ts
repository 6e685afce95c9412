import {
  type Dia,
  diaDaSemana,
  doisDigitos,
  doUTC,
  nomeDaSemana,
  OFFSET_MIN,
  relogioDaLoja,
  somarDias,
} from '../../kit/dia';

/** A holiday that only this store keeps. */
export interface FeriadoDaLoja {
  data: Dia;
  nome: string;
}

export type HorarioDaCobranca =
  | { permitido: true; motivo: null; feriado: null; proximo: null; proximoTexto: null }
  | {
      permitido: false;
      motivo: 'FERIADO' | 'DOMINGO' | 'FORA_DO_HORARIO';
      feriado: string | null;
      /** When the next window opens: an instant, and in words. */
      proximo: string | null;
      proximoTexto: string | null;
    };

interface Janela {
  /** When visits may begin and end, in minutes after midnight. The minute of the end no longer counts. */
  inicio: number;
  fim: number;
}
const DE_SEMANA: Janela = { inicio: 480, fim: 1080 };
/** The hours of each weekday, from Sunday on; null for a day without visits. */
const JANELAS: readonly (Janela | null)[] = [
  null,
  DE_SEMANA,
  DE_SEMANA,
  DE_SEMANA,
  DE_SEMANA,
  DE_SEMANA,
  { inicio: 480, fim: 720 },
];

const FERIADOS: Readonly<Record<string, string>> = {
  '01-01': 'Confraternização Universal',
  '04-21': 'Tiradentes',
  '05-01': 'Dia do Trabalho',
  '09-07': 'Independência do Brasil',
  '10-12': 'Nossa Senhora Aparecida',
  '11-02': 'Finados',
  '11-15': 'Proclamação da República',
  '11-20': 'Dia Nacional de Zumbi e da Consciência Negra',
  '12-25': 'Natal',
  // holidays of the city alone
  '10-24': 'Aniversário de Manaus',
  '12-08': 'Nossa Senhora da Conceição',
};

const DIAS_A_PROCURAR = 60;

const MINUTO = 60_000;

/** Whether a collector may be at a customer's door at this instant, and if not, from when on. */
export const horarioDeCobranca = (ms: number, daLoja: readonly FeriadoDaLoja[] = []): HorarioDaCobranca => {
  const local = relogioDaLoja(ms);
  const hoje = doUTC(local.getTime());
  const minutos = local.getUTCHours() * 60 + local.getUTCMinutes();
  const feriado = (dia: Dia) => FERIADOS[dia.slice(5)] || daLoja.find(f => f.data === dia)?.nome || null;
  const janela = (dia: Dia) => (feriado(dia) ? null : (JANELAS[diaDaSemana(dia)] ?? null));

  const agora = janela(hoje);
  if (agora && agora.inicio <= minutos && minutos < agora.fim)
    return { permitido: true, motivo: null, feriado: null, proximo: null, proximoTexto: null };

  const motivo = feriado(hoje) ? 'FERIADO' : diaDaSemana(hoje) === 0 ? 'DOMINGO' : 'FORA_DO_HORARIO';
  const recusa = { permitido: false, motivo, feriado: feriado(hoje) } as const;
  for (let i = 0; i <= DIAS_A_PROCURAR; i++) {
    const dia = somarDias(hoje, i);
    const abre = janela(dia)?.inicio;
    if (abre === undefined || (i === 0 && minutos >= abre)) continue;
    return {
      ...recusa,
      proximo: new Date(Date.parse(dia) + (abre - OFFSET_MIN) * MINUTO).toISOString(),
      proximoTexto: `${['hoje', 'amanhã'][i] ?? nomeDaSemana(dia)} ${dia.slice(8)}/${dia.slice(5, 7)} às ${hora(abre)}`,
    };
  }
  return { ...recusa, proximo: null, proximoTexto: null };
};

const hora = (minutos: number) => {
  const resto = minutos % 60;
  return `${Math.floor(minutos / 60)}h${resto ? doisDigitos(resto) : ''}`;
};

/** The refusal as the collector reads it; empty when there is none. */
export const fraseForaDoHorario = (r: HorarioDaCobranca): string => {
  if (r.permitido) return '';
  const porque = {
    FERIADO: `hoje é feriado (${r.feriado})`,
    DOMINGO: 'domingo não tem cobrança',
    FORA_DO_HORARIO: 'fora do horário permitido',
  }[r.motivo];
  const proximo = r.proximoTexto ? ` Próximo horário: ${r.proximoTexto}.` : '';
  return `Cobrança só de segunda a sexta, das 8h às 18h, e sábado até 12h (Lei AM 4.644/2018): ${porque}.${proximo}`;
};
