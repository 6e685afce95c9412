import type { Cofre } from '../aparelho/cofre';
import type { Registro } from '../aparelho/vinculos';
import { umaVez } from '../kit/uma-vez';
import { aprovacoesNuvem } from './aprovacoes';
import type { PortaDaLoja } from './contrato';
import { FRASES_NUVEM } from './frases';
import { criarLer } from './ler';
import type { NuvemDaLoja } from './nuvem';
import { painelNuvem } from './painel';
import { ESPERA_LOJA_MS } from './prazo';
import { FalhaDaLoja } from './resultado';
import { criarTransporte, type OpcoesDoTransporte, type Transporte } from './transporte';

export const portaDaLoja = (nuvem: NuvemDaLoja): PortaDaLoja => {
  const { painel } = painelNuvem(nuvem);
  const { pedidos, decidir } = aprovacoesNuvem(nuvem);
  return {
    painel,
    pedidos,
    decidir,
    abastecimento: umaVez(async () => (await import('../telas/abastecimento/porta')).abastecimentoNuvem(nuvem)),
    tv: umaVez(async () => (await import('../telas/modo-tv/porta')).tvNaLoja(nuvem)),
  };
};

/** This device's vault, for speaking to one other store: it has the same key, and saves nothing. */
const cofreDaLoja = ({ lerChave }: Cofre, vinculo: Registro): Cofre => ({
  lerChave,
  guardarChave: () => Promise.reject(new Error('somente leitura')),
  lerRegistro: async () => vinculo,
  guardarRegistro: async () => {},
});

/**
 * The port to a store that is not the open one. That store takes every call as coming from the person whom this device
 * was paired for: so the port answers to that person alone, and only until their login here ends.
 */
export const abrirOutraLoja = (
  vinculo: Registro,
  { tentativas: _, ...opcoes }: OpcoesDoTransporte,
  quemEsta: Transporte['quemEsta'],
  mesmaPessoa: () => Promise<boolean>,
): PortaDaLoja => {
  const cofre = cofreDaLoja(opcoes.cofre, vinculo);
  const {
    chamar: pedir,
    registro,
    agora,
  } = criarTransporte({
    ...opcoes,
    cofre,
    tentativas: 0,
    prazoDeLeituraMs: ESPERA_LOJA_MS,
  });

  const chamar: typeof pedir = async <T>(...como: Parameters<typeof pedir>): Promise<T> => {
    const { login } = await quemEsta();
    if (!(await mesmaPessoa())) throw new FalhaDaLoja(FRASES_NUVEM.NOT_PAIRED_PERSON, 0, 'NOT_PAIRED_PERSON');
    const resposta = await pedir<T>(...como);
    await quemEsta(login);
    return resposta;
  };
  const ler = criarLer(chamar);
  return portaDaLoja({ ler, lerSempre: ler, chamar, registro, agora, pessoaLida: () => null });
};
