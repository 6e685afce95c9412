/** What stands on a product's package, and how it is shaped. */
interface Embalagem {
  /**
   * Also the key into `CONTORNOS`: a new shape needs an outline there.
   */
  forma: 'pacote' | 'caixa' | 'garrafa';
  cor: string;
  /** The colours of the label, and of what is written on it. */
  rotulo: string;
  letras: string;
  nome: string;
  peso: string;
}

/**
 * The position is the link to the product: the picture at index 3 gets the key `shaVideoDemo(3)`,
 * which the demo looks up for its product 3. Keep the order the same as in `PRODUTOS`.
 */
const EMBALAGENS: readonly Embalagem[] = [
  { forma: 'pacote', cor: '#f2efe6', rotulo: '#1f6fb5', letras: '#ffffff', nome: 'ARROZ', peso: '5 kg' },
  { forma: 'pacote', cor: '#5a2d1a', rotulo: '#e3b04b', letras: '#3a1c0e', nome: 'CAFÉ', peso: '500 g' },
  { forma: 'garrafa', cor: '#f0c22e', rotulo: '#2e7d32', letras: '#ffffff', nome: 'ÓLEO', peso: '900 ml' },
  { forma: 'caixa', cor: '#ffffff', rotulo: '#1976c9', letras: '#ffffff', nome: 'LEITE', peso: '1 L' },
  { forma: 'pacote', cor: '#b98254', rotulo: '#b3141c', letras: '#ffffff', nome: 'FEIJÃO', peso: '1 kg' },
  { forma: 'pacote', cor: '#fbfbfb', rotulo: '#e2622a', letras: '#ffffff', nome: 'AÇÚCAR', peso: '1 kg' },
  { forma: 'pacote', cor: '#f4d35e', rotulo: '#0e4fa8', letras: '#ffffff', nome: 'MASSA', peso: '500 g' },
];

/**
 * The outlines and the positions in `desenhar` are written for this size, so changing it alone
 * does not scale the picture.
 */
const LADO = 480;

/** The outline of each shape of package, on a square of 480. */
const CONTORNOS: Readonly<Record<Embalagem['forma'], string>> = {
  pacote: 'M112 70Q240 52 368 70L380 96Q396 250 376 404L366 430Q240 444 114 430L104 404Q84 250 100 96Z',
  caixa: 'M150 96L190 48H290L330 96V432H150Z',
  garrafa: 'M208 40H272V92Q330 120 334 188V412Q334 436 310 436H170Q146 436 146 412V188Q150 120 208 92Z',
};

/**
 * Paints from back to front: ground, shadow, package, light, edge, words. Null when the browser
 * gives no 2D context.
 */
const desenhar = ({ forma, cor, rotulo, letras, nome, peso }: Embalagem): string | null => {
  const folha = Object.assign(document.createElement('canvas'), { width: LADO, height: LADO });
  const ctx = folha.getContext('2d');
  if (!ctx) return null;
  ctx.fillStyle = '#ffffff';
  ctx.fillRect(0, 0, LADO, LADO);
  ctx.fillStyle = 'rgba(20,33,31,.12)';
  ctx.beginPath();
  ctx.ellipse(240, 436, 150, 16, 0, 0, 2 * Math.PI);
  ctx.fill();

  const contorno = new Path2D(CONTORNOS[forma]);
  // Until `restore` the fills are cut to the outline, so plain rectangles are enough. The edge is
  // stroked afterwards, or the clip would take away its outer half.
  ctx.save();
  ctx.clip(contorno);
  ctx.fillStyle = cor;
  ctx.fillRect(0, 0, LADO, LADO);
  ctx.fillStyle = rotulo;
  ctx.fillRect(0, 190, LADO, 150);
  // Light from the left, as on anything round.
  const luz = ctx.createLinearGradient(90, 0, 390, 0);
  luz.addColorStop(0, 'rgba(0,0,0,.16)');
  luz.addColorStop(0.25, 'rgba(255,255,255,.28)');
  luz.addColorStop(0.6, 'rgba(255,255,255,0)');
  luz.addColorStop(1, 'rgba(0,0,0,.22)');
  ctx.fillStyle = luz;
  ctx.fillRect(0, 0, LADO, LADO);
  ctx.restore();
  ctx.strokeStyle = 'rgba(20,33,31,.25)';
  ctx.lineWidth = 3;
  ctx.stroke(contorno);

  ctx.fillStyle = letras;
  ctx.textAlign = 'center';
  // The box is 180 wide and the bottle 188 at most, so their names are set smaller than on the
  // wider bag.
  ctx.font = `700 ${forma === 'pacote' ? 62 : 46}px Inter, sans-serif`;
  ctx.fillText(nome, 240, 272);
  ctx.font = '600 32px Inter, sans-serif';
  ctx.fillText(peso, 240, 318);
  return folha.toDataURL('image/png');
};

/**
 * Has the 64 characters of a SHA-256 in hex, but is only a key: 3 gives `f`, 62 zeros and `3`.
 */
export const shaVideoDemo = (i: number): string => `f${String(i).padStart(63, '0')}`;

type Fotos = Readonly<Record<string, string | undefined>>;

declare global {
  var __aruveDemoFotos: Fotos | undefined;
}

/** A page that shows the demo may set pictures of its own beforehand, as data addresses under the same keys. */
export const fotosDaDemo = (): Fotos => {
  // `??=` keeps pictures that the page has set and draws only once. Without a document, as in
  // Node, nothing is drawn and the result may be empty.
  if (typeof document !== 'undefined')
    globalThis.__aruveDemoFotos ??= Object.fromEntries(
      EMBALAGENS.map((embalagem, i) => [shaVideoDemo(i), desenhar(embalagem) ?? undefined]),
    );
  return globalThis.__aruveDemoFotos ?? {};
};
