import './cobranca.css';
import { urlRotaCasa } from '../../aparelho/localizacao';
import type { Campo, ContextoDoControle, Controle } from '../../casca/contrato';
import { porNome } from '../../kit/acoes';
import { type Aviso, deuCerto, naoDeu, recado } from '../../kit/aviso';
import { diaLocal } from '../../kit/dia';
import { digitado } from '../../kit/digitado';
import { criarEmDia } from '../../kit/em-dia';
import { espera } from '../../kit/espera';
import { criarSoAUltima } from '../../kit/so-a-ultima';
import { criarVez } from '../../kit/vez';
import { SILENCIO_MS } from '../../porta/prazo';
import { fraseDaFalha, type ResultadoDaPorta } from '../../porta/resultado';
import { visaoCobranca } from './cobranca-visoes';
import type { CarteiraDeCobranca, DiaDeCobranca, FichaDeCobranca, PortaDaCobranca } from './contrato';
import type { EstadoDaCobranca, FichaAberta, FolhaDaCobranca, MesAberto, Recebido } from './estado';
import { escolhidas } from './ficha-visoes';
import { type Comum, contasPrestadas, criarFolhas, lerPosicao } from './folhas';
import { fraseForaDoHorario, horarioDeCobranca } from './horario';
import { criarNovidades } from './novidades';
import { bloqueioDoRecibo, compartilharRecibo, reciboAtual } from './recebido';
import { comDiaAnterior, parcelasDaFicha } from './somas';

export type ContextoDaCobranca = Pick<ContextoDoControle, 'casca' | 'agora' | 'desenhar' | 'opcoes' | 'raiz'> & {
  porta: PortaDaCobranca;
};

/**
 * While receipts wait, the store is tried again after this time. The phone does not tell when the network is back: it
 * often claims to be online without a signal.
 */
const ENTRE_TENTATIVAS_MS = 30_000;

/** So many cards are drawn at first: hundreds at once would block a slow phone. */
const CARTOES = 15;

const inicial = (): EstadoDaCobranca => ({
  tela: { t: 'carteira' },
  carteira: null,
  erroDaCarteira: null,
  dia: null,
  erroDoDia: null,
  filtro: 'A_VISITAR',
  ordem: 'ATRASO',
  busca: '',
  cartoes: CARTOES,
  aqui: null,
  mes: '',
  abrindo: null,
});

/** Shows what the phone remembers until the store answers. */
const comMemoria = async <T>(daLoja: Promise<T>, daqui: Promise<T | null> | undefined, mostrar: (daqui: T) => void) => {
  let respondeu = false;
  daqui?.then(
    lembrado => lembrado && !respondeu && mostrar(lembrado),
    () => {},
  );
  try {
    return await daLoja;
  } finally {
    respondeu = true;
  }
};

