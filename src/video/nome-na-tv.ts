import { semAcento } from '../kit/sem-acento.ts';

/**
 * The rules of the short name that a product may have on the shop's TVs and in the offers video. The store refuses by
 * them, the back office warns by them and the screens cut by them: for the same names all of them must come to the same
 * answer. A short name says of measures and numbers exactly what the catalogue says. This app calls only the functions
 * that cut a name. The others are those of server and back office, and the tests here hold all of them to the rules.
 */

type Familia = 'massa' | 'volume' | 'tamanho' | 'quantidade';

export interface UnidadesDoNome {
  units: readonly { unit: string; family: Familia; spellings: readonly string[] }[];
  /** How to convert units: a value in `from` has the same digits in `to`, its decimal point moved by `exp` places. */
  conversions: readonly { from: string; to: string; exp: number }[];
  /** Units whose whole quantity is a number of items: `4 UN` is `4X`. */
  countUnits: readonly string[];
  multiplierRequired: boolean;
  /** After a percentage these words make it a promotion of the packaging: `20% GRATIS`. */
  extraContentWords: readonly string[];
  percentAlsoNewNumber: boolean;
  oldSpellings: readonly string[];
}

export const TV_NAME_UNITS: UnidadesDoNome = {
  units: [
    { unit: 'KG', family: 'massa', spellings: ['KG', 'KGS', 'QUILO', 'QUILOS'] },
    { unit: 'G', family: 'massa', spellings: ['G', 'GR', 'GRS', 'GRAMAS'] },
    { unit: 'MG', family: 'massa', spellings: ['MG'] },
    { unit: 'L', family: 'volume', spellings: ['L', 'LT', 'LTS', 'LITRO', 'LITROS'] },
    { unit: 'ML', family: 'volume', spellings: ['ML', 'MLS'] },
    { unit: 'M', family: 'tamanho', spellings: ['M', 'MT', 'MTS'] },
    { unit: 'CM', family: 'tamanho', spellings: ['CM'] },
    { unit: 'MM', family: 'tamanho', spellings: ['MM'] },
    { unit: 'UN', family: 'quantidade', spellings: ['UN', 'UND', 'UNID', 'UNIDS', 'UNIDADE', 'UNIDADES'] },
    { unit: 'PC', family: 'quantidade', spellings: ['PC', 'PCS'] },
    { unit: 'CX', family: 'quantidade', spellings: ['CX', 'CXS'] },
    { unit: 'PCT', family: 'quantidade', spellings: ['PCT', 'PCTS'] },
    { unit: 'FD', family: 'quantidade', spellings: ['FD', 'FDS'] },
    { unit: 'DZ', family: 'quantidade', spellings: ['DZ'] },
  ],
  conversions: [
    { from: 'KG', to: 'G', exp: 3 },
    { from: 'MG', to: 'G', exp: -3 },
    { from: 'L', to: 'ML', exp: 3 },
  ],
  countUnits: ['UN'],
  multiplierRequired: true,
  extraContentWords: ['GRATIS', 'A MAIS'],
  percentAlsoNewNumber: true,
  oldSpellings: ['GR', 'GRS', 'LT', 'LTS'],
};

export const TV_NAME_MAX_CHARS = 60;
export const TV_NAME_HINT = 'Só muda na TV. Mantenha a marca, o peso e a quantidade do produto.';
export const TV_NAME_DIFFERENT_TEXT =
  'Este nome está bem diferente do cadastro. O cliente vai achar o produto na prateleira por ele?';
export const TV_NAME_SPELLING_HINT = 'Pode escrever G ou L: é a forma oficial.';
export const TV_NAME_PROMO_HELP = 'Quando a embalagem promocional acabar, tire a frase do cadastro.';

type Nome = string | null | undefined;

/** What a name says of a product's content. Two measures are the same when their `key` is. */
export interface MedidaDoNome {
  key: string;
  /** The measure as it was written, without spaces. */
  raw: string;
  unit: string;
  /** The content of one item, where the package holds several. */
  inner?: string;
  /** How many items the package holds. */
  count?: string;
}

interface Medida extends MedidaDoNome {
  tipo: 'MULT' | 'QTD' | 'CONT';
  grafia?: string;
}

export type BloqueioDoNome =
  | { kind: 'LONGO' | 'PRECO' }
  | { kind: 'PROMO_EMBALAGEM' | 'FALTA' | 'NUMERO'; token: string }
  | { kind: 'MULTIPLICADOR'; token: string; count: string }
  | { kind: 'NOVO'; token: string; catalogToken: string | null };

const normal = (texto: string) => semAcento(texto).toUpperCase();
const semEspaco = (texto: string) => texto.replace(/\s+/g, '');
const comVirgula = (texto: string) => texto.replace('.', ',');

