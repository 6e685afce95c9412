import { deBase64 } from '../../kit/base64';
import { criarJunto } from '../../kit/junto';
import { criarVagas } from '../../kit/vagas';
import type { PlanoDoVideo, RecursosDoQuadro } from '../../video/plano';
import type { OfertaDoVideo, PortaDoVideo } from './contrato';
import { abrirFigura, abrirFiguras, type Figuras } from './figuras';

/** A photo is known by its checksum and not by its product, which may have another photo by now. */
type ComFoto = Pick<OfertaDoVideo, 'productId' | 'photoSha256'>;

/** How many photos are fetched at once: approvals and the day's figures need the same few connections. */
const AO_MESMO_TEMPO = 3;
const TIPOS = ['image/png', 'image/jpeg', 'image/webp'];

export const ofertasDoPlano = ({ scenes }: PlanoDoVideo) =>
  scenes.flatMap(cena => (cena.kind === 'OFERTA' ? [cena.offer] : []));

interface Opcoes {
  porta: Pick<PortaDoVideo, 'foto'>;
  /** The offers whose photos are wanted now, the most urgent first. */
  querem(): readonly ComFoto[];
  /** Called for each photo that has come. */
  chegou(sha: string): void;
}

/**
 * Photos of the offers and pictures of the themes, each fetched once. The video does without those that do not come.
 */
export const criarImagens = ({ porta, querem, chegou }: Opcoes) => {
  const fotos = new Map<string, { arquivo: Blob; url: string }>();
  const fundos = new Map<string, Blob>();
  /** Decoded pictures, only those of the last plan, for each takes some megabytes. */
  let abertas = new Map<Blob, ImageBitmap | null>();
  const pedidas = new Set<string>();
  let correndo = 0;
  const vagas = criarVagas(AO_MESMO_TEMPO);
  const junto = criarJunto<void>();

  const trazer = ({ productId, photoSha256: sha }: ComFoto): Promise<void> => {
    if (!sha || fotos.has(sha)) return Promise.resolve();
    pedidas.add(sha);
    return junto(sha, async () => {
      const r = await vagas(() => porta.foto(productId));
      if (!r.ok || !TIPOS.includes(r.data.contentType)) return;
      const arquivo = new Blob([deBase64(r.data.imageBase64)], { type: r.data.contentType });
      fotos.set(sha, { arquivo, url: URL.createObjectURL(arquivo) });
      chegou(sha);
    }).catch(() => {});
  };

  const proxima = () => querem().find(o => o.photoSha256 && !fotos.has(o.photoSha256) && !pedidas.has(o.photoSha256));

  const buscarFotos = async () => {
    if (correndo >= AO_MESMO_TEMPO) return;
    correndo++;
    for (let oferta = proxima(); oferta; oferta = proxima()) {
      const vinda = trazer(oferta);
      void buscarFotos();
      await vinda;
    }
    correndo--;
  };

  const trazerFundo = (id: string | null): Promise<void> => {
    if (!id || fundos.has(id)) return Promise.resolve();
    return junto(`fundo:${id}`, async () => {
      const r = await fetch(new URL(`tv/fundos/${encodeURIComponent(id)}-em-pe.jpg`, document.baseURI));
      if (!r.ok) return;
      fundos.set(id, await r.blob());
    }).catch(() => {});
  };

  /** The pictures of a plan, as far as they have come. */
  const figuras = (plan: PlanoDoVideo): Figuras => ({
    fundo: fundos.get(plan.theme.galleryId ?? '') ?? null,
    fotos: new Map(
      ofertasDoPlano(plan).flatMap(({ photoSha256: sha }) => {
        const foto = sha && fotos.get(sha);
        return foto ? [[sha, foto.arquivo]] : [];
      }),
    ),
  });

  return {
    buscarFotos: () => void buscarFotos(),
    /** Photos that did not come are asked for again from now on. */
    tentarDeNovo: () => pedidas.clear(),
    urlDaFoto: (sha: string | null) => (sha ? fotos.get(sha)?.url : undefined),

    /** Fetches all pictures of a plan. The caller decides how long it waits. */
    trazerDoPlano: (plan: PlanoDoVideo) =>
      Promise.all([...ofertasDoPlano(plan).map(trazer), trazerFundo(plan.theme.galleryId)]),
    figuras,
    recursos: async (plan: PlanoDoVideo): Promise<RecursosDoQuadro> => {
      const antes = abertas;
      const doPlano: typeof antes = new Map();
      const recursos = await abrirFiguras(figuras(plan), async arquivo => {
        const figura = antes.get(arquivo) ?? (await abrirFigura(arquivo));
        doPlano.set(arquivo, figura);
        return figura;
      });
      abertas = doPlano;
      return recursos;
    },
  };
};
export type Imagens = ReturnType<typeof criarImagens>;
