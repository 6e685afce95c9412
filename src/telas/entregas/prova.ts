import type { PosicaoDoAparelho } from '../../aparelho/localizacao';
import type { ContextoDoControle, Valor } from '../../casca/contrato';
import { type Aviso, deuCerto, naoDeu } from '../../kit/aviso';
import { dataValida } from '../../kit/dia';
import { fraseDaFalha } from '../../porta/resultado';
import {
  type Comprovante,
  comprovanteVazio,
  contaItens,
  digitarNoComprovante,
  lerComprovante,
  validarComprovante,
} from './comprovante';
import type { CorpoDoComprovante, Esperando, Fim, MidiaDeEntrega, PortaDasEntregas } from './contrato';
import { comprovanteQueEspera } from './espera';
import type { Andamento } from './estado';
import { criarFichaAberta, type Ficha } from './ficha';
import { midiaDeDataUrl, reduzirFotoEntrega } from './midia';
import { FORA_DE_HORA, type ParadaProjetada, type RotaProjetada } from './modelo';

interface Contexto extends Pick<ContextoDoControle, 'desenhar' | 'agora' | 'raiz' | 'casca'> {
  e: Andamento;
  porta: Pick<PortaDasEntregas, 'fila' | 'ficha'>;
  rota(): RotaProjetada | null;
  parada(): ParadaProjetada | undefined;
  avisar(aviso: Aviso): void;
  /** Has the courier told, if it comes to that. */
  seRecusar(fim: Promise<Fim<'comprovante'>>): Promise<void>;
  onde(): Promise<PosicaoDoAparelho | null>;
}

/** A stray tap is noticed sooner. */
const DESLIZE_MS = 60_000;

const SEIS_CASAS = 1e6;
const decimal = (n: number) => String(Math.round(n * SEIS_CASAS) / SEIS_CASAS);

const itensDo = ({ desfecho, itens }: Comprovante, p: ParadaProjetada): CorpoDoComprovante['items'] =>
  contaItens(desfecho)
    ? p.itens.map(({ id, quantidade }) => {
        const entregue = itens[id] ?? quantidade;
        return {
          saleItemId: id,
          deliveredQty: decimal(entregue),
          returnedQty: decimal(quantidade - entregue),
          reason: desfecho === 'AVARIA' ? 'AVARIA' : 'FALTA',
        };
      })
    : [];

/** A refused proof as it was written, to be corrected. */
const refazer = ({ corpo, de }: Extract<Esperando, { tipo: 'comprovante' }>, imagens: MidiaDeEntrega[]): Ficha => {
  const assinada = imagens.find(f => f.kind === 'SIGNATURE');
  const fotos = imagens.filter(f => f !== assinada);
  const tem = (kind: MidiaDeEntrega['kind']) => fotos.some(f => f.kind === kind);
  return {
    deliveryId: de,
    tela: corpo.outcome === 'ENTREGUE' ? 'comprovante' : 'ocorrencia',
    comprovante: {
      desfecho: corpo.outcome,
      recebedor: corpo.receiverName ?? '',
      assinatura: assinada ? `data:${assinada.contentType};base64,${assinada.dataBase64}` : null,
      foto: tem('OCCURRENCE'),
      canhoto: tem('STUB'),
      itens: Object.fromEntries(corpo.items.map(i => [i.saleItemId, Number(i.deliveredQty)])),
      observacao: corpo.note ?? '',
      reagendar: corpo.rescheduleTo ?? '',
    },
    fotos,
    // The store has judged that approval with the proof.
    pedido: null,
  };
};

