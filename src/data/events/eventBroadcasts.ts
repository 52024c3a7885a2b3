import { type BroadcastListener, refetchListeners, watchBroadcasts } from '../kit/broadcasts';
import type { EventSeats } from './door/eventSeats';
import type { EventCounts } from './eventCounts';
import type { EventUpdate } from './night/eventUpdates';
import type { NowPlayingEntry } from './night/nowPlaying';
import type { SongVotes } from './night/playlistManager';
import type { PollVotes } from './night/polls';
import type { PulseRequest } from './night/requestBoard';

/** By id; null: gone. */
export type RowChanges<T> = Record<string, T | null>;

/** What the open pages of an event are told of each kind; `null`: each reads for itself, since people see different things. */
interface EventBroadcasts {
  counts: EventCounts;
  /** How many were let in on this day. */
  door: number;
  places: Pick<EventSeats, 'taken' | 'waiting'>;
  /** How many, by what they say. */
  crowd: Record<string, number>;
  reactions: Record<string, number>;
  /** Of the Echoes that were liked. */
  likes: Record<string, number>;
  /** Of the gallery's pictures that were liked. */
  photo_likes: Record<string, number>;
  requests: RowChanges<PulseRequest>;
  updates: RowChanges<EventUpdate>;
  /** Who is on; null when that has ended. */
  playing: { entry: NowPlayingEntry | null };
  polls: RowChanges<PollVotes>;
  songs: RowChanges<SongVotes>;
  echoes: null;
  gallery: null;
  moments: null;
  /** Somebody has left, hides or is a match. */
  presence: null;
  /** Somebody has touched down, or did so anew. */
  arrivals: null;
  guests: null;
  /** Acts and sessions. */
  programme: null;
  /** And stages. */
  stalls: null;
  /** Who is tagged as performing, playing or judging. */
  tagged: null;
  /** The average rating or the number of performing guests changed, which `event_counts` returns to the team only. */
  team_counts: null;
  /** What judges give the teams of a contest. */
  scores: null;
  /** Teams, fixtures and scores. */
  match: null;
  /** Who offers one, and who was taken along. */
  lifts: null;
  /** Who writes in its room: its lines come by themselves. */
  room: null;
}

export type EventBroadcastType = keyof EventBroadcasts;

/** Milliseconds within which a page reads so many names anew. A thousand may be open: only a few names are read at once. */
export const refetchSpreadMs = (people: number) => Math.min(people, 500) * 20;

export interface EventBroadcastListener<K extends EventBroadcastType> extends BroadcastListener {
  kind: K;
  take?: (news: EventBroadcasts[K], isNext: boolean) => boolean;
}

/** One line for all who show something of the event. */
export const watchEventBroadcasts = <K extends EventBroadcastType>(
  eventId: string,
  reader: EventBroadcastListener<K>,
) => watchBroadcasts(`event:${eventId}`, reader);

export const refetchEventListeners = (eventId: string, kind: EventBroadcastType) =>
  refetchListeners(`event:${eventId}`, kind);
