/*
 * Builds the markup for one customer's record, the sheet that receives payment and the receipt
 * shown afterwards. The functions return markup or values from what they are given and change no
 * state; taps and typing come back through the `data-acao`, `data-form` and field names written
 * here, and the controllers act on them. Chosen ids become instalments in `escolhidas` and an
 * amount in `totalSelecionado`. The controller that sends the payment calls the same two
 * functions, so the amount on the screen and the amount sent follow one calculation. Amounts
 * travel as strings and are added and compared in whole cents.
 */
import { doisDigitos } from '../../kit/dia';
import { centavos, deCentavos, reaisNum } from '../../kit/dinheiro';
import { segmento } from '../../kit/ficha';
import { emFolha } from '../../kit/folha';
import { linhaDoErro, listaVazia, semLista } from '../../kit/lista';
import { esc, html, type Marcacao, VAZIO, verdade } from '../../kit/marcacao';
import { din } from '../../kit/orcamento';
import { plural } from '../../kit/quantidade';
import { ddmmDoDia, reais, svg } from '../../kit/visoes';
import { diasDeAtraso, ruaENumero } from './carteira-visoes';
import type { DiaDeCobranca, FichaDeCobranca, FormaDaCobranca, GeoDaCasa, LinhaDoRecibo } from './contrato';
import type { FichaAberta, FolhaReceber, Recebido } from './estado';
import { formaDoRecibo, type ParcelaDaFicha, parcelasDaFicha, passaDoLimite, somar } from './somas';

/**
 * The record type demands a label for each payment method, so a new method does not compile until
 * it has one. The receipt lowercases these words and the failure notice puts them at the start of
 * a sentence, so a label has to read well in both.
 */
export const FORMA: Readonly<Record<FormaDaCobranca, string>> = { CASH: 'Dinheiro', PIX: 'Pix' };

const quantas = (n: number) => plural(n, html`parcela`);
/**
 * Number and count are padded alike: instalment 3 of 12 reads 03/12. Asking for just these two
 * fields lets open instalments and receipt lines share it.
 */
const numeroDe = ({ number, count }: Pick<LinhaDoRecibo, 'number' | 'count'>) =>
  esc(`${doisDigitos(number)}/${doisDigitos(count)}`);

/**
 * The result follows the order of the customer's sheet, not the order of the taps. An id in `sel`
 * that the sheet does not list is passed over, so an instalment that is gone after a new reading
 * drops out of the total by itself. Before the sheet has come the result is empty.
 */
export const escolhidas = ({ ficha, sel }: FichaAberta): ParcelaDaFicha[] =>
  ficha ? parcelasDaFicha(ficha).filter(p => sel.has(p.titleId)) : [];

/**
 * Adds up `atualizado`, the amount each instalment is received for, and not `open`, which leaves
 * out fine and interest.
 */
export const totalSelecionado = (parcelas: readonly ParcelaDaFicha[]): string =>
  deCentavos(somar(parcelas, p => p.atualizado));

// ---- the customer ----

/** `fora`: why nobody may be visited now. */
export const telaFicha = (aberta: FichaAberta, fora: string | null, podeMarcar: boolean): Marcacao => {
  const { ficha, erro } = aberta;
  // Without a sheet there is nothing to add up or choose, so the screen ends here with the error
  // or the waiting text. Everything below may rely on `ficha`.
  if (!ficha) return semLista(erro, html`cb-ficha`, html`Buscando as parcelas…`);
  const parcelas = parcelasDaFicha(ficha);
  // The leading 0 matters for a customer without instalments, where Math.max of nothing would be
  // -Infinity. Delays of 0, 12 and 3 days give 12, and the first box turns to its bad style; an
  // empty list gives 0 and "em dia".
  const atraso = Math.max(0, ...parcelas.map(p => p.daysLate));
  const { receivables: r, limit, address } = ficha;
  // Conditions that yield false or null draw nothing, which is why `&&` serves for optional parts.
  // `fora` disables the visit here and receiving in the footer, but leaves the route and the
  // marking of the house available. The `cb-gps` text appears under the same condition as the
  // route button that refers to it.
  return html`
    ${fora && html`<p class="atencao" role="status">${esc(fora)}</p>`}
    <div class="quadros">
      ${quadro(html`Vencido`, reais(r.overdue ?? '0'), atraso ? diasDeAtraso(atraso) : html`em dia`, atraso > 0)}
      ${quadro(html`Em aberto`, reais(r.open), html`${esc(parcelas.length)} parc.`)}
      ${quadro(html`Disponível`, limit ? reais(limit.available) : html`—`, limit ? html`limite` : html`sem limite`)}
    </div>
    <section class="cartao casa">
      <p>${svg('local')}<span>${esc([ruaENumero(address), address.district].filter(Boolean).join(' — ') || 'Endereço não informado')}${address.reference && html` · ref.: ${esc(address.reference)}`}</span></p>
      <div class="botoes">
        ${address.geo && html`<button type="button" class="b claro pequeno" data-acao="cb-rota" aria-describedby="cb-gps">Como chegar</button>`}
        ${podeMarcar && html`<button type="button" class="b claro pequeno" data-acao="cb-marcar">${address.geo ? html`Remarcar a casa` : html`Marcar a casa`}</button>`}
        <button type="button" class="b claro pequeno" data-acao="cb-visita"${fora && html` disabled`}>Voltar depois</button>
      </div>
      ${address.geo && html`<small id="cb-gps">GPS da casa${precisao(address.geo)}</small>`}
    </section>
    ${parcelas.length ? html`<ul class="lista parcelas">${parcelas.map(p => parcela(p, aberta.sel.has(p.titleId)))}</ul>` : listaVazia('aprovar', html`Este cliente não tem parcelas em aberto.`)}
    ${parcelas.length > 0 && rodape(ficha, escolhidas(aberta), fora !== null)}`;
};

