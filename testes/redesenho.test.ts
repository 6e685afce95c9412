/*
 * Checks in a browser how the page is redrawn without disturbing the person using it: fields,
 * focus, scroll position and taps survive when new markup arrives. The modules under test are
 * bundled once and put into each page as the global `pecas`; the tests then call them inside
 * `evaluate`, so measurements are taken in the page and compared out here. The first groups use
 * the patcher alone through `desenhar`, with random trees as well as chosen cases. Later ones use
 * `criarRedesenho`, which also takes the place and the name of an open sheet, and the last group
 * adds the two wrappers that guard taps.
 */
import fc from 'fast-check';
import { describe, expect, test } from 'vitest';
import { abrirNavegador, CELULAR, empacotar } from './app.ts';

const { perfil } = await abrirNavegador();
const porPecas = await empacotar('testes/redesenho.pagina.ts', 'pecas');

/**
 * A type for the compiler and nothing more. The value exists inside the page, so it can be used
 * only in functions handed to `evaluate`.
 */
declare const pecas: typeof import('./redesenho.pagina.ts');
/** Set by `abrir`: the drawn element, and what draws a text into it. */
declare const raiz: HTMLElement;
declare const desenhar: (texto: string) => void;
/** Set by `abrirLista`: the buttons that were pressed, and what puts another one on top. */
declare const tocados: string[];
declare const chegar: (nome: string) => void;

const abrir = async () => {
  const pagina = await (await perfil()).newPage();
  // A browser offers an element with an id as a global of that name, so `raiz` needs no
  // assignment. It has to be in the document before the patcher is created for it. The body has no
  // margin, so positions measured later start at 0.
  await pagina.setContent('<!doctype html><style>body { margin: 0 }</style><div id="raiz"></div>');
  await porPecas(pagina);
  await pagina.evaluate(() => {
    const remendar = pecas.criarRemendo(raiz);
    // One template serves all drawings: setting its `innerHTML` replaces the former content, and
    // the patcher gets the parsed fragment.
    const modelo = document.createElement('template');
    const desenhar = (texto: string) => {
      modelo.innerHTML = texto;
      remendar(modelo.content);
    };
    // Names declared inside `evaluate` vanish when it returns. Later calls can reach `desenhar`
    // only as a global.
    Object.assign(globalThis, { desenhar });
  });
  return pagina;
};

