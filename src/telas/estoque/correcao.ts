import type { Campo, ContextoDoControle } from '../../casca/contrato';
import { milesimos, textoDoCampo } from '../../kit/quantidade';
import { valorDoCampo } from './campos';
import { contaEscrita, totalEscrito } from './campos-visoes';
import { digitar, esquecerDigitado } from './digitado';
import { type EstadoDaContagem, produtoNaTela } from './estado';
import type { criarLeitura } from './leitura';

type Contexto = Pick<ContextoDoControle, 'casca' | 'desenhar' | 'opcoes' | 'raiz'> & {
  contagem(): EstadoDaContagem | null;
  leitura: ReturnType<typeof criarLeitura>;
};

/** What the person corrects of a reading before going on to the next. */
export const criarCorrecao = (ctx: Contexto) => {
  const { casca, desenhar, opcoes, raiz, contagem, leitura } = ctx;
  const noFormulario = <E extends Element>(seletor: string) =>
    raiz.querySelector<E>(`form[data-form="contagem-campos"] ${seletor}`);

  /** The reading whose count fields are on screen. */
  const aberta = () => {
    const c = contagem();
    const lido = produtoNaTela(c);
    return c && lido?.linha ? { c, lido, linha: lido.linha } : null;
  };

  const salvar = async () => {
    const a = aberta();
    if (!a || a.c.ocupada) return;
    const { c, lido } = a;
    await leitura.ocupar(c, 'enviando', async () => {
      const salvo = await leitura.salvar(c, lido);
      casca.aviso = salvo;
      // If another phone has counted too, the total has to be checked: the card stays, and no camera opens over it.
      if (salvo.tipo === 'certo') c.lido = null;
    });
    // By now the person may see a sheet or, without the code field, a register's request or the end of their login.
    // Neither the camera nor the code field takes them away from it.
    const campo = raiz.querySelector<HTMLInputElement>('form[data-form="codigo-coleta"] input');
    if (!campo || !leitura.aberta(c) || c.lido || c.ocupada || casca.folha) return;
    if (lido.daCamera && opcoes.camera) await leitura.lerDaCamera(c, lido.codigo);
    else campo.focus();
  };

  return {
    salvar: () => void salvar(),

    pular: () => {
      const c = contagem();
      if (!c || c.ocupada) return;
      esquecerDigitado(c);
      c.lido = null;
      desenhar();
    },

    /** Only the sum changes, in place: the next key must not wait for a redraw. */
    digitar: ({ name, value }: Campo) => {
      const a = aberta();
      if (!a) return;
      const { c, lido, linha } = a;
      const campos = { ...linha.campos, [name]: value };
      digitar(c, lido, linha, campos);
      const conta = noFormulario('[data-r="inv-conta"]');
      const total = noFormulario('[data-r="inv-total"]');
      if (conta) conta.textContent = contaEscrita(lido.produto, campos);
      if (total) total.textContent = totalEscrito(lido.produto, campos);
    },

    /** The − and + of a field. `arg` is the field's name, a colon, and what to add. */
    passo: (arg = '') => {
      const a = aberta();
      const corte = arg.lastIndexOf(':');
      const nome = arg.slice(0, corte);
      const passo = Number(arg.slice(corte + 1));
      if (!a || !Object.hasOwn(a.linha.campos, nome) || !passo) return;
      const { c, lido, linha } = a;
      const texto = textoDoCampo(Math.max(0, milesimos(valorDoCampo(nome, linha.campos[nome]) + passo)));
      // The line about the package that was read stays: without it the buttons would move away from under the finger.
      digitar(c, lido, linha, { ...linha.campos, [nome]: texto });
      // A redraw keeps what was typed in a field, so the new number is also written into it.
      const campo = noFormulario<HTMLInputElement>(`[name="${CSS.escape(nome)}"]`);
      if (campo) campo.value = texto;
      desenhar();
    },
  };
};
