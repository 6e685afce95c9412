/*
 * Puts together what the app needs once somebody has entered: the context shared by the features,
 * their controls, the clocks and the drawing of the frame. For each redraw, desenhar.ts first runs
 * `fecharSemDireito`, then asks `tela` for the markup, and calls `montar` once the page stands.
 * `tela` gathers the options from the state and from the controls that have loaded, with a default
 * for those that have not.
 */
import '../estilos/base.css';
import '../estilos/casca.css';
import { NAO_CARREGOU } from '../kit/arquivos';
import { fecharCameraSemVideo } from '../kit/camera-de-foto';
import { html } from '../kit/marcacao';
import type { Porta } from '../porta/contrato';
import { visaoBarra } from '../porta/funcoes';
import { botaoAssistente, lugarDoAssistente } from '../telas/assistente/atalho';
import { caminhoDoAlerta } from './alertas';
import type { Casca, Dentro } from './casca';
import type { ContextoDoControle } from './contrato';
import { criarControles } from './controles';
import { criarFecharSemDireito } from './direitos';
import { folhaAberta } from './folhas';
import { criarLargura } from './largura';
import { moldura, type OpcoesDaMoldura } from './moldura';
import { ligada, numeroAprovar, perfilDaRua, podeAssistente, temModulo } from './permissoes';
import { criarRelogios } from './relogios';
import { telaAberta } from './telas';
import { criarLevantarToast, htmlToast } from './toast';

/** What the status line offers while the store is out of reach. */
const RECONECTAR = { nao: undefined, fora: 'pode', reconectando: 'tentando' } as const;

/** The inside of the app: what nobody needs before somebody has entered. */
export const criarDentro = (c: Casca, porta: Porta): Dentro => {
  const contexto: ContextoDoControle = {
    casca: c.estado,
    opcoes: c.opcoes,
    raiz: c.raiz,
    agora: c.agora,
    desenhar: c.desenhar,
    levantarToast: criarLevantarToast(c),
    // Asks again at each call, so a function that the store switches off counts from the next
    // question on.
    ligada: chave => ligada(c, chave),
    caminhoDoAlerta: alerta => caminhoDoAlerta(c, alerta),
  };
  const { controles, tardios, todos } = criarControles(contexto, porta, NAO_CARREGOU);

  const { computador, preparar: prepararLargura } = criarLargura(c);

  // Shown on 'inicio' and 'mais' only, with no screen open over them. With a sheet open there the
  // button gives way to `lugarDoAssistente()`; on 'vender' the result is undefined.
  const doAssistente = () => {
    const { aba, folha, sub } = c.estado;
    if (sub || (aba !== 'inicio' && aba !== 'mais') || !podeAssistente(c)) return undefined;
    return folha ? lugarDoAssistente() : botaoAssistente();
  };

  const tela = () => {
    const { estado } = c;
    const { aba, sub, aviso, lojaFora, pessoa } = estado;
    const rua = perfilDaRua(c);
    const partes = telaAberta(controles, c);
    // Until the collections feature has loaded, its bar shows 'carteira'. False (another profile)
    // and undefined (no such feature) both mean that this bar is not drawn.
    const cobranca =
      rua === 'cobranca' ? controles.cobranca && (controles.cobranca.pronto?.secao() ?? 'carteira') : undefined;
    // A courier who has the collections screen open is in 'carteira', whatever section the
    // deliveries report. Otherwise their section counts, or 'dia' before they have loaded.
    const entregador: OpcoesDaMoldura['entregador'] =
      rua === 'entrega' && controles.entregas
        ? {
            secao: estado.sub?.t === 'cobranca' ? 'carteira' : (controles.entregas.pronto?.secao() ?? 'dia'),
            carteira: controles.cobranca !== undefined && temModulo(c, 'COBRANCA'),
          }
        : undefined;
    // The keys after `...partes` win over what the screen supplies, so its own notice shows only
    // while the state has none. `semBarra` is true just for a street profile whose feature is
    // absent.
    const comum: OpcoesDaMoldura = {
      aba,
      ...partes,
      // A tap on the open store's name leads to the other stores.
      tituloAcao: aba === 'inicio' && !sub && controles.lojas.varias() ? 'lojas-seletor' : undefined,
      seletor: controles.lojas.botao(),
      aviso: aviso ?? partes.aviso,
      marca: pessoa?.marca,
      aprovacoes: numeroAprovar(c),
      barra: visaoBarra(pessoa),
      cobranca,
      entregador,
      semBarra: rua !== null && !cobranca && !entregador,
      ia: doAssistente(),
      semSino: rua !== null || !ligada(c, 'alertas.ver'),
      sinoNumero: controles.sino?.pronto?.numero(),
      alertaNovo: controles.inicio.alertaNovo(),
      reconectar: porta.reconectar && RECONECTAR[lojaFora],
    };
    // The toast is always included, the open sheet only on request: the computer layout decides
    // that for itself, while the phone's frame asks for both.
    const flutua = (comFolha: boolean) =>
      html`${estado.toast && htmlToast(estado.toast)}${comFolha && folhaAberta(controles, c)}`;
    return computador()?.tela(comum, flutua) ?? moldura({ ...comum, extra: flutua(true) });
  };

  const montar = () => {
    for (const controle of todos()) controle.montar?.();
    fecharCameraSemVideo(c.raiz, c.opcoes.cameraDeFoto);
  };

  return {
    porta,
    controles,
    tardios,
    todos,
    relogios: criarRelogios(c, controles),
    terminar: () => {
      // A count waits for the code that its camera is looking for. The login must not last that long.
      c.opcoes.camera?.fechar?.();
      return Promise.allSettled(todos().map(k => k.terminar?.()));
    },
    perderia: fica => todos().flatMap(k => k.perderia?.(fica) ?? [])[0],
    computador,
    prepararLargura,
    fecharSemDireito: criarFecharSemDireito(c),
    tela,
    montar,
  };
};
