import type { criarFalhas } from './falhas.ts';
import type { criarLoja } from './loja.ts';
import { type criarNuvem, escopoDe, ORGANIZACAO } from './nuvem.ts';
import type { Pedido } from './pedidos.ts';
import type { Aparelho } from './portaria.ts';

export interface OpcoesDoConvite {
  /** The login of the person it is for; the owner when absent. */
  para?: string;
  /** A link of the older kind, which names no site and node. */
  legado?: boolean;
}

interface Partes {
  origem: string;
  usuario: string;
  falhas: ReturnType<typeof criarFalhas>;
  nuvem: ReturnType<typeof criarNuvem>;
  loja: ReturnType<typeof criarLoja>;
  aparelhos: Aparelho[];
  aoMudar(): void;
}

/**
 * What tests do to the cloud and to the first store. Each command takes at most one value that JSON can
 * carry, so the same commands work from another process (see `controlar`).
 */
export const criarControle = ({ origem, usuario, falhas, nuvem, loja, aparelhos, aoMudar }: Partes) => ({
  convite: ({ para = usuario, legado = false }: OpcoesDoConvite = {}) =>
    nuvem.convidar({ organizacao: ORGANIZACAO, escopo: legado ? null : escopoDe(loja.id) }, para, origem).inviteLink,

  falhar: falhas.marcar,
  pararDeFalhar: falhas.limpar,

  /** Blocks every paired device, as the back office does, or lets them in again. */
  bloquear: (bloqueado = true) => {
    for (const aparelho of aparelhos) aparelho.bloqueado = bloqueado;
    aoMudar();
  },
  encerrarSessoes: loja.encerrarSessoes,
  /** The last push registration of each device. */
  avisos: () => [...nuvem.registros.values()],

  abrirPedido: (dados: Partial<Pedido> = {}) => loja.pedidos.abrir({ action: 'ITEM_REMOVE', ...dados }),
  abrirAjuda: loja.ajudas.abrir,
  vencerPedido: loja.pedidos.vencer,
  decidirPedido: ({ id, aprovar }: { id: string; aprovar: boolean }) =>
    loja.pedidos.decidir(id, aprovar ? 'APPROVED' : 'DENIED'),
});

export type Controle = ReturnType<typeof criarControle>;

export const CAMINHO_DO_CONTROLE = '/loja-local/controle';

/** The commands of a local store that runs in another process, served at `origem`. */
export const controlar =
  (origem: string) =>
  async <C extends keyof Controle>(
    comando: C,
    ...valores: Parameters<Controle[C]>
  ): Promise<ReturnType<Controle[C]>> => {
    const resposta = await fetch(`${origem}${CAMINHO_DO_CONTROLE}`, {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify({ comando, valores }),
    });
    if (!resposta.ok) throw new Error(`${comando}: ${await resposta.text()}`);
    return resposta.json();
  };
