import { porNome } from '../kit/acoes';
import { deuCerto, naoDeu, recado } from '../kit/aviso';
import { copiarTexto } from '../kit/copiar';
import { haTrabalhoPelaMetade } from '../kit/rascunho';
import { umDe } from '../kit/um-de';
import { NOME_MODULO } from '../kit/visoes';
import type { Modulo } from '../porta/contrato';
import type { ModuloDeLeitura } from '../telas/modulos/contrato';
import type { Casca } from './casca';
import type { Aba, Controle, TelaDeDentro } from './contrato';
import { temSessao } from './entrada';
import { folhaEscreve, guardarOlho, mudar } from './estado';
import {
  ligada,
  podeAssistente,
  podeCompras,
  podeCred,
  podeCriarPromocao,
  podeEtiquetas,
  podeModoTv,
  podePrecificar,
  podeProdutosTabela,
  podeVender,
  podeVideoOfertas,
  somenteCobranca,
  somenteEntrega,
  temAba,
  temModulo,
} from './permissoes';
import { deixar, porCima } from './por-cima';
import type { Tardio } from './tardio';

interface Toque {
  acao: string;
  arg: string | undefined;
}

/** True ends the tap; false lets it go on to the next row. */
type Faz = (c: Casca, t: Toque) => boolean | undefined;

/** One named action. It ends the tap, unless its condition fails. */
const acao =
  (nome: string, quando: (c: Casca) => boolean, faz: (c: Casca, arg: string | undefined) => unknown): Faz =>
  (c, t) => {
    if (t.acao !== nome || !quando(c)) return false;
    faz(c, t.arg);
    return true;
  };

const sempre = () => true;
const noApp = (c: Casca) => c.estado.fase === 'app';
const folha = (t: string) => (c: Casca) => c.estado.folha?.t === t;
const comeca = (t: Toque, ...inicios: string[]) => inicios.some(i => t.acao.startsWith(i));

/**
 * The taps after which a register's request stays open, also those within the sheets that may lie over it. Any other tap
 * leads elsewhere, and closes the request first: else a feature would open its screen below it, out of sight.
 */
const FICA: readonly string[] = [
  'pedido',
  'aprovar',
  'recusar',
  'confirmar',
  'ajuda-atender',
  'toast',
  'fechar-folha',
  'fechar-sub',
  'olho',
  'reconectar-loja',
  'recarregar',
  'avisos-abrir',
  'avisos-ativar',
  'avisos-depois',
  'sino',
  'sn-aba',
  'sn-abrir',
  'sn-atualizar',
  'sn-vistos',
  'sn-voltar',
  'al-atualizar',
  'lojas-seletor',
  'minhas-lojas',
  'lojas-fechar',
  'lojas-nova',
  'loja-escolher',
  'sair',
  'sair-cancelar',
  'sair-confirmar',
];

/**
 * Each tap is offered to these rows from the top. Their order binds: it decides which profile may do what, and which
 * screen gets an action before the others.
 */
