import fc from 'fast-check';
import * as v from 'valibot';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import type { Objeto } from '../../kit/objeto';
import { FalhaDaLoja } from '../../porta/resultado';
import { type Armazem, armazemEmMemoria } from './armazem';
import { COMPROVANTE } from './comprovante-de-teste';
import {
  type CopiaDaRota,
  type Esperando,
  type FilaDeEntregas,
  type MidiaDeEntrega,
  type RotaDoContrato,
  rotaDoContrato,
} from './contrato';
import { comprovanteQueEspera } from './espera';
import { abrirFila } from './fila';
import { criarRotaDoDia, type RotaDoDia } from './rota';

beforeAll(() => void vi.stubGlobal('navigator', {}));
afterAll(() => void vi.unstubAllGlobals());

type Pessoa = 'Caio' | 'Iracema';
const PARADAS = ['p0', 'p1', 'p2'] as const;
type Onde = (typeof PARADAS)[number];

const foto = (sha256: string): MidiaDeEntrega => {
  return { kind: 'OCCURRENCE', contentType: 'image/jpeg', dataBase64: sha256, sha256 };
};

const DIA = '2026-03-07';

/** A store that does each operation once. Its manager takes p1 off the route, and puts it back. */
const criarLoja = () => {
  const feitas = new Map<string, { conteudo: string; resposta: unknown }>();
  /** The acts that the store has taken, in order: from whom, and the act's mark (its `capturedAt`). */
  const tomou: { quem: Pessoa; marca: string }[] = [];
  /** The marks of the acts that the store has refused. */
  const recusou = new Set<string>();
  const midias = new Map<string, string>();
  const provas = new Map<string, Objeto>();
  const chegadas = new Map<string, string>();
  let paradas: readonly string[] = PARADAS;
  let version = 1;

  const rota = (): RotaDoContrato =>
    v.parse(rotaDoContrato, {
      routeId: 'r',
      date: DIA,
      status: 'CONFERIDA',
      version,
      stops: paradas.map(deliveryId => ({
        deliveryId,
        customer: {},
        address: {},
        arrivedAt: chegadas.get(deliveryId),
        proof: provas.get(deliveryId),
      })),
    });

  const recusar = (marca: string, motivo: string, reason: string): never => {
    recusou.add(marca);
    throw new FalhaDaLoja(motivo, 409, reason);
  };

  const fazer = (quem: Pessoa, caminho: string, corpo: Objeto) => {
    const [, parada = '', acao = ''] = /stops\/(.*)\/(.*)$/.exec(caminho) ?? [];
    const marca = String(corpo.capturedAt);
    if (acao === 'media') {
      const mediaId = `m${midias.size}`;
      midias.set(mediaId, `${parada}:${corpo.sha256}`);
      return { mediaId };
    }
    if (!paradas.includes(parada)) return recusar(marca, 'Saiu da rota.', 'STOP_NOT_ON_ROUTE');
    if (acao === 'arrive') chegadas.set(parada, chegadas.get(parada) ?? marca);
    else {
      if (provas.has(parada)) return recusar(marca, 'Já tem.', 'STOP_HAS_PROOF');
      const suas = Array.isArray(corpo.mediaIds) ? corpo.mediaIds.map(m => midias.get(m)) : [];
      expect(suas).toEqual([0, 1].map(n => `${parada}:${marca}-${n}`));
      provas.set(parada, { outcome: 'ENTREGUE' });
    }
    tomou.push({ quem, marca });
    version++;
    return rota();
  };

  const deAmanha = v.parse(rotaDoContrato, {
    routeId: 'nova',
    date: '2026-03-08',
    status: 'LIBERADA',
    version: 1,
    stops: [],
  });

  return {
    rotas: (dia: string) => [dia === DIA ? rota() : deAmanha],
    tomou,
    recusou,
    mudarRota: () => {
      paradas = paradas.length === 3 ? ['p0', 'p2'] : PARADAS;
      version++;
    },
    atender: (quem: Pessoa, caminho: string, { operationId, ...corpo }: Objeto) => {
      const conteudo = caminho + JSON.stringify(corpo);
      const antes = feitas.get(String(operationId));
      if (antes) expect(conteudo).toBe(antes.conteudo);
      const resposta = antes ? antes.resposta : fazer(quem, caminho, corpo);
      feitas.set(String(operationId), { conteudo, resposta });
      return resposta;
    },
  };
};

