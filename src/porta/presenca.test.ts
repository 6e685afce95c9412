/*
 * Pairs a device with a local store, logs people in and takes a presence for each, to check that a
 * presence stays bound to its own login. Everything runs on one shared transport and one vault, so
 * a presence taken earlier can be tried again after the person or the store has changed. The steps
 * build on each other and their order matters.
 */
import { expect, test } from 'vitest';
import { criarLojaLocal } from '../../loja-local/index';
import { cofreEmMemoria } from '../aparelho/cofre';
import { lerLinkDePareamento } from '../aparelho/vinculos';
import { pareamentoNuvem } from './pareamento';
import { pessoaNuvem } from './pessoa';
import { criarPresenca } from './presenca';
import { sessaoNuvem } from './sessao';
import { criarTransporte } from './transporte';

test('what one person began never goes out as another, nor to another store', async () => {
  const local = criarLojaLocal();
  const fetch = (url: string, pedido?: RequestInit) => local.fetch(new Request(url, pedido));
  const transporte = criarTransporte({ cofre: cofreEmMemoria(), fetch });
  const { parear } = pareamentoNuvem(transporte, 'WEB_PWA', () => {});
  const { sessao } = sessaoNuvem(transporte);
  const { pessoa } = pessoaNuvem(transporte);
  const presenca = criarPresenca(transporte);
  const parearCom = async (loja: string) => {
    const link = lerLinkDePareamento(local.controleDe(loja).convite());
    await parear(link?.codigo ?? '', '', link);
  };
  const entrar = async (usuario: string) => {
    await sessao.entrar(usuario, 'loja1234');
    await pessoa();
    return presenca();
  };
  const SAIU = { status: 401, reason: 'SESSION_EXPIRED' };

  await parearCom('centro');
  await expect(presenca()).rejects.toMatchObject(SAIU);
  const otavio = await entrar('cobrador');
  await otavio.chamar('POST', '/v1/collections/me/days', { fiscalEstablishmentId: 'centro-matriz' });
  await sessao.sair();
  await expect(presenca()).rejects.toMatchObject(SAIU);
  const nazare = await entrar('cobradora');
  // Somebody is in again by now: a call that did not carry its own login would go out as `nazare`.
  await expect(otavio.chamar('POST', '/v1/collections/me/days')).rejects.toMatchObject(SAIU);
  await parearCom('distrito');
  // `nazare` has not logged out, so the new pairing alone must end her presence.
  await expect(nazare.chamar('POST', '/v1/collections/me/days')).rejects.toMatchObject(SAIU);
  // The same user name at the other store still gets a login name of its own.
  expect(new Set([otavio.login, nazare.login, (await entrar('cobradora')).login]).size).toBe(3);
});
