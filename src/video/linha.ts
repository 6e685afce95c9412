import { type CenaDoVideo, type LinhaDoTempo, MOTOR_VIDEO, type ParteDaVoz, type PlanoDoVideo } from './plano.ts';

const arredondar = (s: number, casas: number) => Math.round(s * 10 ** casas) / 10 ** casas;

/** A scene without a voice: how long it lasts, and when what it shows comes in. */
const calada = (cena: CenaDoVideo): { duracao: number; marcas: Record<string, number> } => {
  switch (cena.kind) {
    case 'ABERTURA':
      return { duracao: 4.6, marcas: { tit: 0.8 } };
    case 'OFERTA':
      return { duracao: 0, marcas: { ...(cena.offer.fromText !== null && { de: 1.4 }), por: 2 } };
    case 'FECHO':
      return { duracao: 7.5, marcas: { val: 0.8, end: 3.4 } };
  }
};

/** How long a scene lasts at least: the price has to be read, and the notice where there is one. */
const minimo = (cena: CenaDoVideo, por = 2) =>
  cena.kind === 'OFERTA'
    ? Math.max(cena.offer.banner ? MOTOR_VIDEO.minLegal : MOTOR_VIDEO.minOferta, por + 0.12 + MOTOR_VIDEO.minPor + 0.4)
    : 0;

/** `vozes` holds the speech of each scene, as `vozDaCena` gives it; null for a video that says nothing. */
export const linhaDoTempo = (
  plan: PlanoDoVideo,
  vozes: readonly (readonly ParteDaVoz[] | undefined)[] | null,
): LinhaDoTempo => {
  const cenas: LinhaDoTempo['cenas'][number][] = [];
  const falas: LinhaDoTempo['falas'][number][] = [];
  let t = 0;
  plan.scenes.forEach((cena, i) => {
    const partes = vozes?.[i] ?? [];
    let { duracao, marcas } = calada(cena);
    if (partes.length) {
      marcas = {};
      let u = i === 0 ? 0.7 : 0.4;
      partes.forEach(({ mark, audio }, n) => {
        if (n) u += 0.14;
        marcas[mark] = arredondar(u, 3);
        falas.push({ em: t + u, audio });
        u += audio.duration;
      });
      duracao = u + (i === plan.scenes.length - 1 ? 2.4 : 0.55);
    }
    duracao = Math.max(duracao, minimo(cena, marcas.por));
    cenas.push({ inicio: arredondar(t, 4), duracao: arredondar(duracao, 4), marcas });
    t += duracao;
  });
  return { cenas, total: arredondar(t, 4), falas };
};

/** About how long a scene with a voice lasts: the person is told the video's length before the voice is there. */
const estimada = (cena: CenaDoVideo) => {
  switch (cena.kind) {
    case 'ABERTURA':
      return 5.5;
    case 'OFERTA':
      return cena.offer.banner ? 9.4 : 7.3;
    case 'FECHO':
      return 10.2;
  }
};

export const duracaoPrevista = (plan: PlanoDoVideo): number =>
  plan.voice === 'SEM_VOZ'
    ? linhaDoTempo(plan, null).total
    : plan.scenes.reduce((soma, cena) => soma + estimada(cena), 0);

/** The still picture of a video: its first offer, with the price on it. */
export const instanteDaPrevia = (linha: LinhaDoTempo, plan: PlanoDoVideo): number => {
  const primeira = linha.cenas[plan.scenes.findIndex(c => c.kind === 'OFERTA')];
  return primeira ? primeira.inicio + (primeira.marcas.por ?? 2) + 1.4 : 1.5;
};
