import './abastecimento.css';
import type { Campo, ContextoDoControle, PartesDaTela } from '../../casca/contrato';
import { porNome } from '../../kit/acoes';
import { deuCerto, naoDeu } from '../../kit/aviso';
import type { LojaPareada, Porta } from '../../porta/contrato';
import { telaAbastecimento } from './abastecimento-visoes';
import { gravarEmCadaLoja, type PortaDe } from './escrita';
import type { LojaDoAbastecimento, TelaDoAbastecimento } from './estado';
import { escolhaDe, planosParaDesfazer, planosParaVincular, SEM_RESPOSTA, semPalavra } from './regras';

export type ContextoDoAbastecimento = Pick<ContextoDoControle, 'estado' | 'desenhar' | 'ateOFim'> & {
  porta: NonNullable<Porta['lojas']>;
  /** The stores of the last listing, for when there is no newer one. */
  listadas(): readonly LojaPareada[];
};

type Escrita = 'vincular' | 'desfazer';
const FEITO: Readonly<Record<Escrita, string>> = { vincular: 'Lojas vinculadas.', desfazer: 'Vínculo desfeito.' };

/** Which store supplies which. Each of them keeps its own side of the link. */
export const criarControleAbastecimento = ({ estado, porta, listadas, desenhar, ateOFim }: ContextoDoAbastecimento) => {
  /** The screen whose link is being written. That goes on when the screen is left, and whoever comes back finds it. */
  let gravando: TelaDoAbastecimento | null = null;

  const portaDe: PortaDe = async id => (await porta.daLoja(id)?.abastecimento()) ?? null;

  const perguntar = async ({ id }: LojaDoAbastecimento) => {
    const daLoja = await portaDe(id).catch(() => null);
    return (await daLoja?.ler()) ?? SEM_RESPOSTA;
  };

  const ler = async (loja: LojaDoAbastecimento) => {
    loja.leitura = await perguntar(loja);
  };

  /** The screen shows what is stored from now on. Where that is nothing, nothing is chosen yet. */
  const lerTodas = async (tela: TelaDoAbastecimento, lojas: readonly LojaDoAbastecimento[]) => {
    await Promise.all(lojas.map(ler));
    tela.lojas = lojas;
    tela.principal = (lojas.find(l => l.atual) ?? lojas[0])?.id ?? null;
    tela.marcadas = [];
  };

  /** A store whose side is not known cannot be chosen, so no tap would ever ask it again. */
  const insistir = async () => {
    const { sub: tela } = estado;
    if (tela?.t !== 'abastecimento') return;
    for (const loja of tela.lojas ?? []) {
      const { leitura: antes } = loja;
      if (tela.enviando || !semPalavra(loja)) continue;
      const leitura = await perguntar(loja);
      if (estado.sub !== tela) return;
      // A write that began meanwhile has read it too, and knows better.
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
    estado.aba = 'mais';
    estado.sub = tela;
    estado.folha = null;
    estado.aviso = null;
    desenhar();
    if (gravando) return;
    const lojas = (await porta.listar().catch(listadas)).map(paraLer);
    await lerTodas(tela, lojas);
    if (estado.sub === tela) desenhar();
  };

  const gravar = async (tela: TelaDoAbastecimento, qual: Escrita) => {
    const { lojas } = tela;
    if (!lojas) return;
    tela.enviando = true;
    tela.erro = null;
    // How the last one went would stand above this one's error.
    estado.aviso = null;
    gravando = tela;
    desenhar();
    const escolha = escolhaDe(tela);
    // One may have fallen silent, or been linked elsewhere, since the screen was opened.
    await Promise.all([escolha.principal, ...escolha.abastecidas].map(l => l && ler(l)));
    const r = (qual === 'vincular' ? planosParaVincular : planosParaDesfazer)(lojas, escolha);
    const fim = r.ok ? await gravarEmCadaLoja(r.planos, portaDe) : r;
    if (fim.ok) await lerTodas(tela, lojas);
    gravando = null;
    tela.enviando = false;
    if (fim.ok) estado.aviso = deuCerto(FEITO[qual]);
    else if (estado.sub === tela) tela.erro = fim.motivo;
    else estado.aviso = naoDeu(`Abastecimento: ${fim.motivo}`);
    desenhar();
  };

  /** On the open screen, unless it is being written. */
  const naTela = (faz: (tela: TelaDoAbastecimento) => unknown) => {
    if (estado.sub?.t === 'abastecimento' && !estado.sub.enviando) faz(estado.sub);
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
      subtitulo: `Minhas lojas · ${estado.pessoa?.loja ?? ''}`,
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
