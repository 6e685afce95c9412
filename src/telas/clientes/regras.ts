import { campoDinheiro, dinheiroContrato } from '../../kit/dinheiro';
import { soDigitos } from '../../kit/so-digitos';
import { reais } from '../../kit/visoes';
import type { CadastroDoCliente, EnderecoGuardado } from '../../porta/cliente';
import type {
  EmpresaDoCnpj,
  EnderecoDoCep,
  EnderecoDoCliente,
  MudancaDoCliente,
  MudancaDoPerfil,
  NovoCliente,
  PerfilDoCrediario,
  TipoDoCliente,
} from './contrato';
import {
  CAMPOS_VAZIOS,
  type Campos,
  type ClienteEmEdicao,
  type Complemento,
  type Erro,
  type FormularioDoCliente,
  type NomeDoCampo,
} from './estado';

// ---- a form opens ----

const formulario = (edita: ClienteEmEdicao | null, campos: Partial<Campos> = {}): FormularioDoCliente => ({
  edita,
  tipo: edita?.info.type ?? 'INDIVIDUAL',
  campos: { ...CAMPOS_VAZIOS, ...campos },
  complemento: null,
  duvida: null,
  salvou: false,
  fase: 'editar',
  consultando: null,
  cepAutomatico: '',
  erro: null,
  mais: false,
  perfil: undefined,
  bloqueio: undefined,
  bloqueando: false,
  retrato: { autorizou: false, camera: false },
  foto: null,
  enviandoFoto: false,
  confirmarRemover: false,
});

export const novoCliente = (): FormularioDoCliente => formulario(null);

export const edicaoDoCliente = (customerId: string, info: CadastroDoCliente): FormularioDoCliente => {
  const { address: a } = info;
  return {
    ...formulario(
      { customerId, info },
      {
        nome: info.name,
        telefone: info.phone ?? '',
        email: info.email ?? '',
        trabalho: info.employment?.employerName ?? '',
        cargo: info.employment?.role ?? '',
        cep: a?.zipCode ?? '',
        rua: a?.street ?? '',
        numero: a?.number ?? '',
        bairro: a?.district ?? '',
        cidade: a?.city ?? '',
        uf: a?.state ?? '',
        referencia: a?.reference ?? '',
        limite: campoDinheiro(info.limit?.amount),
      },
    ),
    complemento: a?.complement ? { texto: a.complement, cep: soDigitos(a.zipCode) } : null,
  };
};

/** The form takes up what the store tells of the customer's credit. What the person has chosen stays. */
export const receberPerfil = (e: FormularioDoCliente, perfil: PerfilDoCrediario): void => {
  const { campos: c, perfil: antes } = e;
  if (c['cred-banco'] === (antes?.bankId ?? '')) c['cred-banco'] = perfil.bankId ?? '';
  if (c['cred-dia'] === String(antes?.payDay ?? '')) c['cred-dia'] = String(perfil.payDay ?? '');
  e.perfil = perfil;
};

// ---- what is typed ----

const umEspaco = (texto: string) => texto.trim().replace(/\s+/g, ' ');

/** Adds the two check digits of a CPF or CNPJ. The weights start at 2 on the right, and again after `pesos` digits. */
const comDigitos = (digitos: string, pesos: number): string => {
  for (let vez = 0; vez < 2; vez++) {
    const soma = Array.from(digitos, Number).reduceRight(
      (s, d, i) => s + d * (2 + ((digitos.length - 1 - i) % pesos)),
      0,
    );
    digitos += soma % 11 < 2 ? 0 : 11 - (soma % 11);
  }
  return digitos;
};

export const documentoValido = (texto: string, tipo: TipoDoCliente): boolean => {
  const digitos = soDigitos(texto);
  const [tamanho, pesos] = tipo === 'COMPANY' ? [14, 8] : [11, 10];
  const repetido = new Set(digitos).size === 1;
  return digitos.length === tamanho && !repetido && comDigitos(digitos.slice(0, -2), pesos) === digitos;
};

export const documentoEditavel = ({ edita }: FormularioDoCliente): boolean => !edita?.info.hasDocument;

