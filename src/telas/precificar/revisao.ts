/*
 * Turns the saved result held in the screen's state into a PDF, and either opens it in A4 or
 * passes it on for sharing. Both actions get their document from the same step, which yields null
 * without a saved result or while a share is running; the action then ends without a trace.
 */
import type { ContextoDoControle } from '../../casca/contrato';
import { deuCerto, naoDeu, recado } from '../../kit/aviso';
import { baixarPdf, compartilharPdf } from '../../kit/compartilhar';
import type { EstadoDoPrecificar } from './estado';
import { pdfRevisao } from './revisao-pdf';

const NAO_DEU = naoDeu('Não deu para compartilhar o PDF neste aparelho.');

/** The review as a document, once its prices are saved. */
export const criarRevisao = (
  { casca, agora, desenhar }: Pick<ContextoDoControle, 'casca' | 'agora' | 'desenhar'>,
  estado: EstadoDoPrecificar,
) => {
  const escrever = (a4: boolean) => {
    const { resultado } = estado;
    if (!resultado || estado.compartilhando) return null;
    const arquivo = `Precificar-NF-${resultado.note.number}${a4 ? '-A4' : ''}.pdf`;
    return { resultado, arquivo, bytes: pdfRevisao(resultado, agora(), casca.pessoa?.nome ?? '', a4) };
  };

  return {
    abrirA4: () => {
      const pdf = escrever(true);
      if (!pdf) return;
      casca.aviso = baixarPdf(pdf.bytes, pdf.arquivo, true)
        ? recado('PDF A4 aberto: imprima pela opção de impressão do celular, ou mande para a Dervona.')
        : NAO_DEU;
      desenhar();
    },

    compartilhar: async () => {
      // The document has to be made before the flag below is set, since the same flag makes this
      // step yield null.
      const pdf = escrever(false);
      if (!pdf) return;
      const { note, changed, kept } = pdf.resultado;
      const titulo = `Precificar pela nota ${note.number}`;
      const mensagem = `${titulo}: ${changed} alterado(s), ${kept} mantido(s).`;
      estado.compartilhando = true;
      desenhar();
      const fim = await compartilharPdf(pdf.bytes, pdf.arquivo, mensagem, titulo);
      estado.compartilhando = false;
      // The first two outcomes set a notice wherever the person is by now. Otherwise the old
      // notice is cleared, but only on this screen: elsewhere it may belong to something else.
      if (fim === 'BAIXADO') casca.aviso = deuCerto('PDF baixado: anexe na conversa (WhatsApp, e-mail…).');
      else if (fim === 'FALHOU') casca.aviso = NAO_DEU;
      else if (casca.sub?.t === 'precificar') casca.aviso = null;
      desenhar();
    },
  };
};
