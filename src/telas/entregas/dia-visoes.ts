/*
 * Draws the courier's route: its summary card, the list of stops, the start and day screens, and
 * the boxes with what the store refused. The functions turn the state they are given into markup
 * and change nothing; the buttons carry data-acao names, which the controller answers after the
 * tap. The state of the route decides which parts appear, and a stop's look comes from situacao,
 * where a proof still on its way outranks the recorded outcome. On a wide screen the card and the
 * list are left out of the two screens, for they stand in a column beside them.
 */
import { barra } from '../../kit/graficos';
import { emBlocos } from '../../kit/lista';
import { esc, html, type Marcacao } from '../../kit/marcacao';
import { quantidade } from '../../kit/quantidade';
import { type Icone, svg } from '../../kit/visoes';
import type { EstadoDoEntregador, EstadoSemRota } from './estado';
import { jaSaiu, type ParadaProjetada, type RotaProjetada, totaisCarga } from './modelo';
import { botaoQueEspera, figura, passoSeguinte, peDoPasso } from './passo-visoes';

/** The store writes its codes without accents. */
const JANELAS: Readonly<Record<string, string>> = { manha: 'manhã' };

/**
 * A delivery window without an entry in JANELAS is shown by its code, so a new one needs no change
 * here unless it carries an accent.
 */
export const cardRota = (r: RotaProjetada): Marcacao => {
  // Any outcome counts as done, a failed visit too: of 5 stops with 3 ENTREGUE, 1 CLIENTE_AUSENTE
  // and 1 PENDENTE, the bar gets 4 on a scale of 5. It appears only once jaSaiu holds for the
  // route.
  const feitas = r.paradas.filter(p => p.situacao !== 'PENDENTE').length;
  return html`
  <section class="cartao rota">
    <p class="linha"><b class="meio">Rota ${esc(r.numero)} · ${esc(JANELAS[r.janela] ?? r.janela)}</b>${
      r.estado === 'ENCERRADA'
        ? html`<span class="selo cinza">Dia encerrado</span>`
        : html`<span class="selo">Recebida</span>`
    }</p>
    <p class="nota">Montada por ${esc(r.gerente)} (gerente) · veículo ${esc(r.veiculo)}</p>
    <p class="tres-figuras">
      ${figura(esc(r.paradas.length), html`paradas`)}
      ${figura(esc(quantidade(totaisCarga(r).esperado)), html`volumes`)}
      ${figura(html`Na loja`, html`pagamentos`)}
    </p>
    ${jaSaiu(r) && barra({ escala: r.paradas.length, partes: [{ valor: feitas }] })}
  </section>`;
};

// ---- the stops ----

export const volumesDe = ({ itens }: ParadaProjetada) =>
  html`${esc(quantidade(itens.reduce((soma, i) => soma + i.quantidade, 0)))} vol.`;

/**
 * Without a district the separating dot goes as well, and the volumes stand alone.
 */
const bairroEVolumes = (p: ParadaProjetada) => html`${p.bairro && html`${esc(p.bairro)} · `}${volumesDe(p)}`;

/** The store's code for an outcome as people say it: CLIENTE_AUSENTE is "cliente ausente". */
const porExtenso = (desfecho: string) => desfecho.toLowerCase().replace('_', ' ');

/** A stop's state as a mark, a colour and a word: from a distance the courier can make out at least one of them. */
export const situacao = (p: ParadaProjetada): { classe: Marcacao; icone: Icone | null; palavra: Marcacao } => {
  // A refused send is still an envioPendente, so this test has to come before the next one, which
  // would show it as merely waiting.
  if (p.envioPendente?.recusa) return { classe: html`recusada`, icone: 'atencao', palavra: html`Envio recusado` };
  // Comes before the stop's own state, which may still say PENDENTE while the proof waits. The
  // courier would otherwise see a finished visit as one still to make.
  if (p.envioPendente) return { classe: html`espera-a-loja`, icone: 'relogio', palavra: html`Envio pendente` };
  // The null icon makes linhaDaParada show the stop's number in its place, so numbers mark the
  // stops that are still to be visited.
  if (p.situacao === 'PENDENTE') return { classe: html`a-visitar`, icone: null, palavra: html`A visitar` };
  // Whatever is left is an outcome code. porExtenso turns the first underscore into a space and no
  // more: CLIENTE_AUSENTE comes out right, but a code of three words would keep its second
  // underscore.
  return { classe: html`resolvida`, icone: 'aprovar', palavra: esc(porExtenso(p.situacao)) };
};

/**
 * i counts from 0 and is shown plus 1. muda says whether the order may still change: it adds the
 * drag handle and the arrow that moves a stop up, which the first stop goes without because
 * nothing stands above it.
 */
const linhaDaParada = (p: ParadaProjetada, i: number, muda: boolean, aberta: boolean) => {
  const { classe, icone, palavra } = situacao(p);
  return html`
  <li class="cartao parada ${classe}${aberta && html` aberta`}" data-parada="${esc(p.id)}" data-de="${esc(p.id)}">
    <span class="marca-da-parada"${muda && html` data-alca`}>${icone ? svg(icone) : esc(i + 1)}</span>
    <button type="button" class="meio em-linhas" data-acao="en-parada:${esc(p.id)}"${aberta && html` aria-current="true"`}><b class="forte">${esc(p.cliente)}</b><strong class="estado">${palavra}</strong><small>${bairroEVolumes(p)}</small></button>
    ${muda && i > 0 && html`<button type="button" class="sobe-a-parada" data-acao="en-subir:${esc(p.id)}" aria-label="Mover ${esc(p.cliente)} para cima">${svg('subir')}</button>`}
  </li>`;
};

