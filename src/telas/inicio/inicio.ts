import './inicio.css';
import type { ContextoDoControle } from '../../casca/contrato';
import { porNome } from '../../kit/acoes';
import { consultarAoVivo } from '../../kit/ao-vivo';
import { type Aviso, deuCerto, naoDeu } from '../../kit/aviso';
import { inicioDuasColunas } from '../../kit/dia-da-loja';
import { html, type Marcacao, VAZIO } from '../../kit/marcacao';
import { fraseDaSangria, quadroSangria, textoDaSangriaNova } from '../../kit/sangria';
import { criarSequencia } from '../../kit/vez';
import type { Porta } from '../../porta/contrato';
import { caixasDaSangria, sangriaPedeAviso, visaoInicio } from '../../porta/funcoes';
import { FalhaDaLoja, falhaApp, recusadaDeVez } from '../../porta/resultado';
import type { FolhaDoInicio } from './estado';
import { inicioLendo, partesInicio } from './inicio-visoes';
import { folhaCaixa } from './resumo-visoes';

export type ContextoDoInicio = Pick<ContextoDoControle, 'estado' | 'agora' | 'desenhar' | 'levantarToast'> & {
  porta: Pick<Porta, 'painel' | 'resumoCaixa' | 'reconectar'>;
  /** A register's name, with its store's before it while all stores are shown together. */
  comLoja(caixa: string): string;
};

const SEM_RESPOSTA = 'Sem resposta da loja agora. Tentando de novo…';
const REVOGADO = 'Este celular está bloqueado ou teve o acesso excluído na Dervona.';
const SEM_DIA = html`<p class="nota">O dia da loja não aparece no seu perfil. Suas funções estão nas outras abas.</p>`;

