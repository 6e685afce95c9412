import { noApk, temPlugin } from '../aparelho/ponte';

/** `BAIXADO`: this device cannot share files, so the person finds it among the downloads. */
export type ResultadoDoCompartilhar = 'COMPARTILHADO' | 'CANCELADO' | 'BAIXADO' | 'FALHOU';
export type ResultadoDoSalvar = { ok: true; onde: string } | { ok: false; motivo: 'SEM_PASTA' | 'FALHOU' };
type Bytes = Uint8Array<ArrayBuffer>;

const pdf = (bytes: Bytes, nome: string) => new File([bytes], nome, { type: 'application/pdf' });
const video = (filme: BlobPart, nome: string) => new File([filme], nome, { type: 'video/mp4' });

/**
 * How many bytes cross the Android package's bridge at once. A whole video as one text would freeze the page, or not
 * fit.
 */
const PEDACO = 768 * 1024;

const emBase64 = (pedaco: Blob) =>
  new Promise<string>((pronto, falhou) => {
    const leitor = new FileReader();
    leitor.onload = () => pronto(String(leitor.result).split(',')[1] ?? '');
    leitor.onerror = () => falhou(leitor.error);
    leitor.readAsDataURL(pedaco);
  });

/** Writes the file through the package's bridge and answers its address. */
const gravar = async (arquivo: File, pasta: 'Cache' | 'Documents', path: string) => {
  const { Directory, Filesystem } = await import('@capacitor/filesystem');
  const onde = { path, directory: Directory[pasta] };
  try {
    const { uri } = await Filesystem.writeFile({
      ...onde,
      data: await emBase64(arquivo.slice(0, PEDACO)),
      recursive: true,
    });
    for (let inicio = PEDACO; inicio < arquivo.size; inicio += PEDACO) {
      await Filesystem.appendFile({ ...onde, data: await emBase64(arquivo.slice(inicio, inicio + PEDACO)) });
    }
    return uri;
  } catch (falha) {
    // On a full phone half a video would stay behind, unplayable and in the way.
    await Filesystem.deleteFile(onde).catch(() => {});
    throw falha;
  }
};

/** A number such as 188/2026 would otherwise name a folder. */
const nomeNaPasta = (arquivo: File) => arquivo.name.replace(/[\\/]/g, '-');

const baixar = (arquivo: File, abrir = false): boolean => {
  try {
    const endereco = URL.createObjectURL(arquivo);
    const link = document.createElement('a');
    link.href = endereco;
    if (abrir) {
      link.target = '_blank';
      link.rel = 'noopener';
    } else {
      link.download = arquivo.name;
    }
    document.body.append(link);
    link.click();
    link.remove();
    // The browser reads the file only after this; a slow phone takes its time.
    setTimeout(() => URL.revokeObjectURL(endereco), 60_000);
    return true;
  } catch {
    return false;
  }
};

/** The system's ways to say that the person closed the share sheet. */
const foiCancelado = (falha: unknown) => {
  const { name = '', message = '' }: Partial<Error> = Object(falha);
  return /cancel|abort/i.test(`${name} ${message || falha}`);
};

const compartilhar = async (
  arquivo: File,
  texto: string,
  titulo: string,
  cabecalho: string,
): Promise<ResultadoDoCompartilhar> => {
  try {
    if ((await temPlugin('Filesystem')) && (await temPlugin('Share'))) {
      const { Share } = await import('@capacitor/share');
      const endereco = await gravar(arquivo, 'Cache', nomeNaPasta(arquivo));
      if (!endereco) return 'FALHOU';
      await Share.share({ title: titulo, text: texto, files: [endereco], dialogTitle: cabecalho });
      return 'COMPARTILHADO';
    }
    if ('canShare' in navigator && navigator.canShare({ files: [arquivo] })) {
      await navigator.share({ title: titulo, text: texto, files: [arquivo] });
      return 'COMPARTILHADO';
    }
  } catch (falha) {
    return foiCancelado(falha) ? 'CANCELADO' : 'FALHOU';
  }
  return baixar(arquivo) ? 'BAIXADO' : 'FALHOU';
};

/**
 * Messaging apps drop the text that comes with a file: copy the message first (`copiarTexto`) and say so.
 * Have the bytes ready before the tap: a phone lets a page share only for a moment after it.
 */
export const compartilharPdf = (bytes: Bytes, nome: string, mensagem: string, titulo: string) =>
  compartilhar(pdf(bytes, nome), mensagem, titulo, 'Compartilhar orçamento');

export const compartilharVideo = (filme: BlobPart, nome: string, legenda: string, titulo: string) =>
  compartilhar(video(filme, nome), legenda, titulo, 'Compartilhar o vídeo');

/** Downloads a PDF or opens it for viewing; true once that has begun. */
export const baixarPdf = (bytes: Bytes, nome: string, abrir = false): boolean => {
  const arquivo = pdf(bytes, nome);
  if (!abrir || !noApk()) return baixar(arquivo, abrir);
  // The package's web view shows no PDF: the share sheet leads to an app that does.
  void compartilhar(arquivo, '', nome, 'Compartilhar orçamento');
  return true;
};

/** Keeps a video on the device. `SEM_PASTA`: the phone refuses the documents folder, sharing still works. */
export const salvarVideo = async (filme: BlobPart, nome: string): Promise<ResultadoDoSalvar> => {
  const arquivo = video(filme, nome);
  if (!noApk()) return baixar(arquivo) ? { ok: true, onde: `Downloads/${nome}` } : { ok: false, motivo: 'FALHOU' };
  try {
    if (!(await temPlugin('Filesystem'))) return { ok: false, motivo: 'SEM_PASTA' };
    const caminho = `ARUVE/${nomeNaPasta(arquivo)}`;
    await gravar(arquivo, 'Documents', caminho);
    return { ok: true, onde: `Documentos/${caminho}` };
  } catch {
    return { ok: false, motivo: 'SEM_PASTA' };
  }
};
