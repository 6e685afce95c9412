import './preco.css';
import type { ContextoDoControle } from '../../casca/contrato';
import { deuCerto, naoDeu, recado } from '../../kit/aviso';
import { precoDigitado } from '../../kit/dinheiro';
import type { Marcacao } from '../../kit/marcacao';
import { umDe } from '../../kit/um-de';
import { vibrar } from '../../kit/vibrar';
import { reais } from '../../kit/visoes';
import { criarComAprovacao } from '../../porta/com-aprovacao';
import { criarComoVisto } from '../../porta/como-visto';
import type { EtiquetaConfirmada } from '../../porta/etiquetas';
import { FRASES_NUVEM } from '../../porta/frases';
import { comoResultado, fraseDaFalha, type ResultadoDaPorta } from '../../porta/resultado';
import { type PortaDoEstoque, type PrecoAlterado, type ProdutoLido, precoDeHoje } from './contrato';
import type { Lido } from './estado';
import type { FolhaDoPreco, Saida } from './preco-estado';
import { folhaPreco } from './preco-visoes';

/** The shelf labels, which are another feature's. */
export interface AsEtiquetas {
  /** Some back-office computer prints labels for the app. */
  temImpressora(): boolean;
  etiquetasMudaram(): void;
}

type Contexto = Pick<ContextoDoControle, 'casca' | 'desenhar' | 'ateOFim' | 'ligada' | 'raiz'> &
  AsEtiquetas & {
    porta: Pick<PortaDoEstoque, 'produto' | 'alterarPreco' | 'confirmarEtiqueta' | 'etiquetas' | 'precificar'>;
    /** The reading whose price and label are on screen. */
    lido(): Lido | null;
  };

const ehSaida = umDe<Saida>('imprimir', 'trocada', 'depois');

/** What the store said last of a change, null when it does not tell, and of the label that was changed for it. */
interface Alteracao {
  dito: PrecoAlterado | null;
  etiqueta: EtiquetaConfirmada | null;
}

/** The price and the shelf label of the product just read. */
export const criarPrecoDoLido = ({
  casca,
  desenhar,
  ateOFim,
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

  /** Back to the step that can be repeated; on the status line when the sheet is gone. */
  const falhou = (f: FolhaDoPreco, erro: string) => {
    if (casca.folha === f) {
      f.fase = 'conferir';
      f.erro = erro;
    } else casca.aviso = naoDeu(erro);
    desenhar();
  };

  /** A collector may have read the same product once more meanwhile. */
  const leiturasDe = (alvo: Lido) =>
    [alvo, lido()].flatMap(l => (l?.produto.productId === alvo.produto.productId ? l : []));

  /** The price of now. It takes the old one's place on screen, as does what the till charges. */
  const reler = async (alvo: Lido): Promise<ResultadoDaPorta<string | null>> => {
    const r = await comoResultado(porta.produto(alvo.codigo));
    if (!r.ok) return r;
    if (r.data?.productId !== alvo.produto.productId) return { ok: false, motivo: FRASES_NUVEM.PRODUCT_NOT_FOUND };
    const { preco, catalogPrice, semPreco } = r.data;
    for (const l of leiturasDe(alvo)) l.produto = { ...l.produto, preco, catalogPrice, semPreco };
    return { ok: true, data: precoDeHoje(r.data) };
  };

  /** The store takes a label's confirmation for whatever price waits by then: it must be the one that was seen. */
  const confirmarSo = <T>(alvo: Lido, vista: string | null, enviar: () => Promise<ResultadoDaPorta<T>>) =>
    comoVisto({
      assunto: null,
      vista,
      base: Number,
      reler: () => reler(alvo),
      mudou: agora => `${precoMudou(agora)} Confira a etiqueta antes de confirmar.`,
      enviar,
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
        // Where a product has no price yet, the store compares what it has in its place.
        const expectedPrice = produto.catalogPrice ?? produto.preco;
        const como = { expectedPrice, printLabel, ...(approvalId && { approvalId }) };
        return ateOFim(porta.alterarPreco(productId, preco, como, String(f.alvo.em)));
      },
      frases: {
        semPedido: 'Peça a aprovação do gerente na Dervona.',
        negada: 'A alteração não foi aprovada. Nenhum preço foi alterado.',
      },
    });
    if (!r) return;
    if (!r.ok) {
      if (r.talvezFeita) semResposta.add(productId);
      // The store compares the price that the person saw. From now on they see the one of now.
      const agora = r.codigo === 'COMMAND_CONFLICT' ? await reler(f.alvo) : r;
      return falhou(f, agora.ok ? `${precoMudou(agora.data)} Confira antes de salvar.` : r.motivo);
    }
    // A repeat is answered as the first try was, and somebody may have changed the price since.
    const alterado = (semResposta.delete(productId) && (await conferir(f.alvo, r.data))) || r.data;
    const soAlterado: Alteracao = { dito: alterado, etiqueta: null };
    const aMao = saida === 'trocada' && aguardaEtiqueta(alterado);
    const { dito, etiqueta } = aMao ? await ateOFim(confirmarAMao(f.alvo, alterado, preco)) : soAlterado;
    const { depois, priceNow } = dito ?? alterado;
    for (const l of leiturasDe(f.alvo)) {
      l.produto = { ...l.produto, preco: priceNow ?? depois, catalogPrice: depois, semPreco: false };
      // What was said of the label before speaks of the old price.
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

  /** What the store makes of the change now; null without an answer. */
  const conferir = async (alvo: Lido, alterado: PrecoAlterado): Promise<PrecoAlterado | null> => {
    const r = await reler(alvo);
    if (!r.ok || r.data === null) return null;
    const { preco } = alvo.produto;
    return { ...alterado, depois: r.data, priceNow: preco, holding: Number(preco) < Number(r.data) };
  };

  const confirmarAMao = async (alvo: Lido, alterado: PrecoAlterado, preco: string): Promise<Alteracao> => {
    const { productId } = alvo.produto;
    const r = await confirmarSo(alvo, preco, () => porta.etiquetas.confirmar([{ productId, presentationId: null }]));
    // Without an answer it may be done all the same: only the store knows what its till charges now.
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
        // An open keyboard hides it.
        raiz.querySelector('.folha .erro')?.scrollIntoView({ block: 'nearest' });
        return;
      }
      const preco = precoDigitado(f.valor);
      if (f.fase !== 'conferir' || preco === null) return;
      f.erro = null;
      f.saida = ehSaida(botao) ? botao : 'salvar';
      salvar(f, f.alvo.produto, preco, f.saida).catch(falha => falhou(f, fraseDaFalha(falha)));
    },

    /** The new label is on the shelf: the till may charge the new price. */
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
        // Whoever has read on believes that the till charges the new price.
        casca.aviso = naoDeu(naTela ? r.motivo : `${alvo.produto.descricao}: ${r.motivo}`);
        desenhar();
        // It may do so all the same.
        if (r.talvezFeita) await reler(alvo);
      }
      desenhar();
      etiquetasMudaram();
    },
  };
};

const precoMudou = (agora: string | null) => `O preço mudou${agora === null ? '' : ` para ${reais(agora)}`}.`;

/** The till never charges more than the label that may be on the shelf. */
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
