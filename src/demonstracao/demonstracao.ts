/*
 * Builds a whole `Porta` that answers from memory, out of the access part, the day's part and one
 * lazy loader for each feature family. A family's demo code is imported when its loader first
 * runs, so starting the demo does not wait for it. Families that receive `dados` work on the same
 * objects, while the pairing and login state lives in closure variables that the access methods
 * change. The chosen person decides the modules, the name that can log in and the names under
 * which the sales and collection demos act.
 */
import { NUVEM_ARUVE } from '../aparelho/vinculos';
import { espera } from '../kit/espera';
import { umaVez } from '../kit/uma-vez';
import type { Modulo, Pessoa, Porta, ResumoDaSessao } from '../porta/contrato';
import type { OpcoesDosClientesDemo } from '../telas/clientes/demonstracao';
import type { OpcoesDoCrediarioDemo } from '../telas/crediario/demonstracao';
import type { OpcoesDoEstoqueDemo } from '../telas/estoque/demonstracao';
import { criarDiaDemonstracao, type OpcoesDoDia } from '../telas/inicio/demonstracao';
import type { OpcoesDoVideoDemo } from '../telas/video/demonstracao';
import { criarDadosDaDemo, type OpcoesDosDados } from './dados';
import {
  COBRADOR_DEMO,
  DISTRIBUIDORA_DEMO,
  DONA_DEMO,
  LOJA_DEMO,
  OPERADORES_DEMO,
  UNIDADE_DEMO,
  VENDEDOR_DEMO,
} from './pessoas';

/**
 * Both the login check and the hint on the login screen read this constant, so what the hint says
 * is what gets a person in.
 */
export const SENHA_DEMO = '2580';
const CODIGO_DE_TRANSFERENCIA = '70319246';
const MINUTO = 60_000;

/**
 * The address parameter is matched against this list, and the option's type is derived from it.
 * The owner is not in it, because she is what an absent value means.
 */
export const PESSOAS_DEMO = ['vendedor', 'cobrador', 'entregador', 'entregador-cobrador'] as const;

/**
 * `vendedor` is taken out of the day's options because it is computed from `pessoa`; a caller
 * cannot set the two at odds.
 */
export interface OpcoesDaDemonstracao
  extends Omit<OpcoesDoDia, 'vendedor'>,
    OpcoesDoEstoqueDemo,
    OpcoesDosDados,
    OpcoesDosClientesDemo,
    OpcoesDoCrediarioDemo,
    OpcoesDoVideoDemo {
  /** False: the demo begins on a device that is not paired yet. */
  pareado?: boolean;
  /** Who uses the demo; the owner when absent. */
  pessoa?: (typeof PESSOAS_DEMO)[number];
  /** How the demo's login begins. `senha`: none is stored. `vencida`: the stored one is refused at its first use. */
  entrada?: 'senha' | 'vencida';
  /** How many questions to the assistant are left this month. */
  assistenteRestantes?: number;
}

