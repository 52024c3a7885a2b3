import { backendClient } from '../../core/backend/backendClient';
import { currentUserId } from '../../core/backend/currentUser';
import { callRead, callStore, callWrite, showRefusedWords } from '../../core/backend/requests';
import { SecurityService } from '../../core/backend/security';
import { cachedReadWithFallback, mapResponse } from '../kit/cachedReadWithFallback';
import { queryKey } from '../kit/cacheKeys';
import { hasRow } from '../kit/hasRow';
import { invalidate } from '../kit/invalidate';
import { cachedRead } from '../kit/queryCache';
import { readAll } from '../kit/readAll';
import { NotificationService } from '../notifications/notificationService';
import { ScoreEngine } from '../ranking/scoreEngine';
import { type ColumnsIn, type OwnProfile, PROFILE_COLUMNS, type Profile, type Update } from '../records';
import { BlockManager } from './blockManager';
import { pendingProfileUpdates } from './pendingProfileUpdates';

const VISIBLE_COLUMNS =
  'id, username, display_name, avatar_url, bio, vibe_score, is_verified, is_online, last_seen, identity_mode, is_beacon_active, interests, location, career_title, is_discoverable, share_events, gender, cover_url, career_description, looks_description, profile_gallery, show_online';

/**
 * A profile as the viewer may see it, without fields that its owner hides. The user's own profile includes
 * the saved location.
 */
export type VisibleProfile = Pick<OwnProfile, ColumnsIn<typeof VISIBLE_COLUMNS>> &
  Partial<Pick<OwnProfile, 'lat' | 'lon'>>;

/** Page size of follower lists. */
export const FOLLOWS_PAGE_SIZE = 50;

const SANITIZED_COLUMNS = ['display_name', 'bio', 'username'] as const;

async function storeFollow(follower_id: string, following_id: string) {
  const isStored = await callWrite('UserManager.follow', () =>
    backendClient.rpc('follow_user', { p_follower_id: follower_id, p_following_id: following_id }),
  );
  // The write may have succeeded with its response lost.
  if (!isStored && !(await UserManager.isFollowing(follower_id, following_id)))
    throw new Error('Could not save follow — please try again.');
  invalidate('follow', { followerId: follower_id, followingId: following_id });
  void NotificationService.notifyFollow(following_id);
  void ScoreEngine.computeVibeScore(follower_id);
  return true as const;
}

async function deleteFollow(follower_id: string, following_id: string) {
  const removed = await callWrite('UserManager.unfollow', () =>
    backendClient.rpc('unfollow_user', { p_follower_id: follower_id, p_following_id: following_id }),
  );
  if (!removed && (await UserManager.isFollowing(follower_id, following_id)) !== false)
    throw new Error('Could not unfollow — please try again.');
  invalidate('follow', { followerId: follower_id, followingId: following_id });
  return true as const;
}

/** Stores follows and unfollows of a person in the order of the taps. */
const writeInTapOrder = (followerId: string, followingId: string, isOn: boolean, write: typeof storeFollow) =>
  SecurityService.once(`follow_${followerId}_${followingId}`, isOn, 0, () => write(followerId, followingId));

