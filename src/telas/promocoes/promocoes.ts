import './promocoes.css';
import type { Campo, ContextoDoControle, PartesDaTela, Valor } from '../../casca/contrato';
import { porNome } from '../../kit/acoes';
import { diaLocal, somarDias } from '../../kit/dia';
import { html, type Marcacao } from '../../kit/marcacao';
import { folhaAprovacao } from './aprovacao-visoes';
import { BUSCA_LIVRE, criarBusca } from './busca';
import { lendoCodigos } from './codigos-lidos';
import type { OndeVale, PortaDasPromocoes, ProdutoDaPromocao } from './contrato';
import { criarPromocoesDaLoja } from './da-loja';
import { criarDesconto, marcado } from './desconto';
import { ehRegra } from './desconto-visoes';
import { criarEsgotou } from './esgotou';
import type { EstadoDoCriarPromocao } from './estado';
import { criarPromocaoGuardada } from './guardada';
import { previaValida } from './linhas';
import { telaProdutos } from './produtos-visoes';
import { criarSalvar } from './salvar';
import { ONDE } from './textos';
import { telaSalva, telaValidade } from './validade-visoes';

export type ContextoDasPromocoes = Pick<ContextoDoControle, 'casca' | 'agora' | 'desenhar' | 'opcoes' | 'raiz'> & {
  porta: PortaDasPromocoes;
};

/** The days that are added to today, so that a new promotion runs for a week. */
const PRAZO_PADRAO_DIAS = 6;

const estadoInicial = (agora: Date): EstadoDoCriarPromocao => {
  const hoje = diaLocal(agora);
  return {
    tela: 'produtos',
    busca: BUSCA_LIVRE,
    faltam: new Map(),
    seguindo: false,
    escolhidos: [],
    regra: 'PERCENTUAL',
    valor: '',
    porItem: new Map(),
    aberto: null,
    previa: null,
    calculando: false,
    ciencia: false,
    nome: '',
    de: hoje,
    ate: somarDias(hoje, PRAZO_PADRAO_DIAS),
    onde: 'AMBOS',
    enviando: false,
    erro: null,
    duvida: null,
    salva: null,
    folha: null,
    tenho: true,
    tv: null,
  };
};

const ehOnde = (texto: string | undefined): texto is OndeVale => texto !== undefined && Object.hasOwn(ONDE, texto);

const ETAPA: Readonly<Record<EstadoDoCriarPromocao['tela'], { subtitulo: string; voltar: string }>> = {
  produtos: { subtitulo: '1 de 3 · Produtos', voltar: 'fechar-sub' },
  desconto: { subtitulo: '2 de 3 · Desconto', voltar: 'pr-voltar-produtos' },
  validade: { subtitulo: '3 de 3 · Validade', voltar: 'pr-voltar-desconto' },
  salva: { subtitulo: 'Promoção salva', voltar: 'fechar-sub' },
};

const FRASES_DA_APROVACAO = {
  pedindo: html`O pedido está no Aprovar. A promoção é salva assim que aprovarem.`,
  recusado: html`A promoção não foi salva.`,
  fechar: html`pr-fechar-folha`,
};

