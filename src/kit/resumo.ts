/**
 * Hashes a text, as its UTF-8 bytes, or raw bytes into 64 lowercase hex digits; padding keeps byte
 * 10 as "0a".
 */
export const sha256Hex = async (dados: string | Uint8Array<ArrayBuffer>): Promise<string> => {
  const bytes = typeof dados === 'string' ? new TextEncoder().encode(dados) : dados;
  const resumo = await crypto.subtle.digest('SHA-256', bytes);
  return Array.from(new Uint8Array(resumo), b => b.toString(16).padStart(2, '0')).join('');
};
