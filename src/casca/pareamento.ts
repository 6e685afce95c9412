import { conviteDoLink, identidadeDoVinculo, lerLinkDePareamento } from '../aparelho/vinculos';
import { NAO_CARREGOU } from '../kit/arquivos';
import { deuCerto } from '../kit/aviso';
import { copiarTexto } from '../kit/copiar';
import { ateOFim } from '../kit/em-curso';
import { criarSoAUltima } from '../kit/so-a-ultima';
import type { LinkDePareamento, Pareamento as Pareado } from '../porta/contrato';
import { pessoaComFuncoes } from '../porta/funcoes';
import type { Casca, Pareamento } from './casca';
import type { Config } from './contrato';
import { configVazia, mudar, pedeSenha } from './estado';
import { pegarPassagem } from './recomeco';

/** Refusals that pairing the device again puts right. */
const PAREAR_DE_NOVO = ['DEVICE_UNKNOWN', 'DEVICE_REVOKED', 'SIGNATURE_INVALID', 'NOT_PAIRED_PERSON'];
/** Marks an invite that carries a pairing from the iPhone's browser to the Home-Screen icon. */
const TRANSFERIR = '&transferir=1';
/** The links in a text, without the full stop, bracket, quotation mark or asterisk that touches them. */
const LINKS = /(?:https?|aruve):\/\/\S*[\w-]/gi;

