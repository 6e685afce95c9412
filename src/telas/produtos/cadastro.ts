import type { Campo, ContextoDoControle, PartesDaTela, Valor } from '../../casca/contrato';
import { deuCerto, naoDeu, recado } from '../../kit/aviso';
import { codigoLido } from '../../kit/codigos';
import { ateOFim } from '../../kit/em-curso';
import { mudando } from '../../kit/em-dia';
import { semEsperarMuito } from '../../kit/espera';
import { quantidade } from '../../kit/quantidade';
import type { ProdutoLido } from '../../porta/produto-lido';
import { criarCadastroGuardado } from './cadastro-guardado';
import {
  CODIGO_DE_ARQUIVADO,
  cadastroInicial,
  completarPreco,
  faltaNoPasso,
  lerCadastro,
  totalDePassos,
} from './cadastro-regras';
import { telaCadastro } from './cadastro-visoes';
import { dinheiroDoCadastro } from './campos';
import type { DonoDoCodigo, PortaDosProdutos, RascunhoDoCadastro } from './contrato';
import { digitarNaFicha } from './digitar';
import type { Cadastro, Falta, Tela, TelaDoCadastro, VerProduto } from './estado';
import { criarMostrarFalta, faltaDaRecusa, type OCatalogo, perdoar } from './falta';

/** The screens from which a product is registered, and what they do with the new one. */
export interface DeOndeSeCadastra {
  /** Goes back to the stock count, which shows the new product. Answers whether it is counted now. */
  voltarAContagem(tela: Tela<'contagem'>, novo: ProdutoLido): Promise<boolean>;
  verProduto: VerProduto;
}

type Contexto = Pick<ContextoDoControle, 'casca' | 'desenhar' | 'opcoes' | 'raiz'> &
  DeOndeSeCadastra & { porta: PortaDosProdutos; catalogo: OCatalogo };

const SUGERIDOS = ['descricao', 'ncm', 'cest'] as const;

const contando = ({ volta }: TelaDoCadastro) => volta.t === 'contagem' && volta.c.modo === 'CONTAGEM';

