import type { Campo, ContextoDoControle, PartesDaTela } from '../../casca/contrato';
import { porNome } from '../../kit/acoes';
import { deuCerto, naoDeu } from '../../kit/aviso';
import { diaLocal } from '../../kit/dia';
import { html } from '../../kit/marcacao';
import { criarVez } from '../../kit/vez';
import { criarComAprovacao } from '../../porta/com-aprovacao';
import type { ResultadoDaPorta } from '../../porta/resultado';
import { criarSemRepetir } from '../../porta/sem-repetir';
import { doCodigo } from './busca';
import {
  type DetalheDaPromocao,
  MEIOS,
  type MeioDeAnuncio,
  type PortaDasPromocoes,
  type ProdutoDaPromocao,
  type ResultadoDaAlteracao,
} from './contrato';
import { marcado } from './desconto';
import {
  edicaoFeita,
  escreverMotivo,
  exclusaoFeita,
  fraseDaAlteracao,
  motivoCompleto,
  motivoDaExclusao,
  mudancasDaEdicao,
  podeNaPromocao,
  rascunhoDaEdicao,
  semMotivo,
} from './edicao';
import { telaEditarLoja } from './editar-visoes';
import type {
  EscolhaDoMotivo,
  FolhaDeAprovacao,
  PassoDaEdicao,
  PassoDaLoja,
  PassoDoDetalhe,
  TelaDasPromocoesDaLoja,
} from './estado';
import { foraDaPromocao } from './linhas';
import { folhaDaExclusao, folhaDoMotivo, SITUACAO, telaDetalheLoja, telaFeitaLoja, telaListaLoja } from './loja-visoes';
import { dadosDe } from './salvar';
import { folhaAprovacao } from './validade-visoes';

type Contexto = Pick<ContextoDoControle, 'estado' | 'agora' | 'desenhar' | 'raiz'> & { porta: PortaDasPromocoes };

const SEM_PEDIDO =
  'Sua função de promoções é "Com aprovação" e esta ligação ainda não pede a aprovação pelo App. Faça pela Dervona.';
const FRASES_DA_APROVACAO = {
  pedindo: html`O pedido está no Aprovar.`,
  recusado: html`Nada foi alterado.`,
  fechar: html`pl-fechar-folha`,
};

/** A change that is done; found by asking, it comes with the promotion as it is since. */
interface Feita {
  resultado: ResultadoDaAlteracao;
  agora?: DetalheDaPromocao;
}

interface Alteracao {
  tela: TelaDasPromocoesDaLoja;
  passo: PassoDaEdicao | PassoDoDetalhe;
  oQue: 'Editar' | 'Excluir';
  detalhe: DetalheDaPromocao;
  corpo: object;
  enviar(approvalId: string | undefined): Promise<ResultadoDaPorta<ResultadoDaAlteracao>>;
  conferir(agora: DetalheDaPromocao | null): ResultadoDaAlteracao | null;
}

const ehMeio = (texto: string | undefined): texto is MeioDeAnuncio => MEIOS.some(m => m === texto);

