import { esc, html, type Marcacao } from '../../kit/marcacao';
import type { BancoDoCrediario } from './contrato';

// Small things that several of these screens show.

/** The same sentence as the store's own alert. */
export const fraseAlerta = (n: number): string => `${n} ${n === 1 ? 'cliente' : 'clientes'} do crediário em atraso`;

const PARTICULAS = /^(da|das|de|do|dos|e)$/i;

export const iniciais = (nome: string): string => {
  const palavras = nome.split(/\s+/).filter(p => p && !PARTICULAS.test(p));
  const [primeira, ultima] = [palavras[0], palavras.at(-1)].map(p => Array.from(p ?? '')[0]);
  if (!primeira) return Array.from(nome.trim())[0] ?? '';
  return palavras.length > 1 ? `${primeira}${ultima}` : primeira;
};

/** A bank's name where there is little room. */
export const curto = ({ sigla, nome }: Pick<BancoDoCrediario, 'sigla' | 'nome'>): string => {
  const rotulo = sigla || nome;
  return rotulo.length > 6 ? rotulo.slice(0, 4) : rotulo;
};

const CORES: Readonly<Record<string, Marcacao>> = {
  AMARELO: html`ambar`,
  VERMELHO: html`vermelho`,
  AZUL: html`azul`,
  LARANJA: html`laranja`,
  CINZA: html`cinza`,
};
/** The store names the bank's colour. With one that is not listed here the bank gets the app's green. */
export const corDoBanco = (banco: Pick<BancoDoCrediario, 'cor'> | undefined): Marcacao | undefined =>
  CORES[banco?.cor ?? 'CINZA'];

/** The customer's picture, or the initials until it is there. */
export const rosto = (nome: string, foto: string | null, grande = false): Marcacao => {
  const classe = grande ? html`cred-rosto cred-rosto-grande` : html`cred-rosto`;
  return foto
    ? html`<img class="${classe}" src="${esc(foto)}" alt="${grande && html`Foto do cliente`}">`
    : html`<span class="${classe}" aria-hidden="true">${esc(iniciais(nome))}</span>`;
};
