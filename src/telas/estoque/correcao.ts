import type { Campo, ContextoDoControle } from '../../casca/contrato';
import { deuCerto, naoDeu } from '../../kit/aviso';
import { milesimos, quantidade } from '../../kit/quantidade';
import { lerCampos, type TextosDosCampos, temCampoErrado, textoDoCampo, totalDosCampos, valorDoCampo } from './campos';
import { contaEscrita, totalEscrito } from './campos-visoes';
import type { ProdutoLido } from './contrato';
import { type EstadoDaContagem, produtoNaTela } from './estado';
import type { criarLeitura } from './leitura';
import type { Somas } from './somas';

type Contexto = Pick<ContextoDoControle, 'estado' | 'desenhar' | 'opcoes' | 'raiz'> & {
  contagem(): EstadoDaContagem | null;
  somas: Somas;
  leitura: ReturnType<typeof criarLeitura>;
  focarCodigo(): void;
};

const MAXIMO = 999_999;

const totalDe = ({ embalagens = [] }: ProdutoLido, campos: TextosDosCampos) =>
  totalDosCampos(lerCampos(campos, embalagens));

/** What the person corrects of a reading before going on to the next. */
export const criarCorrecao = (ctx: Contexto) => {
  const { estado, desenhar, opcoes, raiz, contagem, somas, leitura, focarCodigo } = ctx;
  const noFormulario = <E extends Element>(seletor: string) =>
    raiz.querySelector<E>(`form[data-form="contagem-campos"] ${seletor}`);

  /** The reading whose count fields are on screen. */
  const aberta = () => {
    const lido = produtoNaTela(contagem());
    return lido?.linha ? { lido, linha: lido.linha } : null;
  };

  const salvar = async () => {
    const c = contagem();
    const a = aberta();
    if (!c || !a || c.ocupada) return;
    const { lido, linha } = a;
    const { produto } = lido;
    if (temCampoErrado(linha.campos) || totalDe(produto, linha.campos) > MAXIMO) {
      estado.aviso = naoDeu('Confira os números: só quantidades positivas.');
      return desenhar();
    }
    await leitura.ocupar(c, 'enviando', async () => {
      // A lost sum first: only its answer tells what the store holds.
      await somas.acertar(c);
      const certa = lido.linha;
      if (!certa || certa.contado === null) return;
      const total = totalDe(produto, certa.campos);
      const delta = milesimos(total - certa.contado);
      if (delta) await somas.somar(c, { lido, delta, daLeitura: false });
      if (!leitura.aberta(c)) return;
      c.lido = null;
      estado.aviso = deuCerto(`${produto.descricao}: ${quantidade(total)} ${produto.unidade.toUpperCase()} salvo.`);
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
      const { lido, linha } = a;
      const campos = { ...linha.campos, [name]: value };
      lido.linha = { ...linha, campos };
      const conta = noFormulario('[data-r="inv-conta"]');
      const total = noFormulario('[data-r="inv-total"]');
      if (conta) conta.textContent = contaEscrita(lido.produto, campos);
      if (total) total.textContent = totalEscrito(lido.produto, campos);
    },

    /** The − and + of a field: its name, a colon, and what to add. */
    passo: (arg = '') => {
      const a = aberta();
      const corte = arg.lastIndexOf(':');
      const nome = arg.slice(0, corte);
      const passo = Number(arg.slice(corte + 1));
      if (!a || !Object.hasOwn(a.linha.campos, nome) || !passo) return;
      const { lido, linha } = a;
      const texto = textoDoCampo(Math.max(0, milesimos(valorDoCampo(nome, linha.campos[nome]) + passo)));
      lido.linha = { ...linha, campos: { ...linha.campos, [nome]: texto }, avisoBipe: null };
      // The redraw gives back what was typed: let it find the new number.
      const campo = noFormulario<HTMLInputElement>(`[name="${CSS.escape(nome)}"]`);
      if (campo) campo.value = texto;
      desenhar();
    },
  };
};
