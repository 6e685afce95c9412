/*
 * Turns the state of the label list into markup, and neither changes that state nor asks the store
 * for anything. The screen has three bodies: no list yet, an empty list, or the waiting rows with
 * their bulk buttons; the sheet for confirming by hand is drawn apart. Buttons carry only an
 * action name, which the controller's click table resolves, so a name changed here must change
 * there too. A row's button adds the label's key after a colon, and the controller finds the label
 * again by computing the same key.
 */
import { emFolha } from '../../kit/folha';
import { emBlocos, linhaDoErro, listaBuscando, listaFalhou, listaVazia, soDepoisDeLer } from '../../kit/lista';
import { esc, html, type Marcacao } from '../../kit/marcacao';
import { ajuda, comValores, ddmm, hhmm, reais, svg } from '../../kit/visoes';
import type { EtiquetaPendente, EtiquetasPendentes } from '../../porta/etiquetas';
import type { EstadoDasEtiquetas, FolhaDasEtiquetas } from './estado';

const AJUDA_ETIQUETAS = html`O caixa nunca cobra mais do que a etiqueta que pode estar na gôndola. Ex.: arroz de R$ 24,90 para R$ 27,90 — o caixa segue em 24,90 até você confirmar a etiqueta nova (impressa ou escrita à mão); de 27,90 para 24,90, já cobra 24,90.`;
const AJUDA_LIGADA = html`Uma Dervona está com “Receber etiquetas do aplicativo” ligado: Imprimir manda a etiqueta para ela. Ex.: imprima, cole na gôndola e confirme.`;
const AJUDA_DESLIGADA = html`Nenhuma Dervona está recebendo etiquetas do App agora (Produtos › Etiquetas › “Receber etiquetas do aplicativo neste computador”). Sem etiquetadora: escreva o preço na etiqueta, ponha na gôndola e confirme aqui.`;
const AJUDA_CONFIRMAR = html`Confirme só com a etiqueta nova já na gôndola. Ex.: você escreveu R$ 27,90 na etiqueta do arroz e colocou na prateleira — confirme; o caixa passa a cobrar 27,90 no próximo lançamento.`;

/** One product may wait with several labels: its base unit's and its packages'. */
export const chaveDaEtiqueta = ({ productId, presentationId }: EtiquetaPendente) =>
  `${productId}|${presentationId ?? '-'}`;

export const telaEtiquetas = ({ lista, erro, carregando, enviando, folha }: EstadoDasEtiquetas): Marcacao => {
  // Tests the list, not the error: once a list has come, a failed reading no longer replaces the
  // screen and is told above the old rows instead. The fallback sentence serves a state with
  // neither list nor error, as it is before the first request.
  if (!lista)
    return carregando
      ? listaBuscando(html`Buscando as etiquetas a trocar…`)
      : listaFalhou(erro ?? 'Não deu para falar com a loja agora.', html`et-atualizar`);
  // The header and the error line stay here too, because an empty list may itself be an old one
  // whose renewal has just failed.
  if (!lista.items.length)
    return html`${cabecalho(lista)}${linhaDoErro(erro)}
      ${listaVazia('aprovar', html`Nenhum preço aguardando etiqueta: o caixa já cobra todos os preços novos.`)}`;
  // False while idle, otherwise the attribute that goes into the bulk buttons and into each row. A
  // reading disables them as well as a write, so nobody taps a row that is about to be replaced.
  const parado = (carregando || enviando) && html` disabled`;
  // A confirmation is sent from its sheet.
  const imprimindo = enviando && !folha && html` aria-busy="true"`;
  return html`
    ${cabecalho(lista)}
    ${linhaDoErro(erro)}
    ${
      lista.printer
        ? html`<div class="botoes">
          <button type="button" class="b claro" data-acao="et-imprimir-todas"${parado}${imprimindo}>${!imprimindo && svg('IMPRIMIR')}Imprimir todas</button>
          <button type="button" class="b" data-acao="et-confirmar-todas"${parado}>Confirmar todas</button></div>`
        : html`<button type="button" class="b largo" data-acao="et-confirmar-todas"${parado}>Confirmar todas: etiquetas trocadas à mão</button>`
    }
    ${emBlocos(lista.items, i => linha(i, parado), html`lista pendentes`)}
    <p class="nota reducoes">${svg('etiqueta')}<span>${reducoes(lista.pending - lista.holding)}</span></p>`;
};

/**
 * Counts the prices that the register holds, not the rows below. With 5 labels pending and 3 of
 * them holding a price, the title says 3 and the note at the foot accounts for the other 2.
 */