export const criarControleInicio = (ctx: ContextoDoInicio) => {
  const { estado, porta, desenhar } = ctx;
  /** The store keeps the panel from this person for as long as the login lasts. */
  let recusado = false;
  /** What the status line says about the store being out of reach; the next panel takes it back. */
  let queixa: Aviso | null = null;
  /** What the status line said when a reading last failed. */
  let jaDito: Aviso | null = null;
  let pararConsulta: (() => void) | null = null;
  /** The register that a notice leads to: opened by the next panel, while the person waits on the Home. */
  let procurado: string | null = null;
  const { novaVez, descartarAntigas } = criarSequencia();

  const podePainel = () => !recusado && estado.pessoa?.painel !== false;
  const visao = () => visaoInicio(estado.pessoa);

  // ---- reading the panel ----

  const queixaNaTela = () => queixa !== null && estado.aviso === queixa;

  const queixar = (frase: string) => {
    queixa = naoDeu(frase);
    estado.aviso = queixa;
  };

  /** "Sem resposta" right after "Aprovado" would read as its denial: the next reading may say it. */
  const haNovidade = () => {
    const nova = estado.aviso !== null && estado.aviso !== jaDito && !queixaNaTela();
    jaDito = estado.aviso;
    return nova;
  };

  const respondeu = () => {
    // The person asked for it: the reconnection itself tells how it ended.
    if (estado.lojaFora === 'reconectando') return;
    estado.lojaFora = 'nao';
    // Something said since then is news of its own, and stays.
    if (queixaNaTela()) estado.aviso = null;
    queixa = null;
  };

  const falhar = (falha: unknown) => {
    if (falha instanceof FalhaDaLoja && falha.reason === 'DEVICE_REVOKED') {
      estado.lojaFora = 'nao';
      queixar(falha.motivo || REVOGADO);
    } else if (recusadaDeVez(falha)) {
      // A refusal is an answer: the store is there. Figures that never move again must not pass for live ones.
      respondeu();
      recusado = true;
      estado.painel = null;
    } else if (falha instanceof FalhaDaLoja && (falha.status === 403 || falha.reason === 'CLOCK_SKEW')) {
      respondeu();
      queixar(falha.motivo);
    } else {
      // A reason found by a reconnection says more than this: it stays to be read.
      if (estado.lojaFora === 'nao' || !queixaNaTela()) queixar(SEM_RESPOSTA);
      if (estado.lojaFora === 'nao') estado.lojaFora = 'fora';
    }
  };

  /** False when the answer no longer matters. */
  const lerPainel = async (sinal?: AbortSignal) => {
    const vale = novaVez();
    try {
      const painel = await porta.painel(sinal);
      if (!vale()) return false;
      const primeiro = !estado.painel;
      estado.painel = painel;
      // What was at its limit before the entry is no news.
      if (primeiro) marcarSangrias();
      respondeu();
    } catch (falha) {
      if (sinal?.aborted || estado.fase !== 'app' || !vale() || haNovidade()) return false;
      falhar(falha);
    }
    return true;
  };

  const atualizarPainel = async (sinal?: AbortSignal) => {
    const antes = queixa;
    const esperava = !estado.painel;
    if (!podePainel() || !(await lerPainel(sinal))) return;
    const avisou = avisarSangriaNova();
    if (estado.fase !== 'app') return;
    const aVista = !estado.sub && estado.aba === 'inicio';
    // No screen calls a store silent that answers again. Whoever waits for requests must know that none can come.
    const mudouAQueixa = queixa !== antes && (queixa === null || estado.aba === 'aprovar');
    // Figures that merely move wait behind a sheet; the first ones do not.
    const chegou = esperava && estado.painel !== null;
    if (chegou || avisou || (!estado.folha && (aVista || mudouAQueixa))) desenhar();
    if (procurado) abrirCaixa(procurado);
  };

  /** Nothing was read yet of what this person may see. */
  const entrar = () => {
    recusado = false;
    procurado = null;
    estado.painel = null;
    // What is still on its way was asked for with other rights.
    descartarAntigas();
  };

  // ---- withdrawals ----

  const pedemSangria = () => caixasDaSangria(estado.painel).filter(c => sangriaPedeAviso(c, visao().sangria));

  /** Registers over their limit that nobody was told of yet. One that went back under it is forgotten. */
  const marcarSangrias = () => {
    const noLimite = pedemSangria();
    const novas = noLimite.filter(c => !estado.sangriasAvisadas.has(c.cashSessionId));
    estado.sangriasAvisadas = new Set(noLimite.map(c => c.cashSessionId));
    return novas;
  };

  const avisarSangriaNova = () => {
    // Whoever came by its notice is about to see it.
    const nova = marcarSangrias().find(c => c.cashSessionId !== procurado);
    if (!nova || estado.fase !== 'app' || !estado.pessoa?.modulos.includes('APROVAR')) return false;
    ctx.levantarToast({
      titulo: 'Efetuar sangria',
      corpo: ctx.comLoja(textoDaSangriaNova(nova, visao().sangria)),
      acao: `sangria-caixa:${nova.cashSessionId}`,
    });
    return true;
  };

  // ---- one register, live ----

  const parar = () => {
    pararConsulta?.();
    pararConsulta = null;
  };

  const abrirCaixa = (cashSessionId: string) => {
    const caixa = estado.painel?.caixas.find(c => c.cashSessionId === cashSessionId);
    if (!caixa || !visao().resumoCaixa) return;
    parar();
    const folha: FolhaDoInicio = { t: 'caixa', numero: caixa.numero, cashSessionId, erro: false };
    estado.folha = folha;
    desenhar();
    const mostrar = (mudanca: Partial<FolhaDoInicio>) => {
      if (estado.folha !== folha) return;
      Object.assign(folha, mudanca);
      desenhar();
    };
    pararConsulta = consultarAoVivo(
      sinal => porta.resumoCaixa(cashSessionId, sinal),
      r => mostrar({ r, erro: false }),
      () => mostrar({ erro: true }),
    );
  };

  // ---- the store out of reach ----

  const reconectar = async () => {
    if (!porta.reconectar || estado.lojaFora === 'reconectando') return;
    estado.lojaFora = 'reconectando';
    desenhar();
    const { ok, motivo } = await porta.reconectar().catch(falhaApp);
    if (ok) {
      estado.lojaFora = 'nao';
      estado.aviso = deuCerto(motivo);
      queixa = null;
    } else {
      estado.lojaFora = 'fora';
      queixar(motivo);
    }
    desenhar();
    if (ok) await atualizarPainel();
  };

  const partes = (esperando: boolean) => {
    const { painel, ocultar } = estado;
    if (painel && !esperando) return partesInicio(painel, ctx.agora(), ocultar, visao());
    return podePainel() ? inicioLendo(ocultar, visao()) : null;
  };
  /**
   * Between what leads from the Home to other screens and what another feature tells of the day. `esperando`: the
   * figures that are here are not shown yet.
   */
  const corpo = (atalhos = VAZIO, abaixo: Marcacao | false | null = null, esperando = false): Marcacao => {
    const p = partes(esperando);
    return p && (p.resumo.trim() || p.caixas) ? inicioDuasColunas(atalhos, p, abaixo) : html`${atalhos}${SEM_DIA}`;
  };

  return {
    entrar,
    podePainel,
    /** What the store says to be asked no further for now; it is there all the same. */
    recusa: () => (estado.lojaFora === 'nao' && queixa ? queixa.texto : null),
    atualizarPainel,
    corpo,
    quadro: () => {
      const { sangria, resumoCaixa } = visao();
      return quadroSangria(caixasDaSangria(estado.painel), sangria, resumoCaixa);
    },
    alertaNovo: () => !!estado.painel?.alertas.length || pedemSangria().length > 0,
    /** The registers that light the bell's dot. */
    sangrias: () => {
      const { sangria, resumoCaixa: abre } = visao();
      return pedemSangria().map(c => ({
        cashSessionId: c.cashSessionId,
        titulo: fraseDaSangria(c, sangria),
        limite: c.sangria?.limite ?? null,
        abre,
      }));
    },
    folha: (f: FolhaDoInicio) => folhaCaixa(f.numero, f.r, ctx.agora(), f.erro),
    /** From outside the Home, whose figures may be old or not there yet. */
    abrir: (cashSessionId: string) => {
      estado.aba = 'inicio';
      estado.sub = null;
      estado.folha = null;
      estado.toast = null;
      procurado = cashSessionId;
      desenhar();
      void atualizarPainel();
    },
    parar,
    montar: () => {
      if (estado.folha?.t !== 'caixa') parar();
      if (estado.aba !== 'inicio' || estado.sub || estado.folha) procurado = null;
    },
    clique: porNome<[id?: string]>({
      caixa: (id = '') => abrirCaixa(id),
      'sangria-caixa': (id = '') => abrirCaixa(id),
      'reconectar-loja': () => void reconectar(),
    }),
  };
};
