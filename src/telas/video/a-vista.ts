/**
 * Tells by their `photoSha256` which photos of the sheet's long list are in sight, or half a screen away. To load the
 * others would only cost the person data.
 */
export const criarAVista = (raiz: HTMLElement, mudou: () => void) => {
  const perto = new Set<Element>();
  let folha: Element | null = null;
  let olheiro: IntersectionObserver | undefined;

  const seguir = (mudancas: readonly IntersectionObserverEntry[]) => {
    for (const { target, isIntersecting } of mudancas)
      if (isIntersecting) perto.add(target);
      else perto.delete(target);
    mudou();
  };

  return {
    tem: (sha: string | null) => [...perto].some(img => img.getAttribute('data-vo-foto') === sha),
    /** Called after each redraw. A row that is watched already is not watched twice. */
    montar: () => {
      const lista = raiz.querySelector('.vo-todas');
      const agora = lista?.closest('.folha') ?? null;
      if (agora !== folha) {
        folha = agora;
        olheiro?.disconnect();
        perto.clear();
        olheiro = folha ? new IntersectionObserver(seguir, { root: folha, rootMargin: '50%' }) : undefined;
      }
      for (const img of lista?.querySelectorAll('[data-vo-foto]') ?? []) olheiro?.observe(img);
    },
  };
};