export const UserManager = {
  follow: (followerId: string, followingId: string) =>
    writeInTapOrder(followerId, followingId, true, storeFollow),
  unfollow: (followerId: string, followingId: string) =>
    writeInTapOrder(followerId, followingId, false, deleteFollow),

  /** Returns whether the user follows this person; undefined if the request fails. */
  async isFollowing(
    followerId: string | null | undefined,
    followingId: string | null | undefined,
  ): Promise<boolean | undefined> {
    if (!followerId || !followingId) return false;
    return hasRow('UserManager.isFollowing', 'follows', {
      follower_id: followerId,
      following_id: followingId,
    });
  },

  /**
   * Returns the follow status in both directions and the follower counts; null for unknown users, undefined
   * if the request fails.
   */
  getTies: (userId: string) =>
    callRead('UserManager.getTies', () =>
      backendClient.rpc('ties_with', { p_user_id: userId }).maybeSingle(),
    ),

  /** Returns a page of followers or followed people, newest first. */
  getFollowList: (userId: string, mode: 'followers' | 'following', from = 0) =>
    callRead('UserManager.getFollowList', () =>
      backendClient.rpc('follow_list', { p_user_id: userId, p_mode: mode, p_offset: from }),
    ),

  /** Returns whether a followed person has their birthday today. Always false for other people. */
  async hasBirthday(userId: string): Promise<boolean> {
    const rows = await callRead('UserManager.hasBirthday', () =>
      backendClient.rpc('birthdays_on', { p_user_ids: [userId] }),
    );
    return !!rows?.length;
  },

  getFollowedIds: async (userId: string | null | undefined): Promise<string[]> =>
    (await UserManager.readFollowedIds(userId)) ?? [],

  /** Returns the newest 2,000 followed people; undefined if the request fails. */
  async readFollowedIds(userId: string | null | undefined): Promise<string[] | undefined> {
    if (!userId) return [];
    return cachedRead(queryKey('follows', userId), async () => {
      const rows = await readAll('UserManager.getFollowedIds', 2000, (from, to) =>
        backendClient
          .from('follows')
          .select('following_id')
          .eq('follower_id', userId)
          .order('created_at', { ascending: false })
          .order('id')
          .range(from, to),
      );
      return rows?.map(({ following_id }) => following_id);
    });
  },

  async getFollowerCount(userId: string): Promise<number> {
    return (await UserManager.getTies(userId))?.followers ?? 0;
  },

  /** Returns the IDs of people whom the signed-in user follows and who follow back. */
  async getMutuals(userId: string | null | undefined): Promise<string[]> {
    if (!userId) return [];
    return callRead('UserManager.getMutuals', () => backendClient.rpc('mutual_ids'), { fallback: [] });
  },

  /** Returns a profile; null if it doesn't exist or isn't visible, undefined if the request fails. */
  async getProfile(userId: string): Promise<VisibleProfile | null | undefined> {
    const isOwn = (await currentUserId()) === userId;
    const selectOwnProfile = () =>
      backendClient.rpc('my_profile').select(`${VISIBLE_COLUMNS}, lat, lon`).eq('id', userId).maybeSingle();
    const selectVisibleProfile = () =>
      backendClient.rpc('shown_profile', { p_user_id: userId }).maybeSingle();
    const toVisibleProfile = (row: unknown) => row as VisibleProfile;
    // Other people may just have changed their privacy settings, so use their cached profile only if the
    // request fails.
    const ttl = isOwn ? undefined : 0;
    return cachedReadWithFallback(
      `UserManager.getProfile:${userId}`,
      queryKey('profile', userId),
      [
        () =>
          isOwn
            ? mapResponse(selectOwnProfile(), toVisibleProfile)
            : mapResponse(selectVisibleProfile(), toVisibleProfile),
      ],
      ttl,
    );
  },

  /** Returns the updated profile; null if nothing was stored. */
  async updateProfile(userId: string, changes: Update<'profiles'>) {
    const update = { ...changes, updated_at: new Date().toISOString() };
    for (const column of SANITIZED_COLUMNS)
      if (update[column]) update[column] = SecurityService.sanitizeContent(update[column]) as string;
    const write = callStore('UserManager.updateProfile', () =>
      backendClient.from('profiles').update(update).eq('id', userId).select(PROFILE_COLUMNS).single(),
    ).then(showRefusedWords);
    const { data: storedProfile } = await pendingProfileUpdates.follow(write);
    if (!storedProfile) return null;
    invalidate('profile', { userId });
    // The backend returns the public score, which may be outdated.
    const { vibe_score: _, ...now } = { ...update, ...(storedProfile as Profile) };
    return now;
  },

  /** Creates a missing profile row. */
  async ensureProfile(userId: string): Promise<void> {
    const row = await callRead('UserManager.ensureProfile', () =>
      backendClient.from('profiles').select('id').eq('id', userId).maybeSingle(),
    );
    if (row !== null) return;
    await callWrite(
      'UserManager.ensureProfile',
      () => backendClient.from('profiles').insert({ id: userId, username: `raroz_${userId.slice(0, 8)}` }),
      { attempts: 1 },
    );
  },

  /** Returns discoverable people in a city, highest Voru Score first. */
  async getNeighborhoodRavazu(userId: string, city: string | null | undefined) {
    if (!city) return [];
    const [rows, blocked] = await Promise.all([
      callRead('UserManager.getNeighborhoodRavazu', () =>
        backendClient.rpc('search_people', { p_city: city, p_limit: 50 }),
      ),
      BlockManager.getBlockedIds(userId),
    ]);
    return (rows ?? []).filter(({ id }) => !blocked.includes(id));
  },
};
