import './precificar.css';
import * as v from 'valibot';
import type { Campo, ContextoDoControle, PartesDaTela, Valor } from '../../casca/contrato';
import { porNome } from '../../kit/acoes';
import { type Aviso, deuCerto, naoDeu, recado } from '../../kit/aviso';
import { chaveDeAcesso } from '../../kit/codigos';
import { baixarPdf, compartilharPdf } from '../../kit/compartilhar';
import type { Marcacao } from '../../kit/marcacao';
import { criarRascunho } from '../../kit/rascunho';
import { criarVez } from '../../kit/vez';
import { fraseDaFalha } from '../../porta/resultado';
import { comCampo, decisaoDoForm, nomeDoPacote } from './campos';
import { quedaSuspeita } from './contas';
import type { ItemDaNota, NotaParaPrecificar, NotaPelaChave, PortaDoPrecificar } from './contrato';
import type { DecisaoDoItem, Decisoes, EstadoDoPrecificar, Filtro, FolhaEscolher, ProdutoAchado } from './estado';
import { folhaAprovacao, telaFim, telaResultado } from './fim-visoes';
import { folhaConfirmarQueda, folhaEscolherProduto, pesoDoPreco, telaItem } from './item-visoes';
import { telaChave, telaNota } from './nota-visoes';
import { decidir, decisaoPara, decisoesRevisadas, MANTIDO, rascunhoDe } from './regras';
import { pdfRevisao } from './revisao-pdf';
import { amanha7, criarSalvar, instanteAFrente } from './salvar';

export type ContextoDoPrecificar = Pick<ContextoDoControle, 'estado' | 'agora' | 'desenhar' | 'opcoes' | 'raiz'> & {
  porta: PortaDoPrecificar;
  buscarProdutos: ((termo: string) => Promise<ProdutoAchado[]>) | undefined;
  /** Raised prices wait among the shelf labels, which are another feature's. */
  etiquetasMudaram(): void;
};

const CHAVE_RECUSADA = 'A chave tem 44 números e é de uma NF-e (modelo 55). Confira o dígito final.';
const NADA_LIDO = 'A câmera não leu o código da chave. Tente de novo ou digite.';
const NAO_COMPARTILHOU = naoDeu('Não deu para compartilhar o PDF neste aparelho.');

const FILTROS: readonly string[] = ['TODOS', 'ALERTA', 'SEM_VINCULO', 'PENDENTES'] satisfies Filtro[];
const ehFiltro = (texto: string | undefined): texto is Filtro => texto !== undefined && FILTROS.includes(texto);

