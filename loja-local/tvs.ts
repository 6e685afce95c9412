/*
 * Links TVs to stores by a short code and answers them with the figures of their stores. A TV
 * first asks for a code and then polls with its pairing secret; meanwhile the owner's app or a
 * command spends that code, which moves the TV from the waiting attempts into the caller's list of
 * linked TVs. From then on the TV's token, known here by its digest, opens the panel. Attempts and
 * last figures live in memory, while changes to the linked TVs are announced through `aoMudar`.
 * TVs for offers share the codes and the token scheme but are kept in their own list.
 */
import { ehObjeto } from './assinatura.ts';
import { resumoHex } from './bytes.ts';
import { decimal } from './dinheiro.ts';
import { somar } from './familias/dia.ts';
import type { DiaNaTv } from './familias/tv.ts';
import { escopoDe, type Filial, ficaEm } from './nuvem.ts';
import { type Corpo, Recusa, texto } from './rotas.ts';
import type { AjusteDaTv } from './tela-da-tv.ts';
import { diaLocal } from './tempo.ts';
import { criarTvsDeOfertas, type TvDeOfertas } from './tvs-de-ofertas.ts';

/**
 * Ten minutes, counted from the moment the code is drawn.
 */
const VALIDADE_DO_CODIGO_MS = 10 * 60_000;
/** The characters of a TV's code. Those that look alike from across a room are left out. */
const LETRAS = 'ABCDEFGHJKLMNPQRSTUVWXYZ23456789';

/** A linked TV. Only the digest of its token is kept. */
export interface Tv {
  readonly tvId: string;
  /**
   * Digest of the token, which is itself a digest of pairing id and secret. A request is matched
   * to its TV by this value.
   */
  readonly resumo: string;
  readonly plataforma: string;
  readonly ligadaEm: string;
  nome: string;
  grupo: string;
  /** The stores that the TV shows, in their order on the screen. */
  lojas: readonly string[];
  modo: 'ALTERNAR' | 'LADO';
  /**
   * `ligar` accepts 15, 30 or 60 here and refuses other values.
   */
  segundos: number;
  oculto: boolean;
  ligadaPor: string;
}

/** A TV that shows a code and waits to be linked. */
interface Tentativa {
  readonly tvId: string;
  readonly codigo: string;
  /**
   * Digest of the token that the TV will hold once linked. `ligar` copies it into the `Tv`, so the
   * TV is recognised without being sent anything new.
   */
  readonly resumo: string;
  readonly plataforma: string;
  readonly venceEm: number;
}

interface Opcoes {
  agora(): Date;
  filiais: readonly Filial[];
  tvs: Tv[];
  tvsDeOfertas: TvDeOfertas[];
  aoMudar(): void;
}

interface LigacaoPorComando {
  codigo: string;
  lojas: string[];
  modo?: 'LADO';
  oculto?: boolean;
}

/**
 * The alphabet has 32 characters and a byte has 256 values, so the remainder favours none of them:
 * each stands for 8 byte values. Byte 37, for example, gives index 5, the letter F.
 */
const sortearCodigo = () =>
  Array.from(crypto.getRandomValues(new Uint8Array(6)), b => LETRAS[b % LETRAS.length]).join('');

/**
 * The order matters, because the first mark found wins. Chrome's agent also names Safari, and some
 * Android web views send both `Version/` and `Chrome/`; Safari itself gives its number after
 * `Version/`.
 */
const NAVEGADORES = { Firefox: 'Firefox', Chrome: 'Chrome', Version: 'Safari' };
/**
 * Linux comes last because the agents of Android and of many TVs mention it too.
 */
const SISTEMAS = ['Tizen', 'Web0S', 'Android', 'Windows', 'Mac OS', 'Linux'];

/**
 * An agent with `Android` and `Chrome/120` becomes "Chrome 120 · Android". Without a known browser
 * the system's name stands alone, and without a known system it is "TV".
 */
const plataformaDe = (agente: string) => {
  const sistema = SISTEMAS.find(s => agente.includes(s)) ?? 'TV';
  for (const [marca, nome] of Object.entries(NAVEGADORES)) {
    const versao = new RegExp(`${marca}/(\\d+)`).exec(agente)?.[1];
    if (versao) return `${nome} ${versao} · ${sistema}`;
  }
  return sistema;
};

/**
 * Entries that are not objects are dropped first, so a list holding nothing else is refused like
 * an empty one. One store that is not found refuses the whole request instead of linking the rest.
 */
const lerLojas = (valor: unknown, filiais: readonly Filial[]) => {
  const pedidas = Array.isArray(valor) ? valor.filter(ehObjeto) : [];
  if (!pedidas.length) throw new Recusa(400, 'FIELD_INVALID', { field: 'stores' });
  return pedidas.map(pedida => {
    const filial = filiais.find(f => ficaEm(f, pedida));
    if (!filial) throw new Recusa(403, 'TV_STORE_NOT_ALLOWED');
    return filial;
  });
};

