import '../estilos/base.css';
import '../estilos/casca.css';
import { criarControleAjudas } from '../aprovar/ajudas';
import { criarControleAprovar } from '../aprovar/aprovar';
import { criarControleAvisos } from '../avisos/avisos';
import { criarControleContagem } from '../estoque/contagem';
import { criarControleInicio } from '../inicio/inicio';
import { fecharCameraSemVideo } from '../kit/camera-de-foto';
import { html } from '../kit/marcacao';
import { visaoBarra } from '../porta/funcoes';
import { criarControleEtiquetas } from '../precos/etiquetas';
import type { Casca, Controles, Dentro } from './casca';
import type { ContextoDoControle } from './contrato';
import { folhaAberta } from './folhas';
import { moldura } from './moldura';
import { ligada, numeroAprovar, perfilDaRua } from './permissoes';
import { criarRelogios } from './relogios';
import { telaAberta } from './telas';
import { criarToast } from './toast';

/** The inside of the app: what nobody needs before somebody has entered. */
export const criarDentro = (c: Casca): Dentro => {
  const toast = criarToast(c);
  const contexto: ContextoDoControle = {
    estado: c.estado,
    opcoes: c.opcoes,
    raiz: c.raiz,
    agora: c.agora,
    desenhar: c.desenhar,
    atualizarSoAvisos: toast.atualizarSoAvisos,
    levantarToast: toast.levantarToast,
    ligada: chave => ligada(c, chave),
  };
  const controles = criarControles(contexto, c);

  const tela = () => {
    const { estado, porta } = c;
    const { aba, aviso, lojaFora, pessoa } = estado;
    const partes = telaAberta(controles, c);
    return moldura({
      aba,
      ...partes,
      aviso,
      marca: pessoa?.marca,
      aprovacoes: numeroAprovar(c),
      barra: visaoBarra(pessoa),
      semBarra: perfilDaRua(c) !== null,
      semSino: perfilDaRua(c) !== null || !ligada(c, 'alertas.ver'),
      alertaNovo: controles.inicio.alertaNovo(),
      reconectar:
        lojaFora === 'nao' || !aviso || !porta.reconectar
          ? undefined
          : lojaFora === 'reconectando'
            ? 'tentando'
            : 'pode',
      extra: html`${toast.htmlToast()}${folhaAberta(controles, c)}`,
    });
  };

  const montar = () => {
    fecharCameraSemVideo(c.raiz, c.opcoes.cameraDeFoto);
  };

  return { controles, relogios: criarRelogios(c, controles), tela, montar };
};

/** Each feature gets its slice of the port; without one it is not built, and its entries don't show. */
const criarControles = (ctx: ContextoDoControle, { porta }: Casca): Controles => {
  const inicio = criarControleInicio({ ...ctx, porta });
  const aprovar = criarControleAprovar({ ...ctx, porta });
  const ajudas = criarControleAjudas({ ...ctx, porta });
  const avisos = criarControleAvisos({
    ...ctx,
    atualizarPainel: inicio.atualizarPainel,
    abrirCaixa: inicio.abrirCaixa,
    abrirPedido: aprovar.abrir,
    abrirAjuda: ajudas.abrir,
  });
  const etiquetas = porta.etiquetas && criarControleEtiquetas({ ...ctx, porta: porta.etiquetas });
  const contagem = criarControleContagem({ ...ctx, porta, etiquetas });
  return { inicio, aprovar, ajudas, avisos, contagem, ...(etiquetas && { etiquetas }) };
};
