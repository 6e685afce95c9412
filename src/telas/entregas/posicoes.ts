import { localizacaoDoAparelho, type PosicaoDoAparelho } from '../../aparelho/localizacao';
import { noApk } from '../../aparelho/ponte';
import { esquecerPosicoesAntigas, iniciarPosicoesEntrega } from '../../aparelho/posicoes';
import { namespaceDoVinculo, type Registro } from '../../aparelho/vinculos';
import { espera } from '../../kit/espera';
import { fraseDaFalha } from '../../porta/resultado';
import { armazemNoAparelho } from './armazem';
import type { Envio, FilaDeEntregas, RotaDoContrato } from './contrato';
import { rotaNaRua } from './copia';

const NA_PORTA_MS = 3000;
/** A position younger than this is used again: nobody has gone far since. */
const FRESCA_MS = 60_000;

/** Ends when the app is hidden: the courier puts the phone away, which may then close the app. */
const guardaramOTelefone = () =>
  new Promise<void>(pronto => document.addEventListener('visibilitychange', () => pronto(), { once: true }));

/**
 * The position that is sent with what the courier does at a door. It comes within seconds or is left out, for nobody
 * waits at a door until the phone has found its satellites.
 */
export const criarPosicaoNaPorta = () => {
  let ultima: { geo: PosicaoDoAparelho; em: number } | null = null;
  let pedida: Promise<unknown> | null = null;

  const fresca = () => (ultima && performance.now() - ultima.em < FRESCA_MS ? ultima.geo : null);
  const pedir = () => {
    pedida ??= localizacaoDoAparelho().then(geo => {
      pedida = null;
      if (geo) ultima = { geo, em: performance.now() };
    });
    return pedida;
  };
  return {
    /**
     * Looks for the position. To be called when a stop opens: the phone then knows where it is once something is done
     * there.
     */
    preparar: () => void pedir(),
    agora: async (): Promise<PosicaoDoAparelho | null> => {
      if (!fresca()) await Promise.race([pedir(), espera(NA_PORTA_MS), guardaramOTelefone()]);
      return fresca();
    },
  };
};

const posicaoDa = (routeId: string, geo: PosicaoDoAparelho, at: string): Extract<Envio, { tipo: 'posicao' }> => {
  return { tipo: 'posicao', de: null, corpo: { routeId, points: [{ at, ...geo, source: 'PERIODIC' }] } };
};

const ENTRE_POSICOES_MS = 300_000;
const DEPENDE = 'A localização depende da permissão deste aparelho.';

interface Contexto {
  fila: Pick<FilaDeEntregas, 'enviar'>;
  agora(): Date;
  /** Whether the app is on the screen, with a courier logged in. */
  visivel(): boolean;
  desenhar(): void;
}

/** Tells the store where the courier is while the route is out; in the Android package also from the background. */
export const criarPosicoesDaRota = ({ fila, agora, visivel, desenhar }: Contexto) => {
  let aviso: string | null = DEPENDE;
  let seguindo: { routeId: string; parar(): void } | null = null;

  const avisar = (texto: string | null) => {
    aviso = texto;
    desenhar();
  };

  const mandar = async (routeId: string, quem: string, geo: PosicaoDoAparelho, at: string) => {
    await fila.enviar(posicaoDa(routeId, geo, at), [], quem);
    // The phone has found its position: an earlier warning that it can't is over.
    avisar(null);
  };

  const mandarAgora = async (routeId: string, quem: string) => {
    if (!visivel()) return;
    const geo = await localizacaoDoAparelho();
    if (seguindo?.routeId !== routeId) return;
    if (!geo) return avisar('Localização indisponível. Confira a permissão do aparelho.');
    await mandar(routeId, quem, geo, agora().toISOString());
  };

  const seguir = (routeId: string, quem: string) => {
    if (!noApk()) {
      const relogio = setInterval(() => void mandarAgora(routeId, quem).catch(() => {}), ENTRE_POSICOES_MS);
      return () => clearInterval(relogio);
    }
    const comecou = iniciarPosicoesEntrega((geo, at) => mandar(routeId, quem, geo, at), avisar);
    comecou.catch(falha => avisar(fraseDaFalha(falha, 'Localização indisponível.')));
    return () => void comecou.then(parar => parar()).catch(() => {});
  };

  return {
    /** What the screen says below "Sua localização é registrada…"; null when there is nothing to add. */
    aviso: () => aviso,
    /** To be called with each new record of the route. `quem` is its courier. */
    acertar(rota: RotaDoContrato | null, quem: string) {
      const naRua = rota?.status === 'CONFERIDA' ? rota.routeId : null;
      if (seguindo?.routeId === naRua) return;
      seguindo?.parar();
      seguindo = null;
      aviso = DEPENDE;
      if (!naRua) return;
      seguindo = { routeId: naRua, parar: seguir(naRua, quem) };
      // The first position goes out now, not only after five minutes.
      mandarAgora(naRua, quem).catch(() => {});
    },
  };
};

/**
 * In the Android package the phone goes on recording positions after a logout, for the route is still out. They wait on
 * the phone until its courier logs in again. Once somebody opens a route, `criarPosicoesDaRota` takes over.
 */
export const seguirSemNinguem = async (vinculo: Registro | null) => {
  const namespace = vinculo && namespaceDoVinculo(vinculo);
  const rota = namespace && (await rotaNaRua(namespace));
  if (!rota) return esquecerPosicoesAntigas();
  const { routeId, quem } = rota;
  const guardar = async (geo: PosicaoDoAparelho, at: string) => {
    const ainda = await rotaNaRua(namespace);
    if (ainda?.routeId !== routeId) return esquecerPosicoesAntigas();
    const novo = { operationId: crypto.randomUUID(), dono: quem, envio: posicaoDa(routeId, geo, at) };
    await armazemNoAparelho(namespace).incluir({ ...novo, recusa: null, fotos: [] }, new Map());
  };
  await iniciarPosicoesEntrega(guardar, () => {});
};
