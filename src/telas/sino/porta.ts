/*
 * Connects the bell to the store's HTTP routes. Alerts and settings each take one request, while
 * the numbers for `alertas` take two in sequence, since the report needs the store's day from the
 * first. Answers that are read are checked against the contract's schemas.
 */
import * as v from 'valibot';
import type { Nuvem } from '../../porta/nuvem';
import { comoResultado } from '../../porta/resultado';
import { ajustesDoSino, diaDaLoja, listaDoSino, numerosDoDia, type PortaDoSino } from './contrato';

const APP_ALERTS_ROUTES = {
  list: '/v1/app/alerts',
  seen: '/v1/app/alerts/seen',
  settings: '/v1/app/alerts/settings',
};

/**
 * A null counts as zero: 2, null and 3 give 5, and an empty list gives 0.
 */
const somar = (numeros: readonly (number | null)[]) => numeros.reduce<number>((s, n) => s + (n ?? 0), 0);

export const sinoNuvem = ({ ler, lerSempre, chamar }: Pick<Nuvem, 'ler' | 'lerSempre' | 'chamar'>) =>
  ({
    lista: aba => lerSempre(`${APP_ALERTS_ROUTES.list}?tab=${aba}`, listaDoSino),
    vistos: quais => chamar('POST', APP_ALERTS_ROUTES.seen, quais),
    ajustes: () => ler(APP_ALERTS_ROUTES.settings, ajustesDoSino),
    // Parsing inside the promise makes a malformed answer reject what `comoResultado` receives,
    // just as a failed call does.
    salvar: mudanca =>
      comoResultado(chamar('POST', APP_ALERTS_ROUTES.settings, mudanca).then(r => v.parse(ajustesDoSino, r))),
    alertas: async () => {
      const { dia } = await ler('/v1/app/cash/live', diaDaLoja);
      const rota = `/v1/reports/today?date=${encodeURIComponent(dia)}&breakdown=ESTABLISHMENT`;
      const { cash, stock, finance, byEstablishment } = await ler(rota, numerosDoDia);
      return {
        caixasComDiferenca: cash?.divergentToday ?? 0,
        negativos: stock?.negative ?? 0,
        contasVencidas: finance?.payableOverdue ?? '0',
        notasPendentes: somar(byEstablishment.map(e => e.fiscalPending)),
        notasComProblema: somar(byEstablishment.map(e => e.fiscalProblems)),
      };
    },
  }) satisfies PortaDoSino;
