import type { DestinoDoAviso } from '../aparelho/contrato';
import { ehObjeto, lerObjeto } from '../kit/objeto';
import type { Casca } from './casca';
import { mudar } from './estado';

/** What the next page has to know of the login that is over. */
export interface Passagem {
  /** Why it is over, where the person did not end it. */
  erro: string | null;
  /** The person wants to add a store. */
  adicionar: boolean;
  /** The store has no login route. Names it: the next page may be another store's, where a tap must let nobody in. */
  semSenha: string | null;
  /** A notice that was tapped, and waits for its person. */
  destino: DestinoDoAviso | null;
  /** The page before could not load the whole app. */
  renovada: boolean;
  /** What was typed at the entry, but for the password. */
  usuario: string;
  nomeDoAparelho: string;
}

const CHAVE = 'aruve-app-passagem';
/** A page that ends sooner than this says nothing while it does. */
const DEMORA_MS = 400;
/** By then the new page would be here, had it arrived. */
const SEM_PAGINA_MS = 3000;

const mostrarLogo = (c: Casca, esperando: string | null) => {
  mudar(c, { fase: 'carregando', esperando });
  c.desenhar();
};

const depoisDe = (c: Casca, ms: number, texto: string) => {
  const relogio = setTimeout(() => mostrarLogo(c, texto), ms);
  return () => clearTimeout(relogio);
};
const avisarQueEnvia = (c: Casca) => depoisDe(c, DEMORA_MS, 'Terminando de enviar…');

/** What the person has begun is finished, while the page may still have to stay. */
export const terminar = async (c: Casca) => {
  const { fase } = c.estado;
  const pronto = avisarQueEnvia(c);
  await c.dentro?.terminar();
  pronto();
  mudar(c, { fase, esperando: null });
};

const deixarPassagem = (passagem: Partial<Passagem>) => {
  try {
    sessionStorage.setItem(CHAVE, JSON.stringify(passagem));
  } catch {
    // The next page then begins like any other.
  }
};

const texto = (valor: unknown) => (typeof valor === 'string' ? valor : '');

/** Handed over once: a reload after it begins like any other. */
export const pegarPassagem = (): Passagem => {
  let deixada = null;
  try {
    deixada = lerObjeto(sessionStorage.getItem(CHAVE) ?? '');
    sessionStorage.removeItem(CHAVE);
  } catch {
    // Without storage nothing was left.
  }
  const { erro, adicionar, semSenha, destino, renovada, usuario, nomeDoAparelho } = deixada ?? {};
  const { tipo, id } = ehObjeto(destino) ? destino : {};
  return {
    erro: typeof erro === 'string' ? erro : null,
    adicionar: adicionar === true,
    semSenha: typeof semSenha === 'string' ? semSenha : null,
    destino: typeof tipo === 'string' && typeof id === 'string' ? { tipo, id } : null,
    renovada: renovada === true,
    usuario: texto(usuario),
    nomeDoAparelho: texto(nomeDoAparelho),
  };
};

/**
 * One page serves one login. Whoever was in is out only by this: the page starts anew, so that nothing they began goes
 * on in the next person's name. `sair`: by their own will, so the login ends at the store too. `recarregar`: all that
 * is wanted is another page, as of a newer version.
 */
export const criarRecomecar = (c: Casca) => {
  const { estado, opcoes, porta } = c;
  let acabando = false;

  const digitado = (nome: string) => c.raiz.querySelector<HTMLInputElement>(`[name="${nome}"]`)?.value ?? '';

  return async (passagem: Partial<Passagem> = {}, para?: 'sair' | 'recarregar') => {
    if (acabando) return;
    acabando = true;
    // Who was about to come in goes on in the next page.
    const entrando = para === 'recarregar' && estado.fase !== 'app';
    const daEntrada = entrando && {
      destino: estado.destino,
      usuario: digitado('usuario'),
      nomeDoAparelho: digitado('nome'),
    };
    const convite = entrando ? c.pareamento.convite() : null;
    c.entrada.desistir();
    c.pareamento.desistir();
    c.dentro?.relogios.parar();
    mostrarLogo(c, null);
    const pronto = avisarQueEnvia(c);
    const antes = () => Promise.all([c.dentro?.terminar(), c.pareamento.acabar()]);
    await (para === 'sair' && porta.sessao ? porta.sessao.sair(antes) : porta.encerrar?.(antes))?.catch(() => {});
    pronto();
    deixarPassagem({ semSenha: estado.lojaSemSenha ? estado.vinculo : null, ...daEntrada, ...passagem });
    // The demo knows one person only, and goes on in place.
    const reiniciar = opcoes.reiniciarApp ?? (para === 'recarregar' && (() => location.reload()));
    if (reiniciar) {
      reiniciar(convite);
      depoisDe(c, SEM_PAGINA_MS, 'Sem internet para abrir de novo. Esperando…');
      return;
    }
    mudar(c, { sub: null, folha: null, toast: null, aviso: null, pessoa: null, usuario: '', esperando: null });
    acabando = false;
    await c.pareamento.comecar();
  };
};
