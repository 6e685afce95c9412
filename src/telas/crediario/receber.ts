import type { ContextoDoControle } from '../../casca/contrato';
import { deuCerto, naoDeu, recado } from '../../kit/aviso';
import type { Dia } from '../../kit/dia';
import { deCentavos } from '../../kit/dinheiro';
import { seNaoVir } from '../../kit/em-curso';
import { criarSoAUltima } from '../../kit/so-a-ultima';
import { reais } from '../../kit/visoes';
import { depoisDeLer } from '../../porta/consulta';
import { FRASES_NUVEM } from '../../porta/frases';
import { comoResultado, fraseDaFalha } from '../../porta/resultado';
import { totalDaBaixa, totalDasParcelas } from './baixa';
import { contaDoReceber, formaEscolhida, marcadasDe, parcelasDe, refDaParcela } from './conta';
import type { LinhaDoCrediario, PortaDoCrediario } from './contrato';
import type { EstadoDoCrediario, EstadoDoReceber, ReciboNaTela, TelaDoCrediario } from './estado';
import { criarImpressao } from './impressao';
import type { criarPagamentos, NovoPagamento, Pagamento, Recebido } from './pagamento';
import { CONFIRA, linhasDoRecibo } from './recibo';

interface Contexto extends Pick<ContextoDoControle, 'casca' | 'opcoes' | 'raiz' | 'agora' | 'desenhar'> {
  porta: PortaDoCrediario;
  e: EstadoDoCrediario;
  pagamentos: ReturnType<typeof criarPagamentos>;
  hoje(): Dia;
  mostrar(aberta: TelaDoCrediario['aberta']): void;
  /** Reads the debts again after a payment. */
  relerHoje(): Promise<void>;
}

/** Stands with the receipt of an earlier payment: the person may have typed another amount since, or none at all. */
const DE_ANTES = recado('Este recibo é do recebimento que tinha ficado sem resposta. Nada foi recebido agora.');

const MUDARAM = 'Nada foi recebido: estas parcelas mudaram enquanto a tela estava aberta. Confira o que falta.';

