/*
 * Plays the store's promotions server in memory, so that the demo screens have something to read
 * and change after a short pretended wait. The array guardadas is the shared state: listar,
 * detalhe and the TV offers read it, while editar, excluir and guardar change it, so a change
 * shows in the answers that follow. Status and counts are worked out on each reading from the
 * clock and the items. Refusals are returned as values with a code, and editar finishes its checks
 * before it writes, so a refused edit leaves nothing half done.
 */
import { DONA_DEMO } from '../../demonstracao/pessoas';
import { type Dia, diaLocal, somarDias } from '../../kit/dia';
import { espera } from '../../kit/espera';
import type { Recusa, ResultadoDaPorta } from '../../porta/resultado';
import { decCent } from './contas-promocao';
import {
  type EdicaoDaPromocao,
  type ItemDaLoja,
  type ItemDaPrevia,
  MEIOS,
  type MotivoDaCorrecao,
  type PortaDasPromocoes,
  type ProdutoDaPromocao,
  type PromocaoDaLoja,
  type ResultadoDaAlteracao,
  type SituacaoDaPromocao,
} from './contrato';
import { FRASES_PROMOCAO, FRASES_TV } from './frases';

/** A product with all that the demo tells of the promotion it is in, when it refuses the product in a second one. */
export interface ProdutoDemo extends ProdutoDaPromocao {
  activePromotion: { code: string; name: string; price: string | null; endsOn: Dia } | null;
}

/** Rounds as the store does: half a cent goes up, and binary fractions are not corrected as in `cent`. */
export const centavosDemo = (valor: string | null): number | null => {
  // Null becomes NaN here, because Number(null) is 0 and would pass for a price. As an example of
  // the rounding, '4.99' gives 499, but '1.005' gives 100, since 1.005 * 100 is 100.49999999999999
  // in binary.
  const n = valor ? Number(valor) : Number.NaN;
  return Number.isFinite(n) ? Math.floor(n * 100 + 0.5) : null;
};
export const recusar = (codigo: string, motivo: string): Recusa => ({ ok: false, motivo, codigo });

/** A promotion of which nothing was printed, corrected or ended yet. */
export const promocaoNova = (
  numero: string,
  dela: Pick<PromocaoDaLoja, 'name' | 'startsOn' | 'endsOn'> & Partial<PromocaoDaLoja>,
): PromocaoDaLoja => ({
  promotionId: `promo-demo-${numero}`,
  code: `P-${numero}`,
  where: 'AMBOS',
  status: 'ATIVA',
  items: 0,
  labelsToSwap: 0,
  labelsHolding: 0,
  archivedAt: null,
  stockPhrase: true,
  mediaPendingCorrectionId: null,
  ...dela,
});

interface Item extends ItemDaLoja {
  cost: string | null;
  /** The product was taken out of the promotion. Its record stays, for its label may still be on the shelf. */
  removido?: true;
  /** The register charges the price on the product's label until that is taken down. */
  segura?: true;
}
interface Guardada {
  /**
   * The record as it was made. Its status and counts are only starting values: ask vista for the
   * current ones.
   */
  v: PromocaoDaLoja;
  itens: Item[];
  /** The corrections of the promotion, the newest first. */
  correcoes: { correctionId: string; mediaConfirmedAt: string | null }[];
  /**
   * Ended by hand. In situacao this outweighs the dates.
   */
  cancelada?: true;
}

/**
 * The order of the list: listar sorts by the place of the status here.
 */
const ORDEM: readonly SituacaoDaPromocao[] = ['ATIVA', 'AGENDADA', 'VENCIDA', 'ENCERRADA'];
/** The demo's person is the owner. */
const CALLER = { fixesActive: true, owner: true };

/**
 * Refuses with the usual phrase of the code, unless the caller has a more exact one, such as one
 * that names the product.
 */
const naoDa = (codigo: keyof typeof FRASES_PROMOCAO, motivo: string = FRASES_PROMOCAO[codigo]) =>
  recusar(codigo, motivo);

