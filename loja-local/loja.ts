import { escreverCanonico } from './assinatura.ts';
import { type Catalogo, criarCatalogo } from './dados/catalogo.ts';
import { type Cliente, criarClientes } from './dados/clientes.ts';
import { type Conta, criarContas } from './dados/contas.ts';
import { criarDividas, type Divida, type Recebido } from './dados/dividas.ts';
import { criarEstabelecimentos, type Estabelecimento } from './dados/estabelecimentos.ts';
import { criarPromocoes, type Promocao } from './dados/promocoes.ts';
import { criarAbastecimento } from './familias/abastecimento.ts';
import { type Ajuda, criarAjudas } from './familias/ajudas.ts';
import { criarAlertas } from './familias/alertas.ts';
import { criarAssistente } from './familias/assistente.ts';
import { criarCaixas } from './familias/caixas.ts';
import { criarCadastroDeClientes } from './familias/clientes.ts';
import { criarCobranca } from './familias/cobranca.ts';
import { criarContasPagar } from './familias/contas.ts';
import { criarCrediario } from './familias/crediario.ts';
import { criarTurnos, type Situacao } from './familias/dia.ts';
import { criarEntregas } from './familias/entregas.ts';
import { criarEstoque } from './familias/estoque.ts';
import { criarFormas } from './familias/formas.ts';
import { criarFotos } from './familias/fotos.ts';
import { criarModulos } from './familias/modulos.ts';
import { criarNotasDeCompra } from './familias/notas.ts';
import { criarOfertasDaTv } from './familias/ofertas-da-tv.ts';
import { criarOrcamentos } from './familias/orcamentos.ts';
import { criarPedidos } from './familias/pedidos.ts';
import { criarPedidosDeCompra } from './familias/pedidos-de-compra.ts';
import { criarCadastroDeProdutos } from './familias/produtos.ts';
import { criarPromocoesDaLoja } from './familias/promocoes.ts';
import { criarRelatorios } from './familias/relatorios.ts';
import { type Autorizacao, criarTv } from './familias/tv.ts';
import { criarVideos } from './familias/videos.ts';
import type { ChaveDaLoja } from './lacre.ts';
import { criarPessoa, criarPessoas, type Pessoa } from './pessoas.ts';
import { type Chamada, type Corpo, procurarRota, Recusa, type Rotas } from './rotas.ts';
import { criarSessoes, type Sessao } from './sessoes.ts';
import { criarTelaDaTv } from './tela-da-tv.ts';

/** What an approval is for: the fields of the request that the write must match. */
export interface Alvo {
  action: string;
  permissionItemId?: string | null;
  saleId?: string | null;
  saleItemId?: string | null;
  amount?: string | null;
}

export interface Ficha {
  readonly id: string;
  readonly nome: string;
  /** Makes the invented data of one store differ from the next one's. */
  readonly semente: number;
  /** How many customers the store has. */
  readonly clientela: number;
  /** The store runs the newest version: alerts, credit by bank and pay day, and more of each customer. */
  readonly nova: boolean;
}

/** What a family of routes finds in its store. All families share this data: what one changes, the others see. */
export interface Loja extends Ficha {
  /** The store's clock. Ask it for the time, never the machine: test commands can set it. */
  agora(): Date;
  /** Things happen by themselves, as in a real store; without it only commands make them happen. */
  readonly movimento: boolean;
  readonly estabelecimentos: readonly Estabelecimento[];
  readonly catalogo: Catalogo;
  readonly clientes: Cliente[];
  /**
   * What customers owe, whether they pay at the counter or to a collector. dividas.ts adds fine and interest, and books
   * payments.
   */
  readonly dividas: Divida[];
  /** What they have paid since the store opened, beside the registers' own receipts. */
  readonly recebidos: Recebido[];
  /** The bills that the store has to pay. */
  readonly contas: Conta[];
  /** Promotions on prices. The running ones are also on the TVs. */
  readonly promocoes: Promocao[];
  /** The registers' calls for help. */
  readonly ajudas: Ajuda[];
  /** The registers as they stand now, with their sales of today, or of so many days. */
  turnos(dias?: number): Situacao[];
  /**
   * Call it last before a write. A person who needs approval must send one that was given for this very change, and it
   * counts once. Fields that `alvo` leaves out may have any value. With 'ate do dono' even the owner needs it. Answers the
   * name of the person who approved. Refuses with APPROVAL_REQUIRED or APPROVAL_INVALID.
   */
  exigirAprovacao(chamada: Chamada, alvo: Alvo, quem?: 'ate do dono'): string | null;
  /** Asks for an approval in the person's name. Their app sends the approval with its next try. */
  pedirAprovacao(pessoa: Pessoa, alvo: Alvo, motivo: string): { requestId: string };
}

