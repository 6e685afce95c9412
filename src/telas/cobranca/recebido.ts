import { type Aviso, deuCerto, naoDeu } from '../../kit/aviso';
import { compartilharPdf } from '../../kit/compartilhar';
import { copiarTexto } from '../../kit/copiar';
import type { DiaDeCobranca, ReciboDeCobranca } from './contrato';
import type { Recebido } from './estado';
import { arquivoRecibo, mensagemRecibo, pdfRecibo } from './recibo-pdf';

/** What the store has said since of a provisional receipt is shown with it. */
export const reciboAtual = ({ recibo }: Recebido, dia: DiaDeCobranca | null): ReciboDeCobranca =>
  dia?.receipts.find(r => r.receiptId === recibo.receiptId) ?? recibo;

/** Why it may not be shared. `fora`: the hour is none of a collector's. */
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
  // Conversations drop the text that comes with a file.
  if (await copiarTexto(mensagem)) avisar(deuCerto('Mensagem copiada: cole na conversa junto do recibo.'));
  const fim = await compartilharPdf(bytes, arquivoRecibo(recibo), mensagem, `Recibo ${recibo.number}`);
  if (fim === 'BAIXADO') avisar(deuCerto('Recibo baixado: anexe na conversa do cliente.'));
  if (fim === 'FALHOU') avisar(naoDeu('Não deu para compartilhar o recibo neste aparelho.'));
};
