import { temPlugin } from '../aparelho/ponte';

/** Puts a text on the clipboard. Never fails; false when the person has to copy it by hand. */
export const copiarTexto = async (texto: string): Promise<boolean> => {
  try {
    if (await temPlugin('Clipboard')) {
      const { Clipboard } = await import('@capacitor/clipboard');
      await Clipboard.write({ string: texto });
      return true;
    }
  } catch {
    // The plugin failed, but the web view may still be able to copy.
  }
  try {
    await navigator.clipboard.writeText(texto);
    return true;
  } catch {
    return false;
  }
};
