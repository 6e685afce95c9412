/** The phone package puts its bridge on the page's window before any script runs. Asked at start, so without a library. */
export const noApk = () => 'androidBridge' in globalThis;

/**
 * Whether the package carries the native half of a plugin. Ask before importing the plugin's own
 * package: loading it registers it, and some then count as there on every phone.
 */
export const temPlugin = async (nome: string) => {
  if (!noApk()) return false;
  const { Capacitor } = await import('@capacitor/core');
  return Capacitor.isPluginAvailable(nome);
};
