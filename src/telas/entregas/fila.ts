import { pedirQueFique } from '../../aparelho/armazenamento';
import { espera } from '../../kit/espera';
import { ehObjeto, type Objeto } from '../../kit/objeto';
import { FRASES_NUVEM } from '../../porta/frases';
import { desfecho, FalhaDaLoja, fraseDaFalha } from '../../porta/resultado';
import {
  type Armazem,
  armazemEmMemoria,
  type EnvioGuardado,
  type Imagens,
  type Mudanca,
  mesmoComprovante,
} from './armazem';
import { aplicarConferenciaVolumes } from './conferencia';
import type { Envio, FilaDeEntregas, Fim, MidiaDeEntrega, RotaDoContrato } from './contrato';
import { aindaVai } from './espera';
import { projetarRota } from './modelo';
import { CAMINHO, LER_RESPOSTA, rotaDaResposta, type Tipo } from './respostas';

/** The end of a send, with the answer as the store wrote it. `enviar` reads it for the caller that waits. */
type FimCru = { como: 'confirmado'; resposta: unknown } | Exclude<Fim<Tipo>, { como: 'confirmado' }>;

interface Contexto {
  aparelho: Armazem;
  /** Posts to the store as the logged-in person. */
  chamar(rota: string, corpo: Objeto): Promise<unknown>;
  dono(): string | null;
  /** Does something while no other window of the app does the same. */
  sozinho<T>(fazer: () => Promise<T>): Promise<T>;
}

/** Callers wait only so long for positions alone, unless they say otherwise. */
const POSICOES_MS = 3000;

/** A store may refuse for a reason that the app has no words for. */
const SEM_MOTIVO = 'confira com a loja.';

/** Why the store did not count a scan; empty when there is nothing to tell. */
const porQueNaoContou = (resposta: unknown): string => {
  const lida = LER_RESPOSTA.leitura(resposta);
  // REPETIDO: the courier got no answer and scanned the label again. It is counted, so there is nothing to tell.
  if (!lida || lida.rejected.some(r => r.reason === 'REPETIDO')) return '';
  const { avisos } = aplicarConferenciaVolumes(projetarRota(lida.route), lida);
  const cliente = lida.rejected[0]?.customerName;
  return avisos.length && cliente ? `${avisos.join(' ')} É de ${cliente}.` : avisos.join(' ');
};

interface Guardado extends EnvioGuardado {
  onde: Armazem;
}

