import type { Campo, ContextoDoControle } from '../casca/contrato';
import { milesimos, quantidade } from '../kit/quantidade';
import { lerCampos, type TextosDosCampos, temCampoErrado, textoDoCampo, totalDosCampos, valorDoCampo } from './campos';
import { contaEscrita, totalEscrito } from './campos-visoes';
import type { ProdutoLido } from './contrato';
import type { EstadoDaContagem, Lido } from './estado';
import type { criarLeitura } from './leitura';
import type { criarLinhas } from './linhas';

type Contexto = Pick<ContextoDoControle, 'estado' | 'desenhar' | 'opcoes' | 'raiz'> & {
  contagem(): EstadoDaContagem | null;
  linhas: ReturnType<typeof criarLinhas>;
  leitura: ReturnType<typeof criarLeitura>;
  focarCodigo(): void;
};

const MAXIMO = 999_999;

/** A reading whose count fields are on screen. */
const comCampos = (lido: Lido | null | undefined) =>
  lido?.produto && lido.linha?.fase === 'contada' ? { lido, produto: lido.produto, linha: lido.linha } : null;

const totalDe = (produto: ProdutoLido, campos: TextosDosCampos) =>
  totalDosCampos(lerCampos(campos, produto.embalagens ?? []));

/** What the person corrects of a reading before going on to the next. */
export const criarCorrecao = (ctx: Contexto) => {
  const { estado, desenhar, opcoes, raiz, contagem, linhas, leitura, focarCodigo } = ctx;
  const aberta = () => comCampos(contagem()?.lido);
  const noFormulario = <E extends Element>(seletor: string) =>
    raiz.querySelector<E>(`form[data-form="contagem-campos"] ${seletor}`);

  /** Sends what the store's total lacks to the one on screen, and answers that one. */
  const acertarTotal = async (c: EstadoDaContagem, lido: Lido) => {
    // A lost line first: only its answer tells what the store holds.
    await linhas.acertar(c);
    const a = comCampos(lido);
    if (!a) return null;
    const total = totalDe(a.produto, a.linha.campos);
    const delta = milesimos(total - (a.linha.contado ?? 0));
    if (delta) await linhas.mandar(c, { produto: a.produto, delta, leitura: null });
    return total;
  };

  const salvar = async () => {
    const c = contagem();
    const a = aberta();
    if (!c || !a || c.ocupada) return;
    const { lido, produto, linha } = a;
    if (temCampoErrado(linha.campos) || totalDe(produto, linha.campos) > MAXIMO) {
      estado.aviso = 'Confira os números: só quantidades positivas.';
      return desenhar();
    }
    await leitura.ocupar(c, 'enviando', async () => {
      const total = await acertarTotal(c, lido);
      if (total === null || !leitura.aberta(c)) return;
      c.lido = null;
      estado.aviso = `${produto.descricao}: ${quantidade(total)} ${produto.unidade.toUpperCase()} salvo.`;
    });
    if (!leitura.aberta(c) || c.lido || c.ocupada) return;
    if (lido.daCamera && opcoes.camera) await leitura.lerDaCamera(c);
    else focarCodigo();
  };

  return {
    salvar: () => void salvar(),

    pular: () => {
      const c = contagem();
      if (!c || c.ocupada) return;
      c.lido = null;
      desenhar();
    },

    /** A redraw would take the caret away: the sum changes in place. */
    digitar: ({ name, value }: Campo) => {
      const a = aberta();
      if (!a) return;
      const campos = { ...a.linha.campos, [name]: value };
      a.lido.linha = { ...a.linha, campos };
      const conta = noFormulario('[data-r="inv-conta"]');
      const total = noFormulario('[data-r="inv-total"]');
      if (conta) conta.textContent = contaEscrita(a.produto, campos);
      if (total) total.textContent = totalEscrito(a.produto, campos);
    },

    /** The − and + of a field: its name, a colon, and what to add. */
    passo: (arg = '') => {
      const a = aberta();
      const corte = arg.lastIndexOf(':');
      const nome = arg.slice(0, corte);
      const passo = Number(arg.slice(corte + 1));
      if (!a || !Object.hasOwn(a.linha.campos, nome) || !passo) return;
      const texto = textoDoCampo(Math.max(0, milesimos(valorDoCampo(nome, a.linha.campos[nome]) + passo)));
      a.lido.linha = { ...a.linha, campos: { ...a.linha.campos, [nome]: texto }, avisoBipe: null };
      // The redraw gives back what was typed: let it find the new number.
      const campo = noFormulario<HTMLInputElement>(`[name="${CSS.escape(nome)}"]`);
      if (campo) campo.value = texto;
      desenhar();
    },
  };
};
