import type { ContextoDoControle } from '../../casca/contrato';
import { compartilharVideo, type ResultadoDoCompartilhar, salvarVideo } from '../../kit/compartilhar';
import { copiarTexto } from '../../kit/copiar';
import type { Dia } from '../../kit/dia';
import type { EstadoDoVideoApp, VideoPronto } from './estado';
import { venceu } from './textos';

type Nota = VideoPronto['nota'];
const certo = (texto: string): Nota => ({ certo: true, texto });
const errado = (texto: string): Nota => ({ certo: false, texto });

const notaDoFim = (fim: ResultadoDoCompartilhar, copiou: boolean): Nota => {
  switch (fim) {
    case 'COMPARTILHADO':
      return certo(copiou ? 'Legenda copiada: cole na publicação.' : 'Compartilhado.');
    case 'BAIXADO':
      return certo('Este aparelho não compartilha vídeo: o arquivo foi baixado.');
    case 'CANCELADO':
      return null;
    case 'FALHOU':
      return errado('Não deu para abrir o compartilhar. Use Salvar e envie pela galeria.');
  }
};

/** What a person does with the finished video. */
export const criarPublicar = (
  { desenhar, raiz }: Pick<ContextoDoControle, 'desenhar' | 'raiz'>,
  e: EstadoDoVideoApp,
  hoje: () => Dia,
) => {
  /** Does one thing at a time. If the person leaves the video meanwhile, nobody has to see the note. */
  const ocupar = async (fazer: (p: VideoPronto) => Promise<Nota>) => {
    const p = e.pronto;
    if (!p || p.ocupado) return;
    Object.assign(p, { ocupado: true, nota: null });
    desenhar();
    const nota = await fazer(p);
    Object.assign(p, { ocupado: false, nota });
    if (e.pronto === p) desenhar();
  };

  const filme = () => raiz.querySelector<HTMLVideoElement>('.vo-celular video');

  return {
    compartilhar: () => {
      // The video may have expired since the button was drawn.
      if (e.pronto && venceu(e.pronto.plan.lastEndsOn, hoje())) return desenhar();
      void ocupar(async p => {
        // Messaging apps drop a text that comes with a file, so the caption is copied as well.
        const copiou = await copiarTexto(p.legenda);
        p.copiado ||= copiou;
        const fim = await compartilharVideo(p.filme, p.nome, p.legenda, 'Vídeo das ofertas').catch(
          () => 'FALHOU' as const,
        );
        return notaDoFim(fim, copiou);
      });
    },
    salvar: () =>
      void ocupar(async p => {
        const r = await salvarVideo(p.filme, p.nome);
        if (r.ok) return certo(`Salvo em ${r.onde}`);
        return errado(
          r.motivo === 'SEM_PASTA'
            ? 'Este Android não deixou salvar em Documentos. Use Compartilhar › Salvar no aparelho.'
            : 'Não foi possível salvar o vídeo.',
        );
      }),
    copiar: async () => {
      const p = e.pronto;
      if (!p) return;
      p.copiado = await copiarTexto(p.legenda);
      if (!p.copiado) p.nota = errado('Não deu para copiar: segure o texto da legenda e copie.');
      if (e.pronto === p) desenhar();
    },

    ver: () => {
      const video = filme();
      if (video?.paused) void video.play().catch(() => {});
      else video?.pause();
    },
    /** The button on the film also changes when the film stops by itself: at its end, or when a call comes in. */
    montar: () => {
      const video = filme();
      if (!video) return;
      video.onplay = video.onpause = () => {
        if (!e.pronto) return;
        e.pronto.tocando = !video.paused;
        desenhar();
      };
    },
  };
};
