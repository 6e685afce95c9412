import type { Campo, ContextoDoControle, PartesDaTela } from '../../casca/contrato';
import { type Aviso, deuCerto, naoDeu } from '../../kit/aviso';
import { ateOFim } from '../../kit/em-curso';
import { criarEmDia, mudando } from '../../kit/em-dia';
import { soDigitos } from '../../kit/so-digitos';
import { criarVez } from '../../kit/vez';
import type { ResultadoDaPorta } from '../../porta/resultado';
import type { OpcaoDoCrediario, PortaDosClientes } from './contrato';
import { ehCampoDoCliente, type FormularioDoCliente, type TelaDoCliente } from './estado';
import { telaCliente } from './formulario-visoes';
import {
  aplicarCep,
  aplicarCnpj,
  cepParaConsultar,
  documentoValido,
  edicaoDoCliente,
  novoCliente,
  receberPerfil,
} from './regras';
import { criarRetrato, fotoDaUrl } from './retrato';
import { criarSalvar } from './salvar';

export type ContextoDosClientes = Pick<ContextoDoControle, 'casca' | 'desenhar' | 'ligada' | 'opcoes' | 'raiz'> & {
  porta: PortaDosClientes;
  /** Back to the module, on this new customer's record. */
  verCliente(tela: TelaDoCliente['volta'], customerId: string, aviso: Aviso | null): void;
  /** Whether notices of other stores than the open one come to this device. */
  avisamOutras(): boolean;
  /** Tells the credit list that a photo has changed, for it shows the customers' photos too. */
  fotoMudou(customerId: string): void;
};

const NAO_REMOVE = 'Esta loja ainda não remove a foto pelo App. Remova pela Dervona.';

/** Moves the focus to the next field, and after the last one to the button that saves. */
const irAdiante = (form: HTMLFormElement) => {
  const alvos = form.querySelectorAll<HTMLElement>('input:not([type="checkbox"]), select, [type="submit"]');
  const vistos = [...alvos].filter(a => a.offsetParent && !a.matches(':disabled'));
  vistos[vistos.findIndex(a => a.matches(':focus')) + 1]?.focus();
};

