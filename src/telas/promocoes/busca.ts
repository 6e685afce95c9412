import type { ContextoDoControle } from '../../casca/contrato';
import { codigoLido, gtinValido } from '../../kit/codigos';
import { criarVez } from '../../kit/vez';
import { MS_ENTRE_TECLAS } from '../../pagina/leitor';
import { largarCodigo, lerCodigo } from './codigos-lidos';
import type { PortaDasPromocoes, ProdutoDaPromocao } from './contrato';
import type { BuscaDePromocao, EstadoDoCriarPromocao } from './estado';
import { foraDaPromocao } from './linhas';

type Contexto = Pick<ContextoDoControle, 'desenhar' | 'opcoes' | 'raiz'> & { porta: Pick<PortaDasPromocoes, 'buscar'> };

interface Lista {
  adicionar(p: ProdutoDaPromocao): void;
  /** To be called when a code was read, when its answer came, and when the person leaves it out. */
  mudou(): void;
}

const NADA_LIDO = 'A câmera não leu o código. Tente de novo ou busque.';
const CAMPO = '[data-form="pr-busca"] input';
export const BUSCA_LIVRE: BuscaDePromocao = { termo: '', fase: 'livre' };

/** Why the product of a code cannot enter the promotion; null when it can. */
const porQueNao = (codigo: string, achado: ProdutoDaPromocao | undefined, outros: boolean): string | null => {
  if (!achado && outros) return `Mais de um produto com o código ${codigo}: escolha qual.`;
  if (!achado) return `Nenhum produto com o código ${codigo}.`;
  const fora = foraDaPromocao(achado);
  if (fora === 'pesável') return `${achado.description}: pesável fica fora desta etapa da promoção.`;
  return fora && `${achado.description}: sem preço de venda. Defina o preço na ficha antes.`;
};

/** Products to promote, by camera, by code and by name. */
export const criarBusca = (ctx: Contexto, estado: EstadoDoCriarPromocao, { adicionar, mudou }: Lista) => {
  const { desenhar, opcoes, porta, raiz } = ctx;
  const novaVez = criarVez();
  /** A round lasts as long as one promotion. An answer for a code of an earlier round is dropped. */
  const novaRodada = criarVez();
  let naRodada = novaRodada();
  /** When the first character of the text in the field was typed. */
  let desde = Number.NEGATIVE_INFINITY;

  const mostrar = (busca: BuscaDePromocao) => {
    estado.busca = busca;
    desenhar();
  };

  const campo = () => raiz.querySelector<HTMLInputElement>(CAMPO);
  /** Selects the text in the field: what is typed or read next is another search, and replaces it. */
  const marcarTermo = () => raiz.querySelector<HTMLInputElement>(`${CAMPO}:focus`)?.select();

  /** Empties the field: the reader may be typing the next code already, which would be joined to this one. */
  const esperarCodigo = (fase: 'livre' | 'lendo') => {
    const cheio = campo();
    if (cheio) cheio.value = '';
    mostrar({ termo: '', fase });
  };

  const porCodigo = async (codigo: string) => {
    const daRodada = naRodada;
    // A person who has gone on to the prices was told that this product is missing: it may not enter any more.
    const vale = () => daRodada() && estado.tela === 'produtos';
    const itens = await lerCodigo(porta, codigo, {
      lista: estado,
      vale,
      porQueNao: (achado, achados) => porQueNao(codigo, achado, achados.length > 0),
      adicionar,
      mudou,
    });
    // Several products fit. Show them only if the person is not searching for another one or reading the next code.
    if (!itens.length || estado.busca.fase !== 'livre' || campo()?.value) return;
    mostrar({ termo: codigo, fase: 'pronta', itens });
    marcarTermo();
  };

  const deixarFora = (codigo: string) => {
    // The list on the screen was for choosing this code's product. Clear it: the next code may have to show its own.
    if (estado.faltam.has(codigo) && estado.busca.termo === codigo) estado.busca = BUSCA_LIVRE;
    largarCodigo(estado, codigo);
    mudou();
  };

  return {
    digitar: (texto: string) => {
      if (texto.length === 1) desde = performance.now();
    },

    procurar: async (texto: string) => {
      const vale = novaVez();
      const termo = texto.trim();
      if (!termo) return mostrar(BUSCA_LIVRE);
      // A barcode reader or a person? The codes on the store's own labels look typed, but nobody types them so fast.
      const doLeitor = gtinValido(termo) || performance.now() - desde < MS_ENTRE_TECLAS * termo.length;
      const { codigo } = doLeitor ? codigoLido(termo) : {};
      if (codigo) {
        esperarCodigo('livre');
        return porCodigo(codigo);
      }
      mostrar({ termo, fase: 'buscando' });
      marcarTermo();
      const r = await porta.buscar(termo);
      if (!vale()) return;
      mostrar(r.ok ? { termo, fase: 'pronta', itens: r.data } : { termo, fase: 'falhou', motivo: r.motivo });
    },

    ler: async () => {
      if (!opcoes.camera || estado.busca.fase === 'lendo') return;
      const vale = novaVez();
      esperarCodigo('lendo');
      const lido = (await opcoes.camera.ler('PROMOCAO').catch(() => null))?.trim();
      if (!vale()) return;
      if (lido === '') return mostrar(BUSCA_LIVRE);
      const { codigo, erro } = lido ? codigoLido(lido) : { erro: NADA_LIDO };
      mostrar(codigo ? BUSCA_LIVRE : { termo: '', fase: 'falhou', motivo: erro ?? NADA_LIDO });
      if (codigo) void porCodigo(codigo);
    },

    /** Adds a product from the list on the screen: found by its name, or one of several with the same code. */
    escolher: (id: string) => {
      const { busca } = estado;
      const achado = busca.fase === 'pronta' && busca.itens.find(p => p.productId === id);
      if (achado) adicionar(achado);
      deixarFora(busca.termo);
    },

    deixarFora,
    procurarDeNovo: () => {
      for (const codigo of estado.faltam.keys()) void porCodigo(codigo);
    },

    largar: () => {
      novaVez();
      naRodada = novaRodada();
      estado.busca = BUSCA_LIVRE;
    },
  };
};
