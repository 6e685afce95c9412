import './crediario.css';
import type { Campo, ContextoDoControle, PartesDaTela } from '../../casca/contrato';
import { porNome } from '../../kit/acoes';
import { diaLocal } from '../../kit/dia';
import { criarEmDia } from '../../kit/em-dia';
import type { Marcacao } from '../../kit/marcacao';
import { criarVez } from '../../kit/vez';
import type { PortaDoCrediario } from './contrato';
import { estadoCredInicial, LINHAS_NA_TELA, painelNoInicio, podeReceberApp, type TelaDoCrediario } from './estado';
import { criarFotos } from './fotos';
import { abasDaLista, COLUNAS, ordenarLista, pelosNomes } from './lista';
import { telaListaApp } from './lista-visoes';
import { criarPagamentos } from './pagamento';
import { atalhosDoCrediario, restoDoPainel, telaPainelApp } from './painel-visoes';
import { criarReceber } from './receber';
import { telaReceberApp, telaRecebidoApp } from './receber-visoes';

export type ContextoDoCrediario = Pick<ContextoDoControle, 'casca' | 'opcoes' | 'raiz' | 'agora' | 'desenhar'> & {
  porta: PortaDoCrediario;
};

/** The Home asks at every poll of the day's figures, but the store is read again only after this time. */
const ENTRE_LEITURAS_MS = 120_000;

