import './preco.css';
import type { ContextoDoControle } from '../../casca/contrato';
import { deuCerto, naoDeu, recado } from '../../kit/aviso';
import { precoDigitado } from '../../kit/dinheiro';
import { ateOFim } from '../../kit/em-curso';
import { mudando } from '../../kit/em-dia';
import type { Marcacao } from '../../kit/marcacao';
import { umDe } from '../../kit/um-de';
import { vibrar } from '../../kit/vibrar';
import { reais } from '../../kit/visoes';
import { criarComAprovacao } from '../../porta/com-aprovacao';
import { criarComoVisto } from '../../porta/como-visto';
import type { EtiquetaConfirmada } from '../../porta/etiquetas';
import { FRASES_NUVEM } from '../../porta/frases';
import type { ProdutoLido } from '../../porta/produto-lido';
import { comoResultado, fraseDaFalha, type ResultadoDaPorta } from '../../porta/resultado';
import { type PortaDoEstoque, type PrecoAlterado, precoDeHoje } from './contrato';
import type { Lido } from './estado';
import type { FolhaDoPreco, Saida } from './preco-estado';
import { folhaPreco } from './preco-visoes';

/** What this feature needs of the one for shelf labels. */
export interface AsEtiquetas {
  /** Some back-office computer prints labels for the app. */
  temImpressora(): boolean;
  etiquetasMudaram(): void;
}

type Contexto = Pick<ContextoDoControle, 'casca' | 'desenhar' | 'ligada' | 'raiz'> &
  AsEtiquetas & {
    porta: Pick<PortaDoEstoque, 'produto' | 'alterarPreco' | 'confirmarEtiqueta' | 'etiquetas' | 'precificar'>;
    /** The reading whose price and label are on screen. */
    lido(): Lido | null;
  };

const ehSaida = umDe<Saida>('imprimir', 'trocada', 'depois');

interface Alteracao {
  /** What the store said last about the new price; null where it did not answer. */
  dito: PrecoAlterado | null;
  /** The confirmation of the new label, if the person has changed it by hand. */
  etiqueta: EtiquetaConfirmada | null;
}