/** The phone's storage, which outlives the app's windows. It runs their transactions one by one, as a browser does. */
const criarAparelho = (espera: () => Promise<unknown>) => {
  const disco = armazemEmMemoria();
  const copias = new Map<Pessoa, RotaDoContrato>();
  let anterior: Promise<unknown> = Promise.resolve();
  let ocupada: { aberta: boolean } | null = null;
  const aparelho = {
    cheio: false,
    copias,
    /** The storage for one window. Once that is closed, none of its transactions begins, and none of them answers. */
    para: (janela: { aberta: boolean }, dono: () => Pessoa | null) => {
      const transacao =
        <A extends unknown[], R>(fazer: (...a: A) => Promise<R>, grava: boolean) =>
        (...a: A) =>
          new Promise<R>((pronto, falhou) => {
            anterior = anterior.then(async () => {
              await espera();
              if (!janela.aberta) return;
              if (grava && aparelho.cheio) falhou(new Error('cheio'));
              else pronto(structuredClone(await fazer(...a)));
            });
          });
      const armazem: Armazem = {
        listar: transacao(disco.listar, false),
        imagem: transacao(disco.imagem, false),
        incluir: transacao(disco.incluir, true),
        mudar: transacao(disco.mudar, true),
        tirar: transacao(disco.tirar, true),
      };
      const copia: CopiaDaRota = {
        ler: transacao(async () => copias.get(dono() ?? 'Caio') ?? null, false),
        guardar: transacao(async rota => void copias.set(dono() ?? 'Caio', rota), true),
        apagar: transacao(async () => void copias.delete(dono() ?? 'Caio'), true),
      };
      const sozinho = async <T>(fazer: () => Promise<T>) => {
        while (ocupada?.aberta) await espera();
        if (!janela.aberta) return new Promise<never>(() => {});
        ocupada = janela;
        try {
          return await fazer();
        } finally {
          ocupada = null;
        }
      };
      return { armazem, copia, sozinho };
    },
  };
  return aparelho;
};

/** Lets everything run until only the scheduler's own waits hold it up. */
const assentar = async () => {
  for (let i = 0; i < 60; i++) await null;
};

const SILENCIO = new FalhaDaLoja('', 0, 'STORE_OFFLINE');
const sorte = fc.oneof(
  { weight: 8, arbitrary: fc.constant('responder' as const) },
  { weight: 2, arbitrary: fc.constant('perder' as const) },
  {
    weight: 3,
    arbitrary: fc.constantFrom(
      SILENCIO,
      new FalhaDaLoja('', 503),
      new FalhaDaLoja('Espere.', 429, 'RATE_LIMITED'),
      new FalhaDaLoja('Repetido.', 409, 'NONCE_REUSED'),
    ),
  },
);

const passo = fc.record({
  faz: fc.constantFrom(
    ...(['chegar', 'chegar', 'comprovar', 'comprovar', 'comprovar', 'passar', 'passar'] as const),
    ...([
      'fechar',
      'outra-janela',
      'gerente',
      'sair',
      'trocar-de-pessoa',
      'encher',
      'descartar',
      'meia-noite',
    ] as const),
  ),
  onde: fc.constantFrom(...PARADAS),
  /** How many waits end before the next step. */
  esperas: fc.nat(12),
});

interface Janela {
  aberta: boolean;
  app: { fila: FilaDeEntregas; rota: RotaDoDia } | null;
  /** The marks of the acts that were done in this window. */
  atos: string[];
  /** The acts that the phone had no room for, by their marks. */
  naMemoria: Map<string, Ato>;
  /** Whether the phone had a copy of the route that is out when this window was opened. */
  comCopia: boolean;
}
interface Ato {
  quem: Pessoa;
  onde: Onde;
  tipo: 'chegar' | 'comprovar';
}

