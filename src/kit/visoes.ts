import type { Biometria } from '../aparelho/contrato';
import type { FormaDePagamento, Modulo } from '../porta/contrato';
import { type Dia, dataHora, diaBR, type Instante } from './dia';
import { haQuanto } from './ha-quanto';
import type { IconeDeDentro } from './icones';
import { esc, html, type Marcacao, verdade } from './marcacao';
import { reais } from './reais';
import { CERTO, moldura } from './tracos';

export { haQuanto, reais };

/** The app's own words for each code: they stand here as markup already. */
type Rotulos<C extends string> = Readonly<Record<C, Marcacao>>;

export const NOME_MODULO: Rotulos<Modulo> = {
  PDV: html`Vendas`,
  VENDEDOR: html`Vendedor no salão`,
  CLIENTES: html`Clientes e crediário`,
  ESTOQUE: html`Estoque`,
  PRODUTOS: html`Produtos`,
  FINANCEIRO: html`Financeiro`,
  APROVAR: html`Aprovar`,
  IMPRIMIR: html`Imprimir num caixa`,
  ALERTAS: html`Alertas`,
  COBRANCA: html`Cobrança`,
  ENTREGAS: html`Entregas`,
  INVENTARIO: html`Inventário`,
  PEDIDO_COMPRAS: html`Pedido de compras`,
  RELATORIOS: html`Relatórios`,
  CONTAS_PAGAR: html`Contas a pagar`,
};

/** The tint of a module's tile, as a class; the others wear the brand's green. */
export const COR_MODULO: Readonly<Partial<Record<Modulo, Marcacao>>> = {
  CLIENTES: html`azul`,
  RELATORIOS: html`azul`,
  FINANCEIRO: html`laranja`,
  COBRANCA: html`laranja`,
  CONTAS_PAGAR: html`laranja`,
  APROVAR: html`ambar`,
  ALERTAS: html`ambar`,
};

export const NOME_FORMA: Rotulos<FormaDePagamento> = {
  DINHEIRO: html`Dinheiro`,
  PIX: html`Pix`,
  DEBITO: html`Débito`,
  CREDITO: html`Crédito`,
  CREDIARIO: html`Crediário`,
  OUTRA: html`Outra`,
};

export const BIOMETRIA: Readonly<Record<Biometria, { icone: Icone } & Rotulos<'entrar' | 'dica' | 'lendo'>>> = {
  DIGITAL: {
    icone: 'digital',
    entrar: html`Entrar com a digital`,
    dica: html`Toque no sensor de impressão digital`,
    lendo: html`Confirme com a digital…`,
  },
  FACE_ID: {
    icone: 'faceid',
    entrar: html`Entrar com o Face ID`,
    dica: html`Toque e olhe para o iPhone (Face ID)`,
    lendo: html`Olhe para o iPhone…`,
  },
};

export const TITULO_ENTRAR = html`Desbloqueie para entrar`;
export const TITULO_SENHA = html`Entrar na loja`;
export const AJUDA_USUARIO = html`O mesmo usuário e senha do caixa e da Dervona. Ex.: helena ou helena@mercado`;
export const VALOR_OCULTO = html`R$ •••••`;

export const LOGO_ARUVE = html`<div class="logo"><img src="./icones/aruve-marca.svg" width="64" height="56" alt=""></div>`;

/** A sentence whose amounts are never broken over two lines, and where none begins with a dot or the › of a menu. */
export const comValores = (frase: string): Marcacao =>
  html`${frase
    .replaceAll(' · ', '\u00a0· ')
    .split(/((?:[-−+] ?)?R\$ [\d.]+(?:,\d\d)?|\S+ ›)/)
    .map((parte, i) => (i % 2 ? html`<span class="inteiro">${esc(parte)}</span>` : esc(parte)))}`;

/** An amount, or a dash where the store has sent none. */
export const reaisOuTraco = (valor: string | null | undefined): Marcacao => (valor ? reais(valor) : html`—`);

export const reaisOu = (valor: string | number, ocultar: boolean): Marcacao => (ocultar ? VALOR_OCULTO : reais(valor));

const DA_ENTRADA = {
  aprovar: CERTO,
  qr: html`<path d="M4 5a1 1 0 0 1 1-1h4a1 1 0 0 1 1 1v4a1 1 0 0 1-1 1H5a1 1 0 0 1-1-1zM14 5a1 1 0 0 1 1-1h4a1 1 0 0 1 1 1v4a1 1 0 0 1-1 1h-4a1 1 0 0 1-1-1zM4 15a1 1 0 0 1 1-1h4a1 1 0 0 1 1 1v4a1 1 0 0 1-1 1H5a1 1 0 0 1-1-1zM14 14h2v2M20 14v2M14 20h2M20 20h.01"/>`,
  digital: html`<path d="M12 11v3.5c0 2.3-.4 4.4-1.2 6.3M8.4 19.2c.4-1.5.6-3 .6-4.7V11a3 3 0 0 1 6 0v3c0 2.2-.3 4.2-.9 6.2M5.6 16.4c.3-1 .4-2 .4-3V11a6 6 0 0 1 12 0v2.5c0 1.5-.1 2.9-.4 4.3M3.2 12.5V11a8.8 8.8 0 0 1 13.2-7.6M19.5 6.4a8.8 8.8 0 0 1 1.3 4.6v2"/>`,
  faceid: html`<path d="M4 8V6a2 2 0 0 1 2-2h2M16 4h2a2 2 0 0 1 2 2v2M20 16v2a2 2 0 0 1-2 2h-2M8 20H6a2 2 0 0 1-2-2v-2M9 9.5v1M15 9.5v1M12 9.5v3.5M9 15.5a4.3 4.3 0 0 0 6 0"/>`,
};

export type Icone = keyof typeof DA_ENTRADA | IconeDeDentro;

/** Drawings by name: the entry's few, and the many of the inside once `icones.ts` has loaded. */
export const ICONE: Partial<Record<Icone, Marcacao>> = DA_ENTRADA;

/** An icon. A name that came from the store may have no drawing: then it is empty. */
export const svg = (nome: Icone, extra?: Marcacao): Marcacao =>
  moldura(Object.hasOwn(ICONE, nome) && ICONE[nome], extra);

/**
 * The eye that hides and shows amounts. `claro`: for a pale ground; without it the button is made for the dark green
 * card.
 */
export const botaoOlho = (ocultar: boolean, claro = false): Marcacao => html`
  <button type="button" class="olho${claro && html` claro`}" data-acao="olho" aria-pressed="${verdade(!ocultar)}" aria-label="${ocultar ? html`Mostrar valores` : html`Ocultar valores`}">${svg(ocultar ? 'olho-fechado' : 'olho')}</button>`;

export const hhmm = (instante: string): Marcacao => esc(dataHora(instante).slice(11));

export const ddmm = <T extends string>(instante: Instante<T>): Marcacao => esc(dataHora(instante).slice(0, 5));
export const ddmmDoDia = (dia: Dia): Marcacao => esc(diaBR(dia).slice(0, 5));

/** A "(?)" that opens its text in place: on a phone nothing hovers. */
export const ajuda = (texto: Marcacao): Marcacao => html`
  <details class="ajuda"><summary aria-label="Ajuda">(?)</summary><span>${texto}</span></details>`;

/** A phone's top bar has room for so many letters of a title. */
const CABE_NO_TOPO = 20;
/** A long name once more, in full, below the top bar that cuts it off. */
export const nomeInteiro = (nome: string): Marcacao | false =>
  nome.length > CABE_NO_TOPO && html`<h2 class="nome">${esc(nome)}</h2>`;