/** The price and the shelf label of the product just read. */
export const criarPrecoDoLido = ({
  casca,
  desenhar,
  ligada,
  raiz,
  porta,
  temImpressora,
  etiquetasMudaram,
  lido,
}: Contexto) => {
  const gravarComAprovacao = criarComAprovacao();
  const comoVisto = criarComoVisto();
  /** Products whose last change got no answer. */
  const semResposta = new Set<string>();

  const mostrarFase = (f: FolhaDoPreco, fase: FolhaDoPreco['fase']) => {
    f.fase = fase;
    desenhar();
  };

  /** Shows the error in the sheet, at the step that can be repeated, or on the status line if the sheet was closed. */
  const falhou = (f: FolhaDoPreco, erro: string) => {
    if (casca.folha === f) {
      f.fase = 'conferir';
      f.erro = erro;
    } else casca.aviso = naoDeu(erro);
    desenhar();
  };

  /** This reading, and the one on screen if a barcode reader has read the same product once more meanwhile. */
  const leiturasDe = (alvo: Lido) =>
    [alvo, lido()].flatMap(l => (l?.produto.productId === alvo.produto.productId ? l : []));

  /** Asks the store for the product's present prices, shows them on screen, and answers the one on its newest label. */
  const reler = async (alvo: Lido): Promise<ResultadoDaPorta<string | null>> => {
    const r = await comoResultado(porta.produto(alvo.codigo));
    if (!r.ok) return r;
    if (r.data?.productId !== alvo.produto.productId) return { ok: false, motivo: FRASES_NUVEM.PRODUCT_NOT_FOUND };
    const { preco, catalogPrice, semPreco } = r.data;
    for (const l of leiturasDe(alvo)) l.produto = { ...l.produto, preco, catalogPrice, semPreco };
    return { ok: true, data: precoDeHoje(r.data) };
  };

  /**
   * Confirms a label only if the product still has the price that the person saw: the store would take the confirmation
   * for whatever price waits by then.
   */
  const confirmarSo = <T>(alvo: Lido, vista: string | null, enviar: () => Promise<ResultadoDaPorta<T>>) =>
    comoVisto({
      assunto: null,
      vista,
      base: Number,
      reler: () => reler(alvo),
      mudou: agora => `${precoMudou(agora)} Confira a etiqueta antes de confirmar.`,
      enviar: () => mudando('produtos', enviar()),
    });

  const salvar = async (f: FolhaDoPreco, produto: ProdutoLido, preco: string, saida: Saida) => {
    const { productId } = produto;
    const printLabel = saida === 'imprimir' && temImpressora();
    const pedir = porta.precificar?.pedirAprovacao;
    const r = await gravarComAprovacao({
      mudanca: `${productId} ${preco}`,
      precisa: casca.pessoa?.precificar?.needsApproval === true,
      pedir: pedir && (() => pedir(`Alterar preço: ${produto.descricao} → ${reais(preco)}`)),
      aguardando: () => mostrarFase(f, 'aguardando'),
      aberta: () => casca.folha === f,
      gravar: approvalId => {
        mostrarFase(f, 'gravando');
        // A product without a price has null or "0.00" here, as the store sent it: the store compares it with its own.
        const expectedPrice = produto.catalogPrice ?? produto.preco;
        const como = { expectedPrice, printLabel, ...(approvalId && { approvalId }) };
        return mudando('produtos', porta.alterarPreco(productId, preco, como, String(f.alvo.em)));
      },
      frases: {
        semPedido: 'Peça a aprovação do gerente na Dervona.',
        negada: 'A alteração não foi aprovada. Nenhum preço foi alterado.',
      },
    });
    if (!r) return;
    if (!r.ok) {
      if (r.talvezFeita) semResposta.add(productId);
      // On a conflict the product no longer has the price that the person saw. Show them the present one.
      const agora = r.codigo === 'COMMAND_CONFLICT' ? await reler(f.alvo) : r;
      return falhou(f, agora.ok ? `${precoMudou(agora.data)} Confira antes de salvar.` : r.motivo);
    }
    // The store answers a repeat as it did the first try, and somebody may have changed the price since: ask for it.
    const alterado = (semResposta.delete(productId) && (await ateOFim(conferir(f.alvo, r.data)))) || r.data;
    const soAlterado: Alteracao = { dito: alterado, etiqueta: null };
    const aMao = saida === 'trocada' && aguardaEtiqueta(alterado);
    const { dito, etiqueta } = aMao ? await confirmarAMao(f.alvo, alterado, preco) : soAlterado;
    const { depois, priceNow } = dito ?? alterado;
    for (const l of leiturasDe(f.alvo)) {
      l.produto = { ...l.produto, preco: priceNow ?? depois, catalogPrice: depois, semPreco: false };
      // What stood here before was about the label of the old price.
      l.etiqueta = etiqueta;
    }
    if (casca.folha === f) casca.folha = null;
    if (!dito)
      casca.aviso = recado(`Preço ${mudanca(alterado)}. A loja não respondeu se a etiqueta foi trocada: ${CONFIRA}.`);
    else if (Number(depois) !== Number(preco))
      casca.aviso = recado(`O preço de ${reais(preco)} foi salvo, mas já mudou de novo: agora é ${reais(depois)}.`);
    else casca.aviso = deuCerto(avisoDoPreco(dito, etiqueta !== null, printLabel, casca.pessoa?.nome || 'você'));
    desenhar();
    etiquetasMudaram();
  };

  /** Asks the store what has become of the changed price by now. Null without an answer. */
  const conferir = async (alvo: Lido, alterado: PrecoAlterado): Promise<PrecoAlterado | null> => {
    const r = await reler(alvo);
    if (!r.ok || r.data === null) return null;
    const { preco } = alvo.produto;
    return { ...alterado, depois: r.data, priceNow: preco, holding: Number(preco) < Number(r.data) };
  };

  const confirmarAMao = async (alvo: Lido, alterado: PrecoAlterado, preco: string): Promise<Alteracao> => {
    const { productId } = alvo.produto;
    const r = await confirmarSo(alvo, preco, () => porta.etiquetas.confirmar([{ productId, presentationId: null }]));
    // The label may be confirmed although the answer got lost: only the store knows what its register charges now.
    if (!r.ok) return { dito: await conferir(alvo, alterado), etiqueta: null };
    const { confirmed, pending } = r.data;
    if (!confirmed) return { dito: alterado, etiqueta: null };
    return {
      dito: { ...alterado, priceNow: preco, holding: false },
      etiqueta: { confirmed: true, inForceAt: 'AGORA', priceNow: preco, pending },
    };
  };

  return {
    folha: (f: FolhaDoPreco): Marcacao => folhaPreco(f.alvo.produto, f, temImpressora()),

    abrir: () => {
      const alvo = lido();
      if (!ligada('precificar') || !alvo?.produto.podeAlterarPreco) return;
      casca.folha = { t: 'preco', alvo, fase: 'digitar', valor: '', erro: null };
      desenhar();
      raiz.querySelector<HTMLInputElement>('form[data-form="preco"] input')?.focus();
    },

    enviar: (texto: string, botao: string | undefined) => {
      const f = casca.folha?.t === 'preco' ? casca.folha : null;
      if (!f) return;
      if (f.fase === 'digitar') {
        const vale = precoDigitado(texto) !== null;
        f.valor = texto;
        f.erro = vale ? null : 'Digite o novo preço (ex.: 19,90).';
        if (vale) f.fase = 'conferir';
        desenhar();
        // An open keyboard would hide the error.
        raiz.querySelector('.folha .erro')?.scrollIntoView({ block: 'nearest' });
        return;
      }
      const preco = precoDigitado(f.valor);
      if (f.fase !== 'conferir' || preco === null) return;
      f.erro = null;
      f.saida = ehSaida(botao) ? botao : 'salvar';
      salvar(f, f.alvo.produto, preco, f.saida).catch(falha => falhou(f, fraseDaFalha(falha)));
    },

    /** The new label is on the shelf: the register may charge the new price. */
    etiquetaTrocada: async () => {
      const alvo = lido();
      const { confirmarEtiqueta } = porta;
      if (!alvo || alvo.etiqueta === 'enviando' || !confirmarEtiqueta) return;
      alvo.etiqueta = 'enviando';
      casca.aviso = null;
      desenhar();
      const r = await confirmarSo(alvo, precoDeHoje(alvo.produto), () => confirmarEtiqueta(alvo.codigo));
      const naTela = lido() === alvo;
      alvo.etiqueta = r.ok ? r.data : null;
      if (r.ok) {
        const { confirmed, inForceAt, priceNow } = r.data;
        if (priceNow && (inForceAt ?? 'AGORA') === 'AGORA')
          for (const l of leiturasDe(alvo)) l.produto = { ...l.produto, preco: priceNow };
        if (confirmed && naTela) vibrar();
      } else {
        // A person who has read the next product believes that this one is done: the notice names it.
        casca.aviso = naoDeu(naTela ? r.motivo : `${alvo.produto.descricao}: ${r.motivo}`);
        desenhar();
        // The answer got lost, and the register may charge the new price already: ask the store.
        if (r.talvezFeita) await reler(alvo);
      }
      desenhar();
      etiquetasMudaram();
    },
  };
};

