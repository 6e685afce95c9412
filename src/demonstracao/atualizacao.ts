import { NUVEM_ARUVE } from '../aparelho/vinculos';
import type { Adiamento } from '../atualizacao/adiamento';
import type { FonteDaVersaoApk, FonteDoServiceWorker } from '../atualizacao/fontes';

const NOTAS = {
  obrigatoria: 'A loja passou a exigir esta versão para aprovar pedidos pelo celular.',
  disponivel: 'Avisos de atualização no App e ajustes no Cobrador.',
};

const pacote = (qual: keyof typeof NOTAS): FonteDaVersaoApk => ({
  instalada: async () => ({ versionCode: 6, versionName: '2026.10.20' }),
  publicada: async () => ({
    versionCode: 7,
    versionName: '2026.10.24',
    minVersionCode: qual === 'obrigatoria' ? 7 : null,
    url: `${NUVEM_ARUVE}/app/ARUVE-App.apk`,
    sha256: null,
    tamanhoBytes: 35_120_000,
    notas: NOTAS[qual],
  }),
  abrir() {},
});

const trabalhador: FonteDoServiceWorker = {
  controlado: true,
  aoTrocar: f => void setTimeout(f, 600),
  conferir() {},
};

/** The demo remembers a tap on "Depois" only as long as the page is open. */
const adiamento = (): Adiamento => {
  let adiada: string | null = null;
  return {
    ler: () => adiada,
    gravar: valor => {
      adiada = valor;
    },
  };
};

/** The notice of a newer version, as the page's address asks for it. */
export const avisoDemonstracao = (qual: string | null) => {
  if (qual === 'pwa') return { sw: trabalhador };
  return qual === 'obrigatoria' || qual === 'disponivel' ? { apk: pacote(qual), adiamento: adiamento() } : {};
};
