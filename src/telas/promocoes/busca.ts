import type { ContextoDoControle } from '../../casca/contrato';
import { codigoLido, gtinValido } from '../../kit/codigos';
import { criarVez } from '../../kit/vez';
import type { PortaDasPromocoes, ProdutoDaPromocao } from './contrato';
import type { BuscaDePromocao, EstadoDoCriarPromocao } from './estado';

type Contexto = Pick<ContextoDoControle, 'desenhar' | 'opcoes' | 'raiz'> & { porta: Pick<PortaDasPromocoes, 'buscar'> };

const NADA_LIDO = 'A câmera não leu o código. Tente de novo ou busque.';
const CAMPO = '[data-form="pr-busca"] input';
export const BUSCA_LIVRE: BuscaDePromocao = { termo: '', fase: 'livre' };

/** The product that the store means by a code: the one that has it, else the only one that it finds. */
export const doCodigo = (achados: readonly ProdutoDaPromocao[], codigo: string): ProdutoDaPromocao | undefined =>
  achados.find(p => p.mainCode === codigo || p.sku === codigo) ?? (achados.length === 1 ? achados[0] : undefined);

/** Products to promote, by camera, by code and by name. */
export const criarBusca = (
  { desenhar, opcoes, porta, raiz }: Contexto,
  estado: EstadoDoCriarPromocao,
  adicionar: (p: ProdutoDaPromocao) => void,
) => {
  const novaVez = criarVez();
  /** Another promotion, or another person: what was read before is not theirs. */
  const novaRodada = criarVez();
  let naRodada = novaRodada();

  const mostrar = (busca: BuscaDePromocao) => {
    estado.busca = busca;
    desenhar();
  };

  /** Whoever types on, or reads on, looks for something else. */
  const marcarTermo = () => raiz.querySelector<HTMLInputElement>(`${CAMPO}:focus`)?.select();

  /** The next code may be on its way: in a full field it would be joined to this one. */
  const esperarCodigo = (fase: 'lendo' | 'buscando') => {
    const cheio = raiz.querySelector<HTMLInputElement>(CAMPO);
    if (cheio) cheio.value = '';
    mostrar({ termo: '', fase });
  };

  /** Nobody waits between one code and the next: each adds its product, and only the last one's failure shows. */
  const porCodigo = async (codigo: string, vale: () => boolean) => {
    const aindaVale = naRodada;
    const r = await porta.buscar(codigo);
    const achado = r.ok && doCodigo(r.data, codigo);
    // Whoever has gone on to the prices wants no other product among them.
    if (achado && aindaVale() && estado.tela === 'produtos') adicionar(achado);
    if (!vale()) return;
    if (achado) return mostrar(BUSCA_LIVRE);
    if (!r.ok) mostrar({ termo: codigo, fase: 'falhou', motivo: r.motivo });
    else if (r.data.length) mostrar({ termo: codigo, fase: 'pronta', itens: r.data });
    else mostrar({ termo: codigo, fase: 'falhou', motivo: `Nenhum produto com o código ${codigo}.` });
    marcarTermo();
  };

  return {
    procurar: async (texto: string) => {
      const vale = novaVez();
      const termo = texto.trim();
      estado.aviso = null;
      if (!termo) return mostrar(BUSCA_LIVRE);
      // A whole barcode was typed by a reader.
      if (gtinValido(termo)) {
        esperarCodigo('buscando');
        return porCodigo(termo, vale);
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
      estado.aviso = null;
      esperarCodigo('lendo');
      const lido = (await opcoes.camera.ler('PROMOCAO').catch(() => null))?.trim();
      if (!vale()) return;
      const { codigo, erro } = lido ? codigoLido(lido) : { erro: NADA_LIDO };
      if (codigo) return porCodigo(codigo, vale);
      mostrar({ termo: '', fase: 'falhou', motivo: erro ?? NADA_LIDO });
    },

    largar: () => {
      novaVez();
      naRodada = novaRodada();
      estado.busca = BUSCA_LIVRE;
    },
  };
};
