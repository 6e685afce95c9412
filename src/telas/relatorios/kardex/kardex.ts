import './kardex.css';
import type { ContextoDoControle, PartesDaTela, Valor } from '../../../casca/contrato';
import { comAberta, porNome } from '../../../kit/acoes';
import { digitado } from '../../../kit/digitado';
import { criarEmDia } from '../../../kit/em-dia';
import { criarConsultar } from '../../../porta/consulta';
import { PERIODOS } from '../comum-visoes';
import { diasDaPergunta, mostrarDatas } from '../datas';
import { DATAS_INVALIDAS, periodoFluxo } from '../periodo';
import type { PortaDoKardex } from './contrato';
import type { EstadoDoKardex, TelaDoKardex } from './estado';
import { telaKardexApp } from './kardex-visoes';

export type ContextoDoKardex = Pick<ContextoDoControle, 'casca' | 'agora' | 'desenhar' | 'raiz'> & {
  porta: PortaDoKardex;
};

/** The shortest search that the store is asked for. */
export const BUSCA_KARDEX_MIN = 2;
const BUSCA_MAX = 120;
const POUCAS_LETRAS = `Digite ${BUSCA_KARDEX_MIN} letras ou mais da descrição, ou o código.`;

export const estadoKardexAppInicial = (agora: Date): EstadoDoKardex => ({
  periodo: '7',
  ...periodoFluxo('7', agora),
  busca: '',
  lista: null,
  produto: null,
  extrato: null,
  loading: false,
  erro: null,
  falta: null,
});

/** What came into the stock and went out of it, product by product. */
export const criarControleKardex = ({ casca, agora, desenhar, raiz, porta }: ContextoDoKardex) => {
  const consultar = criarConsultar(desenhar);
  const aberta = () => (casca.sub?.t === 'kardex' ? casca.sub.k : null);

  const faltar = (k: EstadoDoKardex, falta: EstadoDoKardex['falta']) => {
    k.falta = falta;
    desenhar();
  };

  const dias = (k: EstadoDoKardex) => diasDaPergunta(k, agora(), raiz, 'kx-datas');
  /** Takes over the days to ask for. False when there are none: then nothing is asked. */
  const acertarDias = (k: EstadoDoKardex): boolean => {
    const estes = dias(k);
    if (estes) Object.assign(k, estes, { falta: null });
    else {
      faltar(k, { em: 'datas', frase: DATAS_INVALIDAS });
      mostrarDatas(raiz);
    }
    return estes !== null;
  };

  const lerLista = (k: EstadoDoKardex, q: string) => {
    const { de, ate } = k;
    emDia.lendo(k);
    return consultar(
      k,
      sinal => porta.lista({ from: de, to: ate, q }, sinal),
      lista => {
        k.lista = { ...lista, q, de, ate };
      },
    );
  };

  const lerExtrato = (k: EstadoDoKardex, productId: string) => {
    const { de, ate } = k;
    emDia.lendo(k);
    return consultar(
      k,
      sinal => porta.produto(productId, { from: de, to: ate }, sinal),
      extrato => {
        k.extrato = extrato;
      },
    );
  };

  const emDia = criarEmDia(
    aberta,
    () => ['produtos'],
    k => (k.produto ? lerExtrato(k, k.produto.productId) : k.lista && lerLista(k, k.lista.q)),
  );

  /** Asks for what the screen shows. */
  const ler = (k: EstadoDoKardex) => {
    if (k.produto) return lerExtrato(k, k.produto.productId);
    const q = k.busca.trim();
    return q.length >= BUSCA_KARDEX_MIN ? lerLista(k, q) : desenhar();
  };

  /** Asks again for what the screen shows: what was typed and not yet sent is part of it. */
  const refazerKardex = (k: EstadoDoKardex) => {
    if (!k.produto) k.busca = (digitado(raiz, 'kx-busca', 'busca') ?? k.busca).slice(0, BUSCA_MAX);
    if (acertarDias(k)) void ler(k);
  };

  const naAberta = comAberta(aberta);

  return {
    abrir: () => {
      casca.sub = { t: 'kardex', k: estadoKardexAppInicial(agora()) };
      casca.folha = null;
      casca.aviso = null;
      desenhar();
    },

    tela: ({ k }: TelaDoKardex): PartesDaTela => ({
      corpo: telaKardexApp(k),
      ...(k.produto
        ? {
            titulo: k.produto.descricao,
            subtitulo: 'Kardex · extrato',
            voltar: 'kx-voltar',
            lugar: k.produto.productId,
          }
        : { titulo: 'Kardex', subtitulo: `${casca.pessoa?.loja ?? ''} · relatório`, voltar: 'fechar-sub' }),
    }),

    montar: emDia.conferir,

    clique: porNome<[arg?: string]>({
      'kx-periodo': naAberta((k, arg) => {
        const ficha = PERIODOS.find(p => p.periodo === arg);
        if (!ficha) return;
        k.periodo = ficha.periodo;
        if (k.periodo === 'DATAS') desenhar();
        else refazerKardex(k);
      }),
      'kx-abrir': naAberta((k, productId) => {
        if (!productId || !acertarDias(k)) return;
        const achado = k.lista?.items.find(p => p.productId === productId);
        k.produto = { productId, descricao: achado?.description ?? 'Kardex' };
        k.extrato = null;
        void lerExtrato(k, productId);
      }),
      'kx-voltar': naAberta(k => {
        // Back in the list its fields have the last days that were a range.
        Object.assign(k, dias(k), { produto: null, extrato: null, erro: null, falta: null });
        // The field holds too few letters for a search: put the words back that the list was searched with.
        if (k.lista && k.busca.trim().length < BUSCA_KARDEX_MIN) k.busca = k.lista.q;
        void ler(k);
      }),
      'kx-atualizar': naAberta(refazerKardex),
    }),

    enviar: porNome<[valor: Valor]>({
      'kx-busca': naAberta((k, valor) => {
        k.busca = valor('busca').slice(0, BUSCA_MAX);
        if (k.busca.trim().length < BUSCA_KARDEX_MIN) return faltar(k, { em: 'busca', frase: POUCAS_LETRAS });
        // A phone's keyboard would cover what is found.
        raiz.querySelector<HTMLElement>('[data-form="kx-busca"] input')?.blur();
        if (acertarDias(k)) void ler(k);
      }),
      'kx-datas': naAberta(refazerKardex),
    }),
  };
};
