import { DORMINDO_MS, seNenhumaJanela, umaJanelaPorVez } from '../../aparelho/janelas';
import { diaLocal } from '../../kit/dia';
import { espera } from '../../kit/espera';
import { criarSoAUltima } from '../../kit/so-a-ultima';
import type { Nuvem } from '../../porta/nuvem';
import { houveSilencio } from '../../porta/prazo';
import type { Presenca } from '../../porta/presenca';
import { comoResultado, FalhaDaLoja, falhaApp, type ResultadoDaPorta } from '../../porta/resultado';
import {
  type CarteiraDeCobranca,
  carteiraDeCobranca,
  diaPelaLoja,
  type FichaDeCobranca,
  fichaDeCobranca,
  mesDeCobranca,
  type PortaDaCobranca,
} from './contrato';
import { criarDia } from './dia';
import { criarDuvidas } from './duvidas';
import { criarEscrita, criarFila, esperando } from './envio';
import {
  type Copia,
  criarGavetaDaCobranca,
  haRecebimentos,
  type RecebimentoGuardado,
  salvarRecebimentos,
} from './guardados';
import { criarReceber } from './receber';
import { consultar, copiaDele, criarRondas, dele, EU, type Ronda, rotaDaCarteira, rotaDaFicha } from './ronda';
import { carteiraCom, carteiraVisitada, fichaCom } from './somas';

/** All ports of the page share these: two ports to one store have one queue. */
const DA_PAGINA = {
  gaveta: criarGavetaDaCobranca(),
  espera,
  sozinho: umaJanelaPorVez,
  seNinguem: seNenhumaJanela,
  houveSilencio,
};

/** The lock for receiving from one customer: without it two windows could both receive the same instalment. */
const recebendoDe = (customerId: string) => `aruve-cobranca:${customerId}`;

const id = encodeURIComponent;

