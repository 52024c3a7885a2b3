import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { DAY_MS, instantAt, localDay } from '../../core/time/time';
import { type FanProfiles, isAnonCheckin, withProfileNames } from './night/superfans';

const ACTION_WEIGHTS = { likes: 1, reactions: 1.5, touchdowns: 3 };
type FanActionType = keyof typeof ACTION_WEIGHTS;

/** A user's action at the event; `user_id` is null for anonymous ones. */
interface ActionRow {
  user_id: string | null;
}

interface InsightsInput {
  likes?: readonly (ActionRow & { created_at: string | number })[];
  reactions?: readonly ActionRow[];
  checkins?: readonly (ActionRow & { identity_mode?: string | null })[];
  views?: readonly (ActionRow & { view_count?: number | null })[];
  profiles?: FanProfiles;
  now?: number;
  days?: number;
  limit?: number;
}

export interface PosterFan extends Record<FanActionType, number> {
  userId: string;
  /** Null if the organiser may not see the name. */
  username: string | null;
  avatar_url: string | null;
  score: number;
  /** True for fans who attended, acted in several ways, or have a score of at least 4. */
  isRealFan: boolean;
}

interface HostTotals extends Record<FanActionType, number> {
  views: number;
  /** Number of people who viewed the event. */
  reach: number;
  fans: number;
}

export interface PosterInsights {
  totals: HostTotals;
  /** Sorted by day, oldest first. */
  likesOverTime: { date: string; count: number }[];
  /** Sorted by score, highest first. */
  topFans: PosterFan[];
  realFanCount: number;
}

function countPerDay(times: readonly (string | number)[], days: number, now: number) {
  const start = (instantAt(localDay(now))?.getTime() ?? now) - (days - 1) * DAY_MS;
  const series = Array.from({ length: days }, (_, day) => ({
    date: localDay(start + day * DAY_MS),
    count: 0,
  }));
  for (const at of times) {
    const day = series[Math.floor((new Date(at).getTime() - start) / DAY_MS)];
    if (day) day.count++;
  }
  return series;
}

/** Aggregates an event's statistics, its top fans and the likes per day. */
export function aggregatePosterInsights({
  likes = [],
  reactions = [],
  checkins = [],
  views = [],
  profiles = new Map(),
  now = Date.now(),
  days = 14,
  limit = 20,
}: InsightsInput): PosterInsights {
  const people = new Map<string, Record<FanActionType, number>>();
  const count = (action: FanActionType, rows: readonly ActionRow[]) => {
    for (const { user_id } of rows) {
      if (!user_id) continue;
      const person = people.get(user_id) ?? { likes: 0, reactions: 0, touchdowns: 0 };
      person[action]++;
      people.set(user_id, person);
    }
  };
  count('likes', likes);
  count('reactions', reactions);
  count(
    'touchdowns',
    checkins.filter((visit) => !isAnonCheckin(visit)),
  );

  const fans = [...people]
    .map(([userId, actions]) => {
      const kinds = Object.keys(ACTION_WEIGHTS) as FanActionType[];
      const score = kinds.reduce((sum, kind) => sum + actions[kind] * ACTION_WEIGHTS[kind], 0);
      const { username = null, avatar_url = null } = profiles.get(userId) ?? {};
      return {
        userId,
        username,
        avatar_url,
        ...actions,
        score: Math.round(score * 10) / 10,
        isRealFan:
          actions.touchdowns > 0 || kinds.filter((kind) => actions[kind] > 0).length > 1 || score >= 4,
      };
    })
    .sort((a, b) => b.score - a.score || b.touchdowns - a.touchdowns || b.likes - a.likes);

  return {
    totals: {
      likes: likes.length,
      reactions: reactions.length,
      touchdowns: checkins.length,
      views: views.reduce((sum, { view_count }) => sum + (Number(view_count) || 1), 0),
      reach: new Set(views.map(({ user_id }) => user_id).filter(Boolean)).size,
      fans: fans.length,
    },
    likesOverTime: countPerDay(
      likes.map(({ created_at }) => created_at),
      days,
      now,
    ),
    topFans: fans.slice(0, limit),
    realFanCount: fans.filter(({ isRealFan }) => isRealFan).length,
  };
}

/** Compact response: actions refer to `people` by index. Likes also have their age in days. */
interface CompactInsights {
  totals: HostTotals;
  people: string[];
  likes: [person: number, days: number][];
  reactions: number[];
  /** Only visits of people who are visible to the organiser. */
  touchdowns: number[];
}

const requestInsights = (eventId: string, withPeople: boolean) =>
  callRead('PosterInsights.requestInsights', () =>
    backendClient.rpc('poster_insights', { p_event_id: eventId, p_with_people: withPeople }),
  ) as Promise<unknown>;

/** Returns the totals for the event's organiser and co-hosts; undefined if the request fails. */
export const getHostTotals = (eventId: string) =>
  requestInsights(eventId, false) as Promise<Pick<PosterInsights, 'totals'> | undefined>;

/**
 * Returns the totals with the top fans. For large events, fans are based on the newest 5,000 actions of each
 * type.
 */
export async function getPosterInsights(
  eventId: string | null | undefined,
  { limit = 20 } = {},
): Promise<PosterInsights | undefined> {
  if (!eventId) return aggregatePosterInsights({ limit });
  const listed = (await requestInsights(eventId, true)) as CompactInsights | undefined;
  if (!listed) return undefined;
  const now = Date.now();
  const by = (index: number) => ({ user_id: listed.people[index] });
  const insights = aggregatePosterInsights({
    likes: listed.likes.map(([index, days]) => ({ ...by(index), created_at: now - days * DAY_MS })),
    reactions: listed.reactions.map(by),
    checkins: listed.touchdowns.map(by),
    now,
    limit,
  });
  const topFans = await withProfileNames(insights.topFans);
  return topFans && { ...insights, totals: listed.totals, topFans };
}
