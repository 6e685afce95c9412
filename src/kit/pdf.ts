import { type Faixas, lerBarras, lerQuadrados } from './desenho-da-loja';
import { largura, literal, quebrarTexto } from './pdf-letras';

/** Lengths of the file, in points: hundredths are finer than any printer. */
const numero = (n: number): string => String(Math.round(n * 100) / 100);

interface OpcoesDaLinha {
  negrito?: boolean;
  /** Centres the text on the page, or in the column when the call names one by `x0`. */
  centro?: boolean;
  /** The space below the text's last line. */
  entre?: number;
  x0?: number;
  largo?: number;
}

/**
 * One page as wide as its paper and as long as what is drawn on it, like the register's own paper.
 * Everything is placed from the top down, in points. For another paper set `L` and `M` first.
 */
export class Folha {
  L = 226.77;
  M = 8.5;
  /** The cursor; after a line of text it is that line's baseline. */
  y = 6;
  /** A PDF counts upward from the bottom, which is known only at the end: until then the drawing waits. */
  ops: ((altura: number) => string)[] = [];

  get util(): number {
    return this.L - 2 * this.M;
  }

  texto(texto: string, x: number, corpo: number, negrito = false): void {
    const base = this.y;
    this.ops.push(
      h =>
        `BT /${negrito ? 'F2' : 'F1'} ${numero(corpo)} Tf ${numero(x)} ${numero(h - base)} Td ${literal(texto)} Tj ET`,
    );
  }

  quebrar(texto: string, corpo: number, negrito = false, coluna = this.util): string[] {
    return quebrarTexto(texto, corpo, negrito, coluna);
  }

  linha(texto: string, corpo: number, opcoes: OpcoesDaLinha = {}): void {
    const { negrito = false, centro = false, entre = corpo * 0.12, x0, largo = this.util } = opcoes;
    for (const linha of this.quebrar(texto, corpo, negrito, largo)) {
      this.y += corpo * 1.18;
      const sobra = (x0 === undefined ? this.L : largo) - largura(linha, corpo, negrito);
      this.texto(linha, centro ? (x0 ?? 0) + sobra / 2 : (x0 ?? this.M), corpo, negrito);
    }
    this.y += entre;
  }

  /** A label and its value on one line. The value is always whole; a long label gives way. */
  par(rotulo: string, valor: string, corpo: number, negrito = false): void {
    this.y += corpo * 1.2;
    const coluna = this.util - largura(valor, corpo, negrito) - 4;
    this.texto(this.quebrar(rotulo, corpo, negrito, coluna)[0] ?? '', this.M, corpo, negrito);
    this.direita(valor, this.L - this.M, corpo, negrito);
    this.y += corpo * 0.15;
  }

  direita(texto: string, fim: number, corpo: number, negrito = false): void {
    this.texto(texto, fim - largura(texto, corpo, negrito), corpo, negrito);
  }

  traco(pontilhado = false, vao = 4.5): void {
    this.y += vao / 2;
    const { y, M, L } = this;
    const estilo = pontilhado ? '[0.8 1.2] 0 d 0.5 w' : '[] 0 d 0.8 w';
    this.ops.push(h => {
      const altura = numero(h - y);
      return `${estilo} ${numero(M)} ${altura} m ${numero(L - M)} ${altura} l S [] 0 d`;
    });
    this.y += vao / 2;
  }

  imagem(nome: string, x: number, topo: number, larga: number, alta: number): void {
    this.ops.push(
      h => `q ${numero(larga)} 0 0 ${numero(alta)} ${numero(x)} ${numero(h - topo - alta)} cm /${nome} Do Q`,
    );
  }

  /** False, and nothing drawn, when the store's drawing is not made of a QR code's squares alone. */
  qr(svg: string, lado: number): boolean {
    const lido = lerQuadrados(svg);
    if (!lido) return false;
    this.faixas(lido, lado, this.y + 2, lado / lido.modulos);
    this.y += lado + 4;
    return true;
  }

  /** The bars take the height asked for: a laser reader wants them as high as the paper allows. */
  barras(svg: string, larga: number, alta: number): boolean {
    const lido = lerBarras(svg);
    if (!lido) return false;
    this.faixas(lido, larga, this.y + 1.5, alta);
    this.y += alta + 2.5;
    return true;
  }

