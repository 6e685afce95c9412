/**
 * Late answers. A question takes a turn before it asks; its answer counts only while no newer question
 * was asked. Whether the screen or sheet that asked is still open, its own record tells.
 */
export const criarVez = () => {
  let ultima = 0;
  return () => {
    const minha = ++ultima;
    return () => minha === ultima;
  };
};

/**
 * The same for polls: with a store slower than the step no answer would ever be the latest,
 * so an answer is dropped only when a newer one is already in.
 */
export const criarSequencia = () => {
  let pedidas = 0;
  let recebida = 0;
  return {
    novaVez: () => {
      const minha = ++pedidas;
      return () => {
        if (minha < recebida) return false;
        recebida = minha;
        return true;
      };
    },
    /** What was asked before this no longer counts, whenever it is answered. */
    descartarAntigas: () => {
      recebida = ++pedidas;
    },
  };
};
