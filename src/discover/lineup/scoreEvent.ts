/*
 * Turns search text into lower-case tokens and rates an event against them: title matches weigh
 * most, other fields add fixed points, and date and vibes come on top.
 */
import { DAY_MS } from '../../core/time/time';
import type { Event } from '../../data/records';

const SCORED_FIELDS: [points: number, textOf: (event: Event) => string | null | undefined][] = [
  [18, ({ venue_name }) => venue_name],
  [16, ({ city }) => city],
  [14, ({ category }) => category],
  [14, ({ sport_type }) => sport_type],
  [12, (event) => event.profiles?.username || event.host_name || event.organizer_name],
  [6, ({ description }) => description],
];

const toLower = (text: string | null | undefined) => (text ?? '').toLowerCase();

function titlePoints(title: string, token: string) {
  const points = title === token ? 100 : title.startsWith(token) ? 60 : title.includes(token) ? 38 : 0;
  // Escapes regex characters, so a token such as "c++" or "(" is matched literally and can't make
  // the pattern invalid.
  const literal = token.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');
  return points + (new RegExp(`\\b${literal}`).test(title) ? 14 : 0);
}

export const searchTokensOf = (text: string) => text.toLowerCase().split(/\s+/).filter(Boolean);

/** Scores how well an event matches the search tokens. Near dates and many vibes raise the score. */
export function scoreEvent(event: Event, tokens: readonly string[], now: number) {
  const title = toLower(event.title);
  const fields = SCORED_FIELDS.map(([points, textOf]) => [points, toLower(textOf(event))] as const);
  const haystack = [title, ...fields.map(([, text]) => text)].join(' ');
  let score = 0;
  for (const token of tokens) {
    if (!token) continue;
    score += titlePoints(title, token);
    for (const [points, text] of fields) if (text.includes(token)) score += points;
  }
  // One token found nowhere cuts the text score to 15%. This comes before the bonuses, which
  // therefore count in full.
  if (tokens.some((token) => !haystack.includes(token))) score *= 0.15;

  const days = (Date.parse(event.event_date ?? '') - now) / DAY_MS;
  // Falls from 12 to 0 over 60 days. A missing or unreadable date gives NaN, which fails the
  // comparison and earns nothing.
  if (days >= -1) score += Math.max(0, 12 - 0.2 * Math.max(0, days));
  return score + Math.min(8, 0.5 * (event.vibe_count || 0));
}
