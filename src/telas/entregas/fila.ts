import { pedirQueFique } from '../../aparelho/armazenamento';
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
import { projetarRota } from './modelo';
import { CAMINHO, LER_RESPOSTA, rotaDaResposta, type Tipo } from './respostas';

/** As the store leaves it: the answer is read by whoever waits for it. */
type FimCru = { como: 'confirmado'; resposta: unknown } | Exclude<Fim<Tipo>, { como: 'confirmado' }>;

interface Contexto {
  aparelho: Armazem;
  /** Posts to the store as whoever is in. */
  chamar(rota: string, corpo: Objeto): Promise<unknown>;
  dono(): string | null;
  /** Does it while no other window of the app does the same. */
  sozinho<T>(fazer: () => Promise<T>): Promise<T>;
}

/** A store may refuse for a reason that the app has no words for. */
const SEM_MOTIVO = 'confira com a loja.';

/** Empty when there is nothing to tell. */
const porQueNaoContou = (resposta: unknown): string => {
  const lida = LER_RESPOSTA.leitura(resposta);
  // Who gets no answer scans twice: that one is counted.
  if (!lida || lida.rejected.some(r => r.reason === 'REPETIDO')) return '';
  const { avisos } = aplicarConferenciaVolumes(projetarRota(lida.route), lida);
  const cliente = lida.rejected[0]?.customerName;
  return avisos.length && cliente ? `${avisos.join(' ')} É de ${cliente}.` : avisos.join(' ');
};

interface Guardado extends EnvioGuardado {
  onde: Armazem;
}