/** Who owes the store, and receiving from them. */
export const criarControleCrediario = (ctx: ContextoDoCrediario) => {
  const { casca, porta, desenhar, raiz } = ctx;
  const e = estadoCredInicial();
  const hoje = () => diaLocal(ctx.agora());
  const fotos = criarFotos(porta, desenhar);
  const pagamentos = criarPagamentos({ ...ctx, hoje });
  const novaVez = criarVez();
  const novaVezDoDia = criarVez();
  let leitura: Promise<void> | null = null;
  let atualizadoEm = Number.NEGATIVE_INFINITY;

  const mostrar = (aberta: TelaDoCrediario['aberta']) => {
    if (casca.sub?.t === 'cred') casca.sub.aberta = aberta;
    else casca.sub = { t: 'cred', aberta };
    casca.aviso = null;
  };

  // ---- what the store tells ----

  const lerHoje = async () => {
    const vale = novaVez();
    listaEmDia.lendo(e);
    const r = await porta.hoje(hoje());
    if (!vale()) return;
    leitura = null;
    if (r.ok) {
      e.hoje = pelosNomes(r.data);
      e.pagaram.clear();
    }
    e.erro = r.ok ? null : r.motivo;
    desenhar();
  };

  /** Reads who owes today. One reading serves all who ask meanwhile: the list may be long, and the network slow. */
  const carregarHoje = () => {
    leitura ??= lerHoje();
    return leitura;
  };

  /** Reads again after a payment: an answer that is already on its way would still tell the old debts. */
  const relerHoje = () => {
    leitura = lerHoje();
    return leitura;
  };

  const carregarDia = async () => {
    const vale = novaVezDoDia();
    diaEmDia.lendo(e);
    const r = await porta.resumoDia(hoje());
    if (!vale()) return;
    if (r.ok) e.dia = r.data;
    e.erroDoDia = r.ok ? null : r.motivo;
    desenhar();
  };

  /** The day's figures are on the screen: on the panel, or on the Home. */
  const mostraODia = () => {
    const { sub, aba } = casca;
    return sub ? sub.t === 'cred' && sub.aberta.tela === 'painel' : aba === 'inicio' && painelNoInicio(e);
  };
  const mostraALista = () => casca.sub?.t === 'cred' && casca.sub.aberta.tela === 'lista';
  const listaEmDia = criarEmDia(
    () => (mostraODia() || mostraALista() ? e : null),
    () => ['clientes'],
    relerHoje,
  );
  const diaEmDia = criarEmDia(
    () => (mostraODia() ? e : null),
    () => ['clientes', 'contas', 'produtos'],
    carregarDia,
  );

  /** Reads the person's rights. Once the store has told them, they are not read again. */
  const carregarAcesso = async () => {
    if (e.acesso) return;
    const r = await porta.acesso();
    if (r.ok) e.acesso = r.data;
    desenhar();
  };

  /**
   * Reads what this feature shows on the Home and above the module lists. The card lists every customer who owes: it is
   * not read over and over for a person who sees nothing of it there.
   */
  const atualizarInicio = async (forcar = false) => {
    void receber.retomar();
    const agora = ctx.agora().getTime();
    if (!forcar && agora - atualizadoEm < ENTRE_LEITURAS_MS) return;
    atualizadoEm = agora;
    await carregarAcesso();
    await Promise.all([(forcar || e.hoje || painelNoInicio(e)) && carregarHoje(), painelNoInicio(e) && carregarDia()]);
  };

  const receber = criarReceber({ ...ctx, e, pagamentos, hoje, mostrar, relerHoje });

  // ---- screens ----

  const buscarPainel = () => {
    e.erro = null;
    e.erroDoDia = null;
    void carregarHoje();
    void carregarDia();
    desenhar();
  };

  const buscarLista = () => {
    e.erro = null;
    void Promise.all([carregarHoje(), carregarAcesso()]).then(() => {
      if (!e.hoje) return;
      // First the photos of the customers in sight.
      const aVista = ordenarLista(abasDaLista(e.hoje, e).linhas, e.ord);
      fotos.daLista(new Set([...aVista, ...e.hoje.linhas]));
    });
    desenhar();
  };

  const abrirLista = (aba: string | null) => {
    if (aba) {
      e.aba = aba;
      e.filtroDia = null;
    }
    // An alert of the bell leads here from its sheet: close it.
    casca.folha = null;
    mostrar({ tela: 'lista' });
    buscarLista();
  };

  const escolher = (mudanca: Partial<Pick<typeof e, 'aba' | 'filtroDia' | 'ord' | 'naTela'>>) => {
    Object.assign(e, { naTela: LINHAS_NA_TELA }, mudanca);
    desenhar();
  };

  const ordenar = (texto: string) => {
    const col = COLUNAS.find(c => c === texto);
    if (!col) return;
    escolher({ ord: { col, desc: col === e.ord.col ? !e.ord.desc : col !== 'NOME' } });
  };

  return {
    tela: ({ aberta }: TelaDoCrediario): PartesDaTela => {
      switch (aberta.tela) {
        case 'painel':
          return {
            corpo: telaPainelApp(e, casca.ocultar),
            lugar: 'painel',
            titulo: 'Painel',
            subtitulo: `${casca.painel?.loja ?? casca.pessoa?.loja ?? ''} · hoje`,
            voltar: 'fechar-sub',
          };
        case 'lista':
          return {
            corpo: telaListaApp(e, fotos.de, casca.ocultar),
            titulo: 'Crediário',
            subtitulo: e.hoje?.porBanco ? 'por banco e dia' : 'quem está devendo',
            voltar: 'cr-painel',
          };
        case 'receber':
          return {
            corpo: telaReceberApp(e, aberta, fotos.de(aberta.linha.customerId)),
            lugar: 'receber',
            titulo: 'Receber parcela',
            subtitulo: aberta.linha.name.split(/\s+/).slice(0, 3).join(' '),
            voltar: 'cr-lista:',
          };
        case 'recebido':
          return {
            corpo: telaRecebidoApp(aberta),
            lugar: 'recebido',
            titulo: 'Recibo',
            subtitulo: aberta.cliente,
            voltar: 'cr-lista:',
          };
      }
    },

    /** What the Home shows under the live registers; false if the store has not granted it to this person. */
    noInicio: (): Marcacao | false => painelNoInicio(e) && restoDoPainel(e, casca.ocultar),
    /** The ways into these screens, above the lists of customers and of what is owed. */
    atalhos: (): Marcacao | false => casca.pessoa?.modulos.includes('FINANCEIRO') === true && atalhosDoCrediario(e),
    atualizarInicio,
    abrirLista,
    montar: () => {
      listaEmDia.conferir();
      diaEmDia.conferir();
    },

    clique: porNome<[arg?: string]>({
      'cr-painel': () => {
        mostrar({ tela: 'painel' });
        buscarPainel();
      },
      'cr-lista': (aba = '') => abrirLista(aba || null),
      'cr-buscar-painel': buscarPainel,
      'cr-buscar-lista': buscarLista,
      'cr-aba': (aba = '') => escolher({ aba: aba || null, filtroDia: null }),
      'cr-dia': (dia = '') => escolher({ filtroDia: dia ? Number(dia) : null }),
      'cr-ord': (col = '') => ordenar(col),
      // Only the first rows are drawn: without this button the customers further down could not be reached.
      'cr-mais': () => escolher({ naTela: e.naTela * 2 }),
      'cr-receber': id => {
        const linha = e.hoje?.linhas.find(l => l.customerId === id);
        if (!linha || !podeReceberApp(e)) return;
        receber.abrir(linha);
        fotos.primeiro(linha);
      },
      'cr-buscar-parcelas': receber.tentarDeNovo,
      'cr-forma': (id = '') => receber.escolherForma(id),
      'cr-inteiro': receber.valorInteiro,
      'cr-imprimir': receber.imprimirDeNovo,
      'cr-confirmar': () => void receber.confirmar(),
    }),

    /** The keyboard's own key ends the typing. Only a tap on the button, which names the amount, takes money. */
    enviar: porNome({
      'cr-receber': () => raiz.querySelector<HTMLElement>('[data-acao="cr-confirmar"]')?.focus(),
    }),
    digitar: (campo: Campo) => {
      if (campo.name !== 'rc-valor') return false;
      receber.digitarValor(campo.value);
      return true;
    },
    mudar: (campo: Campo) => {
      if (campo.name === 'rc-imp') receber.escolherImpressora(campo.value);
      else if (campo.name === 'rc-marca' && 'checked' in campo) receber.marcar(campo.value, campo.checked);
      else return false;
      return true;
    },

    fotoMudou: fotos.mudou,
  };
};
