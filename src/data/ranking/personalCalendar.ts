/*
 * Builds a personal agenda from four sources: the stored taste, routed events, upcoming popular
 * events and the user's RSVPs. The reads run side by side, their rows are normalized, and a
 * synchronous step expands each event into its dates within the period. Entries meet in one map
 * keyed by event and day, so the order in which the sources are entered decides which reason the
 * user sees. That step does no reading itself and can be tested with plain objects.
 */
import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { DAY_MS, localDay } from '../../core/time/time';
import { selectEvents } from '../events/feeds/eventQuery';
import { normalizeEvent } from '../events/normalizeEvent';
import { type EventOccurrence, generateOccurrences } from '../events/occurrences';
import type { Event } from '../records';
import { cosineSim, type DeepProfile } from './tasteProfile';

export type AgendaEntry = EventOccurrence<Event> & {
  _personalScore: number;
  /** Reason shown to the user. */
  _reason: string;
  _source: 'routed' | 'recurring_match' | 'my_rsvp';
  _rsvpStatus?: string;
};

interface AgendaInput {
  taste: Pick<DeepProfile, 'category_vector' | 'preferred_cities'> | null;
  routes: { route_score: number; route_reason: string | null; event: Event }[];
  events: Event[];
  rsvps: { status: string; event: Event }[];
}

const AUTHOR_FIELDS = 'username, avatar_url';
/**
 * A week isn't listed, because any horizon missing here falls back to 7 days.
 */
const HORIZON_DAYS: Record<string, number> = { month: 30, year: 365 };
const MAX_YEAR_ENTRIES = 50;

/** Returns each event once per day. RSVPs take priority over routed events, and these over matching ones. */
export function buildPersonalAgenda(
  { taste, routes, events, rsvps }: AgendaInput,
  from: Date,
  to: Date,
): AgendaEntry[] {
  const agenda = new Map<string, AgendaEntry>();
  // Adds one entry per date of the event. An existing entry for the same event and day stays
  // unless `replaces` is set, so earlier sources win by default.
  const enter = (event: Event, why: Omit<AgendaEntry, keyof EventOccurrence<Event>>, replaces = false) => {
    for (const occurrence of generateOccurrences(event, from, to)) {
      const key = `${event.id}:${occurrence.occurrence_date}`;
      if (replaces || !agenda.has(key)) agenda.set(key, { ...occurrence, ...why } as AgendaEntry);
    }
  };
  for (const { event, route_score, route_reason } of routes)
    enter(event, {
      _personalScore: Number(route_score),
      _reason: route_reason ?? '',
      _source: 'routed',
    });
  // Without a taste the loop runs over an empty list, which is why `taste!` can't be null inside
  // it.
  for (const event of taste ? events : []) {
    // Compares the taste with a vector that holds just this category, so the result is the
    // category's share of the taste vector's length.
    const likeness = event.category ? cosineSim({ [event.category]: 1 }, taste!.category_vector) : 0;
    const isHome = !!event.city && taste!.preferred_cities.includes(event.city);
    const score = 0.7 * likeness + (isHome ? 0.3 : 0);
    // A preferred city is enough by itself, as it gives 0.3. Elsewhere the likeness must exceed
    // about 0.21, since 0.7 · 0.21 ≈ 0.15.
    if (score > 0.15)
      enter(event, {
        _personalScore: score,
        _reason: likeness > 0.4 ? 'matches your vibe' : 'happening in your area',
        _source: 'recurring_match',
      });
  }
  // RSVPs come last and replace what is there, so an event that was also routed shows the user's
  // own answer.
  for (const { event, status } of rsvps)
    enter(
      event,
      { _personalScore: 1, _reason: `you're ${status}`, _source: 'my_rsvp', _rsvpStatus: status },
      true,
    );
  // Sorts by day first. On the same day the difference is 0, and the higher score comes first.
  return [...agenda.values()].sort(
    (a, b) =>
      Number(a.occurrence_date > b.occurrence_date) - Number(a.occurrence_date < b.occurrence_date) ||
      b._personalScore - a._personalScore,
  );
}

/** Returns the joined events that aren't cancelled, normalized. */
const toActiveEvents = <R extends { events: object | null }>(rows: R[] | undefined) =>
  (rows ?? [])
    .filter(({ events: event }) => event && (event as Event).status !== 'cancelled')
    .map(({ events: event, ...row }) => ({ ...row, event: normalizeEvent(event) as Event }));

/** Returns the user's agenda for the next week, month or year. */
export async function generatePersonalCalendar(
  userId: string | null | undefined,
  horizon = 'week',
  now = new Date(),
): Promise<AgendaEntry[]> {
  if (!userId) return [];
  const to = new Date(now.getTime() + (HORIZON_DAYS[horizon] ?? 7) * DAY_MS);
  const [taste, routes, events, rsvps] = await Promise.all([
    callRead('personalCalendar.taste', () =>
      backendClient
        .from('user_deep_profile')
        .select('category_vector, preferred_cities')
        .eq('user_id', userId)
        .maybeSingle(),
    ),
    callRead('personalCalendar.routes', () =>
      backendClient
        .from('event_traffic_routes')
        .select(`route_score, route_reason, events(*, profiles(${AUTHOR_FIELDS}))`)
        .eq('user_id', userId)
        .gt('route_score', 0.3)
        .order('route_score', { ascending: false })
        .limit(100),
    ),
    callRead('personalCalendar.events', () =>
      selectEvents('*', { author: AUTHOR_FIELDS })
        .lte('event_date', localDay(to))
        .or(`is_recurring.is.true,event_date.gte.${localDay(now)}`)
        .order('vibe_count', { ascending: false })
        .limit(200),
    ),
    callRead('personalCalendar.rsvps', () =>
      backendClient
        .from('event_rsvps')
        .select(`status, events(*, profiles(${AUTHOR_FIELDS}))`)
        .eq('user_id', userId)
        .in('status', ['going', 'maybe'])
        .order('created_at', { ascending: false })
        .limit(50),
    ),
  ]);
  // A missing result becomes a null taste or an empty list, so the agenda is still built from the
  // other sources.
  const agenda = buildPersonalAgenda(
    {
      taste: (taste as AgendaInput['taste'] | undefined) ?? null,
      routes: toActiveEvents(routes),
      events: (events ?? []).map((event) => normalizeEvent(event as object) as Event),
      rsvps: toActiveEvents(rsvps),
    },
    now,
    to,
  );
  // The agenda is sorted by day, so the cut keeps the earliest entries, not those with the highest
  // scores.
  return horizon === 'year' ? agenda.slice(0, MAX_YEAR_ENTRIES) : agenda;
}
