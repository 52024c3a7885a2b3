import { backendClient } from '../../core/backend/backendClient';
import { callRead, callWrite } from '../../core/backend/requests';
import { invalidate } from '../kit/invalidate';

/** Default notification settings for followers. Sport events have their own types. */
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

interface EventFollowKey {
  eventId: string;
  userId: string;
  isSport: boolean;
}

const followersTable = ({ isSport }: EventFollowKey) =>
  backendClient.from((isSport ? 'sport_event_followers' : 'event_followers') as 'event_followers');
const followMatch = ({ eventId, userId }: EventFollowKey) => ({ event_id: eventId, user_id: userId });

export const EventFollows = {
  /** Returns the notification settings; null if the user doesn't follow, undefined if the request fails. */
  async read(followed: EventFollowKey): Promise<FollowPreferences | null | undefined> {
    const flags = Object.keys(followDefaults(followed.isSport));
    const row = await callRead('EventFollows.read', () =>
      followersTable(followed)
        .select(flags.join(',') as '*')
        .match(followMatch(followed))
        .maybeSingle(),
    );
    return row as unknown as FollowPreferences | null | undefined;
  },

  /** Follows the event or changes the notification settings. */
  async save(followed: EventFollowKey, preferences: FollowPreferences, teamId?: string | null) {
    const team = followed.isSport && teamId ? { team_id: teamId } : {};
    const row: ReturnType<typeof followMatch> = { ...followMatch(followed), ...preferences, ...team };
    const isStored = await callWrite('EventFollows.save', () =>
      followersTable(followed).upsert(row, { onConflict: 'event_id,user_id' }),
    );
    if (isStored) invalidate('followedEvents', followed);
    return isStored;
  },

  async remove(followed: EventFollowKey) {
    const removed = await callWrite('EventFollows.remove', () =>
      followersTable(followed).delete().match(followMatch(followed)),
    );
    if (removed) invalidate('followedEvents', followed);
    return removed;
  },
};