/** A new promotion in three steps. The first one also leads to the store's promotions and to the offers on its TVs. */
export const criarControlePromocoes = (ctx: ContextoDasPromocoes) => {
  const { casca, agora, desenhar, opcoes, porta } = ctx;
  const estado = estadoInicial(agora());
  const { guardar, retomar } = criarPromocaoGuardada(ctx, estado);
  /**
   * True where the store does not check its stock and the TVs go by what people mark. Null until the store has told.
   */
  let estoqueTv: boolean | null = null;

  const salvar = criarSalvar(ctx, estado, { guardar, estoqueTv: () => estoqueTv });
  const desconto = criarDesconto(ctx, estado, { guardar, foiSalva: salvar.foiSalva });

  const adicionar = (p: ProdutoDaPromocao) => {
    if (estado.escolhidos.some(e => e.productId === p.productId)) return;
    Object.assign(estado, { escolhidos: [...estado.escolhidos, p], previa: null });
  };
  /** Goes on to the prices if the person has asked for it, once the store has answered for every code that was read. */
  const seguir = () => {
    if (estado.seguindo && !lendoCodigos(estado)) {
      estado.seguindo = false;
      if (estado.escolhidos.length) desconto.abrir();
    }
    guardar();
    desenhar();
  };
  const busca = criarBusca(ctx, estado, { adicionar, mudou: seguir });
  const daLoja = criarPromocoesDaLoja(ctx);
  const esgotou = criarEsgotou(ctx);

  const reiniciar = () => {
    desconto.largarPrevia();
    busca.largar();
    salvar.esquecer();
    Object.assign(estado, estadoInicial(agora()));
  };

  const lerEstoqueTv = async () => {
    const r = await porta.tv.estoque();
    if (!r.ok || estoqueTv === r.data.on) return;
    estoqueTv = r.data.on;
    desenhar();
  };

  const irPara = (tela: 'produtos' | 'desconto') => {
    desconto.largarPrevia();
    Object.assign(estado, { tela, erro: null });
    guardar();
    desenhar();
  };

  const acoes = porNome<[arg?: string]>({
    'pl-abrir': daLoja.abrir,
    'pl-tv': esgotou.abrir,
    'pl-fechar': () => {
      const { sub } = casca;
      if (sub?.t === 'promocoes-loja' || sub?.t === 'esgotou') casca.sub = sub.volta;
      desenhar();
    },
    'pr-ler': busca.ler,
    'pr-add': id => id && busca.escolher(id),
    'pr-de-novo': busca.procurarDeNovo,
    'pr-largar': codigo => codigo && busca.deixarFora(codigo),
    'pr-tirar': id => id && void desconto.tirar(id),
    'pr-desconto': () => {
      estado.seguindo = true;
      seguir();
    },
    'pr-regra': regra => ehRegra(regra) && desconto.trocarRegra(regra),
    'pr-passo': arg => desconto.passo(arg ?? ''),
    'pr-item': (id = '') => {
      estado.aberto = estado.aberto === id ? null : id;
      desenhar();
    },
    'pr-voltar-produtos': () => irPara('produtos'),
    'pr-voltar-desconto': () => irPara('desconto'),
    'pr-onde': onde => {
      if (ehOnde(onde)) estado.onde = onde;
      guardar();
      desenhar();
    },
    'pr-nova': () => {
      reiniciar();
      desenhar();
    },
    'pr-fechar-folha': () => {
      estado.folha = null;
      desenhar();
    },
  });

  const formularios = porNome<[valor: Valor]>({
    'pr-busca': valor => busca.procurar(valor('termo')),
    'pr-desconto': desconto.irValidade,
    'pr-salvar': () => void salvar.salvar().then(desconto.mostrarRecusado),
  });

  /** While the promotion is being saved, or waits for a manager, no tap may change it. */
  const parada = (nome: string) =>
    nome.startsWith('pr-') && nome !== 'pr-fechar-folha' && (estado.enviando || estado.folha !== null);

  const corpo = (): Marcacao => {
    switch (estado.tela) {
      case 'produtos':
        return telaProdutos(estado, opcoes.camera !== undefined);
      case 'desconto':
        return desconto.tela();
      case 'validade':
        return telaValidade(estado, previaValida(estado), estoqueTv);
      case 'salva':
        return telaSalva(estado);
    }
  };

  const digitarValidade = (campo: Campo) => {
    const { name, value } = campo;
    if (name === 'tenho') estado.tenho = marcado(campo);
    else if (name === 'nome' || name === 'de' || name === 'ate') estado[name] = value;
    guardar();
  };

  return {
    estado,
    abrir: () => {
      // Start anew after a saved promotion. An empty one starts anew too: its days may be those of an earlier day.
      if (estado.tela === 'salva' || !(estado.escolhidos.length || estado.faltam.size)) reiniciar();
      retomar();
      if (estado.tela === 'produtos') busca.procurarDeNovo();
      // If a save without an answer turns out to be done, the TVs may have to be told. That depends on the stock mode,
      // so it is read first.
      void lerEstoqueTv().then(salvar.foiSalva);
    },

    tela: (): PartesDaTela => {
      const { tela, salva } = estado;
      return {
        corpo: corpo(),
        // The first step names no place: back from a later step, its list stands where it was left.
        ...(tela !== 'produtos' && { lugar: tela }),
        titulo: (tela === 'salva' && salva?.promocao.code) || 'Criar promoção',
        ...ETAPA[tela],
      };
    },
    telaDaLoja: daLoja.tela,
    telaEsgotou: esgotou.tela,
    folha: () => estado.folha && folhaAprovacao(estado.folha, FRASES_DA_APROVACAO),
    folhaDaLoja: daLoja.folha,

    clique: (acao: string, arg?: string) =>
      parada(acao) || acoes(acao, arg) || daLoja.clique(acao, arg) || esgotou.clique(acao, arg),
    enviar: (form: string, valor: Valor, elemento: HTMLFormElement) => {
      if (!form.startsWith('pr-')) return false;
      // The person has read the last notice by now.
      casca.aviso = null;
      // Close the phone's keyboard: it would cover the answer, which shows beside the button.
      if (!opcoes.computador && form !== 'pr-ed') elemento.querySelector<HTMLElement>(':focus')?.blur();
      return parada(form) || formularios(form, valor) || daLoja.enviar(form);
    },
    digitar: (campo: Campo, form: string) => {
      if (form === 'pr-busca') busca.digitar(campo.value);
      else if (form === 'pr-desconto') desconto.digitar(campo);
      else if (form === 'pr-salvar') digitarValidade(campo);
      else daLoja.digitar(campo, form);
      return form.startsWith('pr-');
    },
    mudar: (campo: Campo, form: string) => {
      if (form === 'pr-desconto') desconto.mudar(campo);
      return form.startsWith('pr-');
    },
    lerCodigo: () => {
      const aqui = casca.sub?.t === 'promocoes' && estado.tela === 'produtos' && !casca.folha;
      if (aqui) void busca.ler();
      return aqui;
    },

    /** Forgets the search once the person has left these screens. */
    montar: () => {
      daLoja.montar();
      esgotou.montar();
      const { fase, termo } = estado.busca;
      const fora = !casca.sub || !['promocoes', 'promocoes-loja', 'esgotou'].includes(casca.sub.t);
      if (fora && termo && fase !== 'buscando') estado.busca = BUSCA_LIVRE;
    },
  };
};
