import type { Recusa, ResultadoDaPorta } from '../../porta/resultado';
import type { PortaDoAbastecimento, VinculoDeAbastecimento } from './contrato';
import type { LojaDoAbastecimento } from './estado';
import { linkDe, type Plano, SEM_RESPOSTA } from './regras';

/** The port to one store's side of the link; null when the store is no longer listed. */
export type PortaDe = (id: string) => Promise<PortaDoAbastecimento | null>;

export const mesmoLink = (a: VinculoDeAbastecimento, b: VinculoDeAbastecimento): boolean =>
  JSON.stringify(a) === JSON.stringify(b);

/** Writes one store's side. If the answer gets lost, the store is read again: its link tells whether it was done. */
const gravar = async (
  loja: LojaDoAbastecimento,
  link: VinculoDeAbastecimento,
  portaDe: PortaDe,
): Promise<{ ok: true } | Recusa> => {
  const porta = await portaDe(loja.id).catch(() => null);
  if (!porta) return { ok: false, motivo: SEM_RESPOSTA.motivo };
  const r = await porta.gravar(link);
  if (!r.ok && !r.talvezFeita) return r;
  const depois = r.ok ? r : await porta.ler();
  loja.leitura = depois;
  return r.ok || (depois.ok && mesmoLink(depois.data.link, link)) ? { ok: true } : SEM_RESPOSTA;
};

const nomes = (planos: readonly Plano[]) => planos.map(p => p.loja.nome).join(', ');

/** Writes one store after the other. If one refuses, those already written get their former link back, last first. */
export const gravarEmCadaLoja = async (planos: readonly Plano[], portaDe: PortaDe): Promise<ResultadoDaPorta> => {
  /** The stores written so far, each with the link that it had before. */
  const feitos: Plano[] = [];
  for (const { loja, link } of planos) {
    const antes = linkDe(loja);
    if (mesmoLink(antes, link)) continue;
    const fim = await gravar(loja, link, portaDe);
    // A store that did not answer may still do the write later. So its former link is sent after it, too.
    if (fim.ok || fim.talvezFeita) feitos.unshift({ loja, link: antes });
    if (fim.ok) continue;

    const desfeitos: Plano[] = [];
    const aConferir: Plano[] = [];
    for (const plano of feitos)
      ((await gravar(plano.loja, plano.link, portaDe)).ok ? desfeitos : aConferir).push(plano);
    const desfeito = desfeitos.length ? ` Desfeito em ${nomes(desfeitos)}.` : '';
    const conferir = aConferir.length ? ` Confira ${nomes(aConferir)}: não deu para desfazer.` : '';
    return {
      ok: false,
      motivo: `${loja.nome}: ${fim.motivo}${desfeito}${conferir}`,
      ...(fim.codigo && { codigo: fim.codigo }),
    };
  }
  return { ok: true, data: null };
};