/** Whether the store keeps where the customer works. If it doesn't, the fields are neither shown nor sent. */
export const temTrabalho = ({ edita }: FormularioDoCliente): boolean =>
  edita === null || edita.info.employment !== undefined;

export const podeMudarLimite = ({ edita }: FormularioDoCliente): boolean =>
  Boolean(edita?.info.limit) && edita?.info.limite !== 'SEM_PERMISSAO';

// ---- the address ----

/** The flat or block, unless the form has another CEP by now: no field shows it, so it would be saved there unseen. */
const complementoDaqui = ({ campos, complemento }: Pick<FormularioDoCliente, 'campos' | 'complemento'>): string => {
  const cep = soDigitos(campos.cep);
  return complemento && (!cep || !complemento.cep || complemento.cep === cep) ? complemento.texto.trim() : '';
};

/** The address in the form. Null when all its fields are empty: then the store keeps the one it has. */
const enderecoDe = (e: FormularioDoCliente): EnderecoDoCliente | null => {
  const { campos: c } = e;
  const partes = {
    zipCode: soDigitos(c.cep),
    street: c.rua.trim(),
    number: c.numero.trim(),
    district: c.bairro.trim(),
    state: c.uf.trim().toUpperCase(),
    reference: c.referencia.trim(),
  };
  const city = c.cidade.trim();
  if (![city, c.cep.trim(), ...Object.values(partes)].some(Boolean)) return null;
  const cheias = Object.entries({ ...partes, complement: complementoDaqui(e) }).filter(([, valor]) => valor);
  return { city, ...Object.fromEntries(cheias) };
};

const mesmoEndereco = (novo: EnderecoDoCliente, guardado: EnderecoGuardado | null): boolean => {
  if (!guardado) return false;
  const antes = {
    ...guardado,
    zipCode: soDigitos(guardado.zipCode),
    state: (guardado.state ?? '').toUpperCase(),
  };
  const partes = ['city', 'zipCode', 'street', 'number', 'complement', 'district', 'state', 'reference'] as const;
  return partes.every(p => (novo[p] ?? '') === (antes[p] ?? '').trim());
};

/** The address that a save sends; null when it has not changed. */
const enderecoNovo = (e: FormularioDoCliente): EnderecoDoCliente | null => {
  const endereco = enderecoDe(e);
  return endereco && !mesmoEndereco(endereco, e.edita?.info.address ?? null) ? endereco : null;
};

const comComplemento = (antes: Complemento | null, campos: Campos, texto: string | null): Complemento | null => {
  const dela = complementoDaqui({ campos, complemento: antes });
  return !dela && texto ? { texto, cep: soDigitos(campos.cep) } : antes;
};

/** Fills in the address of a CEP. A CEP tells neither the house number nor the reference: these stay as typed. */
export const aplicarCep = (e: FormularioDoCliente, r: EnderecoDoCep): void => {
  const { campos: c } = e;
  c.rua = r.street || c.rua;
  c.bairro = r.district || c.bairro;
  c.cidade = r.city;
  c.uf = r.state;
  e.complemento = comComplemento(e.complemento, c, r.complement);
};

export const aplicarCnpj = (e: FormularioDoCliente, { legalName, phone, email, address: a }: EmpresaDoCnpj): void => {
  const { campos: c } = e;
  c.nome = legalName || c.nome;
  if (!c.telefone.trim()) c.telefone = phone ?? '';
  if (!c.email.trim()) c.email = email ?? '';
  c.cep = a.zipCode || c.cep;
  c.rua = a.street || c.rua;
  c.numero = a.number || c.numero;
  c.bairro = a.neighborhood || c.bairro;
  c.cidade = a.city || c.cidade;
  c.uf = a.state || c.uf;
  // The flat or block of the company's address replaces the earlier one.
  if (a.complement) e.complemento = { texto: a.complement, cep: soDigitos(c.cep) };
};

/**
 * The CEP to look up without a tap: a complete one, and each only once. Otherwise a save would ask for the city, whose
 * field is hidden under "Mais dados".
 */
