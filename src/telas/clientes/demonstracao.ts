/*
 * Answers the customer screens from memory, so registering, editing, lookups, photos and credit
 * blocks work with no server. Customers live in the `clientes` array that the caller hands in and
 * are changed in place, while profiles, photos, blocks and photo requests live in variables that
 * last as long as the returned object. Each method resolves to a result with `ok`, and a refusal
 * is an ordinary answer, not an exception. Readings and writes of the credit part share `perfilDe`
 * and `bloqueioDe`, so a write shows in the next reading.
 */
import { BANCOS_DEMO } from '../../demonstracao/bancos';
import type { DadosDaDemo } from '../../demonstracao/dados';
import { DEVEDORA_DEMO } from '../../demonstracao/pessoas';
import type { ResultadoDaPorta } from '../../porta/resultado';
import type { MudancaDoPerfil, PedidoDeFoto, PerfilDoCrediario, PortaDosClientes } from './contrato';
import { FRASES_CLIENTE } from './frases';
import { cadastroDoNovo, guardarDados } from './regras';

export interface OpcoesDosClientesDemo {
  /** The store runs its credit by bank and pay day. */
  crediario?: 'banco';
  /** The person who uses the demo may not block anybody's credit. */
  semGerencia?: boolean;
  /** All customers begin with their credit blocked. */
  bloqueado?: boolean;
  /** No customer of the demo has store credit. */
  semCrediario?: boolean;
}

const certo = <T>(data: T): ResultadoDaPorta<T> => ({ ok: true, data });
/**
 * The code is also the key of its sentence in `FRASES_CLIENTE`. `as const` keeps `ok` as the
 * literal false, which the result type needs to tell a refusal from a success.
 */
const recusar = (codigo: 'CUSTOMER_NOT_FOUND' | 'DUPLICATE_CUSTOMER' | 'CEP_NOT_FOUND') =>
  ({ ok: false, codigo, motivo: FRASES_CLIENTE[codigo] }) as const;

const DO_CEP = { street: 'Rua das Andirobas', complement: null, district: 'Centro', city: 'Manaus', state: 'AM' };
const EMPRESA = {
  legalName: 'COMERCIAL IGARAPÉ FICTÍCIO LTDA',
  phone: '9236330000',
  email: 'contato@igarape.example',
  address: {
    street: 'Avenida Sete de Setembro',
    number: '100',
    complement: null,
    neighborhood: 'Centro',
    city: 'Manaus',
    state: 'AM',
    zipCode: '69005140',
  },
};

/**
 * Who blocked is not stored: `bloqueioDe` adds the name when it builds the detail.
 */
interface Bloqueio {
  at: string;
  reason: 'FATURA_VENCIDA' | 'OUTROS_MOTIVOS';
}

