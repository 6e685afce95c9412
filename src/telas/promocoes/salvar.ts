import type { ContextoDoControle } from '../../casca/contrato';
import { deuCerto, naoDeu } from '../../kit/aviso';
import { type Dia, dataValida, diaLocal } from '../../kit/dia';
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

type Contexto = Pick<ContextoDoControle, 'casca' | 'agora' | 'desenhar' | 'ateOFim'> & {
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
/** Which of the products it is about shows on the step before, once the store has been asked again. */
const sobreProdutos = (codigo = '') => Object.hasOwn(FRASES_PROMOCAO, codigo) && !DOS_DIAS.includes(codigo);

/** Tells whether the form is still what was sent. */
const formaDe = (s: EstadoDoCriarPromocao) => JSON.stringify([assinaturaDe(s), s.nome.trim(), s.de, s.ate, s.onde]);

const mesmos = (a: readonly string[], b: readonly string[]) => a.length === b.length && a.every(x => b.includes(x));

/** Saves the new promotion, once, for whom it must be with a manager's approval. */
export const criarSalvar = (
  { casca, agora, desenhar, ateOFim, porta }: Contexto,
  estado: EstadoDoCriarPromocao,
  { guardar, estoqueTv }: { guardar(): void; estoqueTv(): boolean | null },
) => {
  const gravarComAprovacao = criarComAprovacao();
  const comoVisto = criarComoVisto();
  let umaVez = criarSemRepetir<PromocaoSalva>();
  const naTela = () => casca.sub?.t === 'promocoes';

  /** At the prices that the store saved; where it stays silent, at those that it has just confirmed. */
  const comPrecos = async (promocao: PromocaoDaLoja, previa: PreviaDaPromocao): Promise<PromocaoSalva> => {
    const r = await semEsperarMuito(porta.detalhe(promocao.promotionId));
    return { promocao, itens: r?.ok ? r.data.items : naoRecusados(previa) };
  };

  /** One that may have been saved is among the store's promotions, with the same name, days and products. */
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
    // It may be an earlier try that got there, and the person has gone on changing.
    const deAntes = duvida !== null && duvida.forma !== formaDe(estado);
    let tv: EstadoDoCriarPromocao['tv'] = null;
    if (caixaTenhoVale({ onde: promocao.where }, estoqueTv())) {
      const r = await ateOFim(porta.tv.tenhoProdutos(promocao.promotionId, tenho));
      if (!r.ok) tv = { falhou: `A promoção foi salva, mas a caixa "Tenho estes produtos na loja" não: ${r.motivo}` };
      else if (tenho) tv = { lembrete: true };
    }
    // An earlier try was found, and the person has chosen other products meanwhile.
    if (estado.escolhidos !== escolhidos) return;
    Object.assign(estado, { tela: 'salva', salva: { ...salva, deAntes }, tv, folha: null, erro: null, duvida: null });
    Object.assign(estado, { enviando: false, calculando: false });
    guardar();
    const frase = fraseSalva(promocao) + (deAntes ? ` ${DE_ANTES}` : '');
    if (!naTela()) casca.aviso = tv && 'falhou' in tv ? naoDeu(tv.falhou) : deuCerto(frase);
    desenhar();
  };

  /**
   * Whether a save that got no answer was done all the same: then that is what became of this promotion. Where the
   * store stays silent, its refusal to say so.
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
      // The manager may have taken until after midnight.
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
          // For a page that is thrown away before the answer is there.
          estado.duvida = enviada;
          guardar();
          const r = await porta.criar(entrada, approvalId);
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
        const r = await ateOFim(
          umaVez({
            assunto: 'criar',
            enviar: () => criar(approvalId),
            conferir: () => procurar(enviada),
          }),
        );
        // Only the store can tell: a manager's no says nothing of an earlier try.
        if (!r.ok && !r.talvezFeita && estado.escolhidos === escolhidos) estado.duvida = null;
        return r;
      },
      frases: { semPedido: SEM_PEDIDO, negada: '' },
    });
    // The person gave up the wait.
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
    /** Another promotion: no earlier one is looked for in its place. */
    esquecer: () => {
      umaVez = criarSemRepetir();
    },
  };
};
