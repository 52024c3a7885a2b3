const DIGIT_SEPARATOR = '[ .–-]?';
/** Also matches the number in "wa.me/27825550123". */
const MOBILE = new RegExp(
  `(?:\\+27|(?<!\\d)27|(?<!\\d)0)${DIGIT_SEPARATOR}(?:\\(0\\) ?)?[678]\\d(?:${DIGIT_SEPARATOR}\\d){7}(?!\\d)`,
);
const LANDLINE = /(?:\+27 ?(?:\(0\))?|\b0)[1-8]\d\)?[ -]?\d{3}[ -]?\d{4}(?!\d)/;
/** Removed from the text before prices and times are parsed. */
export const PHONE_NUMBERS = new RegExp(`${MOBILE.source}|${LANDLINE.source}`, 'g');

/** Returns the first mobile number, or else the first landline, without spaces. */
export function parsePhone(text: string) {
  const number = (MOBILE.exec(text) ?? LANDLINE.exec(text))?.[0];
  return (
    number
      ?.replace('(0)', '')
      .replace(/[^\d+]/g, '')
      .replace(/^27/, '+27') ?? null
  );
}

export const parseEmail = (text: string) =>
  /[\w.%+-]{1,64}@[a-z\d.-]{1,100}\.[a-z]{2,}/i.exec(text)?.[0] ?? null;

export const TICKET_SELLER_PATTERN = [
  'quicket',
  'qkt',
  'webtickets',
  'computicket',
  'howler',
  'ticketpro',
  'ticketmaster',
  'plankton',
  'nutickets',
  'seatme',
  'eventbrite',
  'tixr',
].join('|');
/** Ends of addresses that people write without "https://". Other words with a full stop are sentences. */
const DOMAIN_ENDINGS =
  '(?:co|org|ac|gov|web)\\.za|com|net|org|info|africa|joburg|capetown|durban|events?|tickets|party|club|live|online|app|shop|store|site|link|page|bio|io|me|ly|to|example';
/** Matches "www.deck.co.za", "deck.africa/book" and "bit.ly/deck", but neither e-mail addresses nor "7.30pm". */
const LINK = new RegExp(
  `https?:\\/\\/[^\\s<>]+|(?<![\\w@.-])(?:www\\.)?(?:[a-z\\d][a-z\\d-]{0,60}\\.){1,4}(?:(?:${DOMAIN_ENDINGS})(?![\\w@-]|\\.\\w)(?:[/?][^\\s<>]*)?|[a-z]{2,12}\\/\\w[^\\s<>]*)`,
  'gi',
);
/** "Now.me" and "party.to" are sentences without a space: short endings need a path. */
const AMBIGUOUS_ADDRESS = /^[^/]+\.(?:me|to|ly|io|live|party|club|site|page|link|app|online|events?)$/i;
/** A ticket seller's address, also that of a subdomain: "daisies.howler.co.za". */
const TICKET_SELLER_URL = new RegExp(
  `^(?:https?://)?(?:[\\w-]{1,40}\\.){0,3}(?:${TICKET_SELLER_PATTERN})\\.[a-z]{2,}`,
  'i',
);
/** The seller's home page lists all events, so it doesn't lead to this one. */
const TICKET_SELLER_HOME_PAGE = new RegExp(
  `^(?:https?://)?(?:www\\.)?(?:${TICKET_SELLER_PATTERN})(?:\\.[a-z]{2,}){1,2}/?$`,
  'i',
);
/** Links to maps, chats, profiles and clips, which sell no tickets. Live streams on YouTube are kept. */
const NON_TICKET_URL =
  /^(?:https?:\/\/)?(?:(?:www|m|chat|open)\.)?(?:maps\.|goo\.gl\/maps|google\.[a-z.]+\/maps|waze\.|instagram\.|tiktok\.|facebook\.com\/(?!events?\/)|fb\.com|twitter\.|x\.com|threads\.|snapchat\.|whatsapp\.|wa\.me|t\.me|telegram\.|spotify\.|soundcloud\.|mixcloud\.|youtu(?!be\.com\/live\/))/i;

/** Matches the text before a link that sells no tickets: "Gift registry: ". */
const OTHER_LINK_LABEL =
  /\b(?:gifts?|regist(?:ry|er vir geskenke)|geskenk\w*|wish ?list|playlist|directions|menu|spyskaart)\b[^.!?]{0,20}$/i;
/** Returns the link to the ticket shop, or else the first link about the event. */
export function parseUrl(text: string) {
  const links = [...text.matchAll(LINK)]
    .filter(({ index }) => !OTHER_LINK_LABEL.test(text.slice(Math.max(0, index - 40), index)))
    .map(([link]) => link.replace(/[.,)!?:;'"”’]+$/, ''))
    .filter(
      (link) =>
        !TICKET_SELLER_HOME_PAGE.test(link) && !NON_TICKET_URL.test(link) && !AMBIGUOUS_ADDRESS.test(link),
    );
  const link = links.find((address) => TICKET_SELLER_URL.test(address)) ?? links[0];
  return link ? (/^https?:/i.test(link) ? link : `https://${link}`) : null;
}