/** The proof of one stop, from the first letter to the store's answer. */
export const criarProva = (ctx: Contexto) => {
  const { e, porta, rota, parada, avisar, onde, agora, raiz, desenhar, casca } = ctx;
  const { fila } = porta;
  const ficha = criarFichaAberta(porta.ficha);
  const ligados = new WeakSet<Element>();
  /** The stops whose proof is being written to the phone. */
  const guardam = new Set<string>();
  /** The tabs lie right below the button that sends: what somebody has just signed survives a slip. */
  let deixada: { ficha: Ficha; em: number } | null = null;

  const mostrar = (f: Ficha) => {
    e.paradaId = f.deliveryId;
    e.comprovante = f.comprovante;
    e.tela = f.tela;
  };
  /** As it was left a moment ago, else as given. */
  const abrirFicha = (nova: Ficha) => {
    const { ficha: antes, em = 0 } = deixada ?? {};
    const mesma = antes?.deliveryId === nova.deliveryId && antes.tela === nova.tela;
    const f = mesma && performance.now() - em < DESLIZE_MS ? antes : nova;
    ficha.abrir(f);
    mostrar(f);
  };
  const podeComprovar = (p: ParadaProjetada | undefined): p is ParadaProjetada =>
    rota()?.estado === 'CONFERIDA' && p?.situacao === 'PENDENTE' && p.envioPendente?.recusa !== null;

  const abrir = (tela: Ficha['tela']) => {
    const p = parada();
    if (!podeComprovar(p)) return avisar(naoDeu(FORA_DE_HORA.comprovar));
    const comprovante = comprovanteVazio(tela === 'ocorrencia' ? 'CLIENTE_AUSENTE' : 'ENTREGUE');
    abrirFicha({ deliveryId: p.id, tela, comprovante, fotos: [], pedido: null });
  };

  const corrigir = async () => {
    const recusado = comprovanteQueEspera(fila.esperam(), e.paradaId ?? '');
    if (recusado?.tipo !== 'comprovante' || !recusado.recusa) return;
    abrirFicha(refazer(recusado, await fila.fotos(recusado.operationId)));
    desenhar();
  };

  // ---- pictures ----

  const fotografar = async (f: Ficha, kind: 'STUB' | 'OCCURRENCE', arquivo: File) => {
    try {
      const imagem = await reduzirFotoEntrega(kind, arquivo);
      // Its form may be gone by now.
      if (ficha.aberta() !== f) return;
      f.fotos = [...f.fotos.filter(outra => outra.kind !== kind), imagem];
      f.comprovante[kind === 'STUB' ? 'canhoto' : 'foto'] = true;
      ficha.mudou();
    } catch (falha) {
      avisar(naoDeu(fraseDaFalha(falha)));
    }
    desenhar();
  };

  /**
   * The camera app hides the page, and a redraw may replace the field before the picture arrives: it arrives at the
   * element that was tapped, on the page or not.
   */
  const ligarFotos = () => {
    const f = ficha.aberta();
    if (!f) return;
    for (const campo of raiz.querySelectorAll<HTMLInputElement>('input[data-midia]')) {
      if (ligados.has(campo)) continue;
      ligados.add(campo);
      campo.addEventListener('change', () => {
        const [arquivo] = campo.files ?? [];
        // The same file may be chosen again.
        campo.value = '';
        if (arquivo) void fotografar(f, campo.dataset.midia === 'STUB' ? 'STUB' : 'OCCURRENCE', arquivo);
      });
    }
  };

  // ---- sending ----

  const corpoDa = ({ comprovante: c, pedido }: Ficha, p: ParadaProjetada): Omit<CorpoDoComprovante, 'geo'> => ({
    outcome: c.desfecho,
    receiverName: c.recebedor.trim() || null,
    items: itensDo(c, p),
    capturedAt: agora().toISOString(),
    note: c.observacao.trim() || null,
    rescheduleTo: c.desfecho === 'REAGENDADO' && dataValida(c.reagendar) ? c.reagendar : null,
    approvalId: pedido?.approvalId ?? null,
  });

  /** The open form, where nothing is missing. */
  const conferir = (valor: Valor) => {
    const f = ficha.aberta();
    const p = parada();
    if (!f || !podeComprovar(p)) throw new Error(FORA_DE_HORA.comprovar);
    const c = f.comprovante;
    lerComprovante(c, p, valor);
    const falta = validarComprovante(p, { ...c, canhoto: c.canhoto || Boolean(f.pedido?.approvalId) });
    if (falta) throw new Error(falta);
    return { f, p };
  };

  /**
   * What was confirmed goes out as it stood then, as that person's, wherever they have gone while the phone was
   * finding out where it is.
   */
  const guardar = async (f: Ficha, p: ParadaProjetada) => {
    const quem = casca.pessoa?.nome;
    const corpo = corpoDa(f, p);
    const { fotos, comprovante } = f;
    const assinada = comprovante.assinatura ? [await midiaDeDataUrl('SIGNATURE', comprovante.assinatura)] : [];
    const envio = {
      tipo: 'comprovante',
      de: p.id,
      cliente: p.cliente,
      corpo: { ...corpo, geo: await onde() },
    } as const;
    const { fim } = await fila.enviar(envio, [...fotos, ...assinada], quem);
    // From here on it is in the queue: refused, it comes back from there.
    if (deixada?.ficha === f) deixada = null;
    if (ficha.aberta() === f) ficha.fechar();
    if (e.tela === f.tela && e.paradaId === p.id) e.tela = 'parada';
    void ctx.seRecusar(fim);
    void fim.then(({ como }) => {
      if (como !== 'confirmado') return;
      avisar(deuCerto('Comprovante confirmado pela loja.'));
      desenhar();
    });
  };

  /** Over once the phone keeps it: whoever has signed wants to go, and what the store says comes later. */
  const enviar = async (valor: Valor) => {
    const id = e.paradaId ?? '';
    if (guardam.has(id)) return;
    try {
      const { f, p } = conferir(valor);
      guardam.add(id);
      desenhar();
      await guardar(f, p);
    } catch (falha) {
      avisar(naoDeu(fraseDaFalha(falha)));
    }
    guardam.delete(id);
    desenhar();
  };

  return {
    ...ficha,
    abrir,
    corrigir,
    enviar,
    /** The proof of this stop is confirmed, and not yet on its way. */
    guarda: (deliveryId: string | null) => guardam.has(deliveryId ?? ''),
    fechar() {
      const f = ficha.aberta();
      if (!f || guardam.has(f.deliveryId)) return;
      deixada = { ficha: f, em: performance.now() };
      ficha.fechar();
    },
    esquecer() {
      deixada = null;
      ficha.esquecer();
    },
    montar: ligarFotos,
    /** Back to the form that was left open, also by a phone that has closed the app. */
    async retomar() {
      const f = await ficha.retomar();
      const p = rota()?.paradas.find(x => x.id === f?.deliveryId);
      if (f && podeComprovar(p)) mostrar(f);
      else ficha.fechar();
    },
    voltar: () => {
      const f = ficha.aberta();
      if (f) mostrar(f);
      return f !== null;
    },
    digitar(campo: string, valor: string) {
      digitarNoComprovante(e.comprovante, campo, valor);
      ficha.mudou();
    },
  };
};
