import type { Campo, ContextoDoControle, PartesDaTela } from '../../casca/contrato';
import { AGUARDANDO } from '../../kit/aguardando';
import { type Aviso, deuCerto, naoDeu, recado } from '../../kit/aviso';
import { codigoLido } from '../../kit/codigos';
import { dinheiroContrato } from '../../kit/dinheiro';
import { mudando } from '../../kit/em-dia';
import { enderecoDaFoto } from '../../kit/foto-de-produto';
import { criarVez } from '../../kit/vez';
import { criarComAprovacao } from '../../porta/com-aprovacao';
import type { FotoDoProduto, ProdutoDaFoto } from '../../porta/produto';
import type { ResultadoDaPorta } from '../../porta/resultado';
import type { PortaDosProdutos } from './contrato';
import { digitarNaFicha } from './digitar';
import { criarEdicaoGuardada } from './edicao-guardada';
import {
  acompanharFicha,
  edicaoDaFicha,
  entradaDaEdicao,
  mudancasDaEdicao,
  novaApresentacao,
  produtoDaFicha,
} from './edicao-regras';
import { noFormulario, telaEditarProduto } from './edicao-visoes';
import type { Edicao, TelaDaEdicao } from './estado';
import { criarMostrarFalta, faltaDaRecusa, type OCatalogo, perdoar } from './falta';

/** The pictures of the products, which are another feature's. */
export interface AsFotos {
  ler(productId: string): Promise<ResultadoDaPorta<FotoDoProduto>>;
  /** `aoSalvar` is told the new picture's data address; null when only the store knows whether it has a new one. */
  abrirCamera(produto: ProdutoDaFoto, aoSalvar: (foto: { depois: string } | null) => void): void;
}

type Contexto = Pick<ContextoDoControle, 'casca' | 'desenhar' | 'ligada' | 'opcoes' | 'raiz'> & {
  porta: PortaDosProdutos;
  catalogo: OCatalogo;
  fotos: AsFotos | undefined;
  /** Tells the feature of the shelf labels to read its list again: a raised price waits there for its new label. */
  etiquetasMudaram(): void;
};

type Aprovacao = ReturnType<PortaDosProdutos['produtos']['pedirAprovacao']>;

/** If a product opens faster than this, the person needs no notice that it is being opened. */
const DEMORA_MS = 400;
const NAO_SALVAS = 'Suas mudanças de antes estão aqui. Ainda não foram salvas.';
const MUDOU = 'O produto mudou na loja. Confira de novo antes de salvar.';

