import type { ContextoDoControle } from '../../casca/contrato';
import { deuCerto, naoDeu } from '../../kit/aviso';
import { type Dia, dataValida, diaLocal } from '../../kit/dia';
import { ateOFim, seNaoVir } from '../../kit/em-curso';
import { mudando } from '../../kit/em-dia';
import { semEsperarMuito } from '../../kit/espera';
import { html } from '../../kit/marcacao';
import { plural } from '../../kit/quantidade';
import { criarComAprovacao } from '../../porta/com-aprovacao';
import { criarComoVisto } from '../../porta/como-visto';
import { comoResultado, dadosDe, type Recusa, type ResultadoDaPorta } from '../../porta/resultado';
import { criarSemRepetir } from '../../porta/sem-repetir';
import type { EntradaDaPromocao, PortaDasPromocoes, PreviaDaPromocao, PromocaoDaLoja } from './contrato';
import type { EstadoDoCriarPromocao, FolhaDeAprovacao, PromocaoEnviada, PromocaoSalva } from './estado';
import { FRASES_PROMOCAO } from './frases';
import { assinaturaDe, itensDaPromocao, previaValida, regraGeral } from './linhas';
import { OUTROS_VALORES, tireRecusados } from './textos';
import { caixaTenhoVale, DE_ANTES, fraseSalva, naoRecusados } from './validade-visoes';

type Contexto = Pick<ContextoDoControle, 'casca' | 'agora' | 'desenhar'> & {
  porta: PortaDasPromocoes;
};

const SEM_PEDIDO =
  'Sua função de promoções é "Com aprovação" e esta ligação ainda não pede a aprovação pelo App. Crie pela Dervona.';
const NOME_MAXIMO = 120;

/** The days and the name as the store takes them, or what is wrong with them. */
const lerValidade = (
  { nome, de, ate }: Pick<EstadoDoCriarPromocao, 'nome' | 'de' | 'ate'>,
  hoje: Dia,
): { erro: string } | { erro: null; name: string; startsOn: Dia; endsOn: Dia } => {
  const name = nome.trim().slice(0, NOME_MAXIMO);
  if (name.length < 2) return { erro: 'Dê um nome à promoção (ex.: Ofertas da semana).' };
  if (!dataValida(de) || !dataValida(ate)) return { erro: 'Confira as datas de e até.' };
  if (ate < de) return { erro: 'O "até" vem depois do "de".' };
  if (ate < hoje) return { erro: 'O "até" já passou: a promoção terminaria antes de hoje.' };
  return { erro: null, name, startsOn: de, endsOn: ate };
};

const DOS_DIAS = ['DATES_INVALID', 'ENDS_IN_PAST'];
/** Whether a refusal is about a product. The step before shows which one, once the store has calculated again. */
const sobreProdutos = (codigo = '') => Object.hasOwn(FRASES_PROMOCAO, codigo) && !DOS_DIAS.includes(codigo);

/** The whole form as text, to tell whether it is still what was sent. */
const formaDe = (s: EstadoDoCriarPromocao) => JSON.stringify([assinaturaDe(s), s.nome.trim(), s.de, s.ate, s.onde]);

const mesmos = (a: readonly string[], b: readonly string[]) => a.length === b.length && a.every(x => b.includes(x));

