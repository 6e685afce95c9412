import type { ContextoDoControle, Valor } from '../../casca/contrato';
import { type Aviso, deuCerto, naoDeu, recado } from '../../kit/aviso';
import { compararNomes } from '../../kit/comparar-nomes';
import { centavos, deCentavos } from '../../kit/dinheiro';
import { seNaoVir } from '../../kit/em-curso';
import { reais } from '../../kit/visoes';
import { naoEnviada } from '../../porta/como-visto';
import type { Orcamento } from '../../porta/orcamento';
import type { Recusa } from '../../porta/resultado';
import { aindaACaminho, criarSemRepetir } from '../../porta/sem-repetir';
import { totalDoCarrinho } from './carrinho';
import type { NovoOrcamento, PortaDoVender } from './contrato';
import type { OrcamentoEnviado, RascunhoDoOrcamento } from './estado';
import type { Venda } from './rascunho';

type Contexto = Pick<ContextoDoControle, 'casca' | 'desenhar' | 'agora'> & {
  porta: Pick<PortaDoVender, 'salvarOrcamento' | 'meusOrcamentos'>;
  venda: Venda;
  abrirSalvo(q: Orcamento, aviso: Aviso | null): void;
  /** Puts the quote into the person's list, if that is open. */
  listar(q: Orcamento): void;
  mostrarCampo(): void;
};

/**
 * How far the store's clock may lie behind this phone's: the cloud takes a phone that is five minutes off,
 * and the store may be as much off the other way.
 */
const RELOGIOS_MS = 10 * 60_000;

/** Sends the quote to the store, which numbers it and says what it costs. */
export const criarSalvar = ({ casca, desenhar, agora, porta, venda, ...ctx }: Contexto) => {
  const semRepetir = criarSemRepetir<Orcamento>();
  const naTela = () => casca.sub?.t === 'orc-conferir';

  /** Tells the result to a person who has left the quote while it was being saved. */
  const dizer = (aviso: Aviso) => {
    casca.aviso = aviso;
    desenhar();
    // Scroll only where no products are listed: they would move away from the finger that is about to tap one.
    if (!venda.atual().resultado) ctx.mostrarCampo();
  };

  const recusar = (v: RascunhoDoOrcamento, { motivo, talvezFeita }: Recusa) => {
    v.erro = motivo;
    if (naTela()) desenhar();
    // Without an answer the store may have saved the quote: then don't say that it was not saved.
    else dizer(naoDeu(`${talvezFeita ? 'Orçamento sem confirmação:' : 'O orçamento não foi salvo.'} ${motivo}`));
  };

  const enviar = async (v: RascunhoDoOrcamento) => {
    const { itens, ...resto } = novoOrcamento(v);
    const mostrado = totalDoCarrinho(v.carrinho);
    const { enviado: antes, anteriores } = v;
    const este: OrcamentoEnviado = { em: agora().getTime(), itens, resto };
    const procurar = (enviado: OrcamentoEnviado) => async () => {
      const meus = await porta.meusOrcamentos();
      const desdeEntao = meus.filter(
        q => Date.parse(q.createdAt) >= enviado.em - RELOGIOS_MS && !anteriores.includes(q.quoteId),
      );
      return desdeEntao.find(q => ehEste(q, enviado)) ?? null;
    };
    v.enviando = true;
    desenhar();

    const r = await semRepetir({
      assunto: 'orcamento',
      deAntes: antes && { conferir: procurar(antes), aCaminhoMs: aindaACaminho(antes.em, agora()) },
      enviar: async () => {
        v.enviado = este;
        venda.guardar();
        const semRede = navigator.onLine === false;
        const r = await porta.salvarOrcamento({ itens, ...resto });
        return semRede && !r.ok ? naoEnviada(r) : r;
      },
      conferir: procurar(este),
    });
    v.enviando = false;
    if (!r.ok) {
      // A quote that was refused, or never left the phone, is not looked for: the next tap would wait for it in vain.
      if (!r.talvezFeita) v.enviado = null;
      venda.guardar();
      return recusar(v, r);
    }
    if (v.enviado && v.enviado !== este && corrigido(r.data, v.enviado, este)) {
      // The store has the quote as it was sent before the person changed it. The next tap saves the changed one too.
      Object.assign(v, { enviado: null, anteriores: [...anteriores, r.data.quoteId] });
      venda.guardar();
      ctx.listar(r.data);
      return recusar(v, { ok: false, motivo: fraseDoOutro(r.data) });
    }

    const aberta = naTela();
    const { quoteId, number, totals } = r.data;
    venda.comecarOutra(quoteId);
    const total = reais(totals.total);
    const mudou =
      centavos(totals.total) === mostrado
        ? null
        : recado(`O total mudou: o orçamento foi salvo com ${total}, e não ${reais(deCentavos(mostrado))}.`);
    const comoFoi = mudou ?? deuCerto(`Orçamento ${number} salvo: ${total}.`);
    if (aberta) {
      seNaoVir(comoFoi);
      return ctx.abrirSalvo(r.data, mudou);
    }
    ctx.listar(r.data);
    dizer(comoFoi);
  };

  return (valor: Valor) => {
    const v = venda.atual();
    if (v.enviando) return;
    v.cliente = { nome: valor('nome').trim(), telefone: valor('telefone').trim() };
    v.obs = valor('obs').trim();
    v.erro = recusaDo(v);
    if (v.erro) desenhar();
    else void enviar(v);
  };
};