test('what the phone has kept reaches the store once and in order, or the courier sees its refusal', async () => {
  await fc.assert(
    fc.asyncProperty(
      fc.scheduler(),
      fc.array(passo, { maxLength: 25 }),
      fc.infiniteStream(sorte),
      async (s, passos, sortes) => {
        const espera = () => s.schedule(Promise.resolve());
        const loja = criarLoja();
        const aparelho = criarAparelho(espera);
        let voltou = false;
        let dentro: Pessoa | null = 'Caio';
        let marcas = 0;
        let hora = new Date(2026, 2, 7, 23, 50);
        const guardados = new Map<string, Ato>();
        /** The marks of all acts that are kept on the phone, in the order in which it took them. */
        const noAparelho: string[] = [];
        const janelas: Janela[] = [];
        const recusados = new Set<string>();
        const descartados = new Set<string>();
        const marcaDe = (e: Esperando) => ('capturedAt' in e.corpo ? e.corpo.capturedAt : '');

        const abrirJanela = () => {
          const comCopia = dentro !== null && aparelho.copias.get(dentro)?.date === DIA;
          const janela: Janela = { aberta: true, app: null, atos: [], naMemoria: new Map(), comCopia };
          const dono = () => dentro;
          const { armazem, copia, sozinho } = aparelho.para(janela, dono);
          const pedir = async <T>(fazer: () => T): Promise<T> => {
            const nunca = () => new Promise<never>(() => {});
            const esta = voltou ? 'responder' : sortes.next().value;
            await espera();
            if (!janela.aberta) return nunca();
            if (esta instanceof FalhaDaLoja) throw esta;
            const resposta = (async () => fazer())();
            await resposta.catch(() => {});
            await espera();
            if (!janela.aberta) return nunca();
            if (esta === 'perder') throw SILENCIO;
            return resposta;
          };
          const abrir = async () => {
            const fila = await abrirFila({
              aparelho: armazem,
              dono,
              sozinho,
              chamar: (caminho, corpo) => {
                const quem = dentro;
                return pedir(() => quem && loja.atender(quem, caminho, corpo));
              },
            });
            const rotas = (dia: string) => pedir(() => ({ routes: loja.rotas(dia), courier: { displayName: '' } }));
            const porta = { fila, copia, rotas };
            janela.app = { fila, rota: criarRotaDoDia({ porta, agora: () => hora, desenhar() {}, mudou() {} }) };
            await janela.app.rota.ler();
          };
          void abrir();
          janelas.push(janela);
          return janela;
        };
        let janela = abrirJanela();
        let outra = janela;
        /** So far there was only one person, in one window: all that they did must then always be on the screen. */
        let umSo = true;

        /** Looks at the screen as the person does, and checks what it shows. */
        const olhar = () => {
          const { fila, rota } = janela.app ?? {};
          const esperam = fila?.esperam() ?? [];
          for (const e of esperam) {
            const marca = marcaDe(e);
            if (e.recusa) recusados.add(marca);
            // The phone has found room for this act since: from now on it counts as kept.
            const ato = !fila?.soNaMemoria() && janela.naMemoria.get(marca);
            if (ato) guardados.set(marca, ato);
          }
          const naTela = rota?.atual();
          if (naTela && janela.comCopia) expect(naTela.date).toBe(DIA);
          if (!naTela || !umSo) return;
          for (const [marca, { quem, onde, tipo }] of guardados) {
            const parada = naTela.stops.find(p => p.deliveryId === onde);
            if (!parada || quem !== dentro || recusados.has(marca)) continue;
            if (tipo === 'chegar') expect(parada.arrivedAt).not.toBeNull();
            else expect(parada.proof ?? comprovanteQueEspera(esperam, onde)).toBeTruthy();
          }
        };

        const agir = async (tipo: 'chegar' | 'comprovar', onde: Onde) => {
          const { app, atos, naMemoria } = janela;
          const { fila, rota } = app ?? {};
          // Nobody does anything at a stop that is not on the screen.
          if (!fila || !dentro || !rota?.atual()?.stops.some(p => p.deliveryId === onde)) return;
          const quem = dentro;
          const capturedAt = String(marcas++);
          atos.push(capturedAt);
          const { fim } = await (tipo === 'chegar'
            ? fila.enviar({ tipo: 'chegada', de: onde, corpo: { geo: null, capturedAt } })
            : fila.enviar({ tipo: 'comprovante', de: onde, corpo: { ...COMPROVANTE, capturedAt } }, [
                foto(`${capturedAt}-0`),
                foto(`${capturedAt}-1`),
              ]));
          if (!fila.soNaMemoria()) noAparelho.push(capturedAt);
          (fila.soNaMemoria() ? naMemoria : guardados).set(capturedAt, { quem, onde, tipo });
          const { como } = await fim;
          if (como === 'recusado') recusados.add(capturedAt);
          return como;
        };
        const passar = () => janela.app?.rota.emDia().catch(() => {});
        const descartar = async () => {
          for (const e of janela.app?.fila.esperam() ?? []) {
            await janela.app?.fila.descartar(e.operationId);
            if (e.recusa) descartados.add(marcaDe(e));
          }
        };
        /** Before a page ends: waits until what would be lost with it has found room on the phone, or was sent. */
        const salvar = async ({ app, naMemoria }: Janela) => {
          if (!app) return;
          let salvou = false;
          void app.fila.salvar().then(() => {
            salvou = true;
          });
          for (await assentar(); !salvou; await assentar()) await s.waitOne();
          if (voltou && app.fila.soNaMemoria()) expect(app.fila.esperam().filter(e => e.recusa === null)).toEqual([]);
          if (!app.fila.soNaMemoria()) for (const [marca, ato] of naMemoria) guardados.set(marca, ato);
        };
        const entrar = async (quem: Pessoa | null) => {
          for (const j of new Set([janela, outra])) await salvar(j);
          umSo = false;
          dentro = quem;
          // The pages start anew, for each serves one login.
          for (const j of [janela, outra]) j.aberta = false;
          janela = abrirJanela();
          outra = janela;
        };
        const dar = async ({ faz, onde }: (typeof passos)[number]) => {
          if (faz === 'chegar' || faz === 'comprovar') agir(faz, onde).catch(() => {});
          else if (faz === 'passar') void passar();
          else if (faz === 'descartar') descartar().catch(() => {});
          else if (faz === 'gerente') loja.mudarRota();
          else if (faz === 'sair') await entrar(null);
          else if (faz === 'trocar-de-pessoa') await entrar(dentro === 'Caio' ? 'Iracema' : 'Caio');
          else if (faz === 'meia-noite') hora = new Date(2026, 2, 8, 0, 5);
          else if (faz === 'encher') aparelho.cheio = !aparelho.cheio;
          else if (faz === 'fechar') {
            janela.aberta = false;
            const nova = abrirJanela();
            if (outra === janela) outra = nova;
            janela = nova;
          } else {
            umSo = false;
            if (outra === janela) outra = abrirJanela();
            [janela, outra] = [outra, janela];
          }
        };
        const responder = async (quantas = Number.POSITIVE_INFINITY) => {
          for (let i = 0; i < quantas; i++) {
            await assentar();
            olhar();
            if (s.count() === 0) return;
            await s.waitOne();
          }
        };

        for (const este of passos) {
          await dar(este);
          await responder(este.esperas);
        }

        // The network is back, and everybody opens the app once more.
        voltou = true;
        aparelho.cheio = false;
        hora = new Date(2026, 2, 7, 23, 50);
        await responder();
        for (const quem of ['Caio', 'Iracema'] as const) {
          await entrar(quem);
          for (const esta of new Set([janela, outra])) {
            janela = esta;
            void passar();
            await responder();
            void passar();
            await responder(marcas % 5);
            // The caller of a new act hears what became of it, also while older ones are still on their way.
            const ultimo = agir('chegar', 'p0');
            await responder();
            expect(await ultimo).toBe('confirmado');
            expect(janela.app?.fila.esperam().filter(e => e.recusa === null)).toEqual([]);
          }
        }
        const tomados = loja.tomou.map(t => t.marca);
        expect(new Set(tomados).size).toBe(tomados.length);
        for (const [marca, ato] of guardados) {
          const tomado = loja.tomou.find(t => t.marca === marca);
          // The next proof of a stop replaces a refused one. If it was signed in another window, nobody may have seen
          // the refusal on a screen.
          const deuLugar = [...guardados].some(
            ([outra, o]) =>
              Number(outra) > Number(marca) && o.tipo === 'comprovar' && o.onde === ato.onde && o.quem === ato.quem,
          );
          if (tomado) expect(tomado.quem).toBe(ato.quem);
          else expect([...recusados, ...(deuLugar ? loja.recusou : [])]).toContain(marca);
        }
        expect(tomados.filter(marca => descartados.has(marca))).toEqual([]);
        for (const quem of ['Caio', 'Iracema'])
          for (const atos of [noAparelho, ...janelas.map(j => j.atos)]) {
            // Refused acts are left out: a full phone cannot write a refusal down, and sends the act again later.
            const naVez = (t: (typeof loja.tomou)[number]) => atos.includes(t.marca) && !recusados.has(t.marca);
            const seus = loja.tomou.filter(t => t.quem === quem && naVez(t)).map(t => t.marca);
            expect(seus).toEqual(atos.filter(marca => seus.includes(marca)));
          }
      },
    ),
    { numRuns: 2000 },
  );
}, 60_000);