/** Neither TVs nor videos offer what somebody has marked as sold out. */
const criarOfertas = (loja: Loja) => {
  const ofertasDaTv = criarOfertasDaTv(loja);
  return { ofertasDaTv, videos: criarVideos(loja, ofertasDaTv) };
};

/**
 * One line for each family. It keeps its own data in its closure, and returns, beside its routes, what test commands
 * call.
 */
const abrirFamilias = (loja: Loja) => ({
  pessoa: criarPessoa(loja),
  abastecimento: criarAbastecimento(loja),
  ajudas: criarAjudas(loja),
  assistente: criarAssistente(loja),
  alertas: criarAlertas(loja),
  caixas: criarCaixas(loja),
  contas: criarContasPagar(loja),
  entregas: criarEntregas(loja),
  estoque: criarEstoque(loja),
  formas: criarFormas(),
  fotos: criarFotos(loja),
  modulos: criarModulos(loja),
  crediario: criarCrediario(loja),
  clientes: criarCadastroDeClientes(loja),
  notas: criarNotasDeCompra(loja),
  produtos: criarCadastroDeProdutos(loja),
  orcamentos: criarOrcamentos(loja),
  cobranca: criarCobranca(loja),
  pedidosDeCompra: criarPedidosDeCompra(loja),
  promocoes: criarPromocoesDaLoja(loja),
  ...criarOfertas(loja),
  relatorios: criarRelatorios(loja),
});

interface Opcoes {
  ficha: Ficha;
  agora(): Date;
  movimento: boolean;
  usuario: string;
  senha: string;
  chave: Promise<ChaveDaLoja>;
  sessoes: Sessao[];
  autorizacoes: Autorizacao[];
  aoMudar(): void;
}

/** A call to the store as the cloud hands it on: the cloud has already checked the device and its signature. */
export interface Encomenda {
  aparelho: string;
  /** The login of the person the device was paired for. */
  dono: string;
  metodo: string;
  rota: string;
  corpo: Corpo | null;
}

export const criarLoja = (opcoes: Opcoes) => {
  const { ficha, agora, movimento, usuario, senha, chave, sessoes, autorizacoes, aoMudar } = opcoes;
  const pessoas = criarPessoas(usuario);
  const entrada = criarSessoes({ loja: ficha, agora, pessoas, senha, chave, sessoes, aoMudar });
  const clientes = criarClientes(ficha.id, ficha.semente, ficha.clientela);
  const { turnos, cumprir } = criarTurnos({ ...ficha, agora, clientes });
  const pedidos = criarPedidos({ agora, movimento, turnos, cumprir });
  const estabelecimentos = criarEstabelecimentos(ficha.id);
  const catalogo = criarCatalogo(ficha.id, ficha.semente, agora);
  const loja: Loja = {
    ...ficha,
    agora,
    movimento,
    estabelecimentos,
    catalogo,
    clientes,
    dividas: criarDividas(clientes, estabelecimentos, ficha.semente, agora()),
    recebidos: [],
    contas: criarContas(ficha.id, agora()),
    promocoes: criarPromocoes(ficha.id, catalogo.produtos, agora()),
    ajudas: [],
    turnos,
    exigirAprovacao: pedidos.exigirAprovacao,
    pedirAprovacao: pedidos.pedirAprovacao,
  };
  const familias = abrirFamilias(loja);
  const tv = criarTv(loja, { autorizacoes, pedidosPendentes: pedidos.pendentes, aoMudar });
  const telaDaTv = criarTelaDaTv(loja, familias.ofertasDaTv);
  const rotas: Rotas = Object.assign(
    {},
    ...[entrada, pedidos, tv, ...Object.values(familias)].map(familia => familia.rotas),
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
    // A repeat may carry a newer approval than the first try. It is still the same write, so the approval is not
    // compared.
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

  return { ...familias, pedidos, tv, telaDaTv, atender, pessoaDe, encerrarSessoes: entrada.encerrarTodas };
};
