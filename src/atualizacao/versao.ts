import { ehObjeto } from '../kit/objeto';

export interface VersaoInstalada {
  versionCode: number;
  versionName: string;
}
export interface VersaoPublicada extends VersaoInstalada {
  /** Apps with a lower code than this no longer work with the stores. */
  minVersionCode: number | null;
  url: string;
  sha256: string | null;
  tamanhoBytes: number | null;
  notas: string | null;
}
export type SituacaoDaVersao = 'EM_DIA' | 'DISPONIVEL' | 'OBRIGATORIA';

const positivo = (valor: unknown): valor is number =>
  typeof valor === 'number' && Number.isSafeInteger(valor) && valor > 0;

const texto = (valor: unknown, maximo: number): string | null =>
  typeof valor === 'string' && valor.length <= maximo ? valor.trim() || null : null;

/** The package is installed over the app, so it may come from nowhere but the cloud's own folder. */
const urlDoPacote = (valor: unknown, nuvem: string): string | null => {
  if (typeof valor !== 'string') return null;
  try {
    const { protocol, origin, pathname, username, password, href } = new URL(valor);
    const aceita =
      protocol === 'https:' &&
      origin === new URL(nuvem).origin &&
      /^\/app\/[\w.-]+\.apk$/.test(pathname) &&
      !username &&
      !password;
    return aceita ? href : null;
  } catch {
    return null;
  }
};

export const lerInstalada = (dados: unknown): VersaoInstalada | null => {
  if (!ehObjeto(dados)) return null;
  const versionName = texto(dados.versionName, 40);
  return positivo(dados.versionCode) && versionName ? { versionCode: dados.versionCode, versionName } : null;
};

/** The published file. A single rule broken means that there is no update; only the notes are free. */
export const lerPublicada = (dados: unknown, nuvem: string): VersaoPublicada | null => {
  const versao = lerInstalada(dados);
  if (!versao || !ehObjeto(dados)) return null;
  const { minVersionCode = null, sha256 = null, tamanhoBytes = null } = dados;
  const url = urlDoPacote(dados.url, nuvem);
  if (!url) return null;
  if (minVersionCode !== null && !(positivo(minVersionCode) && minVersionCode <= versao.versionCode)) return null;
  if (sha256 !== null && !(typeof sha256 === 'string' && /^[0-9a-f]{64}$/.test(sha256))) return null;
  if (tamanhoBytes !== null && !positivo(tamanhoBytes)) return null;
  return { ...versao, minVersionCode, url, sha256, tamanhoBytes, notas: texto(dados.notas, 200) };
};

/** Versions are told apart by their code; the name is for people. */
export const situacaoDaVersao = (
  instalada: VersaoInstalada | null,
  publicada: Pick<VersaoPublicada, 'versionCode' | 'minVersionCode'>,
): SituacaoDaVersao => {
  if (!instalada || publicada.versionCode <= instalada.versionCode) return 'EM_DIA';
  return publicada.minVersionCode !== null && instalada.versionCode < publicada.minVersionCode
    ? 'OBRIGATORIA'
    : 'DISPONIVEL';
};
