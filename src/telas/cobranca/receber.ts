import { pedirQueFique } from '../../aparelho/armazenamento';
import { centavos } from '../../kit/dinheiro';
import { FRASES_NUVEM } from '../../porta/frases';
import { SILENCIO_MS } from '../../porta/prazo';
import { FalhaDaLoja, falhaApp, type Recusa, type ResultadoDaPorta, talvezFeita } from '../../porta/resultado';
import { diaPelaLoja, type EntradaDoRecebimento, type ReciboDeCobranca } from './contrato';
import type { DiaDaPorta } from './dia';
import { contem, type Duvidas } from './duvidas';
import { esperando, type Fila } from './envio';
import type { RecebimentoGuardado } from './guardados';
import { reciboDaqui } from './recibo';
import { copiaDele, type Ronda } from './ronda';
import { fichaCom, parcelasDaFicha, passaDoLimite } from './somas';

/** A customer waits at the door no longer than this for the store's answer. */
const PRAZO_NA_PORTA_MS = 15_000;

const recusa = (codigo: keyof typeof FRASES_NUVEM): Recusa => ({ ok: false, motivo: FRASES_NUVEM[codigo], codigo });

const TALVEZ_PAGAS =
  'Estas parcelas podem já estar pagas, e a loja não respondeu agora. Não receba ainda: tente de novo quando a conexão voltar.';
const SEM_ESPACO =
  'O celular está sem espaço para guardar o recebimento, e a loja não respondeu. Não receba ainda: libere espaço ou vá aonde há sinal.';

/** What a customer pays, and the moment of the tap. */
export interface Recebimento {
  n: EntradaDoRecebimento;
  at: string;
  storeName: string;
}

interface Opcoes {
  dia: DiaDaPorta;
  duvidas: Duvidas;
  fila: Fila;
  houveSilencio(): boolean;
  espera(ms: number): Promise<void>;
}

type Receber = (ronda: Ronda, r: Recebimento) => Promise<ResultadoDaPorta<ReciboDeCobranca>>;

