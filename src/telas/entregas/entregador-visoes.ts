/*
 * Puts the courier's screens together from parts drawn elsewhere and gives the shell their title,
 * subtitle and way back. With a route, visaoEntregador looks up the current screen in TELAS and
 * adds tabs, notices and the shared buttons around its body; without one, semRota does a smaller
 * job from SEM_ROTA. A screen has either a way back of its own or tabs, not both. The demo and the
 * real day share visaoEntregador, and the demonstracao flag tells them apart.
 */
import type { PartesDaTela } from '../../casca/contrato';
import { diaBR } from '../../kit/dia';
import { segmento } from '../../kit/ficha';
import { listaBuscando, listaVazia } from '../../kit/lista';
import { esc, html, type Marcacao } from '../../kit/marcacao';
import { peDosAvisos, telaAvisos } from './avisos-visoes';
import { peDaCarga, peDasDiferencas, telaCarga, telaDiferencas } from './carga-visoes';
import { peDoComprovante, telaComprovante } from './comprovante-visoes';
import { cardRota, recusados, seletorParadas, telaDia, telaInicio } from './dia-visoes';
import { type EstadoDoEntregador, type EstadoSemRota, naParada, type Secao, type TelaDoEntregador } from './estado';
import type { EstadoDaRota } from './modelo';
import { paradaAberta, peDaParada, telaParada } from './parada-visoes';
import { peDoPasso } from './passo-visoes';
import { telaPegar } from './pegar-visoes';

/**
 * Title, body and foot are functions of the state because the table is made once, while the name,
 * the stop and the width change with each drawing.
 */
interface Tela {
  titulo(e: EstadoDoEntregador): string;
  corpo(e: EstadoDoEntregador): Marcacao | null;
  /** The foot of the screen, which stays in reach while the rest scrolls. */
  pe?(e: EstadoDoEntregador): Marcacao | null;
  /** The screen has a way back to another one of the day. Without it, the tabs lead on. */
  volta?: true;
}

/**
 * The Record type asks for an entry for each screen name, so a new screen does not compile without
 * a title and a body. MES and ajuda are declared further down and must stay inside functions: read
 * directly while this table is built, they would throw.
 */
const TELAS: Readonly<Record<TelaDoEntregador, Tela>> = {
  inicio: { titulo: e => `Bom dia, ${e.nome}`, corpo: telaInicio, pe: peDoPasso },
  carga: { titulo: () => 'Conferir a carga', corpo: telaCarga, pe: peDaCarga },
  diferencas: { titulo: () => 'Falta ou sobra', corpo: telaDiferencas, pe: peDasDiferencas, volta: true },
  avisos: { titulo: () => 'Avisar os clientes', corpo: telaAvisos, pe: () => peDosAvisos },
  dia: { titulo: () => 'Meu dia', corpo: telaDia, pe: e => (e.largo ? null : peDoPasso(e)) },
  parada: {
    // The stop may no longer be on the route, for instance after a fresh reading, so the title
    // needs a fallback.
    titulo: e => paradaAberta(e)?.cliente ?? 'Parada',
    corpo: telaParada,
    pe: peDaParada,
    volta: true,
  },
  comprovante: { titulo: () => 'Comprovante da entrega', corpo: telaComprovante, pe: peDoComprovante, volta: true },
  ocorrencia: { titulo: () => 'Registrar ocorrência', corpo: telaComprovante, pe: peDoComprovante, volta: true },
  mes: { titulo: () => 'Meu mês', corpo: () => MES },
  ajuda: { titulo: () => 'Ajuda · Entregador', corpo: e => ajuda(e.demonstracao), volta: true },
  pegar: { titulo: () => 'Pegar entrega (QR)', corpo: e => (e.demonstracao ? e.pegar() : telaPegar(e)), volta: true },
};

/**
 * In the wide column a stop is marked as open only on screens that belong to a stop; elsewhere
 * null is passed, although e.paradaId still remembers the last one.
 */
export const visaoEntregador = (e: EstadoDoEntregador): PartesDaTela => {
  const { titulo, corpo, pe, volta } = TELAS[e.tela];
  // The way back is en-voltar for screens marked volta. Other screens get fechar-sub if the person
  // has tabs, and otherwise no voltar at all, since spreading false adds no key.
  return {
    corpo: html`
    <div class="entrega">
      ${e.largo && html`<aside class="ao-lado">${cardRota(e.rota)}${seletorParadas(e.rota, naParada(e.tela) ? e.paradaId : null)}</aside>`}
      <div class="tela">
        ${e.comAbas && abas(e.tela)}
        ${e.demonstracao ? DEMONSTRACAO : doAparelho(e)}
        ${!e.demonstracao && comRecusados(e.tela) && recusados(e)}
        ${corpo(e)}
        ${podePegarDaqui(e) && PEGAR}
        ${AJUDA}
        ${pe?.(e)}
      </div>
    </div>`,
    titulo: titulo(e),
    subtitulo: `Rota ${e.rota.numero} · ${diaBR(e.rota.data).slice(0, 5)} · ${DIA[e.rota.estado]}`,
    ...(volta ? { voltar: 'en-voltar' } : e.comAbas && { voltar: 'fechar-sub' }),
  };
};

/** Whether this screen shows what the store has refused: the two that list the whole route do. */
export const comRecusados = (tela: TelaDoEntregador) => tela === 'dia' || tela === 'carga';

/**
 * The status role lets a screen reader announce these notices without interrupting, unlike the
 * alert role used for refusals.
 */
