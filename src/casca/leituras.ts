import { naoDeu, recado } from '../kit/aviso';
import { chaveDeAcesso } from '../kit/codigos';
import { html, type Marcacao } from '../kit/marcacao';
import type { Casca } from './casca';
import type { TelaDeDentro } from './contrato';
import { folhaEscreve, mudar } from './estado';
import { podePrecificar, podeProdutosTabela } from './permissoes';
import { ondeTrabalha, sobreTrabalho } from './por-cima';

/** What a USB reader typed beside the fields: an invoice's access key, a product's code, or neither. */
export interface LeituraUsb {
  tipo: 'CHAVE' | 'EAN' | 'OUTRO';
  codigo: string;
}

/** True ends the reading; false lets it go on to the next row. */
type Le = (c: Casca, leitura: LeituraUsb) => boolean | undefined;

type Tela = TelaDeDentro['t'];
/**
 * A product that is read takes the place of a screen that only shows. On others something is under way, and from a
 * half-filled form no code leads away.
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

/** Also one that is to come back once a register is answered. */
const noFormulario = ({ estado }: Casca) => {
  const { sub } = ondeTrabalha(estado);
  return (
    (sub && TELAS[sub.t] === 'formulario') ||
    (sub?.t === 'promocoes-loja' && sub.passo.t === 'editar') ||
    (sub?.t === 'cred' && sub.aberta.tela === 'receber')
  );
};
/** In a sheet, or in the panel beside a table. */
const noFormularioDaFolha = (c: Casca) =>
  c.raiz.querySelector(':is(.folha, .painel) form') !== null ||
  (sobreTrabalho(c) && ondeTrabalha(c.estado).folha !== null);
const podeAbrirFicha = (c: Casca) => {
  const { sub } = c.estado;
  return (!sub || TELAS[sub.t] === 'mostra') && podeProdutosTabela(c);
};

/** What the bar below says of the reader; nothing that it would then refuse. */
export const oQueOLeitorAbre = (c: Casca): Marcacao | null => {
  if (noFormulario(c)) return null;
  const nota = podePrecificar(c) && html`chave do DANFE abre a nota`;
  if (!podeAbrirFicha(c)) return nota || null;
  return html`EAN abre a ficha${nota && html` · ${nota}`}`;
};

/** Who takes a reading. Rows of the open screen stand before those that open another. */
const LEITURAS: readonly Le[] = [
  c => noFormulario(c) || noFormularioDaFolha(c),
  (c, { tipo, codigo }) => {
    if (tipo !== 'CHAVE' || c.estado.sub?.t !== 'compras') return false;
    c.dentro?.controles.compras?.com(k => {
      // Built anew, with the status line above it.
      mudar(c, { sub: { t: 'compras' }, folha: null, aviso: recado('Leitor: chave do DANFE lida.') });
      k.buscar(codigo);
    });
    return true;
  },
  (c, { tipo, codigo }) => {
    if (tipo !== 'CHAVE' || !podePrecificar(c)) return false;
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
