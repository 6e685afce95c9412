/*
 * Joins the customer's form and the photo requests into one control for the shell. Both get the
 * same context, and each event goes to one of them by the kind of screen or by the name of the
 * action, form or field.
 */
import './clientes.css';
import type { Campo, Valor } from '../../casca/contrato';
import { porNome } from '../../kit/acoes';
import type { TelaDosClientes } from './estado';
import { type ContextoDosClientes, criarFormulario } from './formulario';
import { criarPedidoDeFoto } from './pedido';

/** Customers: their form, and the photos that the back office asks for. */
export const criarControleClientes = (ctx: ContextoDosClientes) => {
  const formulario = criarFormulario(ctx);
  const pedido = criarPedidoDeFoto(ctx);

  return {
    tela: (tela: TelaDosClientes) => (tela.t === 'cliente' ? formulario.tela(tela) : pedido.tela(tela)),
    cartaoDaFoto: pedido.cartao,
    lerPedidosDeFoto: pedido.lerPedidos,
    abrirPedido: pedido.abrirDoAviso,

    clique: porNome<[arg?: string]>({ ...formulario.acoes, ...pedido.acoes }),
    enviar: (form: string, _: Valor, elemento: HTMLFormElement, botao: HTMLElement | null) =>
      porNome({ cliente: () => formulario.enviar(elemento, botao) })(form),
    digitar: (campo: Campo, form: string) => porNome<[campo: Campo]>({ cliente: formulario.digitar })(form, campo),
    // Only a field that has `checked` is looked up here; for others the result is false. Each of
    // the two consent boxes goes to its own part.
    mudar: (campo: Campo) =>
      'checked' in campo &&
      porNome<[marcado: boolean]>({ 'cli-autorizou': formulario.autorizar, 'cr-autorizou': pedido.autorizar })(
        campo.name,
        campo.checked,
      ),

    // Both parts are mounted each time, whichever screen is open.
    montar: () => {
      formulario.montar();
      pedido.montar();
    },
  };
};
