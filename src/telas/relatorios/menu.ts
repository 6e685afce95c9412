/*
 * Opens the sheet that lists the reports and answers taps on its rows. The rows are built anew
 * each time `folha` runs, from the person's modules and from the openers handed in: a report
 * without its opener is shown as not there yet, and its tap arrives as `rl-breve` with the row's
 * id.
 */
import type { ContextoDoControle } from '../../casca/contrato';
import { porNome } from '../../kit/acoes';
import { recado } from '../../kit/aviso';
import type { Marcacao } from '../../kit/marcacao';
import { relatorioLigado } from '../../porta/funcoes';
import { folhaRelatorios, fraseEmBreve, relatoriosDoApp } from './menu-visoes';

type Abrir = (() => void) | undefined;

export type ContextoDoMenu = Pick<ContextoDoControle, 'casca' | 'desenhar' | 'ligada'> & {
  /** The reports that this connection to the store gives. */
  abrir: Readonly<Record<'resumo' | 'fluxo' | 'kardex', Abrir>>;
  /** Whether the app has screens for the store's modules. */
  temModulos: boolean;
  atualizarPainel(): unknown;
};

/** "Qual relatório?", and where its rows lead. */
export const criarMenuDosRelatorios = ({
  casca,
  desenhar,
  ligada,
  abrir,
  temModulos,
  atualizarPainel,
}: ContextoDoMenu) => ({
  abrir: () => {
    casca.folha = { t: 'relatorios' };
    casca.aviso = null;
    desenhar();
  },

  folha: (): Marcacao => {
    const { pessoa } = casca;
    // Without screens for the modules, the rows that depend on one get no action, whatever the
    // person may use.
    const modulos = temModulos ? (pessoa?.modulos ?? []) : [];
    const lista = relatoriosDoApp(modulos, !!abrir.fluxo, !!abrir.kardex, !!abrir.resumo);
    return folhaRelatorios(lista.filter(r => relatorioLigado(pessoa, r.id)));
  },

  clique: porNome<[arg?: string]>({
    'rl-resumo': () => ligada('rel.resumo') && abrir.resumo?.(),
    'rl-fluxo': () => ligada('rel.fluxoCaixa') && abrir.fluxo?.(),
    'rl-kardex': () => ligada('mais.kardex') && abrir.kardex?.(),
    'rl-caixa': () => {
      if (!ligada('inicio.caixas')) return;
      // This row has no report screen: it leads to the home tab, closing what lay over it, and
      // draws before the panel is asked to update.
      Object.assign(casca, { aba: 'inicio', sub: null, folha: null, aviso: null });
      desenhar();
      atualizarPainel();
    },
    'rl-breve': id => {
      casca.folha = null;
      casca.aviso = recado(fraseEmBreve(id));
      desenhar();
    },
  }),
});
