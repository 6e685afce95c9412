import { criarAjudas } from './ajudas.ts';
import { escreverCanonico } from './assinatura.ts';
import { rotasDosCaixas } from './caixas.ts';
import { rotasDoEstoque } from './estoque.ts';
import type { ChaveDaLoja } from './lacre.ts';
import { criarPedidos } from './pedidos.ts';
import { criarPessoas, type Pessoa, rotasDaPessoa } from './pessoas.ts';
import { type Chamada, type Corpo, procurarRota, Recusa, type Rotas } from './rotas.ts';
import { criarSessoes, type Sessao } from './sessoes.ts';

/** What an approval is for: the fields of the request that the write must match. */
export interface Alvo {
  action: string;
  permissionItemId?: string | null;
  saleId?: string | null;
  saleItemId?: string | null;
}

/** What a family of routes may use of its store. */
export interface Loja {
  readonly id: string;
  readonly nome: string;
  /** Makes the invented data of one store differ from the next one's. */
  readonly semente: number;
  agora(): Date;
  /**
   * To be called last before a write: a person who needs approval must bring one given for this very
   * change, and it counts once. Refuses with APPROVAL_REQUIRED or APPROVAL_INVALID.
   */
  exigirAprovacao(chamada: Chamada, alvo: Alvo): void;
}

/** A family keeps its data in its closure, so each store has its own. */
export type Familia = (loja: Loja) => Rotas;

const FAMILIAS: readonly Familia[] = [rotasDaPessoa, rotasDosCaixas, rotasDoEstoque];

interface Opcoes {
  ficha: Pick<Loja, 'id' | 'nome' | 'semente'>;
  agora(): Date;
  /** Requests of the registers arrive by themselves. */
  movimento: boolean;
  usuario: string;
  senha: string;
  chave: Promise<ChaveDaLoja>;
  sessoes: Sessao[];
  aoMudar(): void;
}

/** A store call as the cloud hands it on, with the device already vouched for. */
export interface Encomenda {
  aparelho: string;
  /** The login of the person the device was paired for. */
  dono: string;
  metodo: string;
  rota: string;
  corpo: Corpo | null;
}

export const criarLoja = ({ ficha, agora, movimento, usuario, senha, chave, sessoes, aoMudar }: Opcoes) => {
  const pessoas = criarPessoas(usuario);
  const pedidos = criarPedidos(agora, movimento);
  const ajudas = criarAjudas(agora, movimento);
  const entrada = criarSessoes({ loja: ficha, agora, pessoas, senha, chave, sessoes, aoMudar });
  const loja: Loja = { ...ficha, agora, exigirAprovacao: pedidos.exigirAprovacao };
  const rotas: Rotas = Object.assign(
    {},
    entrada.rotas,
    pedidos.rotas,
    ajudas.rotas,
    ...FAMILIAS.map(familia => familia(loja)),
  );

  /** Writes already done, by device and operation: a repeat is answered, not done again. */
  const feitas = new Map<string, { conteudo: string; resposta: Promise<unknown> }>();

  const pessoaDe = (login: string): Pessoa => {
    const pessoa = pessoas.find(p => p.login === login);
    if (!pessoa) throw new Recusa(403, 'ACCESS_NOT_ALLOWED');
    return pessoa;
  };

  const atender = async ({ aparelho, dono, metodo, rota, corpo }: Encomenda): Promise<unknown> => {
    const { appSession, ...resto } = corpo ?? {};
    const sessao = appSession === undefined ? null : await entrada.daFicha(appSession, aparelho);
    const { pathname, searchParams: busca } = new URL(rota, 'http://loja');
    const chamar = procurarRota(rotas, metodo, pathname);
    if (!chamar) throw new Recusa(403, 'ROUTE_NOT_ALLOWED');
    const chamada: Chamada = { pessoa: pessoaDe(sessao?.login ?? dono), aparelho, sessao, corpo: resto, busca };

    const { operationId, approvalId, ...conteudo } = resto;
    if (typeof operationId !== 'string') return chamar(chamada);
    // The same action may come again under a newer approval: it is still the same action.
    const escrito = `${rota}\n${escreverCanonico(conteudo)}`;
    const operacao = `${aparelho}:${operationId}`;
    const antes = feitas.get(operacao);
    if (antes && antes.conteudo !== escrito) throw new Recusa(409, 'COMMAND_CONFLICT');
    if (antes) return antes.resposta;
    const resposta = (async () => chamar(chamada))();
    feitas.set(operacao, { conteudo: escrito, resposta });
    resposta.catch(() => feitas.delete(operacao));
    return resposta;
  };

  return { ...ficha, atender, pedidos, ajudas, pessoaDe, encerrarSessoes: entrada.encerrarTodas };
};
