import type { DestinoDoAviso } from '../aparelho/contrato';
import { naoDeu } from '../kit/aviso';
import { ateOFim, envioNaoConfirmado, nadaEmCurso, tudoDito } from '../kit/em-curso';
import { espera } from '../kit/espera';
import { ehObjeto, lerObjeto } from '../kit/objeto';
import type { Casca } from './casca';
import { mudar } from './estado';
import { coberto } from './por-cima';

/** What the next page has to know of the login that is over. */
export interface Passagem {
  /** Why the login is over, where the person did not end it. */
  erro: string | null;
  /** What to tell of a write that failed, where the person left before they saw that. */
  naoFeito: string | null;
  /** The person wants to add a store. */
  adicionar: boolean;
  /**
   * Names the open store if it has no login route, for there a tap lets the person in. The next page may open another
   * store, where a tap must let nobody in.
   */
  semSenha: string | null;
  /** A notice that was tapped: what it is about opens once the person is in. */
  destino: DestinoDoAviso | null;
  /** The page before could not load the whole app. */
  renovada: boolean;
  /** What was typed at the entry, but for the password. */
  usuario: string;
  nomeDoAparelho: string;
}

const CHAVE = 'aruve-app-passagem';
/** Only a page that takes longer than this to end says what it is waiting for. */
const DEMORA_MS = 400;
/** If this page is still here after this time, the new one could not be loaded. */
const SEM_PAGINA_MS = 3000;
/** How often a page that would lose something tries again to save it. */
const ENTRE_TENTATIVAS_MS = 2000;

/** Only the logo is on the screen, and below it what the page waits for. */
const mostrarEspera = (c: Casca, esperando: string) => {
  mudar(c, { esperando });
  c.desenhar();
};

const depoisDe = (c: Casca, ms: number, texto: string) => {
  const relogio = setTimeout(() => mostrarEspera(c, texto), ms);
  return () => clearTimeout(relogio);
};
const ENVIANDO = 'Terminando de enviar…';
const avisarQueEnvia = (c: Casca) => depoisDe(c, DEMORA_MS, ENVIANDO);

/** Finishes what the person has begun. Answers what to tell them of a write that failed meanwhile. */
const acabarTudo = async (c: Casca) => {
  // A feature may send something only now, as a total that was typed but not saved: that counts too.
  if (c.dentro) void ateOFim(c.dentro.terminar());
  const recusa = await nadaEmCurso();
  if (recusa === null) return undefined;
  // By the time that the next page tells this, the phone may be in somebody else's hands.
  const { fase, pessoa } = c.estado;
  return envioNaoConfirmado(recusa, fase === 'carregando' && pessoa ? `de ${pessoa.nome}` : undefined);
};

/** Where somebody is in, the notice that they tapped has been opened. One that is tapped later is for the next page. */
const esquecerTocado = ({ estado }: Casca) => {
  if (estado.fase === 'app') estado.destino = null;
};

/**
 * Finishes what the person has begun, before something that they want and that may leave them on this page, as a change
 * of store. Answers why they have to stay, if they have to.
 */
export const terminar = async (c: Casca) => {
  esquecerTocado(c);
  // The screen stays until there is something to say, but what it tells now may go before the person has read it.
  mudar(c, { esperando: '' });
  const pronto = avisarQueEnvia(c);
  const naoFeito = await acabarTudo(c);
  pronto();
  // The login has ended meanwhile: the next page tells why a write failed.
  if (c.estado.fase === 'carregando') return naoFeito;
  tudoDito();
  mudar(c, { esperando: null });
  return c.dentro?.perderia(true) ?? naoFeito;
};

const deixarPassagem = (passagem: Partial<Passagem>) => {
  try {
    sessionStorage.setItem(CHAVE, JSON.stringify(passagem));
  } catch {
    // Without storage the next page begins like any other.
  }
};

const texto = (valor: unknown) => (typeof valor === 'string' ? valor : null);

/** Reads what the page before has left, and deletes it: a later reload begins like any other. */
export const pegarPassagem = (): Passagem => {
  let deixada = null;
  try {
    deixada = lerObjeto(sessionStorage.getItem(CHAVE) ?? '');
    sessionStorage.removeItem(CHAVE);
  } catch {
    // Without storage nothing was left.
  }
  const { erro, naoFeito, adicionar, semSenha, destino, renovada, usuario, nomeDoAparelho } = deixada ?? {};
  const { tipo, id } = ehObjeto(destino) ? destino : {};
  return {
    erro: texto(erro),
    naoFeito: texto(naoFeito),
    adicionar: adicionar === true,
    semSenha: texto(semSenha),
    destino: typeof tipo === 'string' && typeof id === 'string' ? { tipo, id } : null,
    renovada: renovada === true,
    usuario: texto(usuario) ?? '',
    nomeDoAparelho: texto(nomeDoAparelho) ?? '',
  };
};

/**
 * One page serves one login, and only this ends it: the page starts anew, so that nothing the person has begun goes on
 * in the next one's name. `sair`: the person logs out, so the login ends at the store too. `recarregar`: only a new
 * page is wanted, as for a newer version.
 */
export const criarRecomecar = (c: Casca) => {
  const { estado, opcoes, porta } = c;
  let acabando = false;

  const digitado = (nome: string) => c.raiz.querySelector<HTMLInputElement>(`[name="${nome}"]`)?.value ?? '';

  return async (passagem: Partial<Passagem> = {}, para?: 'sair' | 'recarregar') => {
    if (acabando) return;
    if (para === 'recarregar' && estado.fase === 'app') {
      // The button was tapped again while the page is finishing what the person has begun.
      if (estado.esperando !== null) return;
      const fica = await terminar(c);
      // The login has ended meanwhile, and the page with it.
      if (acabando) return;
      if (fica) {
        // Why a write failed stands on its own screen, which is in sight again unless something lies over it.
        const dizer = coberto(estado) ? fica : c.dentro?.perderia(true);
        if (dizer) estado.aviso = naoDeu(dizer);
        return c.desenhar();
      }
    }
    acabando = true;
    // A person who was about to enter finds on the next page what they have typed.
    const entrando = para === 'recarregar' && estado.fase !== 'app';
    const daEntrada = entrando && { usuario: digitado('usuario'), nomeDoAparelho: digitado('nome') };
    const convite = entrando ? c.pareamento.convite() : null;
    c.entrada.desistir();
    c.pareamento.desistir();
    c.dentro?.relogios.parar();
    if (para === 'sair') esquecerTocado(c);
    mudar(c, { fase: 'carregando', esperando: null });
    c.desenhar();
    const pronto = avisarQueEnvia(c);
    let naoFeito: string | undefined;
    const antes = async (): Promise<void> => {
      naoFeito = (await acabarTudo(c)) ?? naoFeito;
      // Whoever logs out was told before what they would lose.
      const perda = para === 'sair' ? undefined : c.dentro?.perderia(false);
      if (!perda) {
        // All is safe now, but another write may still be on its way.
        if (estado.esperando) mostrarEspera(c, ENVIANDO);
        return;
      }
      pronto();
      mostrarEspera(c, perda);
      await espera(ENTRE_TENTATIVAS_MS);
      return antes();
    };
    await (para === 'sair' && porta.sessao ? porta.sessao.sair(antes) : porta.encerrar?.(antes))?.catch(() => {});
    pronto();
    const semSenha = estado.lojaSemSenha ? estado.vinculo : null;
    const { destino } = estado;
    deixarPassagem({ semSenha, destino, naoFeito: naoFeito ?? null, ...daEntrada, ...passagem });
    // The demo has only one person, and needs no new page for the next.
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
