import type { Campo, ContextoDoControle } from '../../casca/contrato';
import { milesimos } from '../../kit/quantidade';
import { estaoVazios, type TextosDosCampos, temCampoErrado, textoDoCampo, totalDe, valorDoCampo } from './campos';
import { contaEscrita, totalEscrito } from './campos-visoes';
import type { ProdutoLido } from './contrato';
import { type EstadoDaContagem, type LinhaDoProduto, produtoNaTela } from './estado';
import type { criarLeitura } from './leitura';

type Contexto = Pick<ContextoDoControle, 'estado' | 'agora' | 'desenhar' | 'opcoes' | 'raiz'> & {
  contagem(): EstadoDaContagem | null;
  leitura: ReturnType<typeof criarLeitura>;
  focarCodigo(): void;
};

/** What the person corrects of a reading before going on to the next. */
export const criarCorrecao = (ctx: Contexto) => {
  const { estado, agora, desenhar, opcoes, raiz, contagem, leitura, focarCodigo } = ctx;
  const noFormulario = <E extends Element>(seletor: string) =>
    raiz.querySelector<E>(`form[data-form="contagem-campos"] ${seletor}`);

  /** The reading whose count fields are on screen. */
  const aberta = () => {
    const lido = produtoNaTela(contagem());
    return lido?.linha ? { lido, linha: lido.linha } : null;
  };

  /** Null when the fields say no more than the store does, or nothing yet. */
  const digitadoEm = (produto: ProdutoLido, { contado }: LinhaDoProduto, campos: TextosDosCampos) => {
    const igual = !temCampoErrado(campos) && totalDe(produto, campos) === contado;
    return igual || estaoVazios(campos) ? null : agora().getTime();
  };

  const salvar = async () => {
    const c = contagem();
    const a = aberta();
    if (!c || !a || c.ocupada) return;
    const { lido } = a;
    await leitura.ocupar(c, 'enviando', async () => {
      const salvo = await leitura.salvar(c, lido);
      if (!leitura.aberta(c)) return;
      estado.aviso = salvo;
      // What has to be checked stays: the camera would open over it.
      if (salvo.tipo === 'certo') c.lido = null;
    });
    // Whoever has opened a sheet meanwhile types there.
    if (!leitura.aberta(c) || c.lido || c.ocupada || estado.folha) return;
    if (lido.daCamera && opcoes.camera) await leitura.lerDaCamera(c, lido.codigo);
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

    /** Only the sum changes, in place: the next key must not wait for a redraw. */
    digitar: ({ name, value }: Campo) => {
      const a = aberta();
      if (!a) return;
      const { lido, linha } = a;
      const campos = { ...linha.campos, [name]: value };
      lido.linha = { ...linha, campos, digitadoEm: digitadoEm(lido.produto, linha, campos) };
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
      const campos = { ...linha.campos, [nome]: texto };
      // What tells of the package that was read stays: without it the buttons would move from under the finger.
      lido.linha = { ...linha, campos, digitadoEm: digitadoEm(lido.produto, linha, campos) };
      // A redraw leaves there what was typed.
      const campo = noFormulario<HTMLInputElement>(`[name="${CSS.escape(nome)}"]`);
      if (campo) campo.value = texto;
      desenhar();
    },
  };
};
