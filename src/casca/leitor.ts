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
 * ends it with Enter, Tab or a space. `aoLer` gets each burst and its end, and says whether it was one.
 */
export const criarLeitorUsb = (aoLer: (codigo: string, fim: string) => boolean, ms = MS_ENTRE_TECLAS) => {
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
        if (codigo) acabou = aoLer(codigo, key);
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
const DA_TELA = 'input[data-leitor]:not([data-leitor="escreve"])';
/** These ask for codes, as each search does. */
const PEDE_CODIGO = `${DA_TELA}, [enterkeyhint="search"]`;
/** A password manager types as fast as a reader. */
const DE_QUEM_ENTRA = '[type="password"], [autocomplete="username"]';
/** As long as an invoice's key, and as no product's code. */
const CHAVE_DE_NOTA = /^\d{44}$/;

const comTecla = (e: KeyboardEvent) => e.ctrlKey || e.altKey || e.metaKey || e.isComposing;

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
 * sends the form. In any other its code sends nothing, and what stood there stays; `data-leitor="escreve"` has
 * the code stay instead.
 *
 * A collector never types into nothing: on a screen with a field for codes (`data-leitor`), that field gets
 * what is read anywhere else, and what is typed beside the fields from the first key on. One for products only
 * (`data-leitor="produto"`) leaves an invoice's key to `semCampo`, as a screen without such a field does with every
 * whole code; and under a sheet it takes none, or another product would stand behind what the sheet changes.
 *
 * Answers what to ask for each key that goes down: true when it ended a code, and is to press nothing.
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
  const leitor = criarLeitorUsb((codigo, fim) => {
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
    if (campo && !ehCodigo(codigo)) return false;
    if (campo?.dataset.leitor === 'escreve') return true;
    desfazer?.();
    entregar(codigo);
    return true;
  });

  /** It has the focus before the key writes. */
  const focarNoDaTela = () => {
    const destino = raiz.querySelector<HTMLInputElement>(DA_TELA);
    destino?.focus();
    if (destino !== document.activeElement) return null;
    // Else a code would be joined to the one before.
    destino?.select();
    return destino;
  };

  return (e: KeyboardEvent): boolean => {
    const pausa = e.timeStamp - ultima;
    if (e.key !== 'Shift') ultima = e.timeStamp;
    const aqui = e.target instanceof Element ? e.target.closest<Campo>(CAMPO) : null;
    if (comTecla(e) || aqui?.matches(DE_QUEM_ENTRA)) {
      leitor.limpar();
      return false;
    }
    if (leitor.tecla(e.key, e.timeStamp)) {
      e.preventDefault();
      return true;
    }
    // The first of a burst, or all that a person types.
    if (leitor.teclas() === 1 && e.key !== 'Shift') {
      outroTexto = pausa > MS_DE_OUTRO_TEXTO;
      campo = aqui ?? focarNoDaTela();
      desfazer = campo ? guardarForm(campo) : undefined;
    }
    return false;
  };
};
