import { dataValida } from '../../kit/dia';
import { html } from '../../kit/marcacao';
import { plural } from '../../kit/quantidade';
import { ddmmDoDia, reaisOuTraco } from '../../kit/visoes';
import { lendoCodigos } from './codigos-lidos';
import { cent, decCent } from './contas-promocao';
import {
  type DetalheDaPromocao,
  type DireitosNasPromocoes,
  type EdicaoDaPromocao,
  type ItemDaLoja,
  MEIOS,
  type MotivoDaCorrecao,
  type PromocaoDaLoja,
  type ResultadoDaAlteracao,
} from './contrato';
import type { EscolhaDoMotivo, RascunhoDaEdicao } from './estado';
import { centDoCampo } from './linhas';
import { SITUACAO } from './textos';

/** What this person may do to a promotion: customers have already seen an active one. */
export const podeNaPromocao = (
  { archivedAt, status }: PromocaoDaLoja,
  { fixesActive }: DireitosNasPromocoes,
): { editar: boolean; excluir: boolean } => {
  if (archivedAt) return { editar: false, excluir: false };
  if (status === 'ATIVA') return { editar: fixesActive, excluir: fixesActive };
  return { editar: status === 'AGENDADA', excluir: true };
};

/** Labels that still say the promotion's price on a shelf; totems have none. */
export const etiquetasPresas = ({ where, labelsToSwap, labelsHolding }: PromocaoDaLoja): number =>
  where === 'TOTENS' ? 0 : Math.max(labelsToSwap, labelsHolding);

/** A shelf label of the promotion was printed for this product at some time. */
const etiquetado = ({ labelEverPrinted, labelPrintedAt }: ItemDaLoja) => labelEverPrinted ?? labelPrintedAt !== null;

export const rascunhoDaEdicao = (): RascunhoDaEdicao => ({
  nome: null,
  de: null,
  ate: null,
  por: new Map(),
  tirar: new Set(),
  incluir: [],
  codigo: '',
  faltam: new Map(),
  pedeCiencia: false,
  ciencia: false,
  motivo: null,
});

/** The products that the edit adds, without those that somebody else has added meanwhile. */
export const queEntram = ({ items }: DetalheDaPromocao, { incluir }: RascunhoDaEdicao) =>
  incluir.filter(p => !items.some(i => i.productId === p.productId));

export type Mudancas =
  | { erro: string }
  | {
      erro: null;
      /** What an edit sends to the store; empty when the form changes nothing. */
      corpo: EdicaoDaPromocao;
      /**
       * A printed shelf label promises more than the promotion will: the person is asked whether it is off the shelf.
       */
      perguntaEtiqueta: boolean;
    };

/** What the form changes of the promotion as the store has it. */
export const mudancasDaEdicao = (detalhe: DetalheDaPromocao, r: RascunhoDaEdicao): Mudancas => {
  const { promotion: p, items } = detalhe;
  if (lendoCodigos(r)) return { erro: 'A loja ainda procura um produto lido. Espere um instante.' };
  const agendada = p.status === 'AGENDADA';
  const precos: { productId: string; to: string }[] = [];
  const sobem = new Set<string>();
  for (const { productId, description, to } of items) {
    const digitado = r.por.get(productId);
    if (digitado === undefined || r.tirar.has(productId)) continue;
    const novo = centDoCampo(digitado);
    if (!novo) return { erro: `Preço inválido em ${description}.` };
    const antes = cent(to) ?? 0;
    if (novo === antes) continue;
    precos.push({ productId, to: decCent(novo) });
    if (novo > antes) sobem.add(productId);
  }
  const name = (r.nome ?? p.name).trim();
  if (agendada && name.length < 2) return { erro: 'Dê um nome à promoção.' };
  // An emptied date leaves the day as it was.
  const [de, ate] = [r.de || p.startsOn, r.ate || p.endsOn];
  if (!dataValida(de) || !dataValida(ate)) return { erro: 'Confira as datas de e até.' };

  const saem = items.filter(i => r.tirar.has(i.productId)).map(i => i.productId);
  const entram = queEntram(detalhe, r);
  const encurta = ate < p.endsOn || (agendada && de > p.startsOn);
  const afetados = encurta ? items : items.filter(i => sobem.has(i.productId) || r.tirar.has(i.productId));
  return {
    erro: null,
    corpo: {
      ...(agendada && name !== p.name && { name }),
      ...(agendada && de !== p.startsOn && { startsOn: de }),
      ...(ate !== p.endsOn && { endsOn: ate }),
      ...(precos.length && { items: precos }),
      ...(saem.length && { remove: saem }),
      ...(entram.length && {
        add: entram.map(({ productId }) => ({ productId, labelModel: 'GONDOLA' as const, labelQty: 1 as const })),
      }),
    },
    perguntaEtiqueta: p.where !== 'TOTENS' && afetados.some(etiquetado),
  };
};