/**
 * Compared with null rather than tested for truth, so an accuracy of 0 is still shown. 7.6 reads
 * as ±8 m.
 */
const precisao = ({ accuracyMeters }: GeoDaCasa) =>
  accuracyMeters !== null && html` · precisão ±${esc(Math.round(accuracyMeters))} m`;

const quadro = (rotulo: Marcacao, valor: Marcacao, detalhe: Marcacao, ruim = false) => html`
  <p class="cartao${ruim && html` ruim`}"><small>${rotulo}</small><b>${valor}</b><small>${detalhe}</small></p>`;

/**
 * The action carries the `titleId`, the same key that `sel` holds. `aria-pressed` needs a written
 * value in both states, so the flag goes through `verdade` instead of `&&`, which would leave it
 * blank.
 */
const parcela = (p: ParcelaDaFicha, escolhida: boolean) => html`
  <li><button type="button" class="cartao toca parcela" data-acao="cb-sel:${esc(p.titleId)}" aria-pressed="${verdade(escolhida)}">
    <span class="marca">${escolhida && html`✓`}</span>
    <span class="meio"><b>${numeroDe(p)} • ${ddmmDoDia(p.dueDate)}</b><small${p.daysLate > 0 && html` class="tarde"`}>${p.daysLate > 0 ? html`Vencida • ${diasDeAtraso(p.daysLate)}` : html`A vencer`}</small></span>
    <b class="fim">${reais(p.atualizado)}</b>
  </button></li>`;

/**
 * The first reason that applies wins, and the order counts: outside the hours or with a blocked
 * customer, asking for a choice of instalments would lead nowhere. False means that nothing stands
 * in the way. Whether the day is open is not checked here; `abrirReceber` does that after the tap.
 */
const porQueNao = ({ receivables }: FichaDeCobranca, nenhuma: boolean, fora: boolean) => {
  if (fora) return html`Fora do horário da cobrança.`;
  if (receivables.customer?.status === 'BLOCKED') return html`Cliente bloqueado: o recebimento pede o gerente.`;
  return nenhuma && html`Toque nas parcelas para escolher.`;
};

const rodape = (ficha: FichaDeCobranca, parcelas: readonly ParcelaDaFicha[], fora: boolean) => {
  const n = parcelas.length;
  // One value decides both the disabled button and the text that explains it, so
  // `aria-describedby` never points to a missing element.
  const impede = porQueNao(ficha, n === 0, fora);
  return html`
  <footer class="rodape">
    <p class="linha"><span class="meio">${plural(n, html`selecionada`)}</span><b class="fim valor">${reais(totalSelecionado(parcelas))}</b></p>
    <button type="button" class="b largo" data-acao="cb-receber"${impede && html` disabled aria-describedby="cb-impede"`}>Receber selecionadas</button>
    ${impede && html`<small id="cb-impede">${impede}</small>`}
  </footer>`;
};

// ---- receiving ----

