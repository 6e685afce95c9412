import { createHash } from 'node:crypto';
import { createCanvas } from '@napi-rs/canvas';
import type { Produto } from './produtos.ts';

const LADO = 320;
const CORES = ['#1f6fb5', '#2e7d32', '#b3541c', '#6b3fa0', '#b3141c', '#0c7a7a'];

export interface FotoDaEmbalagem {
  sha256: string;
  contentType: 'image/png';
  imageBase64: string;
}

const desenhar = ({ sku, descricao }: Produto): FotoDaEmbalagem => {
  const folha = createCanvas(LADO, LADO);
  const ctx = folha.getContext('2d');
  ctx.fillStyle = '#fff';
  ctx.fillRect(0, 0, LADO, LADO);
  ctx.fillStyle = CORES[Number(sku) % CORES.length] ?? '#1f6fb5';
  ctx.beginPath();
  ctx.roundRect(60, 24, 200, 272, 18);
  ctx.fill();
  ctx.fillStyle = '#f5f2ea';
  ctx.fillRect(60, 110, 200, 100);
  ctx.fillStyle = '#14211f';
  ctx.textAlign = 'center';
  ctx.font = '700 30px sans-serif';
  ctx.fillText(descricao.split(' ')[0] ?? '', 160, 160, 184);
  ctx.font = '24px sans-serif';
  ctx.fillText(sku, 160, 194);
  const png = folha.toBuffer('image/png');
  return {
    sha256: createHash('sha256').update(png).digest('hex'),
    contentType: 'image/png',
    imageBase64: png.toString('base64'),
  };
};

const desenhadas = new WeakMap<Produto, FotoDaEmbalagem>();

/** A package with the product's name on it, as the back office would have photographed it. */
export const fotoDaEmbalagem = (produto: Produto): FotoDaEmbalagem => {
  const foto = desenhadas.get(produto) ?? desenhar(produto);
  desenhadas.set(produto, foto);
  return foto;
};
