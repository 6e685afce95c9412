import type { ContextoDoControle } from '../../casca/contrato';
import { type Aviso, deuCerto, naoDeu, recado } from '../../kit/aviso';
import { chaveDeAcesso } from '../../kit/codigos';
import { criarVez } from '../../kit/vez';
import { reaisOuTraco } from '../../kit/visoes';
import { fraseDaFalha } from '../../porta/resultado';
import type { ItemDaNota, NotaParaPrecificar, NotaPelaChave, PortaDoPrecificar } from './contrato';
import type { EstadoDoPrecificar } from './estado';
import { criarDecididas } from './rascunho';
import { conferir, decisaoPara, descricaoDe, rascunhoDe } from './regras';

type Contexto = Pick<ContextoDoControle, 'casca' | 'desenhar' | 'opcoes'> & {
  porta: Pick<PortaDoPrecificar, 'porChave' | 'nota'>;
};

const CHAVE_RECUSADA = 'A chave tem 44 números e é de uma NF-e (modelo 55). Confira o dígito final.';
const NADA_LIDO = 'A câmera não leu o código da chave. Tente de novo ou digite.';
/** A notice names this many changes; the others can be seen in the list. */
const NOMEADAS = 2;
const LER_MS = 500;

const SEM_CHAVE: EstadoDoPrecificar['chave'] = { valor: '', erro: null, fase: 'livre' };

/** The state while no invoice is open. When raises apply is not in it: that choice stays for the next invoice. */
export const semNota = (): Omit<EstadoDoPrecificar, 'valer' | 'agendado'> => ({
  tela: 'chave',
  chave: SEM_CHAVE,
  nota: null,
  filtro: 'TODOS',
  idx: 0,
  decisoes: new Map(),
  rascunho: { venda: '', markup: '', margem: '', apres: {}, aMao: new Set(), erros: {} },
  ligando: new Set(),
  folha: null,
  enviando: false,
  erro: null,
  resultado: null,
  compartilhando: false,
});

