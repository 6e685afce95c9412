import type { Campo, ContextoDoControle } from '../../casca/contrato';
import { decimal } from '../../kit/dinheiro';
import { criarVez } from '../../kit/vez';
import type { Recusa } from '../../porta/resultado';
import { cent } from './contas-promocao';
import type { PortaDasPromocoes, ProdutoDaPromocao, TipoDeRegra } from './contrato';
import { fragmentosDesconto, telaDesconto } from './desconto-visoes';
import type { EstadoDoCriarPromocao } from './estado';
import {
  assinaturaDe,
  type Calculo,
  calcular,
  campoNumero,
  campoReais,
  centDoCampo,
  divergiu,
  itensDaPromocao,
  porPadrao,
  previaValida,
  regraGeral,
  valorInicial,
} from './linhas';
import { criarNaPagina } from './na-pagina';
import { criarSegurar } from './segurar';
import { ABAIXO_SEM_DIREITO, OUTROS_VALORES, tireRecusados } from './textos';

type Contexto = Pick<ContextoDoControle, 'casca' | 'desenhar' | 'raiz'> & { porta: Pick<PortaDasPromocoes, 'previa'> };

/** How much − and + change with a tap, and with each step of a long press: cents, or hundredths of a percent. */
const EM_REAIS = { toque: 10, segurando: 100 };
const EM_PONTOS = { toque: 100, segurando: 100 };
const ATE_99 = 9900;

/** The codes that were read at the shelf and added no product: one is told with its reason, several by their number. */
const quemFalta = ({ faltam }: EstadoDoCriarPromocao): string | null => {
  const [um, ...outros] = faltam.values();
  return outros.length ? `${outros.length + 1} códigos lidos ficaram fora: veja em Produtos.` : (um?.motivo ?? null);
};

export const marcado = (campo: Campo): boolean => 'checked' in campo && campo.checked;
const entre = (minimo: number, valor: number, maximo: number) => Math.max(minimo, Math.min(maximo, valor));

