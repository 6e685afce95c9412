/*
 * Plays the store for the demonstration: it searches a catalogue and creates, lists, reads and
 * cancels quotes, all in memory. Quotes live in one Map; the sample ones and those saved by the
 * person go through the same `criar`, which prices the lines and fixes the deadlines. The state is
 * worked out from the clock at each reading, and what goes out is a copy. Sample quotes are made
 * while the port is being built, so the catalogue, the Map and the seller must be set up before
 * them.
 */
import { BARRAS_ORCAMENTO_DEMO, QR_ORCAMENTO_DEMO } from 'virtual:desenhos-da-demonstracao';
import type { DadosDaDemo } from '../../demonstracao/dados';
import { type Dia, diaLocal, somarDias } from '../../kit/dia';
import { centavos } from '../../kit/dinheiro';
import { espera } from '../../kit/espera';
import { paraBusca } from '../../kit/para-busca';
import { milesimos } from '../../kit/quantidade';
import type { Orcamento } from '../../porta/orcamento';
import type { Recusa } from '../../porta/resultado';
import { totalDaLinha } from './carrinho';
import type { ItemParaVender, NovoOrcamento, PortaDoVender } from './contrato';
import { CATALOGO_VENDER_DEMO } from './demonstracao-catalogo';

/**
 * Days counted from the day of the quote: 3 for its prices, 10 for the quote itself.
 */
const VALIDADE = { precoDias: 3, guardarDias: 10 };

const LOJA = {
  fiscalEstablishmentId: 'demo-cnpj',
  cnpj: '98765432000198',
  displayName: 'Mercado Bom Preço Comércio de Alimentos Ltda.',
};

interface Linha {
  productId: string;
  presentationId?: string;
  quantidade: string;
  /** The price on the day of the quote. Without it the line has today's price. */
  preco?: string;
}

/** A quote as a store keeps it, with more than the app reads. Its state is not kept: it follows from the clock. */
interface Guardado extends Omit<Orcamento, 'state' | 'qrSvg' | 'barcodeSvg'> {
  source: 'APP';
  priceExpiresAt: string;
  validityDays: number;
  expiresAt: string;
  createdBy: Vendedor;
  seller: Vendedor;
  customer: { customerId: null; name: string; phone: string | null } | null;
  sale: { saleId: string; station: string } | null;
  cancellation: { by: Vendedor; at: string; reason: string } | null;
}
interface Vendedor {
  id: string;
  displayName: string;
}

/** Until when a quote holds: the last day that counts, and the local midnight that ends it. */
const prazo = (de: Date, dias: number): { ate: Dia; fim: string } => {
  const ate = somarDias(diaLocal(de), dias);
  // A date and time without a zone is read as local time, so this is midnight here, then written
  // in UTC. From 16 October, 3 days give `ate` 2026-10-19 and the midnight that begins the 20th.
  return { ate, fim: new Date(`${somarDias(ate, 1)}T00:00`).toISOString() };
};

/**
 * Cents to decimal text without padding zeros: 872 becomes '8.72' and 7160 becomes '71.6'.
 */
const decimal = (centavos: number) => String(centavos / 100);
const recusar = (motivo: string): Recusa => ({ ok: false, motivo });

