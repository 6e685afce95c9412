import { html, type Marcacao } from '../kit/marcacao';
import { type Icone, NOME_MODULO } from '../kit/visoes';
import type { Modulo } from '../porta/contrato';
import { visaoBarra } from '../porta/funcoes';
import type { Casca } from './casca';
import type { Aba } from './contrato';
import {
  numeroAprovar,
  podeCompras,
  podeCriarPromocao,
  podePrecificar,
  podeProdutosTabela,
  podeResumo,
  tem,
} from './permissoes';

/** What a menu entry does. By the same name the open screen says which entry is lit (telas.ts). */
export type AcaoDoMenu =
  `aba:${Aba}` | `modulo:${Modulo}` | 'scanner' | 'pc-compras' | 'pc-produtos' | 'pn-abrir' | 'pr-abrir' | 'rl-resumo';

interface Entrada {
  acao: AcaoDoMenu;
  rotulo: Marcacao;
  icone: Icone;
  /** Whether the person sees the entry. */
  quem(c: Casca): boolean;
  /** How many things wait there; 0 is not drawn. */
  numero?(c: Casca): number;
}

interface Grupo<E> {
  titulo: Marcacao | null;
  entradas: readonly E[];
}

/** An entry as it stands in one person's menu. */
export type EntradaNaTela = Omit<Entrada, 'quem' | 'numero'> & { numero: number };
export type GrupoNaTela = Grupo<EntradaNaTela>;

/** A module's own screen, for whoever has the module. */
const doModulo = (modulo: Modulo): Entrada => ({
  acao: `modulo:${modulo}`,
  rotulo: NOME_MODULO[modulo],
  icone: modulo,
  quem: tem(modulo),
});

/** The side menu of a wide window. A group of which nothing shows is not drawn. */
const MENU: readonly Grupo<Entrada>[] = [
  {
    titulo: null,
    entradas: [
      { acao: 'aba:inicio', rotulo: html`Início`, icone: 'inicio', quem: () => true },
      { acao: 'aba:vender', rotulo: html`Vender`, icone: 'vender', quem: tem('VENDEDOR') },
      { ...doModulo('APROVAR'), acao: 'aba:aprovar', numero: numeroAprovar },
      { acao: 'rl-resumo', rotulo: html`Resumo do período`, icone: 'periodo', quem: podeResumo },
      { acao: 'scanner', rotulo: html`SCANNER`, icone: 'scanner', quem: c => visaoBarra(c.estado.pessoa).scanner },
    ],
  },
  {
    titulo: html`Compras e preços`,
    entradas: [
      { acao: 'pc-compras', rotulo: html`Compras (XML)`, icone: 'nota', quem: podeCompras },
      { acao: 'pn-abrir', rotulo: html`Precificar pela nota`, icone: 'etiqueta', quem: podePrecificar },
      doModulo('PEDIDO_COMPRAS'),
      { acao: 'pr-abrir', rotulo: html`Promoções`, icone: 'promo', quem: podeCriarPromocao },
    ],
  },
  {
    titulo: html`Produtos e estoque`,
    entradas: [
      { ...doModulo('PRODUTOS'), acao: 'pc-produtos', quem: podeProdutosTabela },
      doModulo('ESTOQUE'),
      doModulo('INVENTARIO'),
    ],
  },
  {
    titulo: html`Financeiro`,
    entradas: [
      doModulo('CONTAS_PAGAR'),
      doModulo('FINANCEIRO'),
      doModulo('CLIENTES'),
      doModulo('RELATORIOS'),
      { acao: 'aba:mais', rotulo: html`Mais`, icone: 'mais', quem: () => true },
    ],
  },
];

export const gruposDoMenu = (c: Casca): GrupoNaTela[] =>
  MENU.flatMap(({ titulo, entradas }) => {
    const daPessoa = entradas.filter(e => e.quem(c)).map(e => ({ ...e, numero: e.numero?.(c) ?? 0 }));
    // Mais stands at the end of the last group. Where nothing else of the group shows, Mais gets no title.
    const soMais = daPessoa.length === 1 && daPessoa[0]?.acao === 'aba:mais';
    return daPessoa.length ? { titulo: soMais ? null : titulo, entradas: daPessoa } : [];
  });
