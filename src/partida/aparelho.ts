import { noApk } from '../aparelho/ponte';
import { naTelaInicio } from '../aparelho/tela-inicio';

export interface DescricaoDoAparelho {
  userAgent: string;
  platform: string;
  maxTouchPoints?: number;
  noApk: boolean;
}

/** An iPad asks for desktop pages and calls itself a Mac; its touch screen gives it away. */
export const ehIphone = (a: Omit<DescricaoDoAparelho, 'noApk'>) =>
  /iPhone|iPad|iPod/.test(a.userAgent) || (a.platform === 'MacIntel' && (a.maxTouchPoints ?? 0) > 1);

/** A browser with a mouse: one more paired device, but without biometrics. Not the same as a wide window. */
export const ehComputador = (a: DescricaoDoAparelho & { midia(consulta: string): boolean }) => {
  if (a.noApk || ehIphone(a) || /Android|Mobile/i.test(a.userAgent)) return false;
  try {
    return a.midia('(pointer: fine)') || a.midia('(any-pointer: fine)');
  } catch {
    return false;
  }
};

/** What kind of device this is. The start-up finds it out once. */
export const lerAparelho = () => {
  const descricao = {
    userAgent: navigator.userAgent,
    platform: navigator.platform,
    maxTouchPoints: navigator.maxTouchPoints,
    noApk: noApk(),
  };
  const iphone = ehIphone(descricao);
  return {
    noApk: descricao.noApk,
    iphone,
    naTelaInicio: naTelaInicio(),
    computador: ehComputador({ ...descricao, midia: q => matchMedia(q).matches }),
    biometria: iphone ? ('FACE_ID' as const) : ('DIGITAL' as const),
  };
};
export type Aparelho = ReturnType<typeof lerAparelho>;