// ---- the reason for a change ----

export const semMotivo = (perguntaEtiqueta: boolean): EscolhaDoMotivo => ({
  kind: null,
  nota: '',
  retirada: null,
  perguntaEtiqueta,
});

/**
 * The empty answer of the sheet for a removal. Labels are asked about only where an active promotion has printed some.
 */
export const motivoDaExclusao = ({ promotion: p, items }: DetalheDaPromocao): EscolhaDoMotivo =>
  semMotivo(p.status === 'ATIVA' && p.where !== 'TOTENS' && items.some(etiquetado));

export const motivoCompleto = ({ kind, perguntaEtiqueta, retirada }: EscolhaDoMotivo): boolean =>
  kind !== null && (!perguntaEtiqueta || retirada !== null);

export const escreverMotivo = ({ kind, nota, perguntaEtiqueta, retirada }: EscolhaDoMotivo): MotivoDaCorrecao => {
  const note = nota.trim();
  if (!kind) return {};
  return { reason: { kind, ...(note && { note }) }, ...(perguntaEtiqueta && { labelsRemoved: retirada === 'SIM' }) };
};

// ---- what others have changed in the promotion meanwhile ----

/** The facts of a promotion, each with the words that tell the person when somebody else has changed it. */
const fatos = ({ promotion: p, items }: DetalheDaPromocao) =>
  new Map([
    ['status', `está ${p.archivedAt ? 'arquivada' : SITUACAO[p.status].rotulo.toLowerCase()}`],
    ['name', `se chama "${p.name}"`],
    ['startsOn', `começa em ${ddmmDoDia(p.startsOn)}`],
    ['endsOn', `vai até ${ddmmDoDia(p.endsOn)}`],
    ['produtos', `tem ${plural(items.length, html`produto`)}`],
    [
      'labelsRemoved',
      `tem ${plural(items.filter(etiquetado).length, html`etiqueta impressa`, html`etiquetas impressas`)}`,
    ],
    ...items.map(i => [i.productId, `${i.description} sai por ${reaisOuTraco(i.to)}`] as const),
  ]);

/** Before a removal these facts must still be as the person saw them. */
export const BASE_DA_EXCLUSAO = ['status', 'name', 'startsOn', 'endsOn', 'produtos', 'labelsRemoved'];
/** Before an edit only the status and the facts that it changes must still be as the person saw them. */
export const baseDaEdicao = (e: EdicaoDaPromocao): string[] => {
  const produtos = [...(e.items ?? []), ...(e.add ?? [])].map(i => i.productId);
  return ['status', ...Object.keys(e), ...produtos, ...(e.remove ?? [])];
};

/** Those facts of `base` that somebody else has changed, each with the words for how it is now. */
export const mudaram = (
  base: readonly string[],
  antes: DetalheDaPromocao,
  agora: DetalheDaPromocao,
): Map<string, string> => {
  const [a, b] = [fatos(antes), fatos(agora)];
  return new Map(base.filter(f => a.get(f) !== b.get(f)).map(f => [f, b.get(f) ?? 'tem um produto a menos']));
};

