import { dataValida } from '../../kit/dia';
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
  /** How much of each item was handed over. An item that is missing here was handed over completely. */
  itens: Record<string, number>;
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
  const dentro = ({ id, quantidade }: ItemDaParada) => {
    const entregue = c.itens[id] ?? Number.NaN;
    return entregue >= 0 && entregue <= quantidade;
  };
  if (contaItens(desfecho) && !p.itens.every(dentro)) return 'Confira a quantidade entregue de cada item.';
  return null;
};

/** Keeps what is typed into a field of the form. An empty quantity becomes NaN, for it must not count as zero. */
export const digitarNoComprovante = (c: Comprovante, campo: string, valor: string) => {
  if (campo === 'recebedor' || campo === 'observacao' || campo === 'reagendar') c[campo] = valor;
  else if (campo.startsWith('item-')) c.itens[campo.slice(5)] = valor.trim() ? Number(valor) : Number.NaN;
};

/** Before the form is sent, reads its quantities too: those that nobody has typed into are not in `c` yet. */
export const lerComprovante = (c: Comprovante, p: ParadaProjetada, valor: (campo: string) => string) => {
  const quantidades = contaItens(c.desfecho) ? p.itens.map(i => `item-${i.id}`) : [];
  for (const campo of quantidades) digitarNoComprovante(c, campo, valor(campo));
};
