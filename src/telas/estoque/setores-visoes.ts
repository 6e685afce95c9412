/*
 * Turns the state of the sector choice into markup and changes nothing itself. A failed or running
 * fetch returns early with its own screen; only a loaded list reaches the progress card and the
 * buttons. Each button carries its sector's id in `data-acao`, which is how the choice is told
 * apart later.
 */
import { barra } from '../../kit/graficos';
import { listaFalhou } from '../../kit/lista';
import { esc, html, type Marcacao } from '../../kit/marcacao';
import type { Setor } from './contrato';
import type { EscolhaDoSetor } from './estado';

const SITUACAO: Readonly<Record<Setor['situacao'], { rotulo: Marcacao; cor: Marcacao }>> = {
  LIVRE: { rotulo: html`Pegar este`, cor: html`selo` },
  CONTANDO: { rotulo: html`Contando`, cor: html`selo azul` },
  ENCERRADO: { rotulo: html`Encerrado`, cor: html`selo cinza` },
  RECONTAGEM: { rotulo: html`Recontagem`, cor: html`selo ambar` },
};

/**
 * `pct` is null while the list loads: no percentage is shown then, and 0 of 1 draws an empty bar.
 */
const andamento = (titulo: Marcacao, pct: Marcacao | null, encerrados: number, todos: number) => html`
  <section class="cartao andamento">
    <p class="linha"><b class="meio">${titulo}</b>${pct && html`<b class="fim">${pct}</b>`}</p>
    ${barra({ escala: todos, partes: [{ valor: encerrados }] })}
  </section>`;

export const telaSetores = ({ lista: lida, abrindo }: EscolhaDoSetor): Marcacao => {
  if (lida.fase === 'falhou') return listaFalhou(lida.motivo, html`scan-contagem`);
  if (lida.fase === 'buscando')
    return html`${andamento(html`Buscando os setores…`, null, 0, 1)}<div class="espera"></div><div class="espera"></div>`;
  const lista = lida.dados;
  const encerrados = lista.filter(s => s.situacao === 'ENCERRADO').length;
  // An empty list would divide by zero, so it counts as 0%. With 2 of 3 closed, 200 / 3 rounds to
  // 67.
  const pct = lista.length ? Math.round((100 * encerrados) / lista.length) : 0;
  // While `abrindo` holds an id, every button is disabled and only that sector's is marked busy.
  const setor = (s: Setor) => {
    const { rotulo, cor } = SITUACAO[s.situacao];
    return html`
      <button type="button" class="cartao toca setor${s.situacao === 'LIVRE' && html` livre`}" data-acao="setor:${esc(s.id)}"${(s.situacao === 'ENCERRADO' || abrindo) && html` disabled`}${s.id === abrindo && html` aria-busy="true"`}>
        <span class="linha"><span class="meio"><b>${esc(s.nome)}</b><small>${esc(s.detalhe)}</small></span><span class="${cor}">${rotulo}</span></span>
      </button>`;
  };
  return html`
    ${andamento(html`${esc(encerrados)} de ${esc(lista.length)} setores encerrados`, html`${esc(pct)}%`, encerrados, lista.length)}
    ${
      lista.length
        ? html`<div class="lista">${lista.map(setor)}</div>`
        : listaFalhou('Nenhum setor para mostrar.', html`scan-contagem`)
    }`;
};
