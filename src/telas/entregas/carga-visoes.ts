/*
 * Draws the checking of the load against the route, and the screen for what does not match. Stops
 * in the mode `ETIQUETA` are followed by numbered volumes, and the others by counts for each item;
 * both the list and the differences split on this. Sums and completeness come from `modelo`, so
 * the views only choose what to show. Once `jaSaiu` holds, the list stays readable, but the code
 * form and the load's footer go away and the counting buttons are marked as disabled.
 */
import { barra } from '../../kit/graficos';
import { emBlocos } from '../../kit/lista';
import { esc, html, type Marcacao, verdade } from '../../kit/marcacao';
import { quantidade } from '../../kit/quantidade';
import { svg } from '../../kit/visoes';
import type { EstadoDoEntregador } from './estado';
import {
  cargaDaParada,
  conferirFaltantes,
  divergenciasDa,
  type ItemDaParada,
  jaSaiu,
  type ParadaProjetada,
  paradaCompleta,
  type RotaProjetada,
  totaisCarga,
} from './modelo';
import { botaoQueEspera, CERTO, figura, pedidoAoGerente, produto } from './passo-visoes';

const volumes = (numeros: readonly number[]) => esc(numeros.join(', '));

// ---- the load, stop by stop ----

export const telaCarga = (e: EstadoDoEntregador): Marcacao => {
  // At most the stop whose id is `clienteCarga` is unfolded, if ids are unique. The constants and
  // functions named here stand further down, which works because they are read when the screen is
  // drawn, after the module has loaded.
  const aberta = !jaSaiu(e.rota);
  return html`
  ${andamento(e.rota)}
  ${aberta && !e.demonstracao && CODIGO_DIGITADO}
  <div class="cargas">${emBlocos(e.rota.paradas, p => paradaNaCarga(p, p.id === e.clienteCarga, aberta), html`lista`)}</div>`;
};

/** What the courier looks at between two boxes: how much is checked, and how much is left. */
const andamento = (rota: RotaProjetada) => {
  // With 12 expected and 5 checked this shows 5/12 and 7 left. With 14 checked it shows 14/12 and
  // 0 left: the lower bound keeps a surplus from appearing as a negative number.
  const { esperado, conferido, clientes } = totaisCarga(rota);
  return html`
  <section class="cartao andamento-da-carga">
    ${barra({ escala: esperado, partes: [{ valor: conferido }] })}
    <p class="tres-figuras">
      ${figura(html`${esc(quantidade(conferido))}/${esc(quantidade(esperado))}`, html`Conferidos`)}
      ${figura(html`${esc(clientes)}/${esc(rota.paradas.length)}`, html`Clientes`)}
      ${figura(esc(quantidade(Math.max(0, esperado - conferido))), html`Faltam`)}
    </p>
  </section>`;
};

/**
 * The keyboard's capitals, corrections and spelling marks are turned off because a code is not a
 * word, and a changed letter would make it another code.
 */
const CODIGO_DIGITADO = html`
  <form class="campo com-botao" data-form="en-codigo">
    <label for="codigo-do-volume">Digitar código do volume ou produto</label>
    <input id="codigo-do-volume" name="codigoVolume" data-leitor maxlength="60" enterkeyhint="done" autocomplete="off" autocapitalize="none" autocorrect="off" spellcheck="false">
    <button type="submit" class="b claro">Conferir código</button>
  </form>`;

/**
 * `desdobrada` tells whether this stop is the one unfolded, `aberta` whether the route has yet to
 * leave. A stop in the mode `ETIQUETA` never unfolds: `aria-expanded` stays false even when it is
 * the chosen one, and its missing volumes are listed without a tap.
 */
const paradaNaCarga = (p: ParadaProjetada, desdobrada: boolean, aberta: boolean) => {
  const { conferido, esperado } = cargaDaParada(p);
  const { modo, faltam } = p.volumes;
  const completa = paradaCompleta(p);
  return html`
  <li class="cartao carga${completa && html` resolvida`}" data-de="${esc(p.id)}">
    <button type="button" class="linha" data-acao="en-cliente:${esc(p.id)}" aria-expanded="${verdade(desdobrada && modo !== 'ETIQUETA')}">
      <span class="meio"><b class="forte">${esc(p.cliente)}</b><small>Pedido ${esc(p.pedido)}</small></span>
      <span class="fim"><b class="forte">${esc(quantidade(conferido))} de ${esc(quantidade(esperado))}</b></span>
      ${completa && CERTO}
    </button>
    ${modo === 'ETIQUETA' && html`<p class="nota">${faltam.length ? html`Faltam os volumes ${volumes(faltam)}.` : html`Todos os volumes conferidos ✓`}</p>`}
    ${desdobrada && modo !== 'ETIQUETA' && html`<ul>${p.itens.map(i => itemNaCarga(i, aberta))}</ul>`}
  </li>`;
};