describe('whatever was on the page', () => {
  // The lists are short on purpose: two random drawings then often share tags, keys and names in
  // different positions, and siblings may even carry the same id or key. That is where matching
  // old elements to new ones is hardest.
  const atributo = fc.constantFrom(
    '',
    ' class="a"',
    ' class="b" hidden',
    ' data-de="1"',
    ' data-acao="x:1"',
    ' data-acao="x:2"',
    ' id="i"',
  );
  // Fields with the same name differ in value, state or options. Passing from one to another shows
  // whether a former value or check mark sticks.
  const campo = fc.constantFrom(
    '<input name="a">',
    '<input name="a" value="1">',
    '<input name="b" value="2" readonly>',
    '<input type="checkbox" name="c" checked>',
    '<input type="checkbox" name="c">',
    '<select name="s"><option>1<option selected>2</select>',
    '<select name="s"><option>2<option>3</select>',
    '<textarea name="t">um</textarea>',
    '<textarea name="t">dois</textarea>',
  );
  // Trees and nodes are defined through each other. At the depth limit fast-check falls back to
  // the first choice of `oneof`, so that one must stay free of nested trees or the generation
  // would not end there.
  const { arvore } = fc.letrec<{ arvore: string; no: string }>(junto => ({
    arvore: fc.array(junto('no'), { maxLength: 5 }).map(nos => nos.join('')),
    no: fc.oneof(
      { maxDepth: 4 },
      fc.constantFrom('um', 'dois', '\n  ', '<!-- -->', '<svg viewBox="0 0 1 1"><path d="M0 0"/></svg>'),
      campo,
      fc
        .tuple(fc.constantFrom('div', 'b', 'section', 'article'), atributo, junto('arvore'))
        .map(([nome, com, dentro]) => `<${nome}${com}>${dentro}</${nome}>`),
    ),
  }));

  test('the page equals a freshly parsed one', async () => {
    const pagina = await abrir();
    // At least two drawings, so that each run patches something. The page is kept between runs as
    // well, so a run also starts from whatever the one before it left.
    const desenhos = fc.array(arvore, { minLength: 2, maxLength: 4 });
    await fc.assert(
      fc.asyncProperty(desenhos, async textos => {
        const [daqui, novo] = await pagina.evaluate(textos => {
          // Markup alone does not show what a field holds now, since `innerHTML` gives attributes
          // and not the live value or check mark. Both are therefore added for each named element.
          const ver = (onde: HTMLElement) => [
            onde.innerHTML,
            ...[...onde.querySelectorAll<HTMLInputElement>('[name]')].map(c => `${c.value} ${c.checked}`),
          ];
          for (const texto of textos) desenhar(texto);
          // A separate empty document parses the last text with no history, which makes it the
          // measure for the patched page.
          const novo = document.implementation.createHTMLDocument().body;
          novo.innerHTML = textos.at(-1) ?? '';
          return [ver(raiz), ver(novo)];
        }, textos);
        expect(daqui).toEqual(novo);
      }),
      { numRuns: 600 },
    );
  });

  test('a row that is still there is the same one, and keeps the focus and the caret', async () => {
    const pagina = await abrir();
    // The ids are unique because they act as keys. `qual` may point past the end of `antes`; then
    // there is no field to focus and the focus check passes by itself.
    const linhas = fc.uniqueArray(fc.nat(9), { maxLength: 8 });
    await fc.assert(
      fc.asyncProperty(linhas, linhas, fc.nat(7), fc.boolean(), async (antes, depois, qual, juntas) => {
        const ids = await pagina.evaluate(
          ([antes, depois, qual, juntas]) => {
            // The rows stand either directly next to each other or with a line break between them,
            // because text nodes between the rows shift their positions among the children.
            const linha = (id: number, cor: string) =>
              `<li data-de="${id}" class="${cor}"><input name="qtd" value="${id}">${cor}</li>${juntas ? '' : '\n'}`;
            const lista = (ids: number[], cor: string) =>
              `<h2>${cor}</h2><ul>${ids.map(id => linha(id, cor)).join('')}</ul>`;
            // Empties the page without the patcher, so rows of the run before cannot be taken for
            // rows of this one.
            raiz.replaceChildren();
            desenhar(lista(antes, 'azul'));
            const elementos = new Map([...raiz.querySelectorAll('li')].map(li => [li.dataset.de, li]));
            const campo = elementos.get(String(antes[qual]))?.querySelector('input');
            // An element that is taken out of the page loses the focus. The test fails if the
            // focused row is lifted out on its way to a new position and does not get focus and
            // caret back.
            campo?.focus();
            campo?.setSelectionRange(1, 1);
            desenhar(lista(depois, 'verde'));
            // Counts rows whose id was there before but whose element is another one. From ids 1,
            // 2 to 2, 3 the row 2 must be the same element, while 3 is unknown to the map, is
            // compared with itself and does not count.
            const trocadas = [...raiz.querySelectorAll('li')].filter(li => (elementos.get(li.dataset.de) ?? li) !== li);
            const focado = document.activeElement === campo && campo?.selectionStart === 1;
            // If the row is gone, or none was chosen, there is no focus to keep, and that counts
            // as kept.
            return { trocadas: trocadas.length, focado: focado || !campo?.isConnected };
          },
          [antes, depois, qual, juntas] as const,
        );
        expect(ids).toEqual({ trocadas: 0, focado: true });
      }),
      { numRuns: 300 },
    );
  });
});

