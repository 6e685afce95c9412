/** The largest gap between two keys of one read, in ms: nobody types so fast. */
export const MS_ENTRE_TECLAS = 50;
/** Even on a busy device the keys of one code follow each other sooner. */
const MS_DE_OUTRO_TEXTO = 500;
const FIM = ['Enter', 'Tab', ' '];

/** Long enough for an invoice's key or a product's code. */
const ehLeitura = (codigo: string) => /^\d{8,}$/.test(codigo);
/** Nobody types so much so fast, but for the comma in an amount. */
const ehCodigo = (texto: string) => /^(?=.*\d)[^,]{4,}$/.test(texto);

/**
 * Tells a barcode reader, which is a keyboard to the device, from a person: it types its code in one burst and
 * ends it with Enter, Tab or a space. `aoLer` gets each burst and its end, and says whether it was one. Where `ms`
 * lets keys be further apart, it is told so: then it may be a person.
 */
export const criarLeitorUsb = (
  aoLer: (codigo: string, fim: string, devagar: boolean) => boolean,
  ms = () => MS_ENTRE_TECLAS,
) => {
  let buf = '';
  let devagar = false;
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

type Campo = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement;

/** What is only ticked takes no text: there a reader types beside the fields. */
const CAMPO = 'input:not([type="checkbox"], [type="radio"], [type="file"]), textarea, select';
/** The one that a screen has for codes. */
const DA_TELA = 'input:is([data-leitor=""], [data-leitor="produto"])';
/** The amount that the panel of a wide window is about; or what Enter opens there, while it has no field for one. */
const DO_PAINEL = '[data-digitos], [data-enter="abre"]';
/** These ask for codes, as each search does. */
const PEDE_CODIGO = `${DA_TELA}, [enterkeyhint="search"]`;
/** A password manager types as fast as a reader. */
const DE_QUEM_ENTRA = '[type="password"], [autocomplete="username"]';
/** As long as an invoice's key, and as no product's code. */
const CHAVE_DE_NOTA = /^\d{44}$/;

const comTecla = (e: KeyboardEvent) => e.ctrlKey || e.altKey || e.metaKey || e.isComposing;

/** One under a sheet can't have it. */
const focar = (campo: HTMLElement) => {
  campo.focus();
  return campo === document.activeElement;
};

/** As if it were typed. */
const escrever = (campo: Campo, valor: string) => {
  campo.value = valor;
  campo.dispatchEvent(new InputEvent('input', { bubbles: true }));
  // A choice acts as soon as it is another one.
  if (campo instanceof HTMLSelectElement) campo.dispatchEvent(new Event('change', { bubbles: true }));
};

/** What stands in the form now, this field first; and how to put it back. A price follows the cost beside it. */
const guardarForm = (campo: Campo) => {
  const campos = [...(campo.form?.elements ?? [])].filter(c => c instanceof HTMLInputElement);
  const antes = new Map([campo, ...campos].map(c => [c, c.value]));
  const texto = campo instanceof HTMLSelectElement || campo.selectionStart === null ? null : campo;
  const { selectionStart = null, selectionEnd = null } = texto ?? {};
  return () => {
    for (const [c, valor] of antes) if (c.value !== valor) escrever(c, valor);
    // What is typed next still takes the place of an amount that was selected.
    texto?.setSelectionRange(selectionStart, selectionEnd);
  };
};

/**
 * Hears a reader wherever the focus is. Into a field that asks for codes it types like a person, and its last key
 * sends the form. In any other its code sends nothing, and what stood there stays; with `data-leitor="escreve"`
 * the code stays too, as in a note, and with `data-leitor="troca"` it takes the place of the one that stood there.
 *
 * A collector never types into nothing: on a screen with a field for codes (`data-leitor`), that field gets
 * what is read anywhere else, and what is typed beside the fields from the first key on. One for products only
 * (`data-leitor="produto"`) leaves an invoice's key to `semCampo`, as a screen without such a field does with every
 * whole code; and under a sheet it takes none, or another product would stand behind what the sheet changes.
 *
 * On a wide window, where `semCampo` is, people type an amount without looking: the digits go into the field that
 * the panel is about (`data-digitos`). Whatever is lost there has the Enter after it press nothing.
 *
 * Answers what to ask for each key that goes down: true when it is to press nothing.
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

  /** Where the burst goes, and what puts back what stood there. */
  let campo: Campo | null = null;
  let desfazer: (() => void) | undefined;
  let ultima = Number.NEGATIVE_INFINITY;
  /** What stands in the field is no part of this code. */
  let outroTexto = false;
  const leitor = criarLeitorUsb(
    (codigo, fim, devagar) => {
      if (campo?.matches(PEDE_CODIGO) && toma(campo, codigo)) {
        if (fim === ' ') return false;
        // Not joined to the word that was looked for before.
        if (outroTexto && ehCodigo(codigo) && campo.value !== codigo) escrever(campo, codigo);
        // The next code takes its place.
        if (campo instanceof HTMLInputElement) campo.select();
        // Not by the button, which may be disabled while the store looks for the code before.
        campo.form?.requestSubmit();
        return true;
      }
      if (campo && !(devagar ? ehLeitura : ehCodigo)(codigo)) return false;
      if (campo?.dataset.leitor === 'escreve') return true;
      desfazer?.();
      if (campo?.dataset.leitor === 'troca') escrever(campo, codigo);
      else entregar(codigo);
      return true;
    },
    // A slow reader would pay its code. Nobody types an amount of so many digits; a day has eight.
    () => (campo?.form?.querySelector(DO_PAINEL) && campo.type !== 'date' ? MS_DE_OUTRO_TEXTO : MS_ENTRE_TECLAS),
  );

  const doPainel = () => (semCampo() ? raiz.querySelector<HTMLElement>(DO_PAINEL) : null);
  /** Where something was typed that no field has taken. */
  let perdidoEm: HTMLElement | null = null;

  /** The field for what is typed beside all fields. It has the focus before the key writes. */
  const focarNoDaTela = (key: string, pausa: number) => {
    const painel = doPainel();
    // Digits in the middle of a lost text are no amount.
    const quantia = /\d/.test(key) && (perdidoEm === null || pausa > MS_DE_OUTRO_TEXTO);
    const destino = raiz.querySelector(DA_TELA) ?? (quantia ? painel : null);
    const tomou = destino instanceof HTMLInputElement && focar(destino) ? destino : null;
    perdidoEm = tomou ? null : painel;
    // Else a code would be joined to the one before.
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
    // It chooses another row, and Enter is for that one.
    if (key.startsWith('Arrow')) perdidoEm = null;
    const semEfeito = key === 'Enter' && !aqui && perdidoEm !== null && perdidoEm === doPainel();
    if (leitor.tecla(key, timeStamp) || semEfeito) {
      perdidoEm = null;
      e.preventDefault();
      return true;
    }
    // The first of a burst, or all that a person types.
    if (leitor.teclas() === 1 && key !== 'Shift') {
      outroTexto = pausa > MS_DE_OUTRO_TEXTO;
      const antes = document.activeElement;
      campo = aqui ?? focarNoDaTela(key, pausa);
      const guardado = campo && guardarForm(campo);
      desfazer = () => {
        guardado?.();
        // The arrows are for the list again.
        if (!aqui && antes instanceof HTMLElement) {
          campo?.blur();
          antes.focus({ preventScroll: true });
        }
      };
    }
    return false;
  };
};
