import type { ContextoDoControle } from '../../casca/contrato';
import { deuCerto, naoDeu } from '../../kit/aviso';
import { dataValida, diaLocal, somarDias } from '../../kit/dia';
import { seNaoVir } from '../../kit/em-curso';
import { mudando } from '../../kit/em-dia';
import { criarComAprovacao } from '../../porta/com-aprovacao';
import { criarComoVisto } from '../../porta/como-visto';
import { comoResultado } from '../../porta/resultado';
import type { LoteDePrecos, NotaParaPrecificar, PortaDoPrecificar, PrecosSalvos } from './contrato';
import type { Decisoes, EstadoDoPrecificar, FolhaDaAprovacao } from './estado';
import { fraseResultado } from './fim-visoes';
import type { NotaAberta } from './nota';
import { conferir } from './regras';

type Contexto = Pick<ContextoDoControle, 'casca' | 'agora' | 'desenhar' | 'raiz'> & {
  porta: Pick<PortaDoPrecificar, 'nota' | 'salvarPrecos' | 'pedirAprovacao'>;
};

const SEM_PEDIDO =
  'Sua função de preço é "Com aprovação" e esta ligação ainda não pede a aprovação pelo App. Peça ao gerente na Dervona.';
const NO_PASSADO = 'Marque um dia e hora à frente (ex.: amanhã 7h).';

export const amanha7 = (agora: Date): string => `${somarDias(diaLocal(agora), 1)}T07:00`;

/** The device's own date and time as an instant; null when it has passed, or is no date. */
export const instanteAFrente = (local: string, agora: Date): string | null => {
  const instante = dataValida(local.slice(0, 10)) ? new Date(local) : null;
  return instante && instante > agora ? instante.toISOString() : null;
};

const itensDoLote = ({ items }: NotaParaPrecificar, decisoes: Decisoes): LoteDePrecos['items'] =>
  items.flatMap(({ itemNumber }) => {
    const decisao = decisoes.get(itemNumber);
    if (!decisao) return [];
    const { productId, price } = decisao;
    const pacotes = Object.entries(decisao.presentations);
    const presentations = pacotes.map(([presentationId, novo]) => ({ presentationId, price: novo }));
    return [{ itemNumber, productId, price, ...(presentations.length && { presentations }) }];
  });

/** Saves all prices that were decided on the open invoice in one go. Some people need a manager's approval for it. */
export const criarSalvar = (
  { casca, agora, desenhar, raiz, porta }: Contexto,
  estado: EstadoDoPrecificar,
  { receber, acabouDeAvisar }: Pick<NotaAberta, 'receber' | 'acabouDeAvisar'>,
  aoSalvar: (salvos: PrecosSalvos) => void,
) => {
  const gravarComAprovacao = criarComAprovacao();
  const comoVisto = criarComoVisto();
  const vigencia = () => {
    const effectiveFrom = estado.valer === 'TROCA' ? null : instanteAFrente(estado.agendado, agora());
    return estado.valer === 'TROCA' || effectiveFrom ? { effectiveFrom } : null;
  };

  return async () => {
    const { nota, decisoes } = estado;
    const items = nota ? itensDoLote(nota, decisoes) : [];
    if (!nota || !items.length || estado.enviando || estado.folha || acabouDeAvisar()) return;
    if (!vigencia()) {
      estado.erro = NO_PASSADO;
      return desenhar();
    }

    const { documentId } = nota;
    const espera: { folha: FolhaDaAprovacao | null } = { folha: null };
    const pedir = porta.pedirAprovacao;
    const r = await gravarComAprovacao({
      mudanca: JSON.stringify([documentId, items]),
      precisa: casca.pessoa?.precificar?.needsApproval === true,
      pedir: pedir && (() => pedir(`Precificar pela nota ${nota.number} (${nota.supplier.name})`)),
      aguardando: () => {
        espera.folha = { t: 'aprovacao', estado: 'PEDINDO', erro: null };
        Object.assign(estado, { enviando: false, erro: null, folha: espera.folha });
        desenhar();
      },
      aberta: () => estado.folha === espera.folha,
      gravar: async approvalId => {
        espera.folha = null;
        estado.folha = null;
        // While the manager was deciding, the chosen hour may have passed.
        const quando = vigencia();
        if (!quando) return { ok: false, motivo: NO_PASSADO };
        Object.assign(estado, { enviando: true, erro: null });
        desenhar();
        // Each save changes when its items were last reviewed. So if an earlier save without an answer was done, this
        // one rests on newer reviews, and counts as another save.
        const visto = JSON.stringify(nota.items.map(i => [i.product?.currentPrice, i.review?.at]));
        return comoVisto({
          // Compare every time, also after a lost answer: a price that is already as decided may come from that save,
          // any other one was set by somebody else.
          assunto: null,
          vista: nota,
          base: lida => conferir(lida, decisoes).mudou,
          reler: () => comoResultado(porta.nota(documentId)),
          mudou: agora => `${receber(agora)} Confira e salve de novo.`,
          enviar: () =>
            mudando(
              'produtos',
              porta.salvarPrecos(documentId, { items, ...quando, approvalId: approvalId ?? null }, visto),
            ),
        });
      },
      frases: { semPedido: SEM_PEDIDO, negada: '' },
    });
    // No result: the person has given up waiting for the manager.
    if (!r) return;
    estado.enviando = false;
    const naTela = casca.sub?.t === 'precificar';
    if (naTela) casca.aviso = null;
    if (r.ok) {
      aoSalvar(r.data);
      const feito = deuCerto(fraseResultado(r.data));
      if (naTela) seNaoVir(feito);
      else casca.aviso = feito;
    } else if (espera.folha) Object.assign(espera.folha, { estado: 'RECUSADO', erro: r.motivo || null });
    else {
      estado.erro = r.motivo;
      if (!naTela) casca.aviso = naoDeu(r.motivo);
    }
    desenhar();
    if (!r.ok) raiz.querySelector('[data-form="pn-fim"] .erro')?.scrollIntoView({ block: 'center' });
  };
};
