import type { Recusa } from '../../porta/resultado';
import type { ReferenciaDaLoja, VinculoDeAbastecimento } from './contrato';
import type { LojaDoAbastecimento, TelaDoAbastecimento } from './estado';

type Lojas = readonly LojaDoAbastecimento[];

export const SEM_RESPOSTA: Recusa = { ok: false, motivo: 'Sem resposta da loja.', talvezFeita: true };

export const mesmaLoja = (a: ReferenciaDaLoja | null, b: ReferenciaDaLoja | null): boolean =>
  a !== null && b !== null && a.physicalSiteId === b.physicalSiteId && a.storeNodeId === b.storeNodeId;

export const lojaDaRef = (lojas: Lojas, ref: ReferenciaDaLoja): LojaDoAbastecimento | undefined =>
  lojas.find(l => mesmaLoja(l.ref, ref));

export const linkDe = ({ leitura }: LojaDoAbastecimento): VinculoDeAbastecimento =>
  leitura.ok ? leitura.data.link : null;

const abastecidasPor = (loja: LojaDoAbastecimento): readonly ReferenciaDaLoja[] => {
  const link = linkDe(loja);
  return link?.role === 'PRINCIPAL' ? link.supplied : [];
};

/** Whether the store's own side says that `principal` supplies it. */
const recebeDe = (loja: LojaDoAbastecimento, principal: LojaDoAbastecimento): boolean => {
  const link = linkDe(loja);
  return link?.role === 'ABASTECIDA' && mesmaLoja(link.principal, principal.ref);
};

export interface VinculoGravado {
  principal: LojaDoAbastecimento;
  abastecidas: Lojas;
  /** Stores that are supplied too, but not paired with this device: the app writes nothing there. */
  naoPareadas: readonly ReferenciaDaLoja[];
  /** Whether all stores that have answered tell the same. They don't if the app was closed in the middle of a write. */
  inteiro: boolean;
}

const principalGravada = (lojas: Lojas) => {
  const principal = lojas.find(l => linkDe(l)?.role === 'PRINCIPAL');
  if (principal) return principal;
  for (const l of lojas) {
    const link = linkDe(l);
    const achada = link?.role === 'ABASTECIDA' && lojaDaRef(lojas, link.principal);
    if (achada) return achada;
  }
  return null;
};

/** The link that the stores hold. It is enough that one of them tells of it. */
export const vinculoGravado = (lojas: Lojas): VinculoGravado | null => {
  const principal = principalGravada(lojas);
  if (!principal) return null;
  const refs = abastecidasPor(principal);
  const citada = (l: LojaDoAbastecimento) => refs.some(ref => mesmaLoja(l.ref, ref));
  const abastecidas = lojas.filter(l => l !== principal && (citada(l) || recebeDe(l, principal)));
  return {
    principal,
    abastecidas,
    naoPareadas: refs.filter(ref => !lojaDaRef(lojas, ref)),
    inteiro: abastecidas.every(l => (!l.leitura.ok || recebeDe(l, principal)) && (!principal.leitura.ok || citada(l))),
  };
};

export interface Escolha {
  principal: LojaDoAbastecimento | undefined;
  abastecidas: Lojas;
}

/** The stores that the screen shows as linked: those of the stored link, otherwise those that the person has chosen. */
export const escolhaDe = ({ lojas, principal: id, marcadas }: TelaDoAbastecimento): Escolha => {
  const gravado = lojas && vinculoGravado(lojas);
  return (
    gravado ?? {
      principal: lojas?.find(l => l.id === id),
      abastecidas: lojas?.filter(l => l.id !== id && marcadas.includes(l.id)) ?? [],
    }
  );
};

/** Whether the store's side is unknown for now: it did not answer, but may do so when it is asked again. */
export const semPalavra = ({ leitura }: Pick<LojaDoAbastecimento, 'leitura'>): boolean =>
  !leitura.ok && leitura.codigo !== 'OWNER_ONLY' && leitura.codigo !== 'MULTISTORE_DISABLED';

export const semRecurso = ({ leitura }: LojaDoAbastecimento): boolean => !leitura.ok || !leitura.data.moduleEnabled;

// ---- what is to be written ----

export interface Plano {
  loja: LojaDoAbastecimento;
  link: VinculoDeAbastecimento;
}
type Planos = { ok: true; planos: readonly Plano[] } | Recusa;

const recusa = (motivo: string): Recusa => ({ ok: false, motivo });

/** Why one of these stores cannot be written. In that case the app writes to none of them. */
const impedimento = (lojas: Lojas): Recusa | null => {
  for (const { nome, leitura } of lojas)
    if (!leitura.ok && leitura.codigo !== 'MULTISTORE_DISABLED')
      return { ...leitura, motivo: `${nome}: ${leitura.talvezFeita ? SEM_RESPOSTA.motivo : leitura.motivo}` };
  const sem = lojas.filter(semRecurso).map(l => l.nome);
  return sem.length
    ? { ...recusa(`Recurso não habilitado (suporte): ${sem.join(', ')}.`), codigo: 'MULTISTORE_DISABLED' }
    : null;
};

export const planosParaVincular = (lojas: Lojas, { principal, abastecidas }: Escolha): Planos => {
  if (!principal?.ref) return recusa('Escolha a loja principal.');
  if (!abastecidas.length) return recusa('Marque ao menos uma loja abastecida.');
  const refs = abastecidas.flatMap(l => l.ref ?? []);
  if (refs.length < abastecidas.length) return recusa('Só lojas pareadas podem ser abastecidas.');

  const antes = abastecidasPor(principal);
  // Supplied stores that are not paired here stay in the link; of the others only the chosen ones do.
  const ficam = antes.filter(ref => !lojaDaRef(lojas, ref) || refs.some(r => mesmaLoja(r, ref)));
  const entram = refs.filter(ref => !antes.some(a => mesmaLoja(a, ref)));
  const saem = antes.flatMap(ref => lojaDaRef(lojas, ref) ?? []).filter(l => !abastecidas.includes(l));
  const impede = impedimento([principal, ...abastecidas]) ?? impedimento(saem.filter(l => !l.leitura.ok));
  if (impede) return impede;

  const { ref } = principal;
  return {
    ok: true,
    planos: [
      { loja: principal, link: { role: 'PRINCIPAL', supplied: [...ficam, ...entram] } },
      ...abastecidas.map((loja): Plano => ({ loja, link: { role: 'ABASTECIDA', principal: ref } })),
      ...saem.filter(l => recebeDe(l, principal) && !semRecurso(l)).map((loja): Plano => ({ loja, link: null })),
    ],
  };
};

/** `mostrado`: the link as the person saw it. It also has the stores that have stopped answering since. */
export const planosParaDesfazer = (lojas: Lojas, mostrado: Escolha): Planos => {
  const mostradas = [mostrado.principal, ...mostrado.abastecidas];
  const impede = impedimento(lojas.filter(l => !l.leitura.ok && mostradas.includes(l)));
  if (impede) return impede;
  const gravado = vinculoGravado(lojas);
  if (!gravado) return recusa('Esta loja não tem vínculo.');
  const { principal, abastecidas } = gravado;
  // A store that is supplied by another principal by now keeps that link.
  const suas = abastecidas.filter(l => !l.leitura.ok || recebeDe(l, principal));
  return (
    impedimento([principal, ...suas]) ?? { ok: true, planos: [principal, ...suas].map(loja => ({ loja, link: null })) }
  );
};
