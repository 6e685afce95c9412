/**
 * Does nothing when called: no sound and no other effect.
 */
export const avisarPedidoNovo = () => {};
