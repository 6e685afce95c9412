import { corNaTv } from '../kit/cor-na-tv';
import { dataHora, doisDigitos } from '../kit/dia';
import { esc, html, type Marcacao, type Parte } from '../kit/marcacao';
import { plural, quantidade } from '../kit/quantidade';
import { reais } from '../kit/reais';
import { moldura, OLHO_FECHADO } from '../kit/tracos';
import type { CaixaDaTv, Dinheiro, LojaDaTv, PainelDaTv, Percentual } from './contrato';

// What the screens of one store and of all of them are made of.

/** What may change on the screen between two answers of the cloud. */
export interface Momento {
  /** The TV's clock, for its header alone: it may be wrong. */
  agora: Date;
  /** When the figures came. */
  atualizadoEm: Date;
  semConexao: boolean;
  lojaAtual: number;
}

export const MARCA = html`<svg class="marca" viewBox="0 0 64 56" aria-hidden="true"><path fill="#fff" d="M32 2l30 52H47L32 28 17 54H2z"/><path fill="#b9e769" d="M32 35l11 19H21z"/></svg>`;
export const SEM_REDE = html`<path d="M2.5 9.2a14 14 0 0 1 4.7-3M10.6 5.1a14 14 0 0 1 10.9 4.1M6 12.9a9 9 0 0 1 3.6-2.2M14.6 10.8a9 9 0 0 1 3.4 2.1M9.4 16.4a4.3 4.3 0 0 1 5.2 0M12 19.8h.01M4 3l16 17.5"/>`;

export const inteiro = (n: number): Marcacao => esc(quantidade(n));
export const hhmm = (instante: Date | string): Marcacao => esc(dataHora(instante).slice(11));
const ddmm = (instante: Date) => esc(dataHora(instante).slice(0, 5));
const hhmmss = (instante: Date) => html`${hhmm(instante)}:${esc(doisDigitos(instante.getSeconds()))}`;

export const vendas = (n: number): Marcacao => plural(n, html`venda`);
export const maisCaixas = (n: number): Marcacao => html`+${plural(n, html`caixa`)}`;

/** Past midnight a TV without a connection still shows the day before, and says so. */
export const vendasDoDia = ({ agora, atualizadoEm, semConexao }: Momento): Marcacao => {
  const dia = ddmm(atualizadoEm);
  return semConexao && dia !== ddmm(agora) ? html`Vendas em ${dia}` : html`Vendas hoje`;
};

/** A store that never answered has no figures: a zero would say that it sold nothing. */
export const ouTraco = ({ temDados }: LojaDaTv, texto: Marcacao): Marcacao => (temDados ? texto : html`—`);

export const nomeCaixa = (numero: string): Marcacao => esc(/^\d/.test(numero) ? `Caixa ${numero}` : numero);

export const variacao = (pct: number): Marcacao => html`${pct < 0 ? html`▼` : html`▲`} ${esc(Math.abs(pct))}%`;
export const porCento = (pct: Percentual): Marcacao => (pct === null ? html`—` : html`${esc(pct)}%`);
export const desce = (pct: Percentual) => pct !== null && pct < 0 && html` desce`;

export const dinheiro = (valor: Dinheiro | undefined): Marcacao => reais(valor ?? '');

/** Longer amounts get smaller letters: R$ 1.234.567,89 has the room that R$ 18.452,90 has. */
export const classeValor = (valor: Dinheiro | undefined): Marcacao => {
  const letras = dinheiro(valor).length;
  return letras < 13 ? html`valor` : html`valor passo-${esc(Math.min(3, letras - 12))}`;
};

/** The bar that shows how full a drawer is; the TV's loop (tv.ts) sets its width. */
export const trilho = (pct: Percentual): Marcacao =>
  html`<i class="trilho"><i data-largura="${esc(Math.max(0, Math.min(100, pct ?? 0)))}"></i></i>`;

export const classeCaixa = ({ estado, aprovar, sangria }: CaixaDaTv): Marcacao => {
  const situacao = estado === 'FECHADO' ? 'fechado' : estado === 'PENDENCIA' || aprovar > 0 ? 'atencao' : 'normal';
  const gaveta = { OK: '', ALERTA: ' gaveta-alerta', LIMITE: ' gaveta-limite' }[sangria?.nivel ?? 'OK'];
  return esc(situacao + gaveta);
};

