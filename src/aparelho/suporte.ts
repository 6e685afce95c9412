const PAINEL_DO_SUPORTE = import.meta.env.ARUVE_SUPORTE ?? 'https://suporte.aruve.example/suporte-remoto/';

const CHAMADO = /^[0-9a-f]{8}-[0-9a-f]{4}-[1-8][0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/;

export const urlDoChamadoNoPainel = (ticketId: string): string | null =>
  CHAMADO.test(ticketId) ? PAINEL_DO_SUPORTE + ticketId : null;

/** The panel has a login of its own, so a ticket opens whether or not anybody is in the app. */
export const abrirChamadoDoSuporte = (ticketId: string | undefined, abrirExterno: (url: string) => void): boolean => {
  const url = urlDoChamadoNoPainel((ticketId ?? '').trim().toLowerCase());
  if (!url) return false;
  try {
    abrirExterno(url);
    return true;
  } catch {
    return false;
  }
};
