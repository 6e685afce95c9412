/*
 * Keeps the list of approval requests current and carries a person's decision on one of them to
 * the store. A read replaces estado.pedidos; screens and sheets look their request up there by id
 * at each draw, so one that leaves the list vanishes from them too. A decision goes from an open
 * sheet, marked as in flight, to porta.decidir, and then either removes the request or leaves a
 * reason. The methods share one estado that can change during an await, so later steps compare the
 * sheet or screen object itself.
 */
import '../estilos/aprovar.css';
import type { ContextoDoControle, PartesDaTela, Valor } from '../casca/contrato';
import { porNome } from '../kit/acoes';
import { html, type Marcacao, VAZIO } from '../kit/marcacao';
import { criarSequencia } from '../kit/vez';
import type { Decisao, PedidoDeAprovacao, Porta } from '../porta/contrato';
import { folhaConfirmar, folhaRecusar, telaAprovar, telaPedido } from './aprovar-visoes';
import type { FolhaDeAprovar, TelaDeAprovar } from './estado';
import { mudouALista } from './lista';
import { textoDoAviso } from './pedido';

export type ContextoDeAprovar = Pick<
  ContextoDoControle,
  'estado' | 'agora' | 'desenhar' | 'atualizarSoAvisos' | 'levantarToast' | 'ligada' | 'opcoes'
> & { porta: Pick<Porta, 'pedidos' | 'decidir'> };

const NAO_CONFIRMADA = 'A biometria não foi confirmada. Tente de novo ou use a senha do celular.';

