import { camada, colocar, numeroDaImagem } from './camadas.ts';
import { tvNameCutLimit, tvNameCutMiddle } from './nome-na-tv.ts';
import {
  AMARELO,
  ARDOSIA,
  BRANCO,
  cantos,
  cheia,
  encaixar,
  espacar,
  fonte,
  inCubic,
  MARROM,
  medir,
  outBack,
  outCubic,
  type Pincel,
  p,
  quebrar,
  sobre,
  TINTA,
} from './pincel.ts';
import type { CenaOferta, Imagem, OfertaDaCena, PlanoDoVideo, RecursosDoQuadro, TempoDaCena } from './plano.ts';

const CINZA = '#8A9396';
const GRAU = Math.PI / 180;

/** A shopping bag, where a product has no photo. */
export const semFoto = (ctx: Pincel, cx: number, cy: number, tam: number): void => {
  ctx.fillStyle = '#EEF1F2';
  ctx.beginPath();
  ctx.arc(cx, cy, tam / 2, 0, 2 * Math.PI);
  ctx.fill();
  ctx.strokeStyle = '#B9C1C4';
  ctx.lineWidth = 0.04 * tam;
  cantos(ctx, cx - 0.18 * tam, cy - 0.1 * tam, 0.36 * tam, 0.3 * tam, 0.03 * tam);
  ctx.stroke();
  ctx.beginPath();
  ctx.arc(cx, cy - 0.1 * tam, 0.28 * 0.36 * tam, Math.PI, 2 * Math.PI);
  ctx.stroke();
};

/** The name of a product in two lines, if need be without its middle. The font stays set. */
export const nomeNoVideo = (ctx: Pincel, nome: string): { tamanho: number; linhas: string[] } => {
  let tamanho = 74;
  const linhasDe = (texto: string) => {
    ctx.font = fonte(700, tamanho);
    return quebrar(ctx, texto, 856);
  };
  let linhas = linhasDe(nome);
  while (tamanho > 46 && (linhas.length > 2 || linhas.some(linha => ctx.measureText(linha).width > 856))) {
    tamanho -= 4;
    linhas = linhasDe(nome);
  }
  const limite = tvNameCutLimit(nome);
  for (let k = 1; k <= limite && linhas.length > 2; k++) linhas = linhasDe(tvNameCutMiddle(nome, k));
  return { tamanho, linhas };
};

/** An offer with a legal notice has less room for all the rest. */
const MEDIDAS = {
  comum: { foto: 580, centro: 736, nome: 1102, preco: 230, cifrao: 60, centavos: 104 },
  legal: { foto: 380, centro: 605, nome: 870, preco: 170, cifrao: 46, centavos: 78 },
} as const;
type Medidas = (typeof MEDIDAS)[keyof typeof MEDIDAS];

/**
 * The card itself is painted each time; only its shadow is a layer, which needs no smoothing. To place the whole card
 * as a layer, turned and smoothed, takes longer than all the rest.
 */
const cartao = (ctx: Pincel) => {
  const sombraDele = camada(ctx, ['sombra-do-cartao'], () => ({
    caixa: [-30, 265, 1140, 1430],
    pintar(ctx, sombra) {
      // The shape that casts the shadow stands far above the sheet, so that only the shadow is seen.
      const longe = 2000;
      sombra('rgba(0,0,0,.38)', 60, 26 + longe);
      cantos(ctx, 60, 330 - longe, 960, 1240, 48);
      ctx.fill();
    },
  }));
  colocar(ctx, sombraDele, { suave: false });
  ctx.fillStyle = BRANCO;
  cantos(ctx, 60, 330, 960, 1240, 48);
  ctx.fill();
};

const selo = (ctx: Pincel, cor: string, { index, total }: CenaOferta) =>
  camada(ctx, ['selo', cor, index, total], () => ({
    caixa: [112, 374, 856, 52],
    pintar(ctx) {
      ctx.fillStyle = cheia(cor);
      cantos(ctx, 112, 374, medir(ctx, 'OFERTA', 700, 30) + 77.2, 52, 26);
      ctx.fill();
      ctx.fillStyle = sobre(cor);
      espacar(ctx, 'OFERTA', 138, 411, 4);
      ctx.fillStyle = CINZA;
      ctx.font = fonte(600, 30);
      ctx.textAlign = 'right';
      ctx.fillText(`${index} de ${total}`, 968, 408);
    },
  }));

