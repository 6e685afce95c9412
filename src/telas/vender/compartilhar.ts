/*
 * Makes the PDF of a saved quote ahead of time, then shares it with a message or opens it.
 * Progress is kept on the screen's own object: `pdf` goes from 'fazendo' to the finished document
 * or 'falhou', and `compartilhando` marks a share under way. Sharing uses what the preparation
 * left there, and after a failure starts the preparation again.
 */
import type { ContextoDoControle } from '../../casca/contrato';
import { naoDeu, recado } from '../../kit/aviso';
import { baixarPdf, compartilharPdf, type ResultadoDoCompartilhar } from '../../kit/compartilhar';
import { copiarTexto } from '../../kit/copiar';
import { qrSeguro } from '../../kit/desenho-da-loja';
import { logoParaPdf } from '../../kit/logo-pdf';
import { arquivoOrcamento, mensagemOrcamento } from '../../kit/orcamento';
import { pdfOrcamento } from '../../kit/orcamento-pdf';
import type { Orcamento } from '../../porta/orcamento';
import type { PortaDoVender } from './contrato';
import type { TelaDoSalvo } from './estado';
import { podeCompartilhar } from './situacao';

type Contexto = Pick<ContextoDoControle, 'casca' | 'desenhar' | 'opcoes' | 'agora'> & {
  porta: Pick<PortaDoVender, 'orcamento'>;
};

const COPIADA = 'Mensagem copiada: cole na conversa junto do PDF.';

/** The PDF of a saved quote, and the message that goes with it. */
export const criarCompartilhar = ({ casca, desenhar, opcoes, agora, porta }: Contexto) => {
  const marcaDoPdf = async ({ fiscalEstablishment }: Orcamento) => {
    const { marca, razaoSocial } = casca.pessoa ?? {};
    return marca
      ? {
          nome: marca.nome,
          razaoSocial: razaoSocial?.[fiscalEstablishment.fiscalEstablishmentId] ?? null,
          logo: await logoParaPdf(marca.logo),
        }
      : null;
  };

  /** Makes the PDF before the person taps. A quote without its QR is read again first: PDF and screen both need it. */
  const preparar = async (s: TelaDoSalvo) => {
    if (!podeCompartilhar(s.q)) return;
    s.pdf = 'fazendo';
    try {
      // If this second reading is refused, the PDF is still made from the quote already at hand.
      if (!qrSeguro(s.q.qrSvg)) {
        const r = await porta.orcamento(s.q.quoteId);
        if (r.ok) s.q = r.data;
      }
      const marca = await marcaDoPdf(s.q);
      s.pdf = pdfOrcamento(s.q, agora(), marca);
    } catch {
      s.pdf = 'falhou';
    }
    // The person may have gone to another screen during the waits. The result stays on `s`, but a
    // screen that no longer shows it is not redrawn.
    if (casca.sub === s) desenhar();
  };

  const compartilhar = async (s: TelaDoSalvo) => {
    // A second tap during a share, or one before the PDF is ready, does nothing.
    if (s.compartilhando || s.pdf === 'fazendo') return;
    const { q, pdf } = s;
    if (pdf === 'falhou') {
      casca.aviso = avisoDoFim('FALHOU', false);
      void preparar(s);
      return desenhar();
    }
    if (opcoes.demonstracao) {
      casca.folha = { t: 'orc-compartilhado', q };
      return desenhar();
    }
    s.compartilhando = true;
    casca.aviso = null;
    desenhar();
    try {
      const mensagem = mensagemOrcamento(q);
      // Messaging apps drop a text that comes with a file: copy it, so that the person can paste it there.
      const copiada = await copiarTexto(mensagem);
      if (copiada) casca.aviso = recado(COPIADA);
      desenhar();
      const fim = await compartilharPdf(pdf, arquivoOrcamento(q), mensagem, `Orçamento ${q.number}`);
      // The outcome replaces the notice about the copied message: a cancelled share clears it, a
      // finished one keeps it if the copy worked.
      if (casca.sub === s) casca.aviso = avisoDoFim(fim, copiada);
    } finally {
      // Runs even when copying or sharing throws; otherwise the check at the top would turn away
      // each later tap on this quote.
      s.compartilhando = false;
      desenhar();
    }
  };

  return {
    preparar,
    compartilhar: (s: TelaDoSalvo) => void compartilhar(s),
    abrirPdf: ({ q, pdf }: TelaDoSalvo) => {
      // Until the bytes exist there is nothing to open, and the tap is ignored.
      if (pdf instanceof Uint8Array) baixarPdf(pdf, arquivoOrcamento(q), true);
    },
  };
};

const avisoDoFim = (fim: ResultadoDoCompartilhar, copiada: boolean) => {
  switch (fim) {
    case 'COMPARTILHADO':
      return copiada ? recado(COPIADA) : null;
    case 'CANCELADO':
      return null;
    case 'BAIXADO':
      return recado(
        `PDF baixado: anexe na conversa do cliente (WhatsApp, e-mail…)${copiada ? ' e cole a mensagem copiada' : ''}.`,
      );
    case 'FALHOU':
      return naoDeu('Não deu para compartilhar o PDF neste aparelho. Tente de novo.');
  }
};
