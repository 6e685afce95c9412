/*
 * Maps refusal codes to what the person reads, adding photo refusals to those of product editing.
 */
import { FRASES_EDICAO_PRODUTO } from '../../porta/produto';

export const FRASES_FOTO_PRODUTO = {
  ...FRASES_EDICAO_PRODUTO,
  PHOTO_NOT_FOUND: 'A foto não existe mais neste produto: atualize a ficha.',
  PHOTO_INVALID: 'A foto não foi aceita: use JPG, PNG ou WEBP.',
  PHOTO_TOO_LARGE: 'A foto é grande demais: use uma imagem menor.',
};