const CAMINHO: readonly Faz[] = [
  (c, t) => {
    if (!FICA.includes(t.acao)) deixar(c);
    return false;
  },
  acao('recarregar', sempre, c => c.recomecar({}, 'recarregar')),
  acao('minhas-lojas', sempre, c => c.lojas.abrir()),
  acao('lojas-fechar', sempre, c => fecharFolha(c)),
  acao('lojas-nova', folha('lojas'), c => c.lojas.adicionar()),
  acao('loja-escolher', folha('lojas'), (c, id = '') => c.lojas.escolher(decodeURIComponent(id))),
  acao('sair', noApp, c => abrirFolhaSair(c)),
  acao('sair-cancelar', noApp, c => fecharFolha(c)),
  acao('sair-confirmar', folha('sair'), c => c.entrada.sair()),
  acao(
    'enCarteira',
    c => noApp(c) && somenteEntrega(c) && temModulo(c, 'COBRANCA'),
    c => c.dentro?.controles.cobranca?.com(k => k.abrir()),
  ),
  // Street profiles may do nothing but their own actions, and take the customer photos that the store may ask anybody
  // for.
  (c, t) =>
    noApp(c) &&
    somenteEntrega(c) &&
    !comeca(t, 'en-', 'cb-', 'avisos-', 'cr-foto', 'cr-cam-') &&
    t.acao !== 'fechar-folha',
  (c, t) => noApp(c) && somenteCobranca(c) && !comeca(t, 'cb-', 'cr-foto', 'cr-cam-') && t.acao !== 'fechar-folha',
  acao('pn-abrir', podePrecificar, c => abrirTela(c, { t: 'precificar' }, c.dentro?.controles.precificar)),
  acao('pc-compras', podeCompras, c => c.dentro?.controles.compras?.com(k => k.abrir())),
  acao('pc-produtos', podeProdutosTabela, c => c.dentro?.controles.catalogo?.com(k => k.abrir())),
  acao('pr-abrir', podeCriarPromocao, c => abrirTela(c, { t: 'promocoes' }, c.dentro?.controles.promocoes)),
  acao('vo-abrir', podeVideoOfertas, c => abrirVideo(c)),
  acao(
    'vo-fechar',
    c => c.estado.sub?.t === 'video',
    c => fecharVideo(c),
  ),
  acao('et-abrir', podeEtiquetas, c => abrirTela(c, { t: 'etiquetas' }, c.dentro?.controles.etiquetas)),
  acao('ia-abrir', podeAssistente, c => abrirTela(c, { t: 'assistente' }, c.dentro?.controles.assistente)),
  acao('tv-abrir', podeModoTv, c => c.dentro?.controles.modoTv?.com(k => k.abrir())),
  acao('sino', noApp, c => ligada(c, 'alertas.ver') && c.dentro?.controles.sino?.com(k => k.abrir())),
  (c, t) => daCasca(t.acao, c, t.arg),
  (c, t) => c.dentro?.todos().some(k => k.clique?.(t.acao, t.arg)),
  (c, t) => carregarDono(c, t),
];

/** The shell's own actions. */
const daCasca = porNome<[c: Casca, arg: string | undefined]>({
  entrar: c => c.entrada.entrar(),
  'entrar-senha': c => abrirEntrada(c, 'senha'),
  'entrar-biometria': c => temSessao(c) && abrirEntrada(c, 'biometria'),
  'cfg-qr': c => c.pareamento.lerQr(),
  'cfg-copiar-convite': c => c.pareamento.copiarConvite(),
  'cfg-continuar': c => c.pareamento.continuar(),
  'cfg-demo': c => !c.marca.ler() && location.assign('?demo=1'),
  aba: (c, arg) => ehAba(arg) && abrirAba(c, arg),
  modulo: (c, arg) => abrirModulo(c, arg ?? ''),
  scanner: c => lerCodigo(c),
  'copiar-sku': (c, sku) => sku && void copiarSku(c, sku),
  'fechar-folha': c => (folhaEscreve(c) && !porCima(c.estado)) || fecharFolha(c),
  'fechar-sub': c => fecharTela(c),
  'lojas-abrir': (c, i) => abrirLoja(c, Number(i)),
  olho: c => trocarOlho(c),
  toast: c => abrirToast(c),
});

export const tocar = (c: Casca, texto: string) => {
  const [, nome = texto, arg] = /^([^:]*):([\s\S]*)$/.exec(texto) ?? [];
  const toque = { acao: nome, arg };
  CAMINHO.some(faz => faz(c, toque));
};

/**
 * A tap on a button of a feature that has not loaded yet, drawn by another screen: loads the feature, which then takes
 * the tap.
 */
