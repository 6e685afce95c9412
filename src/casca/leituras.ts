import { naoDeu, recado } from '../kit/aviso';
import { chaveDeAcesso } from '../kit/codigos';
import type { Casca } from './casca';
import { mudar } from './estado';
import { podePrecificar } from './permissoes';

/** What a USB reader typed beside the fields: an invoice's access key, a product's code, or neither. */
export interface LeituraUsb {
  tipo: 'CHAVE' | 'EAN' | 'OUTRO';
  codigo: string;
}

/** True ends the reading; false lets it go on to the next row. */
type Le = (c: Casca, leitura: LeituraUsb) => boolean | undefined;

/** Who takes a reading. Rows of the open screen stand before those that open another. */
const LEITURAS: readonly Le[] = [
  // No code leads away from a customer's half-filled form.
  c => c.estado.sub?.t === 'cliente',
  (c, { tipo, codigo }) => {
    if (tipo !== 'CHAVE' || !podePrecificar(c)) return false;
    c.dentro?.controles.precificar?.com(k => {
      mudar(c, { sub: { t: 'precificar' }, folha: null, aviso: recado('Leitor: chave do DANFE lida.') });
      k.abrirChave(codigo);
    });
    return true;
  },
];

export const classificarLeitura = (texto: string): LeituraUsb => {
  const codigo = texto.trim();
  if (/^\d{44}$/.test(codigo) && chaveDeAcesso(codigo)) return { tipo: 'CHAVE', codigo };
  return { tipo: /^\d{8,14}$/.test(codigo) ? 'EAN' : 'OUTRO', codigo };
};

const semDestino = ({ tipo, codigo }: LeituraUsb) => {
  if (tipo === 'CHAVE') return recado('Leitor: chave do DANFE lida, mas o seu perfil não precifica.');
  return tipo === 'EAN'
    ? recado('Leitor: código de produto lido, mas não há ficha para abrir aqui.')
    : naoDeu(`Leitor: ${codigo} não é chave de nota nem código de produto.`);
};

/** An open sheet that is writing stays until its answer is there. */
const escrevendo = (c: Casca) =>
  c.dentro?.todos().some(k => k.podeFecharFolha?.() === false) ||
  c.raiz.querySelector(':is(.folha, .painel) [aria-busy="true"]') !== null;

export const lerNoComputador = (c: Casca, codigo: string) => {
  const leitura = classificarLeitura(codigo);
  if (escrevendo(c) || LEITURAS.some(le => le(c, leitura))) return;
  c.estado.aviso = semDestino(leitura);
  c.desenhar();
};
