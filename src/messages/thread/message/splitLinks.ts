export interface TextPart {
  text: string;
  /** URL that the text links to. */
  link?: string;
}

const LINK_PATTERN = /\b(?:https?:\/\/|www\.)[^\s<>"']+/gi;
/** Punctuation that ends the sentence, not the URL. */
const TRAILING_PUNCTUATION = /[.,;:!?…]+$/;

/**
 * Removes trailing punctuation. A closing bracket belongs to the URL only if the URL contains the opening
 * one.
 */
function trimLink(match: string) {
  let link = match.replace(TRAILING_PUNCTUATION, '');
  while (link.endsWith(')') && link.split(')').length > link.split('(').length)
    link = link.slice(0, -1).replace(TRAILING_PUNCTUATION, '');
  return link;
}

export function splitLinks(text: string): TextPart[] {
  const parts: TextPart[] = [];
  let from = 0;
  for (const { 0: match, index } of text.matchAll(LINK_PATTERN)) {
    const link = trimLink(match);
    if (!/[\p{L}\d]\.?[\p{L}\d]/u.test(link.replace(/^(https?:\/\/|www\.)/i, ''))) continue;
    if (index > from) parts.push({ text: text.slice(from, index) });
    parts.push({ text: link, link: /^www/i.test(link) ? `https://${link}` : link });
    from = index + link.length;
  }
  if (from < text.length) parts.push({ text: text.slice(from) });
  return parts;
}