const precoMudou = (agora: string | null) => `O preço mudou${agora === null ? '' : ` para ${reais(agora)}`}.`;

/** Whether the new price waits for its label. The register never charges more than the label on the shelf may say. */
const aguardaEtiqueta = ({ holding, priceNow, depois }: PrecoAlterado) =>
  holding ?? Number(priceNow ?? depois) < Number(depois);

const CONFIRA = 'confirme em “Etiquetas a trocar” (Início ou Mais)';

const mudanca = ({ antes, depois }: PrecoAlterado) =>
  antes === null ? reais(depois) : `${reais(antes)} → ${reais(depois)}`;

const avisoDoPreco = (r: PrecoAlterado, confirmada: boolean, imprimir: boolean, nome: string): string => {
  const de = mudanca(r);
  if (confirmada)
    return `Preço ${de} e etiqueta trocada à mão por ${nome}: o caixa cobra ${reais(r.depois)} no próximo lançamento.`;
  if (!aguardaEtiqueta(r)) return `Preço ${de}: vale no caixa no próximo lançamento.`;
  const noCaixa = reais(r.priceNow ?? r.depois);
  return imprimir && r.printJob
    ? `Preço ${de}. Etiqueta enviada à impressora da loja; no caixa continua ${noCaixa} até a troca ser confirmada.`
    : `Preço ${de}. No caixa continua ${noCaixa} até a etiqueta nova estar na gôndola — ${CONFIRA}.`;
};
