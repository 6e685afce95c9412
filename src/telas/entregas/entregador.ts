/*
 * Runs a courier's day against the store and the queue on the phone. rota() projects the store's
 * route at each call and lays over it what the phone knows, such as waiting proofs, arrivals under
 * way and notices sent. Taps go through agir, which clears the notice, acts and redraws, while a
 * round that renews itself reads the route and redraws only on a difference. The parts share the
 * mutable object e and call one another through callbacks, some of which use constants declared
 * later, so these must not run before all parts exist.
 */
import './entregas.css';
import { urlRotaCasa } from '../../aparelho/localizacao';
import type { ContextoDoControle, PartesDaTela, Valor } from '../../casca/contrato';
import { porNome } from '../../kit/acoes';
import { type Aviso, deuCerto, naoDeu, recado } from '../../kit/aviso';
import { diaLocal } from '../../kit/dia';
import { criarEmCurso } from '../../kit/em-curso';
import { soDigitos } from '../../kit/so-digitos';
import { criarVez } from '../../kit/vez';
import { ddmmDoDia } from '../../kit/visoes';
import { fraseDaFalha } from '../../porta/resultado';
import { criarArrastar } from './arrastar';
import { criarArredores, type Entregador } from './arredores';
import { criarAssinatura } from './assinatura';
import { criarAvisosAosClientes } from './avisos-aos-clientes';
import { criarCarga } from './carga';
import { lerDesfecho } from './comprovante-visoes';
import { criarConfirmacoes } from './confirmacoes';
import { urlDaConversa } from './contato';
import type { Envio, Fim, PortaDasEntregas, RotaDoContrato } from './contrato';
import { type ComCarteira, criarDevedores } from './devedores';
import { secaoDa, semRota, visaoEntregador } from './entregador-visoes';
import { aindaVai, comprovanteQueEspera } from './espera';
import { andamentoInicial, type TelaDoEntregador } from './estado';
import { FORA_DE_HORA, noLugarDe, projetarRota, type RotaProjetada, umaAcima } from './modelo';
import { criarNovidades } from './novidades';
import { antesDeSair, avisosDoAparelho, ESPERE_AQUI, porQueRecusou, SEM_ESPACO } from './palavras';
import { criarPedidos } from './pedidos';
import { criarPosicaoNaPorta, criarPosicoesDaRota } from './posicoes';
import { criarProva } from './prova';
import { criarRotaDoDia, type RotaLida } from './rota';

export type ContextoDoEntregador = Pick<ContextoDoControle, 'casca' | 'agora' | 'desenhar' | 'opcoes' | 'raiz'> & {
  porta: PortaDasEntregas;
  abrirCobranca(customerId: string): void;
} & ComCarteira;

/**
 * A pause between rounds, not a fixed beat: it starts when a round ends. A round of 2 seconds
 * therefore puts 5 seconds between two starts, and a slow store does not make the rounds of one
 * chain overlap.
 */
const RONDA_MS = 3000;
/** A route may come home after midnight. From this hour on, one that is still out was forgotten. */
const VIRADA_MS = 4 * 3_600_000;
/**
 * Stands in for a queue entry while a proof is still being stored. With recusa null, the list
 * shows the stop as waiting and not as refused.
 */
const GUARDANDO = { operationId: '', recusa: null };
/**
 * One shared object, because ronda recognises this notice by identity. Building it anew at each
 * use would break the comparison there.
 */
const REORDENADA = deuCerto('Ordem atualizada. A loja recebe os avisos que precisam ser renovados.');