/** The short name to show; null when nothing is left of it, and the catalogue's name holds. */
export const tvNameClean = (nome: Nome): string | null =>
  (nome ?? '')
    // biome-ignore lint/suspicious/noControlCharactersInRegex: they are what is taken out
    .replace(/[\u0000-\u001f\u007f]/g, ' ')
    .replace(/\s+/g, ' ')
    .trim() || null;

/** Moves a decimal by whole places on its digits: a conversion never rounds. */
const deslocar = (numero: string, exp: number): string => {
  const [inteiro = '', fracao = ''] = numero.split(/[.,]/);
  const digitos = (inteiro || '0') + fracao;
  const ponto = (inteiro || '0').length + exp;
  const antes = ponto > 0 ? digitos.slice(0, ponto).padEnd(ponto, '0') : '0';
  const depois = ponto > 0 ? digitos.slice(ponto) : '0'.repeat(-ponto) + digitos;
  const resto = depois.replace(/0+$/, '');
  return antes.replace(/^0+(?=\d)/, '') + (resto && `,${resto}`);
};

const NUMERO = '\\d+(?:[.,]\\d+)?';
const FIM = '(?![A-Z0-9])';

const criarRegras = (tabela: UnidadesDoNome) => {
  const unidades = new Map<string, string>();
  const familias = new Map<string, Familia>();
  for (const { unit, family, spellings } of tabela.units) {
    familias.set(unit, family);
    for (const grafia of spellings) unidades.set(normal(grafia), unit);
  }
  // The longest spelling first, or `G` would be read in `GRAMAS`.
  const formas = [...unidades.keys()].sort((a, b) => b.length - a.length || (a < b ? -1 : 1)).join('|');
  const extras = (tabela.extraContentWords.length ? tabela.extraContentWords : ['GRATIS'])
    .map(palavra => normal(palavra).replace(/\s+/g, '\\s+'))
    .join('|');
  // What stands before a measure is matched too and put back, for older browsers have no lookbehind.
  const medida = (padrao: string) => new RegExp(`(^|[^A-Z0-9.,])${padrao}${FIM}`, 'g');
  return {
    unidades,
    familias,
    multiplo: medida(`(\\d+)\\s*X\\s*(${NUMERO})\\s*(${formas})`),
    quantidade: medida(`(${NUMERO})\\s*(${formas})`),
    contagens: [medida('C\\s*/\\s*(\\d+)'), medida('(\\d+)\\s*X')],
    extras: new RegExp(
      `${NUMERO}\\s*%\\s*(?:DE\\s+)?(?:${extras})${FIM}` +
        `|LEVE\\s+${NUMERO}\\s*[A-Z]{0,7}\\s+PAGUE\\s+${NUMERO}\\s*[A-Z]{0,7}${FIM}`,
      'g',
    ),
  };
};

let ultimas: { tabela: UnidadesDoNome; regras: ReturnType<typeof criarRegras> } | undefined;

/**
 * The rules for a table of units. They are made once, for the screens ask again for each word that they try to leave
 * out.
 */
const regrasDe = (tabela: UnidadesDoNome) => {
  if (ultimas?.tabela !== tabela) ultimas = { tabela, regras: criarRegras(tabela) };
  return ultimas.regras;
};

/** The measures of a text, and what is left of it without them. */
const separar = (texto: string, tabela: UnidadesDoNome): { medidas: Medida[]; resto: string } => {
  const { unidades, multiplo, quantidade, contagens } = regrasDe(tabela);
  const medidas: Medida[] = [];
  let resto = ` ${normal(texto)} `;

  const tirar = (padrao: RegExp, ler: (raw: string, a: string, b: string, c: string) => Medida) => {
    resto = resto.replace(padrao, (achado: string, antes: string, a: string, b: string, c: string) => {
      medidas.push(ler(semEspaco(achado.slice(antes.length)), a, b, c));
      return antes.padEnd(achado.length);
    });
  };
  const converter = (numero: string, grafia: string) => {
    const escrita = unidades.get(grafia) ?? grafia;
    const conversao = tabela.conversions.find(c => c.from === escrita);
    const unit = conversao?.to ?? escrita;
    return { unit, valor: deslocar(numero, conversao?.exp ?? 0) + unit };
  };
  const contagem = (raw: string, numero: string): Medida => {
    const count = deslocar(numero, 0);
    return { tipo: 'CONT', key: `${count}X`, raw, unit: 'UN', count };
  };

  tirar(multiplo, (raw, vezes, numero, grafia) => {
    const { unit, valor: inner } = converter(numero, grafia);
    const count = deslocar(vezes, 0);
    return { tipo: 'MULT', key: `${count}X${inner}`, raw, unit, inner, count, grafia };
  });
  tirar(quantidade, (raw, numero, grafia) => {
    const { unit, valor: key } = converter(numero, grafia);
    return tabela.countUnits.includes(unit) && /^\d+$/.test(numero)
      ? { ...contagem(raw, numero), grafia }
      : { tipo: 'QTD', key, raw, unit, grafia };
  });
  for (const padrao of contagens) tirar(padrao, contagem);
  return { medidas, resto };
};

