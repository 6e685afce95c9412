/**
 * The kinds of alerts that this version of the app knows: their names, explanations and groups. Which alerts there are,
 * and whom they reach, the store decides.
 */
export type AreaDosAlertas = 'CASH' | 'SALES' | 'FISCAL' | 'SYSTEM' | 'FINANCE' | 'STOCK' | 'CUSTOMERS';

/** The limit from which a kind of alert is raised. Its values are decimal texts with a point, as "2.5". */
export interface Limite {
  /**
   * The unit says how the three texts below are to be read: "12" is twelve hours for A05 and "3"
   * is three per cent for A11.
   */
  unit: 'BRL' | 'HOURS' | 'MINUTES' | 'COUNT' | 'PERCENT' | 'DAYS';
  /**
   * The limit as long as nobody has chosen another. In every entry below it lies between min and
   * max, as 20 does between 1 and 100000 for A01.
   */
  default: string;
  /**
   * A number has to be made of it before comparing: as text "5" sorts after "120", so the default
   * of A06 would seem to be over its max. It need not be whole, as the "0.5" of A11 shows.
   */
  min: string;
  max: string;
}

/**
 * Whether people can choose how a kind reaches them. FIXED: nobody can. SOON: announced, but no store raises it yet.
 */
type Disponibilidade =
  | { availability: 'ACTIVE'; fixedLabel: null; soonReason: null }
  | { availability: 'FIXED'; fixedLabel: string; soonReason: null }
  | { availability: 'SOON'; fixedLabel: null; soonReason: string };

/**
 * The part of an entry that is written down kind by kind. The availability and the area are joined
 * on by the types below, because the first ties several fields together and the second follows
 * from the list in which the entry stands.
 */
interface Tipo {
  /**
   * The key by which the store's alerts and settings are matched with an entry. It has to be
   * unique across all areas, since entradaDoAlerta ignores the area and returns the first match.
   * Gaps are allowed: there is no A22, so looking it up gives undefined.
   */
  kind: string;
  title: string;
  /**
   * Plain text, examples included: no figure in it is taken from the other fields. The R$ 20,00 in
   * the help of A01 repeats the default of its threshold, so whoever changes one has to change the
   * other by hand.
   */
  help: string;
  /**
   * The usual priority of this kind. A single alert may come with another one, which then gives its group and colour.
   */
  priority: 'URGENT' | 'ATTENTION' | 'INFO';
  /** How this kind reaches people as long as nobody has changed that. */
  defaultMode: 'PUSH' | 'BELL' | 'OFF';
  /**
   * One value for the whole audience, not a list of roles: OWNER_MANAGER covers both, while
   * MANAGER leaves the owner out, as for A32 and A38.
   */
  audience: 'OWNER' | 'OWNER_MANAGER' | 'MANAGER';
  /** This kind is told in the morning's summary, not by a notice of its own. */
  summary: boolean;
  /**
   * Null means that there is no limit to set, not that the kind has none: A02 has one that is told
   * only in thresholdText. No entry below fills both fields.
   */
  threshold: Limite | null;
  /** The limit in words, for a kind whose limit nobody can change. */
  thresholdText: string | null;
}
/**
 * Joined with a union, the type stays a union of three cases. Once availability is known to be
 * FIXED, fixedLabel is a string, and for SOON the same holds for soonReason, without further null
 * checks.
 */
type SemArea = Tipo & Disponibilidade;
export type EntradaDoAlerta = SemArea & { area: AreaDosAlertas };

/**
 * The three choices that each entry makes, by position. Their sets of values do not overlap, so
 * the compiler rejects an entry that has two of them swapped.
 */
type Como = readonly [Tipo['priority'], Tipo['defaultMode'], Tipo['audience']];
/**
 * Only the fields for which tipo has a default may be given here. An entry that needs none of them
 * leaves the argument out.
 */