/** Changes the customers that the demo's modules show. Its manager approves at once. */
export const criarClientesDemonstracao = (
  { agora, clientes, pedirAprovacao }: Pick<DadosDaDemo, 'agora' | 'clientes' | 'pedirAprovacao'>,
  { crediario, semGerencia, bloqueado, semCrediario }: OpcoesDosClientesDemo = {},
): PortaDosClientes => {
  // Gives the record itself, not a copy: `salvar` and `limite` rely on that to change the shared
  // list.
  const achar = (customerId: string) => clientes.find(c => c.id === customerId);
  // A missing or empty document is no duplicate, so many customers can go without one.
  const repetido = (documento: string | undefined) => documento && clientes.some(c => c.doc === documento);
  /** The customers with store credit. Those who are registered during the demo have none yet. */
  const doCrediario = new Set(semCrediario ? [] : clientes.map(c => c.id));

  const opcao = { porBanco: crediario === 'banco', bancos: BANCOS_DEMO.map(({ id, nome }) => ({ id, nome })) };
  const perfis = new Map<string, MudancaDoPerfil>();
  const fotos = new Map<string, string>();
  // No entry means that the block was never read or set, null means that the credit is free.
  const bloqueios = new Map<string, Bloqueio | null>();
  let pedidos: PedidoDeFoto[] = [
    { requestId: 'pf-demo-1', customerName: DEVEDORA_DEMO, requestedBy: 'Renata P.', state: 'ABERTO' },
  ];

  const perfilDe = (customerId: string): PerfilDoCrediario => {
    const comBanco = opcao.porBanco && doCrediario.has(customerId);
    // Defaults replace undefined only, so a saved null stays null. With banks on, a customer
    // without a saved profile gets the first bank and day 5; once "Sem banco" is saved as null, it
    // remains so.
    const { bankId = comBanco ? BANCOS_DEMO[0].id : null, payDay = comBanco ? 5 : null } = perfis.get(customerId) ?? {};
    // The empty object only tells that there is a photo; `foto` delivers the image.
    return { ...opcao, bankId, payDay, hasReference: comBanco, photo: fotos.has(customerId) ? {} : null };
  };

  const bloqueioDe = (customerId: string) => {
    const antes = bloqueios.get(customerId);
    // After an unblock `antes` is null, not undefined, so the option `bloqueado` does not block
    // the customer again.
    const agoraAssim: Bloqueio | null =
      antes === undefined && bloqueado ? { at: agora().toISOString(), reason: 'FATURA_VENCIDA' } : (antes ?? null);
    // Storing the first answer fixes its time. Otherwise each reading would date the initial block
    // anew.
    bloqueios.set(customerId, agoraAssim);
    return {
      blocked: agoraAssim !== null,
      canManage: !semGerencia,
      detail: agoraAssim && !semGerencia ? { by: 'RENATA PIMENTEL', ...agoraAssim } : null,
    };
  };

  return {
    cadastrar: async novo => {
      const { document } = novo;
      if (repetido(document)) return recusar('DUPLICATE_CUSTOMER');
      // Counts on a list that never shrinks: with 7 customers the next gets `demo-cli-8` and the
      // code 00008.
      const n = clientes.length + 1;
      const id = `demo-cli-${n}`;
      clientes.push({
        id,
        codigo: String(n).padStart(5, '0'),
        doc: document ?? null,
        info: { ...cadastroDoNovo(novo, 1), limit: { amount: null, version: 1 }, limite: 'DIRETO' },
      });
      return certo({ customerId: id, version: 1 });
    },
    salvar: async (customerId, dados) => {
      const cliente = achar(customerId);
      if (!cliente) return recusar('CUSTOMER_NOT_FOUND');
      const { document } = dados;
      if (repetido(document)) return recusar('DUPLICATE_CUSTOMER');
      const { info } = cliente;
      // A save without a document keeps the stored one.
      cliente.doc = document ?? cliente.doc;
      guardarDados(info, dados, info.version + 1);
      return certo({ version: info.version });
    },
    limite: async (customerId, { amount }) => {
      const info = achar(customerId)?.info;
      if (!info) return recusar('CUSTOMER_NOT_FOUND');
      // The limit counts its own versions, apart from those of the record.
      info.limit = { amount, version: info.limit.version + 1 };
      return certo({ ...info.limit });
    },
    pedirAprovacao,
    consultarCep: async cep => (cep === '00000000' ? recusar('CEP_NOT_FOUND') : certo(DO_CEP)),
    consultarCnpj: async () => certo(EMPRESA),

    crediario: {
      opcao: async () => certo(opcao),
      perfil: async customerId => certo(perfilDe(customerId)),
      gravarPerfil: async (customerId, perfil) => {
        if (doCrediario.has(customerId)) perfis.set(customerId, perfil);
        return certo({ discarded: false });
      },
      foto: async customerId => {
        const dataBase64 = fotos.get(customerId);
        return dataBase64 ? certo({ mime: 'image/jpeg', dataBase64 }) : { ok: false, motivo: 'Sem foto.' };
      },
      gravarFoto: async (customerId, { dataBase64 }) => {
        fotos.set(customerId, dataBase64);
        return certo({ photo: {} });
      },
      removerFoto: async customerId => {
        fotos.delete(customerId);
        return certo({ photo: null });
      },
      bloqueio: async customerId => certo(bloqueioDe(customerId)),
      bloquear: async (customerId, blocked) => {
        if (semGerencia) return { ok: false, motivo: 'Só o gerente ou o proprietário bloqueia o crediário.' };
        const antes = bloqueioDe(customerId).blocked;
        // Asking for the state that already holds changes nothing, so the first date and reason
        // survive.
        if (blocked !== antes)
          bloqueios.set(customerId, blocked ? { at: agora().toISOString(), reason: 'OUTROS_MOTIVOS' } : null);
        return certo(bloqueioDe(customerId));
      },
      pedidosFoto: async () => certo(pedidos),
      enviarFotoPedido: async requestId => {
        if (!pedidos.some(p => p.requestId === requestId)) return { ok: false, motivo: 'O pedido já foi atendido.' };
        // Builds a new list instead of cutting the old one, which a caller of `pedidosFoto` may
        // still hold.
        pedidos = pedidos.filter(p => p.requestId !== requestId);
        return certo(null);
      },
    },
  };
};
