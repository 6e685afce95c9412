import { html, VAZIO } from '../kit/marcacao';
import { LOGO_ARUVE } from '../kit/visoes';
import type { Casca } from './casca';
import type { EstadoDoApp, TelaDeDentro } from './contrato';
import { temSessao } from './entrada';
import { botaoLojas, folhaLojas } from './lojas';
import { criarRedesenho } from './redesenho';
import { semPerderToque } from './sem-perder-toque';
import { telaConfig } from './visoes-config';
import { telaEntrada, telaSenha } from './visoes-entrada';
import { criarVoltar } from './voltar';
import { criarVoz } from './voz';

/** Rebuilds the whole screen from the state. Safe to call at any time: the last call shows the last state. */
export const criarDesenho = (c: Casca) => {
  const { estado, opcoes, raiz } = c;
  const redesenhar = criarRedesenho(raiz);
  const rolar = criarRolagem(estado);
  const falar = criarVoz(raiz);
  const vigiarVolta = criarVoltar(raiz);

  const daEntrada = () => {
    const { biometria, dicaSenha } = opcoes;
    const loja = estado.pessoa?.loja ?? estado.sessao?.loja ?? estado.loja ?? 'ARUVÉ Commerce';
    const comum = { loja, erro: estado.erro, biometria, lojas: botaoLojas(c) };
    return estado.entrada === 'senha' && c.porta.sessao
      ? telaSenha({ ...comum, usuario: estado.usuario, entrando: estado.entrando, temSessao: temSessao(c), dicaSenha })
      : telaEntrada({
          ...comum,
          unidade: estado.pessoa?.unidade ?? '',
          nome: estado.pessoa?.nome ?? estado.sessao?.pessoa ?? null,
          lendo: estado.lendo,
          entrando: estado.entrando === 'pessoa',
        });
  };

  const tela = () => {
    if (estado.fase === 'carregando') return html`<main class="entrada">${LOGO_ARUVE}</main>`;
    if (estado.fase === 'app' && c.dentro) return c.dentro.tela();
    const folha = estado.folha?.t === 'lojas' ? folhaLojas(estado.folha) : VAZIO;
    if (estado.fase !== 'config') return html`${daEntrada()}${folha}`;
    const { aviso, config } = estado;
    const form = { ...config, aviso, semDemonstracao: c.marca.ler(), lojas: botaoLojas(c, html`b claro largo`) };
    return html`${telaConfig(form, opcoes.computador ? 'computador' : 'celular')}${folha}`;
  };

  return semPerderToque(raiz, () => {
    if (estado.fase === 'entrada' && atualizarSenhaNoLugar(c)) return;

    const alturaAntes = scrollY;
    redesenhar(tela(), estado.folha?.t ?? null);
    falar();
    rolar(alturaAntes);
    vigiarVolta();
    c.dentro?.montar();
  });
};

/** Another place begins at its top; back from an inner screen, the list stands where it was left. */
const criarRolagem = (estado: EstadoDoApp) => {
  let naTela: { aba: string; sub: TelaDeDentro | null } = { aba: '', sub: null };
  let alturaDaLista = 0;
  return (altura: number) => {
    const { fase, aba, sub } = estado;
    const antes = naTela;
    naTela = { aba: `${fase}:${aba}`, sub };
    if (naTela.aba === antes.aba && sub === antes.sub) return;
    if (!antes.sub) alturaDaLista = altura;
    scrollTo(0, antes.sub && !sub && naTela.aba === antes.aba ? alturaDaLista : 0);
  };
};

/**
 * The password form is drawn once and then patched, so that nothing typed is lost while the login
 * runs, and a password manager keeps the form it knows. False: it has to be drawn whole.
 */
const atualizarSenhaNoLugar = (c: Casca) => {
  const { estado, porta, raiz } = c;
  const form = raiz.querySelector('form[data-form="entrar-senha"]');
  const erro = form?.querySelector<HTMLElement>('.erro');
  const botao = form?.querySelector<HTMLButtonElement>('[type="submit"]');
  const comFolha = estado.folha || raiz.querySelector('.folha');
  if (estado.entrada !== 'senha' || !porta.sessao || comFolha || !form || !erro || !botao) return false;
  erro.textContent = estado.erro;
  erro.hidden = !estado.erro;
  const enviando = estado.entrando === 'senha';
  botao.disabled = enviando;
  botao.textContent = estado.entrando ? 'Entrando…' : 'Entrar';
  botao.ariaBusy = String(estado.entrando !== null);
  for (const campo of form.querySelectorAll('input')) campo.readOnly = enviando;
  const atalho = form.querySelector<HTMLElement>('[data-acao="entrar-biometria"]');
  if (atalho) atalho.hidden = !temSessao(c);
  return true;
};
