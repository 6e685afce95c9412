import { naoDeu } from '../kit/aviso';
import { emFolha } from '../kit/folha';
import { esc, html, type Marcacao, VAZIO } from '../kit/marcacao';
import { esquecerRascunhos } from '../kit/rascunho';
import type { LojaPareada } from '../porta/contrato';
import { fraseDaFalha } from '../porta/resultado';
import type { Casca, Lojas } from './casca';
import type { FolhaDasLojas } from './contrato';
import { configVazia, mudar } from './estado';
import { ligada } from './permissoes';
import { type Passagem, terminar } from './recomeco';

const ESPERA_MS = 8000;

/** The paired stores: the only way from a paired device to another store, or back to the pairing screen. */
export const criarLojas = (c: Casca): Lojas => {
  const { estado, porta, opcoes } = c;

  const livre = () => (estado.folha?.t === 'lojas' && !estado.folha.ocupada ? estado.folha : null);

  const abrir = async (soUma = false) => {
    if (!porta.lojas || (estado.fase === 'app' && !ligada(c, 'lojas.minhas'))) return;
    const folha: FolhaDasLojas = {
      t: 'lojas',
      lista: null,
      salvas: [],
      abastecimento: false,
      soUma,
      ocupada: false,
      erro: null,
    };
    estado.folha = folha;
    c.desenhar();
    const mostrar = () => estado.folha === folha && c.desenhar();
    try {
      const { lojas } = await c.completar();
      folha.salvas = (await lojas?.salvas?.listar()) ?? [];
      mostrar();
      folha.lista = (await lojas?.listar()) ?? [];
      mostrar();
      folha.abastecimento = await temAbastecimento(folha.lista);
    } catch (falha) {
      folha.erro = fraseDaFalha(falha, 'Não foi possível conferir as lojas agora.');
      // On the pairing screen the store that is already here is the way back, also without a network.
      if (estado.fase === 'config' && estado.loja)
        folha.lista = [{ id: '', nome: estado.loja, online: null, atual: true, legado: false }];
    }
    mostrar();
  };

  /**
   * Whether to offer "Abastecimento". The open store answers only its owner, and the other stores only the person for
   * whom this device was paired. A silent store is given up after some seconds.
   */
  const temAbastecimento = async (lista: readonly LojaPareada[]) => {
    const lojas = c.dentro?.porta.lojas;
    const aberta = lista.find(l => l.atual);
    if (!lojas || !aberta || lista.length < 2 || !ligada(c, 'lojas.abastecimento')) return false;
    const daqui = estado.fase === 'app' && lojas.daLoja(aberta.id);
    if (!daqui || !(await lojas.mesmaPessoa().catch(() => false))) return false;
    const r = await daqui.abastecimento().then(
      p => p.ler(AbortSignal.timeout(ESPERA_MS)),
      () => null,
    );
    return r?.ok === true;
  };

  /**
   * Opens another store; `soUma` has the Home show that one alone. Answers why that failed, or nothing when it worked, for
   * then the page starts anew.
   */
  const selecionar = async (id: string, { salva = false, soUma = false } = {}) => {
    try {
      const { lojas } = await c.completar();
      // First finish what is half done: it belongs to the store that is still open.
      const perda = await terminar(c);
      if (perda) return perda;
      if (!(await (salva ? lojas?.salvas?.abrir(id) : lojas?.selecionar(id))))
        return 'A loja não foi confirmada. Atualize a lista.';
      if (soUma) c.dentro?.controles.lojas.soUma();
      return trocar();
    } catch (falha) {
      return fraseDaFalha(falha, 'Não foi possível trocar de loja.');
    }
  };

  /** Locks the sheet while it does what was tapped there. `fazer` answers why that failed, for the sheet to say. */
  const ocupar = async (folha: FolhaDasLojas, fazer: () => Promise<string | undefined>) => {
    folha.ocupada = true;
    folha.erro = null;
    c.desenhar();
    const motivo = await fazer();
    if (!motivo) return;
    folha.erro = motivo;
    folha.ocupada = false;
    // The person has closed the sheet meanwhile.
    if (estado.folha !== folha) estado.aviso = naoDeu(motivo);
    c.desenhar();
  };

  const escolher = async (id: string) => {
    const folha = livre();
    if (!folha || !porta.lojas) return;
    c.pareamento.desistir();
    const { soUma } = folha;
    if (folha.lista?.some(l => l.id === id && l.atual)) {
      estado.folha = null;
      if (soUma) c.dentro?.controles.lojas.soUma();
      return estado.fase === 'config' ? c.pareamento.comecar() : c.desenhar();
    }
    const salva = folha.salvas.some(l => l.id === id);
    return ocupar(folha, () => selecionar(id, { salva, soUma }));
  };

  const escolherDireto = async (id: string) => {
    // The card was tapped again, while the page is finishing what the first tap has to wait for.
    if (estado.esperando !== null) return;
    const motivo = await selecionar(id);
    if (!motivo) return;
    estado.aviso = naoDeu(motivo);
    c.desenhar();
  };

  const trocar = (passagem?: Partial<Passagem>) => {
    esquecerRascunhos();
    return void c.recomecar(passagem);
  };

  const adicionar = () => {
    const folha = livre();
    if (!folha) return;
    if (estado.fase === 'app')
      return void ocupar(folha, async () => (await terminar(c)) ?? trocar({ adicionar: true }));
    esquecerRascunhos();
    c.entrada.desistir();
    mudar(c, { fase: 'config', config: configVazia(opcoes), folha: null, erro: null, destino: null });
    c.desenhar();
  };

  return { abrir, escolher, escolherDireto, adicionar };
};

export const botaoLojas = (c: Casca, classe = html`b`): Marcacao =>
  c.porta.lojas && (c.estado.fase !== 'app' || ligada(c, 'lojas.minhas'))
    ? html`<button type="button" class="${classe}" data-acao="minhas-lojas">Minhas lojas</button>`
    : VAZIO;

const situacao = (l: LojaPareada) =>
  l.atual ? html`Atual` : l.online === null ? html`Vínculo salvo` : l.online ? html`Online` : html`Offline`;

export const folhaLojas = ({ lista, salvas, abastecimento, ocupada, erro }: FolhaDasLojas): Marcacao => {
  const parada = ocupada && html` disabled`;
  return emFolha(
    { rotulo: html`Minhas lojas` },
    html`
    <h2>Minhas lojas</h2>
    <p class="nota">Ao trocar, os rascunhos desta tela são descartados. Envios pendentes continuam vinculados à loja de origem.</p>
    ${erro && html`<p class="erro" role="alert">${esc(erro)}</p>`}
    ${!lista && !erro && html`<p class="nota">Conferindo seus acessos…</p>`}
    ${
      // This button arrives after the stores. The sheet grows upwards, so above the stores it moves none of them.
      abastecimento &&
      html`<button type="button" class="b claro largo" data-acao="ab-abrir"${parada}>Abastecimento</button>`
    }
    ${[...(lista ?? []), ...salvas].map(
      l => html`
    <button type="button" class="b claro largo opcao" data-acao="loja-escolher:${esc(encodeURIComponent(l.id))}"${parada}><span><b>${esc(l.nome)}</b> · ${situacao(l)}</span></button>`,
    )}
    <div class="botoes">
      <button type="button" class="b claro" data-acao="lojas-fechar">Voltar</button>
      <button type="button" class="b" data-acao="lojas-nova"${parada}>Adicionar pelo QR</button>
    </div>`,
  );
};
