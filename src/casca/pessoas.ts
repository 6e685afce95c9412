import type { Pessoa } from '../porta/contrato';
import { pessoaComFuncoes } from '../porta/funcoes';
import type { Casca, Pessoas } from './casca';
import { perfilDaRua, podeEtiquetas } from './permissoes';

const ENTRE_LEITURAS_MS = 60_000;

/** Keeps the person's record and the labels' shortcut in step with the store, without a new login. */
export const criarPessoas = (c: Casca): Pessoas => {
  const { estado } = c;
  let lidaEm = 0;
  let relendo = false;

  /** Null when nothing changed. */
  const lerMudanca = async () => {
    lidaEm = c.agora().getTime();
    const { pessoa } = await c.completar();
    const nova = await pessoa().then(pessoaComFuncoes, () => null);
    const vale = nova && estado.fase === 'app';
    return vale && JSON.stringify(nova) !== JSON.stringify(estado.pessoa) ? nova : null;
  };

  /**
   * Takes the new record, and the redraw closes what it no longer allows. Another kind of profile has another
   * frame and other polls: it starts as after a login, and so does who is left without a screen on the street.
   */
  const trocar = (nova: Pessoa) => {
    const antes = perfilDaRua(c);
    estado.pessoa = nova;
    c.desenhar();
    const rua = perfilDaRua(c);
    if (rua === antes && (!rua || estado.sub)) return;
    c.dentro?.relogios.parar();
    estado.destino = null;
    void c.entrada.depoisDeEntrar();
  };

  /** Whoever tapped is told by the screen that asked; a poll's refusal is nobody's business. */
  const funcaoDesligada = async () => {
    if (estado.fase !== 'app' || !estado.pessoa || relendo) return;
    relendo = true;
    const nova = await lerMudanca();
    relendo = false;
    if (nova) trocar(nova);
  };

  const reler = async () => {
    // The device itself knows whether another window has let somebody else in, or went on to another store.
    if (estado.sessao) await c.porta.sessao?.guardada().catch(() => {});
    if (estado.fase !== 'app' || !estado.pessoa || c.agora().getTime() - lidaEm < ENTRE_LEITURAS_MS) return;
    if (podeEtiquetas(c)) c.dentro?.controles.etiquetas?.emSilencio(k => k.atualizar());
    const nova = await lerMudanca();
    if (nova) trocar(nova);
  };

  return { funcaoDesligada, reler };
};
