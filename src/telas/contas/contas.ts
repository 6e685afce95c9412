import './contas.css';
import type { Campo, ContextoDoControle, FolhaAberta, PartesDaTela, Valor } from '../../casca/contrato';
import { porNome } from '../../kit/acoes';
import { type Aviso, deuCerto, naoDeu, recado } from '../../kit/aviso';
import { diaBR, diaLocal } from '../../kit/dia';
import { ateOFim } from '../../kit/em-curso';
import { criarEmDia, mudando } from '../../kit/em-dia';
import { emFolha, emPainel } from '../../kit/folha';
import { listaVazia } from '../../kit/lista';
import { html, type Marcacao } from '../../kit/marcacao';
import { mostrarEscolhida } from '../../kit/planilha';
import { umDe } from '../../kit/um-de';
import { criarVagas } from '../../kit/vagas';
import { criarVez } from '../../kit/vez';
import { fraseDaFalha } from '../../porta/resultado';
import { telaContasLarga } from './contas-largas';
import { telaContasPagarApp } from './contas-visoes';
import { type PortaDasContas, recusaDaBaixa, type TituloAPagar } from './contrato';
import { type ContaLancada, criarEscritas } from './escritas';
import type {
  AbaDasContas,
  EstadoDasContas,
  FiltroDasContas,
  FolhaDasContas,
  FolhaNovaConta,
  FolhaPagar,
  TelaDasContas,
} from './estado';
import { folhaNovaContaApp, folhaPagarContaApp, type Moldura } from './folhas-visoes';
import {
  type BaixaNaHora,
  consultaContas,
  entradaNovaConta,
  entradaPagar,
  estadoContasAppInicial,
  filtroInicial,
  folhaNovaContaInicial,
  folhaPagarInicial,
  parteAberta,
  totalPagar,
  totalPago,
} from './regras';

export type ContextoDasContas = Pick<ContextoDoControle, 'casca' | 'agora' | 'desenhar' | 'opcoes' | 'raiz'> & {
  porta: PortaDasContas;
};

