/*
 * Plays the assistant's port for the demo, without a network. A question is matched by word stems
 * against a fixed table; the row found gives either a finished text or a function that works out
 * the late instalments from the demo's data. The port around it adds a short wait and keeps the
 * count of questions left, which both of its calls report.
 */
import { resumirParcelas } from '../../demonstracao/crediario';
import type { DadosDaDemo } from '../../demonstracao/dados';
import { OPERADORES_DEMO } from '../../demonstracao/pessoas';
import { diaBR, diaLocal } from '../../kit/dia';
import { deCentavos } from '../../kit/dinheiro';
import { espera } from '../../kit/espera';
import { reais } from '../../kit/reais';
import { COTA_ESGOTADA, fraseDaCota, type PortaDoAssistente } from './contrato';

const LIMITE = 60;
/**
 * The names go into the till answer by position, so the order of `OPERADORES_DEMO` decides who
 * stands at which till.
 */
const [BRUNA, CAIO, DAVI, ELISA, FABIO, GABI] = OPERADORES_DEMO;

/**
 * The answer is worked out when the question is asked, so it follows the demo's clock and its
 * current instalments.
 */
const quemDeve = ({ agora, crediario }: DadosDaDemo): string => {
  const hoje = diaLocal(agora());
  // An instalment due today is not late yet. `filter` makes a new array, so the sort leaves the
  // order in the demo's data as it was.
  const atrasadas = crediario.parcelas.filter(p => p.vence < hoje).sort((a, b) => b.aberto - a.aberto);
  if (!atrasadas.length) return 'Ninguém está em atraso no crediário.';
  const emReais = (valor: number) => `**${reais(deCentavos(valor))}**`;
  const maiores = atrasadas.slice(0, 3).map(p => `\n• ${p.nome}: ${emReais(p.aberto)}, desde ${diaBR(p.vence)}`);
  // The sum covers all late instalments, while the list stops at three: with five late ones, two
  // are in the total only.
  return `Ao todo, ${emReais(resumirParcelas(atrasadas, hoje).vencido)} estão em atraso no crediário. As maiores parcelas:${maiores.join('')}`;
};

/**
 * The first row that has a word stem of the question answers it. The demo's day goes on selling, so the answers tell
 * only amounts that it has passed already: the figures of the Home never contradict them.
 */
const RESPOSTAS: readonly (readonly [radicais: readonly string[], resposta: string | typeof quemDeve])[] = [
  [
    ['lucro', 'margem', 'rende'],
    `O produto que mais deu lucro nos últimos 30 dias foi o **café torrado 500 g**: cerca de **R$ 1.284,00**, com margem de **31%**.
Depois dele:
• Feijão carioca 1 kg, margem de 24%
• Leite em pó 380 g, margem de 22%
Ainda faltam **6 produtos** com o custo de compra no cadastro: eles ficam fora desta conta.`,
  ],
  [
    ['acaband', 'falta', 'estoque', 'zerad', 'repor'],
    `**2 produtos** estão zerados. Os saldos mais baixos:
• Feijão carioca 1 kg: **-2**
• Margarina com sal 500 g: **-1**
• Cerveja pilsen lata 350 ml: **0**
• Gelo em cubos 5 kg: **0**
A cerveja é a que mais vende entre os que acabaram: vale pedir hoje.`,
  ],
  [['devend', 'deve', 'crediário', 'fiado', 'atras'], quemDeve],
  [
    ['caixa'],
    `**6 caixas** estão abertos, e já passaram de:
• 001 · ${BRUNA}: **R$ 4.200,00** em 90 vendas
• 002 · ${CAIO}: **R$ 3.800,00** em 80 vendas
• 003 · ${DAVI}: **R$ 2.900,00** em 60 vendas
• 004 · ${ELISA}: **R$ 2.100,00** em 50 vendas
• 005 · ${FABIO}: **R$ 1.500,00** em 35 vendas
• 006 · ${GABI}: **R$ 900,00** em 20 vendas
O **caixa 003** tem uma sangria esperando aprovação.`,
  ],
  [
    ['pagar', 'conta', 'boleto', 'fornecedor'],
    `De hoje a sete dias você tem **R$ 1.900,00** a pagar, em **2 contas**.
A maior é a da **Luz do Vale Energia**, de **R$ 1.250,00**, e vence hoje.`,
  ],
  [
    ['vend', 'fatur', 'hoje', 'dia'],
    `Hoje você já vendeu mais de **R$ 15.700,00**, em mais de **350 vendas**, com ticket médio acima de **R$ 41,00**.
• Pix: 36%
• Dinheiro: 26%
• Débito: 18%
• Crédito: 15%
É **12% mais** que no mesmo dia da semana passada até esta hora.`,
  ],
];

const OUTRA = `Na demonstração eu respondo às perguntas sugeridas. Na sua loja você pergunta o que quiser sobre vendas, produtos, estoque, financeiro, caixas e clientes.`;

/**
 * The order of the rows matters, because stems are found inside words too. "Quem está devendo?"
 * contains both `deve` and `vend`; the debt row stands before the sales row and so wins. A new row
 * with a short stem can take questions away from the rows below it.
 */
const responder = (pergunta: string, dados: DadosDaDemo): string => {
  const texto = pergunta.toLowerCase();
  const resposta = RESPOSTAS.find(([radicais]) => radicais.some(r => texto.includes(r)))?.[1] ?? OUTRA;
  return typeof resposta === 'string' ? resposta : resposta(dados);
};

/** Gives the answers above, and counts the questions. */
export const criarAssistenteDemo = (dados: DadosDaDemo, restantes = 57): PortaDoAssistente => {
  // Each port made here has its own count, which lasts as long as that port.
  let restam = restantes;
  return {
    estado: async () => ({ ok: true, data: { ligado: true, limite: LIMITE, restantes: restam } }),
    perguntar: async pergunta => {
      await espera(900);
      // The check comes after the wait, and nothing is awaited between it and the subtraction.
      // With one question left, two that overlap can't both be answered: the first brings the
      // count to 0, the second is refused.
      if (restam <= 0) return { ok: false, codigo: COTA_ESGOTADA, motivo: fraseDaCota(LIMITE) };
      restam--;
      return { ok: true, data: { resposta: responder(pergunta, dados), limite: LIMITE, restantes: restam } };
    },
  };
};
