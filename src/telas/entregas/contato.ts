/** The chat service. Its address, followed by a phone number, opens a chat with that number. */
const CONVERSAS = import.meta.env.ARUVE_CONVERSAS ?? 'https://wa.me';

/** A number without a country is a Brazilian one. 55 is an area code too, so only the length tells. */
export const urlDaConversa = (digitos: string) =>
  `${CONVERSAS}/${digitos.length === 10 || digitos.length === 11 ? `55${digitos}` : digitos}`;

/** The link of a notice comes from the store as text. It is opened only if it leads to the chat service. */
export const linkDaConversa = (link: string): string | null => {
  if (!URL.canParse(link)) return null;
  const { protocol, host, username, password, href } = new URL(link);
  return protocol === 'https:' && host === new URL(CONVERSAS).host && !username && !password ? href : null;
};
