import './abastecimento.css';
import type { Campo, ContextoDoControle, PartesDaTela } from '../../casca/contrato';
import { porNome } from '../../kit/acoes';
import { deuCerto, naoDeu } from '../../kit/aviso';
import { ateOFim } from '../../kit/em-curso';
import type { LojaPareada, Porta } from '../../porta/contrato';
import type { ResultadoDaPorta } from '../../porta/resultado';
import { telaAbastecimento } from './abastecimento-visoes';
import { gravarEmCadaLoja, mesmoLink, type PortaDe } from './escrita';
import type { LojaDoAbastecimento, TelaDoAbastecimento } from './estado';
import { escolhaDe, linkDe, planosParaDesfazer, planosParaVincular, SEM_RESPOSTA, semPalavra } from './regras';

export type ContextoDoAbastecimento = Pick<ContextoDoControle, 'casca' | 'desenhar'> & {
  porta: NonNullable<Porta['lojas']>;
  /** The stores of the last listing, for when there is no newer one. */
  listadas(): readonly LojaPareada[];
};

type Escrita = 'vincular' | 'desfazer';
const FEITO: Readonly<Record<Escrita, string>> = { vincular: 'Lojas vinculadas.', desfazer: 'Vínculo desfeito.' };
const MUDOU = 'O vínculo mudou, e nada foi gravado. Confira como está agora.';

/** Which store supplies which. Each of them keeps its own side of the link. */
export const criarControleAbastecimento = ({ casca, porta, listadas, desenhar }: ContextoDoAbastecimento) => {
  /** The screen whose link is being written. It is kept while that lasts, for a person who leaves it and comes back. */
  let gravando: TelaDoAbastecimento | null = null;

  const portaDe: PortaDe = async id => (await porta.daLoja(id)?.abastecimento()) ?? null;

  const perguntar = async ({ id }: LojaDoAbastecimento) => {
    const daLoja = await portaDe(id).catch(() => null);
    return (await daLoja?.ler()) ?? SEM_RESPOSTA;
  };

  const ler = async (loja: LojaDoAbastecimento) => {
    loja.leitura = await perguntar(loja);
  };

  /** From now on the screen shows the link that the stores hold. What the person had chosen is dropped. */
  const mostrarGravado = (tela: TelaDoAbastecimento, lojas: readonly LojaDoAbastecimento[]) => {
    tela.lojas = lojas;
    tela.principal = (lojas.find(l => l.atual) ?? lojas[0])?.id ?? null;
    tela.marcadas = [];
  };

  const lerTodas = async (tela: TelaDoAbastecimento, lojas: readonly LojaDoAbastecimento[]) => {
    await Promise.all(lojas.map(ler));
    mostrarGravado(tela, lojas);
  };

  /** Asks silent stores again, every few seconds. They cannot be chosen, so no tap of the person would ask them. */
  const insistir = async () => {
    const { sub: tela } = casca;
    if (tela?.t !== 'abastecimento') return;
    for (const loja of tela.lojas ?? []) {
      const { leitura: antes } = loja;
      if (tela.enviando || !semPalavra(loja)) continue;
      const leitura = await perguntar(loja);
      if (casca.sub !== tela) return;
      // A write that has begun meanwhile has read this store as well: keep what it found.
      if (semPalavra({ leitura }) || loja.leitura !== antes) continue;
      loja.leitura = leitura;
      desenhar();
    }
  };

  const paraLer = ({ id, nome, atual, physicalSiteId, storeNodeId }: LojaPareada): LojaDoAbastecimento => ({
    id,
    nome,
    atual,
    ref: physicalSiteId && storeNodeId ? { physicalSiteId, storeNodeId, name: nome } : null,
    leitura: SEM_RESPOSTA,
  });

  const abrir = async () => {
    const nova: TelaDoAbastecimento = {
      t: 'abastecimento',
      lojas: null,
      principal: null,
      marcadas: [],
      enviando: false,
      erro: null,
    };
    const tela = gravando ?? nova;
    casca.aba = 'mais';
    casca.sub = tela;
    casca.folha = null;
    casca.aviso = null;
    desenhar();
    if (gravando) return;
    const lojas = (await porta.listar().catch(listadas)).map(paraLer);
    await lerTodas(tela, lojas);
    if (casca.sub === tela) desenhar();
  };

  /**
   * Reads all stores again, and writes only if they still hold what the screen shows. Another phone may have changed
   * the link since: then the person decides again.
   */
  const gravarOVisto = async (
    tela: TelaDoAbastecimento,
    lojas: readonly LojaDoAbastecimento[],
    qual: Escrita,
  ): Promise<ResultadoDaPorta> => {
    const escolha = escolhaDe(tela);
    const vistos = lojas.map(linkDe);
    await Promise.all(lojas.map(ler));
    // A store that does not answer now counts as unchanged. If it would have to be written, the write is refused below.
    if (lojas.some((l, i) => l.leitura.ok && !mesmoLink(linkDe(l), vistos[i] ?? null))) {
      mostrarGravado(tela, lojas);
      return { ok: false, motivo: MUDOU };
    }
    const r = (qual === 'vincular' ? planosParaVincular : planosParaDesfazer)(lojas, escolha);
    return r.ok ? gravarEmCadaLoja(r.planos, portaDe) : r;
  };

  const gravar = async (tela: TelaDoAbastecimento, qual: Escrita) => {
    const { lojas } = tela;
    if (!lojas) return null;
    tela.enviando = true;
    tela.erro = null;
    // Otherwise "Lojas vinculadas." of the last write would stand above an error of this one.
    casca.aviso = null;
    gravando = tela;
    desenhar();
    const fim = await gravarOVisto(tela, lojas, qual);
    if (fim.ok) await lerTodas(tela, lojas);
    gravando = null;
    tela.enviando = false;
    if (fim.ok) casca.aviso = deuCerto(FEITO[qual]);
    else if (casca.sub === tela) tela.erro = fim.motivo;
    else casca.aviso = naoDeu(`Abastecimento: ${fim.motivo}`);
    desenhar();
    return fim;
  };

  /** Calls `faz` with the open screen, unless its link is being written. */
  const naTela = (faz: (tela: TelaDoAbastecimento) => unknown) => {
    if (casca.sub?.t === 'abastecimento' && !casca.sub.enviando) faz(casca.sub);
  };

  const escolher = (como: (tela: TelaDoAbastecimento) => Partial<TelaDoAbastecimento>) =>
    naTela(tela => {
      Object.assign(tela, como(tela), { erro: null });
      desenhar();
    });

  return {
    tela: (tela: TelaDoAbastecimento): PartesDaTela => ({
      corpo: telaAbastecimento(tela),
      titulo: 'Abastecimento',
      subtitulo: `Minhas lojas · ${casca.pessoa?.loja ?? ''}`,
      subtituloPeloFim: true,
      voltar: 'fechar-sub',
    }),
    insistir,
    mudar: ({ dataset, value: principal }: Campo) => {
      if (dataset.campo !== 'ab-principal') return false;
      escolher(({ marcadas }) => ({ principal, marcadas: marcadas.filter(id => id !== principal) }));
      return true;
    },
    clique: porNome<[id?: string]>({
      'ab-abrir': () => void abrir(),
      'ab-marcar': (id = '') =>
        escolher(({ marcadas: m }) => ({ marcadas: m.includes(id) ? m.filter(outra => outra !== id) : [...m, id] })),
      'ab-vincular': () => naTela(tela => ateOFim(gravar(tela, 'vincular'))),
      'ab-desfazer': () => naTela(tela => ateOFim(gravar(tela, 'desfazer'))),
    }),
  };
};
