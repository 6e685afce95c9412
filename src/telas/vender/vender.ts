/*
 * Joins the parts of the sales quote: one draft cart, the product search, saving, the saved quotes
 * and the shared document, all made from the same context. Taps, submitted forms and typing arrive
 * by name in `clique`, `enviar` and `digitar`; they change the draft or the shell's `sub`, `folha`
 * and `aviso`, and mostly end in a full redraw. `corpo`, `tela` and `folha` turn that state into
 * markup. Steps of one unit are the exception: they patch the page in place. Quantities change
 * only through `carrinhoLivre`, which refuses while the quote is being sent.
 */
import './vender.css';
import type { Campo, ContextoDoControle, PartesDaTela, Valor } from '../../casca/contrato';
import { porNome } from '../../kit/acoes';
import { recado } from '../../kit/aviso';
import { pareceNome } from '../../kit/codigos';
import type { Marcacao } from '../../kit/marcacao';
import { pontoAmbiguo, pontoConfunde } from '../../kit/quantidade';
import { vibrar } from '../../kit/vibrar';
import { reais } from '../../kit/visoes';
import { criarBusca, SALVANDO } from './busca';
import { quantidadeValida, somarAoOrcamento } from './carrinho';
import { criarCompartilhar } from './compartilhar';
import { telaConferir, totalDaLinhaEscrito, totalEscrito } from './conferir-visoes';
import type { PortaDoVender } from './contrato';
import type { FolhaDoVender, TelaDoVender } from './estado';
import { telaMeus } from './meus-visoes';
import { folhaQuantidadeVender } from './quantidade-visoes';
import { criarVenda } from './rascunho';
import { criarSalvar } from './salvar';
import { folhaCancelarOrcamento, folhaCompartilhado, telaSalvo } from './salvo-visoes';
import { criarSalvos } from './salvos';
import { qtdUn, quantosItens } from './textos';
import { quantoTem, resumoDoCarrinho, telaVender } from './vender-visoes';

export type ContextoDoVender = Pick<ContextoDoControle, 'casca' | 'desenhar' | 'agora' | 'opcoes' | 'raiz'> & {
  porta: PortaDoVender;
};

const SEM_IMPRESSAO = recado(
  'Imprimir num caixa chega com a impressão pelo celular (em construção). Por enquanto: compartilhe o PDF, ou o cliente mostra o número no caixa.',
);

