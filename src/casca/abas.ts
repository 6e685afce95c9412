import { inicioDuasColunas } from '../kit/dia-da-loja';
import { html, type Marcacao, VAZIO } from '../kit/marcacao';
import { ddmm } from '../kit/visoes';
import { botaoEtiquetas } from '../telas/etiquetas/atalho';
import { botaoPrecificar } from '../telas/precificar/atalho';
import { botaoPromocao } from '../telas/promocoes/atalho';
import type { Casca } from './casca';
import type { Aba, PartesDaTela } from './contrato';
import type { Controles } from './controles';
import { botaoLojas } from './lojas';
import { telaMais } from './moldura';
import {
  podeCred,
  podeCriarPromocao,
  podeEtiquetas,
  podeModoTv,
  podePrecificar,
  podeVender,
  temModulo,
} from './permissoes';

type Corpo = (k: Controles, c: Casca) => Marcacao;

/** What stands above the Home and above the Mais grid, each for whoever may use it. */
const ATALHOS: readonly Corpo[] = [
  (k, c) => (podeEtiquetas(c) ? botaoEtiquetas(k.etiquetas?.pronto?.aguardando() ?? null) : VAZIO),
  (_, c) => (podePrecificar(c) ? botaoPrecificar(c.estado.pessoa?.precificar?.needsApproval === true) : VAZIO),
  (_, c) => (podeCriarPromocao(c) ? botaoPromocao(c.estado.pessoa?.promocoes?.needsApproval === true) : VAZIO),
];

const atalhos: Corpo = (k, c) => html`${ATALHOS.map(a => a(k, c))}`;

const CORPO: Readonly<Record<Aba, Corpo>> = {
  inicio: (k, c) => {
    const todas = k.lojas.partes(c.dentro?.computador() != null);
    if (todas) return inicioDuasColunas(VAZIO, todas);
    const credito = c.estado.painel && podeCred(c) && k.crediario?.pronto?.noInicio();
    const acima = k.lojas.esperandoTodas() ? VAZIO : atalhos(k, c);
    return k.inicio.corpo(acima, credito, k.lojas.esperando());
  },
  vender: (k, c) => {
    if (podeVender(c)) return k.vender?.pronto?.corpo() ?? html`<div class="espera"></div>`;
    return temModulo(c, 'VENDEDOR')
      ? html`<p class="nota">O orçamento pelo celular ainda não está liberado nesta ligação com a loja.</p>`
      : html`<p class="nota">Vender pelo celular é o orçamento que o caixa traz e finaliza. Seu perfil não faz orçamento: peça ao gerente o módulo Vender.</p>`;
  },
  aprovar: k => {
    // While a register waits for help, "no request waits for you" would read wrong below it.
    const soAjudas = k.ajudas.numero() > 0 && k.aprovar.numero() === 0;
    return html`${k.avisos.faixa()}${k.lojas.quadro() ?? k.inicio.quadro()}${k.ajudas.secao()}${!soAjudas && k.aprovar.lista()}`;
  },
  mais: (k, c) =>
    html`${botaoLojas(c, html`b claro`)}${atalhos(k, c)}${c.estado.pessoa && telaMais(c.estado.pessoa, podeModoTv(c))}`,
};

const TITULO: Readonly<Record<Exclude<Aba, 'inicio'>, string>> = { vender: 'Vender', aprovar: 'Aprovar', mais: 'Mais' };

export const abas = (k: Controles, c: Casca): PartesDaTela => {
  const { aba, painel, pessoa } = c.estado;
  const corpo = CORPO[aba](k, c);
  const todas = k.lojas.todas();
  // Vender and Mais name the open store: what is begun there is done in that one, also when the person comes from the
  // Home of all stores.
  const loja = aba === 'aprovar' ? null : k.lojas.aberta();
  // On a phone "Hoje" does not fit behind "Todas as lojas".
  const hoje = todas && !c.dentro?.computador() ? '' : 'Hoje, ';
  return aba === 'inicio'
    ? {
        corpo,
        titulo: painel?.loja ?? pessoa?.loja ?? '',
        // Names of a chain's stores begin alike.
        tituloPeloFim: true,
        subtitulo: `${todas ? 'Todas as lojas · ' : ''}${hoje}${ddmm(c.agora().toISOString())} · ao vivo`,
      }
    : {
        corpo,
        titulo: TITULO[aba],
        subtitulo: loja ?? (pessoa ? `${pessoa.nome} · ${pessoa.perfil}` : ''),
        ...(loja !== null && { subtituloPeloFim: true }),
        aviso: aba === 'aprovar' && !k.inicio.podePainel() ? k.aprovar.aviso() : undefined,
      };
};
