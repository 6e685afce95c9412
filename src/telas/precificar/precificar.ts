import './precificar.css';
import type { Campo, ContextoDoControle, PartesDaTela, Valor } from '../../casca/contrato';
import { porNome } from '../../kit/acoes';
import { recado } from '../../kit/aviso';
import type { Marcacao } from '../../kit/marcacao';
import { umDe } from '../../kit/um-de';
import type { NotaParaPrecificar, PortaDoPrecificar } from './contrato';
import type { EstadoDoPrecificar, Filtro, TelaDoPrecificar } from './estado';
import { folhaAprovacao, telaFim, telaResultado } from './fim-visoes';
import { folhaConfirmarQueda, folhaEscolherProduto, telaItem } from './item-visoes';
import { criarItens } from './itens';
import { criarNotaAberta, semNota } from './nota';
import { painelDoItem, telaPrecificarLarga } from './nota-larga';
import { telaChave, telaNota } from './nota-visoes';
import { criarRevisao } from './revisao';
import { amanha7, criarSalvar } from './salvar';
import { criarVinculo, type OsProdutos } from './vinculo';

export type ContextoDoPrecificar = Pick<ContextoDoControle, 'casca' | 'agora' | 'desenhar' | 'opcoes' | 'raiz'> &
  OsProdutos & {
    porta: PortaDoPrecificar;
    /** Tells the feature of the shelf labels to read its list again: raised prices wait there for their new labels. */
    etiquetasMudaram(): void;
  };

const ehFiltro = umDe<Filtro>('TODOS', 'ALERTA', 'SEM_VINCULO', 'PENDENTES');

const VOLTAR: Readonly<Record<EstadoDoPrecificar['tela'], string>> = {
  chave: 'fechar-sub',
  nota: 'pn-nova',
  item: 'pn-voltar-nota',
  fim: 'pn-voltar-nota',
  resultado: 'fechar-sub',
};

