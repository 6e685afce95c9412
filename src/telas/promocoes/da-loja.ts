/*
 * Builds the controller of the store's promotions screen: it opens the screen, answers clicks,
 * forms and typing, and returns the parts and the sheet to draw. The state is one mutable object
 * in casca.sub, whose passo says whether the list, one promotion, the edit form or a finished
 * change is shown. Handlers write into that object and then call desenhar, after which tela and
 * folha read it. Corrections and removals both run through alterar and end in acabar. Since
 * answers come late, the async functions keep the tela or passo they began with and check that it
 * still counts before they move the person on.
 */
import type { Campo, ContextoDoControle, PartesDaTela } from '../../casca/contrato';
import { porNome } from '../../kit/acoes';
import { deuCerto, naoDeu } from '../../kit/aviso';
import { diaLocal } from '../../kit/dia';
import { seNaoVir } from '../../kit/em-curso';
import { criarEmDia } from '../../kit/em-dia';
import { html } from '../../kit/marcacao';
import { criarVez } from '../../kit/vez';
import { aoLerDeNovo, depoisDeLer } from '../../porta/consulta';
import { criarAlterar } from './alterar';
import { folhaAprovacao } from './aprovacao-visoes';
import { largarCodigo } from './codigos-lidos';
import { MEIOS, type MeioDeAnuncio, type PortaDasPromocoes, type ResultadoDaAlteracao } from './contrato';
import { marcado } from './desconto';
import {
  BASE_DA_EXCLUSAO,
  baseDaEdicao,
  edicaoFeita,
  escreverMotivo,
  exclusaoFeita,
  fraseDaAlteracao,
  largarMudados,
  motivoCompleto,
  motivoDaExclusao,
  mudancasDaEdicao,
  podeNaPromocao,
  rascunhoDaEdicao,
  semMotivo,
} from './edicao';
import { telaEditarLoja } from './editar-visoes';
import type { EscolhaDoMotivo, PassoDaEdicao, PassoDaLoja, PassoDoDetalhe, TelaDasPromocoesDaLoja } from './estado';
import { criarIncluir } from './incluir';
import { telaDetalheLoja, telaFeitaLoja, telaListaLoja } from './loja-visoes';
import { folhaDaExclusao, folhaDoMotivo } from './motivo-visoes';
import { SITUACAO } from './textos';

type Contexto = Pick<ContextoDoControle, 'casca' | 'agora' | 'desenhar' | 'raiz'> & {
  porta: PortaDasPromocoes;
};

/**
 * The value of fechar is the name of the entry in acoes that runs fecharFolha. The two must stay
 * the same word, or the approval sheet names an action that is not there.
 */
const FRASES_DA_APROVACAO = {
  pedindo: html`O pedido está no Aprovar.`,
  recusado: html`Nada foi alterado.`,
  fechar: html`pl-fechar-folha`,
};

/**
 * Narrows a piece of a click's argument to one of MEIOS. Undefined and unknown words give false,
 * so marcarMeio drops them.
 */
const ehMeio = (texto: string | undefined): texto is MeioDeAnuncio => MEIOS.some(m => m === texto);

