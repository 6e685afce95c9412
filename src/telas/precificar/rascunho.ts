import * as v from 'valibot';
import type { ContextoDoControle } from '../../casca/contrato';
import { ateSair, criarRascunho } from '../../kit/rascunho';
import { textoOuNada } from '../../porta/esquemas';
import type { Decisoes, EstadoDoPrecificar } from './estado';

const decisao = v.object({
  productId: v.string(),
  hoje: v.pipe(v.array(v.nullable(v.string())), v.readonly()),
  revisto: textoOuNada,
  price: v.nullable(v.string()),
  presentations: v.record(v.string(), v.string()),
});
const guardado = v.object({
  /** The open invoice, which a new page opens again. */
  aberta: v.nullable(v.object({ documentId: v.string(), documentKey: v.string() })),
  notas: v.array(v.tuple([v.string(), v.array(v.tuple([v.number(), decisao]))])),
  valer: v.picklist(['TROCA', 'AGENDADO']),
  agendado: v.string(),
});

/** What was decided and not saved yet, by invoice: it is there again after a look at another one, and on a new page. */
export const criarDecididas = (ctx: Pick<ContextoDoControle, 'casca' | 'opcoes'>, estado: EstadoDoPrecificar) => {
  const rascunho = criarRascunho(ctx, 'precificar', dados => v.parse(guardado, dados), ateSair);
  const antes = rascunho.ler();
  if (antes) Object.assign(estado, { valer: antes.valer, agendado: antes.agendado });
  const notas = new Map<string, Decisoes>(antes?.notas.map(([id, decisoes]) => [id, new Map(decisoes)]));

  return {
    da: (documentId: string): Decisoes => notas.get(documentId) ?? new Map(),
    /** The invoice that was left open on an earlier page. */
    aberta: () => rascunho.ler()?.aberta,

    /** To be called after each change. Once its prices are saved, nothing of an invoice is kept. */
    guardar: () => {
      const { nota, tela, decisoes, valer, agendado } = estado;
      const aberta =
        nota && tela !== 'resultado' ? { documentId: nota.documentId, documentKey: nota.documentKey } : null;
      if (nota) notas.delete(nota.documentId);
      if (aberta && decisoes.size) notas.set(aberta.documentId, decisoes);
      const vazio = !aberta && !notas.size;
      rascunho.guardar(vazio ? null : { aberta, notas: [...notas].map(([id, d]) => [id, [...d]]), valer, agendado });
    },
    descartar: (documentId: string) => void notas.delete(documentId),
  };
};
