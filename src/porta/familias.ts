/*
 * Builds the table of loaders through which each feature gets its operations. An entry is a
 * function given to umaVez; when it runs, it imports the feature's module with import() and builds
 * the operations over the connections passed in here. Only types and umaVez are imported
 * statically, so this module by itself pulls in no feature code. Most entries need just nuvem,
 * while cobranca also takes presenca, assistente takes transporte alone, and modoTv takes
 * transporte and lojas.
 */
import { umaVez } from '../kit/uma-vez';
import type { Familias, Porta } from './contrato';
import type { Nuvem } from './nuvem';
import type { Presenca } from './presenca';
import type { Transporte } from './transporte';

/**
 * Shared by estoque, compras and precificar. Each call builds its operations anew with
 * precificarNuvem, though import() evaluates the module itself only once.
 */
const daNota = async (nuvem: Nuvem) => (await import('../telas/precificar/porta')).precificarNuvem(nuvem);

/** One line for each feature: its operations at the store. */
export const familiasNuvem = (
  nuvem: Nuvem,
  presenca: () => Promise<Presenca>,
  transporte: Transporte,
  lojas: NonNullable<Porta['lojas']>,
): Familias => ({
  entregas: umaVez(async () => (await import('../telas/entregas/porta')).abrirEntregas(nuvem)),
  estoque: umaVez(async () => {
    // The stock operations are spread first, so the precificar placed after them wins over one of
    // the same name. The entry needs both modules: if either fails to load, the whole entry
    // rejects.
    const { estoqueNuvem } = await import('../telas/estoque/porta');
    // A price change on the stock screens asks for its approval as the pricing of an invoice does.
    return { ...estoqueNuvem(nuvem), precificar: await daNota(nuvem) };
  }),
  contasPagar: umaVez(async () => (await import('../telas/contas/porta')).contasNuvem(nuvem)),
  compras: umaVez(async () => {
    const { comprasNuvem } = await import('../telas/compras/porta');
    // Only nota is taken from the pricing operations. The parentheses make the await come first;
    // without them nota would be read from the promise and be undefined.
    return { ...comprasNuvem(nuvem), nota: (await daNota(nuvem)).nota };
  }),
  catalogo: umaVez(async () => (await import('../telas/catalogo/porta')).catalogoNuvem(nuvem)),
  modulos: umaVez(async () => (await import('../telas/modulos/porta')).modulosNuvem(nuvem)),
  produtos: umaVez(async () => (await import('../telas/produtos/porta')).produtosNuvem(nuvem)),
  fotos: umaVez(async () => (await import('../telas/fotos/porta')).fotosNuvem(nuvem)),
  clientes: umaVez(async () => (await import('../telas/clientes/porta')).clientesNuvem(nuvem)),
  crediario: umaVez(async () => (await import('../telas/crediario/porta')).crediarioNuvem(nuvem)),
  precificar: umaVez(() => daNota(nuvem)),
  promocoes: umaVez(async () => (await import('../telas/promocoes/porta')).promocoesNuvem(nuvem)),
  videoOfertas: umaVez(async () => (await import('../telas/video/porta')).videoNuvem(nuvem)),
  sino: umaVez(async () => (await import('../telas/sino/porta')).sinoNuvem(nuvem)),
  vender: umaVez(async () => (await import('../telas/vender/porta')).venderNuvem(nuvem)),
  cobranca: umaVez(async () => (await import('../telas/cobranca/porta')).cobrancaNuvem(nuvem, presenca)),
  assistente: umaVez(async () => (await import('../telas/assistente/porta')).assistenteNuvem(transporte)),
  modoTv: umaVez(async () => (await import('../telas/modo-tv/porta')).modoTvNuvem(transporte, lojas)),
  pedidosCompras: umaVez(async () => (await import('../telas/relatorios/pedidos/porta')).pedidosNuvem(nuvem)),
  fluxoCaixa: umaVez(async () => (await import('../telas/relatorios/fluxo/porta')).fluxoNuvem(nuvem)),
  kardex: umaVez(async () => (await import('../telas/relatorios/kardex/porta')).kardexNuvem(nuvem)),
  resumoPeriodo: umaVez(async () => (await import('../telas/relatorios/resumo/porta')).resumoNuvem(nuvem)),
});
