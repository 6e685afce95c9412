/*
 * Joins the camera for one product and the drive through many into a single control for the shell.
 * Both work on the same `casca`, and the kind of its `sub` decides which of them draws and which
 * answers the back button. Taps go by name to the merged actions of both.
 */
import './fotos.css';
import type { ContextoDoControle, Valor } from '../../casca/contrato';
import { porNome } from '../../kit/acoes';
import type { ProdutoDaFoto } from '../../porta/produto';
import { criarCamera } from './camera';
import type { PortaDasFotos } from './contrato';
import type { TelaDasFotos } from './estado';
import { criarMutirao } from './mutirao';

export type ContextoDasFotos = Pick<ContextoDoControle, 'casca' | 'desenhar' | 'ligada' | 'opcoes' | 'raiz'> & {
  porta: PortaDasFotos;
  /** Searches the whole catalogue for a code. */
  buscarProdutos(codigo: string): Promise<ProdutoDaFoto[]>;
};

/** Products are photographed for the catalogue, one from its edit or many after one another. */
export const criarFotoProduto = (ctx: ContextoDasFotos) => {
  const { casca } = ctx;
  const camera = criarCamera(ctx);
  // The drive gets the camera's own `abrir`, which remembers the screen beneath it, so leaving a
  // photo leads back to the drive.
  const mutirao = criarMutirao({ ...ctx, abrirCamera: camera.abrir });

  return {
    abrirCamera: camera.abrir,
    tela: (tela: TelaDasFotos) => (tela.t === 'foto' ? camera.tela(tela) : mutirao.tela(tela)),
    clique: porNome<[arg?: string]>({
      ...camera.acoes,
      ...mutirao.acoes,
      'fp-voltar': () => (casca.sub?.t === 'foto' ? camera.voltar() : mutirao.voltar()),
    }),
    enviar: porNome<[valor: Valor]>({ 'fp-codigo': mutirao.enviarCodigo }),
    lerCodigo: mutirao.lerCodigo,
    montar: camera.montar,
  };
};
