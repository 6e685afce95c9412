import { type Aviso, deuCerto, naoDeu } from '../../kit/aviso';
import { compartilharPdf } from '../../kit/compartilhar';
import { copiarTexto } from '../../kit/copiar';
import type { DiaDeCobranca, ReciboDeCobranca } from './contrato';
import type { Recebido } from './estado';
import { arquivoRecibo, mensagemRecibo, pdfRecibo } from './recibo-pdf';

/** The receipt as it is now: the store may have taken or refused a provisional one while it is being shown. */
export const reciboAtual = ({ recibo }: Recebido, dia: DiaDeCobranca | null): ReciboDeCobranca =>
  dia?.receipts.find(r => r.receiptId === recibo.receiptId) ?? recibo;

/** Why the receipt may not be shared; null if it may. `fora`: why customers may not be contacted at this hour. */
export const bloqueioDoRecibo = (
  { consentimento }: Recebido,
  { refusal }: ReciboDeCobranca,
  fora: string | null,
): string | null => {
  if (refusal !== undefined)
    return `A loja recusou este recebimento: fale com o gerente antes de prestar contas. ${refusal}`;
  return consentimento === 'NAO_ACEITA'
    ? 'O cliente NÃO aceita avisos pelo WhatsApp (cadastro do cliente). Mostre o recibo na tela; a 2ª via sai na loja.'
    : fora;
};

export const compartilharRecibo = async (recibo: ReciboDeCobranca, avisar: (aviso: Aviso) => void) => {
  const bytes = pdfRecibo(recibo);
  const mensagem = mensagemRecibo(recibo);
  // Messaging apps drop a text that comes with a file: copy it, so that the collector can paste it there.
  if (await copiarTexto(mensagem)) avisar(deuCerto('Mensagem copiada: cole na conversa junto do recibo.'));
  const fim = await compartilharPdf(bytes, arquivoRecibo(recibo), mensagem, `Recibo ${recibo.number}`);
  if (fim === 'BAIXADO') avisar(deuCerto('Recibo baixado: anexe na conversa do cliente.'));
  if (fim === 'FALHOU') avisar(naoDeu('Não deu para compartilhar o recibo neste aparelho.'));
};