/** Drops what this person has typed over a fact that somebody else has changed meanwhile. */
export const largarMudados = (r: RascunhoDaEdicao, quais: ReadonlyMap<string, string>): void => {
  if (quais.has('name')) r.nome = null;
  if (quais.has('startsOn')) r.de = null;
  if (quais.has('endsOn')) r.ate = null;
  r.por = new Map([...r.por].filter(([id]) => !quais.has(id)));
  r.motivo = null;
};

// ---- what became of a change ----

const mesmoPreco = (a: string | null, b: string) => cent(a) === cent(b);

/** The store's promotion shows the whole edit. */
const temTudo = ({ promotion: p, items }: DetalheDaPromocao, e: EdicaoDaPromocao): boolean => {
  const precos = new Map(items.map(i => [i.productId, i.to]));
  return (
    p.name === (e.name ?? p.name) &&
    p.startsOn === (e.startsOn ?? p.startsOn) &&
    p.endsOn === (e.endsOn ?? p.endsOn) &&
    (e.items ?? []).every(i => mesmoPreco(precos.get(i.productId) ?? null, i.to)) &&
    !(e.remove ?? []).some(id => precos.has(id)) &&
    (e.add ?? []).every(i => precos.has(i.productId))
  );
};

/** Rebuilds the store's answer that got lost, as far as the promotion itself tells what it said. */
const respostaPerdida = (
  outcome: ResultadoDaAlteracao['outcome'],
  antes: DetalheDaPromocao,
  { promotion: p, corrections }: DetalheDaPromocao,
): ResultadoDaAlteracao => {
  const nova = corrections.find(c => !antes.corrections.some(a => a.correctionId === c.correctionId));
  const correctionId = nova?.correctionId ?? null;
  const media = correctionId && p.mediaPendingCorrectionId === correctionId ? [...MEIOS] : [];
  return { outcome, correctionId, labelsHolding: p.labelsHolding, media };
};

export const edicaoFeita = (antes: DetalheDaPromocao, agora: DetalheDaPromocao, e: EdicaoDaPromocao) =>
  temTudo(agora, e) ? respostaPerdida('ALTERADA', antes, agora) : null;

/**
 * What became of a removal without an answer; null when it was not done. `agora` is null when the store no longer has
 * the promotion. One that had ended before counts as removed only when it is archived.
 */
export const exclusaoFeita = (
  antes: DetalheDaPromocao,
  agora: DetalheDaPromocao | null,
): ResultadoDaAlteracao | null => {
  if (!agora) return { outcome: 'APAGADA', correctionId: null, labelsHolding: 0, media: [] };
  if (agora.promotion.archivedAt) return respostaPerdida('ARQUIVADA', antes, agora);
  const encerrou = agora.promotion.status === 'ENCERRADA' && antes.promotion.status !== 'ENCERRADA';
  return encerrou ? respostaPerdida('ENCERRADA', antes, agora) : null;
};

const fila = (etiquetas: number) =>
  `${plural(etiquetas, html`etiqueta`)} na fila de retirada: o caixa segue no preço da etiqueta até a retirada ser confirmada.`;

export const fraseDaAlteracao = (
  { code, where }: PromocaoDaLoja,
  { outcome, correctionId, labelsHolding }: ResultadoDaAlteracao,
  mudouPreco: boolean,
): string => {
  switch (outcome) {
    case 'ALTERADA':
      if (correctionId) return `${code} corrigida. ${labelsHolding > 0 ? fila(labelsHolding) : 'Já vale no caixa.'}`;
      return `${code} alterada.${mudouPreco && where !== 'TOTENS' ? ' As etiquetas novas saem na Dervona.' : ''}`;
    case 'APAGADA':
      return `${code} apagada: ainda não tinha sido anunciada.`;
    case 'ARQUIVADA':
      return `${code} arquivada. Nada foi apagado.`;
    case 'ENCERRADA':
      return `${code} encerrada. ${labelsHolding > 0 ? fila(labelsHolding) : 'O caixa já voltou ao preço normal.'}`;
  }
};