describe('what the person did', () => {
  const campo = (nome: string, mais = '') => `<div><label>Nome</label><input name="${nome}"${mais}></div>`;
  const opcoes = (...quais: string[]) =>
    quais.map(o => `<label><input type="radio" name="a" value="${o}">${o}</label>`);
  const lista = (...quais: string[]) => `<select name="a">${quais.map(o => `<option>${o}</option>`).join('')}</select>`;

  // Each case gives the first drawing, what the person enters, the second drawing and the value
  // expected at the end. What was entered stays as long as the drawn value is the same in both
  // drawings. Once that changes, the screen wins: with `1` drawn twice an emptied field stays
  // empty, but from `1` to an empty value the typed 12 goes.
  test.each([
    ['words stay while the screen draws no others', campo('a'), 'Ana', campo('a', ' class="erro"'), 'Ana'],
    ['what was emptied stays empty', campo('a', ' value="1"'), '', campo('a', ' value="1" class="erro"'), ''],
    ['the screen wins with another value', campo('a'), '5', campo('a', ' value="5,00"'), '5,00'],
    ['the screen wins with an empty one', campo('a', ' value="1"'), '12', campo('a', ' value=""'), ''],
    ['a field before it may come', campo('a'), 'Ana', `<p>!</p>${campo('b')}${campo('a')}<p>!</p>`, 'Ana'],
    ['a field before it may go', campo('b') + campo('a'), 'Ana', `${campo('a')}<p>!</p>`, 'Ana'],
    [
      'another subject has another form',
      `<form data-de="1">${campo('a')}`,
      'Ana',
      `<form data-de="2">${campo('a')}`,
      '',
    ],
    ['a password does not go into a field that shows it', campo('a', ' type="password"'), 'x', campo('a'), ''],
    ['a choice stays among others', lista('1', '2', '3'), '2', lista('0', '2', '1'), '2'],
    ['a choice that is no longer offered is undone', lista('1', '2'), '2', lista('1', '3'), '1'],
  ])('%s', async (_, antes, escrito, depois, esperado) => {
    const pagina = await abrir();
    await pagina.evaluate(texto => desenhar(texto), antes);
    const a = pagina.locator('[name="a"]');
    // Playwright fills text fields and chooses in lists through different calls, so the first
    // drawing decides which one is used.
    await (antes.includes('<select') ? a.selectOption(escrito) : a.fill(escrito));
    await pagina.evaluate(texto => desenhar(texto), depois);
    expect(await a.inputValue()).toBe(esperado);
  });

  test('an option stays chosen when another comes before it', async () => {
    const pagina = await abrir();
    // The radio buttons share one name, so the name cannot tell them apart. Pix moves from the
    // first place to the second, and matching by position would leave Crédito checked.
    await pagina.evaluate(texto => desenhar(texto), opcoes('Pix', 'Dinheiro').join(''));
    await pagina.check('[value="Pix"]');
    await pagina.evaluate(texto => desenhar(texto), opcoes('Crédito', 'Pix', 'Dinheiro').join(''));
    expect(await pagina.locator(':checked').inputValue()).toBe('Pix');
  });

  test('a word that the keyboard is still composing is left alone, and put right after it', async () => {
    const pagina = await abrir();
    await pagina.evaluate(() => desenhar('<input name="a">'));
    await pagina.focus('input');
    // An unfinished word cannot be produced with ordinary key presses, so the DevTools protocol
    // plays the input method: `imeSetComposition` starts the word and `insertText` completes it.
    const teclado = await pagina.context().newCDPSession(pagina);
    await teclado.send('Input.imeSetComposition', { text: 'caf', selectionStart: 3, selectionEnd: 3 });
    // The drawn value differs from the unfinished word and would normally win. Here it must wait,
    // and the next drawing after the word is complete puts it in.
    await pagina.evaluate(() => desenhar('<input name="a" value="CAF">'));
    expect(await pagina.inputValue('input')).toBe('caf');
    await teclado.send('Input.insertText', { text: 'café' });
    await pagina.evaluate(() => desenhar('<input name="a" value="CAFÉ">'));
    expect(await pagina.inputValue('input')).toBe('CAFÉ');
  });

  test('an opened "(?)" stays open, and what a script put in place stays whole', async () => {
    const pagina = await abrir();
    const vistos = await pagina.evaluate(() => {
      const tela = (n: number, video: string) =>
        `<p>${n}</p><details><summary>(?)</summary>${n}</details><figure data-vivo="${video}"></figure>`;
      desenhar(tela(1, 'a'));
      // The open state, the canvas and the extra class come from outside the drawings. The next
      // drawing does not mention them and yet must leave them, while the numbers around them
      // change to 2.
      raiz.querySelector('details')?.setAttribute('open', '');
      const figura = raiz.querySelector('figure');
      figura?.append(document.createElement('canvas'));
      figura?.classList.add('tocando');
      desenhar(tela(2, 'a'));
      const antes = raiz.innerHTML;
      // A different `data-vivo` means other content, so the figure has to come back empty, without
      // the canvas and class of the former one.
      desenhar(tela(2, 'b'));
      return [antes, raiz.querySelector('figure')?.outerHTML];
    });
    expect(vistos).toEqual([
      '<p>2</p><details open=""><summary>(?)</summary>2</details><figure data-vivo="a" class="tocando"><canvas></canvas></figure>',
      '<figure data-vivo="b"></figure>',
    ]);
  });
});