/** The store's promotions: those that the demo begins with, and those that the person creates. */
export const criarPromocoesDaLojaDemo = (agora: () => Date, produtos: () => readonly ProdutoDaPromocao[]) => {
  const hoje = () => diaLocal(agora());
  const em = () => agora().toISOString();

  // Gives a list of one item, or an empty one when the product is unknown, so that callers can
  // spread it without a check. The "from" price is fixed at this moment.
  const item = (productId: string, to: string, impressa: boolean): Item[] =>
    produtos()
      .filter(p => p.productId === productId)
      .map(({ description, price, cost }) => ({
        productId,
        description,
        from: price,
        to,
        cost,
        labelEverPrinted: impressa,
        labelPrintedAt: impressa ? em() : null,
        lotEndedAt: null,
      }));
  // The numbers de and ate are days counted from today. On 7 March, -3 and 1 make a promotion from
  // 4 to 8 March.
  const promocao = (numero: string, name: string, de: number, ate: number, itens: Item[]): Guardada => ({
    v: promocaoNova(numero, { name, startsOn: somarDias(hoje(), de), endsOn: somarDias(hoje(), ate) }),
    itens,
    correcoes: [],
  });
  // The periods are chosen against today, so the demo begins with one running, one scheduled and
  // one expired promotion. The variable is reassigned when excluir deletes one.
  let guardadas = [
    promocao('0001', 'Semana do leite', -3, 1, [
      ...item('demo-pr-leite', '4.99', true),
      ...item('demo-pr-detergente', '2.49', false),
    ]),
    promocao('0901', 'Sábado de ofertas', 2, 4, [
      ...item('demo-pr-arroz', '22.90', false),
      ...item('demo-pr-biscoito', '3.29', false),
    ]),
    promocao('0900', 'Café da manhã', -10, -1, item('demo-pr-cafe', '14.99', true)),
  ];
  let correcoes = 0;

  const vivos = ({ itens }: Guardada) => itens.filter(i => !i.removido);
  // Both end days belong to the promotion: one that runs until 8 March is ATIVA on the 8th and
  // VENCIDA on the 9th. Days are compared as text, which works because the year comes first, then
  // month and day.
  const situacao = ({ cancelada, v }: Guardada): SituacaoDaPromocao => {
    if (cancelada) return 'ENCERRADA';
    if (v.endsOn < hoje()) return 'VENCIDA';
    return v.startsOn > hoje() ? 'AGENDADA' : 'ATIVA';
  };
  // Counts removed products too, unlike vivos: a label left on the shelf still holds its price
  // after the product has gone from the promotion.
  const presas = ({ itens }: Guardada) => itens.filter(i => i.segura).length;
  // What callers get to see of a promotion. Labels wait to be swapped only once it is VENCIDA, and
  // the pending correction is the newest unconfirmed one, as correcoes starts with the newest.
  const vista = (g: Guardada): PromocaoDaLoja => {
    const status = situacao(g);
    return {
      ...g.v,
      status,
      items: vivos(g).length,
      labelsToSwap: status === 'VENCIDA' ? vivos(g).filter(i => i.labelEverPrinted).length : 0,
      labelsHolding: presas(g),
      mediaPendingCorrectionId: g.correcoes.find(c => !c.mediaConfirmedAt)?.correctionId ?? null,
    };
  };
  /**
   * The promotion in which a product may not be a second time. The other products of the first promotions are left free,
   * so that the person has some to promote.
   */
  const ocupados = new Map([['demo-pr-leite', 'promo-demo-0001']]);
  const comPromocao = (p: ProdutoDaPromocao): ProdutoDemo => {
    const g = achar(ocupados.get(p.productId) ?? '');
    // An entry in ocupados is not taken out again, so it only says where to look. The product is
    // refused only if that promotion still runs or is scheduled and still contains it; ending it
    // or removing the product sets it free.
    const i = g && ['ATIVA', 'AGENDADA'].includes(situacao(g)) && vivos(g).find(x => x.productId === p.productId);
    const activePromotion = i ? { code: g.v.code, name: g.v.name, price: i.to, endsOn: g.v.endsOn } : null;
    return { ...p, activePromotion };
  };
  // Checks nothing, so refusals have to come before the call. A product that was in an older
  // promotion now counts as being in this one.
  const guardar = (v: PromocaoDaLoja, itens: readonly ItemDaPrevia[]) => {
    guardadas.push({ v, itens: itens.flatMap(i => item(i.productId, i.to ?? '', false)), correcoes: [] });
    for (const { productId } of itens) ocupados.set(productId, v.promotionId);
  };
  const achar = (id: string) => guardadas.find(g => g.v.promotionId === id);

  /** Why an announced promotion may not change like this; null when it may. */
  const recusarCorrecao = ({ reason }: MotivoDaCorrecao) => (reason ? null : naoDa('REASON_REQUIRED'));
  // The counter is shared by all promotions, so no two corrections have the same id. Adding at the
  // front keeps the newest first, as vista expects.
  const corrigir = (g: Guardada) => {
    const correctionId = `cor-demo-${++correcoes}`;
    g.correcoes.unshift({ correctionId, mediaConfirmedAt: null });
    return correctionId;
  };
  // Only a label that was printed can hang on a shelf. When labelsRemoved is left out, the labels
  // count as still hanging.
  const segurar = (itens: readonly Item[], { labelsRemoved }: MotivoDaCorrecao) => {
    for (const i of itens) if (i.labelEverPrinted && !labelsRemoved) i.segura = true;
  };

  // Call it after segurar, for it counts the held labels at that moment. Media are named only for
  // a correction.
  const alterada = (g: Guardada, outcome: ResultadoDaAlteracao['outcome'], correctionId: string | null) => ({
    ok: true as const,
    data: { outcome, correctionId, labelsHolding: presas(g), media: correctionId ? [...MEIOS] : [] },
  });

  // The order of the checks decides which code comes back when several fit: ended, dates, prices,
  // additions, last product, nothing to change and, late, the missing reason. A price below cost
  // is thus refused before anybody is asked for a reason.
  const editar = async (id: string, e: EdicaoDaPromocao): Promise<ResultadoDaPorta<ResultadoDaAlteracao>> => {
    await espera(350);
    const g = achar(id);
    if (!g) return naoDa('PROMOTION_NOT_FOUND');
    const { v } = g;
    const status = situacao(g);
    if (v.archivedAt || status === 'VENCIDA' || status === 'ENCERRADA') return naoDa('PROMOTION_ENDED');
    const agendada = status === 'AGENDADA';
    // Fields that the edit leaves out keep their stored value.
    const { startsOn = v.startsOn, endsOn = v.endsOn } = e;
    if (endsOn < startsOn || (startsOn !== v.startsOn && !agendada))
      return naoDa('DATES_INVALID', 'Confira as datas: o "até" não pode ser antes do "de".');
    const itens = vivos(g);
    const mudaDatas = startsOn !== v.startsOn || endsOn !== v.endsOn;
    // A shorter period is worse for customers, but counts only if they may know of it: the
    // promotion is running, or a label was printed. For one that runs from 4 to 8 March, ending on
    // the 7th counts and ending on the 9th does not.
    const piora =
      (endsOn < v.endsOn || startsOn > v.startsOn) && (!agendada || itens.some(i => i.labelEverPrinted === true));

    const saem = itens.filter(i => e.remove?.includes(i.productId));
    const baixam: { i: Item; to: string }[] = [];
    const sobem: typeof baixam = [];
    for (const { productId, to } of e.items ?? []) {
      const i = itens.find(x => x.productId === productId);
      if (!i) return naoDa('PRODUCT_NOT_FOUND');
      // When a product is both removed and given a price, the removal wins and the price is not
      // even checked.
      if (saem.includes(i)) continue;
      // A price that cannot be read becomes 0 and so fails the next check, which wants it above
      // zero and below the "from" price.
      const c = centavosDemo(to) ?? 0;
      const antes = centavosDemo(i.to) ?? 0;
      const custo = centavosDemo(i.cost);
      if (c <= 0 || c >= (centavosDemo(i.from) ?? 0))
        return naoDa('PRICE_ZERO', `Não é desconto em ${i.description}: o "por" fica abaixo do "de".`);
      if (c === antes) continue;
      // Only lowering a price asks for this confirmation. A price that goes up passes even if it
      // is still below cost.
      if (c < antes && custo !== null && c < custo && !e.belowCost) return naoDa('BELOW_COST');
      // From a stored 4.99, a new 4.89 goes into baixam; from 4.89, a 5.29 goes into sobem. The
      // split matters because only a raise can call for a correction.
      (c < antes ? baixam : sobem).push({ i, to: decCent(c) });
    }
    if (e.add?.length && !agendada) return naoDa('ADD_ONLY_SCHEDULED');
    // A product that is already in the promotion is left out silently. One that was removed
    // earlier may come back, as a new item beside its old record.
    const entram = (e.add ?? []).filter(a => !itens.some(i => i.productId === a.productId));
    if (saem.length >= itens.length && !entram.length) return naoDa('LAST_ITEM');
    const name = e.name?.trim() ?? v.name;
    if (name === v.name && !mudaDatas && !baixam.length && !sobem.length && !saem.length && !entram.length)
      return naoDa('NOTHING_TO_CHANGE');

    // A running promotion counts as announced with all its products, a scheduled one only with
    // those whose label was printed.
    const anunciado = (i: Item) => !agendada || i.labelEverPrinted === true;
    const correcao = piora || sobem.some(({ i }) => anunciado(i)) || saem.some(anunciado);
    const recusa = correcao && recusarCorrecao(e);
    if (recusa) return recusa;
    // Added products enter at 10 percent off, rounded down and at least one cent: 569 cents become
    // 512. One that is unknown or has no price yields nothing, and the count below turns that into
    // a refusal.
    const novos = entram.flatMap(({ productId }) => {
      const preco = centavosDemo(produtos().find(p => p.productId === productId)?.price ?? null);
      return preco ? item(productId, decCent(Math.max(1, Math.floor(preco * 0.9))), false) : [];
    });
    if (novos.length < entram.length) return naoDa('PRODUCT_NOT_FOUND');

    Object.assign(v, { name, startsOn, endsOn });
    // The printed label no longer fits the new price. That it was once printed stays on record,
    // for segurar asks about it.
    for (const { i, to } of [...baixam, ...sobem]) Object.assign(i, { to, labelPrintedAt: null });
    // Marked and not deleted, so that presas can still count its label.
    for (const i of saem) i.removido = true;
    g.itens.push(...novos);
    // A shortened period holds the labels of every product that was in the promotion, otherwise
    // only of those that became dearer or left. Products that only became cheaper are not held.
    if (correcao) segurar([...(piora ? itens : []), ...sobem.map(s => s.i), ...saem], e);
    return alterada(g, 'ALTERADA', correcao ? corrigir(g) : null);
  };

  // The outcome depends on the status. A scheduled promotion is deleted outright if no label was
  // printed, else ended and archived. A running one needs a reason and becomes ENCERRADA, but
  // stays in the list until a second call archives it. Those that are over are archived at once.
  const excluir = async (id: string, motivo: MotivoDaCorrecao): Promise<ResultadoDaPorta<ResultadoDaAlteracao>> => {
    await espera(350);
    const g = achar(id);
    if (!g) return naoDa('PROMOTION_NOT_FOUND');
    if (g.v.archivedAt) return naoDa('ALREADY_ARCHIVED');
    const encerrar = () => {
      segurar(vivos(g), motivo);
      g.cancelada = true;
    };
    const arquivar = () => {
      g.v.archivedAt = em();
      return alterada(g, 'ARQUIVADA', null);
    };
    const status = situacao(g);
    if (status === 'AGENDADA') {
      // Looks at removed products as well, as their labels may be out in the store too.
      if (g.itens.some(i => i.labelEverPrinted)) {
        encerrar();
        return arquivar();
      }
      guardadas = guardadas.filter(x => x !== g);
      return alterada(g, 'APAGADA', null);
    }
    if (status !== 'ATIVA') return arquivar();
    const recusa = recusarCorrecao(motivo);
    if (recusa) return recusa;
    encerrar();
    return alterada(g, 'ENCERRADA', corrigir(g));
  };

  /** What the TVs show: each product once. */
  const ofertas = () => {
    // Keyed by product: one that is in two running promotions keeps the place of the first and
    // shows the price of the last.
    const naTv = new Map(
      guardadas
        .filter(g => situacao(g) === 'ATIVA' && !g.v.archivedAt && g.v.where !== 'TOTENS')
        .flatMap(vivos)
        .map(i => [i.productId, { productId: i.productId, nome: i.description, preco: i.to }]),
    );
    return [...naTv.values()];
  };

  const porta = {
    listar: async () => {
      await espera(250);
      const vistas = guardadas.filter(g => !g.v.archivedAt).map(vista);
      // Makes a text such as '0 2027-03-08', which sorts by status and then by the last day. One
      // digit is enough for the four statuses, so comparing as text is right.
      const lugar = (p: PromocaoDaLoja) => `${ORDEM.indexOf(p.status)} ${p.endsOn}`;
      return { ok: true, data: vistas.sort((a, b) => lugar(a).localeCompare(lugar(b))) };
    },
    detalhe: async id => {
      await espera(200);
      const g = achar(id);
      if (!g) return naoDa('PROMOTION_NOT_FOUND');
      // Copies, because editar changes the stored items in place. Otherwise a reading that the
      // screen already holds would change along with them.
      const items = vivos(g).map(i => ({ ...i }));
      return { ok: true, data: { promotion: vista(g), items, corrections: [...g.correcoes], caller: CALLER } };
    },
    editar,
    excluir,
    conferirAnuncios: async (id, correctionId) => {
      await espera(250);
      const correcao = achar(id)?.correcoes.find(c => c.correctionId === correctionId);
      if (!correcao) return naoDa('CORRECTION_NOT_FOUND');
      // One call settles the correction, whatever was marked for each medium: the marks are not
      // kept. The next vista then names an older unconfirmed correction, or none.
      correcao.mediaConfirmedAt = em();
      return { ok: true, data: null };
    },
    tv: criarTvDaLojaDemo(agora, produtos, ofertas),
  } satisfies Partial<PortaDasPromocoes>;
  return { porta, guardar, comPromocao };
};

