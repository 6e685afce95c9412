import { vi } from 'vitest';
import type { PainelDoDia, Pessoa } from '../porta/contrato';
import type { TelaDeAprovar } from '../telas/aprovar/estado';
import type { ContextoDoControle, Controle, EstadoDoControle } from './contrato';

const HELENA: Pessoa = {
  nome: 'Helena',
  perfil: 'Proprietário',
  loja: 'Mercado',
  unidade: '',
  modulos: ['APROVAR', 'ALERTAS'],
};

/** The shell as a feature sees it, with a person inside: for tests of controllers. */
export const contextoDeTeste = (estado: Partial<EstadoDoControle> = {}) => {
  const ctx: ContextoDoControle = {
    casca: {
      fase: 'app',
      esperando: null,
      pessoa: HELENA,
      aba: 'inicio',
      sub: null,
      folha: null,
      toast: null,
      aviso: null,
      painel: null,
      pedidos: [],
      sangriasAvisadas: new Set(),
      avisados: new Set(),
      avisos: null,
      destino: null,
      lojaFora: 'nao',
      ocultar: false,
      ...estado,
    },
    agora: () => new Date(),
    desenhar: vi.fn(),
    levantarToast: vi.fn(toast => {
      ctx.casca.toast = toast;
    }),
    caminhoDoAlerta: () => null,
    ligada: chave => ctx.casca.pessoa?.funcoes?.[chave] !== false,
    opcoes: { digital: { confirmar: async () => true } },
    raiz: { querySelector: () => null } as unknown as HTMLElement,
  };
  return ctx;
};

/** Waits until everything is done that needs only the port's answers. */
export const assentar = () => new Promise(r => setTimeout(r));

/** Taps on what the feature draws, and waits for what comes of it. */
export const tocarEm =
  ({ clique }: Pick<Controle, 'clique'>) =>
  async (acao: string, arg?: string) => {
    clique?.(acao, arg);
    await assentar();
  };

/** Types into a form of the page: only what `campos` names stands there then. */
export const preencher = (
  { raiz }: Pick<ContextoDoControle, 'raiz'>,
  form: string,
  campos: Readonly<Record<string, string>>,
) => {
  const querySelector = (seletor: string) => {
    const [, qual, nome = ''] = /^\[data-form="(.+)"\] \[name="(.+)"\]$/.exec(seletor) ?? [];
    return qual === form && nome in campos ? { value: campos[nome] } : null;
  };
  Object.assign(raiz, { querySelector });
};

/** A question that is answered when the test says so. */
export const pendente = <T>() => {
  let responder: (valor: T) => void = () => {};
  const resposta = new Promise<T>(r => {
    responder = r;
  });
  return { resposta, responder };
};

/** A register's request, opened from the list. */
export const pedidoAberto = (id: string): TelaDeAprovar => ({
  t: 'pedido',
  id,
  sobre: { aba: 'aprovar', sub: null, folha: null },
});

export const comFuncoes = (funcoes: NonNullable<Pessoa['funcoes']>): Pessoa => ({ ...HELENA, funcoes });

export const painelDeTeste = (mudanca: Partial<PainelDoDia> = {}): PainelDoDia => ({
  loja: 'Mercado',
  unidade: '',
  vendasHoje: '100.00',
  numeroVendas: 2,
  ticketMedio: '50.00',
  variacao: null,
  alertas: [],
  aprovacoesPendentes: 0,
  caixas: [],
  atualizadoEm: '2026-03-07T14:00:00Z',
  ...mudanca,
});
