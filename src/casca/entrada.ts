import { pessoaComFuncoes } from '../porta/funcoes';
import { FalhaDaLoja, fraseDaFalha } from '../porta/resultado';
import type { Casca, Entrada } from './casca';
import { fecharTudo, mudar, pedeSenha } from './estado';
import { perfilDaRua, podeEtiquetas } from './permissoes';
import type { Tardio } from './tardio';

const VENCEU = 'Sua entrada venceu. Entre com usuário e senha.';

export const criarEntrada = (c: Casca): Entrada => {
  const { estado, porta } = c;
  /** Each login and logout counts one: what was asked before belongs to somebody else. */
  let vezes = 0;
  let ultimaPessoa: string | undefined;

  const recusar = (motivo: string | null) => {
    estado.erro = motivo;
    c.desenhar();
  };

  const esvaziarSenha = () => {
    const campo = c.raiz.querySelector<HTMLInputElement>('form[data-form="entrar-senha"] [name="senha"]');
    if (campo) campo.value = '';
  };

  const voltarASenha = (motivo: string) => {
    vezes++;
    estado.sessao = null;
    estado.pessoa = null;
    estado.entrada = 'senha';
    recusar(motivo);
  };

  /** No valid session is left in the port: the store, or the clock, has ended it. */
  const semSessaoGuardada = async () =>
    porta.sessao !== undefined && !estado.lojaSemSenha && !(await porta.sessao.guardada().catch(() => null));

  const entrarComSenha = async (usuario: string, senha: string) => {
    if (estado.entrando || estado.lendo) return;
    estado.usuario = usuario;
    if (!porta.sessao) return recusar('Entrar com usuário e senha chega com a ligação à loja pela nuvem.');
    if (!usuario.trim() || !senha) return recusar('Informe o usuário e a senha.');
    estado.entrando = true;
    recusar(null);
    const r = await porta.sessao.entrar(usuario, senha);
    if (!r.ok) {
      estado.entrando = false;
      esvaziarSenha();
      if (r.codigo === 'ROUTE_NOT_ALLOWED') {
        estado.lojaSemSenha = true;
        estado.entrada = 'biometria';
        return entrar();
      }
      if (!c.pareamento.usarConviteGuardado(r.codigo, r.motivo)) recusar(r.motivo);
      return;
    }
    estado.sessao = r.data;
    try {
      await c.carregarDentro();
      estado.pessoa = pessoaComFuncoes(await porta.pessoa());
    } catch (falha) {
      estado.entrando = false;
      return recusar(fraseDaFalha(falha));
    }
    estado.entrando = false;
    return depoisDeEntrar();
  };

  const entrar = async () => {
    if (estado.entrando || estado.lendo) return;
    if (porta.sessao && !estado.sessao && !estado.lojaSemSenha) {
      estado.entrada = 'senha';
      return recusar(null);
    }
    estado.lendo = true;
    recusar(null);
    const confirmou = await c.opcoes.digital.confirmar('Desbloqueie para entrar').catch(() => false);
    if (!confirmou) {
      estado.lendo = false;
      return recusar('A biometria não foi confirmada. Tente de novo.');
    }
    try {
      await c.carregarDentro();
      if (!c.opcoes.demonstracao || !estado.pessoa) estado.pessoa = pessoaComFuncoes(await porta.pessoa());
    } catch (falha) {
      estado.lendo = false;
      if (await semSessaoGuardada()) return voltarASenha(VENCEU);
      const motivo = fraseDaFalha(falha);
      const reason = falha instanceof FalhaDaLoja ? falha.reason : null;
      if (!c.pareamento.usarConviteGuardado(reason, motivo)) recusar(motivo);
      return;
    }
    estado.lendo = false;
    return depoisDeEntrar();
  };

  const depoisDeEntrar = async () => {
    // Whoever went on to another store while the login ran stays there.
    if (estado.fase !== 'entrada' && estado.fase !== 'app') return;
    const minha = ++vezes;
    // An answer that came after a logout was for the person who left.
    if (estado.fase !== 'app') estado.aviso = null;
    mudar(c, { fase: 'app', aba: 'inicio', erro: null });
    // A count is of whoever began it: the store refuses it to the next person.
    if (estado.pessoa?.nome !== ultimaPessoa) estado.setorAtual = null;
    ultimaPessoa = estado.pessoa?.nome;
    if (perfilDaRua(c)) {
      mudar(c, { pedidos: [], toast: null });
      return c.desenhar();
    }
    const { controles, relogios, tardios } = await c.carregarDentro();
    if (minha !== vezes) return;
    for (const k of [controles.inicio, controles.aprovar, controles.ajudas]) k.entrar();
    c.desenhar();
    const { destino } = estado;
    estado.destino = null;
    if (destino) controles.avisos.abrirDestino(destino);
    // No reading waits for another: each shows when it comes.
    const primeirasLeituras = relogios.comecar();
    if (podeEtiquetas(c)) controles.etiquetas?.emSilencio(k => k.atualizar());
    await controles.avisos.preparar();
    await primeirasLeituras;
    await aquecer(tardios);
  };

  const sair = () => {
    vezes++;
    if (porta.sessao) {
      void porta.sessao.sair();
      // A store without a password login has nothing to ask on that card.
      mudar(c, { sessao: null, pessoa: null, entrada: estado.lojaSemSenha ? 'biometria' : 'senha', usuario: '' });
    }
    fecharTudo(c);
    estado.fase = 'entrada';
    c.desenhar();
  };

  const sessaoAcabou = () => {
    if (estado.fase !== 'app') return;
    fecharTudo(c);
    estado.fase = 'entrada';
    voltarASenha(VENCEU);
  };

  return { entrarComSenha, entrar, depoisDeEntrar, sair, sessaoAcabou, vez: () => vezes };
};

/** The button back to the unlock card shows only where a stored session may be opened so. */
export const temSessao = (c: Casca) => c.estado.sessao !== null && !pedeSenha(c.opcoes);

/** A phone that has nothing else to do; Safari does not tell. */
const ocioso = () =>
  new Promise<unknown>(r => ('requestIdleCallback' in window ? requestIdleCallback(r) : setTimeout(r, 200)));

/** The features' files, one after the other, so that no later tap waits for them. */
const aquecer = async (tardios: readonly Tardio[]) => {
  for (const tardio of tardios) {
    await ocioso();
    await tardio.aquecer().catch(() => {});
  }
};
