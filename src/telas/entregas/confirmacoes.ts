import type { PosicaoDoAparelho } from '../../aparelho/localizacao';
import type { ContextoDoControle } from '../../casca/contrato';
import { type Aviso, deuCerto, naoDeu, recado } from '../../kit/aviso';
import { ateOFim } from '../../kit/em-curso';
import { FRASES_NUVEM } from '../../porta/frases';
import {
  comoResultado,
  FalhaDaLoja,
  faltaAprovacao,
  fraseDaFalha,
  type Recusa,
  type ResultadoDaPorta,
} from '../../porta/resultado';
import type { Esperando, PedidoDaEntrega, PortaDasEntregas, RotaDoContrato } from './contrato';
import { aindaVai } from './espera';
import { type Andamento, naParada, type TelaDoEntregador } from './estado';
import { conferirFaltantes, FORA_DE_HORA, type RotaProjetada } from './modelo';
import { NOVA_PARADA } from './novidades';
import type { Assunto, Pedidos } from './pedidos';
import { tamanhoDeCodigo } from './pegar';
import { fraseDaEntrada, fraseDaRecusa } from './pegar-visoes';
import type { RotaLida } from './rota';

interface Contexto extends Pick<ContextoDoControle, 'desenhar'> {
  e: Andamento;
  porta: PortaDasEntregas;
  pedidos: Pedidos;
  registro(): RotaDoContrato | null;
  rota(): RotaProjetada | null;
  aplicar(rota: RotaDoContrato): Promise<void>;
  /** The courier has taken a delivery over: its stop is no news. */
  pegou(): void;
  /** Scrolls to the refused sends, which lie above the button that closes the day. */
  mostrarRecusas(): void;
  /** Brings the route up to date. */
  reler(): Promise<RotaLida>;
  irPara(tela: TelaDoEntregador): void;
  avisar(aviso: Aviso): void;
  onde(): Promise<PosicaoDoAparelho | null>;
  /** Ends once all that the courier has done until now is in the queue. */
  tudoNaFila(): Promise<unknown>;
}

const SEM_INTERNET = 'O Aprovar precisa de internet.';

interface Falta {
  aviso: Aviso;
  segura(envio: Esperando): boolean;
}
/** What keeps the courier from leaving the store. Refused sends do not: the courier can read of them on Meu dia. */
const PARA_SAIR: Falta = {
  aviso: naoDeu('Confirme os envios pendentes antes de sair.'),
  segura: aindaVai,
};
/** What keeps the courier from closing the day. A refused proof does, for it can be corrected only on an open route. */
const PARA_ENCERRAR: Falta = {
  aviso: naoDeu('Há envios pendentes. Confirme todos antes de encerrar.'),
  segura: envio => aindaVai(envio) || envio.tipo === 'comprovante',
};
/**
 * So long the courier waits for hundreds of positions, as after a weekend on which the route was left open: once it is
 * closed, the store may take no more of them.
 */
const POSICOES_DO_DIA_MS = 30_000;

const naoConfirmou = (falha: unknown): Recusa => ({
  ok: false,
  motivo: fraseDaFalha(falha, 'Não foi possível confirmar com a loja.'),
});