export const criarPareamento = (c: Casca): Pareamento => {
  const { estado, opcoes, porta } = c;
  /**
   * The link last read from a QR, a pasted invite or the page's address. It is used only while the form still shows its
   * code.
   */
  let linkLido: LinkDePareamento | null = null;
  /** The invite that the page was opened with, until it has been looked at. */
  let convite = opcoes.convite;
  /**
   * An invite for a store that this device already has. It is opened only if that store refuses the device or the
   * person.
   */
  let guardado: LinkDePareamento | null = null;
  /** Gives up the last pairing, and answers the signal of the next one. */
  const novaTentativa = criarSoAUltima();

  const desistir = () => {
    novaTentativa();
    estado.config.enviando = false;
  };

  const conviteAberto = () => {
    // While the form shows the invite, its link is `linkLido`. A refused code removes `convite` from the form: it is
    // used up.
    const link = estado.config.convite ? linkLido : guardado;
    return link && `${new URL(conviteDoLink(link)).hash}${opcoes.conviteTransferido ? TRANSFERIR : ''}`;
  };

  const mudarConfig = (parte: Partial<Config>) => {
    Object.assign(estado.config, parte);
    c.desenhar();
    // On a small phone the error stands below what is in sight.
    if (parte.erro) c.raiz.querySelector('.config .erro')?.scrollIntoView({ block: 'nearest' });
  };

  const comecar = async () => {
    const p = await porta.pareamento().catch(() => null);
    if (!p) {
      estado.fase = 'entrada';
      return c.desenhar();
    }
    const vinculo = (p.pareado && p.vinculo) || null;
    mudar(c, { loja: p.loja, vinculo });
    if (p.pareado && !opcoes.demonstracao) c.marca.gravar();
    const { adicionar, semSenha, usuario, nomeDoAparelho, naoFeito, ...passagem } = pegarPassagem();
    const { erro } = passagem;
    const lojaSemSenha = semSenha !== null && semSenha === vinculo;
    mudar(c, { ...passagem, erro: naoFeito ?? erro, lojaSemSenha });
    estado.usuario ||= usuario;
    estado.config.nome ||= nomeDoAparelho;
    if (porta.sessao) {
      const deAntes = p.pareado && !opcoes.senhaSempre ? await porta.sessao.guardada().catch(() => null) : null;
      // Whoever holds a phone without a screen lock can set one up: it opens no login that is older. Only couriers and
      // collectors are told to do that where no network is, and then must get in right there.
      const soPelaSenha = pedeSenha(opcoes) || (deAntes?.soSenha && !deAntes.semRede);
      const guardada = soPelaSenha ? null : deAntes;
      // The person unlocks with a stored login, or where the store has no passwords. If a login has just been ended,
      // the password form comes first and says why.
      const desbloqueia = !erro && (guardada || lojaSemSenha);
      const dicaDoBloqueio = opcoes.semBloqueioDeTela === true && deAntes?.semRede === true;
      mudar(c, { sessao: guardada, entrada: desbloqueia ? 'biometria' : 'senha', dicaDoBloqueio });
    }
    estado.fase = p.pareado && !adicionar ? 'entrada' : 'config';
    abrirConvite(p, naoFeito);
    c.desenhar();
    if (opcoes.conviteTransferido && estado.fase === 'config' && linkLido && !estado.config.enviando) void parear();
    if (!porta.sessao) void nomearPessoa();
  };

  /** A port without logins: the unlock screen asks it for the person's name. */
  const nomearPessoa = async () => {
    estado.pessoa = await c
      .completar()
      .then(async p => pessoaComFuncoes(await p.pessoa()))
      .catch(() => null);
    c.desenhar();
  };

  const abrirConvite = (p: Pareado, naoFeito: string | null) => {
    const link = convite;
    convite = undefined;
    if (!link || (p.pareado && opcoes.conviteTransferido)) return;
    if (p.pareado && conviteDeLojaQueJaTem(link, p.vinculos)) guardado = link;
    // The form takes the place of the entry, and tells what that would have told.
    else abrirForm(link, naoFeito);
  };

  const abrirForm = (link: LinkDePareamento, erro: string | null) => {
    linkLido = link;
    const nome = opcoes.conviteTransferido ? 'iPhone' : estado.config.nome;
    estado.config = { ...configVazia(opcoes), codigo: link.codigo, nome, erro, convite: true };
    estado.fase = 'config';
  };

  const parear = async () => {
    const { config } = estado;
    if (config.enviando) return;
    if (!/^\d{8}$/.test(config.codigo)) return mudarConfig({ erro: 'O código tem 8 números.' });
    mudarConfig({ enviando: true, erro: null });
    const sinal = novaTentativa();
    const nome = config.nome.trim() || (opcoes.senhaSempre ? 'Computador' : 'Celular');
    const link = linkLido?.codigo === config.codigo ? linkLido : null;
    const inteira = await c.completar().catch(() => null);
    if (sinal.aborted) return;
    // Nothing was sent, so the invite is still good.
    if (!inteira) return mudarConfig({ enviando: false, erro: NAO_CARREGOU });
    const pareando = inteira.parear(config.codigo, nome, link, sinal);
    // If the page ended before the answer, the invite would be used up for nothing. A refusal is told by this form alone.
    void ateOFim(pareando.then(() => {}));
    const r = await pareando.catch(() => null);
    if (!r?.ok) {
      // The person has gone on to something else: tell them nothing. If the pairing succeeded, "Minhas lojas" has the
      // store.
      if (sinal.aborted) return;
      config.enviando = false;
      // An invite's code is good once: after a refusal the form asks for another one, by any of its ways.
      if (!r?.talvezFeita) delete config.convite;
      return mudarConfig({ erro: r?.motivo ?? 'Não deu para guardar o pareamento neste aparelho. Tente de novo.' });
    }
    if (!opcoes.demonstracao) c.marca.gravar();
    const t = config.iphoneSafari ? await inteira.transferencia?.() : null;
    if (t) {
      const paraOIcone = t.inviteLink ? `${t.inviteLink}${TRANSFERIR}` : null;
      if (paraOIcone) void opcoes.telaInicio?.preparar(paraOIcone);
      const transferencia = { link: paraOIcone, code: t.code, ate: t.expiresAt };
      return mudarConfig({ enviando: false, feito: r.data, transferencia });
    }
    if (!reiniciar()) mudarConfig({ enviando: false, feito: r.data });
  };

  /** The page starts anew on the store just paired; a port without a store list goes on in place. */
  const reiniciar = () => {
    if (!porta.lojas || !opcoes.reiniciarApp) return false;
    porta.lojas.descartar();
    void c.recomecar();
    return true;
  };

  const enviar = (texto: string, nome: string) => {
    estado.config.nome = nome;
    // People copy the whole message in which the invite came.
    const links = texto.match(LINKS);
    if (!links) {
      estado.config.codigo = texto.replace(/\D/g, '');
      return void parear();
    }
    const link = links.map(l => lerLinkDePareamento(l)).find(l => l !== null);
    if (!link) {
      esvaziarCodigo();
      return mudarConfig({
        codigo: '',
        erro: 'Este link não é um convite da ARUVÉ. Peça o convite na Dervona (Equipe e acesso).',
      });
    }
    parearCom(link);
  };

  const esvaziarCodigo = () => {
    const campo = c.raiz.querySelector<HTMLInputElement>('form[data-form="parear"] [name="codigo"]');
    if (campo) campo.value = '';
  };

  const parearCom = (link: LinkDePareamento) => {
    linkLido = link;
    estado.config.codigo = link.codigo;
    void parear();
  };

  const lerQr = async () => {
    const { config } = estado;
    if (config.lendoQr || config.enviando) return;
    if (opcoes.demonstracao) return lerQrDaDemonstracao();
    mudarConfig({ lendoQr: true, erro: null });
    const chegou = await c.completar().catch(() => null);
    config.lendoQr = estado.fase === 'config';
    // The person has left the pairing screen meanwhile: open no camera over another one.
    if (!config.lendoQr) return;
    if (!chegou) return mudarConfig({ lendoQr: false, erro: NAO_CARREGOU });
    const ler = opcoes.camera?.lerQr;
    if (!ler)
      return mudarConfig({
        lendoQr: false,
        erro: 'A leitura do QR chega com o leitor de código do celular (APK): este aparelho ainda não lê o QR do pareamento.',
      });
    const texto = await ler().catch(() => null);
    config.lendoQr = false;
    const link = texto && lerLinkDePareamento(texto);
    if (link) return parearCom(link);
    if (texto === '') return c.desenhar();
    mudarConfig({
      erro: texto
        ? 'Este QR não é o de pareamento. O QR certo está na Dervona › Equipe e acesso › Caixas e computadores › Parear novo.'
        : 'A câmera não leu o QR. Tente de novo.',
    });
  };

  const lerQrDaDemonstracao = () => {
    mudarConfig({ lendoQr: true, erro: null });
    setTimeout(() => {
      const { config } = estado;
      Object.assign(config, { lendoQr: false, codigo: '48210375', nome: config.nome || 'Celular da Helena' });
      void parear();
    }, 1100);
  };

  const copiarConvite = async () => {
    const texto = estado.config.transferencia?.link ?? (linkLido && conviteDoLink(linkLido));
    if (!texto) return;
    const copiou = await copiarTexto(texto);
    estado.aviso = copiou ? deuCerto('Convite copiado: abra o ARUVÉ pelo ícone e cole no campo do código.') : null;
    mudarConfig({ erro: copiou ? null : 'Não deu para copiar: anote o código e leia o QR dentro do ícone.' });
  };

  const continuar = () => {
    if (estado.config.transferencia) opcoes.telaInicio?.limpar();
    if (reiniciar()) return;
    // The page goes on, so what the device now holds is read again.
    void comecar();
  };

  const usarConviteGuardado = (codigo: string | null | undefined, motivo: string) => {
    if (!guardado || !codigo || !PAREAR_DE_NOVO.includes(codigo)) return false;
    abrirForm(guardado, motivo);
    guardado = null;
    c.desenhar();
    return true;
  };

  return {
    comecar,
    convite: conviteAberto,
    desistir,
    parear,
    enviar,
    lerQr,
    copiarConvite,
    continuar,
    usarConviteGuardado,
  };
};

/**
 * Whether this device already has the invite's store. An invite without site and node is for any store of its
 * organisation.
 */
const conviteDeLojaQueJaTem = (convite: LinkDePareamento, vinculos: readonly string[] = []) =>
  vinculos.includes(identidadeDoVinculo(convite)) ||
  (!convite.physicalSiteId &&
    vinculos.some(v => {
      try {
        const [nuvem, organizacao]: unknown[] = JSON.parse(v);
        return nuvem === convite.nuvem && organizacao === convite.organizacao;
      } catch {
        return false;
      }
    }));
