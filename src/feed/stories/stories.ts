import { backendClient } from '../../core/backend/backendClient';
import { callRead, callWrite } from '../../core/backend/requests';
import { createKeyedStore, useKeyedValue } from '../../core/store/keyedStore';
import { createSessionGuard, onSignOut } from '../../core/store/userSession';
import { DAY_MS } from '../../core/time/time';
import { ReelsObservers } from '../../data/kit/observers';
import { dedupe } from '../../data/kit/queryCache';
import type { Row } from '../../data/records';
import { markStoriesSeen } from '../feedPeople';

/** A person with stories from the last 24 hours. */
export interface StoryRing {
  id: string;
  username: string;
  avatar_url: string | null;
  count: number;
  /** Number of stories that the viewer hasn't seen. */
  unseen: number;
  newest_at: string;
}

const STORY_COLUMNS = 'id, user_id, media_url, media_type, caption, created_at';
export type Story = Pick<
  Row<'stories'>,
  'id' | 'user_id' | 'media_url' | 'media_type' | 'caption' | 'created_at'
>;

const NO_RINGS: readonly StoryRing[] = [];
/** Stories by viewer id, shared by all story rows. */
const ringsByViewer = createKeyedStore(NO_RINGS);
onSignOut(ringsByViewer.clear);
ReelsObservers.subscribe('user_block_changed', ({ userId: blockedId }) => {
  for (const [viewerId, people] of ringsByViewer.entries())
    ringsByViewer.set(
      viewerId,
      people.filter(({ id }) => id !== blockedId),
    );
});

export const useStoryRings = (userId: string | null) => useKeyedValue(ringsByViewer, userId ?? '');

let lastAppliedRings: readonly StoryRing[] | null = null;

/**
 * Applies the stories from a combined request. Ignores repeated calls with the same list, so that
 * re-rendering doesn't overwrite newer data.
 */
export function applyStoryRings(userId: string, next: readonly StoryRing[]) {
  if (next === lastAppliedRings) return;
  lastAppliedRings = next;
  ringsByViewer.set(userId, next);
}

/**
 * Reads the people with current stories and updates all story rows. Returns undefined if the request fails.
 */
export async function readStoryRings(userId: string) {
  const isSameSession = createSessionGuard();
  const read = await callRead('StoriesRow.load', () => backendClient.rpc('story_rings'));
  if (read && isSameSession()) ringsByViewer.set(userId, read as unknown as StoryRing[]);
  return read;
}

/**
 * Reads a person's stories of the last 24 hours, the latest first. Returns undefined if the request fails.
 */
export const readStories = (personId: string): Promise<Story[] | undefined> =>
  dedupe(`stories:${personId}`, () =>
    callRead('readStories', () =>
      backendClient
        .from('stories')
        .select(STORY_COLUMNS)
        .eq('user_id', personId)
        .gte('created_at', new Date(Date.now() - DAY_MS).toISOString())
        .order('created_at', { ascending: false })
        .limit(100),
    ),
  );

/** Marks the stories as seen on this device immediately, even if the request fails. */
export function markStoriesViewed(userId: string, personId: string, stories: Story[]) {
  ringsByViewer.set(
    userId,
    ringsByViewer.get(userId).map((ring) => (ring.id === personId ? { ...ring, unseen: 0 } : ring)),
  );
  markStoriesSeen(userId, personId);
  const marks = { p_story_ids: stories.map(({ id }) => id), p_viewer_id: userId };
  void callWrite('StoriesRow.markSeen', () => backendClient.rpc('mark_stories_seen', marks));
}

/** Returns the age as "now", "38m" or "5h". */
export function storyAgeText(created: string, now: Date) {
  const minutes = Math.floor((now.getTime() - Date.parse(created)) / 60_000);
  if (minutes < 1) return 'now';
  return minutes < 60 ? `${minutes}m` : `${Math.floor(minutes / 60)}h`;
}
