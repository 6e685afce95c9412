import { esc, html, type Marcacao } from '../../kit/marcacao';
import type { Setor } from './contrato';
import type { EscolhaDoSetor } from './estado';

const SITUACAO: Readonly<Record<Setor['situacao'], { rotulo: Marcacao; cor: Marcacao }>> = {
  LIVRE: { rotulo: html`Pegar este`, cor: html`selo` },
  CONTANDO: { rotulo: html`Contando`, cor: html`selo azul` },
  ENCERRADO: { rotulo: html`Encerrado`, cor: html`selo cinza` },
  RECONTAGEM: { rotulo: html`Recontagem`, cor: html`selo ambar` },
};

/** Also what is left of a list that did not come. */
const NENHUM = html`
  <div class="vazio"><p>Nenhum setor para mostrar.</p>
    <button type="button" class="b claro" data-acao="scan-contagem">Tentar de novo</button></div>`;

export const telaSetores = ({ lista, abrindo }: EscolhaDoSetor): Marcacao => {
  if (!lista) return html`<p class="nota">Buscando os setores…</p><div class="espera"></div><div class="espera"></div>`;
  const encerrados = lista.filter(s => s.situacao === 'ENCERRADO').length;
  const pct = lista.length ? Math.round((100 * encerrados) / lista.length) : 0;
  const setor = (s: Setor) => {
    const { rotulo, cor } = SITUACAO[s.situacao];
    return html`
      <button type="button" class="cartao toca setor${s.situacao === 'LIVRE' && html` livre`}" data-acao="setor:${esc(s.id)}"${(s.situacao === 'ENCERRADO' || abrindo) && html` disabled`}${s.id === abrindo && html` aria-busy="true"`}>
        <span class="linha"><span class="meio"><b>${esc(s.nome)}</b><small>${esc(s.detalhe)}</small></span><span class="${cor}">${rotulo}</span></span>
      </button>`;
  };
  return html`
    <section class="cartao andamento">
      <p class="linha"><b class="meio">${esc(encerrados)} de ${esc(lista.length)} setores encerrados</b><b class="fim">${esc(pct)}%</b></p>
      <svg class="progresso" role="progressbar" aria-label="Setores encerrados" aria-valuemin="0" aria-valuemax="100" aria-valuenow="${esc(pct)}"><rect width="${esc(pct)}%" height="100%"/></svg>
    </section>
    ${lista.length ? html`<div class="lista">${lista.map(setor)}</div>` : NENHUM}`;
};