/** A new product, in three steps or four. */
export const criarCadastro = (ctx: Contexto) => {
  const { casca, desenhar, opcoes, raiz, porta, catalogo } = ctx;
  const mostrarFalta = criarMostrarFalta(ctx);
  const guardado = criarCadastroGuardado(ctx);
  const aberta = () => (casca.sub?.t === 'cadastro' ? casca.sub : null);
  const naTela = (c: Cadastro) => aberta()?.c === c;
  /** The question to the store where the first stock may go. Step 3 waits for the answer: there may be a step 4. */
  const esperaEstoque = new WeakMap<Cadastro, Promise<unknown>>();

  // ---- answers that only help the person to fill in the form ----

  /** The registration was sent: an answer that comes now is too late to help, and must not change the form. */
  const enviado = (c: Cadastro) => c.ocupado === 'cadastrando' || c.talvezFeito;

  /**
   * Uses an answer that helps to fill in the form, if the form is still open. False when the store did not answer: that
   * does no harm, for the store checks everything again when it registers the product.
   */
  const ajudar = async <T>(c: Cadastro, pergunta: Promise<T>, usar: (resposta: T) => void): Promise<boolean> => {
    try {
      const resposta = await pergunta;
      if (!naTela(c) || enviado(c)) return true;
      usar(resposta);
      desenhar();
      return true;
    } catch {
      return false;
    }
  };

  const pedirEstoqueInicial = (c: Cadastro) => {
    const pedido = ajudar(c, porta.estoqueInicial(), areas => {
      c.areas = areas;
    });
    esperaEstoque.set(c, pedido);
  };

  /** Suggests data for the code, and fills in only fields that are still empty. */
  const sugerir = (c: Cadastro, codigo: string) =>
    ajudar(c, porta.sugerirCadastro(codigo), sugestao => {
      const { campos } = c;
      if (campos.codigo.trim() !== codigo) return;
      const vazios = SUGERIDOS.filter(nome => sugestao[nome] && !campos[nome].trim());
      for (const nome of vazios) campos[nome] = sugestao[nome] ?? '';
      c.sugestao = { ...sugestao, codigo };
      if (vazios.length) casca.aviso = recado('Confira os dados sugeridos e informe o preço da loja.');
    });

  const faltaDoDono = (dono: DonoDoCodigo | null): Falta | null => {
    if (dono?.arquivado) return { frase: CODIGO_DE_ARQUIVADO, campo: 'codigo' };
    return dono && { ...dono, podeAbrir: catalogo.podeAbrirProduto() };
  };

  /** Asks the store, once for each code, whether a product has it. If so, the form goes back to step 1. */
  const conferirCodigoNovo = async (c: Cadastro) => {
    const codigo = c.campos.codigo.trim();
    if (!codigo || enviado(c) || c.dono?.codigo === codigo) return;
    const dono: NonNullable<Cadastro['dono']> = { codigo, falta: null };
    c.dono = dono;
    try {
      const falta = faltaDoDono(await porta.donoDoCodigo(codigo));
      if (!enviado(c)) dono.falta = falta;
    } catch {
      if (c.dono === dono) c.dono = null;
    }
    if (!dono.falta || !naTela(c) || c.campos.codigo.trim() !== codigo) return;
    c.passo = 1;
    mostrarFalta(c, dono.falta);
  };

  // ---- the code ----

  /** Empties the fields that were suggested for the code that stood there before. */
  const largarSugestao = ({ campos, sugestao }: Cadastro) => {
    if (campos.codigo.trim() === sugestao?.codigo) return;
    for (const nome of SUGERIDOS) if (campos[nome] === sugestao?.[nome]) campos[nome] = '';
  };

  const receberCodigo = (c: Cadastro, codigo: string) => {
    c.campos.codigo = codigo;
    largarSugestao(c);
    // The same code was read once more: the other product still has it.
    mostrarFalta(c, c.dono?.codigo === codigo ? c.dono.falta : null);
    void conferirCodigoNovo(c);
    void sugerir(c, codigo);
  };

  const bipar = async () => {
    const c = aberta()?.c;
    if (!opcoes.camera || !c || c.codigoFixo || c.passo !== 1 || c.ocupado) return;
    c.ocupado = 'lendo';
    mostrarFalta(c, null);
    const leitura = await opcoes.camera.ler('PROMOCAO');
    c.ocupado = null;
    if (!naTela(c)) return;
    const { codigo, erro } = leitura ? codigoLido(leitura) : {};
    if (codigo !== undefined) receberCodigo(c, codigo);
    else mostrarFalta(c, erro ? { frase: erro } : null);
  };

  // ---- saving ----

  const terminar = async (tela: TelaDoCadastro, r: RascunhoDoCadastro, novo: ProdutoLido) => {
    const achados = await semEsperarMuito(catalogo.buscarProdutos(novo.codigo));
    const sku = achados?.find(p => p.productId === novo.productId)?.sku;
    const aviso = (contado: boolean) => {
      const partes = [
        `${novo.descricao} cadastrado`,
        sku && `SKU ${sku}`,
        r.estoque && `estoque ${quantidade(Number(r.estoque.quantidade))} ${r.unidade}`,
      ].filter(Boolean);
      const fim = contado ? ' e contado' : '';
      return deuCerto(`${partes.join(' · ')}${fim}. O resto da ficha fica na Dervona › Produtos.`);
    };
    const { c, volta } = tela;
    if (naTela(c) && volta.t === 'modulo') return ctx.verProduto(volta, novo.productId, aviso(false));
    // A person who has left the form is told on the screen where they are now.
    const contado = naTela(c) && volta.t === 'contagem' && (await ctx.voltarAContagem(volta, novo));
    casca.aviso = aviso(contado);
    desenhar();
  };

  /** Registrations on their way to the store. The person may leave them and begin with another product. */
  const aCaminho = new Set<Cadastro>();

  const cadastrar = async (tela: TelaDoCadastro) => {
    const { c } = tela;
    const rascunho = lerCadastro(c);
    c.ocupado = 'cadastrando';
    aCaminho.add(c);
    desenhar();
    // A person who has left the app by then reads on the next page that it failed.
    const r = await mudando('produtos', ateOFim(porta.cadastrar(rascunho)));
    if (r.ok) {
      await terminar(tela, rascunho, r.data);
      aCaminho.delete(c);
      if (!aberta()) guardado.guardar(null);
      return;
    }
    const falta = await faltaDaRecusa(r, catalogo);
    aCaminho.delete(c);
    c.talvezFeito = r.talvezFeita === true;
    c.ocupado = null;
    if (naTela(c)) return mostrarFalta(c, falta);
    // The person has left this form: keep it for when they come back, unless they register another product by now.
    if (!aberta()) guardado.guardar(c);
    casca.aviso = naoDeu(`${rascunho.descricao}: ${r.motivo}`);
    desenhar();
  };

  const enviarCadastro = async (): Promise<void> => {
    const tela = aberta();
    if (!tela || tela.c.ocupado) return;
    const { c } = tela;
    if (c.passo === 1) completarPreco(c);
    const falta = faltaNoPasso(c);
    if (falta) return mostrarFalta(c, falta);
    c.falta = null;

    const areas = c.passo === 3 && !c.areas.length && esperaEstoque.get(c);
    if (areas) {
      esperaEstoque.delete(c);
      c.ocupado = 'esperando';
      desenhar();
      await semEsperarMuito(areas);
      // The person has cancelled the registration meanwhile.
      if (c.ocupado !== 'esperando') return;
      c.ocupado = null;
      // Check again, for the person may have typed on. If they are on another tab, register: they did tap "Cadastrar".
      return naTela(c) ? enviarCadastro() : cadastrar(tela);
    }
    if (c.passo === totalDePassos(c)) return cadastrar(tela);
    if (c.passo < 4) c.passo++;
    casca.aviso = null;
    desenhar();
    if (c.passo === 2) void conferirCodigoNovo(c);
  };

  const guardar = () => {
    const c = aberta()?.c;
    if (c) guardado.guardar(c);
  };

  return {
    /** Opens the form for a code that no product has; null if the person is to type the code there. */
    abrir: (codigo: string | null) => {
      const volta = casca.sub;
      if (volta?.t !== 'contagem' && volta?.t !== 'modulo') return;
      const c = codigo === null && aCaminho.size ? cadastroInicial(null) : guardado.retomar(codigo);
      const tela: TelaDoCadastro = { t: 'cadastro', c, volta };
      // From a stock count the form asks for no first stock: the count itself will set it.
      const temEstoque = !contando(tela);
      if (!temEstoque) {
        c.areas = [];
        if (c.passo === 4) c.passo = 3;
      }
      casca.sub = tela;
      casca.folha = null;
      if (codigo === null) casca.aviso = null;
      desenhar();
      if (temEstoque) pedirEstoqueInicial(c);
      void ajudar(c, porta.proximoSku(), sku => {
        c.skuPrevisto = sku;
      });
      void conferirCodigoNovo(c);
      if (codigo === null) return;
      void ajudar(c, porta.unidades(), unidades => {
        if (unidades.length) c.unidades = unidades;
      });
      void sugerir(c, codigo.trim()).then(respondeu => {
        if (respondeu || !naTela(c)) return;
        casca.aviso = recado('A consulta ao acervo não respondeu. Você pode preencher o cadastro.');
        desenhar();
      });
    },

    tela: (tela: TelaDoCadastro): PartesDaTela => ({
      corpo: telaCadastro(tela.c, opcoes.camera !== undefined, contando(tela)),
      lugar: `cadastro:${tela.c.passo}`,
      titulo: 'Cadastrar produto',
      subtitulo: `Passo ${tela.c.passo} de ${totalDePassos(tela.c)}`,
      // While the product is being registered there is no way back to an earlier step, but the person may leave.
      voltar: tela.c.passo === 1 || tela.c.ocupado === 'cadastrando' ? 'cancelar-cadastro' : 'cadastro-voltar',
    }),

    bipar,
    voltar: () => {
      const c = aberta()?.c;
      if (!c || c.passo === 1 || (c.ocupado && c.ocupado !== 'lendo')) return;
      c.passo--;
      mostrarFalta(c, null);
    },
    cancelar: () => {
      const tela = aberta();
      if (!tela) return;
      if (tela.c.ocupado === 'esperando') tela.c.ocupado = null;
      casca.sub = tela.volta;
      casca.folha = null;
      casca.aviso = null;
      if (tela.c.ocupado !== 'cadastrando') guardado.guardar(null);
      desenhar();
    },
    largar: () => {
      if (aberta()) guardado.guardar(null);
    },
    /** Called after each redraw: keeps what was typed, for the phone may throw the page away. */
    guardar,
    fecharAviso: () => {
      const c = aberta()?.c;
      if (c) mostrarFalta(c, null);
    },

    /** "Cadastrar e contar" is done whole, also when the person taps it and leaves the app at once. */
    enviar: () => void ateOFim(enviarCadastro()),
    /** A reader ends its code with Enter; the description comes next. */
    enviarCodigo: (valor: Valor) => {
      const c = aberta()?.c;
      const codigo = valor('codigo').trim();
      if (!c || c.ocupado || !codigo) return;
      receberCodigo(c, codigo);
      raiz.querySelector<HTMLInputElement>('[data-form="cadastro"] [name="descricao"]')?.focus();
    },

    digitar: (campo: Campo) => {
      const c = aberta()?.c;
      if (!c) return;
      perdoar(c, campo, ctx);
      digitarNaFicha(c.campos, campo, dinheiroDoCadastro);
      guardar();
    },
    mudar: (campo: Campo) => {
      const c = aberta()?.c;
      if (!c) return;
      if (campo.name === 'codigo') {
        largarSugestao(c);
        desenhar();
        return void conferirCodigoNovo(c);
      }
      if (campo.name === 'temFardo') c.temFardo = 'checked' in campo && campo.checked;
      // Both choices change which fields there are, or what there is to choose from in them.
      if (campo.name === 'temFardo' || campo.name === 'estoqueArea') desenhar();
    },
  };
};
