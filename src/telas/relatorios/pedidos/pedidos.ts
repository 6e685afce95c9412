/*
 * Controls the purchase-request screen: it reads the list or one group into the state in
 * `casca.sub`, keeps the discard sheet in `casca.folha`, and closes groups as bought or discarded.
 * Actions arrive through `clique` and `enviar`; both ways of closing run through `fechar`, which
 * sends the write and decides what is shown next. The person may move on during any wait, so the
 * closing code compares the open state, group and sheet with those it began with before it touches
 * them. `montar` has whatever is open read again when it is out of date.
 */
import './pedidos.css';
import type { ContextoDoControle, PartesDaTela, Valor } from '../../../casca/contrato';
import { comAberta, porNome } from '../../../kit/acoes';
import { deuCerto, naoDeu, recado } from '../../../kit/aviso';
import { criarEmDia, mudando } from '../../../kit/em-dia';
import { criarConsultar } from '../../../porta/consulta';
import { criarSemRepetir } from '../../../porta/sem-repetir';
import { periodoDias } from '../periodo';
import { JA_FECHADO, type PortaDosPedidos } from './contrato';
import type { EscolhaDosPedidos, EstadoDosPedidos, FolhaDescartar, JanelaDosPedidos, TelaDosPedidos } from './estado';
import { folhaDescartarApp, MOTIVOS_DESCARTE_APP, telaPedidosApp } from './pedidos-visoes';

export type ContextoDosPedidos = Pick<ContextoDoControle, 'casca' | 'agora' | 'desenhar' | 'raiz'> & {
  porta: PortaDosPedidos;
};

/**
 * Equal to the `maxlength` of the typed field in the sheet.
 */
const MAX_MOTIVO = 200;

/**
 * Built anew for each opening, because `fechando` is a Set that changes in place; a shared one
 * would carry locks from one opening to the next.
 */
export const estadoPedidosAppInicial = (): EstadoDosPedidos => ({
  dias: 7,
  soSem: false,
  lista: null,
  loading: false,
  erro: null,
  ficha: null,
  grupo: null,
  fechando: new Set(),
});

