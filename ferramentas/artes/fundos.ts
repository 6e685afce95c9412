/*
 * Paints a theme's background, upright or lying, and encodes it as a JPEG. The theme's id and the
 * direction seed one random sequence; place, shape, colour, turn and size are taken from it in a
 * fixed order, so adding or moving a draw changes the pictures of all themes. The light goes
 * first, the decorations over it and the dark bands last, since each layer covers the one before.
 */
import { createCanvas, Path2D, type SKRSContext2D } from '@napi-rs/canvas';
import { FORMAS, type TEMAS } from './tabela.ts';

type Tema = (typeof TEMAS)[number];

/** Random numbers that are always the same for a theme, and so is its picture. */
const sorteio = (semente: string) => {
  let estado = [...semente].reduce((soma, letra) => Math.imul(soma, 31) + letra.charCodeAt(0), 7);
  return () => {
    estado = (Math.imul(estado, 1_664_525) + 1_013_904_223) | 0;
    // The upper 24 of the 32 bits give a number from 0 up to but not including 1, so `um` cannot
    // index past the end of a list.
    return (estado >>> 8) / 2 ** 24;
  };
};

const iluminar = (ctx: SKRSContext2D, largura: number, altura: number, { luz }: Tema) => {
  const fundo = ctx.createRadialGradient(largura / 2, altura * 0.4, 0, largura / 2, altura * 0.4, altura * 0.95);
  luz.forEach((cor, i) => {
    fundo.addColorStop([0, 0.5, 1][i] ?? 1, cor);
  });
  ctx.fillStyle = fundo;
  ctx.fillRect(0, 0, largura, altura);
  ctx.fillStyle = 'rgba(255,255,255,.035)';
  const longe = largura + altura;
  // Twelve rays, 30 degrees apart and 0.26 radians (some 15 degrees) wide, so the gaps are about
  // as wide as the rays.
  for (let i = 0; i < 24; i += 2) {
    const angulo = (i / 12) * Math.PI;
    ctx.beginPath();
    ctx.moveTo(largura / 2, altura * 0.4);
    ctx.lineTo(largura / 2 + longe * Math.cos(angulo), altura * 0.4 + longe * Math.sin(angulo));
    ctx.lineTo(largura / 2 + longe * Math.cos(angulo + 0.26), altura * 0.4 + longe * Math.sin(angulo + 0.26));
    ctx.fill();
  }
};

/**
 * Draws a theme's background. Offers and texts stand in the middle, so the decorations gather at the edges and are
 * larger there.
 */
export const desenharFundo = (tema: Tema, emPe: boolean): Promise<Buffer> => {
  const [largura, altura] = emPe ? [1080, 1920] : [1920, 1080];
  const folha = createCanvas(largura, altura);
  const ctx = folha.getContext('2d');
  const sorte = sorteio(tema.id + emPe);
  const um = <T>(lista: readonly T[]) => lista[Math.floor(sorte() * lista.length)];
  iluminar(ctx, largura, altura, tema);
  for (let i = 0; i < 150; i++) {
    const x = sorte() * 2 - 1;
    const y = sorte() * 2 - 1;
    const borda = Math.max(Math.abs(x) ** 1.5, Math.abs(y) ** 1.5);
    const forma = new Path2D(FORMAS[um(tema.formas) ?? 'bolinha']);
    const cor = um(tema.enfeites) ?? '#ffffff';
    const giro = sorte() - 0.5;
    // Keeps the middle free: 0.5 is reached where |x| or |y| is about 0.63.
    if (borda < 0.5) continue;
    ctx.save();
    ctx.translate(((x + 1) / 2) * largura, ((y + 1) / 2) * altura);
    ctx.rotate(giro);
    const tamanho = 1 + 6 * (borda - 0.5) + 2 * sorte();
    ctx.scale(tamanho, tamanho);
    ctx.globalAlpha = 0.12 + 0.78 * ((borda - 0.5) / 0.5) ** 2;
    ctx.fillStyle = cor;
    ctx.fill(forma);
    ctx.restore();
  }
  // Darkens the head and the foot of the picture, where white texts stand.
  const faixa = ctx.createLinearGradient(0, 0, 0, altura);
  // The opacity is appended as two hex digits, '#0a0e30' + 'b0', so a theme's last light colour
  // must be written as #rrggbb.
  for (const [onde, alfa] of [
    [0, 'b0'],
    [0.2, '00'],
    [0.8, '00'],
    [1, 'd0'],
  ] as const)
    faixa.addColorStop(onde, tema.luz[2] + alfa);
  ctx.fillStyle = faixa;
  ctx.fillRect(0, 0, largura, altura);
  return folha.encode('jpeg', 80);
};