/** The bills that the store has to pay. */
export const criarControleContas = (ctx: ContextoDasContas) => {
  const { casca, agora, desenhar, raiz, porta } = ctx;
  const novaVez = criarVez();
  const escritas = criarEscritas(ctx);
  /** Two payments at once, the others wait: a slow store would not answer more of them in time. */
  const umasPoucas = criarVagas(2);
  const hoje = () => diaLocal(agora());
  /** The day on which the list was last asked for. */
  let dia = hoje();

  const aberta = () => (casca.sub?.t === 'contas' ? casca.sub.c : null);
  const folha = () => dasContas(casca.folha);
  /** The open screen, unless its sheet is writing: the sheet's answer must find it as it was. */
  const livre = () => (folha()?.enviando ? null : aberta());
  /** As `livre`, but also while a payment is on its way: a person who pays bill after bill opens the next one then. */
  const livreParaPagar = () => (folha()?.t === 'cp-pagar' ? aberta() : livre());
  const folhaDaConta = (c: EstadoDasContas, conta: TituloAPagar) =>
    c.pagamentos.get(parteAberta(conta)) ?? folhaPagarInicial(conta, hoje());
  const contaDe = (titleId: string | undefined) => aberta()?.lista?.items.find(t => t.titleId === titleId) ?? null;

  const emDia = criarEmDia(
    aberta,
    () => ['contas'],
    () => void carregar(),
  );

  const carregar = async (): Promise<void> => {
    const c = aberta();
    if (!c) return;
    emDia.lendo(c);
    const vale = novaVez();
    dia = hoje();
    c.loading = true;
    c.erro = null;
    desenhar();
    const escolhas = Promise.all([
      c.centros ?? porta.centros().catch(() => null),
      c.formas ?? porta.formas().catch(() => null),
    ]);
    try {
      const lista = await porta.lista(consultaContas(c, dia));
      void escolhas.then(([centros, formas]) => {
        c.centros ??= centros;
        c.formas ??= formas;
        desenhar();
      });
      if (!vale()) return;
      // Midnight has passed: what was due today is overdue.
      if (dia !== hoje()) return carregar();
      c.lista = lista;
      c.resumo = lista.summary;
    } catch (falha) {
      if (!vale()) return;
      c.erro = fraseDaFalha(falha, 'Não deu para falar com a loja agora.');
    }
    c.loading = false;
    desenhar();
  };

  const abrir = (aba: AbaDasContas) => {
    casca.sub = { t: 'contas', c: estadoContasAppInicial(aba) };
    casca.folha = null;
    casca.aviso = null;
    void carregar();
  };

  const trocarLista = (c: EstadoDasContas, mudanca: Partial<Pick<EstadoDasContas, 'aba' | 'filtro'>>) => {
    Object.assign(c, mudanca, { lista: null, vaga: 0 });
    // The other list does not have the bill of the open sheet.
    if (casca.folha?.t === 'cp-pagar') casca.folha = null;
    casca.aviso = null;
    void carregar();
  };

  /** Tapped again, an open sheet stays as it is, with what was typed into it. */
  const abrirFolha = (f: FolhaDasContas) => {
    if (qualFolha(folha()) === qualFolha(f)) return;
    casca.folha = f;
    desenhar();
  };

  const desenharFolha = (f: FolhaDasContas, moldura: Moldura): Marcacao | null => {
    const c = aberta();
    if (!c) return null;
    return f.t === 'cp-nova'
      ? folhaNovaContaApp(f, c, moldura)
      : folhaPagarContaApp(f, contaDe(f.titleId), c, hoje(), moldura);
  };

  /** The sheet that was open at the last redraw, of whatever feature. */
  let vista: FolhaAberta | null = null;
  /** A half-filled form over which something else was opened, as the bell, is open again once that is closed. */
  const devolverFolha = () => {
    const antes = dasContas(vista);
    vista = casca.folha;
    const c = aberta();
    if (!c) return;
    const { coberta } = c;
    c.coberta = vista && !folha() ? (antes ?? coberta) : null;
    // A form that was sent meanwhile does not come back: the status line tells how that ended.
    if (vista || !coberta || coberta.enviando) return;
    casca.folha = coberta;
    desenhar();
  };

  // ---- the table of a wide window ----

  const painel = (): Marcacao => {
    const f = folha();
    // There is nothing to do with a paid bill, so the panel does not ask the person to choose one.
    const convite = aberta()?.aba === 'PAGAS' ? undefined : html`Escolha uma conta.`;
    return (f && desenharFolha(f, emPainel)) ?? emPainel({ rotulo: html`Conta` }, listaVazia('CONTAS_PAGAR', convite));
  };

  /**
   * Chooses a bill in the table. If it is open, its payment form appears beside the list. While a new bill is being
   * posted, nothing takes the place of its form.
   */
  const escolher = (titleId: string | undefined) => {
    const c = livreParaPagar();
    if (!c) return;
    const conta = contaDe(titleId);
    c.sel = conta?.titleId ?? null;
    const f = conta && c.aba !== 'PAGAS' ? folhaDaConta(c, conta) : null;
    if (!f || qualFolha(folha()) !== qualFolha(f)) casca.folha = f;
    if (!mostrarEscolhida(raiz, `ca-linha:${titleId}`, painel())) desenhar();
  };

  // ---- writes ----

  const escrever = async <T>(f: FolhaDasContas, escrita: () => Promise<T>) => {
    f.enviando = true;
    f.erro = null;
    casca.aviso = null;
    desenhar();
    return mudando('contas', ateOFim(escrita()));
  };

  /** Shows the refusal on its sheet, or in the status line if the sheet is no longer open. */
  const recusar = (f: FolhaDasContas, quem: string, motivo: string) => {
    f.recusada = f.enviando;
    f.enviando = false;
    f.erro = motivo;
    if (casca.folha !== f) casca.aviso = naoDeu(`${quem}: ${motivo}`);
    desenhar();
    // With the phone's keyboard open only a strip of the sheet is seen: scroll the message into it.
    raiz.querySelector(':is(.folha, .painel) .erro')?.parentElement?.scrollIntoView({ block: 'nearest' });
  };

  const terminar = (f: FolhaDasContas, aviso: Aviso) => {
    if (casca.folha === f) casca.folha = null;
    casca.aviso = aviso;
    desenhar();
  };

  /** Takes a bill that was just paid out of the list: otherwise it could be paid again until the new list comes. */
  const tirarDaLista = (titleId: string) => {
    const c = aberta();
    if (!c?.lista) return;
    const { items } = c.lista;
    c.vaga = items.findIndex(t => t.titleId === titleId);
    c.lista = { ...c.lista, items: items.filter(t => t.titleId !== titleId) };
  };

  const lancarConta = async (f: FolhaNovaConta) => {
    const lida = entradaNovaConta(f.r, f.paga, hoje());
    if (!lida.ok) return recusar(f, f.r.nome, lida.falta);
    const { input, baixa } = lida;
    const r = await escrever(f, () => escritas.lancar(input, baixa, f));
    if (!r.ok) return recusar(f, input.counterparty.name, r.motivo);
    terminar(f, avisoDoLancamento(input.installments.length, baixa, r.data));
  };

  const pagarConta = async (f: FolhaPagar) => {
    const c = aberta();
    const conta = contaDe(f.titleId);
    if (!c || !conta) return;
    const { name } = conta.counterparty;
    const lida = entradaPagar(f.r);
    if (!lida.ok) return recusar(f, name, lida.falta);
    c.pagamentos.set(parteAberta(conta), f);
    // Take the focus out of the form, so that the arrow keys lead on to the next bill.
    raiz.querySelector<HTMLElement>('[data-form="cp-pagar"] :focus')?.blur();
    const r = await escrever(f, async () => {
      const paga = await umasPoucas(() => escritas.pagar(conta, lida.input));
      // Somebody else may have paid since the list came: read it again, so that the refusal names what is left now.
      if (!paga.ok && recusaDaBaixa(paga.codigo, '')) await carregar();
      return paga;
    });
    if (r.ok) {
      c.pagamentos.delete(parteAberta(conta));
      const { baixa, confirmada } = r.data;
      const quanto = `${totalPago(baixa)} ${confirmada ? 'registrado ' : ''}em ${diaBR(baixa.date)}`;
      tirarDaLista(f.titleId);
      return terminar(
        f,
        confirmada
          ? deuCerto(`Pagamento de ${quanto}.`)
          : recado(
              `Sem confirmação da loja. A conta tem um pagamento de ${quanto}, que pode ser o seu ou o de outra pessoa: confira antes de pagar de novo.`,
            ),
      );
    }
    const saldo = contaDe(f.titleId)?.balance;
    const mudou = saldo !== undefined && saldo !== conta.balance;
    recusar(f, name, (mudou && recusaDaBaixa(r.codigo, saldo)) || r.motivo);
  };

  return {
    abrir,
    /** A phone left on this screen shows each morning what is due then. An open sheet is not disturbed by that. */
    virarODia: () => {
      if (dia !== hoje() && !casca.folha) void carregar();
    },
    tela: ({ c }: TelaDasContas): PartesDaTela => ({
      corpo: telaContasPagarApp(c, hoje()),
      titulo: 'Contas a pagar',
      subtitulo: `${casca.pessoa?.loja ?? ''} · ${casca.pessoa?.perfil ?? ''}`,
      voltar: 'fechar-sub',
    }),
    folha: (f: FolhaDasContas): Marcacao | null => desenharFolha(f, emFolha),
    larga: ({ c }: TelaDasContas) => ({
      corpo: telaContasLarga(c, hoje()),
      painel: painel(),
      folhaNoPainel: folha() !== null,
    }),
    podeFecharFolha: () => !folha()?.enviando,
    montar: () => {
      devolverFolha();
      emDia.conferir();
    },

    clique: porNome<[arg?: string]>({
      'cp-aba': aba => {
        const c = livre();
        if (c && ehAba(aba)) trocarLista(c, { aba, filtro: filtroInicial(aba) });
      },
      'cp-atualizar': carregar,
      'cp-nova': () => {
        if (!livre()) return;
        abrirFolha(folhaNovaContaInicial(hoje()));
        // Only in the panel beside the table: in a phone's sheet the focus would open the keyboard.
        raiz.querySelector<HTMLElement>('.lado [name="nome"]')?.focus();
      },
      'cp-pagar': titleId => {
        const c = livreParaPagar();
        const conta = contaDe(titleId);
        if (!c || !conta) return;
        c.sel = conta.titleId;
        abrirFolha(folhaDaConta(c, conta));
      },
      'ca-linha': escolher,
    }),

    seta: (sentido: 'linha' | 'coluna', passo: 1 | -1) => {
      const c = aberta();
      if (sentido !== 'linha' || !c) return false;
      const contas = c.lista?.items ?? [];
      const aqui = contas.findIndex(t => t.titleId === c.sel);
      const proxima = contas[aqui >= 0 ? aqui + passo : Math.max(0, passo > 0 ? c.vaga : c.vaga - 1)];
      if (proxima) escolher(proxima.titleId);
      return true;
    },

    enviar: (form: string, _: Valor, elemento?: HTMLFormElement) => {
      const f = folha();
      if (f?.t !== form) return false;
      if (f.enviando) return true;
      // Take over what the fields on screen say: a payment method that is no longer offered counts as none. Hidden
      // fields keep what was typed.
      for (const [nome, valor] of new FormData(elemento)) if (nome in f.r) Object.assign(f.r, { [nome]: valor });
      void (f.t === 'cp-nova' ? lancarConta(f) : pagarConta(f));
      return true;
    },

    digitar: (campo: Campo, form: string) => {
      const f = folha();
      if (f?.t !== form) return false;
      if (f.t === 'cp-nova' && campo.name === 'paga') f.paga = 'checked' in campo && campo.checked;
      else Object.assign(f.r, { [campo.name]: campo.value });
      const total = f.t === 'cp-pagar' && raiz.querySelector('[data-r="cp-total"]');
      if (total) total.textContent = totalPagar(f.r);
      return true;
    },

    mudar: (campo: Campo, form: string) => {
      if (form === 'cp-nova' && campo.name === 'paga') {
        // The switch "Já está paga" shows and hides fields.
        desenhar();
        return true;
      }
      if (campo.dataset.campo !== 'cp-filtro') return false;
      const c = livre();
      if (c && ehFiltro(campo.value)) trocarLista(c, { filtro: campo.value });
      else campo.value = aberta()?.filtro ?? '';
      return true;
    },
  };
};

