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
 * Late answers to polls. When the store answers more slowly than the polls ask, no answer would ever be the latest: so
 * one is dropped only when a newer one is already in.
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
    /** From now on no answer to an earlier question counts, whenever it comes. */
    descartarAntigas: () => {
      recebida = ++pedidas;
    },
  };
};
