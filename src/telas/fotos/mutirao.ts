/*
 * Runs the drive for missing photos: it loads pages, opens products by tap or code, and takes each
 * saved photo into the list. All state of one drive is in a `Mutirao` object that hangs on
 * `casca.sub`, and the views are drawn from it. Every way to a product ends in `fotografar`, which
 * hands over to the camera screen and loads the list again afterwards. Since the person can leave
 * during any wait, the asynchronous steps compare their own drive with the open one before they
 * touch the screen.
 */
import type { ContextoDoControle, PartesDaTela, Valor } from '../../casca/contrato';
import { comAberta } from '../../kit/acoes';
import { type Aviso, naoDeu } from '../../kit/aviso';
import { codigoLido, mesmoCodigo } from '../../kit/codigos';
import { criarVez } from '../../kit/vez';
import type { ProdutoDaFoto } from '../../porta/produto';
import { fraseDaFalha } from '../../porta/resultado';
import { podeMutirao } from './atalho';
import type { LinhaSemFoto, PortaDasFotos } from './contrato';
import type { Mutirao, TelaDaFoto, TelaDoMutirao } from './estado';
import { contadorDoMutirao, telaMutirao } from './mutirao-visoes';

type Contexto = Pick<ContextoDoControle, 'casca' | 'desenhar' | 'ligada' | 'opcoes'> & {
  porta: PortaDasFotos;
  /** Searches the whole catalogue for a code. */
  buscarProdutos(codigo: string): Promise<ProdutoDaFoto[]>;
  /**
   * `aoSalvar` may be called without a photo: the list is then loaded again, but nothing is added
   * to the done products.
   */
  abrirCamera(produto: ProdutoDaFoto, aoSalvar: TelaDaFoto['aoSalvar']): void;
};

const NAO_CONSULTOU = 'Não foi possível consultar a loja. Tente de novo.';

const produtoDaLinha = ({ productId, sku, description, unit, barcode }: LinhaSemFoto): ProdutoDaFoto => {
  return { productId, sku, descricao: description, unidade: unit.toUpperCase(), codigo: barcode };
};

