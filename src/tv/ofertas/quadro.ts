import { espera } from '../../kit/espera';
import { recomecarSeMudou } from '../recomeco';
import type { TelaDesenhada } from './modelos';
import { atualizarRelogios, porNoPalco } from './palco';

const TENTAR_FOLHA_MS = 5000;

/** The cards and rows of every model, in the order in which the page's offers stand. */
const SELETOR_OFERTAS = '.cartao, .lin, .v3-c, .c4, .v5-cupom, .v6-hero, .v6-l';

/**
 * The stage, as large as the TV allows, and the note beside it. `aoMudar` is called when the screen has to be drawn and
 * measured again.
 */
export const criarQuadro = (host: HTMLElement, css: string, aoMudar: () => void) => {
  const raiz = host.shadowRoot ?? host.attachShadow({ mode: 'open' });
  const palco = document.createElement('div');
  const nota = document.createElement('div');
  nota.className = 'nota-da-tv';
  nota.hidden = true;
  // Hidden until its styles are there: the shop would see bare text.
  palco.hidden = true;
  raiz.append(palco, nota);

  let tamanho = { w: 1920, h: 1080 };
  let escrito = '';

  const encaixar = () => {
    const { w, h } = tamanho;
    const k = Math.min(innerWidth / w, innerHeight / h);
    Object.assign(palco.style, {
      width: `${w}px`,
      height: `${h}px`,
      transformOrigin: '0 0',
      transform: `translate(${(innerWidth - w * k) / 2}px, ${(innerHeight - h * k) / 2}px) scale(${k})`,
    });
  };

  const refazer = () => {
    escrito = '';
    encaixar();
    aoMudar();
  };

  const vestir = () => {
    const folha = document.createElement('link');
    folha.rel = 'stylesheet';
    folha.href = css;
    const faltou = async () => {
      folha.remove();
      if (await recomecarSeMudou()) return;
      await espera(TENTAR_FOLHA_MS);
      vestir();
    };
    const vestido = () => {
      palco.hidden = false;
      refazer();
    };
    folha.onerror = faltou;
    // Some servers answer a missing file with a page: a sheet without rules.
    folha.onload = () => (folha.sheet?.cssRules.length ? vestido() : faltou());
    raiz.prepend(folha);
  };
  vestir();
  addEventListener('resize', refazer);
  document.fonts.addEventListener('loadingdone', refazer);

  return {
    palco,
    /** Replaces what is on the stage only when it differs: otherwise its cards would fade in again. */
    mostrar: ({ html, w, h }: TelaDesenhada, agora: number, outraPagina = false) => {
      if (w !== tamanho.w || h !== tamanho.h) {
        tamanho = { w, h };
        encaixar();
      }
      if (html === escrito) atualizarRelogios(palco, agora);
      else porNoPalco(palco, html, agora, outraPagina);
      escrito = html;
    },
    /** Marks the card at this place; -1 for none. A card that is alone on its page needs no mark. */
    destacar: (lugar: number) => {
      const cartoes = Array.from(palco.querySelectorAll(SELETOR_OFERTAS));
      cartoes.forEach((c, i) => {
        c.classList.toggle('falando', i === lugar && cartoes.length > 1);
      });
    },
    /** Shows a note beside the stage; null takes it away. */
    avisar: (texto: string | null) => {
      nota.hidden = texto === null;
      nota.textContent = texto;
      nota.classList.toggle('no-alto', tamanho.h > tamanho.w);
    },
  };
};