/** Actions that only the store can decide. The courier waits for its answer, so there is one at a time. */
export const criarConfirmacoes = (ctx: Contexto) => {
  const { e, porta, pedidos, registro, rota, aplicar, irPara, avisar, onde, desenhar } = ctx;
  const { fila } = porta;
  let ocupado: string | null = null;
  let codigo = '';
  let podePegar = true;

  /** Opens the next screen only if the courier is still where they tapped. By now they may be writing a proof. */
  const irDe = (antes: TelaDoEntregador, para: TelaDoEntregador) => {
    if (e.tela === antes) irPara(para);
  };

  const umaPorVez = async (acao: string, fazer: () => Promise<ResultadoDaPorta<unknown>>) => {
    if (ocupado) return;
    ocupado = acao;
    desenhar();
    const r = await fazer();
    if (!r.ok) avisar(naoDeu(r.motivo));
    ocupado = null;
    desenhar();
  };
  /**
   * `fazer` first sends what waits and reads the route, and only then acts: the page must not end in between. Whoever
   * leaves the app meanwhile reads on the next page why it failed.
   */
  const confirmar = (acao: string, fazer: () => Promise<unknown>) =>
    umaPorVez(acao, () => ateOFim(comoResultado(fazer(), naoConfirmou)));

  // ---- approvals ----

  const daCarga = (): Assunto => `carga:${registro()?.routeId}`;
  const doCodigo = (): Assunto => `codigo:${codigo}`;
  /** What a request from the open screen is about: the stub, the code or the load. */
  const daTela = (): Assunto => {
    if (naParada(e.tela)) return `canhoto:${e.paradaId}`;
    return e.tela === 'pegar' ? doCodigo() : daCarga();
  };

  const lerDecisao = async (sobre: Assunto) => {
    const antes = pedidos.sobre(sobre);
    if (!antes) return;
    const pedido = await porta.aprovacao(antes.requestId).catch(falha => {
      // The store has dropped the request: the courier can make another one.
      if (falha instanceof FalhaDaLoja && falha.reason === 'REQUEST_NOT_FOUND') pedidos.esquecer(sobre);
      throw falha;
    });
    pedidos.guardar(sobre, pedido);
    // Above another stop the answer would seem to be about that one.
    if (daTela() !== sobre) return;
    if (pedido.state === 'APPROVED') avisar(deuCerto('O gerente aprovou. Confirme a ação para continuar.'));
    else if (pedido.state === 'PENDING') avisar(recado('O pedido ainda aguarda o gerente.'));
    else avisar(naoDeu('O pedido não foi aprovado ou já venceu.'));
  };
  /** Only reads: whoever leaves the app need not wait for the answer. */
  const consultar = (acao: string, sobre: Assunto) =>
    umaPorVez(acao, () => comoResultado(lerDecisao(sobre), naoConfirmou));

  const pedir = async (acao: PedidoDaEntrega['acao'], de: string | null | undefined) => {
    if (!navigator.onLine) throw new Error(SEM_INTERNET);
    if (!de) return;
    const sobre = daTela();
    pedidos.guardar(sobre, await porta.pedirAprovacao({ acao, de }));
    if (daTela() === sobre) avisar(recado('Pedido enviado. Aguarde a decisão do gerente.'));
  };

  /** Sends the approval along, also with a repeat, until the action is done or the store no longer accepts it. */
  const comAprovacao = async <T>(sobre: Assunto, fazer: (approvalId: string | null) => Promise<T>): Promise<T> => {
    try {
      const feito = await fazer(pedidos.sobre(sobre)?.approvalId ?? null);
      pedidos.esquecer(sobre);
      return feito;
    } catch (falha) {
      if (falha instanceof FalhaDaLoja && faltaAprovacao(falha.reason)) pedidos.esquecer(sobre);
      throw falha;
    }
  };

  // ---- leaving and closing ----

  /** Sends what waits, and answers what still keeps the courier from going on. */
  const oQueFalta = async ({ aviso, segura }: Falta, posicoesMs?: number) => {
    await ctx.tudoNaFila();
    await fila.sincronizar(posicoesMs);
    const faltam = fila.esperam().filter(segura);
    if (faltam.length) avisar(aviso);
    return faltam;
  };

  /** Reads the route again. Fails if it has a stop that was not there at the tap: the courier has to see it first. */
  const semNovas = async (vista: RotaProjetada) => {
    const { erro, aviso } = await ctx.reler();
    const r = rota();
    if (!r || erro || aviso) throw new Error(erro ?? FRASES_NUVEM.STORE_OFFLINE);
    if (r.paradas.some(p => !vista.paradas.some(v => v.id === p.id))) throw new Error(NOVA_PARADA);
    return r;
  };

  const terminar = async () => {
    const { tela } = e;
    const vista = rota();
    if (!vista) return;
    if (!navigator.onLine) throw new Error('Conecte à loja para confirmar a saída.');
    if ((await oQueFalta(PARA_SAIR)).length) return;
    const r = await semNovas(vista);
    const sobre = daCarga();
    if (!conferirFaltantes(r) && !pedidos.sobre(sobre)?.approvalId) return irDe(tela, 'diferencas');
    await aplicar(await comAprovacao(sobre, approvalId => porta.conferir(r.id, approvalId)));
  };

  const encerrar = async () => {
    const r = rota();
    if (!r) return;
    if (r.estado !== 'CONFERIDA') throw new Error(FORA_DE_HORA.encerrar);
    const faltam = await oQueFalta(PARA_ENCERRAR, POSICOES_DO_DIA_MS);
    if (faltam.some(x => x.recusa !== null)) ctx.mostrarRecusas();
    if (faltam.length) return;
    await semNovas(r);
    await aplicar(await porta.encerrar(r.id));
  };

  // ---- another's delivery ----

  const pegar = async () => {
    if (!navigator.onLine) throw new Error('Conecte à loja para pegar a entrega pelo QR.');
    if (!tamanhoDeCodigo(codigo)) throw new Error('Confira o código da entrega.');
    // The code of this tap: another one may be read while the phone finds out where it is.
    const code = codigo;
    const sobre = doCodigo();
    const geo = await onde();
    const { routeId, version, status } = registro() ?? {};
    const visto = `${routeId}:${version}`;
    const resposta = await comAprovacao(sobre, approvalId => porta.pegar(code, geo, approvalId, visto));
    const { result, reason, route, approvalRequestId } = resposta;
    if (result === 'PEDIU_APROVACAO' && approvalRequestId) {
      pedidos.guardar(sobre, { requestId: approvalRequestId, state: 'PENDING', approvalId: null });
      return avisar(recado('A entrega estava com outro entregador. Aguarde a aprovação do gerente.'));
    }
    if (reason === 'NAO_PODE_PEGAR') podePegar = false;
    if (result !== 'ENTROU' && result !== 'JA_ERA_SUA') throw new Error(fraseDaRecusa(resposta));
    // The store may have put the delivery into the courier's next route. The screen stays with the route that is out.
    const naProxima = status === 'CONFERIDA' && route && route.routeId !== routeId;
    if (route && !naProxima) await aplicar(route);
    ctx.pegou();
    codigo = '';
    irDe('pegar', 'dia');
    const entrou = result === 'ENTROU' ? fraseDaEntrada(resposta) : 'Esta entrega já era sua.';
    avisar(deuCerto(naProxima ? `${entrou} Ela está na rota ${route.number}.` : entrou));
  };

  return {
    /** Whether `linha` told the courier that some sends have to go first, and by now they have. */
    jaEnviou: (linha: Aviso | null) =>
      [PARA_SAIR, PARA_ENCERRAR].some(({ aviso, segura }) => aviso === linha && !fila.esperam().some(segura)),
    vista: () => ({ ocupado, codigo, pedido: pedidos.sobre(daTela()) }),
    podePegar: () => podePegar,
    terminar: () => confirmar('en-terminar', terminar),
    encerrar: () => confirmar('en-encerrar', encerrar),
    pedirCarga: () => confirmar('en-pedir-carga', () => pedir('DELIVERY_LOAD_DIFF', registro()?.routeId)),
    pedirCanhoto: () => confirmar('en-pedir-canhoto', () => pedir('DELIVERY_STUB_MISSING', e.paradaId)),
    consultar: () => consultar('en-consultar-aprovacao', daTela()),
    digitar: (texto: string) => {
      codigo = texto;
    },
    pegar: () =>
      pedidos.sobre(doCodigo())?.state === 'PENDING' ? consultar('en-claim', doCodigo()) : confirmar('en-claim', pegar),
  };
};
