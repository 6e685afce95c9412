import type { ContextoDoControle } from '../../casca/contrato';
import { diaLocal } from '../../kit/dia';
import { FalhaDaLoja, semResposta } from '../../porta/resultado';
import type { PortaDasEntregas, RotaDoContrato } from './contrato';
import { rotaComOQueEspera } from './espera';

const COPIA = 'Sem resposta da loja. Cópia guardada neste aparelho; envios pendentes não são confirmações.';
const SEM_COPIA = 'Conecte à loja para baixar sua rota antes de sair.';

type Contexto = Pick<ContextoDoControle, 'agora'> & {
  porta: Pick<PortaDasEntregas, 'rotas' | 'fila' | 'copia'>;
  /** The store's record is another one now. `antes` is the one that it replaces. */
  mudou(antes: RotaDoContrato | null): void;
};

/** What a reading has come to, in the person's words: both null when the store has answered. */
export interface Leitura {
  erro: string | null;
  aviso: string | null;
}

const ACABADAS = ['ENCERRADA', 'ACERTADA'];
const ABERTAS = ['CONFERIDA', 'LIBERADA'];

/** The route that the person is on, else the one to begin with. */
const escolher = (rotas: readonly RotaDoContrato[], atual: RotaDoContrato | null) =>
  rotas.find(r => r.routeId === atual?.routeId && !ACABADAS.includes(r.status)) ??
  rotas.find(r => ABERTAS.includes(r.status)) ??
  rotas[0] ??
  null;

/** The store itself has refused. A café's network that wants a login first knows no reason, and takes no route away. */
const recusou = (falha: unknown): falha is FalhaDaLoja =>
  falha instanceof FalhaDaLoja &&
  falha.status !== 429 &&
  !semResposta(falha) &&
  Boolean(falha.reason || falha.detalhes?.access);

/** The day's route: the store's own record, its copy on the device, and over both what still waits to be sent. */
export const criarRotaDoDia = ({ porta, agora, mudou }: Contexto) => {
  const { fila, copia } = porta;
  let registro: RotaDoContrato | null = null;
  let nome = '';
  /** The copy as text; empty when there is none, null when that is not known. */
  let copiada: string | null = null;

  const trocar = (nova: RotaDoContrato | null) => {
    const antes = registro;
    registro = nova;
    mudou(antes);
  };

  /** A full phone keeps no copy, and works on all the same. */
  const copiar = async () => {
    const texto = registro ? JSON.stringify(registro) : '';
    if (texto === copiada) return;
    copiada = texto;
    await (registro ? copia.guardar(registro) : copia.apagar()).catch(() => {
      copiada = null;
    });
  };

  const aplicar = async (nova: RotaDoContrato | null) => {
    if (nova && nova.routeId === registro?.routeId && nova.version < registro.version) return;
    trocar(nova);
    await copiar();
  };

  fila.aoResponder(rota => {
    if (rota.routeId === registro?.routeId) void aplicar(rota);
  });

  const semRede = async (): Promise<Leitura> => {
    // The copy is of no use to whoever has a record: it may be older.
    const guardada = registro ? null : await copia.ler().catch(() => null);
    if (guardada && !registro) trocar(guardada);
    return registro ? { erro: null, aviso: COPIA } : { erro: SEM_COPIA, aviso: null };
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
    async ler(): Promise<Leitura> {
      try {
        const { routes, courier } = await porta.rotas(diaLocal(agora()));
        nome = courier.displayName;
        await aplicar(escolher(routes, registro));
        return { erro: null, aviso: null };
      } catch (falha) {
        if (!recusou(falha)) return semRede();
        await aplicar(null);
        return { erro: falha.motivo || 'Acesso recusado pela loja.', aviso: null };
      }
    },
  };
};
export type RotaDoDia = ReturnType<typeof criarRotaDoDia>;
