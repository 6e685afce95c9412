import * as v from 'valibot';
import type { Sessao } from '../aparelho/cofre';
import type { Registro } from '../aparelho/vinculos';
import { diaLocal } from '../kit/dia';
import type { Modulo, Pessoa, Porta } from './contrato';
import { lista, seVier, sim, textoOuNada } from './esquemas';
import { FRASES_ETAPA } from './frases';
import { lerFuncoes, pessoaComFuncoes } from './funcoes';
import type { PessoaLida } from './nuvem';
import { bloqueia, FalhaDaLoja, falhaApp, lojaRecusou } from './resultado';
import type { Transporte } from './transporte';

/** The app's names of the store's modules. A module that is not here has no screen. */
const MODULO: Readonly<Record<string, Modulo>> = {
  APROVAR: 'APROVAR',
  VENDER: 'VENDEDOR',
  VENDAS: 'PDV',
  FINANCEIRO: 'FINANCEIRO',
  CLIENTES: 'CLIENTES',
  PRODUTOS: 'PRODUTOS',
  CONTAS_PAGAR: 'CONTAS_PAGAR',
  ESTOQUE: 'ESTOQUE',
  COBRANCA: 'COBRANCA',
  ENTREGAS: 'ENTREGAS',
  INVENTARIO: 'INVENTARIO',
  PEDIDOS_COMPRAS: 'PEDIDO_COMPRAS',
  RELATORIOS: 'RELATORIOS',
};

/** Who the person is, as the store says. A right that cannot be read counts as not given. */
const eu = v.object({
  userDisplayName: v.string(),
  profileDisplayName: v.string(),
  access: textoOuNada,
  storeName: v.string(),
  modules: lista(v.string()),
  scanner: v.fallback(v.object({ count: sim, manage: sim }), { count: false, manage: false }),
  entregas: seVier(v.looseObject({ canClaimByQr: seVier(v.boolean()) })),
  brand: seVier(v.object({ name: v.string(), logo: textoOuNada })),
  fiscalEstablishments: v.fallback(lista(v.object({ fiscalEstablishmentId: v.string(), legalName: textoOuNada })), []),
  assistant: sim,
  promotions: seVier(v.object({ canCreate: sim, needsApproval: sim, belowCost: sim })),
  pricing: seVier(v.object({ canPrice: sim, needsApproval: sim })),
  functions: seVier(v.unknown()),
});
type Eu = v.InferOutput<typeof eu>;

const lerPessoa = (eu: Eu): PessoaLida => {
  const cnpjs = eu.fiscalEstablishments;
  const razoes = cnpjs.flatMap(c => (c.legalName ? [[c.fiscalEstablishmentId, c.legalName] as const] : []));
  const funcoes = lerFuncoes(eu.functions);
  const modulos = eu.modules.flatMap(nome => MODULO[nome] ?? []);
  const { brand, entregas, promotions, pricing } = eu;
  const pessoa: Pessoa = {
    nome: eu.userDisplayName,
    perfil: eu.profileDisplayName + (eu.access === 'CONSULT' ? ' · só consultar e aprovar agora' : ''),
    loja: eu.storeName,
    unidade: '',
    modulos: [...new Set([...modulos, 'ALERTAS' as const])],
    scanner: eu.scanner,
    painel: eu.modules.includes('PAINEL'),
    ...(entregas && { entregas }),
    ...(brand && { marca: { nome: brand.name, logo: brand.logo } }),
    ...(razoes.length && { razaoSocial: Object.fromEntries(razoes) }),
    ...(eu.assistant && { assistente: true }),
    ...(promotions && { promocoes: promotions }),
    ...(pricing && { precificar: pricing }),
    ...(funcoes && { funcoes }),
  };
  return { pessoa, cnpj: cnpjs[0]?.fiscalEstablishmentId ?? null };
};

/** A courier still on the road after midnight must get back in: phones close the app to make room for the camera. */
const DEPOIS_DA_MEIA_NOITE_MS = 4 * 3_600_000;

const trabalhaNaRua = (pessoa: Pessoa) =>
  pessoaComFuncoes(pessoa).modulos.some(m => m === 'ENTREGAS' || m === 'COBRANCA');

/** The person's legal entity. While none is known the person is read anew: the back office may just have added one. */
export const criarCnpj =
  ({ pessoaLida }: Transporte['quem'], lerDeNovo: () => Promise<unknown>) =>
  async () => {
    if (!pessoaLida()?.cnpj) await lerDeNovo();
    const cnpj = pessoaLida()?.cnpj;
    if (!cnpj) throw new FalhaDaLoja('Seu usuário não tem um CNPJ da loja para fazer orçamento.', 0);
    return cnpj;
  };

