/** A press that is held for `SEGURAR_MS` takes a big step, and another one every `REPETIR_MS`. */
const SEGURAR_MS = 450;
const REPETIR_MS = 350;
const REPETIR_MAX = 60;
/** After a long press the browser sends its click within this time, or not at all. */
const CLIQUE_MS = 100;

const BOTAO = '[data-acao^="pr-passo:"]';
const botaoDe = ({ target }: Event) => (target instanceof Element ? target.closest<HTMLElement>(BOTAO) : null);

/**
 * A finger that rests on − or + goes on stepping. `passo` gets the button's target and sign, and answers false
 * once there is nothing left to step. `segurou` tells whether a click is the end of such a press.
 */
export const criarSegurar = (raiz: HTMLElement, passo: (arg: string) => boolean) => {
  let espera: ReturnType<typeof setTimeout> | undefined;
  let segurando = false;

  const repetir = (arg: string, restam: number) => {
    segurando = true;
    if (passo(arg) && restam > 0) espera = setTimeout(() => repetir(arg, restam - 1), REPETIR_MS);
  };
  const parar = () => clearTimeout(espera);
  const soltar = () => {
    parar();
    if (segurando)
      espera = setTimeout(() => {
        segurando = false;
      }, CLIQUE_MS);
  };

  raiz.addEventListener('pointerdown', e => {
    const arg = botaoDe(e)?.dataset.acao?.slice('pr-passo:'.length);
    if (!arg || e.button > 0) return;
    parar();
    segurando = false;
    espera = setTimeout(() => repetir(arg, REPETIR_MAX), SEGURAR_MS);
  });
  for (const fim of ['pointerup', 'pointercancel', 'pointerleave']) raiz.addEventListener(fim, soltar);
  // A long press would open the browser's own menu.
  raiz.addEventListener('contextmenu', e => botaoDe(e) && e.preventDefault());

  return {
    parar,
    segurou: () => {
      const era = segurando;
      segurando = false;
      return era;
    },
  };
};
