/*
 * Runs a courier's day in memory: a route built once from the clock is changed in place by the
 * action handlers, and the views are drawn from it. Taps enter through clique, which clears the
 * notice, runs the named action and redraws; typed text and submitted forms come through digitar
 * and enviar. The route moves from LIBERADA to ABERTA, CONFERIDA and ENCERRADA, and handlers that
 * change it check that state first. The progress on screen, such as the open stop and the proof
 * being filled in, sits beside the route in one mutable object.
 */
import './entregas.css';
import type { Campo, ContextoDoControle, Valor } from '../../casca/contrato';
import { porNome } from '../../kit/acoes';
import { type Aviso, deuCerto, naoDeu, recado } from '../../kit/aviso';
import { criarArrastar } from './arrastar';
import { criarArredores, type Entregador } from './arredores';
import { criarAssinatura } from './assinatura';
import { comprovanteVazio, digitarNoComprovante, validarComprovante } from './comprovante';
import { lerDesfecho } from './comprovante-visoes';
import { aplicarConferenciaVolumes, PELA_ETIQUETA, PELO_PRODUTO } from './conferencia';
import type { RespostaDaCarga, RespostaDoPegar } from './contrato';
import { CODIGO_PEGAR_DEMO, respostaPegarDemo, respostaVolumeDemo, rotaEntregaDemo } from './demonstracao-rota';
import { secaoDa, visaoEntregador } from './entregador-visoes';
import { andamentoInicial, type TelaDoEntregador } from './estado';
import {
  conferirFaltantes,
  contarUm,
  FORA_DE_HORA,
  noLugarDe,
  ordenarParadas,
  projetarRota,
  registrarBipe,
  umaAcima,
} from './modelo';
import { antesDeSair } from './palavras';
import { criarPegarEntrega } from './pegar';

/**
 * abrirCobranca takes no customer here: a stop's cobrancaId merely decides whether the call is
 * made.
 */
type Contexto = Pick<ContextoDoControle, 'casca' | 'agora' | 'desenhar' | 'raiz'> & { abrirCobranca(): void };

/** The stop whose labels the simulated store knows. */
const COM_ETIQUETAS = 'demo-ent-1';

