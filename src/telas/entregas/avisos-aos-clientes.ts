import { type Aviso, deuCerto, recado } from '../../kit/aviso';
import { criarVez } from '../../kit/vez';
import { podeEnviar } from './avisos-visoes';
import { linkDaConversa } from './contato';
import type { AvisoDoCliente, Envio, PortaDasEntregas } from './contrato';
import { avisosComOQueEspera } from './espera';

interface Contexto {
  porta: Pick<PortaDasEntregas, 'avisos' | 'fila'>;
  routeId(): string | undefined;
  avisar(aviso: Aviso): void;
  mandar(envio: Envio): Promise<unknown>;
  desenhar(): void;
}

/** What the store has written to the customers, and the courier sends from their own phone. */
export const criarAvisosAosClientes = ({ porta, routeId, avisar, mandar, desenhar }: Contexto) => {
  const novaVez = criarVez();
  let lidos: AvisoDoCliente[] = [];
  let erro: string | null = null;

  const todos = () => avisosComOQueEspera(lidos, porta.fila.esperam());
  const achar = (noticeId: string) => todos().find(a => a.noticeId === noticeId);

  const ler = async () => {
    const vale = novaVez();
    const rota = routeId();
    if (!rota) return;
    const resposta = await porta.avisos(rota).catch(() => null);
    if (!vale()) return;
    erro = resposta ? null : 'Não foi possível consultar os avisos. Conecte à loja e tente novamente.';
    lidos = resposta ?? lidos;
    desenhar();
  };

  /** The list shows the new mark at once, and keeps it until it is read again, also when the send has already gone. */
  const marcar = ({ noticeId, customer }: AvisoDoCliente, tipo: 'aviso-enviado' | 'aviso-desfeito') => {
    const envio = { tipo, de: noticeId, cliente: customer.name, corpo: {} } as const;
    lidos = avisosComOQueEspera(lidos, [{ ...envio, operationId: '', recusa: null }]);
    void mandar(envio).then(ler);
  };

  return {
    todos,
    erro: () => erro,
    ler,

    /** Marks the notice as sent before the chat opens: the phone may close this app while the chat is in front. */
    abrir(noticeId: string) {
      const aviso = achar(noticeId);
      if (!navigator.onLine) throw new Error('Conecte à loja para abrir o aviso do cliente.');
      if (!aviso?.waMe || !podeEnviar(aviso)) throw new Error('Este aviso não está disponível para envio.');
      const link = linkDaConversa(aviso.waMe);
      if (!link) throw new Error('O link do aviso não é válido.');
      marcar(aviso, 'aviso-enviado');
      window.open(link, '_blank', 'noopener,noreferrer');
      avisar(deuCerto('Enviado ✓. Se não enviou no WhatsApp, toque em Desfazer.'));
    },

    desfazer(noticeId: string) {
      const aviso = achar(noticeId);
      if (aviso?.status !== 'ENVIADO') throw new Error('O aviso não está marcado como enviado.');
      marcar(aviso, 'aviso-desfeito');
      avisar(recado('Marcação desfeita. O aviso pode ser enviado novamente.'));
    },
  };
};