const itemNaCarga = (i: ItemDaParada, aberta: boolean) => {
  // Only an exact count earns the mark: of 3 expected, 3 has it, 2 has nothing, and 4 gets the
  // class `demais` instead. The buttons need their labels, since a bare sign would not tell a
  // screen reader which item it changes.
  const certo = i.conferido === i.quantidade;
  // Not `disabled`: a tap on the button still has to tell why the load can no longer be counted.
  const fechada = !aberta && html` aria-disabled="true"`;
  return html`
  <li class="item-da-carga">
    <span class="meio">${produto(i)}</span>
    <span class="quantos-na-carga">
      <button type="button" data-acao="en-menos:${esc(i.id)}" aria-label="Diminuir ${esc(i.descricao)}"${fechada}>−</button>
      <b class="forte${i.conferido > i.quantidade && html` demais`}" data-dito>${esc(quantidade(i.conferido))}/${esc(quantidade(i.quantidade))}${certo && CERTO}</b>
      <button type="button" data-acao="en-mais:${esc(i.id)}" aria-label="Conferir ${esc(i.descricao)}"${fechada}>+</button>
    </span>
  </li>`;
};

/** What became of each code, and the way out. While the camera reads, only this footer is drawn over its picture. */
export const peDaCarga = (e: EstadoDoEntregador): Marcacao | null => {
  // Null means no footer at all: after departure there is nothing left to scan or finish here.
  if (jaSaiu(e.rota)) return null;
  const { ultimoBipe, pegarPendente, leitura } = e;
  // Moves the emphasis between the two lower buttons. While something is missing, scanning is the
  // strong one and finishing is `claro`; when all is checked they swap. Both are drawn in either
  // case, so finishing is also offered with an incomplete load.
  const completa = conferirFaltantes(e.rota);
  // A screen reader says what became of a code, but not the code alone, while its answer is still on its way.
  const dito = ultimoBipe !== null && !ultimoBipe.texto.endsWith('…');
  // The offer to take over a delivery appears only while `pegarPendente` is set. In the demo a
  // labelled volume can be simulated at any time, but a plain scan only while the reader is on, as
  // `leitura` tells.
  return html`
  <footer class="ao-pe ao-pe-da-carga">
    <p class="ultimo-bipe ${ultimoBipe && esc(ultimoBipe.tipo)}" ${dito && html` role="status"`}>${
      ultimoBipe ? html`Último: ${esc(ultimoBipe.texto)}` : html`Confira cada item, bipando ou tocando.`
    }</p>
    ${
      pegarPendente &&
      html`<p class="oferta">Pegar essa entrega de ${esc(pegarPendente.cliente)}?</p>
    <button type="button" class="b claro largo" data-acao="en-pegar-volume">Pegar essa entrega?</button>`
    }
    ${
      e.demonstracao &&
      html`
    ${leitura && html`<button type="button" class="b largo" data-acao="en-bipe-demo">Simular bipe de um volume</button>`}
    <button type="button" class="b claro largo" data-acao="en-etiqueta-demo">Simular etiqueta de volume</button>`
    }
    <div class="botoes">
      <button type="button" class="b${completa && html` claro`}" data-acao="en-bipar"${leitura && html` data-esc`}>${svg('scanner')}${leitura ? html`Parar leitor` : html`Bipar volume`}</button>
      ${botaoQueEspera(e, 'en-terminar', html`Terminar`, completa ? html`b` : html`b claro`)}
    </div>
  </footer>`;
};

// ---- what does not match ----

export const telaDiferencas = (e: EstadoDoEntregador): Marcacao => html`
  <p class="nota">A diferença exige decisão do gerente no Aprovar. Sem internet, volte à conferência; o App não libera a rota.</p>
  <ul class="cartao diferencas">${e.rota.paradas.filter(p => !paradaCompleta(p)).map(diferencasDa)}</ul>`;

/**
 * Called for incomplete stops only. Labelled stops name the missing volumes, such as 2, 5; the
 * others set expected beside checked for each item that `divergenciasDa` returns.
 */
const diferencasDa = (p: ParadaProjetada) => {
  const { modo, faltam } = p.volumes;
  if (modo === 'ETIQUETA') return html`<li><b>${esc(p.cliente)}:</b> faltam os volumes ${volumes(faltam)}.</li>`;
  return html`
  <li><b>${esc(p.cliente)}</b>${divergenciasDa(p).map(
    i =>
      html`<p class="em-linhas"><span>${esc(i.descricao)}</span><small>Esperado ${esc(quantidade(i.quantidade))} · conferido ${esc(quantidade(i.conferido))}</small></p>`,
  )}</li>`;
};

/**
 * With the manager's approval the button to finish takes the place of the request; with no request
 * yet, or one in another state, the request is drawn. The parentheses matter: without them the
 * demo, which should have neither, would fall into the last branch and show the request. The way
 * back to the load is there in every case.
 */
export const peDasDiferencas = (e: EstadoDoEntregador): Marcacao => html`
  <footer class="ao-pe">
    ${
      !e.demonstracao &&
      (e.pedido?.state === 'APPROVED'
        ? botaoQueEspera(e, 'en-terminar', html`Terminar`)
        : pedidoAoGerente(e, 'en-pedir-carga', html`Pedir aprovação ao gerente`))
    }
    <button type="button" class="b claro largo" data-acao="en-carga">Voltar e corrigir</button>
  </footer>`;
