import type { PosicaoDoAparelho } from '../../aparelho/localizacao';
import type { ContextoDoControle } from '../../casca/contrato';
import { type Aviso, deuCerto, naoDeu } from '../../kit/aviso';
import { dataValida } from '../../kit/dia';
import { fraseDaFalha } from '../../porta/resultado';
import {
  type Comprovante,
  comprovanteVazio,
  contaItens,
  digitarNoComprovante,
  quantidadeEntregue,
  temRecebedor,
  validarComprovante,
} from './comprovante';
import type { CorpoDoComprovante, Esperando, Fim, MidiaDeEntrega, PortaDasEntregas } from './contrato';
import { comprovanteQueEspera } from './espera';
import { type Andamento, naParada } from './estado';
import { criarFichaAberta, type Ficha } from './ficha';
import { midiaDeDataUrl, reduzirFotoEntrega } from './midia';
import { FORA_DE_HORA, type ParadaProjetada, type RotaProjetada } from './modelo';
import type { Pedidos } from './pedidos';

interface Contexto extends Pick<ContextoDoControle, 'desenhar' | 'agora' | 'raiz' | 'casca'> {
  e: Andamento;
  porta: Pick<PortaDasEntregas, 'fila' | 'ficha'>;
  pedidos: Pedidos;
  rota(): RotaProjetada | null;
  parada(): ParadaProjetada | undefined;
  avisar(aviso: Aviso): void;
  /** Sees to it that the courier is told if the store refuses the send. */
  seRecusar(fim: Promise<Fim<'comprovante'>>): Promise<void>;
  onde(): Promise<PosicaoDoAparelho | null>;
}

/** For this long, a form that was left opens again as it was: a courier who left it by mistake notices sooner. */
const DESLIZE_MS = 60_000;

const SEIS_CASAS = 1e6;
const decimal = (n: number) => String(Math.round(n * SEIS_CASAS) / SEIS_CASAS);

const itensDo = (c: Comprovante, p: ParadaProjetada): CorpoDoComprovante['items'] =>
  contaItens(c.desfecho)
    ? p.itens.map(i => {
        const entregue = quantidadeEntregue(c, i);
        return {
          saleItemId: i.id,
          deliveredQty: decimal(entregue),
          returnedQty: decimal(i.quantidade - entregue),
          reason: c.desfecho === 'AVARIA' ? 'AVARIA' : 'FALTA',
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
      itens: Object.fromEntries(corpo.items.map(i => [i.saleItemId, i.deliveredQty.replace('.', ',')])),
      observacao: corpo.note ?? '',
      reagendar: corpo.rescheduleTo ?? '',
    },
    fotos,
  };
};

