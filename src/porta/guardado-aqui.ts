import { namespaceDoVinculo, type Registro } from '../aparelho/vinculos';
import { criarGavetaDaCobranca, criarGuardados, porEnviar } from '../telas/cobranca/guardados';
import { armazemNoAparelho } from '../telas/entregas/armazem';

/** What this device keeps there for a store that does not have it yet, in words. */
const oQueEspera = async (namespace: string): Promise<string[]> => {
  const recebimentos = criarGuardados(namespace, criarGavetaDaCobranca()).recebimentos().filter(porEnviar);
  const envios = await armazemNoAparelho(namespace).listar();
  return [
    ...(recebimentos.length ? ['recebimentos em dinheiro'] : []),
    ...(envios.length ? ['registros de entrega'] : []),
  ];
};

/**
 * The same records, first those under which something waits. `emDois`: what waits under two of them for one store,
 * though it could go on under one only.
 */
export const procurarEsperas = async (registros: readonly Registro[]) => {
  const esperam: { registro: Registro; oque: string[] }[] = [];
  for (const registro of registros) {
    const oque = await oQueEspera(namespaceDoVinculo(registro));
    if (oque.length) esperam.push({ registro, oque });
  }
  const emDois = esperam.filter(e => esperam.some(o => o !== e && o.registro.loja === e.registro.loja));
  return {
    possiveis: [...esperam.map(e => e.registro), ...registros],
    emDois: [...new Set(emDois.flatMap(e => e.oque))],
  };
};
