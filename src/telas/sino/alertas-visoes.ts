import { centavos } from '../../kit/dinheiro';
import { emFolha } from '../../kit/folha';
import { linhaDoErro, listaVazia } from '../../kit/lista';
import { esc, html, type Marcacao } from '../../kit/marcacao';
import { comValores, reais } from '../../kit/visoes';
import type { DestinoDoAlerta, NumerosDosAlertas } from './contrato';
import type { FolhaDosAlertas } from './estado';
import { type Desenho, svgDoSino } from './icones';

/** A register over its cash limit: money has to be taken out. */
export interface SangriaPedida {
  cashSessionId: string;
  titulo: string;
  limite: string | null;
  /** The person may open the register's summary. */
  abre: boolean;
}

/** What the phone knows without asking the store. */
export interface DiaNosAlertas {
  sangrias: readonly SangriaPedida[];
  aprovacoes: number;
  /** The approval request that has waited longest, in words: register and action. */
  aprovacao: string | null;
  /** The warnings of the Home, as the store words them. */
  avisos: readonly string[];
  /** Whether the person may open the screen to which an alert leads. */
  vai(destino: DestinoDoAlerta): boolean;
}

/** What a line says about its tap, and the tap's action. A line without an action only informs. */
type Caminho = readonly [detalhe: string, acao?: string];
const NA_DERVONA: Caminho = ['confira na Dervona'];

export interface ItemDosAlertas {
  tipo: 'ruim' | 'at' | 'info';
  icone: Desenho;
  titulo: string;
  caminho: Caminho;
}
const item = (tipo: ItemDosAlertas['tipo'], icone: Desenho, titulo: string, caminho: Caminho): ItemDosAlertas => {
  return { tipo, icone, titulo, caminho };
};

const quantos = (n: number, um: string, varios: string) => `${n} ${n === 1 ? um : varios}`;

/** `numeros` is null while the figures are on their way, and if they did not come. */
export const itensAlertas = (dia: DiaNosAlertas, numeros: NumerosDosAlertas | null): ItemDosAlertas[] => {
  const ate = (destino: DestinoDoAlerta, ...caminho: Caminho) => (dia.vai(destino) ? caminho : NA_DERVONA);
  const n = numeros ?? {
    caixasComDiferenca: 0,
    negativos: 0,
    contasVencidas: '0',
    notasPendentes: 0,
    notasComProblema: 0,
  };
  const notas = [
    n.notasPendentes > 0 && quantos(n.notasPendentes, 'nota fiscal pendente', 'notas fiscais pendentes'),
    n.notasComProblema > 0 && `${n.notasComProblema} com problema`,
  ].filter(Boolean);
  return [
    n.caixasComDiferenca > 0 &&
      item(
        'ruim',
        'balanca',
        quantos(n.caixasComDiferenca, 'caixa fechado com diferença hoje', 'caixas fechados com diferença hoje'),
        ate('CASH_FLOW', 'abre o Fluxo de caixa de hoje', 'al-fluxo'),
      ),
    ...dia.sangrias.map(daSangria),
    dia.aprovacao !== null &&
      item(
        'info',
        'aprovar',
        quantos(dia.aprovacoes, 'aprovação esperando você', 'aprovações esperando você'),
        dia.vai('APPROVALS') ? [`${dia.aprovacao} · abre Aprovar`, 'modulo:APROVAR'] : [dia.aprovacao],
      ),
    n.negativos > 0 &&
      item(
        'ruim',
        'ESTOQUE',
        quantos(n.negativos, 'produto com saldo negativo', 'produtos com saldo negativo'),
        ate('STOCK_NEGATIVE', 'abre Estoque › Negativos', 'al-estoque'),
      ),
    centavos(n.contasVencidas) > 0 &&
      item(
        'ruim',
        'CONTAS_PAGAR',
        `Contas a pagar vencidas: ${reais(n.contasVencidas)}`,
        ate('PAYABLES', 'abre Contas a pagar', 'al-contas'),
      ),
    notas.length > 0 && item('at', 'nota', `${notas.join(' · ')} agora`, ['ver na Dervona']),
  ].filter(i => i !== false);
};

const daSangria = ({ cashSessionId, titulo, limite, abre }: SangriaPedida) => {
  const ate = limite === null ? '' : `limite ${reais(limite)} · `;
  const caminho: Caminho = abre
    ? [`${ate}abre o resumo do caixa`, `sangria-caixa:${cashSessionId}`]
    : [`${ate}${NA_DERVONA[0]}`];
  return item('at', 'FINANCEIRO', titulo, caminho);
};

/** The sheet of a store without the bell: a few lines on what needs attention now. */
export const folhaAlertas = ({ numeros }: FolhaDosAlertas, dia: DiaNosAlertas): Marcacao => {
  const lendo = numeros === 'lendo';
  const erro = !lendo && 'erro' in numeros ? numeros.erro : null;
  const itens = itensAlertas(dia, lendo || 'erro' in numeros ? null : numeros);
  // The figures did not come. The Home's warnings say some of it, so they are listed too.
  if (erro !== null) itens.push(...dia.avisos.map(texto => item('ruim', 'atencao', texto, NA_DERVONA)));
  // That figures are missing is said above the lines. These may fill the screen, and would pass for all there is.
  return emFolha(
    { rotulo: html`Alertas`, fechar: html`fechar-folha`, classe: html`alta sn` },
    html`
    <header><h2>Alertas</h2></header>
    ${lendo && html`<p class="nota" role="status">Consultando a loja…</p>`}
    ${linhaDoErro(erro, html`al-atualizar`)}
    ${itens.length > 0 && html`<ul>${itens.map(linha)}</ul>`}
    ${!lendo && erro === null && !itens.length && listaVazia('aprovar', html`Nenhum alerta agora`)}
    <footer><button type="button" class="b claro largo" data-acao="fechar-folha">Fechar</button></footer>`,
  );
};

const linha = ({ tipo, icone, titulo, caminho: [detalhe, acao] }: ItemDosAlertas) => {
  const dentro = html`${svgDoSino(icone, html`class="sn-sinal ${esc(tipo)}"`)}<b>${comValores(titulo)}</b><small>${comValores(detalhe)}</small>`;
  return html`<li>${
    acao === undefined
      ? html`<p class="sn-alerta">${dentro}</p>`
      : html`<button type="button" class="sn-alerta abre" data-acao="${esc(acao)}">${dentro}</button>`
  }</li>`;
};