export const criarControleAprovar = (ctx: ContextoDeAprovar) => {
  const { estado, porta, opcoes, desenhar } = ctx;
  const novaVez = criarSequencia();
  /** The request screen that a list asked for after its opening has answered: what it lacks is gone. */
  let conferida: TelaDeAprovar | null = null;
  /** Decisions on their way, by request. One at a time: its own sheet comes back when asked for again. */
  const aCaminho = new Map<string, FolhaDeAprovar>();

  const pedido = (id: string) => estado.pedidos.find(p => p.requestId === id);

  // ---- reading the requests ----

  /** Null when there is nothing to tell. A switched-off person is not asked for: each refusal would disturb. */
  const ler = async () => {
    if (!ctx.ligada('aprovar')) {
      estado.pedidos = [];
      return null;
    }
    // Taken before the question goes out, so that an answer overtaken by a later read or by a
    // decision is dropped below instead of putting an old list back.
    const vale = novaVez();
    // Remembered before the wait: the person may open another request meanwhile, and this answer
    // speaks only for the screen that was open when it was asked for.
    const tela = estado.sub;
    let lista: PedidoDeAprovacao[];
    try {
      lista = await porta.pedidos();
    } catch {
      // A failed read leaves the list, the told ids and conferida as they were, so a lost
      // connection does not pass for a decided request.
      return null;
    }
    if (!vale()) return null;
    // Has to run before the ids are added below, or nothing would count as new. If B and C arrive
    // together, nova is B alone, and both are noted as told.
    const nova = lista.find(p => !estado.avisados.has(p.requestId));
    // True while the open screen still says that it is searching. An unchanged list must redraw it
    // too, or that text would stay after the answer has come.
    const esperava = tela?.t === 'pedido' && tela !== conferida && !pedido(tela.id);
    const mudou = mudouALista(estado.pedidos, lista) || esperava;
    if (tela?.t === 'pedido') conferida = tela;
    for (const p of lista) estado.avisados.add(p.requestId);
    estado.pedidos = lista;
    return { nova, mudou };
  };

  const atualizar = async () => {
    const lida = await ler();
    if (!lida || estado.fase !== 'app') return;
    const { nova, mudou } = lida;
    const avisa = nova && estado.pessoa?.modulos.includes('APROVAR');
    if (avisa) ctx.levantarToast({ ...textoDoAviso(nova), acao: `pedido:${nova.requestId}` });
    // In view means no sheet on top and either a request screen or, with no screen open, the
    // approvals tab. Under an open sheet, perhaps with a reason half typed, the full redraw is
    // left out.
    const aVista = !estado.folha && (estado.sub ? estado.sub.t === 'pedido' : estado.aba === 'aprovar');
    if (mudou && aVista) desenhar();
    else if (mudou || avisa) ctx.atualizarSoAvisos();
  };

  const entrar = async () => {
    // Emptied first, so that a failed read shows nothing from before. Requests found on entry are
    // noted as told without a toast, because the result of ler is dropped here.
    estado.pedidos = [];
    await ler();
  };

  // ---- deciding ----

  const abrirFolha = (folha: FolhaDeAprovar) => {
    // With an approval in flight, asking to refuse the same request brings back the confirm sheet
    // with lendo still true, so two opposite decisions cannot run together.
    estado.folha = aCaminho.get(folha.id) ?? folha;
    desenhar();
  };

  /** Gone from the store's list while its sheet was open: the screen behind the sheet says so, and nothing is asked. */
  const jaSaiu = (id: string) => {
    if (pedido(id)) return false;
    estado.folha = null;
    desenhar();
    return true;
  };

  /** A refusal stands in its sheet while that is on screen; else the status line tells, so that nobody is misled. */
  const dizerRecusa = (folha: FolhaDeAprovar, caixa: string | undefined, motivo: string) => {
    if (estado.folha === folha && pedido(folha.id)) {
      folha.erro = motivo;
      return;
    }
    if (estado.folha === folha) estado.folha = null;
    estado.aviso = caixa ? `Pedido do ${caixa}: ${motivo}` : motivo;
  };

  const fecharOQueEraDele = (id: string) => {
    const { folha, sub } = estado;
    // The person may have moved on to another request during the wait; a sheet or screen with a
    // different id stays open.
    if ((folha?.t === 'confirmar' || folha?.t === 'recusar') && folha.id === id) estado.folha = null;
    if (sub?.t === 'pedido' && sub.id === id) estado.sub = null;
  };

  const decidir = async (
    folha: FolhaDeAprovar,
    decisao: Decisao,
    motivo: string | null,
    feito: (caixa: string | undefined) => string,
  ) => {
    const { id } = folha;
    // Looked up now: once decided, the request leaves the list.
    const caixa = pedido(id)?.caixa;
    // A rejected call takes the shape of a refusal, so decidir does not throw for it and the
    // callers still reach the lines that release the sheet.
    const r = await porta
      .decidir(id, decisao, motivo)
      .catch(() => ({ ok: false, motivo: 'Não deu para falar com a loja agora.' }) as const);
    if (!r.ok) return dizerRecusa(folha, caixa, r.motivo);
    // A list asked for before this still has the request: its turn is over.
    novaVez()();
    estado.pedidos = estado.pedidos.filter(p => p.requestId !== id);
    fecharOQueEraDele(id);
    estado.aviso = feito(caixa);
  };

  const confirmar = async (id: string) => {
    const { folha } = estado;
    // lendo is set before the first await, so a second tap ends here. jaSaiu comes last because it
    // closes the sheet and redraws, which is right only for the sheet this call is about.
    if (folha?.t !== 'confirmar' || folha.id !== id || folha.lendo || jaSaiu(id)) return;
    folha.lendo = true;
    folha.erro = null;
    aCaminho.set(id, folha);
    desenhar();
    if (await opcoes.digital.confirmar('Confirme para aprovar').catch(() => false)) {
      await decidir(folha, 'APROVAR', null, caixa =>
        caixa
          ? `Aprovado. O ${caixa} continua sozinho. Fica registrado com o seu nome.`
          : 'Aprovado. Fica registrado com o seu nome.',
      );
    } else dizerRecusa(folha, pedido(id)?.caixa, NAO_CONFIRMADA);
    // Success and refusal both pass here. Without the reset the guard above would turn down a
    // retry, and without the delete abrirFolha would keep bringing this sheet back.
    folha.lendo = false;
    aCaminho.delete(id);
    desenhar();
  };

  const recusar = async (id: string, motivo: string | null) => {
    const { folha } = estado;
    if (folha?.t !== 'recusar' || folha.id !== id || folha.enviando || jaSaiu(id)) return;
    folha.enviando = true;
    folha.erro = null;
    aCaminho.set(id, folha);
    desenhar();
    await decidir(folha, 'RECUSAR', motivo, caixa =>
      caixa
        ? `Recusado. O ${caixa} vê a recusa${motivo ? ' e o motivo' : ''}; a venda continua como está.`
        : 'Recusado.',
    );
    folha.enviando = false;
    aCaminho.delete(id);
    desenhar();
  };

  // ---- on screen ----

  const tela = (sub: TelaDeAprovar): PartesDaTela => {
    const p = pedido(sub.id);
    // Compared by object: opening the same request again makes a new screen, which says that it is
    // searching until a read begun after that has answered.
    const ausente = conferida === sub ? html`Este pedido já foi decidido ou venceu.` : html`Buscando o pedido…`;
    return {
      corpo: p ? telaPedido(p, ctx.agora()) : html`<p class="nota">${ausente}</p>`,
      titulo: 'Pedido de aprovação',
      subtitulo: p ? `${p.caixa} · ${p.operador}` : '',
      voltar: 'fechar-sub',
    };
  };

  const folha = (f: FolhaDeAprovar): Marcacao => {
    const p = pedido(f.id);
    if (!p) return VAZIO;
    return f.t === 'recusar' ? folhaRecusar(p, f) : folhaConfirmar(p, { ...f, biometria: opcoes.biometria });
  };

  const abrirPedido = (id: string) => {
    estado.aba = 'aprovar';
    estado.sub = { t: 'pedido', id };
    estado.folha = null;
    estado.toast = null;
    desenhar();
  };

  return {
    entrar,
    atualizar,
    /** From outside the list, which may not know the request yet. */
    abrir: (id: string) => {
      abrirPedido(id);
      void atualizar();
    },
    numero: () => estado.pedidos.length,
    lista: (): Marcacao => telaAprovar(estado.pedidos, ctx.agora()),
    tela,
    folha,
    clique: porNome<[id?: string]>({
      pedido: id => id && abrirPedido(id),
      aprovar: id => id && abrirFolha({ t: 'confirmar', id, lendo: false, erro: null }),
      recusar: id => id && abrirFolha({ t: 'recusar', id, enviando: false, erro: null }),
      confirmar: id => id && void confirmar(id),
    }),
    enviar: (form: string, valor: Valor, elemento: HTMLFormElement) => {
      if (form !== 'recusar') return false;
      // A reason of nothing but spaces is sent as null, and the message after the refusal then
      // leaves the reason out.
      void recusar(elemento.dataset.pedido ?? '', valor('motivo').trim() || null);
      return true;
    },
  };
};
