import * as v from 'valibot';
import type { ContextoDoControle } from '../../casca/contrato';
import { type Aviso, deuCerto } from '../../kit/aviso';
import { chaveDeAcesso } from '../../kit/codigos';
import { criarRascunho } from '../../kit/rascunho';
import { criarVez } from '../../kit/vez';
import { fraseDaFalha } from '../../porta/resultado';
import type { NotaParaPrecificar, NotaPelaChave, PortaDoPrecificar } from './contrato';
import type { Decisoes, EstadoDoPrecificar } from './estado';
import { decidir, decisoesRevisadas } from './regras';

type Contexto = Pick<ContextoDoControle, 'estado' | 'desenhar' | 'opcoes'> & {
  porta: Pick<PortaDoPrecificar, 'porChave' | 'nota'>;
};

const CHAVE_RECUSADA = 'A chave tem 44 números e é de uma NF-e (modelo 55). Confira o dígito final.';
const NADA_LIDO = 'A câmera não leu o código da chave. Tente de novo ou digite.';

const SEM_CHAVE: EstadoDoPrecificar['chave'] = { valor: '', erro: null, fase: 'livre' };

/** Without an invoice; the choice of when raises apply goes on to the next one. */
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

const decisao = v.object({ price: v.nullable(v.string()), presentations: v.record(v.string(), v.string()) });
const guardado = v.object({
  documentId: v.string(),
  documentKey: v.string(),
  decisoes: v.array(v.tuple([v.number(), decisao])),
  valer: v.picklist(['TROCA', 'AGENDADO']),
  agendado: v.string(),
});

/** The invoice that is being priced: how it is found, and what outlives the page. */
export const criarNotaAberta = (ctx: Contexto, estado: EstadoDoPrecificar) => {
  const { estado: casca, desenhar, opcoes, porta } = ctx;
  const rascunho = criarRascunho(ctx, 'precificar', dados => v.parse(guardado, dados));
  const novaVez = criarVez();
  /** Decisions of an earlier review: they are worked out anew each time, for prices change. */
  let revisadas: Decisoes = new Map();

  const guardar = () => {
    const { nota, decisoes, valer, agendado } = estado;
    if (!nota) return;
    const { documentId, documentKey } = nota;
    const proprias = [...decisoes].filter(([n, d]) => revisadas.get(n) !== d);
    rascunho.guardar({ documentId, documentKey, decisoes: proprias, valer, agendado });
  };

  const mostrar = (nota: NotaParaPrecificar) => {
    const guardada = rascunho.ler();
    const antes = guardada?.documentId === nota.documentId ? guardada : null;
    const proprias = new Map(antes?.decisoes);
    revisadas = decisoesRevisadas(nota);
    const decisoes = nota.items.reduce((todas, item) => {
      const propria = item.product && proprias.get(item.itemNumber);
      return propria ? decidir(nota, todas, item, propria) : todas;
    }, revisadas);
    Object.assign(estado, { nota, decisoes, tela: 'nota', filtro: 'TODOS', resultado: null, erro: null });
    if (antes) Object.assign(estado, { valer: antes.valer, agendado: antes.agendado });
    // Another place than the one before: it begins at its top, with the status line above it.
    if (casca.sub?.t === 'precificar') casca.sub = { ...casca.sub };
    guardar();
  };

  const procurar = async (valor: string, pedir: () => Promise<NotaPelaChave>) => {
    const vale = novaVez();
    estado.chave = { valor, erro: null, fase: 'buscando' };
    desenhar();
    let erro: string | null = null;
    let aviso: Aviso | null = null;
    try {
      const { note, outcome, message } = await pedir();
      if (!vale()) return;
      if (note) mostrar(note);
      else erro = message || fraseDaFalha(null);
      if (note && outcome === 'IMPORTED') aviso = deuCerto('Nota baixada da SEFAZ pela chave.');
    } catch (falha) {
      if (!vale()) return;
      erro = fraseDaFalha(falha);
    }
    estado.chave = { valor, erro, fase: 'livre' };
    if (aviso || casca.sub?.t === 'precificar') casca.aviso = aviso;
    desenhar();
  };

  const buscar = (texto: string) => {
    const chave = chaveDeAcesso(texto);
    if (chave) return void procurar(chave, () => porta.porChave(chave));
    estado.chave = { ...estado.chave, valor: texto, erro: CHAVE_RECUSADA };
    desenhar();
  };

  return {
    buscar,
    guardar,
    esquecerRascunho: () => rascunho.guardar(null),

    lerChave: async () => {
      if (!opcoes.camera || estado.chave.fase !== 'livre') return;
      const vale = novaVez();
      estado.chave = { ...estado.chave, erro: null, fase: 'lendo' };
      desenhar();
      const lida = await opcoes.camera.ler('CHAVE');
      if (!vale()) return;
      estado.chave = { ...estado.chave, erro: lida ? null : NADA_LIDO, fase: 'livre' };
      if (lida) buscar(lida);
      else desenhar();
    },

    limparChave: () => {
      if (estado.tela === 'chave' && estado.chave.fase === 'livre') estado.chave = SEM_CHAVE;
    },

    /** The page that held the invoice is gone: the store gives it again. */
    retomar: () => {
      const antes = estado.nota ? null : rascunho.ler();
      if (!antes || estado.chave.fase !== 'livre') return;
      const pedir = async () => ({ note: await porta.nota(antes.documentId), outcome: 'FOUND', message: '' });
      void procurar(antes.documentKey, pedir);
    },

    /** One that the store has listed: its key need not be read. */
    abrir: (nota: NotaParaPrecificar) => {
      novaVez();
      Object.assign(estado, { folha: null, chave: { ...SEM_CHAVE, valor: nota.documentKey } });
      mostrar(nota);
    },

    /** Whatever is on its way for it no longer counts. */
    largar: () => {
      novaVez();
      Object.assign(estado, semNota());
    },
  };
};
