import * as v from 'valibot';
import { textoDoCampo } from '../../kit/quantidade';
import { type Copia, DESFECHOS, type MidiaDeEntrega } from './contrato';

const imagem = v.object({
  kind: v.picklist(['SIGNATURE', 'STUB', 'OCCURRENCE']),
  contentType: v.picklist(['image/jpeg', 'image/png', 'image/webp']),
  dataBase64: v.string(),
  sha256: v.string(),
}) satisfies v.GenericSchema<MidiaDeEntrega>;

/** A typed quantity. The phone may still keep a form of an earlier version, with numbers, and NaN for an empty field. */
const digitada = v.union([
  v.string(),
  v.pipe(v.number(), v.transform(textoDoCampo)),
  v.pipe(
    v.nan(),
    v.transform(() => ''),
  ),
]);

/** A proof that is being written, with the pictures taken for it. */
export const ficha = v.object({
  deliveryId: v.string(),
  tela: v.picklist(['comprovante', 'ocorrencia']),
  comprovante: v.object({
    desfecho: v.picklist(DESFECHOS),
    recebedor: v.string(),
    assinatura: v.nullable(v.string()),
    foto: v.boolean(),
    canhoto: v.boolean(),
    itens: v.record(v.string(), digitada),
    observacao: v.string(),
    reagendar: v.string(),
  }),
  fotos: v.array(imagem),
});
export type Ficha = v.InferOutput<typeof ficha>;

const PAUSA_MS = 400;

/**
 * The open proof outlives the page: a cheap phone closes the app while the camera is open, and the customer who has
 * signed is gone by then. `mudou` is to be called after each change.
 */
export const criarFichaAberta = (copia: Copia<Ficha>) => {
  let aberta: Ficha | null = null;
  let pausa: ReturnType<typeof setTimeout> | undefined;

  const gravar = () => {
    clearTimeout(pausa);
    pausa = undefined;
    // A full phone keeps no copy. The form works without one.
    void (aberta ? copia.guardar(aberta) : copia.apagar()).catch(() => {});
  };
  document.addEventListener('visibilitychange', () => document.hidden && pausa && gravar());

  const trocar = (nova: Ficha | null) => {
    if (!nova && !aberta) return;
    aberta = nova;
    gravar();
  };
  return {
    aberta: () => aberta,
    abrir: trocar,
    fechar: () => trocar(null),
    /** Writes the copy only when the person pauses, for a slow phone would hold up their typing. */
    mudou() {
      clearTimeout(pausa);
      pausa = setTimeout(gravar, PAUSA_MS);
    },
    async retomar() {
      aberta ??= await copia.ler().catch(() => null);
      return aberta;
    },
    /** Closes the form, but leaves its copy on the device: it opens again when its stop is back. */
    esquecer() {
      if (pausa) gravar();
      aberta = null;
    },
  };
};
