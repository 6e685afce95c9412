/*
 * Runs the product search of the count: `abrir` puts a sheet into `casca.folha`, and `procurar`
 * moves that sheet's `b` from buscando to pronta or falhou, redrawing as it goes.
 */
import type { ContextoDoControle } from '../../casca/contrato';
import { fraseDaFalha } from '../../porta/resultado';
import type { PortaDoEstoque } from './contrato';
import type { FolhaDaBusca } from './estado';

type Contexto = Pick<ContextoDoControle, 'casca' | 'desenhar' | 'raiz'> & {
  porta: Pick<PortaDoEstoque, 'buscarProdutos'>;
};

/** The sheet that finds a product by name over the count screen. */
export const criarBusca = ({ casca, desenhar, raiz, porta }: Contexto) => {
  // Writes to the sheet it was given, not to whichever is open when the answer comes.
  const procurar = async (folha: FolhaDaBusca, termo: string) => {
    folha.b = { fase: 'buscando', termo };
    desenhar();
    try {
      folha.b = { fase: 'pronta', termo, itens: (await porta.buscarProdutos?.(termo)) ?? [] };
    } catch (falha) {
      const motivo = fraseDaFalha(falha, 'A loja não respondeu à busca. Tente de novo.');
      folha.b = { fase: 'falhou', termo, motivo };
    }
    // A sheet closed or replaced meanwhile needs no redraw.
    if (casca.folha === folha) desenhar();
  };

  return {
    abrir: (texto: string) => {
      if (!porta.buscarProdutos) return;
      const termo = texto.trim();
      const folha: FolhaDaBusca = { t: 'busca-coleta', b: { fase: 'digitar', termo } };
      casca.folha = folha;
      // Text that is already there is searched at once; an empty sheet gets the focus, which needs
      // the input drawn first.
      if (termo) return void procurar(folha, termo);
      desenhar();
      raiz.querySelector<HTMLInputElement>('form[data-form="busca-coleta"] input')?.focus();
    },
    enviar: (texto: string) => {
      const termo = texto.trim();
      const { folha } = casca;
      // A second submit during a search is ignored, so two answers cannot race for one sheet.
      if (termo && folha?.t === 'busca-coleta' && folha.b.fase !== 'buscando') void procurar(folha, termo);
    },
  };
};
