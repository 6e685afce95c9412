import '../estilos/computador.css';
import type { Marcacao } from '../kit/marcacao';
import { criarTeclado } from '../pagina/teclado';
import type { Casca } from './casca';
import type { TelaDeDentro } from './contrato';
import type { Controles } from './controles';
import { ATALHOS_DAS_ABAS, ATALHOS_TODAS, atalhosPadrao, LARGAS, type Larga } from './largas';
import { lerNoComputador } from './leituras';
import { gruposDoMenu } from './menu';
import type { OpcoesDaMoldura } from './moldura';
import { molduraLarga } from './moldura-larga';
import { porCima } from './por-cima';
import { criarTeclaDaLoja } from './tecla-da-loja';
import { entradaAcesa } from './telas';

/** The frame of a wide window, its keys and its barcode reader. */
export interface Computador {
  /** `flutua` draws what floats over the screen: the toast and, if it is asked for, the open sheet. */
  tela(o: OpcoesDaMoldura, flutua: (comFolha: boolean) => Marcacao): Marcacao;
  tecla(e: KeyboardEvent): void;
  ler(codigo: string): void;
}

/** Tells the compiler that the record fits the row of its own `t`. */
const arranjo = <T extends TelaDeDentro['t']>(t: T, k: Controles, sub: Extract<TelaDeDentro, { t: T }>, c: Casca) =>
  LARGAS[t]?.(k, sub, c);

/** A choice closes the narrow menu (computador.css) until mouse or focus moves in it again. */
const fecharMenuEscolhido = (raiz: HTMLElement) => {
  const noMenu = ({ target }: Event) => target instanceof Element && target.closest('.lateral button') !== null;
  const escolheu = (sim: boolean) => raiz.toggleAttribute('data-escolheu', sim);
  raiz.addEventListener('click', e => escolheu(noMenu(e)));
  for (const gesto of ['pointermove', 'focusin']) raiz.addEventListener(gesto, e => noMenu(e) && escolheu(false));
};

export const criarComputador = (c: Casca): Computador => {
  const { estado } = c;
  fecharMenuEscolhido(c.raiz);

  const larga = (): Larga => {
    const { aba, sub } = estado;
    const k = c.dentro?.controles;
    if (!sub && aba === 'inicio' && k?.lojas.todas()) return { atalhos: ATALHOS_TODAS };
    if (!sub) return { atalhos: ATALHOS_DAS_ABAS[aba] ?? atalhosPadrao(c) };
    return (k && arranjo(sub.t, k, sub, c)) ?? { atalhos: atalhosPadrao(c) };
  };
  const teclaDaLoja = criarTeclaDaLoja(c);
  const teclado = criarTeclado(
    c.raiz,
    (sentido, passo) => !porCima(estado) && (c.dentro?.todos().some(k => k.seta?.(sentido, passo)) ?? false),
  );

  return {
    tela: (o, flutua) => {
      const { aba, painel, pessoa, sub } = estado;
      const { atalhos, corpo, larga: inteira, painel: lado, folhaNoPainel, titulo, subtitulo, voltar } = larga();
      const noInicio = !sub && aba === 'inicio';
      return molduraLarga({
        ...o,
        voltar: voltar ?? o.voltar,
        // A screen with a body of its own for wide windows shows its steps side by side: here they are one place.
        lugar: corpo === undefined ? o.lugar : undefined,
        // The store's name stands at the left already, and so does the person's.
        titulo: titulo ?? (noInicio ? 'Início' : o.titulo),
        subtitulo: subtitulo ?? (sub || noInicio ? o.subtitulo : ''),
        loja: painel?.loja ?? pessoa?.loja ?? '',
        pessoa: pessoa ? `${pessoa.nome} · ${pessoa.perfil}` : '',
        menu: gruposDoMenu(c),
        ativo: entradaAcesa(c),
        atalhos,
        corpo: corpo ?? o.corpo,
        larga: corpo !== undefined || inteira === true,
        painel: lado,
        extra: flutua(!folhaNoPainel),
      });
    },
    tecla: e => {
      teclaDaLoja(e);
      teclado(e);
    },
    ler: codigo => lerNoComputador(c, codigo),
  };
};
