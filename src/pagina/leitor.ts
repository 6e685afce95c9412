/** The largest gap between two keys of one read, in ms: nobody types so fast. */
export const MS_ENTRE_TECLAS = 50;
/** After a longer pause another text begins: even on a busy device the keys of one code follow each other sooner. */
const MS_DE_OUTRO_TEXTO = 500;
const FIM = ['Enter', 'Tab', ' '];

/** Whether a code is long enough for a product's code or an invoice's key. */
const ehLeitura = (codigo: string) => /^\d{8,}$/.test(codigo);
/** Whether a burst is a code: nobody types four characters so fast. Only an amount might be, and it has a comma. */
const ehCodigo = (texto: string) => /^(?=.*\d)[^,]{4,}$/.test(texto);

/**
 * Tells a barcode reader, which is a keyboard to the device, from a person: it types its code in one burst and ends it
 * with Enter, Tab or a space. `aoLer` gets each burst and the key that ended it, and answers whether it was a code.
 * `ms` may allow longer gaps between the keys; `devagar` then tells that a person may have typed them.
 */
export const criarLeitorUsb = (
  aoLer: (codigo: string, fim: string, devagar: boolean) => boolean,
  ms = () => MS_ENTRE_TECLAS,
) => {
  let buf = '';
  let devagar = false;
  let ultimo = Number.NEGATIVE_INFINITY;
  /** A code has just ended. Some readers end it with two keys: the second presses nothing either. */
  let acabou = false;
  const limpar = () => {
    buf = '';
    acabou = false;
  };
  return {
    /** One key, with its event's time. True when it is the reader's end of a code: it presses nothing then. */
    tecla: (key: string, em: number): boolean => {
      const pausa = em - ultimo;
      if (pausa > ms()) limpar();
      ultimo = em;
      devagar = buf !== '' && (devagar || pausa > MS_ENTRE_TECLAS);
      if (FIM.includes(key)) {
        const codigo = buf;
        buf = '';
        if (codigo) acabou = aoLer(codigo, key, devagar);
        return acabou;
      }
      // A reader sends Shift before a capital letter: that is no part of the code.
      if (key === 'Shift') return false;
      const antes = buf;
      limpar();
      if (key.length === 1) buf = antes + key;
      return false;
    },
    /** How many characters of a burst have come. */
    teclas: () => buf.length,
    limpar,
  };
};

type Campo = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement;

/** Fields that take text. While a checkbox has the focus, a reader types beside the fields. */
const CAMPO = 'input:not([type="checkbox"], [type="radio"], [type="file"]), textarea, select';
/** The field that a screen has for codes. */
const DA_TELA = 'input:is([data-leitor=""], [data-leitor="produto"])';
/**
 * In the side panel of a wide window: the field for its amount or, while there is none, the button that Enter presses.
 */
const DO_PAINEL = '[data-digitos], [data-enter="abre"]';
/** Fields that ask for codes, as each search does. */
const PEDE_CODIGO = `${DA_TELA}, [enterkeyhint="search"]`;
/** The login's fields: a password manager types as fast as a reader. */
const DE_QUEM_ENTRA = '[type="password"], [autocomplete="username"]';
/** An invoice's access key: no product's code is so long. */
const CHAVE_DE_NOTA = /^\d{44}$/;

const comTecla = (e: KeyboardEvent) => e.ctrlKey || e.altKey || e.metaKey || e.isComposing;

/** Gives the focus to a field; false where it cannot have it, as under a sheet. */
const focar = (campo: HTMLElement) => {
  campo.focus();
  return campo === document.activeElement;
};

/** Puts a value into a field as if it were typed. */
const escrever = (campo: Campo, valor: string) => {
  campo.value = valor;
  campo.dispatchEvent(new InputEvent('input', { bubbles: true }));
  // A `<select>` reports a choice at once, without waiting for the focus to leave.
  if (campo instanceof HTMLSelectElement) campo.dispatchEvent(new Event('change', { bubbles: true }));
};

/**
 * Remembers what stands in the whole form, and answers what puts it back, this field first: what is typed into one
 * field may change another, as a cost the price beside it.
 */
const guardarForm = (campo: Campo) => {
  const campos = [...(campo.form?.elements ?? [])].filter(c => c instanceof HTMLInputElement);
  const antes = new Map([campo, ...campos].map(c => [c, c.value]));
  const texto = campo instanceof HTMLSelectElement || campo.selectionStart === null ? null : campo;
  const { selectionStart = null, selectionEnd = null } = texto ?? {};
  return () => {
    for (const [c, valor] of antes) if (c.value !== valor) escrever(c, valor);
    // Select again what was selected: an amount that came filled is still replaced by what is typed next.
    texto?.setSelectionRange(selectionStart, selectionEnd);
  };
};

/**
 * Hears a barcode reader wherever the focus is. Into a field that asks for codes it types like a person, and its last
 * key sends the form. In any other field its code sends nothing, and what stood there stays; with
 * `data-leitor="escreve"` the code stays too, as in a note, and with `data-leitor="troca"` it takes the place of the
 * one that stood there.
 *
 * No code is lost beside the fields: on a screen with a field for codes (`data-leitor`), that field gets what is read
 * anywhere else, and what is typed beside the fields from the first key on. A field for products only
 * (`data-leitor="produto"`) leaves an invoice's key to `semCampo`, as a screen without such a field does with every
 * whole code. Under a sheet it takes no code at all, or another product would stand behind what the sheet changes.
 *
 * On a wide window, where `semCampo` is, people type an amount without looking: the digits go into the field that the
 * panel is about (`data-digitos`). Where no field takes what is typed there, the Enter after it presses nothing.
 *
 * Answers a function to call for each key that goes down: true when the key is to press nothing.
 */