const dasContas = (f: FolhaAberta | null) => (f?.t === 'cp-nova' || f?.t === 'cp-pagar' ? f : null);
const qualFolha = (f: FolhaDasContas | null) => (f?.t === 'cp-pagar' ? f.titleId : f?.t);

const ehAba = umDe<AbaDasContas>('VENCIDAS', 'AVENCER', 'PAGAS');
const ehFiltro = umDe<FiltroDasContas>('TODOS', '7', 'MES', 'MES_ANT');

/** The notice that a new bill was posted. `naHora` is the payment that was to be made together with it. */
const avisoDoLancamento = (parcelas: number, naHora: BaixaNaHora | null, { confirmada, paga }: ContaLancada): Aviso => {
  const feito = (texto: string) =>
    confirmada
      ? deuCerto(texto)
      : recado(
          `${texto} A resposta da loja se perdeu: se outra pessoa lançou uma conta igual agora, confira se as duas aparecem.`,
        );
  if (parcelas > 1) return feito(`${parcelas} parcelas lançadas.`);
  if (!naHora || !paga) return feito('Conta lançada.');
  if (paga.ok) return feito(`Conta lançada e paga em ${diaBR(naHora.date)}.`);
  return paga.talvezFeita
    ? recado(
        'Conta lançada. A loja não respondeu se a baixa foi feita: se a conta ainda estiver aberta, toque em Pagar.',
      )
    : recado(`Conta lançada, mas a baixa não foi feita (${paga.motivo}). Toque em Pagar na conta.`);
};