/** A customer's form: register, edit, photograph, block the credit. */
export const criarFormulario = (ctx: ContextoDosClientes) => {
  const { casca, porta, desenhar } = ctx;
  const { crediario } = porta;
  /** The store's last answer, kept so that the next form has the banks from the start. */
  let opcao: OpcaoDoCrediario = { porBanco: false, bancos: [] };

  const vezDoPerfil = criarVez();
  const vezDoBloqueio = criarVez();

  const naTela = () => (casca.sub?.t === 'cliente' ? casca.sub : null);
  const avisar = (aviso: Aviso | null) => {
    casca.aviso = aviso;
    desenhar();
  };
  const retrato = criarRetrato(ctx, 'cli', () => naTela()?.e.retrato ?? null);

  // ---- opening and leaving ----

  const abrir = (e: FormularioDoCliente, volta: TelaDoCliente['volta']) => {
    casca.sub = { t: 'cliente', e, volta };
    casca.folha = null;
    avisar(null);
  };

  const sair = ({ e, volta }: TelaDoCliente, aviso: Aviso | null) => {
    // From the form of a new customer whom the store has by now, the way leads to their record.
    if (e.edita && volta.m.query.id === undefined) return ctx.verCliente(volta, e.edita.customerId, aviso);
    casca.sub = volta;
    avisar(aviso);
  };

  const lerOpcao = async (e: FormularioDoCliente) => {
    const r = await crediario.opcao();
    if (!r.ok) return;
    opcao = r.data;
    if (e.perfil) Object.assign(e.perfil, opcao);
    desenhar();
  };

  const lerPerfil = async (e: FormularioDoCliente, customerId: string) => {
    const vale = vezDoPerfil();
    emDia.lendo(e);
    const r = await crediario.perfil(customerId);
    if (!vale()) return;
    if (r.ok) receberPerfil(e, r.data);
    // What a reading before has brought stays, and with it what was typed there.
    else e.perfil ??= null;
    desenhar();
    if (!r.ok) return;
    const foto = r.data.photo ? await crediario.foto(customerId) : null;
    // A photo that is not at the store yet stays, and so does the earlier one where this one could not be read.
    if (!vale() || e.foto?.naLoja === false || (foto && !foto.ok)) return;
    e.foto = foto?.ok ? { url: `data:${foto.data.mime};base64,${foto.data.dataBase64}`, naLoja: true } : null;
    desenhar();
  };

  const emDia = criarEmDia(
    () => (naTela()?.e.fase === 'editar' ? naTela()?.e : null),
    () => ['clientes'],
    e => {
      if (!e.edita) return;
      void lerPerfil(e, e.edita.customerId);
      void lerBloqueio(e, e.edita.customerId);
    },
  );

  const lerBloqueio = async (e: FormularioDoCliente, customerId: string) => {
    const vale = vezDoBloqueio();
    const r = await crediario.bloqueio(customerId);
    if (!vale()) return;
    if (r.ok) e.bloqueio = r.data;
    else e.bloqueio ??= null;
    desenhar();
  };

  const abrirNovo = () => {
    const volta = casca.sub;
    if (volta?.t !== 'modulo' || volta.m.module !== 'customers' || !ctx.ligada('cliente.cadastrar')) return;
    const e = novoCliente();
    e.perfil = { ...opcao, bankId: null, payDay: null, hasReference: false, photo: null };
    e.bloqueio = { blocked: false, canManage: false, detail: null };
    abrir(e, volta);
    void lerOpcao(e);
  };

  const abrirEdicao = () => {
    const volta = casca.sub;
    const id = volta?.t === 'modulo' && volta.m.query.id;
    const info = volta?.t === 'modulo' && volta.m.view?.customerEdit;
    if (!id || !info || !ctx.ligada('cliente.alterar')) return;
    const e = edicaoDoCliente(id, info);
    abrir(e, volta);
    void lerPerfil(e, id);
    void lerBloqueio(e, id);
  };

  const gravacao = criarSalvar({ ...ctx, fecharCamera: retrato.fechar, sair });

  // ---- looking up an address or a company ----

  /** Fills in the answer of a lookup, but keeps what the person has typed since the lookup began. */
  const semDesfazer = (e: FormularioDoCliente) => {
    const antes = { ...e.campos };
    return (preencher: () => void) => {
      const digitados = Object.entries(e.campos).filter(
        ([nome, valor]) => ehCampoDoCliente(nome) && valor !== antes[nome],
      );
      preencher();
      Object.assign(e.campos, Object.fromEntries(digitados));
    };
  };

  const consultar = async <T>(
    e: FormularioDoCliente,
    qual: 'cep' | 'cnpj',
    pergunta: Promise<ResultadoDaPorta<T>>,
    aplicar: (e: FormularioDoCliente, achado: T) => void,
  ) => {
    const receber = semDesfazer(e);
    e.consultando = qual;
    e.erro = null;
    desenhar();
    const r = await pergunta;
    e.consultando = null;
    // Once a save has begun, drop the answer: the fields were checked as they are.
    if (e.fase === 'editar') {
      if (r.ok) receber(() => aplicar(e, r.data));
      else e.erro = { frase: r.motivo };
    }
    desenhar();
  };

  const consultarCep = (e: FormularioDoCliente) => {
    const cep = soDigitos(e.campos.cep);
    if (cep.length === 8) void consultar(e, 'cep', porta.consultarCep(cep), aplicarCep);
    else gravacao.mostrarErro(e, { frase: 'CEP tem 8 números.', campo: 'cep' });
  };

  const consultarCnpj = (e: FormularioDoCliente) => {
    const { documento } = e.campos;
    if (documentoValido(documento, 'COMPANY'))
      void consultar(e, 'cnpj', porta.consultarCnpj(soDigitos(documento)), aplicarCnpj);
    else gravacao.mostrarErro(e, { frase: 'CNPJ inválido: confira os 14 números.', campo: 'documento' });
  };

  /** Looks up a typed CEP without a tap. The person has not asked for it, so they hear nothing when it fails. */
  const consultarCepSozinho = async (e: FormularioDoCliente) => {
    const cep = e.consultando ? null : cepParaConsultar(e.campos.cep, e.cepAutomatico);
    if (!cep) return;
    e.cepAutomatico = cep;
    const receber = semDesfazer(e);
    const r = await porta.consultarCep(cep);
    if (!r.ok || e.fase !== 'editar' || soDigitos(e.campos.cep) !== cep) return;
    receber(() => aplicarCep(e, r.data));
    if (e.erro?.campo === 'cidade' || e.erro?.campo === 'uf') e.erro = null;
    desenhar();
  };

  // ---- the photo and the credit's block: done at once, apart from the save ----

  /** Tells how it went in the status line, with the customer's name if their form is no longer on the screen. */
  const contar = (e: FormularioDoCliente, comoFoi: typeof deuCerto, frase: string) =>
    avisar(comoFoi(naTela()?.e === e ? frase : `${e.campos.nome.trim()}: ${frase}`));

  /** Then the form is read again: an older reading that is still on its way would bring back what was there before. */
  const escrever = <T>(pedido: Promise<ResultadoDaPorta<T>>) => mudando('clientes', ateOFim(pedido));

  const mudarFoto = async (
    e: FormularioDoCliente,
    customerId: string,
    pedido: ReturnType<typeof crediario.gravarFoto>,
    foto: FormularioDoCliente['foto'],
  ) => {
    e.enviandoFoto = true;
    desenhar();
    const r = await escrever(pedido);
    e.enviandoFoto = false;
    if (!r.ok) return contar(e, naoDeu, !foto && r.codigo === 'ROUTE_NOT_ALLOWED' ? NAO_REMOVE : r.motivo);
    e.foto = foto;
    if (e.perfil) e.perfil.photo = r.data.photo;
    ctx.fotoMudou(customerId);
    contar(e, deuCerto, foto ? 'Foto gravada no cadastro.' : 'Foto apagada do cadastro.');
  };

  const tirarFoto = async (e: FormularioDoCliente) => {
    const url = await retrato.tirar();
    if (!url) return;
    casca.aviso = null;
    const { edita } = e;
    if (edita)
      return mudarFoto(e, edita.customerId, crediario.gravarFoto(edita.customerId, fotoDaUrl(url)), {
        url,
        naLoja: true,
      });
    e.foto = { url, naLoja: false };
    desenhar();
  };

  /** The store deletes the photo for good, so the first tap only asks. A double tap does not confirm. */
  const removerFoto = (e: FormularioDoCliente, confirmou?: string) => {
    if (e.enviandoFoto) return;
    e.confirmarRemover = !confirmou;
    const { edita } = e;
    if (!confirmou) return desenhar();
    if (edita && e.foto?.naLoja !== false)
      return void mudarFoto(e, edita.customerId, crediario.removerFoto(edita.customerId), null);
    e.foto = null;
    desenhar();
  };

  const bloquear = async (e: FormularioDoCliente, blocked: boolean) => {
    const { edita } = e;
    if (!edita || !e.bloqueio?.canManage || e.bloqueando) return;
    e.bloqueando = true;
    desenhar();
    const r = await escrever(crediario.bloquear(edita.customerId, blocked));
    e.bloqueando = false;
    if (!r.ok) {
      if (r.talvezFeita) void lerBloqueio(e, edita.customerId);
      return contar(e, naoDeu, r.motivo);
    }
    e.bloqueio = r.data;
    contar(
      e,
      deuCerto,
      r.data.blocked ? 'Crediário bloqueado. A venda à vista continua normal.' : 'Crediário liberado.',
    );
  };

  // ---- taps and keys ----

  /** For actions that only work while the form can be changed. */
  const noForm = (faz: (e: FormularioDoCliente, arg?: string) => unknown) => (arg?: string) => {
    const e = naTela()?.e;
    if (e?.fase === 'editar') faz(e, arg);
  };

  return {
    tela: ({ e }: TelaDoCliente): PartesDaTela => ({
      corpo: telaCliente(e),
      titulo: e.edita ? 'Editar cliente' : 'Novo cliente',
      subtitulo: e.edita?.info.name ?? 'Clientes e crediário',
      voltar: 'cli-cancelar',
    }),

    acoes: {
      'cli-cadastrar': abrirNovo,
      'cli-editar': abrirEdicao,
      /** Works also while the manager is being asked, as nothing is written yet; only not during the save itself. */
      'cli-cancelar': () => {
        const tela = naTela();
        if (tela && tela.e.fase !== 'gravando') sair(tela, null);
      },
      'cli-tipo': noForm((e, tipo) => {
        if (e.edita || (tipo !== 'INDIVIDUAL' && tipo !== 'COMPANY')) return;
        e.tipo = tipo;
        e.erro = null;
        desenhar();
      }),
      'cli-mais': noForm(e => {
        e.mais = !e.mais;
        desenhar();
        if (e.mais) ctx.raiz.querySelector('#cli-mais')?.scrollIntoView({ block: 'nearest' });
      }),
      'cli-cep': noForm(e => !e.consultando && consultarCep(e)),
      'cli-cnpj': noForm(e => !e.consultando && consultarCnpj(e)),

      'cli-foto-abrir': noForm(e => {
        e.confirmarRemover = false;
        retrato.abrir();
      }),
      'cli-foto-tirar': noForm(tirarFoto),
      'cli-foto-fechar': () => {
        retrato.fechar();
        desenhar();
      },
      'cli-foto-remover': noForm(removerFoto),
      'cli-cam-virar': () => void retrato.virar(),
      'cli-cam-luz': retrato.luz,

      'cli-cred-bloquear': noForm(e => bloquear(e, true)),
      'cli-cred-desbloquear': noForm(e => bloquear(e, false)),
    },

    enviar: (form: HTMLFormElement, botao: HTMLElement | null) => {
      const tela = naTela();
      if (botao?.matches('[name="adiante"]')) irAdiante(form);
      else if (tela?.e.fase === 'editar') gravacao.salvar(tela);
    },

    digitar: (campo: Campo) => {
      const e = naTela()?.e;
      if (!e || !ehCampoDoCliente(campo.name)) return;
      e.campos[campo.name] = campo.value;
      if (campo.name === 'cep') void consultarCepSozinho(e);
      if (e.erro?.campo !== campo.name) return;
      // The person is correcting the field: take its error away.
      e.erro = null;
      campo.removeAttribute('aria-invalid');
      ctx.raiz.querySelector('#cli-erro')?.remove();
    },
    autorizar: retrato.autorizar,

    montar: () => {
      emDia.conferir();
      retrato.montar();
    },
  };
};
