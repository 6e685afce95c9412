/*
 * Registers and changes customers, answers CEP and CNPJ lookups from fixed entries, and handles
 * photos, credit profiles and credit blocks. Small functions read the request and throw a Recusa
 * on bad input; the handlers then change the store's customer objects directly. The registration
 * and the purchase limit each have their own version, which the caller must send back to be
 * allowed to change them. Photo requests live in a list of this factory and run out after fifteen
 * minutes.
 */
import { BANCOS, type Cliente, comecarCadastro, type Endereco, type Foto } from '../dados/clientes.ts';
import { centavos, decimalOuNada } from '../dinheiro.ts';
import type { Loja } from '../loja.ts';
import type { Pessoa } from '../pessoas.ts';
import { type Chamada, type Corpo, comFuncao, Recusa, type Rotas, texto } from '../rotas.ts';

interface PedidoDeFoto {
  requestId: string;
  customerId: string;
  customerName: string;
  requestedBy: string;
  requestedAt: string;
  expiresAt: string;
  state: 'ABERTO';
}
const VALIDADE_MS = 15 * 60_000;

// ---- looking up ----

const doCep = (street: string | null, district: string | null, city = 'Manaus', complement: string | null = null) => {
  return { street, complement, district, city, state: 'AM', cityIbge: '1302603', source: 'CACHE' };
};
/** What the store knows of some CEPs. The last one is a small town, with one CEP for all its streets. */
const CEPS: Readonly<Record<string, ReturnType<typeof doCep>>> = {
  69005140: doCep('Avenida Sete de Setembro', 'Centro', 'Manaus', 'até 999/1000'),
  69050010: doCep('Avenida Torquato Tapajós', 'Flores'),
  69057035: doCep('Rua Rio Javari', 'Vieiralves'),
  69400000: doCep(null, null, 'Manacapuru'),
};
/** A CEP and a CNPJ for which the outside service does not answer. */
const CEP_MUDO = '69099999';
const CNPJ_MUDO = '98765432000198';
const CNPJ_ACHADO = '12345678000195';

const consultarCep = (cep: string) => {
  if (!/^\d{8}$/.test(cep)) throw new Recusa(400, 'CEP_INVALID');
  if (cep === CEP_MUDO) throw new Recusa(503, 'CEP_LOOKUP_UNAVAILABLE');
  // The keys of CEPS are number literals, so a CEP that begins with 0 would have to be added as a
  // quoted string to be found.
  const achado = CEPS[cep];
  if (!achado) throw new Recusa(404, 'CEP_NOT_FOUND');
  return { cep, ...achado };
};

const consultarCnpj = (cnpj: string) => {
  if (!/^\d{14}$/.test(cnpj)) throw new Recusa(400, 'CNPJ_INVALID');
  if (cnpj === CNPJ_MUDO) throw new Recusa(503, 'CNPJ_LOOKUP_UNAVAILABLE');
  if (cnpj !== CNPJ_ACHADO) throw new Recusa(404, 'CNPJ_NOT_FOUND');
  // The address is taken from the CEP table, so the entry for 69005140 must stay there. Two fields
  // are renamed, as this answer calls them neighborhood and ibgeCode.
  const { street, complement, district: neighborhood, city, state, cityIbge: ibgeCode } = consultarCep('69005140');
  return {
    cnpj,
    legalName: 'ESTALEIRO RIO NEGRO INDUSTRIA E COMERCIO DE EMBARCACOES REGIONAIS LTDA',
    tradeName: 'Estaleiro Rio Negro',
    situation: 'ATIVA',
    active: true,
    address: { street, number: '1500', complement, neighborhood, city, state, zipCode: '69005140', ibgeCode },
    phone: '9232345678',
    email: 'fiscal@estaleiro.example',
  };
};

// ---- what is written ----

/** Undefined when the request leaves the field out (it stays); null when it sends it empty (it is cleared). */
const opcional = (corpo: Corpo, campo: string): string | null | undefined => {
  const valor = corpo[campo];
  if (valor === undefined) return undefined;
  if (typeof valor !== 'string') throw new Recusa(400, 'FIELD_INVALID', { field: campo });
  return valor.trim() || null;
};

