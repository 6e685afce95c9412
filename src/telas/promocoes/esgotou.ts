/*
 * Controls the screen for offers that ran out: it opens it, reads the list of the TVs, sends marks
 * and reports what came of them. The open screen is a record in casca.sub, and its identity
 * decides whether a late answer still belongs to it. A successful mark leads to a new read, so the
 * lists come from the store and are not adjusted here. The mark being sent is kept outside the
 * record, since it goes on when the person leaves.
 */
import type { ContextoDoControle, PartesDaTela } from '../../casca/contrato';
import { porNome } from '../../kit/acoes';
import { deuCerto, naoDeu } from '../../kit/aviso';
import { criarEmDia } from '../../kit/em-dia';
import { html } from '../../kit/marcacao';
import { plural } from '../../kit/quantidade';
import { criarVez } from '../../kit/vez';
import { aoLerDeNovo, depoisDeLer } from '../../porta/consulta';
import { dadosDe } from '../../porta/resultado';
import { criarSemRepetir } from '../../porta/sem-repetir';
import type { PortaDasPromocoes } from './contrato';
import { telaTvLoja } from './esgotou-visoes';
import type { TelaDoEsgotou } from './estado';

type Contexto = Pick<ContextoDoControle, 'casca' | 'agora' | 'desenhar'> & {
  porta: Pick<PortaDasPromocoes, 'tv'>;
};

/** Offers on the store's TVs: what has run out leaves them all with one tap, and comes back with another. */
export const criarEsgotou = ({ casca, agora, desenhar, porta: { tv } }: Contexto) => {
  // Each read takes a turn, and the answer of a read that a later one has overtaken is dropped.
  const novaVez = criarVez();
  const umaVez = criarSemRepetir<unknown>(0);
  /** The product whose mark is being sent. One at a time, also when the person has left the screen. */
  let enviando: string | null = null;

  const aberta = () => (casca.sub?.t === 'esgotou' ? casca.sub : null);

  const emDia = criarEmDia(
    aberta,
    () => ['promocoes'],
    tela => void ler(tela),
  );

  // The busy flag and the earlier list are drawn before the wait, so the person keeps seeing data
  // while the store is asked.
  const ler = async (tela: TelaDoEsgotou) => {
    const vale = novaVez();
    emDia.lendo(tela);
    tela.lendo = true;
    tela.lista = aoLerDeNovo(tela.lista);
    desenhar();
    const r = await tv.naTv();
    // An overtaken read leaves lendo as it is, because the newer read clears it.
    if (!vale()) return;
    tela.lendo = false;
    tela.lista = depoisDeLer(tela.lista, r);
    desenhar();
  };

  const marcar = async (productId: string, esgotou: boolean) => {
    const tela = aberta();
    // A tap counts only with a list on the screen, no other mark on its way and no read running,
    // since a read may be about to replace the rows.
    if (tela?.lista.fase !== 'pronta' || enviando || tela.lendo) return;
    const { ofertas, tiradas } = tela.lista.dados;
    // The name is looked up before sending, from the list that the person tapped on; a product not
    // found there is called Oferta in the message.
    const nome = esgotou
      ? ofertas.find(o => o.productId === productId)?.nome
      : tiradas.find(t => t.productId === productId)?.descricao;
    enviando = productId;
    Object.assign(tela, { aviso: null, erro: null });
    desenhar();
    const r = await umaVez({
      assunto: JSON.stringify([productId, esgotou]),
      enviar: () => tv.esgotou(productId, esgotou),
      // When the answer got lost, the list of the TVs tells whether the mark was done. A false "failed" would have the
      // person believe that nothing has changed there.
      conferir: async () => {
        const { tiradas } = dadosDe(await tv.naTv());
        // Marking as run out is confirmed when the product is among tiradas (true === true),
        // bringing back when it is not (false === false). A mismatch gives null, meaning not
        // confirmed, and not false.
        return tiradas.some(t => t.productId === productId) === esgotou || null;
      },
    });
    // Cleared before the next drawing and reading, or the button would stay busy and marcar would
    // refuse further taps.
    enviando = null;
    const frase = esgotou
      ? `${nome ?? 'Oferta'}: tirada de todas as TVs (na próxima leitura, até 1 minuto). O preço do caixa não mudou.`
      : `${nome ?? 'Oferta'}: volta às TVs na próxima leitura.`;
    // If the person has left, or has closed and opened the screen again, the record differs and
    // the message goes to the general notice instead of the old record.
    const agora = aberta();
    if (agora !== tela) casca.aviso = r.ok ? deuCerto(frase) : naoDeu(r.motivo);
    else if (r.ok) tela.aviso = frase;
    else tela.erro = r.motivo;
    // A new read is worth it on whichever such screen is open now, even a newer one; ler draws by
    // itself, so the other branch has to.
    if (agora && r.ok) void ler(agora);
    else desenhar();
  };

  return {
    abrir: () => {
      // The screen opens only from the one for a new promotion, whose record is kept as the way
      // back.
      if (casca.sub?.t !== 'promocoes') return;
      const tela: TelaDoEsgotou = {
        t: 'esgotou',
        volta: casca.sub,
        lista: { fase: 'buscando' },
        lendo: true,
        aviso: null,
        erro: null,
      };
      // The record must be in place before the read starts, because ler draws at once.
      Object.assign(casca, { sub: tela, aviso: null });
      void ler(tela);
    },
    montar: emDia.conferir,

    clique: porNome<[arg?: string]>({
      'pl-esg': id => id && void marcar(id, true),
      'pl-volta': id => id && void marcar(id, false),
      'pl-tv-recarregar': () => {
        const tela = aberta();
        if (tela) void ler(tela);
      },
    }),

    tela: (tela: TelaDoEsgotou): PartesDaTela => ({
      corpo: telaTvLoja(tela, enviando, agora()),
      titulo: 'Esgotou',
      subtitulo:
        tela.lista.fase === 'pronta'
          ? `${plural(tela.lista.dados.ofertas.length, html`oferta`)} na TV`
          : 'ofertas na TV',
      voltar: 'pl-fechar',
    }),
  };
};