/**
 * Looks for a whole word among the tv parameters, which may be repeated: '?tv=estoque&tv=semperm'
 * turns on both.
 */
const chave = (valor: string) => new URLSearchParams(location.search).getAll('tv').includes(valor);

const criarTvDaLojaDemo = (
  agora: () => Date,
  produtos: () => readonly ProdutoDaPromocao[],
  ofertas: () => { productId: string; nome: string; preco: string | null }[],
): PortaDasPromocoes['tv'] => {
  // Lies over the offers and does not touch the promotions: a product taken off the TVs keeps its
  // promotion and its price.
  let tiradas: { productId: string; descricao: string; em: string; por: string }[] = [];
  const podeEsgotar = () => !chave('semperm');
  const semPermissao = recusar('OWNER_ONLY', FRASES_TV.OWNER_ONLY);
  return {
    naTv: async () => {
      await espera(250);
      const naTela = ofertas().filter(o => !tiradas.some(t => t.productId === o.productId));
      const data = { ofertas: naTela, tiradas, podeEsgotar: podeEsgotar(), estoqueLigado: chave('estoque') };
      return { ok: true, data };
    },
    esgotou: async (productId, esgotou) => {
      await espera(250);
      if (!podeEsgotar()) return semPermissao;
      const produto = produtos().find(p => p.productId === productId);
      if (!produto) return recusar('PRODUCT_NOT_FOUND', FRASES_TV.PRODUCT_NOT_FOUND);
      const tirada = tiradas.find(t => t.productId === productId);
      // Puts the product back. If it was not off, tirada is undefined and the filter removes
      // nothing. Taking it off twice keeps the first entry with its time.
      if (!esgotou) tiradas = tiradas.filter(t => t !== tirada);
      else if (!tirada)
        tiradas = [
          { productId, descricao: produto.description, em: agora().toISOString(), por: DONA_DEMO },
          ...tiradas,
        ];
      return { ok: true, data: null };
    },
    estoque: async () => {
      await espera(150);
      return { ok: true, data: { on: chave('estoque') } };
    },
    tenhoProdutos: async () => {
      await espera(200);
      return podeEsgotar() ? { ok: true, data: { on: chave('estoque') } } : semPermissao;
    },
  };
};
