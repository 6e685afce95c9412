/*
 * Carries out the video's requests to the store through `chamar`. Each method posts to its own
 * route under one path, and the answer must fit that route's schema before it is passed on. Failed
 * calls and misfitting answers go the same way, through `falhaVideo`, with a sentence made for
 * that request.
 */
import * as v from 'valibot';
import type { Nuvem } from '../../porta/nuvem';
import { comoResultado, falhaDaFamilia } from '../../porta/resultado';
import {
  fotoDaOferta,
  type PortaDoVideo,
  parteDaMusica,
  planoDoVideo,
  respostaDaVoz,
  situacaoDoVideo,
  videoFeito,
} from './contrato';
import { FRASES_VIDEO } from './textos';

const falhaVideo = falhaDaFamilia(
  FRASES_VIDEO,
  'O servidor da loja ainda não tem o Vídeo das ofertas: atualize o servidor da loja.',
);

export const videoNuvem = ({ chamar }: Pick<Nuvem, 'chamar'>): PortaDoVideo => {
  // The answer is parsed inside the promise, so a schema error rejects it just as a failed call
  // does, and both reach the handler together with `padrao`.
  const pedir = <T>(rota: string, corpo: object, esquema: v.GenericSchema<unknown, T>, padrao: string) =>
    comoResultado(
      chamar('POST', `/v1/offer-video/${rota}`, { ...corpo }).then(r => v.parse(esquema, r)),
      erro => falhaVideo(erro, padrao),
    );
  return {
    estado: () => pedir('state', {}, situacaoDoVideo, 'A loja não respondeu. Tente de novo.'),
    previa: entrada => pedir('preview', entrada, planoDoVideo, 'A prévia não veio da loja. Tente de novo.'),
    preparar: entrada => pedir('prepare', entrada, planoDoVideo, 'A loja não preparou o vídeo. Tente de novo.'),
    voz: cena => pedir('voice', cena, respostaDaVoz, 'A voz não chegou. Tente de novo ou gere "Sem voz".'),
    musica: parte => pedir('music', parte, parteDaMusica, 'A música da loja não chegou. Tente de novo.'),
    concluir: conclusao => pedir('finish', conclusao, videoFeito, 'O vídeo não foi registrado na loja. Tente de novo.'),
    // Callers give the bare id, which is wrapped here because `pedir` takes an object as the body.
    foto: productId => pedir('photo', { productId }, fotoDaOferta, 'Foto não encontrada.'),
  };
};