/** Quotes by the store's own rules, for as long as the page lives. */
export const criarVenderDemonstracao = (
  { agora, estoque }: DadosDaDemo,
  { id, nome }: { id: string; nome: string },
): PortaDoVender => {
  // Built anew at each call, so that products registered in the demonstration meanwhile, and their
  // current stock, are included. A product without a price cannot be quoted and is left out.
  const catalogo = (): ItemParaVender[] => [
    ...CATALOGO_VENDER_DEMO,
    ...estoque.cadastrados.flatMap(({ productId, sku, codigo, descricao, unidade, preco, fracionado }) =>
      preco === null
        ? []
        : {
            productId,
            presentationId: `${productId}-base`,
            code: sku,
            ean: codigo,
            description: descricao,
            unit: unidade,
            price: preco,
            fractional: fracionado === true,
            onHand: estoque.saldos.get(productId) ?? '0',
          },
    ),
  ];
  const doCatalogo = ({ productId, presentationId = `${productId}-base` }: Linha) =>
    catalogo().find(i => i.productId === productId && i.presentationId === presentationId);
  const procurar = (texto: string): ItemParaVender[] => {
    const itens = catalogo();
    const termo = texto.trim();
    // One to five digits are taken as a code typed without its leading zeros: '147' becomes
    // '000147'.
    const codigo = /^\d{1,5}$/.test(termo) ? termo.padStart(6, '0') : termo;
    const exato = itens.find(i => i.ean === termo || i.code === codigo);
    // An exact code or EAN brings all presentations of its product, even when the EAN was that of
    // one package.
    if (exato) return itens.filter(i => i.productId === exato.productId);
    const nome = paraBusca(termo);
    // Fewer than two characters would match far too much and find nothing instead; a name search
    // stops at 30 rows.
    return nome.length < 2 ? [] : itens.filter(i => paraBusca(i.description).includes(nome)).slice(0, 30);
  };

  const guardados = new Map<string, Guardado>();
  let proximo = 319;
  const seller = { id, displayName: nome };

  // The order decides: a cancelled or sold quote keeps that state after its dates have passed. ISO
  // instants in UTC sort as text in the order of time, and the closing midnight itself already
  // counts as expired.
  const estadoDe = ({ cancellation, sale, expiresAt, priceExpiresAt }: Guardado): Orcamento['state'] => {
    const instante = agora().toISOString();
    if (cancellation) return 'CANCELLED';
    if (sale) return 'CONVERTED';
    if (instante >= expiresAt) return 'EXPIRED';
    return instante >= priceExpiresAt ? 'PRICE_EXPIRED' : 'VALID';
  };
  // The clone keeps a screen's changes out of the stored quote.
  const naLista = (g: Guardado): Orcamento => ({ ...structuredClone(g), state: estadoDe(g) });
  const comDesenhos = (g: Guardado): { ok: true; data: Orcamento } => {
    const qrSvg = QR_ORCAMENTO_DEMO[g.number];
    const barcodeSvg = BARRAS_ORCAMENTO_DEMO[g.number];
    // A number that has no drawing goes out without the field, rather than with an undefined one.
    return { ok: true, data: { ...naLista(g), ...(qrSvg && { qrSvg }), ...(barcodeSvg && { barcodeSvg }) } };
  };

  // Stores the new quote and returns the stored object itself, not a copy. The sample quotes below
  // rely on that to set their sale or cancellation afterwards.
  const criar = (
    sequencia: number,
    criadoEm: Date,
    linhas: readonly Linha[],
    cliente: { nome: string; telefone: string | null } | null,
    observation: string | null,
  ): Guardado => {
    const preco = prazo(criadoEm, VALIDADE.precoDias);
    const guarda = prazo(criadoEm, VALIDADE.guardarDias);
    // A line whose product is not in the catalogue drops out here; for a quote being saved,
    // `recusaDe` has refused such lines before.
    const items = linhas.flatMap((linha, i) => {
      const item = doCatalogo(linha);
      if (!item) return [];
      // The line's own price wins over today's: sample quote 296 has coffee at 17.9 while the
      // catalogue says 16.9.
      const { quantidade, preco: unitPrice = item.price } = linha;
      const { productId, presentationId, code, ean, description, unit } = item;
      const lineTotal = decimal(totalDaLinha({ item: { ...item, price: unitPrice }, quantidade }));
      const produto = { productId, presentationId, code, ean, description, unit };
      return [{ line: i + 1, ...produto, quantity: quantidade, unitPrice, lineTotal }];
    });
    // The total adds the lines' cents after each was cut, so it agrees with the lines as printed.
    // Adding first and cutting once could give a cent more.
    const g: Guardado = {
      quoteId: `orc-app-${sequencia}`,
      number: `OR-2026-${String(sequencia).padStart(6, '0')}`,
      source: 'APP',
      fiscalEstablishment: LOJA,
      createdAt: criadoEm.toISOString(),
      priceValidUntil: preco.ate,
      priceExpiresAt: preco.fim,
      priceValidityDays: VALIDADE.precoDias,
      validUntil: guarda.ate,
      expiresAt: guarda.fim,
      validityDays: VALIDADE.guardarDias,
      createdBy: seller,
      seller,
      customer: cliente && { customerId: null, name: cliente.nome, phone: cliente.telefone },
      observation,
      items,
      totals: {
        itemCount: items.length,
        quantityTotal: String(milesimos(items.reduce((soma, i) => soma + Number(i.quantity), 0))),
        total: decimal(items.reduce((soma, i) => soma + centavos(i.lineTotal), 0)),
      },
      sale: null,
      cancellation: null,
    };
    guardados.set(g.quoteId, g);
    return g;
  };

  // Gives the first reason to refuse, or null when the quote may be saved. Nothing is stored or
  // numbered here.
  const recusaDe = ({ itens, cliente }: NovoOrcamento): string | null => {
    if (!itens.length) return 'O orçamento precisa de pelo menos um item.';
    for (const linha of itens) {
      const item = doCatalogo(linha);
      if (!item) return 'Um dos produtos não está mais à venda.';
      const n = Number(linha.quantidade);
      // Written as `!(n > 0)` so that text which is no number, and so gives NaN, is refused along
      // with zero and negatives.
      if (!(n > 0) || !(item.fractional || Number.isInteger(n)))
        return `${item.description}: só vende em unidades inteiras.`;
    }
    const telefone = cliente?.telefone;
    // A missing or empty phone passes. The length counts spaces and signs too, not just digits.
    return telefone && !/^[\d ()+-]{8,20}$/.test(telefone) ? 'Confira o telefone do cliente.' : null;
  };

  /** An instant so many calendar days ago, at this time of day. */
  const ha = (dias: number, hora: string) => new Date(`${somarDias(diaLocal(agora()), -dias)}T${hora}`);
  // Reads the short notation of the samples: 'cafe 4 17.9' is product p-cafe, quantity 4, at 17.9.
  // The price may be left out.
  const linhas = (texto: string): Linha[] =>
    texto.split('; ').map(l => {
      const [produto = '', quantidade = '', preco] = l.split(' ');
      return { productId: `p-${produto}`, quantidade, ...(preco && { preco }) };
    });
  // Dates are relative to the clock, so this one, a day old, starts out valid. Coffee appears
  // twice on purpose of the data: equal products stay separate lines, 12 in all.
  criar(
    296,
    ha(1, '09:59'),
    linhas(
      'cafe 4 17.9; arroz 2 26.9; feijao 6; oleo 3; acucar 5; leite 12; massa 4; papel 2; deterg 6; sabonete 8; banana 1.25; cafe 2 17.9',
    ),
    { nome: 'Ana Beatriz Siqueira', telefone: '(92) 99123-4567' },
    'Retira no sábado de manhã.',
  );
  // Five days old: past the 3 days of its prices, within the 10 of the quote, hence PRICE_EXPIRED.
  criar(287, ha(5, '16:20'), linhas('papel 3; deterg 10; sabonete 12'), { nome: 'Seu Raimundo', telefone: null }, null);
  criar(
    251,
    ha(2, '11:05'),
    linhas('sabao 2; amaciante 2; deterg 6'),
    { nome: 'Padaria Pão da Manhã', telefone: '(92) 3633-4410' },
    null,
  ).sale = { saleId: 'demo-venda-251', station: 'Caixa 005' };
  criar(
    233,
    ha(3, '15:40'),
    linhas('frango 2.5; tomate 1.2'),
    { nome: 'Dona Lúcia', telefone: null },
    null,
  ).cancellation = { by: seller, at: ha(2, '09:00').toISOString(), reason: 'Cliente desistiu da compra.' };
  // Fourteen days is beyond both deadlines, so this one is EXPIRED.
  criar(
    188,
    ha(14, '10:30'),
    linhas('arroz 10; feijao 10; oleo 6'),
    { nome: 'Mercearia São Jorge', telefone: null },
    null,
  );

  return {
    buscarParaVender: async termo => {
      await espera(120);
      const hoje = agora();
      // The rows are cloned because the catalogue's own objects are shared between searches.
      return {
        itens: structuredClone(procurar(termo)),
        validade: {
          priceValidityDays: VALIDADE.precoDias,
          priceValidUntil: prazo(hoje, VALIDADE.precoDias).ate,
          validUntil: prazo(hoje, VALIDADE.guardarDias).ate,
        },
      };
    },
    salvarOrcamento: async novo => {
      await espera(500);
      const motivo = recusaDe(novo);
      // `proximo++` is reached only when there is no refusal, so a refused quote leaves no gap in
      // the numbers.
      return motivo
        ? recusar(motivo)
        : comDesenhos(criar(proximo++, agora(), novo.itens, novo.cliente, novo.observacao));
    },
    meusOrcamentos: async () => {
      await espera(150);
      // Newest first, by comparing ISO text. The list goes out without QR and bars; reading a
      // single quote adds them.
      return [...guardados.values()].sort((a, b) => b.createdAt.localeCompare(a.createdAt)).map(naLista);
    },
    orcamento: async quoteId => {
      const g = guardados.get(quoteId);
      return g ? comDesenhos(g) : recusar('Orçamento não encontrado.');
    },
    cancelarOrcamento: async (quoteId, texto) => {
      await espera(300);
      const g = guardados.get(quoteId);
      if (!g) return recusar('Orçamento não encontrado.');
      // A sale rules out cancelling, whatever the reason given.
      if (g.sale) return recusar('Este orçamento já virou venda.');
      const reason = texto.trim();
      if (!g.cancellation && reason.length < 3) return recusar('Diga o motivo do cancelamento.');
      // Cancelling again succeeds but keeps the first person, time and reason, which is why the
      // length of the reason is checked only for a quote not yet cancelled.
      g.cancellation ??= { by: seller, at: agora().toISOString(), reason };
      return comDesenhos(g);
    },
  };
};
