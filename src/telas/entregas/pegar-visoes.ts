import { esc, html, type Marcacao } from '../../kit/marcacao';
import type { RespostaDoPegar } from './contrato';
import type { EstadoSemRota } from './estado';
import { botaoQueEspera, enviarQueEspera } from './passo-visoes';

const RECUSAS: Readonly<Record<string, string>> = {
  QR_INVALIDO: 'QR inválido. Confira o pacote.',
  OUTRA_LOJA: 'Este QR pertence a outra loja.',
  NAO_PODE_PEGAR: 'Seu cadastro não permite pegar pelo QR.',
  ENTREGA_FINALIZADA: 'Esta entrega já foi finalizada.',
  NAO_ROTEAVEL: 'Esta entrega não está disponível para sair.',
  CNPJ_FORA_DO_ALCANCE: 'Esta entrega está fora do seu acesso.',
  APROVACAO_RECUSADA: 'O gerente recusou a troca de entregador.',
};

/** Why the store does not give a delivery away. */
export const fraseDaRecusa = ({ reason }: RespostaDoPegar): string =>
  (reason && Object.hasOwn(RECUSAS, reason) && RECUSAS[reason]) ||
  'A loja recusou esta entrega. Confira com o gerente.';

/** "Entrou como parada 5 · Bar do Porto.", without what the store has left out of its answer. */
export const fraseDaEntrada = ({ stop, customerName }: RespostaDoPegar): string =>
  `Entrou como parada ${stop ?? ''}${customerName ? ` · ${customerName}` : ''}.`;

interface FormularioPegar {
  codigo: string;
  /** The store is checking the code. Until it answers, the field is locked. */
  enviando: boolean;
  ler: Marcacao;
  pegar: Marcacao;
}

export const formularioPegar = ({ codigo, enviando, ler, pegar }: FormularioPegar): Marcacao => html`
  <form id="en-claim" class="pegar" data-form="en-claim" autocomplete="off" novalidate>
    <div class="campo">
      <label for="en-codigo-da-entrega">Código da entrega</label>
      <input id="en-codigo-da-entrega" name="codigoEntrega" data-leitor maxlength="60" autocapitalize="none" autocorrect="off" spellcheck="false" value="${esc(codigo)}"${enviando && html` readonly`}>
    </div>
    ${ler}
    ${pegar}
  </form>`;

/** The form for a courier who has somebody else's package in hand. The store decides whether they may take it. */
export const telaPegar = (e: EstadoSemRota): Marcacao => html`
  ${formularioPegar({
    codigo: e.codigo,
    enviando: e.ocupado === 'en-claim',
    ler: html`<button type="button" class="b claro largo" data-acao="en-ler-qr">Ler QR pela câmera</button>`,
    pegar: enviarQueEspera(e, 'en-claim', html`Pegar esta entrega`),
  })}
  ${e.pedido && botaoQueEspera(e, 'en-consultar-aprovacao', html`Consultar aprovação do gerente`, html`b claro largo`)}`;
