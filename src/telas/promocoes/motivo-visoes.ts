/*
 * Draws the sheets in which a person gives a reason for correcting a promotion, or confirms its
 * removal. Both exported functions take the promotion's detail, the choice made so far, an error
 * text and whether a request is under way, and they return markup without keeping state. A
 * correction and the removal of an `ATIVA` promotion share one form with a list of reasons; other
 * removals get a plain question. Taps and submits are only named here, in `data-acao` and
 * `data-form`, so the code that handles those names has to change with them.
 */
import { segmento } from '../../kit/ficha';
import { emFolha } from '../../kit/folha';
import { linhaDoErro } from '../../kit/lista';
import { esc, html, type Marcacao, verdade } from '../../kit/marcacao';
import { ajuda } from '../../kit/visoes';
import type { DetalheDaPromocao } from './contrato';
import { motivoCompleto } from './edicao';
import type { EscolhaDoMotivo } from './estado';
import { aRetirar } from './loja-visoes';

/**
 * `kind` travels in the button's action and is compared with the current choice, while `rotulo` is
 * only shown. `soDono` is either `true` or absent, so a reason without it is open to everyone.
 */
interface Motivo {
  kind: string;
  rotulo: string;
  soDono?: true;
}
const DECISAO: Motivo = { kind: 'DECISAO_PROPRIETARIO', rotulo: 'Decisão do proprietário', soDono: true };
const MOTIVOS_EDITAR_APP: readonly Motivo[] = [
  { kind: 'ERRO_PRECO', rotulo: 'Erro de digitação do preço' },
  { kind: 'PRODUTO_ERRADO', rotulo: 'Produto errado' },
  { kind: 'DATA_ERRADA', rotulo: 'Data errada' },
  DECISAO,
];
/**
 * Has its own name because `folhaDaExclusao` looks for this very `kind` to block it; the list and
 * that comparison must agree.
 */
const ESGOTADO = 'ESTOQUE_ESGOTADO';
const MOTIVOS_EXCLUIR_APP: readonly Motivo[] = [
  { kind: 'ERRO', rotulo: 'Produto errado / erro de digitação' },
  { kind: ESGOTADO, rotulo: 'Estoque esgotado' },
  DECISAO,
];

interface FolhaMotivo {
  titulo: Marcacao;
  subtitulo: Marcacao;
  form: Marcacao;
  /**
   * A text in `impede` disables the reason and appears under its label. `false`, an absent value
   * and an empty text all leave the button free.
   */
  motivos: readonly (Motivo & { impede?: string | false })[];
  confirmar: Marcacao;
}

/**
 * The submit button is disabled for two reasons, but only a running request changes its label and
 * marks it busy. With `enviando` false and `pode` false it keeps `rotulo` and is merely disabled.
 */
const enviar = (enviando: boolean, pode: boolean, rotulo: Marcacao) => html`
  <div class="botoes">
    <button type="button" class="b claro" data-acao="pl-fechar-folha">Cancelar</button>
    <button type="submit" class="b"${(enviando || !pode) && html` disabled`}${enviando && html` aria-busy="true"`}>${enviando ? html`Enviando…` : rotulo}</button>
  </div>`;

/**
 * The reasons are plain buttons, so the form itself submits only `nota`; the chosen reason and the
 * answer about the label live in `escolha` and are drawn from there.
 */
