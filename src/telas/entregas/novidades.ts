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

/** What somebody at the store has changed meanwhile, and what the store has refused since. */
export const criarNovidades = ({ e, fila, registro, irPara, avisar }: Contexto) => {
  /** Until the courier has read it. */
  const mudancas = new Set<string>();
  /** What was refused before the last reading of the route, which tells why. */
  const conhecidas = new Set<string>();
  /** Some of it the courier has not had before them. */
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

  /** The load or the day is done, also where the answer to the courier's own tap got lost. */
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

  /** One box for each stop and kind. A proof whose stop is on the route stands there instead. */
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

  /** For whoever has no box in sight: all that there is to tell, or where it stands. */
  const frase = () => {
    const [uma = '', ...outras] = new Set(recusadas().map(x => recusaEmPalavras(x, registro())));
    if (!outras.length) return { texto: uma, tudo: true };
    return { texto: `Há envios recusados pela loja.${comCaixas() ? '' : ' Veja em Meu dia.'}`, tudo: false };
  };

  return {
    /** Two records of one route. */
    comparar(antes: RotaDoContrato, nova: RotaDoContrato) {
      compararParadas(antes, nova);
      if (nova.status !== antes.status) passarA(nova.status);
    },
    /** After each reading of the route. Answers what is new. */
    lerRecusas(): Esperando[] {
      const novas = fila.esperam().filter(x => x.recusa !== null && !conhecidas.has(x.operationId));
      for (const { operationId } of novas) conhecidas.add(operationId);
      // The open stop tells of its own proof.
      porLer ||= novas.some(x => !(e.tela === 'parada' && x.tipo === 'comprovante' && x.de === e.paradaId));
      return novas;
    },
    recusados,
    /** All of them are read; a proof is given up by itself. */
    entendi: () => Promise.all(recusadas().map(x => x.tipo !== 'comprovante' && fila.descartar(x.operationId))),

    /** The screen of the route begins with something new, or will at once. */
    haOQueLer: () => mudancas.has(FICHA_FECHADA) || (porLer && recusados().length > 0),
    /** For the status line. At the top of the page the boxes tell it themselves. */
    aviso(noTopo: boolean): Aviso | null {
      if (mudancas.size) return recado([...mudancas].join(' '));
      if (!porLer || (noTopo && comCaixas() && recusados().length)) return null;
      const { texto } = frase();
      return texto ? naoDeu(texto) : null;
    },
    /** The courier goes on, and had this line before them, or the boxes. */
    marcarLida(linha: string | undefined, caixasEmVista: boolean) {
      for (const mudanca of mudancas) if (linha?.includes(mudanca)) mudancas.delete(mudanca);
      const { texto, tudo } = frase();
      if (caixasEmVista || (tudo && linha === texto)) porLer = false;
    },
    /** The new stop is the courier's own doing. */
    pegou() {
      mudancas.delete(NOVA_PARADA);
    },
  };
};