/** The store's promotions: what runs, its correction and its end. */
export const criarPromocoesDaLoja = ({ estado: casca, agora, desenhar, raiz, porta }: Contexto) => {
  const gravarComAprovacao = criarComAprovacao({ estado: casca });
  const alterarUmaVez = criarSemRepetir<Feita>();
  const novaLeitura = criarVez();
  const novaBusca = criarVez();
  const novaPessoa = criarVez();
  let daPessoa = novaPessoa();
  /** One write at a time, also when its screen was left. */
  let enviando = false;

  const aberta = () => (casca.sub?.t === 'promocoes-loja' ? casca.sub : null);
  const naFrente = (tela: TelaDasPromocoesDaLoja, passo: PassoDaLoja) => casca.sub === tela && tela.passo === passo;
  const detalheAberto = () => {
    const passo = aberta()?.passo;
    return passo?.t === 'detalhe' && passo.detalhe.fase === 'pronta' ? { passo, dados: passo.detalhe.dados } : null;
  };
  const edicaoAberta = () => {
    const passo = aberta()?.passo;
    return passo?.t === 'editar' ? passo : null;
  };
  /** The reason that is being chosen, for a correction or for an end. */
  const motivoAberto = () => edicaoAberta()?.rascunho.motivo ?? detalheAberto()?.passo.excluir ?? null;

  const mostrar = (passo: PassoDaLoja) => {
    const tela = aberta();
    if (tela) Object.assign(tela, { passo, erro: null });
    desenhar();
  };
  const mudarMotivo = (mudanca: Partial<EscolhaDoMotivo>) => {
    const [tela, motivo] = [aberta(), motivoAberto()];
    if (tela && motivo) {
      Object.assign(motivo, mudanca);
      tela.erro = null;
    }
    desenhar();
  };

  // ---- reading ----

  const carregar = async (tela: TelaDasPromocoesDaLoja) => {
    const vale = novaLeitura();
    if (tela.lista.fase !== 'pronta') tela.lista = { fase: 'buscando' };
    desenhar();
    const r = await porta.listar();
    if (!vale()) return;
    if (r.ok) tela.lista = { fase: 'pronta', dados: r.data };
    // Of an earlier answer the rows stay.
    else if (tela.lista.fase !== 'pronta') tela.lista = { fase: 'falhou', motivo: r.motivo };
    desenhar();
  };

  /** After a change, wherever the person is by now. */
  const lerDeNovo = () => {
    const tela = aberta();
    if (tela) void carregar(tela);
    else desenhar();
  };

  const ver = async (promotionId: string) => {
    const passo: PassoDoDetalhe = { t: 'detalhe', promotionId, detalhe: { fase: 'buscando' }, excluir: null };
    mostrar(passo);
    const r = await porta.detalhe(promotionId);
    passo.detalhe = r.ok ? { fase: 'pronta', dados: r.data } : { fase: 'falhou', motivo: r.motivo };
    desenhar();
  };

  // ---- writing ----

  const lerDetalhe = async (promotionId: string) => {
    const r = await porta.detalhe(promotionId);
    return !r.ok && r.codigo === 'PROMOTION_NOT_FOUND' ? null : dadosDe(r);
  };

  const acabar = (
    tela: TelaDasPromocoesDaLoja,
    passo: PassoDaLoja,
    frase: string,
    r: ResultadoDaAlteracao,
    id: string,
  ) => {
    const { correctionId, media } = r;
    const anuncios =
      correctionId && media.length ? { promotionId: id, correctionId, meios: media, estado: new Map() } : null;
    if (naFrente(tela, passo)) mostrar({ t: 'feita', frase, anuncios });
    else casca.aviso = deuCerto(frase);
    lerDeNovo();
  };

  /** Null: not done, and told; or nobody waits for it any more. */
  const alterar = async (a: Alteracao): Promise<Feita | null> => {
    const { tela, passo, oQue, detalhe, corpo } = a;
    const { promotionId, code, name } = detalhe.promotion;
    const suaVez = daPessoa;
    const espera: { folha: FolhaDeAprovacao | null } = { folha: null };
    const pedir = porta.pedirAprovacao;
    tela.erro = null;
    const r = await gravarComAprovacao({
      mudanca: JSON.stringify([oQue, promotionId, corpo]),
      // Whether this change needs one only the store can tell.
      precisa: false,
      pedir: pedir && (() => pedir('promocoes', `${oQue} ${code} — ${name}`)),
      aguardando: () => {
        enviando = false;
        espera.folha = { t: 'aprovacao', estado: 'PEDINDO', erro: null };
        tela.aprovacao = espera.folha;
        desenhar();
      },
      aberta: () => naFrente(tela, passo) && tela.aprovacao === espera.folha,
      gravar: approvalId => {
        espera.folha = null;
        tela.aprovacao = null;
        enviando = true;
        desenhar();
        return alterarUmaVez({
          assunto: `${casca.pessoa?.nome} ${oQue} ${promotionId}`,
          enviar: async () => {
            const r = await a.enviar(approvalId);
            return r.ok ? { ok: true, data: { resultado: r.data } } : r;
          },
          conferir: async () => {
            const agora = await lerDetalhe(promotionId);
            const resultado = a.conferir(agora);
            return resultado && { resultado, ...(agora && { agora }) };
          },
        });
      },
      frases: { semPedido: SEM_PEDIDO, negada: '' },
    });
    if (!r || !suaVez()) return null;
    enviando = false;
    if (r.ok) return r.data;
    if (espera.folha) Object.assign(espera.folha, { estado: 'RECUSADO', erro: r.motivo || null });
    else if (!naFrente(tela, passo)) casca.aviso = naoDeu(r.motivo);
    else if (passo.t === 'editar') recusada(tela, passo, r.codigo, r.motivo);
    else tela.erro = r.motivo;
    desenhar();
    return null;
  };

  /** What the store asks for is asked of the person. */
  const recusada = (tela: TelaDasPromocoesDaLoja, passo: PassoDaEdicao, codigo: string | undefined, motivo: string) => {
    const { rascunho } = passo;
    const mudancas = mudancasDaEdicao(passo.detalhe, rascunho);
    if (codigo === 'REASON_REQUIRED' && !rascunho.motivo && mudancas.erro === null)
      rascunho.motivo = semMotivo(mudancas.perguntaEtiqueta);
    else {
      if (codigo === 'BELOW_COST') rascunho.pedeCiencia = true;
      tela.erro = motivo;
    }
  };

  const salvar = async (passo: PassoDaEdicao): Promise<void> => {
    const tela = aberta();
    if (!tela || enviando || tela.aprovacao) return;
    const { detalhe, rascunho } = passo;
    const mudancas = mudancasDaEdicao(detalhe, rascunho);
    if (mudancas.erro !== null) {
      tela.erro = mudancas.erro;
      return desenhar();
    }
    const { promotionId } = detalhe.promotion;
    if (!Object.keys(mudancas.corpo).length) return voltarAoDetalhe(passo);
    const corpo = {
      ...mudancas.corpo,
      ...(rascunho.ciencia && { belowCost: true as const }),
      ...(rascunho.motivo && escreverMotivo(rascunho.motivo)),
    };
    const feita = await alterar({
      tela,
      passo,
      oQue: 'Editar',
      detalhe,
      corpo,
      enviar: approvalId => porta.editar(promotionId, corpo, approvalId),
      conferir: agora => agora && edicaoFeita(detalhe, agora, corpo),
    });
    if (!feita) return;
    // An earlier try was done, and the person has changed more since: that is still to be sent.
    if (feita.agora && naFrente(tela, passo)) {
      passo.detalhe = feita.agora;
      const resto = mudancasDaEdicao(feita.agora, rascunho);
      if (resto.erro !== null || Object.keys(resto.corpo).length) return salvar(passo);
    }
    const frase = fraseDaAlteracao(detalhe.promotion, feita.resultado, corpo.items !== undefined);
    acabar(tela, passo, frase, feita.resultado, promotionId);
  };

  const excluir = async () => {
    const [tela, aberto] = [aberta(), detalheAberto()];
    const motivo = aberto?.passo.excluir;
    if (!tela || !aberto || !motivo || enviando || tela.aprovacao) return;
    const { passo, dados } = aberto;
    const { promotion } = dados;
    const ativa = promotion.status === 'ATIVA';
    if (ativa && !motivoCompleto(motivo)) return;
    const corpo = ativa ? escreverMotivo(motivo) : {};
    const feita = await alterar({
      tela,
      passo,
      oQue: 'Excluir',
      detalhe: dados,
      corpo,
      enviar: approvalId => porta.excluir(promotion.promotionId, corpo, approvalId),
      conferir: agora => exclusaoFeita(dados, agora),
    });
    if (!feita) return;
    acabar(tela, passo, fraseDaAlteracao(promotion, feita.resultado, false), feita.resultado, promotion.promotionId);
  };

  const conferirAnuncios = async () => {
    const tela = aberta();
    const passo = tela?.passo;
    if (!tela || passo?.t !== 'feita' || !passo.anuncios?.estado.size || enviando) return;
    const { promotionId, correctionId, estado } = passo.anuncios;
    const suaVez = daPessoa;
    enviando = true;
    tela.erro = null;
    desenhar();
    const checked = [...estado].map(([medium, state]) => ({ medium, state }));
    const r = await porta.conferirAnuncios(promotionId, correctionId, { checked });
    if (!suaVez()) return;
    enviando = false;
    if (r.ok) passo.anuncios = null;
    if (!naFrente(tela, passo)) casca.aviso = r.ok ? deuCerto('Anúncios conferidos.') : naoDeu(r.motivo);
    else if (!r.ok) tela.erro = r.motivo;
    if (r.ok) lerDeNovo();
    else desenhar();
  };

  // ---- the edit's own steps ----

  const voltarAoDetalhe = ({ detalhe }: PassoDaEdicao) =>
    mostrar({
      t: 'detalhe',
      promotionId: detalhe.promotion.promotionId,
      detalhe: { fase: 'pronta', dados: detalhe },
      excluir: null,
    });

  /** Why a product cannot enter; null where it can. */
  const porQueNaoEntra = (
    { detalhe, rascunho }: PassoDaEdicao,
    achados: readonly ProdutoDaPromocao[],
    achado: ProdutoDaPromocao | undefined,
  ): string | null => {
    if (!achado)
      return achados.length
        ? 'Mais de um produto com esse texto: digite o código ou o EAN.'
        : 'Produto não encontrado.';
    const fora = foraDaPromocao(achado);
    if (fora === 'pesável') return 'Pesável fica fora desta etapa da promoção.';
    if (fora) return 'Sem preço de venda: defina o preço na ficha antes.';
    const jaEsta = [...detalhe.items, ...rascunho.incluir].some(i => i.productId === achado.productId);
    return jaEsta ? 'Esse produto já está na promoção.' : null;
  };

  const incluir = async (passo: PassoDaEdicao) => {
    const { rascunho } = passo;
    const codigo = rascunho.codigo.trim();
    if (!codigo || enviando) return;
    const vale = novaBusca();
    const r = await porta.buscar(codigo);
    if (!vale() || edicaoAberta() !== passo) return;
    const achado = r.ok ? doCodigo(r.data, codigo) : undefined;
    rascunho.erroDoCodigo = r.ok ? porQueNaoEntra(passo, r.data, achado) : r.motivo;
    if (achado && !rascunho.erroDoCodigo) {
      Object.assign(rascunho, { incluir: [...rascunho.incluir, achado], codigo: '' });
      // Drawn empty before and after, it would keep what was typed.
      const campo = raiz.querySelector<HTMLInputElement>('[data-form="pr-ed"] [name="codigo"]');
      if (campo) campo.value = '';
    }
    desenhar();
  };

  const mudarRascunho = (mudanca: (passo: PassoDaEdicao) => void) => {
    const [tela, passo] = [aberta(), edicaoAberta()];
    if (!tela || !passo || enviando) return;
    mudanca(passo);
    tela.erro = null;
    desenhar();
  };

  const abrir = () => {
    if (casca.sub?.t !== 'promocoes') return;
    const tela: TelaDasPromocoesDaLoja = {
      t: 'promocoes-loja',
      volta: casca.sub,
      lista: { fase: 'buscando' },
      passo: { t: 'lista' },
      erro: null,
      aprovacao: null,
    };
    Object.assign(casca, { sub: tela, aviso: null });
    void carregar(tela);
  };

  const fecharFolha = () => {
    const tela = aberta();
    if (!tela) return;
    const edicao = edicaoAberta();
    const detalhe = detalheAberto();
    if (tela.aprovacao) tela.aprovacao = null;
    else if (edicao) edicao.rascunho.motivo = null;
    else if (detalhe) detalhe.passo.excluir = null;
    tela.erro = null;
    desenhar();
  };

  const acoes = porNome<[arg?: string]>({
    'pl-fechar': () => {
      const tela = aberta();
      if (tela) casca.sub = tela.volta;
      desenhar();
    },
    'pl-recarregar': () => {
      const tela = aberta();
      if (tela) void carregar(tela);
    },
    'pl-ver': id => id && void ver(id),
    'pl-voltar-lista': () => mostrar({ t: 'lista' }),
    'pl-editar': () => {
      const aberto = detalheAberto();
      if (!aberto || !podeNaPromocao(aberto.dados.promotion, aberto.dados.caller).editar) return;
      mostrar({ t: 'editar', detalhe: aberto.dados, rascunho: rascunhoDaEdicao(aberto.dados) });
    },
    'pl-editar-nao': () => {
      const passo = edicaoAberta();
      if (passo) voltarAoDetalhe(passo);
    },
    'pl-tirar': id =>
      id &&
      mudarRascunho(({ rascunho }) => {
        const tirar = new Set(rascunho.tirar);
        if (!tirar.delete(id)) tirar.add(id);
        rascunho.tirar = tirar;
      }),
    'pl-incluir': () => {
      const passo = edicaoAberta();
      if (passo) void incluir(passo);
    },
    'pl-desincluir': id =>
      mudarRascunho(({ rascunho }) => {
        rascunho.incluir = rascunho.incluir.filter(p => p.productId !== id);
      }),
    'pl-excluir': () => {
      const aberto = detalheAberto();
      const tela = aberta();
      if (!tela || !aberto || enviando) return;
      aberto.passo.excluir = motivoDaExclusao(aberto.dados);
      tela.erro = null;
      desenhar();
    },
    'pl-motivo': kind => kind && mudarMotivo({ kind }),
    'pl-retirada': retirada => (retirada === 'SIM' || retirada === 'NAO') && mudarMotivo({ retirada }),
    'pl-fechar-folha': fecharFolha,
    'pl-meio': arg => {
      const [meio, marca] = arg?.split('.') ?? [];
      const passo = aberta()?.passo;
      if (passo?.t !== 'feita' || !passo.anuncios || !ehMeio(meio) || enviando) return;
      if (marca !== 'CORRIGIDO' && marca !== 'NAO_USADO') return;
      const estado = new Map(passo.anuncios.estado);
      const antes = estado.get(meio);
      estado.delete(meio);
      if (antes !== marca) estado.set(meio, marca);
      passo.anuncios = { ...passo.anuncios, estado };
      desenhar();
    },
    'pl-meios-sim': conferirAnuncios,
  });

  const formularios = porNome<[]>({
    'pr-ed': () => {
      const passo = edicaoAberta();
      if (passo) void (passo.rascunho.codigo.trim() ? incluir(passo) : salvar(passo));
    },
    'pr-ed-motivo': () => {
      const passo = edicaoAberta();
      if (passo?.rascunho.motivo && motivoCompleto(passo.rascunho.motivo)) void salvar(passo);
    },
    'pr-exc': excluir,
  });

  return {
    abrir,
    clique: acoes,
    enviar: formularios,

    tela: ({ passo, lista, erro }: TelaDasPromocoesDaLoja): PartesDaTela => {
      switch (passo.t) {
        case 'lista':
          return {
            corpo: telaListaLoja(lista, diaLocal(agora())),
            titulo: 'Promoções',
            subtitulo: 'da loja',
            voltar: 'pl-fechar',
          };
        case 'detalhe': {
          const { promotionId, detalhe, excluir } = passo;
          const p = detalhe.fase === 'pronta' ? detalhe.dados.promotion : null;
          return {
            corpo: telaDetalheLoja(passo, excluir ? null : erro),
            lugar: promotionId,
            titulo: p?.code ?? 'Promoção',
            subtitulo: p ? SITUACAO[p.status].rotulo : '',
            voltar: 'pl-voltar-lista',
          };
        }
        case 'editar': {
          const { promotion: p } = passo.detalhe;
          return {
            corpo: telaEditarLoja(passo, passo.rascunho.motivo ? null : erro, enviando),
            lugar: `editar:${p.promotionId}`,
            titulo: `Editar ${p.code}`,
            subtitulo: SITUACAO[p.status].rotulo,
            voltar: 'pl-editar-nao',
          };
        }
        case 'feita':
          return {
            corpo: telaFeitaLoja(passo, erro, enviando),
            lugar: 'feita',
            titulo: 'Promoções',
            subtitulo: 'Feito',
            voltar: 'pl-voltar-lista',
          };
      }
    },

    folha: () => {
      const tela = aberta();
      if (!tela) return null;
      const { passo, erro, aprovacao } = tela;
      if (aprovacao) return folhaAprovacao(aprovacao, FRASES_DA_APROVACAO);
      if (passo.t === 'editar' && passo.rascunho.motivo)
        return folhaDoMotivo(passo.detalhe, passo.rascunho.motivo, erro, enviando);
      if (passo.t === 'detalhe' && passo.detalhe.fase === 'pronta' && passo.excluir)
        return folhaDaExclusao(passo.detalhe.dados, passo.excluir, erro, enviando);
      return null;
    },

    digitar: (campo: Campo, form: string) => {
      const { name, value } = campo;
      const motivo = motivoAberto();
      if (name === 'nota' && motivo) motivo.nota = value;
      const rascunho = edicaoAberta()?.rascunho;
      if (form !== 'pr-ed' || !rascunho) return;
      const [, id] = /^por:(.+)$/.exec(name) ?? [];
      if (id) rascunho.por = new Map(rascunho.por).set(id, value);
      else if (name === 'ciencia') rascunho.ciencia = marcado(campo);
      else if (name === 'nome' || name === 'codigo') rascunho[name] = value;
      // An emptied date leaves the day as it was.
      else if ((name === 'de' || name === 'ate') && value) rascunho[name] = value;
    },

    esquecer: () => {
      daPessoa = novaPessoa();
      enviando = false;
    },
  };
};
