import { semAcento } from '../kit/sem-acento';
import type { ImpressoraBluetooth } from './contrato';
import { temPlugin } from './ponte';

const PLUGIN = 'ThermalPrinter';
/** What the package's printer plugin offers. */
export interface PluginDaImpressora {
  list(opcoes: { transport: 'bluetooth' }): Promise<{ devices: { name?: string; address?: string }[] }>;
  /** `data` is Base64; done when the printer has taken it. */
  print(opcoes: { transport: 'bluetooth'; address: string; data: string }): Promise<void>;
}

/** A paired device's name that looks like a thermal printer's. */
const PARECE_IMPRESSORA = new RegExp(
  [
    'print|impress|mpt|rpp|thermal|t[eé]rmic|goojprt|elgin|bematech|datecs|sunmi|leopardo|knup|tanca|epson|inner',
    String.raw`\bpos\b|pos-?\d`,
    '(58|80) ?mm',
    String.raw`xp-?\d`,
    String.raw`\bzj|\b(pt|mp|jp|bt)-?\d`,
  ].join('|'),
  'i',
);

/** Printers know no accents without a code page, and code pages differ: plain ASCII prints on all. */
const paraAscii = (linha: string) => semAcento(linha).replace(/[^\x20-\x7e]/g, ' ');

/** ESC/POS: initialise, the smaller font, the text, four lines of paper, partial cut. */
const bytesDoRecibo = (linhas: readonly string[]) =>
  `\x1b@\x1bM\x01${linhas.map(paraAscii).join('\n')}\n\n\n\n\x1dVB\x00`;

/** Pocket printers paired with the phone; null outside the package. */
export const impressoraBluetoothDoAndroid = async (): Promise<ImpressoraBluetooth | null> => {
  if (!(await temPlugin(PLUGIN))) return null;
  const { registerPlugin } = await import('@capacitor/core');
  const plugin = registerPlugin<PluginDaImpressora>(PLUGIN);
  return {
    listar: async () => {
      const { devices } = await plugin.list({ transport: 'bluetooth' });
      return devices
        .flatMap(({ name, address }) =>
          address && name && PARECE_IMPRESSORA.test(name) ? [{ id: address, nome: name.slice(0, 40) }] : [],
        )
        .slice(0, 4);
    },
    imprimir: async (id, linhas) => {
      try {
        await plugin.print({ transport: 'bluetooth', address: id, data: btoa(bytesDoRecibo(linhas)) });
        return true;
      } catch {
        return false;
      }
    },
  };
};
