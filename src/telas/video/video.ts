/*
 * Runs the screen on which a person picks offers, looks at a preview and has the video made. The
 * state is one object, `e`, which the preview, generation and publishing helpers hold by
 * reference, so it is changed in place and not replaced. A tap goes through `clique` to a handler
 * that changes `e`, redraws and, where the request differs, has `prever` ask the store again.
 * Answers come back in `atualizar` and `prever`, which drop those that a newer request has
 * overtaken. `abrir` has to run first, for it decides between a fresh state and the one left
 * behind.
 */
import './video.css';
import type { Campo, PartesDaTela } from '../../casca/contrato';
import { porNome } from '../../kit/acoes';
import { type Dia, diaNaLoja } from '../../kit/dia';
import type { Marcacao } from '../../kit/marcacao';
import { umDe } from '../../kit/um-de';
import { criarVez } from '../../kit/vez';
import { duracaoPrevista } from '../../video/linha';
import { criarAVista } from './a-vista';
import type { EntradaDoPreparo, EntradaDoVideo, OfertaDoVideo } from './contrato';
import { estadoVideoAppInicial, type FolhaDeEscolha, type OpcoesDoVideo, ofertasEscolhidas } from './estado';
import { trilhaAnimada } from './faixas';
import { folhaVideoApp } from './folha-visoes';
import { type ContextoDoVideo, criarGerar, OFERTAS_MUDARAM } from './gerar';
import { criarImagens } from './imagens';
import { faixasLiberadas, vozLiberada } from './palavras';
import { criarPrevia } from './previa';
import { criarPublicar } from './publicar';
import { cabecalhoVideo, telaVideoApp } from './tela-visoes';
import { LIMITES_VIDEO, MUSICA_GALERIA, motivoFora, ofertasDaTela, SEM_VOZ, TEXTOS_VIDEO, VOZES_VIDEO } from './textos';

const ESCOLHIDAS_DE_INICIO = 4;
/** The preview waits this long after a change: of several quick ones only the last is asked about. */
const PREVIA_DEPOIS_MS = 200;

/**
 * The sheets that a tap may open by name. 'antes' and 'gerando' are left out because they belong
 * to steps that the code itself starts.
 */
const ehFolha = umDe<FolhaDeEscolha>('tema', 'formato', 'locucao', 'musica', 'trocar', 'feitos');

