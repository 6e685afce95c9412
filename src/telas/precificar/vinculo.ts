import type { ContextoDoControle } from '../../casca/contrato';
import { deuCerto, naoDeu } from '../../kit/aviso';
import { criarComoVisto } from '../../porta/como-visto';
import { comoResultado, fraseDaFalha } from '../../porta/resultado';
import type { NotaParaPrecificar, PortaDoPrecificar } from './contrato';
import type { EstadoDoPrecificar, FolhaEscolher, ProdutoAchado } from './estado';
import type { Itens } from './itens';

export interface OsProdutos {
  /** Searches the store's products; absent where the port has no search. */
  buscarProdutos: ((termo: string) => Promise<ProdutoAchado[]>) | undefined;
}

type Contexto = Pick<ContextoDoControle, 'casca' | 'desenhar' | 'raiz'> &
  OsProdutos & { porta: Pick<PortaDoPrecificar, 'nota' | 'vincular'> };

/** Takes new links from an answer. Items that have a product keep it: the answer may be older than the screen. */
const comVinculos = (nota: NotaParaPrecificar, resposta: NotaParaPrecificar): NotaParaPrecificar => {
  const ligados = new Map(resposta.items.map(i => [i.itemNumber, i]));
  return { ...nota, items: nota.items.map(i => (i.product ? i : (ligados.get(i.itemNumber) ?? i))) };
};

/** Links a product to an item for which the store found none. */
export const criarVinculo = (
  { casca, desenhar, raiz, porta, buscarProdutos }: Contexto,
  estado: EstadoDoPrecificar,
  itens: Itens,
) => {
  const comoVisto = criarComoVisto();

  const mostrar = (b: FolhaEscolher['b']) => {
    const folha: FolhaEscolher = { t: 'escolher', b };
    estado.folha = folha;
    desenhar();
    return folha;
  };

  const procurar = async (texto: string) => {
    if (!buscarProdutos || !itens.aberto()) return;
    const termo = texto.trim();
    if (!termo) {
      mostrar({ termo, fase: 'digitar' });
      return raiz.querySelector<HTMLInputElement>('form[data-form="pn-busca"] input')?.focus();
    }
    const buscando = mostrar({ termo, fase: 'buscando' });
    const achados = await buscarProdutos(termo).then(
      (produtos): FolhaEscolher['b'] => ({ termo, fase: 'pronta', itens: produtos }),
      (falha): FolhaEscolher['b'] => {
        return { termo, fase: 'falhou', motivo: fraseDaFalha(falha, 'A loja não respondeu à busca.') };
      },
    );
    if (estado.folha === buscando) mostrar(achados);
  };

  const ligar = async (productId: string | undefined) => {
    const { nota } = estado;
    const item = itens.aberto();
    if (!nota || !item || item.product || !productId) return;
    const { itemNumber, description } = item;
    const { documentId } = nota;
    const produtoEm = ({ items }: NotaParaPrecificar) => items.find(i => i.itemNumber === itemNumber)?.product;
    /** Takes the answer in. By now the person may be at another item, with another invoice or elsewhere in the app. */
    const receber = (resposta: NotaParaPrecificar) => {
      if (estado.nota?.documentId === documentId) estado.nota = comVinculos(estado.nota, resposta);
    };
    estado.folha = null;
    estado.ligando = new Set(estado.ligando).add(itemNumber);
    desenhar();
    const r = await comoVisto({
      assunto: null,
      vista: nota,
      // If the item has this same product by now, a try whose answer got lost has linked it, and not somebody else.
      base: lida => ![undefined, productId].includes(produtoEm(lida)?.productId),
      reler: () => comoResultado(porta.nota(documentId)),
      mudou: agora => {
        receber(agora);
        return `Este item já foi ligado ao produto ${produtoEm(agora)?.description}.`;
      },
      enviar: () => porta.vincular(documentId, itemNumber, productId, 'BASE'),
    });

    if (r.ok) receber(r.data);
    const mesmaNota = estado.nota?.documentId === documentId;
    const aqui = mesmaNota && casca.sub?.t === 'precificar' && itens.aberto()?.itemNumber === itemNumber;
    if (mesmaNota) estado.ligando = new Set([...estado.ligando].filter(n => n !== itemNumber));
    if (aqui) itens.abrir(estado.idx);
    if (r.ok) casca.aviso = deuCerto('Produto ligado: o vínculo vale para as próximas notas deste fornecedor.');
    else if (aqui) estado.erro = r.motivo;
    else casca.aviso = naoDeu(`${description}: ${r.motivo}`);
    desenhar();
    if (aqui) itens.focar();
  };

  return { procurar, ligar };
};