export const cepParaConsultar = (digitado: string, ultimo: string): string | null => {
  const cep = soDigitos(digitado);
  return cep.length === 8 && cep !== ultimo ? cep : null;
};

// ---- what a save sends ----

/** The changed limit. Null when it stays, or this person may not change it; undefined when the text is no amount. */
const limiteNovo = (e: FormularioDoCliente): { amount: string | null } | null | undefined => {
  if (!podeMudarLimite(e)) return null;
  const amount = dinheiroContrato(e.campos.limite);
  if (amount === dinheiroContrato(campoDinheiro(e.edita?.info.limit?.amount))) return null;
  return amount === undefined ? undefined : { amount };
};

/** An error found before anything is sent: it always names its field. */
export type RecusaDoCampo = Required<Erro>;

/** The first error in what would be sent. Stored values that stay are not checked: old ones may break today's rules. */
export const recusaDoCliente = (e: FormularioDoCliente): RecusaDoCampo | null => {
  const { campos: c, edita, tipo } = e;
  const info = edita?.info;
  const nome = c.nome.trim();
  const telefone = c.telefone.trim();
  const email = c.email.trim();
  const endereco = enderecoNovo(e);
  const documento = documentoEditavel(e) && soDigitos(c.documento);
  const uf = endereco?.state;

  const recusas: readonly (readonly [errado: unknown, campo: NomeDoCampo, frase: string])[] = [
    [nome !== info?.name && nome.length < 2, 'nome', 'Escreva o nome do cliente.'],
    [
      documento && !documentoValido(documento, tipo),
      'documento',
      tipo === 'COMPANY' ? 'CNPJ inválido: confira os 14 números.' : 'CPF inválido: confira os 11 números.',
    ],
    [
      telefone && telefone !== info?.phone && soDigitos(telefone).length < 8,
      'telefone',
      'Telefone incompleto: escreva com o DDD.',
    ],
    [email && email !== info?.email && !/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(email), 'email', 'E-mail inválido.'],
    [endereco && !endereco.city, 'cidade', 'Escreva a cidade do endereço.'],
    [uf && !/^[A-Z]{2}$/.test(uf), 'uf', 'UF tem duas letras (ex.: AM).'],
    [limiteNovo(e) === undefined, 'limite', 'Limite de compra inválido.'],
  ];
  const [, campo, frase] = recusas.find(([errado]) => errado) ?? [];
  return campo && frase ? { campo, frase } : null;
};

export const entradaDoNovo = (e: FormularioDoCliente): NovoCliente => {
  const { campos: c, tipo } = e;
  const document = soDigitos(c.documento);
  const phone = c.telefone.trim();
  const email = c.email.trim();
  const address = enderecoDe(e);
  const employerName = umEspaco(c.trabalho);
  const role = umEspaco(c.cargo);
  return {
    type: tipo,
    name: c.nome.trim(),
    ...(document && { document }),
    ...(phone && { phone }),
    ...(email && { email }),
    ...(address && { address }),
    ...(employerName && { employerName }),
    ...(role && { role }),
  };
};

export interface MudancasDoCliente {
  dados: MudancaDoCliente | null;
  /** The new credit limit: null when it stays, an `amount` of null when it is removed. */
  limite: { amount: string | null } | null;
  /** The changed fields in words, for the manager who has to approve. */
  mudou: string[];
}

