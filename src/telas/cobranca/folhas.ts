import { localizacaoDoAparelho, type PosicaoDoAparelho } from '../../aparelho/localizacao';
import type { ContextoDoControle, Valor } from '../../casca/contrato';
import { porNome } from '../../kit/acoes';
import { type Aviso, deuCerto, naoDeu, recado } from '../../kit/aviso';
import { dataValida, diaLocal, somarDias } from '../../kit/dia';
import { centavos, deCentavos, reaisNum } from '../../kit/dinheiro';
import { ateOFim, seNaoVir } from '../../kit/em-curso';
import { mudando } from '../../kit/em-dia';
import type { Marcacao } from '../../kit/marcacao';
import { ddmmDoDia, reais } from '../../kit/visoes';
import { SILENCIO_MS } from '../../porta/prazo';
import type { ResultadoDaPorta } from '../../porta/resultado';
import type {
  DiaAberto,
  DiaDeCobranca,
  EntradaDoRecebimento,
  ItemDaCarteira,
  PortaDaCobranca,
  ReciboDeCobranca,
} from './contrato';
import { folhaPrestar } from './dia-visoes';
import type { EstadoDaCobranca, FichaAberta, FolhaDaCobranca, FolhaMarcar, FolhaPrestar, FolhaReceber } from './estado';
import { escolhidas, FORMA, folhaReceber, linhaDoTroco, totalSelecionado } from './ficha-visoes';
import type { ParcelaDaFicha } from './somas';
import { ehResultado, folhaMarcar, folhaVisita } from './visita-visoes';

/** What the feature's controllers share. */
export interface Comum extends Pick<ContextoDoControle, 'casca' | 'agora' | 'desenhar' | 'opcoes' | 'raiz'> {
  porta: PortaDaCobranca;
  readonly e: EstadoDaCobranca;
  /** The day as it stands today, also in an app that was left open overnight. */
  dia(): DiaDeCobranca | null;
  /** Why no customer may be visited now. */
  fora(): string | null;
  avisar(aviso: Aviso, ms?: number): void;
  lerDia(): Promise<void>;
  /** Reads the open customer again. */
  relerFicha(): void;
  /** Shows a receipt that the customer has not got yet, if there is one. */
  mostrarRecibo(): Promise<void>;
  /** This receipt is on the screen now: it need not be shown again. */
  mostrado(recibo: ReciboDeCobranca): void;
  /** Tells the result of something that the person did not wait for, once no sheet covers the status line. */
  contar(aviso: Aviso): void;
  /** Goes to the portfolio, reads it again and shows the notice. */
  aCarteira(aviso?: Aviso): void;
}

const POSICAO_DA_DEMO: PosicaoDoAparelho = { latitude: -3.1019, longitude: -60.025, accuracyMeters: 8 };
const SEM_GPS = 'O GPS não respondeu. Ligue a localização do celular e tente de novo, de preferência ao ar livre.';
const MAXIMO_DA_NOTA = 300;

export const lerPosicao = async ({ opcoes }: Pick<Comum, 'opcoes'>) =>
  opcoes.demonstracao ? POSICAO_DA_DEMO : localizacaoDoAparelho();

const linhaDaEntrada = (p: ParcelaDaFicha): EntradaDoRecebimento['lines'][number] => ({
  titleId: p.titleId,
  amount: p.atualizado,
  reference: p.reference,
  number: p.number,
  count: p.count,
  dueDate: p.dueDate,
  fees: deCentavos(centavos(p.fine) + centavos(p.interest)),
  fine: p.fine,
  interest: p.interest,
  open: p.open,
});

/**
 * Says that the accounts are rendered, with the amount that the store has (`naLoja`). An earlier try may have brought
 * it another one than `agora`.
 */
export const contasPrestadas = (naLoja: string | null, agora = ''): Aviso =>
  naLoja === null || centavos(naLoja) === centavos(agora)
    ? deuCerto('Contas prestadas. A loja confere o dinheiro na Dervona.')
    : recado(
        `Contas prestadas com ${reais(naLoja)}, o valor que a loja já tinha. Se você está entregando outro valor, avise o gerente.`,
      );

