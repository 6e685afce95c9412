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

  /** Reads the person's record; null when nothing in it has changed. */
  const lerMudanca = async () => {
    lidaEm = c.agora().getTime();
    const { pessoa } = await c.completar();
    const nova = await pessoa().then(pessoaComFuncoes, () => null);
    const vale = nova && estado.fase === 'app';
    return vale && JSON.stringify(nova) !== JSON.stringify(estado.pessoa) ? nova : null;
  };

  /**
   * Takes the new record; the redraw closes what it no longer allows. Another kind of profile has another frame and
   * other polls, so the app starts as after a login. So it does for a street profile whose open screen has just closed.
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

  /**
   * The store has refused something because a function is switched off: reads the profile again. It shows no error:
   * after a tap the screen itself does, and a poll's refusal concerns nobody.
   */
  const funcaoDesligada = async () => {
    if (estado.fase !== 'app' || !estado.pessoa || relendo) return;
    relendo = true;
    const nova = await lerMudanca();
    relendo = false;
    if (nova) trocar(nova);
  };

  const reler = async () => {
    // Reading the stored login also finds out whether another window has let somebody else in, or opened another store:
    // then this page ends. The pairing screen stays, for an invite that is open there would be lost.
    if (estado.fase !== 'config') await c.porta.sessao?.guardada().catch(() => {});
    if (estado.fase !== 'app' || !estado.pessoa || c.agora().getTime() - lidaEm < ENTRE_LEITURAS_MS) return;
    if (podeEtiquetas(c)) c.dentro?.controles.etiquetas?.emSilencio(k => k.atualizar());
    const nova = await lerMudanca();
    if (nova) trocar(nova);
  };

  return { funcaoDesligada, reler };
};