export const tvNameMeasures = (texto: Nome, tabela: UnidadesDoNome = TV_NAME_UNITS): MedidaDoNome[] =>
  separar(texto ?? '', tabela).medidas.map(({ tipo, grafia, ...publica }) => publica);

/** Takes the packaging's own promotions (`20% GRATIS`, `LEVE 3 PAGUE 2`) out of a text. */
const separarExtras = (texto: string, tabela: UnidadesDoNome) => {
  const frases: { chave: string; token: string }[] = [];
  const resto = texto.replace(regrasDe(tabela).extras, achado => {
    frases.push({ chave: comVirgula(semEspaco(achado)), token: achado.replace(/\s+/g, ' ').trim() });
    return ' '.repeat(achado.length);
  });
  return { frases, resto };
};

const ler = (texto: string, padrao: RegExp) => (texto.match(padrao) ?? []).map(comVirgula);
const numeros = (texto: string) => ler(texto, /\d+(?:[.,]\d+)?/g);
const centavos = (texto: string) => ler(texto, /\d+[.,]\d{2}(?!\d)/g);
const percentuais = (texto: string) => ler(texto, /\d+(?:[.,]\d+)?(?=\s*%)/g);
const precos = (texto: string) => [
  ...ler(texto, /R\$|(?:-\s*)?(?:\d+(?:[.,]\d+)?\s*)?%/g).map(semEspaco),
  ...(/(?:^|[^A-Z0-9])OFF(?![A-Z0-9])/.test(texto) ? ['OFF'] : []),
];

const conteudo = (m: Medida) => (m.tipo === 'QTD' ? m.key : m.inner);

/** Why a short name may not be saved, each reason once. With an empty list it may. */
export const tvNameCheck = (
  catalogo: Nome,
  nomeNaTv: Nome,
  tabela: UnidadesDoNome = TV_NAME_UNITS,
): BloqueioDoNome[] => {
  const limpo = tvNameClean(nomeNaTv);
  if (limpo === null) return [];
  const bloqueios: BloqueioDoNome[] = limpo.length > TV_NAME_MAX_CHARS ? [{ kind: 'LONGO' }] : [];

  const extrasDoCatalogo = separarExtras(` ${normal(catalogo ?? '')} `, tabela);
  const extrasDaTv = separarExtras(` ${normal(limpo)} `, tabela);
  const doCatalogo = separar(extrasDoCatalogo.resto, tabela);
  const daTv = separar(extrasDaTv.resto, tabela);

  const centavosDoCatalogo = centavos(doCatalogo.resto);
  const centavosNovos = centavos(daTv.resto).filter(c => !centavosDoCatalogo.includes(c));
  const precosDoCatalogo = precos(doCatalogo.resto);
  if (centavosNovos.length || precos(daTv.resto).some(p => !precosDoCatalogo.includes(p)))
    bloqueios.push({ kind: 'PRECO' });

  for (const { chave, token } of extrasDaTv.frases)
    if (!extrasDoCatalogo.frases.some(f => f.chave === chave)) bloqueios.push({ kind: 'PROMO_EMBALAGEM', token });

  const tem = (medidas: Medida[]) => ({
    contagens: new Set(medidas.map(m => m.count)),
    conteudos: new Set(medidas.map(conteudo)),
  });
  const noCatalogo = tem(doCatalogo.medidas);
  const naTv = tem(daTv.medidas);

  const contagensDitas = new Set<string>();
  const chavesDitas = new Set<string>();
  if (tabela.multiplierRequired)
    for (const { key, raw: token, count } of doCatalogo.medidas) {
      if (count === undefined || naTv.contagens.has(count) || contagensDitas.has(count)) continue;
      contagensDitas.add(count);
      chavesDitas.add(key);
      bloqueios.push({ kind: 'MULTIPLICADOR', token, count });
    }

  const familia = ({ tipo, unit }: Medida) => (tipo !== 'CONT' && regrasDe(tabela).familias.get(unit)) || 'quantidade';
  const novas = new Set<string>();
  for (const m of daTv.medidas) {
    const conhecida =
      (m.tipo === 'QTD' || noCatalogo.contagens.has(m.count)) &&
      (m.tipo === 'CONT' || noCatalogo.conteudos.has(conteudo(m)));
    if (conhecida || novas.has(m.key)) continue;
    novas.add(m.key);
    const parecida = doCatalogo.medidas.find(c => familia(c) === familia(m)) ?? doCatalogo.medidas[0];
    bloqueios.push({ kind: 'NOVO', token: m.raw, catalogToken: parecida?.raw ?? null });
  }

  for (const m of doCatalogo.medidas) {
    if (m.tipo === 'CONT' || chavesDitas.has(m.key) || naTv.conteudos.has(conteudo(m))) continue;
    chavesDitas.add(m.key);
    bloqueios.push({ kind: 'FALTA', token: m.raw });
  }

  const conhecidos = new Set([
    ...numeros(extrasDoCatalogo.resto),
    ...centavosNovos,
    ...(tabela.percentAlsoNewNumber ? [] : percentuais(daTv.resto)),
  ]);
  for (const token of numeros(daTv.resto)) {
    if (conhecidos.has(token)) continue;
    conhecidos.add(token);
    bloqueios.push({ kind: 'NUMERO', token });
  }
  return bloqueios;
};