const lerEndereco = (valor: unknown): Endereco | undefined => {
  if (valor === undefined) return undefined;
  if (typeof valor !== 'object' || !valor) throw new Recusa(400, 'FIELD_INVALID', { field: 'address' });
  const corpo = { ...valor };
  // Inside an address a field left out becomes null, not unchanged: an address that is sent
  // replaces the old one whole, so sending it without the street clears the street.
  const parte = (campo: string) => opcional(corpo, campo) ?? null;
  const [zipCode, state] = [parte('zipCode'), parte('state')];
  if (zipCode && !/^\d{8}$/.test(zipCode)) throw new Recusa(422, 'CEP_INVALID');
  if (state && !/^[A-Z]{2}$/.test(state)) throw new Recusa(422, 'FIELD_INVALID', { field: 'state' });
  return {
    zipCode,
    street: parte('street'),
    number: parte('number'),
    complement: parte('complement'),
    district: parte('district'),
    city: texto(corpo, 'city'),
    state,
    reference: parte('reference'),
  };
};

const lerFoto = (corpo: Corpo): Foto => {
  if (corpo.authorized !== true || corpo.mime !== 'image/jpeg') throw new Recusa(422, 'PHOTO_INVALID');
  return { mime: 'image/jpeg', dataBase64: texto(corpo, 'dataBase64') };
};

/**
 * The POST of the credit profile has no comFuncao around it, so there this call is what guards the
 * change.
 */
const soQuemAltera = ({ pessoa }: Chamada) => {
  if (!pessoa.altera) throw new Recusa(403, 'PERMISSION_DENIED');
};
const gerencia = ({ modulos }: Pessoa) => modulos.includes('APROVAR');