/** The second step: what the promotion does to each price. */
export const criarDesconto = (
  { casca, desenhar, raiz, porta }: Contexto,
  estado: EstadoDoCriarPromocao,
  { guardar, foiSalva }: { guardar(): void; foiSalva(): Promise<boolean | Recusa> },
) => {
  const novaVez = criarVez();
  const naPagina = criarNaPagina();
  let abaixoVistos = 0;

  const podeAbaixo = () => casca.pessoa?.promocoes?.belowCost === true;
  const produto = (id: string) => estado.escolhidos.find(p => p.productId === id);
  const formulario = () => raiz.querySelector<HTMLFormElement>('form[data-form="pr-desconto"]');
  const campoDe = (form: HTMLFormElement, nome: string) =>
    [...form.elements].find((e): e is HTMLInputElement => e instanceof HTMLInputElement && e.name === nome);

  /** The person has confirmed a certain number of products below cost: when it changes, they have to confirm again. */
  const conferirCiencia = ({ linhas }: Calculo) => {
    const abaixo = linhas.filter(l => l.situacao === 'abaixo').length;
    if (abaixo !== abaixoVistos) estado.ciencia = false;
    abaixoVistos = abaixo;
  };

  const tela = () => {
    const calculo = calcular(estado);
    conferirCiencia(calculo);
    const fragmentos = fragmentosDesconto(estado, podeAbaixo(), calculo);
    naPagina.desenhadas(fragmentos.html);
    return telaDesconto(estado, calculo, fragmentos);
  };

  /** `jaCerta` is the part whose box the person has just ticked: the page shows it right already. */
  const atualizar = (jaCerta?: string) => {
    const form = formulario();
    if (!form) return desenhar();
    const calculo = calcular(estado);
    conferirCiencia(calculo);
    const { html, campos, validade } = fragmentosDesconto(estado, podeAbaixo(), calculo);
    naPagina.mudar(form, html, jaCerta);
    form.querySelector('[data-r="pr-ir"]')?.toggleAttribute('disabled', !validade);
    for (const [nome, valor] of campos) {
      const campo = campoDe(form, nome);
      if (campo && campo !== document.activeElement) campo.value = valor;
    }
  };

  /** To be called after each change of the discount: shows the new figures, and keeps the draft. */
  const mudou = (jaCerta?: string) => {
    estado.erro = null;
    atualizar(jaCerta);
    guardar();
  };

  /**
   * Keeps the price that was typed for one product. If it is the one that the rule gives anyway, it is not kept: the
   * product goes on following the rule.
   */
  const comPorDe = (p: ProdutoDaPromocao, texto: string) => {
    const porItem = new Map(estado.porItem);
    const igual = centDoCampo(texto) === porPadrao(estado, p);
    const nenhum = estado.regra !== 'PRECO_FINAL' && !texto.trim();
    if (igual || nenhum) porItem.delete(p.productId);
    else porItem.set(p.productId, texto);
    estado.porItem = porItem;
  };

  // ---- − and + ----

  const andar = (agora: number, { toque, segurando }: typeof EM_REAIS, sinal: number, grande: boolean) =>
    agora + sinal * (grande ? segurando : toque);

  const valorDepois = (sinal: number, grande: boolean): string | null => {
    const { regra, valor, escolhidos } = estado;
    if (regra === 'PRECO_FINAL') return null;
    if (regra === 'VALOR_MENOS') {
      // The cheapest product still costs a cent.
      const maximo = Math.max(0, Math.min(...escolhidos.map(p => cent(p.price) ?? 0)) - 1);
      return campoReais(entre(0, andar(centDoCampo(valor) ?? 0, EM_REAIS, sinal, grande), maximo));
    }
    const agora = cent(decimal(valor)) ?? cent(decimal(valorInicial(regra, escolhidos))) ?? 0;
    return campoNumero(entre(0, andar(agora, EM_PONTOS, sinal, grande), ATE_99) / 100);
  };

  /** Changes the general value, or one product's price, by one step. False when there is nothing to change. */
  const passo = (arg: string, grande: boolean): boolean => {
    if (estado.tela !== 'desconto' || casca.sub?.t !== 'promocoes') return false;
    const alvo = arg.slice(0, -2);
    const sinal = arg.endsWith('-') ? -1 : 1;
    const p = produto(alvo);
    let texto: string | null = null;
    if (p) {
      const deC = cent(p.price) ?? 0;
      const agora = centDoCampo(estado.porItem.get(alvo) ?? '') ?? porPadrao(estado, p) ?? deC;
      texto = campoReais(entre(1, andar(agora, EM_REAIS, sinal, grande), deC));
      comPorDe(p, texto);
    } else if (alvo === 'valor') {
      texto = valorDepois(sinal, grande);
      estado.valor = texto ?? estado.valor;
    }
    if (texto === null) return false;
    const form = formulario();
    const campo = form && campoDe(form, p ? `por:${alvo}` : 'valor');
    if (campo) campo.value = texto;
    mudou();
    return true;
  };
  const segurar = criarSegurar(raiz, arg => passo(arg, true));

  // ---- the store's figures ----

  const largarPrevia = () => {
    novaVez();
    segurar.parar();
    estado.calculando = false;
  };

  const falhar = (erro: string) => {
    Object.assign(estado, { erro, previa: null, calculando: false });
    desenhar();
    return false;
  };

  /** Asks the store to calculate the promotion. False when it could not, or when the person has gone on meanwhile. */
  const conferir = async (): Promise<boolean> => {
    const { items, erro } = itensDaPromocao(estado);
    if (erro || !items.length) return falhar(erro ?? 'Nenhum produto com desconto.');
    const vale = novaVez();
    const assinatura = assinaturaDe(estado);
    const entrada = { rule: regraGeral(estado), scope: 'TODAS', items } as const;
    estado.calculando = true;
    desenhar();
    // Look first for a save without an answer: if it was done, the store refuses its products in a second promotion.
    const antes = await foiSalva();
    if (antes === true || !vale()) return false;
    if (antes) return falhar(antes.motivo);
    const r = await porta.previa(entrada);
    // If products are refused, that save may have reached the store only after the first look: look again.
    if (!vale() || (r.ok && r.data.refused && (await foiSalva()) === true)) return false;
    if (!r.ok) return falhar(r.motivo);
    Object.assign(estado, { calculando: false, previa: { assinatura, dados: r.data } });
    return true;
  };

  /** Why the step cannot be left yet. */
  const porQueNao = (novidade: boolean): string | null => {
    const previa = previaValida(estado);
    if (!previa) return null;
    const { refused, belowCost, ok } = previa;
    if (refused) return tireRecusados(refused);
    if (belowCost && !podeAbaixo()) return ABAIXO_SEM_DIREITO;
    if (belowCost && !estado.ciencia) return 'Marque a ciência do abaixo do custo para seguir.';
    if (!ok && !belowCost) return 'Nenhum produto com desconto.';
    return novidade && divergiu(estado, previa) ? OUTROS_VALORES : null;
  };

  /** Scrolls to the first refused product: among a hundred it would be hard to find. */
  const mostrarRecusado = () => {
    if (previaValida(estado)?.refused) raiz.querySelector('.produto-promo .erro')?.scrollIntoView({ block: 'center' });
  };

  const irValidade = async () => {
    if (estado.calculando) return;
    estado.erro = null;
    const novidade = !previaValida(estado);
    if (novidade && !(await conferir())) return;
    // If the person has changed the discount while the store was calculating, its figures do not fit any more.
    if (!previaValida(estado) || estado.tela !== 'desconto' || casca.sub?.t !== 'promocoes') return desenhar();
    // The store may count another number of products below cost than the person has confirmed.
    conferirCiencia(calcular(estado));
    estado.erro = porQueNao(novidade);
    if (!estado.erro) estado.tela = 'validade';
    desenhar();
    mostrarRecusado();
  };

  return {
    tela,
    largarPrevia,
    mostrarRecusado,
    irValidade,

    abrir: () => {
      const { regra, valor, escolhidos } = estado;
      Object.assign(estado, { tela: 'desconto', erro: quemFalta(estado) });
      if (!valor && regra !== 'PRECO_FINAL') estado.valor = valorInicial(regra, escolhidos);
    },

    trocarRegra: (regra: TipoDeRegra) => {
      if (regra === estado.regra) return;
      const valor = valorInicial(regra, estado.escolhidos);
      Object.assign(estado, { regra, valor, porItem: new Map(), erro: null, previa: null });
      guardar();
      desenhar();
    },

    tirar: async (id: string) => {
      const { previa } = estado;
      const porItem = new Map(estado.porItem);
      porItem.delete(id);
      Object.assign(estado, {
        escolhidos: estado.escolhidos.filter(p => p.productId !== id),
        porItem,
        aberto: estado.aberto === id ? null : estado.aberto,
        previa: null,
        erro: null,
      });
      if (!estado.escolhidos.length) {
        largarPrevia();
        estado.tela = 'produtos';
      }
      guardar();
      const { items, erro } = itensDaPromocao(estado);
      if (estado.tela === 'desconto' && previa && items.length && !erro) await conferir();
      desenhar();
    },

    /** A tap on − or +. The click at the end of a long press changes nothing more. */
    passo: (arg: string) => segurar.segurou() || passo(arg, false),

    digitar: (campo: Campo) => {
      const { name, value } = campo;
      const [, id] = /^por:(.+)$/.exec(name) ?? [];
      if (name === 'valor') estado.valor = value;
      else if (name === 'ciencia') estado.ciencia = marcado(campo);
      else if (id && produto(id)) estado.porItem = new Map(estado.porItem).set(id, value);
      mudou(name === 'ciencia' ? 'pr-ciencia' : undefined);
      // Above the keyboard there is room for the field and the figures below it, but the browser shows only the field.
      if (id) campo.scrollIntoView({ block: 'nearest' });
    },

    /** The person has left the field. Done at each key, an emptied field would be filled again while they type. */
    mudar: ({ name, value }: Campo) => {
      const p = produto(name.replace('por:', ''));
      if (!p) return;
      comPorDe(p, value);
      mudou();
    },
  };
};
