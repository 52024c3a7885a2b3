const MOBILE = /(?:\+27|\b0) ?[678]\d(?:[ -]?\d){7}(?!\d)/;
const LANDLINE = /(?:\+27 ?(?:\(0\))?|\b0)[1-8]\d\)?[ -]?\d{3}[ -]?\d{4}(?!\d)/;
/** Removed from the text before prices and times are parsed. */
export const PHONE_NUMBERS = new RegExp(`${MOBILE.source}|${LANDLINE.source}`, 'g');

/** Returns the first mobile number, or else the first landline, without spaces. */
export function parsePhone(text: string) {
  const number = (MOBILE.exec(text) ?? LANDLINE.exec(text))?.[0];
  return number?.replace('(0)', '').replace(/[^\d+]/g, '') ?? null;
}

export const parseEmail = (text: string) =>
  /[\w.%+-]{1,64}@[a-z\d.-]{1,100}\.[a-z]{2,}/i.exec(text)?.[0] ?? null;

const TICKET_SELLERS = [
  'quicket',
  'webtickets',
  'computicket',
  'howler',
  'ticketpro',
  'ticketmaster',
  'plankton',
  'nutickets',
].join('|');
/** Ticket seller's URL without "https://". */
const TICKET_SELLER_URL = new RegExp(`^(?:[\\w-]{1,40}\\.){0,3}(?:${TICKET_SELLERS})\\.[a-z]{2,}`, 'i');
/** The seller's home page lists all events, so it doesn't lead to this one. */
const TICKET_SELLER_HOME_PAGE = new RegExp(
  `^(?:https?://)?(?:www\\.)?(?:${TICKET_SELLERS})(?:\\.[a-z]{2,}){1,2}/?$`,
  'i',
);
/** Links to maps, profiles and video clips, which sell no tickets. Live streams on YouTube are kept. */
const NON_TICKET_URL =
  /^https?:\/\/(?:www\.)?(?:maps\.|goo\.gl\/maps|(?:www\.)?google\.[a-z.]+\/maps|waze\.|instagram\.|tiktok\.|youtu(?!be\.com\/live\/))/i;

/** Returns the link to the ticket shop. */
export function parseUrl(text: string) {
  const urlCandidates = text
    .split(/\s+/)
    .map((word) => word.slice(Math.max(0, word.search(/https?:\/\//i))).replace(/[.,)]+$/, ''))
    .filter((word) => !TICKET_SELLER_HOME_PAGE.test(word));
  const link = urlCandidates.find((word) => /^https?:\/\/./i.test(word) && !NON_TICKET_URL.test(word));
  if (link) return link;
  const address = urlCandidates
    .map((word) => word.replace(/^[^\w]+/, ''))
    .find((word) => TICKET_SELLER_URL.test(word) && !TICKET_SELLER_HOME_PAGE.test(word));
  return address ? `https://${address}` : null;
}