/** A courier's day with their store. What can wait goes through the queue, and shows at once. */
export const criarEntregadorReal = (ctx: ContextoDoEntregador): Entregador => {
  const { casca, porta, agora, raiz, desenhar } = ctx;
  const { fila } = porta;
  const arredores = criarArredores(ctx);
  // The parts made below keep a reference to this very object. Change its fields, but do not
  // replace it: they would go on working with the old one.
  const e = andamentoInicial();
  /** The route whose load was opened on this phone. */
  let aberta: string | null = null;
  /** What the last reading of the route told; null until the store was asked. */
  let rotaLida: RotaLida | null = null;
  /** Whether sends were still waiting after the last round. */
  let parados = false;
  /** Arrivals for which the phone is still finding out where it is. */
  const chegando = new Map<string, string>();
  const naPorta = criarPosicaoNaPorta();
  const devedores = criarDevedores(ctx);

  const avisar = (aviso: Aviso) => {
    casca.aviso = aviso;
  };
  /** Whether the app is on the screen, with a courier logged in. */
  const visivel = () => casca.fase === 'app' && !document.hidden && casca.pessoa?.modulos.includes('ENTREGAS') === true;

  /** The delivery screen as last drawn. News that come without a tap redraw it only if it would look different. */
  let naTela: PartesDaTela | null = null;
  const atualizar = () => {
    if (!arredores.naTela()) return;
    // The warning about missing space has served its purpose once the queue is no longer held in
    // memory alone.
    const jaCoube = casca.aviso?.texto === SEM_ESPACO && !fila.soNaMemoria();
    // These notices have been overtaken by events. They need a redraw of their own, as the
    // comparison below does not look at casca.aviso.
    if (jaCoube || confirmacoes.jaEnviou(casca.aviso) || carga.jaPodeContar(casca.aviso)) {
      casca.aviso = null;
      return desenhar();
    }
    // tela() overwrites naTela, so the old screen has to be taken first. Otherwise the new one
    // would be compared with itself and no news would be drawn.
    const antes = naTela;
    const nova = tela();
    // With no earlier screen antes?.corpo is undefined, igual is false and the redraw follows. In
    // the next line antes can therefore no longer be null where its notice is read.
    const igual = antes?.corpo === nova.corpo && antes.subtitulo === nova.subtitulo && antes.titulo === nova.titulo;
    if (!igual || antes.aviso?.texto !== nova.aviso?.texto) desenhar();
  };

  // ---- the route ----

  const rotaDoDia = criarRotaDoDia({ porta, agora, desenhar: atualizar, mudou: antes => mudou(antes) });

  const rota = (): RotaProjetada | null => {
    const atual = rotaDoDia.atual();
    if (!atual) return null;
    // The queue is read once, so all stops are judged by the same state of it.
    const esperam = fila.esperam();
    const r = projetarRota(atual, devedores.deve);
    // Opening the day is known to this phone alone, in aberta. The store still says LIBERADA, so
    // the projection is raised to ABERTA, and only for the route that was opened here.
    if (r.estado === 'LIBERADA' && aberta === r.id) r.estado = 'ABERTA';
    // Only notices with the status ENVIADO count; a notice in any other state leaves the stop
    // unmarked.
    const enviados = avisos.todos().filter(a => a.status === 'ENVIADO');
    const avisado = (id: string, kind: string) => enviados.some(a => a.deliveryId === id && a.kind === kind);
    for (const p of r.paradas) {
      // A time from the projected route wins. The one in chegando fills the gap while the phone is
      // looking for its position.
      p.chegada ??= chegando.get(p.id) ?? null;
      p.aviso = avisado(p.id, 'SAIU_PARA_ENTREGA');
      p.avisoEntregue = avisado(p.id, 'ENTREGUE');
      const espera = comprovanteQueEspera(esperam, p.id);
      // The reason is worked out against the route as the store last gave it, not against the
      // projection that is being changed here.
      if (espera) p.envioPendente = { ...espera, recusa: porQueRecusou(espera, atual) };
      // Comes last so that a proof being stored right now hides an older entry, perhaps a refused
      // one, for the same stop.
      if (prova.guarda(p.id)) p.envioPendente = GUARDANDO;
    }
    return r;
  };
  const routeId = () => rotaDoDia.registro()?.routeId;
  const parada = () => rota()?.paradas.find(p => p.id === e.paradaId);

  // Runs with the previous record after the new one is in place. A first reading has no previous
  // record, so it resets nothing; a route that vanished or was swapped resets the progress; the
  // same route is compared for news.
  const mudou = (antes: RotaDoContrato | null) => {
    const nova = rotaDoDia.registro();
    posicoes.acertar(nova, casca.pessoa?.nome ?? '');
    if (antes && nova?.routeId !== antes.routeId) {
      // Perhaps the store only turns the courier away for now, and the route comes back: what was signed stays here.
      if (nova) prova.fechar();
      else prova.esquecer();
      // Copies the initial values into the shared object instead of replacing it, which the other
      // parts would not notice. It also takes the courier off any screen of the old route.
      Object.assign(e, andamentoInicial());
    } else if (nova && antes) {
      novidades.comparar(antes, nova);
    }
    // If the customer chosen in the load is no longer on the route, the first stop takes over, or
    // null when there are no stops.
    if (!nova?.stops.some(p => p.deliveryId === e.clienteCarga)) e.clienteCarga = nova?.stops[0]?.deliveryId ?? null;
    // When the app is opened in the middle of a day, the start screen has nothing left to offer: a
    // CONFERIDA route goes straight to the day.
    if (e.tela === 'inicio' && nova && !['MONTANDO', 'LIBERADA'].includes(nova.status)) e.tela = 'dia';
    // On a first reading the old version is undefined, so the notices are fetched then as well,
    // and later only when the version moves.
    if (nova && nova.version !== antes?.version) void avisos.ler();
    // A proof is resumed only when a route appears where there was none, not at each reading,
    // which could disturb the one being filled in.
    if (nova && !antes) void retomarProva();
  };

  const retomarProva = async () => {
    await prova.retomar();
    // Resuming may have put a proof back on the screen without a tap on the stop, which is where
    // the position is otherwise prepared.
    if (prova.aberta()) naPorta.preparar();
    atualizar();
  };

  // ---- what goes through the queue ----

  /**
   * Begins a round soon after a refusal, one for all sends that were refused together. The round tells the courier, for
   * the route that it reads shows the reason.
   */
  const seRecusar = async (fim: Promise<Fim<Envio['tipo']>>) => {
    // Other endings need no extra round: the usual one will pick them up.
    if ((await fim).como !== 'recusado') return;
    await fila.sincronizar().catch(() => {});
    // Each refusal cancels the timer set by the one before. Three sends refused together set it up
    // to three times, yet usually a single round starts.
    clearTimeout(relogio);
    relogio = setTimeout(seguir);
  };
  const seFalhar = (falha: unknown) => {
    avisar(naoDeu(fraseDaFalha(falha, 'Não foi possível confirmar com a loja.')));
    desenhar();
  };
  /** Taps whose sends may not be in the queue yet: they wait for a position, or for codes that were read before. */
  const comecados = criarEmCurso();
  // The failure is turned into a notice before the act is tracked, so waiting for acts under way
  // does not fail because of it.
  const comecar = (ato: Promise<unknown>) => void comecados.acompanhar(ato.catch(seFalhar));
  /** Sends something through the queue. Ends once the store has answered, or the send has to wait. */
  const mandar = (envio: Envio, quem?: string) =>
    fila.enviar(envio, [], quem).then(({ fim }) => seRecusar(fim), seFalhar);

  /** Sends the new order of the stops. False when they stand like that already. */
  const ordenar = (ids: readonly string[]) => {
    // Compares with the projected order, not with the store's bare record. Given a, b, c for a
    // route already in that order, nothing is sent, and the callers then leave out the success
    // notice.
    const r = rota();
    if (!r || ids.join() === r.paradas.map(p => p.id).join()) return false;
    // The complete order is sent, not the single move. The copy is needed because the list that
    // comes in is readonly.
    void mandar({ tipo: 'ordem', de: r.id, corpo: { deliveryIds: [...ids] } });
    return true;
  };

  const chegar = async () => {
    const p = parada();
    if (!p) return;
    if (rota()?.estado !== 'CONFERIDA') return avisar(naoDeu(FORA_DE_HORA.chegar));
    if (p.situacao !== 'PENDENTE' || p.chegada) return;
    // Taken before the wait for a position, so the store gets the time of the tap and not the time
    // when the phone had found itself.
    const capturedAt = agora().toISOString();
    // Read now: by the time the phone knows where it is, the person may have logged out.
    const quem = casca.pessoa?.nome;
    // Must happen before the await: the mark makes rota() give the stop an arrival time, so a
    // second tap during the wait ends at the check above.
    chegando.set(p.id, capturedAt);
    const corpo = { geo: await naPorta.agora(), capturedAt };
    // Not awaited, since mandar ends only when the store has answered or the send has to wait. The
    // act counts as finished once the send is handed over.
    void mandar({ tipo: 'chegada', de: p.id, cliente: p.cliente, corpo }, quem);
    chegando.delete(p.id);
  };

  // ---- parts of the day ----

  const irPara = (qual: TelaDoEntregador) => {
    // The courier may open the help in the middle of a proof: that stays open.
    if (qual !== 'ajuda') prova.fechar();
    // The screen is set after the proof is closed, so closing still sees the screen that the
    // courier is leaving.
    e.tela = qual;
  };
  const avisos = criarAvisosAosClientes({
    porta,
    avisar,
    mandar,
    desenhar: atualizar,
    routeId,
  });
  const posicoes = criarPosicoesDaRota({ fila, agora, visivel, desenhar: atualizar });
  const novidades = criarNovidades({ e, fila, registro: rotaDoDia.registro, irPara, avisar });
  const carga = criarCarga({ ...ctx, e, fila, rota, avisar, mandar });
  // One instance serves both the proofs and the confirmations, so the requests they make are kept
  // in one place.
  const pedidos = criarPedidos(ctx);
  const prova = criarProva({ ...ctx, e, pedidos, rota, parada, avisar, seRecusar, onde: naPorta.agora });
  const confirmacoes = criarConfirmacoes({
    ...ctx,
    e,
    pedidos,
    registro: rotaDoDia.registro,
    rota,
    aplicar: rotaDoDia.aplicar,
    pegou: novidades.pegou,
    // The refusals are drawn near the top of the day, so a courier who has scrolled down is taken
    // there. On other screens the scroll position is left alone.
    mostrarRecusas: () => arredores.naTela() && e.tela === 'dia' && scrollTo(0, 0),
    reler: rotaDoDia.ler,
    irPara,
    avisar,
    onde: naPorta.agora,
    tudoNaFila: comecados.acabar,
  });
  const assinatura = criarAssinatura(raiz, png => {
    e.comprovante.assinatura = png;
    // Told after the new signature is in e, because the proof part reads its content from there.
    prova.mudou();
    desenhar();
  });
  // A finished drag goes through agir like a tap, so it clears the old notice and redraws, also
  // when the order turns out the same.
  criarArrastar(raiz, (id, alvo) => {
    const r = rota();
    if (r) agir(() => ordenar(noLugarDe(r, id, alvo)));
  });

  // ---- the round ----

  const haEnvios = () => fila.esperam().some(aindaVai);

  const ronda = async () => {
    const naRua = rotaDoDia.registro()?.status === 'CONFERIDA';
    // A hidden app does not read at all. A visible one rests only when the route was read before,
    // another screen is showing, the route is not CONFERIDA and nothing waits in the queue; any
    // one of these failing keeps the rounds going.
    if (!visivel() || (rotaLida && !arredores.naTela() && !naRua && fila.esperam().length === 0)) return;
    // Not awaited, so that a slow answer about debts does not hold up the route. It redraws by
    // itself when it arrives.
    if (arredores.vista().combinado) void devedores.ler().then(atualizar);
    const lida = await rotaDoDia.emDia();
    rotaLida = lida;
    parados = haEnvios();
    const recusadas = novidades.lerRecusas();
    // The success notice came at the tap, before the store had answered. If the order was refused
    // after all, it must not stay on the screen beside the refusal.
    if (casca.aviso === REORDENADA && recusadas.some(x => x.tipo === 'ordem')) casca.aviso = null;
    atualizar();
  };
  const novaVez = criarVez();
  let relogio: ReturnType<typeof setTimeout> | undefined;
  /** Begins a round now, and then one after the other. */
  const seguir = async () => {
    // Each call takes a new turn, which ends the turns before it. A round that was already running
    // then finishes without setting a timer, so there are never two chains of rounds.
    const vale = novaVez();
    clearTimeout(relogio);
    // A failed round is swallowed so that the chain goes on; without the catch one lost connection
    // would stop the rounds.
    await ronda().catch(() => {});
    if (vale()) relogio = setTimeout(seguir, RONDA_MS);
  };
  // Timers may be held back while the page is hidden, so coming back starts a round at once
  // instead of waiting for the next one.
  document.addEventListener('visibilitychange', () => visivel() && void seguir());

  // ---- the screen ----

  const emRepouso = (): Aviso | undefined => {
    // The order below is the order of importance, because the screen has room for one resting
    // notice: a failed reading hides news, and news hide hints such as a route still being made
    // up.
    if (rotaLida?.erro) return naoDeu(rotaLida.erro);
    const novidade = novidades.aviso(arredores.noTopo(e));
    if (novidade) return novidade;
    if (rotaLida?.aviso) return recado(rotaLida.aviso);
    // Both are needed: parados says that something was left after the last round, haEnvios that it
    // still is. A send tapped a moment ago thus does not raise the notice before a round has had
    // its chance.
    if (parados && haEnvios()) return recado('Há envios pendentes neste aparelho.');
    const r = rotaDoDia.registro();
    if (r?.status === 'MONTANDO') return recado('Aguardando o gerente liberar a rota.');
    // Moves the change of day to 4 in the morning: at 3:00 on the 6th this gives the 5th, so a
    // route of the 5th is not yet late, while at 4:00 it is.
    const hoje = diaLocal(new Date(agora().getTime() - VIRADA_MS));
    if (e.tela === 'dia' && r?.status === 'CONFERIDA' && r.date < hoje)
      return recado(`A rota de ${ddmmDoDia(r.date)} ainda está aberta: encerre o dia dela para ver a de hoje.`);
    return undefined;
  };

  // Also records its result in naTela, which atualizar and agir use as the screen last seen. A
  // call made merely to look would disturb that comparison.
  const tela = (): PartesDaTela => {
    const r = rota();
    // Later keys win over the spreads, so values worked out here replace fields of the same name
    // in e.
    const comum = {
      ...e,
      ...arredores.vista(),
      ...confirmacoes.vista(),
      guardando: prova.guarda(e.paradaId),
      ultimoBipe: carga.ultimoBipe(),
      nome: rotaDoDia.nome() || (casca.pessoa?.nome ?? ''),
      podePegar: confirmacoes.podePegar() && casca.pessoa?.entregas?.canClaimByQr !== false,
      demonstracao: false as const,
      avisosClientes: avisos.todos(),
      avisosErro: avisos.erro(),
      localizacaoAviso: posicoes.aviso(),
      avisosDoAparelho: avisosDoAparelho(fila, rotaDoDia),
      recusados: novidades.recusados(),
    };
    // While rotaLida is null the store has not been asked, and the screen without a route says it
    // is searching instead of claiming that there is none.
    naTela = {
      ...(r ? visaoEntregador({ ...comum, rota: r }) : semRota(comum, rotaLida === null)),
      lugar: arredores.lugar(e),
      aviso: emRepouso(),
    };
    return naTela;
  };

  const contato = (abrir: (digitos: string) => void) => {
    const digitos = soDigitos(parada()?.telefone ?? null);
    if (digitos) abrir(digitos);
    else avisar(naoDeu('Cliente sem telefone cadastrado.'));
  };
  // The opened page gets neither a handle on this window nor the address it came from.
  const abrirFora = (url: string) => void window.open(url, '_blank', 'noopener,noreferrer');

  const acoes = porNome<[arg?: string]>({
    'en-atualizar': () => void seguir(),
    'en-abrir': () => {
      const registro = rotaDoDia.registro();
      if (registro?.status === 'MONTANDO') return avisar(recado('Aguarde o gerente liberar a rota.'));
      // Nothing is sent: the id is remembered here, and rota() shows that route as ABERTA from now
      // on.
      aberta = registro?.routeId ?? null;
      irPara('carga');
    },
    'en-carga': () => irPara(rotaDoDia.registro()?.status === 'MONTANDO' ? 'inicio' : 'carga'),
    'en-dia': () => irPara('dia'),
    'en-mes': () => irPara('mes'),
    'en-ajuda': () => irPara('ajuda'),
    'en-voltar': () => {
      // If a proof was open behind the help, prova.voltar leads back to it. Going on to irPara
      // would close that proof.
      if (e.tela === 'ajuda' && prova.voltar()) return;
      irPara(e.tela === 'comprovante' || e.tela === 'ocorrencia' ? 'parada' : 'dia');
    },

    'en-cliente': id => {
      e.clienteCarga = id ?? null;
    },
    'en-mais': id => comecar(carga.contar(id ?? '', 1)),
    'en-menos': id => comecar(carga.contar(id ?? '', -1)),
    'en-bipar': () => void carga.bipar().then(desenhar),
    'en-terminar': () => {
      // Stop the camera first: its picture would hide what the store answers.
      carga.parar();
      void confirmacoes.terminar();
    },
    'en-pedir-carga': confirmacoes.pedirCarga,
    'en-consultar-aprovacao': confirmacoes.consultar,

    'en-avisos': () => {
      irPara('avisos');
      void avisos.ler();
    },
    'en-aviso-abrir': id => avisos.abrir(id ?? ''),
    'en-aviso-undo': id => avisos.desfazer(id ?? ''),

    'en-parada': id => {
      // An id no longer on the route, from a list drawn before the last reading, is ignored and
      // the open stop stays.
      if (!rota()?.paradas.some(p => p.id === id)) return;
      e.paradaId = id ?? null;
      irPara('parada');
      // Begins looking for the position early, so that Cheguei or a proof has less to wait for.
      naPorta.preparar();
    },
    'en-subir': id => {
      const r = rota();
      // The notice depends on the result: moving up a stop that is already first changes nothing
      // and is not announced.
      if (r && ordenar(umaAcima(r, id ?? ''))) avisar(REORDENADA);
    },
    'en-ordem-gerente': () => ordenar(rota()?.ordemGerente ?? []) && avisar(REORDENADA),
    'en-entendi': () => void novidades.entendi().catch(seFalhar),
    'en-descartar': id => void fila.descartar(id ?? '').catch(seFalhar),

    'en-mapa': () => {
      const posicao = parada()?.posicao;
      // Both a customer without a position and a position that yields no address end in the same
      // notice.
      const url = posicao && urlRotaCasa(posicao.latitude, posicao.longitude);
      if (url) abrirFora(url);
      else avisar(naoDeu('O cliente ainda não tem a localização marcada.'));
    },
    'en-ligar': () => contato(digitos => location.assign(`tel:${digitos}`)),
    'en-conversa': () => contato(digitos => abrirFora(urlDaConversa(digitos))),
    'en-cobranca': () => {
      const cliente = parada()?.cobrancaId;
      if (cliente) ctx.abrirCobranca(cliente);
    },
    'en-cheguei': () => comecar(chegar()),
    'en-entregar': () => prova.abrir('comprovante'),
    'en-ocorrencia': () => prova.abrir('ocorrencia'),
    'en-corrigir': () => void prova.corrigir().catch(seFalhar),
    'en-desfecho': texto => {
      e.comprovante.desfecho = lerDesfecho(texto) ?? e.comprovante.desfecho;
      prova.mudou();
    },
    'en-limpar-assinatura': () => {
      e.comprovante.assinatura = null;
      // The pad and the stored image are separate. Clearing just one would leave a signature on
      // the screen that is not sent, or the reverse.
      assinatura.limpar();
      prova.mudou();
    },
    'en-pedir-canhoto': confirmacoes.pedirCanhoto,
    'en-encerrar': confirmacoes.encerrar,

    'en-pegar': () => irPara('pegar'),
    'en-ler-qr': async () => {
      // Without a camera, or with one that has no reader, the optional calls give undefined, and
      // the courier is advised to type the code.
      const lido = await ctx.opcoes.camera?.lerQr?.();
      if (lido) confirmacoes.digitar(lido);
      else if (lido !== '') avisar(recado('Digite o código se a câmera não conseguir ler.'));
      // agir has drawn long before the camera answers, so this handler must redraw by itself.
      desenhar();
    },
    'en-pegar-volume': () => {
      if (!e.pegarPendente) return;
      confirmacoes.digitar(e.pegarPendente.code);
      // The offer is used up here. The code is only filled in, and the claim still needs the
      // courier's confirmation.
      e.pegarPendente = null;
      irPara('pegar');
    },
  });

  /** Does what a tap asks for. The status line of the tap before goes, and news that were in sight count as read. */
  const agir = (fazer: () => unknown) => {
    // Has to run before the notice is cleared, as it needs the text that was in sight: the notice
    // of the last tap or, failing that, the resting one.
    if (arredores.naTela()) novidades.marcarLida((casca.aviso ?? naTela?.aviso)?.texto, arredores.recusaEmVista());
    casca.aviso = null;
    // Catches what fails at once. Work that goes on after the tap needs its own handling, as
    // comecar and the catches in the actions provide.
    try {
      fazer();
    } catch (falha) {
      avisar(naoDeu(fraseDaFalha(falha)));
    }
    // Outside the try, so a failed action is redrawn too and its notice shows.
    desenhar();
  };

  return {
    abrir: () => {
      arredores.porNaTela();
      casca.folha = null;
      casca.aviso = null;
      desenhar();
      void seguir();
    },
    acompanhar: () => void seguir(),
    tela,
    secao: () => secaoDa(e.tela),
    antesDeSair: () => antesDeSair(rota(), fila.soNaMemoria()),
    terminar: async () => {
      // Taps still waiting for a position or a code must reach the queue first; saving before that
      // would leave their sends out.
      await comecados.acabar();
      await fila.salvar();
    },
    // Null means that no proof would be lost. Otherwise fica chooses between the two texts.
    perderia: fica => (fila.perderiaComprovante() ? (fica ? SEM_ESPACO : ESPERE_AQUI) : null),
    montar: () => {
      // A tapped notice may have opened a sheet over this screen, or a register's request in its place.
      carga.soNaTela(!casca.folha && raiz.querySelector('.ao-pe-da-carga') !== null);
      arredores.doTopo(novidades.haOQueLer());
      // The calls above run on other screens too, because the load part also has to learn that its
      // place on the page is gone. What follows needs the delivery screen.
      if (!arredores.naTela()) return;
      assinatura.montar(e.comprovante.assinatura);
      prova.montar();
    },

    lerCodigo: () => {
      // False leaves the code to someone else, as only the load screen reads volumes.
      if (!arredores.naTela() || e.tela !== 'carga') return false;
      agir(() => acoes('en-bipar'));
      return true;
    },
    clique: (acao, arg) => {
      if (!acao.startsWith('en-')) return false;
      agir(() => {
        // Inside agir on purpose: news count as read only if this screen was showing before the
        // tap, so the screen must not be claimed before that is settled.
        arredores.porNaTela();
        acoes(acao, arg);
      });
      return true;
    },
    digitar: ({ name, value }, form) => {
      if (form === 'en-claim') confirmacoes.digitar(value);
      else if (form === 'en-prova') prova.digitar(name, value);
      else return false;
      return true;
    },
    enviar: porNome<[valor: Valor, elemento: HTMLFormElement]>({
      'en-claim': valor =>
        agir(() => {
          // The submitted value replaces the typed one first, so the claim uses what the form
          // holds at that moment.
          confirmacoes.digitar(valor('codigoEntrega'));
          void confirmacoes.pegar();
        }),
      'en-codigo': (valor, elemento) =>
        agir(() => {
          const codigo = valor('codigoVolume').trim();
          // The field is emptied for the next volume, but only after its value was read, since
          // reset would wipe it. An entry of spaces alone is trimmed to nothing and not sent on.
          elemento.reset();
          if (codigo) carga.lerCodigo(codigo);
        }),
      'en-prova': () => agir(() => comecar(prova.enviar())),
    }),
  };
};