/** The sheets of the round. Each belongs to the customer or the day for which it was opened. */
export const criarFolhas = (c: Comum) => {
  const { casca, porta, desenhar } = c;

  const hoje = () => diaLocal(c.agora());
  const abrir = (folha: FolhaDaCobranca) => {
    casca.folha = folha;
    desenhar();
  };
  const recusar = (folha: FolhaDaCobranca, motivo: string) => {
    folha.erro = motivo;
    desenhar();
    // With the phone's keyboard open only a strip of the sheet is seen: scroll the message into it.
    c.raiz.querySelector('.folha .erro')?.scrollIntoView({ block: 'center' });
  };

  /**
   * Sends what a sheet is about, and tells the result wherever the person is by then. `oque` says what it was about,
   * for a person who has left the sheet.
   */
  const enviar = async <T>(folha: FolhaDaCobranca, oque: string, pedir: () => Promise<ResultadoDaPorta<T>>) => {
    Object.assign(folha, { enviando: 'agora', erro: null });
    desenhar();
    const demora = setTimeout(() => {
      if (folha.t !== 'cb-receber' && folha.t !== 'cb-visita') return;
      folha.enviando = 'demora';
      desenhar();
    }, SILENCIO_MS);
    const r = await mudando('carteira', ateOFim(pedir()));
    clearTimeout(demora);
    folha.enviando = false;
    const naTela = casca.folha === folha && casca.fase === 'app';
    if (r.ok && naTela) casca.folha = null;
    if (!r.ok && naTela) recusar(folha, r.motivo);
    if (!r.ok && !naTela) c.contar(naoDeu(`${oque}: ${r.motivo}`));
    return { ...r, naTela };
  };

  const enviando = () => {
    const { folha } = casca;
    return folha?.t.startsWith('cb-') && 'enviando' in folha && folha.enviando;
  };

  // ---- receiving ----

  const diaDe = ({ fiscalEstablishmentId }: ItemDaCarteira): DiaAberto | null =>
    c.dia()?.open.find(d => d.fiscalEstablishmentId === fiscalEstablishmentId) ?? null;

  const abrirReceber = (de: FichaAberta) => {
    const dia = c.dia();
    const fora = c.fora();
    if (fora) return c.avisar(naoDeu(fora));
    if (dia?.pendingClose) return c.avisar(naoDeu('Preste contas do dia anterior antes de receber (Meu dia).'));
    if (!diaDe(de.item)) return c.avisar(naoDeu('Abra o dia de cobrança antes de receber (Meu dia).'));
    const semDinheiro = dia?.cashAllowed === false;
    const forma = semDinheiro ? 'PIX' : 'CASH';
    abrir({
      t: 'cb-receber',
      de: { ...de },
      forma,
      semDinheiro,
      entregue: '',
      referencia: '',
      erro: null,
      enviando: false,
    });
  };

  const receber = async (folha: FolhaReceber) => {
    const { de, forma } = folha;
    const dia = diaDe(de.item);
    if (!de.ficha) return;
    if (!dia) return recusar(folha, 'Abra o dia de cobrança antes de receber.');
    const parcelas = escolhidas(de);
    const total = totalSelecionado(parcelas);
    const digitado = forma === 'CASH' && folha.entregue.trim() !== '';
    const tendered = digitado ? reaisNum(folha.entregue) : null;
    if (digitado && tendered === null) return recusar(folha, 'Confira o valor entregue (ex.: 100,00).');
    if (tendered !== null && centavos(tendered) < centavos(total))
      return recusar(folha, 'O valor entregue é menor que o total.');
    if (forma === 'PIX' && !navigator.onLine) return recusar(folha, 'Sem internet o Pix não é confirmado.');
    const fora = c.fora();
    if (fora) return recusar(folha, fora);

    const entrada: EntradaDoRecebimento = {
      dayId: dia.dayId,
      customerId: de.item.customerId,
      customerName: de.item.name,
      fiscalEstablishmentId: de.item.fiscalEstablishmentId,
      today: hoje(),
      lines: parcelas.map(linhaDaEntrada),
      method: forma,
      amount: total,
      tendered,
      reference: forma === 'PIX' ? folha.referencia.trim().slice(0, 120) || null : null,
      openBefore: de.ficha.receivables.open,
      geo: c.e.aqui,
    };
    const r = await enviar(folha, `${FORMA[forma]} de ${de.item.name} não confirmado`, async () => {
      const feito = await porta.receber(entrada);
      if (!feito.ok && feito.codigo === 'CASH_LIMIT_REACHED') Object.assign(folha, { forma: 'PIX', semDinheiro: true });
      return feito;
    });
    const feito = deuCerto(`Recebido de ${de.item.name}: ${reais(total)}.`);
    if (r.ok && r.naTela) {
      const consentimento = de.ficha.noticeConsent ?? de.item.noticeConsent ?? null;
      c.e.tela = { t: 'recebido', recibo: r.data, consentimento };
      casca.aviso = null;
      c.mostrado(r.data);
      seNaoVir(feito);
    } else if (r.ok) {
      c.contar(feito);
      void c.mostrarRecibo();
    }
    // An instalment was paid elsewhere: read the customer again, so that the screen behind shows what is still owed.
    else if (r.codigo === 'TITLE_NOT_OPEN') c.relerFicha();
    desenhar();
    await c.lerDia();
    // While the day was read, the store may have said that it has the payment after all: show its receipt.
    if (!r.ok) await c.mostrarRecibo();
  };

  // ---- a visit without payment ----

  const abrirVisita = (item: ItemDaCarteira) => {
    const fora = c.fora();
    if (fora) return c.avisar(naoDeu(fora));
    const datas = [1, 2, 3].map(n => somarDias(hoje(), n));
    const returnOn = datas[0] ?? null;
    abrir({ t: 'cb-visita', item, outcome: 'NAO_ESTAVA', returnOn, datas, erro: null, enviando: false });
  };

  const visitar = async (folha: Extract<FolhaDaCobranca, { t: 'cb-visita' }>, obs: string) => {
    const { item, outcome, returnOn } = folha;
    const fora = c.fora();
    if (fora) return recusar(folha, fora);
    const { customerId, fiscalEstablishmentId } = item;
    const note = obs.trim().slice(0, MAXIMO_DA_NOTA) || null;
    const visita = { customerId, fiscalEstablishmentId, outcome, returnOn, note, geo: c.e.aqui };
    const r = await enviar(folha, `Visita a ${item.name} não confirmada`, () => porta.visita(visita));
    if (!r.ok) return;
    const feita = `${r.naTela ? 'Visita' : `Visita a ${item.name}`} registrada`;
    const aviso = deuCerto(returnOn ? `${feita}: voltar em ${ddmmDoDia(returnOn)}.` : `${feita}.`);
    if (r.naTela) c.aCarteira(aviso);
    else c.contar(aviso);
  };

  // ---- the house on the map ----

  const lerGps = async (folha: FolhaMarcar) => {
    Object.assign(folha, { lendo: true, erro: null, posicao: null });
    desenhar();
    const posicao = await lerPosicao(c);
    if (casca.folha !== folha) return;
    Object.assign(folha, { lendo: false, posicao, erro: posicao ? null : SEM_GPS });
    if (posicao) c.e.aqui = posicao;
    desenhar();
  };

  const marcar = async (folha: FolhaMarcar) => {
    const { de, posicao } = folha;
    const { marcarCasa } = porta;
    if (!posicao || !marcarCasa) return;
    const consentRecorded = porta.consentimento ? folha.consentimento : null;
    const marca = { customerId: de.item.customerId, posicao, consentRecorded };
    const r = await enviar(folha, `Casa de ${de.item.name} não confirmada`, () => marcarCasa(marca));
    if (!r.ok) return;
    de.item = { ...de.item, address: { ...de.item.address, geo: posicao } };
    if (de.ficha) de.ficha = { ...de.ficha, address: { ...de.ficha.address, geo: posicao } };
    c.avisar(deuCerto('Casa marcada com sucesso.'), 3000);
  };

  // ---- accounts ----

  const prestar = async (folha: FolhaPrestar, declarado: string, obs: string) => {
    const valor = reaisNum(declarado);
    if (valor === null) return recusar(folha, 'Diga quanto dinheiro está entregando (ex.: 1.320,00).');
    const nota = obs.trim().slice(0, MAXIMO_DA_NOTA) || null;
    const r = await enviar(folha, `Contas de ${ddmmDoDia(folha.dia.date)} não confirmadas`, () =>
      porta.prestarContas(folha.dia.dayId, valor, nota),
    );
    if (!r.ok) return;
    c.e.dia = r.data.dia;
    c.avisar(contasPrestadas(r.data.declarado, valor));
  };

  // ---- what the shell asks ----

  const clique = porNome<[arg: string]>({
    'cb-forma': arg => {
      const { folha } = casca;
      if (folha?.t !== 'cb-receber' || (arg !== 'CASH' && arg !== 'PIX')) return;
      Object.assign(folha, { forma: arg, erro: null });
      desenhar();
    },
    'cb-res': arg => {
      const { folha } = casca;
      if (folha?.t !== 'cb-visita' || !ehResultado(arg)) return;
      folha.outcome = arg;
      desenhar();
    },
    'cb-volta': arg => {
      const { folha } = casca;
      if (folha?.t !== 'cb-visita') return;
      folha.returnOn = dataValida(arg) ? arg : null;
      desenhar();
    },
    'cb-gps': () => {
      const { folha } = casca;
      if (folha?.t === 'cb-marcar') void lerGps(folha);
    },
    'cb-consent': () => {
      const { folha } = casca;
      if (folha?.t !== 'cb-marcar') return;
      folha.consentimento = !folha.consentimento;
      desenhar();
    },
  });

  const formularios = porNome<[valor: Valor]>({
    'cb-receber': () => {
      const { folha } = casca;
      if (folha?.t === 'cb-receber' && !folha.enviando) void receber(folha);
    },
    'cb-visita': valor => {
      const { folha } = casca;
      if (folha?.t === 'cb-visita' && !folha.enviando) void visitar(folha, valor('obs'));
    },
    'cb-marcar': () => {
      const { folha } = casca;
      if (folha?.t === 'cb-marcar' && !folha.enviando) void marcar(folha);
    },
    'cb-prestar': valor => {
      const { folha } = casca;
      if (folha?.t === 'cb-prestar' && !folha.enviando) void prestar(folha, valor('declarado'), valor('obs'));
    },
  });

  return {
    abrirReceber,
    abrirVisita,
    abrirMarcar: (de: FichaAberta) => {
      const folha: FolhaMarcar = {
        t: 'cb-marcar',
        de,
        lendo: false,
        posicao: null,
        consentimento: false,
        erro: null,
        enviando: false,
      };
      casca.folha = folha;
      void lerGps(folha);
    },
    abrirPrestar: (dia: DiaAberto) => abrir({ t: 'cb-prestar', dia, erro: null, enviando: false }),
    clique,
    enviar: formularios,
    /** A sheet that is sending stays for the answer, but not for one that takes long. */
    podeFechar: () => enviando() !== 'agora',
    enviando,

    digitar(nome: string, valor: string) {
      const { folha } = casca;
      if (folha?.t !== 'cb-receber' && folha?.t !== 'cb-prestar') return;
      if (folha.t === 'cb-receber' && (nome === 'entregue' || nome === 'referencia')) folha[nome] = valor;
      // The person is correcting the field: the error goes away.
      if (folha.erro) {
        folha.erro = null;
        desenhar();
      }
      // The money to give back follows the typed amount, without a redraw.
      const troco = folha.t === 'cb-receber' && c.raiz.querySelector('#cb-troco');
      if (troco) troco.textContent = linhaDoTroco(totalSelecionado(escolhidas(folha.de)), folha);
    },

    desenhar(f: FolhaDaCobranca): Marcacao {
      const { opcoes } = c;
      switch (f.t) {
        case 'cb-receber':
          return folhaReceber(f, c.dia(), navigator.onLine);
        case 'cb-visita':
          return folhaVisita(f);
        case 'cb-marcar':
          return folhaMarcar(f, {
            consentimento: porta.consentimento,
            cobrador: casca.pessoa?.nome ?? '',
            agora: c.agora(),
            demonstracao: opcoes.demonstracao === true,
          });
        case 'cb-prestar':
          return folhaPrestar(f, c.dia()?.semResposta ?? []);
      }
    },
  };
};
