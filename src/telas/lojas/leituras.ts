import { criarVagas } from '../../kit/vagas';
import type { LojaPareada, PedidoDeAprovacao, PortaDaLoja } from '../../porta/contrato';
import { FalhaDaLoja, lojaRecusou, semResposta } from '../../porta/resultado';
import type { DadosDaLoja, Resposta } from './estado';

/** Another store than the open one, as it last answered. */
export interface OutraLoja extends DadosDaLoja {
  lendo: boolean;
  /** All requests that it has ever named: of these it alone can say that they are gone. */
  readonly conhecidos: Set<string>;
  readonly decididos: Set<string>;
  /** Which question for its requests it has answered last, and which got no answer: they are counted over all stores. */
  respondida: number;
  perdida: number;
}

interface Opcoes {
  daLoja(id: string): PortaDaLoja | null;
  /** The figures are in sight; else only requests are asked for. */
  comPainel(): boolean;
  comPedidos(): boolean;
  mudou(): void;
}

/**
 * A browser has six connections to the cloud, and whatever the person sends needs one of them. A silent store holds
 * its own until the port gives it up: those share a single one.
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

/** The other stores, each read for itself: none waits for a slower one. */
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
      // What the person may not see now is not left from before.
      if (lojaRecusou(falha)) d.painel = null;
      d.resposta = respostaDe(falha);
    }
    o.mudou();
  };

  /** `painel`: the reading that goes on beside this one, and says how the store is. */
  const lerPedidos = async (d: OutraLoja, painel: Promise<void> | null) => {
    const pergunta = ++perguntas;
    let lista: PedidoDeAprovacao[];
    try {
      lista = await perguntar(d, porta => porta.pedidos());
    } catch (falha) {
      await painel;
      d.perdida = pergunta;
      if (!painel) d.resposta = respostaDe(falha);
      // Nobody can decide them now.
      if (d.resposta.tipo !== 'certa') d.pedidos = [];
      return;
    }
    d.respondida = pergunta;
    if (!painel) d.resposta = { tipo: 'certa' };
    // An older answer may still have what was decided here meanwhile.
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
    /** The listing has come: what is known of a store stays with it. */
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
    /** More is about to come. Of a silent store nobody knows when. */
    chegando: () => [...lojas.values()].some(d => d.lendo && d.resposta.tipo !== 'calada'),
    /** The last question so far: whoever asks now goes by answers to later ones. */
    perguntas: () => perguntas,
  };
};
