import { expect, test, vi } from 'vitest';
import { assentar, contextoDeTeste, preencher, tocarEm } from '../../../casca/contexto-de-teste';
import { mudou } from '../../../kit/em-dia';
import { criarKardexDemo } from './demonstracao';
import { criarControleKardex } from './kardex';

vi.mock('../../../kit/espera', () => ({ espera: async () => {} }));

test('a search, one of its products, and back: each answer shows with its own days and words', async () => {
  const ctx = { ...contextoDeTeste(), agora: () => new Date('2026-10-19T15:00') };
  const loja = criarKardexDemo(ctx.agora);
  let semRede = false;
  const lista = vi.fn(async (q: Parameters<typeof loja.lista>[0]) => {
    if (semRede) throw new Error('Sem rede.');
    return loja.lista(q);
  });
  const controle = criarControleKardex({ ...ctx, porta: { ...loja, lista } });
  const { casca } = ctx;
  const tela = () => (casca.sub?.t === 'kardex' ? controle.tela(casca.sub) : null);
  const texto = () => tela()?.corpo.replace(/(<[^>]+>|\s)+/g, ' ') ?? '';
  const tocar = tocarEm(controle);
  const enviar = async (form: string, campos: Record<string, string>) => {
    preencher(ctx, form, campos);
    controle.enviar(form, nome => campos[nome] ?? '');
    await assentar();
  };
  vi.mocked(ctx.desenhar).mockImplementation(() => controle.montar());
  controle.abrir();

  await enviar('kx-busca', { busca: ' a ' });
  expect(texto()).toContain('Digite 2 letras ou mais da descrição, ou o código.');
  expect(lista).not.toHaveBeenCalled();
  await enviar('kx-busca', { busca: 'arroz' });
  expect(texto()).toMatch(/13\/10 a 19\/10.+ARROZ TIPO 1 5KG.+5 mov\. 89 UN/);

  // The list is late: by now a product is open.
  controle.clique('kx-periodo', 'HOJE');
  await tocar('kx-abrir', 'demo-kx-arroz');
  expect(tela()).toMatchObject({ titulo: 'ARROZ TIPO 1 5KG', voltar: 'kx-voltar', lugar: 'demo-kx-arroz' });
  expect(texto()).toMatch(/Mercearia · 19\/10.+AJUSTE Ajuste pelo App.+−1 89/);

  semRede = true;
  await tocar('kx-voltar');
  expect(texto()).toMatch(/13\/10 a 19\/10.+Sem rede\..+ARROZ/);
  await tocar('kx-periodo', 'DATAS');
  await enviar('kx-datas', { de: '2026-10-31', ate: '2026-10-01' });
  expect(texto()).toContain('Datas inválidas: a final precisa ser igual ou depois da inicial.');

  // Whichever button asks, the days are those in the fields. If they are no range, it asks nothing.
  lista.mockClear();
  await tocar('kx-abrir', 'demo-kx-arroz');
  expect(tela()?.lugar).toBeUndefined();
  preencher(ctx, 'kx-datas', { de: '2026-10-01', ate: '2026-10-02' });
  controle.enviar('kx-busca', () => 'arroz');
  await assentar();
  expect(lista.mock.calls.map(([q]) => q)).toEqual([{ from: '2026-10-01', to: '2026-10-02', q: 'arroz' }]);

  // A stock adjustment was slow. The list is read again as it is, whatever is being typed.
  preencher(ctx, 'kx-busca', { busca: 'fei' });
  mudou('produtos');
  ctx.desenhar();
  await assentar();
  expect(lista).toHaveBeenCalledTimes(2);
  expect(lista.mock.calls[1]?.[0]).toEqual(lista.mock.calls[0]?.[0]);

  // The field holds too few letters for a search. On the way back the list is still read again, with its own words.
  await enviar('kx-busca', { busca: 'a' });
  await tocar('kx-abrir', 'demo-kx-arroz');
  lista.mockClear();
  await tocar('kx-voltar');
  expect(lista.mock.lastCall?.[0].q).toBe('arroz');
});
