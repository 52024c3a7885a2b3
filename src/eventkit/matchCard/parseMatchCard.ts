import { isFlatRecord } from '../../core/text/records';
import { localDay } from '../../core/time/time';
import { isDoorOpen } from '../../data/events/eventHours';
import type { Event } from '../../data/records';
import { isEventUnavailable } from '../eventAvailability';

export type MatchCardTeam = {
  id?: string;
  name?: string | null;
  logo_url?: string | null;
  logo?: string | null;
  color?: string | null;
  color1?: string | null;
};

/** The two teams and the score of a sport event. */
export type MatchCard = {
  home: MatchCardTeam;
  away: MatchCardTeam;
  status?: string | null;
  scheduled_at?: string | null;
  home_score?: number | null;
  away_score?: number | null;
  home_score_pens?: number | null;
  away_score_pens?: number | null;
};

/** Parses the stored match card, an object or JSON. Returns null unless both teams are set. */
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
 * Returns the match card to display. A match that was never ended manually isn't shown as live after its
 * event, or when the event is cancelled or postponed.
 */
export function visibleMatchOf(event: Event, now: Date): MatchCard | null {
  const match = parseMatchCard(event.match_card);
  if (!match || match.status === 'completed' || (isDoorOpen(event, now) && !isEventUnavailable(event)))
    return match;
  // A match that is cancelled or postponed has no score yet.
  const isPostponed = isEventUnavailable(event) || (event.event_date ?? '') > localDay(now);
  return { ...match, status: null, ...(isPostponed && { home_score: null, away_score: null }) };
}
