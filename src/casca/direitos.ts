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
  /** As it stands on screen. */
  let dito: Aviso | null = null;

  const fechar = (): boolean => {
    const pedido = porCima(estado);
    if (pedido && !podeTela(c, pedido)) {
      // What it lay over is in sight again, and may have to close too.
      Object.assign(estado, pedido.sobre);
      fechar();
      return true;
    }
    const { aba, sub, folha } = estado;
    while (estado.sub && !podeTela(c, estado.sub)) estado.sub = ('volta' in estado.sub && estado.sub.volta) || null;
    // A tab counts once it is in sight: what was opened over it, or from the side menu, is no part of it.
    if (!estado.sub && !temAba(c, aba)) estado.aba = 'inicio';
    const telaFechou = estado.sub !== sub || estado.aba !== aba;
    if (folha && !podeFolha(c, folha, telaFechou)) estado.folha = null;
    return telaFechou || estado.folha !== folha;
  };

  return () => {
    const fechou = !folhaEscreve(c) && fechar();
    // What has just been told, as of a write that is done, stays told.
    if (fechou && (!estado.aviso || estado.aviso === dito)) estado.aviso = naoDeu(FRASE_FUNCAO_DESLIGADA);
    dito = estado.aviso;
  };
};
