import { criarVagas } from '../../kit/vagas';
import type { LojaPareada, PedidoDeAprovacao, PortaDaLoja } from '../../porta/contrato';
import { FalhaDaLoja, lojaRecusou, semResposta } from '../../porta/resultado';
import type { DadosDaLoja, Resposta } from './estado';

/** Another store than the open one, as it last answered. */
export interface OutraLoja extends DadosDaLoja {
  lendo: boolean;
  /** Every request that this store has ever listed: when one is missing later, this store has closed it. */
  readonly conhecidos: Set<string>;
  /** Requests that were decided on this device: an answer that is still on its way may list them once more. */
  readonly decididos: Set<string>;
  /**
   * The number of the last question for requests that this store answered, and of the last one that it did not. All
   * stores' questions are numbered together.
   */
  respondida: number;
  perdida: number;
}

interface Opcoes {
  daLoja(id: string): PortaDaLoja | null;
  /** Whether the stores' figures are on the screen. Otherwise only their requests are asked for. */
  comPainel(): boolean;
  comPedidos(): boolean;
  mudou(): void;
}

/**
 * A browser has six connections to the cloud, and what the person sends needs one of them: so at most three other stores
 * are asked at a time. A silent store holds its connection for many seconds, so all silent ones share a fourth.
 */
const VIVAS = 3;
const CALADAS = 1;

const nova = (loja: LojaPareada): OutraLoja => ({
  loja,
  painel: null,
  pedidos: [],
  resposta: { tipo: 'nenhuma' },
  lendo: false,
  conhecidos: new Set(),
  decididos: new Set(),
  respondida: 0,
  perdida: 0,
});

const respostaDe = (falha: unknown): Resposta =>
  falha instanceof FalhaDaLoja && !semResposta(falha) ? { tipo: 'recusa', motivo: falha.motivo } : { tipo: 'calada' };

/** Reads the other stores side by side: a slow one holds up none of the others. */
export const criarLeituras = (o: Opcoes) => {
  let lojas = new Map<string, OutraLoja>();
  let perguntas = 0;
  const vivas = criarVagas(VIVAS);
  const caladas = criarVagas(CALADAS);

  const perguntar = <T>(d: OutraLoja, qual: (porta: PortaDaLoja) => Promise<T>): Promise<T> => {
    const naVaga = d.resposta.tipo === 'calada' ? caladas : vivas;
    return naVaga(async () => {
      const porta = o.daLoja(d.loja.id);
      if (!porta) throw new Error('no longer listed');
      return qual(porta);
    });
  };

  const lerPainel = async (d: OutraLoja) => {
    try {
      d.painel = await perguntar(d, porta => porta.painel());
      d.resposta = { tipo: 'certa' };
    } catch (falha) {
      // The store refuses the panel: the figures that the person could see before go.
      if (lojaRecusou(falha)) d.painel = null;
      d.resposta = respostaDe(falha);
    }
    o.mudou();
  };

  /**
   * Reads a store's requests. `painel` is the reading of its figures that runs at the same time: the end of that one
   * then says how the store is.
   */
  const lerPedidos = async (d: OutraLoja, painel: Promise<void> | null) => {
    const pergunta = ++perguntas;
    let lista: PedidoDeAprovacao[];
    try {
      lista = await perguntar(d, porta => porta.pedidos());
    } catch (falha) {
      await painel;
      d.perdida = pergunta;
      if (!painel) d.resposta = respostaDe(falha);
      // Without the store nobody can decide its requests: they are not offered.
      if (d.resposta.tipo !== 'certa') d.pedidos = [];
      return;
    }
    d.respondida = pergunta;
    if (!painel) d.resposta = { tipo: 'certa' };
    // The store may have made this list just before a request in it was decided here.
    d.pedidos = lista.filter(p => !d.decididos.has(p.requestId));
    for (const p of lista) d.conhecidos.add(p.requestId);
  };

  const ler = async (d: OutraLoja) => {
    if (d.lendo) return;
    d.lendo = true;
    const painel = o.comPainel() ? lerPainel(d) : null;
    if (o.comPedidos()) await lerPedidos(d, painel);
    await painel;
    d.lendo = false;
    o.mudou();
  };

  return {
    todas: (): readonly OutraLoja[] => [...lojas.values()],
    de: (id: string) => lojas.get(id),
    /** Takes a new list of stores. What was read of a store that is still in it stays. */
    listar: (listadas: readonly LojaPareada[]) => {
      lojas = new Map(
        listadas
          .filter(l => !l.atual)
          .map(loja => [loja.id, Object.assign(lojas.get(loja.id) ?? nova(loja), { loja })]),
      );
    },
    atualizar: () => {
      for (const d of lojas.values()) void ler(d);
    },
    /** Whether an answer is about to come. Silent stores are not waited for. */
    chegando: () => [...lojas.values()].some(d => d.lendo && d.resposta.tipo !== 'calada'),
    /**
     * The number of the last question so far. Only answers to later ones can tell of a request that is looked for now.
     */
    perguntas: () => perguntas,
  };
};