test('a page translator that is late does not put back the former amount', async () => {
  const pagina = await abrir();
  const texto = await pagina.evaluate(() => {
    desenhar('<p>Total <b>R$ 10,00</b></p>');
    // Keeps the text nodes of the first drawing, as a translator does while it waits for its
    // answer.
    const traduzindo = [...raiz.querySelectorAll('p, b')].map(e => e.firstChild);
    desenhar('<p>Total <b>R$ 12,00</b></p>');
    // The node of `Total ` is still in the page and gets its mark. The node with the old amount
    // must have left the page, since `replaceWith` on a node without a parent does nothing. Had
    // the patcher rewritten that node instead, the amount would have been replaced here too.
    for (const palavras of traduzindo) if (palavras instanceof Text) palavras.replaceWith(`${palavras.data}!`);
    return raiz.textContent;
  });
  expect(texto).toBe('Total !R$ 12,00');
});

test('a translated page keeps its words: only what changes is drawn anew', async () => {
  const pagina = await abrir();
  const texto = await pagina.evaluate(async () => {
    const total = (reais: string) => desenhar(`<p>Total <b>R$ ${reais}</b></p><p>Pago</p>`);
    total('10,00');
    for (const palavras of [...raiz.querySelectorAll('p, b')].map(e => e.firstChild)) {
      const traducao = document.createElement('font');
      traducao.textContent = `${palavras?.textContent}!`;
      palavras?.replaceWith(traducao);
    }
    // Gives callbacks that react to the replaced words a turn before the next drawing.
    await new Promise(r => setTimeout(r));
    // Only the amount differs from the drawing before, so it alone loses its translation. `Total
    // !` and `Pago!` stay although the drawn text says otherwise.
    total('12,00');
    return raiz.textContent;
  });
  expect(texto).toBe('Total !R$ 12,00Pago!');
});

