import * as v from 'valibot';
import type { ContextoDoControle } from '../../casca/contrato';
import { ateSair, criarRascunho } from '../../kit/rascunho';
import { cadastroInicial } from './cadastro-regras';
import { areaInicial } from './contrato';
import type { Cadastro } from './estado';

const texto = v.exactOptional(v.string());
/** A repeat after a lost answer must be the same registration: so what the store had to choose from is kept too. */
const guardado = v.object({
  passo: v.picklist([1, 2, 3, 4]),
  campos: v.record(v.string(), v.string()),
  codigoFixo: v.boolean(),
  temFardo: v.boolean(),
  unidades: v.pipe(v.array(v.object({ sigla: v.string(), nome: v.string(), fracionada: v.boolean() })), v.readonly()),
  areas: v.pipe(v.array(areaInicial), v.readonly()),
  sugestao: v.nullable(v.object({ codigo: v.string(), descricao: texto, ncm: texto, cest: texto })),
  talvezFeito: v.boolean(),
});

/** A half-registered product, for the page that comes after one that the phone has thrown away. */
export const criarCadastroGuardado = (ctx: Pick<ContextoDoControle, 'casca' | 'opcoes'>) => {
  const rascunho = criarRascunho(ctx, 'cadastro', dados => v.parse(guardado, dados), ateSair);
  return {
    guardar: (c: Cadastro | null) =>
      rascunho.guardar(
        c && { ...c, campos: { ...c.campos }, talvezFeito: c.talvezFeito || c.ocupado === 'cadastrando' },
      ),
    /** As it was left, if it was begun with this code; null for one that is typed. Else a new one. */
    retomar: (codigo: string | null): Cadastro => {
      const novo = cadastroInicial(codigo);
      const antes = rascunho.ler();
      const mesmo = antes && (codigo === null ? !antes.codigoFixo : antes.campos.codigo?.trim() === codigo.trim());
      if (!mesmo) return novo;
      return {
        ...novo,
        ...antes,
        codigoFixo: novo.codigoFixo,
        campos: { ...novo.campos, ...antes.campos },
        // Nobody is asked for it any more.
        ...(antes.talvezFeito && { skuPrevisto: null }),
      };
    },
  };
};