const fotoDoProduto = (ctx: Pincel, imagem: Imagem | undefined, { foto, centro }: Medidas) =>
  camada(ctx, ['foto', numeroDaImagem(imagem), foto], () => ({
    caixa: [540 - foto / 2 - 40, centro - foto / 2 - 40, foto + 80, foto + 110],
    eixo: [540, centro],
    pintar(ctx, sombra) {
      if (!imagem) return semFoto(ctx, 540, centro, 0.62 * foto);
      const escala = Math.min(foto / imagem.width, foto / imagem.height);
      const [largura, altura] = [imagem.width * escala, imagem.height * escala];
      ctx.imageSmoothingQuality = 'high';
      sombra('rgba(0,0,0,.18)', 26, 22);
      ctx.drawImage(imagem, 540 - largura / 2, centro - altura / 2, largura, altura);
    },
  }));

const ilustrativa = (ctx: Pincel, { nome }: Medidas) =>
  camada(ctx, ['ilustrativa', nome], () => ({
    caixa: [540, nome - 106, 440, 44],
    pintar(ctx) {
      ctx.fillStyle = ARDOSIA;
      ctx.font = fonte(600, 24);
      ctx.textAlign = 'right';
      // The photo turns a little, and the corner of a square one comes under these words: a white edge keeps them
      // readable.
      ctx.strokeStyle = BRANCO;
      ctx.lineWidth = 8;
      ctx.lineJoin = 'round';
      ctx.strokeText('Imagem ilustrativa', 968, nome - 76);
      ctx.fillText('Imagem ilustrativa', 968, nome - 76);
    },
  }));

/** Name, second line and legal notice, each below the one before. */
const textosDaOferta = (ctx: Pincel, { name, sub, banner }: OfertaDaCena, { nome, preco }: Medidas) =>
  camada(ctx, ['nome', name, sub, banner?.text], () => ({
    caixa: [60, nome - 80, 960, banner ? 500 : 240],
    pintar(ctx) {
      ctx.fillStyle = TINTA;
      const { tamanho, linhas } = nomeNoVideo(ctx, name);
      let y = nome;
      linhas.slice(0, 2).forEach((linha, i) => {
        y = nome + 1.02 * tamanho * i;
        // One word may be too long for a line.
        ctx.fillText(encaixar(ctx, linha, 856, 700, tamanho, tamanho).texto, 112, y);
      });
      if (sub) {
        y += 50;
        ctx.fillStyle = ARDOSIA;
        ctx.fillText(encaixar(ctx, sub, 856, 500, 36, 36).texto, 112, y);
      }
      if (!banner) return;
      const tam = Math.ceil(0.2 * preco);
      ctx.font = fonte(800, tam);
      const aviso = quebrar(ctx, banner.text, 820);
      const topo = y + 34;
      cantos(ctx, 112, topo, 856, aviso.length * 1.18 * tam + 30, 14);
      ctx.fillStyle = BRANCO;
      ctx.fill();
      ctx.strokeStyle = TINTA;
      ctx.lineWidth = 4;
      ctx.stroke();
      ctx.fillStyle = TINTA;
      aviso.forEach((linha, i) => {
        ctx.fillText(linha, 130, topo + 15 + tam + 1.18 * tam * i - 0.18 * tam);
      });
    },
  }));

const precoAnterior = ({ fromText, perKg }: OfertaDaCena) => `R$ ${fromText}${perKg ? ' o kg' : ''}`;

const precoRiscado = (ctx: Pincel, oferta: OfertaDaCena) => {
  const texto = precoAnterior(oferta);
  return camada(ctx, ['de', texto], () => ({
    caixa: [100, 1370, 860, 110],
    pintar(ctx) {
      ctx.fillStyle = CINZA;
      ctx.font = fonte(700, 28);
      espacar(ctx, 'DE', 112, 1406, 3);
      ctx.fillStyle = ARDOSIA;
      const largura = medir(ctx, texto, 500, 46);
      ctx.fillText(texto, 112, 1456);
      ctx.fillRect(112, 1440, largura, 4);
    },
  }));
};

/** Room that the price tag takes on its left beyond its own edge, because it is turned and springs in. */
const GIRO_DO_PRECO = 12;
const SALTO_DO_PRECO = 0.07;
/** The price tag is smaller below a name of two lines and a second text, for there is less room. */
const SOB_TRES_LINHAS = 0.89;

