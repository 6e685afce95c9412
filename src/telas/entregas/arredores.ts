import type { ContextoDoControle, Controle, PartesDaTela } from '../../casca/contrato';
import { perfilSomenteEntregas } from '../../casca/perfis';
import { type Andamento, naParada, type Secao } from './estado';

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

const nomeDa = ({ tela, paradaId }: Andamento) => `${tela}:${(naParada(tela) && paradaId) || ''}`;

/** What is around the courier's screens: the shell and the window. It is the same with a store and in the demo. */
export const criarArredores = ({ casca, desenhar, raiz }: Contexto) => {
  const janela = matchMedia(LARGA);
  janela.addEventListener('change', () => {
    desenhar();
    // The turned window has another height, too: what is being typed stays in sight, clear of the bars.
    raiz.querySelector(':is(input, textarea):focus')?.scrollIntoView({ block: 'center' });
  });
  /** The screen that was opened last, and the place that it is to the shell: none for the one that lists the route. */
  let aberta = { tela: '', lugar: '' };
  /** The screen that was last drawn; null while none of the courier's is in sight. */
  let aVista: typeof aberta | null = null;
  return {
    naTela: () => casca.sub?.t === 'entregador',
    /** Opens the courier's screen, unless it is open: their tabs can be tapped on any screen of the app. */
    porNaTela: () => {
      if (casca.sub?.t !== 'entregador') casca.sub = { t: 'entregador' };
    },
    /**
     * The place that the open screen is to the shell. Turning the phone does not change it: so nothing is built anew, and
     * the courier goes on in the middle of a word. In a wide window no screen changes it, for the route beside them stays.
     */
    lugar: (e: Andamento) => {
      const tela = nomeDa(e);
      const sozinha = e.tela === 'dia' ? '' : tela;
      if (tela !== aberta.tela) aberta = { tela, lugar: janela.matches ? aberta.lugar : sozinha };
      return aberta.lugar;
    },
    /**
     * To be called after each redraw. When another of the courier's screens has opened, scrolls to its top: in the same
     * place, where the shell does not scroll, and wherever there is news to read first.
     */
    doTopo: (haOQueLer = false) => {
      const antes = aVista;
      aVista = casca.sub?.t === 'entregador' ? aberta : null;
      if (aVista && aVista !== antes && (aVista.lugar === antes?.lugar || haOQueLer)) scrollTo(0, 0);
    },
    /** Whether the top of this screen is in sight, or will be once it is drawn. */
    noTopo: (e: Andamento) => scrollY === 0 || nomeDa(e) !== aVista?.tela,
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
