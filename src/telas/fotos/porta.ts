/*
 * Connects the photo screens to the store's web service: reading, saving and removing a product's
 * photo, and listing products without one. Each call passes through `responder`, which turns the
 * promise into a result and gives a failure a sentence from the photo phrases or the call's own
 * default.
 */
import type { Nuvem } from '../../porta/nuvem';
import { fotoDoProduto } from '../../porta/produto';
import { comoResultado, falhaDaFamilia } from '../../porta/resultado';
import { type PortaDasFotos, paginaSemFoto } from './contrato';
import { FRASES_FOTO_PRODUTO } from './frases';

const falhaFoto = falhaDaFamilia(FRASES_FOTO_PRODUTO);

export const fotosNuvem = ({ ler, chamar }: Nuvem): PortaDasFotos => {
  // The id is encoded so that a slash or a question mark in it cannot change the path.
  const foto = (productId: string) => `/v1/catalog/registry/products/${encodeURIComponent(productId)}/photo`;
  const responder = <T>(pedido: Promise<T>, padrao: string) => comoResultado(pedido, erro => falhaFoto(erro, padrao));

  return {
    ler: productId => responder(ler(foto(productId), fotoDoProduto), 'Não foi possível abrir a foto. Tente de novo.'),
    gravar: (productId, { imageBase64, contentType }) =>
      responder(
        chamar('POST', foto(productId), { imageBase64, contentType }),
        'Não foi possível salvar a foto. Tente de novo.',
      ),
    tirar: productId =>
      responder(chamar('POST', `${foto(productId)}/remove`, {}), 'Não foi possível tirar a foto. Tente de novo.'),
    // The page becomes a whole number from 1 up: 2.7 asks for page 2, while 0, -3 and NaN ask for
    // page 1.
    semFoto: page =>
      responder(
        ler(`/v1/app/catalog/photos/missing?page=${Math.max(1, Math.floor(page) || 1)}`, paginaSemFoto),
        'Não foi possível consultar a loja. Tente de novo.',
      ),
  };
};
