import { criarSoAUltima } from '../../kit/so-a-ultima';
import type { FotoDoCliente } from '../../porta/cliente';
import type { LinhaDoCrediario, PortaDoCrediario } from './contrato';

const POR_VEZ = 40;
const JUNTAS = 3;

/** An address of the picture: the picture itself, in the markup of each row, would make every redraw slow. */
const endereco = ({ mime, dataBase64 }: FotoDoCliente) => {
  try {
    const bytes = Uint8Array.from(atob(dataBase64), c => c.charCodeAt(0));
    return URL.createObjectURL(new Blob([bytes], { type: mime }));
  } catch {
    return null;
  }
};

/** The customers' photos. They are read after everything else, and only a few at the same time. */
export const criarFotos = (porta: Pick<PortaDoCrediario, 'foto'>, desenhar: () => void) => {
  /** The photos by customer; null while one is on its way, and where none came. */
  const fotos = new Map<string, string | null>();
  const fila: string[] = [];
  let ocupadas = 0;

  const novaPrimeira = criarSoAUltima();

  const ler = async (customerId: string, sinal?: AbortSignal) => {
    const r = await porta.foto(customerId, sinal);
    if (r.ok) fotos.set(customerId, endereco(r.data));
  };

  const esvaziar = async () => {
    ocupadas++;
    for (let id = fila.shift(); id !== undefined; id = fila.shift()) await ler(id);
    ocupadas--;
    if (!ocupadas) desenhar();
  };

  const pedir = (ids: readonly string[]) => {
    for (const id of ids) fotos.set(id, null);
    fila.push(...ids);
    for (let livres = Math.min(JUNTAS - ocupadas, fila.length); livres > 0; livres--) void esvaziar();
  };

  return {
    de: (customerId: string) => fotos.get(customerId) ?? null,
    /** Asks for the next ones of the list; nobody is asked for twice. */
    daLista: (linhas: ReadonlySet<LinhaDoCrediario>) =>
      pedir(
        [...linhas]
          .filter(l => l.hasPhoto && !fotos.has(l.customerId))
          .slice(0, POR_VEZ)
          .map(l => l.customerId),
      ),
    /** Reads the photo of the customer who is being served, before all others and also after a try that failed. */
    primeiro: ({ customerId, hasPhoto }: LinhaDoCrediario) => {
      if (!hasPhoto || fotos.get(customerId)) return;
      const lugar = fila.indexOf(customerId);
      if (lugar >= 0) fila.splice(lugar, 1);
      void ler(customerId, novaPrimeira()).then(desenhar);
    },
    /** The customer's photo was taken anew, or removed: forget it here, so that the list reads it again. */
    mudou: (customerId: string) => {
      const url = fotos.get(customerId);
      if (url) URL.revokeObjectURL(url);
      fotos.delete(customerId);
    },
  };
};
