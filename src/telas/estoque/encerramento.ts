import type { ContextoDoControle } from '../../casca/contrato';
import { deuCerto } from '../../kit/aviso';
import { FalhaDaLoja, talvezFeita } from '../../porta/resultado';
import { contagemDe, type PortaDoEstoque, type Setor } from './contrato';
import type { EstadoDaContagem } from './estado';
import type { criarLeitura } from './leitura';
import type { SetorAtual } from './setor-atual';

type Contexto = Pick<ContextoDoControle, 'casca' | 'desenhar'> & {
  porta: Pick<PortaDoEstoque, 'encerrarSetor'>;
  contagem(): EstadoDaContagem | null;
  leitura: ReturnType<typeof criarLeitura>;
  setorAtual: Pick<SetorAtual, 'encerrando' | 'largar'>;
};

/** Handing a count in: whole, or not at all. */
export const criarEncerramento = ({ casca, desenhar, porta, contagem, leitura, setorAtual }: Contexto) => {
  /** Counts that the store was asked to close, without an answer. */
  const talvezEncerradas = new Set<string>();

  /** A count that the store calls closed already was closed by an earlier try, if the answer to that one got lost. */
  const encerrarNaLoja = async (setor: Setor) => {
    const contagem = contagemDe(setor);
    try {
      await porta.encerrarSetor?.(setor);
    } catch (falha) {
      const fechada = falha instanceof FalhaDaLoja && falha.reason === 'COUNT_NOT_OPEN';
      if (fechada && talvezEncerradas.has(contagem)) return;
      if (talvezFeita(falha)) talvezEncerradas.add(contagem);
      throw falha;
    }
  };

  return (c: EstadoDaContagem) =>
    leitura.ocupar(c, 'enviando', async () => {
      // Noted before the store is asked: if the page ends meanwhile, it keeps no more notes, and the next page would
      // take the count for open.
      setorAtual.encerrando(c.setor, true);
      try {
        await leitura.lerTudo(c);
        await encerrarNaLoja(c.setor);
      } catch (falha) {
        setorAtual.encerrando(c.setor, talvezEncerradas.has(contagemDe(c.setor)));
        throw falha;
      }
      setorAtual.largar(c.setor);
      // The person may have left this screen and opened the same count again.
      const aberta = contagem();
      const tela = aberta?.modo === c.modo && contagemDe(aberta.setor) === contagemDe(c.setor) ? aberta : c;
      // Codes were read while the store was closing the count, and are not in it: the screen stays open and lists them.
      if (tela.fila.length) return;
      // Codes that the store does not know are forgotten with the count.
      for (const linha of c.devidas.todas()) if (linha.onde === 'desconhecida') c.devidas.tirar(linha);
      if (tela === aberta) {
        casca.sub = null;
        casca.folha = null;
      }
      casca.aviso = deuCerto('Sua contagem foi enviada. O inventário continua aberto; quem fecha é a Dervona.');
      desenhar();
    });
};
