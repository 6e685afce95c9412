import * as v from 'valibot';
import { continuar, identidadeDoVinculo, type Registro, temEscopo } from '../aparelho/vinculos';
import { umaVez } from '../kit/uma-vez';
import type { LojaPareada, Porta, PortaDaLoja } from './contrato';
import { lista, sim } from './esquemas';
import { frase } from './frases';
import { motivoDe } from './nuvem';
import { ESPERA_LOJA_MS } from './prazo';
import { FalhaDaLoja } from './resultado';
import type { Transporte } from './transporte';

const id = v.pipe(v.string(), v.regex(/^[\w-]{1,128}$/));
const lugar = { organizationId: id, physicalSiteId: id, storeNodeId: id };
const lojaListada = v.object({ ...lugar, name: v.string(), online: sim });
const diretorio = v.object({ current: v.object(lugar), items: lista(lojaListada) });

/**
 * The record of a listed store. It has the device id of the active store, never one that the device had at the listed
 * store before: that may have been paired for somebody else. The namespace stays, and with it what was kept there.
 */
const vinculoDa = (
  l: v.InferOutput<typeof lojaListada>,
  { namespace: _, ...ativo }: Registro,
  conhecidos: readonly Registro[],
): Registro => {
  const vinculo = {
    ...ativo,
    organizacao: l.organizationId,
    physicalSiteId: l.physicalSiteId,
    storeNodeId: l.storeNodeId,
    loja: l.name.slice(0, 120),
  };
  return continuar(vinculo, conhecidos);
};

/** A store that is in no directory, as this device's own record knows it. */
const salva = (r: Registro): LojaPareada => ({
  id: identidadeDoVinculo(r),
  nome: r.loja,
  online: null,
  atual: false,
  legado: !temEscopo(r),
});

interface OpcoesDasLojas {
  esquecerRecibos(): void;
  /** Where the store asks for no password, a mere tap on this device lets a person in. */
  toqueSimples: boolean;
  /** Whether the person who is in is the one whom this device was paired for. */
  ehDoAparelho(): Promise<boolean>;
  /** The port to the open store. */
  daqui: PortaDaLoja;
  abrirOutra(vinculo: Registro, mesmaPessoa: () => Promise<boolean>): PortaDaLoja;
}

/** The stores that this device may speak to, and the change from one to another. */
export const lojasNuvem = (nuvem: Transporte, o: OpcoesDasLojas) => {
  const { registro, postarAssinado, quemEsta, quem, cofre } = nuvem;
  /** The stores of the last list. Replaced whole, so that a tap during the next read still finds its store. */
  let escolhas = new Map<string, Registro>();
  let aberta: string | null = null;
  const outras = new Map<string, PortaDaLoja>();
  /** The answer of `ehDoAparelho`, asked once for each login. Where the store did not answer, it is asked again. */
  let conferida: { login: string; mesma: () => Promise<boolean> } | null = null;
  /** The ids of the stores that have said that they have no passwords. */
  const semSenha = new Set<string>();

  const nenhumaTemSenha = async () => {
    const perguntar = async ([id, vinculo]: [string, Registro]) => {
      const opcoes = { prazoMs: ESPERA_LOJA_MS, semPausa: true } as const;
      const chave = await postarAssinado(vinculo, '/call', 'GET', '/v1/app/session/key', null, opcoes);
      if (motivoDe(chave) === 'ROUTE_NOT_ALLOWED') semSenha.add(id);
    };
    await Promise.all([...escolhas].filter(([id]) => !semSenha.has(id)).map(perguntar));
    return [...escolhas.keys()].every(id => semSenha.has(id));
  };

  const mesmaPessoa = async () => {
    const { login } = await quemEsta();
    // A person who came in by a mere tap may be anybody. They may ask the other stores only where no listed store has
    // passwords.
    if (o.toqueSimples && !(await quem.sessao(await registro()))) return nenhumaTemSenha();
    if (conferida?.login !== login) conferida = { login, mesma: umaVez(o.ehDoAparelho) };
    return conferida.mesma();
  };

  const lerDiretorio = async (ativo: Registro) => {
    const resposta = await postarAssinado(ativo, '/sites', 'GET', '/v2/mobile/sites');
    // Fails when another store was chosen meanwhile.
    await registro();
    if (resposta.status !== 200) throw new FalhaDaLoja(frase(resposta), resposta.status);
    const { success, output } = v.safeParse(diretorio, resposta.corpo);
    if (
      !success ||
      output.current.organizationId !== ativo.organizacao ||
      output.current.physicalSiteId !== ativo.physicalSiteId ||
      output.current.storeNodeId !== ativo.storeNodeId
    )
      throw new FalhaDaLoja('A lista de lojas não foi confirmada.', 0);
    return output.items;
  };

  const descartar = () => {
    nuvem.descartar();
    o.esquecerRecibos();
    escolhas = new Map();
    outras.clear();
  };

  return {
    lojas: {
      descartar,

      async listar(): Promise<LojaPareada[]> {
        const ativo = await registro();
        const atual = identidadeDoVinculo(ativo);
        aberta = atual;
        // A link without a site cannot vouch for other stores: each of them needs its own QR.
        if (!temEscopo(ativo)) {
          escolhas = new Map([[atual, ativo]]);
          return [{ ...salva(ativo), atual: true }];
        }
        const listadas = await lerDiretorio(ativo);
        const conhecidos = (await cofre.lerRegistros?.()) ?? [];
        const novas = new Map<string, Registro>();
        const lojas = listadas.map(listada => {
          const vinculo = vinculoDa(listada, ativo, conhecidos);
          const id = identidadeDoVinculo(vinculo);
          novas.set(id, vinculo);
          return {
            id,
            nome: vinculo.loja,
            online: listada.online,
            atual: id === atual,
            legado: false,
            physicalSiteId: listada.physicalSiteId,
            storeNodeId: listada.storeNodeId,
          };
        });
        escolhas = novas;
        for (const id of outras.keys()) if (!novas.has(id)) outras.delete(id);
        return lojas;
      },

      salvas: {
        async listar(): Promise<LojaPareada[]> {
          const ativo = await registro();
          const daEmpresa = (r: Registro) => r.nuvem === ativo.nuvem && r.organizacao === ativo.organizacao;
          const conhecidos = (await cofre.lerRegistros?.()) ?? [];
          return conhecidos.filter(r => !daEmpresa(r) || (temEscopo(r) && !temEscopo(ativo))).map(salva);
        },

        async abrir(id: string): Promise<boolean> {
          if (!(await cofre.selecionarRegistro?.(id))) return false;
          descartar();
          return true;
        },
      },

      mesmaPessoa,

      daLoja(id: string): PortaDaLoja | null {
        const vinculo = escolhas.get(id);
        if (!vinculo) return null;
        if (id === aberta) return o.daqui;
        const porta = outras.get(id) ?? o.abrirOutra(vinculo, mesmaPessoa);
        outras.set(id, porta);
        return porta;
      },

      async selecionar(id: string): Promise<boolean> {
        const loja = escolhas.get(id);
        if (!loja) return false;
        await cofre.guardarRegistro(loja);
        descartar();
        return true;
      },
    },
  } satisfies Partial<Porta>;
};
