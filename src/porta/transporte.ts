import { assinar, chaveDoAparelho } from '../aparelho/chave';
import type { Cofre, Sessao } from '../aparelho/cofre';
import { identidadeDoVinculo, namespaceDoVinculo, type Registro, temEscopo, type Vinculo } from '../aparelho/vinculos';
import { espera } from '../kit/espera';
import { ehObjeto, type Objeto } from '../kit/objeto';
import { criarConexoes } from './conexoes';
import { criarCorreio, type OpcoesDoEnvio, SEM_RESPOSTA } from './correio';
import { FRASES_NUVEM, frase } from './frases';
import { aceita, motivoDe, type Resposta } from './nuvem';
import { type Buscar, PRAZO_DE_ESCRITA_MS, PRAZO_DE_LEITURA_MS } from './prazo';
import { criarQuem } from './quem';
import { bloqueia, FalhaDaLoja, semResposta } from './resultado';

export interface OpcoesDoTransporte {
  cofre: Cofre;
  agora?: () => Date;
  fetch?: Buscar;
  /** How often a call is repeated while the cloud does not know this device yet, as right after pairing. */
  tentativas?: number;
  esperaEntreTentativasMs?: number;
  prazoDeLeituraMs?: number;
  /** Shared by all that speak to the cloud from this page. */
  conexoes?: ReturnType<typeof criarConexoes>;
}

export interface OpcoesDaChamada {
  /** The login to speak for: the current one unless given, none when null. */
  sessao?: Sessao | null;
  /** The call is sent only while this login (`quemEsta`) lasts. */
  login?: string;
  /** Somebody is logging in: the call is sent even if the device was blocked a moment ago. */
  entrando?: true;
  /** A POST that changes nothing: a page that ends does not wait for its answer. */
  consulta?: true;
  /** Aborted by a caller that no longer wants the answer. */
  sinal?: AbortSignal | undefined;
}

const REVOGADO_MS = 5 * 60_000;

export const urlBase = (vinculo: Vinculo): string => {
  const id = encodeURIComponent;
  const organizacao = `organizations/${id(vinculo.organizacao)}`;
  return temEscopo(vinculo)
    ? `${vinculo.nuvem}/v2/mobile/${organizacao}/sites/${id(vinculo.physicalSiteId)}/nodes/${id(vinculo.storeNodeId)}`
    : `${vinculo.nuvem}/v1/mobile/${organizacao}`;
};

export const falha = (resposta: Resposta) => {
  const { details } = resposta.corpo;
  return new FalhaDaLoja(frase(resposta), resposta.status, motivoDe(resposta), ehObjeto(details) ? details : null);
};

/** Names the person for whom the store takes a call: that of the login, or without one that of the pairing. */
const nomeNaLoja = (vinculo: Registro, sessao: Sessao | null) =>
  `${sessao?.pessoa ?? vinculo.pareadoEm} ${identidadeDoVinculo(vinculo)}`;

const lojaAlterada = (frase: string) => new FalhaDaLoja(frase, 0, 'STORE_CHANGED');

