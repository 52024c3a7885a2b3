import { backendClient } from '../core/backend/backendClient';
import { callRead } from '../core/backend/requests';
import type { CardMarks } from '../eventkit/card/props';
import { createKeyed, type Keyed } from './keyed';

/** What the viewer did with an event, and what is open or moving on its card. */
export type Marks = Omit<CardMarks, 'vibeCount' | 'isFollowing'>;

const NONE: Marks = {
  isVibed: false,
  isSaved: false,
  userReaction: null,
  crewCount: 0,
  isRoute: false,
  isHighlighted: false,
  flashColor: null,
  openSection: null,
  heartBurst: 0,
};

export function createMarks() {
  const store = createKeyed(NONE);
  /** When the viewer last changed a mark by hand: an answer asked for before knows less. */
  const touchedAt = new Map<string, number>();
  let owner = 0;
  return {
    ...store,
    change(id: string, change: Partial<Marks>) {
      store.set(id, { ...store.get(id), ...change });
    },
    touch: (id: string) => void touchedAt.set(id, Date.now()),
    isNewer: (id: string, askedAt: number) => (touchedAt.get(id) ?? 0) >= askedAt,
    /** Another number for every viewer. */
    owner: () => owner,
    /** Another viewer: nothing of the last one's stays. */
    clear() {
      owner++;
      touchedAt.clear();
      store.clear();
    },
  };
}

export type MarksStore = ReturnType<typeof createMarks>;
export type Follows = Keyed<boolean>;

/** More ids do not fit into an address. */
const MAX_IDS = 100;
/** Cards between the reader and those whose marks are still to come. */
const AHEAD = 20;

const readOwn = (ids: string[], userId: string) =>
  callRead('Feed.marks', () =>
    backendClient
      .from('events')
      .select(
        'id, author_id, event_vibes(user_id), saved_events(user_id), event_reactions(reaction_key), profiles(follows!follows_following_id_fkey(id))',
      )
      .in('id', ids)
      .eq('profiles.follows.follower_id', userId)
      .eq('event_vibes.user_id', userId)
      .eq('saved_events.user_id', userId)
      .eq('event_reactions.user_id', userId)
      .order('created_at', { referencedTable: 'event_reactions' }),
  );

/** Reads what the viewer did with these events, whose hosts they follow, and how many they know are going. */
async function loadMarks(marks: MarksStore, follows: Follows, ids: string[], userId: string) {
  const askedAt = Date.now();
  const owner = marks.owner();
  const [crew, own] = await Promise.all([
    callRead('Feed.crewCounts', () => backendClient.rpc('crew_going_counts', { p_event_ids: ids })),
    readOwn(ids, userId),
  ]);
  if (marks.owner() !== owner) return;
  for (const { event_id, going } of crew ?? [])
    if (marks.get(event_id).crewCount !== going) marks.change(event_id, { crewCount: going });
  for (const row of own ?? []) {
    if (!marks.isNewer(row.author_id, askedAt)) follows.set(row.author_id, !!row.profiles?.follows.length);
    if (marks.isNewer(row.id, askedAt)) continue;
    const isVibed = row.event_vibes.length > 0;
    const isSaved = row.saved_events.length > 0;
    const userReaction = row.event_reactions.at(-1)?.reaction_key ?? null;
    const known = marks.get(row.id);
    if (known.isVibed !== isVibed || known.isSaved !== isSaved || known.userReaction !== userReaction)
      marks.change(row.id, { isVibed, isSaved, userReaction });
  }
}

/** Reads the marks of a list as the reader comes to them. */
export function createMarksReader(marks: MarksStore, follows: Follows) {
  const asked = new Set<string>();
  let owner = -1;
  return {
    /** Those around this place; `again` reads known ones anew. */
    read(events: { id: string }[], from: number, userId: string | null, again = false) {
      if (!userId) return;
      if (again || owner !== marks.owner()) asked.clear();
      owner = marks.owner();
      const isKnown = (at: number) => !events[at] || asked.has(events[at].id);
      if (isKnown(from) && isKnown(from + AHEAD)) return;
      const ids = events.slice(from, from + MAX_IDS).flatMap(({ id }) => (asked.has(id) ? [] : [id]));
      for (const id of ids) asked.add(id);
      void loadMarks(marks, follows, ids, userId);
    },
  };
}