/** The collector's round at the store. What the phone received counts at once, even before the store has it. */
export const cobrancaNuvem = (
  { agora, pessoaLida, cnpj }: Pick<Nuvem, 'agora' | 'pessoaLida' | 'cnpj'>,
  presenca: () => Promise<Presenca>,
  { gaveta, espera, sozinho, seNinguem, houveSilencio } = DA_PAGINA,
) => {
  const hoje = () => diaLocal(agora());
  const { comecar, lembrar } = criarRondas(presenca, gaveta, agora);
  const escrever = criarEscrita();
  const fila = criarFila();
  const dia = criarDia({ hoje, escrever, fila });
  const duvidas = criarDuvidas(agora, fila);
  const receber = criarReceber({ dia, duvidas, fila, espera, houveSilencio });
  const [novaFicha, novoDia] = [criarSoAUltima(), criarSoAUltima()];

  /**
   * Queues the receipts that were being received when the app was closed. Those that another window is receiving at
   * this moment are left to it.
   */
  const recolherInterrompidos = async (ronda: Ronda) => {
    const parados = () =>
      esperando(ronda).filter(({ operationId, lugar }) => lugar.em === 'porta' && !fila.naPorta.has(operationId));
    const clienteDe = ({ recibo }: RecebimentoGuardado) => recibo.customer.customerId;
    // No customer waits at the door for so long: the phone has put the window that was receiving to sleep.
    for (const r of parados())
      if (Math.abs(agora().getTime() - Date.parse(r.recibo.at)) > DORMINDO_MS) ronda.g.porNaFila(r);
    for (const cliente of new Set(parados().map(clienteDe)))
      await seNinguem(recebendoDe(cliente), () => {
        for (const r of parados()) if (clienteDe(r) === cliente) ronda.g.porNaFila(r);
      });
  };

  /** Begins an operation by sending the store the receipts that wait. */
  const comecarEEnviar = async () => {
    const ronda = await comecar();
    await recolherInterrompidos(ronda);
    await fila.passar(ronda);
    // If receipts still wait, the store does not answer: then don't ask it about payments in doubt either.
    if (!esperando(ronda).length) await duvidas.conferir(ronda);
    return ronda;
  };

  const fazer = <T>(ronda: Promise<Ronda>, oque: (ronda: Ronda) => Promise<T>): Promise<ResultadoDaPorta<T>> =>
    comoResultado(ronda.then(oque));

  const suaCarteira = (ronda: Ronda, { numero, dados }: Copia<CarteiraDeCobranca>) =>
    carteiraCom(
      dados,
      ronda.g.recebidosDepoisDe(numero).filter(r => dele(ronda, r)),
    );

  /** Leaves out what this phone received, also by another collector: nobody collects a debt twice. */
  const fichaDeHoje = ({ g }: Ronda, { numero, em, dados }: Copia<FichaDeCobranca>): FichaDeCobranca => {
    const lidaEm = diaLocal(new Date(em));
    return { ...fichaCom(dados, g.recebidosDepoisDe(numero)), ...(lidaEm < hoje() && { encargosAte: lidaEm }) };
  };

  const abrirDia = async (ronda: Ronda, fiscalEstablishmentId: string) => {
    try {
      await escrever(ronda.p, `${EU}/days`, { today: hoje(), fiscalEstablishmentId });
    } catch (falha) {
      if (!(falha instanceof FalhaDaLoja && falha.reason === 'DAY_ALREADY_OPEN')) throw falha;
    }
  };

  return {
    consentimento: false,
    guardaRecebimentos: () => haRecebimentos(gaveta),

    async carteira(sinal?: AbortSignal) {
      const ronda = await comecarEEnviar();
      const rota = rotaDaCarteira(hoje());
      return suaCarteira(ronda, ronda.lida ?? (await consultar(ronda, 'carteira', rota, carteiraDeCobranca, sinal)));
    },

    ficha(customerId) {
      const sinal = novaFicha();
      return fazer(comecar(), async ronda => {
        const rota = rotaDaFicha(customerId, hoje());
        return fichaDeHoje(ronda, await consultar(ronda, `ficha-${customerId}`, rota, fichaDeCobranca, sinal));
      });
    },

    async dia() {
      const sinal = novoDia();
      return dia.ler(await comecarEEnviar(), sinal);
    },

    abrirDia: cnpjs =>
      fazer(comecarEEnviar(), async ronda => {
        for (const onde of cnpjs.length ? cnpjs : [await cnpj()]) await abrirDia(ronda, onde);
        return dia.ler(ronda);
      }),

    async receber(n) {
      if (n.method === 'PIX' && navigator.onLine === false)
        return { ok: false, motivo: 'Sem internet o Pix não é confirmado: receba em dinheiro ou espere a conexão.' };
      const recebimento = { n, at: agora().toISOString(), storeName: pessoaLida()?.pessoa.loja ?? '' };
      try {
        const ronda = await comecar();
        return await sozinho(recebendoDe(n.customerId), () =>
          (n.method === 'PIX' ? receber.pix : receber.dinheiro)(ronda, recebimento),
        );
      } catch (falha) {
        return falhaApp(falha);
      }
    },

    async novidades() {
      const ronda = await comecar();
      await recolherInterrompidos(ronda);
      return ronda.g.novidades().filter(r => dele(ronda, r));
    },

    async ciente(receiptId) {
      (await comecar()).g.ciente(receiptId);
    },

    async terminar() {
      if (!salvarRecebimentos(gaveta)) await comecarEEnviar().catch(() => {});
    },

    visita: visita =>
      fazer(comecar(), async ronda => {
        await escrever(ronda.p, `${EU}/visits`, { ...visita });
        // The network may be gone before the portfolio is read again.
        const copia = copiaDele(ronda, 'carteira', carteiraDeCobranca);
        if (copia)
          ronda.g.guardarCopia('carteira', carteiraDeCobranca, {
            ...copia,
            dados: carteiraVisitada(copia.dados, visita),
          });
        return null;
      }),

    async mes(month) {
      const { p } = await comecarEEnviar();
      return p.ler(`${EU}/month?month=${id(month)}`, mesDeCobranca);
    },

    marcarCasa: ({ customerId, posicao, consentRecorded }) =>
      fazer(comecar(), async ({ p }) => {
        await escrever(p, `${EU}/customers/${id(customerId)}/location`, { ...posicao, consentRecorded });
        return null;
      }),

    async contas(dayId) {
      try {
        return await dia.contas(await comecarEEnviar(), dayId);
      } catch (falha) {
        return falhaApp(falha);
      }
    },

    async prestarContas(dayId, declarado, nota) {
      try {
        return await dia.prestarContas(await comecarEEnviar(), dayId, declarado, nota);
      } catch (falha) {
        return falhaApp(falha);
      }
    },

    daqui: {
      carteira: () => lembrar('carteira', carteiraDeCobranca, suaCarteira),
      ficha: customerId => lembrar(`ficha-${customerId}`, fichaDeCobranca, fichaDeHoje),
      dia: () => lembrar('dia', diaPelaLoja, dia.completar),
    },
  } satisfies PortaDaCobranca;
};
