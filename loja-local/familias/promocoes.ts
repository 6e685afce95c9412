/*
 * Plans, creates, lists, edits and ends promotions on the list that the store shares. Preview and
 * creation both go through `planejar`, which prices each product with `precificar`, so they judge
 * an item by the same rules. Changes to an existing promotion are checked completely before the
 * first field is written. What customers may already have seen, because the promotion runs or a
 * shelf label was printed, can be made worse only with a reason, which is recorded as a
 * correction; other changes go through the store's approval instead.
 */
import { ehObjeto } from '../assinatura.ts';
import type { Produto } from '../dados/produtos.ts';
import {
  type Correcao,
  codigoDoNumero,
  type ItemPromovido,
  itemPromovido,
  type Promocao,
  promocaoDe,
  situacaoDe,
  vivos,
} from '../dados/promocoes.ts';
import { centavos, decimal, decimalOuNada } from '../dinheiro.ts';
import type { Loja } from '../loja.ts';
import { type Atender, type Chamada, type Corpo, comFuncao, Recusa, type Rotas, texto } from '../rotas.ts';
import { diaBR, diaLocal } from '../tempo.ts';
import { anunciado, margem, markup, precoPelaRegra } from './promocoes-contas.ts';

/**
 * Where the old offer may have been advertised; sent along with a recorded correction so that the
 * person can correct it there.
 */
const MEIOS = ['WHATSAPP', 'PANFLETO', 'REDE_SOCIAL'];
/**
 * The order of the list: `listar` sorts by the position of the status here.
 */
const ORDEM = ['ATIVA', 'AGENDADA', 'VENCIDA', 'ENCERRADA'];
const MAXIMO_DE_ITENS = 300;
/**
 * Serves both as the function that guards the routes and as the permission id in approvals.
 */
const FUNCAO = 'promocoes';

const reais = (cent: number) => `R$ ${decimal(cent).replace('.', ',')}`;
/**
 * Entries that are not objects are dropped, and anything but an array counts as empty, which
 * `criar` then refuses with NO_ITEMS.
 */
const lista = (valor: unknown): Corpo[] => (Array.isArray(valor) ? valor.filter(ehObjeto) : []);
const ids = (valor: unknown): unknown[] => (Array.isArray(valor) ? valor : []);
const objeto = (valor: unknown): Corpo => (ehObjeto(valor) ? valor : {});
/**
 * Checks the form, not the calendar. The fixed width lets days be compared as plain text below.
 */
const ehDia = (valor: unknown): valor is string => typeof valor === 'string' && /^2\d{3}-\d\d-\d\d$/.test(valor);

