import './kardex.css';
import type { ContextoDoControle, PartesDaTela, Valor } from '../../../casca/contrato';
import { comAberta, porNome } from '../../../kit/acoes';
import { criarConsultar } from '../../../porta/consulta';
import { PERIODOS } from '../comum-visoes';
import { DATAS_INVALIDAS, lerIntervalo, periodoFluxo } from '../periodo';
import type { PortaDoKardex } from './contrato';
import type { EstadoDoKardex, TelaDoKardex } from './estado';
import { telaKardexApp } from './kardex-visoes';

export type ContextoDoKardex = Pick<ContextoDoControle, 'casca' | 'agora' | 'desenhar' | 'raiz'> & {
  porta: PortaDoKardex;
};

/** The shortest search that the store is asked for. */
export const BUSCA_KARDEX_MIN = 2;
const BUSCA_MAX = 120;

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

  /** The days to ask for. Those of a preset are counted anew: since the last time midnight may have passed. */
  const periodo = (k: EstadoDoKardex) => {
    if (k.periodo !== 'DATAS') Object.assign(k, periodoFluxo(k.periodo, agora()));
    k.falta = null;
    return { de: k.de, ate: k.ate };
  };

  const faltar = (k: EstadoDoKardex, falta: EstadoDoKardex['falta']) => {
    k.falta = falta;
    desenhar();
  };

  const buscarKardex = (k: EstadoDoKardex) => {
    const q = k.busca.trim();
    if (q.length < BUSCA_KARDEX_MIN)
      return faltar(k, {
        em: 'busca',
        frase: `Digite ${BUSCA_KARDEX_MIN} letras ou mais da descrição, ou o código.`,
      });
    const { de, ate } = periodo(k);
    return consultar(
      k,
      sinal => porta.lista({ from: de, to: ate, q }, sinal),
      lista => {
        k.lista = { ...lista, q, de, ate };
      },
    );
  };

  const carregarExtratoKardex = (k: EstadoDoKardex, productId: string) => {
    const { de, ate } = periodo(k);
    return consultar(
      k,
      sinal => porta.produto(productId, { from: de, to: ate }, sinal),
      extrato => {
        k.extrato = extrato;
      },
    );
  };

  const campo = () => raiz.querySelector<HTMLInputElement>('[data-form="kx-busca"] input');

  /** Asks again for what the screen shows: what was typed and not yet sent is part of it. */
  const refazerKardex = (k: EstadoDoKardex) => {
    if (k.produto) return carregarExtratoKardex(k, k.produto.productId);
    k.busca = (campo()?.value ?? k.busca).slice(0, BUSCA_MAX);
    if (k.busca.trim().length >= BUSCA_KARDEX_MIN) return buscarKardex(k);
    periodo(k);
    desenhar();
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

    clique: porNome<[arg?: string]>({
      'kx-periodo': naAberta((k, arg) => {
        const ficha = PERIODOS.find(p => p.periodo === arg);
        if (!ficha) return;
        k.periodo = ficha.periodo;
        if (k.periodo === 'DATAS') desenhar();
        else void refazerKardex(k);
      }),
      'kx-abrir': naAberta((k, productId) => {
        if (!productId) return;
        const achado = k.lista?.items.find(p => p.productId === productId);
        k.produto = { productId, descricao: achado?.description ?? 'Kardex' };
        k.extrato = null;
        void carregarExtratoKardex(k, productId);
      }),
      'kx-voltar': naAberta(k => {
        Object.assign(k, { produto: null, extrato: null, erro: null });
        // The field holds too few letters for a search: put the words back that the list was searched with.
        if (k.lista && k.busca.trim().length < BUSCA_KARDEX_MIN) k.busca = k.lista.q;
        void refazerKardex(k);
      }),
      'kx-atualizar': naAberta(refazerKardex),
    }),

    enviar: porNome<[valor: Valor]>({
      'kx-busca': naAberta((k, valor) => {
        k.busca = valor('busca').slice(0, BUSCA_MAX);
        // A phone's keyboard would cover what is found.
        if (k.busca.trim().length >= BUSCA_KARDEX_MIN) campo()?.blur();
        void buscarKardex(k);
      }),
      'kx-datas': naAberta((k, valor) => {
        const intervalo = lerIntervalo(valor('de'), valor('ate'));
        if (!intervalo) return faltar(k, { em: 'datas', frase: DATAS_INVALIDAS });
        Object.assign(k, intervalo);
        void refazerKardex(k);
      }),
    }),
  };
};
