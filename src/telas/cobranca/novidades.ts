import { type Aviso, naoDeu, recado } from '../../kit/aviso';
import { reais } from '../../kit/visoes';
import type { ReciboDeCobranca } from './contrato';
import type { Recebido } from './estado';
import type { Comum } from './folhas';

interface Contexto extends Comum {
  irPara(tela: Recebido, aviso: Aviso): void;
  /** What is being sent keeps its sheet. */
  enviando(): unknown;
}

const recusados = (todos: readonly ReciboDeCobranca[]) => {
  const [r] = todos;
  return r && todos.length === 1
    ? `A loja recusou o recebimento de ${reais(r.total)} de ${r.customer.name}. ${r.refusal} Fale com o gerente.`
    : `A loja recusou ${todos.length} recebimentos. Veja em Meu dia e fale com o gerente.`;
};

/** What became of receipts while their collector could not be told. */
export const criarNovidades = (c: Contexto) => {
  const { casca, porta, e } = c;

  const ler = async () => (await porta.novidades?.().catch(() => [])) ?? [];
  const ciente = ({ receiptId }: ReciboDeCobranca) => void porta.ciente?.(receiptId).catch(() => {});

  return {
    ciente,

    /** Told wherever the collector is. Answers whether there was something to tell. */
    async contarRecusas(): Promise<boolean> {
      const novas = (await ler()).filter(r => r.refusal !== undefined);
      // A sheet covers the line: then after the next reading of the day. A window behind another one waits its turn.
      if (!novas.length || casca.folha || document.hidden) return false;
      c.avisar(naoDeu(recusados(novas)));
      novas.forEach(ciente);
      return true;
    },

    /**
     * A login that ended in the middle of receiving, or a lost answer, has left a customer without it: shown to who
     * comes to the portfolio, or is still with that customer.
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
      // Whoever went on meanwhile finds it when they come back here.
      if (e.tela !== tela || casca.folha !== folha || c.enviando() || casca.sub?.t !== 'cobranca') return;
      const consentimento = ficha?.noticeConsent ?? item?.noticeConsent ?? null;
      // A refusal told in the same breath is told only once: it stays.
      const aviso =
        casca.aviso?.tipo === 'erro'
          ? casca.aviso
          : recado('Este recebimento já tinha sido feito: faltava mostrar o recibo.');
      c.irPara({ t: 'recebido', recibo, consentimento }, aviso);
      ciente(recibo);
    },
  };
};
