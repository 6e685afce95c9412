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
  /** The store's record is another one now. `antes` is the one that it replaces. */
  mudou(antes: RotaDoContrato | null): void;
};

/** What a reading has come to, in the person's words: both null when the store has answered. */
export interface RotaLida {
  erro: string | null;
  aviso: string | null;
}

const LIDA: RotaLida = { erro: null, aviso: null };

const ACABADAS = ['ENCERRADA', 'ACERTADA'];
const ABERTAS = ['CONFERIDA', 'LIBERADA'];

/** The route that the person is on, else the one to begin with. */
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
  /** Once the store was asked, whatever came of it. */
  let lida = false;
  let nome = '';
  /** The copy as text; empty when there is none, null when that is not known. */
  let copiada: string | null = null;
  let copiando = Promise.resolve();

  const trocar = (nova: RotaDoContrato | null) => {
    const antes = registro;
    registro = nova;
    mudou(antes);
  };

  /** Fails on a full phone. */
  const copiar = () => {
    const texto = registro ? JSON.stringify(registro) : '';
    if (texto === copiada) return copiando;
    copiada = texto;
    copiando = (registro ? copia.guardar(registro) : copia.apagar()).catch(falha => {
      copiada = null;
      throw falha;
    });
    return copiando;
  };

  /** A reading may come in after the answer to something done since. */
  const receber = (nova: RotaDoContrato | null) => {
    const maisNova = [registro, respondida].find(r => r && r.routeId === nova?.routeId && r.version > nova.version);
    if (maisNova !== registro) trocar(maisNova ?? nova);
    return copiar();
  };
  /** A phone that keeps no copy works on all the same. */
  const aplicar = (nova: RotaDoContrato | null) => receber(nova).catch(() => {});

  fila.ouvir(async rota => {
    if (rota) respondida = rota;
    const copiada = rota && rota.routeId === registro?.routeId && receber(rota);
    desenhar();
    await copiada;
  });

  const ler = async (): Promise<RotaLida> => {
    const vale = novaVez();
    /** What an earlier page has left. It is of no use to whoever has a record: it may be older. */
    const guardada = registro ? null : await copia.ler().catch(() => null);
    const abrirCopia = () => {
      if (guardada && !registro && vale()) trocar(guardada);
    };
    const semRede = (): RotaLida => {
      abrirCopia();
      return registro ? { erro: null, aviso: COPIA } : { erro: SEM_COPIA, aviso: null };
    };

    // The courier stands at a door, and the phone has closed the app behind its camera: they go on at once.
    if (guardada?.status === 'CONFERIDA') {
      abrirCopia();
      desenhar();
    }
    const silencio = setTimeout(() => {
      semRede();
      desenhar();
    }, SILENCIO_MS);
    const ultima = registro ?? guardada;
    // Past midnight a route that is out is still the one to ask for.
    const dia = ultima?.status === 'CONFERIDA' ? ultima.date : diaLocal(agora());
    const lidas = await porta.rotas(dia).catch((falha: unknown) => ({ falha }));
    clearTimeout(silencio);
    // What was changed while the app was closed is told, too.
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
    /** As the store has it. */
    registro: () => registro,
    /** With what waits on this phone: what the person has done. */
    atual: () => registro && rotaComOQueEspera(registro, fila.esperam()),
    /** The courier's name at the store; empty until the first answer. */
    nome: () => nome,
    /** Takes a record that an answer has brought, unless a newer one is here. */
    aplicar,
    ler,
    /** One round: sends what waits, and reads what has become of the route. */
    async emDia(): Promise<RotaLida> {
      // Not before the route is here: what an answer says of it would be lost with the page.
      const falhou = lida ? await fila.sincronizar().then(() => null, fraseDaFalha) : null;
      const leitura = await ler();
      return falhou ? { ...leitura, erro: leitura.erro ?? falhou } : leitura;
    },
  };
};
export type RotaDoDia = ReturnType<typeof criarRotaDoDia>;
