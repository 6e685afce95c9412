import * as v from 'valibot';
import type { ContextoDoControle } from '../../casca/contrato';
import { ateSair, criarRascunho } from '../../kit/rascunho';
import { cadastroInicial } from './cadastro-regras';
import { areaInicial } from './contrato';
import type { Cadastro } from './estado';

const texto = v.exactOptional(v.string());
/**
 * After a lost answer the repeat must be the very same registration. That also depends on the store's units and places:
 * so they are kept with what was typed.
 */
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

/** Keeps a registration that is not finished. If the phone throws the page away, the next page finds it again. */
export const criarCadastroGuardado = (ctx: Pick<ContextoDoControle, 'casca' | 'opcoes'>) => {
  const rascunho = criarRascunho(ctx, 'cadastro', dados => v.parse(guardado, dados), ateSair);
  return {
    guardar: (c: Cadastro | null) =>
      rascunho.guardar(
        c && { ...c, campos: { ...c.campos }, talvezFeito: c.talvezFeito || c.ocupado === 'cadastrando' },
      ),
    /**
     * The registration as it was left, if it was begun for the same code; otherwise a new one. `codigo` is null when
     * the person types the code in the form.
     */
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
        // After such a try the next number is not taken from the store any more. Undefined would show it as loading.
        ...(antes.talvezFeito && { skuPrevisto: null }),
      };
    },
  };
};
