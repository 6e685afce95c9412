import { emFolha } from '../kit/folha';
import { html, type Marcacao } from '../kit/marcacao';
import type { Casca } from './casca';
import type { FolhaAberta, TelaDeDentro } from './contrato';
import type { Controles } from './controles';
import { folhaLojas } from './lojas';

type Desenho<T extends FolhaAberta['t']> = (
  k: Controles,
  f: Extract<FolhaAberta, { t: T }>,
  c: Casca,
) => Marcacao | null | undefined;

/** The open sheet, drawn by whoever opened it. */
const FOLHAS: { readonly [T in FolhaAberta['t']]: Desenho<T> } = {
  lojas: (_, f) => folhaLojas(f),
  'lojas-seletor': (k, _, c) => k.lojas.folha(c.dentro?.computador() != null),
  sair: (k, _, c) => folhaSair(c.porta.sessao !== undefined, k.entregas?.pronto?.emAndamento() === true),
  scanner: (k, f) => k.contagem?.pronto?.folha(f),
  confirmar: (k, f) => k.aprovar.folha(f),
  recusar: (k, f) => k.aprovar.folha(f),
  preco: (k, f) => k.contagem?.pronto?.folha(f),
  'busca-coleta': (k, f) => k.contagem?.pronto?.folha(f),
  caixa: (k, f) => k.inicio.folha(f),
  estoque: (k, f) => k.produtos?.pronto?.folha(f),
  avisos: (k, f) => k.avisos.folha(f),
  'cp-nova': (k, f) => k.contas?.pronto?.folha(f),
  'cp-pagar': (k, f) => k.contas?.pronto?.folha(f),
  sino: (k, f) => k.sino?.pronto?.folha(f),
  'sino-det': (k, f) => k.sino?.pronto?.folha(f),
  alertas: (k, f) => k.sino?.pronto?.folha(f),
  'ma-limite': (k, f) => k.sino?.pronto?.folha(f),
  'ma-horario': (k, f) => k.sino?.pronto?.folha(f),
  'vender-qtd': (k, f) => k.vender?.pronto?.folha(f),
  'orc-cancelar': (k, f) => k.vender?.pronto?.folha(f),
  'orc-compartilhado': (k, f) => k.vender?.pronto?.folha(f),
  'cb-receber': (k, f) => k.cobranca?.pronto?.folha(f),
  'cb-visita': (k, f) => k.cobranca?.pronto?.folha(f),
  'cb-marcar': (k, f) => k.cobranca?.pronto?.folha(f),
  'cb-prestar': (k, f) => k.cobranca?.pronto?.folha(f),
  relatorios: k => k.relatorios.folha(),
  'pc-descartar': (k, f) => k.pedidos?.pronto?.folha(f),
  'fd-entrou': (k, f) => k.fluxo?.pronto?.folha(f),
  'fd-gaveta': (k, f) => k.fluxo?.pronto?.folha(f),
  'fd-filtro': (k, f) => k.fluxo?.pronto?.folha(f),
  'rp-cal': (k, f) => k.resumo?.pronto?.folha(f),
  'rp-semcusto': (k, f) => k.resumo?.pronto?.folha(f),
};

/** Links the record to the row of its own type; the table proves the rest. */
const desenhar = <T extends FolhaAberta['t']>(t: T, k: Controles, f: Extract<FolhaAberta, { t: T }>, c: Casca) =>
  FOLHAS[t](k, f, c);

/** The sheets that an inner screen keeps for itself stand before the others. */
const DA_TELA: { readonly [T in TelaDeDentro['t']]?: (k: Controles) => Marcacao | null | undefined } = {
  etiquetas: k => k.etiquetas?.pronto?.folha(),
  precificar: k => k.precificar?.pronto?.folha(),
  promocoes: k => k.promocoes?.pronto?.folha(),
  'promocoes-loja': k => k.promocoes?.pronto?.folhaDaLoja(),
  video: k => k.video?.pronto?.folha(),
};

export const folhaAberta = (k: Controles, c: Casca) => {
  const { folha, sub } = c.estado;
  const daCasca = folha?.t === 'lojas' || folha?.t === 'sair';
  const daTela = !daCasca && sub && DA_TELA[sub.t]?.(k);
  return daTela || (folha && desenhar(folha.t, k, folha, c));
};

const folhaSair = (apagaSessao: boolean, entregando: boolean): Marcacao =>
  emFolha(
    { rotulo: html`Sair do aplicativo`, fechar: html`sair-cancelar` },
    html`
    <h2>Sair do aplicativo?</h2>
    <p>${
      apagaSessao
        ? html`Sair apaga a sessão deste celular: para entrar de novo, usuário e senha.`
        : html`Você volta à entrada e confirma sua identidade para entrar novamente.`
    } O vínculo com a loja e os envios pendentes ficam guardados.</p>
    ${entregando && html`<p class="atencao">Sua entrega continua em andamento. A localização só para quando você encerra o dia.</p>`}
    <div class="botoes">
      <button type="button" class="b claro" data-acao="sair-cancelar">Continuar no app</button>
      <button type="button" class="b" data-acao="sair-confirmar">Sair</button>
    </div>`,
  );
