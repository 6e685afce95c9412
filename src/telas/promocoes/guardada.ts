import * as v from 'valibot';
import type { ContextoDoControle } from '../../casca/contrato';
import { ateSair, criarRascunho } from '../../kit/rascunho';
import { dia } from '../../porta/esquemas';
import { produtoDaPromocao } from './contrato';
import type { EstadoDoCriarPromocao } from './estado';

const guardado = v.object({
  tela: v.picklist(['produtos', 'desconto']),
  escolhidos: v.pipe(v.array(produtoDaPromocao), v.readonly()),
  faltam: v.array(v.tuple([v.string(), v.object({ lendo: v.boolean(), motivo: v.nullable(v.string()) })])),
  regra: v.picklist(['PERCENTUAL', 'VALOR_MENOS', 'PRECO_FINAL', 'MARGEM_MINIMA']),
  valor: v.string(),
  porItem: v.array(v.tuple([v.string(), v.string()])),
  nome: v.string(),
  de: v.string(),
  ate: v.string(),
  onde: v.picklist(['CAIXAS', 'TOTENS', 'AMBOS']),
  tenho: v.boolean(),
  duvida: v.nullable(
    v.object({
      name: v.string(),
      startsOn: dia,
      endsOn: dia,
      produtos: v.pipe(v.array(v.string()), v.readonly()),
      forma: v.string(),
    }),
  ),
});

/**
 * The phone may throw the page away while the person takes a call. So the products that were read and what was decided
 * about them are kept. The store's figures, the person's confirmations and approvals are not.
 */
export const criarPromocaoGuardada = (
  ctx: Pick<ContextoDoControle, 'casca' | 'opcoes'>,
  estado: EstadoDoCriarPromocao,
) => {
  const rascunho = criarRascunho(ctx, 'promocao', dados => v.parse(guardado, dados), ateSair);
  return {
    guardar: () => {
      const { tela, escolhidos, faltam, regra, valor, porItem, nome, de, ate, onde, tenho, duvida } = estado;
      if (tela === 'salva' || !(escolhidos.length || faltam.size)) return rascunho.guardar(null);
      rascunho.guardar({
        tela: tela === 'produtos' ? tela : 'desconto',
        escolhidos,
        faltam: [...faltam],
        regra,
        valor,
        porItem: [...porItem],
        nome,
        de,
        ate,
        onde,
        tenho,
        duvida,
      });
    },
    /** Goes on with what was kept, unless the person is working on a promotion already. */
    retomar: () => {
      const antes = estado.escolhidos.length || estado.faltam.size ? null : rascunho.ler();
      if (antes) Object.assign(estado, { ...antes, faltam: new Map(antes.faltam), porItem: new Map(antes.porItem) });
    },
  };
};