type Mais = Partial<Pick<Tipo, 'summary' | 'threshold' | 'thresholdText'>>;

/**
 * Works in two steps, so that the availability is given once and the resulting function serves
 * many entries. The order of the spreads matters: mais comes last and overrides the defaults above
 * it. For A31 it brings a threshold of 7 days and summary true, while thresholdText stays null.
 * With mais placed first, the defaults would wipe out both.
 */
const tipo =
  (disponibilidade: Disponibilidade) =>
  (kind: string, title: string, [priority, defaultMode, audience]: Como, help: string, mais: Mais = {}): SemArea => ({
    ...disponibilidade,
    kind,
    title,
    help,
    priority,
    defaultMode,
    audience,
    summary: false,
    threshold: null,
    thresholdText: null,
    ...mais,
  });
const ativo = tipo({ availability: 'ACTIVE', fixedLabel: null, soonReason: null });
/**
 * The label differs from kind to kind, hence the two pairs of parentheses in the calls. Fixed does
 * not mean pushed: A38 is fixed too, with the label "pelo Entregador" and the mode OFF.
 */
const fixo = (fixedLabel: string) => tipo({ availability: 'FIXED', fixedLabel, soonReason: null });
/**
 * Such an entry is otherwise complete: A06 has the mode PUSH and a limit of 5 minutes. Those
 * fields alone do not tell that the kind is not raised yet, so availability has to be looked at
 * first.
 */
const emBreve = (soonReason: string) => tipo({ availability: 'SOON', fixedLabel: null, soonReason });

/**
 * The order is default, min, max. All three are texts, so the compiler does not notice a swap:
 * limite('PERCENT', '3', '0.5', '50') starts at 3 and allows 0.5 to 50. The result is a Mais, and
 * can be spread together with another one.
 */
const limite = (unit: Limite['unit'], padrao: string, min: string, max: string): Mais => ({
  threshold: { unit, default: padrao, min, max },
});
/**
 * Sets nothing but summary, so it can be combined with a limit, as in A31. The kinds that use it
 * all have BELL as their default mode.
 */
const resumido: Mais = { summary: true };

/**
 * The key gives the area of its entries, which therefore do not name it themselves. The Record
 * type demands a list for every area, so a new area does not compile until it has one here. Within
 * a list the order is kept in the catalogue; the order of the keys has no effect, because
 * APP_ALERT_AREAS decides which area comes first.
 */
