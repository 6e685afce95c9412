import { html, type Marcacao } from '../kit/marcacao';
import { abas } from './abas';
import type { Casca } from './casca';
import type { PartesDaTela, TelaDeDentro } from './contrato';
import type { Controles } from './controles';
import { perfilDaRua } from './permissoes';

type Tela<T extends TelaDeDentro['t']> = Extract<TelaDeDentro, { t: T }>;
type Desenho<T extends TelaDeDentro['t']> = (k: Controles, sub: Tela<T>) => PartesDaTela | undefined;

/** The open inner screen, drawn by the feature that it belongs to. */
const TELAS: { readonly [T in TelaDeDentro['t']]: Desenho<T> } = {
  pedido: (k, s) => k.aprovar.tela(s),
  setores: (k, s) => k.contagem?.pronto?.tela(s),
  contagem: (k, s) => k.contagem?.pronto?.tela(s),
  etiquetas: k => k.etiquetas?.pronto?.tela(),
};

/** Links the record to the row of its own type; the table proves the rest. */
const desenhar = <T extends TelaDeDentro['t']>(t: T, k: Controles, sub: Tela<T>) => TELAS[t](k, sub);

/** Street profiles have no tabs to fall back on. */
const DA_RUA: Readonly<Record<'entrega' | 'cobranca', { titulo: string; texto: Marcacao }>> = {
  entrega: {
    titulo: 'Entregas',
    texto: html`As entregas ainda não estão disponíveis nesta ligação. Peça à loja para atualizar o servidor.`,
  },
  cobranca: {
    titulo: 'Cobrança',
    texto: html`A cobrança ainda não está disponível nesta ligação. Peça à loja para atualizar o servidor.`,
  },
};

export const telaAberta = (k: Controles, c: Casca): PartesDaTela => {
  const { pessoa, sub } = c.estado;
  const partes = sub && desenhar(sub.t, k, sub);
  if (partes) return partes;
  const rua = perfilDaRua(c);
  if (!rua) return abas(k, c);
  const { titulo, texto } = DA_RUA[rua];
  return { corpo: html`<p class="nota">${texto}</p>`, titulo, subtitulo: pessoa?.nome ?? '' };
};
