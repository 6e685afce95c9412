/*
 * Supplies a product's picture and the hash of a picture. Where the catalogue has no photo, one is
 * drawn on a canvas and encoded as PNG. Drawings and hashes are made once per object and kept in
 * weak maps, which do not keep a product or picture alive.
 */
import { createHash } from 'node:crypto';
import { createCanvas } from '@napi-rs/canvas';
import type { Catalogo } from './catalogo.ts';
import type { FotoDoProduto } from './fotos.ts';
import type { Produto } from './produtos.ts';

const LADO = 320;
const CORES = ['#1f6fb5', '#2e7d32', '#b3541c', '#6b3fa0', '#b3141c', '#0c7a7a'];

const desenhar = ({ sku, descricao }: Produto): FotoDoProduto => {
  const folha = createCanvas(LADO, LADO);
  const ctx = folha.getContext('2d');
  ctx.fillStyle = '#fff';
  ctx.fillRect(0, 0, LADO, LADO);
  // Sku 000103 gives 103 % 6 = 1, the second colour; a sku that is no number falls back to blue.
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
  return { contentType: 'image/png', imageBase64: folha.toBuffer('image/png').toString('base64') };
};

const desenhadas = new WeakMap<Produto, FotoDoProduto>();
const resumos = new WeakMap<FotoDoProduto, string>();

/** The catalogue's photo of a product. One that has none yet gets a drawn package with its name. */
export const fotoDaOferta = ({ fotos }: Pick<Catalogo, 'fotos'>, produto: Produto): FotoDoProduto => {
  // The catalogue is asked first, so a photo added later takes the place of an earlier drawing.
  const foto = fotos.get(produto) ?? desenhadas.get(produto) ?? desenhar(produto);
  if (!fotos.has(produto)) desenhadas.set(produto, foto);
  return foto;
};

export const sha256DaFoto = (foto: FotoDoProduto): string => {
  // Hashes the decoded image bytes, not the base64 text.
  const resumo = resumos.get(foto) ?? createHash('sha256').update(foto.imageBase64, 'base64').digest('hex');
  resumos.set(foto, resumo);
  return resumo;
};