describe('where the person is', () => {
  test('a sheet rises once, begins each step at its top, stands where it was left, and gives the focus back', async () => {
    const pagina = await abrir();
    const vistos = await pagina.evaluate(() => {
      const { html } = pecas;
      const redesenhar = pecas.criarRedesenho(raiz);
      const tela = html`<main><button>Abrir</button></main>`;
      // The content is ten times as high as the sheet, so the sheet can scroll. Its label names
      // the step, apart from the sheet's own name, which is passed to `redesenhar`.
      const folha = (passo: typeof tela, texto = html`1`) =>
        html`${tela}<section class="folha" style="height: 90px; overflow: auto" aria-label="${passo}"><p style="height: 900px">${texto}</p></section>`;
      let antes: Element | null = null;
      // Reports whether the sheet is a new element, whether it has the focus and how far it is
      // scrolled. It then scrolls to 40, so the next call shows whether that position was kept.
      const ver = (desenho: typeof tela, nome: string | null) => {
        redesenhar(desenho, ['aba'], nome);
        const agora = raiz.querySelector('.folha');
        const visto = [agora !== null && agora !== antes, document.activeElement === agora, agora?.scrollTop];
        antes = agora;
        agora?.scrollTo(0, 40);
        // A browser that translates the page changes the label too.
        agora?.setAttribute('aria-label', 'Price');
        return visto;
      };
      redesenhar(tela, ['aba'], null);
      // The button has the focus before the first sheet opens, and must have it again once the
      // last one has closed.
      raiz.querySelector('button')?.focus();
      // The same step keeps the sheet and its 40. A new step keeps the sheet but starts at 0.
      // Another name makes a new sheet at 0, and going back to `preco` makes a new one that
      // returns to 40. Without a sheet nothing is left to measure.
      return [
        ver(folha(html`Preço`), 'preco'),
        ver(folha(html`Preço`, html`2`), 'preco'),
        ver(folha(html`Conferir`), 'preco'),
        ver(folha(html`Conferir`), 'busca'),
        ver(folha(html`Conferir`), 'preco'),
        ver(tela, null),
        document.activeElement?.textContent,
      ];
    });
    expect(vistos).toEqual([
      [true, true, 0],
      [false, true, 40],
      [false, true, 0],
      [true, true, 0],
      [true, true, 40],
      [false, false, undefined],
      'Abrir',
    ]);
  });

  test('each place begins at its top, and the way back leads to where it was left', async () => {
    const pagina = await abrir();
    const alturas = await pagina.evaluate(() => {
      const { html } = pecas;
      const redesenhar = pecas.criarRedesenho(raiz);
      // Two empty objects that look the same but are different places, so places have to be
      // compared by identity.
      const [lista, outra] = [{}, {}];
      // The position and the field are read before both are changed, so each result tells how the
      // page was on arrival. `100x` means that scroll and typed text were kept; a number alone
      // means that the field was empty.
      const ir = (rolar: number, lugar: unknown[], detalhe = html``) => {
        redesenhar(html`<main style="height: 9000px" data-de="${detalhe}"><input name="busca"></main>`, lugar, null);
        const chegada = scrollY;
        scrollTo(0, rolar);
        const busca = raiz.querySelector('input');
        const escrita = busca?.value;
        if (busca) busca.value = 'x';
        return `${chegada}${escrita}`;
      };
      // Staying in a place keeps 100 and the text. Each item of `lista` begins at 0, and without
      // an item the list is back at 200. `outra` begins at 0, the first place returns to 100, and
      // the same `lista` under `aprovar` counts as a new place.
      return [
        ir(100, ['mais', null]),
        ir(100, ['mais', null]),
        ir(200, ['mais', lista]),
        ir(300, ['mais', lista], html`item-1`),
        ir(400, ['mais', lista], html`item-2`),
        ir(250, ['mais', lista]),
        ir(500, ['mais', outra]),
        ir(150, ['mais', null]),
        ir(600, ['aprovar', lista]),
        ir(0, ['aprovar', null]),
      ];
    });
    expect(alturas).toEqual(['0', '100x', '0', '0', '0', '200', '0', '100', '0', '0']);
  });

  test.each(['', 'Buscando…'])('a double click below “%s” selects nothing that is drawn later', async texto => {
    const pagina = await abrir();
    await pagina.evaluate(texto => {
      const { esc, html } = pecas;
      const redesenhar = pecas.criarRedesenho(raiz);
      const ver = (dentro = html``) => {
        const tela = html`<main style="height: 200px"><h1>Ana</h1><p>${dentro}</p></main>`;
        redesenhar(html`${tela}<footer>Esc</footer>`, ['aba'], null);
      };
      ver(esc(texto));
      raiz.addEventListener('dblclick', () => ver(html`<b>Cliente</b>`));
    }, texto);
    // The point lies in the empty part of `main`, below the words. A browser selects text on a
    // double click, and here the handler draws new text during it, which must not end up selected.
    await pagina.mouse.dblclick(100, 150);
    expect(await pagina.evaluate(() => String(getSelection()).trim())).toBe('');
  });

  test('after the way back the words stand where they stood, also below a status line that has appeared since', async () => {
    const pagina = await abrir();
    const topos = await pagina.evaluate(() => {
      const { html } = pecas;
      const redesenhar = pecas.criarRedesenho(raiz);
      const ir = (lugar: unknown[], aviso = html``) => {
        // The gap belongs to the room that the status line takes: once it appears, the words below
        // move down by its height and another 12 pixels.
        const estilo = html`style="display: grid; gap: 12px"`;
        redesenhar(
          html`<main class="conteudo" ${estilo}>${aviso}<b>Conta</b><p style="height: 5000px"></p></main>`,
          lugar,
          null,
        );
        return raiz.querySelector('b')?.getBoundingClientRect().top;
      };
      const aviso = html`<div class="aviso">Aprovado</div>`;
      ir(['lista']);
      scrollTo(0, 300);
      ir(['lista', 'pedido']);
      // Left at 300, the word stood at -300. Returning to the bare 300 would put it lower by the
      // status line and the gap, so the scroll has to grow by both.
      const voltou = ir(['lista'], aviso);
      // Leaves once more with the status line in place, to show that the correction is not added a
      // second time when nothing has changed.
      ir(['lista', 'pedido'], aviso);
      return [voltou, ir(['lista'], aviso)];
    });
    expect(topos).toEqual([-300, -300]);
  });
});

