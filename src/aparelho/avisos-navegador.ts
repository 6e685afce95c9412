import { deBase64url } from '../kit/base64';
import type { RegistroDeAvisos } from '../porta/contrato';
import { destinoDoEndereco } from './avisos-destino';
import type { AvisosDoAparelho } from './contrato';
import { naTelaInicio } from './tela-inicio';

const FRASE = {
  CHAVE: 'A loja ainda não tem os avisos do iPhone ligados na nuvem',
  SERVICE_WORKER:
    'O App ainda não terminou de se instalar neste celular: feche-o e abra de novo pelo ícone da Tela de Início',
  INSCRICAO: 'O iPhone não aceitou a inscrição nos avisos: confira em Ajustes › Notificações › ARUVÉ e tente de novo',
  REGISTRO: 'A nuvem não aceitou registrar este celular para os avisos',
};
const BLOQUEADOS = 'Os avisos foram bloqueados. Para ligar: Ajustes do celular › Notificações › ARUVÉ.';
const NAO_PERGUNTOU = 'O iPhone não perguntou sobre os avisos: toque de novo em “Ativar avisos”.';
const SEM_ESCOLHA = 'Os avisos ainda não foram ligados: toque de novo em “Ativar avisos” e escolha “Permitir”.';
type Inscricao = { ok: true } | { ok: false; etapa: keyof typeof FRASE; detalhe: string };

interface Opcoes {
  /** Hands the subscription to the cloud; true when the cloud took it. */
  registrar(registro: RegistroDeAvisos): Promise<boolean>;
  chavePublica(): Promise<string | null>;
  /** Why `registrar` or `chavePublica` last failed; null if it did not. */
  diagnostico?(): string | null;
  esperaSwMs?: number;
}

const noIphone = () => /iPhone|iPad|iPod/.test(navigator.userAgent);

/** An iPhone gives push notices only to the app opened from its Home Screen. */
const IPHONE_SEM_INSTALAR: AvisosDoAparelho = {
  meio: 'IPHONE_SEM_INSTALAR',
  situacao: async () => 'INDISPONIVEL',
  ativar: async () => ({
    ok: false,
    motivo: 'No iPhone, adicione o App à Tela de Início (Compartilhar › Adicionar à Tela de Início) e abra por lá.',
  }),
  aoTocar() {},
};

/** The page's service worker once it is ready; null after `esperaMs`, so that the person does not wait for ever. */
const trabalhadorPronto = (esperaMs: number) =>
  Promise.race([navigator.serviceWorker.ready, new Promise<null>(responder => setTimeout(responder, esperaMs, null))]);

const descrever = (falha: unknown) => {
  if (!(falha instanceof Error)) return '';
  return ` (${falha.name}${falha.message && `: ${falha.message.slice(0, 80)}`})`;
};

/** Notices through the browser's push service and the offline worker; null where the browser has neither. */
export const avisosDoNavegador = ({
  registrar,
  chavePublica,
  diagnostico = () => null,
  esperaSwMs = 10_000,
}: Opcoes): AvisosDoAparelho | null => {
  if (noIphone() && !naTelaInicio()) return IPHONE_SEM_INSTALAR;
  if (!('serviceWorker' in navigator && 'Notification' in globalThis && 'PushManager' in globalThis)) return null;

  const falhou = (etapa: keyof typeof FRASE, detalhe = ''): Inscricao => ({ ok: false, etapa, detalhe });
  const comDiagnostico = (etapa: keyof typeof FRASE) => {
    const texto = diagnostico();
    return falhou(etapa, texto ? ` (${texto})` : '');
  };

  const inscrever = async (): Promise<Inscricao> => {
    const chave = await chavePublica();
    if (!chave) return comDiagnostico('CHAVE');
    const trabalhador = await trabalhadorPronto(esperaSwMs);
    if (!trabalhador) return falhou('SERVICE_WORKER');
    let inscricao: PushSubscription;
    try {
      inscricao =
        (await trabalhador.pushManager.getSubscription()) ??
        (await trabalhador.pushManager.subscribe({
          userVisibleOnly: true,
          applicationServerKey: deBase64url(chave),
        }));
    } catch (falha) {
      return falhou('INSCRICAO', descrever(falha));
    }
    const aceito = await registrar({ provider: 'WEB_PUSH', token: JSON.stringify(inscricao) });
    return aceito ? { ok: true } : comDiagnostico('REGISTRO');
  };

  let registrado = false;
  /** Remembers a registration that is done or running, so that it is not repeated. */
  const registrarAparelho = async () => {
    registrado = true;
    try {
      const r = await inscrever();
      registrado = r.ok;
      return r;
    } catch (falha) {
      registrado = false;
      throw falha;
    }
  };

  return {
    meio: 'NAVEGADOR',

    situacao: async () => {
      if (Notification.permission === 'denied') return 'NEGADO';
      if (Notification.permission !== 'granted') return 'PEDIR';
      if (!registrado) registrarAparelho().catch(() => {});
      return 'ATIVO';
    },

    ativar: async () => {
      // This has to be the first call here: an iPhone asks the person only while their tap is being handled.
      const permissao = await Notification.requestPermission().catch(() => 'denied');
      if (permissao !== 'granted')
        return {
          ok: false,
          codigo: 'NEGADO',
          motivo: permissao === 'denied' ? BLOQUEADOS : noIphone() ? NAO_PERGUNTOU : SEM_ESCOLHA,
        };
      try {
        const r = await registrarAparelho();
        return r.ok
          ? { ok: true, data: null }
          : { ok: false, codigo: r.etapa, motivo: `${FRASE[r.etapa]}${r.detalhe}.` };
      } catch (falha) {
        const nome = falha instanceof Error && falha.name ? ` (${falha.name})` : '';
        return {
          ok: false,
          motivo: `Não deu para registrar este celular para os avisos agora${nome}. Tente de novo.`,
        };
      }
    },

    aoTocar: abrir => {
      const olhar = () => destinoDoEndereco(abrir);
      // The page's first script (`principal.ts`) hears of each tap before this, and puts the notice's address into the
      // page's own.
      navigator.serviceWorker.addEventListener('message', olhar);
      olhar();
    },

    aoMudar: avisar => {
      const pedido = navigator.permissions?.query({ name: 'notifications' });
      pedido?.then(permissao => permissao.addEventListener('change', avisar)).catch(() => {});
    },
  };
};
