import type { ContextoDoControle } from '../../casca/contrato';
import { type Aviso, deuCerto, naoDeu, recado } from '../../kit/aviso';
import { ateOFim } from '../../kit/em-curso';
import { mudando } from '../../kit/em-dia';
import { criarComAprovacao } from '../../porta/com-aprovacao';
import type { Recusa, ResultadoDaPorta } from '../../porta/resultado';
import type { MudancaDoCliente, PortaDosClientes } from './contrato';
import {
  CAMPOS_MAIS_DADOS,
  type ClienteEmEdicao,
  type Erro,
  type FormularioDoCliente,
  type NomeDoCampo,
  type TelaDoCliente,
} from './estado';
import {
  cadastroDoNovo,
  entradaDoCredito,
  entradaDoNovo,
  guardarDados,
  mudancasDoCliente,
  receberPerfil,
  recusaDoCliente,
  recusaDoCredito,
} from './regras';
import { fotoDaUrl } from './retrato';

type Contexto = Pick<ContextoDoControle, 'casca' | 'desenhar' | 'raiz'> & {
  porta: PortaDosClientes;
  fecharCamera(): void;
  /** Leaves the form, for the screen that it was opened from. */
  sair(tela: TelaDoCliente, aviso: Aviso): void;
};

const SO_OS_DADOS = 'Os dados foram salvos; o limite não.';
/** What is missing, and why. A write without an answer may be done, so then the text must not say "não foi salva". */
const porQueFalta = (oQue: string, recusado: string, { motivo, talvezFeita }: Recusa) =>
  `${talvezFeita ? oQue : recusado}: ${motivo}`;
const NAO_GUARDADO = 'Banco, dia e referência não foram guardados: o cliente ainda não tem crediário.';

/** The store's refusals that are about one field. */
const CAMPO_RECUSADO: Readonly<Record<string, NomeDoCampo>> = {
  DOCUMENT_INVALID: 'documento',
  DUPLICATE_CUSTOMER: 'documento',
  CEP_INVALID: 'cep',
};