const carregarDono = (c: Casca, { acao, arg }: Toque) => {
  const dono = c.dentro?.tardios.find(f => !f.pronto && f.prefixos.some(p => acao.startsWith(p)));
  dono?.com(k => k.clique?.(acao, arg));
  return dono !== undefined;
};

// ---- what the shell's own actions do ----

const fecharFolha = (c: Casca) => {
  c.estado.folha = null;
  c.desenhar();
};

const fecharTela = (c: Casca) => {
  mudar(c, { sub: null, folha: null, aviso: null, ...porCima(c.estado)?.sobre });
  c.desenhar();
};

const abrirFolhaSair = (c: Casca) => {
  c.estado.folha = { t: 'sair' };
  c.desenhar();
};

const abrirEntrada = (c: Casca, entrada: 'senha' | 'biometria') => {
  if (!c.porta.sessao) c.estado.erro = 'Entrar com usuário e senha chega com a ligação à loja pela nuvem.';
  else {
    c.entrada.desistir();
    mudar(c, { entrada, erro: null });
  }
  c.desenhar();
};

/**
 * Opens another store at one tap. Where half-done work would be lost, as a quote with products in it, the sheet "Minhas
 * lojas" opens instead, which warns of that.
 */
const abrirLoja = (c: Casca, i: number) => {
  const { lojas, vender, video } = c.dentro?.controles ?? {};
  const loja = lojas?.loja(i);
  if (!loja) return;
  const ir = () => {
    lojas?.verSoUma();
    if (!loja.atual) void c.lojas.escolherDireto(loja.id);
  };
  if (loja.atual) ir();
  else if (haTrabalhoPelaMetade() || video?.pronto?.temAlgo()) void c.lojas.abrir(true);
  else if (vender) vender.com(k => (k.temProdutos() ? c.lojas.abrir(true) : ir()));
  else ir();
};

/** Opens a screen whose `abrir` only starts it, and leaves its record in `sub` to the shell. */
const abrirTela = <K extends Controle & { abrir(): void }>(c: Casca, sub: TelaDeDentro, controle?: Tardio<K>) =>
  controle?.com(k => {
    mudar(c, { sub, folha: null, aviso: null });
    k.abrir();
    c.desenhar();
  });

const abrirVideo = (c: Casca) => {
  const { sub } = c.estado;
  const volta: TelaDeDentro = sub?.t === 'promocoes' ? sub : { t: 'promocoes' };
  abrirTela(c, { t: 'video', volta }, c.dentro?.controles.video);
};

const fecharVideo = (c: Casca) => {
  const { sub } = c.estado;
  if (sub?.t === 'video') c.estado.sub = sub.volta;
  c.desenhar();
};

const ehAba = umDe<Aba>('inicio', 'vender', 'aprovar', 'mais');

const abrirAba = (c: Casca, aba: Aba) => {
  if (!temAba(c, aba)) return;
  const k = c.dentro?.controles;
  mudar(c, { aba, sub: null, folha: null, aviso: (aba === 'inicio' && k?.inicio.calada()) || null });
  if (aba === 'aprovar') k?.ajudas.limparErro();
  c.desenhar();
  if (aba === 'inicio') void k?.inicio.atualizarPainel();
  if (aba === 'vender' && podeVender(c)) k?.vender?.com(() => c.desenhar());
  // Other people change prices and print labels too: read again how many labels wait.
  if ((aba === 'inicio' || aba === 'mais') && podeEtiquetas(c)) k?.etiquetas?.emSilencio(e => e.atualizar());
  if (aba === 'aprovar') void Promise.all([k?.aprovar.atualizar(), k?.ajudas.atualizar()]);
};

const leitura = (modulo: ModuloDeLeitura) => (c: Casca) => c.dentro?.controles.modulos?.com(k => k.abrir(modulo));

/** Above these lists stand the customers who owe, and the photo that the back office asks for: both are read anew. */
const comCrediario = (abrir: (c: Casca) => void) => (c: Casca) => {
  abrir(c);
  if (!podeCred(c)) return;
  c.dentro?.controles.crediario?.emSilencio(k => k.atualizarInicio(true));
  c.dentro?.controles.clientes?.emSilencio(k => k.lerPedidosDeFoto());
};

