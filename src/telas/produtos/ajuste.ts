import type { Campo, ContextoDoControle } from '../../casca/contrato';
import { deuCerto, naoDeu, recado } from '../../kit/aviso';
import { mudando } from '../../kit/em-dia';
import type { Marcacao } from '../../kit/marcacao';
import { criarVez } from '../../kit/vez';
import { criarComAprovacao } from '../../porta/com-aprovacao';
import { areaDoAjuste, lerAjuste, resumoDoAjuste, saldoEscrito } from './ajuste-regras';
import { folhaAjusteEstoque } from './ajuste-visoes';
import type { AjusteDeEstoque, EstoqueAjustado, PortaDosProdutos } from './contrato';
import type { FolhaDoAjuste, Tela, VerProduto } from './estado';

type Contexto = Pick<ContextoDoControle, 'casca' | 'desenhar' | 'raiz'> & {
  porta: Pick<PortaDosProdutos, 'estoque'>;
  verProduto: VerProduto;
};

/** The balance of one product in one place of the store. */
export const criarAjuste = ({ casca, desenhar, raiz, porta, verProduto }: Contexto) => {
  const gravarComAprovacao = criarComAprovacao();
  const novaGravacao = criarVez();
  const aberta = () => (casca.folha?.t === 'estoque' ? casca.folha : null);

  const mostrarErro = () => raiz.querySelector('.folha .erro')?.scrollIntoView({ block: 'nearest' });
  const mudar = (f: FolhaDoAjuste, mudanca: Partial<FolhaDoAjuste>) => {
    Object.assign(f, mudanca);
    desenhar();
    if (mudanca.erro) mostrarErro();
  };

  /** The product below may have been read again since. While the person is still typing, show the newer balances. */
  const acompanharSaldos = (f: FolhaDoAjuste) => {
    const info = casca.sub?.t === 'modulo' ? casca.sub.m.view?.stockAdjust : null;
    if (f.fase !== 'digitar' || f.talvezFeito || info?.productId !== f.info.productId) return;
    const antes = areaDoAjuste(f);
    const area = info.areas.findIndex(a => a.stockLocationId === antes?.stockLocationId && a.scope === antes.scope);
    if (area >= 0) Object.assign(f, { info, area });
  };

  const salvar = async (f: FolhaDoAjuste, tela: Tela<'modulo'>, ajuste: AjusteDeEstoque) => {
    const { productId, descricao, permissao } = f.info;
    const vale = novaGravacao();
    f.erro = null;
    const r = await gravarComAprovacao({
      mudanca: JSON.stringify([productId, ajuste]),
      precisa: permissao === 'APROVACAO',
      pedir: () => porta.estoque.pedirAprovacao(productId, ajuste, resumoDoAjuste(descricao, ajuste)),
      aguardando: () => mudar(f, { fase: 'aguardando' }),
      aberta: () => vale() && aberta() === f,
      gravar: approvalId => {
        mudar(f, { fase: 'gravando' });
        return mudando('produtos', porta.estoque.ajustar(productId, ajuste, approvalId));
      },
      frases: { semPedido: '', negada: 'O ajuste não foi aprovado. O estoque não mudou.' },
    });
    if (!r) return;
    if (r.ok) {
      const { antes, depois, unidade, aprovadoPor } = r.data;
      const por = aprovadoPor ? `, aprovado por ${aprovadoPor}` : '';
      const saldos = `${saldoEscrito(antes)} → ${saldoEscrito(depois)} ${unidade}`;
      const feito = `Estoque ajustado: ${saldos}${por}.`;
      const confira = oQueConferir(ajuste, r.data);
      casca.aviso = confira
        ? recado(`${feito} ${confira}`)
        : deuCerto(`${feito} Fica no histórico com o seu nome (pelo App).`);
      if (aberta() === f) casca.folha = null;
      // Show the new balance already now: it may take a while until the product is read again.
      ajuste.area.saldo = depois;
    } else if (aberta() === f)
      Object.assign(f, { fase: 'conferir', erro: r.motivo, talvezFeito: f.talvezFeito || r.talvezFeita === true });
    else casca.aviso = naoDeu(`${descricao}: ${r.motivo}`);
    // Reads the product again, which stays in sight meanwhile: its new balance is there already. No redraw comes before
    // this: it would find the product outdated, and take it away.
    if (casca.sub === tela) verProduto(tela, productId, casca.aviso);
    else desenhar();
    mostrarErro();
  };

  return {
    aberta,
    folha: (f: FolhaDoAjuste): Marcacao => {
      acompanharSaldos(f);
      return folhaAjusteEstoque(f);
    },
    abrir: () => {
      const info = casca.sub?.t === 'modulo' ? casca.sub.m.view?.stockAdjust : null;
      if (!info?.areas.length || info.permissao === 'SEM_PERMISSAO') return;
      casca.folha = {
        t: 'estoque',
        info,
        area: 0,
        modo: 'SET',
        quantidade: '',
        motivo: '',
        fase: 'digitar',
        erro: null,
        talvezFeito: false,
      };
      desenhar();
      // Only in a wide window, which has a side menu: on a phone the focus would raise the keyboard.
      raiz.querySelector<HTMLElement>('.lateral ~ .folha [name="quantidade"]')?.focus();
    },
    /** Goes back from the review to the form, also while the manager is still deciding. */
    voltar: () => {
      const f = aberta();
      if (!f || f.fase === 'gravando') return;
      novaGravacao();
      mudar(f, { fase: 'digitar', erro: null });
    },
    enviar: () => {
      const f = aberta();
      const tela = casca.sub;
      if (!f || tela?.t !== 'modulo') return;
      const ajuste = lerAjuste(f);
      if (f.fase === 'digitar')
        return mudar(f, typeof ajuste === 'string' ? { erro: ajuste } : { fase: 'conferir', erro: null });
      if (f.fase === 'conferir' && typeof ajuste !== 'string') void salvar(f, tela, ajuste);
    },
    digitar: ({ name, value }: Campo) => {
      const f = aberta();
      if (f?.fase !== 'digitar') return;
      if (name === 'area') f.area = Number(value);
      else if (name === 'quantidade' || name === 'motivo') f[name] = value;
      else if (value === 'SET' || value === 'ADD' || value === 'REMOVE') f.modo = value;
    },
  };
};

/** What the person has to check because the store's balances are not those that they saw; null if all is as expected. */
const oQueConferir = ({ mode, area }: AjusteDeEstoque, { antes, depois }: EstoqueAjustado): string | null => {
  const visto = saldoEscrito(area.saldo);
  if (saldoEscrito(antes) === visto) return null;
  // A new balance also takes back what was sold since it was counted.
  if (mode === 'SET') return `O saldo tinha mudado (a tela mostrava ${visto}): conte de novo na prateleira.`;
  // The store answers a repeat as it did the first try: a second adjustment just like that one was not made.
  return saldoEscrito(depois) === visto
    ? `A tela já mostrava ${visto}, talvez por um ajuste seu que ficou sem resposta: confira o saldo.`
    : null;
};
