/** The largest gap between two keys of one read, in ms: nobody types so fast. */
export const MS_ENTRE_TECLAS = 50;
const MENOR_LEITURA = 8;

/**
 * Tells a barcode reader, which is a keyboard to the device, from a person: it types its digits in one
 * burst and ends it with Enter or Tab.
 */
export const criarLeitorUsb = (aoLer: (codigo: string) => void, ms = MS_ENTRE_TECLAS) => {
  let buf = '';
  let ultimo = 0;
  return {
    /** One key, with its event's time. True when it ended a read: the key has then done its work. */
    tecla: (key: string, em: number): boolean => {
      if (em - ultimo > ms) buf = '';
      ultimo = em;
      if (/^\d$/.test(key)) {
        buf += key;
        return false;
      }
      const codigo = buf;
      buf = '';
      if ((key !== 'Enter' && key !== 'Tab') || codigo.length < MENOR_LEITURA) return false;
      aoLer(codigo);
      return true;
    },
    /** How many digits of a burst are in. */
    digitos: () => buf.length,
    limpar: () => {
      buf = '';
    },
  };
};

const campoDe = (e: KeyboardEvent) =>
  e.target instanceof Element ? e.target.closest('input, textarea, select') : null;
const comTecla = (e: KeyboardEvent) => e.ctrlKey || e.altKey || e.metaKey || e.isComposing;

/**
 * Hears a reader wherever the focus is, but for fields that take text: there it types like a person. What it
 * types into an amount is a code all the same, and what stood there stays. Answers what to ask for each key
 * that goes down: true when it ended a read.
 */
export const criarOuvidoDoLeitor = (aoLer: (codigo: string) => void) => {
  /** The amount that has the focus, and what stood there before the burst. */
  let valor: { campo: HTMLInputElement; antes: string } | null = null;
  const leitor = criarLeitorUsb(codigo => {
    if (valor) {
      valor.campo.value = valor.antes;
      valor.campo.dispatchEvent(new InputEvent('input', { bubbles: true }));
    }
    aoLer(codigo);
  });

  return (e: KeyboardEvent): boolean => {
    const campo = campoDe(e);
    const deValor = campo instanceof HTMLInputElement && campo.inputMode === 'decimal' ? campo : null;
    if (comTecla(e) || (campo && !deValor)) {
      leitor.limpar();
      return false;
    }
    if (leitor.tecla(e.key, e.timeStamp)) {
      e.preventDefault();
      return true;
    }
    if (leitor.digitos() <= 1) valor = deValor && { campo: deValor, antes: deValor.value };
    return false;
  };
};

/**
 * A collector never types into nothing: on a screen with a field for codes (`data-leitor`), that field gets
 * what is read anywhere, and what is typed beside the fields from the first key on.
 */
export const criarTecladoDaTela = (raiz: HTMLElement) => {
  const campoDosCodigos = () => raiz.querySelector<HTMLInputElement>('input[data-leitor]');
  const leu = criarOuvidoDoLeitor(codigo => {
    const destino = campoDosCodigos();
    if (!destino) return;
    destino.value = codigo;
    destino.form?.requestSubmit();
  });
  return (e: KeyboardEvent) => {
    const destino = campoDosCodigos();
    if (!destino || leu(e) || campoDe(e) || comTecla(e)) return;
    // It has the focus before the key writes. A space presses the button that has it.
    if (e.key.length === 1 && e.key !== ' ') destino.focus();
  };
};