const etiquetaDoPreco = (ctx: Pincel, oferta: OfertaDaCena, medidas: Medidas) => {
  const { name, sub, banner, toInt, toDec, perKg, fromText } = oferta;
  return camada(ctx, ['por', toInt, toDec, perKg, fromText, medidas.preco, name, sub], () => {
    const apertado = !banner && sub && nomeNoVideo(ctx, name).linhas.length > 1;
    // The digits of the price stand closer than they are measured: the cents follow the last one.
    const inteiro = medir(ctx, toInt, 700, medidas.preco) - (toInt.length - 1) * 0.04 * medidas.preco;
    const centavos = medir(ctx, `,${toDec}`, 700, medidas.centavos);
    const cifrao = medir(ctx, 'R$', 700, medidas.cifrao);
    // The tag stands right of the former price, and on the card: a long price is smaller.
    const esquerda = fromText ? 112 + medir(ctx, precoAnterior(oferta), 500, 46) + 12 : 72;
    const lugar = (980 - esquerda - GIRO_DO_PRECO) / (1 + SALTO_DO_PRECO) - 82;
    const k = Math.min(apertado ? SOB_TRES_LINHAS : 1, lugar / (cifrao + inteiro + centavos));
    const P = medidas.preco * k;
    const largura = 82 + k * (cifrao + inteiro + centavos);
    const altura = 0.9 * P + 70 + (perKg ? 10 : 0);
    const x0 = 980 - largura;
    const y0 = 1516 - altura;
    return {
      caixa: [x0 - 50, y0 - 50, largura + 100, altura + 120],
      eixo: [x0 + 0.7 * largura, y0 + 0.6 * altura],
      pintar(ctx, sombra) {
        sombra('rgba(0,0,0,.28)', 34, 16);
        ctx.fillStyle = AMARELO;
        cantos(ctx, x0, y0, largura, altura, 30);
        ctx.fill();
        sombra();
        ctx.fillStyle = MARROM;
        ctx.font = fonte(700, 30);
        espacar(ctx, 'POR', x0 + 36, y0 + 48, 4);
        const base = y0 + 62 + 0.78 * P;
        const noInteiro = x0 + 46 + k * cifrao;
        const nosCentavos = noInteiro + k * inteiro;
        ctx.font = fonte(700, k * medidas.cifrao);
        ctx.fillText('R$', x0 + 36, base - 0.52 * P);
        ctx.font = fonte(700, P);
        espacar(ctx, toInt, noInteiro, base, -0.04 * P);
        ctx.font = fonte(700, k * medidas.centavos);
        ctx.fillText(`,${toDec}`, nosCentavos, base - 0.4 * P);
        if (!perKg) return;
        ctx.font = fonte(700, 34);
        ctx.fillText('o kg', nosCentavos + 6, base);
      },
    };
  });
};

export const cenaOferta = (
  ctx: Pincel,
  plan: PlanoDoVideo,
  s: CenaOferta,
  c: TempoDaCena,
  u: number,
  rec: RecursosDoQuadro,
): void => {
  const { offer } = s;
  const medidas = offer.banner ? MEDIDAS.legal : MEDIDAS.comum;
  const fora = 1 - outCubic(p(u, 0, 0.45)) - inCubic(p(u, c.duracao - 0.32, 0.32));
  ctx.save();
  ctx.translate(540 + fora * 1120, 950);
  ctx.rotate(3 * GRAU * fora);
  ctx.translate(-540, -950);

  cartao(ctx);
  colocar(ctx, selo(ctx, plan.store.color, s));
  const imagem = offer.photoSha256 ? rec.fotos.get(offer.photoSha256) : undefined;
  colocar(ctx, fotoDoProduto(ctx, imagem, medidas), {
    alfa: p(u, 0.18, 0.2),
    // The photo floats upwards only, for the name stands right below it.
    dy: 10 * (Math.sin(1.6 * u) - 1),
    giro: 1.5 * GRAU * Math.sin(1.1 * u),
    escala: 0.55 + 0.45 * outBack(p(u, 0.18, 0.6)),
  });
  if (offer.illustrative && imagem) colocar(ctx, ilustrativa(ctx, medidas));

  const kn = p(u, 0.45, 0.4);
  colocar(ctx, textosDaOferta(ctx, offer, medidas), { alfa: kn, dy: (1 - outCubic(kn)) * 30 });

  const kd = p(u, c.marcas.de ?? 1.4, 0.35);
  if (offer.fromText) colocar(ctx, precoRiscado(ctx, offer), { alfa: kd, dx: (outCubic(kd) - 1) * 40 });

  const tPor = (c.marcas.por ?? 2) + 0.12;
  const kr = p(u, tPor + 0.05, 0.7);
  if (kr > 0 && kr < 1) {
    ctx.save();
    ctx.globalAlpha *= 0.8 * (1 - kr);
    ctx.strokeStyle = AMARELO;
    ctx.lineWidth = 14;
    ctx.beginPath();
    ctx.arc(710, 1260, 190 * (0.5 + 1.9 * kr), 0, 2 * Math.PI);
    ctx.stroke();
    ctx.restore();
  }
  const kp = p(u, tPor, 0.5);
  if (kp > 0)
    colocar(ctx, etiquetaDoPreco(ctx, offer, medidas), {
      alfa: p(u, tPor, 0.12),
      giro: GRAU * (-3 - 10 * (1 - outCubic(kp))),
      escala: outBack(kp) * (1 + 0.02 * Math.sin(5 * (u - tPor))),
    });
  ctx.restore();
};