/** Where a tile of the Mais grid leads. A module without its row has no screen yet. */
const MODULOS: Readonly<Partial<Record<Modulo, (c: Casca) => unknown>>> = {
  APROVAR: c => abrirAba(c, 'aprovar'),
  VENDEDOR: c => abrirAba(c, 'vender'),
  COBRANCA: c => c.dentro?.controles.cobranca?.com(k => k.abrir()),
  ENTREGAS: c => c.dentro?.controles.entregas?.com(k => k.abrir()),
  INVENTARIO: c => c.dentro?.controles.contagem?.com(k => k.abrirInventario()),
  CONTAS_PAGAR: c => abrirContas(c),
  PEDIDO_COMPRAS: c => abrirPedidos(c),
  RELATORIOS: c => c.dentro?.controles.relatorios.abrir(),
  ALERTAS: c => c.dentro?.controles.sino?.com(k => k.abrirAjustes()),
  PDV: leitura('sales'),
  FINANCEIRO: comCrediario(leitura('finance')),
  CLIENTES: comCrediario(leitura('customers')),
  PRODUTOS: leitura('products'),
  ESTOQUE: leitura('stock'),
};

const abrirContas = (c: Casca) => {
  const contas = c.dentro?.controles.contas;
  if (contas) return contas.com(k => k.abrir('AVENCER'));
  c.estado.aviso = recado('Contas a pagar: esta ligação ainda não entrega (atualize o servidor da loja).');
  c.desenhar();
};

const abrirPedidos = (c: Casca) => {
  const pedidos = c.dentro?.controles.pedidos;
  if (pedidos) return pedidos.com(k => k.abrir());
  c.estado.aviso = recado('Pedidos de compras: esta ligação ainda não entrega (atualize o servidor da loja).');
  c.desenhar();
};

const abrirModulo = (c: Casca, codigo: string) => {
  const modulo = c.estado.pessoa?.modulos.find(m => m === codigo);
  if (!modulo) return;
  const abrir = MODULOS[modulo];
  if (abrir) return void abrir(c);
  c.estado.aviso = recado(`${NOME_MODULO[modulo]}: em construção — chega com a ligação à loja pela nuvem.`);
  c.desenhar();
};

const copiarSku = async (c: Casca, sku: string) => {
  const copiou = await copiarTexto(sku);
  c.estado.aviso = copiou ? deuCerto(`SKU ${sku} copiado.`) : naoDeu(`Não deu para copiar. O número é ${sku}.`);
  c.desenhar();
};

const trocarOlho = (c: Casca) => {
  c.estado.ocultar = !c.estado.ocultar;
  guardarOlho(c.estado.ocultar);
  c.desenhar();
};

/**
 * The open screen may read the code itself. So does the quote on the Vender tab, also while its files are still
 * loading.
 */
const lerCodigo = (c: Casca) => {
  if (!c.dentro || c.dentro.todos().some(k => k.lerCodigo?.())) return;
  const { contagem, vender } = c.dentro.controles;
  if (c.estado.aba === 'vender' && !c.estado.sub && podeVender(c)) vender?.com(k => k.lerCodigo());
  else contagem?.com(k => k.abrirScanner());
};

/** Opens the request or the call for help that the toast is about. A toast about a cash withdrawal only closes. */
const abrirToast = (c: Casca) => {
  const [, tipo, id = ''] = /^(\w+):(.+)$/.exec(c.estado.toast?.acao ?? '') ?? [];
  c.estado.toast = null;
  if (tipo === 'ajuda') c.dentro?.controles.ajudas.abrir(id);
  else if (tipo === 'pedido') c.dentro?.controles.aprovar.abrir(id);
  else c.desenhar();
};
