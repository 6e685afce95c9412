import { html } from '../kit/marcacao';
import type { Porta } from '../porta/contrato';
import { criarControleAjudas } from '../telas/aprovar/ajudas';
import { criarControleAprovar } from '../telas/aprovar/aprovar';
import { criarControleAvisos } from '../telas/avisos/avisos';
import { criarAtalhosDosClientes } from '../telas/clientes/atalhos';
import { botaoDoMutirao } from '../telas/fotos/atalho';
import { criarControleInicio } from '../telas/inicio/inicio';
import { criarControleLojas } from '../telas/lojas/lojas';
import { criarAtalhosDosProdutos } from '../telas/produtos/atalhos';
import { criarMenuDosRelatorios } from '../telas/relatorios/menu';
import type { ContextoDoControle, Controle } from './contrato';
import { estadoDoSino, estadoDoTrabalho } from './por-cima';
import { criarTardios } from './tardio';

/**
 * What the Home needs is loaded from the start; every other feature is a line that fetches it when it is first needed.
 * Each gets its slice of the port. Where the port has no such slice the feature is absent, and the buttons that lead to
 * it don't show.
 */
export const criarControles = (aVista: ContextoDoControle, porta: Porta, naoCarregou: string) => {
  // Features built with `ctx` see the shell's state through `estadoDoTrabalho`, those built with
  // `aVista` see the state as it is. A new feature has to choose between the two: the choice
  // decides whether it notices an open request.
  const ctx: ContextoDoControle = { ...aVista, casca: estadoDoTrabalho(aVista.casca) };
  const inicio = criarControleInicio({
    ...ctx,
    porta,
    // `lojas` is declared below, so it is read inside an arrow. Passing `lojas.comLoja` itself
    // would throw here, because a const cannot be read before its line has run.
    comLoja: caixa => lojas.comLoja(caixa),
    avisamOutras: () => lojas.avisamOutras(),
  });
  // The stores, approvals, calls for help and notices deal with registers' requests: unlike the other features they
  // must see when one is open (por-cima.ts).
  const lojas = criarControleLojas({ ...aVista, porta, inicio, podeAprovar: () => aprovar.pode() });
  // `lojas.comOutras` is read at once, so this has to stay below `lojas`. The stores need the
  // approvals in turn, and get them through an arrow that is called later.
  const aprovar = criarControleAprovar({ ...aVista, porta, comOutras: lojas.comOutras });
  const ajudas = criarControleAjudas({
    ...aVista,
    porta,
    avisamOutras: lojas.avisamOutras,
    comLoja: lojas.comLoja,
    // A call for help that somebody attends is no alert any more: count the bell's alerts again.
    aoAtender: () => sino?.emSilencio(k => k.contarSino()),
  });
  const avisos = criarControleAvisos({
    ...aVista,
    abrirCaixa: inicio.abrir,
    abrirPedido: aprovar.abrir,
    abrirAjuda: ajudas.abrir,
    // This target and the three after it are features declared further down, hence the arrows.
    // Where one is absent, `?.` makes the notice lead nowhere instead of throwing.
    abrirCrediario: aba => crediario?.com(k => k.abrirLista(aba)),
    abrirFotoPedida: id => clientes?.com(k => k.abrirPedido(id)),
    abrirEntregas: () => entregas?.com(k => k.abrir()),
    abrirAlerta: id => sino?.com(k => k.abrirAviso(id)),
    verAparelho: lojas.verAparelho,
  });

  const { familias: f } = porta;
  const { tarde, tardios } = criarTardios(ctx, naoCarregou);
  const etiquetas = tarde(
    f.estoque,
    () => import('../telas/etiquetas/etiquetas'),
    (m, p) => m.criarControleEtiquetas({ ...ctx, porta: p.etiquetas }),
    'et-',
  );
  // These shortcuts come with the code loaded at the start, so the count and the catalogue can ask
  // whether a product may be registered without fetching the products feature.
  const dosProdutos = criarAtalhosDosProdutos(ctx);
  /** Searches the store's whole catalogue, for the features in which people look for a product. */
  const buscarProdutos = async (termo: string) => (await f.estoque?.())?.buscarProdutos?.(termo) ?? [];
  const etiquetasMudaram = () => etiquetas?.emSilencio(k => k.atualizar());
  const contagem = tarde(
    f.estoque,
    () => import('../telas/estoque/contagem'),
    (m, p) =>
      m.criarControleContagem({
        ...ctx,
        porta: p,
        // Asks the labels control only if it has loaded, and does not fetch it. No control, no
        // list or no `printer` in the list all give undefined, which counts as having no printer.
        temImpressora: () => etiquetas?.pronto?.lista()?.printer === true,
        etiquetasMudaram,
        podeCadastrar: () => f.produtos !== undefined && dosProdutos.podeCadastrar(),
      }),
  );
  const crediario = tarde(
    f.crediario,
    () => import('../telas/crediario/crediario'),
    (m, p) => m.criarControleCrediario({ ...ctx, porta: p }),
    'cr-',
  );
  const cobranca = tarde(
    f.cobranca,
    () => import('../telas/cobranca/cobranca'),
    (m, porta) => m.criarControleCobranca({ ...ctx, porta }),
    'cb-',
  );

  const contas = tarde(
    f.contasPagar,
    () => import('../telas/contas/contas'),
    (m, p) => m.criarControleContas({ ...ctx, porta: p }),
    'cp-',
  );
  const dosClientes = criarAtalhosDosClientes(ctx);
  const modulos = tarde(
    f.modulos,
    () => import('../telas/modulos/modulos'),
    (m, p) =>
      m.criarControleModulos({
        ...ctx,
        porta: p,
        // For 'customers' the answer is the customers' shortcuts, or undefined where the port has
        // no such slice. Any other module is put to the products' shortcuts and to the photo
        // button, which decide by `aberto` whether they have something for it.
        atalhos: aberto => {
          if (aberto.module === 'customers') return f.clientes && dosClientes(aberto);
          const atalhos = f.produtos && dosProdutos.noModulo(aberto);
          const mutirao = f.fotos && botaoDoMutirao(aberto, ctx.ligada);
          // The photo button joins the products' buttons in one row instead of replacing them.
          // `atalhos` may be undefined here: spreading it adds nothing, and the result then has
          // `naLista` alone.
          return mutirao
            ? { ...atalhos, naLista: html`<div class="botoes">${atalhos?.naLista}${mutirao}</div>` }
            : atalhos;
        },
      }),
    'mod-',
  );
  // The search is handed over only where the port has stock, so this feature can tell that there
  // is none. The photos and the products get the function in any case, and without stock it finds
  // an empty list.
  const precificar = tarde(
    f.precificar,
    () => import('../telas/precificar/precificar'),
    (m, p) =>
      m.criarControlePrecificar({
        ...ctx,
        porta: p,
        buscarProdutos: f.estoque && buscarProdutos,
        etiquetasMudaram,
      }),
    'pn-',
  );
  const compras = tarde(
    f.compras,
    () => import('../telas/compras/compras'),
    (m, p) =>
      m.criarControleCompras({
        ...ctx,
        porta: p,
        precificar: (nota, volta) => precificar?.com(k => k.abrirNota(nota, volta)),
      }),
  );
  const catalogo = tarde(
    f.catalogo,
    () => import('../telas/catalogo/catalogo'),
    (m, p) =>
      m.criarControleCatalogo({
        ...ctx,
        porta: p,
        abrirFicha: (id, volta) => modulos?.com(k => k.abrirDaTabela(volta, { produto: id })),
        podeCadastrar: () => f.produtos !== undefined && dosProdutos.podeNaLista(),
        cadastrar: (codigo, volta) =>
          modulos?.com(k => {
            // The module is asked to open before the products feature is told to act, so the form
            // is started with the list already asked for. The `p` on the next line is the products
            // control, not the slice of the port above.
            k.abrirDaTabela(volta, { codigoSemDono: codigo });
            produtos?.com(p => p.clique('cadastrar', codigo));
          }),
      }),
  );
  const promocoes = tarde(
    f.promocoes,
    () => import('../telas/promocoes/promocoes'),
    (m, p) => m.criarControlePromocoes({ ...ctx, porta: p }),
    'pr-',
    'pl-',
  );
  const video = tarde(
    f.videoOfertas,
    () => import('../telas/video/video'),
    (m, p) => m.criarControleVideo({ ...ctx, porta: p, naoCarregou }),
  );
  // `casca` has to come after `...ctx`: the later key wins, and the bell must get its own view of
  // the state, not the one that `ctx` carries.
  const sino = tarde(
    f.sino,
    () => import('../telas/sino/sino'),
    (m, p) =>
      m.criarControleSino({
        ...ctx,
        casca: estadoDoSino(aVista.casca),
        porta: p,
        sangrias: inicio.sangrias,
        aprovacao: aprovar.primeira,
        loja: lojas.aberta,
        avisamOutras: lojas.avisamOutras,
      }),
    'sn-',
  );
  const vender = tarde(
    f.vender,
    () => import('../telas/vender/vender'),
    (m, p) => m.criarControleVender({ ...ctx, porta: p }),
    'vender-',
  );
  // Renamed because `fotos` is the feature below. As a const it also stays known to be defined
  // inside the arrows that the products get after the `dasFotos &&` check.
  const { fotos: dasFotos } = f;
  const fotos = tarde(
    dasFotos,
    () => import('../telas/fotos/fotos'),
    (m, p) => m.criarFotoProduto({ ...ctx, porta: p, buscarProdutos }),
    'fp-',
  );
  const produtos = tarde(
    f.produtos,
    () => import('../telas/produtos/produtos'),
    (m, p) =>
      m.criarControleProdutos({
        ...ctx,
        porta: p,
        catalogo: {
          buscarProdutos,
          // No stock slice and no product found both come out as null, so the caller has one case
          // to handle.
          produto: async codigo => (await f.estoque?.())?.produto(codigo) ?? null,
          // Opening a product takes both the modules feature and a person with 'PRODUTOS'. With
          // nobody entered the chain gives undefined, and `=== true` turns that into a plain
          // false.
          podeAbrirProduto: () => modulos !== undefined && ctx.casca.pessoa?.modulos.includes('PRODUTOS') === true,
        },
        fotos: dasFotos && {
          ler: async id => (await dasFotos()).ler(id),
          abrirCamera: (produto, aoSalvar) => fotos?.com(k => k.abrirCamera(produto, aoSalvar)),
        },
        abrirProduto: id => modulos?.com(k => k.abrir('products', { id })),
        verProduto: (tela, id, aviso) => modulos?.com(k => k.verRegistro(tela, id, aviso)),
        // Does not load the count: one that has not loaded cannot be waiting for the new product.
        // The answer is then false, as it is when the count itself returns nothing.
        voltarAContagem: async (tela, novo) => (await contagem?.pronto?.lerCadastrado(tela, novo)) ?? false,
        etiquetasMudaram,
      }),
    'prod-',
    'cadastrar',
    'estoque-',
  );
  const clientes = tarde(
    f.clientes,
    () => import('../telas/clientes/clientes'),
    (m, p) =>
      m.criarControleClientes({
        ...ctx,
        porta: p,
        verCliente: (tela, id, aviso) => modulos?.com(k => k.verRegistro(tela, id, aviso)),
        avisamOutras: lojas.avisamOutras,
        // Uses `pronto` so that a changed photo does not fetch the credit feature just to be told
        // about it.
        fotoMudou: id => crediario?.pronto?.fotoMudou(id),
      }),
    'cli-',
  );
  const assistente = tarde(
    f.assistente,
    () => import('../telas/assistente/assistente'),
    (m, p) => m.criarControleAssistente({ ...ctx, porta: p, loja: lojas.aberta }),
  );
  const { lojas: diretorio } = porta;
  // The directory is a ready object at the top of the port, while `tarde` is given functions that
  // return a promise. The wrapper makes it fit, and the check before it keeps an absent directory
  // undefined, so the feature is absent too.
  const abastecimento = tarde(
    diretorio && (async () => diretorio),
    () => import('../telas/abastecimento/abastecimento'),
    (m, p) => m.criarControleAbastecimento({ ...ctx, porta: p, listadas: lojas.listadas }),
    'ab-',
  );
  // Without a directory the list of stores is empty, and TV mode still exists as long as its own
  // slice does.
  const modoTv = tarde(
    f.modoTv,
    () => import('../telas/modo-tv/modo-tv'),
    (m, p) => m.criarControleModoTv({ ...ctx, porta: p, lojas: async () => diretorio?.listar() ?? [] }),
    'tv-',
  );
  const pedidos = tarde(
    f.pedidosCompras,
    () => import('../telas/relatorios/pedidos/pedidos'),
    (m, p) => m.criarControlePedidos({ ...ctx, porta: p }),
  );
  const fluxo = tarde(
    f.fluxoCaixa,
    () => import('../telas/relatorios/fluxo/fluxo'),
    (m, p) => m.criarControleFluxo({ ...ctx, porta: p }),
  );
  const kardex = tarde(
    f.kardex,
    () => import('../telas/relatorios/kardex/kardex'),
    (m, p) => m.criarControleKardex({ ...ctx, porta: p }),
  );
  const resumo = tarde(
    f.resumoPeriodo,
    () => import('../telas/relatorios/resumo/resumo'),
    (m, p) => m.criarControleResumo({ ...ctx, porta: p }),
  );
  // Made this late because it reads `modulos`, `resumo`, `kardex` and `fluxo` at once, not in
  // arrows. A report that is absent passes undefined as its way to open.
  const relatorios = criarMenuDosRelatorios({
    ...ctx,
    temModulos: modulos !== undefined,
    atualizarPainel: inicio.atualizarPainel,
    abrir: {
      resumo: resumo && (() => resumo.com(k => k.abrir())),
      kardex: kardex && (() => kardex.com(k => k.abrir())),
      // Opened from the reports, the cash flow hides its money at first. The choice stored for this device stays as it
      // is.
      fluxo:
        fluxo &&
        (() =>
          fluxo.com(k => {
            // Set before `abrir`, so that the report already finds the money hidden when it opens.
            ctx.casca.ocultar = true;
            k.abrir();
          })),
    },
  });

  // In the demo the courier's route is made up, and needs no slice of the port.
  const entregas = ctx.opcoes.demonstracaoEntregador
    ? tarde(
        async () => null,
        () => import('../telas/entregas/demonstracao'),
        m => m.criarEntregadorDemonstracao({ ...ctx, abrirCobranca: () => cobranca?.com(k => k.abrir()) }),
        'en-',
      )
    : tarde(
        f.entregas,
        () => import('../telas/entregas/entregador'),
        (m, porta) =>
          m.criarEntregadorReal({
            ...ctx,
            porta,
            carteira: f.cobranca,
            abrirCobranca: id => cobranca?.com(k => k.abrirCliente(id)),
          }),
        'en-',
      );

  const deInicio: readonly Controle[] = [inicio, lojas, aprovar, ajudas, avisos, relatorios];
  return {
    controles: {
      inicio,
      lojas,
      aprovar,
      ajudas,
      avisos,
      etiquetas,
      contagem,
      crediario,
      clientes,
      fotos,
      contas,
      compras,
      catalogo,
      modulos,
      produtos,
      precificar,
      promocoes,
      video,
      sino,
      vender,
      cobranca,
      assistente,
      abastecimento,
      modoTv,
      pedidos,
      fluxo,
      kardex,
      resumo,
      relatorios,
      entregas,
    },
    tardios,
    /** The features that have loaded, in the order above: each tap, form and field is offered to them in turn. */
    todos: () => [...deInicio, ...tardios.flatMap(t => t.pronto ?? [])],
  };
};
/**
 * Derived from the object above, so a feature added there is typed here as well, including whether
 * it can be undefined.
 */
export type Controles = ReturnType<typeof criarControles>['controles'];
