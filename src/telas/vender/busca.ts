import type { ContextoDoControle } from '../../casca/contrato';
import { type Aviso, deuCerto, naoDeu, recado } from '../../kit/aviso';
import { codigoComPrefixo, codigoLido, itemDoCodigo } from '../../kit/codigos';
import { qtd } from '../../kit/orcamento';
import { criarSoAUltima } from '../../kit/so-a-ultima';
import { criarSequencia } from '../../kit/vez';
import { vibrar } from '../../kit/vibrar';
import { fraseDaFalha } from '../../porta/resultado';
import { atualizarItens, somarAoOrcamento } from './carrinho';
import type { PortaDoVender } from './contrato';
import type { Venda } from './rascunho';

type Contexto = Pick<ContextoDoControle, 'casca' | 'desenhar' | 'opcoes' | 'raiz'> & {
  porta: Pick<PortaDoVender, 'buscarParaVender'>;
  venda: Venda;
};

const PAUSA_MS = 350;
export const SALVANDO = recado('O orçamento está sendo salvo. Espere um instante.');

/** Finds products by name and by code, and reads codes straight into the cart. */
export const criarBusca = ({ casca, desenhar, opcoes, raiz, porta, venda }: Contexto) => {
  const soAUltima = criarSoAUltima();
  const respostas = criarSequencia();
  let espera: ReturnType<typeof setTimeout> | undefined;
  /** The notice of the last search or scan. The next search takes it away, but no other notice, as of a saved quote. */
  let dito: Aviso | null = null;

  /** Begins a new search or scan. Drops the search before it, also one that still waits for the typing to end. */
  const tomarVez = () => {
    clearTimeout(espera);
    return soAUltima();
  };

  /** Searches at the store. Each answer has today's prices, which the lines of the quote then take. */
  const perguntar = async (termo: string, sinal?: AbortSignal) => {
    const maisNova = respostas.novaVez();
    const { itens, validade } = await porta.buscarParaVender(termo, sinal);
    if (maisNova()) {
      const v = venda.atual();
      v.validade = validade ?? v.validade;
      atualizarItens(v.carrinho, itens);
      venda.guardar();
    }
    return itens;
  };

  /** Scrolls up, so that the status line does not cover the search field. Not if the person has scrolled past it. */
  const mostrarCampo = () => {
    const campo = raiz.querySelector('form[data-form="vender-busca"] input');
    if (campo && campo.getBoundingClientRect().bottom > 0) scrollTo(0, 0);
  };

  /** `digitada`: the person did not ask for this search, they only stopped typing for a moment. */
  const buscarParaVender = async (texto: string, digitada = false) => {
    const sinal = tomarVez();
    const termo = texto.trim();
    const v = venda.atual();
    v.busca = texto;
    v.buscando = termo !== '';
    if (!termo) v.resultado = null;
    desenhar();
    if (!termo) return;
    try {
      const itens = await perguntar(termo, sinal);
      if (sinal.aborted) return;
      const agora = venda.atual();
      agora.resultado = { termo, itens, trocada: digitada && agora.resultado !== null };
      if (casca.aviso === dito) casca.aviso = null;
    } catch (falha) {
      if (sinal.aborted) return;
      casca.aviso = dito = naoDeu(fraseDaFalha(falha));
    }
    venda.atual().buscando = false;
    desenhar();
    if (casca.aviso) mostrarCampo();
  };

  /** Adds the product of a code that was read. Answers what to tell: what was added, or why nothing was. */
  const porNoCarrinho = async (leitura: string, sinal: AbortSignal) => {
    const v = venda.atual();
    const { codigo, erro } = codigoLido(leitura);
    if (codigo === undefined) return naoDeu(erro);
    const { alvo, prefixo } = codigoComPrefixo(v.busca, codigo);
    // The package number typed before a scan counts for that scan alone. Clear it now: the person may read the next
    // code before the store answers.
    if (prefixo) v.busca = '';
    const escrito = v.busca;
    try {
      const itens = await perguntar(alvo);
      // If no product found has this very code, but the store found only one, that is it: the store may know it by a
      // code that it does not send. Not with a package number, for then it may be another package.
      const item = itemDoCodigo(itens, alvo) ?? (prefixo || itens.length > 1 ? undefined : itens[0]);
      // The quote is being saved or has been saved, and the next one is another customer's: add the product to neither.
      if (item && (v.enviando || v !== venda.atual()))
        return naoDeu(`${item.description} não entrou: o orçamento já estava sendo salvo.`);
      if (item) {
        const quantidade = somarAoOrcamento(v.carrinho, item, 1);
        venda.guardar();
        if (!sinal.aborted) {
          if (v.busca === escrito) v.busca = '';
          v.resultado = { termo: alvo, itens: [item], trocada: false };
        }
        vibrar();
        return deuCerto(`${item.description}: ${qtd(quantidade ?? '')} no orçamento.`);
      }
      v.busca ||= prefixo ?? '';
      return naoDeu(
        prefixo
          ? `Não achei a apresentação ${prefixo} deste produto (código ${alvo}). Confira o cadastro das apresentações ou apague o ${prefixo} da busca para vender a unidade.`
          : `O código ${codigo} não está no cadastro da loja.`,
      );
    } catch (falha) {
      v.busca ||= prefixo ?? '';
      return naoDeu(fraseDaFalha(falha));
    }
  };

  const lerParaVender = async () => {
    const v = venda.atual();
    if (v.lendo) return;
    const { camera } = opcoes;
    if (!camera || v.enviando) {
      casca.aviso = camera
        ? SALVANDO
        : recado('Este aparelho ainda não lê código de barras pelo App: busque pelo nome ou digite o código.');
      return desenhar();
    }
    const sinal = tomarVez();
    v.buscando = false;
    v.lendo = true;
    casca.sub = null;
    casca.folha = null;
    casca.aviso = null;
    desenhar();
    const leitura = await camera.ler('VENDER');
    v.lendo = false;
    if (leitura && !sinal.aborted) {
      v.buscando = true;
      desenhar();
    }
    const nadaLido = leitura === null ? naoDeu('A câmera não leu o código. Tente de novo ou busque pelo nome.') : null;
    const aviso = leitura ? await porNoCarrinho(leitura, sinal) : nadaLido;
    if (!sinal.aborted) venda.atual().buscando = false;
    casca.aviso = dito = aviso;
    desenhar();
    mostrarCampo();
  };

  return {
    buscarParaVender: (texto: string) => void buscarParaVender(texto),
    lerParaVender: () => void lerParaVender(),
    mostrarCampo,
    /** Asks until when the prices are valid, if no search has brought that yet. */
    pedirValidade: async () => {
      const v = venda.atual();
      if (v.validade !== null && v.validade !== 'nao-veio') return;
      v.validade = null;
      await perguntar('*').catch(() => {});
      v.validade ??= 'nao-veio';
      if (casca.sub?.t === 'orc-conferir') desenhar();
    },
    digitar: (texto: string) => {
      const v = venda.atual();
      v.busca = texto;
      clearTimeout(espera);
      const { length } = texto.trim();
      if (!length) void buscarParaVender(texto);
      else if (length > 1) espera = setTimeout(() => void buscarParaVender(venda.atual().busca, true), PAUSA_MS);
    },
    /** Forgets the search once the person has gone to another screen. The cart stays. */
    limparBusca: () => {
      tomarVez();
      Object.assign(venda.atual(), { busca: '', resultado: null, buscando: false });
    },
  };
};
