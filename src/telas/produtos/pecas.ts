/*
 * Builds the labelled inputs, selects, scan button and error box that the product forms are put
 * together from. Each piece gets its whole state as arguments and returns markup. A form hands the
 * same error to its fields and to `avisoDaFalta`: the field that the error names marks itself
 * invalid and points at the box by its id, `falta`. `perdoar` in falta.ts finds both again by that
 * attribute and that id, so they must change together.
 */
import { opcao } from '../../kit/ficha';
import { linhaDoErro } from '../../kit/lista';
import { esc, html, type Marcacao } from '../../kit/marcacao';
import { avisoCodigoEmUso } from '../../kit/sku';
import type { Unidade } from '../../kit/unidades';
import { ajuda, svg } from '../../kit/visoes';
import { unidadesCom } from './campos';
import type { Falta } from './estado';

// What the forms of registration, edit and adjustment are made of.

interface Opcoes {
  /** Further attributes of the field itself. */
  atributos?: Marcacao;
  /** What stands beside the field, as its scan button. */
  aoLado?: Marcacao;
  /** The text that the field's (?) mark opens. */
  dica?: Marcacao;
  /**
   * The form's current error, whichever field it is about. The field compares names itself, so a
   * caller need not filter.
   */
  falta?: Falta | null;
}

/**
 * A sentence without a field, or a code in use, which has no `campo`, marks nothing.
 */
const errado = (nome: string, falta: Falta | null | undefined) =>
  falta && 'campo' in falta && falta.campo === nome && html` aria-invalid="true" aria-describedby="falta"`;

/**
 * The name stays bare, because the handlers go by it; only the id gets a prefix: `ap-cod-3` has
 * the id `pr-ap-cod-3`. The value is escaped here, while `rotulo`, `atributos` and `aoLado` go in
 * as markup.
 */
export const campo = (
  nome: string,
  rotulo: Marcacao,
  valor: string,
  { atributos, aoLado, dica, falta }: Opcoes = {},
): Marcacao => html`
  <div class="campo${aoLado && html` com-botao`}">
    <label for="pr-${esc(nome)}">${rotulo}</label>${dica && ajuda(dica)}
    <input id="pr-${esc(nome)}" name="${esc(nome)}" value="${esc(valor)}" autocomplete="off"${errado(nome, falta)} ${atributos}>${aoLado}
  </div>`;

/** A first tap selects what stands there: a price is seldom mended, but typed anew. */
const DINHEIRO = html`inputmode="decimal" maxlength="14" placeholder="0,00" data-troca`;

export const campoDeValor = (nome: string, rotulo: Marcacao, valor: string, falta: Falta | null): Marcacao =>
  campo(nome, rotulo, valor, { atributos: DINHEIRO, falta });

export type Opcao = readonly [valor: string, rotulo: string];

/**
 * The labels of the options are plain text and are escaped here, unlike `rotulo`.
 */
export const escolha = (
  nome: string,
  rotulo: Marcacao,
  opcoes: readonly Opcao[],
  atual: string,
  falta: Falta | null = null,
): Marcacao => html`
  <div class="campo">
    <label for="pr-${esc(nome)}">${rotulo}</label>
    <select id="pr-${esc(nome)}" name="${esc(nome)}"${errado(nome, falta)}>${opcoes.map(([valor, texto]) => opcao(valor, esc(texto), atual))}</select>
  </div>`;

export const opcoesUnidade = (lista: readonly Unidade[], atual: string): Opcao[] =>
  unidadesCom(lista, atual).map(u => [u.sigla, `${u.sigla} · ${u.nome}`]);

export const FRACIONA: readonly Opcao[] = [
  ['0', 'Não'],
  ['1', 'Sim'],
];

/**
 * The registration sends the empty choice as null.
 */
export const ORIGENS: readonly Opcao[] = [
  ['', 'Selecione'],
  ['0', '0 · Nacional'],
  ['1', '1 · Importado direto'],
  ['2', '2 · Importado no Brasil'],
];

/**
 * `lendo` only changes the button's face. What disables it is `parado`, so a caller must set that
 * too for the button that is reading.
 */
export const botaoLerCodigo = (acao: Marcacao, rotulo: Marcacao, lendo: boolean, parado: boolean): Marcacao => html`
  <button type="button" class="b claro" data-acao="${acao}" aria-label="${rotulo}"${parado && html` disabled`}>${lendo ? html`Lendo…` : svg('scanner')}</button>`;

export const avisoDaFalta = (falta: Falta | null): Marcacao | null =>
  falta && html`<div id="falta">${'frase' in falta ? linhaDoErro(falta.frase) : avisoCodigoEmUso(falta)}</div>`;
