import { espera } from '../../kit/espera';
import { criarVez } from '../../kit/vez';
import type { PlanoDoVideo } from '../../video/plano';
import type { Clip } from './arquivos';
import type { OfertasDaTv } from './resposta';
import type { NarradorDaTv } from './som';

/** How long the TV waits before its first speech, for the clips have to come first. */
const PRIMEIRA_VOZ_MS = 20_000;
const VOZ_DE_NOVO_MS = 60_000;
const VOZ_TRAVADA_MS = 30_000;
const PAUSA_DA_RODADA_MS = 600;
const TELA_MUDA_NA_RODADA_MS = 3000;

/** What the TV is saying. A tour (`rodada`) says the offers of each page and turns the pages itself. */
export type Fala = { t: 'calada' } | { t: 'abertura' } | { t: 'rodada'; produto: string | null } | { t: 'video' };

interface Contexto {
  som: NarradorDaTv;
  /** What is on offer now, and at which trusted instant. */
  leitura(): { view: OfertasDaTv; agora: number } | null;
  clipDe(sha256: string): Clip | null;
  /** The products of each page, in the order of its cards. */
  paginas(): string[][];
  /** Whether offers with their prices are on the screen. */
  comPrecos(): boolean;
  mostrarPagina(n: number): void;
  /** Called when the TV begins or ends to speak, and when it comes to another card. */
  aoMudar(): void;
  aoCalar(): void;
}

/** When the TV speaks, and what. An offer is spoken only while it is on the screen. */
export const criarNarracao = (ctx: Contexto) => {
  const { som } = ctx;
  const novaVez = criarVez();
  let fala: Fala = { t: 'calada' };
  let falou = false;
  /** The browser refused the last speech: a key has to be pressed. */
  let travada = false;
  /** When the TV speaks next, by the page's clock; null while there is nothing to say. */
  let proxima: number | null = null;

  const pedida = () => ctx.leitura()?.view.sound ?? null;

  const mudar = (nova: Fala) => {
    fala = nova;
    ctx.aoMudar();
  };

  const comecar = (nova: Fala) => {
    falou = false;
    mudar(nova);
    return novaVez();
  };

  const fimDaFala = () => {
    novaVez();
    travada = !falou && som.bloqueado();
    const intervalo = (pedida()?.intervalMin ?? 10) * 60_000;
    proxima = performance.now() + (falou ? intervalo : travada ? VOZ_TRAVADA_MS : VOZ_DE_NOVO_MS);
    mudar({ t: 'calada' });
    ctx.aoCalar();
  };

  const parar = () => {
    if (fala.t === 'calada') return;
    fimDaFala();
    som.parar();
  };

  /** Says one clip. False when this speech is over. */
  const dizer = async ({ url }: Clip, vale: () => boolean): Promise<boolean> => {
    const tocou = await som.tocar(url, pedida()?.volume ?? 60);
    if (!vale()) return false;
    falou = falou || tocou;
    return tocou;
  };

  /** The clip for an offer, if it holds now; for null the one that says the store's name. */
  const trechoDe = (produto: string | null): Clip | null => {
    const lida = ctx.leitura();
    const clip = lida?.view.sound?.clips.find(c =>
      produto === null ? c.kind === 'A' : c.kind === 'O' && c.productId === produto,
    );
    if (!lida || !clip) return null;
    if (produto !== null) {
      const oferta = lida.view.offers.find(o => o.productId === produto);
      if (!oferta || (oferta.startsAt !== null && Date.parse(oferta.startsAt) > lida.agora)) return null;
      if (oferta.endsAt !== null && Date.parse(oferta.endsAt) <= lida.agora) return null;
    }
    return ctx.clipDe(clip.sha256);
  };

  const dizerAbertura = async (abertura: Clip, vale: () => boolean) => {
    await dizer(abertura, vale);
    if (vale()) fimDaFala();
  };

  const rodar = async (abertura: Clip | null, vale: () => boolean) => {
    const ditas = new Set<string>();
    const falta = (produto: string) => !ditas.has(produto) && trechoDe(produto) !== null;
    ctx.mostrarPagina(0);
    let segue = !abertura || (await dizer(abertura, vale));
    for (let n = 0; segue && ctx.comPrecos(); n++) {
      if (
        !ctx
          .paginas()
          .slice(n)
          .some(p => p.some(falta))
      )
        break;
      ctx.mostrarPagina(n);
      let pausa = TELA_MUDA_NA_RODADA_MS;
      while (segue && ctx.comPrecos()) {
        // Asked anew each time: an offer may have ended, and the next ones moved up.
        const produto = ctx.paginas()[n]?.find(falta);
        const clip = produto === undefined ? null : trechoDe(produto);
        if (produto === undefined || !clip) break;
        ditas.add(produto);
        mudar({ t: 'rodada', produto });
        segue = await dizer(clip, vale);
        pausa = PAUSA_DA_RODADA_MS;
      }
      if (!segue) break;
      mudar({ t: 'rodada', produto: null });
      await espera(pausa);
      segue = vale();
    }
    if (vale()) fimDaFala();
  };

  return {
    fala: () => fala,
    travada: () => travada,
    parar,
    /** Called every second. True when it is time to speak, as soon as the last page has been seen. */
    vozNaVez: (): boolean => {
      if (travada && !som.bloqueado()) {
        travada = false;
        proxima = performance.now();
        ctx.aoMudar();
      }
      if (fala.t !== 'calada') return false;
      if (!pedida()?.clips.length) proxima = null;
      else if (proxima === null) proxima = performance.now() + PRIMEIRA_VOZ_MS;
      return proxima !== null && performance.now() >= proxima && ctx.comPrecos();
    },
    /** Begins to speak. False when no clip is ready. */
    comecarRodada: (): boolean => {
      const abertura = trechoDe(null);
      const soAbertura = pedida()?.mode === 'ABERTURA';
      if (soAbertura && abertura) {
        dizerAbertura(abertura, comecar({ t: 'abertura' }));
        return true;
      }
      if (soAbertura || !ctx.paginas().some(p => p.some(produto => trechoDe(produto)))) {
        proxima = performance.now() + VOZ_DE_NOVO_MS;
        return false;
      }
      rodar(abertura, comecar({ t: 'rodada', produto: null }));
      return true;
    },
    /** A clip for each scene of the video; empty when it would say nothing that was asked for. */
    vozesDoVideo: ({ scenes }: PlanoDoVideo): (Clip | null)[] => {
      const soAbertura = pedida()?.mode === 'ABERTURA';
      const comDuracao = (clip: Clip | null) => (clip?.duracao ? clip : null);
      const vozes = scenes.map(cena => {
        if (cena.kind === 'ABERTURA') return comDuracao(trechoDe(null));
        return cena.kind === 'OFERTA' && !soAbertura ? comDuracao(trechoDe(cena.offer.productId)) : null;
      });
      const basta = vozes.some((voz, i) => voz && (soAbertura || scenes[i]?.kind === 'OFERTA'));
      return basta ? vozes : [];
    },
    /** The video speaks now: it calls the function that this returns for each clip. `parar` ends it. */
    comecarNoVideo: () => {
      const vale = comecar({ t: 'video' });
      return (clip: Clip) => {
        dizer(clip, vale);
      };
    },
  };
};