const POR_AREA: Readonly<Record<AreaDosAlertas, readonly SemArea[]>> = {
  CASH: [
    ativo(
      'A01',
      'Diferença no fechamento',
      ['ATTENTION', 'PUSH', 'OWNER_MANAGER'],
      'Caixa fechou com diferença acima do limite. Ex.: faltaram R$ 32,40 com limite de R$ 20,00 → push. Abaixo do limite fica só no sino; acima de 5× o limite é Urgente.',
      limite('BRL', '20', '1', '100000'),
    ),
    ativo(
      'A02',
      'Sangria acima do limite',
      ['ATTENTION', 'PUSH', 'OWNER_MANAGER'],
      'O dinheiro no caixa passou do limite de sangria daquele caixa. Ex.: R$ 4.120,75 com limite de R$ 4.000,00. Repete só depois de uma sangria.',
      { thresholdText: 'o limite de cada caixa' },
    ),
    fixo('sempre push')(
      'A03',
      'Aprovação esperando você',
      ['URGENT', 'PUSH', 'OWNER_MANAGER'],
      'Um caixa pediu aprovação (desconto, cancelamento, sangria…). Ex.: Desconto 12% · Caixa 002.',
    ),
    fixo('sempre push')(
      'A04',
      'Pedido de ajuda do caixa',
      ['URGENT', 'PUSH', 'OWNER_MANAGER'],
      'O operador tocou em Solicitar ajuda no PDV (Alt+H). Ex.: SOS · Caixa 003 · Davi. Fica nos Novos até alguém tocar em Atender.',
    ),
    ativo(
      'A05',
      'Caixa aberto há muito tempo',
      ['ATTENTION', 'PUSH', 'OWNER_MANAGER'],
      'Caixa aberto há mais horas que o limite. Ex.: aberto ontem às 06:02, com limite de 12 h → alerta às 18:02.',
      limite('HOURS', '12', '1', '72'),
    ),
    emBreve('o servidor ainda não recebe o sinal de vida de cada caixa')(
      'A06',
      'Caixa sem conexão',
      ['URGENT', 'PUSH', 'OWNER_MANAGER'],
      'O caixa não fala com o servidor há mais de 5 min. Ex.: Caixa 003 sem conexão há 12 min.',
      limite('MINUTES', '5', '1', '120'),
    ),
    ativo(
      'A07',
      'Suprimento e sangria do dia',
      ['INFO', 'BELL', 'OWNER'],
      'Cada sangria ou suprimento lançado no caixa. Ex.: Sangria R$ 1.000,00 · Caixa 001.',
    ),
  ],
  SALES: [
    ativo(
      'A08',
      'Venda cancelada acima de X',
      ['ATTENTION', 'PUSH', 'OWNER_MANAGER'],
      'Cupom cancelado com total acima do limite. Ex.: R$ 186,40 com limite de R$ 100,00.',
      limite('BRL', '100', '1', '100000'),
    ),
    ativo(
      'A09',
      'Item cancelado ou estorno',
      ['ATTENTION', 'PUSH', 'OWNER_MANAGER'],
      'Item excluído da venda ou devolução acima do limite. Ex.: item de R$ 79,90 com limite de R$ 50,00.',
      limite('BRL', '50', '1', '100000'),
    ),
    emBreve('conta nova sobre a auditoria')(
      'A10',
      'Muitos cancelamentos no dia',
      ['ATTENTION', 'PUSH', 'OWNER'],
      'O operador chegou a N cancelamentos no dia. Ex.: Bruna fez o 3º cancelamento hoje.',
      limite('COUNT', '3', '1', '50'),
    ),
    emBreve('soma nova dos descontos do dia')(
      'A11',
      'Desconto do dia',
      ['INFO', 'BELL', 'OWNER'],
      'Descontos manuais do dia acima de X% das vendas (a promoção não conta). Ex.: 3,4% com limite de 3%.',
      limite('PERCENT', '3', '0.5', '50'),
    ),
    ativo(
      'A12',
      'Item vendido abaixo do custo',
      ['ATTENTION', 'BELL', 'OWNER'],
      'Venda concluída com item abaixo do custo de hoje. Ex.: SAL 1 KG por R$ 1,79 com custo R$ 1,90.',
    ),
    emBreve('a meta do dia ainda não existe (aguarda decisão)')(
      'A13',
      'Meta do dia batida',
      ['INFO', 'BELL', 'OWNER'],
      'Vendas do dia chegaram à meta. Ex.: R$ 12.480,30 de R$ 12.000,00.',
    ),
  ],
  FISCAL: [
    ativo(
      'A14',
      'Nota rejeitada',
      ['URGENT', 'PUSH', 'OWNER_MANAGER'],
      'NF-e ou NFC-e rejeitada pela SEFAZ. Ex.: cupom 1.693 · IE suspensa (301).',
    ),
    emBreve('o prazo legal aguarda o parecer')(
      'A15',
      'Contingência perto do prazo',
      ['URGENT', 'PUSH', 'OWNER_MANAGER'],
      'Nota em contingência ainda não transmitida perto do prazo. Ex.: faltando 4 h.',
      { thresholdText: 'faltando 4 h' },
    ),
    ativo(
      'A16',
      'Certificado A1 ou do PIX vencendo',
      ['ATTENTION', 'PUSH', 'OWNER'],
      'Faltam 30, 15, 7 ou 1 dia para vencer. Vencido é Urgente. Ex.: Certificado A1 vence em 12 dias.',
      { thresholdText: '30, 15, 7 e 1 dia' },
    ),
    ativo(
      'A17',
      'Notas pendentes',
      ['ATTENTION', 'BELL', 'OWNER_MANAGER'],
      'Notas esperando transmissão há mais de 15 min. Ex.: 3 notas pendentes desde 19:05.',
      { thresholdText: 'há mais de 15 min' },
    ),
  ],
  SYSTEM: [
    emBreve('quem avisa é a nuvem')(
      'A18',
      'Servidor da loja fora do ar',
      ['URGENT', 'PUSH', 'OWNER_MANAGER'],
      'A nuvem não ouve o servidor da loja há mais de 5 min. Ex.: Loja sem conexão desde 19:20.',
      { thresholdText: 'mais de 5 min' },
    ),
    emBreve('medida nova do tempo de resposta')(
      'A19',
      'Servidor lento',
      ['ATTENTION', 'BELL', 'OWNER'],
      'Respostas acima de 3 s por 5 min. Ex.: a lentidão de 31/10 no Mercado Bom Preço.',
      { thresholdText: 'resposta acima de 3 s' },
    ),
    ativo(
      'A20',
      'Backup não rodou',
      ['ATTENTION', 'PUSH', 'OWNER'],
      'A rodada das 12h ou 18h falhou, ou não há backup bom há mais de 26 h. Ex.: último ok hoje 12:00.',
    ),
    emBreve('medida nova do disco')(
      'A21',
      'Disco do servidor quase cheio',
      ['ATTENTION', 'BELL', 'OWNER'],
      'Disco acima de 90%. Ex.: 93% usado.',
      { thresholdText: 'acima de 90%' },
    ),
    ativo(
      'A23',
      'Relógio do servidor atrasado',
      ['ATTENTION', 'BELL', 'OWNER'],
      'A data e a hora do servidor voltaram para trás. Ex.: já marcou 01/11 19:30 e agora diz 18:00.',
    ),
    ativo(
      'A24',
      'Novo celular ou computador pareado',
      ['ATTENTION', 'PUSH', 'OWNER'],
      'Um celular ou computador novo entrou na loja. Ex.: celular de Caio pareado às 10:12.',
    ),
    emBreve('o servidor ainda não guarda a versão de cada caixa')(
      'A25',
      'Caixa em versão diferente',
      ['INFO', 'BELL', 'OWNER'],
      'PDV com versão diferente do servidor. Ex.: Caixa 002 na versão anterior.',
    ),
  ],
  FINANCE: [
    ativo(
      'A26',
      'Contas a pagar vencidas',
      ['ATTENTION', 'BELL', 'OWNER'],
      'Contas a pagar em aberto com vencimento antes de hoje. Ex.: 2 contas vencidas · R$ 3.120,00.',
      resumido,
    ),
    ativo(
      'A27',
      'Contas que vencem hoje ou amanhã',
      ['ATTENTION', 'BELL', 'OWNER'],
      'Contas a pagar que vencem hoje (Atenção) ou amanhã (Informativo). Ex.: 2 contas vencem amanhã · R$ 1.840,00.',
      resumido,
    ),
    ativo(
      'A28',
      'Crediário: parcelas vencidas',
      ['INFO', 'BELL', 'OWNER'],
      'Parcelas dos clientes que venceram ontem (o total). Ex.: 7 parcelas · R$ 980,00.',
      resumido,
    ),
    ativo(
      'A29',
      'Comissão a pagar',
      ['INFO', 'BELL', 'OWNER'],
      'Comissões do mês fechado ainda em aberto. Ex.: 3 comissões de outubro · R$ 1.250,00.',
    ),
  ],
  STOCK: [
    emBreve('a conta dos negativos percorre o estoque inteiro: precisa da foto diária fora do horário')(
      'A30',
      'Saldo negativo crescendo',
      ['INFO', 'BELL', 'OWNER_MANAGER'],
      'Mais produtos negativos do que ontem. Ex.: 12 hoje, 9 ontem.',
    ),
    ativo(
      'A31',
      'Produto vencendo',
      ['INFO', 'BELL', 'OWNER_MANAGER'],
      'Lote com validade em até N dias e com saldo. Ex.: 3 produtos vencem em 5 dias.',
      { ...limite('DAYS', '7', '1', '60'), ...resumido },
    ),
    ativo(
      'A32',
      'Preços aguardando etiqueta',
      ['ATTENTION', 'PUSH', 'MANAGER'],
      'Preço novo esperando a etiqueta na gôndola. Ex.: 2 preços aguardando a etiqueta.',
    ),
    ativo(
      'A33',
      'Promoção terminando amanhã',
      ['INFO', 'BELL', 'OWNER_MANAGER'],
      'Promoção com validade até amanhã. Ex.: P-0007 termina amanhã.',
      resumido,
    ),
    emBreve('a contagem relê as notas: precisa de uma marca nova na entrada')(
      'A34',
      'Custos a conferir',
      ['INFO', 'BELL', 'OWNER'],
      'Custos novos vindos da nota esperando conferência. Ex.: 4 custos a conferir.',
    ),
    ativo(
      'A35',
      'Pedidos de compra do caixa',
      ['INFO', 'BELL', 'OWNER_MANAGER'],
      'Itens que os clientes pediram ontem no caixa. Ex.: 4 pedidos de compra.',
      resumido,
    ),
  ],
  CUSTOMERS: [
    emBreve('aguarda decisão do proprietário')(
      'A36',
      'Aniversário de cliente do crediário',
      ['INFO', 'BELL', 'OWNER'],
      'Data de nascimento hoje (só clientes do crediário, ativos).',
      resumido,
    ),
    ativo(
      'A37',
      'Cliente perto do limite',
      ['INFO', 'BELL', 'OWNER'],
      'Compra no crediário deixou o cliente com 90% ou mais do limite usado. Ex.: Rosana · 94% do limite.',
      { thresholdText: '90% do limite' },
    ),
    fixo('pelo Entregador')(
      'A38',
      'Entregas',
      ['INFO', 'OFF', 'MANAGER'],
      'Rota saiu, foi entregue ou voltou. Ex.: rota 12 entregue.',
    ),
  ],
};