export const abrirFila = async ({ aparelho, chamar, dono, sozinho }: Contexto): Promise<FilaDeEntregas> => {
  /** What the phone had no room for, and what came after it: the order must hold. */
  const memoria = armazemEmMemoria();
  let todos: readonly Guardado[] = [];
  /** What the store has said, also where the phone could not write it down. Null: it has the send. */
  const sabido = new Map<string, Mudanca | null>();
  /** Who waits for the end of a send. */
  const aguardam = new Map<string, (fim: FimCru) => void>();
  const ouvintes: ((rota: RotaDoContrato | null) => Promise<void>)[] = [];

  /** False when somebody could not keep the route. */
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
    todos = comOSabido(todos);
  };

  const soNaMemoria = () => todos.some(g => g.onde === memoria);
  const meu = (g: EnvioGuardado) => g.dono === dono();
  const meus = () => todos.filter(meu);

  const terminar = (operationId: string, fim: FimCru) => {
    aguardam.get(operationId)?.(fim);
    aguardam.delete(operationId);
  };

  // ---- sending ----

  /** Between two requests the login may have ended. */
  const pedir = (quem: string, rota: string, corpo: Objeto) => {
    if (dono() !== quem) throw new Error('a entrada acabou');
    return chamar(`/v1/delivery/me/${rota}`, corpo);
  };

  const mandarFoto = async (g: Guardado, operationId: string) => {
    // A send in memory may have moved to the device while it was on its way.
    const imagem = (await g.onde.imagem(operationId)) ?? (await aparelho.imagem(operationId));
    // Another window has just brought the whole proof to the store.
    if (!imagem) throw new Error('a foto já saiu');
    const parada = encodeURIComponent(g.envio.de ?? '');
    const resposta = await pedir(g.dono, `stops/${parada}/media`, { ...imagem, operationId });
    if (!ehObjeto(resposta) || typeof resposta.mediaId !== 'string')
      throw new FalhaDaLoja('A loja não confirmou a foto.', 422, 'FIELD_INVALID');
    return resposta.mediaId;
  };

  /** Answers the ids that the store has given the pictures of a proof. */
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
    // Whoever opens the app next finds what was done in the one place or in the other. Sent again, it is done once.
    if (await copiada) await aparelho.tirar(operationId).catch(() => {});
  };

  const recusado = async (g: Guardado, motivo: string) => {
    const { onde, operationId, envio } = g;
    // Told at once, or to nobody: there is nothing to keep.
    if (envio.tipo === 'posicao' || (envio.tipo === 'leitura' && aguardam.has(operationId))) {
      terminar(operationId, { como: 'recusado', motivo });
      return confirmado(g, null);
    }
    const estava = await onde.mudar(operationId, { recusa: motivo }).catch(() => true);
    // Else another window has brought it to the store meanwhile.
    if (!estava) return;
    saber(operationId, { recusa: motivo });
    terminar(operationId, { como: 'recusado', motivo });
    avisar();
  };

  /** Stops when no answer comes, or none to who is in. */
  const mandar = async (g: Guardado): Promise<'foi' | 'parou'> => {
    const { envio, operationId, dono: quem } = g;
    let resposta: unknown;
    try {
      const corpo = envio.tipo === 'comprovante' ? { ...envio.corpo, mediaIds: await mandarFotos(g) } : envio.corpo;
      const rota = CAMINHO[envio.tipo](encodeURIComponent(envio.de ?? ''));
      resposta = await pedir(quem, rota, { ...corpo, operationId });
    } catch (falha) {
      if (desfecho(falha) !== 'recusada') return 'parou';
      const motivo = fraseDaFalha(falha, SEM_MOTIVO);
      await recusado(g, motivo === FRASES_NUVEM.UNKNOWN ? SEM_MOTIVO : motivo);
      return 'foi';
    }
    const naoContou = envio.tipo === 'leitura' && !aguardam.has(operationId) && porQueNaoContou(resposta);
    // Whoever scanned it without a network has gone on since: it is kept, to be told.
    if (naoContou) await recusado(g, naoContou);
    else await confirmado(g, resposta);
    return 'foi';
  };

  const mandarProximo = async () => {
    // Another window may have sent, or seen refused, what this one still has in mind.
    await reler();
    const proximo = meus().find(g => g.recusa === null);
    return proximo ? mandar(proximo) : 'acabou';
  };
  /** Also sends what comes in meanwhile. */
  const passar = async () => {
    let fim: 'foi' | 'parou' | 'acabou';
    do fim = await sozinho(mandarProximo);
    while (fim === 'foi');
    return fim;
  };

  let passando: Promise<void> | null = null;
  /** Something was kept that the pass under way may not have read. */
  let haNovos = false;
  const passarAteOFim = async () => {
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
  const sincronizar = () => {
    // The person may have made room since, and the phone closes the app behind its camera.
    if (soNaMemoria()) void levar();
    passando ??= passarAteOFim();
    return passando;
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
      // Kept in the same place, they have changed in one go.
      if (antigo.onde !== onde) await antigo.onde.tirar(antigo.operationId).catch(() => {});
    }
    return true;
  };

  let anterior: Promise<unknown> = Promise.resolve();
  /** One after the other, or a full phone would turn their order round. */
  const guardar = (novo: EnvioGuardado, imagens: Imagens) => {
    const esta = anterior.then(() => incluir(novo, imagens));
    anterior = esta.catch(() => {});
    return esta;
  };

  /** Still being written to the device: on the screen they count already. */
  let chegando: readonly EnvioGuardado[] = [];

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
   * What did not fit on the device may fit by now. In its order, up to the first that still does not. One that is just
   * being sent may be sent again from there: it is done once.
   */
  const levarAoAparelho = async () => {
    for (const g of await memoria.listar()) {
      const imagens = new Map<string, MidiaDeEntrega>();
      for (const { operationId } of g.fotos) {
        const imagem = await memoria.imagem(operationId);
        if (imagem) imagens.set(operationId, imagem);
      }
      // The store has taken it meanwhile.
      if (sabido.get(g.operationId) === null) continue;
      // A second proof of one stop stays behind: which of them counts the store says.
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
    esperam: () =>
      [...meus(), ...chegando.filter(meu)].map(({ envio, operationId, recusa }) => ({ ...envio, operationId, recusa })),
    deOutros: () => [...new Set(todos.map(g => g.dono))].filter(nome => nome !== dono()),
    soNaMemoria,
    salvar: async () => {
      await anterior;
      if (soNaMemoria()) await levar();
      if (!soNaMemoria()) return;
      await sincronizar().catch(() => {});
      await levar();
    },
    ouvir: ouvinte => ouvintes.push(ouvinte),
    fotos: async operationId => {
      const g = achar(operationId);
      const lidas = await Promise.all(g?.fotos.map(f => g.onde.imagem(f.operationId)) ?? []);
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
