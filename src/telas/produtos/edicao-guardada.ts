import * as v from 'valibot';
import type { ContextoDoControle } from '../../casca/contrato';
import { ateSair, criarRascunho } from '../../kit/rascunho';
import { fichaDoProduto } from './contrato';
import { acompanharFicha, mudancasDaEdicao } from './edicao-regras';
import type { Edicao } from './estado';

const apresentacao = v.object({
  n: v.number(),
  presentationId: v.nullable(v.string()),
  unidade: v.string(),
  nome: v.string(),
  codigo: v.string(),
  fator: v.string(),
  preco: v.string(),
});
const guardada = v.object({
  ficha: fichaDoProduto,
  campos: v.record(v.string(), v.string()),
  aps: v.array(apresentacao),
  numeradas: v.number(),
});

/** A half-done edit, for the page that comes after one that the phone has thrown away. */
export const criarEdicaoGuardada = (ctx: Pick<ContextoDoControle, 'casca' | 'opcoes'>) => {
  const rascunho = criarRascunho(ctx, 'edicao', dados => v.parse(guardada, dados), ateSair);
  /** What another page has left. An edit that the person has left on this one begins anew. */
  let deAntes = rascunho.ler();
  return {
    /** Keeps the edit as it is now; null once it is saved or given up. */
    guardar: (e: Edicao | null) => {
      const mudou = e && mudancasDaEdicao(e).length > 0;
      rascunho.guardar(mudou ? { ficha: e.ficha, campos: { ...e.campos }, aps: e.aps, numeradas: e.numeradas } : null);
    },
    /**
     * Puts the kept edit into the form of the same product, which was just opened with newer data. Answers whether
     * there is something to save.
     */
    retomar: (e: Edicao): boolean => {
      const { ficha } = e;
      if (deAntes?.ficha.productId !== ficha.productId) return false;
      Object.assign(e, deAntes, { campos: { ...e.campos, ...deAntes.campos } });
      deAntes = null;
      acompanharFicha(e, ficha);
      return mudancasDaEdicao(e).length > 0;
    },
  };
};