/** The areas, in the order in which the settings show them. */
export const APP_ALERT_AREAS: readonly { area: AreaDosAlertas; title: string }[] = [
  { area: 'CASH', title: 'Caixa e dinheiro' },
  { area: 'SALES', title: 'Vendas e perdas' },
  { area: 'FISCAL', title: 'Fiscal' },
  { area: 'SYSTEM', title: 'Loja e sistema' },
  { area: 'FINANCE', title: 'Financeiro' },
  { area: 'STOCK', title: 'Estoque e preços' },
  { area: 'CUSTOMERS', title: 'Clientes' },
];

/**
 * Built once, when the module loads: the lists of all areas in one, in the order of
 * APP_ALERT_AREAS, so A01 to A07 come first and the kinds of CUSTOMERS last. Each entry is copied
 * with its area added. An area has to stand in APP_ALERT_AREAS as well as in POR_AREA: the
 * compiler does not ask for the former, and without it the kinds of that area would be absent here
 * and unknown to entradaDoAlerta.
 */
export const APP_ALERT_CATALOG: readonly EntradaDoAlerta[] = APP_ALERT_AREAS.flatMap(({ area }) =>
  POR_AREA[area].map(entrada => ({ ...entrada, area })),
);

/** What the app knows of a kind of alert. Undefined for one that this version does not know yet. */
export const entradaDoAlerta = (kind: string): EntradaDoAlerta | undefined =>
  APP_ALERT_CATALOG.find(e => e.kind === kind);
