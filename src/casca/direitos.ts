import { type Aviso, naoDeu } from '../kit/aviso';
import { FRASE_FUNCAO_DESLIGADA } from '../porta/funcoes';
import type { Casca } from './casca';
import { folhaEscreve } from './estado';
import { podeFolha } from './folhas';
import { temAba } from './permissoes';
import { porCima } from './por-cima';
import { podeTela } from './telas';

/**
 * The store may change a profile while the app is open. To be run before each redraw: what this person may not have
 * open any more closes, down to the first screen below that they may.
 */
export const criarFecharSemDireito = (c: Casca) => {
  const { estado } = c;
  /** The status line as it was last drawn. */
  let dito: Aviso | null = null;

  const fechar = (): boolean => {
    const pedido = porCima(estado);
    if (pedido && !podeTela(c, pedido)) {
      // The screen below the request is open again now, and may have to close too.
      Object.assign(estado, pedido.sobre);
      fechar();
      return true;
    }
    const { aba, sub, folha } = estado;
    while (estado.sub && !podeTela(c, estado.sub)) estado.sub = ('volta' in estado.sub && estado.sub.volta) || null;
    // A tab that the person has lost is left only once it is in sight: a screen that is open over it does not depend on
    // it.
    if (!estado.sub && !temAba(c, aba)) estado.aba = 'inicio';
    const telaFechou = estado.sub !== sub || estado.aba !== aba;
    if (folha && !podeFolha(c, folha, telaFechou)) estado.folha = null;
    return telaFechou || estado.folha !== folha;
  };

  return () => {
    const fechou = !folhaEscreve(c) && fechar();
    // A status line that is new since the last redraw stays: it may tell that a write is done.
    if (fechou && (!estado.aviso || estado.aviso === dito)) estado.aviso = naoDeu(FRASE_FUNCAO_DESLIGADA);
    dito = estado.aviso;
  };
};
