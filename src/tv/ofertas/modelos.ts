import { compararNomes } from '../../kit/comparar-nomes';
import { esc, html, type Marcacao } from '../../kit/marcacao';
import { telaV1 } from './modelos/v1';
import { telaV3 } from './modelos/v3';
import { telaV4 } from './modelos/v4';
import { telaV5 } from './modelos/v5';
import { telaV6 } from './modelos/v6';
import { raiz } from './pecas';
import type { ImagemNaTela, Loja, Modelo, OfertaNaTela, TelaDeOfertas, Tema } from './tela';
import { misto, type Pagina } from './textos';

// From the screen record to the markup of one page. The same record gives the same text, whatever the second:
// the player replaces the screen only when that text is another.

/** V4 takes the offers that end within a day. */
export const RELAMPAGO_MS = 86_400_000;

export interface TelaDesenhada {
  html: Marcacao;
  w: number;
  h: number;
}

export interface PaginaDesenhada extends TelaDesenhada {
  paginas: number;
  modelo: Modelo;
  /** Offers in force; with none, the screen shows no price. */
  total: number;
  porTela: number;
  telasDeOfertas: number;
}

/** The offers in force, in the order of the screens. Without a flash offer V4 gives way to V1. */
export const ofertasDoModelo = (t: TelaDeOfertas): { modelo: Modelo; lista: OfertaNaTela[] } => {
  const lista = t.ofertas.filter(
    o => (o.inicio === null || o.inicio <= t.agora) && (o.fim === null || t.agora < o.fim),
  );
  if (t.modelo !== 'V4') return { modelo: t.modelo, lista };
  const fim = (o: OfertaNaTela) => o.fim ?? Number.POSITIVE_INFINITY;
  const relampago = lista
    .filter(o => fim(o) - t.agora <= RELAMPAGO_MS)
    .sort((a, b) => fim(a) - fim(b) || compararNomes(a.nome, b.nome));
  return relampago.length ? { modelo: 'V4', lista: relampago } : { modelo: 'V1', lista };
};

const DE_FABRICA: Record<Modelo, string> = { V1: '4', V2: '4', V3: '12', V4: '1', V5: '7', V6: '4' };

/** How much a screen of the model holds: as it was set, where that can be shown. */
const porTelaDe = (t: TelaDeOfertas, modelo: Modelo): string => {
  const valor = t.modelo === 'V4' && modelo === 'V1' ? '4' : String(t.porTela[modelo]);
  return valor === 'LISTA' || /^[1-9]\d?$/.test(valor) ? valor : DE_FABRICA[modelo];
};

export const paginasDaTv = (t: TelaDeOfertas): { modelo: Modelo; pgs: OfertaNaTela[][]; n: number; total: number } => {
  const { modelo, lista } = ofertasDoModelo(t);
  const porTela = porTelaDe(t, modelo);
  const n = porTela === 'LISTA' ? (modelo === 'V6' ? 10 : 8) : Number(porTela);
  const pgs = Array.from({ length: Math.ceil(lista.length / n) }, (_, i) => lista.slice(i * n, (i + 1) * n));
  return { modelo, pgs, n, total: lista.length };
};

const tamanho = (emPe: boolean) => (emPe ? { w: 1080, h: 1920 } : { w: 1920, h: 1080 });

/** A screen without any price. */
export const telaNeutra = (
  loja: Loja,
  tema: Tema,
  emPe: boolean,
  texto: string,
  corDaTela: string | null = null,
  imagens: readonly ImagemNaTela[] | null = null,
): TelaDesenhada => {
  const { w, h } = tamanho(emPe);
  const conteudo = html`<span class="logo">${esc(loja.sigla)}</span><b>${esc(loja.nome)}</b><span>${esc(texto)}</span>`;
  const r = { tema, cor: corDaTela, imagens: imagens ?? [] };
  return { html: raiz(emPe ? 'neutra em-pe' : 'neutra', r, w, h, conteudo), w, h };
};

/** What stands around the offers video: the player draws on its canvas. */
export const molduraDoVideo = (
  loja: Loja,
  tema: Tema,
  emPe: boolean,
  corDaTela: string | null = null,
): TelaDesenhada => {
  const { w, h } = tamanho(emPe);
  const conteudo = html`<div class="lado"><span class="logo">${esc(loja.sigla)}</span><b>${esc(loja.nome)}</b></div>
    <canvas width="1080" height="1920"></canvas><div class="lado"></div>`;
  return { html: raiz(emPe ? 'tv-video em-pe' : 'tv-video', { tema, cor: corDaTela }, w, h, conteudo), w, h };
};

const pagina = (t: TelaDeOfertas, modelo: Modelo, p: Pagina, todas: readonly OfertaNaTela[]): Marcacao => {
  switch (modelo) {
    case 'V1':
    case 'V2':
      return telaV1(t, p, modelo);
    case 'V3':
      return telaV3(t, p);
    case 'V4':
      return telaV4(t, p);
    case 'V5':
      return telaV5(t, p);
    case 'V6':
      return telaV6(t, p, todas);
  }
};

/** One screen of the record. `numero` may be any whole number: it goes round the pages. */
export const desenharTv = (t: TelaDeOfertas, numero: number): PaginaDesenhada => {
  const { modelo, pgs, n, total } = paginasDaTv(t);
  const emPe = modelo === 'V6';
  const paginas = pgs.length;
  const indice = ((numero % paginas) + paginas) % paginas;
  const ofertas = pgs[indice];
  if (!ofertas) {
    const texto = t.mostrar === 'DESTAQUES' ? 'Nenhum destaque no momento' : 'Nenhuma oferta no momento';
    const neutra = telaNeutra(t.loja, t.tema, emPe, texto, t.cor, t.imagens);
    return { ...neutra, paginas: 1, modelo, total, porTela: n, telasDeOfertas: 0 };
  }
  const p: Pagina = { ofertas, indice, paginas, porTela: porTelaDe(t, modelo), misto: misto(t, ofertas) };
  return {
    html: pagina(t, modelo, p, ([] as OfertaNaTela[]).concat(...pgs)),
    ...tamanho(emPe),
    paginas,
    modelo,
    total,
    porTela: n,
    telasDeOfertas: paginas,
  };
};