/** Saves a customer's form. Once it writes it goes on to its end, whether or not the form is still open. */
export const criarSalvar = ({ casca, desenhar, raiz, porta, fecharCamera, sair }: Contexto) => {
  const gravarComAprovacao = criarComAprovacao();

  /** The form also counts as open while the screen of a photo request lies over it. */
  const aberta = (tela: TelaDoCliente) =>
    casca.sub === tela || (casca.sub?.t === 'foto-cliente' && casca.sub.volta === tela);

  const mostrarErro = (e: FormularioDoCliente, erro: Erro) => {
    const { campo } = erro;
    e.fase = 'editar';
    e.erro = erro;
    e.mais ||= campo !== undefined && CAMPOS_MAIS_DADOS.includes(campo);
    desenhar();
    if (!campo) return;
    // Scroll to the field: an open keyboard or a long form could hide it.
    const alvo = raiz.querySelector<HTMLElement>(`.cli-form [name="${campo}"]`);
    alvo?.scrollIntoView({ block: 'center' });
    alvo?.focus({ preventScroll: true });
  };

  const naoSalvou = (tela: TelaDoCliente, { codigo = '', motivo }: Recusa) => {
    const campo = CAMPO_RECUSADO[codigo];
    mostrarErro(tela.e, { frase: motivo, ...(campo && { campo }) });
    if (casca.sub === tela) return;
    casca.aviso = naoDeu(`${tela.e.campos.nome.trim()}: ${motivo}`);
    desenhar();
  };

  // ---- the record and its limit ----

  /**
   * Sends one write. Without an answer the store may have done it: `conferir` settles that before anything else is
   * saved. It is the same write again, unless the store would then do it twice.
   */
  const enviar = async (e: FormularioDoCliente, escrita: () => Promise<Recusa | null>, conferir = escrita) => {
    const recusa = await mudando('clientes', escrita());
    e.duvida = recusa?.talvezFeita ? conferir : null;
    e.salvou ||= !recusa;
    return recusa;
  };

  const cadastrar = (e: FormularioDoCliente) => {
    const novo = entradaDoNovo(e);
    return enviar(e, async () => {
      const r = await porta.cadastrar(novo);
      if (!r.ok) return r;
      e.edita = { customerId: r.data.customerId, info: cadastroDoNovo(novo, r.data.version) };
      return null;
    });
  };

  const salvarDados = (
    e: FormularioDoCliente,
    { customerId, info }: ClienteEmEdicao,
    dados: MudancaDoCliente,
    approvalId: string | undefined,
  ) =>
    enviar(e, async () => {
      const r = await porta.salvar(customerId, dados, approvalId);
      if (!r.ok) return r;
      guardarDados(info, dados, r.data.version);
      return null;
    });

  const salvarLimite = (
    e: FormularioDoCliente,
    { customerId, info }: ClienteEmEdicao,
    amount: string | null,
    approvalId: string | undefined,
  ) => {
    const expectedVersion = info.limit?.version ?? 0;
    return enviar(e, async () => {
      const r = await porta.limite(customerId, { expectedVersion, amount }, approvalId);
      if (!r.ok) return r;
      info.limit = r.data;
      return null;
    });
  };

  /** Saves the record, then its limit. If the limit fails, the next try does not send the record again. */
  const gravar = async (e: FormularioDoCliente, approvalId: string | undefined): Promise<Recusa | null> => {
    const semResposta = e.duvida && (await enviar(e, e.duvida));
    if (semResposta) return semResposta;
    const recusado = e.edita ? null : await cadastrar(e);
    if (recusado || !e.edita) return recusado;
    const { dados, limite } = mudancasDoCliente(e, e.edita);
    const recusa = dados && (await salvarDados(e, e.edita, dados, approvalId));
    if (recusa || !limite) return recusa;
    const doLimite = await salvarLimite(e, e.edita, limite.amount, approvalId);
    if (!doLimite || !dados) return doLimite;
    return {
      ...doLimite,
      motivo: `${doLimite.talvezFeita ? 'Os dados foram salvos.' : SO_OS_DADOS} ${doLimite.motivo}`,
    };
  };

  const gravarCadastro = (tela: TelaDoCliente) => {
    const { e } = tela;
    const { edita } = e;
    const { dados = null, limite = null, mudou = [] } = edita ? mudancasDoCliente(e, edita) : {};
    const versao = edita?.info.version;
    return gravarComAprovacao<null>({
      // The approval is for the customer as they will be, not for the differences: a first try may have saved some.
      mudanca: JSON.stringify([edita?.customerId, entradaDoNovo(e), e.campos.limite]),
      precisa:
        (dados !== null && edita?.info.permissao === 'APROVACAO') ||
        (limite !== null && edita?.info.limite === 'APROVACAO'),
      pedir:
        edita === null
          ? undefined
          : () =>
              porta.pedirAprovacao(
                edita.customerId,
                { comLimite: limite !== null, amount: limite?.amount ?? null },
                `Editar o cadastro de ${edita.info.name}: ${mudou.join('; ')}`,
              ),
      aguardando: () => {
        e.fase = 'aguardando';
        desenhar();
      },
      aberta: () => aberta(tela),
      gravar: async (approvalId): Promise<ResultadoDaPorta> => {
        e.fase = 'gravando';
        desenhar();
        return (await gravar(e, approvalId)) ?? { ok: true, data: null };
      },
      frases: {
        semPedido: '',
        get negada() {
          const negada = 'A alteração não foi aprovada.';
          if (e.duvida) return negada;
          return `${negada} ${edita?.info.version === versao ? 'Nada foi salvo.' : SO_OS_DADOS}`;
        },
      },
    });
  };

  // ---- all of it ----

  /** Sends a new customer's photo, once the store has the customer. */
  const enviarFoto = async (e: FormularioDoCliente, customerId: string): Promise<string[]> => {
    if (!e.foto || e.foto.naLoja) return [];
    const r = await mudando('clientes', porta.crediario.gravarFoto(customerId, fotoDaUrl(e.foto.url)));
    if (r.ok) e.foto = { ...e.foto, naLoja: true };
    return r.ok ? [] : [porQueFalta('Foto sem confirmação', 'A foto não foi salva', r)];
  };

  /**
   * The store saves bank and pay day together. So both are read again first, and the one that was not changed here is
   * sent as the store has it now. If the store keeps neither, `faltou` gets a sentence that says so.
   */
  const gravarCredito = async (e: FormularioDoCliente, customerId: string, faltou: string[]) => {
    const lido = await porta.crediario.perfil(customerId);
    if (!lido.ok) return { ok: false, motivo: lido.motivo } as const;
    receberPerfil(e, lido.data);
    const credito = entradaDoCredito(e);
    if (!credito) return null;
    const { bankId, payDay } = credito;
    const gravado = { ...lido.data, bankId, payDay };
    const escrever = async () => {
      const r = await porta.crediario.gravarPerfil(customerId, credito);
      if (!r.ok) return r;
      e.perfil = gravado;
      if (r.data.discarded) faltou.push(NAO_GUARDADO);
      return null;
    };
    // After a lost answer only look whether the store has it: the same write again could undo what others did since.
    const conferir = async () => {
      const agora = await porta.crediario.perfil(customerId);
      if (!agora.ok) return { ...agora, talvezFeita: true as const };
      const mudou = (['bankId', 'payDay'] as const).filter(campo => gravado[campo] !== lido.data[campo]);
      if (mudou.every(campo => agora.data[campo] === gravado[campo])) e.perfil = gravado;
      return null;
    };
    return enviar(e, escrever, conferir);
  };

  const terminar = (tela: TelaDoCliente, aviso: Aviso) => {
    if (casca.sub === tela) return sair(tela, aviso);
    if (aberta(tela) && casca.sub?.t === 'foto-cliente') casca.sub.volta = tela.volta;
    casca.aviso = aviso;
    desenhar();
  };

  const salvar = async (tela: TelaDoCliente) => {
    const { e } = tela;
    const recusa = recusaDoCliente(e) ?? recusaDoCredito(e);
    if (recusa) return mostrarErro(e, recusa);
    // A new customer's photo still goes along when the record itself was stored by an earlier try.
    const faltaFoto = e.foto?.naLoja === false;
    const mudaCadastro = e.duvida !== null || !e.edita || faltaFoto || mudancasDoCliente(e, e.edita).mudou.length > 0;
    const salvo = `Cliente ${e.edita ? 'salvo' : 'cadastrado'} por ${casca.pessoa?.nome || 'você'} (pelo App).`;
    if (!mudaCadastro && !entradaDoCredito(e)) return sair(tela, e.salvou ? deuCerto(salvo) : recado('Nada mudou.'));

    fecharCamera();
    e.erro = null;
    e.fase = 'gravando';
    desenhar();
    const r = mudaCadastro ? await gravarCadastro(tela) : null;
    // The person left the form while the manager was being asked: nothing was written.
    if (mudaCadastro && !r) return;
    if (r && !r.ok) return naoSalvou(tela, r);
    if (!e.edita) return;

    const { customerId } = e.edita;
    const resto = async () => {
      const faltou = await enviarFoto(e, customerId);
      const recusado = entradaDoCredito(e) && (await gravarCredito(e, customerId, faltou));
      if (recusado)
        faltou.push(porQueFalta('Banco e dia sem confirmação', 'O banco e o dia não foram salvos', recusado));
      return { ok: !faltou.length, motivo: faltou.join(' '), recusado };
    };
    const { ok, motivo, recusado } = await ateOFim(resto());
    // Nothing else was to be saved: what was typed stays for another try.
    if (recusado && !mudaCadastro) return naoSalvou(tela, { ...recusado, motivo });
    if (ok) return terminar(tela, deuCerto(mudaCadastro ? salvo : 'Crediário salvo.'));
    terminar(tela, recado(mudaCadastro ? `${salvo} ${motivo}` : motivo));
  };

  return {
    salvar: (tela: TelaDoCliente) => void salvar(tela),
    mostrarErro,
  };
};
