import type { Sessao } from '../aparelho/cofre';
import { type ChaveDeEntrada, lacrar } from '../aparelho/lacre';
import { identidadeDoVinculo } from '../aparelho/vinculos';
import { semEsperarMuito } from '../kit/espera';
import type { ComoEntrar, Porta, ResumoDaSessao } from './contrato';
import { FRASES_NUVEM, PELO_CONVITE } from './frases';
import { bloqueia, FalhaDaLoja, type ResultadoDaPorta } from './resultado';
import type { Transporte } from './transporte';

interface Entrada {
  token: string;
  expiresAt: string;
  userDisplayName: string;
  profileDisplayName: string;
  storeName: string;
}

const resumo = ({ pessoa, perfil, loja, expiraEm, pessoaDeHoje, soSenha }: Sessao): ResumoDaSessao => {
  return { pessoa, perfil, loja, expiraEm, ...(pessoaDeHoje && { semRede: true }), ...(soSenha && { soSenha }) };
};

/** The store has no passwords: the pairing alone says who comes in. */
const semSenhas = (falha: unknown) => falha instanceof FalhaDaLoja && falha.reason === 'ROUTE_NOT_ALLOWED';

/** Logging in and out. The password leaves the device only sealed for the store's own server. */
export const sessaoNuvem = ({ chamar, registro, cofre, quem, agora, encerrar, ouBloqueio }: Transporte) => {
  const aPedido = (sinal?: AbortSignal) => ({ sessao: null, entrando: true, sinal }) as const;

  /** The key with which passwords are sealed for the store. */
  const pedirChave = async (sinal?: AbortSignal) => {
    try {
      return await chamar<ChaveDeEntrada>('GET', '/v1/app/session/key', undefined, aPedido(sinal));
    } catch (falha) {
      if (semSenhas(falha) && (await registro()).alheio) throw new FalhaDaLoja(PELO_CONVITE, 0, 'NOT_PAIRED_PERSON');
      throw falha;
    }
  };

  const entrar = async (login: string, senha: string, { sinal, soSenha }: ComoEntrar): Promise<Sessao> => {
    const vinculo = await registro();
    const antes = await cofre.lerSessao?.();
    const sealed = await lacrar(await pedirChave(sinal), vinculo.deviceId, login, senha);
    const r = await chamar<Entrada>('POST', '/v1/app/session/login', { sealed }, aPedido(sinal));
    sinal?.throwIfAborted();
    // Meanwhile another window has paired the phone anew, or somebody else has logged in there: the phone is theirs
    // now.
    const depois = await cofre.lerSessao?.();
    const deOutra = depois && depois.token !== antes?.token && depois.pessoa !== r.userDisplayName;
    if (deOutra || (await registro()).pareadoEm !== vinculo.pareadoEm)
      throw new FalhaDaLoja(FRASES_NUVEM.SESSION_EXPIRED, 401, 'SESSION_EXPIRED');
    const sessao: Sessao = {
      token: r.token,
      expiraEm: r.expiresAt,
      pessoa: r.userDisplayName,
      perfil: r.profileDisplayName,
      loja: r.storeName,
      vinculo: identidadeDoVinculo(vinculo),
      entrouEm: agora().toISOString(),
      ...(soSenha && { soSenha }),
    };
    quem.guardarPessoa(null);
    await quem.guardarSessao(sessao);
    return sessao;
  };

  return {
    sessao: {
      async guardada(): Promise<ResumoDaSessao | null> {
        const vinculo = await registro().catch(() => null);
        const sessao = vinculo && (await quem.sessao(vinculo).catch(() => null));
        return sessao && resumo(sessao);
      },

      async pedeSenha(sinal?: AbortSignal): Promise<boolean> {
        try {
          await pedirChave(sinal);
          return true;
        } catch (falha) {
          return semSenhas(falha) ? false : ouBloqueio(falha);
        }
      },

      async entrar(usuario: string, senha: string, como: ComoEntrar = {}): Promise<ResultadoDaPorta<ResumoDaSessao>> {
        const login = usuario.trim();
        if (!login || !senha) return { ok: false, motivo: FRASES_NUVEM.FIELD_INVALID, codigo: 'FIELD_INVALID' };
        try {
          return { ok: true, data: resumo(await entrar(login, senha, como)) };
        } catch (erro) {
          if (!(erro instanceof FalhaDaLoja))
            return { ok: false, motivo: 'Não deu para entrar agora. Tente de novo.', codigo: 'UNKNOWN' };
          // The login that this device still holds must not let a blocked person in without a network.
          if (bloqueia(erro)) await quem.recusar();
          // Not after the person gave the try up: somebody else may be in by now, and would lose their login.
          if (semSenhas(erro) && !como.sinal?.aborted) await quem.semLogin();
          return { ok: false, motivo: erro.motivo, codigo: erro.reason ?? String(erro.status) };
        }
      },

      async sair(antes?: () => Promise<unknown>): Promise<void> {
        const sessao = await quem.sair();
        const vinculo = await registro().catch(() => null);
        // Before the logout: a write that reaches the store after it would be refused.
        await encerrar(antes);
        if (!vinculo || sessao?.vinculo !== identidadeDoVinculo(vinculo)) return;
        // At a silent store the token ends by its own expiry.
        await semEsperarMuito(chamar('POST', '/v1/app/session/logout', {}, { sessao }));
      },
    },
  } satisfies Partial<Porta>;
};
