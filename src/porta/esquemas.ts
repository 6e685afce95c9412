import * as v from 'valibot';
import { type Dia, dataValida } from '../kit/dia';
import { lerDinheiro } from '../kit/reais';

// How the store's answers are read. A store may be newer than the app, or have one odd record: nothing but
// what a screen cannot do without is required, and the rest has a stand-in.

/** A list without the records that cannot be read: none of them may hide the others. */
export const lista = <T>(registro: v.GenericSchema<unknown, T>) =>
  v.pipe(
    v.array(v.unknown()),
    v.transform(itens =>
      itens.flatMap(item => {
        const lido = v.safeParse(registro, item);
        return lido.success ? [lido.output] : [];
      }),
    ),
  );

/** A text; empty also where the store sent none. */
export const texto = v.fallback(v.string(), '');
/** A text or null; null also where the store sent something else. */
export const textoOuNada = v.fallback(v.nullable(v.string()), null);
export const numeroOuNada = v.fallback(v.nullable(v.number()), null);
/** A field that may be absent; a value of another kind counts as absent too. */
export const seVier = <T>(valor: v.GenericSchema<unknown, T>) => v.fallback(v.optional(valor), undefined);
/** A number that is only shown, as a register's or a receipt's. Stores write it as text or as a number. */
export const numeroEscrito = v.pipe(v.union([v.string(), v.number()]), v.transform(String));
/** A number to compute with. Some stores write it as decimal text, like money. */
export const numeroLido = v.union([v.number(), v.pipe(v.string(), v.decimal(), v.transform(Number))]);
export const sim = v.fallback(v.boolean(), false);

export const dia = v.custom<Dia>(x => typeof x === 'string' && dataValida(x));
/** An amount that the app can compute with. */
export const dinheiro = v.custom<string>(x => typeof x === 'string' && lerDinheiro(x) !== null);
/** An amount, or null where the store keeps it from the person or does not know it. */
export const dinheiroOuNada = v.fallback(v.nullable(dinheiro), null);
