import { noApk } from '../../aparelho/ponte';
import { iniciarLeitorEntrega } from '../../aparelho/scanner';
import type { ContextoDoControle } from '../../casca/contrato';
import { type Aviso, deuCerto, naoDeu, recado } from '../../kit/aviso';
import { vibrar } from '../../kit/vibrar';
import { fraseDaFalha } from '../../porta/resultado';
import { aplicarConferenciaVolumes } from './conferencia';
import type { Envio, FilaDeEntregas, Fim } from './contrato';
import type { Andamento } from './estado';
import { contarUm, FORA_DE_HORA, type RotaProjetada } from './modelo';

interface Contexto extends Pick<ContextoDoControle, 'desenhar' | 'opcoes'> {
  e: Andamento;
  fila: FilaDeEntregas;
  rota(): RotaProjetada | null;
  avisar(aviso: Aviso): void;
  /** Sends something. Ends once the store has answered, or the send has to wait. */
  mandar(envio: Envio): Promise<unknown>;
}

/** GUARDADA and HA_LEITURAS leave the screen by themselves once they are no longer true. */
const GUARDADA = recado('Guardado neste aparelho. Envio pendente de confirmação da loja.');
const HA_LEITURAS = naoDeu('Há envios pendentes neste aparelho.');
const SEM_LEITURA = recado('Digite o código se a câmera não conseguir ler.');

/** Counting the load: code by code, or by hand. */
export const criarCarga = ({ e, fila, rota, avisar, mandar, desenhar, opcoes }: Contexto) => {
  /** Codes whose answer is on its way. */
  const leituras = new Set<Promise<unknown>>();
  let pararLeitor: Promise<() => Promise<void>> | null = null;

  const esperaLeitura = () => fila.esperam().some(x => x.tipo === 'leitura' && x.recusa === null);

  const aberta = () => {
    const r = rota();
    if (r && r.estado !== 'CONFERIDA' && r.estado !== 'ENCERRADA') return r;
    avisar(naoDeu(FORA_DE_HORA.contar));
    return null;
  };

  const bipou = (aviso: Aviso) => {
    e.ultimoBipe = aviso;
    desenhar();
  };

  const oQueHouve = (r: RotaProjetada, fim: Fim<'leitura'>): Aviso => {
    if (fim.como === 'recusado') return naoDeu(`Envio recusado: ${fim.motivo}`);
    if (fim.como === 'espera') return GUARDADA;
    if (!fim.resposta) return deuCerto('Volume conferido.');
    const { avisos, pegar } = aplicarConferenciaVolumes(r, fim.resposta);
    e.pegarPendente = pegar;
    if (avisos.length) return naoDeu(avisos.join(' '));
    // While scanning, the courier looks at the boxes and not at the screen.
    vibrar();
    return deuCerto('Volume conferido.');
  };

  const ler = async (codigo: string) => {
    const r = aberta();
    if (!r) return;
    bipou(recado(`${codigo}…`));
    const { fim } = await fila.enviar({ tipo: 'leitura', de: r.id, corpo: { scans: [codigo] } });
    const houve = await fim;
    bipou(oQueHouve(rota() ?? r, houve));
  };
  const lerCodigo = (codigo: string) => {
    const esta = ler(codigo)
      .catch(falha => bipou(naoDeu(fraseDaFalha(falha))))
      .finally(() => leituras.delete(esta));
    leituras.add(esta);
  };

  /** A count sends the new total, so it waits for codes that are on their way: their pieces would be missing in it. */
  const contar = async (itemId: string, passo: 1 | -1) => {
    if (!aberta()) return;
    if (leituras.size > 0) await Promise.all(leituras);
    const r = rota();
    const parada = r?.paradas.find(p => p.itens.some(i => i.id === itemId));
    const item = parada?.itens.find(i => i.id === itemId);
    if (!r || !parada || !item) return;
    if (parada.volumes.modo === 'ETIQUETA') return avisar(naoDeu('Esta entrega usa as etiquetas de volume.'));
    if (esperaLeitura()) {
      avisar(HA_LEITURAS);
      // Redraw here: the tap may be half a minute old by now, and the redraw that follows each tap long over.
      return desenhar();
    }
    const linha = { deliveryId: parada.id, saleItemId: item.id, checkedQty: String(contarUm(item, passo)) };
    await mandar({ tipo: 'contagem', de: r.id, cliente: parada.cliente, corpo: { lines: [linha] } });
  };

  // ---- the reader ----

  const parar = () => {
    void pararLeitor?.then(parou => parou()).catch(() => {});
    pararLeitor = null;
    e.leitura = false;
  };

  const bipar = async () => {
    if (e.leitura) return parar();
    if (!aberta()) return;
    if (!noApk()) {
      const codigo = await opcoes.camera?.ler('ENTREGA');
      if (codigo === '') return;
      return codigo ? lerCodigo(codigo) : avisar(SEM_LEITURA);
    }
    e.leitura = true;
    pararLeitor = iniciarLeitorEntrega(lerCodigo);
    try {
      await pararLeitor;
    } catch (falha) {
      parar();
      avisar(naoDeu(fraseDaFalha(falha)));
    }
  };

  return {
    contar,
    lerCodigo,
    bipar,
    parar,
    /** Whether `linha` told the courier to wait with a count until earlier codes were sent, and by now they are. */
    jaPodeContar: (linha: Aviso | null) => linha === HA_LEITURAS && !esperaLeitura(),
    ultimoBipe: () => (e.ultimoBipe === GUARDADA && !esperaLeitura() ? null : e.ultimoBipe),
    /** To be called after each redraw. Stops the reader when anything else is open, which the camera's picture would hide. */
    soNaTela(naCarga: boolean) {
      if (pararLeitor && !(naCarga && e.leitura)) parar();
    },
  };
};