const recusaDo = ({ carrinho, cliente: { nome, telefone } }: RascunhoDoOrcamento): string | null => {
  if (!carrinho.size) return 'O orçamento precisa de pelo menos um item.';
  if (telefone && !/^[\d ()+-]{8,20}$/.test(telefone)) return 'Confira o telefone do cliente (só números, com o DDD).';
  return telefone && !nome ? 'Diga o nome do cliente para mandar no WhatsApp.' : null;
};

const novoOrcamento = ({ carrinho, cliente: { nome, telefone }, obs }: RascunhoDoOrcamento): NovoOrcamento => ({
  itens: [...carrinho.values()].map(({ item: { productId, presentationId }, quantidade }) => {
    return { productId, presentationId, quantidade };
  }),
  cliente: nome ? { nome: nome.slice(0, 120), telefone: telefone || null } : null,
  observacao: obs.slice(0, 300) || null,
});

const fraseDoOutro = ({ number, totals }: Orcamento) =>
  `O ${number}, mandado antes, está na loja (${reais(totals.total)}). O que você mudou depois não foi salvo: toque de novo para salvar em outro orçamento. O ${number} se cancela em Meus orçamentos.`;

const linhas = (itens: readonly (readonly [string, string])[]) =>
  itens
    .map(([id, quantidade]) => `${id} ${Number(quantidade)}`)
    .sort()
    .join();
const linhasDe = ({ itens }: OrcamentoEnviado) => linhas(itens.map(i => [i.presentationId, i.quantidade]));
/** Whether two names differ by more than case and accents: the store writes names its own way. */
const diferem = (digitado = '', salvo: string | null = '') => compararNomes(digitado, (salvo ?? '').trim()) !== 0;

/** Some stores do not tell which presentation a line is of: there the quantities alone have to be the same. */
const mesmasLinhas = ({ items }: Orcamento, { itens }: OrcamentoEnviado): boolean => {
  const comId = items.every(i => i.presentationId);
  const dela = items.map(i => [(comId && i.presentationId) || '', i.quantity] as const);
  const enviadas = itens.map(i => [comId ? i.presentationId : '', i.quantidade] as const);
  return linhas(dela) === linhas(enviadas);
};

/** Whether the store's quote `q` is the one that was sent. Not if it was cancelled: the person wants a valid one. */
const ehEste = (q: Orcamento, enviado: OrcamentoEnviado): boolean =>
  q.state !== 'CANCELLED' &&
  !(q.customer && enviado.resto && diferem(enviado.resto.cliente?.nome, q.customer.name)) &&
  mesmasLinhas(q, enviado);

/**
 * Whether the person has changed the quote since it was sent. After a reload the form has lost customer and note: that
 * they are empty is then no change.
 */
const corrigido = (q: Orcamento, enviado: OrcamentoEnviado, este: OrcamentoEnviado): boolean => {
  if (linhasDe(enviado) !== linhasDe(este)) return true;
  if (enviado.resto) return JSON.stringify(enviado.resto) !== JSON.stringify(este.resto);
  const nome = este.resto?.cliente?.nome;
  const obs = este.resto?.observacao;
  return Boolean((nome && diferem(nome, q.customer?.name)) || (obs && diferem(obs, q.observation)));
};
