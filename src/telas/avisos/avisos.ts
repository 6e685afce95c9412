import './avisos.css';
import type { DestinoDoAviso } from '../../aparelho/contrato';
import { abrirChamadoDoSuporte } from '../../aparelho/suporte';
import type { ContextoDoControle } from '../../casca/contrato';
import { porNome } from '../../kit/acoes';
import { deuCerto } from '../../kit/aviso';
import { type Marcacao, VAZIO } from '../../kit/marcacao';
import type { Modulo } from '../../porta/contrato';
import { adiadoHoje, adiarPorHoje } from './adiamento';
import { faixaAvisos, folhaAvisos } from './avisos-visoes';
import type { FolhaDosAvisos } from './estado';

export type ContextoDosAvisos = Pick<ContextoDoControle, 'casca' | 'agora' | 'desenhar' | 'ligada' | 'opcoes'> & {
  abrirCaixa(cashSessionId: string): void;
  abrirPedido(id: string): void;
  abrirAjuda(id: string): void;
  abrirCrediario(aba: string | null): void;
  abrirFotoPedida(requestId: string): void;
  abrirEntregas(): void;
  abrirAlerta(id: string): void;
  /** Finds out which stores this device has: the notice may be of one that this login can't ask. */
  verAparelho(): unknown;
};

/**
 * How long the app remembers where a tapped notice led. In the morning the login may have expired, which the app learns
 * only when it then asks the store: after the password it goes there again.
 */
const LEMBRADO_MS = 60_000;

const LIGADOS = {
  entregas: 'Avisos de mudanças na rota ligados neste celular.',
  computador: 'Avisos ligados: quando um caixa pedir aprovação, este computador mostra o aviso na tela.',
  celular: 'Avisos ligados: quando um caixa pedir aprovação, este celular toca e vibra, mesmo com o App fechado.',
} as const;

export const criarControleAvisos = (ctx: ContextoDosAvisos) => {
  const { casca, opcoes, desenhar } = ctx;
  const { avisos } = opcoes;
  const tem = (modulo: Modulo) => !!casca.pessoa?.modulos.includes(modulo);
  /** Notices are for people who approve or deliver: whoever can't approve gets only those about the route. */
  const soEntregas = () => !tem('APROVAR');

  // ---- switching notices on ----

  const abrirFolha = () => {
    casca.folha = { t: 'avisos', enviando: false, erro: null };
  };

  /** After each login: offers to switch notices on, unless the person has put it off for today or is busy already. */
  const preparar = async () => {
    const recebe = tem('APROVAR') || tem('ENTREGAS');
    casca.avisos = avisos && recebe ? await avisos.situacao().catch(() => null) : null;
    if (casca.fase !== 'app') return;
    // A courier always has the delivery screen open: that does not count as busy.
    const livre = !casca.folha && (!casca.sub || casca.sub.t === 'entregador');
    if (casca.avisos === 'PEDIR' && livre && !adiadoHoje(ctx.agora())) abrirFolha();
    desenhar();
  };

  /**
   * The person may have allowed or blocked notices in the settings, as the sheet tells them to. Whoever gets no notices
   * has no state that could change.
   */
  const reler = async () => {
    const antes = casca.avisos;
    // While notices are being switched on, `ativar` reads the state itself.
    if (!avisos || !antes || (casca.folha?.t === 'avisos' && casca.folha.enviando)) return;
    casca.avisos = await avisos.situacao().catch(() => antes);
    if (casca.avisos === antes) return;
    if (casca.avisos === 'ATIVO' && casca.folha?.t === 'avisos') casca.folha = null;
    desenhar();
  };
  avisos?.aoMudar?.(() => void reler());

  /** Nothing may be awaited before `ativar`: browsers show their question only directly after the person's tap. */
  const ativar = async () => {
    const { folha } = casca;
    if (folha?.t !== 'avisos' || folha.enviando || !avisos) return;
    folha.enviando = true;
    folha.erro = null;
    desenhar();
    const r = await avisos
      .ativar()
      .catch(() => ({ ok: false, motivo: 'Não deu para ativar os avisos agora. Tente de novo.' }) as const);
    folha.enviando = false;
    casca.avisos = await avisos.situacao().catch(() => casca.avisos);
    if (r.ok) {
      if (casca.folha === folha) casca.folha = null;
      casca.aviso = deuCerto(LIGADOS[soEntregas() ? 'entregas' : opcoes.computador ? 'computador' : 'celular']);
    } else {
      // Where notices are blocked, the sheet itself tells how to allow them on this device.
      folha.erro = casca.avisos === 'NEGADO' ? null : r.motivo;
    }
    desenhar();
  };

  // ---- where a tapped notice leads ----

  const destinos = porNome<[id: string]>({
    sangria: id => tem('APROVAR') && ctx.abrirCaixa(id),
    alerta: id => ctx.abrirAlerta(id),
    ajuda: id => tem('APROVAR') && ctx.ligada('aprovar') && ctx.abrirAjuda(id),
    crediario: id => tem('FINANCEIRO') && ctx.abrirCrediario(id === 'atraso' ? 'ATRASO' : null),
    // The photo of a customer needs no right of its own: the store asks whoever stands near the customer.
    'foto-cliente': id => ctx.abrirFotoPedida(id),
    aprovar: id => tem('APROVAR') && ctx.abrirPedido(id),
    entregas: () => tem('ENTREGAS') && ctx.abrirEntregas(),
  });

  const abrirDestino = (d: DestinoDoAviso) => {
    if (d.tipo === 'suporte') {
      abrirChamadoDoSuporte(d.id, url => window.open(url, '_blank', 'noopener,noreferrer'));
      return;
    }
    casca.destino = d;
    if (casca.fase !== 'app') return;
    destinos(d.tipo, d.id);
    void ctx.verAparelho();
    setTimeout(() => {
      if (casca.destino === d && casca.fase === 'app') casca.destino = null;
    }, LEMBRADO_MS);
  };

  return {
    preparar,
    voltou: () => void reler(),
    abrirDestino,
    /** The bar on the Aprovar tab. It speaks of approval requests, so only people who approve see it. */
    faixa: (): Marcacao => (avisos && tem('APROVAR') ? faixaAvisos(casca.avisos, opcoes.computador) : VAZIO),
    folha: ({ enviando, erro }: FolhaDosAvisos): Marcacao =>
      avisos
        ? folhaAvisos({
            entregas: soEntregas(),
            computador: opcoes.computador === true,
            meio: avisos.meio,
            situacao: casca.avisos,
            enviando,
            erro,
          })
        : VAZIO,
    clique: porNome({
      'avisos-abrir': () => {
        if (!avisos) return;
        abrirFolha();
        desenhar();
        void reler();
      },
      'avisos-ativar': () => void ativar(),
      'avisos-depois': () => {
        adiarPorHoje(ctx.agora());
        casca.folha = null;
        desenhar();
      },
    }),
  };
};
