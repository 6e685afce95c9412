/*
 * Turns the state of the round into what the shell shows: body, title, subtitle and, where there
 * is one, the action for going back. The kind of the open screen picks the branch, and the bodies
 * come from the view functions of the single screens. Nothing is changed here, so the result
 * depends only on the state and on the person, time and permissions passed in.
 */
import type { PartesDaTela } from '../../casca/contrato';
import { perfilSomenteCobranca, perfilSomenteEntregas } from '../../casca/perfis';
import { html } from '../../kit/marcacao';
import type { Pessoa } from '../../porta/contrato';
import { telaCarteira } from './carteira-visoes';
import type { ReciboDeCobranca } from './contrato';
import { telaDia } from './dia-visoes';
import type { EstadoDaCobranca } from './estado';
import { telaFicha, telaRecebido } from './ficha-visoes';
import { telaMes } from './mes-visoes';
import { bloqueioDoRecibo, reciboAtual } from './recebido';

interface Vista {
  pessoa: Pessoa | null;
  agora: Date;
  /** Why no customer may be visited now. */
  fora: string | null;
  podeMarcar: boolean;
}

/**
 * A refusal is looked at first, because a refused receipt may have `pending` false and would
 * otherwise read as booked by the store.
 */
const ondeEsta = ({ pending, refusal }: ReciboDeCobranca) => {
  if (refusal !== undefined) return 'recusado pela loja';
  return pending ? 'provisório, a enviar' : 'baixa gravada na loja';
};

/** Whether a legal entity of the portfolio has no open day. */
const faltaAbrir = ({ carteira, dia }: EstadoDaCobranca) =>
  carteira?.items.some(i => !dia?.open.some(d => d.fiscalEstablishmentId === i.fiscalEstablishmentId)) === true;

/** The open screen of the round. `e.dia` is the day as it stands today, also in an app that was left open overnight. */
export const visaoCobranca = (e: EstadoDaCobranca, { pessoa, agora, fora, podeMarcar }: Vista): PartesDaTela => {
  const { tela, dia } = e;
  const nome = pessoa?.nome ?? '';
  const cnpjs = pessoa?.razaoSocial ?? {};
  const data = agora.toLocaleDateString('pt-BR', { weekday: 'long', day: '2-digit', month: '2-digit' });
  switch (tela.t) {
    case 'carteira': {
      const soCobra = perfilSomenteCobranca(pessoa);
      return {
        corpo: telaCarteira(e, cnpjs),
        titulo: 'Cobrança',
        subtitulo: `${soCobra ? nome : data} · sua carteira`,
        // People who only collect or deliver have no screen to go back to.
        ...(!soCobra && !perfilSomenteEntregas(pessoa) && { voltar: 'fechar-sub' }),
      };
    }
    case 'ficha': {
      // Until the customer's record is read there is no document, and the district comes from the
      // portfolio item. The filter below drops missing parts, so the subtitle gets no stray
      // separator.
      const documento = tela.ficha?.receivables.customer?.document;
      const partes = [
        documento && `${documento.kind} ${documento.masked}`,
        (tela.ficha?.address ?? tela.item).district,
      ];
      return {
        corpo: telaFicha(tela, fora, podeMarcar),
        lugar: `${tela.item.customerId}|${tela.item.fiscalEstablishmentId}`,
        titulo: tela.item.name,
        subtitulo: partes.filter(Boolean).join(' · '),
        voltar: 'cb-voltar',
      };
    }
    case 'recebido': {
      // The receipt is matched with the day as last read. Body, sharing block and subtitle all use
      // this result, so a refusal that came after the payment shows in all three.
      const recibo = reciboAtual(tela, dia);
      return {
        corpo: telaRecebido({ ...tela, recibo }, bloqueioDoRecibo(tela, recibo, fora)),
        lugar: tela.recibo.receiptId,
        titulo: 'Recebido',
        subtitulo: `${recibo.number} · ${ondeEsta(recibo)}`,
        voltar: 'cb-proximo',
      };
    }
    // `fora` is null during permitted hours, so `naHora` is true exactly then. The missing-day
    // check is false while no portfolio is loaded, as there are no legal entities to compare yet.
    case 'dia':
      return {
        corpo: html`<button type="button" class="b claro largo" data-acao="cb-mes">Ver relatório mensal</button>
          ${telaDia(dia, { cnpjs, abrindo: e.abrindo, erro: e.erroDoDia, naHora: fora === null, faltaAbrir: faltaAbrir(e) })}`,
        lugar: 'dia',
        titulo: 'Meu dia',
        subtitulo: `${data} · ${nome}`,
        voltar: 'cb-voltar',
      };
    case 'mes':
      return {
        corpo: telaMes(tela),
        lugar: 'mes',
        titulo: 'Meu mês',
        subtitulo: `${nome} · histórico e comissão`,
        voltar: 'cb-voltar',
      };
  }
};