test('the field that has the focus stays where it is, whatever appears above it or goes', async () => {
  const pagina = await abrir();
  const topos = await pagina.evaluate(() => {
    const { esc, html } = pecas;
    const redesenhar = pecas.criarRedesenho(raiz);
    const mostrar = (acima: number) => {
      const cartao = html`<div style="height: ${esc(acima)}px"></div>`;
      redesenhar(
        html`<main class="conteudo">${cartao}<input name="a"><p style="height: 2000px"></p></main>`,
        [''],
        null,
      );
      return raiz.querySelector('input')?.getBoundingClientRect().top;
    };
    // With 300 pixels above it and a scroll of 100, the field stands at 200. To keep it there the
    // scroll has to become 700 for a height of 900 and 50 for 250. Below 200 this would be
    // impossible, since a page cannot scroll above its top.
    mostrar(300);
    scrollTo(0, 100);
    raiz.querySelector('input')?.focus();
    return [mostrar(300), mostrar(900), mostrar(250)];
  });
  expect(topos).toEqual([200, 200, 200]);
});

// The last column tells whether the heading must lie clear of the status line. What decides is the
// last thing touched: if it is gone from the new drawing, or nothing was touched, the content may
// move down to make room.
test.each([
  ['after a form was sent', 'submit', 'main', true],
  ['after a tap on a button that is gone', 'pointerdown', 'i', true],
  ['while nobody touches the screen', 'load', 'main', true],
  ['but not after a tap on something that is still there, which must not move', 'pointerdown', 'h1', false],
])('the status line makes room for itself and covers nothing: %s', async (_, evento, onde, acima) => {
  const pagina = await abrir();
  const vao = await pagina.evaluate(
    ([evento, onde]) => {
      const { html } = pecas;
      const redesenhar = pecas.criarRedesenho(raiz);
      // The button `i` exists only without the status line, so a tap on it is a tap on something
      // that the next drawing removes, while the heading is in both.
      const mostrar = (aviso: boolean) =>
        redesenhar(
          html`<main class="conteudo">${aviso && html`<div class="aviso" style="position: sticky; top: 0">Pago</div>`}<h1>Total</h1>${!aviso && html`<i>Pagar</i>`}<p style="height: 5000px"></p></main>`,
          [''],
          null,
        );
      mostrar(false);
      raiz.querySelector(onde)?.dispatchEvent(new Event(evento, { bubbles: true }));
      mostrar(true);
      const [linha, total] = ['.aviso', 'h1'].map(q => raiz.querySelector(q)?.getBoundingClientRect());
      // The distance from the lower edge of the status line to the heading. Zero or more means
      // that nothing is covered; a negative number means that the line lies over the heading.
      return (total?.top ?? 0) - (linha?.bottom ?? 0);
    },
    [evento, onde] as const,
  );
  expect(vao >= 0).toBe(acima);
});

test('a tap on the open tab leaves no empty room where the status line was', async () => {
  const pagina = await abrir();
  const topos = await pagina.evaluate(() => {
    const { html } = pecas;
    const redesenhar = pecas.criarRedesenho(raiz);
    const mostrar = (aviso: boolean) => {
      redesenhar(
        html`<main class="conteudo" style="padding-top: var(--vaga)">${aviso && html`<div class="aviso" style="height: 60px">Pago</div>`}<h1>Total</h1><p style="height: 5000px"></p></main><nav class="nav">Início</nav>`,
        [''],
        null,
      );
      return raiz.querySelector('h1')?.getBoundingClientRect().top;
    };
    const sem = mostrar(false);
    mostrar(true);
    // The tab bar is in both drawings, so this tap is on something that stays. Even so the heading
    // must return to its first height: room kept through `--vaga` for the 60 pixels of the status
    // line would leave it lower.
    raiz.querySelector('nav')?.dispatchEvent(new Event('pointerdown', { bubbles: true }));
    return [sem, mostrar(false)];
  });
  expect(topos[1]).toBe(topos[0]);
});

