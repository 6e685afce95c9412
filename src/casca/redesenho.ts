import type { Marcacao } from '../kit/marcacao';
import type { Campo } from './contrato';

/**
 * The screen is rebuilt from text. This gives back to the person what that would take away: the
 * words typed into forms, the focus with its caret, and where a sheet was scrolled to.
 *
 * A field keeps its words while it is the same field: same form (`data-form`), same subject
 * (`data-de`), same name. When the screen itself now draws another value, the screen wins; so what
 * was emptied on purpose stays empty. A password is never put back.
 */
export const criarRedesenho = (raiz: HTMLElement) => {
  let folhaNaTela: string | null = null;
  /** The focus that the open sheet took away; it goes back there when the sheet closes. */
  let focoAntesDaFolha: Foco = null;

  /** `folha` names the open sheet; none when there is no sheet, or when it is its screen's own. */
  return (marcacao: Marcacao, folha: string | null) => {
    const digitados = [...campos(raiz)].flatMap(guardar);
    const foco = guardarFoco(raiz);
    const antes = raiz.querySelector('.folha');
    const rolagem = antes?.scrollTop ?? 0;

    raiz.innerHTML = marcacao;

    if (digitados.length) {
      const novos = new Map([...campos(raiz)].map(c => [chave(c), c]));
      for (const d of digitados) d.devolver(novos.get(d.chave));
    }
    const agora = raiz.querySelector<HTMLElement>('.folha');
    const mesma = antes !== null && folha === folhaNaTela;
    folhaNaTela = folha;
    // What lies under the veil is out of reach for a keyboard and a screen reader too.
    if (raiz.querySelector('.veu'))
      for (const e of raiz.children) e.toggleAttribute('inert', !e.matches('.veu, .folha, .toast'));

    if (!agora) return antes ? focoAntesDaFolha?.() : foco?.();
    // Already risen: it does not do so again.
    if (mesma) for (const e of raiz.querySelectorAll('.folha, .veu')) e.classList.add('fixa');
    // A sheet's next step has a title of its own, and begins at its top.
    if (!mesma || agora.ariaLabel !== antes.ariaLabel) {
      if (!antes) focoAntesDaFolha = foco;
      agora.tabIndex = -1;
      return agora.focus({ preventScroll: true });
    }
    agora.scrollTop = rolagem;
    foco?.();
  };
};

const campos = (raiz: HTMLElement) =>
  raiz.querySelectorAll<Campo>('form[data-form] :is(input, select, textarea)[name]');

const formDe = (campo: Element) => campo.closest<HTMLFormElement>('form[data-form]');

const chave = (c: Campo) => {
  const form = formDe(c);
  const opcao = marcavel(c) ? c.value : '';
  return JSON.stringify([form?.dataset.form, form?.dataset.de, c.name, opcao]);
};

const marcavel = (c: Campo): c is HTMLInputElement =>
  c instanceof HTMLInputElement && (c.type === 'checkbox' || c.type === 'radio');

/** What the markup itself drew into the field. */
const desenhado = (c: Campo) => {
  if (marcavel(c)) return String(c.defaultChecked);
  if (c instanceof HTMLSelectElement)
    return [...c.options].find(o => o.defaultSelected)?.value ?? c.options[0]?.value ?? '';
  return c.defaultValue;
};

const atual = (c: Campo) => (marcavel(c) ? String(c.checked) : c.value);

const guardar = (c: Campo) => {
  if (c.type === 'password' || c.type === 'file') return [];
  const padrao = desenhado(c);
  const valor = atual(c);
  if (valor === padrao) return [];
  const devolver = (novo: Campo | undefined) => {
    if (!novo || desenhado(novo) !== padrao) return;
    if (marcavel(novo)) novo.checked = valor === 'true';
    else novo.value = valor;
  };
  return [{ chave: chave(c), devolver }];
};

type Foco = (() => void) | null;

/** A field is found again by its form and name, a button by its action. */
const seletorDe = (e: Element) => {
  const nome = e.getAttribute('name');
  const form = formDe(e)?.dataset.form;
  if (nome && form) return `form[data-form="${CSS.escape(form)}"] [name="${CSS.escape(nome)}"]`;
  const acao = e.getAttribute('data-acao');
  return acao && `[data-acao="${CSS.escape(acao)}"]`;
};

const guardarFoco = (raiz: HTMLElement): Foco => {
  const e = document.activeElement;
  const seletor = e && raiz.contains(e) && seletorDe(e);
  if (!seletor) return null;
  const qual = [...raiz.querySelectorAll(seletor)].indexOf(e);
  const posicao = 'selectionStart' in e && typeof e.selectionStart === 'number' ? e.selectionStart : null;
  return () => {
    const novo = raiz.querySelectorAll<HTMLInputElement>(seletor)[qual];
    novo?.focus({ preventScroll: true });
    if (posicao === null) return;
    try {
      novo?.setSelectionRange(posicao, posicao);
    } catch {
      // A field without a caret keeps the focus alone.
    }
  };
};
