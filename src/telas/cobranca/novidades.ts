import { type Aviso, naoDeu, recado } from '../../kit/aviso';
import { reais } from '../../kit/visoes';
import type { ReciboDeCobranca } from './contrato';
import type { Recebido } from './estado';
import type { Comum } from './folhas';

interface Contexto extends Comum {
  irPara(tela: Recebido, aviso: Aviso): void;
  /** Whether a sheet is sending something: then it must stay on the screen. */
  enviando(): unknown;
}

const recusados = (todos: readonly ReciboDeCobranca[]) => {
  const [r] = todos;
  return r && todos.length === 1
    ? `A loja recusou o recebimento de ${reais(r.total)} de ${r.customer.name}. ${r.refusal} Fale com o gerente.`
    : `A loja recusou ${todos.length} recebimentos. Veja em Meu dia e fale com o gerente.`;
};

/** Tells the collector of receipts that were refused later, or never shown to them. */
export const criarNovidades = (c: Contexto) => {
  const { casca, porta, e } = c;

  const ler = async () => (await porta.novidades?.().catch(() => [])) ?? [];
  const ciente = ({ receiptId }: ReciboDeCobranca) => void porta.ciente?.(receiptId).catch(() => {});

  return {
    ciente,

    /** Tells of refused receipts on whatever screen the collector is. Answers whether there was something to tell. */
    async contarRecusas(): Promise<boolean> {
      const novas = (await ler()).filter(r => r.refusal !== undefined);
      // Nobody would see the status line under a sheet or in a hidden window: tell it after a later reading of the day,
      // or when the window is seen again.
      if (!novas.length || casca.folha || document.hidden) return false;
      c.avisar(naoDeu(recusados(novas)));
      novas.forEach(ciente);
      return true;
    },

    /**
     * Shows a receipt that the customer has not got yet, because the login ended or the answer got lost while it was
     * made. Only if the collector is at the portfolio, or still at that customer.
     */
    async mostrarRecibo() {
      const { tela } = e;
      const { folha } = casca;
      const daqui = ({ customer }: ReciboDeCobranca) =>
        tela.t === 'carteira' || (tela.t === 'ficha' && tela.item.customerId === customer.customerId);
      const recibo = (await ler()).find(r => r.refusal === undefined && daqui(r));
      if (!recibo) return;
      const { customerId } = recibo.customer;
      const ficha = await porta.daqui?.ficha(customerId);
      const carteira = e.carteira ?? (await porta.daqui?.carteira());
      const item = carteira?.items.find(i => i.customerId === customerId);
      // The collector has gone on meanwhile: they see the receipt when they come back to the portfolio.
      if (e.tela !== tela || casca.folha !== folha || c.enviando() || casca.sub?.t !== 'cobranca') return;
      const consentimento = ficha?.noticeConsent ?? item?.noticeConsent ?? null;
      // An error that stands there, such as a refusal, is told only once: keep it.
      const aviso =
        casca.aviso?.tipo === 'erro'
          ? casca.aviso
          : recado('Este recebimento já tinha sido feito: faltava mostrar o recibo.');
      c.irPara({ t: 'recebido', recibo, consentimento }, aviso);
      ciente(recibo);
    },
  };
};
