import './modo-tv.css';
import type { Campo, ContextoDoControle, PartesDaTela } from '../../casca/contrato';
import { porNome } from '../../kit/acoes';
import { deuCerto, naoDeu } from '../../kit/aviso';
import { ateOFim } from '../../kit/em-curso';
import { criarEmDia, mudando, mudou } from '../../kit/em-dia';
import { semEsperarMuito } from '../../kit/espera';
import { criarVez } from '../../kit/vez';
import type { LojaPareada } from '../../porta/contrato';
import { fraseDaFalha, type ResultadoDaPorta } from '../../porta/resultado';
import { CODIGO_TV_TAMANHO, type LigacaoDaTv, type PortaDoModoTv, SEGUNDOS_POR_LOJA, type TvLigada } from './contrato';
import type { EstadoModoTv } from './estado';
import { casasDoCodigo, subtituloModoTv, telaModoTv, tituloModoTv } from './modo-tv-visoes';
import { acompanhar, codigoDoTexto, escolhidas, jaEstaAssim, lojasDaTv, qrDeTv } from './regras';

export type ContextoDoModoTv = Pick<ContextoDoControle, 'casca' | 'desenhar' | 'agora' | 'opcoes' | 'raiz'> & {
  porta: PortaDoModoTv;
  lojas(): Promise<readonly LojaPareada[]>;
};

const NOME_DE_SEMPRE = 'TV do escritório';

const modoTvInicial = (): EstadoModoTv => ({
  t: 'modo-tv',
  tela: { t: 'inicio' },
  codigo: '',
  marcadas: null,
  nome: NOME_DE_SEMPRE,
  modo: 'ALTERNAR',
  segundos: 15,
  oculto: false,
  lojas: { lista: null, falha: null },
  tvs: { lista: null, falha: null },
  erro: null,
  enviando: false,
  lendoQr: false,
});