/** `aberta` is the stop whose screen stands beside the list. */
export const seletorParadas = (r: RotaProjetada, aberta: string | null = null): Marcacao => {
  // Each stop is paired with its place in the whole route before emBlocos gets the list, so the
  // numbers do not depend on how the list is divided.
  const numeradas = r.paradas.map((p, i) => ({ p, i }));
  // The order stays open to change until the day is ENCERRADA, so the handles are there even
  // before the load is checked. With aberta left null no row is marked as current.
  return html`<div class="paradas">${emBlocos(numeradas, ({ p, i }) => linhaDaParada(p, i, r.estado !== 'ENCERRADA', p.id === aberta), html`lista`)}</div>`;
};

// ---- the start of the day ----

export const telaInicio = (e: EstadoDoEntregador): Marcacao => html`
  ${!e.largo && cardRota(e.rota)}
  ${
    !e.largo &&
    html`
    <h2 class="titulo">Ordem sugerida pelo gerente</h2>
    <div class="cartao ordem">${emBlocos(
      e.rota.paradas.map((p, i) => ({ p, i })),
      ({ p, i }) =>
        html`<li class="linha"><b class="vez">${esc(i + 1)}</b><span class="meio">${esc(p.cliente)}${p.bairro && html`&nbsp;· ${esc(p.bairro)}`}</span><span class="fim">${volumesDe(p)}</span></li>`,
    )}</div>`
  }
  <p class="nota">${
    e.demonstracao
      ? SEM_GPS
      : html`Ao confirmar a carga, sua localização será registrada nos eventos e a cada 5 minutos enquanto a rota estiver na rua. Ao encerrar, para.`
  }</p>`;

// ---- Meu dia ----

const SEM_GPS = html`Demonstração: nenhum GPS real é utilizado.`;

/**
 * Gives false unless the route is ABERTA or CONFERIDA, so the promise about the location is shown
 * only while the day is open. The small line holds the demo text or the current location notice,
 * and stays empty when there is neither.
 */
const faixaLocalizacao = (e: EstadoDoEntregador) =>
  (e.rota.estado === 'ABERTA' || e.rota.estado === 'CONFERIDA') &&
  html`
  <p class="localizacao">${svg('local')}<span class="em-linhas"><span>Sua localização é registrada enquanto o dia está aberto.</span><small>${
    e.demonstracao ? SEM_GPS : e.localizacaoAviso && esc(e.localizacaoAviso)
  }</small></span></p>`;

/**
 * The button that ends the day early is left out when the day is over, and when the next step
 * already is en-encerrar, which would put the same action on the screen twice.
 */
export const telaDia = (e: EstadoDoEntregador): Marcacao => {
  const { rota } = e;
  // On a wide screen the next step is drawn up here, because the entry for this screen in TELAS
  // then gives no foot. Changing one without the other would show the step twice or not at all.
  // One customer already told is enough for the note about a changed order.
  return html`
  ${e.largo ? peDoPasso(e) : cardRota(rota)}
  ${rota.paradas.some(p => p.aviso) && html`<p class="nota">Se mudar a ordem depois dos avisos, avise os clientes novamente.</p>`}
  <div class="botoes">
    <button type="button" class="b claro" data-acao="en-avisos">Avisar os clientes</button>
    <button type="button" class="b claro" data-acao="en-ordem-gerente">Desfazer: ordem do gerente</button>
  </div>
  ${!e.largo && seletorParadas(rota)}
  ${faixaLocalizacao(e)}
  ${rota.estado !== 'ENCERRADA' && passoSeguinte(e)?.acao !== 'en-encerrar' && encerrarAntes(e)}`;
};

/** The store decides whether a day may end with customers unvisited. It takes two taps, so none ends it by mistake. */
const encerrarAntes = (e: EstadoDoEntregador) =>
  e.demonstracao || e.rota.estado !== 'CONFERIDA'
    ? botaoQueEspera(e, 'en-encerrar', html`Encerrar o dia`, html`b claro largo`)
    : html`
  <details class="encerrar-antes">
    <summary class="b claro largo">Encerrar o dia</summary>
    <p>Registre a entrega ou a ocorrência de cada parada antes de encerrar.</p>
    ${botaoQueEspera(e, 'en-encerrar', html`Encerrar mesmo assim`, html`b perigo largo`)}
  </details>`;

/** Boxes with what the store has refused. They stay until the courier has read why. */
export const recusados = ({ recusados }: EstadoSemRota): Marcacao | false =>
  recusados.length > 0 &&
  html`
  <section class="envios-recusados" role="alert">
    ${recusados.map(
      ({ texto, comprovante }) => html`
    <div class="atencao" data-de="${esc(comprovante ?? texto)}">
      <p>${esc(texto)}</p>
      ${comprovante && descartarComprovante(comprovante)}
    </div>`,
    )}
    ${recusados.some(r => !r.comprovante) && html`<button type="button" class="b claro" data-acao="en-entendi" data-na-hora>Entendi</button>`}
  </section>`;

/** The button stands behind a first tap, for nobody can get the signature and the pictures again. */
export const descartarComprovante = (operationId: string): Marcacao => html`
  <details class="descartar">
    <summary>Descartar este comprovante</summary>
    <p>A assinatura, as fotos e o registro desta entrega serão apagados deste aparelho.</p>
    <button type="button" class="b perigo pequeno" data-acao="en-descartar:${esc(operationId)}">Descartar</button>
  </details>`;
