import * as v from 'valibot';
import { ehObjeto } from '../../kit/objeto';
import { type Envio, type RespostaDo, respostaDaCarga, rotaDoContrato } from './contrato';

export type Tipo = Envio['tipo'];

/** Where each kind of send goes, below the courier's own address. */
export const CAMINHO: { readonly [T in Tipo]: (id: string) => string } = {
  leitura: id => `routes/${id}/load`,
  contagem: id => `routes/${id}/load`,
  ordem: id => `routes/${id}/order`,
  chegada: id => `stops/${id}/arrive`,
  comprovante: id => `stops/${id}/proof`,
  'aviso-enviado': id => `notices/${id}/sent`,
  'aviso-desfeito': id => `notices/${id}/undo`,
  posicao: () => 'positions',
};

/** Reads the store's answer to a send. Null for one that cannot be read: the write is done all the same. */
const ler =
  <T>(esquema: v.GenericSchema<unknown, T>) =>
  (resposta: unknown): T | null => {
    const lida = v.safeParse(esquema, resposta);
    return lida.success ? lida.output : null;
  };
const lerRota = ler(rotaDoContrato);
const nada = () => null;

export const LER_RESPOSTA: { readonly [T in Tipo]: (resposta: unknown) => RespostaDo<T> | null } = {
  leitura: ler(respostaDaCarga),
  contagem: ler(respostaDaCarga),
  ordem: lerRota,
  chegada: lerRota,
  comprovante: lerRota,
  'aviso-enviado': nada,
  'aviso-desfeito': nada,
  posicao: nada,
};

/** Most answers are the route as it is now, or hold it. */
export const rotaDaResposta = (resposta: unknown) =>
  lerRota(ehObjeto(resposta) && resposta.route ? resposta.route : resposta);