/** The owner's TVs: which stores' day each of them shows, and how. */
export const criarControleModoTv = (ctx: ContextoDoModoTv) => {
  const { casca, porta, lojas, desenhar, agora, opcoes, raiz } = ctx;
  const vezDasLojas = criarVez();
  const vezDasTvs = criarVez();

  const aberta = (e: EstadoModoTv) => casca.sub === e;
  const mudar = (e: EstadoModoTv, mudanca: Partial<EstadoModoTv>) => {
    Object.assign(e, mudanca);
    desenhar();
  };
  const recusar = (e: EstadoModoTv, erro: string) => {
    mudar(e, { erro });
    raiz.querySelector('.tv-envio')?.scrollIntoView({ block: 'nearest' });
  };
  const grupo = () => casca.pessoa?.marca?.nome ?? casca.pessoa?.loja ?? '';

  // ---- what there is ----

  const emDia = criarEmDia(
    () => (casca.sub?.t === 'modo-tv' ? casca.sub : null),
    () => ['tvs'],
    e => lerTvs(e),
  );

  const lerLojas = async (e: EstadoModoTv) => {
    const vale = vezDasLojas();
    e.lojas = { ...e.lojas, falha: null };
    const lidas = await lojas().then(
      lista => ({ lista: lojasDaTv(lista), falha: null }),
      (falha: unknown) => ({ ...e.lojas, falha: fraseDaFalha(falha) }),
    );
    if (!vale()) return;
    e.lojas = lidas;
    if (aberta(e)) desenhar();
  };

  const lerTvs = async (e: EstadoModoTv) => {
    const vale = vezDasTvs();
    emDia.lendo(e);
    e.tvs = { ...e.tvs, falha: null };
    const r = await porta.listar();
    if (!vale()) return;
    e.tvs = r.ok ? { lista: r.data, falha: null } : { ...e.tvs, falha: r.motivo };
    if (r.ok && e.tela.t === 'editar') acompanhar(e, e.tela, r.data);
    if (aberta(e)) desenhar();
  };

  const ler = (e: EstadoModoTv) => {
    // If the screen was left and opened anew, that one has readings of its own on their way.
    if (aberta(e)) {
      void lerLojas(e);
      void lerTvs(e);
    }
    desenhar();
  };

  const abrir = () => {
    const e = modoTvInicial();
    casca.aba = 'mais';
    casca.sub = e;
    casca.folha = null;
    casca.aviso = null;
    ler(e);
  };

  // ---- what is done ----

  const enviar = async <T>(e: EstadoModoTv, pedido: Promise<ResultadoDaPorta<T>>) => {
    mudar(e, { enviando: true, erro: null });
    const r = await pedido;
    e.enviando = false;
    return r;
  };

  const encontrar = async (e: EstadoModoTv, texto: string) => {
    if (e.enviando) return;
    const codigo = codigoDoTexto(texto);
    e.codigo = codigo;
    if (codigo.length !== CODIGO_TV_TAMANHO) return recusar(e, 'O código da TV tem 6 letras e números.');
    const { tela } = e;
    const r = await enviar(e, porta.encontrar(codigo));
    if (!aberta(e)) return;
    // The person has gone on to the linked TVs meanwhile.
    if (e.tela !== tela) return desenhar();
    if (!r.ok) {
      // The code may be unknown because its TV has been linked meanwhile: read the TVs again.
      void lerTvs(e);
      return recusar(e, r.motivo);
    }
    if (!escolhidas(e).length) e.marcadas = null;
    if (e.lojas.falha) void lerLojas(e);
    mudar(e, { tela: { t: 'ligar', tv: r.data }, nome: e.nome || NOME_DE_SEMPRE });
  };

  /**
   * When a link got no answer, the list of TVs tells whether it was made. It also tells when the person tries again and
   * the cloud refuses the code: the first try has used it up.
   */
  const ligarOuConferir = async (ligacao: LigacaoDaTv): Promise<ResultadoDaPorta<TvLigada>> => {
    const r = await porta.ligar(ligacao);
    if (r.ok || !(r.talvezFeita || r.codigo === 'TV_CODE_INVALID')) return r;
    const tvs = await semEsperarMuito(porta.listar());
    const tv = tvs?.ok && tvs.data.find(({ tvId }) => tvId === ligacao.tvId);
    if (!tv) return r;
    if (jaEstaAssim(tv, ligacao)) return { ok: true, data: tv };
    // The earlier try has linked the TV with the choices of that time: change them.
    return ligacao.codigo === null ? r : porta.ligar({ ...ligacao, codigo: null });
  };

  const ligacaoDe = (e: EstadoModoTv, tvId: string, codigo: string | null): LigacaoDaTv => {
    const { nome, modo, segundos, oculto } = e;
    const marcadas = escolhidas(e);
    return {
      tvId,
      codigo,
      nome: nome.trim(),
      lojas: marcadas,
      modo: marcadas.length > 1 ? modo : 'ALTERNAR',
      segundos,
      oculto,
      grupo: grupo(),
      pessoa: casca.pessoa?.nome ?? '',
    };
  };

  /**
   * The cloud saves a TV only as a whole, so read it again first: what somebody else has changed since this person
   * opened it stays.
   */
  const salvar = async (e: EstadoModoTv, tv: TvLigada): Promise<ResultadoDaPorta<TvLigada>> => {
    // A copy, for the person may type on while the TVs are read.
    const querida = { ...e };
    const tvs = await porta.listar();
    if (!tvs.ok) return tvs;
    acompanhar(querida, { tv }, tvs.data);
    return ligarOuConferir(ligacaoDe(querida, tv.tvId, null));
  };

  const ligar = async (e: EstadoModoTv) => {
    const { tela } = e;
    if (e.enviando || (tela.t !== 'ligar' && tela.t !== 'editar')) return;
    const nome = e.nome.trim();
    if (!nome) return recusar(e, 'Dê um nome para a TV.');
    if (!escolhidas(e).length) return recusar(e, 'Escolha ao menos uma loja.');
    const ligando =
      tela.t === 'editar' ? salvar(e, tela.tv) : ligarOuConferir(ligacaoDe(e, tela.tv.tvId, tela.tv.codigo));
    const r = await enviar(e, mudando('tvs', ateOFim(ligando)));
    const aqui = aberta(e) && e.tela === tela;
    if (!r.ok) {
      if (aqui) recusar(e, r.motivo);
      else casca.aviso = naoDeu(`${nome}: ${r.motivo}`);
      return ler(e);
    }
    casca.aviso = deuCerto(`${r.data.nome} ${tela.t === 'editar' ? 'atualizada' : 'ligada'}`);
    e.codigo = '';
    const { lista } = e.tvs;
    const nova = lista?.some(tv => tv.tvId === r.data.tvId) === false;
    e.tvs.lista = lista && (nova ? [...lista, r.data] : lista.map(tv => (tv.tvId === r.data.tvId ? r.data : tv)));
    if (aqui) e.tela = { t: 'tvs', confirmar: null };
    ler(e);
  };

  const daLista = (e: EstadoModoTv, id: string) => e.tvs.lista?.find(({ tvId }) => tvId === id);

  const editar = (e: EstadoModoTv, id: string) => {
    const tv = daLista(e, id);
    if (!tv || e.enviando) return;
    const { nome, modo, segundos, oculto, lojas: marcadas } = tv;
    if (e.lojas.falha) void lerLojas(e);
    mudar(e, { tela: { t: 'editar', tv }, nome, modo, segundos, oculto, marcadas, erro: null });
  };

  const desligar = async (e: EstadoModoTv, id: string) => {
    const tv = daLista(e, id);
    if (!tv || e.enviando) return;
    const r = await enviar(e, ateOFim(porta.desligar(tv)));
    // Without an answer the TV may be gone from the cloud, but not from its stores. It stays in the list: the next tap
    // takes it off these too.
    if (r.ok) mudou('tvs');
    if (e.tela.t === 'tvs') e.tela = { t: 'tvs', confirmar: null };
    casca.aviso = r.ok ? deuCerto(`${tv.nome} desligada`) : naoDeu(`${tv.nome}: ${r.motivo}`);
    if (!r.ok) return desenhar();
    e.tvs.lista = e.tvs.lista?.filter(({ tvId }) => tvId !== id) ?? null;
    ler(e);
  };

  const lerQrDaTv = async (e: EstadoModoTv) => {
    const { camera } = opcoes;
    if (!camera?.lerQr || e.lendoQr || e.enviando) return;
    mudar(e, { lendoQr: true, erro: null });
    const texto = await camera.lerQr();
    e.lendoQr = false;
    if (!aberta(e)) return;
    if (e.tela.t !== 'inicio' || texto === '') return desenhar();
    if (!texto) return recusar(e, 'A câmera não leu o QR. Tente de novo ou digite o código.');
    if (!qrDeTv(texto)) return recusar(e, 'Este QR não é o de uma TV ARUVÉ.');
    await encontrar(e, texto);
  };

  const marcar = (e: EstadoModoTv, id: string) => {
    const loja = e.lojas.lista?.find(l => l.id === id);
    if (!loja || e.enviando) return;
    const antes = escolhidas(e);
    mudar(e, { marcadas: antes.includes(loja) ? antes.filter(l => l !== loja) : [...antes, loja], erro: null });
  };

  /** Writes the code into its field only where that reads otherwise, for writing moves the caret. */
  const digitarCodigo = (e: EstadoModoTv, campo: Campo) => {
    e.codigo = codigoDoTexto(campo.value);
    if (campo instanceof HTMLInputElement && campo.value.toUpperCase() !== e.codigo) {
      const onde = codigoDoTexto(campo.value.slice(0, campo.selectionStart ?? undefined)).length;
      campo.value = e.codigo;
      campo.setSelectionRange(onde, onde);
    }
    const casas = raiz.querySelector('.casas');
    if (casas) casas.innerHTML = casasDoCodigo(e.codigo);
  };

  const naTela =
    (faz: (e: EstadoModoTv, arg: string) => unknown, avisoFica = false) =>
    (arg = '') => {
      if (casca.sub?.t !== 'modo-tv') return;
      if (!avisoFica) casca.aviso = null;
      faz(casca.sub, arg);
    };
  const irPara = (t: 'inicio' | 'tvs') => (e: EstadoModoTv) =>
    mudar(e, { tela: t === 'tvs' ? { t, confirmar: null } : { t }, erro: null });

  return {
    abrir,
    tela: (e: EstadoModoTv): PartesDaTela => ({
      corpo: telaModoTv(e, { podeLerQr: opcoes.camera?.lerQr !== undefined, agora: agora() }),
      titulo: tituloModoTv(e),
      subtitulo: subtituloModoTv(e, grupo()),
      voltar: e.tela.t === 'inicio' ? 'fechar-sub' : 'tv-voltar',
      ...(e.tela.t !== 'inicio' && { lugar: e.tela.t }),
    }),
    enviar: (form: string): boolean => {
      if (form === 'tv-continuar') naTela(e => encontrar(e, e.codigo))();
      // Enter only ends the typing of the name: the person has yet to look at the stores.
      else if (form === 'tv-nome') raiz.querySelector<HTMLElement>('#tv-nome')?.blur();
      else return false;
      return true;
    },
    digitar: (campo: Campo): boolean => {
      const { sub } = casca;
      if (sub?.t !== 'modo-tv') return false;
      if (campo.name === 'tv-nome') sub.nome = campo.value;
      else if (campo.name === 'tv-codigo') digitarCodigo(sub, campo);
      else return false;
      return true;
    },
    montar: emDia.conferir,

    clique: porNome<[arg?: string]>({
      // A tap anywhere on the code puts the caret at its end: the marked box is where the next letter goes.
      'tv-codigo': () => {
        const campo = raiz.querySelector<HTMLInputElement>('#tv-codigo');
        campo?.setSelectionRange(CODIGO_TV_TAMANHO, CODIGO_TV_TAMANHO);
      },
      'tv-qr': naTela(lerQrDaTv),
      'tv-reler': naTela(ler),
      'tv-lista': naTela(irPara('tvs'), true),
      'tv-voltar': naTela(irPara('inicio')),
      'tv-outra': naTela(irPara('inicio')),
      'tv-loja': naTela((e, id) => marcar(e, decodeURIComponent(id))),
      'tv-modo': naTela((e, modo) => (modo === 'ALTERNAR' || modo === 'LADO') && mudar(e, { modo })),
      'tv-tempo': naTela((e, texto) => {
        const segundos = SEGUNDOS_POR_LOJA.find(s => String(s) === texto);
        if (segundos) mudar(e, { segundos });
      }),
      'tv-olho': naTela((e, oculto) => mudar(e, { oculto: oculto === '1' })),
      'tv-ligar': naTela(ligar),
      'tv-editar': naTela(editar),
      'tv-desligar': naTela((e, confirmar) => mudar(e, { tela: { t: 'tvs', confirmar } })),
      'tv-desligar-sim': naTela(desligar),
    }),
  };
};