/** Sales quotes, made beside the customer at the shelf. */
export const criarControleVender = (ctx: ContextoDoVender) => {
  const { casca, desenhar, raiz } = ctx;
  // The search and the saving receive this same draft, so all work on one cart. The order below
  // matters too: `salvos.listar` and `busca.mostrarCampo` are read at once when `salvar` is made,
  // so both objects must exist by then.
  const venda = criarVenda(ctx);
  const busca = criarBusca({ ...ctx, venda });
  const documento = criarCompartilhar(ctx);
  const salvos = criarSalvos({ ...ctx, preparar: documento.preparar });
  const salvar = criarSalvar({
    ...ctx,
    venda,
    abrirSalvo: (q, aviso) => salvos.abrirSalvo(q, true, aviso),
    listar: salvos.listar,
    mostrarCampo: busca.mostrarCampo,
  });

  // The check screen counts as the place of the search, since it lies over the same cart. On a
  // saved quote or the list of quotes this is false: a code read there is not taken, and `montar`
  // clears the search.
  const noLugarDaBusca = () =>
    casca.fase === 'app' && casca.aba === 'vender' && (!casca.sub || casca.sub.t === 'orc-conferir');

  /** The cart, unless it is on its way to the store. */
  const carrinhoLivre = () => {
    const { carrinho, enviando } = venda.atual();
    // While `enviando` is set the caller gets null and must leave the quantities alone; the notice
    // tells the person why the tap had no effect.
    if (!enviando) return carrinho;
    casca.aviso = SALVANDO;
    desenhar();
    return null;
  };

  /** A redraw of hundreds of rows is felt at each tap: only the row changes, and the totals. */
  const mostrarLinha = (id: string) => {
    const { carrinho } = venda.atual();
    // Read after the change: undefined means that the product is no longer in the cart.
    const linha = carrinho.get(id);
    const escrever = (onde: ParentNode | null, nome: string, texto: string) => {
      const lugar = onde?.querySelector(`[data-r="${nome}"]`);
      if (lugar) lugar.textContent = texto;
    };
    // The id stands inside a quoted selector. Without `CSS.escape` a quote or a backslash in it
    // would make `querySelector` throw.
    const naLista = raiz.querySelector(`.linhas [data-de="${CSS.escape(id)}"]`);
    if (naLista) {
      if (linha) {
        escrever(naLista, 'qtd', qtdUn(linha));
        escrever(naLista, 'da-linha', totalDaLinhaEscrito(linha));
      }
      // Written even when the line is gone, so that the total is right at once and does not wait
      // for the later redraw.
      escrever(raiz, 'total', totalEscrito(carrinho));
      if (linha) return;
      naLista.remove();
      // The rest of the screen, as the number of items, is redrawn after the browser has shown that the line is gone.
      requestAnimationFrame(() => setTimeout(desenhar));
      return;
    }
    // The row is found by the action of its own button, so this selector and the name
    // `vender-mais` must change together.
    const achado = raiz.querySelector(`.achados [data-acao="vender-mais:${CSS.escape(id)}"]`);
    achado?.classList.toggle('tem', linha !== undefined);
    escrever(achado, 'quanto', quantoTem(linha));
    escrever(raiz, 'carrinho', resumoDoCarrinho(carrinho));
    raiz.querySelector('.ao-alcance')?.toggleAttribute('hidden', !carrinho.size);
    // The product is in the quote. Select the words of the search: what the person types next replaces them.
    raiz.querySelector<HTMLInputElement>('[data-form="vender-busca"] input:focus')?.select();
  };

  const passo = (id: string, n: number) => {
    const carrinho = carrinhoLivre();
    const achados = venda.atual().resultado?.itens;
    // The cart comes first, so a product in the quote can still be changed when the latest search
    // no longer shows it. A product in neither place is ignored.
    const item = carrinho?.get(id)?.item ?? achados?.find(i => i.presentationId === id);
    if (!carrinho || !item) return;
    somarAoOrcamento(carrinho, item, n);
    venda.guardar();
    if (n > 0) vibrar(15);
    mostrarLinha(id);
    // An old notice no longer fits after a step, and only a full redraw takes it away. Without
    // one, the patched row is enough.
    if (!casca.aviso) return;
    casca.aviso = null;
    desenhar();
  };

  const mudarQuantidade = (texto: string) => {
    // `f` is the open sheet itself, not a copy: an `erro` set on it below is what `folha` draws
    // next, and the sheet stays open for another try.
    const f = casca.folha?.t === 'vender-qtd' ? casca.folha : null;
    const linha = f && carrinhoLivre()?.get(f.presentationId);
    if (!linha) return;
    const { fractional } = linha.item;
    const quantidade = quantidadeValida(texto, fractional);
    if (quantidade) {
      linha.quantidade = quantidade;
      venda.guardar();
      casca.folha = null;
    } else if (fractional) f.erro = 'Digite a quantidade em kg (ex.: 1,250).';
    else f.erro = pontoAmbiguo(texto) ? pontoConfunde(texto) : 'Este produto só vende em unidades inteiras.';
    desenhar();
  };

  // Drops the old notice and error, so that an earlier failure does not greet the person here. The
  // screen is drawn before the validity is asked for, and so does not wait for the answer.
  const conferir = () => {
    casca.sub = { t: 'orc-conferir' };
    casca.folha = null;
    casca.aviso = null;
    venda.atual().erro = null;
    desenhar();
    void busca.pedirValidade();
  };

  const partes = (sub: TelaDoVender): PartesDaTela => {
    switch (sub.t) {
      case 'orc-conferir': {
        const v = venda.atual();
        const subtitulo = quantosItens(v.carrinho.size);
        return { corpo: telaConferir(v), titulo: 'Orçamento', subtitulo, voltar: 'fechar-sub' };
      }
      case 'orc-salvo': {
        // Back from a quote just saved starts another one; back from an older quote returns to the
        // list it was opened from.
        const { q, novo } = sub;
        return {
          corpo: telaSalvo(sub),
          titulo: novo ? 'Orçamento salvo' : q.number,
          subtitulo: `${q.customer?.name ?? 'sem cliente'} · ${reais(q.totals.total)}`,
          voltar: novo ? 'orc-novo' : 'vender-meus',
        };
      }
      case 'orc-meus': {
        const subtitulo = `${casca.pessoa?.nome ?? ''} · os mais recentes`;
        return { corpo: telaMeus(sub), titulo: 'Meus orçamentos', subtitulo, voltar: 'fechar-sub' };
      }
    }
  };

  return {
    /** The camera reads a code into the quote. False when this is not the screen for it, or the person may not sell. */
    lerCodigo: () => {
      // With nobody signed in the optional chain gives undefined, which also ends in false.
      if (!noLugarDaBusca() || !casca.pessoa?.modulos.includes('VENDEDOR')) return false;
      busca.lerParaVender();
      return true;
    },
    temProdutos: () => venda.atual().carrinho.size > 0,
    corpo: (): Marcacao => telaVender(venda.atual()),
    tela: partes,
    folha: (f: FolhaDoVender): Marcacao | null => {
      if (f.t === 'orc-cancelar') return folhaCancelarOrcamento(f);
      if (f.t === 'orc-compartilhado') return folhaCompartilhado(f.q);
      // Only the quantity sheet is left here. Null when its product has meanwhile left the cart.
      const linha = venda.atual().carrinho.get(f.presentationId);
      return linha ? folhaQuantidadeVender(linha, f.erro) : null;
    },
    montar: () => {
      if (!noLugarDaBusca()) busca.limparBusca();
    },

    clique: porNome<[arg?: string]>({
      'vender-mais': (id = '') => passo(id, 1),
      'vender-menos': (id = '') => passo(id, -1),
      'vender-qtd': (id = '') => {
        if (!carrinhoLivre()?.has(id)) return;
        casca.folha = { t: 'vender-qtd', presentationId: id, erro: null };
        desenhar();
        // Must follow the redraw, which puts the sheet's input on the page.
        raiz.querySelector<HTMLInputElement>('form[data-form="vender-qtd"] input')?.select();
      },
      'vender-tirar': (id = '') => {
        carrinhoLivre()?.delete(id);
        venda.guardar();
        casca.folha = null;
        desenhar();
      },
      'vender-ver': conferir,
      'vender-meus': salvos.abrirMeus,
      'orc-filtro': salvos.filtrar,
      'orc-abrir': salvos.abrir,
      'orc-compartilhar': () => {
        const tela = salvos.salvo();
        if (tela) documento.compartilhar(tela);
      },
      'orc-pdf': () => {
        const tela = salvos.salvo();
        if (tela) documento.abrirPdf(tela);
      },
      'orc-imprimir': () => {
        casca.aviso = SEM_IMPRESSAO;
        desenhar();
      },
      'orc-novo': () => {
        // Also the way back from a quote just saved, so it resets the tab, the screen, the sheet
        // and the notice, and not only the draft.
        venda.comecarOutra();
        casca.aba = 'vender';
        casca.sub = null;
        casca.folha = null;
        casca.aviso = null;
        desenhar();
      },
      'orc-cancelar': salvos.abrirCancelar,
    }),

    enviar: porNome<[valor: Valor, elemento: HTMLFormElement]>({
      'vender-busca': (valor, elemento) => {
        const texto = valor('q');
        const campo = elemento.querySelector('input');
        // Select the words, so that the next ones replace them. After a name also close the phone's keyboard, which
        // would cover the products found.
        campo?.select();
        // After a code the focus stays, ready for the next one. The trimmed text serves this test
        // only; the search gets the text as typed.
        if (pareceNome(texto.trim())) campo?.blur();
        busca.buscarParaVender(texto);
      },
      'vender-qtd': valor => mudarQuantidade(valor('qtd')),
      'vender-salvar': (valor, elemento) => {
        // Close the phone's keyboard: it would cover the message beside the button.
        elemento.querySelector<HTMLElement>(':focus')?.blur();
        salvar(valor);
      },
      'orc-cancelar': valor => salvos.enviarCancelar(valor('motivo')),
    }),

    digitar: ({ name, value }: Campo, form: string) => {
      // Typing goes into the draft without a redraw here. In `vender-salvar` any field but `obs`
      // becomes a key of `cliente`, so an input's `name` must be the key that it fills. False
      // means that the form is not one of these.
      const v = venda.atual();
      if (form === 'vender-busca') busca.digitar(value);
      else if (form === 'vender-salvar' && name === 'obs') v.obs = value;
      else if (form === 'vender-salvar') v.cliente = { ...v.cliente, [name]: value };
      else return false;
      return true;
    },
  };
};