/** The whole app on a fictitious store: answers from memory, nothing stored, nothing sent. */
export const criarDemonstracao = (agora: () => Date, o: OpcoesDaDemonstracao): Porta => {
  // Made once per demo and handed on by reference: a second call here would give families separate
  // stocks and bills.
  const dados = criarDadosDaDemo(agora, o);
  // Stands outside the object because two entries need it: `precificar` itself, and `compras`,
  // which awaits it before it is built. Both go through the same wrapped function instead of each
  // having its own loader.
  const precificar = umaVez(async () => {
    const { notaDeCompraDemo } = await import('../telas/compras/demonstracao');
    return (await import('../telas/precificar/demonstracao')).criarPrecificarDemonstracao(dados, notaDeCompraDemo);
  });
  return {
    ...criarAcesso(agora, o),
    ...criarDiaDemonstracao(dados, { ...o, vendedor: o.pessoa === 'vendedor' }),
    familias: {
      estoque: umaVez(async () => (await import('../telas/estoque/demonstracao')).criarEstoqueDemonstracao(dados, o)),
      contasPagar: umaVez(async () => (await import('../telas/contas/demonstracao')).criarContasPagarDemo(dados)),
      modulos: umaVez(async () => (await import('../telas/modulos/demonstracao')).criarModulosDemonstracao(dados)),
      produtos: umaVez(async () => (await import('../telas/produtos/demonstracao')).criarProdutosDemonstracao(dados)),
      fotos: umaVez(async () => (await import('../telas/fotos/demonstracao')).criarFotosDemonstracao(dados)),
      clientes: umaVez(async () =>
        (await import('../telas/clientes/demonstracao')).criarClientesDemonstracao(dados, o),
      ),
      crediario: umaVez(async () => (await import('../telas/crediario/demonstracao')).criarCrediarioDemo(dados, o)),
      precificar,
      compras: umaVez(async () =>
        (await import('../telas/compras/demonstracao')).criarComprasDemo(agora, await precificar()),
      ),
      catalogo: umaVez(async () => (await import('../telas/catalogo/demonstracao')).criarCatalogoDemo(dados)),
      promocoes: umaVez(async () =>
        (await import('../telas/promocoes/demonstracao')).criarPromocoesDemonstracao(dados),
      ),
      videoOfertas: umaVez(async () => (await import('../telas/video/demonstracao')).criarVideoOfertasDemo(agora, o)),
      sino: umaVez(async () => (await import('../telas/sino/demonstracao')).criarSinoDemonstracao(dados)),
      vender: umaVez(async () => {
        // Everybody but the seller sells as the owner, the collector and the couriers included.
        const vendedor =
          o.pessoa === 'vendedor' ? { id: 'demo-vendedor', nome: VENDEDOR_DEMO } : { id: 'demo-dona', nome: DONA_DEMO };
        return (await import('../telas/vender/demonstracao')).criarVenderDemonstracao(dados, vendedor);
      }),
      cobranca: umaVez(async () => {
        // Only `cobrador` has a name of his own here. The courier who also collects goes by the
        // owner's name, as in `pessoaDemo`.
        const cobrador = o.pessoa === 'cobrador' ? COBRADOR_DEMO : DONA_DEMO;
        return (await import('../telas/cobranca/demonstracao')).criarCobrancaDemonstracao(agora, { cobrador });
      }),
      assistente: umaVez(async () =>
        (await import('../telas/assistente/demonstracao')).criarAssistenteDemo(dados, o.assistenteRestantes),
      ),
      modoTv: umaVez(async () => (await import('../telas/modo-tv/demonstracao')).criarModoTvDemo(agora)),
      pedidosCompras: umaVez(async () =>
        (await import('../telas/relatorios/pedidos/demonstracao')).criarPedidosComprasDemo(dados.agora),
      ),
      fluxoCaixa: umaVez(async () => (await import('../telas/relatorios/fluxo/demonstracao')).criarFluxoDemo()),
      kardex: umaVez(async () =>
        (await import('../telas/relatorios/kardex/demonstracao')).criarKardexDemo(dados.agora),
      ),
      resumoPeriodo: umaVez(async () =>
        (await import('../telas/relatorios/resumo/demonstracao')).criarResumoDemo(dados.agora),
      ),
    },
  };
};

type Acesso = Pick<Porta, 'pareamento' | 'parear' | 'transferencia' | 'sessao' | 'pessoa'>;

const criarAcesso = (agora: () => Date, o: OpcoesDaDemonstracao): Acesso => {
  // An ISO time counted from the demo's clock at the moment of the call: `daquiA(15)` at 12:00Z
  // gives 12:15Z.
  const daquiA = (minutos: number) => new Date(agora().getTime() + minutos * MINUTO).toISOString();
  const quem = pessoaDemo(o);
  // A function, not a value, so each reading of the session gets an expiry twelve hours ahead of
  // that moment.
  const resumo = (): ResumoDaSessao => ({
    pessoa: quem.nome,
    perfil: quem.perfil,
    loja: quem.loja,
    expiraEm: daquiA(12 * 60),
  });
  let pareado = o.pareado ?? true;
  // True for `vencida` as well: an expired login has to look stored at first, since the refusal
  // comes only when `pessoa` is called.
  let guardada = o.entrada !== 'senha';
  let vencida = o.entrada === 'vencida';

  return {
    pareamento: async () =>
      pareado ? { pareado, loja: LOJA_DEMO, pessoa: DONA_DEMO } : { pareado, loja: null, pessoa: null },

    parear: async codigo => {
      await espera(600);
      // Exactly eight digits and not all of them zero: 00000001 passes, 00000000 does not. Nothing
      // is trimmed, so a space beside the code fails too.
      if (!/^(?!0{8})\d{8}$/.test(codigo))
        return { ok: false, motivo: 'Código não confere. Gere outro na Dervona (vale 10 minutos).' };
      // From now on `pareamento` and `transferencia` answer as on a paired device; nothing here
      // sets it back.
      pareado = true;
      return { ok: true, data: { loja: LOJA_DEMO, pessoa: DONA_DEMO } };
    },

    transferencia: async () => {
      if (!pareado) return null;
      // These parameters go behind the `#`, a part that browsers do not send to the server. The
      // cloud's address is encoded because it is itself a value among the `&` and `=` pairs.
      const convite = `nuvem=${encodeURIComponent(NUVEM_ARUVE)}&org=org-demo&codigo=${CODIGO_DE_TRANSFERENCIA}&uso=qualquer`;
      return {
        code: CODIGO_DE_TRANSFERENCIA,
        expiresAt: daquiA(15),
        inviteLink: `${NUVEM_ARUVE}/app/#parear?${convite}`,
      };
    },

    sessao: {
      guardada: async () => (guardada ? resumo() : null),
      pedeSenha: async () => true,
      entrar: async (usuario, senha) => {
        await espera(600);
        // The user name counts without outer spaces or case, the password exactly as typed. A
        // refusal is spread into the answer, so its code and reason stand beside `ok`.
        const recusa = recusaDoLogin(usuario.trim().toLowerCase(), senha, quem.nome);
        if (recusa) return { ok: false, ...recusa };
        // Both flags change together: with `vencida` left on, the next call of `pessoa` would
        // refuse the login just made.
        guardada = true;
        vencida = false;
        return { ok: true, data: resumo() };
      },
      // Only the session goes; the device stays paired.
      sair: async () => {
        guardada = false;
      },
    },

    pessoa: async () => {
      // The refusal happens once. The flags change before the throw, so `guardada` then answers
      // null until somebody logs in, and the next call of `pessoa` succeeds.
      if (vencida) {
        vencida = false;
        guardada = false;
        throw new Error('Sua entrada venceu. Entre com usuário e senha.');
      }
      return quem;
    },
  };
};