const inicial = (): Omit<EstadoDoPrecificar, 'valer' | 'agendado'> => ({
  tela: 'chave',
  chave: { valor: '', erro: null, fase: 'livre' },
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

const guardado = v.object({
  documentId: v.string(),
  documentKey: v.string(),
  decisoes: v.array(
    v.tuple([v.number(), v.object({ price: v.nullable(v.string()), presentations: v.record(v.string(), v.string()) })]),
  ),
});

/** Prices by a supplier's invoice: its key, its items one by one, and all prices saved at once. */
export const criarControlePrecificar = (ctx: ContextoDoPrecificar) => {
  const { estado: casca, agora, desenhar, opcoes, raiz, porta, buscarProdutos, etiquetasMudaram } = ctx;
  const estado: EstadoDoPrecificar = { ...inicial(), valer: 'TROCA', agendado: amanha7(agora()) };
  const naTela = () => casca.sub?.t === 'precificar';
  const itemAberto = () => (estado.tela === 'item' ? estado.nota?.items[estado.idx] : undefined);

  // ---- what outlives the page ----

  const rascunho = criarRascunho(ctx, 'precificar', dados => v.parse(guardado, dados));
  /** Decisions of an earlier review: they are worked out anew each time, for prices change. */
  let revisadas: Decisoes = new Map();

  const guardar = () => {
    const { nota, decisoes } = estado;
    const proprias = [...decisoes].filter(([n, d]) => revisadas.get(n) !== d);
    rascunho.guardar(
      nota && {
        documentId: nota.documentId,
        documentKey: nota.documentKey,
        decisoes: proprias.map(([n, d]): [number, DecisaoDoItem] => [n, d]),
      },
    );
  };

  // ---- the invoice ----

  const novaBusca = criarVez();

  const mostrarNota = (nota: NotaParaPrecificar) => {
    const antes = rascunho.ler();
    revisadas = decisoesRevisadas(nota);
    const proprias = new Map(antes?.documentId === nota.documentId ? antes.decisoes : []);
    const decisoes = nota.items.reduce((todas, item) => {
      const decisao = item.product && proprias.get(item.itemNumber);
      return decisao ? decidir(nota, todas, item, decisao) : todas;
    }, revisadas);
    Object.assign(estado, { nota, decisoes, tela: 'nota', filtro: 'TODOS', resultado: null, erro: null });
    guardar();
  };

  const procurar = async (valor: string, pedir: () => Promise<NotaPelaChave>) => {
    const vale = novaBusca();
    estado.chave = { valor, erro: null, fase: 'buscando' };
    desenhar();
    let erro: string | null = null;
    let aviso: Aviso | null = null;
    try {
      const { note, outcome, message } = await pedir();
      if (!vale()) return;
      if (note) mostrarNota(note);
      else erro = message || fraseDaFalha(null);
      if (note && outcome === 'IMPORTED') aviso = deuCerto('Nota baixada da SEFAZ pela chave.');
    } catch (falha) {
      if (!vale()) return;
      erro = fraseDaFalha(falha);
    }
    estado.chave = { valor, erro, fase: 'livre' };
    if (aviso || naTela()) casca.aviso = aviso;
    desenhar();
  };

  const buscar = (texto: string) => {
    const chave = chaveDeAcesso(texto);
    if (chave) return void procurar(chave, () => porta.porChave(chave));
    estado.chave = { ...estado.chave, valor: texto, erro: CHAVE_RECUSADA };
    desenhar();
  };

  const lerChave = async () => {
    if (!opcoes.camera || estado.chave.fase !== 'livre') return;
    const vale = novaBusca();
    estado.chave = { ...estado.chave, erro: null, fase: 'lendo' };
    desenhar();
    const lida = await opcoes.camera.ler('CHAVE');
    if (!vale()) return;
    estado.chave = { ...estado.chave, erro: lida ? null : NADA_LIDO, fase: 'livre' };
    if (lida) buscar(lida);
    else desenhar();
  };

  const limparChave = () => {
    if (estado.tela === 'chave' && estado.chave.fase === 'livre') estado.chave = inicial().chave;
  };

  /** The page that held the invoice is gone: the store gives it again. */
  const retomar = () => {
    const antes = estado.nota ? null : rascunho.ler();
    if (!antes || estado.chave.fase !== 'livre') return;
    const pedir = async () => ({ note: await porta.nota(antes.documentId), outcome: 'FOUND', message: '' });
    void procurar(antes.documentKey, pedir);
  };

  const outraNota = () => {
    novaBusca();
    Object.assign(estado, inicial());
    rascunho.guardar(null);
    desenhar();
  };

  // ---- from item to item ----

  /** The field that has the keyboard: it goes on in the same one of the next item. */
  let campoDaVez: string | null = null;
  const form = 'form[data-form="pn-item"]';
  const lembrarCampo = () => {
    if (raiz.querySelector(form))
      campoDaVez = raiz.querySelector<HTMLInputElement>(`${form} input:focus`)?.name ?? null;
  };
  const focar = (nome: string | null) => {
    if (!nome) return;
    const campos = [...raiz.querySelectorAll<HTMLInputElement>(`${form} input`)];
    const campo = campos.find(c => c.name === nome) ?? campos[0];
    campo?.focus({ preventScroll: true });
    campo?.select();
  };

  const irAoFim = () => {
    // On a computer that is left on, tomorrow has become yesterday.
    if (!instanteAFrente(estado.agendado, agora())) estado.agendado = amanha7(agora());
    casca.aviso = null;
    Object.assign(estado, { tela: 'fim', erro: null });
  };

  const abrirItem = (idx: number) => {
    const { nota, decisoes } = estado;
    const item = nota?.items[idx];
    if (!nota || !item) return irAoFim();
    casca.aviso = null;
    const rascunhoNovo = rascunhoDe(item, decisaoPara(nota, decisoes, item));
    Object.assign(estado, { tela: 'item', idx, erro: null, rascunho: rascunhoNovo });
  };

  const proximo = () => {
    const { nota, decisoes, idx } = estado;
    const pendente = (i: ItemDaNota) => !decisoes.has(i.itemNumber);
    const items = nota?.items ?? [];
    const adiante = items.findIndex((i, n) => n > idx && pendente(i));
    const outro = adiante >= 0 ? adiante : items.findIndex((i, n) => n !== idx && pendente(i));
    if (outro >= 0) abrirItem(outro);
    else irAoFim();
    desenhar();
    focar(campoDaVez);
  };

  const decidirItem = (decisao: DecisaoDoItem) => {
    const item = itemAberto();
    if (!estado.nota || !item?.product) return;
    estado.decisoes = decidir(estado.nota, estado.decisoes, item, decisao);
    estado.folha = null;
    guardar();
    proximo();
  };

  /** Behind a sheet, the shell's own too, the form rests: a key may reach it all the same. */
  const atrasDeFolha = () => estado.folha !== null || casca.folha !== null;

  const enviarPreco = (valor: Valor) => {
    const item = itemAberto();
    if (!item?.product || atrasDeFolha()) return;
    lembrarCampo();
    const apres = item.product.presentations.map(a => [a.presentationId, valor(nomeDoPacote(a.presentationId))]);
    const lido = { venda: valor('venda'), markup: valor('markup'), margem: valor('margem') };
    estado.rascunho = { ...estado.rascunho, ...lido, apres: Object.fromEntries(apres), erros: {} };
    const r = decisaoDoForm(item.product, estado.rascunho);
    if ('erros' in r) {
      estado.rascunho = { ...estado.rascunho, erros: r.erros };
      desenhar();
      focar(Object.keys(r.erros)[0] ?? null);
      return raiz.querySelector(`${form} .erro`)?.scrollIntoView({ block: 'nearest' });
    }
    const { price: preco } = r.decisao;
    const antes = item.product.currentPrice;
    const { grande, abaixoDoCusto } = quedaSuspeita(preco, antes, item.unitCost);
    if (!grande && !abaixoDoCusto) return decidirItem(r.decisao);
    estado.folha = { t: 'confirmar-queda', decisao: r.decisao, antes, abaixoDoCusto };
    desenhar();
  };

  const digitarNoItem = (campo: Campo) => {
    const { nota } = estado;
    const item = itemAberto();
    if (!nota || !item?.product) return;
    const r = comCampo(item, estado.rascunho, campo.name, campo.value);
    estado.rascunho = r;
    const valores: Record<string, string> = { venda: r.venda, markup: r.markup, margem: r.margem };
    for (const [id, texto] of Object.entries(r.apres)) valores[nomeDoPacote(id)] = texto;
    for (const outro of campo.form?.querySelectorAll('input') ?? []) {
      const texto = valores[outro.name] ?? '';
      if (outro !== campo && outro.value !== texto) outro.value = texto;
    }
    const peso = campo.form?.querySelector('[data-r="pn-peso"]');
    if (peso) peso.innerHTML = pesoDoPreco(nota, item, r);
  };

  // ---- the product of an item that has none ----

  const procurarProduto = async (texto: string) => {
    if (!buscarProdutos || !itemAberto()) return;
    const termo = texto.trim();
    const mostrar = (folha: FolhaEscolher) => {
      estado.folha = folha;
      desenhar();
      return folha;
    };
    if (!termo) {
      mostrar({ t: 'escolher', termo, fase: 'digitar' });
      return raiz.querySelector<HTMLInputElement>('form[data-form="pn-busca"] input')?.focus();
    }
    const buscando = mostrar({ t: 'escolher', termo, fase: 'buscando' });
    const achados = await buscarProdutos(termo).then(
      (itens): FolhaEscolher => ({ t: 'escolher', termo, fase: 'pronta', itens }),
      (falha): FolhaEscolher => {
        const motivo = fraseDaFalha(falha, 'A loja não respondeu à busca.');
        return { t: 'escolher', termo, fase: 'falhou', motivo };
      },
    );
    if (estado.folha === buscando) mostrar(achados);
  };

  const ligar = async (productId: string | undefined) => {
    const { nota } = estado;
    const item = itemAberto();
    if (!nota || !item || item.product || !productId) return;
    const { itemNumber } = item;
    estado.folha = null;
    estado.ligando = new Set(estado.ligando).add(itemNumber);
    desenhar();
    const r = await porta.vincular(nota.documentId, itemNumber, productId, 'BASE');
    const atual = estado.nota?.documentId === nota.documentId ? estado.nota : null;
    const aqui = atual !== null && naTela() && itemAberto()?.itemNumber === itemNumber;
    if (atual) estado.ligando = new Set([...estado.ligando].filter(n => n !== itemNumber));
    if (r.ok) {
      const ligados = new Map(r.data.items.map(i => [i.itemNumber, i]));
      // Those that have a product keep it: an answer may be older than what is on screen.
      if (atual)
        estado.nota = { ...atual, items: atual.items.map(i => (i.product ? i : (ligados.get(i.itemNumber) ?? i))) };
      if (aqui) abrirItem(estado.idx);
      casca.aviso = deuCerto('Produto ligado: o vínculo vale para as próximas notas deste fornecedor.');
    } else if (aqui) estado.erro = r.motivo;
    else casca.aviso = naoDeu(`${item.description}: ${r.motivo}`);
    desenhar();
    if (aqui) focar(campoDaVez);
  };

  // ---- the end ----

  const salvar = criarSalvar(ctx, estado, salvos => {
    Object.assign(estado, {
      resultado: salvos,
      nota: salvos.note,
      tela: 'resultado',
      folha: null,
      decisoes: new Map(),
    });
    rascunho.guardar(null);
    etiquetasMudaram();
  });

  const revisao = (a4: boolean) => {
    const { resultado } = estado;
    if (!resultado || estado.compartilhando) return null;
    const nome = `Precificar-NF-${resultado.note.number}${a4 ? '-A4' : ''}.pdf`;
    return { resultado, nome, bytes: pdfRevisao(resultado, agora(), casca.pessoa?.nome ?? '', a4) };
  };

  const abrirA4 = () => {
    const pdf = revisao(true);
    if (!pdf) return;
    casca.aviso = baixarPdf(pdf.bytes, pdf.nome, true)
      ? recado('PDF A4 aberto: imprima pela opção de impressão do celular, ou mande para a Dervona.')
      : NAO_COMPARTILHOU;
    desenhar();
  };

  const compartilhar = async () => {
    const pdf = revisao(false);
    if (!pdf) return;
    const { note, changed, kept } = pdf.resultado;
    const titulo = `Precificar pela nota ${note.number}`;
    estado.compartilhando = true;
    desenhar();
    const fim = await compartilharPdf(
      pdf.bytes,
      pdf.nome,
      `${titulo}: ${changed} alterado(s), ${kept} mantido(s).`,
      titulo,
    );
    estado.compartilhando = false;
    if (fim === 'BAIXADO') casca.aviso = deuCerto('PDF baixado: anexe na conversa (WhatsApp, e-mail…).');
    else if (fim === 'FALHOU') casca.aviso = NAO_COMPARTILHOU;
    else if (naTela()) casca.aviso = null;
    desenhar();
  };

  // ---- what the shell asks ----

  const mudar = (mudanca: Partial<EstadoDoPrecificar>) => {
    Object.assign(estado, mudanca);
    desenhar();
  };

  const acoes = porNome<[arg?: string]>({
    'pn-ler': lerChave,
    'pn-nova': outraNota,
    'pn-filtro': filtro => ehFiltro(filtro) && mudar({ filtro }),
    'pn-item': numero => {
      const idx = estado.nota?.items.findIndex(i => String(i.itemNumber) === numero) ?? -1;
      if (idx < 0 || atrasDeFolha()) return;
      abrirItem(idx);
      desenhar();
    },
    'pn-revisar': () => {
      const idx = estado.nota?.items.findIndex(i => !estado.decisoes.has(i.itemNumber)) ?? -1;
      abrirItem(Math.max(0, idx));
      desenhar();
      // On a phone it would raise the keyboard before the person wants it.
      if (opcoes.computador) focar('venda');
    },
    'pn-terminar': () => {
      irAoFim();
      desenhar();
    },
    'pn-voltar-nota': () => mudar({ tela: 'nota', folha: null, erro: null }),
    'pn-pular': () => {
      lembrarCampo();
      proximo();
    },
    'pn-manter': () => {
      lembrarCampo();
      decidirItem(MANTIDO);
    },
    'pn-escolher': () => procurarProduto(''),
    'pn-ligar': ligar,
    'pn-fechar-folha': () => mudar({ folha: null }),
    'pn-confirmar-queda': () => estado.folha?.t === 'confirmar-queda' && decidirItem(estado.folha.decisao),
    'pn-valer': valer => (valer === 'TROCA' || valer === 'AGENDADO') && mudar({ valer, erro: null }),
    'pn-pdf': compartilhar,
    'pn-a4': abrirA4,
  });

  const formularios = porNome<[valor: Valor, elemento: HTMLFormElement]>({
    'pn-chave': valor => buscar(valor('chave')),
    'pn-busca': (valor, elemento) => {
      elemento.querySelector('input')?.blur();
      void procurarProduto(valor('termo'));
    },
    'pn-item': enviarPreco,
    'pn-fim': valor => {
      estado.agendado = valor('agendado') || estado.agendado;
      void salvar();
    },
  });

  /** While the prices are on their way nothing of them changes. */
  const parado = (nome: string) => estado.enviando && nome.startsWith('pn-');

  const TELAS: Readonly<Record<EstadoDoPrecificar['tela'], () => Marcacao>> = {
    chave: () => telaChave(estado.chave, opcoes.camera !== undefined),
    nota: () => telaNota(estado),
    item: () => telaItem(estado),
    fim: () => telaFim(estado),
    resultado: () => telaResultado(estado),
  };
  const VOLTAR = {
    chave: 'fechar-sub',
    nota: 'pn-nova',
    item: 'pn-voltar-nota',
    fim: 'pn-voltar-nota',
    resultado: 'fechar-sub',
  };

  return {
    estado,
    abrir: () => {
      limparChave();
      retomar();
    },
    /** An invoice that the store has listed: its key need not be read. */
    abrirNota: (nota: NotaParaPrecificar) => {
      novaBusca();
      Object.assign(estado, { folha: null, chave: { valor: nota.documentKey, erro: null, fase: 'livre' } });
      mostrarNota(nota);
    },

    tela: (): PartesDaTela => {
      const { tela, nota, idx } = estado;
      // Back from any other step the list stands where it was left.
      const lugar = tela === 'item' ? `item:${idx}` : tela;
      return {
        corpo: TELAS[tela](),
        ...(tela !== 'chave' && tela !== 'nota' && { lugar }),
        titulo: 'Precificar pela nota',
        subtitulo: nota && tela !== 'chave' ? `NF-e ${nota.number} · ${nota.supplier.name}` : 'A chave do DANFE',
        voltar: VOLTAR[tela],
      };
    },
    folha: (): Marcacao | null => {
      switch (estado.folha?.t) {
        case 'escolher':
          return folhaEscolherProduto(estado.folha);
        case 'confirmar-queda':
          return folhaConfirmarQueda(estado.folha);
        case 'aprovacao':
          return folhaAprovacao(estado.folha);
        default:
          return null;
      }
    },

    clique: (acao: string, arg?: string) => parado(acao) || acoes(acao, arg),
    enviar: (form: string, valor: Valor, elemento: HTMLFormElement) =>
      parado(form) || formularios(form, valor, elemento),
    digitar: (campo: Campo, form: string) => {
      if (form === 'pn-item') digitarNoItem(campo);
      // Kept also while the other choice hides the field.
      if (form === 'pn-fim' && campo.value) estado.agendado = campo.value;
      return form.startsWith('pn-');
    },
    /** What was read or searched here is not left for the next time. */
    montar: () => {
      if (naTela()) return;
      limparChave();
      if (estado.folha?.t === 'escolher') estado.folha = null;
    },
    esquecer: () => {
      novaBusca();
      Object.assign(estado, inicial());
    },
  };
};
