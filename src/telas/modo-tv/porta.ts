import * as v from 'valibot';
import { temEscopo } from '../../aparelho/vinculos';
import { semEsperarMuito } from '../../kit/espera';
import type { Objeto } from '../../kit/objeto';
import type { Porta } from '../../porta/contrato';
import { lista, texto } from '../../porta/esquemas';
import { FRASES_NUVEM, frase } from '../../porta/frases';
import { aceita, motivoDe, type Nuvem } from '../../porta/nuvem';
import { PRAZO_DE_ESCRITA_MS, PRAZO_DE_LEITURA_MS } from '../../porta/prazo';
import { comoResultado, FalhaDaLoja, falhaDaFamilia, type ResultadoDaPorta } from '../../porta/resultado';
import type { Transporte } from '../../porta/transporte';
import {
  type LojaNaNuvem,
  type LojaParaTv,
  type PortaDoModoTv,
  SEGUNDOS_POR_LOJA,
  type TvLigada,
  type TvNaLoja,
} from './contrato';

const encontrada = v.pipe(
  v.object({ tvId: v.string(), code: v.string(), platform: v.string(), expiresAt: v.string() }),
  v.transform(({ tvId, code, platform, expiresAt }) => ({
    tvId,
    codigo: code,
    plataforma: platform,
    expiraEm: expiresAt,
  })),
);
const ligada = v.pipe(
  v.object({
    tvId: v.string(),
    name: v.string(),
    platform: texto,
    stores: lista(v.object({ physicalSiteId: v.string(), storeNodeId: v.string() })),
    mode: v.fallback(v.picklist(['ALTERNAR', 'LADO']), 'ALTERNAR'),
    seconds: v.fallback(v.picklist(SEGUNDOS_POR_LOJA), 15),
    hidden: v.boolean(),
    linkedAt: v.string(),
    linkedByName: texto,
  }),
  v.transform(
    (tv): TvLigada => ({
      tvId: tv.tvId,
      nome: tv.name,
      plataforma: tv.platform,
      lojas: tv.stores,
      modo: tv.mode,
      segundos: tv.seconds,
      oculto: tv.hidden,
      desde: tv.linkedAt,
      ligadaPor: tv.linkedByName,
    }),
  ),
);

const SEM_ESCOPO = 'Esta loja ainda usa o vínculo antigo. Peça à ARUVÉ para vincular a unidade antes de ligar uma TV.';
const CONFIRA: ResultadoDaPorta<never> = { ok: false, motivo: 'Confira as lojas escolhidas e tente de novo.' };

const refDe = ({ physicalSiteId, storeNodeId }: LojaNaNuvem) => ({ physicalSiteId, storeNodeId });

/** The cloud answers these calls itself: TVs belong to no single store. */
export const modoTvNuvem = (
  { registro, quemEsta, postarAssinado }: Pick<Transporte, 'registro' | 'quemEsta' | 'postarAssinado'>,
  { listar: listarLojas, daLoja }: Pick<NonNullable<Porta['lojas']>, 'listar' | 'daLoja'>,
): PortaDoModoTv => {
  const pedir = async <T>(
    rota: 'lookup' | 'link' | 'list' | 'revoke',
    esquema: v.GenericSchema<unknown, T>,
    corpo: Objeto = {},
  ): Promise<T> => {
    const vinculo = await registro();
    if (!temEscopo(vinculo)) throw new FalhaDaLoja(SEM_ESCOPO, 0, 'SITE_SCOPE_REQUIRED');
    // These calls carry no login, and the cloud takes them as made by the device's owner: so somebody must be logged
    // in.
    await quemEsta();
    const le = rota === 'lookup' || rota === 'list';
    const r = await postarAssinado(vinculo, `/tv/${rota}`, 'POST', `/v2/mobile/tv/${rota}`, corpo, {
      prazoMs: le ? PRAZO_DE_LEITURA_MS : PRAZO_DE_ESCRITA_MS,
    });
    if (!aceita(r)) throw new FalhaDaLoja(frase(r), r.status, motivoDe(r) ?? String(r.status));
    return v.parse(esquema, r.corpo);
  };

  const autorizar = async ({ id, nome }: LojaParaTv, tvId: string): Promise<ResultadoDaPorta> => {
    const naLoja = await daLoja(id)?.tv?.();
    if (!naLoja) return { ok: false, motivo: FRASES_NUVEM.TV_STORE_NOT_ALLOWED };
    const r = await naLoja.autorizar(tvId);
    // Without `talvezFeita`: whatever the store did, the TV is not linked.
    return r.ok ? r : { ok: false, motivo: `${nome}: ${r.motivo}`, ...(r.codigo && { codigo: r.codigo }) };
  };

  /**
   * Has every store shut the TV out: also those that it no longer shows, and those that let it in for a link that
   * another store refused.
   */
  const revogarNasLojas = async (tvId: string) => {
    const lojas = await listarLojas();
    await Promise.all(lojas.map(async ({ id }) => (await daLoja(id)?.tv?.())?.revogar(tvId)));
  };

  return {
    encontrar: code => comoResultado(pedir('lookup', encontrada, { code })),
    listar: () => comoResultado(pedir('list', v.object({ items: lista(ligada) })).then(({ items }) => items)),

    async ligar({ tvId, codigo, nome, lojas, modo, segundos, oculto, grupo, pessoa }) {
      if (!lojas.length || lojas.some(l => !daLoja(l.id))) return CONFIRA;
      for (const loja of lojas) {
        const r = await autorizar(loja, tvId);
        if (!r.ok) return r;
      }
      const corpo = {
        ...(codigo === null ? { tvId } : { code: codigo }),
        name: nome,
        group: grupo,
        stores: lojas.map(refDe),
        mode: modo,
        seconds: segundos,
        hidden: oculto,
        linkedByName: pessoa,
      };
      return comoResultado(pedir('link', v.object({ tv: ligada }), corpo).then(({ tv }) => tv));
    },

    async desligar({ tvId }) {
      // The cloud first: the TV reads from there, so it stops at once, also with a store offline.
      const r = await comoResultado(pedir('revoke', v.unknown(), { tvId }));
      // The cloud does not know the TV: an earlier try, whose answer got lost, has switched it off.
      if (!r.ok && r.codigo !== 'TV_NOT_FOUND') return r;
      await semEsperarMuito(revogarNasLojas(tvId));
      return { ok: true, data: null };
    },
  };
};

const falha = falhaDaFamilia({
  ROUTE_NOT_ALLOWED: 'O servidor desta loja precisa ser atualizado para o Modo TV.',
});

export const tvNaLoja = ({ chamar }: Pick<Nuvem, 'chamar'>): TvNaLoja => {
  const gravar = (rota: string, corpo: Objeto) =>
    comoResultado(
      chamar('POST', rota, corpo).then(() => null),
      falha,
    );
  return {
    autorizar: tvId => gravar('/v1/app/tv/grants', { tvId }),
    revogar: tvId => gravar(`/v1/app/tv/grants/${encodeURIComponent(tvId)}/revoke`, {}),
  };
};
