import { backendClient } from '../../core/backend/backendClient';
import { callRead, callStore } from '../../core/backend/requests';
import type { Json } from '../../core/backend/schema';
import { localDay } from '../../core/time/time';
import { rateContent } from '../events/contentRating';
import { hasRow } from '../kit/hasRow';
import type { ReelMetadata } from './reelMetadata';

export type ReelVisibility = 'public' | 'private' | 'attendees';

export interface NewReel {
  caption: string;
  media_type: 'video' | 'image';
  visibility: ReelVisibility;
  metadata: ReelMetadata;
  sound_name: string | null;
  event_id: string | null;
}

interface ReelFiles {
  media_url: string;
  thumbnail_url: string | null;
}

/** Stores a reel. The client-generated ID prevents duplicates on retry. Throws a message for the user. */
export async function storeReel(id: string, userId: string, reel: NewReel & ReelFiles) {
  const { minAge, escalate } = rateContent(reel.caption);
  const { caption, media_type, visibility, metadata, sound_name, event_id, media_url, thumbnail_url } = reel;
  const row = {
    id,
    user_id: userId,
    ...{ caption, media_type, media_url, thumbnail_url, visibility, sound_name, event_id },
    metadata: metadata as unknown as Json,
    min_age: minAge,
    ...(escalate && { auto_flagged: true }),
  };
  const { isStored, reason } = await callStore(
    'storeReel',
    () => backendClient.from('reels').insert(row).select('id'),
    { newId: id },
  );
  if (!isStored) throw new Error(reason ?? 'Could not save reel');
}

export const isReelStored = (id: string) => hasRow('isReelStored', 'reels', { id });

export interface TaggedEvent {
  id: string;
  title: string | null;
  event_date: string | null;
}

/** Limit per query. Hosts may post hundreds of events in advance, and tonight's must be among them. */
const MAX_EVENTS = 1000;
const MAX_TAGGABLE = 100;

/**
 * Returns the user's own events and those with an RSVP, closest in time first, because most reels are about a
 * current event. Undefined if a request fails.
 */
export async function readTaggableEvents(userId: string): Promise<TaggedEvent[] | undefined> {
  const [ownEvents, answered] = await Promise.all([
    callRead('readTaggable.own', () =>
      backendClient
        .from('events')
        .select('id, title, event_date')
        .eq('author_id', userId)
        .is('deleted_at', null)
        .order('event_date', { ascending: false })
        .limit(MAX_EVENTS),
    ),
    callRead('readTaggable.answered', () =>
      backendClient
        .from('event_rsvps')
        .select('events(id, title, event_date)')
        .eq('user_id', userId)
        .order('created_at', { ascending: false })
        .limit(MAX_EVENTS),
    ),
  ]);
  if (!ownEvents || !answered) return undefined;
  const all = [...ownEvents, ...answered.flatMap(({ events }) => events ?? [])];
  const today = Date.parse(localDay());
  const distanceFromToday = ({ event_date }: TaggedEvent) =>
    event_date ? Math.abs(Date.parse(event_date) - today) : Number.MAX_VALUE;
  return [...new Map(all.map((event) => [event.id, event])).values()]
    .sort((a, b) => distanceFromToday(a) - distanceFromToday(b))
    .slice(0, MAX_TAGGABLE);
}
