import type { Marcacao } from '../kit/marcacao';
import { html } from '../kit/marcacao';
import { NOME_MODULO } from '../kit/visoes';
import type { Modulo } from '../porta/contrato';
import { visaoBarra } from '../porta/funcoes';
import type { Casca } from './casca';
import type { Aba } from './contrato';
import { numeroAprovar, podePrecificar, temModulo } from './permissoes';

/** What an entry does; by it the open screen says which one is lit (telas.ts). */
export type AcaoDoMenu = `aba:${Aba}` | `modulo:${Modulo}` | 'scanner' | 'pn-abrir';

export interface Entrada {
  acao: AcaoDoMenu;
  rotulo: Marcacao;
  icone: string;
  /** For whom it shows. */
  quem(c: Casca): boolean;
  /** What waits there; none is drawn for 0. */
  numero?(c: Casca): number;
}

export interface Grupo {
  titulo: Marcacao | null;
  entradas: readonly Entrada[];
}

/** A module's own screen, for whoever has the module. */
const doModulo = (modulo: Modulo): Entrada => ({
  acao: `modulo:${modulo}`,
  rotulo: NOME_MODULO[modulo],
  icone: modulo,
  quem: c => temModulo(c, modulo),
});

/** The side menu of a wide window. A group of which nothing shows is not drawn. */
export const MENU: readonly Grupo[] = [
  {
    titulo: null,
    entradas: [
      { acao: 'aba:inicio', rotulo: html`Início`, icone: 'inicio', quem: () => true },
      { acao: 'aba:vender', rotulo: html`Vender`, icone: 'vender', quem: c => temModulo(c, 'VENDEDOR') },
      { ...doModulo('APROVAR'), acao: 'aba:aprovar', numero: numeroAprovar },
      { acao: 'scanner', rotulo: html`SCANNER`, icone: 'scanner', quem: c => visaoBarra(c.estado.pessoa).scanner },
    ],
  },
  {
    titulo: html`Compras e preços`,
    entradas: [{ acao: 'pn-abrir', rotulo: html`Precificar pela nota`, icone: 'etiqueta', quem: podePrecificar }],
  },
  { titulo: html`Produtos e estoque`, entradas: [doModulo('PRODUTOS'), doModulo('ESTOQUE'), doModulo('INVENTARIO')] },
  { titulo: html`Financeiro`, entradas: [doModulo('CONTAS_PAGAR'), doModulo('FINANCEIRO'), doModulo('CLIENTES')] },
];
