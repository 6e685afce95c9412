import type { ContextoDoControle, PartesDaTela } from '../../casca/contrato';
import { FRASES_DA_CAMERA } from '../../kit/area-da-camera';
import { type Aviso, deuCerto, naoDeu, recado } from '../../kit/aviso';
import { ateOFim } from '../../kit/em-curso';
import { AJUDA_FOTO } from '../../kit/foto-de-produto';
import type { ProdutoDaFoto } from '../../porta/produto';
import { telaDaFoto } from './camera-visoes';
import type { PortaDasFotos } from './contrato';
import type { PassoDaFoto, TelaDaFoto } from './estado';
import type { FotoTratada } from './fundo.worker';
import { criarTratadorDeFoto } from './tratador';

type Contexto = Pick<ContextoDoControle, 'casca' | 'desenhar' | 'opcoes' | 'raiz'> & {
  porta: PortaDasFotos;
};

const FRASE_NAO_TRATOU = 'Não foi possível tratar a foto. Tente de novo.';

const passoDaFoto = (foto: FotoTratada): PassoDaFoto => {
  if (foto.avaliacao !== 'BOA') return { t: 'ruim', foto };
  const { base64 } = foto;
  if (base64 === null) throw new Error('too large');
  return { t: 'resultado', foto: { ...foto, base64 }, enviando: false, erro: null };
};

