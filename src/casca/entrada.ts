import { espera } from '../kit/espera';
import { esquecerAoSair } from '../kit/rascunho';
import { criarSoAUltima } from '../kit/so-a-ultima';
import type { Porta } from '../porta/contrato';
import { PELO_CONVITE } from '../porta/frases';
import { pessoaComFuncoes } from '../porta/funcoes';
import { SILENCIO_MS } from '../porta/prazo';
import { FalhaDaLoja, fraseDaFalha, semResposta } from '../porta/resultado';
import type { Casca, Entrada } from './casca';
import type { Controles } from './controles';
import { mudar, pedeSenha } from './estado';
import { perfilDaRua, podeEtiquetas, somenteCobranca, temModulo } from './permissoes';
import type { Tardio } from './tardio';

const VENCEU = 'Sua entrada venceu. Entre com usuário e senha.';

export const criarEntrada = (c: Casca): Entrada => {
  const { estado, porta } = c;
  const novaTentativa = criarSoAUltima();

  /** Begins a new try to enter and gives up the one before: a silent store must keep nobody from trying again. */
  const tentar = () => {
    mudar(c, { lendo: false, entrando: null });
    return novaTentativa();
  };
  const desistir = () => void tentar();

  const recusar = (motivo: string | null) => {
    estado.erro = motivo;
    c.desenhar();
    // An error may name "Minhas lojas" as the way out. On a small phone it pushes that button out of sight.
    if (motivo) c.raiz.querySelector('.porta [data-acao="minhas-lojas"]')?.scrollIntoView({ block: 'nearest' });
  };

  const campoDaSenha = () => c.raiz.querySelector<HTMLInputElement>('form[data-form="entrar-senha"] [name="senha"]');
  const esvaziarSenha = () => {
    const campo = campoDaSenha();
    if (campo) campo.value = '';
  };

  const voltarASenha = (motivo: string | null) => {
    mudar(c, { sessao: null, pessoa: null, lojaSemSenha: false, entrada: 'senha' });
    recusar(motivo);
  };

  /** Whether the port has no valid login any more: the store has ended it, or its time was up. */
  const semSessaoGuardada = async () =>
    porta.sessao !== undefined && !estado.lojaSemSenha && !(await porta.sessao.guardada().catch(() => null));

  const entrarComSenha = async (usuario: string, senha: string) => {
    // A wrong password sent twice would count as two wrong tries.
    if (estado.lendo || estado.entrando === 'senha') return;
    estado.usuario = usuario;
    if (!porta.sessao) return recusar('Entrar com usuário e senha chega com a ligação à loja pela nuvem.');
    if (!usuario.trim() || !senha) {
      recusar('Informe o usuário e a senha.');
      // After an Enter in the user name the password is typed next, and must not land there in plain sight.
      if (usuario.trim()) campoDaSenha()?.focus();
      return;
    }
    const sinal = tentar();
    estado.entrando = 'senha';
    recusar(null);
    const r = await porta.sessao.entrar(usuario, senha, { sinal, soSenha: pedeSenha(c.opcoes) });
    if (sinal.aborted) return;
    estado.entrando = null;
    if (r.ok) {
      mudar(c, { sessao: r.data, lojaSemSenha: false });
      return abrir(sinal);
    }
    esvaziarSenha();
    if (r.codigo === 'ROUTE_NOT_ALLOWED') {
      // This store has no login route: any earlier login is void, and the pairing alone says who the person is.
      mudar(c, { lojaSemSenha: true, entrada: 'biometria', sessao: null, pessoa: null });
      return entrar(true);
    }
    if (!c.pareamento.usarConviteGuardado(r.codigo, r.motivo)) recusar(r.motivo);
  };

  /** `acabouDeDizer`: the store said a moment ago that it has no passwords. */
  const entrar = async (acabouDeDizer = false) => {
    if (estado.lendo) return;
    const sinal = tentar();
    if (porta.sessao && !estado.sessao && !estado.lojaSemSenha) {
      estado.entrada = 'senha';
      return recusar(null);
    }
    // Here the pairing alone says who the person is. An invite that was opened after it may be another person's: it has
    // to be paired first.
    if (estado.lojaSemSenha && c.pareamento.usarConviteGuardado('NOT_PAIRED_PERSON', PELO_CONVITE)) return;
    estado.lendo = true;
    recusar(null);
    const confirmou = await c.opcoes.digital.confirmar('Desbloqueie para entrar').catch(() => false);
    if (sinal.aborted) return;
    estado.lendo = false;
    if (!confirmou) return recusar('A biometria não foi confirmada. Tente de novo.');
    return abrir(sinal, estado.lojaSemSenha && !acabouDeDizer);
  };

  /**
   * Asks the store who the person is. Couriers and collectors wait only a few seconds, and then enter with what the
   * store said earlier that day: a cheap phone closes the app behind its camera, and on a bad line they would wait at
   * each return.
   */
  const lerPessoa = async (porta: Porta) => {
    const daLoja = porta.pessoa();
    const lida = await Promise.race([daLoja, espera(SILENCIO_MS).then(() => null)]).catch(falha => {
      if (semResposta(falha)) return null;
      throw falha;
    });
    return lida ?? (await porta.pessoaDeHoje?.()) ?? daLoja;
  };

  /**
   * Fingerprint or password were right. Now the store says who the person is, and whether they may come in.
   * `perguntar`: it had no passwords when it was last asked, and may have them by now.
   */
  const abrir = async (sinal: AbortSignal, perguntar = false) => {
    estado.entrando = 'pessoa';
    recusar(null);
    try {
      const pede = perguntar && (await porta.sessao?.pedeSenha(sinal));
      if (sinal.aborted) return;
      if (pede) {
        estado.entrando = null;
        return voltarASenha(null);
      }
      const dentro = await c.carregarDentro();
      const pessoa = (c.opcoes.demonstracao && estado.pessoa) || pessoaComFuncoes(await lerPessoa(dentro.porta));
      if (sinal.aborted) return;
      mudar(c, { pessoa, entrando: null });
    } catch (falha) {
      const venceu = await semSessaoGuardada();
      if (sinal.aborted) return;
      estado.entrando = null;
      if (venceu) return voltarASenha(VENCEU);
      const motivo = fraseDaFalha(falha);
      const reason = falha instanceof FalhaDaLoja ? falha.reason : null;
      if (!c.pareamento.usarConviteGuardado(reason, motivo)) recusar(motivo);
      return;
    }
    return depoisDeEntrar();
  };

  /** Sends the receipts of cash that still wait on this phone, whatever the collector has opened the app for. */
  const enviarCobrancas = () => {
    if (temModulo(c, 'COBRANCA')) c.dentro?.controles.cobranca?.emSilencio(k => k.enviarGuardados());
  };

  /** Opens what a tapped notice leads to: the tap may have come before the person was in. */
  const seguirAviso = ({ avisos }: Controles) => {
    const { destino } = estado;
    estado.destino = null;
    if (destino) avisos.abrirDestino(destino);
  };

  /** Street profiles begin on their own screen, and what a notice leads to opens over it. */
  const comecarNaRua = (controles: Controles) => {
    const cobra = somenteCobranca(c);
    // The store may have changed the profile in the middle of something: that screen stays open.
    const aberta = estado.sub;
    mudar(c, { pedidos: [], toast: null, sub: aberta ?? { t: cobra ? 'cobranca' : 'entregador' } });
    c.desenhar();
    const rua = cobra ? controles.cobranca : controles.entregas;
    if (!rua) seguirAviso(controles);
    rua?.com((k: { abrir(): void }) => {
      const { aviso } = estado;
      if (!aberta) k.abrir();
      // `abrir` clears the status line, which may say why the person was taken here.
      estado.aviso ??= aviso;
      seguirAviso(controles);
      void controles.avisos.preparar();
    });
    if (!cobra) enviarCobrancas();
  };

  const depoisDeEntrar = async () => {
    // After a change of profile the person is already in, and stays where they are.
    if (estado.fase !== 'app') mudar(c, { fase: 'app', aba: 'inicio', aviso: null });
    estado.erro = null;
    const { controles, relogios, tardios } = await c.carregarDentro();
    if (perfilDaRua(c)) return comecarNaRua(controles);
    for (const k of [controles.inicio, controles.aprovar, controles.ajudas, controles.lojas]) k.entrar();
    c.desenhar();
    seguirAviso(controles);
    // No reading waits for another: each shows when it comes.
    const primeirasLeituras = relogios.comecar();
    if (podeEtiquetas(c)) controles.etiquetas?.emSilencio(k => k.atualizar());
    enviarCobrancas();
    if (temModulo(c, 'ENTREGAS')) controles.entregas?.emSilencio(k => k.acompanhar());
    await controles.avisos.preparar();
    await primeirasLeituras;
    await aquecer(tardios);
  };

  const sair = () => {
    esquecerAoSair();
    void c.recomecar({}, 'sair');
  };

  const sessaoAcabou = () => {
    // The unlock card still names the person whose login has ended.
    if (estado.fase === 'entrada' && estado.sessao) return voltarASenha(VENCEU);
    if (estado.fase === 'app') void c.recomecar({ erro: VENCEU });
  };

  return { entrarComSenha, entrar, desistir, depoisDeEntrar, sair, sessaoAcabou };
};

/** Whether fingerprint, face or PIN may open a stored login: only then the password form has a button for it. */
export const temSessao = (c: Casca) => c.estado.sessao !== null && !pedeSenha(c.opcoes);

/** Waits until the phone has nothing else to do. Safari cannot tell that, so there it is a short pause. */
const ocioso = () =>
  new Promise<unknown>(r => ('requestIdleCallback' in window ? requestIdleCallback(r) : setTimeout(r, 200)));

/** The features' files, one after the other, so that no later tap waits for them. */
const aquecer = async (tardios: readonly Tardio[]) => {
  for (const tardio of tardios) {
    await ocioso();
    await tardio.aquecer().catch(() => {});
  }
};
