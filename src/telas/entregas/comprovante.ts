import { dataValida } from '../../kit/dia';
import { lerQuantidade, pontoAmbiguo, pontoConfunde } from '../../kit/quantidade';
import type { Desfecho } from './contrato';
import type { ItemDaParada, ParadaProjetada } from './modelo';

/** What happened at a stop, as far as the courier has written it down. */
export interface Comprovante {
  desfecho: Desfecho;
  recebedor: string;
  /** The signature, a PNG as a `data:` address. */
  assinatura: string | null;
  /** Whether there is a picture of what went wrong (`foto`), and one of the signed stub (`canhoto`). */
  foto: boolean;
  canhoto: boolean;
  /**
   * How much of each item was handed over, exactly as typed: a half-typed number must survive a redraw. An item that is
   * missing here was handed over completely.
   */
  itens: Record<string, string>;
  observacao: string;
  reagendar: string;
}

export const comprovanteVazio = (desfecho: Desfecho = 'ENTREGUE'): Comprovante => ({
  desfecho,
  recebedor: '',
  assinatura: null,
  foto: false,
  canhoto: false,
  itens: {},
  observacao: '',
  reagendar: '',
});

/** Whether somebody has received goods with this outcome, and so has to sign. */
export const temRecebedor = (d: Desfecho) => d === 'ENTREGUE' || d === 'PARCIAL';
/** Whether some goods were missing or damaged with this outcome, so that the courier has to count each item. */
export const contaItens = (d: Desfecho) => d === 'PARCIAL' || d === 'AVARIA';

/**
 * How much of an item was handed over; NaN where that is not clear. "1.000" of thousands of bricks may be one or a
 * thousand. Where there are fewer it is a fraction: the keyboard of some phones has only the point.
 */
export const quantidadeEntregue = ({ itens }: Comprovante, { id, quantidade }: ItemDaParada): number => {
  const texto = itens[id];
  if (texto === undefined) return quantidade;
  return quantidade >= 1000 && pontoAmbiguo(texto) ? Number.NaN : lerQuantidade(texto);
};

/** What is still missing in the proof, in words: the first thing only. Null when it may go out. */
export const validarComprovante = (p: ParadaProjetada, c: Comprovante): string | null => {
  const { desfecho } = c;
  if (temRecebedor(desfecho) && !(c.recebedor.trim() && c.assinatura))
    return 'Informe quem recebeu e colha a assinatura.';
  if (['RECUSADO', 'AVARIA', 'PARCIAL'].includes(desfecho) && !c.foto) return 'Adicione a foto da ocorrência.';
  if (p.canhoto && temRecebedor(desfecho) && !c.canhoto)
    return 'Falta o canhoto da NF-e. A conclusão exige o canhoto ou aprovação do gerente pela loja.';
  if (desfecho === 'REAGENDADO' && !dataValida(c.reagendar))
    return 'Sugira a nova data; o gerente confirma o reagendamento.';
  const errado = contaItens(desfecho) && p.itens.find(i => !(quantidadeEntregue(c, i) <= i.quantidade));
  if (!errado) return null;
  const digitado = c.itens[errado.id] ?? '';
  return pontoAmbiguo(digitado) ? pontoConfunde(digitado) : 'Confira a quantidade entregue de cada item.';
};

/** Keeps what is typed into a field of the form. */
export const digitarNoComprovante = (c: Comprovante, campo: string, valor: string) => {
  if (campo === 'recebedor' || campo === 'observacao' || campo === 'reagendar') c[campo] = valor;
  else if (campo.startsWith('item-')) c.itens[campo.slice(5)] = valor;
};
