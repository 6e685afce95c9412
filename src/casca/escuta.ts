import { criarJanela } from '../pagina/janela';
import { criarTecladoDaTela } from '../pagina/leitor';
import { semToqueDuplo } from '../pagina/toque-duplo';
import { saidaDe } from '../pagina/voltar';
import { comErrosDeNovo } from '../pagina/voz';
import type { Casca } from './casca';
import type { Campo } from './contrato';
import { digitar, enviar, escolher } from './formularios';
import { tocar } from './toques';

/**
 * Searches, and amounts that the app has filled in. The first tap selects their text, so that what is typed replaces
 * it.
 */
const TROCA = 'input:is([enterkeyhint="search"], [data-troca])';

/** Numbers that people copy from a contact or a message. None has a decimal point or comma. */
const NUMERO_COPIADO = 'input:is([type="tel"], [name="cep"], [name="documento"])';

const ehCampo = (alvo: EventTarget | null): alvo is Campo =>
  alvo instanceof HTMLInputElement || alvo instanceof HTMLTextAreaElement || alvo instanceof HTMLSelectElement;

const formDe = (elemento: Element) => elemento.closest<HTMLFormElement>('form[data-form]')?.dataset.form ?? '';

/** Every event is caught once, on the root: what is drawn never carries a listener. Answers how to stop. */
export const ouvir = (c: Casca) => {
  const { raiz } = c;
  let trocada: HTMLInputElement | null = null;
  // On the whole body: the camera's layer stands beside the root, and appears under the finger that has just opened it.
  semToqueDuplo(document.body);

  raiz.addEventListener('mousedown', e => {
    const { target: t } = e;
    // Buttons in `data-sem-foco` leave the focus where it is: a barcode reader goes on typing into the same field.
    if (t instanceof Element && t.closest('[data-sem-foco] button')) e.preventDefault();
    trocada = t instanceof HTMLInputElement && t.matches(TROCA) && t !== document.activeElement ? t : null;
  });

  raiz.addEventListener('click', ({ target, detail }) => {
    if (trocada && trocada === target && trocada.value) trocada.select();
    trocada = null;
    const botao = target instanceof Element ? target.closest('[data-acao]') : null;
    const acao = botao?.getAttribute('data-acao');
    if (!(botao instanceof HTMLElement) || !acao) return;
    // Safari does not focus a button that a finger presses. Without the focus, the way back would not find the button
    // again. A field keeps it: the phone's keyboard would close in the middle of an amount.
    if (detail > 0 && !ehCampo(document.activeElement) && !botao.closest('[data-sem-foco]'))
      botao.focus({ preventScroll: true });
    // After a main button an error that has stayed is read out again. Other buttons only mark or open something, which
    // a screen reader tells by itself.
    if (botao.matches('.b')) comErrosDeNovo(raiz, () => tocar(c, acao));
    else tocar(c, acao);
  });

  raiz.addEventListener('keydown', e => {
    const { key, repeat, target } = e;
    if (key !== 'Enter') return;
    // Enter sends a short text, as in any chat. With Shift, or while the keyboard is still composing a word, it writes.
    const envia = target instanceof HTMLTextAreaElement && target.matches('[data-enter-envia]');
    if (envia && (e.shiftKey || e.isComposing)) return;
    // A held Enter would press one button after the other: the person would answer the next question unread.
    if (envia || (repeat && !(target instanceof HTMLTextAreaElement))) e.preventDefault();
    if (envia && !repeat) target.form?.requestSubmit();
  });

  // Where a field says that another one follows, Enter leads there, as an Android keyboard does by itself: with a
  // barcode reader or an iPhone it would send the form half filled in.
  raiz.addEventListener('keydown', e => {
    const { target: campo } = e;
    if (e.key !== 'Enter' || e.repeat || e.isComposing) return;
    if (!(campo instanceof HTMLInputElement) || campo.getAttribute('enterkeyhint') !== 'next') return;
    const campos = [...(campo.form?.elements ?? [])].filter(e => e instanceof HTMLInputElement);
    const proximo = campos[campos.indexOf(campo) + 1];
    if (!proximo) return;
    e.preventDefault();
    proximo.focus();
    // Select the text, as Tab does: otherwise what is typed would be added to the amount that stands there.
    proximo.select();
  });

  raiz.addEventListener('submit', e => {
    e.preventDefault();
    const { target: form, submitter } = e;
    if (form instanceof HTMLFormElement) comErrosDeNovo(raiz, () => enviar(c, form, submitter));
  });

  // Phone keyboards compose each word and finish it without an input event: send the one that is missing.
  raiz.addEventListener('compositionend', ({ target }) =>
    target?.dispatchEvent(new InputEvent('input', { bubbles: true })),
  );

  // A copied number has words and invisible marks around it, and the field's limit would cut its last digits: only the
  // number goes in. Not on "paste", for a phone's keyboard that offers what was copied types it in one piece.
  raiz.addEventListener('beforeinput', e => {
    const { target: campo, data, cancelable } = e;
    if (!data || !cancelable || !(campo instanceof HTMLInputElement) || !campo.matches(NUMERO_COPIADO)) return;
    // The words may have had parentheses of their own.
    const [numero = data] = data.replace(/[^\d\s+()-]/g, '').match(/[+(]*\d(.*\d)?/s) ?? [];
    if (numero === data) return;
    // As if it were typed: the limit holds, and "undo" takes it back.
    if (document.execCommand('insertText', false, numero)) e.preventDefault();
  });

  // Runs in the capture phase, so that the text is in capital letters before any feature reads it.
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
  // Runs in the capture phase: a barcode reader types like a keyboard, and its keys must not reach anything else first.
  const ouvirLeitor = (e: KeyboardEvent) => {
    if (terminaCodigo(e)) e.stopPropagation();
  };
  document.addEventListener('keydown', ouvirLeitor, true);

  const teclar = (e: KeyboardEvent) => {
    // From the first Tab or arrow on, the control with the focus is outlined, on a touch screen too (entrada.css).
    if (/^(Tab|Arrow)/.test(e.key)) document.documentElement.toggleAttribute('data-teclas', true);
    // The browser itself closes a `<dialog>` with Esc.
    if (e.isComposing || (e.target instanceof Element && e.target.closest('dialog'))) return;
    const larga = computador();
    if (larga) return larga.tecla(e);
    if (e.key !== 'Escape') return;
    // Otherwise the browser would also take Esc for the back key, and go back twice.
    e.preventDefault();
    // A held Esc would close one thing after the other, and half-done work with them.
    if (!e.repeat) saidaDe(raiz)?.click();
  };
  document.addEventListener('keydown', teclar);

  const aoMudarDeTamanho = criarJanela(raiz);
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