/** Taking a payment: the instalments, the amount, the receipt. */
export const criarReceber = ({ casca, porta, e, pagamentos, hoje, desenhar, ...ctx }: Contexto) => {
  const { impressoraBluetooth } = ctx.opcoes;
  const mandarImprimir = criarImpressao(porta, impressoraBluetooth);
  const novaBusca = criarSoAUltima();
  /** Payments in doubt that an earlier page has sent. */
  const porContar = pagamentos.emDuvida();

  const naTela = () => (casca.sub?.t === 'cred' ? casca.sub.aberta : null);
  const aberto = (): EstadoDoReceber | null => {
    const aberta = naTela();
    return aberta?.tela === 'receber' ? aberta : null;
  };

  // ---- what the screen needs: each part is read by itself, and waits for no other ----

  const lerParcelas = async (rec: EstadoDoReceber, sinal?: AbortSignal) => {
    const { linha } = rec;
    const r = await porta.parcelas(linha.customerId, hoje(), sinal);
    if (sinal?.aborted || aberto() !== rec) return;
    if (r.ok) {
      // While a payment is on its way, its own answer will tell whether it was made.
      const antes = e.recebendo ? null : pagamentos.achado(linha.customerId, r.data);
      if (antes) return mostrarDeAntes(linha, antes);
      const [primeira] = parcelasDe(r.data);
      if (!rec.view && primeira) rec.marcadas.add(primeira.titleId);
      rec.view = r.data;
    } else if (!rec.view) rec.erro = r.motivo;
    desenhar();
  };

  const lerFormas = async (sinal: AbortSignal) => {
    if (e.formas.fase === 'pronta') return;
    e.formas = { fase: 'buscando' };
    const r = await comoResultado(porta.formas(sinal), falha => ({ ok: false, motivo: fraseDaFalha(falha) }));
    if (sinal.aborted) return;
    e.formas = depoisDeLer(e.formas, r);
    desenhar();
  };

  const lerCaixas = async (sinal: AbortSignal) => {
    if (e.caixas.fase === 'pronta') return;
    e.caixas = { fase: 'buscando' };
    const r = await porta.caixas(sinal);
    if (sinal.aborted) return;
    e.caixas = depoisDeLer(e.caixas, r);
    desenhar();
  };

  const lerImpressoras = async () => {
    e.bt = (await impressoraBluetooth?.listar().catch(() => [])) ?? [];
    desenhar();
  };

  const buscar = (rec: EstadoDoReceber) => {
    const sinal = novaBusca();
    rec.erro = null;
    void lerFormas(sinal);
    void lerCaixas(sinal);
    void lerParcelas(rec, sinal);
    desenhar();
  };

  // ---- the receipt ----

  const imprimir = async (recibo: ReciboNaTela) => {
    if (recibo.impressora === 'NAO') return;
    recibo.impresso = { tipo: 'imprimindo', texto: 'Imprimindo o recibo…' };
    desenhar();
    recibo.impresso = await mandarImprimir(recibo.impressora, recibo.linhas);
    const { tipo, texto } = recibo.impresso;
    if (naTela() !== recibo && tipo === 'erro') casca.aviso = naoDeu(texto);
    desenhar();
  };

  /**
   * The store has the payment: its receipt is shown, whatever becomes of the printing. A receipt that the store did not
   * confirm is printed only when the person says so.
   */
  const terminar = (linha: LinhaDoCrediario, recebido: Recebido, impressora: string) => {
    const { pagamento, settlementId, saldo } = recebido;
    const { itens, forma, quando } = pagamento;
    const total = totalDaBaixa(itens);
    const confirmado = settlementId !== null;
    const recibo: ReciboNaTela = {
      tela: 'recebido',
      cliente: linha.name,
      linhas: linhasDoRecibo({
        loja: casca.painel?.loja ?? casca.pessoa?.loja ?? '',
        cliente: linha.name,
        quando,
        forma,
        quem: casca.pessoa?.nome ?? '',
        numero: `APP-${(settlementId ?? '').slice(-6).toUpperCase()}`,
        itens,
        saldoCliente: saldo,
      }),
      total,
      confirmado,
      impressora,
      impresso: null,
    };
    e.pagaram.add(linha.customerId);
    const comoFoi = comoTerminou(recebido, linha.name);
    if (aberto()?.linha.customerId === linha.customerId) {
      ctx.mostrar(recibo);
      seNaoVir(comoFoi);
    } else casca.aviso = comoFoi;
    void ctx.relerHoje();
    desenhar();
    if (confirmado) void imprimir(recibo);
  };

  /**
   * Shows the receipt of an earlier payment, and says so: the person has opened this customer to receive something now,
   * and must not take it for a new receipt.
   */
  const mostrarDeAntes = (linha: LinhaDoCrediario, antes: Recebido) => {
    terminar(linha, antes, 'NAO');
    casca.aviso = DE_ANTES;
    desenhar();
  };

  // ---- the payment ----

  const confirmar = async () => {
    const rec = aberto();
    const forma = rec && formaEscolhida(e, rec);
    const itens = rec && contaDoReceber(e, rec).itens;
    if (!rec?.view || !forma || !itens || e.recebendo) return;
    const { linha, view, impressora } = rec;
    const refs = new Map(parcelasDe(view).map(i => [i.titleId, refDaParcela(i)]));
    const pagamento: NovoPagamento = {
      customerId: linha.customerId,
      itens: itens.map(i => ({ ...i, ref: refs.get(i.titleId) ?? '' })),
      methodId: forma.methodId,
      forma: forma.displayName,
    };
    e.recebendo = linha;
    rec.erro = null;
    desenhar();

    let mudaram = false;
    const r = await pagamentos.pagar(pagamento, view, agora => {
      mudaram = true;
      rec.view = agora;
      return MUDARAM;
    });
    e.recebendo = null;
    if (r.ok) {
      terminar(linha, r.data, impressora);
      if (totalDaBaixa(r.data.pagamento.itens) === totalDaBaixa(itens)) return;
      casca.aviso = DE_ANTES;
      return desenhar();
    }
    const motivo =
      r.codigo === 'APPROVAL_REQUIRED'
        ? 'A multa e os juros não podem ser retirados por aqui.'
        : r.talvezFeita && !mudaram
          ? FRASES_NUVEM.STORE_TIMEOUT
          : r.motivo;
    const atual = aberto();
    if (atual?.linha.customerId !== linha.customerId) {
      casca.aviso = naoDeu(`${reais(deCentavos(totalDaBaixa(itens)))} de ${linha.name} não confirmado: ${motivo}`);
      return desenhar();
    }
    atual.erro = motivo;
    desenhar();
    if (r.talvezFeita) return;
    // Another counter may have come first: read the instalments again. The store's words are about what was owed before.
    await lerParcelas(atual);
    if (atual.erro !== motivo || JSON.stringify(atual.view) === JSON.stringify(view)) return;
    atual.erro = MUDARAM;
    desenhar();
  };

  /** Tells of payments that an earlier page sent without an answer, once the store shows what became of them. */
  const retomar = async () => {
    for (const p of porContar.splice(0)) {
      const r = await porta.parcelas(p.customerId, hoje());
      // The customer's own screen may have told it meanwhile.
      if (!pagamentos.emDuvida().includes(p)) continue;
      const achado = r.ok && !e.recebendo && pagamentos.achado(p.customerId, r.data);
      if (!r.ok || e.recebendo || (!achado && pagamentos.aCaminho(p))) {
        porContar.push(p);
        continue;
      }
      const rec = aberto();
      if (achado && rec?.linha.customerId === p.customerId) {
        mostrarDeAntes(rec.linha, achado);
        continue;
      }
      const cliente = r.data.customer?.name ?? 'um cliente';
      if (!achado) pagamentos.abandonar(p);
      casca.aviso = achado
        ? comoTerminou(achado, cliente)
        : naoDeu(
            `A loja não mostra o recebimento de ${quantoDe(p, cliente)}. Confira as parcelas antes de receber de novo.`,
          );
      desenhar();
    }
  };

  const comRec = (faz: (rec: EstadoDoReceber) => void) => {
    const rec = aberto();
    if (!rec) return;
    // The person is changing something: the error of the last try goes away.
    rec.erro = null;
    faz(rec);
  };

  return {
    retomar,
    confirmar,
    abrir: (linha: LinhaDoCrediario) => {
      const rec: EstadoDoReceber = {
        tela: 'receber',
        linha,
        view: null,
        marcadas: new Set(),
        valor: '',
        formaId: null,
        impressora: 'NAO',
        erro: null,
      };
      ctx.mostrar(rec);
      buscar(rec);
      void lerImpressoras();
    },
    tentarDeNovo: () => comRec(buscar),
    imprimirDeNovo: () => {
      const recibo = naTela();
      if (recibo?.tela === 'recebido' && recibo.impresso?.tipo !== 'imprimindo') void imprimir(recibo);
    },
    escolherForma: (methodId: string) =>
      comRec(rec => {
        rec.formaId = methodId;
        desenhar();
      }),
    valorInteiro: () =>
      comRec(rec => {
        rec.valor = deCentavos(totalDasParcelas(marcadasDe(rec))).replace('.', ',');
        // Write into the field too: if this amount was the last one drawn, the redraw keeps what was typed since.
        const campo = ctx.raiz.querySelector<HTMLInputElement>('[name="rc-valor"]');
        if (campo) campo.value = rec.valor;
        desenhar();
      }),
    marcar: (titleId: string, marcada: boolean) =>
      comRec(rec => {
        if (marcada) rec.marcadas.add(titleId);
        else rec.marcadas.delete(titleId);
        desenhar();
      }),
    escolherImpressora: (onde: string) =>
      comRec(rec => {
        rec.impressora = onde;
      }),
    /** Changes note and button in place: the next key must not wait for a redraw. */
    digitarValor: (texto: string) =>
      comRec(rec => {
        rec.valor = texto;
        const { nota, recusa, botao, pode } = contaDoReceber(e, rec);
        const linhaDaNota = ctx.raiz.querySelector('[data-r="nota"]');
        const botaoReceber = ctx.raiz.querySelector<HTMLButtonElement>('[data-acao="cr-confirmar"]');
        if (!linhaDaNota || !botaoReceber) return;
        linhaDaNota.textContent = nota;
        linhaDaNota.classList.toggle('cred-recusa', recusa);
        botaoReceber.textContent = botao;
        botaoReceber.disabled = !pode;
      }),
  };
};

const quantoDe = ({ itens }: Pagamento, cliente: string) => `${reais(deCentavos(totalDaBaixa(itens)))} de ${cliente}`;

const comoTerminou = ({ pagamento, settlementId }: Recebido, cliente: string) => {
  const quanto = quantoDe(pagamento, cliente);
  return settlementId === null
    ? recado(`${quanto} sem confirmação da loja. ${CONFIRA}`)
    : deuCerto(`Recebido ${quanto}.`);
};