/** What differs from the stored record. */
export const mudancasDoCliente = (e: FormularioDoCliente, { info }: ClienteEmEdicao): MudancasDoCliente => {
  const { campos: c, tipo } = e;
  const name = c.nome.trim();
  const document = documentoEditavel(e) ? soDigitos(c.documento) : '';
  const phone = c.telefone.trim();
  const email = c.email.trim();
  const address = enderecoNovo(e);
  const employerName = umEspaco(c.trabalho);
  const role = umEspaco(c.cargo);
  const { employment } = info;
  const possiveis: readonly (readonly [rotulo: string, muda: Partial<MudancaDoCliente> | '' | false | null])[] = [
    ['nome', name !== info.name && { name }],
    [tipo === 'COMPANY' ? 'CNPJ' : 'CPF', document && { document }],
    ['telefone', phone !== (info.phone ?? '') && { phone }],
    ['e-mail', email !== (info.email ?? '') && { email }],
    ['endereço', address && { address }],
    ['onde trabalha', temTrabalho(e) && employerName !== (employment?.employerName ?? '') && { employerName }],
    ['cargo', temTrabalho(e) && role !== (employment?.role ?? '') && { role }],
  ];
  const feitas = possiveis.filter(([, muda]) => muda);
  const dados: MudancaDoCliente = { expectedVersion: info.version };
  for (const [, muda] of feitas) Object.assign(dados, muda);
  const limite = limiteNovo(e) ?? null;
  return {
    dados: feitas.length ? dados : null,
    limite,
    mudou: [
      ...feitas.map(([rotulo]) => rotulo),
      ...(limite ? [limite.amount === null ? 'tirar o limite' : `limite ${reais(limite.amount)}`] : []),
    ],
  };
};

// ---- what the store has taken ----

const guardar = (endereco: EnderecoDoCliente): EnderecoGuardado => {
  const vazio = { zipCode: null, street: null, number: null, complement: null, district: null };
  return { ...vazio, state: null, reference: null, ...endereco };
};

/** Takes over into the record what the store has saved, so that the next save sends only what is left. */
export const guardarDados = (info: CadastroDoCliente, dados: MudancaDoCliente, version: number): void => {
  const { name, document, phone, email, address, employerName, role } = dados;
  info.version = version;
  info.name = name ?? info.name;
  info.hasDocument ||= Boolean(document);
  if (phone !== undefined) info.phone = phone || null;
  if (email !== undefined) info.email = email || null;
  if (address) info.address = guardar(address);
  if (employerName !== undefined || role !== undefined)
    info.employment = {
      employerName: employerName ?? info.employment?.employerName ?? null,
      role: role ?? info.employment?.role ?? null,
    };
};

/** A customer just registered, as far as this phone knows. */
export const cadastroDoNovo = (novo: NovoCliente, version: number): CadastroDoCliente => ({
  version,
  type: novo.type,
  name: novo.name,
  hasDocument: Boolean(novo.document),
  phone: novo.phone ?? null,
  email: novo.email ?? null,
  address: novo.address ? guardar(novo.address) : null,
  employment: { employerName: novo.employerName ?? null, role: novo.role ?? null },
  permissao: 'DIRETO',
  limite: 'SEM_PERMISSAO',
});

// ---- bank, pay day and who helps to find the customer ----

const referenciaDe = ({ campos: c }: FormularioDoCliente) => ({
  name: umEspaco(c['cred-ref-nome']),
  relation: c['cred-ref-rel'].trim(),
  phone: c['cred-ref-tel'].trim(),
});

/** The person of reference needs name, relation and phone number, or none of the three. */
export const recusaDoCredito = (e: FormularioDoCliente): RecusaDoCampo | null => {
  const { name, relation, phone } = referenciaDe(e);
  if (!e.perfil?.porBanco || !(name || relation || phone)) return null;
  const frase = 'Pessoa de referência: nome, relação e telefone.';
  if (name.length < 2) return { frase, campo: 'cred-ref-nome' };
  if (!relation) return { frase, campo: 'cred-ref-rel' };
  return /^[\d ()+-]{8,20}$/.test(phone) ? null : { frase, campo: 'cred-ref-tel' };
};

/** What a save changes of the customer's credit data; null when nothing has changed. */
export const entradaDoCredito = (e: FormularioDoCliente): MudancaDoPerfil | null => {
  const { perfil, campos: c } = e;
  if (!perfil?.porBanco) return null;
  const reference = referenciaDe(e);
  const entrada = { bankId: c['cred-banco'] || null, payDay: Number(c['cred-dia']) || null };
  if (reference.name) return { ...entrada, reference };
  return entrada.bankId === perfil.bankId && entrada.payDay === perfil.payDay ? null : entrada;
};
