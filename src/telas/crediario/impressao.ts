import type { ImpressoraBluetooth } from '../../aparelho/contrato';
import { espera } from '../../kit/espera';
import type { PortaDoCrediario } from './contrato';
import type { Impressao } from './estado';

/** A printer that is switched off may never answer. */
const PRAZO_DA_IMPRESSORA_MS = 20_000;
/** A register prints only so many characters of a line. */
const POR_LINHA = 64;

/** Prints a receipt at a register or on a pocket printer, as its choice names them, and tells how that went. */
export const criarImpressao = (
  porta: Pick<PortaDoCrediario, 'imprimirNoCaixa'>,
  impressoraBluetooth: ImpressoraBluetooth | undefined,
) => {
  const noCaixa = async (stationId: string, linhas: readonly string[]): Promise<Impressao> => {
    const lines = linhas.map(l => l.slice(0, POR_LINHA));
    const r = await porta.imprimirNoCaixa({ stationId, title: 'Recibo de parcela', lines });
    return r.ok
      ? { tipo: 'certo', texto: `Recibo na fila do ${r.data.displayName}.` }
      : {
          tipo: 'erro',
          texto: `${r.talvezFeita ? 'Impressão do recibo sem confirmação' : 'O recibo não foi para o caixa'}: ${r.motivo}`,
        };
  };

  const noBluetooth = async (id: string, linhas: readonly string[]): Promise<Impressao> => {
    const impresso = await Promise.race([
      impressoraBluetooth?.imprimir(id, linhas).catch(() => false),
      espera(PRAZO_DA_IMPRESSORA_MS).then(() => false),
    ]);
    return impresso
      ? { tipo: 'certo', texto: 'Recibo impresso na impressora Bluetooth.' }
      : { tipo: 'erro', texto: 'A impressora Bluetooth não respondeu.' };
  };

  return (onde: string, linhas: readonly string[]) => {
    const [, tipo, id = ''] = /^(CAIXA|BT):(.*)$/s.exec(onde) ?? [];
    return tipo === 'CAIXA' ? noCaixa(id, linhas) : noBluetooth(id, linhas);
  };
};