/** The one road to a store: through the cloud, each request signed, and for one store only. */
export const criarTransporte = ({
  cofre,
  agora = () => new Date(),
  fetch: buscar = (url, pedido) => fetch(url, pedido),
  tentativas = 5,
  esperaEntreTentativasMs = 1500,
  prazoDeLeituraMs = PRAZO_DE_LEITURA_MS,
  conexoes = criarConexoes(),
}: OpcoesDoTransporte) => {
  const quem = criarQuem(cofre, agora);
  const { postar, buscarTexto, aoFuncaoDesligada, acabarPausa } = criarCorreio(buscar);
  /** The store this port speaks for, once it has spoken. */
  let destino: string | null = null;
  let descartado = false;
  let avisarLojaMudou = () => {};
  /** A blocked device goes on polling: until then (`performance.now()`) its calls are refused without being sent. */
  let revogadoAte = 0;

  const registro = async (): Promise<Registro> => {
    const ativo = await cofre.lerRegistro();
    if (!ativo) throw new FalhaDaLoja('Este celular ainda não foi configurado.', 0);
    const identidade = identidadeDoVinculo(ativo);
    if (descartado || (destino && destino !== identidade)) {
      if (!descartado) avisarLojaMudou();
      throw lojaAlterada('A loja foi alterada. Abra novamente a operação na loja selecionada.');
    }
    destino = identidade;
    return ativo;
  };

  /** Posts to `ponto`, one of the cloud's endpoints for a store. `rota` is the signed route, not the address. */
  const postarAssinado = async (
    vinculo: Registro,
    ponto: string,
    method: 'GET' | 'POST',
    rota: string,
    body?: Objeto | null,
    opcoes: OpcoesDoEnvio = {},
  ): Promise<Resposta> => {
    const par = await chaveDoAparelho(cofre);
    const envelope = await assinar(par, vinculo, { method, path: rota, body }, agora());
    const prazoMs = method === 'GET' ? prazoDeLeituraMs : PRAZO_DE_ESCRITA_MS;
    return postar(urlBase(vinculo) + ponto, envelope, { prazoMs, ...opcoes });
  };

  /**
   * Sends a call, and repeats it while the cloud does not know this device yet. A reading fails if another store was
   * opened meanwhile. The answer to a write always comes through: a page that ends still has to know what became of it.
   */
  const perguntar = async (
    vinculo: Registro,
    metodo: 'GET' | 'POST',
    rota: string,
    corpo: Objeto | undefined,
    { sinal, consulta }: OpcoesDaChamada,
  ): Promise<Resposta> => {
    const conferirLoja = async () => {
      if (identidadeDoVinculo(await registro()) !== identidadeDoVinculo(vinculo))
        throw lojaAlterada('A loja foi alterada. Abra novamente a operação.');
    };
    const enviar = (opcoes?: OpcoesDoEnvio) =>
      postarAssinado(vinculo, '/call', metodo, rota, corpo, { sinal, ...opcoes });
    for (let repetidas = 0; ; repetidas++) {
      const resposta = await (metodo === 'GET'
        ? conexoes.ler(enviar, prazoDeLeituraMs, sinal)
        : conexoes.escrever(enviar, consulta));
      if (metodo === 'GET') await conferirLoja();
      if (motivoDe(resposta) !== 'DEVICE_UNKNOWN' || repetidas >= tentativas) return resposta;
      await espera(esperaEntreTentativasMs);
      await conferirLoja();
    }
  };

  /** Names the login at this store; null while nobody is in. The same person's next login has another name. */
  const nomeDoLogin = (vinculo: Registro, sessao: Sessao | null) =>
    quem.pessoaLida() && `${sessao?.entrouEm ?? vinculo.pareadoEm} ${identidadeDoVinculo(vinculo)}`;

  const semNinguem = () => new FalhaDaLoja(FRASES_NUVEM.SESSION_EXPIRED, 401, 'SESSION_EXPIRED');

  /** Fails while nobody is in, and also when the login is no longer `ainda`. */
  const quemEsta = async (ainda?: string) => {
    const vinculo = await registro();
    const login = nomeDoLogin(vinculo, await quem.sessao(vinculo));
    if (!login || (ainda && ainda !== login)) throw semNinguem();
    return { login, namespace: namespaceDoVinculo(vinculo) };
  };

  const chamar = async <T>(
    metodo: 'GET' | 'POST',
    rota: string,
    corpo?: Objeto,
    opcoes: OpcoesDaChamada = {},
  ): Promise<T> => {
    const { sessao, login, entrando } = opcoes;
    const vinculo = await registro();
    const deQuem = sessao === undefined ? await quem.sessao(vinculo) : sessao;
    if (!entrando && performance.now() < revogadoAte)
      throw new FalhaDaLoja(FRASES_NUVEM.DEVICE_REVOKED, 403, 'DEVICE_REVOKED');
    if (login && login !== nomeDoLogin(vinculo, deQuem)) throw semNinguem();
    const nome = nomeNaLoja(vinculo, deQuem);
    const bloqueada = await quem.bloqueio(nome);
    const enviado = deQuem ? { ...corpo, appSession: deQuem.token } : corpo;
    const resposta = await perguntar(vinculo, metodo, rota, enviado, opcoes);
    if (aceita(resposta)) {
      if ('data' in resposta.corpo) {
        revogadoAte = 0;
        if (bloqueada) await quem.desbloquear(nome);
        return resposta.corpo.data as T;
      }
      // Something on the way answered in the cloud's place, such as a hotel's login page.
      throw falha(SEM_RESPOSTA);
    }
    const recusa = falha(resposta);
    const { reason: motivo } = recusa;
    if (bloqueia(recusa)) await quem.bloquear(nome, resposta);
    if (motivo === 'DEVICE_REVOKED') revogadoAte = performance.now() + REVOGADO_MS;
    // A late answer speaks of the login it was sent with, never of the next one.
    if (motivo === 'SESSION_EXPIRED' && deQuem && (await quem.sessao(vinculo))?.token === deQuem.token)
      await quem.acabar();
    throw recusa;
  };

  /** The refusal that told who is in that they are blocked; null once the store has taken a call of theirs. */
  const bloqueio = async () => {
    const vinculo = await registro();
    const recusa = await quem.bloqueio(nomeNaLoja(vinculo, await quem.sessao(vinculo)));
    return recusa && falha(recusa);
  };

  /** Throws `semEla`. Where that says only that no answer came, a blocked person reads that they are blocked. */
  const ouBloqueio = async (semEla: unknown): Promise<never> => {
    throw (semResposta(semEla) && (await bloqueio())) || semEla;
  };

  /** Fails for a person who is still blocked: they may take no more cash, and keep nothing else for the store. */
  const semBloqueio = async () => {
    if (await bloqueio()) await chamar('GET', '/v1/app/me').catch(ouBloqueio);
  };

  return {
    cofre,
    agora,
    buscarTexto,
    quem,
    registro,
    postar,
    postarAssinado,
    chamar,
    quemEsta,
    bloqueio,
    ouBloqueio,
    semBloqueio,
    aoFuncaoDesligada,
    aoLojaMudar(ouvinte: () => void) {
      avisarLojaMudou = ouvinte;
    },
    /** The person asks by hand: the next request goes out whatever was refused before. */
    tentarJa() {
      acabarPausa();
      revogadoAte = 0;
    },
    /** A store was paired: the next call binds to it, and a device it took in is no longer blocked. */
    soltar() {
      destino = null;
      revogadoAte = 0;
      quem.guardarPessoa(null);
    },
    /**
     * The page is ending. What `antes` does is still sent as the person's who is in; then they are out, and nothing
     * more is sent. Resolves once every write on its way has its answer.
     */
    async encerrar(antes?: () => Promise<unknown>) {
      await antes?.();
      await quem.encerrar();
      await conexoes.semEscritas();
    },
    /** Another store was chosen: this port answers no more, and the page starts again. */
    descartar() {
      descartado = true;
      quem.guardarPessoa(null);
    },
    descartado: () => descartado,
  };
};
export type Transporte = ReturnType<typeof criarTransporte>;