/** A whole shop's missing photos, one product after the other: by a tap or by its code. */
export const criarMutirao = (ctx: Contexto) => {
  const { casca, desenhar, opcoes, porta } = ctx;
  // The drive on the screen, or null when another screen is open. Compare it by identity after a
  // wait: a drive begun anew is another object.
  const aberto = () => (casca.sub?.t === 'mutirao' ? casca.sub.m : null);
  const avisar = (aviso: Aviso | null) => {
    casca.aviso = aviso;
    desenhar();
  };

  // The answer is stored in `m` even when the person has left its screen; only the drawing and the
  // notice depend on the drive being open.
  const carregar = async (m: Mutirao, page: number) => {
    const vale = m.novaPagina();
    m.pedida = page;
    m.carregando = true;
    m.erro = null;
    if (aberto() === m) desenhar();
    const r = await porta.semFoto(page);
    // A later load has taken over. `carregando` and `vista` are now its own, so this answer must
    // change neither.
    if (!vale()) return;
    m.carregando = false;
    const aqui = aberto() === m;
    if (r.ok) m.vista = r.data;
    // A person who turns the page is at the end of the list, and would not see an error above it: show it as a notice.
    else if (aqui && m.vista && m.vista.page !== page) casca.aviso = naoDeu(r.motivo);
    else m.erro = r.motivo;
    if (aqui) desenhar();
  };

  // The callback works on the drive that is open at that moment and falls back to the one that
  // opened the camera.
  const fotografar = (m: Mutirao, produto: ProdutoDaFoto) =>
    ctx.abrirCamera(produto, foto => {
      // If the person has left during the save, they may have begun another drive by now.
      const agora = aberto() ?? m;
      if (foto) {
        // A product photographed again moves to the front instead of appearing twice.
        const outras = agora.feitas.filter(f => f.productId !== produto.productId);
        agora.feitas = [{ ...produto, miniatura: foto.miniatura }, ...outras];
      }
      // Brings the counts and rows up to date on the page in view, or on page 1 when none has
      // arrived yet.
      void carregar(agora, agora.vista?.page ?? 1);
    });

  // ---- a product by its code ----

  const procurar = async (m: Mutirao, codigo: string): Promise<ProdutoDaFoto | null> => {
    const daqui = m.vista?.items.find(l => l.barcode !== null && mesmoCodigo(l.barcode, codigo));
    if (daqui) return produtoDaLinha(daqui);
    const achados = await ctx.buscarProdutos(codigo);
    const [unico, outro] = achados;
    // An exact code wins. Without one, a single result is accepted, but two or more are ambiguous
    // and give null rather than a guess.
    const certo = achados.find(p => p.codigo !== null && mesmoCodigo(p.codigo, codigo)) ?? (outro ? undefined : unico);
    return certo ? { ...certo, codigo: certo.codigo || codigo } : null;
  };

  const abrirCodigo = async (m: Mutirao, leitura: string) => {
    const { codigo, erro } = codigoLido(leitura);
    if (codigo === undefined) return avisar(naoDeu(erro));
    let produto: ProdutoDaFoto | null = null;
    // This is the notice for a search that ended without a product; a search that failed replaces
    // it below.
    let aviso = naoDeu(`Código ${codigo} não encontrado na loja.`);
    try {
      produto = await procurar(m, codigo);
    } catch (falha) {
      // The search failed: the store may well have the product.
      aviso = naoDeu(fraseDaFalha(falha, NAO_CONSULTOU));
    }
    if (aberto() !== m) return;
    if (produto) fotografar(m, produto);
    else avisar(aviso);
  };

  /** Takes a code from the camera, or from a barcode reader that has read it already, and opens its product. */
  const bipar = async (m: Mutirao, ler: () => Promise<string | null>) => {
    // One reading at a time: a second scan during the wait would open a second product.
    if (m.lendo) return;
    m.lendo = true;
    m.erro = null;
    // Besides removing the old notice this draws the screen, so the button shows the reading at
    // once.
    avisar(null);
    const leitura = (await ler())?.trim();
    if (leitura && aberto() === m) await abrirCodigo(m, leitura);
    m.lendo = false;
    if (aberto() === m) desenhar();
  };
  const biparComCamera = (m: Mutirao) => {
    const { camera } = opcoes;
    if (camera) void bipar(m, () => camera.ler('CONTAGEM'));
  };

  // ---- taps ----

  const noAberto = comAberta(aberto);

  return {
    tela: ({ m }: TelaDoMutirao): PartesDaTela => ({
      corpo: telaMutirao(m, opcoes.camera !== undefined),
      ...(m.vista && { selo: contadorDoMutirao(m.vista) }),
      // Another page begins at its top.
      ...(m.vista && m.vista.page > 1 && { lugar: `pagina:${m.vista.page}` }),
      titulo: 'Produtos sem foto',
      subtitulo: 'Mutirão de fotos',
      voltar: 'fp-voltar',
    }),

    voltar: () => {
      if (casca.sub?.t !== 'mutirao') return;
      casca.sub = casca.sub.volta;
      avisar(null);
    },

    // The result tells whether a drive is open, not whether a reading began: it is true without a
    // camera too.
    lerCodigo: () => {
      const m = aberto();
      if (m) biparComCamera(m);
      return m !== null;
    },

    acoes: {
      'fp-mutirao': () => {
        const volta = casca.sub;
        // A drive starts from the module screen alone, which is kept in `volta` for the way back.
        if (volta?.t !== 'modulo' || !podeMutirao(volta.m, ctx.ligada)) return;
        const m: Mutirao = {
          novaPagina: criarVez(),
          vista: null,
          feitas: [],
          pedida: 1,
          carregando: false,
          lendo: false,
          erro: null,
        };
        casca.sub = { t: 'mutirao', m, volta };
        casca.folha = null;
        casca.aviso = null;
        void carregar(m, 1);
      },
      'fp-bipar': noAberto(biparComCamera),
      'fp-pagina': noAberto((m, arg) => {
        // The argument is text from the button: "abc", "0" and "1.5" are all turned away here.
        const page = Number(arg);
        if (!Number.isInteger(page) || page < 1 || m.carregando) return;
        casca.aviso = null;
        void carregar(m, page);
      }),
      'fp-item': noAberto((m, id) => {
        // The reading under way is about to open a product of its own.
        if (m.lendo) return;
        const linha = m.vista?.items.find(l => l.productId === id);
        // A done product may be gone from the page's items after the reload, so it is looked up in
        // `feitas` as well.
        const produto = linha ? produtoDaLinha(linha) : m.feitas.find(f => f.productId === id);
        if (produto) fotografar(m, produto);
      }),
    },
    enviarCodigo: (valor: Valor) => {
      // The reader has already typed the code into the hidden field, so the reading resolves
      // without a camera.
      const m = aberto();
      if (m) void bipar(m, async () => valor('codigo'));
    },
  };
};
