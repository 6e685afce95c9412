import { diaLocal, somarDias } from '../tempo.ts';
import type { Produto } from './produtos.ts';

export type Situacao = 'ATIVA' | 'AGENDADA' | 'VENCIDA' | 'ENCERRADA';

export interface ItemPromovido {
  readonly produto: Produto;
  /** Cents: `de` is the price when the promotion began, `por` the price in the promotion. */
  readonly de: number;
  por: number;
  /** When the current shelf label was printed. Null while there is none, and again after a new price. */
  etiquetaEm: string | null;
  /** A label of this promotion was printed before, so customers may have seen its price. */
  jaEtiquetado: boolean;
  /** The product was taken out of the promotion, but is kept in the list: its label may still be on the shelf. */
  saiu: boolean;
  /** The label is still on the shelf: the register charges the label's price until it is taken down. */
  segura: boolean;
}

export interface Correcao {
  readonly correctionId: string;
  readonly action: 'EDITAR' | 'EXCLUIR';
  readonly reasonKind: string;
  readonly note: string | null;
  readonly at: string;
  readonly by: string;
  mediaConfirmedAt: string | null;
}

export interface Promocao {
  readonly id: string;
  readonly codigo: string;
  nome: string;
  de: string;
  ate: string;
  readonly onde: 'CAIXAS' | 'TOTENS' | 'AMBOS';
  readonly regra: { kind: string; value: string };
  readonly itens: ItemPromovido[];
  readonly criadaPor: string;
  canceladaEm: string | null;
  arquivadaEm: string | null;
  /** The labels of this promotion say "while stocks last". */
  readonly fraseDoEstoque: boolean;
  /** The corrections of the promotion, the newest first. */
  readonly correcoes: Correcao[];
  /** Somebody said that the store has these products: the TVs show them, whatever the stock figures say. */
  temProdutos: boolean;
}

export const situacaoDe = ({ canceladaEm, de, ate }: Promocao, hoje: string): Situacao => {
  if (canceladaEm) return 'ENCERRADA';
  if (ate < hoje) return 'VENCIDA';
  return de > hoje ? 'AGENDADA' : 'ATIVA';
};

export const vivos = ({ itens }: Promocao): ItemPromovido[] => itens.filter(i => !i.saiu);

/** The running or scheduled promotion that a product is in. */
export const promocaoDe = (promocoes: readonly Promocao[], produto: Produto, hoje: string) =>
  promocoes.find(p => ['ATIVA', 'AGENDADA'].includes(situacaoDe(p, hoje)) && vivos(p).some(i => i.produto === produto));

export const codigoDoNumero = (numero: number): string => `P-${String(numero).padStart(4, '0')}`;

export const itemPromovido = (produto: Produto, por: number, em: string | null = null): ItemPromovido => ({
  produto,
  de: produto.noCaixa ?? 0,
  por,
  etiquetaEm: em,
  jaEtiquetado: em !== null,
  saiu: false,
  segura: false,
});

/** One in each state that a promotion can be in, and an old one whose labels say nothing of the stock. */
export const criarPromocoes = (loja: string, produtos: readonly Produto[], agora: Date): Promocao[] => {
  const hoje = diaLocal(agora);
  const em = agora.toISOString();
  // Tests name the first products and rely on their prices, so promotions take later ones.
  const sobra = produtos.slice(300).filter(p => !p.fracionado && (p.noCaixa ?? 0) > 5_00 && (p.custo ?? 0) > 0);
  let lugar = 0;
  const promocao = (
    nome: string,
    [de, ate]: readonly [number, number],
    quantos: number,
    outros: Partial<Promocao> & { etiquetada?: boolean } = {},
  ): Promocao => {
    const { etiquetada = true, ...resto } = outros;
    const numero = ++lugar;
    const daVez = sobra.filter((_, i) => i % 40 === numero).slice(0, quantos);
    return {
      id: `${loja}-promo-${numero}`,
      codigo: codigoDoNumero(numero),
      nome,
      de: somarDias(hoje, de),
      ate: somarDias(hoje, ate),
      onde: 'AMBOS',
      regra: { kind: 'PERCENTUAL', value: '10' },
      itens: daVez.map(p => itemPromovido(p, Math.round((p.noCaixa ?? 0) * 0.9), etiquetada ? em : null)),
      criadaPor: 'Rogério Nakamura',
      canceladaEm: null,
      arquivadaEm: null,
      fraseDoEstoque: true,
      correcoes: [],
      temProdutos: true,
      ...resto,
    };
  };
  return [
    promocao('Semana da reforma', [-3, 3], 5),
    promocao('Ofertas do fim de semana para quem vai pintar a casa toda', [2, 5], 3, { etiquetada: false }),
    promocao('Saldão de verão', [-21, -5], 4),
    promocao('Dia do eletricista', [-8, 6], 2, { canceladaEm: em }),
    promocao('Jardim em flor', [-12, 9], 2, { fraseDoEstoque: false }),
  ];
};