const tagsDoCaixa = ({ aprovar, sangria }: CaixaDaTv): Marcacao =>
  html`${
    sangria?.nivel === 'LIMITE' &&
    html`<i class="tag limite">Sangria${sangria.sugerido && html`<span class="por-extenso"> ${reais(sangria.sugerido)}</span>`}</i>`
  }${aprovar > 0 && html`<i class="tag">Aprovar</i>`}`;

/** The surname is an element of its own, for a narrow card shows the first name only. */
const operador = (nome: string | null): Marcacao => {
  const [primeiro = '', ...outros] = (nome ?? '').split(' ');
  return html`<span class="operador">${esc(primeiro)}<span class="sobrenome"> ${esc(outros.join(' '))}</span></span>`;
};

/**
 * A register's name, and what stands between the name and the sales. That is filled from the right as far as there is
 * room: the cashier is the first to be left out.
 */
export const nomeDoCaixa = (caixa: CaixaDaTv, mais: Parte): Marcacao => html`
    <i class="ponto"></i><b class="nome">${nomeCaixa(caixa.numero)}</b>
    <span class="ao-lado">${tagsDoCaixa(caixa)}${mais}${operador(caixa.operador)}</span>`;

/**
 * A store's name that loses its beginning where it is too long: in a chain all names begin alike, and the end tells
 * which store it is.
 */
export const peloFim = (nome: string): Marcacao => html`<span class="pelo-fim"><bdi>${esc(nome)}</bdi></span>`;

/** How many words all names begin with, as long as what remains of each is still a name: "1" or "B" is none. */
const palavrasEmComum = (nomes: readonly string[][]): number => {
  const [primeiro = []] = nomes;
  let n = primeiro.findIndex((palavra, i) => nomes.some(nome => nome[i] !== palavra));
  if (nomes.some(nome => nome.length <= n)) return 0;
  while (n > 0 && nomes.some(nome => /^(\d+|..?)$/.test(nome[n] ?? ''))) n--;
  return Math.max(0, n);
};

/** The stores' names without the words that all of them begin with: side by side these need not be repeated. */
export const nomesDasLojas = (lojas: readonly LojaDaTv[]): Marcacao[] => {
  const nomes = lojas.map(l => l.nome.split(' '));
  const n = palavrasEmComum(nomes);
  return nomes.map(nome =>
    n ? html`<span class="seu-nome">${esc(nome.slice(n).join(' '))}</span>` : peloFim(nome.join(' ')),
  );
};

export const abertos = ({ caixasAbertos, caixasTotal }: Pick<LojaDaTv, 'caixasAbertos' | 'caixasTotal'>): Marcacao =>
  html`${inteiro(caixasAbertos)} de ${inteiro(caixasTotal)}`;

export const semResposta = ({ semRespostaDesde }: LojaDaTv): Marcacao =>
  html`Loja sem resposta${semRespostaDesde && html` desde ${hhmm(semRespostaDesde)}`}`;

export const topo = (titulo: Marcacao, abaixo: Parte, { tv }: PainelDaTv, m: Momento): Marcacao => html`
  <header class="topo">
    ${MARCA}
    <div class="lugar"><h1 class="titulo">${titulo}</h1>${abaixo}</div>
    ${tv.oculto && html`<span class="oculto" title="valores ocultos">${moldura(OLHO_FECHADO)}</span>`}
    ${
      m.semConexao
        ? html`<p class="vivo parado">${moldura(SEM_REDE)}Sem conexão · ${hhmmss(m.atualizadoEm)}</p>`
        : html`<p class="vivo"><i></i>Ao vivo · ${hhmmss(m.atualizadoEm)}</p>`
    }
    <time class="hora">${hhmm(m.agora)}</time>
  </header>`;

export const alterna = ({ tv, lojas }: PainelDaTv): boolean => tv.modo === 'ALTERNAR' && lojas.length > 1;
export const ladoALado = ({ tv, lojas }: PainelDaTv): boolean => tv.modo === 'LADO' && lojas.length > 1;

export const pe = (painel: PainelDaTv, { lojaAtual }: Momento): Marcacao => html`
  <footer class="pe">
    ${
      alterna(painel) &&
      html`<ol class="voltas">${nomesDasLojas(painel.lojas).map(
        (nome, i) =>
          html`<li class="volta ${corNaTv(i)}${i === lojaAtual && html` atual`}">${nome}${i === lojaAtual && html`<i data-barra></i>`}</li>`,
      )}</ol>`
    }
    <p class="casa">${MARCA}ARUVÉ Nuvem · Modo TV</p>
  </footer>`;