/** A product's whole sheet. Where a manager must approve, he is asked before it opens. */
export const criarEdicao = (ctx: Contexto) => {
  const { casca, desenhar, ligada, opcoes, raiz, porta, catalogo } = ctx;
  const mostrarFalta = criarMostrarFalta(ctx);
  const guardada = criarEdicaoGuardada(ctx);
  const aberta = () => (casca.sub?.t === 'editar' ? casca.sub : null);
  const naTela = (e: Edicao) => aberta()?.e === e;
  /** The open form, unless it is being reviewed. */
  const form = () => {
    const e = aberta()?.e;
    return e && noFormulario(e) ? e : null;
  };
  const avisar = (aviso: Aviso | null) => {
    casca.aviso = aviso;
    desenhar();
  };

  // ---- the manager ----

  /**
   * The requests to the manager, by product; `id` is the approval, once there is one. A person who leaves the product
   * and comes back finds the same request, and need not ask again.
   */
  const aprovacoes = new Map<string, { pedido: Aprovacao; id: string | null }>();

  /** Asks the manager, unless he was asked already. `recusada` is an approval that the store does not take any more. */
  const pedirAprovacao = (productId: string, nome: string, recusada?: string): Aprovacao => {
    const antes = aprovacoes.get(productId);
    if (antes && antes.id !== recusada) return antes.pedido;
    const pedido = porta.produtos.pedirAprovacao(`Abrir: Cadastrar e alterar produtos — ${nome}`);
    const esta = { pedido, id: null as string | null };
    aprovacoes.set(productId, esta);
    void pedido.then(r => {
      esta.id = r.ok ? r.data.approvalId : null;
      if (!esta.id && aprovacoes.get(productId) === esta) aprovacoes.delete(productId);
    });
    return pedido;
  };

  // ---- opening ----

  const novaAbertura = criarVez();

  const abrir = async () => {
    const tela = casca.sub;
    if (tela?.t !== 'modulo' || !ligada('produto.alterar')) return;
    const { query, view } = tela.m;
    const { id } = query;
    const permissao = view?.productEdit?.permissao ?? 'SEM_PERMISSAO';
    if (id === undefined || permissao === 'SEM_PERMISSAO') return;
    const vale = novaAbertura();
    const aqui = () => vale() && casca.sub === tela && tela.m.query.id === id;
    /** The person has opened a bottom sheet meanwhile, perhaps to type a new balance: the edit must not interrupt. */
    const foiAdiada = () => {
      if (!casca.folha) return false;
      avisar(permissao === 'APROVACAO' ? recado('O gerente aprovou a edição. Toque em Editar produto.') : null);
      return true;
    };

    let approvalId: string | undefined;
    if (permissao === 'APROVACAO') {
      avisar(recado(AGUARDANDO));
      const r = await pedirAprovacao(id, view?.sections[0]?.items[0]?.title ?? 'o produto');
      if (!aqui()) return;
      if (!r.ok) return avisar(naoDeu(r.motivo));
      if (!r.data.approvalId) return avisar(naoDeu('A edição não foi aprovada.'));
      approvalId = r.data.approvalId;
      if (foiAdiada()) return;
    }
    const demora = setTimeout(() => aqui() && avisar(recado('Abrindo a ficha…')), DEMORA_MS);
    const r = await porta.produtos.ficha(id);
    clearTimeout(demora);
    if (!aqui() || foiAdiada()) return;
    if (!r.ok) return avisar(naoDeu(r.motivo));
    const e = edicaoDaFicha(r.data, approvalId);
    const retomou = guardada.retomar(e);
    if (ctx.fotos) e.foto = { pode: permissao === 'DIRETO', tem: r.data.photo, url: null };
    casca.sub = { t: 'editar', e, volta: tela };
    avisar(retomou ? recado(NAO_SALVAS) : null);

    if (r.data.photo) void lerFoto(e);
    const unidades = await porta.unidades().catch(() => []);
    if (!unidades.length) return;
    e.unidades = unidades;
    if (naTela(e)) desenhar();
  };

  // ---- its picture ----

  const lerFoto = async ({ foto, ficha }: Edicao) => {
    if (!foto) return;
    const antes = foto.url;
    const r = await ctx.fotos?.ler(ficha.productId).catch(() => null);
    // The person may have taken a new photo meanwhile: this answer is the old one.
    if (!r?.ok || foto.url !== antes) return;
    Object.assign(foto, { tem: true, url: enderecoDaFoto(r.data) });
    if (aberta()?.e.foto === foto) desenhar();
  };

  /** Opens the camera. What was typed in the form is kept already, and is there again afterwards. */
  const fotografar = () => {
    const e = aberta()?.e;
    const foto = e?.foto;
    if (e?.fase !== 'editar' || !foto?.pode || !ligada('produto.alterar')) return;
    ctx.fotos?.abrirCamera(produtoDaFicha(e.ficha), nova => {
      if (nova) Object.assign(foto, { tem: true, url: nova.depois });
      else void lerFoto(e);
    });
  };

  // ---- reviewing and saving ----

  /** Reads the product again and updates the fields that the person has not changed. Answers why it failed, or null. */
  const reler = async (e: Edicao): Promise<string | null> => {
    const r = await porta.produtos.ficha(e.ficha.productId);
    if (!r.ok) return r.motivo;
    acompanharFicha(e, r.data);
    return null;
  };

  const conferir = async (e: Edicao) => {
    const lida = entradaDaEdicao(e);
    if ('falta' in lida) return mostrarFalta(e, lida.falta);
    e.fase = 'relendo';
    mostrarFalta(e, null);
    const motivo = await reler(e);
    e.fase = 'editar';
    if (!naTela(e)) return;
    if (motivo) return mostrarFalta(e, { frase: motivo });
    // Somebody may have typed on meanwhile.
    const agora = entradaDaEdicao(e);
    if ('falta' in agora) return mostrarFalta(e, agora.falta);
    e.fase = 'conferir';
    desenhar();
  };

  const gravarComAprovacao = criarComAprovacao();
  const novaGravacao = criarVez();

  /** The store takes a whole sheet, so it must be that of now: an older one would undo what others did since. */
  const enviar = async (e: Edicao, conferidas: string): Promise<ResultadoDaPorta<unknown>> => {
    const motivo = await reler(e);
    if (motivo) return { ok: false, motivo };
    const mudancas = mudancasDaEdicao(e);
    // The store has all of it already: an earlier try was saved, and only its answer got lost.
    if (!mudancas.length) return { ok: true, data: null };
    const lida = entradaDaEdicao(e);
    if ('falta' in lida || JSON.stringify(mudancas) !== conferidas) return { ok: false, motivo: MUDOU };
    // The photo is left out: a new one must not turn the repeat of a save into another change.
    const visto = JSON.stringify([e.abertura, { ...e.ficha, photo: null }]);
    return mudando('produtos', porta.produtos.salvar(e.ficha.productId, lida.entrada, visto, e.approvalId));
  };

  const gravar = (e: Edicao, conferidas: string) => {
    const { productId, description } = e.ficha;
    const vale = novaGravacao();
    const naFase = (fase: Edicao['fase']) => {
      e.fase = fase;
      desenhar();
    };
    return gravarComAprovacao({
      mudanca: productId + conferidas,
      // A person who needs an approval got it before the form opened.
      precisa: false,
      pedir: () => pedirAprovacao(productId, description, e.approvalId),
      aguardando: () => naFase('aguardando'),
      aberta: () => vale() && naTela(e),
      gravar: nova => {
        if (nova) e.approvalId = nova;
        naFase('gravando');
        return enviar(e, conferidas);
      },
      frases: { semPedido: '', negada: 'A alteração não foi aprovada. Nada foi salvo.' },
    });
  };

  const salvar = async ({ e, volta }: TelaDaEdicao) => {
    const lida = entradaDaEdicao(e);
    const mudancas = mudancasDaEdicao(e);
    if ('falta' in lida || !mudancas.length) return;
    e.falta = null;
    const { entrada } = lida;
    const { productId, price } = e.ficha;
    const r = await gravar(e, JSON.stringify(mudancas));
    if (!r) return;
    if (!r.ok) {
      const falta = await faltaDaRecusa(r, catalogo);
      if (r.talvezFeita) {
        e.enviada = { campos: { ...e.campos }, aps: e.aps.map(ap => ({ ...ap })) };
        ctx.etiquetasMudaram();
      }
      e.fase = 'conferir';
      return naTela(e) ? mostrarFalta(e, falta) : avisar(naoDeu(`${entrada.description}: ${r.motivo}`));
    }
    aprovacoes.delete(productId);
    guardada.largar(e);
    const subiu = entrada.price !== null && price !== null && Number(entrada.price) > Number(price);
    const daEtiqueta = ' O caixa cobra o preço novo depois da etiqueta trocada (Etiquetas a trocar).';
    const aviso = deuCerto(`Produto salvo por ${casca.pessoa?.nome || 'você'} (pelo App).${subiu ? daEtiqueta : ''}`);
    if (naTela(e)) casca.sub = volta;
    avisar(aviso);
    ctx.etiquetasMudaram();
  };

  // ---- packages ----

  const bipar = async (n: number) => {
    const e = form();
    const ap = e?.aps.find(a => a.n === n);
    if (!opcoes.camera || !e || !ap || e.lendo !== null) return;
    e.lendo = n;
    mostrarFalta(e, null);
    const leitura = await opcoes.camera.ler('PROMOCAO');
    e.lendo = null;
    const { codigo, erro } = leitura ? codigoLido(leitura) : {};
    if (codigo !== undefined) ap.codigo = codigo;
    if (naTela(e)) mostrarFalta(e, erro ? { frase: erro } : null);
  };

  const guardar = () => {
    const e = aberta()?.e;
    if (e) guardada.guardar(e);
  };

  return {
    abrir: () => void abrir(),
    fotografar,
    /** Called after each redraw: keeps what was typed, for the phone may throw the page away. */
    guardar,
    tela: ({ e }: TelaDaEdicao): PartesDaTela => {
      const editando = noFormulario(e);
      return {
        corpo: telaEditarProduto(e, opcoes.camera !== undefined),
        lugar: `editar:${e.ficha.productId}${editando ? '' : ':conferir'}`,
        titulo: editando ? 'Editar produto' : 'Conferir',
        subtitulo: e.ficha.description,
        voltar: editando ? 'ed-cancelar' : 'ed-voltar',
      };
    },

    cancelar: () => {
      const tela = aberta();
      if (!tela || !form()) return;
      const { e, volta } = tela;
      guardada.largar(e);
      casca.sub = volta;
      avisar(null);
    },
    /** Goes back from the review to the form, also while the manager is still deciding. */
    voltar: () => {
      const e = aberta()?.e;
      if (!e || e.fase === 'gravando') return;
      novaGravacao();
      e.fase = 'editar';
      mostrarFalta(e, null);
    },
    mais: () => {
      const e = form();
      if (!e) return;
      const n = e.numeradas++;
      e.aps.push(novaApresentacao(n));
      desenhar();
      raiz.querySelector<HTMLInputElement>(`[name="ap-nome-${n}"]`)?.focus();
    },
    tirar: (n: number) => {
      const e = form();
      if (!e) return;
      e.aps = e.aps.filter(ap => ap.n !== n);
      desenhar();
    },
    bipar: (n: number) => void bipar(n),

    enviar: () => {
      const tela = aberta();
      if (tela?.e.fase === 'editar') void conferir(tela.e);
      if (tela?.e.fase === 'conferir') void salvar(tela);
    },
    digitar: (campo: Campo) => {
      const e = form();
      if (!e) return;
      perdoar(e, campo, ctx);
      const [, nome = '', n] = /^ap-(\w+)-(\d+)$/.exec(campo.name) ?? [];
      const daApresentacao = CAMPOS_DA_APRESENTACAO[nome];
      const ap = e.aps.find(a => a.n === Number(n));
      if (!daApresentacao) digitarNaFicha(e.campos, campo, dinheiroContrato);
      else if (ap) ap[daApresentacao] = campo.value;
      guardar();
    },
  };
};

/** The fields of a package, by the middle of their names in the form: the code of package 3 is `ap-cod-3`. */
const CAMPOS_DA_APRESENTACAO: Readonly<Record<string, 'nome' | 'fator' | 'codigo' | 'preco'>> = {
  nome: 'nome',
  fator: 'fator',
  cod: 'codigo',
  preco: 'preco',
};