const porQueNaoReligou = (erro: unknown): string => {
  if (!(erro instanceof FalhaDaLoja)) return falhaApp(erro).motivo;
  const { status, reason, motivo } = erro;
  if (status === 0)
    return 'Sem internet neste celular (ou a nuvem não respondeu). Confira o Wi-Fi ou os dados móveis e tente de novo.';
  if (reason === 'STORE_OFFLINE' && motivo === FRASES_ETAPA.NOT_TAKEN) return motivo;
  if (reason === 'STORE_OFFLINE' || status === 503)
    return 'A nuvem respondeu, mas o servidor da loja não está ligado a ela agora. No computador do servidor, na Dervona, clique em "App fora › Reconectar agora" (ou confira a internet do servidor).';
  if (status >= 500) return `A nuvem está com problema (HTTP ${status}). Tente de novo em instantes.`;
  return motivo;
};

/**
 * Whether who is in is the person whom this device was paired for: the store names the same one with the login and
 * without it.
 */
export const criarEhDoAparelho =
  ({ chamar, registro, quem }: Transporte) =>
  async (): Promise<boolean> => {
    if (!(await quem.sessao(await registro()))) return true;
    const lida = quem.pessoaLida()?.pessoa;
    const dono = await chamar('GET', '/v1/app/me', undefined, { sessao: null }).then(
      dados => lerPessoa(v.parse(eu, dados)).pessoa,
      falha => {
        // The store refuses the person of the pairing, so it is somebody else who is in.
        if (lojaRecusou(falha)) return null;
        throw falha;
      },
    );
    return lida !== undefined && dono?.nome === lida.nome && dono.perfil === lida.perfil;
  };

/** Who is using the app, as the store says. */
export const pessoaNuvem = (nuvem: Transporte) => {
  const { chamar, registro, cofre, quem, agora } = nuvem;

  /** Saves what the app shows at its next start before the store answers, and also if it does not. */
  const guardarLida = async (eu: Eu, lida: PessoaLida, vinculo: Registro, sessao: Sessao | null) => {
    const { userDisplayName: pessoa, profileDisplayName: perfil, storeName: loja } = eu;
    const deHoje = trabalhaNaRua(lida.pessoa) ? { ...lida, em: agora().toISOString() } : null;
    if (sessao) await quem.renovar(sessao, { pessoa, perfil, loja, pessoaDeHoje: deHoje });
    if (vinculo.pessoa !== pessoa || vinculo.loja !== loja) await cofre.guardarAoLado?.({ ...vinculo, pessoa, loja });
  };

  const recusada = async (falha: unknown): Promise<never> => {
    if (lojaRecusou(falha) && !bloqueia(falha)) await quem.recusar();
    return nuvem.ouBloqueio(falha);
  };

  return {
    async pessoa(): Promise<Pessoa> {
      const antes = await quem.sessao(await registro());
      const dados = v.parse(eu, await chamar('GET', '/v1/app/me', undefined, { entrando: true }).catch(recusada));
      const lida = lerPessoa(dados);
      const vinculo = await registro();
      const sessao = await quem.sessao(vinculo);
      // Somebody else may have come in while the store answered.
      if (sessao?.token === antes?.token) {
        quem.guardarPessoa(lida);
        await guardarLida(dados, lida, vinculo, sessao).catch(() => {});
      }
      return lida.pessoa;
    },

    async pessoaDeHoje(): Promise<Pessoa | null> {
      const lida = (await quem.sessao(await registro()))?.pessoaDeHoje;
      if (await nuvem.bloqueio()) return null;
      const dias = [0, DEPOIS_DA_MEIA_NOITE_MS].map(ms => diaLocal(new Date(agora().getTime() - ms)));
      if (!lida || !dias.includes(diaLocal(new Date(lida.em)))) return null;
      quem.guardarPessoa(lida);
      return lida.pessoa;
    },

    async reconectar(): Promise<{ ok: boolean; motivo: string }> {
      nuvem.tentarJa();
      try {
        await chamar('GET', '/v1/app/me');
        return { ok: true, motivo: 'A loja respondeu: ligação refeita.' };
      } catch (erro) {
        return { ok: false, motivo: porQueNaoReligou(erro) };
      }
    },
  } satisfies Partial<Porta>;
};
