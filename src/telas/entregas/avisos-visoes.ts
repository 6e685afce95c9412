/*
 * Draws the notices to customers, for the screen before departure and as lists by kind. A notice's
 * mode, status and link decide whether its card offers sending, undoing or just a reason. The demo
 * has cards of its own, made from the route's stops instead of the store's notices. Buttons only
 * carry an action and an id in `data-acao`; nothing here changes state.
 */
import { linhaDoErro } from '../../kit/lista';
import { esc, html, type Marcacao } from '../../kit/marcacao';
import { svg } from '../../kit/visoes';
import type { AvisoDoCliente } from './contrato';
import type { EstadoDoEntregador } from './estado';
import type { ParadaProjetada } from './modelo';
import { tudoPronto } from './passo-visoes';

/**
 * `criarAvisosAosClientes` asks this again before it opens the chat, so the button and the action
 * follow one rule. A notice that failed in the API can still go by hand, if its mode is `MANUAL`
 * and it has a link.
 */
export const podeEnviar = ({ mode, status, waMe }: AvisoDoCliente) =>
  mode === 'MANUAL' && (status === 'A_ENVIAR' || status === 'FALHOU_API') && waMe !== null;

const SEM_BOTAO: Readonly<Record<string, Marcacao>> = {
  SEM_TELEFONE: html`Sem celular cadastrado`,
  NA_API: html`Enviado pela loja via API`,
  PULADO: html`Aviso pulado pela loja`,
};

/**
 * The order counts: a sent notice offers its undoing, then comes the button for one that can be
 * sent, and the rest get a sentence. `A_ENVIAR` without a link, for example, falls through to the
 * general one.
 */
const comoEsta = (a: AvisoDoCliente) => {
  if (a.status === 'ENVIADO')
    return html`<span class="linha"><span class="meio"><b>Enviado ✓</b>${a.sentBy && html`<small>Por ${esc(a.sentBy.displayName)}</small>`}</span><button type="button" class="b claro pequeno" data-acao="en-aviso-undo:${esc(a.noticeId)}">Desfazer</button></span>`;
  if (podeEnviar(a))
    return html`<button type="button" class="b claro largo" data-acao="en-aviso-abrir:${esc(a.noticeId)}">${svg('conversa')}${a.kind === 'ENTREGUE' ? html`Avisar entregue` : html`Abrir WhatsApp`}</button>`;
  // `Object.hasOwn` keeps a status from matching something that each object inherits, such as
  // `constructor`.
  return html`<p>${(Object.hasOwn(SEM_BOTAO, a.status) && SEM_BOTAO[a.status]) || html`Aviso indisponível para envio`}</p>`;
};

/**
 * A notice without a stop shows a dash, while a stop numbered 0 would keep its number.
 */
const avisoCliente = (a: AvisoDoCliente): Marcacao => html`
  <li class="cartao aviso-ao-cliente" data-de="${esc(a.noticeId)}">
    <b>${esc(a.stop ?? '—')}. ${esc(a.customer.name)}</b>
    ${comoEsta(a)}
    <p class="nota">${esc(a.text)}</p>
  </li>`;

/** The notices of one kind, without the outdated ones; with `de` only those of that stop. */
export const listaDeAvisos = (avisos: readonly AvisoDoCliente[], kind: AvisoDoCliente['kind'], de?: string) =>
  avisos.filter(a => a.kind === kind && a.status !== 'DESATUALIZADO' && (!de || a.deliveryId === de)).map(avisoCliente);

/**
 * `map` hands over the index as second argument, so the first stop on the route shows as 1.
 */
const avisoSimulado = ({ id, cliente, aviso }: ParadaProjetada, i: number) => html`
  <li class="cartao aviso-ao-cliente" data-de="${esc(id)}">
    <b>${esc(i + 1)}. ${esc(cliente)}</b>
    <button type="button" class="b claro largo" data-acao="en-aviso:${esc(id)}">${aviso ? html`Enviado ✓` : html`Simular aviso`}</button>
    ${aviso ? html`<button type="button" class="b texto" data-acao="en-desfazer-aviso:${esc(id)}">Desfazer</button>` : html`<p class="nota">Abrir a conversa e tocar em Enviar</p>`}
  </li>`;

export const telaAvisos = (e: EstadoDoEntregador): Marcacao => {
  // Only departure notices belong here; those of the kind `ENTREGUE` are left out, even if they
  // could be sent.
  const avisos = e.demonstracao
    ? e.rota.paradas.map(avisoSimulado)
    : listaDeAvisos(e.avisosClientes, 'SAIU_PARA_ENTREGA');
  return html`
  ${tudoPronto(html`Lista conferida`, html`Avise os clientes antes de sair`)}
  <p class="nota">${
    e.demonstracao
      ? html`Demonstração: mensagens fictícias. No uso real, você confirma o envio no WhatsApp.`
      : html`Abra a conversa e toque em Enviar no WhatsApp. Ao voltar, o aviso será marcado como enviado por você. Se não enviou, toque em Desfazer.`
  }</p>
  ${!e.demonstracao && linhaDoErro(e.avisosErro)}
  ${avisos.length ? html`<ul class="lista">${avisos}</ul>` : html`<p class="nota">Nenhum aviso disponível agora.</p>`}`;
};

export const peDosAvisos = html`
  <footer class="ao-pe"><button type="button" class="b largo" data-acao="en-dia">Ir para Meu dia</button></footer>`;