/** Registering and changing customers, their photos, and whether they may buy on credit. */
export const criarCadastroDeClientes = (loja: Loja) => {
  const { clientes, dividas, agora } = loja;
  let pedidos: PedidoDeFoto[] = [];

  const clienteDe = (id: string) => {
    const cliente = clientes.find(c => c.customerId === id);
    if (!cliente) throw new Recusa(404, 'CUSTOMER_NOT_FOUND');
    return cliente;
  };

  // Passes on undefined for a field left out and null for an empty one. A document has 11 or 14
  // digits and may belong to one customer only.
  const novoDocumento = (corpo: Corpo) => {
    const documento = opcional(corpo, 'document');
    if (documento && !/^(\d{11}|\d{14})$/.test(documento)) throw new Recusa(422, 'DOCUMENT_INVALID');
    if (documento && clientes.some(c => c.documento === documento)) throw new Recusa(409, 'DUPLICATE_CUSTOMER');
    return documento;
  };

  const cadastrar = (chamada: Chamada) => {
    soQuemAltera(chamada);
    const { corpo } = chamada;
    // The code follows from the length of the list: with 41 customers the next is 00042. This
    // relies on no customer being taken out of the array.
    const codigo = String(clientes.length + 1).padStart(5, '0');
    const dados = {
      tipo: corpo.type === 'COMPANY' ? ('COMPANY' as const) : ('INDIVIDUAL' as const),
      nome: texto(corpo, 'name'),
      documento: novoDocumento(corpo) ?? null,
      telefone: opcional(corpo, 'phone') ?? null,
      email: opcional(corpo, 'email') ?? null,
      endereco: lerEndereco(corpo.address) ?? null,
      limite: null,
    };
    const novo = comecarCadastro(dados, `${loja.id}-c-${codigo}`, codigo);
    // Comes before the push, because it can still refuse a field, and a refused customer must not
    // be in the list.
    mudarTrabalho(novo, corpo);
    clientes.push(novo);
    return { customerId: novo.customerId, version: novo.versao };
  };

  const salvar = (chamada: Chamada, id: string) => {
    soQuemAltera(chamada);
    const { corpo } = chamada;
    const c = clienteDe(id);
    // Refuses a change based on an older reading, which would overwrite what was saved in the
    // meantime.
    if (corpo.expectedVersion !== c.versao) throw new Recusa(409, 'VERSION_STALE');
    const documento = novoDocumento(corpo);
    // A document can be filled in once but not replaced. An empty one is no error, and the stored
    // one then stays.
    if (documento && c.documento) throw new Recusa(409, 'DOCUMENT_ALREADY_SET');
    const nome = corpo.name === undefined ? c.nome : texto(corpo, 'name');
    const telefone = opcional(corpo, 'phone');
    const email = opcional(corpo, 'email');
    const endereco = lerEndereco(corpo.address);
    // The fields above are read before approval is asked for, and the customer is touched only
    // after it.
    loja.exigirAprovacao(chamada, { action: 'CUSTOMER_EDIT', saleId: `cadastro:${id}` });
    c.nome = nome;
    c.documento = documento ?? c.documento;
    // Phone and email can be cleared with an empty text, hence the test for undefined; with ?? the
    // null would bring the old value back.
    if (telefone !== undefined) c.telefone = telefone;
    if (email !== undefined) c.email = email;
    c.endereco = endereco ?? c.endereco;
    mudarTrabalho(c, corpo);
    return { customerId: id, version: ++c.versao };
  };

  const mudarLimite = (chamada: Chamada, id: string) => {
    soQuemAltera(chamada);
    const { amount, expectedVersion } = chamada.corpo;
    const c = clienteDe(id);
    if (expectedVersion !== c.versaoDoLimite) throw new Recusa(409, 'VERSION_STALE');
    const limite = amount === null ? null : centavos(amount);
    // A null amount takes the limit away and is valid, while null from centavos means an amount
    // that could not be read. Zero is allowed and is still a limit, so compraFiado holds for that
    // customer.
    if (amount !== null && (limite === null || limite < 0)) throw new Recusa(422, 'FIELD_INVALID', { field: 'amount' });
    // The item limite sets this approval apart from that of salvar, which has the same action and
    // saleId. The amount asked for is made part of it too.
    const alvo = { action: 'CUSTOMER_EDIT', saleId: `cadastro:${id}`, saleItemId: 'limite' };
    loja.exigirAprovacao(chamada, { ...alvo, amount: amount === null ? null : String(amount) });
    c.limite = limite;
    return { customerId: id, amount: decimalOuNada(limite), version: ++c.versaoDoLimite };
  };

  // ---- store credit ----

  const compraFiado = (c: Cliente) => c.limite !== null || dividas.some(d => d.customerId === c.customerId);
  const opcao = () => ({ porBanco: loja.nova, bancos: loja.nova ? BANCOS : [] });
  const descreverFoto = ({ foto }: Cliente) => ({
    photo: foto && { origin: 'CELULAR', takenAt: agora().toISOString() },
  });

  const perfil = (c: Cliente) => ({
    customerId: c.customerId,
    creditCustomer: compraFiado(c),
    ...opcao(),
    bankId: c.bankId,
    payDay: c.payDay,
    hasReference: c.referencia !== null,
    ...descreverFoto(c),
  });

  const gravarPerfil = (chamada: Chamada, id: string) => {
    soQuemAltera(chamada);
    const c = clienteDe(id);
    const { bankId, payDay, reference } = chamada.corpo;
    // Only null stands for no bank; a bankId left out is undefined and is refused like an unknown
    // one.
    if (bankId !== null && !BANCOS.some(b => b.id === bankId)) throw new Recusa(422, 'FIELD_INVALID');
    // Someone who does not buy on credit keeps the old profile, and discarded tells the caller
    // that nothing was written.
    if (!compraFiado(c)) return { ...perfil(c), discarded: true };
    c.bankId = bankId === null ? null : String(bankId);
    c.payDay = payDay === null ? null : Number(payDay);
    // The reference changes only when an object is sent; null leaves it as it is.
    if (typeof reference === 'object' && reference) c.referencia = { ...reference };
    return { ...perfil(c), discarded: false };
  };

  const guardarFoto = (c: Cliente, foto: Foto | null) => {
    c.foto = foto;
    return descreverFoto(c);
  };

  const bloqueio = ({ customerId, bloqueio: detail }: Cliente, pessoa: Pessoa) => {
    return { customerId, blocked: detail !== null, canManage: gerencia(pessoa), detail };
  };

  const bloquear = ({ pessoa, corpo }: Chamada, id: string) => {
    if (!gerencia(pessoa)) throw new Recusa(403, 'PERMISSION_DENIED');
    const c = clienteDe(id);
    const novo = { by: pessoa.nome, at: agora().toISOString(), reason: 'OUTROS_MOTIVOS' as const };
    // Blocking twice keeps who did it first and when. Anything but true lifts the block.
    c.bloqueio = corpo.blocked === true ? (c.bloqueio ?? novo) : null;
    return bloqueio(c, pessoa);
  };

  const abertos = () => {
    // Expired requests are dropped when the list is read, not by a timer. One made at 10:00 is
    // still open at 10:14 and gone at 10:15 sharp.
    pedidos = pedidos.filter(p => Date.parse(p.expiresAt) > agora().getTime());
    return pedidos;
  };
  const atenderPedido = ({ corpo }: Chamada, requestId: string) => {
    const pedido = abertos().find(p => p.requestId === requestId);
    if (!pedido) throw new Recusa(409, 'REQUEST_CLOSED');
    // Stored before the request is removed, so that a refused photo leaves the request open for
    // another try.
    guardarFoto(clienteDe(pedido.customerId), lerFoto(corpo));
    pedidos = pedidos.filter(p => p !== pedido);
    return { ...pedido, state: 'RECEBIDO' };
  };

  const rotas: Rotas = {
    'POST /v1/app/customers': comFuncao('cliente.cadastrar', cadastrar),
    'POST /v1/app/customers/:id': comFuncao('cliente.alterar', salvar),
    'POST /v1/app/customers/:id/purchase-limit': comFuncao('cliente.alterar', mudarLimite),
    'GET /v1/address/cep/:cep': (_, cep) => consultarCep(cep),
    'GET /v1/customers/cnpj-lookup/:cnpj': (_, cnpj) => consultarCnpj(cnpj),

    'GET /v1/customers/photo-requests': () => ({ items: abertos() }),
    'POST /v1/customers/photo-requests/:id': atenderPedido,

    'GET /v1/customers/:id/credit-profile': (_, id) => perfil(clienteDe(id)),
    'POST /v1/customers/:id/credit-profile': gravarPerfil,
    'GET /v1/customers/:id/photo': (_, id) => {
      const { foto } = clienteDe(id);
      if (!foto) throw new Recusa(404, 'NOT_FOUND');
      return { customerId: id, ...foto, origin: 'CELULAR' };
    },
    'POST /v1/customers/:id/photo': ({ corpo }, id) => guardarFoto(clienteDe(id), lerFoto(corpo)),
    'GET /v1/customers/:id/credit-block': ({ pessoa }, id) => bloqueio(clienteDe(id), pessoa),
    'POST /v1/customers/:id/credit-block': bloquear,
    // An older store doesn't have these routes.
    ...(loja.nova && {
      'GET /v1/credit/by-bank-option': opcao,
      'POST /v1/customers/:id/photo/remove': (_: Chamada, id: string) => guardarFoto(clienteDe(id), null),
    }),
  };

  return {
    rotas,
    pedirFoto: (nome: string): string => {
      // Takes a name or, when no customer has that name, an id; if neither fits, clienteDe throws.
      const { customerId, nome: customerName } = clientes.find(c => c.nome === nome) ?? clienteDe(nome);
      const requestId = crypto.randomUUID();
      const requestedAt = agora().toISOString();
      const expiresAt = new Date(agora().getTime() + VALIDADE_MS).toISOString();
      const pedido = { requestId, customerId, customerName, requestedBy: 'Rogério N.', requestedAt, expiresAt };
      pedidos.push({ ...pedido, state: 'ABERTO' });
      return requestId;
    },
  };
};

/** Employer and role. The app sends neither for a customer of an older store, which doesn't keep them. */
const mudarTrabalho = (c: Cliente, corpo: Corpo) => {
  const [employerName, role] = [opcional(corpo, 'employerName'), opcional(corpo, 'role')];
  if (employerName === undefined && role === undefined) return;
  // If only the role is sent, the employer on record stays, and without a record it becomes null.
  // The same holds the other way round.
  c.trabalho = {
    employerName: employerName === undefined ? (c.trabalho?.employerName ?? null) : employerName,
    role: role === undefined ? (c.trabalho?.role ?? null) : role,
  };
};
