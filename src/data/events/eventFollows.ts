import { backendClient } from '../../core/backend/backendClient';
import { callRead, writeTwice } from '../../core/backend/requests';
import { outdated } from '../kit/outdated';

/** What a follower is told of; sport events have their own kinds. */
export const EVENT_FOLLOW_DEFAULTS = {
  notify_lineup: true,
  notify_nowplaying: true,
  notify_updates: true,
  notify_results: true,
};
export const SPORT_FOLLOW_DEFAULTS = { notify_goals: true, notify_results: true, notify_fixtures: true };

export type FollowPreferences = Record<string, boolean>;

export const followDefaults = (isSport: boolean): FollowPreferences =>
  isSport ? SPORT_FOLLOW_DEFAULTS : EVENT_FOLLOW_DEFAULTS;

interface Followed {
  eventId: string;
  userId: string;
  isSport: boolean;
}

const rowsOf = ({ isSport }: Followed) =>
  backendClient.from((isSport ? 'sport_event_followers' : 'event_followers') as 'event_followers');
const pairOf = ({ eventId, userId }: Followed) => ({ event_id: eventId, user_id: userId });

export const EventFollows = {
  /** What this person wants to hear of; null when they don't follow, undefined when that could not be read. */
  async read(followed: Followed): Promise<FollowPreferences | null | undefined> {
    const flags = Object.keys(followDefaults(followed.isSport));
    const row = await callRead('EventFollows.read', () =>
      rowsOf(followed)
        .select(flags.join(',') as '*')
        .match(pairOf(followed))
        .maybeSingle(),
    );
    return row as unknown as FollowPreferences | null | undefined;
  },

  /** Follows, or changes what is told. */
  async save(followed: Followed, preferences: FollowPreferences, teamId?: string | null) {
    const team = followed.isSport && teamId ? { team_id: teamId } : {};
    const row: ReturnType<typeof pairOf> = { ...pairOf(followed), ...preferences, ...team };
    const stored = await writeTwice('EventFollows.save', () =>
      rowsOf(followed).upsert(row, { onConflict: 'event_id,user_id' }),
    );
    if (stored) outdated('followedEvents', followed);
    return stored;
  },

  async remove(followed: Followed) {
    const removed = await writeTwice('EventFollows.remove', () =>
      rowsOf(followed).delete().match(pairOf(followed)),
    );
    if (removed) outdated('followedEvents', followed);
    return removed;
  },
};
