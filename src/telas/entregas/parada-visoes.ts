/*
 * Builds the screen of a single stop and the footer that goes with it, both from the courier's
 * state. Each finds the stop through paradaAberta and has its own answer for when there is none.
 * What is shown then depends on envioPendente, the proof still on this phone, and on situacao,
 * which is PENDENTE until the route carries a proof. Buttons only name their action in data-acao;
 * the taps are handled elsewhere.
 */
import { linhaDoErro } from '../../kit/lista';
import { esc, html, type Marcacao } from '../../kit/marcacao';
import { quantidade } from '../../kit/quantidade';
import { hhmm, svg } from '../../kit/visoes';
import { listaDeAvisos } from './avisos-visoes';
import { descartarComprovante, situacao } from './dia-visoes';
import type { EstadoDoEntregador } from './estado';
import type { ParadaProjetada } from './modelo';
import { SEM_ESPACO } from './palavras';
import { peDoPasso, produto, tudoPronto } from './passo-visoes';

/**
 * Undefined when paradaId is null or its stop has been taken off the route, so callers must check
 * the result.
 */
export const paradaAberta = ({ rota, paradaId }: EstadoDoEntregador) => rota.paradas.find(p => p.id === paradaId);

export const telaParada = (e: EstadoDoEntregador): Marcacao => {
  const p = paradaAberta(e);
  if (!p) return html`<p class="nota">Parada indisponível.</p>`;
  // A proof still on the phone comes first, waiting or refused; the box for a finished stop
  // appears only without one. Texts from the route go through esc before they enter the markup.
  // The box on overdue instalments needs both combinado and a cobrancaId.
  return html`
  ${p.envioPendente ? comprovanteGuardado(e, p.envioPendente) : p.situacao !== 'PENDENTE' && feita(e, p)}
  <section class="cartao endereco">
    <p class="em-linhas"><b class="rua">${p.endereco ? esc(p.endereco) : html`Sem endereço cadastrado`}</b>${p.bairro && html`<small>${esc(p.bairro)}</small>`}</p>
    <div class="contatos">
      <button type="button" data-acao="en-mapa">${svg('local')}Como chegar</button>
      <button type="button" data-acao="en-ligar">${svg('telefone')}Ligar</button>
      <button type="button" data-acao="en-conversa">${svg('conversa')}WhatsApp</button>
    </div>
  </section>
  <section class="cartao itens-do-pedido">
    <p class="linha"><b class="meio">Pedido ${esc(p.pedido)}</b>${p.pagamento === 'PAGO' ? html`<span class="selo">Pago</span>` : html`<span class="selo azul">Faturado</span>`}</p>
    <ul>${p.itens.map(
      i =>
        html`<li class="linha"><span class="meio">${produto(i)}</span><b class="fim">${esc(quantidade(i.quantidade))}</b></li>`,
    )}</ul>
    ${p.canhoto ? html`<p class="atencao">Colher o canhoto da NF-e assinado.</p>` : html`<p class="nota">Pagamento realizado na loja.</p>`}
  </section>
  ${
    e.combinado &&
    p.cobrancaId &&
    html`
  <section class="cartao vencidas">
    <p class="em-linhas"><b>Parcelas vencidas na sua carteira</b><small>A cobrança usa um dia separado da entrega.</small></p>
    <button type="button" class="b claro" data-acao="en-cobranca">Abrir na cobrança</button>
  </section>`
  }`;
};

/** The phone is full, and says above this screen that something was not kept. */
const cheio = (e: EstadoDoEntregador) => !e.demonstracao && e.avisosDoAparelho.includes(SEM_ESPACO);

/**
 * A null recusa means that the store has not refused the proof, so the courier is told to wait and
 * not to register a second delivery. The words that it is kept on this device are left out while
 * the phone is full, because they would contradict the warning above. A refusal shows its reason
 * and the control to discard that very send, by its operationId.
 */
const comprovanteGuardado = (
  e: EstadoDoEntregador,
  { operationId, recusa }: NonNullable<ParadaProjetada['envioPendente']>,
) =>
  recusa === null
    ? html`<p class="atencao guardado">${svg('relogio')}<span>Comprovante ${!cheio(e) && html`guardado neste aparelho, `}aguardando confirmação da loja. Não registre outra entrega para este cliente.</span></p>`
    : html`<p class="erro" role="alert">A loja recusou o comprovante: ${esc(recusa)}</p>${descartarComprovante(operationId)}`;

/**
 * In the demo the notice to the customer is a simulated button; otherwise the list is limited to
 * the ENTREGUE notices of this stop.
 */
const feita = (e: EstadoDoEntregador, p: ParadaProjetada) => html`
  ${tudoPronto(situacao(p).palavra, e.demonstracao ? html`Registro fictício desta demonstração` : html`Confirmado pela loja`)}
  ${
    e.demonstracao
      ? html`<button type="button" class="b claro largo" data-acao="en-aviso-entregue">${p.avisoEntregue ? html`Aviso de entrega simulado ✓` : html`Avisar entregue`}</button>`
      : html`${linhaDoErro(e.avisosErro)}<ul class="lista">${listaDeAvisos(e.avisosClientes, 'ENTREGUE', p.id)}</ul>`
  }`;

/** The buttons for what the courier does at the door; once that is done, the day's next step. */
export const peDaParada = (e: EstadoDoEntregador): Marcacao | null => {
  const p = paradaAberta(e);
  if (!p) return null;
  // Has to come before the next check, which catches every envioPendente and would offer the next
  // step instead of the correction.
  if (p.envioPendente?.recusa && p.situacao === 'PENDENTE')
    return html`<footer class="ao-pe"><button type="button" class="b largo" data-acao="en-corrigir">Corrigir e enviar de novo</button></footer>`;
  // The courier can move on while the proof still waits for the store: passoSeguinte passes over
  // stops whose envioPendente has a null recusa.
  if (p.envioPendente || p.situacao !== 'PENDENTE') return peDoPasso(e);
  const chegou = p.chegada !== null;
  // Both actions stay available before and after arrival; chegou only swaps their places. Before
  // it, Cheguei is the large button and Entregar the small one; afterwards Entregar is large, and
  // the small one keeps en-cheguei with a tick.
  return html`
  <footer class="ao-pe">
    <p class="nota" data-dito>${p.chegada ? html`Cheguei às ${hhmm(p.chegada)}` : html`Registre sua chegada ao endereço.`}</p>
    <button type="button" class="b largo seguinte" data-acao="${chegou ? html`en-entregar` : html`en-cheguei`}">${chegou ? html`Entregar` : html`Cheguei`}</button>
    <div class="botoes">
      <button type="button" class="b claro" data-acao="${chegou ? html`en-cheguei` : html`en-entregar`}">${chegou ? html`✓ Cheguei` : html`Entregar`}</button>
      <button type="button" class="b claro" data-acao="en-ocorrencia">Ocorrência</button>
    </div>
  </footer>`;
};
