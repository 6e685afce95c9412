/*
 * Holds the state behind the list of shelf labels that await confirmation, and turns named clicks
 * into calls to the store's port. Each action changes the one `estado` object and then calls
 * `desenhar`, and the views read that object afresh. After a confirmation or a print succeeds, the
 * list is fetched again rather than edited here. The two sends share `enviando`, so one cannot
 * start while the other is running.
 */
import '../estilos/precos.css';
import type { ContextoDoControle, PartesDaTela } from '../casca/contrato';
import type { EtiquetaPendente, PortaDasEtiquetas } from '../estoque/contrato';
import { porNome } from '../kit/acoes';
import type { Marcacao } from '../kit/marcacao';
import { criarVez } from '../kit/vez';
import { fraseDaFalha } from '../porta/resultado';
import type { EstadoDasEtiquetas } from './estado';
import { chaveDaEtiqueta, folhaConfirmarEtiquetas, precosAguardando, telaEtiquetas } from './etiquetas-visoes';

export type ContextoDasEtiquetas = Pick<ContextoDoControle, 'estado' | 'desenhar'> & { porta: PortaDasEtiquetas };
export type ControleEtiquetas = ReturnType<typeof criarControleEtiquetas>;

/** The price increases that the till holds until their new shelf label is confirmed. */
export const criarControleEtiquetas = ({ estado: casca, desenhar, porta }: ContextoDasEtiquetas) => {
  const estado: EstadoDasEtiquetas = { lista: null, erro: null, carregando: false, enviando: false, folha: null };
  const novaVez = criarVez();

  const atualizar = async () => {
    // Refreshes may overlap, so every write after the wait asks `vale()` first: a call whose turn
    // no longer counts changes neither the list nor the error.
    const vale = novaVez();
    estado.carregando = true;
    estado.erro = null;
    desenhar();
    try {
      const lista = await porta.pendentes();
      if (vale()) estado.lista = lista;
    } catch (falha) {
      if (vale()) estado.erro = fraseDaFalha(falha, 'Não deu para falar com a loja agora.');
    }
    // A call that lost its turn must leave `carregando` alone, because the call that holds the
    // turn clears it.
    if (!vale()) return;
    estado.carregando = false;
    desenhar();
  };

  const pedirConfirmacao = (itens: readonly EtiquetaPendente[]) => {
    // The list may have changed since the tap: a key that matches no label any more gives an empty
    // array, and no sheet opens.
    if (!itens.length) return;
    estado.folha = { itens, erro: null };
    desenhar();
  };

  const confirmar = async () => {
    const { folha } = estado;
    if (!folha || estado.enviando) return;
    estado.enviando = true;
    folha.erro = null;
    desenhar();
    const r = await porta.confirmar(
      folha.itens.map(({ productId, presentationId }) => ({ productId, presentationId })),
    );
    estado.enviando = false;
    if (!r.ok) {
      folha.erro = r.motivo;
      return desenhar();
    }
    // While the answer was on its way, `abrir` may have dropped this sheet and another may have
    // been opened. Only the sheet that was sent is closed.
    if (estado.folha === folha) estado.folha = null;
    // This must come before `atualizar`, which draws before its first wait and so shows the notice
    // and the closed sheet at once.
    casca.aviso = avisoDaTroca(r.data, casca.pessoa?.nome || 'você');
    await atualizar();
  };

  /** Labels of packages are printed in the back office. */
  const imprimir = async () => {
    // Before the first answer the list is null, which counts as empty here: nothing is sent.
    const itens = (estado.lista?.items ?? []).filter(i => i.presentationId === null);
    if (!itens.length || estado.enviando) return;
    estado.enviando = true;
    estado.erro = null;
    desenhar();
    const r = await porta.imprimir(itens.map(({ productId }) => ({ productId, presentationId: null })));
    estado.enviando = false;
    if (!r.ok) {
      // Printing has no sheet, so its error goes to the screen's own state, where the next
      // `atualizar` clears it.
      estado.erro = r.motivo;
      return desenhar();
    }
    casca.aviso = avisoDaImpressao(r.data);
    await atualizar();
  };

  const acoes = porNome<[string | undefined]>({
    'et-atualizar': atualizar,
    'et-confirmar-todas': () => pedirConfirmacao(estado.lista?.items ?? []),
    'et-trocada': chave => pedirConfirmacao((estado.lista?.items ?? []).filter(i => chaveDaEtiqueta(i) === chave)),
    'et-confirmar': confirmar,
    'et-fechar': () => {
      // During a send the sheet stays open, for a refusal is written on it.
      if (estado.enviando) return;
      estado.folha = null;
      desenhar();
    },
    'et-imprimir-todas': imprimir,
  });

  return {
    /** The last list, possibly old; null before the first answer. */
    lista: () => estado.lista,
    atualizar,
    abrir: () => {
      estado.folha = null;
      void atualizar();
    },
    tela: (): PartesDaTela => ({
      corpo: telaEtiquetas(estado),
      titulo: 'Etiquetas a trocar',
      subtitulo: estado.lista ? precosAguardando(estado.lista.holding) : 'Preços aguardando a etiqueta',
      voltar: 'fechar-sub',
    }),
    folha: (): Marcacao | null => estado.folha && folhaConfirmarEtiquetas(estado.folha, estado.enviando),
    clique: (acao: string, arg?: string) => acoes(acao, arg),
  };
};

/**
 * With `confirmed` 2 and `pending` 3 the text reads "2 etiquetas confirmadas por você: o caixa já
 * cobra o preço novo. Faltam 3." With `confirmed` 0 the number still pending is not mentioned.
 */
const avisoDaTroca = ({ confirmed, pending }: { confirmed: number; pending: number }, quem: string): string => {
  if (!confirmed) return 'Nada a confirmar: a etiqueta já estava trocada.';
  const feitas = confirmed === 1 ? 'Etiqueta confirmada' : `${confirmed} etiquetas confirmadas`;
  return `${feitas} por ${quem}: o caixa já cobra o preço novo.${pending > 0 ? ` Faltam ${pending}.` : ''}`;
};

const avisoDaImpressao = (r: { queued: number; already: number; skipped: number }): string => {
  // Parts that count zero are dropped by their start, "0 " with the space, so "10 já na fila"
  // stays. For 1 queued, 10 already there and 0 skipped, the first two parts remain, joined by a
  // dot.
  const partes = [
    r.queued === 1 ? '1 etiqueta enviada à impressora da loja' : `${r.queued} etiquetas enviadas à impressora da loja`,
    `${r.already} já na fila`,
    r.skipped === 1 ? '1 sai na Dervona (embalagem)' : `${r.skipped} saem na Dervona (embalagem)`,
  ].filter(p => !p.startsWith('0 '));
  return `${partes.join(' · ') || 'Nada a imprimir'}. Depois de colar na gôndola, confirme a troca.`;
};
