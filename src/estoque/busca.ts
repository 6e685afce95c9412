/*
 * Runs the product search that opens as a sheet over the count screen. State lives in one search
 * object inside `estado.folha`: opening creates it, searching fills it and redraws, and an answer
 * counts only while that object and its term are still current.
 */
import type { ContextoDoControle } from '../casca/contrato';
import { fraseDaFalha } from '../porta/resultado';
import type { PortaDoEstoque } from './contrato';
import type { BuscaDaColeta } from './estado';

type Contexto = Pick<ContextoDoControle, 'estado' | 'desenhar' | 'raiz'> & {
  porta: Pick<PortaDoEstoque, 'buscarProdutos'>;
};

/** Typed where a code goes, this can only be part of a name. */
export const pareceNome = (texto: string): boolean => /\p{L}/u.test(texto) && (/\s/.test(texto) || !/\d/.test(texto));

/** The sheet that finds a product by name over the count screen. */
export const criarBusca = ({ estado, desenhar, raiz, porta }: Contexto) => {
  const procurar = async (b: BuscaDaColeta, termo: string) => {
    Object.assign(b, { termo, carregando: true, erro: null });
    desenhar();
    // An answer may arrive after the sheet was closed, reopened or given another term. Comparing
    // the object itself tells a reopened sheet from the old one, even with the same term.
    const aberta = () => estado.folha?.t === 'busca-coleta' && estado.folha.b === b && b.termo === termo;
    try {
      const itens = (await porta.buscarProdutos?.(termo)) ?? [];
      if (aberta()) b.itens = itens;
    } catch (falha) {
      if (aberta()) b.erro = fraseDaFalha(falha, 'A loja não respondeu à busca. Tente de novo.');
    }
    // A stale search must not switch off the loading mark of the one that replaced it.
    if (!aberta()) return;
    b.carregando = false;
    desenhar();
  };

  return {
    abrir: (texto: string) => {
      if (!porta.buscarProdutos) return;
      const termo = texto.trim();
      const b: BuscaDaColeta = { termo, itens: null, carregando: false, erro: null };
      estado.folha = { t: 'busca-coleta', b };
      if (termo) return void procurar(b, termo);
      desenhar();
      // The field exists only once the sheet is drawn, so the focus comes after `desenhar`.
      raiz.querySelector<HTMLInputElement>('form[data-form="busca-coleta"] input')?.focus();
    },
    enviar: (texto: string) => {
      const termo = texto.trim();
      // Ignored while a search is running, and so is an empty term.
      if (termo && estado.folha?.t === 'busca-coleta' && !estado.folha.b.carregando)
        void procurar(estado.folha.b, termo);
    },
  };
};
