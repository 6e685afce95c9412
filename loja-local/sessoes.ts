/*
 * Opens, checks and ends the logins of one store. The login route opens the sealed credentials
 * with the store's key, hands the token out once and keeps its digest in the shared list; daFicha
 * turns a token back into its login by hashing it again. Changes to the list are followed by
 * aoMudar.
 */
import { resumoHex } from './bytes.ts';
import { abrirLacre, type ChaveDaLoja, publicar } from './lacre.ts';
import type { Pessoa } from './pessoas.ts';
import { Recusa, type Rotas } from './rotas.ts';

const DURACAO_MS = 12 * 3_600_000;

/** A login. Only the digest of its token is kept, so nobody can get in with what the store's file holds. */
export interface Sessao {
  readonly resumo: string;
  readonly loja: string;
  readonly login: string;
  readonly aparelho: string;
  readonly venceEm: number;
}

interface Opcoes {
  loja: { id: string; nome: string };
  agora(): Date;
  pessoas: readonly Pessoa[];
  senha: string;
  chave: Promise<ChaveDaLoja>;
  /** One list for all stores of the organisation; each store adds and reads only its own logins. */
  sessoes: Sessao[];
  aoMudar(): void;
}

export const criarSessoes = ({ loja, agora, pessoas, senha, chave, sessoes, aoMudar }: Opcoes) => {
  // Empties and refills the same array instead of making a new one, because the other stores hold
  // a reference to it.
  const encerrar = (quais: (s: Sessao) => boolean) => {
    const ficam = sessoes.filter(s => !quais(s));
    sessoes.splice(0, sessoes.length, ...ficam);
    aoMudar();
  };

  const daFicha = async (token: unknown, aparelho: string): Promise<Sessao> => {
    const resumo = await resumoHex(String(token));
    // A token counts only in the store and on the device where it was issued. A login is over at
    // the very millisecond of venceEm, and using it does not extend it.
    const sessao = sessoes.find(s => s.resumo === resumo && s.loja === loja.id && s.aparelho === aparelho);
    if (!sessao || sessao.venceEm <= agora().getTime()) throw new Recusa(401, 'SESSION_EXPIRED');
    return sessao;
  };

  const rotas: Rotas = {
    'GET /v1/app/session/key': async () => publicar(await chave),

    'POST /v1/app/session/login': async ({ corpo, aparelho }) => {
      const aberta = await abrirLacre(await chave, aparelho, corpo.sealed);
      const pessoa = pessoas.find(p => p.login.toLowerCase() === aberta.login.toLowerCase());
      // An unknown login and a wrong password get the same answer, so the caller cannot tell which
      // one failed.
      if (!pessoa || aberta.senha !== senha) throw new Recusa(401, 'INVALID_CREDENTIALS');
      const token = `${crypto.randomUUID()}${crypto.randomUUID()}`;
      const venceEm = agora().getTime() + DURACAO_MS;
      sessoes.push({ resumo: await resumoHex(token), loja: loja.id, login: pessoa.login, aparelho, venceEm });
      aoMudar();
      return {
        token,
        expiresAt: new Date(venceEm).toISOString(),
        userDisplayName: pessoa.nome,
        profileDisplayName: pessoa.perfil,
        storeName: loja.nome,
      };
    },

    'POST /v1/app/session/logout': ({ sessao }) => {
      // Compares by identity, so sessao must be the very object from the list, as daFicha returns
      // it.
      if (sessao) encerrar(s => s === sessao);
      return null;
    },
  };

  return { rotas, daFicha, encerrarTodas: () => encerrar(s => s.loja === loja.id) };
};
