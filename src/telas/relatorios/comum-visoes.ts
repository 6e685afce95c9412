import './relatorios.css';
import type { Dia } from '../../kit/dia';
import { linhaDoErro } from '../../kit/lista';
import { esc, html, type Marcacao } from '../../kit/marcacao';
import { ddmmDoDia } from '../../kit/visoes';
import type { IntervaloDeDias, PeriodoDeHoje, PeriodoDoRelatorio } from './periodo';

// What the reports have in common.

export const ocupada = (ocupada: boolean) => ocupada && html` aria-busy="true"`;

interface FichaDePeriodo<P> {
  periodo: P;
  rotulo: Marcacao;
}
/** The periods offered in the cash flow's first model and in the kardex. */
export const PERIODOS: readonly FichaDePeriodo<PeriodoDoRelatorio>[] = [
  { periodo: 'HOJE', rotulo: html`Hoje` },
  { periodo: '7', rotulo: html`7 dias` },
  { periodo: 'MES', rotulo: html`Mês` },
  { periodo: 'DATAS', rotulo: html`Datas` },
];
/** The periods offered in the cash flow's second model and in the summary, which also have a calendar. */
export const PERIODOS_RECENTES: readonly FichaDePeriodo<PeriodoDeHoje>[] = [
  { periodo: 'HOJE', rotulo: html`Hoje` },
  { periodo: 'ONTEM', rotulo: html`Ontem` },
  { periodo: '15', rotulo: html`15 dias` },
  { periodo: 'MES', rotulo: html`Este mês` },
];

/** The form for two dates. `falta` is what is wrong with the typed ones. */
export const formDatas = (form: Marcacao, { de, ate }: IntervaloDeDias, falta: string | null): Marcacao => {
  const data = (nome: Marcacao, rotulo: Marcacao, dia: Dia) => html`
    <div class="campo"><label for="${form}-${nome}">${rotulo}</label><input id="${form}-${nome}" type="date" name="${nome}" value="${esc(dia)}" required></div>`;
  return html`
  <form class="datas" data-form="${form}" novalidate>
    ${data(html`de`, html`De`, de)}
    ${data(html`ate`, html`Até`, ate)}
    <button type="submit" class="b claro">Ver</button>
    ${linhaDoErro(falta)}
  </form>`;
};

/** The line above the figures: what they are of, or "Consultando a loja…" while newer ones are on their way. */
export const situacao = (loading: boolean, deQue: Marcacao, botao?: Marcacao): Marcacao => html`
  <div class="linha atualizado"><small class="meio" role="status">${loading ? html`Consultando a loja…` : deQue}</small>${botao}</div>`;

export const botaoAtualizar = (acao: Marcacao, loading: boolean): Marcacao =>
  html`<button type="button" class="b texto" data-acao="${acao}"${loading && html` disabled`}>Atualizar</button>`;

/** A period in a few letters: its days without the year. */
export const periodoCurto = ({ de, ate }: IntervaloDeDias): Marcacao =>
  html`${ddmmDoDia(de)}${ate !== de && html` a ${ddmmDoDia(ate)}`}`;
