import type { ContextoDoControle } from '../../casca/contrato';
import { fecharPedido } from '../../casca/por-cima';
import { deuCerto, naoDeu } from '../../kit/aviso';
import { ateOFim, esquecerRecusa } from '../../kit/em-curso';
import type { Decisao } from '../../porta/contrato';
import type { PedidoAchado } from '../../porta/fonte-dos-pedidos';
import { falhaApp } from '../../porta/resultado';
import type { FolhaDeAprovar } from './estado';

export type ContextoDaDecisao = Pick<ContextoDoControle, 'casca' | 'desenhar' | 'opcoes'> & {
  achar(id: string): PedidoAchado | null;
};

const NAO_CONFIRMADA = 'A biometria não foi confirmada. Tente de novo ou use a senha do celular.';

/** Takes a decision from the open sheet to the store: an approval needs the fingerprint first. */
export const criarDecisao = (ctx: ContextoDaDecisao) => {
  const { casca, opcoes, desenhar, achar } = ctx;
  /**
   * The sheets whose decision is on its way, by request. If such a request is opened again, its sheet comes back, so
   * that no second decision can be sent.
   */
  const aCaminho = new Map<string, FolhaDeAprovar>();

  const abrirFolha = (t: FolhaDeAprovar['t'], id: string) => {
    const achado = achar(id);
    const folha = aCaminho.get(id) ?? (achado && { t, id, ...achado, lendo: false, erro: null });
    if (folha) casca.folha = folha;
    desenhar();
  };

  /** Marks the open sheet as busy and returns it; null when it is busy already or its request is gone. */
  const comecar = (t: FolhaDeAprovar['t'], id: string) => {
    const { folha } = casca;
    if (folha?.t !== t || folha.id !== id || folha.lendo) return null;
    if (!achar(id)) {
      // The request was decided elsewhere or has expired: the screen behind the sheet says so.
      casca.folha = null;
      desenhar();
      return null;
    }
    folha.lendo = true;
    folha.erro = null;
    aCaminho.set(id, folha);
    desenhar();
    return folha;
  };

  const terminar = (folha: FolhaDeAprovar) => {
    folha.lendo = false;
    aCaminho.delete(folha.id);
    desenhar();
  };

  /** Shows a refusal in its sheet, or in the status line when that sheet is closed. */
  const dizerRecusa = (folha: FolhaDeAprovar, motivo: string) => {
    if (casca.folha === folha && achar(folha.id)) {
      folha.erro = motivo;
      return;
    }
    if (casca.folha === folha) casca.folha = null;
    casca.aviso = naoDeu(`Pedido do ${folha.pedido.caixa}: ${motivo}`);
  };

  const decidir = async (
    folha: FolhaDeAprovar,
    decisao: Decisao,
    motivo: string | null,
    contar: (porEla: boolean) => string,
  ) => {
    const r = await ateOFim(folha.decidir(decisao, motivo).catch(falhaApp));
    if (r.ok) {
      folha.tirar();
      fecharPedido(casca, folha.id);
      casca.aviso = deuCerto(contar(r.data === null));
    } else {
      // The request may lie over the person's screen, but its own sheet is in sight.
      if (casca.folha === folha && casca.fase === 'app') esquecerRecusa(r);
      dizerRecusa(folha, r.motivo);
    }
    terminar(folha);
  };

  const confirmar = async (id: string) => {
    const folha = comecar('confirmar', id);
    if (!folha) return;
    const confirmou = await opcoes.digital.confirmar('Confirme para aprovar').catch(() => false);
    if (confirmou) {
      const feito = `Aprovado. O ${folha.pedido.caixa} continua sozinho.`;
      return decidir(folha, 'APROVAR', null, ela => (ela ? `${feito} Fica registrado com o seu nome.` : feito));
    }
    dizerRecusa(folha, NAO_CONFIRMADA);
    terminar(folha);
  };

  const recusar = async (id: string, motivo: string | null) => {
    const folha = comecar('recusar', id);
    if (!folha) return;
    const { caixa } = folha.pedido;
    return decidir(folha, 'RECUSAR', motivo, ela => {
      return `Recusado. O ${caixa} vê a recusa${motivo && ela ? ' e o motivo' : ''}; a venda continua como está.`;
    });
  };

  return { abrirFolha, confirmar, recusar };
};