const cabecalho = ({ holding, printer }: EtiquetasPendentes) => html`
  <header class="aguardando">
    <div class="com-ajuda"><h2>${esc(holding)} ${holding === 1 ? html`preço aguarda` : html`preços aguardam`} a etiqueta</h2>${ajuda(AJUDA_ETIQUETAS)}</div>
    <div class="com-ajuda"><small>${printer ? html`Etiquetadora da loja ligada` : html`Sem etiquetadora ligada: confirme à mão`}</small>${ajuda(printer ? AJUDA_LIGADA : AJUDA_DESLIGADA)}</div>
  </header>`;

/**
 * Receives pending minus holding: 5 pending and 3 holding give 2 reductions that are already
 * charged and lack only their label.
 */
const reducoes = (n: number): Marcacao => {
  if (n <= 0) return html`Reduções valem no caixa na hora.`;
  return n === 1
    ? html`1 etiqueta de redução já vale no caixa (só a impressão fica).`
    : html`${esc(n)} etiquetas de redução já valem no caixa (só a impressão fica).`;
};

/**
 * The key stands in three places that must agree: data-de, the id of the product's name and the
 * action of the button. The button points to that id with aria-describedby, since "Trocada" alone
 * would not tell a screen reader which product is meant.
 */
const linha = (i: EtiquetaPendente, parado: Marcacao | false) => html`
  <li class="cartao linha pendente" data-de="${esc(chaveDaEtiqueta(i))}">
    <div class="meio">
      <b id="et-${esc(chaveDaEtiqueta(i))}">${esc(i.description)}${i.presentationId !== null && i.presentationName && html` · ${esc(i.presentationName)}`}</b>
      <p><span class="inteiro">${i.previousPrice !== null && reais(i.previousPrice)} →</span> <b class="inteiro">${reais(i.price)}</b> · <span class="inteiro">${esc(espera(i.waitingHours))}</span>${i.by && html`&nbsp;· ${esc(i.by)}`}${
        i.effectiveAt && html` · a partir de ${ddmm(i.effectiveAt)} ${hhmm(i.effectiveAt)}`
      }</p>
      <small>${impressao(i)}</small>
    </div>
    <button type="button" class="b claro pequeno" data-acao="et-trocada:${esc(chaveDaEtiqueta(i))}" aria-describedby="et-${esc(chaveDaEtiqueta(i))}"${parado}>Trocada</button>
  </li>`;

/**
 * Rounds to whole hours below 48 and to whole days from there on: 47.6 reads "há 48 h", while 60
 * hours are 2.5 days and read "há 3 dias". Days begin at 2, so the plural is right for any value
 * that gets there.
 */
const espera = (horas: number): string => {
  if (horas < 1) return 'agora há pouco';
  return horas < 48 ? `há ${Math.round(horas)} h` : `há ${Math.round(horas / 24)} dias`;
};

/**
 * The order of the tests decides. A job still in the queue wins over an earlier print, and a label
 * known to be printed wins over an uncertain job. Only a label with none of these falls through to
 * the last line, where packages are told apart from base units.
 */
const impressao = ({ printJob, printed, presentationId }: EtiquetaPendente): Marcacao => {
  if (printJob === 'PENDENTE' || printJob === 'ENVIANDO') return html`na fila da impressora`;
  if (printJob === 'ENVIADA' || printed) return html`impressa`;
  if (printJob === 'INCERTA') return html`impressão incerta`;
  return presentationId !== null ? html`embalagem: imprime na Dervona` : html`sem etiqueta impressa`;
};

// ---- the confirmation by hand ----

export const folhaConfirmarEtiquetas = ({ itens, erro }: FolhaDasEtiquetas, enviando: boolean): Marcacao => {
  const parado = enviando && html` disabled`;
  const nomes = itens.map(i => i.description);
  // Three names are written out and the rest counted: 5 labels show three names and "+2". With
  // three or fewer this is zero or negative, and the test below leaves the count out.
  const demais = nomes.length - 3;
  return emFolha(
    { rotulo: html`Confirmar a troca da etiqueta`, fechar: html`et-fechar` },
    html`
      <div class="com-ajuda"><h2>${itens.length === 1 ? html`Etiqueta trocada à mão?` : html`${esc(itens.length)} etiquetas trocadas à mão?`}</h2>${ajuda(AJUDA_CONFIRMAR)}</div>
      <p class="nota">${esc(nomes.slice(0, 3).join(' · '))}${demais > 0 && html` · +${esc(demais)}`}</p>
      <p>A etiqueta nova já está na gôndola. O caixa passa a cobrar o preço novo agora. Fica registrado com o seu nome.</p>
      ${erro !== null && html`<p class="erro" role="alert">${comValores(erro)}</p>`}
      <div class="botoes">
        <button type="button" class="b claro" data-acao="et-fechar"${parado}>Ainda não</button>
        <button type="button" class="b" data-acao="et-confirmar"${soDepoisDeLer(erro)}${enviando && html` disabled aria-busy="true"`}>${enviando ? html`Confirmando…` : html`Confirmar`}</button>
      </div>`,
  );
};
