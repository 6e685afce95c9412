/**
 * Whether the app runs in the phone's package, which puts its bridge on the page's window before any script runs. Asked
 * while the app starts, and therefore without loading the package's library.
 */
export const noApk = () => 'androidBridge' in globalThis;

/**
 * Whether the package carries the native half of a plugin. Ask before importing the plugin's own
 * package: the import registers the plugin, and some then count as available on every phone.
 */
export const temPlugin = async (nome: string) => {
  if (!noApk()) return false;
  const { Capacitor } = await import('@capacitor/core');
  return Capacitor.isPluginAvailable(nome);
};
