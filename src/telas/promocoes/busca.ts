import type { ContextoDoControle } from '../../casca/contrato';
import { MS_ENTRE_TECLAS } from '../../casca/leitor';
import { codigoLido, gtinValido } from '../../kit/codigos';
import { criarVez } from '../../kit/vez';
import { largarCodigo, lerCodigo } from './codigos-lidos';
import type { PortaDasPromocoes, ProdutoDaPromocao } from './contrato';
import type { BuscaDePromocao, EstadoDoCriarPromocao } from './estado';
import { foraDaPromocao } from './linhas';

type Contexto = Pick<ContextoDoControle, 'desenhar' | 'opcoes' | 'raiz'> & { porta: Pick<PortaDasPromocoes, 'buscar'> };

interface Lista {
  adicionar(p: ProdutoDaPromocao): void;
  /** A code was read, has its answer, or is given up. */
  mudou(): void;
}

const NADA_LIDO = 'A câmera não leu o código. Tente de novo ou busque.';
const CAMPO = '[data-form="pr-busca"] input';
export const BUSCA_LIVRE: BuscaDePromocao = { termo: '', fase: 'livre' };

/** Why what was read cannot enter; null where it can. */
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
  /** Another promotion: what was read before belongs to the one that was given up. */
  const novaRodada = criarVez();
  let naRodada = novaRodada();
  /** When the text in the field was begun. */
  let desde = Number.NEGATIVE_INFINITY;

  const mostrar = (busca: BuscaDePromocao) => {
    estado.busca = busca;
    desenhar();
  };

  const campo = () => raiz.querySelector<HTMLInputElement>(CAMPO);
  /** Whoever types on, or reads on, looks for something else. */
  const marcarTermo = () => raiz.querySelector<HTMLInputElement>(`${CAMPO}:focus`)?.select();

  /** The next code may be on its way: in a full field it would be joined to this one. */
  const esperarCodigo = (fase: 'livre' | 'lendo') => {
    const cheio = campo();
    if (cheio) cheio.value = '';
    mostrar({ termo: '', fase });
  };

  const porCodigo = async (codigo: string) => {
    const daRodada = naRodada;
    // Whoever has gone on to the prices was told that it is missing.
    const vale = () => daRodada() && estado.tela === 'produtos';
    const itens = await lerCodigo(porta, codigo, {
      lista: estado,
      vale,
      porQueNao: (achado, achados) => porQueNao(codigo, achado, achados.length > 0),
      adicionar,
      mudou,
    });
    // Not over what is being searched for, nor into the middle of the next code.
    if (!itens.length || estado.busca.fase !== 'livre' || campo()?.value) return;
    mostrar({ termo: codigo, fase: 'pronta', itens });
    marcarTermo();
  };

  const deixarFora = (codigo: string) => {
    // Those with this code were there to choose from; the next code's have room now.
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
      // The store's own labels bear numbers as people type them, but no person types them so fast.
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
      const { codigo, erro } = lido ? codigoLido(lido) : { erro: NADA_LIDO };
      mostrar(codigo ? BUSCA_LIVRE : { termo: '', fase: 'falhou', motivo: erro ?? NADA_LIDO });
      if (codigo) void porCodigo(codigo);
    },

    /** One that was found by its name, or among several with the same code. */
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
