const MOBILE = /(?:\+27|\b0) ?[678]\d(?:[ -]?\d){7}(?!\d)/;
const LANDLINE = /(?:\+27 ?(?:\(0\))?|\b0)[1-8]\d\)?[ -]?\d{3}[ -]?\d{4}(?!\d)/;
/** Both, to leave them out where prices and times are looked for. */
export const PHONES = new RegExp(`${MOBILE.source}|${LANDLINE.source}`, 'g');

/** The first mobile number, else the first landline, without its blanks. */
export function parsePhone(text: string) {
  const number = (MOBILE.exec(text) ?? LANDLINE.exec(text))?.[0];
  return number?.replace('(0)', '').replace(/[^\d+]/g, '') ?? null;
}

export const parseEmail = (text: string) =>
  /[\w.%+-]{1,64}@[a-z\d.-]{1,100}\.[a-z]{2,}/i.exec(text)?.[0] ?? null;

const SELLERS = [
  'quicket',
  'webtickets',
  'computicket',
  'howler',
  'ticketpro',
  'ticketmaster',
  'plankton',
  'nutickets',
].join('|');
/** An address of a seller, written without its beginning. */
const SELLER_ADDRESS = new RegExp(`^(?:[\\w-]{1,40}\\.){0,3}(?:${SELLERS})\\.[a-z]{2,}`, 'i');
/** Everybody's tickets, and none for this event. */
const FRONT_PAGE = new RegExp(`^(?:https?://)?(?:www\\.)?(?:${SELLERS})(?:\\.[a-z]{2,}){1,2}/?$`, 'i');
/** Links that lead to the place or to a profile; to a stream goes whoever comes. */
const NO_TICKETS =
  /^https?:\/\/(?:www\.)?(?:maps\.|goo\.gl\/maps|(?:www\.)?google\.[a-z.]+\/maps|waze\.|instagram\.|tiktok\.|youtu(?!be\.com\/live\/))/i;

/** Where tickets are sold. */
export function parseUrl(text: string) {
  const words = text
    .split(/\s+/)
    .map((word) => word.slice(Math.max(0, word.search(/https?:\/\//i))).replace(/[.,)]+$/, ''))
    .filter((word) => !FRONT_PAGE.test(word));
  const link = words.find((word) => /^https?:\/\/./i.test(word) && !NO_TICKETS.test(word));
  if (link) return link;
  const address = words
    .map((word) => word.replace(/^[^\w]+/, ''))
    .find((word) => SELLER_ADDRESS.test(word) && !FRONT_PAGE.test(word));
  return address ? `https://${address}` : null;
}
