import { naoDeu } from '../kit/aviso';
import type { Pessoa } from '../porta/contrato';
import { FRASE_FUNCAO_DESLIGADA, pessoaComFuncoes } from '../porta/funcoes';
import { FalhaDaLoja } from '../porta/resultado';
import type { Casca, Pessoas } from './casca';
import { mudar } from './estado';
import { perfilDaRua, podeEtiquetas, temAba } from './permissoes';

const ENTRE_LEITURAS_MS = 60_000;

/** Keeps the person's record and the labels' shortcut in step with the store, without a new login. */
export const criarPessoas = (c: Casca): Pessoas => {
  const { estado } = c;
  let lidaEm = 0;
  let relendo = false;

  /** Null when nothing changed, or when the answer is about a login that is over. */
  const lerMudanca = async () => {
    const vez = c.entrada.vez();
    lidaEm = c.agora().getTime();
    const nova = await c.porta.pessoa().then(pessoaComFuncoes, falha => {
      // Another tab went on to another store, and this one is answered no more.
      if (falha instanceof FalhaDaLoja && falha.reason === 'STORE_CHANGED') c.opcoes.reiniciarApp?.();
      return null;
    });
    const vale = nova && vez === c.entrada.vez() && estado.fase === 'app';
    return vale && JSON.stringify(nova) !== JSON.stringify(estado.pessoa) ? nova : null;
  };

  /** Takes the new record. Another kind of profile has other screens and other polls: it starts as after a login. */
  const trocar = (nova: Pessoa) => {
    const antes = perfilDaRua(c);
    estado.pessoa = nova;
    if (!temAba(c, estado.aba)) mudar(c, { aba: 'inicio', sub: null, folha: null });
    if (perfilDaRua(c) === antes) return c.desenhar();
    c.dentro?.relogios.parar();
    mudar(c, { sub: null, folha: null });
    void c.entrada.depoisDeEntrar();
  };

  const funcaoDesligada = async () => {
    if (estado.fase !== 'app' || !estado.pessoa) return;
    estado.aviso = naoDeu(FRASE_FUNCAO_DESLIGADA);
    c.desenhar();
    if (relendo) return;
    relendo = true;
    const nova = await lerMudanca();
    relendo = false;
    if (!nova) return;
    mudar(c, { aviso: naoDeu(FRASE_FUNCAO_DESLIGADA), sub: null, folha: null });
    trocar(nova);
  };

  const reler = async () => {
    if (estado.fase !== 'app' || !estado.pessoa || c.agora().getTime() - lidaEm < ENTRE_LEITURAS_MS) return;
    if (podeEtiquetas(c)) c.dentro?.controles.etiquetas?.emSilencio(k => k.atualizar());
    const nova = await lerMudanca();
    if (nova) trocar(nova);
  };

  return { funcaoDesligada, reler };
};
