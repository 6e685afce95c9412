import './inicio.css';
import type { ContextoDoControle } from '../../casca/contrato';
import { porNome } from '../../kit/acoes';
import { consultarAoVivo } from '../../kit/ao-vivo';
import { type Aviso, deuCerto, naoDeu, recado } from '../../kit/aviso';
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

export type ContextoDoInicio = Pick<ContextoDoControle, 'casca' | 'agora' | 'desenhar' | 'levantarToast'> & {
  porta: Pick<Porta, 'painel' | 'resumoCaixa' | 'reconectar'>;
  /** A register's name, with its store's before it while all stores are shown together. */
  comLoja(caixa: string): string;
  /** Whether notices of other stores than the open one come to this device. */
  avisamOutras(): boolean;
};

const SEM_RESPOSTA = 'Sem resposta da loja agora. Tentando de novo…';
const REVOGADO = 'Este celular está bloqueado ou teve o acesso excluído na Dervona.';
const SEM_DIA = html`<p class="nota">O dia da loja não aparece no seu perfil. Suas funções estão nas outras abas.</p>`;

export const criarControleInicio = (ctx: ContextoDoInicio) => {
  const { casca, porta, desenhar } = ctx;
  /** The store has refused the panel to this person: it is not asked for again until the next login. */
  let recusado = false;
  /** What the status line says about the store being out of reach; the next panel takes it back. */
  let queixa: Aviso | null = null;
  /** What stood in the status line when the panel last failed to come: see `haNovidade`. */
  let jaDito: Aviso | null = null;
  let pararConsulta: (() => void) | null = null;
  /** The register that a notice leads to: opened by the next panel, while the person waits on the Home. */
  let procurado: string | null = null;
  const { novaVez, descartarAntigas } = criarSequencia();

  const podePainel = () => !recusado && casca.pessoa?.painel !== false;
  const visao = () => visaoInicio(casca.pessoa);

  // ---- reading the panel ----

  const queixaNaTela = () => queixa !== null && casca.aviso === queixa;

  const queixar = (frase: string) => {
    // Each reading may fail for the same reason: a new notice every few seconds would be read out each time.
    if (queixaNaTela() && queixa?.texto === frase) return;
    queixa = naoDeu(frase);
    casca.aviso = queixa;
  };

  /**
   * The status line has just told the person something else, as "Aprovado". "Sem resposta da loja" right after it would
   * sound as if the approval had failed: so this failed reading says nothing, and the next one may.
   */
  const haNovidade = () => {
    const nova = casca.aviso !== null && casca.aviso !== jaDito && !queixaNaTela();
    jaDito = casca.aviso;
    return nova;
  };

  const respondeu = () => {
    // The person has tapped to reconnect: `reconectar` tells them how that ended.
    if (casca.lojaFora === 'reconectando') return;
    casca.lojaFora = 'nao';
    // The complaint goes. If the status line says something newer by now, that stays.
    if (queixaNaTela()) casca.aviso = null;
    queixa = null;
  };

  const falhar = (falha: unknown) => {
    if (falha instanceof FalhaDaLoja && falha.reason === 'DEVICE_REVOKED') {
      casca.lojaFora = 'nao';
      queixar(falha.motivo || REVOGADO);
    } else if (recusadaDeVez(falha)) {
      // The store answers, but refuses the panel for good. The old figures go: they would pass for live ones.
      respondeu();
      recusado = true;
      casca.painel = null;
    } else if (falha instanceof FalhaDaLoja && (falha.status === 403 || falha.reason === 'CLOCK_SKEW')) {
      if (casca.lojaFora === 'fora') casca.lojaFora = 'nao';
      queixar(falha.motivo);
    } else {
      // If the person has tried to reconnect, the line says why that failed. That tells more than "Sem resposta" and
      // stays.
      if (casca.lojaFora === 'nao' || !queixaNaTela()) queixar(SEM_RESPOSTA);
      if (casca.lojaFora === 'nao') casca.lojaFora = 'fora';
    }
  };

  /** Reads the day's panel. False when there is nothing to show: the question was given up, or a newer one is out. */
  const lerPainel = async (sinal?: AbortSignal) => {
    const vale = novaVez();
    try {
      const painel = await porta.painel(sinal);
      if (!vale()) return false;
      const primeiro = !casca.painel;
      casca.painel = painel;
      // Registers that were over their limit before the person came in raise no toast.
      if (primeiro) marcarSangrias();
      respondeu();
    } catch (falha) {
      if (sinal?.aborted || casca.fase !== 'app' || !vale() || haNovidade()) return false;
      falhar(falha);
    }
    return true;
  };

  const atualizarPainel = async (sinal?: AbortSignal) => {
    const antes = queixa;
    const esperava = !casca.painel;
    if (!podePainel() || !(await lerPainel(sinal))) return;
    const avisou = avisarSangriaNova();
    if (casca.fase !== 'app') return;
    // Aprovar, too, names the registers that are over their limit.
    const aVista = !casca.sub && (casca.aba === 'inicio' || (casca.aba === 'aprovar' && queixa === null));
    // When the store answers again, every screen stops calling it silent. When it falls silent, whoever waits on
    // Aprovar has to know that no request can come.
    const mudouAQueixa = queixa !== antes && (queixa === null || casca.aba === 'aprovar');
    // The first figures are drawn even behind an open sheet; later ones wait until it is closed.
    const chegou = esperava && casca.painel !== null;
    if (chegou || avisou || (!casca.folha && (aVista || mudouAQueixa))) desenhar();
    if (procurado && !abrirCaixa(procurado)) dizerQueFalta(procurado);
  };

  /** The withdrawals on the Home are this store's: the notice may have been about another one's. */
  const dizerQueFalta = (cashSessionId: string) => {
    const veio = queixa === null && casca.painel;
    if (!veio || veio.caixas.some(c => c.cashSessionId === cashSessionId) || !ctx.avisamOutras()) return;
    procurado = null;
    casca.aviso = recado('Este caixa já fechou ou é de outra loja.');
    desenhar();
  };

  /** Somebody has come in, or may see something else since: what was read before no longer counts. */
  const entrar = () => {
    recusado = false;
    procurado = null;
    casca.painel = null;
    // An answer that is still on its way was asked for with the former rights.
    descartarAntigas();
  };

  // ---- withdrawals ----

  const pedemSangria = () => caixasDaSangria(casca.painel).filter(c => sangriaPedeAviso(c, visao().sangria));

  /**
   * Registers over their limit that the person has not been told of. One that is back under it counts as new next time.
   */
  const marcarSangrias = () => {
    const noLimite = pedemSangria();
    const novas = noLimite.filter(c => !casca.sangriasAvisadas.has(c.cashSessionId));
    casca.sangriasAvisadas = new Set(noLimite.map(c => c.cashSessionId));
    return novas;
  };

  const avisarSangriaNova = () => {
    // No toast for the register whose notice the person has just tapped: its sheet is about to open.
    const nova = marcarSangrias().find(c => c.cashSessionId !== procurado);
    if (!nova || casca.fase !== 'app' || !casca.pessoa?.modulos.includes('APROVAR')) return false;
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

  /** Opens the summary of a register. False when there is no such register, or this person may not see it. */
  const abrirCaixa = (cashSessionId: string) => {
    const caixa = casca.painel?.caixas.find(c => c.cashSessionId === cashSessionId);
    if (!caixa || !visao().resumoCaixa) return false;
    parar();
    const folha: FolhaDoInicio = { t: 'caixa', numero: caixa.numero, cashSessionId, erro: false };
    casca.folha = folha;
    desenhar();
    const mostrar = (mudanca: Partial<FolhaDoInicio>) => {
      if (casca.folha !== folha) return;
      Object.assign(folha, mudanca);
      desenhar();
    };
    pararConsulta = consultarAoVivo(
      sinal => porta.resumoCaixa(cashSessionId, sinal),
      r => mostrar({ r, erro: false }),
      () => mostrar({ erro: true }),
    );
    return true;
  };

  // ---- the store out of reach ----

  const reconectar = async () => {
    if (!porta.reconectar || casca.lojaFora === 'reconectando') return;
    casca.lojaFora = 'reconectando';
    desenhar();
    const { ok, motivo } = await porta.reconectar().catch(falhaApp);
    if (ok) {
      casca.lojaFora = 'nao';
      casca.aviso = deuCerto(motivo);
      queixa = null;
    } else {
      casca.lojaFora = 'fora';
      queixar(motivo);
    }
    desenhar();
    if (ok) await atualizarPainel();
  };

  const partes = (esperando: boolean) => {
    const { painel, ocultar } = casca;
    if (painel && !esperando) return partesInicio(painel, ctx.agora(), ocultar, visao());
    return podePainel() ? inicioLendo(ocultar, visao()) : null;
  };
  /**
   * The day's figures, with the shortcuts to other screens (`atalhos`) above and another feature's lines (`abaixo`)
   * below. `esperando`: the figures have come but are not shown yet, for the Home may turn out to be that of all stores.
   */
  const corpo = (atalhos = VAZIO, abaixo: Marcacao | false | null = null, esperando = false): Marcacao => {
    const p = partes(esperando);
    return p && (p.resumo.trim() || p.caixas) ? inicioDuasColunas(atalhos, p, abaixo) : html`${atalhos}${SEM_DIA}`;
  };

  return {
    entrar,
    podePainel,
    /** Why the store answers but does not give the panel, in its own words. */
    recusa: () => (casca.lojaFora === 'nao' && queixa ? queixa.texto : null),
    atualizarPainel,
    /** What the status line says while the store is out of reach: it still holds for whoever comes back to the Home. */
    calada: () => (casca.lojaFora === 'nao' ? null : queixa),
    corpo,
    quadro: () => {
      const { sangria, resumoCaixa } = visao();
      return quadroSangria(caixasDaSangria(casca.painel), sangria, resumoCaixa);
    },
    alertaNovo: () => !!casca.painel?.alertas.length || pedemSangria().length > 0,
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
    /** Opens a register from a notice or another screen. The panel is read first: it may be old, or not there yet. */
    abrir: (cashSessionId: string) => {
      casca.toast = null;
      // A form that is half filled in stays open below the register's sheet.
      if (casca.sub && abrirCaixa(cashSessionId)) return;
      casca.aba = 'inicio';
      casca.sub = null;
      casca.folha = null;
      casca.aviso = null;
      procurado = cashSessionId;
      desenhar();
      void atualizarPainel();
    },
    parar,
    montar: () => {
      if (casca.folha?.t !== 'caixa') parar();
      if (casca.aba !== 'inicio' || casca.sub || casca.folha) procurado = null;
    },
    clique: porNome<[id?: string]>({
      caixa: (id = '') => abrirCaixa(id),
      'sangria-caixa': (id = '') => abrirCaixa(id),
      'reconectar-loja': () => void reconectar(),
    }),
  };
};