const resumoDe = (cabecalhos: Headers) =>
  resumoHex(/^Bearer (.+)$/.exec(cabecalhos.get('authorization') ?? '')?.[1] ?? '');

/** The cloud's side of the store TVs: what the page on the TV calls, and what the owner's app calls to link one. */
export const criarTvs = ({ agora, filiais, tvs, tvsDeOfertas, aoMudar }: Opcoes) => {
  const deOfertas = criarTvsDeOfertas({ agora, filiais, tvs: tvsDeOfertas, aoMudar, resumoDe });
  const tentativas = new Map<string, Tentativa>();
  /** The last figures of each store. TVs go on showing them while the store is silent. */
  const ultimos = new Map<string, { dia: DiaNaTv | null; caladaDesde: string | null }>();

  // Keeps the order of the ids, which is the order on the screen. An id without a store is
  // skipped, so the panel still opens for the others.
  const asLojas = (ids: readonly string[]) => ids.flatMap(id => filiais.find(f => f.id === id) ?? []);

  /** The TV's token is made from a secret that only this TV has: it gets the same token again, even after a restart. */
  const chaveDe = (pairingId: string, segredo: string) => resumoHex(`${pairingId}\n${segredo}`);

  const novoCodigo = async (cabecalhos: Headers) => {
    const pairingId = crypto.randomUUID();
    const secret = `${crypto.randomUUID()}${crypto.randomUUID()}`;
    const ms = agora().getTime();
    // An expired code is kept for another ten minutes, so that `acharCodigo` can answer "expired"
    // instead of "invalid". A code drawn at 12:00 expires at 12:10 and is dropped by the first new
    // pairing from 12:20 on.
    for (const [id, { venceEm }] of tentativas) if (venceEm + VALIDADE_DO_CODIGO_MS <= ms) tentativas.delete(id);
    const tentativa: Tentativa = {
      tvId: crypto.randomUUID(),
      codigo: sortearCodigo(),
      resumo: await resumoHex(await chaveDe(pairingId, secret)),
      plataforma: plataformaDe(cabecalhos.get('user-agent') ?? ''),
      venceEm: ms + VALIDADE_DO_CODIGO_MS,
    };
    tentativas.set(pairingId, tentativa);
    const { codigo, venceEm } = tentativa;
    return {
      pairingId,
      secret,
      code: codigo,
      expiresAt: new Date(venceEm).toISOString(),
      qrText: `ARUVE-TV:${codigo}`,
    };
  };

  const conferirLigacao = async (cabecalhos: Headers, pairingId: string) => {
    const token = await chaveDe(pairingId, cabecalhos.get('x-tv-pairing-secret') ?? '');
    const resumo = await resumoHex(token);
    // The linked lists are asked before the attempts, because linking deletes the attempt. They
    // also suffice after a restart, when the map of attempts is empty: the token is worked out
    // again from the id and the secret.
    if (tvs.some(tv => tv.resumo === resumo)) return { state: 'LINKED', token };
    if (deOfertas.conhece(resumo)) return { state: 'LINKED', kind: 'OFERTAS', token };
    const tentativa = tentativas.get(pairingId);
    // An unknown id, a wrong secret and a code past its time all end as EXPIRED. At the exact
    // millisecond of `venceEm` the code has already expired, as in `acharCodigo`.
    const espera = tentativa?.resumo === resumo && tentativa.venceEm > agora().getTime();
    return { state: espera ? 'WAITING' : 'EXPIRED' };
  };

  // Looked up anew at each panel request, so a revoked TV is refused from its next request on.
  const daChave = async (cabecalhos: Headers): Promise<Tv> => {
    const resumo = await resumoDe(cabecalhos);
    const tv = tvs.find(t => t.resumo === resumo);
    if (!tv) throw new Recusa(401, 'TV_REVOKED');
    return tv;
  };

  // Asks the store, or falls back on what it last sent, and records the outcome in `ultimos` for
  // the next request.
  const perguntar = (filial: Filial, tvId: string) => {
    const antes = ultimos.get(filial.id);
    const responde = filial.ligada && !filial.falhas.emSilencio() && filial.abrir().tv.autorizada(tvId);
    // Figures that a silent store sent yesterday are not today's.
    const deHoje = antes?.dia?.data === diaLocal(agora()) ? antes.dia : null;
    // The start of a silence is set once and then carried along: a store found silent at 14:00 and
    // asked again at 14:05 still says 14:00. The first answer sets it back to null.
    const ultimo = responde
      ? { dia: filial.abrir().tv.dia(), caladaDesde: null }
      : { dia: deHoje, caladaDesde: antes?.caladaDesde ?? agora().toISOString() };
    ultimos.set(filial.id, ultimo);
    return { filial, ...ultimo };
  };

  /** What a TV shows. With hidden values no amount is sent to it, only shares and counts. */
  const painel = async (cabecalhos: Headers) => {
    const { tvId, nome, grupo, modo, segundos, oculto, lojas } = await daChave(cabecalhos);
    // With hidden values the keys themselves are missing, not zero, so the page can tell a hidden
    // amount from a day without sales.
    const dinheiro = <T extends string>(campos: Record<T, number>) =>
      oculto ? {} : Object.fromEntries(Object.entries<number>(campos).map(([campo, valor]) => [campo, decimal(valor)]));
    const dias = asLojas(lojas).map(f => perguntar(f, tvId));
    // The group's total has to be known before the panels are built, since a hidden store's share
    // is taken from it. A store without figures counts as 0.
    const total = somar(dias, d => d.dia?.total ?? 0);

    // A total of 2500 in a group of 10000 gives `pctGrupo` 25. Shares are rounded one by one, so
    // three equal stores show 33 each and not 100 together. In each till, `total` and `sangria`
    // are taken out of the spread on purpose: left in `...caixa`, their amounts would reach a TV
    // with hidden values.
    const paineis = dias.map(({ filial, dia, caladaDesde }) => {
      const caixas = dia?.caixas ?? [];
      const seu = dia?.total ?? 0;
      const vendas = dia?.numeroVendas ?? 0;
      return {
        id: filial.id,
        nome: filial.nome,
        situacao: caladaDesde ? 'SEM_RESPOSTA' : 'OK',
        semRespostaDesde: caladaDesde,
        temDados: dia !== null,
        numeroVendas: vendas,
        caixasAbertos: caixas.filter(c => c.estado !== 'FECHADO').length,
        caixasTotal: caixas.length,
        variacaoPct: dia?.variacaoPct ?? null,
        aprovar: somar(dia?.aprovarPorCaixa ?? [], a => a.pedidos),
        aprovarPorCaixa: dia?.aprovarPorCaixa ?? [],
        ...dinheiro({ total: seu, ticketMedio: vendas ? Math.round(seu / vendas) : 0 }),
        ...(oculto && { pctGrupo: total ? Math.round((seu * 100) / total) : 0 }),
        caixas: caixas.map(({ total, pctDia, sangria, ...caixa }) => ({
          ...caixa,
          ...(oculto ? { pctDia } : dinheiro({ total })),
          sangria: sangria && {
            nivel: sangria.nivel,
            pct: sangria.pct,
            ...dinheiro({ dinheiro: sangria.dinheiro, limite: sangria.limite }),
            ...(sangria.nivel === 'LIMITE' && dinheiro({ sugerido: sangria.sugerido })),
          },
        })),
      };
    });
    return {
      contrato: '1.0.0',
      atualizadoEm: agora().toISOString(),
      tv: { nome, grupo, modo, segundos, oculto },
      grupo: {
        ...dinheiro({ total }),
        numeroVendas: somar(paineis, p => p.numeroVendas),
        caixasAbertos: somar(paineis, p => p.caixasAbertos),
        caixasTotal: somar(paineis, p => p.caixasTotal),
        aprovar: somar(paineis, p => p.aprovar),
      },
      lojas: paineis,
    };
  };

  const descrever = (tv: Tv) => ({
    tvId: tv.tvId,
    name: tv.nome,
    platform: tv.plataforma,
    stores: tv.lojas.map(escopoDe),
    mode: tv.modo,
    seconds: tv.segundos,
    hidden: tv.oculto,
    linkedAt: tv.ligadaEm,
    linkedByName: tv.ligadaPor,
  });

  // Finds the attempt without spending it, so the app can look a code up first and link it
  // afterwards.
  const acharCodigo = (codigo: string): Tentativa => {
    const tentativa = [...tentativas.values()].find(t => t.codigo === codigo);
    if (!tentativa) throw new Recusa(404, 'TV_CODE_INVALID');
    if (tentativa.venceEm <= agora().getTime()) throw new Recusa(410, 'TV_CODE_EXPIRED');
    return tentativa;
  };

  const acharTv = (tvId: unknown): Tv => {
    const tv = tvs.find(t => t.tvId === tvId);
    if (!tv) throw new Recusa(404, 'TV_NOT_FOUND');
    return tv;
  };

  /** A code links one TV, once. */
  const gastarCodigo = (tvId: string) => {
    for (const [id, t] of tentativas) if (t.tvId === tvId) tentativas.delete(id);
  };

  // Serves two cases: with a `code` it links a waiting TV, without one it changes the TV named by
  // `tvId`. All checks come before `gastarCodigo`, so a refused request leaves the code usable for
  // another try.
  const ligar = (corpo: Corpo) => {
    const lojas = lerLojas(corpo.stores, filiais);
    const escolhas = {
      nome: texto(corpo, 'name'),
      grupo: String(corpo.group ?? ''),
      lojas: lojas.map(f => f.id),
      modo: corpo.mode === 'LADO' ? ('LADO' as const) : ('ALTERNAR' as const),
      segundos: Number(corpo.seconds),
      oculto: corpo.hidden === true,
      ligadaPor: String(corpo.linkedByName ?? ''),
    };
    // A missing value becomes NaN and is refused here as well; the text "30" passes as 30.
    if (![15, 30, 60].includes(escolhas.segundos)) throw new Recusa(400, 'FIELD_INVALID', { field: 'seconds' });
    const antiga = corpo.code === undefined ? acharTv(corpo.tvId) : null;
    const { tvId, resumo, plataforma } = antiga ?? acharCodigo(texto(corpo, 'code'));
    // Each chosen store must be on and must itself have authorised this TV. One that is not stops
    // the link before anything has changed.
    for (const filial of lojas) {
      if (!filial.ligada) throw new Recusa(503, 'TV_STORE_OFFLINE');
      if (!filial.abrir().tv.autorizada(tvId)) throw new Recusa(403, 'TV_NOT_GRANTED');
    }
    // A changed TV keeps its id, its digest and the date of its first link, so it goes on with the
    // same token.
    const tv = { tvId, resumo, plataforma, ligadaEm: antiga?.ligadaEm ?? agora().toISOString(), ...escolhas };
    gastarCodigo(tvId);
    // Replaces a known TV at its place and appends a new one: with three TVs, changing the second
    // is `splice(1, 1, tv)` and adding one is `splice(3, 0, tv)`. The array belongs to the caller
    // and is changed in place.
    tvs.splice(antiga ? tvs.indexOf(antiga) : tvs.length, antiga ? 1 : 0, tv);
    aoMudar();
    return { tv: descrever(tv) };
  };

  // The code is checked first, so a wrong one authorises nothing. The stores must authorise the TV
  // before `ligar` runs, because `ligar` asks them for exactly that.
  const ligarPeloCodigo = ({ codigo, lojas, modo, oculto }: LigacaoPorComando) => {
    const { tvId } = acharCodigo(codigo);
    for (const filial of asLojas(lojas)) filial.abrir().tv.autorizar(tvId);
    const stores = lojas.map(escopoDe);
    const name = 'TV do escritório';
    return ligar({ code: codigo, name, group: '', stores, mode: modo, seconds: 15, hidden: oculto }).tv;
  };

  // Spends the code like `ligar`, but puts the digest in the list of offers TVs. The TV's next
  // poll then finds it there and learns its kind. `deOfertas.ligar` announces the change itself.
  const ligarOfertas = (codigo: string, loja: string, ajuste: AjusteDaTv) => {
    const { tvId, resumo } = acharCodigo(codigo);
    gastarCodigo(tvId);
    deOfertas.ligar({ resumo, loja, ajuste });
  };

  return {
    ligarPeloCodigo,
    ligarOfertas,
    ajustarOfertas: deOfertas.ajustar,
    // Empties both lists in place and announces it once at the end; the offers' own
    // `desligarTodas` announces nothing.
    desligarTodas: () => {
      tvs.length = 0;
      deOfertas.desligarTodas();
      aoMudar();
    },
    /** The routes that TVs call, directly under the cloud's origin. Another kind of TV gets its lines here. */
    rotas: {
      'POST /v2/tv/pairing': novoCodigo,
      'GET /v2/tv/pairing/:id': conferirLigacao,
      'GET /v2/tv/panel': painel,
      ...deOfertas.rotas,
    },
    /** The endpoints that the owner's app calls, below the address of its device's link. */
    doApp: {
      'POST /tv/lookup': (corpo: Corpo) => {
        const { tvId, codigo, plataforma, venceEm } = acharCodigo(texto(corpo, 'code'));
        return { tvId, code: codigo, platform: plataforma, expiresAt: new Date(venceEm).toISOString() };
      },
      'POST /tv/link': ligar,
      'POST /tv/list': () => ({ items: tvs.map(descrever) }),
      'POST /tv/revoke': (corpo: Corpo) => {
        // `acharTv` throws for an unknown id, so `indexOf` cannot give -1 here, which would remove
        // the last TV of the list.
        tvs.splice(tvs.indexOf(acharTv(corpo.tvId)), 1);
        aoMudar();
        return {};
      },
    },
  };
};
