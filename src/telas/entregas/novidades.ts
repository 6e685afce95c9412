import { type Aviso, deuCerto, naoDeu, recado } from '../../kit/aviso';
import { diferencaDaRota } from './conferencia';
import type { Esperando, FilaDeEntregas, RotaDoContrato } from './contrato';
import { comRecusados, secaoDa } from './entregador-visoes';
import { type Andamento, naParada, type Recusado, type TelaDoEntregador } from './estado';
import { recusaEmPalavras } from './palavras';

interface Contexto {
  e: Andamento;
  fila: Pick<FilaDeEntregas, 'esperam' | 'descartar'>;
  registro(): RotaDoContrato | null;
  irPara(tela: TelaDoEntregador): void;
  avisar(aviso: Aviso): void;
}

export const NOVA_PARADA = 'Nova parada na sua rota.';
const FICHA_FECHADA = 'Esta parada foi retirada. A ficha foi fechada; consulte o gerente.';

/** Tells the courier what somebody at the store has changed on the route, and what the store has refused. */
export const criarNovidades = ({ e, fila, registro, irPara, avisar }: Contexto) => {
  /** What has changed on the route, in sentences that the courier has not read yet. */
  const mudancas = new Set<string>();
  /** Refused sends that are shown. The others wait for the next reading of the route, which tells the reason. */
  const conhecidas = new Set<string>();
  /** Whether there are refusals that the courier has not seen yet. */
  let porLer = false;

  // ---- the route ----

  const compararParadas = (antes: RotaDoContrato, nova: RotaDoContrato) => {
    const { novas, retiradas, ordemDoGerente } = diferencaDaRota(antes, nova);
    const aDaFicha = retiradas.some(id => id === e.paradaId);
    const fechou = aDaFicha && naParada(e.tela);
    if (aDaFicha) e.paradaId = null;
    if (fechou) irPara('dia');
    if (retiradas.length) mudancas.add(fechou ? FICHA_FECHADA : 'Parada retirada da sua rota.');
    if (novas.length) mudancas.add(NOVA_PARADA);
    if (ordemDoGerente && !retiradas.length && !novas.length) mudancas.add('O gerente mudou a ordem.');
  };

  /** The load was confirmed, or the day closed. The courier is told even if the answer to their own tap got lost. */
  const passarA = (status: string) => {
    if (status === 'CONFERIDA') {
      if (secaoDa(e.tela) === 'carga') irPara('avisos');
      avisar(deuCerto('Carga confirmada. Avise os clientes antes de sair.'));
    } else if (status === 'ENCERRADA') {
      if (e.tela === 'parada') irPara('dia');
      avisar(deuCerto('Dia encerrado. A localização parou.'));
    }
  };

  // ---- what was refused ----

  const recusadas = () => fila.esperam().filter(x => conhecidas.has(x.operationId));

  /** One box for each stop and kind of send. A refused proof has none while its stop is on the route and shows it. */
  const recusados = (): Recusado[] => {
    const rota = registro();
    const caixas = new Map<string, Recusado>();
    for (const x of recusadas()) {
      const comprovante = x.tipo === 'comprovante' ? x.operationId : null;
      if (comprovante && rota?.stops.some(p => p.deliveryId === x.de)) continue;
      const texto = recusaEmPalavras(x, rota);
      caixas.set(comprovante ?? texto, { texto, comprovante });
    }
    return [...caixas.values()];
  };

  const comCaixas = () => !registro() || comRecusados(e.tela);

  /** For the status line, while no box is in sight: the one refusal in full, or where to read them all. */
  const frase = () => {
    const [uma = '', ...outras] = new Set(recusadas().map(x => recusaEmPalavras(x, registro())));
    if (!outras.length) return { texto: uma, tudo: true };
    return { texto: `Há envios recusados pela loja.${comCaixas() ? '' : ' Veja em Meu dia.'}`, tudo: false };
  };

  return {
    /** Takes in what has changed between two records of the same route. */
    comparar(antes: RotaDoContrato, nova: RotaDoContrato) {
      compararParadas(antes, nova);
      if (nova.status !== antes.status) passarA(nova.status);
    },
    /** To be called after each reading of the route. Answers the refusals that are new. */
    lerRecusas(): Esperando[] {
      const novas = fila.esperam().filter(x => x.recusa !== null && !conhecidas.has(x.operationId));
      for (const { operationId } of novas) conhecidas.add(operationId);
      // If the stop of a refused proof is open, its screen shows the refusal already.
      porLer ||= novas.some(x => !(e.tela === 'parada' && x.tipo === 'comprovante' && x.de === e.paradaId));
      return novas;
    },
    recusados,
    /** The courier has read the boxes: drops these sends. A refused proof has a button of its own for that. */
    entendi: () => Promise.all(recusadas().map(x => x.tipo !== 'comprovante' && fila.descartar(x.operationId))),

    /** Whether something new stands at the top of the route's screen, or will in a moment. */
    haOQueLer: () => mudancas.has(FICHA_FECHADA) || (porLer && recusados().length > 0),
    /** What is new, for the status line. Without refusals at the top of the page, where their boxes are in sight. */
    aviso(noTopo: boolean): Aviso | null {
      if (mudancas.size) return recado([...mudancas].join(' '));
      if (!porLer || (noTopo && comCaixas() && recusados().length)) return null;
      const { texto } = frase();
      return texto ? naoDeu(texto) : null;
    },
    /** To be called at each tap: what the status line (`linha`) or the boxes showed until then counts as read. */
    marcarLida(linha: string | undefined, caixasEmVista: boolean) {
      for (const mudanca of mudancas) if (linha?.includes(mudanca)) mudancas.delete(mudanca);
      const { texto, tudo } = frase();
      if (caixasEmVista || (tudo && linha === texto)) porLer = false;
    },
    /** The courier has taken a delivery over: its stop is no news to them. */
    pegou() {
      mudancas.delete(NOVA_PARADA);
    },
  };
};
