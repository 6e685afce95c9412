import { porNome } from '../kit/acoes';
import type { Casca } from './casca';
import type { Campo, Valor } from './contrato';

const daCasca = porNome<[c: Casca, valor: Valor]>({
  parear: (c, valor) => c.pareamento.enviar(valor('codigo'), valor('nome')),
  // The password goes from the field to the sealed login; the state never holds it.
  'entrar-senha': (c, valor) => c.entrada.entrarComSenha(valor('usuario'), valor('senha')),
});

export const enviar = (c: Casca, elemento: HTMLFormElement, botao: HTMLElement | null) => {
  const form = elemento.dataset.form ?? '';
  const dados = new FormData(elemento);
  const valor: Valor = nome => {
    const v = dados.get(nome);
    return typeof v === 'string' ? v : '';
  };
  if (!daCasca(form, c, valor)) c.dentro?.todos().some(k => k.enviar?.(form, valor, elemento, botao));
};

/** While a person types nothing redraws: the value is kept, and figures beside the field change in place. */
export const digitar = (c: Casca, campo: Campo, form: string) => {
  if (form === 'parear' && campo.name === 'nome') c.estado.config.nome = campo.value;
  else c.dentro?.todos().some(k => k.digitar?.(campo, form));
};

export const escolher = (c: Casca, campo: Campo, form: string) => {
  c.dentro?.todos().some(k => k.mudar?.(campo, form));
};
