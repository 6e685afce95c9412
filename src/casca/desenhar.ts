import { tudoVisto } from '../kit/em-curso';
import { esc, html, VAZIO } from '../kit/marcacao';
import { LOGO_ARUVE } from '../kit/visoes';
import { criarRedesenho } from '../pagina/redesenho';
import { semPerderFoco } from '../pagina/sem-perder-foco';
import { semPerderToque } from '../pagina/sem-perder-toque';
import { semTocarNoQueMexeu } from '../pagina/toque-no-que-mexeu';
import { criarVoltar } from '../pagina/voltar';
import { dizerDeNovo } from '../pagina/voz';
import type { Casca } from './casca';
import type { TelaDeDentro } from './contrato';
import { temSessao } from './entrada';
import { botaoLojas, folhaLojas } from './lojas';
import { coberto, porCima } from './por-cima';
import { telaConfig } from './visoes-config';
import { telaEntrada, telaSenha } from './visoes-entrada';

/** Shows the state. Safe to call at any time: the last call shows the last state. */
export const criarDesenho = (c: Casca) => {
  const { estado, opcoes, raiz } = c;
  const redesenhar = criarRedesenho(raiz);
  const vigiarVolta = criarVoltar(raiz);

  const daEntrada = () => {
    const { biometria, dicaSenha } = opcoes;
    const loja = estado.pessoa?.loja ?? estado.sessao?.loja ?? estado.loja ?? 'ARUVÉ Commerce';
    const comum = { loja, erro: estado.erro, biometria, lojas: botaoLojas(c) };
    return estado.entrada === 'senha' && c.porta.sessao
      ? telaSenha({
          ...comum,
          usuario: estado.usuario,
          entrando: estado.entrando,
          temSessao: temSessao(c),
          dicaSenha,
          dicaDoBloqueio: estado.dicaDoBloqueio,
        })
      : telaEntrada({
          ...comum,
          unidade: estado.pessoa?.unidade ?? '',
          nome: estado.pessoa?.nome ?? estado.sessao?.pessoa ?? null,
          lendo: estado.lendo,
          entrando: estado.entrando === 'pessoa',
        });
  };

  const soOLogo = () => estado.fase === 'carregando' || !!estado.esperando;

  const tela = () => {
    if (soOLogo())
      return html`<main class="entrada">${LOGO_ARUVE}<p class="terminando" role="status">${esc(estado.esperando ?? '')}</p></main>`;
    if (estado.fase === 'app' && c.dentro) return c.dentro.tela();
    const folha = estado.folha?.t === 'lojas' ? folhaLojas(estado.folha) : VAZIO;
    if (estado.fase !== 'config') return html`${daEntrada()}${folha}`;
    const { aviso, config } = estado;
    const form = { ...config, aviso, semDemonstracao: c.marca.ler(), lojas: botaoLojas(c, html`b claro largo`) };
    return html`${telaConfig(form, opcoes.computador ? 'computador' : 'celular')}${folha}`;
  };

  let lugar: readonly unknown[] = [];
  /** For each screen that lies over another one: the place where it was opened. */
  const debaixo = new WeakMap<TelaDeDentro, typeof lugar>();

  /**
   * The places that lead to what is open. A screen that was opened over another one is a place within it, so that back
   * from there the other one stands where it was left.
   */
  const caminho = () => {
    const { fase, entrada, aba, sub } = estado;
    if (!sub || !('volta' in sub || 'sobre' in sub)) return [`${fase}:${entrada}:${aba}`, sub];
    const antes = debaixo.get(sub) ?? lugar;
    debaixo.set(sub, antes);
    return [...antes, sub];
  };

  /** The notice that the status line had when it was last drawn. */
  let avisado = estado.aviso;
  /**
   * Has a new notice read out that says the same as the last one. It changes nothing on the screen, so a screen reader
   * would not notice it.
   */
  const avisarDeNovo = () => {
    const { aviso } = estado;
    const linha = aviso !== avisado && aviso?.texto === avisado?.texto && raiz.querySelector('.conteudo > .aviso');
    avisado = aviso;
    if (linha) dizerDeNovo(linha);
  };

  let desenhando = false;
  let outraVez = false;
  const desenhar = () => {
    outraVez = desenhando;
    if (desenhando) return;
    desenhando = true;
    try {
      if (estado.fase === 'app') c.dentro?.fecharSemDireito();
      const aberto = caminho();
      redesenhar(tela(), aberto, estado.folha?.t ?? null, porCima(estado) !== null);
      lugar = [...aberto, raiz.querySelector('main')?.dataset.de];
      avisarDeNovo();
      if (estado.fase !== 'carregando' && estado.esperando === null && !coberto(estado)) void tudoVisto();
    } finally {
      desenhando = false;
    }
    // A field that this redraw took off the page reports its changed words, and the feature may have asked for another
    // redraw.
    if (outraVez) return desenhar();
    vigiarVolta();
    c.dentro?.montar();
  };
  return semPerderToque(raiz, semTocarNoQueMexeu(raiz, semPerderFoco(raiz, desenhar)));
};
