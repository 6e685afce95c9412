import type { Esperando, FilaDeEntregas, RotaDoContrato } from './contrato';
import type { RotaProjetada } from './modelo';
import type { Tipo } from './respostas';
import type { RotaDoDia } from './rota';

export const SEM_ESPACO = 'A entrega não foi guardada. Verifique o espaço do aparelho antes de sair.';
const ROTA_SEM_ESPACO = 'Não foi possível guardar a rota para trabalhar sem internet. Verifique o espaço do aparelho.';
/** For a courier whose login has ended: nothing can be sent any more, and the page is all that still has the proof. */
export const ESPERE_AQUI =
  'Uma entrega assinada ainda não chegou à loja, e este celular não tem espaço para guardá-la. Libere espaço e espere aqui: se o aplicativo fechar, ela se perde.';
const CONTINUA = 'Sua entrega continua em andamento. A localização só para quando você encerra o dia.';

/** What the courier must know before they leave this phone. It stands on all of their screens. */
export const avisosDoAparelho = (
  fila: Pick<FilaDeEntregas, 'soNaMemoria' | 'deOutros'>,
  rota: Pick<RotaDoDia, 'semCopia'>,
): string[] => [
  ...(fila.soNaMemoria() ? [SEM_ESPACO] : []),
  ...(rota.semCopia() ? [ROTA_SEM_ESPACO] : []),
  ...fila.deOutros().map(nome => `Há envios de ${nome} neste celular: só vão à loja quando ${nome} entrar aqui.`),
];

/** What the sheet "Sair" adds: that the day is still open, once the load was begun, and that the phone is full. */
export const antesDeSair = (rota: RotaProjetada | null, semEspaco = false): string[] => [
  ...(rota?.estado === 'ABERTA' || rota?.estado === 'CONFERIDA' ? [CONTINUA] : []),
  ...(semEspaco ? [SEM_ESPACO] : []),
];

const O_QUE: { readonly [T in Tipo]: string } = {
  leitura: 'a leitura dos volumes',
  contagem: 'a contagem',
  ordem: 'a nova ordem das paradas',
  chegada: 'a chegada',
  comprovante: 'o comprovante',
  'aviso-enviado': 'a marcação do aviso',
  'aviso-desfeito': 'a marcação do aviso',
  posicao: 'uma posição',
};

const paradaDo = (e: Esperando) => {
  if (e.tipo === 'contagem') return e.corpo.lines[0]?.deliveryId;
  return e.tipo === 'chegada' || e.tipo === 'comprovante' ? e.de : undefined;
};

/** Why the store has refused a send: the reason that the route shows by now, otherwise the store's own words. */
export const porQueRecusou = (e: Esperando, rota: RotaDoContrato | null): string | null => {
  if (e.recusa === null || !rota) return e.recusa;
  const paradas = rota.stops;
  const naRota = (id: string) => paradas.find(p => p.deliveryId === id);
  const id = paradaDo(e);
  if (id && !naRota(id)) return 'esta parada não está mais na sua rota.';
  if (id && e.tipo === 'comprovante' && naRota(id)?.proof) return 'esta parada já tem comprovante na loja.';
  if (e.tipo === 'ordem' && !(e.corpo.deliveryIds.length === paradas.length && e.corpo.deliveryIds.every(naRota)))
    return 'as paradas da sua rota mudaram.';
  return e.recusa;
};

export const recusaEmPalavras = (e: Esperando, rota: RotaDoContrato | null): string =>
  `A loja recusou ${O_QUE[e.tipo]}${'cliente' in e && e.cliente ? ` de ${e.cliente}` : ''}: ${porQueRecusou(e, rota)}`;
