import { naoDeu, recado } from '../kit/aviso';
import { chaveDeAcesso } from '../kit/codigos';
import { html, type Marcacao } from '../kit/marcacao';
import type { Casca } from './casca';
import type { TelaDeDentro } from './contrato';
import { folhaEscreve, mudar } from './estado';
import { podePrecificar, podeProdutosTabela } from './permissoes';
import { deixar, ondeTrabalha, porCima } from './por-cima';

/** What a barcode reader typed beside the fields: an invoice's access key, a product's code, or neither. */
export interface LeituraUsb {
  tipo: 'CHAVE' | 'EAN' | 'OUTRO';
  codigo: string;
}

/** True ends the reading; false lets it go on to the next row. */
type Le = (c: Casca, leitura: LeituraUsb) => boolean | undefined;

type Tela = TelaDeDentro['t'];
/**
 * What a code that is read may do to each screen. The product opens in place of a screen that only shows something
 * (`mostra`), not where work is under way (`trabalha`); from a half-filled `formulario` no code leads away.
 */
const TELAS: Readonly<Record<Tela, 'mostra' | 'trabalha' | 'formulario'>> = {
  pedido: 'trabalha',
  ajudas: 'trabalha',
  setores: 'mostra',
  contagem: 'trabalha',
  cred: 'trabalha',
  etiquetas: 'mostra',
  contas: 'mostra',
  compras: 'mostra',
  produtos: 'mostra',
  'meus-alertas': 'trabalha',
  modulo: 'mostra',
  cadastro: 'formulario',
  editar: 'formulario',
  foto: 'formulario',
  mutirao: 'trabalha',
  cliente: 'formulario',
  'foto-cliente': 'trabalha',
  precificar: 'trabalha',
  promocoes: 'trabalha',
  video: 'trabalha',
  'promocoes-loja': 'trabalha',
  esgotou: 'trabalha',
  'orc-conferir': 'trabalha',
  'orc-salvo': 'trabalha',
  'orc-meus': 'trabalha',
  assistente: 'trabalha',
  pedidos: 'mostra',
  fluxo: 'mostra',
  kardex: 'mostra',
  resumo: 'mostra',
  abastecimento: 'trabalha',
  'modo-tv': 'trabalha',
  cobranca: 'trabalha',
  entregador: 'trabalha',
};

/** Whether a form is open, on the screen or below a register's request. */
const noFormulario = ({ estado }: Casca) => {
  const { sub } = ondeTrabalha(estado);
  return (
    (sub && TELAS[sub.t] === 'formulario') ||
    (sub?.t === 'promocoes-loja' && sub.passo.t === 'editar') ||
    (sub?.t === 'cred' && sub.aberta.tela === 'receber')
  );
};
/** Whether a form is open in a sheet, or in the panel beside a table. */
const noFormularioDaFolha = (c: Casca) =>
  c.raiz.querySelector(':is(.folha, .painel) form') !== null ||
  (porCima(c.estado) !== null && ondeTrabalha(c.estado).folha !== null);
const podeAbrirFicha = (c: Casca) => {
  const { sub } = c.estado;
  return (!sub || TELAS[sub.t] === 'mostra') && podeProdutosTabela(c);
};

/** What the bar below the screen says that the reader opens. It names nothing that would then be refused. */
export const oQueOLeitorAbre = (c: Casca): Marcacao | null => {
  if (noFormulario(c)) return null;
  const nota = podePrecificar(c) && html`chave do DANFE abre a nota`;
  if (!podeAbrirFicha(c)) return nota || null;
  return html`EAN abre a ficha${nota && html` · ${nota}`}`;
};

/**
 * Each reading is offered to these rows from the top: those of the open screen stand before those that open another
 * one.
 */
const LEITURAS: readonly Le[] = [
  c => noFormulario(c) || noFormularioDaFolha(c),
  (c, { tipo, codigo }) => {
    if (tipo !== 'CHAVE' || c.estado.sub?.t !== 'compras') return false;
    c.dentro?.controles.compras?.com(k => {
      // A new record, so that the screen is built anew and begins at its top, where the status line stands.
      mudar(c, { sub: { t: 'compras' }, folha: null, aviso: recado('Leitor: chave do DANFE lida.') });
      k.buscar(codigo);
    });
    return true;
  },
  (c, { tipo, codigo }) => {
    if (tipo !== 'CHAVE' || !podePrecificar(c)) return false;
    deixar(c);
    c.dentro?.controles.precificar?.com(k => {
      mudar(c, { sub: { t: 'precificar' }, folha: null, aviso: recado('Leitor: chave do DANFE lida.') });
      k.abrirChave(codigo);
    });
    return true;
  },
  (c, { tipo, codigo }) => {
    if (tipo !== 'EAN' || c.estado.folha || !podeAbrirFicha(c)) return false;
    c.dentro?.controles.catalogo?.com(k => k.abrirCodigo(codigo, recado(`Leitor: ${codigo}`)));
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

const escrevendo = (c: Casca) =>
  folhaEscreve(c) || c.raiz.querySelector(':is(.folha, .lado) [aria-busy="true"]') !== null;

export const lerNoComputador = (c: Casca, codigo: string) => {
  const leitura = classificarLeitura(codigo);
  if (escrevendo(c) || LEITURAS.some(le => le(c, leitura))) return;
  c.estado.aviso = semDestino(leitura);
  c.desenhar();
};