/** The collector's round from door to door. */
export const criarControleCobranca = (contexto: ContextoDaCobranca) => {
  const { casca, porta, agora, desenhar, opcoes } = contexto;
  const e = inicial();
  const novaCarteira = criarSoAUltima();
  const vezDoDia = criarVez();
  const vezDaFicha = criarVez();
  const vezDoMes = criarVez();
  let outraTentativa: ReturnType<typeof setTimeout> | undefined;

  const hoje = () => diaLocal(agora());
  const dia = () => e.dia && comDiaAnterior(e.dia, hoje());
  const fora = () => fraseForaDoHorario(horarioDeCobranca(agora().getTime())) || null;

  const avisar = (aviso: Aviso, ms?: number) => {
    casca.aviso = aviso;
    desenhar();
    if (!ms) return;
    setTimeout(() => {
      if (casca.aviso !== aviso) return;
      casca.aviso = null;
      desenhar();
    }, ms);
  };

  const porContar: Aviso[] = [];
  /**
   * Tells all that waited for a sheet to close in one notice, together with an error that stands there already: each is
   * told only once, so none may take the place of another.
   */
  const contarTudo = () => {
    if (casca.folha || !porContar.length) return;
    const antes = casca.aviso?.tipo === 'erro' ? [casca.aviso] : [];
    const todos = [...antes, ...porContar.splice(0)];
    const texto = todos.map(a => a.texto).join(' ');
    avisar(todos.some(a => a.tipo === 'erro') ? naoDeu(texto) : deuCerto(texto));
  };

  // ---- reading: portfolio and day each for itself ----

  /** A reading failed. The earlier data stay, and the status line says so only if no other notice stands there. */
  const naoLeu = (motivo: string) => {
    if (casca.sub?.t === 'cobranca' && !casca.aviso) avisar(naoDeu(motivo));
  };

  const emDia = criarEmDia(
    () => (casca.sub?.t === 'cobranca' ? e.tela : null),
    () => ['carteira'],
    tela => {
      if (tela.t === 'carteira') void lerCarteira();
      if (tela.t === 'ficha') void lerFicha(tela);
      if (tela.t === 'mes') void lerMes(tela);
    },
  );

  const lerCarteira = async () => {
    const sinal = novaCarteira();
    if (e.tela.t === 'carteira') emDia.lendo(e.tela);
    const mostrar = (carteira: CarteiraDeCobranca) => {
      if (sinal.aborted) return;
      Object.assign(e, { carteira, erroDaCarteira: null });
      desenhar();
    };
    try {
      return mostrar(await comMemoria(porta.carteira(sinal), porta.daqui?.carteira(), mostrar));
    } catch (falha) {
      if (sinal.aborted) return;
      e.erroDaCarteira = fraseDaFalha(falha);
      if (e.carteira) naoLeu(e.erroDaCarteira);
    }
    desenhar();
  };

  const lerDia = async () => {
    const vale = vezDoDia();
    const antes = e.dia;
    clearTimeout(outraTentativa);
    const mostrar = (dia: DiaDeCobranca) => {
      if (!vale()) return;
      Object.assign(e, { dia, erroDoDia: null });
      desenhar();
    };
    try {
      mostrar(await comMemoria(porta.dia(), porta.daqui?.dia(), mostrar));
    } catch (falha) {
      if (vale()) e.erroDoDia = fraseDaFalha(falha);
    }
    if (!vale()) return;
    if (e.dia?.pendingSync) outraTentativa = setTimeout(lerDia, ENTRE_TENTATIVAS_MS);
    // The store has refused a receipt. Its instalments are owed again, or were paid elsewhere: read them again.
    if (antes && e.dia && e.dia.refused > antes.refused) {
      void lerCarteira();
      comum.relerFicha();
    }
    if (e.dia?.refused) void novidades.contarRecusas();
    desenhar();
  };

  const recarregar = () => Promise.all([lerCarteira(), lerDia()]);

  addEventListener('online', () => void lerDia());
  document.addEventListener('visibilitychange', () => {
    if (e.dia?.refused) void novidades.contarRecusas();
  });

  // ---- the screens ----

  /** Goes to another screen. Sheet and notice of the one before go away. */
  const irPara = (tela: EstadoDaCobranca['tela'], aviso: Aviso | null = null) => {
    e.tela = tela;
    Object.assign(casca, { folha: null, aviso });
    desenhar();
  };

  const chegar = async () => {
    void novidades.mostrarRecibo();
    await recarregar();
    // The store may have confirmed a payment only during these readings.
    await novidades.mostrarRecibo();
  };

  const aCarteira = (aviso?: Aviso) => {
    irPara({ t: 'carteira' }, aviso);
    void chegar();
  };

  const lerFicha = async (aberta: FichaAberta) => {
    const { customerId } = aberta.item;
    const vale = vezDaFicha();
    emDia.lendo(aberta);
    const mostrar = (r: ResultadoDaPorta<FichaDeCobranca>) => {
      if (!vale() || e.tela !== aberta) return;
      // A refused reading, as after too many requests, takes nothing off the screen.
      if (!r.ok && aberta.ficha) return naoLeu(r.motivo);
      // The late instalments are chosen at first. After that the collector's own choice stays.
      if (r.ok && !aberta.ficha)
        aberta.sel = new Set(parcelasDaFicha(r.data).flatMap(p => (p.daysLate > 0 ? p.titleId : [])));
      Object.assign(aberta, r.ok ? { ficha: r.data } : { erro: r.motivo });
      desenhar();
    };
    const lembrar = async () => {
      await espera(SILENCIO_MS);
      const data = await porta.daqui?.ficha(customerId);
      return data ? { ok: true as const, data } : null;
    };
    aberta.erro = null;
    desenhar();
    mostrar(await comMemoria(porta.ficha(customerId), lembrar(), mostrar));
  };

  const abrirFicha = (customerId: string, cnpj?: string) => {
    const item = e.carteira?.items.find(
      i => i.customerId === customerId && (cnpj === undefined || i.fiscalEstablishmentId === cnpj),
    );
    if (!item) return false;
    const aberta: FichaAberta = { t: 'ficha', item, ficha: null, erro: null, sel: new Set() };
    irPara(aberta);
    void lerFicha(aberta);
    return true;
  };

  const lerMes = async (aberto: MesAberto) => {
    const vale = vezDoMes();
    emDia.lendo(aberto);
    if (!porta.mes) aberto.erro = 'O relatório mensal precisa da atualização do servidor da loja.';
    else
      try {
        const lido = await porta.mes(aberto.mes);
        if (vale()) Object.assign(aberto, { lido, erro: null });
      } catch (falha) {
        // A report that is on the screen stays.
        if (vale() && !aberto.lido) aberto.erro = fraseDaFalha(falha);
      }
    if (e.tela === aberto) desenhar();
  };

  const carregarMes = (mes: string) => {
    const aberto: MesAberto = { t: 'mes', mes, lido: null, erro: null };
    e.mes = mes;
    irPara(aberto);
    void lerMes(aberto);
  };

  const comum: Comum = {
    ...contexto,
    e,
    dia,
    fora,
    avisar,
    lerDia,
    relerFicha() {
      if (e.tela.t === 'ficha') void lerFicha(e.tela);
    },
    aCarteira,
    mostrarRecibo: () => novidades.mostrarRecibo(),
    mostrado: recibo => novidades.ciente(recibo),
    contar(aviso) {
      porContar.push(aviso);
      contarTudo();
    },
  };
  const folhas = criarFolhas(comum);
  const novidades = criarNovidades({ ...comum, irPara, enviando: folhas.enviando });

  // ---- what the buttons do ----

  /** Shows the portfolio in another way. What stands in the search field counts, sent or not. */
  const escolher = (escolha: Partial<Pick<EstadoDaCobranca, 'filtro' | 'ordem' | 'busca'>>) =>
    Object.assign(e, { busca: digitado(contexto.raiz, 'cb-busca', 'q') ?? e.busca, cartoes: CARTOES, ...escolha });

  const ordenar = async (ordem: EstadoDaCobranca['ordem']) => {
    escolher({ ordem });
    if (ordem !== 'PERTO' || e.aqui) return desenhar();
    const lendo = recado('Lendo a sua posição para ordenar pelos mais perto…');
    avisar(lendo);
    const aqui = await lerPosicao(contexto);
    e.aqui = aqui;
    if (casca.aviso === lendo)
      casca.aviso = aqui ? null : naoDeu('Sem a sua posição: a carteira fica pelos mais atrasados.');
    desenhar();
  };

  const abrirDia = async () => {
    if (e.abrindo) return;
    e.abrindo = 'dia';
    desenhar();
    const r = await porta.abrirDia([...new Set(e.carteira?.items.map(i => i.fiscalEstablishmentId))]);
    e.abrindo = null;
    if (r.ok) e.dia = r.data;
    avisar(r.ok ? deuCerto('Dia de cobrança aberto. Bom trabalho!') : naoDeu(r.motivo));
    // With several legal entities, the day of one may have been opened before another one was refused.
    if (!r.ok) void lerDia();
  };

  /** Before the sheet opens, the store gets the waiting receipts and says what it has: that is to be handed in. */
  const prestar = async (dayId: string) => {
    if (e.abrindo) return;
    e.abrindo = `contas:${dayId}`;
    desenhar();
    const r = await porta.contas(dayId);
    // If the store has refused receipts just now, the sheet does not open: the collector talks to the manager first.
    const haRecusas = r.ok && (await novidades.contarRecusas());
    e.abrindo = null;
    if (r.ok) e.dia = r.data.dia;
    const lido = dia();
    const contas = [...(lido?.open ?? []), lido?.pendingClose].find(d => d?.dayId === dayId);
    if (e.tela.t !== 'dia' || casca.sub?.t !== 'cobranca' || casca.folha) return desenhar();
    if (!r.ok) return avisar(naoDeu(r.motivo));
    if (contas && !haRecusas) return folhas.abrirPrestar(contas);
    if (r.data.declarado !== null && !haRecusas) return avisar(contasPrestadas(r.data.declarado));
    desenhar();
  };

  const irACasa = () => {
    const { tela } = e;
    if (tela.t !== 'ficha') return;
    const geo = (tela.ficha ?? tela.item).address.geo;
    if (!geo) return avisar(naoDeu('Marque a casa antes de iniciar a rota.'));
    if (opcoes.demonstracao)
      return avisar(
        recado(
          'Demonstração: destino fictício. No celular, a rota abre no Google Maps. Ao chegar, volte ao ARUVÉ: Remarcar a casa continua nesta ficha.',
        ),
      );
    const url = urlRotaCasa(geo.latitude, geo.longitude);
    if (!url) return avisar(naoDeu('A localização da casa precisa ser corrigida antes de iniciar a rota.'));
    avisar(recado('Ao chegar, volte ao ARUVÉ. Nesta ficha você pode registrar a visita ou remarcar a casa.'));
    open(url, '_blank', 'noopener');
  };

  const compartilhar = (tela: Recebido) => {
    const recibo = reciboAtual(tela, e.dia);
    const bloqueio = bloqueioDoRecibo(tela, recibo, fora());
    if (bloqueio) return avisar(naoDeu(bloqueio));
    return compartilharRecibo(recibo, avisar);
  };

  const buscar = (busca: string) => {
    escolher({ busca });
    desenhar();
  };

  const mostrarMais = () => {
    e.cartoes += 2 * CARTOES;
    desenhar();
  };
  let olheiro: IntersectionObserver | undefined;
  const vigiarFimDaLista = () => {
    olheiro?.disconnect();
    const fim = contexto.raiz.querySelector('[data-acao="cb-mais"]');
    if (!fim) return;
    olheiro ??= new IntersectionObserver(vistos => vistos.some(v => v.isIntersecting) && mostrarMais(), {
      rootMargin: '500px',
    });
    olheiro.observe(fim);
  };

  const naFicha = (faz: (aberta: FichaAberta) => unknown) => () => void (e.tela.t === 'ficha' && faz(e.tela));
  const noRecibo = (faz: (recebido: Recebido) => unknown) => () => void (e.tela.t === 'recebido' && faz(e.tela));

  const acoes = porNome<[arg: string]>({
    'cb-carteira': () => aCarteira(),
    'cb-voltar': () => aCarteira(),
    'cb-proximo': () => aCarteira(),
    'cb-filtro': arg => {
      escolher({ filtro: arg === 'VOLTAR' || arg === 'RECEBIDO' || arg === 'TODOS' ? arg : 'A_VISITAR' });
      desenhar();
    },
    'cb-ordem': arg => void ordenar(arg === 'PERTO' || arg === 'BAIRRO' ? arg : 'ATRASO'),
    'cb-mais': mostrarMais,
    'cb-cliente': arg => {
      const [customerId, cnpj] = arg.split('|');
      if (customerId && cnpj) abrirFicha(customerId, cnpj);
    },
    'cb-ficha': naFicha(lerFicha),
    'cb-sel': titleId => {
      if (e.tela.t !== 'ficha' || !e.tela.ficha || !titleId) return;
      const { sel } = e.tela;
      if (!sel.delete(titleId)) sel.add(titleId);
      desenhar();
    },
    'cb-receber': naFicha(aberta => escolhidas(aberta).length > 0 && folhas.abrirReceber(aberta)),
    'cb-visita': naFicha(({ item }) => folhas.abrirVisita(item)),
    'cb-marcar': naFicha(aberta => porta.marcarCasa && folhas.abrirMarcar(aberta)),
    'cb-rota': irACasa,
    'cb-dia': () => {
      irPara({ t: 'dia' });
      void lerDia();
    },
    'cb-mes': () => carregarMes(e.mes || hoje().slice(0, 7)),
    'cb-abrir': () => void abrirDia(),
    'cb-prestar': dayId => dayId && void prestar(dayId),
    'cb-recibo': noRecibo(compartilhar),
  });

  const pedirMes = (mes: string) => {
    if (/^(?!0000)\d{4}-(0[1-9]|1[0-2])$/.test(mes)) return carregarMes(mes);
    irPara({ t: 'mes', mes: e.mes, lido: null, erro: 'Escolha um mês válido.' });
  };

  // ---- what the shell asks ----

  /** The tab bar of people who only collect or deliver leads here from every screen. */
  const porNaTela = () => {
    if (casca.sub?.t !== 'cobranca') casca.sub = { t: 'cobranca' };
  };

  const entrar = () => {
    porNaTela();
    e.busca = '';
    irPara({ t: 'carteira' });
  };

  return {
    /** The portfolio, as at the beginning of a round. */
    abrir() {
      entrar();
      void chegar();
    },

    /** Opened from a stop of a delivery route: shows what this customer owes. */
    async abrirCliente(customerId: string) {
      e.carteira = null;
      entrar();
      const { tela } = e;
      // A person who has gone to another screen meanwhile stays there.
      const aindaEspera = () => e.tela === tela && casca.sub?.t === 'cobranca';
      const lendo = recarregar();
      const lembrada = await porta.daqui?.carteira().catch(() => null);
      if (!aindaEspera()) return;
      e.carteira ??= lembrada ?? null;
      if (abrirFicha(customerId)) return;
      await lendo;
      if (aindaEspera() && !abrirFicha(customerId) && e.carteira)
        avisar(naoDeu('Este cliente não está na sua carteira de cobrança.'));
    },

    enviarGuardados() {
      if (porta.guardaRecebimentos?.()) void lerDia();
    },

    secao: () => (e.tela.t === 'mes' || e.tela.t === 'dia' ? e.tela.t : 'carteira'),
    tela: () =>
      visaoCobranca(
        { ...e, dia: dia() },
        { pessoa: casca.pessoa, agora: agora(), fora: fora(), podeMarcar: porta.marcarCasa !== undefined },
      ),
    folha: (f: FolhaDaCobranca) => folhas.desenhar(f),

    clique(acao: string, arg = '') {
      if (!acao.startsWith('cb-')) return false;
      porNaTela();
      return folhas.clique(acao, arg) || acoes(acao, arg);
    },

    enviar(form: string, valor: (nome: string) => string) {
      if (form === 'cb-busca') {
        buscar(valor('q'));
        return true;
      }
      if (form === 'cb-mes') {
        pedirMes(valor('mes'));
        return true;
      }
      return folhas.enviar(form, valor);
    },

    digitar(campo: Pick<Campo, 'name' | 'value'>, form: string) {
      // An emptied search shows all customers again, without a tap on the search button.
      if (form === 'cb-busca' && !campo.value && e.busca) buscar('');
      if (form !== 'cb-receber' && form !== 'cb-prestar') return false;
      folhas.digitar(campo.name, campo.value);
      return true;
    },

    podeFecharFolha: folhas.podeFechar,
    terminar: () => porta.terminar?.(),

    montar() {
      emDia.conferir();
      contarTudo();
      vigiarFimDaLista();
      // The person has left the feature: forget the name that they searched for.
      if (casca.sub?.t !== 'cobranca') e.busca = '';
    },
  } satisfies Controle & Record<string, unknown>;
};
