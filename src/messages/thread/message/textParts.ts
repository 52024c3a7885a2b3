export interface TextPart {
  text: string;
  /** Where it leads. */
  link?: string;
}

const LINK = /\b(?:https?:\/\/|www\.)[^\s<>"']+/gi;
/** What ends the sentence and not the address. */
const AFTER = /[.,;:!?…]+$/;

/** A closing bracket belongs to the address only when it was opened in it. */
function ended(found: string) {
  let link = found.replace(AFTER, '');
  while (link.endsWith(')') && link.split(')').length > link.split('(').length)
    link = link.slice(0, -1).replace(AFTER, '');
  return link;
}

/** A text as words and web addresses. */
export function textParts(text: string): TextPart[] {
  const parts: TextPart[] = [];
  let from = 0;
  for (const { 0: found, index } of text.matchAll(LINK)) {
    const link = ended(found);
    if (!/[\p{L}\d]\.?[\p{L}\d]/u.test(link.replace(/^(https?:\/\/|www\.)/i, ''))) continue;
    if (index > from) parts.push({ text: text.slice(from, index) });
    parts.push({ text: link, link: /^www/i.test(link) ? `https://${link}` : link });
    from = index + link.length;
  }
  if (from < text.length) parts.push({ text: text.slice(from) });
  return parts;
}
