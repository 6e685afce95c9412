/** Widths of the characters 32 to 126 in thousandths of the font's size, as the fonts' makers publish them. */
const HELVETICA = [
  278, 278, 355, 556, 556, 889, 667, 191, 333, 333, 389, 584, 278, 333, 278, 278, 556, 556, 556, 556, 556, 556, 556,
  556, 556, 556, 278, 278, 584, 584, 584, 556, 1015, 667, 667, 722, 722, 667, 611, 778, 722, 278, 500, 667, 556, 833,
  722, 778, 667, 778, 722, 667, 611, 722, 667, 944, 667, 667, 611, 278, 278, 278, 469, 556, 333, 556, 556, 500, 556,
  556, 278, 556, 556, 222, 222, 500, 222, 833, 556, 556, 556, 556, 333, 500, 278, 556, 500, 722, 500, 500, 500, 334,
  260, 334, 584,
];
const HELVETICA_NEGRITO = [
  278, 333, 474, 556, 556, 889, 722, 238, 333, 333, 389, 584, 278, 333, 278, 278, 556, 556, 556, 556, 556, 556, 556,
  556, 556, 556, 333, 333, 584, 584, 584, 611, 975, 722, 722, 722, 722, 667, 611, 778, 722, 278, 556, 722, 611, 833,
  722, 778, 667, 778, 722, 667, 611, 722, 667, 944, 667, 667, 611, 333, 278, 333, 584, 556, 333, 556, 611, 556, 611,
  556, 333, 611, 611, 278, 278, 556, 278, 889, 611, 611, 611, 611, 389, 556, 333, 611, 556, 778, 556, 556, 500, 389,
  280, 389, 584,
];
const LARGURA_DOS_OUTROS: Readonly<Record<string, number>> = { '—': 1000, '·': 278 };

/** An accented letter is as wide as its bare letter, which comes first when it is taken apart. */
const milesimos = (letra: string, negrito: boolean): number => {
  const tabela = negrito ? HELVETICA_NEGRITO : HELVETICA;
  return tabela[letra.normalize('NFD').charCodeAt(0) - 32] ?? LARGURA_DOS_OUTROS[letra] ?? 556;
};

/** How wide a text is drawn, in points. */
export const largura = (texto: string, corpo: number, negrito = false): number =>
  (Array.from(texto).reduce((soma, letra) => soma + milesimos(letra, negrito), 0) * corpo) / 1000;

/** Breaks a text at its words; a word wider than the column is cut. There is always a line, if an empty one. */
export const quebrarTexto = (texto: string, corpo: number, negrito: boolean, coluna: number): string[] => {
  const cabe = (t: string) => largura(t, corpo, negrito) <= coluna;
  const prontas: string[] = [];
  let linha = '';
  for (const palavra of texto.split(/\s+/).filter(Boolean)) {
    if (linha && cabe(`${linha} ${palavra}`)) {
      linha += ` ${palavra}`;
      continue;
    }
    if (linha) prontas.push(linha);
    linha = '';
    for (const letra of palavra) {
      if (linha && !cabe(linha + letra)) {
        prontas.push(linha);
        linha = '';
      }
      linha += letra;
    }
  }
  return linha || !prontas.length ? [...prontas, linha] : prontas;
};

/** What WinAnsi keeps in the bytes that Unicode gives to control characters. */
const BYTES_PROPRIOS: Readonly<Record<string, string>> = {
  '€': '\x80',
  '…': '\x85',
  '‘': '\x91',
  '’': '\x92',
  '“': '\x93',
  '”': '\x94',
  '•': '\x95',
  '–': '\x96',
  '—': '\x97',
};

/** A character that the fonts lack shows as "?": it must not vanish from a document. */
const emWinAnsi = (letra: string): string => BYTES_PROPRIOS[letra] ?? (/^[ -~\xa0-\xff]$/.test(letra) ? letra : '?');

/** A text as the file writes it. Each character of the answer is one byte. */
export const literal = (texto: string): string =>
  `(${Array.from(texto, emWinAnsi)
    .join('')
    .replace(/[()\\]/g, '\\$&')})`;