describe('a finger on its way', () => {
  /** Draws a column of buttons. `tocados` lists those that were pressed, and `chegar` puts another one on top. */
  const abrirLista = async (mais: string) => {
    const contexto = await perfil(CELULAR);
    // Installed before the page exists, so the page's timers follow a clock that the tests can
    // move forward.
    await contexto.clock.install();
    const pagina = await contexto.newPage();
    await pagina.setContent('<!doctype html><meta name="viewport" content="width=device-width"><div id="raiz"></div>');
    await porPecas(pagina);
    await pagina.evaluate(mais => {
      const nomes = ['Ana'];
      const tocados: string[] = [];
      const remendar = pecas.criarRemendo(raiz);
      const modelo = document.createElement('template');
      const mostrar = () => {
        const botao = (n: string) =>
          `<button data-acao="${n}" ${mais} style="display: block; height: 60px">${n}</button>`;
        modelo.innerHTML = `<main>${nomes.map(botao).join('')}</main>`;
        remendar(modelo.content);
      };
      // The inner wrapper gets the plain drawing and the outer one gets the result. Everything
      // after this has to draw through `desenhar`, since a direct call of `mostrar` would go
      // around both.
      const desenhar = pecas.semPerderToque(raiz, pecas.semTocarNoQueMexeu(raiz, mostrar));
      desenhar();
      // Records the clicks that arrive, by the words of the button they hit. A press that was held
      // back leaves no entry.
      raiz.addEventListener('click', e => e.target instanceof Element && tocados.push(e.target.textContent));
      const chegar = (nome: string) => {
        nomes.unshift(nome);
        desenhar();
      };
      Object.assign(globalThis, { tocados, chegar });
    }, mais);
    return pagina;
  };
  // Inside the top button, whichever that is: with the browser's usual margin of 8 pixels it
  // reaches from 8 to 68. A new arrival therefore always slides under this point.
  const emCima = { x: 20, y: 30 };

  test('presses what it came down on, whatever arrives before it has left', async () => {
    const pagina = await abrirLista('');
    const dedo = await pagina.context().newCDPSession(pagina);
    const esperados: string[] = [];
    // In the first round the finger comes down on Ana, Bia arrives on top, and the finger leaves:
    // Ana must be pressed. The next round begins on Bia. Gil arrives last and is never pressed.
    for (const nome of ['Bia', 'Caio', 'Davi', 'Eva', 'Flora', 'Gil']) {
      esperados.push(await pagina.locator('button').first().innerText());
      await dedo.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [emCima] });
      await pagina.evaluate(nome => chegar(nome), nome);
      await dedo.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
      // The new button may be drawn only after the finger has left, so it is awaited before the
      // next round reads the top one.
      await pagina.getByText(nome).waitFor();
    }
    expect(await pagina.evaluate(() => tocados)).toEqual(esperados);
  });

  test.each([
    // A key presses the button that has the focus, wherever that has moved.
    ['at once', 'data-na-hora', ['Ana', 'Bia', 'Bia', 'Bia']],
    ['before it has rested', 'data-na-hora="pausa"', ['Ana', 'Bia']],
  ])('does not press %s what has only just come under it', async (_, mais, esperados) => {
    const pagina = await abrirLista(mais);
    const tocar = () => pagina.touchscreen.tap(emCima.x, emCima.y);
    // The first tap presses Ana, who has been there from the start. Bia then takes her place, and
    // the tap that follows at once is the one meant for Ana.
    await tocar();
    await pagina.evaluate(() => chegar('Bia'));
    await tocar();
    await pagina.locator('button').first().press('Enter');
    // The taps come about 400, 800 and 1400 ms after Bia's arrival, with pauses of 400, 400 and
    // 600 between them. Of the five presses since she came, three count in the first case and one
    // in the second, where the button asks for a rest.
    for (const ms of [400, 400, 600]) {
      await pagina.clock.runFor(ms);
      await tocar();
    }
    expect(await pagina.evaluate(() => tocados)).toEqual(esperados);
  });
});
