/*
 * Guards the two steps between a server's drawing and the page: accepting the SVG as markup, and
 * reading its path back into strips. Both refuse the whole drawing on any deviation and never
 * repair it.
 */
import { expect, test } from 'vitest';
import { lerBarras, lerQuadrados, qrSeguro } from './desenho-da-loja';

const desenho = (tracos: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 29 29" width="30mm" height="30mm" shape-rendering="crispEdges"><rect width="100%" height="100%" fill="#fff"/><path d="${tracos}" fill="#000"/></svg>`;
const BOM = desenho('M4 4h1v1h-1z');

test('only the exact shape that the store draws becomes markup', () => {
  // The accepted markup is rebuilt from the captured numbers and path, so this equality also holds
  // the rebuilt template to the pattern.
  expect(qrSeguro(BOM)).toBe(BOM);
  const recusados = [
    undefined,
    '',
    `${BOM}\n`,
    `<?xml version="1.0"?>${BOM}`,
    BOM.replace('<path', '<path onclick="x()"'),
    BOM.replace('</svg>', '<script>x()</script></svg>'),
    BOM.replace('</svg>', '<path d="M0 0" fill="#000"/></svg>'),
    BOM.replace('width="30mm" height="30mm"', 'height="30mm" width="30mm"'),
    desenho('M4 4"/><image href="https://x.example/'),
  ];
  for (const recusado of recusados) expect(qrSeguro(recusado), recusado).toBeNull();
});

test('touching squares of a row become one strip, rows stay apart', () => {
  // Squares are sorted within their row first: 6, 4, 5 become one strip from 4, three wide, and
  // the gap at 7 starts another.
  expect(lerQuadrados(desenho('M6 4h1v1h-1zM4 4h1v1h-1zM5 4h1v1h-1zM8 4h1v1h-1zM5 5h1v1h-1z'))).toEqual({
    modulos: 29,
    faixas: [
      { x: 4, y: 4, largura: 3 },
      { x: 8, y: 4, largura: 1 },
      { x: 5, y: 5, largura: 1 },
    ],
  });
});

test('one foreign figure refuses the whole drawing', () => {
  // Each reader finds one figure it knows, but the matches joined together fall short of the full
  // path.
  const misto = desenho('M4 4h1v1h-1zM4 0h2v32h-2z');
  expect(lerQuadrados(misto)).toBeNull();
  expect(lerBarras(misto)).toBeNull();
  expect(lerQuadrados(desenho(''))).toBeNull();
});