/** What goes back to the customer, in cents; 0 while the typed amount does not say. */
export const troco = (total: string, { forma, entregue }: Pick<FolhaReceber, 'forma' | 'entregue'>): number => {
  // An amount typed for cash stays in the sheet when the person switches to Pix, so the method is
  // checked first and no change is worked out for Pix.
  const valor = forma === 'CASH' ? reaisNum(entregue) : null;
  // For a total of 87.50 and "100,00" typed, 10000 - 8750 gives 1250 cents. With "80,00" the
  // difference is -750 and becomes 0; refusing too small an amount is left to `receber`.
  return valor === null ? 0 : Math.max(0, centavos(valor) - centavos(total));
};

/** The line that tells the change. It is rewritten in place while the amount is typed. */
export const linhaDoTroco = (total: string, folha: FolhaReceber): Marcacao => {
  const volta = troco(total, folha);
  // Keep this to plain text: `digitar` writes the result into `textContent`, where a tag would
  // appear as characters.
  return volta > 0 ? html`Troco ${reais(deCentavos(volta))}` : html`Total`;
};

/**
 * The instalments and the total come from the customer held in the sheet, while `dia` and `online`
 * are passed in at each drawing and affect the methods and warnings, not the amount.
 */
export const folhaReceber = (folha: FolhaReceber, dia: DiaDeCobranca | null, online: boolean): Marcacao => {
  const { de, forma, enviando } = folha;
  const parcelas = escolhidas(de);
  const total = totalSelecionado(parcelas);
  const encargosAte = de.ficha?.encargosAte;
  // Cash is ruled out either by the flag on the sheet, which is also set when the store refuses a
  // payment for its limit, or by this total measured against the day. With no day known, the flag
  // alone decides.
  const noLimite = folha.semDinheiro || (dia !== null && passaDoLimite(dia, centavos(total)));
  // Both sending states lock the choice, so the method cannot change under a payment that is on
  // its way.
  const metodo = (codigo: FormaDaCobranca, desligado: boolean) =>
    segmento(`cb-forma:${codigo}`, esc(FORMA[codigo]), forma === codigo, desligado || enviando !== false);
  // The limit warning gives way when the store's refusal is already shown as the error, and
  // returns once typing clears that error. After such a refusal the sheet has moved to Pix, so
  // `pausa` keeps a hurried second tap from confirming it.
  return emFolha(
    { rotulo: html`Receber parcelas`, fechar: html`fechar-folha` },
    html`
    <form class="form-da-cobranca" data-form="cb-receber" data-de="${esc(de.item.customerId)}">
      <h2>Receber ${quantas(parcelas.length)}</h2>
      <p class="nota">${esc(de.item.name)}&nbsp;· multa e juros ${encargosAte ? html`só até ${ddmmDoDia(encargosAte)}: o resto fica em aberto` : html`da loja`}</p>
      <ul class="pagas">${parcelas.map(p => html`<li class="linha"><span class="meio">${numeroDe(p)} • ${ddmmDoDia(p.dueDate)}</span><b class="fim">${reais(p.atualizado)}</b><i>${composicao(p)}</i></li>`)}</ul>
      <div class="segmentos" role="group" aria-label="Forma">${metodo('CASH', noLimite)}${metodo('PIX', !online)}</div>
      ${noLimite && !(folha.semDinheiro && folha.erro) && html`<p class="atencao" role="status">Dinheiro em mãos no limite${dia?.cashLimit && html` (${reais(dia.cashLimit)})`}: receba em Pix ou preste contas.</p>`}
      ${!online && html`<p class="atencao" role="status">Sem internet: só dinheiro, que fica guardado no celular (recibo provisório) e vai à loja quando a conexão voltar. Pix sem internet não.</p>`}
      ${forma === 'CASH' ? campoEntregue(folha, total) : campoPix(folha)}
      <p class="linha a-receber"><span class="meio" id="cb-troco" data-dito>${linhaDoTroco(total, folha)}</span><b class="fim grande">${reais(total)}</b></p>
      ${linhaDoErro(folha.erro)}
      ${botoes(enviando, html`Confirmar`, html`Recebendo…`, { de: esc(forma), pausa: folha.semDinheiro })}
    </form>`,
  );
};

/**
 * Fine and interest are compared in cents, so a zero is recognised however the string is written.
 * With 50.00 open, a fine of 1.00 and no interest, the line names the first two and leaves out
 * "juros".
 */
const composicao = ({ open, fine, interest }: ParcelaDaFicha) =>
  html`falta ${esc(din(open))}${centavos(fine) !== 0 && html` + multa ${esc(din(fine))}`}${centavos(interest) !== 0 && html` + juros ${esc(din(interest))}`}`;

