import { espera } from '../kit/espera';
import { telaConectando, telaLigar } from './codigo-visoes';
import type { CodigoDaTv, GuardaDaTv, PainelDaTv, SituacaoDoCodigo } from './contrato';
import { telaLoja } from './loja-visoes';
import { alterna, ladoALado } from './pecas';
import { qrDoTexto } from './qr';
import { type Pedir, revogada } from './rede';
import { telaTodas } from './todas-visoes';

const ROTAS_TV = { inicio: '/v2/tv/pairing', painel: '/v2/tv/panel' };

const ESPERA_CODIGO_MS = 3_000;
const ESPERA_ERRO_MS = 5_000;
const ESPERA_PAINEL_MS = 8_000;

export interface OpcoesDaTv {
  raiz: Pick<HTMLElement, 'innerHTML'> & Partial<Pick<HTMLElement, 'querySelector' | 'querySelectorAll'>>;
  nuvem: string;
  fetch: Pedir;
  agora(): Date;
  /** Keeps the key by which the TV reads its stores. */
  guardar: GuardaDaTv;
  /**
   * Called when the back office has linked the TV for offers: they take over the screen. Without this function such a
   * TV shows sales.
   */
  aoLigarOfertas?(chave: string): void;
}

interface Codigo extends CodigoDaTv {
  qrSvg: ReturnType<typeof qrDoTexto>;
  /** When the code expires, by the page's own clock: nobody sets that one, and a TV's is often wrong. */
  acabaEm: number;
}

type Tela =
  | { t: 'codigo'; codigo: Codigo | null; semConexao: boolean }
  | { t: 'conectando' }
  | { t: 'painel'; painel: PainelDaTv; atualizadoEm: Date; semConexao: boolean };

const aindaVale = ({ acabaEm }: Codigo) => acabaEm > performance.now();

const corpoDe = async (resposta: Response) => {
  if (resposta.status !== 200) throw new Error(`HTTP ${resposta.status}`);
  return resposta.json();
};

/**
 * Shows a code until somebody links the TV, then the day of its stores. Nobody is there to help it, so
 * whatever fails is tried again for as long as it takes.
 */