  private faixas({ modulos, faixas }: Faixas, larga: number, topo: number, alta: number): void {
    const modulo = larga / modulos;
    const x0 = (this.L - larga) / 2;
    this.ops.push(h => {
      const retangulos = faixas.map(f =>
        [x0 + f.x * modulo, h - topo - f.y * alta - alta, f.largura * modulo, alta].map(numero).join(' '),
      );
      return `0 g ${retangulos.map(r => `${r} re`).join(' ')} f`;
    });
  }

  espaco(quanto: number): void {
    this.y += quanto;
  }

  conteudo(): { altura: number; fluxo: string } {
    const altura = Math.ceil(this.y + 10);
    return { altura, fluxo: this.ops.map(op => op(altura)).join('\n') };
  }
}

/** The store's logo as a file holds it. */
export interface LogoDoPdf {
  jpeg: Uint8Array<ArrayBuffer>;
  largura: number;
  altura: number;
}
/** The name by which a page draws the logo given to `pdfDaFolha`. */
export const NOME_DO_LOGO = 'Im1';

/** Each character of these texts is one byte, so that lengths and offsets are counted in bytes. */
const emBytes = (texto: string) => Uint8Array.from(texto, c => c.charCodeAt(0));

/** The finished page as a PDF file. Nothing in it is compressed: it is small, and no library is needed. */
export const pdfDaFolha = (folha: Folha, titulo: string, logo: LogoDoPdf | null = null): Uint8Array<ArrayBuffer> => {
  const { altura, fluxo } = folha.conteudo();
  const recursos = `/Font << /F1 4 0 R /F2 5 0 R >>${logo ? ` /XObject << /${NOME_DO_LOGO} 8 0 R >>` : ''}`;
  const fonte = (nome: string) => `<< /Type /Font /Subtype /Type1 /BaseFont /${nome} /Encoding /WinAnsiEncoding >>`;
  const objetos: (string | Uint8Array)[][] = [
    ['<< /Type /Catalog /Pages 2 0 R >>'],
    ['<< /Type /Pages /Kids [3 0 R] /Count 1 >>'],
    [
      `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 ${numero(folha.L)} ${altura}] /Resources << ${recursos} >> /Contents 6 0 R >>`,
    ],
    [fonte('Helvetica')],
    [fonte('Helvetica-Bold')],
    [`<< /Length ${fluxo.length} >>\nstream\n${fluxo}\nendstream`],
    [`<< /Title ${literal(titulo)} /Producer (ARUVE Commerce) >>`],
  ];
  if (logo) {
    const { jpeg, largura: larga, altura: alta } = logo;
    objetos.push([
      `<< /Type /XObject /Subtype /Image /Width ${larga} /Height ${alta} /ColorSpace /DeviceRGB /BitsPerComponent 8 /Filter /DCTDecode /Length ${jpeg.length} >>\nstream\n`,
      jpeg,
      '\nendstream',
    ]);
  }

  const partes: Uint8Array[] = [];
  let tamanho = 0;
  const escrever = (parte: string | Uint8Array) => {
    const bytes = typeof parte === 'string' ? emBytes(parte) : parte;
    partes.push(bytes);
    tamanho += bytes.length;
  };

  // The second line's bytes tell whoever moves the file that it is no plain text.
  escrever('%PDF-1.4\n%\xe2\xe3\xcf\xd3\n');
  const inicios = objetos.map((objeto, i) => {
    const inicio = tamanho;
    for (const parte of [`${i + 1} 0 obj\n`, ...objeto, '\nendobj\n']) escrever(parte);
    return inicio;
  });
  const indice = inicios.map(inicio => `${String(inicio).padStart(10, '0')} 00000 n \n`).join('');
  const quantos = objetos.length + 1;
  escrever(
    `xref\n0 ${quantos}\n0000000000 65535 f \n${indice}trailer\n<< /Size ${quantos} /Root 1 0 R /Info 7 0 R >>\nstartxref\n${tamanho}\n%%EOF\n`,
  );

  const arquivo = new Uint8Array(tamanho);
  let onde = 0;
  for (const parte of partes) {
    arquivo.set(parte, onde);
    onde += parte.length;
  }
  return arquivo;
};
