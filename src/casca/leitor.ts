/** The largest gap between two keys of one read, in ms: nobody types so fast. */
export const MS_ENTRE_TECLAS = 50;
const FIM = ['Enter', 'Tab', ' '];

/** Long enough for an invoice's key or a product's code: what is typed into an amount is shorter. */
const ehLeitura = (codigo: string) => /^\d{8,}$/.test(codigo);

/**
 * Tells a barcode reader, which is a keyboard to the device, from a person: it types its code in one burst and
 * ends it with Enter, Tab or a space. `aoLer` gets each burst, and says whether it was one.
 */
export const criarLeitorUsb = (aoLer: (codigo: string) => boolean, ms = MS_ENTRE_TECLAS) => {
  let buf = '';
  let ultimo = Number.NEGATIVE_INFINITY;
  /** Some readers end a code with two keys. */
  let acabou = false;
  const limpar = () => {
    buf = '';
    acabou = false;
  };
  return {
    /** One key, with its event's time. True when it is the reader's end of a code: it presses nothing then. */
    tecla: (key: string, em: number): boolean => {
      if (em - ultimo > ms) limpar();
      ultimo = em;
      if (FIM.includes(key)) {
        const codigo = buf;
        buf = '';
        if (codigo) acabou = aoLer(codigo);
        return acabou;
      }
      // Capital letters come with their Shift.
      if (key === 'Shift') return false;
      const antes = buf;
      limpar();
      if (key.length === 1) buf = antes + key;
      return false;
    },
    /** How much of a burst is in. */
    teclas: () => buf.length,
    limpar,
  };
};

/** What is only ticked takes no text: there a reader types beside the fields. */
const CAMPO = 'input:not([type="checkbox"], [type="radio"], [type="file"]), textarea, select';
const NUNCA_CODIGO =
  'select, [inputmode="decimal"], [data-maiusculas], [type="date"], [type="datetime-local"], [type="month"]';
type SemCodigo = HTMLInputElement | HTMLSelectElement;
/** The usual code of a product has 13 digits. */
const semLugar = (campo: Element | null) =>
  campo instanceof HTMLInputElement && campo.maxLength >= 0 && campo.maxLength < 13;

const campoDe = (e: KeyboardEvent) => (e.target instanceof Element ? e.target.closest(CAMPO) : null);
/** An amount, a name, a choice, a day or a few digits: a whole code is never meant for it. */
const nuncaCodigo = (campo: Element | null): campo is SemCodigo =>
  (campo?.matches(NUNCA_CODIGO) ?? false) || semLugar(campo);
/** A text beside which Enter pays or posts a bill: a code may be noted there, but sends nothing. */
const soAnotado = (campo: Element | null) => campo?.matches('form:has([type="submit"][data-enter]) input') ?? false;
const comTecla = (e: KeyboardEvent) => e.ctrlKey || e.altKey || e.metaKey || e.isComposing;

/** What stands in the form now, this field first; and how to put it back. A price follows the cost beside it. */
const guardarForm = (campo: SemCodigo) => {
  const campos = [...(campo.form?.elements ?? [])].filter(c => c instanceof HTMLInputElement);
  const antes = new Map([campo, ...campos].map(c => [c, c.value]));
  return () => {
    for (const [c, valor] of antes) {
      if (c.value === valor) continue;
      c.value = valor;
      c.dispatchEvent(new InputEvent('input', { bubbles: true }));
      // A choice acts as soon as it is another one.
      if (c instanceof HTMLSelectElement) c.dispatchEvent(new Event('change', { bubbles: true }));
    }
  };
};

/**
 * Hears a reader wherever the focus is, but for fields that take text: there it types like a person. What it
 * types into an amount or a day is a code all the same, and what stood there stays. Answers what to ask for each
 * key that goes down: true when it ended a code, and is to press nothing.
 */
export const criarOuvidoDoLeitor = (aoLer: (codigo: string) => void) => {
  /** The field that the burst goes into. */
  let campo: Element | null = null;
  /** Makes its form what it was before. */
  let desfazer: (() => void) | null = null;
  const leitor = criarLeitorUsb(codigo => {
    if (campo && !ehLeitura(codigo)) return false;
    desfazer?.();
    if (!campo || desfazer) aoLer(codigo);
    return true;
  });

  return (e: KeyboardEvent): boolean => {
    const aqui = campoDe(e);
    if (comTecla(e) || (aqui && !nuncaCodigo(aqui) && !soAnotado(aqui))) {
      leitor.limpar();
      return false;
    }
    if (leitor.tecla(e.key, e.timeStamp)) {
      e.preventDefault();
      return true;
    }
    if (leitor.teclas() > 1) return false;
    campo = aqui;
    desfazer = nuncaCodigo(aqui) ? guardarForm(aqui) : null;
    return false;
  };
};

/** As long as an invoice's key, and as no product's code. */
const CHAVE_DE_NOTA = /^\d{44}$/;

/**
 * A collector never types into nothing: on a screen with a field for codes (`data-leitor`), that field gets
 * what is read anywhere, and what is typed beside the fields from the first key on. One for products only
 * (`data-leitor="produto"`) leaves an invoice's key to `semCampo`, as a screen without such a field does with every
 * whole code; and under a sheet it takes none, or another product would stand behind what the sheet changes.
 * Answers as above.
 */
export const criarTecladoDaTela = (raiz: HTMLElement, semCampo: () => ((codigo: string) => void) | undefined) => {
  const campoDosCodigos = () => raiz.querySelector<HTMLInputElement>('input[data-leitor]');
  const toma = (campo: HTMLInputElement, codigo: string) =>
    campo.dataset.leitor !== 'produto' || !(campo.closest('[inert]') || (semCampo() && CHAVE_DE_NOTA.test(codigo)));
  const entregar = (destino: HTMLInputElement | null, codigo: string) => {
    if (destino && toma(destino, codigo)) {
      destino.value = codigo;
      destino.form?.requestSubmit();
    } else if (ehLeitura(codigo)) {
      if (destino) destino.value = '';
      semCampo()?.(codigo);
    }
  };
  const leu = criarOuvidoDoLeitor(codigo => entregar(campoDosCodigos(), codigo));
  /** When the last character came. */
  let ultimo = Number.NEGATIVE_INFINITY;
  return (e: KeyboardEvent): boolean => {
    const destino = campoDosCodigos();
    const campo = campoDe(e);
    if (!destino && !semCampo() && !nuncaCodigo(campo) && !soAnotado(campo)) return false;
    const doLeitor = e.timeStamp - ultimo <= MS_ENTRE_TECLAS;
    if (e.key.length === 1) ultimo = e.timeStamp;
    // In the field itself Enter sends the code. A reader may end it with Tab, and means the same.
    const entrega = e.key === 'Tab' || (e.key === 'Enter' && destino && !toma(destino, destino.value));
    if (destino && e.target === destino && doLeitor && entrega) {
      e.preventDefault();
      entregar(destino, destino.value);
      return true;
    }
    if (leu(e)) return true;
    // It has the focus before the key writes. A space presses the button that has it.
    if (destino && !campo && !comTecla(e) && e.key.length === 1 && e.key !== ' ') {
      destino.focus();
      // Else a code would be joined to the one before.
      destino.select();
    }
    return false;
  };
};
