import './assistente.css';
import type { Campo, ContextoDoControle, PartesDaTela, Valor } from '../../casca/contrato';
import { porNome } from '../../kit/acoes';
import { criarVez } from '../../kit/vez';
import { telaAssistente } from './assistente-visoes';
import { COTA_ESGOTADA, type PortaDoAssistente } from './contrato';
import type { Conversa } from './estado';

export type ContextoDoAssistente = Pick<ContextoDoControle, 'estado' | 'desenhar' | 'opcoes' | 'raiz'> & {
  porta: PortaDoAssistente;
  /** The open store's name, for who has several. */
  loja(): string | null;
};

const PERGUNTA_MINIMA = 3;

const conversaVazia = (): Conversa => ({ turnos: [], assistente: null, pensando: false, erro: null, rascunho: '' });

/** The owner asks, and reads short answers. */
export const criarControleAssistente = ({ estado, desenhar, opcoes, raiz, porta, loja }: ContextoDoAssistente) => {
  const c = conversaVazia();
  /** What an answer tells of the quota is newer than whatever was asked before it came. */
  const novaVez = criarVez();
  /** Something that the person has not seen yet: the next drawing of this screen brings it into view. */
  let haNovidade = false;

  const noComputador = opcoes.computador === true;
  const aberta = () => estado.sub?.t === 'assistente';
  const campo = () => raiz.querySelector<HTMLTextAreaElement>('[data-form="ia-pergunta"] textarea');

  /** An answer may come while the person is elsewhere: there nothing moves for it. */
  const desenharAqui = () => {
    if (aberta()) desenhar();
  };
  const mostrar = () => {
    haNovidade = true;
    desenharAqui();
  };

  /** Into the field as well: a redraw leaves there what was typed, unless the screen drew it before. */
  const escrever = (texto: string) => {
    c.rascunho = texto;
    const naTela = campo();
    if (naTela) naTela.value = texto;
  };

  const abrir = async () => {
    const vale = novaVez();
    const primeira = !c.assistente;
    // Who was elsewhere when a question failed has yet to read why.
    if (primeira || !haNovidade) c.erro = null;
    mostrar();
    const r = await porta.estado();
    if (!vale()) return;
    if (r.ok) c.assistente = r.data;
    // Beside a question that waits this would read as its failure.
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
      // From its first line; the page ends before a short one reaches the top.
      raiz.querySelector('.ia-conversa > :last-child')?.scrollIntoView();
      // On a phone the keyboard would cover what there is to read.
      if (noComputador) campo()?.focus({ preventScroll: true });
    },
  };
};
