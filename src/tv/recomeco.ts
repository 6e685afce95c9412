import { paginaMudou } from '../atualizacao/arquivo-antigo';
import { pedir } from './rede';

/**
 * Call it when a late file of this page did not come: an update may have renamed it. Only the new page knows the new
 * name, and nobody is there to reload the TV. True when it starts anew.
 */
export const recomecarSeMudou = async (): Promise<boolean> => {
  const mudou = await paginaMudou(pedir);
  if (mudou) location.reload();
  return mudou;
};
