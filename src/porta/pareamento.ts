import { chaveDoAparelho, chavePublica } from '../aparelho/chave';
import { continuar, nasMaosDe, type Registro, temEscopo } from '../aparelho/vinculos';
import { ehObjeto } from '../kit/objeto';
import type { LinkDePareamento, LojaEPessoa, Porta, Transferencia } from './contrato';
import { SEM_RESPOSTA } from './correio';
import type { Resposta } from './nuvem';
import { falhaSemCodigo, type Recusa, type ResultadoDaPorta } from './resultado';
import { falha, type Transporte, urlBase } from './transporte';

export type Plataforma = 'ANDROID' | 'IOS_PWA' | 'WEB_PWA';

const recusa = (motivo: string): Recusa => ({ ok: false, motivo });
const texto = (valor: unknown) => (typeof valor === 'string' ? valor : '');

/** Whether the cloud has paired the store that the code was made for, and this device by the id that it already has. */
const confirmaDestino = ({ corpo }: Resposta, link: LinkDePareamento, deviceId: string | undefined) => {
  const { scope } = corpo;
  return (
    ehObjeto(scope) &&
    scope.organizationId === link.organizacao &&
    scope.physicalSiteId === link.physicalSiteId &&
    scope.storeNodeId === link.storeNodeId &&
    (!deviceId || corpo.deviceId === deviceId)
  );
};

/** Binding this device to a store. */
export const pareamentoNuvem = (nuvem: Transporte, plataforma: Plataforma, esquecerRecibos: () => void) => {
  const { cofre } = nuvem;

  const parear = async (
    codigo: string,
    nome: string,
    link: LinkDePareamento | null,
    sinal?: AbortSignal,
  ): Promise<ResultadoDaPorta<LojaEPessoa>> => {
    if (nuvem.descartado()) return recusa('A loja foi alterada. Abra novamente o pareamento.');
    if (!link)
      return recusa(
        'Leia o QR da Dervona ou cole o convite (link): só o código ainda não diz ao aparelho qual é a loja.',
      );
    if (!/^\d{8}$/.test(codigo)) return recusa('O código tem 8 números.');

    const publicKey = await chavePublica(await chaveDoAparelho(cofre));
    const conhecidas = (await cofre.lerRegistros?.()) ?? [];
    const anterior = (await cofre.lerRegistro()) ?? conhecidas[0];
    const escopo = temEscopo(link);
    // From here on the code may be used up: the answer is waited for even if the person gives up.
    sinal?.throwIfAborted();
    const resposta = await nuvem.postar(`${urlBase(link)}/pair`, {
      // By scoped links all stores know the device by the same id.
      ...(escopo && anterior && { deviceId: anterior.deviceId }),
      code: codigo,
      deviceName: nome.trim().slice(0, 60) || 'Celular',
      platform: plataforma,
      publicKey,
    });
    if (resposta.status !== 200) return falhaSemCodigo(falha(resposta));
    const { deviceId, storeName, userDisplayName } = resposta.corpo;
    // Not the cloud's answer, but that of something on the way, such as a hotel's login page.
    if (typeof deviceId !== 'string' || !deviceId) return falhaSemCodigo(falha(SEM_RESPOSTA));
    if (escopo && !confirmaDestino(resposta, link, anterior?.deviceId))
      return recusa('O destino confirmado não corresponde ao QR. Nenhum vínculo foi alterado.');

    const { codigo: _, ...destino } = link;
    const novo: Registro = {
      ...destino,
      deviceId,
      loja: texto(storeName),
      pessoa: texto(userDisplayName),
      pareadoEm: nuvem.agora().toISOString(),
    };
    const registro = continuar(novo, conhecidas);
    if (sinal?.aborted) {
      // The device stays with the person who had it.
      await cofre.guardarAoLado?.(anterior ? nasMaosDe(anterior.pessoa, registro) : registro);
      throw sinal.reason;
    }
    // Before the store is saved: the person who was in must be out, even if the rest fails.
    await nuvem.quem.novasMaos();
    await cofre.guardarRegistro(registro, outro => nasMaosDe(registro.pessoa, outro));
    nuvem.soltar();
    esquecerRecibos();
    return { ok: true, data: { loja: registro.loja, pessoa: registro.pessoa } };
  };

  return {
    parear,

    /** A new single-use code that carries the pairing to the iPhone's Home-Screen icon. */
    transferencia: (): Promise<Transferencia | null> =>
      nuvem.chamar<Transferencia>('POST', '/v1/app/transfer-code', {}, { sessao: null }).catch(() => null),
  } satisfies Partial<Porta>;
};
