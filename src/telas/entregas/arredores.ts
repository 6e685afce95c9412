import type { ContextoDoControle, Controle, PartesDaTela } from '../../casca/contrato';
import { perfilSomenteEntregas } from '../../casca/perfis';
import type { Andamento, Secao } from './estado';

/** What the shell needs of the courier's day. There are two of them: the day with a store, and the demo's. */
export interface Entregador extends Controle {
  /** Opens the day's screen as it was left. */
  abrir(): void;
  /** Goes on with the day while another screen is open. */
  acompanhar(): void;
  tela(): PartesDaTela;
  secao(): Secao;
  /** What the sheet "Sair" tells the courier before they leave the app. */
  antesDeSair(): string[];
}

type Contexto = Pick<ContextoDoControle, 'casca' | 'desenhar' | 'raiz'>;

/** In a window at least this wide the route stands beside the open screen. */
const LARGA = '(min-width: 800px)';

const lugar = ({ tela, paradaId }: Andamento) => `${tela}:${paradaId}`;

/** What is around the courier's screens: the shell and the window. It is the same with a store and in the demo. */
export const criarArredores = ({ casca, desenhar, raiz }: Contexto) => {
  const janela = matchMedia(LARGA);
  janela.addEventListener('change', () => desenhar());
  let aVista = '';
  return {
    naTela: () => casca.sub?.t === 'entregador',
    /** Opens the courier's screen, unless it is open: their tabs can be tapped on any screen of the app. */
    porNaTela: () => {
      if (casca.sub?.t !== 'entregador') casca.sub = { t: 'entregador' };
    },
    /**
     * To be called after each redraw. When another of the courier's screens has opened, scrolls to its top: in a wide
     * window, where the route beside it stays and the shell does not scroll, and wherever there is news to read first.
     */
    doTopo: (e: Andamento, haOQueLer = false) => {
      const antes = aVista;
      aVista = casca.sub?.t === 'entregador' ? lugar(e) : '';
      if (aVista && antes !== aVista && (janela.matches || haOQueLer)) scrollTo(0, 0);
    },
    /** Whether the top of this screen is in sight, or will be once it is drawn. */
    noTopo: (e: Andamento) => scrollY === 0 || lugar(e) !== aVista,
    /** Whether something that tells of a refusal by the store is in sight. */
    recusaEmVista: () =>
      [...raiz.querySelectorAll('.envios-recusados > *, .parada.recusada')].some(e => {
        const { top } = e.getBoundingClientRect();
        return top >= 0 && top < innerHeight;
      }),
    vista: () => ({
      combinado: casca.pessoa?.modulos.includes('COBRANCA') ?? false,
      comAbas: !perfilSomenteEntregas(casca.pessoa),
      largo: janela.matches,
    }),
  };
};