/** The store's promotions: the list, and the correction and removal of each. */
export const criarPromocoesDaLoja = (ctx: Contexto) => {
  const { casca, agora, desenhar, porta } = ctx;
  // Each kind of read has its own turn: the list, a row of the list, and the promotion on the
  // screen. With one shared turn, opening a promotion would make a list that is still loading
  // count as outdated.
  const novaLeitura = criarVez();
  const novaLinha = criarVez();
  const novoPasso = criarVez();

  // The state of this screen, or null when casca.sub holds another one. Ask again after an await
  // instead of keeping the answer, for the person may have left in the meantime.
  const aberta = () => (casca.sub?.t === 'promocoes-loja' ? casca.sub : null);

  /** Reads one promotion again, and also brings its row in the list up to date. */
  const lerDetalhe: PortaDasPromocoes['detalhe'] = async promotionId => {
    const vale = novaLinha();
    const r = await porta.detalhe(promotionId);
    const tela = aberta();
    // A failed read says nothing about the row, so the list stays as it is. PROMOTION_NOT_FOUND is
    // the one refusal that does tell something: the row has to go.
    if (vale() && tela?.lista.fase === 'pronta' && (r.ok || r.codigo === 'PROMOTION_NOT_FOUND')) {
      // Holds the fresh promotion, or nothing when it is archived or not found, so that flatMap
      // replaces or drops the row in one step. With rows A, B, C, a fresh B gives A, B, C with the
      // new values, and an archived B gives A, C. A promotion that is not in the list is not
      // added. Within this block the name hides the clock.
      const agora = r.ok && !r.data.promotion.archivedAt ? [r.data.promotion] : [];
      const dados = tela.lista.dados.flatMap(p => (p.promotionId === promotionId ? agora : p));
      tela.lista = { ...tela.lista, dados };
    }
    // The result goes back even when the row was not updated: whether it still matters to the
    // screen is for the caller to decide.
    return r;
  };
  // Gets lerDetalhe rather than porta.detalhe, so that what is read around a change also refreshes
  // the row in the list.
  const { alterar, gravar, naFrente, enviando } = criarAlterar(ctx, lerDetalhe);

  // Gives null until the promotion has been read, so editing and removing do nothing before that.
  // The passo comes along because callers write the open sheet into its excluir.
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
  // Compares the object itself and not the promotion's id: pl-editar makes a new passo each time,
  // so a form that was left and opened again counts as another one.
  const { incluir, procurarDeNovo } = criarIncluir(ctx, passo => edicaoAberta() === passo);

  // ---- from one step to the next ----

  const mostrar = (passo: PassoDaLoja) => {
    // An error belongs to the step in which it arose, so it goes when the step changes. If the
    // screen was closed meanwhile, nothing is written.
    const tela = aberta();
    if (tela) Object.assign(tela, { passo, erro: null });
    desenhar();
  };

  const emDia = criarEmDia(
    aberta,
    () => ['promocoes'],
    tela => {
      void carregar(tela);
      // An open edit form is not read again here: its detalhe is what mudancasDaEdicao compares
      // the typed values with, and must not change unnoticed.
      if (tela.passo.t === 'detalhe') void lerPasso(tela.passo);
    },
  );

  // Fills the tela it was given and not whatever is open when the answer comes. Of two reads that
  // overlap, the later one counts.
  const carregar = async (tela: TelaDasPromocoesDaLoja) => {
    const vale = novaLeitura();
    emDia.lendo(tela);
    tela.lista = aoLerDeNovo(tela.lista);
    desenhar();
    const r = await porta.listar();
    if (!vale()) return;
    tela.lista = depoisDeLer(tela.lista, r);
    desenhar();
  };

  const abrir = () => {
    // Opens only from the 'promocoes' screen, which is kept whole in volta as the place to return
    // to.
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

  const lerPasso = async (passo: PassoDoDetalhe) => {
    const vale = novoPasso();
    const r = await lerDetalhe(passo.promotionId);
    // Guards against a slow answer for a promotion that the person has already exchanged for
    // another, or asked for again.
    if (!vale()) return;
    passo.detalhe = depoisDeLer(passo.detalhe, r);
    desenhar();
  };

  const ver = (promotionId: string) => {
    const antes = aberta()?.passo;
    // Opening the promotion that is already shown keeps its earlier reading in hand while the new
    // one is on its way. Another promotion starts from 'buscando', so that no foreign values
    // appear under its id.
    const detalhe: PassoDoDetalhe['detalhe'] =
      antes?.t === 'detalhe' && antes.promotionId === promotionId ? aoLerDeNovo(antes.detalhe) : { fase: 'buscando' };
    const passo: PassoDoDetalhe = { t: 'detalhe', promotionId, detalhe, excluir: null };
    mostrar(passo);
    return lerPasso(passo);
  };

  /** Shows what the edit began with, and reads it again: a change without an answer may be done. */
  const voltarAoDetalhe = ({ detalhe }: PassoDaEdicao) => {
    const { promotionId } = detalhe.promotion;
    const passo: PassoDoDetalhe = {
      t: 'detalhe',
      promotionId,
      detalhe: { fase: 'pronta', dados: detalhe },
      excluir: null,
    };
    mostrar(passo);
    void lerPasso(passo);
  };

  // ---- changes ----

  const acabar = (
    tela: TelaDasPromocoesDaLoja,
    passo: PassoDaLoja,
    promotionId: string,
    frase: string,
    { correctionId, media }: ResultadoDaAlteracao,
  ) => {
    // There are places to check only when the store opened a correction and named media for it.
    // The empty Map is what marcarMeio fills. A removal that comes back with correctionId null
    // gives anuncios null, and the final step then asks nothing.
    const anuncios =
      correctionId && media.length ? { promotionId, correctionId, meios: media, estado: new Map() } : null;
    const feito = deuCerto(frase);
    // Only a person who still waits at this step is moved to 'feita'. Somebody who has gone on to
    // another step keeps their place and gets the phrase as a notice.
    if (naFrente(tela, passo)) {
      mostrar({ t: 'feita', frase, anuncios });
      seNaoVir(feito);
    } else {
      casca.aviso = feito;
      desenhar();
    }
  };

  // Saves what differs between detalhe and rascunho, and calls itself again when an answer shows
  // that part of the draft is still unsent. A draft with an error is not sent, and one without
  // differences just leads back to the promotion. While another change is under way or an approval
  // is open it does nothing, so two bodies do not cross.
  const salvar = async (tela: TelaDasPromocoesDaLoja, passo: PassoDaEdicao): Promise<void> => {
    if (enviando() || tela.aprovacao) return;
    const { detalhe, rascunho } = passo;
    const mudancas = mudancasDaEdicao(detalhe, rascunho);
    if (mudancas.erro !== null) {
      // The rest of what was typed may turn out wrong when the person has left the form.
      if (naFrente(tela, passo)) tela.erro = mudancas.erro;
      else casca.aviso = naoDeu(`${detalhe.promotion.code}: ${mudancas.erro}`);
      return desenhar();
    }
    if (!Object.keys(mudancas.corpo).length) return voltarAoDetalhe(passo);
    const { promotionId } = detalhe.promotion;
    // Built after the check for an empty body, so that a ticked confirmation or a reason alone
    // does not count as a change. Spreading a false or null value adds no field, so both are sent
    // only when the person gave them.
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
      base: baseDaEdicao(corpo),
      mudou: (agora, quais) => {
        passo.detalhe = agora;
        // Drop what the person has typed over somebody else's change, which they now see: they can type it again.
        largarMudados(rascunho, quais);
        // The change that came in between may have taken away the right to edit, for instance by
        // ending the promotion. The form then gives way to the promotion itself, provided it is
        // still in front.
        const { editar } = podeNaPromocao(agora.promotion, agora.caller);
        if (!editar && naFrente(tela, passo)) voltarAoDetalhe(passo);
      },
      enviar: approvalId => porta.editar(promotionId, corpo, approvalId),
      // Judges from the values before, the values now and the body sent whether the edit has taken
      // effect. Without a current promotion the answer is no, while a removal passes that case on
      // to exclusaoFeita.
      conferir: agora => agora && edicaoFeita(detalhe, agora, corpo),
      recusada: ({ codigo, motivo }) => {
        // The store asks for a reason, or for a confirmation of prices below cost: the form now asks the person for it.
        if (codigo === 'REASON_REQUIRED' && !rascunho.motivo) rascunho.motivo = semMotivo(mudancas.perguntaEtiqueta);
        else tela.erro = motivo;
        // This code has also been through the else above, so the person gets the message together
        // with the question.
        if (codigo === 'BELOW_COST') rascunho.pedeCiencia = true;
      },
    });
    if (!feita) return;
    // The store had done an earlier try, and the person has changed more since then: send the rest, also when they
    // have left the form by now.
    if (feita.agora) {
      // The base moves forward first, so the second comparison holds only what is still missing.
      // If an earlier try brought a price to 5.29 and the field now says 5.49, only that step is
      // left. An error in the rest also leads back into salvar, which is where it gets reported.
      passo.detalhe = feita.agora;
      const resto = mudancasDaEdicao(feita.agora, rascunho);
      if (resto.erro !== null || Object.keys(resto.corpo).length) return salvar(tela, passo);
    }
    const frase = fraseDaAlteracao(detalhe.promotion, feita.resultado, corpo.items !== undefined);
    acabar(tela, passo, promotionId, frase, feita.resultado);
  };

  // Sends the removal that the open sheet describes. Only an ATIVA promotion needs a complete
  // reason; for any other status the body is empty. What became of the promotion is known only
  // from the outcome in the answer.
  const excluir = async () => {
    const [tela, aberto] = [aberta(), detalheAberto()];
    const motivo = aberto?.passo.excluir;
    if (!tela || !aberto || !motivo || enviando() || tela.aprovacao) return;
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
      base: BASE_DA_EXCLUSAO,
      // This dados is the fresh reading and hides the outer one, which conferir below still takes
      // as the state before the removal.
      mudou: dados => {
        // Close the sheet: with another status the removal may mean something else, and ask other questions.
        Object.assign(passo, { detalhe: { fase: 'pronta', dados }, excluir: null });
      },
      enviar: approvalId => porta.excluir(promotion.promotionId, corpo, approvalId),
      conferir: agora => exclusaoFeita(dados, agora),
      recusada: r => {
        tela.erro = r.motivo;
      },
    });
    if (!feita) return;
    const frase = fraseDaAlteracao(promotion, feita.resultado, false);
    acabar(tela, passo, promotion.promotionId, frase, feita.resultado);
  };

  const conferirAnuncios = async () => {
    const tela = aberta();
    const passo = tela?.passo;
    // One marked medium is enough to send, but with none marked there is nothing to confirm.
    if (!tela || passo?.t !== 'feita' || !passo.anuncios?.estado.size || enviando()) return;
    const { promotionId, correctionId, estado } = passo.anuncios;
    // A Map with WHATSAPP set to CORRIGIDO becomes one entry, { medium: 'WHATSAPP', state:
    // 'CORRIGIDO' }.
    const checked = [...estado].map(([medium, state]) => ({ medium, state }));
    tela.erro = null;
    const r = await gravar(() => porta.conferirAnuncios(promotionId, correctionId, { checked }));
    // Taking anuncios away ends the questions, so the same marks cannot go out twice. After a
    // failure they stay for another try.
    if (r.ok) passo.anuncios = null;
    if (!naFrente(tela, passo)) casca.aviso = r.ok ? deuCerto('Anúncios conferidos.') : naoDeu(r.motivo);
    else if (!r.ok) tela.erro = r.motivo;
    desenhar();
  };

  // ---- what the person does ----

  const mudarMotivo = (mudanca: Partial<EscolhaDoMotivo>) => {
    const [tela, motivo] = [aberta(), motivoAberto()];
    if (tela && motivo) {
      Object.assign(motivo, mudanca);
      tela.erro = null;
    }
    desenhar();
  };

  const mudarRascunho = (mudanca: (passo: PassoDaEdicao) => void) => {
    const [tela, passo] = [aberta(), edicaoAberta()];
    // Clicks in the form are dropped while a change is on its way. Typing goes through digitar and
    // is not held back, which is one reason why salvar compares the draft again afterwards.
    if (!tela || !passo || enviando()) return;
    mudanca(passo);
    tela.erro = null;
    desenhar();
  };

  const marcarMeio = (arg = '') => {
    // The argument joins medium and mark with a dot: 'WHATSAPP.CORRIGIDO' gives WHATSAPP and
    // CORRIGIDO.
    const [meio, marca] = arg.split('.');
    const passo = aberta()?.passo;
    if (passo?.t !== 'feita' || !passo.anuncios || !ehMeio(meio) || enviando()) return;
    if (marca !== 'CORRIGIDO' && marca !== 'NAO_USADO') return;
    const estado = new Map(passo.anuncios.estado);
    const antes = estado.get(meio);
    estado.delete(meio);
    // A second tap on the same mark takes it off.
    if (antes !== marca) estado.set(meio, marca);
    passo.anuncios = { ...passo.anuncios, estado };
    desenhar();
  };

  /** Closes the sheet, and stops nothing: what was sent goes on, and nothing else is sent until its answer. */
  const fecharFolha = () => {
    const tela = aberta();
    if (!tela) return;
    const edicao = edicaoAberta();
    const detalhe = detalheAberto();
    // Takes away one layer at a time, in the same order in which folha picks what to show. Closing
    // the approval therefore brings back the reason sheet beneath it, with what was chosen there.
    if (tela.aprovacao) tela.aprovacao = null;
    else if (edicao) edicao.rascunho.motivo = null;
    else if (detalhe) detalhe.passo.excluir = null;
    tela.erro = null;
    desenhar();
  };

  const acoes = porNome<[arg?: string]>({
    'pl-recarregar': () => {
      const tela = aberta();
      if (tela) void carregar(tela);
    },
    'pl-ver': id => id && void ver(id),
    'pl-voltar-lista': () => mostrar({ t: 'lista' }),
    'pl-editar': () => {
      const aberto = detalheAberto();
      // A change that is still on its way may change the values with which the form would begin.
      if (!aberto || enviando() || !podeNaPromocao(aberto.dados.promotion, aberto.dados.caller).editar) return;
      mostrar({ t: 'editar', detalhe: aberto.dados, rascunho: rascunhoDaEdicao() });
    },
    'pl-editar-nao': () => {
      const passo = edicaoAberta();
      if (passo) voltarAoDetalhe(passo);
    },
    'pl-tirar': id =>
      id &&
      mudarRascunho(({ rascunho }) => {
        const tirar = new Set(rascunho.tirar);
        // Set.delete tells whether the id was there, so one line makes a switch: the first tap
        // marks the product for removal, the second keeps it.
        if (!tirar.delete(id)) tirar.add(id);
        rascunho.tirar = tirar;
      }),
    'pl-incluir': () => mudarRascunho(incluir),
    'pl-de-novo': () => mudarRascunho(procurarDeNovo),
    'pl-largar': codigo => codigo && mudarRascunho(({ rascunho }) => largarCodigo(rascunho, codigo)),
    'pl-desincluir': id =>
      mudarRascunho(({ rascunho }) => {
        rascunho.incluir = rascunho.incluir.filter(p => p.productId !== id);
      }),
    'pl-excluir': () => {
      const aberto = detalheAberto();
      if (!aberto || enviando()) return;
      // Must come before mudarMotivo, which finds the reason through passo.excluir.
      aberto.passo.excluir = motivoDaExclusao(aberto.dados);
      mudarMotivo({});
    },
    'pl-motivo': kind => kind && mudarMotivo({ kind }),
    'pl-retirada': retirada => (retirada === 'SIM' || retirada === 'NAO') && mudarMotivo({ retirada }),
    'pl-fechar-folha': fecharFolha,
    'pl-meio': marcarMeio,
    'pl-meios-sim': conferirAnuncios,
  });

  const formularios = porNome<[]>({
    'pr-ed': () => {
      const [tela, passo] = [aberta(), edicaoAberta()];
      // With a code still in its field, submitting looks up that product and does not save. Only
      // an empty field makes the same form save the promotion.
      if (passo?.rascunho.codigo.trim()) incluir(passo);
      else if (tela && passo) void salvar(tela, passo);
    },
    'pr-ed-motivo': () => {
      const [tela, passo] = [aberta(), edicaoAberta()];
      // An incomplete reason is ignored here. A complete one goes the same way as the form itself,
      // and salvar puts it into the body.
      if (tela && passo?.rascunho.motivo && motivoCompleto(passo.rascunho.motivo)) void salvar(tela, passo);
    },
    'pr-exc': excluir,
  });

  return {
    abrir,
    montar: emDia.conferir,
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
          // While the sheet is open the error is shown there by folha, so the page beneath leaves
          // it out. The edit form does the same with its reason sheet.
          return {
            corpo: telaDetalheLoja(passo, excluir ? null : erro, enviando()),
            lugar: promotionId,
            titulo: p?.code ?? 'Promoção',
            subtitulo: p ? SITUACAO[p.status].rotulo : '',
            voltar: 'pl-voltar-lista',
          };
        }
        case 'editar': {
          const { promotion: p } = passo.detalhe;
          // The prefix keeps the form apart from the promotion's own page, whose lugar is the bare
          // id.
          return {
            corpo: telaEditarLoja(passo, passo.rascunho.motivo ? null : erro, enviando()),
            lugar: `editar:${p.promotionId}`,
            titulo: `Editar ${p.code}`,
            subtitulo: SITUACAO[p.status].rotulo,
            voltar: 'pl-editar-nao',
          };
        }
        case 'feita':
          return {
            corpo: telaFeitaLoja(passo, erro, enviando()),
            lugar: 'feita',
            titulo: 'Promoções',
            subtitulo: 'Feito',
            voltar: 'pl-voltar-lista',
          };
      }
    },

    // The approval comes first because it may lie over a reason that is still set. Without any
    // sheet to show the answer is null.
    folha: () => {
      const tela = aberta();
      if (!tela) return null;
      const { passo, erro, aprovacao } = tela;
      if (aprovacao) return folhaAprovacao(aprovacao, FRASES_DA_APROVACAO);
      if (passo.t === 'editar' && passo.rascunho.motivo)
        return folhaDoMotivo(passo.detalhe, passo.rascunho.motivo, erro, enviando());
      if (passo.t === 'detalhe' && passo.detalhe.fase === 'pronta' && passo.excluir)
        return folhaDaExclusao(passo.detalhe.dados, passo.excluir, erro, enviando());
      return null;
    },

    // Copies what is typed into the state without drawing, so that a later redraw for another
    // cause finds the current values.
    digitar: (campo: Campo, form: string) => {
      const { name, value } = campo;
      // Where the keyboard covers the field, the browser scrolls only as far as the typed letter: show the whole field.
      if (name === 'nota' || name.startsWith('por:')) campo.scrollIntoView({ block: 'nearest' });
      const motivo = motivoAberto();
      // Stands before the check of the form, because the note is typed in a reason sheet and not
      // in 'pr-ed'.
      if (name === 'nota' && motivo) motivo.nota = value;
      const rascunho = edicaoAberta()?.rascunho;
      if (form !== 'pr-ed' || !rascunho) return;
      // A price field carries its product in the name: 'por:demo-pr-leite' gives 'demo-pr-leite'.
      // For other names id stays undefined.
      const [, id] = /^por:(.+)$/.exec(name) ?? [];
      if (id) rascunho.por = new Map(rascunho.por).set(id, value);
      else if (name === 'ciencia') rascunho.ciencia = marcado(campo);
      else if (name === 'nome' || name === 'codigo' || name === 'de' || name === 'ate') rascunho[name] = value;
    },
  };
};
