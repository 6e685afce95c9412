import { semAcento } from '../texto.ts';
import { criarSorte } from './sorte.ts';

/** A customer's address, as the store sends and takes it. */
export interface Endereco {
  zipCode: string | null;
  street: string | null;
  number: string | null;
  complement: string | null;
  district: string | null;
  city: string;
  state: string | null;
  reference: string | null;
}

export interface Foto {
  mime: string;
  dataBase64: string;
}

/** The banks that pay the customers' wages. The store sorts its credit customers by them. */
export const BANCOS = [
  { id: 'bc-norte', nome: 'Banco do Norte', sigla: 'BN', cor: 'AMARELO' },
  { id: 'bc-ribeirinho', nome: 'Ribeirinho', cor: 'AZUL' },
  { id: 'bc-outros', nome: 'Outros', cor: 'CINZA' },
];

export interface Cliente {
  readonly customerId: string;
  readonly codigo: string;
  readonly tipo: 'INDIVIDUAL' | 'COMPANY';
  nome: string;
  /** CPF or CNPJ, digits only. */
  documento: string | null;
  telefone: string | null;
  email: string | null;
  endereco: Endereco | null;
  /** The credit limit in cents; null: the customer buys nothing on credit. */
  limite: number | null;
  /** `versao` goes up with every change of the data, `versaoDoLimite` with every change of the limit. */
  versao: number;
  versaoDoLimite: number;
  trabalho: { employerName: string | null; role: string | null } | null;
  bankId: string | null;
  /** The day of the month on which wages come. */
  payDay: number | null;
  /** Somebody who can help to find the customer. Never sent to a phone. */
  referencia: Readonly<Record<string, unknown>> | null;
  foto: Foto | null;
  /** Set while the customer may buy nothing more on credit. */
  bloqueio: { by: string; at: string; reason: 'FATURA_VENCIDA' | 'OUTROS_MOTIVOS' } | null;
}

type Ficha = Pick<Cliente, 'tipo' | 'nome' | 'documento' | 'telefone' | 'email' | 'endereco' | 'limite'>;

/** Completes what was written down at the counter with the fields that every new customer starts with. */
export const comecarCadastro = (ficha: Ficha, customerId: string, codigo: string): Cliente => ({
  ...ficha,
  customerId,
  codigo,
  versao: 1,
  versaoDoLimite: 1,
  trabalho: null,
  bankId: null,
  payDay: null,
  referencia: null,
  foto: null,
  bloqueio: null,
});

/** A customer's picture: head and shoulders, in a colour of their own. */
const desenhar = (n: number): Foto => ({
  mime: 'image/svg+xml',
  dataBase64: btoa(
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 120 140"><rect width="120" height="140" fill="hsl(${n * 47} 35% 82%)"/><g fill="hsl(${n * 47} 30% 38%)"><circle cx="60" cy="56" r="26"/><ellipse cx="60" cy="130" rx="46" ry="38"/></g></svg>`,
  ),
});

const em = (street: string, number: string, district: string, zipCode: string | null = '69050010'): Endereco => {
  return { zipCode, street, number, complement: null, district, city: 'Manaus', state: 'AM', reference: null };
};

/** The first customers of each store. They lack fields or hold old formats, as real records do. */
const CONHECIDOS: readonly Ficha[] = [
  {
    tipo: 'COMPANY',
    nome: 'Construtora Irmãos Montenegro & Filhos Ltda.',
    documento: '11222333000181',
    telefone: '9236334410',
    email: 'compras@montenegro.example',
    endereco: { ...em('Avenida Torquato Tapajós', '4210', 'Flores'), complement: 'Galpão 3' },
    limite: 15000_00,
  },
  {
    tipo: 'INDIVIDUAL',
    nome: 'Dona Zilda Ferreira',
    documento: null,
    // A phone number from before area codes and the ninth digit.
    telefone: '36334410',
    email: null,
    endereco: { ...em('Beco São José', 's/n', 'Compensa', null), reference: 'Casa verde atrás da igreja' },
    limite: 500_00,
  },
  {
    tipo: 'INDIVIDUAL',
    nome: 'Hélio Marcondes',
    documento: '52998224725',
    telefone: '92991234567',
    email: null,
    endereco: null,
    limite: 2000_00,
  },
  {
    tipo: 'COMPANY',
    nome: 'Restaurante Sabor da Serra',
    documento: '11444777000161',
    telefone: null,
    email: null,
    endereco: em('Rua Ferreira Pena', '88', 'Centro'),
    limite: 3000_00,
  },
  {
    tipo: 'INDIVIDUAL',
    nome: 'Patrícia Gonçalves de Oliveira',
    documento: '11144477735',
    telefone: '92988887766',
    email: 'patricia@correio.example',
    endereco: { ...em('Rua Rio Javari', '301', 'Vieiralves'), complement: 'APTO 1204' },
    limite: 1500_00,
  },
  {
    tipo: 'INDIVIDUAL',
    nome: 'José Ribamar Sousa',
    documento: '12345678909',
    telefone: '9291234567',
    email: null,
    endereco: em('Rua 14', '27', 'Cidade Nova'),
    limite: 800_00,
  },
  {
    tipo: 'COMPANY',
    nome: 'Associação dos Moradores e Amigos do Conjunto Habitacional Vila da Prata e Adjacências do Bairro da Compensa II',
    documento: null,
    telefone: null,
    email: null,
    endereco: null,
    limite: null,
  },
];