/** A courier's whole day on a route of its own: nothing is sent or stored, and nothing opens outside the app. */
export const criarEntregadorDemonstracao = (ctx: Contexto): Entregador => {
  const { casca, agora, desenhar, raiz } = ctx;
  const arredores = criarArredores(ctx);
  const rota = rotaEntregaDemo(agora());
  const e = andamentoInicial(COM_ETIQUETAS);
  // Holds 1, 2, 3 and so on, one number per simulated label. The whole list goes into each
  // simulated reply, and its length tells how many labels were read.
  const etiquetasLidas: number[] = [];

  // Without an argument this finds the open stop. Handlers that get an id from a tap therefore
  // pass id ?? '', so that a missing id does not silently act on the open stop.
  const parada = (id: string | null | undefined = e.paradaId) => rota.paradas.find(p => p.id === id);
  const avisar = (aviso: Aviso) => {
    casca.aviso = aviso;
  };
  // Changing screens also switches the simulated reader off, so bipar does nothing until en-bipar
  // turns it on again.
  const irPara = (tela: TelaDoEntregador) => {
    e.tela = tela;
    e.leitura = false;
  };
  // Until the day is opened, the load, the day and the way back lead to the start screen instead.
  const depoisDeAberto = (tela: TelaDoEntregador) => irPara(rota.estado === 'LIBERADA' ? 'inicio' : tela);
  const podePegar = () => rota.estado !== 'ENCERRADA';

  // ---- the load ----

  const receberConferencia = (resposta: RespostaDaCarga) => {
    const { avisos, pegar } = aplicarConferenciaVolumes(rota, resposta);
    // The shell holds one notice at a time, so several texts are joined. Setting them one by one
    // would leave just the last.
    if (avisos.length) avisar(recado(avisos.join(' ')));
    // Overwritten at each label, also when there is nothing to pick up, so an offer from an
    // earlier label does not outlive the next reading.
    e.pegarPendente = pegar;
  };

  const contar = (itemId: string | undefined, passo: 1 | -1) => {
    const dela = rota.paradas.find(p => p.itens.some(i => i.id === itemId));
    const item = dela?.itens.find(i => i.id === itemId);
    if (!dela || !item) return;
    // The state is tested before the way of counting: on a checked route the courier reads that it
    // is too late, not that this stop goes by label.
    if (rota.estado !== 'ABERTA') avisar(naoDeu(FORA_DE_HORA.contar));
    else if (dela.volumes.modo === 'ETIQUETA') avisar(naoDeu(PELA_ETIQUETA));
    else item.conferido = contarUm(item, passo);
  };

  const bipar = () => {
    if (!e.leitura) return;
    // The simulated reader chooses its own item: the first one, in route order, that is short and
    // not counted by label. With quantities 2 and 1 and nothing counted, it starts with the code
    // of the first item.
    const falta = rota.paradas
      .filter(p => p.volumes.modo !== 'ETIQUETA')
      .flatMap(p => p.itens)
      .find(i => i.conferido < i.quantidade);
    const completa = conferirFaltantes(rota) ? 'Todos os volumes conferidos' : null;
    // With no product left to count, the line says the load is complete only if conferirFaltantes
    // agrees. Stops counted by label may still be short, and then the last beep is cleared.
    const lido = falta ? registrarBipe(rota, falta.codigo) : completa;
    e.ultimoBipe = lido === null ? null : deuCerto(lido);
  };

  const lerEtiqueta = () => {
    // If the stop is not on the route the total is 0, so the length check below refuses the
    // reading and nothing is added.
    const { modo, total } = parada(COM_ETIQUETAS)?.volumes ?? { modo: null, total: 0 };
    if (rota.estado !== 'ABERTA') return;
    if (modo === 'PRODUTO') return avisar(naoDeu(PELO_PRODUTO));
    // With a total of 3, the labels 1, 2 and 3 are taken and a fourth tap gets this notice. The
    // list therefore cannot grow past the total.
    if (etiquetasLidas.length >= total) return avisar(recado('Esse volume já foi bipado.'));
    etiquetasLidas.push(etiquetasLidas.length + 1);
    receberConferencia(respostaVolumeDemo(agora(), etiquetasLidas));
  };

  const terminar = () => {
    if (rota.estado !== 'ABERTA') return;
    // An incomplete load leads to the differences and leaves the route ABERTA, so counting can go
    // on.
    if (!conferirFaltantes(rota)) return irPara('diferencas');
    rota.estado = 'CONFERIDA';
    irPara('avisos');
  };

  // ---- another delivery ----

  const recebido = ({ result, route }: RespostaDoPegar) => {
    if (!route || (result !== 'ENTROU' && result !== 'JA_ERA_SUA')) return;
    // Stops already on the route are dropped, so claiming the same delivery twice adds it once.
    const novas = projetarRota(route).paradas.filter(p => !parada(p.id));
    rota.paradas.push(...novas);
    // The manager's order must list the new stops too, since en-ordem-gerente hands exactly this
    // list to ordenarParadas.
    rota.ordemGerente.push(...novas.map(p => p.id));
  };
  const pegar = criarPegarEntrega({
    pode: podePegar,
    uuid: () => crypto.randomUUID(),
    desenhar,
    enviar: async ({ code }) => {
      const resposta = respostaPegarDemo(code, agora());
      // Once that stop is on the route, a claim that would enter is answered as already the
      // courier's own.
      return resposta.result === 'ENTROU' && parada('demo-ent-5') ? { ...resposta, result: 'JA_ERA_SUA' } : resposta;
    },
    recebido,
  });

  // ---- at the door ----

  const abrirFicha = (tela: 'comprovante' | 'ocorrencia') => {
    // With no open stop the optional chain gives undefined, which also differs from PENDENTE, so
    // that case is refused here as well.
    if (rota.estado !== 'CONFERIDA' || parada()?.situacao !== 'PENDENTE') return avisar(naoDeu(FORA_DE_HORA.comprovar));
    // Each opening starts an empty proof, so whatever was filled in before is gone. The outcome
    // begins as CLIENTE_AUSENTE or ENTREGUE, depending on the form.
    e.comprovante = comprovanteVazio(tela === 'ocorrencia' ? 'CLIENTE_AUSENTE' : 'ENTREGUE');
    irPara(tela);
  };

  const comprovar = () => {
    const dela = parada();
    if (!dela || rota.estado !== 'CONFERIDA' || dela.situacao !== 'PENDENTE') return;
    // A text returned here names what is wrong with the proof. The check comes before any change,
    // so a refused proof leaves the stop PENDENTE and the form open.
    const falta = validarComprovante(dela, e.comprovante);
    if (falta) return avisar(naoDeu(falta));
    // Taking over the outcome ends PENDENTE, and from then on abrirFicha and comprovar turn this
    // stop away.
    dela.situacao = e.comprovante.desfecho;
    irPara('parada');
    avisar(deuCerto('Registro salvo na demonstração. Nenhum dado enviado à loja.'));
  };

  const encerrar = () => {
    if (rota.estado !== 'CONFERIDA') return avisar(naoDeu(FORA_DE_HORA.encerrar));
    // Any outcome will do, an absent customer included; only PENDENTE blocks the end of the day.
    if (rota.paradas.some(p => p.situacao === 'PENDENTE'))
      return avisar(naoDeu('Registre a entrega ou a ocorrência de cada parada antes de encerrar.'));
    rota.estado = 'ENCERRADA';
    irPara('dia');
    avisar(deuCerto('Dia encerrado. A localização parou. O acerto é conferido pela loja.'));
  };

  const assinatura = criarAssinatura(raiz, png => {
    e.comprovante.assinatura = png;
    desenhar();
  });
  criarArrastar(raiz, (id, alvo) => {
    // After the day has ended the order stays as it was, but the redraw still follows, so the list
    // is drawn from the route and not from where the finger let go.
    if (rota.estado !== 'ENCERRADA') ordenarParadas(rota, noLugarDe(rota, id, alvo));
    desenhar();
  });

  const acoes = porNome<[arg?: string]>({
    'en-abrir': () => {
      // Without this check a second tap would put a checked or ended route back to ABERTA.
      if (rota.estado !== 'LIBERADA') return;
      rota.estado = 'ABERTA';
      irPara('carga');
    },
    'en-carga': () => depoisDeAberto('carga'),
    'en-dia': () => depoisDeAberto('dia'),
    'en-mes': () => irPara('mes'),
    'en-ajuda': () => irPara('ajuda'),
    'en-voltar': () => (e.tela === 'comprovante' || e.tela === 'ocorrencia' ? irPara('parada') : depoisDeAberto('dia')),

    'en-cliente': id => {
      e.clienteCarga = id ?? null;
    },
    'en-mais': id => contar(id, 1),
    'en-menos': id => contar(id, -1),
    'en-bipar': () => {
      if (rota.estado !== 'ABERTA') return;
      e.leitura = !e.leitura;
      if (e.leitura)
        avisar(recado('Leitor fictício em sequência. Cada toque em Simular bipe confere um volume pendente.'));
    },
    'en-bipe-demo': bipar,
    'en-etiqueta-demo': lerEtiqueta,
    'en-terminar': terminar,

    'en-avisos': () => irPara('avisos'),
    'en-aviso': id => {
      // Gives false in the wrong state and undefined for an unknown stop, so the one test below
      // covers both.
      const dela = rota.estado === 'CONFERIDA' && parada(id ?? '');
      if (!dela) return;
      dela.aviso = true;
      avisar(deuCerto('Simulação de envio. Nenhuma mensagem real foi enviada.'));
    },
    'en-desfazer-aviso': id => {
      const dela = parada(id ?? '');
      if (dela) dela.aviso = false;
    },

    'en-parada': id => {
      if (!parada(id ?? '')) return;
      e.paradaId = id ?? null;
      irPara('parada');
    },
    'en-subir': id => rota.estado !== 'ENCERRADA' && ordenarParadas(rota, umaAcima(rota, id ?? '')),
    'en-ordem-gerente': () => rota.estado !== 'ENCERRADA' && ordenarParadas(rota, rota.ordemGerente),

    'en-mapa': () =>
      avisar(recado('Destino fictício: a versão real abre a rota para o endereço marcado, sem fechar a ficha.')),
    'en-ligar': () => avisar(CONTATO),
    'en-conversa': () => avisar(CONTATO),
    'en-cobranca': () => parada()?.cobrancaId && ctx.abrirCobranca(),
    'en-cheguei': () => {
      const dela = parada();
      // The first arrival stands: after a tap at 9:00, another at 9:30 leaves 9:00, because ??=
      // fills in a missing time only.
      if (rota.estado !== 'CONFERIDA') avisar(naoDeu(FORA_DE_HORA.chegar));
      else if (dela?.situacao === 'PENDENTE') dela.chegada ??= agora().toISOString();
    },
    'en-entregar': () => abrirFicha('comprovante'),
    'en-ocorrencia': () => abrirFicha('ocorrencia'),
    'en-desfecho': texto => {
      // A text that lerDesfecho does not know leaves the chosen outcome as it was.
      e.comprovante.desfecho = lerDesfecho(texto) ?? e.comprovante.desfecho;
    },
    'en-limpar-assinatura': () => {
      e.comprovante.assinatura = null;
      assinatura.limpar();
    },
    'en-foto-canhoto': () => {
      e.comprovante.canhoto = true;
    },
    'en-foto-ocorrencia': () => {
      e.comprovante.foto = true;
    },
    'en-aviso-entregue': () => {
      const dela = parada();
      if (dela && ['ENTREGUE', 'PARCIAL'].includes(dela.situacao)) dela.avisoEntregue = true;
    },
    'en-encerrar': encerrar,

    'en-pegar': () => podePegar() && irPara('pegar'),
    'en-qr-demo': () => pegar.digitar(CODIGO_PEGAR_DEMO),
    'en-pegar-volume': () => {
      if (!e.pegarPendente || !podePegar()) return;
      // The code is only filled in, before the screen changes; the courier still has to confirm
      // the claim there.
      pegar.digitar(e.pegarPendente.code);
      irPara('pegar');
    },
  });

  return {
    abrir: () => {
      arredores.porNaTela();
      desenhar();
    },
    acompanhar: () => {},
    // Later keys win over those spread before them, so the live route and podePegar must stay
    // below the spreads.
    tela: () => ({
      ...visaoEntregador({
        ...e,
        ...arredores.vista(),
        rota,
        nome: casca.pessoa?.nome ?? '',
        podePegar: podePegar(),
        demonstracao: true,
        pegar: pegar.tela,
      }),
      lugar: arredores.lugar(e),
    }),
    secao: () => secaoDa(e.tela),
    antesDeSair: () => antesDeSair(rota),
    montar: () => {
      if (!arredores.naTela()) return;
      arredores.doTopo();
      assinatura.montar(e.comprovante.assinatura);
    },

    clique: (acao, arg) => {
      // False tells the caller that the action belongs to someone else. The notice is cleared
      // after this check, so foreign taps leave it alone, and before the action, which may set a
      // new one.
      if (!acao.startsWith('en-')) return false;
      casca.aviso = null;
      arredores.porNaTela();
      acoes(acao, arg);
      desenhar();
      return true;
    },
    digitar: ({ name, value }: Campo, form) => {
      if (form === 'en-claim') pegar.digitar(value);
      else if (form === 'en-prova') digitarNoComprovante(e.comprovante, name, value);
      else return false;
      return true;
    },
    enviar: porNome<[valor: Valor]>({
      'en-claim': valor => {
        // The submitted value is taken over again first, so that confirming works on what the form
        // holds at that moment.
        pegar.digitar(valor('codigoEntrega'));
        void pegar.confirmar();
      },
      'en-prova': () => {
        // Submitting does not pass through clique, so the old notice has to be cleared here too.
        casca.aviso = null;
        comprovar();
        desenhar();
      },
    }),
  };
};

/**
 * May stand below the code that uses it: the handlers read it on a tap, when the whole module has
 * been evaluated.
 */
const CONTATO = recado('Demonstração: contato fictício, sem ligação ou mensagem real.');
