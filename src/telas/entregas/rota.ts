import type { ContextoDoControle } from '../../casca/contrato';
import { diaLocal } from '../../kit/dia';
import { criarSequencia } from '../../kit/vez';
import { SILENCIO_MS } from '../../porta/prazo';
import { fraseDaFalha, lojaRecusou } from '../../porta/resultado';
import type { PortaDasEntregas, RotaDoContrato } from './contrato';
import { rotaComOQueEspera } from './espera';

const COPIA = 'Sem resposta da loja. Cópia guardada neste aparelho; envios pendentes não são confirmações.';
const SEM_COPIA = 'Conecte à loja para baixar sua rota antes de sair.';

type Contexto = Pick<ContextoDoControle, 'agora' | 'desenhar'> & {
  porta: Pick<PortaDasEntregas, 'rotas' | 'fila' | 'copia'>;
  /** Called when another record of the route has come. `antes` is the one that it replaces. */
  mudou(antes: RotaDoContrato | null): void;
};

/** What the person is told after a reading of the route; both null when it went well. */
export interface RotaLida {
  erro: string | null;
  aviso: string | null;
}

const LIDA: RotaLida = { erro: null, aviso: null };

const ACABADAS = ['ENCERRADA', 'ACERTADA'];
const ABERTAS = ['CONFERIDA', 'LIBERADA'];

/** Which of the day's routes to show: the one that the person is on, else the one to begin with. */
const escolher = (rotas: readonly RotaDoContrato[], atual: RotaDoContrato | null) =>
  rotas.find(r => r.routeId === atual?.routeId && !ACABADAS.includes(r.status)) ??
  rotas.find(r => ABERTAS.includes(r.status)) ??
  rotas[0] ??
  null;

/** The day's route: the store's own record, its copy on the device, and over both what still waits to be sent. */
export const criarRotaDoDia = ({ porta, agora, desenhar, mudou }: Contexto) => {
  const { fila, copia } = porta;
  const { novaVez } = criarSequencia();
  let registro: RotaDoContrato | null = null;
  /** The last record that the answer to a send has brought. */
  let respondida: RotaDoContrato | null = null;
  /** Whether the store was asked for the route since the page was opened, with or without an answer. */
  let lida = false;
  let nome = '';
  /** The copy of the route on the phone, as text; empty when there is none, null when that is not known. */
  let copiada: string | null = null;
  /** Whether the phone had room for the last copy. */
  let coube = true;
  let copiando = Promise.resolve();

  const trocar = (nova: RotaDoContrato | null) => {
    const antes = registro;
    registro = nova;
    mudou(antes);
  };

  /** Copies the route to the phone. Fails when the phone is full. */
  const copiar = () => {
    const texto = registro ? JSON.stringify(registro) : '';
    if (texto === copiada) return copiando;
    copiada = texto;
    copiando = (registro ? copia.guardar(registro) : copia.apagar()).then(
      () => {
        coube = true;
      },
      falha => {
        copiada = null;
        // Only a copy that could not be written is missed without a network.
        coube = texto === '';
        throw falha;
      },
    );
    return copiando;
  };

  /** Keeps the newest record: a reading may arrive after the answer to something that the courier did later. */
  const receber = (nova: RotaDoContrato | null) => {
    const maisNova = [registro, respondida].find(r => r && r.routeId === nova?.routeId && r.version > nova.version);
    if (maisNova !== registro) trocar(maisNova ?? nova);
    return copiar();
  };
  /** A full phone keeps no copy of the route, and works without one. */
  const aplicar = (nova: RotaDoContrato | null) => receber(nova).catch(() => {});

  fila.ouvir(async rota => {
    if (rota) respondida = rota;
    const guardando = rota && rota.routeId === registro?.routeId && receber(rota);
    desenhar();
    await guardando;
  });

  const ler = async (): Promise<RotaLida> => {
    const vale = novaVez();
    /** The copy that an earlier page has left. Not read if there is a record already, for the copy may be older. */
    const guardada = registro ? null : await copia.ler().catch(() => null);
    const abrirCopia = () => {
      if (guardada && !registro && vale()) trocar(guardada);
    };
    const semRede = (): RotaLida => {
      abrirCopia();
      return registro ? { erro: null, aviso: COPIA } : { erro: SEM_COPIA, aviso: null };
    };

    // A route that is out is shown from its copy at once: the phone may have closed the app while its camera was open,
    // and the courier stands at a door.
    if (guardada?.status === 'CONFERIDA') {
      abrirCopia();
      desenhar();
    }
    const silencio = setTimeout(() => {
      semRede();
      desenhar();
    }, SILENCIO_MS);
    const ultima = registro ?? guardada;
    // After midnight, a route that is still out has to be asked for by the day on which it began.
    const dia = ultima?.status === 'CONFERIDA' ? ultima.date : diaLocal(agora());
    const lidas = await porta.rotas(dia).catch((falha: unknown) => ({ falha }));
    clearTimeout(silencio);
    // The copy comes first, so that `mudou` can tell what has changed while the app was closed.
    if (!('falha' in lidas) && lidas.routes.length) abrirCopia();
    if (!vale()) return LIDA;
    lida = true;
    if (!('falha' in lidas)) {
      nome = lidas.courier.displayName;
      await aplicar(escolher(lidas.routes, registro));
      return LIDA;
    }
    const { falha } = lidas;
    if (!lojaRecusou(falha)) return semRede();
    await aplicar(null);
    return { erro: falha.motivo || 'Acesso recusado pela loja.', aviso: null };
  };

  return {
    /** The route as the store has it. */
    registro: () => registro,
    /** The route with all that the courier has done, also what still waits on this phone. */
    atual: () => registro && rotaComOQueEspera(registro, fila.esperam()),
    /** The phone has no room for the route's copy: off the network the route would be gone once the app is closed. */
    semCopia: () => !coube,
    /** The courier's name at the store; empty until the first answer. */
    nome: () => nome,
    /** Takes a record that an answer has brought, unless a newer one is here. */
    aplicar,
    ler,
    /** One round: sends what waits, and reads what has become of the route. */
    async emDia(): Promise<RotaLida> {
      // Nothing is sent before the first reading: an answer tells how the route is now, and without a record of it that
      // would not be copied to the phone.
      const falhou = lida ? await fila.sincronizar().then(() => null, fraseDaFalha) : null;
      const leitura = await ler();
      return falhou ? { ...leitura, erro: leitura.erro ?? falhou } : leitura;
    },
  };
};
export type RotaDoDia = ReturnType<typeof criarRotaDoDia>;
