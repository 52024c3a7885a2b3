import { backendClient } from '../../core/backend/backendClient';
import { callRead, callWrite } from '../../core/backend/requests';
import type { Database } from '../../core/backend/schema';
import { type ObserverTopics, ReelsObservers } from '../kit/observers';
import type { WithAuthorCard } from '../people/personCard';
import type { RpcResult } from '../records';
import { parseReelMetadata, type ReelMetadata } from './reelMetadata';

export type ReelsTab = 'foryou' | 'following' | 'trending' | 'saved';

type NullableColumn = 'caption' | 'thumbnail_url' | 'sound_name' | 'event_id' | 'event_title' | 'min_age';
type ReelRow = WithAuthorCard<RpcResult<'watch_reels'>[number]>;

/** A reel with the viewer's likes and saves. Authors without a public name have an untraceable ID. */
export type Reel = Omit<ReelRow, NullableColumn | 'metadata'> & {
  [Column in NullableColumn]: ReelRow[Column] | null;
} & { metadata: ReelMetadata };

interface FeedRequest {
  tab?: ReelsTab;
  /** A hashtag with its leading "#". */
  hashtag?: string | null;
  size?: number;
  /** The last loaded reel. */
  after?: Reel;
}

type WatchReelsArgs = Database['public']['Functions']['watch_reels']['Args'];

async function readReels(label: string, args: WatchReelsArgs) {
  const rows = await callRead(label, () => backendClient.rpc('watch_reels', args), { attempts: 2 });
  return rows?.map((row) => ({ ...row, metadata: parseReelMetadata(row.metadata) }) as Reel);
}

async function toggle(
  topic: 'reel_liked_changed' | 'reel_saved_changed',
  { reelId, userId, on }: { reelId: string; userId: string; on: boolean },
) {
  const liking = topic === 'reel_liked_changed';
  const table = liking ? 'reel_likes' : 'saved_reels';
  const notify = (now: boolean) =>
    ReelsObservers.notify(topic, {
      reelId,
      [liking ? 'isLiked' : 'isSaved']: now,
    } as ObserverTopics[typeof topic]);
  notify(on);
  const row = { reel_id: reelId, user_id: userId };
  const isStored = await callWrite(`ReelsRepository.${liking ? 'toggleLike' : 'toggleSave'}`, () =>
    on
      ? backendClient.from(table).upsert(row, { onConflict: 'reel_id,user_id', ignoreDuplicates: true })
      : backendClient.from(table).delete().match(row),
  );
  if (!isStored) notify(!on);
  return isStored;
}

export const ReelsRepository = {
  /** Returns a page of reels that the viewer may see; undefined if the request fails. */
  getReelsFeed: ({ tab = 'foryou', hashtag, size = 30, after }: FeedRequest = {}) =>
    readReels('ReelsRepository.getReelsFeed', {
      p_tab: tab,
      p_limit: size,
      ...(hashtag && { p_hashtag: hashtag }),
      ...(after && { p_after_at: after.created_at, p_after_id: after.id, p_after_likes: after.like_count }),
    }),

  /** Returns the reels with these IDs that the viewer may see. */
  getReels: (ids: string[]) => readReels('ReelsRepository.getReels', { p_ids: ids }),

  /**
   * Likes or unlikes a reel on all screens at once, and reverts the change if it can't be stored. Returns
   * whether it was stored.
   */
  toggleLike: ({ reelId, userId, isLiked }: { reelId: string; userId: string; isLiked: boolean }) =>
    toggle('reel_liked_changed', { reelId, userId, on: isLiked }),

  toggleSave: ({ reelId, userId, isSaved }: { reelId: string; userId: string; isSaved: boolean }) =>
    toggle('reel_saved_changed', { reelId, userId, on: isSaved }),
};
