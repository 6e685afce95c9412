import { criarTecladoDaTela } from '../pagina/leitor';
import { criarSemTeclado } from '../pagina/sem-teclado';
import { semToqueDuplo } from '../pagina/toque-duplo';
import { saidaDe } from '../pagina/voltar';
import { comErrosDeNovo } from '../pagina/voz';
import type { Casca } from './casca';
import type { Campo } from './contrato';
import { digitar, enviar, escolher } from './formularios';
import { tocar } from './toques';

/** A first tap selects what these hold, a search or an amount that the app has filled in: what is typed takes its place. */
const TROCA = 'input:is([enterkeyhint="search"], [data-troca])';

const ehCampo = (alvo: EventTarget | null): alvo is Campo =>
  alvo instanceof HTMLInputElement || alvo instanceof HTMLTextAreaElement || alvo instanceof HTMLSelectElement;

const formDe = (elemento: Element) => elemento.closest<HTMLFormElement>('form[data-form]')?.dataset.form ?? '';

/** Every event is caught once, on the root: what is drawn never carries a listener. Answers how to stop. */
export const ouvir = (c: Casca) => {
  const { raiz } = c;
  let trocada: HTMLInputElement | null = null;
  // The camera's layer lies beside the root, and comes up under the finger that has opened it.
  semToqueDuplo(document.body);

  raiz.addEventListener('mousedown', e => {
    const { target: t } = e;
    // These buttons leave the focus where it is: a collector goes on typing into its field.
    if (t instanceof Element && t.closest('[data-sem-foco] button')) e.preventDefault();
    trocada = t instanceof HTMLInputElement && t.matches(TROCA) && t !== document.activeElement ? t : null;
  });

  raiz.addEventListener('click', ({ target, detail }) => {
    if (trocada && trocada === target && trocada.value) trocada.select();
    trocada = null;
    const botao = target instanceof Element ? target.closest('[data-acao]') : null;
    const acao = botao?.getAttribute('data-acao');
    if (!(botao instanceof HTMLElement) || !acao) return;
    // Safari gives none to what a finger presses: the way back would not know where it had begun.
    if (detail > 0 && !botao.closest('[data-sem-foco]')) botao.focus({ preventScroll: true });
    // What is marked or opened on the way to a main button says so itself.
    if (botao.matches('.b')) comErrosDeNovo(raiz, () => tocar(c, acao));
    else tocar(c, acao);
  });

  raiz.addEventListener('keydown', e => {
    const { key, repeat, target } = e;
    if (key !== 'Enter') return;
    // A short text is sent as in any chat; with Shift, or while a word is being composed, the key writes.
    const envia = target instanceof HTMLTextAreaElement && target.matches('[data-enter-envia]');
    if (envia && (e.shiftKey || e.isComposing)) return;
    // A held Enter goes on pressing: whatever comes next under it would be decided unread.
    if (envia || (repeat && !(target instanceof HTMLTextAreaElement))) e.preventDefault();
    if (envia && !repeat) target.form?.requestSubmit();
  });

  // Where a field says that another follows, Enter leads there, as an Android keyboard does by itself: a reader
  // or an iPhone would send the form half filled in.
  raiz.addEventListener('keydown', e => {
    const { target: campo } = e;
    if (e.key !== 'Enter' || e.repeat || e.isComposing) return;
    if (!(campo instanceof HTMLInputElement) || campo.getAttribute('enterkeyhint') !== 'next') return;
    const campos = [...(campo.form?.elements ?? [])].filter(e => e instanceof HTMLInputElement);
    const proximo = campos[campos.indexOf(campo) + 1];
    if (!proximo) return;
    e.preventDefault();
    proximo.focus();
    // As with Tab: else what is typed would be joined to the amount that stands there.
    proximo.select();
  });

  raiz.addEventListener('submit', e => {
    e.preventDefault();
    const { target: form, submitter } = e;
    if (form instanceof HTMLFormElement) comErrosDeNovo(raiz, () => enviar(c, form, submitter));
  });

  // Phone keyboards compose each word, and end it without an input event.
  raiz.addEventListener('compositionend', ({ target }) =>
    target?.dispatchEvent(new InputEvent('input', { bubbles: true })),
  );

  // Before every other handling.
  const maiusculas = (e: Event) => {
    const { target: campo } = e;
    const compondo = e instanceof InputEvent && e.isComposing;
    if (!(campo instanceof HTMLInputElement) || !campo.hasAttribute('data-maiusculas') || compondo) return;
    const texto = campo.value.toLocaleUpperCase('pt-BR');
    if (texto === campo.value) return;
    const { selectionStart, selectionEnd } = campo;
    campo.value = texto;
    campo.setSelectionRange(selectionStart, selectionEnd);
  };
  raiz.addEventListener('input', maiusculas, true);

  raiz.addEventListener('input', ({ target }) => ehCampo(target) && digitar(c, target, formDe(target)));
  raiz.addEventListener('change', ({ target }) => ehCampo(target) && escolher(c, target, formDe(target)));

  const computador = () => c.dentro?.computador();
  const terminaCodigo = criarTecladoDaTela(raiz, () => computador()?.ler);
  // Before whatever else a key does.
  const ouvirLeitor = (e: KeyboardEvent) => {
    if (terminaCodigo(e)) e.stopPropagation();
  };
  document.addEventListener('keydown', ouvirLeitor, true);

  const teclar = (e: KeyboardEvent) => {
    // Whoever goes from control to control sees where they are, on a touch screen too (entrada.css).
    if (/^(Tab|Arrow)/.test(e.key)) document.documentElement.toggleAttribute('data-teclas', true);
    // A dialog of the browser's own closes by itself.
    if (e.isComposing || (e.target instanceof Element && e.target.closest('dialog'))) return;
    const larga = computador();
    if (larga) return larga.tecla(e);
    if (e.key !== 'Escape') return;
    // Or the browser would take it for the back key, and go back twice.
    e.preventDefault();
    // Held down, it would go back through everything that is open, and half-done work would go with it.
    if (!e.repeat) saidaDe(raiz)?.click();
  };
  document.addEventListener('keydown', teclar);

  const aoMudarDeTamanho = criarSemTeclado();
  window.addEventListener('resize', aoMudarDeTamanho);

  const aoRetornar = () => {
    if (document.hidden) return;
    void c.pessoas.reler();
    if (c.estado.fase === 'app') for (const k of c.dentro?.todos() ?? []) k.voltou?.();
  };
  document.addEventListener('visibilitychange', aoRetornar);
  return () => {
    document.removeEventListener('keydown', ouvirLeitor, true);
    document.removeEventListener('keydown', teclar);
    window.removeEventListener('resize', aoMudarDeTamanho);
    document.removeEventListener('visibilitychange', aoRetornar);
  };
};
