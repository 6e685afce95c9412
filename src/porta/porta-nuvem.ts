/*
 * Puts the port together from its parts, all over one transport, so that they share its login,
 * person and pairing. The parts that read and write for the store get the narrower `nuvem`, while
 * entry, pairing, notices and the list of stores work on the transport itself. Another store is
 * opened with the same options.
 */
import { aprovacoesNuvem } from './aprovacoes';
import { avisosNuvem } from './avisos';
import { criarConexoes } from './conexoes';
import type { Porta } from './contrato';
import { daEntradaNuvem } from './da-entrada';
import { abrirOutraLoja, portaDaLoja } from './da-loja';
import { familiasNuvem } from './familias';
import { criarLer } from './ler';
import { criarLerSempre } from './ler-sempre';
import { lojasNuvem } from './lojas';
import type { Nuvem } from './nuvem';
import { painelNuvem } from './painel';
import { type Plataforma, pareamentoNuvem } from './pareamento';
import { criarCnpj, criarEhDoAparelho, pessoaNuvem } from './pessoa';
import { criarPresenca } from './presenca';
import { criarRecibos } from './recibos';
import { criarTransporte, type OpcoesDoTransporte, type Transporte } from './transporte';

export interface OpcoesDaPorta extends OpcoesDoTransporte {
  plataforma?: Plataforma;
  /** The device's own confirmation is a mere tap. */
  toqueSimples?: boolean;
}

/**
 * The port to the paired store, through the cloud. `aberto` is the transport that the entry screens already use, made
 * with the same options.
 */
export const criarPortaNuvem = (daPorta: OpcoesDaPorta, aberto?: Transporte) => {
  // The two options that concern only the port are taken out before the rest goes to the
  // transport.
  const { plataforma = 'WEB_PWA', toqueSimples = false, ...resto } = daPorta;
  // Made once and passed on to the other stores as well, so they share these connections. Where
  // `aberto` is given, the options serve those stores alone.
  const opcoes = { conexoes: criarConexoes(), ...resto };
  const transporte = aberto ?? criarTransporte(opcoes);
  const recibos = criarRecibos(transporte);
  const deQuem = pessoaNuvem(transporte);
  const ler = criarLer(transporte.chamar);
  const nuvem: Nuvem = {
    ler,
    lerSempre: criarLerSempre(ler),
    chamar: transporte.chamar,
    escrever: recibos.escrever,
    registro: transporte.registro,
    agora: transporte.agora,
    pessoaLida: transporte.quem.pessoaLida,
    // Asked at each call, since the person may change while the port lives.
    dono: () => transporte.quem.pessoaLida()?.pessoa.nome ?? null,
    cnpj: criarCnpj(transporte.quem, deQuem.pessoa),
  };
  const { lojas } = lojasNuvem(transporte, {
    esquecerRecibos: recibos.esquecer,
    toqueSimples,
    ehDoAparelho: criarEhDoAparelho(transporte),
    daqui: portaDaLoja(nuvem),
    // `quemEsta` comes from the open store's transport, so another store is tied to who is in
    // here.
    abrirOutra: (vinculo, mesmaPessoa) => abrirOutraLoja(vinculo, opcoes, transporte.quemEsta, mesmaPessoa),
  });
  return {
    ...daEntradaNuvem(transporte),
    ...pareamentoNuvem(transporte, plataforma, recibos.esquecer),
    ...deQuem,
    lojas,
    ...avisosNuvem(transporte),
    ...painelNuvem(nuvem),
    ...aprovacoesNuvem(nuvem),
    familias: familiasNuvem(nuvem, criarPresenca(transporte), transporte, lojas),
  } satisfies Porta;
};