export const iniciarTv = ({ raiz, nuvem, fetch, agora, guardar, aoLigarOfertas }: OpcoesDaTv): void => {
  let tela: Tela = { t: 'codigo', codigo: null, semConexao: true };
  let lojaAtual = 0;
  let alternaDesde = performance.now();
  let escrito = '';

  const desenho = () => {
    switch (tela.t) {
      case 'codigo': {
        const { codigo, semConexao } = tela;
        const expiraEmSeg = Math.max(0, Math.round(((codigo?.acabaEm ?? 0) - performance.now()) / 1000));
        return telaLigar({ codigo: codigo?.code, expiraEmSeg, qrSvg: codigo?.qrSvg, semConexao });
      }
      case 'conectando':
        return telaConectando();
      case 'painel': {
        const { painel, ...leitura } = tela;
        if (!painel.lojas.length) return telaConectando();
        return (ladoALado(painel) ? telaTodas : telaLoja)(painel, { ...leitura, agora: agora(), lojaAtual });
      }
    }
  };

  /** An answer that cannot be drawn must not stop the TV: another one comes. */
  const desenhoOuEspera = () => {
    try {
      return desenho();
    } catch {
      return telaConectando();
    }
  };

  /** Sets the width of each bar, for the page's policy forbids styles in the markup. */
  const aplicarBarras = () => {
    for (const barra of raiz.querySelectorAll?.<HTMLElement>('[data-largura]') ?? [])
      barra.style.width = `${barra.dataset.largura}%`;
    const volta = raiz.querySelector?.<HTMLElement>('[data-barra]');
    if (!volta || tela.t !== 'painel') return;
    const parte = (performance.now() - alternaDesde) / (tela.painel.tv.segundos * 10);
    volta.style.width = `${Math.min(100, parte)}%`;
  };

  const desenhar = () => {
    const novo = desenhoOuEspera();
    if (novo !== escrito) raiz.innerHTML = escrito = novo;
    aplicarBarras();
  };

  const mostrar = (nova: Tela) => {
    tela = nova;
    desenhar();
  };

  const pedir = (rota: string, { headers, ...pedido }: Parameters<Pedir>[1] = {}) =>
    fetch(nuvem + rota, { ...pedido, headers: { 'x-api-version': '1', ...headers } });

  /** Asks the cloud until it gives a code. Until then the last code stays on the screen, if it may still be used. */
  const pedirCodigo = async (): Promise<Codigo> => {
    for (;;) {
      try {
        const resposta = await pedir(ROTAS_TV.inicio, {
          method: 'POST',
          headers: { 'content-type': 'application/json' },
          body: '{}',
        });
        const novo: CodigoDaTv = await corpoDe(resposta);
        const naNuvem = Date.parse(resposta.headers.get('date') ?? '') || agora().getTime();
        const codigo = {
          ...novo,
          qrSvg: qrDoTexto(novo.qrText),
          acabaEm: performance.now() + Date.parse(novo.expiresAt) - naNuvem,
        };
        mostrar({ t: 'codigo', codigo, semConexao: false });
        return codigo;
      } catch {
        const antes = tela.t === 'codigo' ? tela.codigo : null;
        mostrar({ t: 'codigo', codigo: antes && aindaVale(antes) ? antes : null, semConexao: true });
        await espera(ESPERA_ERRO_MS);
      }
    }
  };

  /** Waits until somebody links the TV. Null when the code has expired. */
  const esperarLigar = async (codigo: Codigo) => {
    for (;;) {
      await espera(ESPERA_CODIGO_MS);
      try {
        const resposta = await pedir(`${ROTAS_TV.inicio}/${codigo.pairingId}`, {
          headers: { 'x-tv-pairing-secret': codigo.secret },
        });
        const situacao: SituacaoDoCodigo = await corpoDe(resposta);
        if (situacao.state === 'LINKED') return situacao;
        if (situacao.state === 'EXPIRED') return null;
        mostrar({ t: 'codigo', codigo, semConexao: false });
      } catch {
        if (!aindaVale(codigo)) return null;
        mostrar({ t: 'codigo', codigo, semConexao: true });
      }
    }
  };

  const parear = async () => {
    for (;;) {
      const ligacao = await esperarLigar(await pedirCodigo());
      if (ligacao) return ligacao;
    }
  };

  /** Shows the day's sales until somebody switches the TV off in the app. */
  const mostrarVendas = async (chave: string) => {
    mostrar({ t: 'conectando' });
    for (;;) {
      try {
        const resposta = await pedir(ROTAS_TV.painel, { headers: { authorization: `Bearer ${chave}` } });
        if (await revogada(resposta)) return;
        const painel: PainelDaTv = await corpoDe(resposta);
        if (lojaAtual >= painel.lojas.length) {
          lojaAtual = 0;
          alternaDesde = performance.now();
        }
        mostrar({ t: 'painel', painel, atualizadoEm: agora(), semConexao: false });
      } catch {
        if (tela.t === 'painel') mostrar({ ...tela, semConexao: true });
      }
      await espera(ESPERA_PAINEL_MS);
    }
  };

  const relogio = setInterval(() => {
    const painel = tela.t === 'painel' ? tela.painel : null;
    const passou = performance.now() - alternaDesde;
    if (!painel || !alterna(painel)) alternaDesde = performance.now();
    else if (passou >= painel.tv.segundos * 1000) {
      lojaAtual = (lojaAtual + 1) % painel.lojas.length;
      alternaDesde = performance.now();
    }
    desenhar();
  }, 1000);

  const viver = async () => {
    let chave = guardar.ler();
    for (;;) {
      if (!chave) {
        const ligacao = await parear();
        if (ligacao.kind === 'OFERTAS' && aoLigarOfertas) {
          clearInterval(relogio);
          return aoLigarOfertas(ligacao.token);
        }
        chave = ligacao.token;
        guardar.gravar(chave);
      }
      await mostrarVendas(chave);
      chave = null;
      guardar.gravar(null);
      mostrar({ t: 'codigo', codigo: null, semConexao: true });
    }
  };
  desenhar();
  viver();
};
