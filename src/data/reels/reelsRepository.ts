import { backendClient } from '../../core/backend/backendClient';
import { contains } from '../../core/backend/filters';
import { callRead, callWrite } from '../../core/backend/requests';
import { allOf, keyOf } from '../kit/cacheKeys';
import { ReelsObservers, type Topics } from '../kit/observers';
import { outdated } from '../kit/outdated';
import { dedupe, QueryCache } from '../kit/queryCache';
import type { ColumnsIn, Profile, Row } from '../records';
import { type ReelMetadata, reelMetadata } from './look';

export type ReelsTab = 'foryou' | 'following' | 'trending';

const PLAIN =
  'id, caption, media_url, media_type, like_count, comment_count, view_count, event_id, event_title, user_id, created_at, sound_name, visibility';
const COLUMNS = `${PLAIN}, metadata`;
const AUTHOR = 'id, username, avatar_url, vibe_score, is_verified';

/** A reel as the player shows it, with what the viewer did with it. */
export type Reel = Pick<Row<'reels'>, ColumnsIn<typeof PLAIN>> & {
  metadata: ReelMetadata;
  profiles: Pick<Profile, 'id' | 'username' | 'avatar_url' | 'vibe_score' | 'is_verified'> | null;
  _liked: boolean;
  _saved: boolean;
  _following: boolean;
};

interface FeedRequest {
  tab?: ReelsTab;
  /** A word of the caption with its leading "#". */
  hashtag?: string | null;
  userId?: string | null;
  force?: boolean;
}

const FRESH_MS = 90_000;
const UNREACHABLE = 'Could not reach the reels service. Pull to retry.';

interface Feed {
  data: Reel[];
}

/** Keys of the kept lists: "reels:<viewer>:<tab>:<hashtag>". */
const feedKeys = new Set<string>();

/** Own likes, saves and follows come with the rows: nothing else is asked for. */
const columnsFor = (userId: string | null | undefined, onlyFollowed: boolean) => {
  if (!userId) return `${COLUMNS}, profiles(${AUTHOR})`;
  const inner = onlyFollowed ? '!inner' : '';
  const follows = `follows!follows_following_id_fkey${inner}(follower_id)`;
  return `${COLUMNS}, profiles${inner}(${AUTHOR}, ${follows}), reel_likes(user_id), saved_reels(user_id)`;
};

async function readReels({ tab, hashtag, userId }: FeedRequest, onlyFollowed: boolean): Promise<Reel[]> {
  const rows = await callRead(
    'ReelsRepository.getReelsFeed',
    [
      () => {
        let query = backendClient
          .from('reels')
          .select(columnsFor(userId, onlyFollowed) as '*')
          .eq('is_deleted', false);
        if (userId)
          query = query
            .eq('profiles.follows.follower_id', userId)
            .eq('reel_likes.user_id', userId)
            .eq('saved_reels.user_id', userId);
        if (hashtag) query = query.ilike('caption', contains(hashtag));
        return query.order(tab === 'trending' ? 'like_count' : 'created_at', { ascending: false }).limit(30);
      },
      // Rather the newest reels alone than none.
      () =>
        backendClient
          .from('reels')
          .select(PLAIN as '*')
          .eq('is_deleted', false)
          .order('created_at', { ascending: false })
          .limit(15),
    ],
    undefined,
    { attemptsPerTier: 2 },
  );
  if (!rows) throw new Error(UNREACHABLE);
  return (rows as any[]).map(({ reel_likes, saved_reels, metadata, profiles, ...reel }) => {
    const { follows, ...author } = profiles ?? {};
    return {
      ...reel,
      profiles: profiles ? author : null,
      metadata: reelMetadata(metadata),
      _liked: !!reel_likes?.length,
      _saved: !!saved_reels?.length,
      _following: !!follows?.length,
    };
  });
}

async function followsAnybody(userId: string) {
  const rows = await callRead('ReelsRepository.follows', () =>
    backendClient.from('follows').select('id').eq('follower_id', userId).limit(1),
  );
  return rows === undefined || rows.length > 0;
}

async function toggle(
  topic: 'reel_liked_changed' | 'reel_saved_changed',
  { reelId, userId, on }: { reelId: string; userId: string; on: boolean },
) {
  const liking = topic === 'reel_liked_changed';
  const table = liking ? 'reel_likes' : 'saved_reels';
  const tell = (now: boolean) =>
    ReelsObservers.notify(topic, { reelId, [liking ? 'isLiked' : 'isSaved']: now } as Topics[typeof topic]);
  tell(on);
  const row = { reel_id: reelId, user_id: userId };
  const ids = { p_reel_id: reelId, p_user_id: userId };
  const stored = await callWrite(
    `ReelsRepository.${liking ? 'toggleLike' : 'toggleSave'}`,
    on
      ? [
          () =>
            backendClient.from(table).upsert(row, { onConflict: 'reel_id,user_id', ignoreDuplicates: true }),
          () => backendClient.rpc(liking ? 'increment_reel_like' : 'save_reel', ids),
        ]
      : [
          () => backendClient.from(table).delete().match(row),
          () => backendClient.rpc(liking ? 'decrement_reel_like' : 'unsave_reel', ids),
        ],
    { attemptsPerTier: 2, baseMs: 200 },
  );
  if (!stored) {
    tell(!on);
    return false;
  }
  patch(reelId, userId, (reel) =>
    liking
      ? { ...reel, _liked: on, like_count: reel.like_count + (reel._liked === on ? 0 : on ? 1 : -1) }
      : { ...reel, _saved: on },
  );
  return true;
}

/** Brings the kept lists of one viewer up to date without reading them again. */
function patch(reelId: string, userId: string, change: (reel: Reel) => Reel) {
  for (const key of feedKeys) {
    const feed = key.startsWith(allOf('reels', userId)) && QueryCache.getStale<Feed>(key);
    if (feed) feed.data = feed.data.map((reel) => (reel.id === reelId ? change(reel) : reel));
  }
}

async function readFeed(tab: ReelsTab, hashtag: string | null, userId: string | null): Promise<Feed> {
  const followed = tab === 'following' && !!userId;
  const data = await readReels({ tab, hashtag, userId }, followed);
  // Who follows nobody yet sees everybody's.
  if (!followed || data.length || (await followsAnybody(userId))) return { data };
  return { data: await readReels({ tab, hashtag, userId }, false) };
}

export const ReelsRepository = {
  /** Up to 30 reels that the viewer may see; raises an error meant for the user. */
  async getReelsFeed(request: FeedRequest = {}): Promise<Reel[]> {
    const { tab = 'foryou', hashtag = null, userId = null, force } = request;
    const key = keyOf('reels', userId ?? 'anon', tab, hashtag ?? '');
    if (force) QueryCache.invalidate(key);
    const kept = QueryCache.get<Feed>(key);
    if (kept) return kept.data;
    const read = await dedupe(
      key,
      () => readFeed(tab, hashtag, userId),
      (feed) => {
        feedKeys.add(key);
        QueryCache.set(key, feed, FRESH_MS);
      },
    );
    return read.data;
  },

  /** Forgets the kept lists: after a post, a deletion, a new caption or a block. */
  invalidate: () => outdated('reel'),

  /** False when it was not stored. */
  toggleLike: ({ reelId, userId, isLiked }: { reelId: string; userId: string; isLiked: boolean }) =>
    toggle('reel_liked_changed', { reelId, userId, on: isLiked }),

  toggleSave: ({ reelId, userId, isSaved }: { reelId: string; userId: string; isSaved: boolean }) =>
    toggle('reel_saved_changed', { reelId, userId, on: isSaved }),
};
