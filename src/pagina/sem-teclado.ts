/** A keyboard is higher than any bar of a browser that comes and goes. */
const TECLADO_PX = 150;

/**
 * A phone's back key puts the keyboard away but leaves the focus in the field, and the next field that the app
 * chooses would bring it back. To be called whenever the window has changed its size.
 */
export const criarSemTeclado = () => {
  let [largura, altura] = [innerWidth, innerHeight];
  return () => {
    const fechou = innerWidth === largura && innerHeight - altura > TECLADO_PX;
    [largura, altura] = [innerWidth, innerHeight];
    const campo = document.activeElement;
    if (fechou && campo instanceof HTMLInputElement && matchMedia('(pointer: coarse)').matches) campo.blur();
  };
};
