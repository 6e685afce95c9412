/** Long enough for what is in sight to be on the screen. */
const DEPOIS_MS = 32;

/** What the browser has not laid out is far away: asking for its place would have it do so. */
const aVista = (e: HTMLElement) => {
  if (!e.checkVisibility({ contentVisibilityAuto: true })) return false;
  const { top, bottom } = e.getBoundingClientRect();
  return bottom > 0 && top < innerHeight;
};

type Partes = ReadonlyMap<string, string>;

/**
 * Writes the parts of a form that a key or a step has changed, each into the element with its `data-r`: a redraw
 * would wait until the finger has left. Among a hundred products those in sight come first.
 */
export const criarNaPagina = () => {
  let naPagina = new Map<string, string>();
  let depois: ReturnType<typeof setTimeout> | undefined;

  const escrever = (elementos: readonly HTMLElement[], partes: Partes) => {
    for (const e of elementos) {
      const chave = e.dataset.r ?? '';
      const parte = partes.get(chave) ?? '';
      e.innerHTML = parte;
      naPagina.set(chave, parte);
    }
  };

  return {
    /** A redraw has put all of them there. */
    desenhadas: (partes: Partes) => {
      clearTimeout(depois);
      naPagina = new Map(partes);
    },
    /** `jaCerta` is the one that the person changed on the page itself. */
    mudar: (form: HTMLFormElement, partes: Partes, jaCerta?: string) => {
      if (jaCerta) naPagina.set(jaCerta, partes.get(jaCerta) ?? '');
      const mudadas = [...form.querySelectorAll<HTMLElement>('[data-r]')].filter(({ dataset: { r = '' } }) => {
        return partes.has(r) && partes.get(r) !== naPagina.get(r);
      });
      const perto = new Set(mudadas.filter(aVista));
      const longe = mudadas.filter(e => !perto.has(e));
      clearTimeout(depois);
      depois = setTimeout(() => escrever(longe, partes), DEPOIS_MS);
      escrever([...perto], partes);
    },
  };
};
