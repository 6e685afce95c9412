/*
 * Turns a text table into the demo's product list, one product with its balance for each line. The
 * split is by single spaces and by position: six fields, then the name. So a group has to be one
 * word, a missing cost needs its dash, and a double space would shift what follows. Each call
 * builds new objects, so a caller may change its own list without touching another's.
 */
import type { ProdutoDaDemo } from './estoque';

/** Number, unit, group, cost (- for none), price, balance, name. */
const LINHAS = `
000318 UN Mercearia 5.10 7.49 42 ACHOCOLATADO EM PÓ FICTÍCIO 400G
000307 UN Mercearia 3.98 4.29 96 AÇÚCAR CRISTAL FICTÍCIO 1KG
000340 UN Bebidas 1.35 2.49 180 ÁGUA MINERAL FICTÍCIA 1,5L
000303 UN Mercearia 17.10 21.90 38 ARROZ TIPO 1 FICTÍCIO 5KG
000301 UN Mercearia 4.85 7.99 120 BISCOITO RECHEADO DE CHOCOLATE FICTÍCIO 130G
000305 UN Mercearia 18.00 22.90 24 CAFÉ TORRADO E MOÍDO FICTÍCIO 500G
000871 UN Utilidades - 8.90 15 CARVÃO VEGETAL FICTÍCIO 3KG
000412 UN Higiene 2.70 4.49 64 CREME DENTAL FICTÍCIO 90G
000302 UN Limpeza 1.95 2.99 210 DETERGENTE LÍQUIDO FICTÍCIO 500ML
000233 UN Mercearia - 9.00 40 FARINHA DE MANDIOCA AMARELA FICTÍCIA 1KG
000210 UN Mercearia 6.20 7.99 -2 FEIJÃO CARIOCA FICTÍCIO 1KG
000507 KG Açougue 11.40 14.98 83.42 FRANGO CONGELADO FICTÍCIO KG
000870 UN Bebidas - 4.50 0 GELO EM CUBOS FICTÍCIO 5KG
000308 UN Laticínios 4.80 5.69 156 LEITE INTEGRAL UHT FICTÍCIO 1L
000221 UN Mercearia 3.10 4.59 77 MACARRÃO ESPAGUETE FICTÍCIO 500G
000522 UN Laticínios 6.80 9.49 -1 MARGARINA COM SAL FICTÍCIA 500G
000304 UN Mercearia 6.15 6.49 100 ÓLEO DE SOJA FICTÍCIO 900ML
000015 KG Padaria - 14.90 12.35 PÃO FRANCÊS KG
000610 UN Bebidas 7.20 9.49 48 REFRIGERANTE DE COLA FICTÍCIO 2L
000506 KG Açougue 29.90 42.90 21.7 CONTRAFILÉ BOVINO FICTÍCIO KG
000611 UN Bebidas 6.90 10.99 30 SUCO DE UVA INTEGRAL FICTÍCIO 1L
000306 UN Limpeza 9.50 12.90 18 SABÃO EM PÓ FICTÍCIO 1KG
000641 KG Hortifruti - 21.00 4.2 TUCUMÃ REGIONAL KG
000602 UN Hortifruti 0.80 1.30 35 CHEIRO-VERDE MAÇO
000614 KG Hortifruti 3.10 7.00 28.5 BANANA PACOVÃ KG
000655 UN Frios 9.20 10.00 9 POLPA DE CUPUAÇU CONGELADA FICTÍCIA 1KG
000618 DZ Frios 7.10 9.00 14 OVOS CAIPIRAS FICTÍCIOS DÚZIA
000240 UN Mercearia 0.95 1.50 61 COLORAU FICTÍCIO 100G
000619 UN Hortifruti 1.20 1.94 22 PIMENTA DE CHEIRO 100G
000912 UN Utilidades - 0.90 1830 SACOLA PERSONALIZADA TAMANHO M`;

export interface ProdutoDoCatalogoDemo extends ProdutoDaDemo {
  grupo: string | null;
}

/** What the products table lists, and how much of each there is. */
export const criarCatalogoDaDemo = (): { produto: ProdutoDoCatalogoDemo; saldo: string }[] =>
  LINHAS.trim()
    .split('\n')
    .map(linha => {
      // The name takes the remaining words, joined again below, so it alone may hold spaces. The
      // number stays text, which keeps its leading zeros.
      const [sku = '', unidade = '', grupo = '', custo = '', preco = '', saldo = '', ...nome] = linha.split(' ');
      // The line "000015 KG Padaria - 14.90 12.35 PÃO FRANCÊS KG" gives productId demo-t-000015,
      // codigo 2000003000015, fracionado true, custo null and preco '14.90'.
      const produto = {
        productId: `demo-t-${sku}`,
        sku,
        codigo: `2000003${sku}`,
        descricao: nome.join(' '),
        unidade,
        fracionado: unidade === 'KG',
        preco,
        podeAlterarPreco: true,
        grupo,
        custo: custo === '-' ? null : custo,
      };
      // The balance stands beside the product, still as text, and may be zero or below, as '-2'
      // for 000210.
      return { produto, saldo };
    });
