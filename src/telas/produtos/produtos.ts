/*
 * Joins registration, editing and stock adjustment into one control and sends each tap, submission
 * and typed field by its name to the part that handles it. The three parts are made from the same
 * context, and the screen open in `casca.sub` decides which of them a shared action concerns.
 * Drafts of the two forms are kept through `montar`.
 */
import './produtos.css';
import type { Campo, ContextoDoControle, Valor } from '../../casca/contrato';
import { porNome } from '../../kit/acoes';
import { criarAjuste } from './ajuste';
import { criarAtalhosDosProdutos } from './atalhos';
import { criarCadastro, type DeOndeSeCadastra } from './cadastro';
import type { PortaDosProdutos } from './contrato';
import { type AsFotos, criarEdicao } from './edicao';
import type { TelaDosProdutos } from './estado';
import type { OCatalogo } from './falta';

export type ContextoDosProdutos = Pick<ContextoDoControle, 'casca' | 'desenhar' | 'ligada' | 'opcoes' | 'raiz'> &
  DeOndeSeCadastra & {
    porta: PortaDosProdutos;
    catalogo: OCatalogo;
    fotos: AsFotos | undefined;
    /** Opens a product's sheet in its module. */
    abrirProduto(productId: string): void;
    etiquetasMudaram(): void;
  };

/** What people at the shelf change of the catalogue: new products, their data, their balance. */
export const criarControleProdutos = (ctx: ContextoDosProdutos) => {
  const { casca, catalogo } = ctx;
  const { podeCadastrar, podeNaLista } = criarAtalhosDosProdutos(ctx);

  const cadastro = criarCadastro(ctx);
  const edicao = criarEdicao(ctx);
  const ajuste = criarAjuste(ctx);

  // The product that already has the typed code, from whichever form is open. `falta` can also
  // hold other problems; only one with a `productId` counts here.
  const codigoEmUso = () => {
    const falta =
      casca.sub?.t === 'cadastro' ? casca.sub.c.falta : casca.sub?.t === 'editar' ? casca.sub.e.falta : null;
    return falta && 'productId' in falta ? falta : null;
  };
  // Action arguments arrive as text: "3" becomes 3, and a missing one becomes NaN.
  const comNumero = (faz: (n: number) => void) => (arg?: string) => faz(Number(arg));

  return {
    tela: (tela: TelaDosProdutos) => (tela.t === 'cadastro' ? cadastro.tela(tela) : edicao.tela(tela)),
    folha: ajuste.folha,
    // The sheet must stay while its adjustment is being written; with no sheet open the answer is
    // true.
    podeFecharFolha: () => ajuste.aberta()?.fase !== 'gravando',
    montar: () => {
      cadastro.guardar();
      edicao.guardar();
    },

    clique: porNome<[arg?: string]>({
      'prod-cadastrar': () => casca.sub?.t === 'modulo' && podeNaLista() && cadastro.abrir(null),
      cadastrar: codigo => codigo && podeCadastrar() && cadastro.abrir(codigo),
      'cad-bipar': cadastro.bipar,
      'cadastro-voltar': cadastro.voltar,
      'cancelar-cadastro': cadastro.cancelar,

      'prod-editar': edicao.abrir,
      'ed-cancelar': edicao.cancelar,
      'ed-voltar': edicao.voltar,
      'ed-mais': edicao.mais,
      'ed-tirar': comNumero(edicao.tirar),
      'ed-bipar': comNumero(edicao.bipar),
      'fp-ficha': edicao.fotografar,

      'uso-fechar': () => (casca.sub?.t === 'cadastro' ? cadastro.fecharAviso() : edicao.voltar()),
      'uso-abrir': id => {
        // Opens only the product that the notice on the screen names, so a tap left over from an
        // earlier notice does nothing.
        if (!id || codigoEmUso()?.productId !== id || !catalogo.podeAbrirProduto()) return;
        // The form is let go first, because opening the product replaces the screen it is on.
        cadastro.largar();
        ctx.abrirProduto(id);
      },

      'estoque-ajustar': ajuste.abrir,
      'estoque-voltar': ajuste.voltar,
    }),

    enviar: porNome<[valor: Valor]>({
      cadastro: cadastro.enviar,
      'cad-codigo': cadastro.enviarCodigo,
      editar: edicao.enviar,
      estoque: ajuste.enviar,
    }),

    digitar: (campo: Campo, form: string) =>
      porNome<[campo: Campo]>({ cadastro: cadastro.digitar, editar: edicao.digitar, estoque: ajuste.digitar })(
        form,
        campo,
      ),
    mudar: (campo: Campo, form: string) =>
      porNome<[campo: Campo]>({ cadastro: cadastro.mudar, estoque: ctx.desenhar })(form, campo),

    lerCodigo: () => {
      // A scan is taken only at step 1 and when the code is not fixed. False tells the caller that
      // it was not used here.
      if (casca.sub?.t !== 'cadastro' || casca.sub.c.codigoFixo || casca.sub.c.passo !== 1) return false;
      void cadastro.bipar();
      return true;
    },
  };
};