const [BLOQUEADA, DE_OUTRO_CELULAR] = OPERADORES_DEMO;

/**
 * Answers null when the login is accepted. `usuario` must arrive trimmed and in lower case, since
 * it is compared with lower-case names. The order matters: the two cashiers are checked before the
 * password, so either name shows its own refusal with any password that is not empty.
 */
const recusaDoLogin = (usuario: string, senha: string, nome: string) => {
  if (!usuario || !senha) return { codigo: 'FIELD_INVALID', motivo: 'Informe o usuário e a senha.' };
  if (usuario === BLOQUEADA.toLowerCase())
    return {
      codigo: 'ACCESS_NOT_ALLOWED',
      motivo: 'Este usuário está bloqueado ou não tem acesso a esta loja.',
    };
  if (usuario === DE_OUTRO_CELULAR.toLowerCase())
    return {
      codigo: 'NOT_PAIRED_PERSON',
      motivo: `Este celular é de ${nome}; peça ao proprietário para parear o seu.`,
    };
  // An unknown name and a wrong password get the same answer, which does not tell which of them
  // failed.
  if (usuario !== nome.toLowerCase() || senha !== SENHA_DEMO)
    return { codigo: 'INVALID_CREDENTIALS', motivo: 'Usuário ou senha incorretos.' };
  return null;
};

/**
 * `ENTREGAS` is absent: only the two couriers get it. The array itself goes into the person, so
 * changing it there would change it for later owners.
 */
const MODULOS_DONO: Modulo[] = [
  'PDV',
  'VENDEDOR',
  'CLIENTES',
  'ESTOQUE',
  'INVENTARIO',
  'PRODUTOS',
  'FINANCEIRO',
  'CONTAS_PAGAR',
  'COBRANCA',
  'APROVAR',
  'IMPRIMIR',
  'ALERTAS',
  'PEDIDO_COMPRAS',
  'RELATORIOS',
];

/**
 * Depends on the options alone, so the login hint and the login check, which call it separately,
 * arrive at the same name.
 */
export const pessoaDemo = ({ pessoa, funcoes }: OpcoesDaDemonstracao): Pessoa => {
  const comum = { unidade: UNIDADE_DEMO, marca: { nome: LOJA_DEMO, logo: 'icones/loja-demonstracao.svg' } };
  switch (pessoa) {
    case 'entregador':
    // The two couriers differ only in `COBRANCA`. They log in with the owner's name but belong to
    // the distributor.
    case 'entregador-cobrador':
      return {
        ...comum,
        nome: DONA_DEMO,
        perfil: 'Entregador',
        loja: DISTRIBUIDORA_DEMO,
        modulos: pessoa === 'entregador' ? ['ENTREGAS', 'ALERTAS'] : ['ENTREGAS', 'COBRANCA', 'ALERTAS'],
      };
    case 'cobrador':
      return { ...comum, nome: COBRADOR_DEMO, perfil: 'Cobrador', loja: LOJA_DEMO, modulos: ['COBRANCA', 'ALERTAS'] };
    case 'vendedor':
      return { ...comum, nome: VENDEDOR_DEMO, perfil: 'Vendedor', loja: LOJA_DEMO, modulos: ['VENDEDOR', 'ALERTAS'] };
    // An absent `pessoa` ends here, as the owner. `funcoes` reaches only this branch, and when it
    // is undefined the spread adds no key at all.
    default:
      return {
        ...comum,
        nome: DONA_DEMO,
        perfil: 'Proprietário',
        loja: LOJA_DEMO,
        modulos: MODULOS_DONO,
        scanner: { count: true, manage: true },
        assistente: true,
        precificar: { canPrice: true, needsApproval: false },
        promocoes: { canCreate: true, needsApproval: false, belowCost: true },
        ...(funcoes && { funcoes }),
      };
  }
};
