import './assistente.css';
import type { Campo, ContextoDoControle, PartesDaTela, Valor } from '../../casca/contrato';
import { porNome } from '../../kit/acoes';
import { criarVez } from '../../kit/vez';
import { telaAssistente } from './assistente-visoes';
import { COTA_ESGOTADA, type PortaDoAssistente } from './contrato';
import type { Conversa } from './estado';

export type ContextoDoAssistente = Pick<ContextoDoControle, 'casca' | 'desenhar' | 'opcoes' | 'raiz'> & {
  porta: PortaDoAssistente;
  /** The open store's name; null for a person who has only one. */
  loja(): string | null;
};

const PERGUNTA_MINIMA = 3;

const conversaVazia = (): Conversa => ({ turnos: [], assistente: null, pensando: false, erro: null, rascunho: '' });

/** The assistant: the owner asks about the store, and reads short answers. */
export const criarControleAssistente = ({ casca, desenhar, opcoes, raiz, porta, loja }: ContextoDoAssistente) => {
  const c = conversaVazia();
  /** Each answer also tells how many questions are left. A count that was asked for before it came is dropped. */
  const novaVez = criarVez();
  /** Something that the person has not seen yet: the next drawing of this screen brings it into view. */
  let haNovidade = false;

  const noComputador = opcoes.computador === true;
  const aberta = () => casca.sub?.t === 'assistente';
  const campo = () => raiz.querySelector<HTMLTextAreaElement>('[data-form="ia-pergunta"] textarea');

  /** An answer may come while the person is on another screen, which is not redrawn for it. */
  const desenharAqui = () => {
    if (aberta()) desenhar();
  };
  const mostrar = () => {
    haNovidade = true;
    desenharAqui();
  };

  /**
   * Also writes into the field on the page: a redraw leaves typed words there as long as the drawn value is the same.
   */
  const escrever = (texto: string) => {
    c.rascunho = texto;
    const naTela = campo();
    if (naTela) naTela.value = texto;
  };

  const abrir = async () => {
    const vale = novaVez();
    const primeira = !c.assistente;
    // A person who was on another screen when a question failed has not read the reason yet: keep it.
    if (primeira || !haNovidade) c.erro = null;
    mostrar();
    const r = await porta.estado();
    if (!vale()) return;
    if (r.ok) c.assistente = r.data;
    // While a question waits, this error would look like the failure of the question.
    else if (!c.pensando) c.erro = r.motivo;
    if (primeira) mostrar();
    else desenharAqui();
  };

  const perguntar = async (texto: string) => {
    const { assistente, turnos: antes } = c;
    const pergunta = texto.trim();
    if (pergunta.length < PERGUNTA_MINIMA || c.pensando || !assistente?.ligado || assistente.restantes <= 0) return;
    c.turnos = [...antes, { role: 'user', content: pergunta }];
    c.pensando = true;
    c.erro = null;
    escrever('');
    mostrar();
    const r = await porta.perguntar(pergunta, antes);
    c.pensando = false;
    if (r.ok) {
      const { resposta, ...cota } = r.data;
      c.turnos = [...c.turnos, { role: 'assistant', content: resposta }];
      c.assistente = { ligado: true, ...cota };
      novaVez();
    } else {
      c.turnos = antes;
      c.erro = r.motivo;
      escrever(pergunta);
      if (r.codigo === COTA_ESGOTADA) {
        c.assistente = { ...assistente, restantes: 0 };
        novaVez();
      }
    }
    mostrar();
  };

  return {
    abrir,
    tela: (): PartesDaTela => ({
      corpo: telaAssistente(c, noComputador, loja()),
      titulo: 'Assistente',
      subtitulo: 'Só consulta · dados da sua loja',
      voltar: 'fechar-sub',
    }),
    clique: porNome<[arg?: string]>({
      'ia-sugestao': (texto = '') => perguntar(texto),
      'ia-tentar': abrir,
    }),
    enviar: (form: string, valor: Valor) => {
      if (form !== 'ia-pergunta') return false;
      void perguntar(valor('pergunta'));
      return true;
    },
    digitar: ({ value }: Campo, form: string) => {
      if (form !== 'ia-pergunta') return false;
      c.rascunho = value;
      return true;
    },
    montar: () => {
      if (!haNovidade || !aberta()) return;
      haNovidade = false;
      // Show the newest turn from its first line. A short one stays lower, for the page ends there.
      raiz.querySelector('.ia-conversa > :last-child')?.scrollIntoView();
      // On a phone the keyboard would cover what there is to read.
      if (noComputador) campo()?.focus({ preventScroll: true });
    },
  };
};
