import './etiquetas.css';
import type { ContextoDoControle, PartesDaTela } from '../../casca/contrato';
import { porNome } from '../../kit/acoes';
import { deuCerto, naoDeu } from '../../kit/aviso';
import { mudando } from '../../kit/em-dia';
import type { Marcacao } from '../../kit/marcacao';
import { criarVez } from '../../kit/vez';
import { reais } from '../../kit/visoes';
import { criarComoVisto } from '../../porta/como-visto';
import type { EtiquetaPendente, EtiquetasPendentes, PortaDasEtiquetas } from '../../porta/etiquetas';
import { comoResultado, fraseDaFalha, type ResultadoDaPorta } from '../../porta/resultado';
import { lembrarEtiquetas, precosAguardando } from './atalho';
import type { EstadoDasEtiquetas } from './estado';
import { chaveDaEtiqueta, folhaConfirmarEtiquetas, telaEtiquetas } from './etiquetas-visoes';

export type ContextoDasEtiquetas = Pick<ContextoDoControle, 'casca' | 'desenhar'> & {
  porta: PortaDasEtiquetas;
};

/** The price increases that the register holds until their new shelf label is confirmed. */
export const criarControleEtiquetas = ({ casca, desenhar, porta }: ContextoDasEtiquetas) => {
  const estado: EstadoDasEtiquetas = { lista: null, erro: null, carregando: false, enviando: false, folha: null };
  const novaVez = criarVez();
  let jaPerguntou = false;

  const atualizar = async () => {
    const vale = novaVez();
    estado.carregando = true;
    estado.erro = null;
    desenhar();
    try {
      const lista = await porta.pendentes();
      if (vale()) {
        estado.lista = lista;
        lembrarEtiquetas(lista.holding);
      }
    } catch (falha) {
      if (vale()) estado.erro = fraseDaFalha(falha, 'Não deu para falar com a loja agora.');
    }
    if (!vale()) return;
    jaPerguntou = true;
    estado.carregando = false;
    desenhar();
  };

  const pedirConfirmacao = (itens: readonly EtiquetaPendente[]) => {
    if (!itens.length) return;
    estado.folha = { itens, erro: null };
    desenhar();
  };

  /** One write at a time. A refusal is told where the person is by then: on the sheet, on this screen or on another. */
  const enviar = async <T>(pedir: () => Promise<ResultadoDaPorta<T>>, contar: (feito: T) => string) => {
    if (estado.enviando) return;
    estado.enviando = true;
    casca.aviso = null;
    (estado.folha ?? estado).erro = null;
    desenhar();
    const r = await pedir();
    estado.enviando = false;
    if (!r.ok) {
      if (casca.sub?.t === 'etiquetas') (estado.folha ?? estado).erro = r.motivo;
      else casca.aviso = naoDeu(r.motivo);
      desenhar();
      // A confirmation without an answer may be done all the same: the list tells what the register charges.
      return estado.folha ? atualizar() : undefined;
    }
    estado.folha = null;
    casca.aviso = deuCerto(contar(r.data));
    await atualizar();
  };

  const comoVisto = criarComoVisto();

  /** The store applies a confirmation to whatever price is waiting then, which may not be the one on the label. */
  const confirmar = async () => {
    const { folha } = estado;
    if (!folha) return;
    const daFolha = ({ items }: EtiquetasPendentes) =>
      folha.itens.map(vista => items.find(i => chaveDaEtiqueta(i) === chaveDaEtiqueta(vista)) ?? vista);
    await enviar(
      () =>
        comoVisto({
          assunto: null,
          vista: folha.itens,
          base: itens => itens.map(i => i.price),
          reler: () => comoResultado(porta.pendentes().then(daFolha)),
          // Takes over one changed price at a time. The person is told of it, and their next tap confirms that price.
          mudou: agora => {
            const outra = agora.find((i, n) => i.price !== folha.itens[n]?.price);
            folha.itens = folha.itens.map((vista, n) => (outra && agora[n] === outra ? outra : vista));
            return outra ? precoMudou(outra) : '';
          },
          enviar: () =>
            mudando(
              'produtos',
              porta.confirmar(folha.itens.map(({ productId, presentationId }) => ({ productId, presentationId }))),
            ),
        }),
      feito => avisoDaTroca(feito, casca.pessoa?.nome || 'você'),
    );
  };

  /** Labels of packages are printed in the back office. */
  const imprimir = async () => {
    const avulsas = (estado.lista?.items ?? []).filter(i => i.presentationId === null);
    if (avulsas.length) await enviar(() => porta.imprimir(avulsas), avisoDaImpressao);
  };

  return {
    /** The last list, possibly old; null before the first answer. */
    lista: () => estado.lista,
    /** Prices that the register holds; null until the store has been asked once. */
    aguardando: () => estado.lista?.holding ?? (jaPerguntou ? 0 : null),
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
    clique: porNome<[arg?: string]>({
      'et-atualizar': atualizar,
      'et-confirmar-todas': () => pedirConfirmacao(estado.lista?.items ?? []),
      'et-trocada': chave => pedirConfirmacao((estado.lista?.items ?? []).filter(i => chaveDaEtiqueta(i) === chave)),
      'et-confirmar': confirmar,
      'et-fechar': () => {
        if (estado.enviando) return;
        estado.folha = null;
        desenhar();
      },
      'et-imprimir-todas': imprimir,
    }),
  };
};

const precoMudou = ({ description, price }: EtiquetaPendente) =>
  `O preço de ${description} mudou para ${reais(price)}. Confira a etiqueta antes de confirmar.`;

const avisoDaTroca = ({ confirmed, pending }: { confirmed: number; pending: number }, quem: string): string => {
  if (!confirmed) return 'Nada a confirmar: a etiqueta já estava trocada.';
  const feitas = confirmed === 1 ? 'Etiqueta confirmada' : `${confirmed} etiquetas confirmadas`;
  return `${feitas} por ${quem}: o caixa já cobra o preço novo.${pending > 0 ? ` Faltam ${pending}.` : ''}`;
};

const avisoDaImpressao = (r: { queued: number; already: number; skipped: number }): string => {
  const partes = [
    r.queued === 1 ? '1 etiqueta enviada à impressora da loja' : `${r.queued} etiquetas enviadas à impressora da loja`,
    `${r.already} já na fila`,
    r.skipped === 1 ? '1 sai na Dervona (embalagem)' : `${r.skipped} saem na Dervona (embalagem)`,
  ].filter(p => !p.startsWith('0 '));
  return `${partes.join(' · ') || 'Nada a imprimir'}. Depois de colar na gôndola, confirme a troca.`;
};
