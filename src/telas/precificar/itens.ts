import type { Campo, ContextoDoControle, Valor } from '../../casca/contrato';
import { quedaSuspeita } from '../../kit/margens';
import { mostrarEscolhida } from '../../kit/planilha';
import { comCampo, decisaoDoForm, nomeDoPacote } from './campos';
import type { EstadoDoPrecificar, PrecoNovo } from './estado';
import { pesoDoPreco } from './item-visoes';
import type { NotaAberta } from './nota';
import { painelDoItem } from './nota-larga';
import { decidido, decidir, decisaoPara, filtrar, precoMantido, rascunhoDe } from './regras';
import { amanha7, instanteAFrente } from './salvar';

type Contexto = Pick<ContextoDoControle, 'casca' | 'agora' | 'desenhar' | 'raiz'>;

/** An Enter this soon after an item has come is a double press: it must not decide that item, still unread. */
const ENTER_DUPLO_MS = 250;

/** From one item of the invoice to the next, with a decision or without. */
export const criarItens = (
  { casca, agora, desenhar, raiz }: Contexto,
  estado: EstadoDoPrecificar,
  { guardar, atualizar }: Pick<NotaAberta, 'guardar' | 'atualizar'>,
) => {
  const aberto = () => (estado.tela === 'item' ? estado.nota?.items[estado.idx] : undefined);
  /** A sheet covers the item, perhaps one of the shell. A key can still reach the item's form, and must do nothing. */
  const atrasDeFolha = () => estado.folha !== null || casca.folha !== null;

  // ---- the keyboard ----

  /** The name of the field that has the focus: the next item gets the focus in the same field. */
  let campoDaVez: string | null = null;
  /** When the app moved on to this item, or the focus to another field, as long as the person has not typed there. */
  let focouEm = Number.NEGATIVE_INFINITY;
  const formulario = () => raiz.querySelector<HTMLFormElement>('form[data-form="pn-item"]');

  const lembrarCampo = () => {
    const form = formulario();
    if (form) campoDaVez = form.querySelector<HTMLInputElement>('input:focus')?.name ?? null;
  };
  const focar = (nome = campoDaVez) => {
    focouEm = performance.now();
    if (!nome) return;
    const campos = [...(formulario()?.querySelectorAll('input') ?? [])];
    const campo = campos.find(c => c.name === nome) ?? campos[0];
    campo?.focus({ preventScroll: true });
    campo?.scrollIntoView({ block: 'nearest' });
    campo?.select();
  };

  // ---- moving on ----

  const irAoFim = () => {
    casca.aviso = null;
    Object.assign(estado, { tela: 'fim', erro: null });
    // On a computer that is never switched off, the proposed "tomorrow" may have passed.
    if (!instanteAFrente(estado.agendado, agora())) estado.agendado = amanha7(agora());
    // The summary compares with the prices of now, however long the review took.
    void atualizar();
  };

  const abrir = (idx: number) => {
    const { nota, decisoes } = estado;
    const item = nota?.items[idx];
    if (!nota || !item) return irAoFim();
    casca.aviso = null;
    const rascunho = rascunhoDe(item, decisaoPara(decisoes, item));
    Object.assign(estado, { tela: 'item', idx, erro: null, rascunho });
  };

  const abrirNumero = (numero: string | undefined) => {
    const idx = estado.nota?.items.findIndex(i => String(i.itemNumber) === numero) ?? -1;
    if (idx < 0 || atrasDeFolha()) return;
    // From one item to the next only the panel changes, and no redraw is needed, unless a notice has to go.
    const soOItem = estado.tela === 'item' && casca.aviso === null;
    abrir(idx);
    if (!soOItem || !mostrarEscolhida(raiz, `pn-item:${numero}`, painelDoItem(estado))) desenhar();
  };

  /** Opens the next undecided item. After the last one it goes on from the top of the list. */
  const proximo = () => {
    const { nota, decisoes, idx } = estado;
    const pendentes = (nota?.items ?? []).flatMap((i, n) => (n === idx || decidido(i, decisoes) ? [] : [n]));
    const n = pendentes.find(p => p > idx) ?? pendentes[0];
    if (n === undefined) irAoFim();
    else abrir(n);
    desenhar();
    focar();
  };

  const decidirEste = (preco: PrecoNovo) => {
    const item = aberto();
    if (!estado.nota || !item?.product) return;
    estado.decisoes = decidir(estado.nota, estado.decisoes, item, preco);
    estado.folha = null;
    guardar();
    proximo();
  };

  return {
    aberto,
    abrir,
    irAoFim,
    focar,
    decidir: decidirEste,

    abrirNumero,

    /** Goes up or down the list as it is filtered. */
    mover: (passo: 1 | -1) => {
      const { nota, filtro, decisoes } = estado;
      if (!nota || (estado.tela !== 'nota' && estado.tela !== 'item')) return false;
      const lista = filtrar(nota, filtro, decisoes);
      const este = aberto();
      const aqui = este ? lista.indexOf(este) : -1;
      const numero = lista[aqui < 0 ? 0 : aqui + passo]?.itemNumber;
      if (numero !== undefined) abrirNumero(String(numero));
      return true;
    },

    revisar: () => {
      const idx = estado.nota?.items.findIndex(i => !decidido(i, estado.decisoes)) ?? -1;
      abrir(Math.max(0, idx));
      desenhar();
    },

    /** Goes on without a decision: the item stays for later. */
    pular: () => {
      lembrarCampo();
      proximo();
    },
    manter: () => {
      const item = aberto();
      lembrarCampo();
      if (item) decidirEste(precoMantido(estado.decisoes, item));
    },

    enviar: (valor: Valor) => {
      const item = aberto();
      if (!item?.product || atrasDeFolha() || performance.now() - focouEm < ENTER_DUPLO_MS) return;
      lembrarCampo();
      const apres = item.product.presentations.map(a => [a.presentationId, valor(nomeDoPacote(a.presentationId))]);
      const lido = { venda: valor('venda'), markup: valor('markup'), margem: valor('margem') };
      estado.rascunho = { ...estado.rascunho, ...lido, apres: Object.fromEntries(apres), erros: {} };
      const r = decisaoDoForm(item.product, estado.rascunho);
      if ('erros' in r) {
        estado.rascunho = { ...estado.rascunho, erros: r.erros };
        desenhar();
        focar(Object.keys(r.erros)[0]);
        formulario()?.querySelector('.erro')?.scrollIntoView({ block: 'nearest' });
        return;
      }
      const antes = item.product.currentPrice;
      const { grande, abaixoDoCusto } = quedaSuspeita(r.decisao.price, antes, item.unitCost);
      if (!grande && !abaixoDoCusto) return decidirEste(r.decisao);
      estado.folha = { t: 'confirmar-queda', decisao: r.decisao, antes, abaixoDoCusto };
      desenhar();
    },

    /** The other fields, the bar and the markers follow each key in place. */
    digitar: (campo: Campo) => {
      const { nota } = estado;
      const item = aberto();
      focouEm = Number.NEGATIVE_INFINITY;
      if (!nota || !item?.product) return;
      const { [campo.name]: errado, ...erros } = estado.rascunho.erros;
      const r = comCampo(item, { ...estado.rascunho, erros }, campo.name, campo.value);
      estado.rascunho = r;
      // The person is correcting this field: take its error away.
      if (errado) {
        campo.removeAttribute('aria-invalid');
        campo.form?.querySelector(`[id="erro-${campo.name}"]`)?.remove();
      }
      const pacotes = Object.entries(r.apres).map(([id, texto]) => [nomeDoPacote(id), texto] as const);
      const textos = new Map([['venda', r.venda], ['markup', r.markup], ['margem', r.margem], ...pacotes]);
      for (const outro of campo.form?.querySelectorAll('input') ?? []) {
        const texto = textos.get(outro.name);
        if (outro !== campo && texto !== undefined && outro.value !== texto) outro.value = texto;
      }
      const peso = campo.form?.querySelector('[data-r="pn-peso"]');
      if (peso) peso.innerHTML = pesoDoPreco(nota, item, r);
    },
  };
};
export type Itens = ReturnType<typeof criarItens>;