export const abrirFila = async ({ aparelho, chamar, dono, sozinho }: Contexto): Promise<FilaDeEntregas> => {
  /** Sends that the phone had no room for, and all that came after them, so that the order stays. */
  const memoria = armazemEmMemoria();
  let todos: readonly Guardado[] = [];
  /** What the store has said of each send, also if a full phone could not write it down. Null: it no longer waits. */
  const sabido = new Map<string, Mudanca | null>();
  /** The callers that still wait for the end of a send, by its id. */
  const aguardam = new Map<string, (fim: FimCru) => void>();
  /** The pictures of what was sent from this page, by the send's id: a full phone may not be read any more. */
  const daqui = new Map<string, Imagens>();
  const ouvintes: ((rota: RotaDoContrato | null) => Promise<void>)[] = [];

  /** Tells the listeners. False when one of them could not keep the route. */
  const avisar = async (rota: RotaDoContrato | null = null) =>
    (await Promise.allSettled(ouvintes.map(ouvinte => ouvinte(rota)))).every(r => r.status === 'fulfilled');

  const comOSabido = (guardados: readonly Guardado[]) =>
    guardados.flatMap(g => {
      const mudanca = sabido.get(g.operationId);
      return mudanca === null ? [] : { ...g, ...mudanca };
    });

  const reler = async () => {
    const de = async (onde: Armazem) => (await onde.listar()).map(g => ({ ...g, onde }));
    todos = comOSabido([...(await de(aparelho)), ...(await de(memoria))]);
  };

  const saber = (operationId: string, mudanca: Mudanca | null) => {
    sabido.set(operationId, mudanca && { ...sabido.get(operationId), ...mudanca });
    if (!mudanca) daqui.delete(operationId);
    todos = comOSabido(todos);
  };

  const temNaMemoria = () => todos.some(g => g.onde === memoria);
  const noAparelho = (g: EnvioGuardado) =>
    todos.some(outro => outro.onde === aparelho && outro.recusa === null && mesmoComprovante(outro, g));
  const meu = (g: EnvioGuardado) => g.dono === dono();
  const meus = () => todos.filter(meu);

  const terminar = (operationId: string, fim: FimCru) => {
    aguardam.get(operationId)?.(fim);
    aguardam.delete(operationId);
  };

  /** Proofs whose pictures the phone cannot read for now: they must not hold up what comes after them. */
  const ilegiveis = new Set<string>();
  const imagemDe = (g: Guardado, id: string) =>
    g.onde.imagem(id).catch(() => daqui.get(g.operationId)?.get(id) ?? null);

  // ---- sending ----

  /** Posts for `quem`, but only if they are still logged in: that may have ended since the last request. */
  const pedir = (quem: string, rota: string, corpo: Objeto) => {
    if (dono() !== quem) throw new Error('a entrada acabou');
    return chamar(`/v1/delivery/me/${rota}`, corpo);
  };

  const mandarFoto = async (g: Guardado, operationId: string) => {
    // A send in memory may have moved to the device while it was on its way.
    const doAparelho = () =>
      aparelho.imagem(operationId).catch(falha => {
        ilegiveis.add(g.operationId);
        throw falha;
      });
    const imagem = (await imagemDe(g, operationId)) ?? (await doAparelho());
    // Another window has just brought the whole proof to the store.
    if (!imagem) throw new Error('a foto já saiu');
    const parada = encodeURIComponent(g.envio.de ?? '');
    const resposta = await pedir(g.dono, `stops/${parada}/media`, { ...imagem, operationId });
    if (!ehObjeto(resposta) || typeof resposta.mediaId !== 'string')
      throw new FalhaDaLoja('A loja não confirmou a foto.', 422, 'FIELD_INVALID');
    return resposta.mediaId;
  };

  /** Sends the pictures of a proof, and answers the ids that the store has given them. */
  const mandarFotos = async (g: Guardado) => {
    let { fotos } = g;
    for (const { operationId, mediaId } of g.fotos) {
      if (mediaId) continue;
      const nova = { operationId, mediaId: await mandarFoto(g, operationId) };
      fotos = fotos.map(f => (f.operationId === operationId ? nova : f));
      saber(g.operationId, { fotos });
      await g.onde.mudar(g.operationId, { fotos }).catch(() => {});
    }
    return fotos.map(f => f.mediaId);
  };

  const confirmado = async ({ operationId }: Guardado, resposta: unknown) => {
    saber(operationId, null);
    const copiada = avisar(rotaDaResposta(resposta));
    terminar(operationId, { como: 'confirmado', resposta });
    await memoria.tirar(operationId);
    // The send is deleted only once the route's copy has what it did: so whoever opens the app next finds it in one of
    // the two places. If it is sent again, the store does it only once.
    if (await copiada) await aparelho.tirar(operationId).catch(() => {});
  };

  const recusado = async (g: Guardado, motivo: string) => {
    const { onde, operationId, envio } = g;
    // Nobody needs to hear of a refused position, and a scan's caller hears it now: no record of the refusal is kept.
    if (envio.tipo === 'posicao' || (envio.tipo === 'leitura' && aguardam.has(operationId))) {
      terminar(operationId, { como: 'recusado', motivo });
      return confirmado(g, null);
    }
    const estava = await onde.mudar(operationId, { recusa: motivo }).catch(() => true);
    // The send is gone from the phone: another window has brought it to the store meanwhile.
    if (!estava) return;
    saber(operationId, { recusa: motivo });
    terminar(operationId, { como: 'recusado', motivo });
    avisar();
  };

  /** `segue`: the next one may go. `parou`: no answer came, or the store turned the person away without looking at the send. */
  const mandar = async (g: Guardado): Promise<'segue' | 'parou'> => {
    const { envio, operationId, dono: quem } = g;
    let resposta: unknown;
    try {
      const corpo = envio.tipo === 'comprovante' ? { ...envio.corpo, mediaIds: await mandarFotos(g) } : envio.corpo;
      const rota = CAMINHO[envio.tipo](encodeURIComponent(envio.de ?? ''));
      resposta = await pedir(quem, rota, { ...corpo, operationId });
    } catch (falha) {
      if (ilegiveis.has(operationId)) return 'segue';
      if (desfecho(falha) !== 'recusada') return 'parou';
      const motivo = fraseDaFalha(falha, SEM_MOTIVO);
      await recusado(g, motivo === FRASES_NUVEM.UNKNOWN ? SEM_MOTIVO : motivo);
      return 'segue';
    }
    const naoContou = envio.tipo === 'leitura' && !aguardam.has(operationId) && porQueNaoContou(resposta);
    // The code was scanned without a network, and the courier has gone on since: keep the reason, to tell them later.
    if (naoContou) await recusado(g, naoContou);
    else await confirmado(g, resposta);
    return 'segue';
  };

  /** The oldest send, but positions come last: hundreds may have gathered, and nobody waits for them. */
  const proximo = () => {
    const vao = meus().filter(g => g.recusa === null && !ilegiveis.has(g.operationId));
    return vao.find(g => g.envio.tipo !== 'posicao') ?? vao[0];
  };
  const mandarProximo = async () => {
    // Another window may have sent some of these since, or got a refusal: read again what the phone has. Not before a
    // position, for one that is sent twice counts once, and to read hundreds takes longer than to send one. A full phone
    // may not be read any more: then what this page knows of goes out.
    if (proximo()?.envio.tipo !== 'posicao') await reler().catch(() => {});
    const este = proximo();
    return este ? mandar(este) : 'acabou';
  };
  /** Sends one after the other, also those that are added meanwhile. */
  const passar = async () => {
    let fim: 'segue' | 'parou' | 'acabou';
    do fim = await sozinho(mandarProximo);
    while (fim === 'segue');
    return fim;
  };

  let passando: Promise<void> | null = null;
  /** Whether a send was added that the current `passar` may not have seen. */
  let haNovos = false;
  const passarAteOFim = async () => {
    ilegiveis.clear();
    try {
      do haNovos = false;
      while ((await passar()) === 'acabou' && haNovos);
    } catch {
      throw new Error('Não foi possível consultar os envios pendentes.');
    } finally {
      passando = null;
      for (const operationId of aguardam.keys()) terminar(operationId, { como: 'espera' });
    }
  };
  const sincronizar = async (posicoesMs = POSICOES_MS) => {
    // The person may have made room on the phone. Use it now: the phone may close the app while its camera is open.
    if (temNaMemoria()) void levar();
    passando ??= passarAteOFim();
    const acabou = passando.then(() => true);
    /** Tells after a while whether only positions are left, for which the caller waits no longer. */
    const soPosicoes = () => espera(posicoesMs).then(() => !esperam().some(aindaVai));
    let basta: boolean;
    do basta = await Promise.race([acabou, soPosicoes()]);
    while (!basta);
  };

  // ---- keeping ----

  const incluir = async (novo: EnvioGuardado, imagens: Imagens): Promise<boolean> => {
    const doMesmo = todos.filter(g => mesmoComprovante(g, novo));
    if (doMesmo.some(g => g.recusa === null)) return false;
    const cabe = (await memoria.listar()).length === 0;
    let onde = cabe ? aparelho : memoria;
    const foi = await onde.incluir(novo, imagens).catch(() => {
      onde = memoria;
      return memoria.incluir(novo, imagens);
    });
    if (!foi) return false;
    todos = [...todos, { ...novo, onde }];
    for (const antigo of doMesmo) {
      saber(antigo.operationId, null);
      // Where both are kept in the same place, the new proof has already replaced the old one.
      if (antigo.onde !== onde) await antigo.onde.tirar(antigo.operationId).catch(() => {});
    }
    return true;
  };

  let anterior: Promise<unknown> = Promise.resolve();
  /** Keeps one send after the other: on a full phone their order could change otherwise. */
  const guardar = (novo: EnvioGuardado, imagens: Imagens) => {
    const esta = anterior.then(() => incluir(novo, imagens));
    anterior = esta.catch(() => {});
    return esta;
  };

  /** Sends that are still being written to the phone. On the screen they count already. */
  let chegando: readonly EnvioGuardado[] = [];
  const esperam = () =>
    [...meus(), ...chegando.filter(meu)].map(({ envio, operationId, recusa }) => ({ ...envio, operationId, recusa }));

  const enviar = async <T extends Tipo>(
    envio: Envio & { tipo: T },
    fotos: readonly MidiaDeEntrega[] = [],
    quem = dono(),
  ) => {
    if (!quem) throw new FalhaDaLoja(FRASES_NUVEM.SESSION_EXPIRED, 401, 'SESSION_EXPIRED');
    void pedirQueFique();
    const operationId = crypto.randomUUID();
    const imagens = new Map(fotos.map(foto => [crypto.randomUUID(), foto]));
    const suas = [...imagens.keys()].map(id => ({ operationId: id, mediaId: null }));
    const novo = { operationId, dono: quem, envio, recusa: null, fotos: suas };
    chegando = [...chegando, novo];
    const guardou = await guardar(novo, imagens).finally(() => {
      chegando = chegando.filter(g => g !== novo);
    });
    if (!guardou) throw new Error('O comprovante desta parada já está guardado e aguarda a loja.');
    daqui.set(operationId, imagens);
    const fim = new Promise<FimCru>(pronto => aguardam.set(operationId, pronto));
    avisar();
    haNovos = true;
    sincronizar().catch(() => {});
    return {
      fim: fim.then(
        (f): Fim<T> => (f.como === 'confirmado' ? { ...f, resposta: LER_RESPOSTA[envio.tipo](f.resposta) } : f),
      ),
    };
  };

  /**
   * Moves what did not fit on the phone there, in order, up to the first send that still does not fit. One that is on
   * its way right now may be sent again from there: the store does it only once.
   */
  const levarAoAparelho = async () => {
    for (const g of await memoria.listar()) {
      const imagens = new Map<string, MidiaDeEntrega>();
      for (const { operationId } of g.fotos) {
        const imagem = await memoria.imagem(operationId);
        if (imagem) imagens.set(operationId, imagem);
      }
      // The store has taken this send meanwhile.
      if (sabido.get(g.operationId) === null) continue;
      // A second proof of the same stop stays in memory. It is sent too, and the store decides which of them counts.
      if (await aparelho.incluir(g, imagens)) await memoria.tirar(g.operationId);
    }
  };
  const levar = () => {
    const esta = anterior.then(levarAoAparelho).then(reler, reler);
    anterior = esta.then(() => avisar()).catch(() => {});
    return anterior;
  };

  const achar = (operationId: string) => todos.find(g => g.operationId === operationId);

  await reler().catch(() => {});
  return {
    enviar,
    sincronizar,
    esperam,
    deOutros: () => [...new Set(todos.filter(g => !meu(g) && g.envio.tipo !== 'posicao').map(g => g.dono))],
    soNaMemoria: () => todos.some(g => g.onde === memoria && g.envio.tipo !== 'posicao'),
    perderiaComprovante: () =>
      todos.some(g => g.onde === memoria && g.envio.tipo === 'comprovante' && g.recusa === null && !noAparelho(g)),
    salvar: async () => {
      await anterior;
      if (temNaMemoria()) await levar();
      // Nothing is sent while nobody is in. What is still on its way then must not keep this from trying the phone again.
      if (!temNaMemoria() || !dono()) return;
      await sincronizar().catch(() => {});
      await levar();
    },
    ouvir: ouvinte => ouvintes.push(ouvinte),
    fotos: async operationId => {
      const g = achar(operationId);
      const lidas = await Promise.all(g?.fotos.map(f => imagemDe(g, f.operationId)) ?? []);
      return lidas.filter(foto => foto !== null);
    },
    descartar: async operationId => {
      const g = achar(operationId);
      if (!g?.recusa) return;
      await g.onde.tirar(operationId);
      saber(operationId, null);
      avisar();
    },
  };
};
