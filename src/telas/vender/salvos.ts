import type { ContextoDoControle } from '../../casca/contrato';
import { type Aviso, deuCerto, naoDeu } from '../../kit/aviso';
import { umDe } from '../../kit/um-de';
import { aoLerDeNovo, depoisDeLer } from '../../porta/consulta';
import type { Orcamento } from '../../porta/orcamento';
import { comoResultado } from '../../porta/resultado';
import type { PortaDoVender } from './contrato';
import { FILTROS, type FolhaDoCancelar, type TelaDoSalvo, type TelaDosMeus } from './estado';
import { podeCancelar } from './situacao';

type Contexto = Pick<ContextoDoControle, 'casca' | 'desenhar'> & {
  porta: Pick<PortaDoVender, 'meusOrcamentos' | 'orcamento' | 'cancelarOrcamento'>;
  preparar(s: TelaDoSalvo): Promise<void>;
};

const ehFiltro = umDe(...FILTROS);
const CANCELADO = 'Cancelado. Fica no histórico com o motivo; o caixa não traz mais este orçamento.';

/** The quotes that the store keeps: the person's list, the screen of one quote, and cancelling it. */
export const criarSalvos = ({ casca, desenhar, porta, preparar }: Contexto) => {
  const salvo = () => (casca.sub?.t === 'orc-salvo' ? casca.sub : null);
  const meus = () => (casca.sub?.t === 'orc-meus' ? casca.sub : null);
  /** The person's list, if it is open, or if the open quote was chosen there. */
  const osMeus = () => meus() ?? salvo()?.volta;

  const abrirSalvo = (q: Orcamento, novo: boolean, aviso: Aviso | null = null) => {
    const tela: TelaDoSalvo = { t: 'orc-salvo', q, novo, pdf: 'fazendo', compartilhando: false };
    const volta = osMeus();
    if (volta) tela.volta = volta;
    // A sheet that the person has opened while waiting stays over it.
    casca.sub = tela;
    casca.aviso = aviso;
    desenhar();
    void preparar(tela);
  };

  /** Puts a quote that was just saved or cancelled into the list, without reading the list again. */
  const listar = (q: Orcamento) => {
    const lista = osMeus()?.lista;
    if (lista?.fase !== 'pronta') return;
    const esta = (o: Orcamento) => o.quoteId === q.quoteId;
    lista.dados = lista.dados.some(esta) ? lista.dados.map(o => (esta(o) ? q : o)) : [q, ...lista.dados];
  };

  /** Somebody who comes back from a quote finds the list where they left it, while it is read again. */
  const abrirMeus = async () => {
    const { lista = { fase: 'buscando' }, filtro = 'VALIDOS' } = meus() ?? {};
    const tela: TelaDosMeus = salvo()?.volta ?? { t: 'orc-meus', lista, filtro, abrindo: null };
    tela.lista = aoLerDeNovo(tela.lista);
    casca.sub = tela;
    casca.folha = null;
    casca.aviso = null;
    desenhar();
    const r = await comoResultado(porta.meusOrcamentos());
    tela.lista = depoisDeLer(tela.lista, r);
    if (casca.sub === tela) desenhar();
  };

  const abrir = async (quoteId: string) => {
    const tela = meus();
    if (!tela || tela.abrindo) return;
    tela.abrindo = quoteId;
    casca.aviso = null;
    desenhar();
    const r = await porta.orcamento(quoteId);
    tela.abrindo = null;
    if (casca.sub !== tela) return;
    if (r.ok) return abrirSalvo(r.data, false);
    casca.aviso = naoDeu(r.motivo);
    desenhar();
  };

  /**
   * If the cancel does not succeed, the quote is read again: the answer may be lost and the quote cancelled, or it was
   * refused because the quote has changed.
   */
  const cancelar = async (f: FolhaDoCancelar, motivo: string) => {
    f.enviando = true;
    f.erro = null;
    desenhar();
    const { quoteId, number } = f.q;
    const r = await porta.cancelarOrcamento(quoteId, motivo);
    const agora = r.ok ? r : await porta.orcamento(quoteId);
    f.enviando = false;
    if (agora.ok) f.q = agora.data;
    const aberta = casca.folha === f;
    const dizer = (texto: string) => (aberta ? texto : `${number}: ${texto}`);
    const recusa = r.ok || f.q.state === 'CANCELLED' ? null : r.motivo;

    const cartao = salvo();
    if (cartao?.q.quoteId === quoteId) cartao.q = f.q;
    listar(f.q);
    if (aberta && recusa && podeCancelar(f.q)) {
      f.erro = recusa;
      return desenhar();
    }
    if (aberta) casca.folha = null;
    if (aberta && !recusa) return abrirSalvo(f.q, false, deuCerto(CANCELADO));
    casca.aviso = recusa ? naoDeu(dizer(recusa)) : deuCerto(dizer(CANCELADO));
    desenhar();
  };

  return {
    salvo,
    abrirSalvo,
    listar,
    abrirMeus: () => void abrirMeus(),
    abrir: (quoteId = '') => void abrir(quoteId),
    filtrar: (filtro?: string) => {
      const tela = meus();
      if (!tela || !ehFiltro(filtro)) return;
      tela.filtro = filtro;
      desenhar();
    },
    abrirCancelar: () => {
      const tela = salvo();
      if (!tela || !podeCancelar(tela.q)) return;
      casca.folha = { t: 'orc-cancelar', q: tela.q, erro: null, enviando: false };
      desenhar();
    },
    enviarCancelar: (motivo: string) => {
      const f = casca.folha?.t === 'orc-cancelar' ? casca.folha : null;
      if (!f || f.enviando) return;
      if (motivo.trim().length >= 3) return void cancelar(f, motivo);
      f.erro = 'Diga o motivo do cancelamento.';
      desenhar();
    },
  };
};