/**
 * The typed text is written back from the sheet, since a redraw would otherwise lose it. The field
 * name must match the key that `digitar` stores. Left empty, it is sent as null, not as zero.
 */
const campoEntregue = ({ entregue, enviando }: FolhaReceber, total: string) => html`
  <p class="campo"><label for="cb-entregue">Cliente entregou (opcional, para o troco)</label>
    <input id="cb-entregue" name="entregue" inputmode="decimal" autocomplete="off" value="${esc(entregue)}" placeholder="${esc(din(total))}"${enviando && html` readonly`}></p>`;

/**
 * The limit of 120 goes with the cut that `receber` makes before sending; change both together. A
 * blank identifier is sent as null.
 */
const campoPix = ({ referencia, enviando }: FolhaReceber) => html`
  <p class="campo"><label for="cb-pix">Identificador do Pix (opcional)</label>
    <input id="cb-pix" name="referencia" maxlength="120" autocomplete="off" value="${esc(referencia)}" placeholder="E2E… do comprovante"${enviando && html` readonly`}></p>
  <p class="nota">Confira o Pix no aparelho do cliente ou na conta da loja antes de confirmar.</p>`;

/**
 * The buttons at the foot of each sheet. While it is sending, it cannot be closed at first. `de` tells apart what
 * "Confirmar" would do, as cash or Pix: if that changes under a double tap, the second tap does not press it. With
 * `pausa` the button takes no tap until the person has stopped tapping for half a second.
 */
export const botoes = (
  enviando: FolhaReceber['enviando'],
  enviar: Marcacao,
  trabalhando: Marcacao,
  { voltar = html`Voltar`, acao = html`fechar-folha`, parado = false, de = VAZIO, pausa = false } = {},
): Marcacao => html`
  <div class="botoes">
    <button type="button" class="b claro" data-acao="${acao}"${enviando === 'agora' && html` disabled`}>${voltar}</button>
    <button type="submit" class="b"${de && html` data-de="${de}"`}${pausa && html` data-na-hora="pausa"`}${enviando ? html` disabled aria-busy="true"` : parado && html` disabled`}>${enviando ? trabalhando : enviar}</button>
  </div>`;

// ---- the receipt ----

/** The receipt on the screen. `bloqueio`: why it may not be shared. */
export const telaRecebido = ({ recibo: r, consentimento }: Recebido, bloqueio: string | null): Marcacao => html`
  <section class="recebido${r.refusal !== undefined && html` recusado`}">
    ${svg(r.refusal === undefined ? 'aprovar' : 'atencao')}
    <p class="grande">${reais(r.total)}</p>
    <p>${esc(r.customer.name)}&nbsp;· <span class="inteiro">${quantas(r.lines.length)} · ${esc(FORMA[formaDoRecibo(r)].toLowerCase())}</span>${centavos(r.change) > 0 && html` <span class="inteiro">(troco ${reais(r.change)})</span>`}</p>
  </section>
  ${r.pending && html`<p class="atencao" role="status">Sincronização pendente: o recebimento está guardado no celular (recibo provisório) e vai à loja quando a conexão voltar.</p>`}
  <section class="cartao papel">
    <h2>RECIBO <span class="inteiro">${esc(r.number)}</span></h2>
    <ul>${r.lines.map(l => html`<li class="linha"><span class="meio">${numeroDe(l)} venc. ${ddmmDoDia(l.dueDate)}</span><span class="fim">${esc(din(l.total))}</span></li>`)}</ul>
    <p class="linha"><b class="meio">TOTAL PAGO</b><b class="fim">${esc(din(r.total))}</b></p>
    <p class="linha"><span class="meio">Em aberto depois:</span><span class="fim">${reais(r.openAfter)}</span></p>
  </section>
  ${
    bloqueio
      ? html`<p class="atencao" role="status">${esc(bloqueio)}</p>`
      : consentimento === 'NUNCA_PERGUNTADO'
        ? html`<p class="nota">O cadastro não diz se o cliente aceita avisos pelo WhatsApp: pergunte antes de mandar e peça à loja para anotar.</p>`
        : VAZIO
  }
  <button type="button" class="b claro largo" data-acao="cb-recibo"${bloqueio && html` disabled`}>${svg('compartilhar')}Compartilhar recibo (WhatsApp)</button>
  <button type="button" class="b largo" data-acao="cb-proximo">Próximo cliente</button>`;
