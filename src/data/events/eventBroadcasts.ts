import { type BroadcastListener, refetchListeners, watchBroadcasts } from '../kit/broadcasts';
import type { EventSeats } from './door/eventSeats';
import type { EventCounts } from './eventCounts';
import type { EventUpdate } from './night/eventUpdates';
import type { NowPlayingEntry } from './night/nowPlaying';
import type { SongVotes } from './night/playlistManager';
import type { PollVotes } from './night/polls';
import type { PulseRequest } from './night/requestBoard';

/** Changed rows by ID; null if the row was deleted. */
export type RowChanges<T> = Record<string, T | null>;

/**
 * Payloads broadcast to the event's open pages, by type. `null` means that each page refetches, because users
 * see different data.
 */
interface EventBroadcasts {
  counts: EventCounts;
  /** Number of door check-ins on the current day. */
  door: number;
  places: Pick<EventSeats, 'taken' | 'waiting'>;
  /** Number of votes by crowd level. */
  crowd: Record<string, number>;
  reactions: Record<string, number>;
  /** Like counts by Echo ID. */
  likes: Record<string, number>;
  /** Like counts by photo ID. */
  photo_likes: Record<string, number>;
  requests: RowChanges<PulseRequest>;
  updates: RowChanges<EventUpdate>;
  /** Current act or song; null if nothing is playing. */
  playing: { entry: NowPlayingEntry | null };
  polls: RowChanges<PollVotes>;
  songs: RowChanges<SongVotes>;
  echoes: null;
  gallery: null;
  moments: null;
  /** A guest left, changed their privacy settings, or became a match. */
  presence: null;
  /** A guest touched down. */
  arrivals: null;
  guests: null;
  /** Acts and sessions. */
  programme: null;
  /** Vendors and stages. */
  stalls: null;
  /** People tagged as performers, players or judges. */
  tagged: null;
  /**
   * The average rating or the number of performing guests changed, which `event_counts` returns to the team
   * only.
   */
  team_counts: null;
  /** Judge scores of a contest. */
  scores: null;
  /** Teams, fixtures and scores. */
  match: null;
  /** Carpool offers and accepted riders. */
  lifts: null;
  /** Members of the chat room. Its messages arrive separately. */
  room: null;
}

export type EventBroadcastType = keyof EventBroadcasts;

/**
 * Returns the period in milliseconds over which clients spread refetching a list of names. Otherwise a
 * thousand open pages would request it at once.
 */
export const refetchSpreadMs = (people: number) => Math.min(people, 500) * 20;

export interface EventBroadcastListener<K extends EventBroadcastType> extends BroadcastListener {
  kind: K;
  applyUpdate?: (payload: EventBroadcasts[K], isNext: boolean) => boolean;
}

/** Subscribes to an event's broadcasts. All subscribers share one channel. */
export const watchEventBroadcasts = <K extends EventBroadcastType>(
  eventId: string,
  reader: EventBroadcastListener<K>,
) => watchBroadcasts(`event:${eventId}`, reader);

export const refetchEventListeners = (eventId: string, kind: EventBroadcastType) =>
  refetchListeners(`event:${eventId}`, kind);
