import { html, type Marcacao } from '../kit/marcacao';
import { abas } from './abas';
import type { Casca, Controles } from './casca';
import type { PartesDaTela, TelaDeDentro } from './contrato';
import { somenteCobranca, somenteEntrega } from './permissoes';

type Linha = (k: Controles, c: Casca) => PartesDaTela | undefined;

const eh = <T extends TelaDeDentro['t']>(s: TelaDeDentro | null, t: T): s is Extract<TelaDeDentro, { t: T }> =>
  s?.t === t;

const tela =
  <T extends TelaDeDentro['t']>(
    t: T,
    partes: (k: Controles, sub: Extract<TelaDeDentro, { t: T }>) => PartesDaTela | undefined,
  ): Linha =>
  (k, { estado: { sub } }) =>
    eh(sub, t) ? partes(k, sub) : undefined;

const nota = (texto: Marcacao) => html`<p class="nota">${texto}</p>`;

const COBRANCA_INDISPONIVEL = nota(
  html`A cobrança ainda não está disponível nesta ligação. Peça à loja para atualizar o servidor.`,
);
const ENTREGA_INDISPONIVEL = nota(
  html`As entregas ainda não estão disponíveis nesta ligação. Peça à loja para atualizar o servidor.`,
);

/** The first row that answers is the screen. The order binds. */
const TELAS: readonly Linha[] = [
  tela('pedido', (k, s) => k.aprovar.tela(s)),
  tela('setores', (k, s) => k.contagem.tela(s)),
  tela('contagem', (k, s) => k.contagem.tela(s)),
  tela('etiquetas', k => k.etiquetas?.tela()),
  (_, c) => (somenteEntrega(c) ? { corpo: ENTREGA_INDISPONIVEL, titulo: 'Entregas', subtitulo: nome(c) } : undefined),
  (_, c) => (somenteCobranca(c) ? { corpo: COBRANCA_INDISPONIVEL, titulo: 'Cobrança', subtitulo: nome(c) } : undefined),
];

const nome = (c: Casca) => c.estado.pessoa?.nome ?? '';

export const telaAberta = (k: Controles, c: Casca): PartesDaTela => {
  for (const linha of TELAS) {
    const partes = linha(k, c);
    if (partes) return partes;
  }
  return abas(k, c);
};
