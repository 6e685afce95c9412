import type { ContextoDoControle, Controle, PartesDaTela } from '../../casca/contrato';
import { perfilSomenteEntregas } from '../../casca/perfis';
import type { Andamento, Secao } from './estado';

/** What the shell asks of whoever runs the courier's day: with a store, or in the demo. */
export interface Entregador extends Controle {
  /** Opens the day's screen as it was left. */
  abrir(): void;
  /** Goes on with the day while another screen is open. */
  acompanhar(): void;
  tela(): PartesDaTela;
  secao(): Secao;
  /** What there is to know before leaving the app. */
  antesDeSair(): string[];
}

type Contexto = Pick<ContextoDoControle, 'casca' | 'desenhar' | 'raiz'>;

/** From here on the route stands beside the screen. */
const LARGA = '(min-width: 800px)';

const lugar = ({ tela, paradaId }: Andamento) => `${tela}:${paradaId}`;

/** What is around the courier's screens, the same for both days. */
export const criarArredores = ({ casca, desenhar, raiz }: Contexto) => {
  const janela = matchMedia(LARGA);
  janela.addEventListener('change', () => desenhar());
  let aVista = '';
  return {
    naTela: () => casca.sub?.t === 'entregador',
    /** The courier's tabs lead here from everywhere. */
    porNaTela: () => {
      if (casca.sub?.t !== 'entregador') casca.sub = { t: 'entregador' };
    },
    /**
     * After each redraw. Beside a route that stays where it is, another screen begins at its top all the same; so it
     * does where something is to be read there first.
     */
    doTopo: (e: Andamento, haOQueLer = false) => {
      const antes = aVista;
      aVista = casca.sub?.t === 'entregador' ? lugar(e) : '';
      if (aVista && antes !== aVista && (janela.matches || haOQueLer)) scrollTo(0, 0);
    },
    /** What stands first on this screen is in sight, or will be once it is drawn. */
    noTopo: (e: Andamento) => scrollY === 0 || lugar(e) !== aVista,
    /** Something on the screen tells what the store has refused, and has not been scrolled away. */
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
