/*
 * Checks which sentence frase picks when the status, reason, access and other details of a refusal
 * compete, are unknown or are malformed.
 */
import { expect, test } from 'vitest';
import { frase } from './frases';

// Each row holds a name, the HTTP status, the details and a pattern for the sentence. The codes
// constructor and toString are there because every plain object inherits those names: a lookup
// that did not ask for own keys would find a function instead of falling back to a sentence.
test.each<[string, number, Record<string, unknown> | null, RegExp]>([
  [
    'whose device it is',
    403,
    { reason: 'NOT_PAIRED_PERSON', pairedUserDisplayName: 'Rita' },
    /^Este celular é de Rita;/,
  ],
  ['nobody named', 403, { reason: 'NOT_PAIRED_PERSON', pairedUserDisplayName: '' }, /de outra pessoa/],
  ['a wait is rounded up to minutes', 429, { reason: 'TEMPORARILY_LOCKED', retryAfterSeconds: 61 }, /Aguarde 2 min/],
  ['a wait that is no number', 429, { reason: 'TEMPORARILY_LOCKED', retryAfterSeconds: 'já' }, /alguns minutos/],
  ['where the relay stopped', 503, { reason: 'STORE_OFFLINE', stage: 'NO_ANSWER' }, /^A loja recebeu o pedido/],
  ['an unknown stop', 503, { reason: 'STORE_OFFLINE', stage: 'constructor' }, /^A loja não respondeu agora/],
  ['the access rule before the reason', 403, { reason: 'FORBIDDEN', access: 'OUT_OF_HOURS' }, /^Fora do seu horário/],
  ['an unknown rule', 403, { reason: 'OWNER_ONLY', access: 'NOVA' }, /^Só o proprietário/],
  ['an unknown reason of the relay', 502, { reason: 'NOVO' }, /^A loja não respondeu agora/],
  ['an unknown reason of the store', 409, { reason: 'toString' }, /^A loja não conseguiu atender/],
  ['no details', 403, null, /^Seu perfil não tem permissão/],
])('%s', (_, status, details, esperada) => expect(frase({ status, corpo: { details } })).toMatch(esperada));