const NOMES =
  'Ana,Antônio,Beatriz,Bruno,Carla,Cícero,Cláudia,Débora,Diego,Edilene,Eduardo,Elielson,Fabiana,Francisca,Francisco,Gisele,Heitor,Iracema,Jéssica,João,Jorge,Juliana,Karina,Leandro,Lúcia,Luiz,Márcia,Marcos,Maria,Nilton,Otacílio,Paulo,Raimunda,Raimundo,Renata,Sebastião,Simone,Tatiane,Valdir,Zenaide'.split(
    ',',
  );
const SOBRENOMES =
  'Alencar,Almeida,Araújo,Barbosa,Batista,Cardoso,Castelo,Cavalcante,Coelho,Corrêa,Costa,Cruz,Farias,Freitas,Gomes,Lacerda,Lima,Macedo,Magalhães,Marinho,Mendonça,Monteiro,Nascimento,Nogueira,Pantoja,Pereira,Pinheiro,Queiroz,Ramos,Ribeiro,Rocha,Sampaio,Santos,Silva,Souza,Tavares,Teixeira,Vasconcelos,Viana,Xavier'.split(
    ',',
  );
const RAMOS = 'Construtora,Engenharia,Mercadinho,Padaria,Oficina,Marcenaria,Pousada,Clínica,Escola,Condomínio'.split(
  ',',
);
const RUAS =
  'Avenida Djalma Batista,Avenida Constantino Nery,Rua Recife,Rua Pará,Rua Maceió,Rua das Andirobas,Rua Rio Purus,Travessa Boa Sorte,Rua Tucumã,Alameda Cosme Ferreira'.split(
    ',',
  );
const BAIRROS = 'Centro,Adrianópolis,Aleixo,Alvorada,Cidade Nova,Compensa,Flores,Parque 10,Petrópolis,São José'.split(
  ',',
);

/**
 * Adds the two check digits to a CPF or CNPJ. Digits are weighed 2, 3, 4… from the right, starting over after `pesos`
 * of them.
 */
const comDigitos = (digitos: string, pesos: 10 | 8): string => {
  for (let vez = 0; vez < 2; vez++) {
    const soma = Array.from(digitos, Number)
      .reverse()
      .reduce((s, d, i) => s + d * (2 + (i % pesos)), 0);
    digitos += soma % 11 < 2 ? 0 : 11 - (soma % 11);
  }
  return digitos;
};

const sortear = (quantos: number, semente: number): Ficha[] => {
  const { sorte, entre, digitos, um } = criarSorte(semente);
  return Array.from({ length: quantos }, () => {
    const empresa = sorte() < 0.12;
    const sobrenome = um(SOBRENOMES);
    const documento = empresa ? comDigitos(`${digitos(8)}0001`, 8) : comDigitos(digitos(9), 10);
    return {
      tipo: empresa ? 'COMPANY' : 'INDIVIDUAL',
      nome: empresa ? `${um(RAMOS)} ${sobrenome} Ltda.` : `${um(NOMES)} ${um(SOBRENOMES)} ${sobrenome}`,
      documento: sorte() < 0.2 ? null : documento,
      telefone: sorte() < 0.15 ? null : `929${entre(8, 9)}${digitos(7)}`,
      email: sorte() < 0.1 ? `${semAcento(sobrenome).toLowerCase()}${digitos(3)}@correio.example` : null,
      endereco: sorte() < 0.1 ? null : em(um(RUAS), String(entre(1, 3000)), um(BAIRROS), `690${digitos(5)}`),
      limite: sorte() < 0.4 ? null : entre(3, 40) * 100_00,
    };
  });
};

export const criarClientes = (loja: string, semente: number, quantos: number): Cliente[] =>
  [...CONHECIDOS, ...sortear(quantos - CONHECIDOS.length, semente)].map((ficha, i) => {
    const n = i + 1;
    const codigo = String(n).padStart(5, '0');
    const compraFiado = ficha.limite !== null;
    return {
      ...comecarCadastro(ficha, `${loja}-c-${codigo}`, codigo),
      bankId: (compraFiado && BANCOS[n % 4]?.id) || null,
      payDay: compraFiado && n % 4 < BANCOS.length ? 5 * (1 + (n % 5)) : null,
      foto: n % 3 ? null : desenhar(n),
    };
  });