/** What customers asked for and the store did not have, for whoever buys for it. */
export const criarControlePedidos = ({ casca, agora, desenhar, raiz, porta }: ContextoDosPedidos) => {
  // List and group share this one, so a new question gives up the one still waiting, also when a
  // group is opened while the list loads.
  const consultar = criarConsultar(desenhar);
  /** `closed` is null when the group is found closed after a lost answer: who has closed it, only its record tells. */
  const fecharUmaVez = criarSemRepetir<{ closed: number | null }>(0);

  // Returns the state object itself. Each opening makes a new one, so `aberta() === p` is false
  // after the screen was left and opened again.
  const aberta = () => (casca.sub?.t === 'pedidos' ? casca.sub.p : null);
  const folha = () => (casca.folha?.t === 'pc-descartar' ? casca.folha : null);

  const emDia = criarEmDia(
    aberta,
    () => ['pedidos'],
    p => (p.ficha === null ? carregarPedidos(p) : abrirPedido(p, p.ficha)),
  );

  const carregarPedidos = (p: EstadoDosPedidos) => {
    // Copied before the wait: `p` may hold another choice when the answer comes, and `de` must
    // name the one that was asked.
    const { dias, soSem } = p;
    emDia.lendo(p);
    // Today counts as one of the days: 7 days on 2026-10-19 ask from 2026-10-13 to 2026-10-19. The
    // filter is left out when off, not sent as false.
    const pergunta = { ...periodoDias(dias, agora()), ...(soSem && { onlyUnlinked: true as const }) };
    return consultar(
      p,
      sinal => porta.lista(pergunta, sinal),
      lista => {
        p.lista = { ...lista, de: { dias, soSem }, em: agora() };
      },
    );
  };

  const abrirPedido = (p: EstadoDosPedidos, groupId: string) => {
    // Must run before `ficha` changes. Another group clears the old content, so its name and
    // counts never stand under the new id; reading the same group again keeps it on the screen.
    if (p.ficha !== groupId) p.grupo = null;
    p.ficha = groupId;
    emDia.lendo(p);
    return consultar(
      p,
      sinal => porta.grupo(groupId, sinal),
      grupo => {
        p.grupo = grupo;
      },
    );
  };

  const voltarALista = (p: EstadoDosPedidos) => {
    // The group goes too, since the title is taken from it whenever it is there.
    p.ficha = p.grupo = null;
    void carregarPedidos(p);
  };

  const escolher = (p: EstadoDosPedidos, mudanca: Partial<EscolhaDosPedidos>) => {
    Object.assign(p, mudanca);
    void carregarPedidos(p);
  };

  // ---- closing a group ----

  interface Fechamento {
    groupId: string;
    nome: string;
    /** Why the group is discarded; null when the product was bought. */
    reason: string | null;
  }

  /**
   * Closes a group. By the time of the answer the person may have opened another one. Returns why the group stays open;
   * null when it is closed.
   */
  const fechar = async (p: EstadoDosPedidos, { groupId, nome, reason }: Fechamento): Promise<string | null> => {
    // Locked before the first wait, so a second tap during the sending finds the id here and
    // stops.
    p.fechando.add(groupId);
    p.erro = null;
    desenhar();
    const escrita = fecharUmaVez({
      assunto: groupId,
      enviar: () => (reason === null ? porta.atender(groupId) : porta.descartar(groupId, reason)),
      // Settles a lost answer by reading the group: open requests left mean that it was not
      // closed, and zero counts as closed by an unknown hand.
      conferir: async () => ((await porta.grupo(groupId)).openTotal ? null : { closed: null }),
    });
    const r = await mudando('pedidos', escrita);
    p.fechando.delete(groupId);
    // NOTHING_OPEN goes on as a success, since the group is closed, which is what was wanted.
    if (!r.ok && r.codigo !== 'NOTHING_OPEN') {
      // Has the group read again now: a reading that begins later would take the refusal off the screen.
      desenhar();
      return r.motivo;
    }

    const closed = r.ok ? r.data.closed : null;
    const naTela = aberta() === p && p.ficha === groupId;
    // Matched by group, so a sheet opened meanwhile for another one stays.
    if (folha()?.groupId === groupId) casca.folha = null;
    // A known count is announced wherever the person is now. Without one, the notice is needed
    // only if the group is off the screen; if it is open, its own page says that it is closed.
    if (closed !== null) casca.aviso = deuCerto(`${nome}: ${comoFechou(closed, reason)}`);
    else if (!naTela) casca.aviso = recado(`${nome}: ${JA_FECHADO}`);

    // Only the person's own closing leads back to the list. Otherwise the redraw is enough, as
    // `montar` then has stale data read again.
    if (naTela && closed !== null) voltarALista(p);
    else desenhar();
    return null;
  };

  const atenderPedido = async () => {
    const p = aberta();
    const groupId = p?.ficha;
    if (!p || !groupId || p.fechando.has(groupId)) return;
    const nome = p.grupo?.name ?? 'Pedido';
    const motivo = await fechar(p, { groupId, nome, reason: null });
    if (motivo === null) return;
    // `p.erro` shows on whatever the screen has open, so it is used only while this group is;
    // elsewhere the notice names the group. It is set after `fechar`, whose redraw starts a
    // reading.
    if (aberta() === p && p.ficha === groupId) p.erro = motivo;
    else casca.aviso = naoDeu(`${nome}: ${motivo}`);
    desenhar();
  };

  const descartarPedido = async (f: FolhaDescartar, outro: string) => {
    const p = aberta();
    if (!p || f.enviando) return;
    f.enviando = true;
    f.erro = null;
    // Trimmed first, so a field with only spaces falls back to the marked reason; the cut comes
    // last.
    const motivo = await fechar(p, { ...f, reason: (outro.trim() || f.motivo).slice(0, MAX_MOTIVO) });
    f.enviando = false;
    if (motivo === null) return;
    // Compared as an object: a sheet closed and opened again for the same group is a different
    // one.
    if (folha() === f) f.erro = motivo;
    else casca.aviso = naoDeu(`${f.nome}: ${motivo}`);
    desenhar();
  };

  const naAberta = comAberta(aberta);

  return {
    abrir: () => {
      const p = estadoPedidosAppInicial();
      casca.sub = { t: 'pedidos', p };
      casca.folha = null;
      casca.aviso = null;
      void carregarPedidos(p);
    },

    tela: ({ p }: TelaDosPedidos): PartesDaTela => ({
      corpo: telaPedidosApp(p, agora()),
      titulo: p.grupo?.name ?? 'Pedido de compras',
      ...(p.ficha === null
        ? { subtitulo: `${p.dias === 1 ? 'hoje' : `${p.dias} dias`} · os mais pedidos`, voltar: 'fechar-sub' }
        : {
            subtitulo: `${p.grupo ? pedidos(p.grupo.openTotal) : '… pedidos'} em aberto`,
            voltar: 'pc-voltar',
            lugar: p.ficha,
          }),
    }),
    folha: folhaDescartarApp,
    podeFecharFolha: () => !folha()?.enviando,
    montar: emDia.conferir,

    clique: porNome<[arg?: string]>({
      'pc-periodo': naAberta((p, arg) => {
        // Matching against the known windows drops any other argument, such as "15", without a
        // reading.
        const dias = JANELAS.find(n => String(n) === arg);
        if (dias) escolher(p, { dias });
      }),
      'pc-so-sem': naAberta(p => escolher(p, { soSem: !p.soSem })),
      'pc-atualizar': naAberta(carregarPedidos),
      'pc-abrir': naAberta((p, groupId) => {
        if (!groupId) return;
        // The status line may still speak of another group.
        casca.aviso = null;
        void abrirPedido(p, groupId);
      }),
      'pc-ficha-atualizar': naAberta(p => p.ficha !== null && abrirPedido(p, p.ficha)),
      'pc-voltar': naAberta(voltarALista),
      'pc-atender': atenderPedido,
      'pc-descartar': naAberta(({ ficha, grupo, fechando }) => {
        // The sheet needs the group's name, so it does not open before the group has arrived, nor
        // while it is being closed.
        if (ficha === null || !grupo || fechando.has(ficha)) return;
        const [motivo] = MOTIVOS_DESCARTE_APP;
        casca.folha = { t: 'pc-descartar', groupId: ficha, nome: grupo.name, motivo, erro: null, enviando: false };
        desenhar();
      }),
      'pc-motivo': motivo => {
        const f = folha();
        if (!f || !motivo || f.enviando) return;
        f.motivo = motivo;
        // The person has chosen a fixed reason: empty the field here, as a redraw keeps what was typed.
        const outro = raiz.querySelector<HTMLInputElement>('.folha [name="outro"]');
        if (outro) outro.value = '';
        desenhar();
      },
    }),

    enviar: porNome<[valor: Valor]>({
      'pc-descartar': valor => {
        const f = folha();
        if (f) void descartarPedido(f, valor('outro'));
      },
    }),
  };
};

/**
 * Used above only inside a click handler, which runs after the module has loaded.
 */
const JANELAS: readonly JanelaDosPedidos[] = [1, 7, 30];

const s = (n: number) => (n === 1 ? '' : 's');
const pedidos = (n: number) => `${n} pedido${s(n)}`;

/**
 * With 9 requests and no reason: "9 pedidos marcados como comprado/atendido…"; with 1 and a
 * reason: "1 pedido descartado (…)."
 */
const comoFechou = (n: number, reason: string | null) =>
  reason === null
    ? `${pedidos(n)} marcado${s(n)} como comprado/atendido. Pedido novo volta à lista.`
    : `${pedidos(n)} descartado${s(n)} (${reason}).`;
