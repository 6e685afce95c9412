/*
 * Answers the stock screens from memory, in the shapes that `PortaDoEstoque` asks for. Sectors,
 * products and waiting labels live in the shared demo data, so a price change shows up in later
 * lookups and label lists; only the counted totals belong to this instance. A raise leaves the
 * till's price alone until its label is confirmed, through either confirming method, while other
 * prices apply at once.
 */
import type { DadosDaDemo } from '../../demonstracao/dados';
import { DONA_DEMO } from '../../demonstracao/pessoas';
import { paraBusca } from '../../kit/para-busca';
import { milesimos } from '../../kit/quantidade';
import type { PortaDoEstoque, Setor } from './contrato';

export interface OpcoesDoEstoqueDemo {
  /** The store has a label printer that takes labels from the app. */
  etiquetadora?: boolean;
}

const HORA = 3_600_000;

/** The demo's count, prices and shelf labels. As at a real store, a price that goes up waits for its new label. */
export const criarEstoqueDemonstracao = (
  { agora, estoque }: DadosDaDemo,
  { etiquetadora = false }: OpcoesDoEstoqueDemo,
) => {
  const { procurar, doProduto, doCodigo, setores, etiquetas, reducoes, mudarPreco, trocarEtiqueta } = estoque;
  const contados = new Map<string, number>();

  return {
    setores: async () => [...setores.values()],
    iniciarSetor: async setor => {
      // A sector that already has a `countId` keeps it, so opening it again goes on with the
      // totals counted under that id.
      const { id, countId = `demo-count-${id}` } = setor;
      const detalhe = `${DONA_DEMO} · nesta demonstração`;
      const iniciado: Setor = { ...setor, countId, situacao: 'CONTANDO', detalhe };
      setores.set(id, iniciado);
      return iniciado;
    },
    encerrarSetor: async setor => {
      const detalhe = 'Conferência salva · sem ajuste de saldo';
      setores.set(setor.id, { ...setor, situacao: 'ENCERRADO', detalhe });
    },
    contar: async (countId, productId, delta) => {
      // The pair is written as JSON so that two different pairs of ids cannot run together into
      // one key.
      const chave = JSON.stringify([countId, productId]);
      // The total stops at zero: with 2 counted, a delta of -5 leaves 0, and the next +1 gives 1.
      const total = Math.max(0, milesimos((contados.get(chave) ?? 0) + delta));
      contados.set(chave, total);
      return total;
    },

    produto: async codigo => {
      const achado = doCodigo(codigo);
      return achado ? { ...achado } : null;
    },
    buscarProdutos: async texto => {
      const termo = paraBusca(texto);
      const achados = procurar(p => [p.codigo, p.sku].includes(texto.trim()) || paraBusca(p.descricao).includes(termo));
      return achados.map(p => ({ ...p }));
    },

    alterarPreco: async (productId, preco, como) => {
      const [unidade] = doProduto(productId);
      if (!unidade) return { ok: false, motivo: 'Produto não encontrado.' };
      // The pattern lets "0.00" through, so zero is refused separately. A decimal comma or a third
      // decimal fails the pattern.
      if (!/^\d{1,7}(\.\d{1,2})?$/.test(preco) || Number(preco) === 0) return { ok: false, motivo: 'Preço inválido.' };
      // Both old prices are read before `mudarPreco` runs, for the answer has to tell what applied
      // until now.
      const noCaixa = unidade.preco;
      const antes = unidade.catalogPrice ?? noCaixa;
      const depois = Number(preco).toFixed(2);
      const aumento = mudarPreco(productId, depois, como.printLabel);
      const printJob = aumento && como.printLabel ? { jobId: `demo-etq-${productId}`, state: 'PENDENTE' } : null;
      const priceNow = aumento ? noCaixa : depois;
      return { ok: true, data: { antes, depois, approved: true, priceNow, holding: aumento, printJob } };
    },

    etiquetas: {
      pendentes: async () => {
        const items = [...etiquetas.values()].map(({ desde, ...e }) => ({
          ...e,
          presentationId: null,
          description: doProduto(e.productId)[0]?.descricao ?? '',
          waitingHours: (agora().getTime() - desde) / HORA,
        }));
        // `holding` counts raises only; `pending` adds the reductions, so 2 raises and 1 reduction
        // give 3.
        return { holding: items.length, pending: items.length + reducoes.size, printer: etiquetadora, items };
      },
      confirmar: async itens => {
        // The filter does the work as well as the counting: `trocarEtiqueta` puts each price in
        // force and tells whether a label was waiting.
        const confirmed = itens.filter(i => trocarEtiqueta(i.productId)).length;
        return { ok: true, data: { confirmed, pending: etiquetas.size } };
      },
      imprimir: async itens => {
        const data = { queued: 0, already: 0, skipped: 0 };
        for (const { productId, presentationId } of itens) {
          const e = etiquetas.get(productId);
          if (!e || presentationId) data.skipped++;
          else if (e.printJob === 'PENDENTE') data.already++;
          else {
            // Marked on the stored label itself, so the same product twice in one call is queued
            // once and then counted in `already`.
            e.printJob = 'PENDENTE';
            data.queued++;
          }
        }
        return { ok: true, data };
      },
    },
    confirmarEtiqueta: async codigo => {
      const p = doCodigo(codigo);
      // Has to run before `data` is built: `priceNow` and `pending` must show the state after the
      // swap. An unknown code swaps nothing and still gets an `ok` answer, with `found` false.
      const confirmed = p !== undefined && trocarEtiqueta(p.productId);
      const inForceAt = confirmed ? 'AGORA' : null;
      const data = {
        found: p !== undefined,
        confirmed,
        priceNow: p?.preco ?? null,
        inForceAt,
        pending: etiquetas.size,
      };
      return { ok: true, data };
    },
  } satisfies PortaDoEstoque;
};