/** Prices by a supplier's invoice: its key, its items one by one, and all prices saved at once. */
export const criarControlePrecificar = (ctx: ContextoDoPrecificar) => {
  const { casca, agora, desenhar, opcoes, etiquetasMudaram } = ctx;
  const estado: EstadoDoPrecificar = { ...semNota(), valer: 'TROCA', agendado: amanha7(agora()) };
  const nota = criarNotaAberta(ctx, estado);
  const itens = criarItens(ctx, estado, nota);
  const vinculo = criarVinculo(ctx, estado, itens);
  const revisao = criarRevisao(ctx, estado);
  const salvar = criarSalvar(ctx, estado, nota, salvos => {
    Object.assign(estado, { resultado: salvos, nota: salvos.note, tela: 'resultado' });
    nota.guardar();
    etiquetasMudaram();
  });
  /** The step on the screen. While another invoice is looked for, that is the key's; the open one waits as it is. */
  const passo = () => (estado.chave.fase === 'buscando' ? 'chave' : estado.tela);

  const mudar = (mudanca: Partial<EstadoDoPrecificar>) => {
    Object.assign(estado, mudanca);
    desenhar();
  };

  const acoes = porNome<[arg?: string]>({
    'pn-ler': nota.lerChave,
    'pn-nova': () => {
      nota.descartar();
      desenhar();
    },
    'pn-filtro': filtro => ehFiltro(filtro) && mudar({ filtro }),
    'pn-item': itens.abrirNumero,
    'pn-revisar': () => {
      itens.revisar();
      // Only on a computer: on a phone the focus would raise the keyboard before the person wants it.
      if (opcoes.computador) itens.focar('venda');
    },
    'pn-terminar': () => {
      itens.irAoFim();
      desenhar();
    },
    'pn-voltar-nota': () => mudar({ tela: 'nota', folha: null, erro: null }),
    'pn-pular': itens.pular,
    'pn-manter': itens.manter,
    'pn-escolher': () => vinculo.procurar(''),
    'pn-ligar': vinculo.ligar,
    'pn-fechar-folha': () => mudar({ folha: null }),
    'pn-confirmar-queda': () => estado.folha?.t === 'confirmar-queda' && itens.decidir(estado.folha.decisao),
    'pn-valer': valer => {
      if (valer !== 'TROCA' && valer !== 'AGENDADO') return;
      mudar({ valer, erro: null });
      nota.guardar();
    },
    'pn-pdf': revisao.compartilhar,
    'pn-a4': revisao.abrirA4,
  });

  const formularios = porNome<[valor: Valor, elemento: HTMLFormElement]>({
    'pn-chave': valor => nota.buscar(valor('chave')),
    'pn-busca': (valor, elemento) => {
      elemento.querySelector('input')?.blur();
      void vinculo.procurar(valor('termo'));
    },
    'pn-item': itens.enviar,
    'pn-fim': valor => {
      if (estado.valer === 'AGENDADO') estado.agendado = valor('agendado');
      // Keep the chosen hour too: after a lost answer a new page must repeat the very same save, or the store would
      // take it for another one.
      nota.guardar();
      void salvar();
    },
  });

  /** While the prices are being saved, taps and forms of this feature do nothing. */
  const parado = (nome: string) => estado.enviando && nome.startsWith('pn-');

  const corpo = (): Marcacao => {
    switch (passo()) {
      case 'chave':
        return telaChave(estado.chave, opcoes.camera !== undefined);
      case 'nota':
        return telaNota(estado);
      case 'item':
        return telaItem(estado);
      case 'fim':
        return telaFim(estado);
      case 'resultado':
        return telaResultado(estado);
    }
  };

  return {
    estado,
    abrir: () => {
      nota.limparChave();
      nota.retomar();
    },
    /** Opens an invoice from the list of purchases. One that is still under review goes on where it was left. */
    abrirNota: (outra: NotaParaPrecificar, volta: NonNullable<TelaDoPrecificar['volta']>) => {
      const emRevisao = estado.tela !== 'resultado' && estado.nota?.documentId === outra.documentId;
      if (estado.enviando && !emRevisao) {
        casca.aviso = recado('Os preços de outra nota estão sendo salvos. Espere a resposta da loja.');
        return desenhar();
      }
      Object.assign(casca, { sub: { t: 'precificar', volta }, folha: null, aviso: null });
      if (emRevisao) void nota.atualizar();
      else nota.abrir(outra);
      desenhar();
    },
    /**
     * Opens another invoice by a key that a barcode reader typed outside the fields. The key of the open one does
     * nothing.
     */
    abrirChave: (chave: string) => {
      if (estado.tela === 'resultado') nota.descartar();
      const aberta = estado.chave.fase === 'livre' && estado.nota?.documentKey === chave;
      if (estado.enviando || aberta) return desenhar();
      nota.buscar(chave);
    },

    tela: (): PartesDaTela => {
      const { idx, nota: n } = estado;
      const tela = passo();
      // Only further steps have a name here: so the list stands where it was left when the person comes back from one.
      const lugar = tela === 'item' ? `item:${idx}` : tela;
      return {
        corpo: corpo(),
        ...(tela !== 'chave' && tela !== 'nota' && { lugar }),
        titulo: 'Precificar pela nota',
        subtitulo: n && tela !== 'chave' ? `NF-e ${n.number} · ${n.supplier.name}` : 'A chave do DANFE',
        voltar: VOLTAR[tela],
      };
    },
    /** Items and the open one side by side. The other steps stand as on the phone. */
    larga: () =>
      passo() === 'nota' || passo() === 'item'
        ? { corpo: telaPrecificarLarga(estado), painel: painelDoItem(estado) }
        : null,
    folha: (): Marcacao | null => {
      switch (estado.folha?.t) {
        case 'escolher':
          return folhaEscolherProduto(estado.folha);
        case 'confirmar-queda':
          return folhaConfirmarQueda(estado.folha);
        case 'aprovacao':
          return folhaAprovacao(estado.folha);
        default:
          return null;
      }
    },

    clique: (acao: string, arg?: string) => parado(acao) || acoes(acao, arg),
    enviar: (form: string, valor: Valor, elemento: HTMLFormElement) =>
      parado(form) || formularios(form, valor, elemento),
    digitar: (campo: Campo, form: string) => {
      if (form === 'pn-item') itens.digitar(campo);
      // Keep the hour at each key: the field goes when the person makes the other choice, and may come back.
      if (form === 'pn-fim') estado.agendado = campo.value;
      return form.startsWith('pn-');
    },
    seta: (sentido: 'linha' | 'coluna', para: 1 | -1) =>
      sentido === 'linha' &&
      casca.sub?.t === 'precificar' &&
      !estado.enviando &&
      passo() !== 'chave' &&
      itens.mover(para),
    /** Once the person has left this screen, the key and the search that they typed are cleared for the next time. */
    montar: () => {
      if (casca.sub?.t === 'precificar') return;
      nota.limparChave();
      if (estado.folha?.t === 'escolher') estado.folha = null;
    },
  };
};