const doAparelho = ({ avisosDoAparelho }: EstadoSemRota) =>
  avisosDoAparelho.map(a => html`<p class="atencao" role="status">${esc(a)}</p>`);

/** The manager has not made up a route yet, or the store keeps it from this person. */
export const semRota = (e: EstadoSemRota, buscando: boolean): PartesDaTela => {
  // Only the claim and the help have a screen of their own without a route. Any other value left
  // in e.tela, such as mes or parada, falls back to the list.
  const { titulo, corpo, volta } = SEM_ROTA[e.tela === 'pegar' || e.tela === 'ajuda' ? e.tela : 'lista'];
  // While searching, the search text replaces the body of the claim and help screens too. The
  // phone's notices stand outside that choice and stay visible.
  return {
    corpo: html`
    <div class="entrega">
      <div class="tela">${doAparelho(e)}${buscando ? listaBuscando(html`Buscando suas rotas…`) : corpo(e)}</div>
    </div>`,
    titulo,
    subtitulo: e.nome,
    ...(volta ? { voltar: 'en-voltar' } : e.comAbas && { voltar: 'fechar-sub' }),
  };
};

/**
 * Shared by the screens with and without a route, so both offer the same button and the same
 * action.
 */
const PEGAR = html`<button type="button" class="b claro largo" data-acao="en-pegar">Pegar entrega (QR)</button>`;
const AJUDA = html`<button type="button" class="b texto" data-acao="en-ajuda">Ajuda do entregador</button>`;
/**
 * The help is asked for with false because the demo has a route from the start and does not come
 * through here.
 */
const SEM_ROTA = {
  lista: {
    titulo: 'Minhas entregas',
    // The refusals are drawn here because the screens that otherwise show them, the day and the
    // load, need a route.
    corpo: (e: EstadoSemRota) => html`
      ${recusados(e)}
      ${listaVazia('ENTREGAS', html`Nenhuma rota disponível para você agora.`)}
      <button type="button" class="b largo" data-acao="en-atualizar">Atualizar</button>
      ${e.podePegar && PEGAR}
      ${AJUDA}`,
    volta: false,
  },
  pegar: { titulo: 'Pegar entrega (QR)', corpo: telaPegar, volta: true },
  ajuda: { titulo: 'Ajuda · Entregador', corpo: () => ajuda(false), volta: true },
};

/**
 * ABERTA and CONFERIDA read the same on purpose: checking the load is a step inside the day and
 * does not close it.
 */
const DIA: Readonly<Record<EstadoDaRota, string>> = {
  LIBERADA: 'dia fechado',
  ABERTA: 'dia aberto',
  CONFERIDA: 'dia aberto',
  ENCERRADA: 'dia encerrado',
};

const DEMONSTRACAO = html`<p class="nota">Demonstração · dados fictícios</p>`;

/**
 * Two conditions besides the screen: the caller's permission in podePegar, and a route that has
 * not ended, since a claimed delivery has to join it.
 */
const podePegarDaqui = ({ tela, podePegar, rota }: EstadoDoEntregador) =>
  (tela === 'inicio' || tela === 'dia') && podePegar && rota.estado !== 'ENCERRADA';

/**
 * Screens without a tab of their own light up the one they belong to: diferencas counts as carga,
 * while parada, comprovante, ajuda and pegar count as dia.
 */
export const secaoDa = (tela: TelaDoEntregador): Secao => {
  if (tela === 'mes') return 'mes';
  return tela === 'carga' || tela === 'diferencas' ? 'carga' : 'dia';
};
/** Tabs at the top of the screen, for people whose bottom bar is not the courier's. */
const ABAS = [
  ['carga', html`en-carga`, html`Carga`],
  ['dia', html`en-dia`, html`Meu dia`],
  ['mes', html`en-mes`, html`Meu mês`],
] as const;
/**
 * Gives false for screens with a way back, so the courier leaves those by a single path.
 */
const abas = (tela: TelaDoEntregador) =>
  !TELAS[tela].volta &&
  html`
  <div class="segmentos">${ABAS.map(([secao, acao, rotulo]) => segmento(acao, rotulo, secaoDa(tela) === secao))}</div>`;

const MES = html`
  <section class="cartao">
    <p><b>Histórico do entregador</b></p>
    <p class="nota">O relatório de comissões ainda não está disponível. O histórico da cobrança permanece em sua Carteira.</p>
  </section>`;

/**
 * The note on repeated beeps is about a real reader, so the demo leaves it out.
 */
const ajuda = (demonstracao: boolean) => html`
  <section class="cartao ajuda-do-entregador">
    <h2>Seu dia de entrega</h2>
    <p>Abra o dia e confira cada item. Falta ou sobra exige o Aprovar da loja.</p>
    <p>Depois de conferir, abra Avisar os clientes. Toque em Enviar no WhatsApp; ao voltar, o aviso é marcado como enviado por você. Se não enviou, use Desfazer.</p>
    <p>Meu dia mostra a ordem da rota: arraste uma parada ou use a seta para subir. Desfazer restaura a ordem do gerente.</p>
    <p>Na parada, registre Cheguei. Entregue com nome, assinatura e canhoto quando exigido. Recusa, parcial e avaria exigem foto.</p>
    <p>Não se recebe dinheiro nesta etapa. A Cobrança tem dia e acerto separados.</p>
    <p>Encerre o dia ao voltar. A localização para quando o dia fecha.</p>
  </section>
  ${!demonstracao && html`<p class="nota">Bipes iguais consecutivos: use + para confirmar as unidades ou reinicie o leitor. A mesma etiqueta não é contada novamente.</p>`}`;