/** The proof of one stop, from the first letter to the store's answer. */
export const criarProva = (ctx: Contexto) => {
  const { e, porta, pedidos, rota, parada, avisar, onde, agora, raiz, desenhar, casca } = ctx;
  const { fila } = porta;
  const ficha = criarFichaAberta(porta.ficha);
  const ligados = new WeakSet<Element>();
  /** The stops whose proof is being written to the phone. */
  const guardam = new Set<string>();
  /**
   * The forms that were left, and when. The tabs lie right below the button that sends: a finger that hits one of them
   * by mistake must not cost the customer's signature, nor must a look at the stop's other form.
   */
  let deixadas: readonly { ficha: Ficha; em: number }[] = [];
  const outrasRecentes = (f: Ficha) => deixadas.filter(d => d.ficha !== f && performance.now() - d.em < DESLIZE_MS);

  const mostrar = (f: Ficha) => {
    e.paradaId = f.deliveryId;
    e.comprovante = f.comprovante;
    e.tela = f.tela;
  };
  /** Opens the form as it was left a moment ago, otherwise `nova`. */
  const abrirFicha = (nova: Ficha) => {
    const { deliveryId, tela } = nova;
    const antes = outrasRecentes(nova).find(d => d.ficha.deliveryId === deliveryId && d.ficha.tela === tela);
    const f = antes?.ficha ?? nova;
    ficha.abrir(f);
    mostrar(f);
  };
  const podeComprovar = (p: ParadaProjetada | undefined): p is ParadaProjetada =>
    rota()?.estado === 'CONFERIDA' && p?.situacao === 'PENDENTE' && p.envioPendente?.recusa !== null;

  const abrir = (tela: Ficha['tela']) => {
    const p = parada();
    if (!podeComprovar(p)) return avisar(naoDeu(FORA_DE_HORA.comprovar));
    const comprovante = comprovanteVazio(tela === 'ocorrencia' ? 'CLIENTE_AUSENTE' : 'ENTREGUE');
    abrirFicha({ deliveryId: p.id, tela, comprovante, fotos: [] });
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
      // The form may have been closed while the picture was being made smaller.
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
   * Each file field has its own listener. While the camera app hides the page, a redraw may replace the field, but the
   * picture still arrives at the one that was tapped, even if that is no longer on the page.
   */
  const ligarFotos = () => {
    const f = ficha.aberta();
    if (!f) return;
    for (const campo of raiz.querySelectorAll<HTMLInputElement>('input[data-midia]')) {
      if (ligados.has(campo)) continue;
      ligados.add(campo);
      campo.addEventListener('change', () => {
        const [arquivo] = campo.files ?? [];
        // Empty the field: otherwise the browser does not tell when the same file is chosen again.
        campo.value = '';
        if (arquivo) void fotografar(f, campo.dataset.midia === 'STUB' ? 'STUB' : 'OCCURRENCE', arquivo);
      });
    }
  };

  // ---- sending ----

  /** The manager's approval to deliver to this stop without its stub. */
  const semCanhoto = (deliveryId: string) => pedidos.sobre(`canhoto:${deliveryId}`)?.approvalId ?? null;

  const corpoDa = ({ comprovante: c }: Ficha, p: ParadaProjetada): Omit<CorpoDoComprovante, 'geo'> => ({
    outcome: c.desfecho,
    // The name may have been typed before the courier chose an outcome in which nobody received anything.
    receiverName: (temRecebedor(c.desfecho) && c.recebedor.trim()) || null,
    items: itensDo(c, p),
    capturedAt: agora().toISOString(),
    note: c.observacao.trim() || null,
    rescheduleTo: c.desfecho === 'REAGENDADO' && dataValida(c.reagendar) ? c.reagendar : null,
    approvalId: semCanhoto(p.id),
  });

  /** The open form and its stop. Fails with the first thing that is missing. */
  const conferir = () => {
    const f = ficha.aberta();
    const p = parada();
    if (!f || !podeComprovar(p)) throw new Error(FORA_DE_HORA.comprovar);
    const c = f.comprovante;
    const falta = validarComprovante(p, { ...c, canhoto: c.canhoto || semCanhoto(p.id) !== null });
    if (falta) throw new Error(falta);
    return { f, p };
  };

  /**
   * Sends the proof as it stood at the tap, and as that person's: while the phone finds out where it is, they may leave
   * the form or log out.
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
    // The proof is in the queue now. If the store refuses it, `corrigir` gets it from there, without the approval: the
    // store has judged that.
    pedidos.esquecer(`canhoto:${p.id}`);
    deixadas = outrasRecentes(f);
    if (ficha.aberta() === f) ficha.fechar();
    if (e.tela === f.tela && e.paradaId === p.id) e.tela = 'parada';
    void ctx.seRecusar(fim);
    void fim.then(({ como }) => {
      // The line that confirms the proof names no stop. If another one is open by now, the line would seem to be about it.
      if (como !== 'confirmado' || (naParada(e.tela) && e.paradaId !== p.id)) return;
      avisar(deuCerto('Comprovante confirmado pela loja.'));
      desenhar();
    });
  };

  /** Ends once the proof is kept on the phone. The store answers later: the customer who has signed wants to go. */
  const enviar = async () => {
    const id = e.paradaId ?? '';
    if (guardam.has(id)) return;
    try {
      const { f, p } = conferir();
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
    /** Whether the courier has confirmed the proof of this stop, and the phone is still writing it down. */
    guarda: (deliveryId: string | null) => guardam.has(deliveryId ?? ''),
    fechar() {
      const f = ficha.aberta();
      if (!f || guardam.has(f.deliveryId)) return;
      deixadas = [...outrasRecentes(f), { ficha: f, em: performance.now() }];
      ficha.fechar();
    },
    esquecer() {
      deixadas = [];
      ficha.esquecer();
    },
    montar: ligarFotos,
    /** Opens the form again that was left open, also after the phone has closed the app. */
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
