/*
 * Loads the sectors into `casca.sub`, asks the store to start the chosen one and hands it to
 * `abrir`. The screen object made by `escolher` doubles as a token: after a wait, the code goes on
 * only while `casca.sub` is still that object, so a late answer cannot disturb another screen. A
 * lone sector that is not closed skips the choice.
 */
import type { ContextoDoControle } from '../../casca/contrato';
import { naoDeu } from '../../kit/aviso';
import { fraseDaFalha } from '../../porta/resultado';
import type { PortaDoEstoque, Setor } from './contrato';
import type { EscolhaDoSetor } from './estado';

export const SEM_CONFIRMACAO = 'Não foi possível confirmar a operação. Tente novamente.';

type Contexto = Pick<ContextoDoControle, 'casca' | 'desenhar'> & {
  porta: Pick<PortaDoEstoque, 'setores' | 'iniciarSetor'>;
  podeContar(): boolean;
  abrir(setor: Setor): void;
};

/** A store that counts its whole stock as one place has nothing to choose from. */
export const setorUnico = (lista: readonly Setor[]): Setor | null => {
  const [unico, outro] = lista;
  return unico && !outro && unico.situacao !== 'ENCERRADO' ? unico : null;
};

/** The choice of the sector to count. */
export const criarSetores = ({ casca, desenhar, porta, podeContar, abrir }: Contexto) => {
  const falhou = (falha: unknown) => {
    casca.aviso = naoDeu(fraseDaFalha(falha, SEM_CONFIRMACAO));
    desenhar();
  };

  const iniciar = async (tela: EscolhaDoSetor, setor: Setor) => {
    // `abrindo` is set before the wait, so a second tap does nothing until a failure clears it.
    if (tela.abrindo) return;
    tela.abrindo = setor.id;
    desenhar();
    try {
      // Without `iniciarSetor`, or when it answers nothing, the sector opens as it was listed.
      const iniciado = (await porta.iniciarSetor?.(setor)) ?? setor;
      if (casca.sub === tela) abrir(iniciado);
    } catch (falha) {
      if (casca.sub !== tela) return;
      tela.abrindo = null;
      falhou(falha);
    }
  };

  return {
    escolher: async () => {
      if (!podeContar()) {
        casca.aviso = naoDeu('Seu acesso permite conferir preços. Contar exige a permissão de contagem.');
        return desenhar();
      }
      const tela: EscolhaDoSetor = { t: 'setores', lista: { fase: 'buscando' }, abrindo: null };
      casca.sub = tela;
      casca.folha = null;
      casca.aviso = null;
      desenhar();
      try {
        const lista = await porta.setores();
        if (casca.sub !== tela) return;
        const unico = setorUnico(lista);
        if (unico) await iniciar(tela, unico);
        // `iniciar` handles its own failure and leaves this screen in place: the list is then
        // shown, so that the person can try again.
        if (casca.sub !== tela) return;
        tela.lista = { fase: 'pronta', dados: lista };
      } catch (falha) {
        if (casca.sub !== tela) return;
        tela.lista = { fase: 'falhou', motivo: fraseDaFalha(falha, SEM_CONFIRMACAO) };
      }
      desenhar();
    },
    iniciarPorId: (id: string | undefined) => {
      const tela = casca.sub?.t === 'setores' ? casca.sub : null;
      const setor = tela?.lista.fase === 'pronta' && tela.lista.dados.find(s => s.id === id);
      if (tela && setor) void iniciar(tela, setor);
    },
  };
};
