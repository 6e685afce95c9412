import { esc, html, type Marcacao } from '../../kit/marcacao';
import { svg } from '../../kit/visoes';
import type { EstadoDoEntregador, EstadoSemRota } from './estado';
import type { ItemDaParada } from './modelo';

/** One of three figures side by side. */
export const figura = (valor: Marcacao, rotulo: Marcacao): Marcacao =>
  html`<span class="em-linhas"><b class="figura">${valor}</b><small>${rotulo}</small></span>`;

/** The mark of what is complete or done. */
export const CERTO = svg('aprovar', html`class="certo"`);

export const tudoPronto = (oque: Marcacao, como: Marcacao): Marcacao => html`
  <div class="tudo-pronto">${CERTO}<p class="em-linhas"><b class="forte estado">${oque}</b><small>${como}</small></p></div>`;

/** A product's name and how it is packed. The packing is never broken over two lines. */
export const produto = ({ descricao, apresentacao }: ItemDaParada): Marcacao =>
  html`${esc(descricao)}${apresentacao && html` · <span class="inteiro">${esc(apresentacao)}</span>`}`;

/** Which action waits for the store's answer, if any. In the demo there is no store to wait for. */
type Ocupacao = { demonstracao: true } | Pick<EstadoSemRota, 'demonstracao' | 'ocupado'>;

/** For buttons that need no answer of the store: they work on while another one waits for it. */
const LIVRE: Ocupacao = { demonstracao: false, ocupado: null };

/** A button whose tap needs the store's answer. Until that comes it says so, and takes no second tap. */
export const botaoQueEspera = (e: Ocupacao, acao: string, rotulo: Marcacao, classe = html`b largo`): Marcacao => html`
  <button type="button" class="${classe}" data-acao="${esc(acao)}"${espera(e, acao)}>${esperando(e, acao) ? html`Confirmando…` : rotulo}</button>`;

/** The button that sends a form and waits for the store's answer. It may stand outside the form. */
export const enviarQueEspera = (e: Ocupacao, form: string, rotulo: Marcacao): Marcacao => html`
  <button type="submit" form="${esc(form)}" class="b largo seguinte"${espera(e, form)}>${esperando(e, form) ? html`Confirmando…` : rotulo}</button>`;

const esperando = (e: Ocupacao, oque: string) => !e.demonstracao && e.ocupado === oque;
const espera = (e: Ocupacao, oque: string) =>
  !e.demonstracao && e.ocupado && html` disabled${esperando(e, oque) && html` aria-busy="true"`}`;

/** Asks the manager, or asks what they have decided. A request that was denied or has expired may be made again. */
export const pedidoAoGerente = (e: EstadoSemRota, acao: string, rotulo: Marcacao, classe?: Marcacao): Marcacao =>
  e.pedido?.state === 'PENDING'
    ? botaoQueEspera(e, 'en-consultar-aprovacao', html`Consultar aprovação do gerente`, classe)
    : botaoQueEspera(e, acao, rotulo, classe);

interface Passo {
  acao: string;
  rotulo: Marcacao;
  /** A few small words above the label. */
  antes?: Marcacao;
}

/** The next step of the day, whichever screen is open; null once the day is closed. */
export const passoSeguinte = ({ rota }: EstadoDoEntregador): Passo | null => {
  if (rota.estado === 'ENCERRADA') return null;
  if (rota.estado === 'ABERTA') return { acao: 'en-carga', rotulo: html`Conferir a carga` };
  if (rota.estado === 'LIBERADA') return { acao: 'en-abrir', rotulo: html`Abrir o dia e conferir a carga` };
  const proxima = rota.paradas.find(p => p.situacao === 'PENDENTE' && p.envioPendente?.recusa !== null);
  return proxima
    ? { acao: `en-parada:${proxima.id}`, antes: html`Próxima parada`, rotulo: esc(proxima.cliente) }
    : { acao: 'en-encerrar', rotulo: html`Encerrar o dia` };
};

/** The large button with the day's next step. It stays in reach while the screen scrolls. */
export const peDoPasso = (e: EstadoDoEntregador): Marcacao | null => {
  const passo = passoSeguinte(e);
  return (
    passo &&
    html`<footer class="ao-pe">${botaoQueEspera(
      passo.acao === 'en-encerrar' ? e : LIVRE,
      passo.acao,
      html`<span class="em-linhas">${passo.antes && html`<small class="antes">${passo.antes}</small>`}<span>${passo.rotulo}</span></span>${passo.antes && svg('voltar', html`class="adiante"`)}`,
      html`b largo seguinte`,
    )}</footer>`
  );
};