export const tvNameMessage = (b: BloqueioDoNome): string => {
  switch (b.kind) {
    case 'PRECO':
      return 'Preço e desconto não vão no nome: a TV já mostra.';
    case 'PROMO_EMBALAGEM':
      return 'Promoção da embalagem vai primeiro no cadastro do produto (o cupom também mostra).';
    case 'MULTIPLICADOR':
      return `O cadastro é de ${b.count} ${b.count === '1' ? 'pacote' : 'pacotes'} (${b.token}). A TV precisa mostrar o ${b.count}X.`;
    case 'FALTA':
      return `Falta "${b.token}" do cadastro no nome da TV.`;
    case 'NOVO':
      return b.catalogToken === null
        ? `O cadastro não tem "${b.token}". Para a medida ir para a TV, corrija o nome no cadastro.`
        : `O cadastro diz "${b.catalogToken}". O nome da TV não pode dizer "${b.token}".`;
    case 'NUMERO':
      return `O cadastro não tem o número "${b.token}". O nome da TV não pode ter número novo.`;
    case 'LONGO':
      return `O nome da TV tem no máximo ${TV_NAME_MAX_CHARS} letras.`;
    default:
      // A newer store may have reasons that this version doesn't know.
      return '';
  }
};

export const tvNameSpellingHint = (nomeNaTv: Nome, tabela: UnidadesDoNome = TV_NAME_UNITS): string | null => {
  const antigas = tabela.oldSpellings.map(normal);
  const { medidas } = separar(tvNameClean(nomeNaTv) ?? '', tabela);
  return medidas.some(m => m.grafia !== undefined && antigas.includes(m.grafia)) ? TV_NAME_SPELLING_HINT : null;
};

/** True when a customer who reads the short name may not find the product on the shelf. */
export const tvNameVeryDifferent = (catalogo: Nome, nomeNaTv: Nome): boolean => {
  const palavras = (nome: string) => separar(nome, TV_NAME_UNITS).resto.match(/[A-Z]{3,}/g) ?? [];
  const limpo = tvNameClean(nomeNaTv);
  const doCatalogo = palavras(catalogo ?? '');
  if (limpo === null || !doCatalogo.length) return false;
  return !palavras(limpo).some(palavra => doCatalogo.some(c => c.startsWith(palavra)));
};

const palavrasDe = (nome: Nome) => tvNameClean(nome)?.split(' ') ?? [];

/** The places of the words that may go, the first to go first: from the middle outwards. */
const ordemDoCorte = (palavras: readonly string[]): number[] => {
  const { unidades } = regrasDe(TV_NAME_UNITS);
  const presa = (palavra: string, i: number) => {
    if (i === 0 || /\d/.test(palavra)) return true;
    const lida = normal(palavra).replace(/[.,;:]+$/, '');
    return (
      (lida === 'X' || unidades.has(lida)) && (/\d$/.test(palavras[i - 1] ?? '') || /^\d/.test(palavras[i + 1] ?? ''))
    );
  };
  const distancia = (i: number) => Math.abs(i - (palavras.length - 1) / 2);
  return palavras
    .map((_, i) => i)
    .filter(i => !presa(palavras[i] ?? '', i))
    .sort((a, b) => distancia(a) - distancia(b) || b - a);
};

/** How many words `tvNameCutMiddle` can take out of a name. */
export const tvNameCutLimit = (nome: Nome): number => ordemDoCorte(palavrasDe(nome)).length;

/** A name without `quantas` of its middle words. Its first word and its measures always stay. */
export const tvNameCutMiddle = (nome: Nome, quantas = 0): string => {
  const palavras = palavrasDe(nome);
  const saem = quantas > 0 ? ordemDoCorte(palavras).slice(0, quantas) : [];
  const ficam: string[] = [];
  palavras.forEach((palavra, i) => {
    if (!saem.includes(i)) ficam.push(palavra);
    else if (ficam[ficam.length - 1] !== '…') ficam.push('…');
  });
  return ficam.join(' ');
};
