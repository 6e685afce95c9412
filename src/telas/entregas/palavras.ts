import type { Esperando, FilaDeEntregas, RotaDoContrato } from './contrato';

const SEM_ESPACO = 'A entrega não foi guardada. Verifique o espaço do aparelho antes de sair.';

/** What the courier must know of this phone before leaving it, on whatever screen. */
export const avisosDoAparelho = (fila: Pick<FilaDeEntregas, 'soNaMemoria' | 'deOutros'>): string[] => [
  ...(fila.soNaMemoria() ? [SEM_ESPACO] : []),
  ...fila.deOutros().map(nome => `Há envios de ${nome} neste celular: só vão à loja quando ${nome} entrar aqui.`),
];

const oQue = (e: Esperando, cliente: (deliveryId: string, guardado?: string) => string): string => {
  switch (e.tipo) {
    case 'leitura':
      return `a leitura de ${e.corpo.scans.join(', ')}`;
    case 'contagem':
      return `a contagem${cliente(e.corpo.lines[0]?.deliveryId ?? '')}`;
    case 'ordem':
      return 'a nova ordem das paradas';
    case 'chegada':
      return `a chegada${cliente(e.de)}`;
    case 'comprovante':
      return `o comprovante${cliente(e.de, e.cliente)}`;
    case 'aviso-enviado':
    case 'aviso-desfeito':
      return 'a marcação de um aviso ao cliente';
    case 'posicao':
      return 'uma posição';
  }
};

/** What the store has refused, and why. */
export const recusaEmPalavras = (e: Esperando, rota: RotaDoContrato | null): string => {
  const cliente = (deliveryId: string, guardado?: string) => {
    const nome = rota?.stops.find(p => p.deliveryId === deliveryId)?.customer.name ?? guardado;
    return nome ? ` de ${nome}` : '';
  };
  return `A loja recusou ${oQue(e, cliente)}: ${e.recusa}`;
};