const folhaMotivo = (f: FolhaMotivo, escolha: EscolhaDoMotivo, erro: string | null, enviando: boolean): Marcacao => {
  // While `escolha.retirada` is neither `SIM` nor `NAO`, neither answer is marked as chosen.
  const retirada = (resposta: 'SIM' | 'NAO', rotulo: Marcacao) =>
    segmento(`pl-retirada:${resposta}`, rotulo, escolha.retirada === resposta);
  return emFolha(
    { rotulo: f.titulo },
    html`
    <h2>${f.titulo}</h2><p class="nota">${f.subtitulo}</p>
    <form class="motivo-promo" data-form="${f.form}" autocomplete="off">
      <div class="lista" role="radiogroup" aria-label="Motivo">${f.motivos.map(
        ({ kind, rotulo, impede }) => html`
        <button type="button" class="b claro opcao" role="radio" data-acao="pl-motivo:${esc(kind)}" aria-checked="${verdade(escolha.kind === kind)}"${impede && html` disabled`}><span>${esc(rotulo)}${impede && html`<small>${esc(impede)}</small>`}</span></button>`,
      )}</div>
      <div class="campo"><label for="nota">Observação (opcional)</label><input id="nota" name="nota" value="${esc(escolha.nota)}" maxlength="300" autocomplete="off"></div>
      ${
        escolha.perguntaEtiqueta &&
        html`
        <div class="com-ajuda"><b>Etiqueta já retirada da gôndola?</b>${ajuda(html`Ex.: Já retirei = vale agora no caixa; Ainda não = o caixa segue no preço da etiqueta até a retirada ser confirmada`)}</div>
        <div class="segmentos">${retirada('SIM', html`Já retirei`)}${retirada('NAO', html`Ainda não`)}</div>`
      }
      <div class="ao-alcance">${linhaDoErro(erro)}${enviar(enviando, motivoCompleto(escolha), f.confirmar)}</div>
    </form>`,
  );
};

/**
 * Keeps the order of the list. From the four reasons for a correction an owner gets all four,
 * anybody else the first three.
 */
const paraQuem = (motivos: readonly Motivo[], { caller }: DetalheDaPromocao) =>
  motivos.filter(m => !m.soDono || caller.owner);

export const folhaDoMotivo = (
  detalhe: DetalheDaPromocao,
  escolha: EscolhaDoMotivo,
  erro: string | null,
  enviando: boolean,
): Marcacao => {
  const { code, name } = detalhe.promotion;
  const folha = {
    titulo: html`Motivo da correção`,
    subtitulo: html`${esc(code)} · ${esc(name)}`,
    form: html`pr-ed-motivo`,
    motivos: paraQuem(MOTIVOS_EDITAR_APP, detalhe),
    confirmar: html`Corrigir`,
  };
  return folhaMotivo(folha, escolha, erro, enviando);
};

/**
 * Customers have seen an active promotion: its removal takes a reason. For any other one a simple question is enough.
 */
export const folhaDaExclusao = (
  detalhe: DetalheDaPromocao,
  escolha: EscolhaDoMotivo,
  erro: string | null,
  enviando: boolean,
): Marcacao => {
  const { code, name, status, stockPhrase } = detalhe.promotion;
  if (status === 'ATIVA') {
    // Gives `false` when the promotion has the stock phrase, and otherwise the explanation that is
    // shown under the blocked reason.
    const semFrase = !stockPhrase && 'A etiqueta desta promoção não traz "Enquanto durarem os estoques"';
    // The reasons are copied with `...m` because the constants serve every promotion: an `impede`
    // written into them would stay for the next one. For a reason other than `ESGOTADO` the
    // comparison gives `false`, which blocks nothing.
    const folha = {
      titulo: html`Excluir ${esc(code)}`,
      subtitulo: esc(name),
      form: html`pr-exc`,
      motivos: paraQuem(MOTIVOS_EXCLUIR_APP, detalhe).map(m => ({ ...m, impede: m.kind === ESGOTADO && semFrase })),
      confirmar: html`Excluir`,
    };
    return folhaMotivo(folha, escolha, erro, enviando);
  }
  // An `AGENDADA` promotion is asked about with "Excluir"; any status left besides it reads
  // "Arquivar" and adds that nothing is erased.
  const arquiva = status !== 'AGENDADA';
  const verbo = arquiva ? html`Arquivar` : html`Excluir`;
  // The form has the same name as the one with reasons, so both kinds of removal reach the same
  // handler, here without a `nota` field. No reason is asked, hence the fixed `true`.
  return emFolha(
    { rotulo: html`Excluir` },
    html`
    <h2>${verbo} ${esc(code)}?</h2><p>${esc(name)}${arquiva && html` · nada é apagado`}</p>
    ${aRetirar(detalhe.promotion)}
    ${linhaDoErro(erro)}
    <form data-form="pr-exc">${enviar(enviando, true, verbo)}</form>`,
  );
};