/** The invoice that is being priced: how it is found, and how it is read again. */
export const criarNotaAberta = (ctx: Contexto, estado: EstadoDoPrecificar) => {
  const { casca, desenhar, opcoes, porta } = ctx;
  const decididas = criarDecididas(ctx, estado);
  const novaVez = criarVez();
  const naTela = () => casca.sub?.t === 'precificar';

  let avisouEm = Number.NEGATIVE_INFINITY;

  /** The open item's form says something else than it began with. */
  const digitou = (item: ItemDaNota | undefined) => {
    const { tela, rascunho, decisoes } = estado;
    if (!item || tela !== 'item') return false;
    return rascunho.aMao.size > 0 || rascunho.venda !== rascunhoDe(item, decisaoPara(decisoes, item)).venda;
  };

  /**
   * Puts a new reading of the invoice in the old one's place. Answers in words what others have changed since that the
   * decisions rest on; empty if nothing.
   */
  const receber = (lida: NotaParaPrecificar): string => {
    // Only the search by key tells that the invoice came from the tax authority: keep that.
    const nota = { ...lida, source: estado.nota?.source ?? lida.source };
    const { decisoes, mudou } = conferir(nota, estado.decisoes);
    const [antes, agora] = [estado.nota, nota].map(n => n?.items[estado.idx]);
    const fica = antes?.product?.productId === agora?.product?.productId && digitou(antes);
    Object.assign(estado, { nota, decisoes });
    if (agora && !fica) estado.rascunho = rascunhoDe(agora, decisaoPara(decisoes, agora));
    const hoje = agora?.product?.currentPrice;
    if (agora && fica && hoje !== antes?.product?.currentPrice && !decisoes.has(agora.itemNumber))
      mudou.push(`${descricaoDe(agora)}: hoje ${reaisOuTraco(hoje)}`);
    decididas.guardar();
    const mais = mudou.length - NOMEADAS;
    const quais = [...mudou.slice(0, NOMEADAS), ...(mais > 0 ? [`e mais ${mais}`] : [])].join('; ');
    if (quais) avisouEm = performance.now();
    return quais && `Mudou na loja: ${quais}.`;
  };

  const mostrar = (nota: NotaParaPrecificar): Aviso | null => {
    const decisoes = decididas.da(nota.documentId);
    Object.assign(estado, { ...semNota(), tela: 'nota', chave: { ...SEM_CHAVE, valor: nota.documentKey }, decisoes });
    // A new record in `casca.sub` counts as another screen: the invoice begins at its top, with the notice above it.
    if (casca.sub?.t === 'precificar') casca.sub = { ...casca.sub };
    const mudou = receber(nota);
    return mudou ? recado(mudou) : null;
  };

  /** Reads the open invoice again: others may have priced or linked its products meanwhile. */
  const atualizar = async () => {
    const { nota } = estado;
    const parada = () => naTela() && !estado.enviando && !estado.folha && estado.tela !== 'resultado';
    if (!nota || !parada()) return;
    const lida = await porta.nota(nota.documentId).catch(() => null);
    if (!lida || estado.nota !== nota || !parada()) return;
    const mudou = receber(lida);
    if (mudou) casca.aviso = recado(mudou);
    desenhar();
  };

  // ---- finding an invoice ----

  const procurar = async (valor: string, pedir: () => Promise<NotaPelaChave>) => {
    const vale = novaVez();
    Object.assign(estado, { chave: { valor, erro: null, fase: 'buscando' }, folha: null });
    desenhar();
    let erro: string | null = null;
    let aviso: Aviso | null = null;
    try {
      const { note, outcome, message } = await pedir();
      if (!vale()) return;
      if (note)
        aviso = mostrar(note) ?? (outcome === 'IMPORTED' ? deuCerto('Nota baixada da SEFAZ pela chave.') : null);
      else erro = message || fraseDaFalha(null);
    } catch (falha) {
      if (!vale()) return;
      erro = fraseDaFalha(falha);
    }
    estado.chave = { valor, erro, fase: 'livre' };
    // The person was pricing another invoice and goes on there: so the status line tells what went wrong.
    if (erro && estado.nota) aviso = naoDeu(erro);
    if (aviso || naTela()) casca.aviso = aviso;
    desenhar();
  };

  const buscar = (texto: string) => {
    const chave = chaveDeAcesso(texto);
    if (chave)
      return void procurar(chave, async () => {
        const achada = await porta.porChave(chave);
        // A search that is repeated after a lost answer gets the invoice as it was at the first one: read it again.
        const note = achada.note && { ...(await porta.nota(achada.note.documentId)), source: achada.note.source };
        return { ...achada, note };
      });
    estado.chave = { ...estado.chave, valor: texto, erro: CHAVE_RECUSADA };
    desenhar();
  };

  /** Closes the invoice. An answer that is still on its way for it no longer counts. */
  const largar = () => {
    novaVez();
    Object.assign(estado, semNota());
  };

  return {
    buscar,
    guardar: decididas.guardar,
    receber,
    /** True for half a second after a change was announced: a tap in that time was aimed at what stood there before. */
    acabouDeAvisar: () => performance.now() - avisouEm < LER_MS,
    atualizar,

    lerChave: async () => {
      if (!opcoes.camera || estado.chave.fase !== 'livre') return;
      const vale = novaVez();
      estado.chave = { ...estado.chave, erro: null, fase: 'lendo' };
      desenhar();
      const lida = await opcoes.camera.ler('CHAVE');
      if (!vale()) return;
      estado.chave = { ...estado.chave, erro: lida === null ? NADA_LIDO : null, fase: 'livre' };
      if (lida) buscar(lida);
      else desenhar();
    },

    limparChave: () => {
      if (estado.tela === 'chave' && estado.chave.fase === 'livre') estado.chave = SEM_CHAVE;
    },

    /** Opens the invoice that was left open, also on an earlier page, as the store has it by now. */
    retomar: () => {
      if (estado.nota) return void atualizar();
      const antes = decididas.aberta();
      if (!antes || estado.chave.fase !== 'livre') return;
      const pedir = async () => ({ note: await porta.nota(antes.documentId), outcome: 'FOUND', message: '' });
      void procurar(antes.documentKey, pedir);
    },

    /** Opens an invoice from the list of purchases: its key need not be read. */
    abrir: (nota: NotaParaPrecificar) => {
      novaVez();
      casca.aviso = mostrar(nota);
    },

    /** Closes the invoice, and forgets what was decided on it. */
    descartar: () => {
      if (estado.nota) decididas.descartar(estado.nota.documentId);
      largar();
      decididas.guardar();
    },
  };
};
export type NotaAberta = ReturnType<typeof criarNotaAberta>;