/** One product's photo: taken, seen without its background, and saved or taken again. */
export const criarCamera = (ctx: Contexto) => {
  const { casca, desenhar, opcoes, raiz, porta } = ctx;
  const camera = opcoes.cameraDeFoto;
  const aberta = () => (casca.sub?.t === 'foto' ? casca.sub : null);
  const tratador = criarTratadorDeFoto(() => {
    const passo = aberta()?.passo.t;
    if (passo === 'camera' || passo === 'tratando') desenhar();
  });

  const avisar = (aviso: Aviso | null) => {
    casca.aviso = aviso;
    desenhar();
  };
  const video = () => raiz.querySelector<HTMLVideoElement>('#fp-camera');
  const paraACamera = (tela: TelaDaFoto, erro: string | null = null) => {
    tela.passo = { t: 'camera', erro, fechada: false };
  };

  const sair = (tela: TelaDaFoto) => {
    if (tela.incerta) tela.aoSalvar(null);
    casca.sub = tela.volta;
    avisar(null);
  };

  const fotografar = async (tela: TelaDaFoto, deOnde: HTMLVideoElement) => {
    // There is no picture yet: the camera is still opening, or did not open. After this tap it is opened again.
    if (deOnde.readyState < HTMLMediaElement.HAVE_CURRENT_DATA) {
      paraACamera(tela, FRASE_NAO_TRATOU);
      return desenhar();
    }
    // Take the frame at once: people move the phone away as soon as they have pressed the shutter.
    const pedido = tratador.fotografar(deOnde);
    const passo: PassoDaFoto = { t: 'tratando' };
    tela.passo = passo;
    // Close the camera only after this tap's own work: both together would hold a slow phone up.
    setTimeout(() => {
      if (aberta()?.passo !== passo) return;
      camera?.fechar();
      avisar(null);
    });
    try {
      const pronta = passoDaFoto(await pedido);
      if (tela.passo === passo) tela.passo = pronta;
    } catch {
      if (tela.passo === passo) paraACamera(tela, FRASE_NAO_TRATOU);
    }
    if (aberta() === tela) desenhar();
  };

  /** The last save of each product. The next one waits for it, or the older photo could arrive after the newer one. */
  const envios = new Map<string, Promise<unknown>>();

  const salvar = async (tela: TelaDaFoto, passo: Extract<PassoDaFoto, { t: 'resultado' }>) => {
    const { productId, descricao } = tela.produto;
    passo.enviando = true;
    passo.erro = null;
    avisar(null);
    const enviar = async () => {
      await envios.get(productId);
      return porta.gravar(productId, { contentType: 'image/jpeg', imageBase64: passo.foto.base64 });
    };
    const envio = ateOFim(enviar());
    envios.set(productId, envio);
    const r = await envio;
    passo.enviando = false;
    const aqui = aberta() === tela;
    tela.incerta = !r.ok && (tela.incerta || r.talvezFeita === true);
    if (r.ok) {
      tela.aoSalvar(passo.foto);
      if (aqui) sair(tela);
      else avisar(deuCerto(`${descricao}: foto salva.`));
    } else if (aqui) {
      passo.erro = r.motivo;
      desenhar();
    } else avisar(naoDeu(`${descricao}: ${r.motivo}`));
  };

  /** A tap counts only while the step that it belongs to is on the screen. */
  const noPasso =
    <T extends PassoDaFoto['t']>(t: T, faz: (tela: TelaDaFoto, passo: Extract<PassoDaFoto, { t: T }>) => void) =>
    () => {
      const tela = aberta();
      if (tela && ehPasso(tela.passo, t)) faz(tela, tela.passo);
    };

  return {
    /** Opens the camera over the current screen, and later goes back there. */
    abrir: (produto: ProdutoDaFoto, aoSalvar: TelaDaFoto['aoSalvar']) => {
      if (!camera) return avisar(naoDeu(FRASES_DA_CAMERA.semCamera));
      casca.sub = {
        t: 'foto',
        produto,
        passo: { t: 'camera', erro: null, fechada: false },
        volta: casca.sub,
        incerta: false,
        aoSalvar,
      };
      casca.folha = null;
      // What takes the background off is a large download the first time: begin it while the person finds the product.
      tratador.preparar();
      avisar(null);
    },

    tela: (tela: TelaDaFoto): PartesDaTela => ({
      corpo: telaDaFoto(tela, tratador.andamento()),
      lugar: tela.passo.t,
      titulo: 'Foto do produto',
      subtitulo: tela.produto.descricao,
      // Cut a long name at its beginning: size and colour stand at its end, and tell the product from its neighbours.
      subtituloPeloFim: true,
      voltar: 'fp-voltar',
    }),

    voltar: () => {
      const tela = aberta();
      if (tela && !(tela.passo.t === 'resultado' && tela.passo.enviando)) sair(tela);
    },

    acoes: {
      'fp-disparo': noPasso('camera', tela => {
        const deOnde = video();
        if (deOnde) void fotografar(tela, deOnde);
      }),
      'fp-ajuda': noPasso('camera', () => avisar(casca.aviso?.texto === AJUDA_FOTO ? null : recado(AJUDA_FOTO))),
      'fp-usar': noPasso('resultado', (tela, passo) => !passo.enviando && void salvar(tela, passo)),
      'fp-de-novo': () => {
        const tela = aberta();
        const { passo } = tela ?? {};
        if (!tela || !(passo?.t === 'ruim' || (passo?.t === 'resultado' && !passo.enviando))) return;
        paraACamera(tela);
        avisar(null);
      },
      'fp-agora-nao': noPasso('ruim', sair),
    },

    /** Shows the running camera in the `<video>` that is on the page now. */
    montar: () => {
      const tela = aberta();
      const aqui = video();
      if (!tela || !aqui || !camera) return;
      const { passo } = tela;
      if (passo.t !== 'camera' || passo.fechada) return;
      camera.abrir(aqui).catch(() => {
        if (tela.passo !== passo || passo.fechada) return;
        camera.fechar();
        passo.fechada = true;
        passo.erro = FRASES_DA_CAMERA.naoAbriu;
        if (aberta() === tela) desenhar();
      });
    },
  };
};

const ehPasso = <T extends PassoDaFoto['t']>(passo: PassoDaFoto, t: T): passo is Extract<PassoDaFoto, { t: T }> =>
  passo.t === t;
