import type { PosicaoDoAparelho } from '../../aparelho/localizacao';
import { linhaDoErro } from '../../kit/lista';
import type { Marcacao } from '../../kit/marcacao';
import { esc, html } from '../../kit/marcacao';
import type { RespostaDoPegar } from './contrato';
import { formularioPegar, fraseDaEntrada, fraseDaRecusa } from './pegar-visoes';

interface PedidoDoPegar {
  code: string;
  geo: PosicaoDoAparelho | null;
  approvalId: string | null;
}

export interface ContextoDoPegar {
  /** Whether the person may take deliveries over now. */
  pode(): boolean;
  uuid(): string;
  desenhar(): void;
  enviar(dados: PedidoDoPegar, operationId: string): Promise<RespostaDoPegar>;
  /** Called with each answer of the store. */
  recebido(resposta: RespostaDoPegar): void;
}

interface EstadoDoPegar {
  codigo: string;
  enviando: boolean;
  erro: string | null;
  resultado: RespostaDoPegar | null;
}

/** Whether this may be the code on a package. The app checks only its length: what it says, only the store can read. */
export const tamanhoDeCodigo = (codigo: string) => codigo.length >= 8 && codigo.length <= 60;

/**
 * The demo's form that takes a delivery over. A claim whose answer got lost is repeated under the same id, so that
 * the delivery comes in once; until then no other code is sent.
 */
export const criarPegarEntrega = ({ pode, uuid, desenhar, enviar, recebido }: ContextoDoPegar) => {
  const estado: EstadoDoPegar = { codigo: '', enviando: false, erro: null, resultado: null };
  let operacao: { codigo: string; id: string } | null = null;

  const oQueImpede = (codigo: string) => {
    if (!pode()) return 'Seu cadastro não permite pegar entregas pelo QR.';
    if (!tamanhoDeCodigo(codigo)) return 'Leia o QR ou confira o código digitado.';
    return operacao && operacao.codigo !== codigo
      ? 'Confira primeiro o resultado do código anterior antes de enviar outro.'
      : null;
  };

  const confirmar = async () => {
    if (estado.enviando) return;
    const { codigo } = estado;
    estado.erro = oQueImpede(codigo);
    if (estado.erro) return desenhar();
    operacao ??= { codigo, id: uuid() };
    estado.enviando = true;
    desenhar();
    try {
      const resposta = await enviar({ code: codigo, geo: null, approvalId: null }, operacao.id);
      estado.resultado = resposta;
      operacao = null;
      recebido(resposta);
    } catch {
      estado.erro = 'A loja não confirmou. Repita o mesmo código para conferir, sem duplicar a entrega.';
    }
    estado.enviando = false;
    desenhar();
  };

  return {
    estado: estado as Readonly<EstadoDoPegar>,
    digitar: (codigo: string) => {
      if (estado.enviando) return;
      estado.codigo = codigo;
      estado.resultado = null;
    },
    confirmar,
    tela: (): Marcacao => html`
      <p class="nota">Leia o QR do comprovante de entrega ou digite o código. A loja confirma a atribuição.</p>
      ${formularioPegar({
        codigo: estado.codigo,
        enviando: estado.enviando,
        ler: html`<button type="button" class="b claro largo" data-acao="en-qr-demo">Simular leitura do QR</button>`,
        pegar: html`<button type="submit" class="b largo"${(estado.enviando || !pode()) && html` disabled`}>${estado.enviando ? html`Consultando a loja…` : html`Pegar esta entrega`}</button>`,
      })}
      ${linhaDoErro(estado.erro)}
      ${estado.resultado && html`<p class="cartao" role="status">${esc(fraseDoResultado(estado.resultado))}</p>`}
      <p class="nota">Demonstração: não usa a câmera nem altera entrega de verdade.</p>`,
  };
};

const fraseDoResultado = (r: RespostaDoPegar): string => {
  switch (r.result) {
    case 'ENTROU':
      return fraseDaEntrada(r);
    case 'JA_ERA_SUA':
      return 'Esta entrega já era sua. A rota continua sem duplicar a parada.';
    case 'PEDIU_APROVACAO':
      return 'A entrega está com outro entregador. Pedido enviado ao gerente; aguarde a aprovação da loja.';
    default:
      return fraseDaRecusa(r);
  }
};
