import type { ContextoDoControle } from '../../casca/contrato';
import { naoDeu } from '../../kit/aviso';
import { mudando } from '../../kit/em-dia';
import { criarComAprovacao } from '../../porta/com-aprovacao';
import { criarComoVisto } from '../../porta/como-visto';
import { dadosDe, type Recusa, type ResultadoDaPorta } from '../../porta/resultado';
import { criarSemRepetir } from '../../porta/sem-repetir';
import type { DetalheDaPromocao, PortaDasPromocoes, ResultadoDaAlteracao } from './contrato';
import { mudaram } from './edicao';
import type { FolhaDeAprovacao, PassoDaEdicao, PassoDaLoja, PassoDoDetalhe, TelaDasPromocoesDaLoja } from './estado';

type Contexto = Pick<ContextoDoControle, 'casca' | 'desenhar'> & { porta: PortaDasPromocoes };

const SEM_PEDIDO =
  'Sua função de promoções é "Com aprovação" e esta ligação ainda não pede a aprovação pelo App. Faça pela Dervona.';

/**
 * A change that the store has done. If its answer got lost and the app had to look, `agora` is the promotion by then.
 */
interface Feita {
  resultado: ResultadoDaAlteracao;
  agora?: DetalheDaPromocao;
}

interface Alteracao {
  tela: TelaDasPromocoesDaLoja;
  /** The step that was on the screen when the change was sent. */
  passo: PassoDaEdicao | PassoDoDetalhe;
  oQue: 'Editar' | 'Excluir';
  detalhe: DetalheDaPromocao;
  corpo: object;
  /** The facts of the promotion that must still be as the person saw them, or nothing is written. */
  base: readonly string[];
  /** Somebody else has changed some of these facts (`quais`): nothing is written, and the person sees how it is now. */
  mudou(agora: DetalheDaPromocao, quais: ReadonlyMap<string, string>): void;
  enviar(approvalId: string | undefined): Promise<ResultadoDaPorta<ResultadoDaAlteracao>>;
  /** What the promotion tells of this change; null when it was not done. `agora` is null when the promotion is gone. */
  conferir(agora: DetalheDaPromocao | null): ResultadoDaAlteracao | null;
  /** The store refuses the change, and the step that sent it is still on the screen to show why. */
  recusada(recusa: Recusa): void;
}

/**
 * Writes changes to the store's promotions. One at a time: the next one waits for the answer, also when the person has
 * left the screen. And none twice: a second removal would archive what the first one has ended, while its labels are
 * still to be taken down.
 */
export const criarAlterar = ({ casca, desenhar, porta }: Contexto, lerDetalhe: PortaDasPromocoes['detalhe']) => {
  const gravarComAprovacao = criarComAprovacao();
  const umaVez = criarSemRepetir<Feita>();
  const comoVisto = criarComoVisto();
  let enviando = false;

  const naFrente = (tela: TelaDasPromocoesDaLoja, passo: PassoDaLoja) => casca.sub === tela && tela.passo === passo;

  /** The promotion as it is now; null when the store no longer has it. */
  const procurar = async (promotionId: string) => {
    const r = await lerDetalhe(promotionId);
    return !r.ok && r.codigo === 'PROMOTION_NOT_FOUND' ? null : dadosDe(r);
  };

  const gravar = async <T>(escrita: () => Promise<T>): Promise<T> => {
    enviando = true;
    desenhar();
    const r = await mudando('promocoes', escrita());
    enviando = false;
    return r;
  };

  /**
   * Makes a change. Null when it was not done and the person was told why, or when they gave up waiting for the
   * manager.
   */
  const alterar = async (a: Alteracao): Promise<Feita | null> => {
    const { tela, passo, oQue, detalhe, corpo } = a;
    const { promotionId, code, name } = detalhe.promotion;
    const mudanca = JSON.stringify([oQue, promotionId, corpo]);
    const espera: { folha: FolhaDeAprovacao | null } = { folha: null };
    const pedir = porta.pedirAprovacao;
    tela.erro = null;
    const r = await gravarComAprovacao<Feita>({
      mudanca,
      // Only the store can tell whether this change needs an approval.
      precisa: false,
      pedir: pedir && (() => pedir('promocoes', `${oQue} ${code} — ${name}`)),
      aguardando: () => {
        espera.folha = { estado: 'PEDINDO', erro: null };
        tela.aprovacao = espera.folha;
        desenhar();
      },
      aberta: () => naFrente(tela, passo) && tela.aprovacao === espera.folha,
      gravar: async approvalId => {
        espera.folha = null;
        tela.aprovacao = null;
        return gravar(() =>
          umaVez({
            assunto: JSON.stringify([oQue, promotionId]),
            enviar: async () => {
              const r = await comoVisto({
                assunto: mudanca,
                vista: detalhe,
                base: agora => [...mudaram(a.base, detalhe, agora)],
                reler: () => lerDetalhe(promotionId),
                mudou: agora => {
                  const quais = mudaram(a.base, detalhe, agora);
                  a.mudou(agora, quais);
                  return `Esta promoção mudou: agora ${[...quais.values()].join(', ')}. Confira antes de continuar.`;
                },
                enviar: () => a.enviar(approvalId),
              });
              return r.ok ? { ok: true, data: { resultado: r.data } } : r;
            },
            conferir: async () => {
              const agora = await procurar(promotionId);
              const resultado = a.conferir(agora);
              return resultado && { resultado, ...(agora && { agora }) };
            },
          }),
        );
      },
      frases: { semPedido: SEM_PEDIDO, negada: '' },
    });
    if (!r) return null;
    if (r.ok) return r.data;
    // Somebody else has deleted the promotion.
    if (r.codigo === 'PROMOTION_NOT_FOUND' && naFrente(tela, passo)) tela.passo = { t: 'lista' };
    if (espera.folha) Object.assign(espera.folha, { estado: 'RECUSADO', erro: r.motivo || null });
    else if (naFrente(tela, passo)) a.recusada(r);
    else casca.aviso = naoDeu(`${code}: ${r.motivo}`);
    desenhar();
    return null;
  };

  return {
    alterar,
    gravar,
    naFrente,
    enviando: () => enviando,
  };
};
