import { isFlatRecord } from '../../core/text/records';
import { localDay } from '../../core/time/time';
import { isDoorOpen } from '../../data/events/eventHours';
import type { Event } from '../../data/records';
import { isEventUnavailable } from '../eventAvailability';

export type MatchTeam = {
  id?: string;
  name?: string | null;
  logo_url?: string | null;
  logo?: string | null;
  color?: string | null;
  color1?: string | null;
};

/** The two-team summary a sport event carries. */
export type MatchCard = {
  home: MatchTeam;
  away: MatchTeam;
  status?: string | null;
  scheduled_at?: string | null;
  home_score?: number | null;
  away_score?: number | null;
  home_score_pens?: number | null;
  away_score_pens?: number | null;
};

/** Reads an event's stored match card, an object or its JSON text; null unless both teams are there. */
export function parseMatchCard(value: unknown): MatchCard | null {
  let card = value;
  if (typeof value === 'string') {
    try {
      card = JSON.parse(value);
    } catch {
      return null;
    }
  }
  if (!card || typeof card !== 'object') return null;
  const { home, away, ...rest } = card as Partial<MatchCard>;
  return [home, away, rest].every(isFlatRecord) ? (card as MatchCard) : null;
}

/**
 * The card as an event shows it. Nobody whistles a match off that is put off to another day, called off, or forgotten: it is live
 * no longer than its event.
 */
export function visibleMatchOf(event: Event, now: Date): MatchCard | null {
  const match = parseMatchCard(event.match_card);
  if (!match || match.status === 'completed' || (isDoorOpen(event, now) && !isEventUnavailable(event)))
    return match;
  // What the rain ended is played on another day or never, and has no score until then.
  const isPutOff = isEventUnavailable(event) || (event.event_date ?? '') > localDay(now);
  return { ...match, status: null, ...(isPutOff && { home_score: null, away_score: null }) };
}
