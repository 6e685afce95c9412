import { identidadeDoVinculo } from '../aparelho/vinculos';
import type { Pareamento, PortaDaEntrada } from './contrato';
import { sessaoNuvem } from './sessao';
import type { Transporte } from './transporte';

/** The part of the port for the entry screens and the login. The rest is loaded once these are on the screen. */
export const daEntradaNuvem = (transporte: Transporte) => {
  const { cofre, quem, registro, aoFuncaoDesligada, aoLojaMudar, descartar, encerrar } = transporte;
  return {
    ...sessaoNuvem(transporte),
    aoFuncaoDesligada,
    aoLojaMudar,
    aoSessaoAcabar: quem.aoSessaoAcabar,
    encerrar,
    lojas: { descartar },

    async pareamento(): Promise<Pareamento> {
      if (!(await cofre.lerRegistro())) return { pareado: false, loja: null, pessoa: null };
      // From here on this port speaks for the store that the entry names, whatever another window opens.
      const ativo = await registro();
      const todos = (await cofre.lerRegistros?.().catch(() => null)) ?? [ativo];
      const { loja, pessoa } = ativo;
      const vinculo = identidadeDoVinculo(ativo);
      return { pareado: true, loja, pessoa, vinculo, vinculos: todos.map(identidadeDoVinculo) };
    },
  } satisfies PortaDaEntrada;
};