/** Promotions over the prices that the registers charge. */
export const criarPromocoesDaLoja = (loja: Loja) => {
  // The store's own array: it must be changed in place, with `push` and `splice`, not replaced.
  const { promocoes, catalogo } = loja;
  /** The number of the newest promotion. Numbers are never used again, not even after a promotion was deleted. */
  let ultimo = promocoes.length;
  const hoje = () => diaLocal(loja.agora());
  const em = () => loja.agora().toISOString();

  // Wraps each route here, so a person needs both the function and the general right to change
  // things.
  const promovendo = (atender: Atender): Atender =>
    comFuncao(FUNCAO, (chamada, ...ids) => {
      if (!chamada.pessoa.altera) throw new Recusa(403, 'FORBIDDEN');
      return atender(chamada, ...ids);
    });
  // Below cost the permission id is a different text, so an approval for an ordinary promotion
  // does not serve for one that sells below cost.
  const aprovar = (chamada: Chamada, abaixo = false) =>
    loja.exigirAprovacao(chamada, {
      action: 'PERMISSION_USE',
      permissionItemId: abaixo ? `${FUNCAO},abaixo-do-custo` : FUNCAO,
    });

  /** Selling below cost needs a right of its own, and the person has to confirm it each time. */
  const exigirCiencia = ({ pessoa, corpo }: Chamada) => {
    if (!pessoa.dono && !pessoa.abaixoDoCusto) throw new Recusa(403, 'BELOW_COST_PERMISSION');
    // The app can ask the person and send the same request again with `belowCost` set to true.
    if (corpo.belowCost !== true) throw new Recusa(409, 'BELOW_COST');
  };

  // ---- a new promotion ----

  const procurar = ({ corpo }: Chamada) => {
    const { text } = objeto(corpo.filter);
    const achados = typeof text === 'string' ? catalogo.procurar(text) : catalogo.produtos;
    // A missing, unreadable or zero limit becomes 50.
    return {
      items: achados.slice(0, Number(corpo.limit) || 50).map(p => {
        const outra = promocaoDe(promocoes, p, hoje());
        return {
          productId: p.productId,
          sku: p.sku,
          mainCode: p.codigo,
          description: p.descricao,
          group: p.grupo,
          baseUnit: p.unidade.toLowerCase(),
          price: decimalOuNada(p.noCaixa),
          cost: decimalOuNada(p.custo),
          weighable: p.fracionado,
          activePromotion: outra ? { promotionId: outra.id, code: outra.codigo, name: outra.nome } : null,
        };
      }),
    };
  };

  /** The price of one product in the new promotion, or why the store refuses the product. */
  const precificar = (p: Produto | undefined, regra: Corpo) => {
    // Keeps the price where one could be worked out, so that the preview can show it next to the
    // refusal.
    const recusado = (reason: string, motivo: string, por: number | null = null) => ({
      por,
      recusa: { reason, motivo },
    });
    if (!p) return recusado('PRODUCT_NOT_FOUND', 'Produto não encontrado (ou não está ativo).');
    // The discount is taken from the price at the registers, which can differ from the one in the
    // record.
    const de = p.noCaixa;
    if (!de) return recusado('NO_PRICE', 'Sem preço de venda: defina o preço na ficha antes.');
    if (p.fracionado) return recusado('WEIGHABLE', 'Vendido por peso ou medida: fora desta etapa da promoção.');
    // Percentages count in hundredths: 10 percent off 1999 cents is 1799.1 and gives 1799.
    const por = precoPelaRegra(regra.kind, regra.value, de, p.custo);
    if (por === null) return recusado('FIELD_INVALID', 'Esta regra não dá preço a este produto.');
    // An amount off can exceed the price: 500 cents off 300 gives -200. A price equal to the
    // current one is refused too.
    if (por <= 0 || por >= de) return recusado('PRICE_ZERO', `${reais(por)} não é desconto sobre ${reais(de)}.`, por);
    const outra = promocaoDe(promocoes, p, hoje());
    if (!outra) return { por, recusa: null };
    return recusado('ALREADY_IN_PROMOTION', `Já está na ${outra.codigo} (${outra.nome}) até ${diaBR(outra.ate)}.`, por);
  };

  const planejar = (corpo: Corpo) =>
    lista(corpo.items).map(item => {
      const produto = catalogo.produtos.find(p => p.productId === item.productId);
      // A rule on the item itself goes before the common rule.
      const { por, recusa } = precificar(produto, objeto(item.rule ?? corpo.rule));
      // A product of unknown cost counts as costing 0 and so is not below cost. A price equal to
      // the cost is not below it either.
      const abaixo = !recusa && por !== null && por < (produto?.custo ?? 0);
      return { item, produto, por, recusa, abaixo };
    });
  type Plano = ReturnType<typeof planejar>[number];

  // Sold at 1799 with a cost of 1200, an item shows a margin of 33.29 percent of the price and a
  // markup of 49.91 percent of the cost. Down from 1999, it may advertise 10 percent.
  const escreverPlano = ({ item, produto, por, recusa, abaixo }: Plano) => {
    const [de, custo] = [produto?.noCaixa ?? null, produto?.custo ?? null];
    return {
      productId: item.productId,
      sku: produto?.sku ?? '—',
      description: produto?.descricao ?? '(produto não encontrado)',
      cost: decimalOuNada(custo),
      from: decimalOuNada(de),
      to: decimalOuNada(por),
      discountPercent: de && por ? anunciado(de, por) : null,
      margin: por ? margem(por, custo) : null,
      markupBefore: de ? markup(de, custo) : null,
      markupAfter: por ? markup(por, custo) : null,
      outcome: recusa ? 'RECUSADO' : abaixo ? 'ABAIXO_DO_CUSTO' : 'OK',
      reason: recusa?.motivo ?? null,
    };
  };

  // Stores nothing and uses up no approval. Each item that is not refused needs a label, also one
  // below cost.
  const prever = ({ corpo }: Chamada) => {
    const items = planejar(corpo).map(escreverPlano);
    const quantos = (outcome: string) => items.filter(i => i.outcome === outcome).length;
    const refused = quantos('RECUSADO');
    return {
      items,
      ok: quantos('OK'),
      belowCost: quantos('ABAIXO_DO_CUSTO'),
      refused,
      labels: items.length - refused,
      warnings: [],
    };
  };

  const criar = (chamada: Chamada) => {
    const { corpo, pessoa } = chamada;
    const { startsOn: de, endsOn: ate, where, rule } = corpo;
    const nome = texto(corpo, 'name').trim();
    // A promotion of a single day is allowed, as both days may be equal.
    if (!ehDia(de) || !ehDia(ate) || ate < de) throw new Recusa(400, 'DATES_INVALID');
    if (ate < hoje()) throw new Recusa(400, 'ENDS_IN_PAST');
    const onde = where === 'CAIXAS' || where === 'TOTENS' ? where : 'AMBOS';
    const planos = planejar(corpo);
    if (!planos.length) throw new Recusa(400, 'NO_ITEMS');
    if (planos.length > MAXIMO_DE_ITENS) throw new Recusa(400, 'TOO_MANY_ITEMS');
    // All or nothing: one refused product stops the whole promotion, with the reason of the first
    // one found.
    const recusado = planos.find(p => p.recusa);
    if (recusado?.recusa) throw new Recusa(409, recusado.recusa.reason);
    const abaixo = planos.some(p => p.abaixo);
    // Comes before the approval, so a missing confirmation does not use one up.
    if (abaixo) exigirCiencia(chamada);
    aprovar(chamada, abaixo);

    // Taken only after all checks, so a refused attempt leaves no gap in the numbers.
    const numero = ++ultimo;
    // This common rule is the one kept, even where items had their own; `editar` prices added
    // products with it.
    const { kind, value } = objeto(rule);
    const nova: Promocao = {
      id: `${loja.id}-promo-${numero}`,
      codigo: codigoDoNumero(numero),
      nome,
      de,
      ate,
      onde,
      regra: { kind: String(kind), value: String(value) },
      itens: planos.flatMap(({ produto, por }) => (produto && por ? itemPromovido(produto, por) : [])),
      criadaPor: pessoa.nome,
      canceladaEm: null,
      arquivadaEm: null,
      fraseDoEstoque: true,
      correcoes: [],
      temProdutos: false,
    };
    promocoes.push(nova);
    return escrever(nova);
  };

  // ---- existing promotions ----

  const presas = ({ itens }: Promocao) => itens.filter(i => i.segura).length;

  const escrever = (p: Promocao) => {
    // The status is worked out from the promotion and today's date on each call. Corrections are
    // stored newest first, so the pending one given below is the newest that is not confirmed.
    const status = situacaoDe(p, hoje());
    return {
      promotionId: p.id,
      code: p.codigo,
      name: p.nome,
      startsOn: p.de,
      endsOn: p.ate,
      where: p.onde,
      scope: 'TODAS',
      rule: p.regra,
      status,
      items: vivos(p).length,
      createdBy: p.criadaPor,
      labelsToSwap: status === 'VENCIDA' ? vivos(p).filter(i => i.jaEtiquetado).length : 0,
      labelsHolding: presas(p),
      cancelledAt: p.canceladaEm,
      archivedAt: p.arquivadaEm,
      stockPhrase: p.fraseDoEstoque,
      mediaPendingCorrectionId: p.correcoes.find(c => !c.mediaConfirmedAt)?.correctionId ?? null,
    };
  };

  const direitos = ({ pessoa }: Chamada) => ({
    fixesActive: pessoa.altera && !pessoa.comAprovacao,
    owner: pessoa.dono === true,
  });

  const achar = (id: string) => {
    const promocao = promocoes.find(p => p.id === id);
    if (!promocao) throw new Recusa(404, 'PROMOTION_NOT_FOUND');
    return promocao;
  };

  const listar = (chamada: Chamada) => {
    const abertas = promocoes.filter(p => !p.arquivadaEm).map(escrever);
    // Sorts by status, then by last day. Comparing as text works because the position is a single
    // digit and days have a fixed width.
    const lugar = (p: ReturnType<typeof escrever>) => `${ORDEM.indexOf(p.status)} ${p.endsOn}`;
    return {
      items: abertas.sort((a, b) => lugar(a).localeCompare(lugar(b))),
      archived: promocoes.length - abertas.length,
      caller: direitos(chamada),
    };
  };

  const detalhar = (chamada: Chamada, id: string) => {
    const p = achar(id);
    return {
      promotion: escrever(p),
      items: vivos(p).map(i => ({
        productId: i.produto.productId,
        sku: i.produto.sku,
        description: i.produto.descricao,
        from: decimal(i.de),
        to: decimal(i.por),
        cost: decimalOuNada(i.produto.custo),
        labelPrintedAt: i.etiquetaEm,
        labelEverPrinted: i.jaEtiquetado,
        lotEndedAt: null,
      })),
      corrections: p.correcoes,
      caller: direitos(chamada),
    };
  };

  // ---- changes; where customers have seen the old offer, they need a reason ----

  /**
   * Checks the reason; call it before anything changes. Returns a function that records the correction, to be called
   * after.
   */
  const exigirMotivo = (chamada: Chamada, action: Correcao['action'], p: Promocao) => {
    const { fixesActive, owner } = direitos(chamada);
    const { kind, note } = objeto(chamada.corpo.reason);
    if (!fixesActive) throw new Recusa(403, 'PROFILE_REQUIRED');
    if (typeof kind !== 'string') throw new Recusa(400, 'REASON_REQUIRED');
    if (kind === 'DECISAO_PROPRIETARIO' && !owner) throw new Recusa(403, 'OWNER_ONLY_REASON');
    if (kind === 'ESTOQUE_ESGOTADO' && !p.fraseDoEstoque) throw new Recusa(409, 'NO_STOCK_PHRASE');
    return (): string => {
      // Counted before the new entry goes in: with two corrections stored, the next one ends in 3.
      const correctionId = `${p.id}-correcao-${p.correcoes.length + 1}`;
      p.correcoes.unshift({
        correctionId,
        action,
        reasonKind: kind,
        note: typeof note === 'string' ? note : null,
        at: em(),
        by: chamada.pessoa.nome,
        mediaConfirmedAt: null,
      });
      return correctionId;
    };
  };
  const segurar = (itens: readonly ItemPromovido[], { labelsRemoved }: Corpo) => {
    // A printed label holds its item until the person states that the labels were removed;
    // anything but true counts as not removed.
    for (const i of itens) if (i.jaEtiquetado && labelsRemoved !== true) i.segura = true;
  };
  // Call it after the change, as it describes the promotion as it now is. A deleted one has
  // nothing left to show.
  const responder = (p: Promocao, outcome: string, correctionId: string | null) => ({
    outcome,
    promotion: outcome === 'APAGADA' ? null : escrever(p),
    correctionId,
    labelsHolding: presas(p),
    media: correctionId ? MEIOS : [],
  });

  /** The new prices of an edit, each checked before any of them changes. */
  const lerPrecos = (chamada: Chamada, itens: readonly ItemPromovido[]) =>
    lista(chamada.corpo.items).flatMap(({ productId, to }) => {
      const i = itens.find(x => x.produto.productId === productId);
      if (!i) throw new Recusa(404, 'PRODUCT_NOT_FOUND');
      // An unreadable price becomes 0 and is refused by the next check.
      const por = centavos(to) ?? 0;
      if (por <= 0 || por >= i.de) throw new Recusa(409, 'PRICE_ZERO');
      // Asks for confirmation only when the price goes further down: with a cost of 1000, going
      // from 900 to 850 needs it and from 900 to 950 does not.
      if (por < i.por && por < (i.produto.custo ?? 0)) exigirCiencia(chamada);
      // Unchanged prices are dropped, so that an edit made only of them ends in NOTHING_TO_CHANGE.
      return por === i.por ? [] : { i, por };
    });

  const editar = (chamada: Chamada, id: string) => {
    const { corpo } = chamada;
    const p = achar(id);
    const situacao = situacaoDe(p, hoje());
    const agendada = situacao === 'AGENDADA';
    if (p.arquivadaEm || (!agendada && situacao !== 'ATIVA')) throw new Recusa(409, 'PROMOTION_ENDED');
    // Fields that were not sent keep their present value.
    const { startsOn: de = p.de, endsOn: ate = p.ate, name = p.nome } = corpo;
    // The first day can move only while the promotion is still scheduled.
    if (!ehDia(de) || !ehDia(ate) || ate < de || (de !== p.de && !agendada)) throw new Recusa(400, 'DATES_INVALID');
    const itens = vivos(p);
    const saem = itens.filter(i => ids(corpo.remove).includes(i.produto.productId));
    const precos = lerPrecos(chamada, itens);
    const entram = lista(corpo.add).map(a => {
      if (!agendada) throw new Recusa(409, 'ADD_ONLY_SCHEDULED');
      const produto = catalogo.doId(a.productId);
      const { por, recusa } = precificar(produto, p.regra);
      if (recusa || por === null) throw new Recusa(409, recusa?.reason ?? 'NO_PRICE');
      if (por < (produto.custo ?? 0)) exigirCiencia(chamada);
      return itemPromovido(produto, por);
    });
    // An edit may not leave the promotion empty; ending it is the work of `excluir`.
    if (saem.length === itens.length && !entram.length) throw new Recusa(409, 'LAST_ITEM');
    const igual = name === p.nome && de === p.de && ate === p.ate;
    if (igual && !saem.length && !precos.length && !entram.length) throw new Recusa(409, 'NOTHING_TO_CHANGE');

    // Whether customers may have seen the offer for this item: the promotion runs, or its label
    // was printed in advance.
    const anunciado = (i: ItemPromovido) => !agendada || i.jaEtiquetado;
    // Ending earlier or starting later takes days away from the offer, which touches all its
    // items.
    const encurta = (ate < p.ate || de > p.de) && itens.some(anunciado);
    const sobem = precos.filter(({ i, por }) => por > i.por).map(({ i }) => i);
    const corrige = encurta || [...sobem, ...saem].some(anunciado);
    // Checks the reason now and records it at the end. No approval is asked for in this case,
    // since `exigirMotivo` refuses people who work under one.
    const registrar = corrige ? exigirMotivo(chamada, 'EDITAR', p) : null;
    if (!registrar) aprovar(chamada);

    Object.assign(p, { nome: String(name).trim(), de, ate });
    // Clearing the print time makes `imprimirEtiquetas` print the label again. `jaEtiquetado`
    // stays, because the label with the old price may still be on the shelf.
    for (const { i, por } of precos) Object.assign(i, { por, etiquetaEm: null });
    // Marked, not removed from the array, so that `presas` still counts a label that is left
    // hanging.
    for (const i of saem) i.saiu = true;
    p.itens.push(...entram);
    if (registrar) segurar([...(encurta ? itens : []), ...sobem, ...saem], corpo);
    // The correction is recorded while the arguments are evaluated, so the promotion in the answer
    // already shows it as pending.
    return responder(p, 'ALTERADA', registrar?.() ?? null);
  };

  // An active promotion is ended and stays in the list. A scheduled one is deleted if no label was
  // ever printed, otherwise ended and archived. The others are just archived.
  const excluir = (chamada: Chamada, id: string) => {
    const p = achar(id);
    if (p.arquivadaEm) throw new Recusa(409, 'ALREADY_ARCHIVED');
    const situacao = situacaoDe(p, hoje());
    const encerrar = () => {
      segurar(vivos(p), chamada.corpo);
      p.canceladaEm = em();
    };
    if (situacao === 'ATIVA') {
      // Must come before `encerrar`: it throws when the reason is missing or not allowed, and
      // nothing may have changed by then.
      const registrar = exigirMotivo(chamada, 'EXCLUIR', p);
      encerrar();
      return responder(p, 'ENCERRADA', registrar());
    }
    if (situacao === 'AGENDADA') {
      aprovar(chamada);
      // Looks at all items, also those taken out earlier, because their labels may have been on
      // the shelf.
      if (!p.itens.some(i => i.jaEtiquetado)) {
        promocoes.splice(promocoes.indexOf(p), 1);
        return responder(p, 'APAGADA', null);
      }
      encerrar();
    }
    p.arquivadaEm = em();
    return responder(p, 'ARQUIVADA', null);
  };

  const conferirAnuncios = (_: Chamada, id: string, correcao: string) => {
    const p = achar(id);
    const achada = p.correcoes.find(c => c.correctionId === correcao);
    if (!achada) throw new Recusa(404, 'CORRECTION_NOT_FOUND');
    // Confirming again just renews the time. The answer then names the next correction that still
    // waits, if there is one.
    achada.mediaConfirmedAt = em();
    return escrever(p);
  };

  const rotas: Rotas = {
    'POST /v1/promotions/products/search': promovendo(procurar),
    'POST /v1/promotions/preview': promovendo(prever),
    'POST /v1/promotions': promovendo(criar),
    'GET /v1/promotions': promovendo(listar),
    'GET /v1/promotions/:id': promovendo(detalhar),
    'POST /v1/promotions/:id/edit': promovendo(editar),
    'POST /v1/promotions/:id/remove': promovendo(excluir),
    'POST /v1/promotions/:id/corrections/:correcao/media': promovendo(conferirAnuncios),
  };

  return {
    rotas,
    /** The back office prints the shelf labels that a promotion still needs. Answers how many. */
    imprimirEtiquetas: (codigo: string) => {
      const p = promocoes.find(x => x.codigo === codigo);
      // An unknown code gives 0. Items whose price was edited since the last printing are included
      // again.
      const faltam = p ? vivos(p).filter(i => !i.etiquetaEm) : [];
      for (const i of faltam) Object.assign(i, { etiquetaEm: em(), jaEtiquetado: true });
      return faltam.length;
    },
  };
};
