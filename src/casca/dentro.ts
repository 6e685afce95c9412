import '../estilos/base.css';
import '../estilos/casca.css';
import { fecharCameraSemVideo } from '../kit/camera-de-foto';
import { html } from '../kit/marcacao';
import { visaoBarra } from '../porta/funcoes';
import type { Casca, Dentro } from './casca';
import type { ContextoDoControle, Controle } from './contrato';
import { criarControles } from './controles';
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
  const controles = criarControles(contexto, c.porta);
  const todos: Controle[] = Object.values(controles).filter(controle => controle !== undefined);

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
    for (const controle of todos) controle.montar?.();
    fecharCameraSemVideo(c.raiz, c.opcoes.cameraDeFoto);
  };

  return { controles, todos, relogios: criarRelogios(c, controles), tela, montar };
};