export const criarTecladoDaTela = (raiz: HTMLElement, semCampo: () => ((codigo: string) => void) | undefined) => {
  const toma = (campo: Campo, codigo: string) =>
    campo.dataset.leitor !== 'produto' || !(campo.closest('[inert]') || (semCampo() && CHAVE_DE_NOTA.test(codigo)));
  const entregar = (codigo: string) => {
    const destino = raiz.querySelector<HTMLInputElement>(DA_TELA);
    if (destino && toma(destino, codigo)) {
      escrever(destino, codigo);
      destino.form?.requestSubmit();
    } else if (ehLeitura(codigo)) semCampo()?.(codigo);
  };

  /** The field into which the burst goes, and what puts back the text that stood there. */
  let campo: Campo | null = null;
  let desfazer: (() => void) | undefined;
  let ultima = Number.NEGATIVE_INFINITY;
  /** Whether the text in the field was there before this code. */
  let outroTexto = false;
  const leitor = criarLeitorUsb(
    (codigo, fim, devagar) => {
      if (campo?.matches(PEDE_CODIGO) && toma(campo, codigo)) {
        if (fim === ' ') return false;
        // The code replaces the word that was searched before, instead of being added to it.
        if (outroTexto && ehCodigo(codigo) && campo.value !== codigo) escrever(campo, codigo);
        // Select the code, so that the next one replaces it.
        if (campo instanceof HTMLInputElement) campo.select();
        // Send the form without its button, which may be disabled while the store looks for the code before.
        campo.form?.requestSubmit();
        return true;
      }
      if (campo && !(devagar ? ehLeitura : ehCodigo)(codigo)) return false;
      // A slow "code" in a note may be a number that somebody types, and goes on after. Only Enter would send the form.
      if (campo?.dataset.leitor === 'escreve') return !devagar || fim === 'Enter';
      desfazer?.();
      if (campo?.dataset.leitor === 'troca') escrever(campo, codigo);
      else entregar(codigo);
      return true;
    },
    // In an amount, and in the whole form of the panel's one, longer gaps are allowed: or a slow reader's code would be
    // taken for the amount to pay. Nobody types an amount of eight digits, but a date has eight.
    () =>
      campo?.matches('[inputmode="decimal"]') || (campo?.form?.querySelector(DO_PAINEL) && campo.type !== 'date')
        ? MS_DE_OUTRO_TEXTO
        : MS_ENTRE_TECLAS,
  );

  /** Text has just been typed beside all fields: the end of a slow reader's code does not press a button either. */
  let aoLado = false;

  const doPainel = () => (semCampo() ? raiz.querySelector<HTMLElement>(DO_PAINEL) : null);
  /**
   * The panel's field or button, if something was typed beside all fields and none took it: the next Enter is not for
   * it.
   */
  let perdidoEm: HTMLElement | null = null;

  /** Gives the focus to the field for what is typed beside all fields, before the key writes its character. */
  const focarNoDaTela = (key: string, pausa: number) => {
    const painel = doPainel();
    // Digits that follow at once on a text that no field took belong to that text, and are no amount.
    const quantia = /\d/.test(key) && (perdidoEm === null || pausa > MS_DE_OUTRO_TEXTO);
    const destino = raiz.querySelector(DA_TELA) ?? (quantia ? painel : null);
    const tomou = destino instanceof HTMLInputElement && focar(destino) ? destino : null;
    perdidoEm = tomou ? null : painel;
    // Select the old code: otherwise the new one would be added to it.
    tomou?.select();
    return tomou;
  };

  return (e: KeyboardEvent): boolean => {
    const { key, timeStamp, target } = e;
    const pausa = timeStamp - ultima;
    if (key !== 'Shift') ultima = timeStamp;
    const aqui = target instanceof Element ? target.closest<Campo>(CAMPO) : null;
    if (comTecla(e) || aqui?.matches(DE_QUEM_ENTRA)) {
      leitor.limpar();
      return false;
    }
    // An arrow chooses another row, and the next Enter is for that row.
    if (key.startsWith('Arrow')) perdidoEm = null;
    const fim = FIM.includes(key);
    if (pausa > MS_DE_OUTRO_TEXTO || (key.length > 1 && !fim && key !== 'Shift')) aoLado = false;
    const fimDeTexto = fim && aoLado && target instanceof HTMLButtonElement;
    const semEfeito = key === 'Enter' && !aqui && perdidoEm !== null && perdidoEm === doPainel();
    if (leitor.tecla(key, timeStamp) || fimDeTexto || semEfeito) {
      perdidoEm = null;
      aoLado = false;
      e.preventDefault();
      return true;
    }
    // The first key of a burst; or any key of a person, who types more slowly.
    if (leitor.teclas() === 1 && key !== 'Shift') {
      outroTexto = pausa > MS_DE_OUTRO_TEXTO;
      const antes = document.activeElement;
      campo = aqui ?? focarNoDaTela(key, pausa);
      aoLado = campo === null;
      const guardado = campo && guardarForm(campo);
      desfazer = () => {
        guardado?.();
        // Give the focus back, so that the arrows move in the list again.
        if (!aqui && antes instanceof HTMLElement) {
          campo?.blur();
          antes.focus({ preventScroll: true });
        }
      };
    }
    return false;
  };
};