export const criarReceber = ({ dia, duvidas, fila, houveSilencio, espera }: Opcoes) => {
  const tardeEm = (ms: number) => espera(ms).then(() => 'tarde' as const);

  const novo = ({ eu }: Ronda, { n, at, storeName }: Recebimento): RecebimentoGuardado => {
    const operationId = crypto.randomUUID();
    return {
      operationId,
      body: {
        dayId: n.dayId,
        customerId: n.customerId,
        today: n.today,
        lines: n.lines.map(({ titleId, amount }) => ({ titleId, amount, waiveFees: false })),
        tenders: [{ method: n.method, amount: n.amount, reference: n.reference }],
        approvalId: null,
        note: null,
        geo: n.geo,
        capturedAt: at,
      },
      recibo: reciboDaqui(n, { operationId, at, collector: eu, storeName }),
      lugar: { em: 'porta' },
      novo: true,
    };
  };

  /**
   * Why these instalments cannot be received. `sabe`: the phone knows whether they are still owed. All is checked on
   * the phone, for the store may not have its latest receipts yet.
   */
  const impedimento = ({ g }: Ronda, n: EntradaDoRecebimento, sabe: boolean): Recusa | null => {
    // Another window may have been paired anew meanwhile, and have taken over an earlier payment of these instalments:
    // fetch it back, or it would not be seen here.
    g.assumir(() => [n.fiscalEstablishmentId]);
    const copia = g.ficha(n.customerId);
    const abertas = copia && parcelasDaFicha(fichaCom(copia.dados, g.recebidosDepoisDe(copia.numero)));
    if (abertas && !contem(abertas, n.lines)) return recusa('TITLE_NOT_OPEN');
    if (!abertas || !sabe) return { ok: false, motivo: TALVEZ_PAGAS };
    const contas = g.contasDe(n.dayId);
    if (contas?.numero) return recusa('DAY_NOT_OPEN');
    const motivo = 'A loja ainda não confirmou as contas deste dia: preste contas de novo (Meu dia).';
    return contas && { ok: false, motivo };
  };

  /**
   * Forgets earlier payments of these instalments that got no answer. False, and they are kept, while one of them may
   * still reach the store.
   */
  const largarDuvidas = ({ g }: Ronda, { customerId, lines }: EntradaDoRecebimento): boolean => {
    const copia = g.ficha(customerId);
    const certas = copia !== null && !g.haIncerto(copia, lines);
    if (certas) g.largarDuvidas(lines);
    return certas;
  };

  /**
   * Whether this would be more cash than the collector may hold. If the phone thinks so, the store is asked first: the
   * phone may count twice what the store already has. Without its answer the cash is not taken, because the store might
   * refuse the receipt later.
   */
  const passaDoQuePode = async (ronda: Ronda, n: EntradaDoRecebimento, tarde: Promise<unknown>) => {
    const passa = () => {
      const copia = copiaDele(ronda, 'dia', diaPelaLoja);
      return copia !== null && passaDoLimite(dia.comRecebidos(ronda, copia), centavos(n.amount));
    };
    if (!passa()) return false;
    const naLoja = fila.passar(ronda).then(() => dia.naLoja(ronda));
    return Promise.race([naLoja.then(passa, () => true), tarde.then(() => true)]);
  };

  /** The receipt is stored on the phone before it is sent: so the customer gets one even without a network. */
  const dinheiro: Receber = async (ronda, recebimento) => {
    const { g } = ronda;
    const { n } = recebimento;
    void pedirQueFique();
    const tarde = tardeEm(PRAZO_NA_PORTA_MS);
    const sabe = await Promise.race([duvidas.sabeSeDeve(ronda, n.customerId, n.lines), tarde]);
    if (await passaDoQuePode(ronda, n, tarde)) return recusa('CASH_LIMIT_REACHED');
    // No `await` from this check until the receipt is stored: another window may be receiving the same instalment.
    const impede = impedimento(ronda, n, sabe === true);
    if (impede) return impede;
    const r = novo(ronda, recebimento);
    // An earlier Pix for these instalments may still reach the store: only the store can say which of the two it has.
    if (!largarDuvidas(ronda, n)) return duvidas.confirmar(ronda, r, TALVEZ_PAGAS);
    // If the store was silent just now, or receipts still wait for it, this customer waits only a few seconds for it.
    const calada = houveSilencio() || esperando(ronda).length > 0;
    const basta = calada ? Promise.race([tarde, tardeEm(SILENCIO_MS)]) : tarde;
    // There is no room to store the receipt. Without the store's confirmation the collector must not take the cash:
    // the customer would have a receipt of which nobody else knows.
    if (!g.por(r)) {
      if (navigator.onLine !== false) return duvidas.confirmar(ronda, r, SEM_ESPACO);
      g.tirar(r.operationId);
      return { ok: false, motivo: SEM_ESPACO };
    }
    fila.naPorta.add(r.operationId);

    const enviar = async () => {
      if ((await Promise.race([fila.passar(ronda), basta])) === 'tarde') return null;
      // The answer settles the receipt also when it comes after the customer has stopped waiting.
      return fila.mandarNaHora(ronda, r).then(
        () => null,
        (falha: unknown) => ({ falha }),
      );
    };
    const fim = await Promise.race([enviar(), basta]);
    fila.naPorta.delete(r.operationId);
    if (fim && fim !== 'tarde' && devolve(fim.falha) && g.desistir(r.operationId)) return falhaApp(fim.falha);
    const recibo = fila.recibos.get(r.operationId) ?? g.porNaFila(r);
    fila.recibos.set(r.operationId, recibo);
    return { ok: true, data: recibo };
  };

  /** A Pix is confirmed by the store at once, or not taken. */
  const pix: Receber = async (ronda, recebimento) => {
    const { n } = recebimento;
    const motivo = 'A loja não respondeu: o Pix não foi confirmado. Tente de novo.';
    // The receipts that wait are sent first. If they get no answer, the Pix would get none either.
    const passou = await Promise.race([fila.passar(ronda).then(() => true), espera(PRAZO_NA_PORTA_MS)]);
    // The store may have an earlier try of this Pix: send that one again first, unchanged.
    const antes = duvidas.mesmo(ronda, n);
    if (!passou) {
      const impede = impedimento(ronda, n, true);
      // The Pix was not sent to the store, but the customer may have paid it: remember it as in doubt.
      if (!impede && !antes) ronda.g.por({ ...novo(ronda, recebimento), lugar: { em: 'duvida', ate: 0, numero: 0 } });
      return impede ?? { ok: false, motivo, talvezFeita: true };
    }
    const fim = antes && (await duvidas.confirmar(ronda, antes, motivo));
    if (fim?.ok || fim?.talvezFeita) return fim;
    const impede = impedimento(ronda, n, await duvidas.sabeSeDeve(ronda, n.customerId, n.lines));
    if (impede) return impede;
    largarDuvidas(ronda, n);
    return duvidas.confirmar(ronda, novo(ronda, recebimento), motivo);
  };

  return { dinheiro, pix };
};

/** Whether the customer gets the cash back, because the store refused it. Not if the store may still take it later. */
const devolve = (falha: unknown): boolean => {
  if (!(falha instanceof FalhaDaLoja) || talvezFeita(falha)) return false;
  const ficaParaDepois = falha.status === 429 || ['RATE_LIMITED', 'SESSION_EXPIRED'].includes(falha.reason ?? '');
  return !ficaParaDepois;
};