/** A video of the day's offers: chosen, looked at, made on this device and shared. */
export const criarControleVideo = (ctx: ContextoDoVideo) => {
  const { casca, agora, porta, raiz } = ctx;
  const e = estadoVideoAppInicial();
  // Each call begins a turn and gives back a check, which is asked after every wait: it turns
  // false once a later turn has begun.
  const novaLeitura = criarVez();
  const novaPrevia = criarVez();
  let espera: ReturnType<typeof setTimeout> | undefined;

  const aberta = () => casca.sub?.t === 'video';
  /** An answer may come while the person is on another screen, which is not drawn again for it. */
  const desenhar = () => {
    if (aberta()) ctx.desenhar();
  };

  /** Today by the device's clock, but never before the day that the store has told. */
  const hoje = (): Dia => {
    // With the device on the 9th and the store on the 10th the result is the 10th. A device on the
    // 11th keeps the 11th, so the day can move past midnight without a new reading.
    const dia = diaNaLoja(agora().getTime());
    return e.dados && e.dados.today > dia ? e.dados.today : dia;
  };

  // `imagens`, `aVista` and `previa` refer to one another, and two of them are declared below.
  // That works only because `querem` and `chegou` are called later; reading them while this line
  // runs would throw.
  const imagens = criarImagens({
    porta,
    querem: () => [...ofertasEscolhidas(e), ...(e.dados?.offers.filter(o => aVista.tem(o.photoSha256)) ?? [])],
    chegou: sha => {
      const url = imagens.urlDaFoto(sha) ?? '';
      // Images already on the page get their address directly, without a redraw. One photo may
      // stand in several places, so all of them are looked up.
      for (const img of raiz.querySelectorAll<HTMLImageElement>(`[data-vo-foto="${CSS.escape(sha)}"]`)) img.src = url;
      previa.chegouFoto(sha);
    },
  });
  const aVista = criarAVista(raiz, imagens.buscarFotos);
  const previa = criarPrevia({ desenhar, raiz }, e, imagens);

  // ---- what the store is asked ----

  const entrada = (): EntradaDoVideo => {
    // `galleryTrack` is taken out of the options so that a null one is absent from the request
    // instead of being sent as null.
    const { galleryTrack, ...opcoes } = e.opcoes;
    return {
      productIds: e.escolhidos,
      ...opcoes,
      ...(galleryTrack !== null && { galleryTrack }),
    };
  };

  // Sends, beside the ids, the prices and last days held since the last reading. `accepted` is
  // fixed at true, so this may be built only after the person has ticked the box, which
  // `vo-confirmar` tests before it starts the generation.
  const pedido = (): EntradaDoPreparo => ({
    ...entrada(),
    accepted: true,
    expected: ofertasEscolhidas(e).map(({ productId, toCents, fromCents, endsOn }) => ({
      productId,
      toCents,
      fromCents,
      endsOn,
    })),
  });

  const prever = async () => {
    // A direct call takes the place of one still waiting in `mudou`; otherwise the same preview
    // would be asked for twice.
    clearTimeout(espera);
    // The person is elsewhere: when they come back, `abrir` asks for the preview.
    if (!aberta()) return;
    // The turn is taken before the test for an empty choice, so that unmarking the last offer also
    // voids an answer still on its way.
    const vale = novaPrevia();
    e.tocando = false;
    if (!e.escolhidos.length) {
      e.previa = null;
      return desenhar();
    }
    const r = await porta.previa(entrada());
    if (!vale()) return;
    // The store refuses because its offers have changed, so they are read again and the choice is
    // trimmed. With four chosen and one gone, three remain and the preview is asked for once more.
    if (!r.ok && OFERTAS_MUDARAM.includes(r.codigo ?? '')) {
      const eram = e.escolhidos.length;
      const leu = await atualizar(true);
      if (!vale()) return;
      // This does not repeat for ever, for the choice gets smaller each time.
      if (leu && e.escolhidos.length < eram) {
        await prever();
        // The second preview clears the notice when it succeeds, so the reason for the first
        // refusal is put back here. If the second failed too, its own reason stays.
        e.aviso ??= r.motivo;
        return desenhar();
      }
    }
    // A refusal leaves no preview, which also stops `vo-gerar`, since that needs one.
    e.previa = r.ok ? { plan: r.data, duracao: duracaoPrevista(r.data) } : null;
    e.aviso = r.ok ? null : r.motivo;
    if (r.ok) previa.abrir(r.data);
    desenhar();
  };

  // Draws the change at once but restarts the wait: changes at 0, 100 and 150 ms lead to one
  // request, at 350 ms.
  const mudou = () => {
    imagens.buscarFotos();
    clearTimeout(espera);
    espera = setTimeout(prever, PREVIA_DEPOIS_MS);
    desenhar();
  };

  // Depends on the voice chosen, so the choice has to be filtered again when the voice goes.
  const cabe = (o: OfertaDoVideo) => motivoFora(o, e.opcoes.voice) === null;
  const soAsQueCabem = () => {
    e.escolhidos = ofertasEscolhidas(e)
      .filter(cabe)
      .map(o => o.productId);
  };

  const temFaixa = (id: string) => faixasLiberadas(e.dados).some(t => t.id === id);

  /** The built-in track takes the place of one that has left the store's gallery, or may not be used any more. */
  const conferirMusica = () => {
    const { galleryTrack } = e.opcoes;
    if (galleryTrack !== null && !temFaixa(galleryTrack))
      e.opcoes = { ...e.opcoes, music: 'ANIMADA_1', galleryTrack: null };
  };

  /** Reads what the store says now. False when it did not answer, or when a newer reading has begun. */
  const atualizar = async (manter: boolean): Promise<boolean> => {
    const vale = novaLeitura();
    const r = await porta.estado();
    if (!vale()) return false;
    if (!r.ok) {
      // With data from an earlier reading the offers stay and only a notice is added; without any,
      // there is nothing to show but the error.
      if (e.dados) e.aviso = r.motivo;
      else e.erro = r.motivo;
      desenhar();
      return false;
    }
    e.dados = r.data;
    e.erro = null;
    // The voice and the music are settled before the choice, because `cabe` judges by the voice:
    // filtered earlier, offers that need one could stay in.
    if (!vozLiberada(r.data) && !gerar.temVoz()) e.opcoes = { ...e.opcoes, voice: SEM_VOZ };
    conferirMusica();
    // A first choice filters before it cuts, so an offer that does not fit takes none of the four
    // places. With six that fit the first four are taken, with two both.
    if (manter) soAsQueCabem();
    else
      e.escolhidos = ofertasDaTela(r.data)
        .filter(cabe)
        .slice(0, ESCOLHIDAS_DE_INICIO)
        .map(o => o.productId);
    imagens.tentarDeNovo();
    imagens.buscarFotos();
    desenhar();
    return true;
  };

  // No preview follows a reading that failed or was overtaken, nor one made while `e.pronto` is
  // set.
  const ler = async (manter: boolean) => {
    if ((await atualizar(manter)) && !e.pronto) await prever();
  };

  const gerar = criarGerar(ctx, e, { imagens, pedido, reler: () => ler(true) });
  const publicar = criarPublicar({ desenhar, raiz }, e, hoje);

  // Both turns are taken so that answers still on their way cannot write into the new state.
  // `Object.assign` overwrites only the fields that the initial state has, so a new field must be
  // given there to be reset.
  const esquecer = () => {
    novaLeitura();
    novaPrevia();
    clearTimeout(espera);
    gerar.esquecer();
    Object.assign(e, estadoVideoAppInicial());
  };

  // ---- what the person chooses ----

  const marcar = (id: string) => {
    // Taking an offer out has no condition. Putting one in needs a known offer that fits and a
    // free place; otherwise nothing changes.
    if (e.escolhidos.includes(id)) e.escolhidos = e.escolhidos.filter(x => x !== id);
    else {
      const oferta = e.dados?.offers.find(o => o.productId === id);
      if (!oferta || !cabe(oferta) || e.escolhidos.length >= LIMITES_VIDEO.maxOffers) return;
      e.escolhidos = [...e.escolhidos, id];
    }
    mudou();
  };

  const comVoz = (voice: string): Partial<OpcoesDoVideo> | null => {
    const conhecida = VOZES_VIDEO.some(v => v.id === voice && v.gender);
    return voice === SEM_VOZ || (conhecida && vozLiberada(e.dados)) ? { voice } : null;
  };

  const comMusica = (valor: string): Partial<OpcoesDoVideo> | null => {
    // 'GALERIA:42' gives the track '42'. Text without the prefix gives undefined, and whatever is
    // not 'SEM_MUSICA' then becomes the built-in track.
    const [, faixa] = /^GALERIA:(.*)$/s.exec(valor) ?? [];
    if (faixa === undefined) return { music: valor === 'SEM_MUSICA' ? valor : 'ANIMADA_1', galleryTrack: null };
    return temFaixa(faixa) ? { music: MUSICA_GALERIA, galleryTrack: faixa } : null;
  };

  // Each entry turns the text of a tap into the options to change, or into null when the choice is
  // not allowed.
  const OPCOES: Readonly<Record<string, (valor: string) => Partial<OpcoesDoVideo> | null>> = {
    theme: theme => ({ theme }),
    voice: comVoz,
    music: comMusica,
    showFrom: valor => ({ showFrom: valor === '1' }),
    showAddress: valor => ({ showAddress: valor === '1' }),
  };

  const escolher = (arg = '') => {
    // Cuts at the first colon only: 'music:GALERIA:42' gives the field 'music' and the value
    // 'GALERIA:42'.
    const [, campo = '', valor = ''] = /^([^:]*):(.*)$/s.exec(arg) ?? [];
    // `Object.hasOwn` keeps inherited names such as 'toString' from passing for an option.
    const nova = Object.hasOwn(OPCOES, campo) ? OPCOES[campo]?.(valor) : null;
    if (!nova) return;
    e.opcoes = { ...e.opcoes, ...nova };
    // The notice for alcohol has to be spoken: without a voice these offers leave the video.
    if (nova.voice === SEM_VOZ) soAsQueCabem();
    mudou();
  };

  const abrirFolha = (t: string | undefined) => {
    if (!ehFolha(t)) return;
    e.folha = { t };
    // The sheet opens without waiting for the credit and is drawn again when that comes. A failure
    // is passed over, and the next opening asks again.
    if (t === 'musica' && !e.credito)
      trilhaAnimada().then(
        ({ credito = null }) => {
          e.credito = credito;
          desenhar();
        },
        () => {},
      );
    desenhar();
  };

  const pedirAceite = () => {
    e.folha = { t: 'antes', marcado: false };
    desenhar();
  };

  const semVoz = () => {
    escolher(`voice:${SEM_VOZ}`);
    // `escolher` has already removed the offers that need a voice. If none is left, the notice set
    // below survives the delayed `prever`, which returns on an empty choice before it touches
    // `aviso`.
    if (e.escolhidos.length) return pedirAceite();
    e.folha = null;
    e.aviso = TEXTOS_VIDEO.alcoholNoVoice;
    desenhar();
  };

  const fazerOutro = () => {
    gerar.soltar();
    e.folha = null;
    desenhar();
    void prever();
  };

  return {
    abrir: () => {
      // A person who went elsewhere while a video was being made comes back to it.
      const volta = gerar.temAlgo();
      if (!volta) esquecer();
      desenhar();
      // No reading while the video is being made, since it would change the offers and the choice
      // in `e` meanwhile.
      if (e.folha?.t !== 'gerando') void ler(volta);
    },

    temAlgo: gerar.temAlgo,
    terminar: gerar.terminar,

    tela: (): PartesDaTela => ({ ...cabecalhoVideo(e), corpo: telaVideoApp(e, imagens.urlDaFoto, hoje()) }),
    folha: (): Marcacao | null => folhaVideoApp(e, imagens.urlDaFoto),

    clique: porNome<[arg?: string]>({
      'vo-recarregar': () => {
        e.erro = null;
        desenhar();
        void ler(false);
      },
      'vo-prever': () => {
        e.aviso = null;
        desenhar();
        void prever();
      },
      'vo-folha': abrirFolha,
      'vo-folha-fechar': () => {
        if (e.folha?.t === 'gerando') return;
        e.folha = null;
        desenhar();
      },
      'vo-marcar': (id = '') => marcar(id),
      'vo-set': escolher,
      'vo-tocar': previa.tocar,
      'vo-ver': publicar.ver,
      'vo-gerar': () => {
        if (e.dados?.canGenerate && e.previa) pedirAceite();
      },
      'vo-confirmar': () => {
        if (e.folha?.t === 'antes' && e.folha.marcado) gerar.gerar();
      },
      'vo-sem-voz': semVoz,
      'vo-cancelar-geracao': gerar.cancelar,
      'vo-compartilhar': publicar.compartilhar,
      'vo-salvar': publicar.salvar,
      'vo-copiar': () => void publicar.copiar(),
      'vo-outro': fazerOutro,
    }),
    mudar: (campo: Campo) => {
      if (campo.name !== 'vo-aceite') return false;
      // Only a sheet that is still 'antes' takes the tick; a late event must not bring it back
      // over another one.
      if (e.folha?.t === 'antes') e.folha = { t: 'antes', marcado: 'checked' in campo && campo.checked };
      desenhar();
      return true;
    },
    montar: () => {
      aVista.montar();
      previa.montar();
      publicar.montar();
    },
  };
};