/** Saves the new promotion once, with a manager's approval for people who need one. */
export const criarSalvar = (
  { casca, agora, desenhar, porta }: Contexto,
  estado: EstadoDoCriarPromocao,
  { guardar, estoqueTv }: { guardar(): void; estoqueTv(): boolean | null },
) => {
  const gravarComAprovacao = criarComAprovacao();
  const comoVisto = criarComoVisto();
  let umaVez = criarSemRepetir<PromocaoSalva>();
  const naTela = () => casca.sub?.t === 'promocoes';

  /**
   * The saved promotion with the store's prices, or, if the store does not answer, with those of its last calculation.
   */
  const comPrecos = async (promocao: PromocaoDaLoja, previa: PreviaDaPromocao): Promise<PromocaoSalva> => {
    const r = await semEsperarMuito(porta.detalhe(promocao.promotionId));
    return { promocao, itens: r?.ok ? r.data.items : naoRecusados(previa) };
  };

  /** Looks among the store's promotions for a save without an answer, by its name, days and products. */
  const procurar = async ({ name, startsOn, endsOn, produtos }: PromocaoEnviada): Promise<PromocaoSalva | null> => {
    const iguais = dadosDe(await porta.listar()).filter(
      p => p.name === name && p.startsOn === startsOn && p.endsOn === endsOn && p.status !== 'ENCERRADA',
    );
    for (const { promotionId } of iguais) {
      const { promotion, items } = dadosDe(await porta.detalhe(promotionId));
      const ids = items.map(i => i.productId);
      if (mesmos(produtos, ids)) return { promocao: promotion, itens: items };
    }
    return null;
  };

  const terminar = async (salva: PromocaoSalva) => {
    const { escolhidos, tenho, duvida } = estado;
    const { promocao } = salva;
    // The store may have saved an earlier try, and the person may have changed the form since then.
    const deAntes = duvida !== null && duvida.forma !== formaDe(estado);
    let tv: EstadoDoCriarPromocao['tv'] = null;
    if (caixaTenhoVale({ onde: promocao.where }, estoqueTv())) {
      const r = await ateOFim(porta.tv.tenhoProdutos(promocao.promotionId, tenho));
      if (!r.ok) tv = { falhou: `A promoção foi salva, mas a caixa "Tenho estes produtos na loja" não: ${r.motivo}` };
      else if (tenho) tv = { lembrete: true };
    }
    // An earlier try was found, and the person has begun to choose other products meanwhile: leave them their screen.
    if (estado.escolhidos !== escolhidos) return;
    Object.assign(estado, { tela: 'salva', salva: { ...salva, deAntes }, tv, folha: null, erro: null, duvida: null });
    Object.assign(estado, { enviando: false, calculando: false });
    guardar();
    const frase = fraseSalva(promocao) + (deAntes ? ` ${DE_ANTES}` : '');
    const comoFoi = tv && 'falhou' in tv ? naoDeu(tv.falhou) : deuCerto(frase);
    if (naTela()) seNaoVir(comoFoi);
    else casca.aviso = comoFoi;
    desenhar();
  };

  /**
   * Looks whether a save without an answer was done after all, and if so ends this promotion as saved. Answers the
   * failure when the store cannot be asked.
   */
  const foiSalva = async (): Promise<boolean | Recusa> => {
    const { duvida, escolhidos, enviando } = estado;
    if (!duvida || enviando) return false;
    const r = await comoResultado(procurar(duvida));
    if (estado.escolhidos !== escolhidos) return false;
    if (!r.ok) return r;
    if (!r.data) return false;
    await terminar(r.data);
    return true;
  };

  const voltarAoDesconto = (erro: string | null) => {
    Object.assign(estado, { tela: 'desconto', previa: null, erro: erro ?? 'Refaça a prévia do desconto.' });
    desenhar();
  };

  const salvar = async () => {
    if (estado.enviando || estado.folha) return;
    estado.erro = null;
    const { escolhidos, onde, ciencia } = estado;
    const previa = previaValida(estado);
    const { items, erro } = itensDaPromocao(estado);
    if (!previa || erro || !items.length || previa.refused) return voltarAoDesconto(erro);
    const validade = () => lerValidade(estado, diaLocal(agora()));
    const lida = validade();
    if (lida.erro !== null) {
      estado.erro = lida.erro;
      return desenhar();
    }

    const { erro: _, ...quando } = lida;
    const entrada: EntradaDaPromocao = {
      ...quando,
      where: onde,
      scope: 'TODAS',
      rule: regraGeral(estado),
      items,
      belowCost: previa.belowCost > 0 && ciencia,
      totem: null,
    };
    const { rule, scope } = entrada;
    const enviada = { ...quando, produtos: items.map(i => i.productId), forma: formaDe(estado) };
    const criar = async (approvalId: string | undefined): Promise<ResultadoDaPorta<PromocaoSalva>> => {
      // The manager may have approved only after midnight: the last day may be over by now.
      const { erro } = validade();
      if (erro !== null) return { ok: false, motivo: erro };
      return comoVisto<PreviaDaPromocao, PromocaoSalva>({
        assunto: JSON.stringify(entrada),
        vista: previa,
        base: ({ items }) => items.map(({ productId, from, to, outcome }) => [productId, from, to, outcome]),
        reler: () => porta.previa({ rule, scope, items }),
        mudou: dados => {
          Object.assign(estado, { tela: 'desconto', previa: { assinatura: assinaturaDe(estado), dados } });
          return dados.refused ? tireRecusados(dados.refused) : OUTROS_VALORES;
        },
        enviar: async () => {
          // Keep what is sent: if the phone throws the page away before the answer, the next page looks for it.
          estado.duvida = enviada;
          guardar();
          const r = await mudando('promocoes', porta.criar(entrada, approvalId));
          return r.ok ? { ok: true, data: await comPrecos(r.data, previa) } : r;
        },
      });
    };

    const espera: { folha: FolhaDeAprovacao | null } = { folha: null };
    const { pedirAprovacao } = porta;
    const abaixo = previa.belowCost > 0;
    const r = await gravarComAprovacao({
      mudanca: JSON.stringify(entrada),
      precisa: casca.pessoa?.promocoes?.needsApproval === true,
      pedir:
        pedirAprovacao &&
        (() =>
          pedirAprovacao(
            `promocoes${abaixo ? ',abaixo-do-custo' : ''}`,
            `Criar promoção "${entrada.name}" (${plural(items.length, html`produto`)})`,
          )),
      aguardando: () => {
        espera.folha = { estado: 'PEDINDO', erro: null };
        Object.assign(estado, { enviando: false, folha: espera.folha });
        desenhar();
      },
      aberta: () => estado.escolhidos === escolhidos && estado.folha === espera.folha,
      gravar: async approvalId => {
        Object.assign(estado, { enviando: true, folha: null });
        espera.folha = null;
        desenhar();
        const r = await umaVez({
          assunto: 'criar',
          enviar: () => criar(approvalId),
          conferir: () => procurar(enviada),
        });
        // After a refusal by the store no earlier try is in doubt any more. A manager's refusal would not tell that.
        if (!r.ok && !r.talvezFeita && estado.escolhidos === escolhidos) estado.duvida = null;
        return r;
      },
      frases: { semPedido: SEM_PEDIDO, negada: '' },
    });
    // The person has given up waiting for the manager, or has begun another promotion.
    if (!r || estado.escolhidos !== escolhidos) return;
    if (r.ok) return terminar(r.data);
    estado.enviando = false;
    guardar();
    if (espera.folha) Object.assign(espera.folha, { estado: 'RECUSADO', erro: r.motivo || null });
    else if (!r.talvezFeita && sobreProdutos(r.codigo)) voltarAoDesconto(r.motivo);
    else estado.erro = r.motivo;
    if (!naTela()) casca.aviso = naoDeu(r.motivo || 'O gerente não aprovou a promoção.');
    desenhar();
  };

  return {
    salvar,
    foiSalva,
    /** A new promotion begins: its save must not look for the one before. */
    esquecer: () => {
      umaVez = criarSemRepetir();
    },
  };
};
