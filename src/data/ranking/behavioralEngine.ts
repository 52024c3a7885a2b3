import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { DAY_MS } from '../../core/time/time';
import {
  type BehaviorAnalysis,
  type BehaviorInput,
  cohortPercentile,
  computeTrend,
  createBehaviorReport,
  decayWeightedScore,
  type WeekCounts,
} from './behavior';

/** Table and columns of each action type. */
const ACTION_SOURCES = {
  rsvps: { table: 'event_rsvps', person: 'user_id', time: 'created_at' },
  vibes: { table: 'event_vibes', person: 'user_id', time: 'created_at' },
  touchdowns: { table: 'live_checkins', person: 'user_id', time: 'checked_in_at' },
  events: { table: 'events', person: 'author_id', time: 'created_at' },
} as const;
type ActionType = keyof typeof ACTION_SOURCES;
const TIMED_ACTIONS: ActionType[] = ['rsvps', 'touchdowns', 'vibes'];

/**
 * Returns the number of actions, optionally with their times. A failed request counts as zero; null means
 * that all of them failed.
 */
async function readWeek(userId: string, from: number, to: number, withTimes: boolean) {
  const counts: WeekCounts = { rsvps: 0, vibes: 0, touchdowns: 0, echoes: 0, events: 0 };
  const times: string[] = [];
  let isRead = false;
  const span = [from, to].map((at) => new Date(at).toISOString());
  const read = async (action: ActionType) => {
    const { table, person, time } = ACTION_SOURCES[action];
    const isTimed = withTimes && TIMED_ACTIONS.includes(action);
    const result = await callRead(`BehavioralEngine.${action}`, async () => {
      const { data, count, error } = await backendClient
        .from(table as 'event_rsvps')
        .select(time as 'created_at', { count: 'exact', head: !isTimed })
        .eq(person as 'user_id', userId)
        .gte(time, span[0])
        .lt(time, span[1])
        .limit(100);
      if (error) throw error;
      return { rows: (data ?? []) as Record<string, string>[], count: count ?? 0 };
    });
    if (!result) return;
    isRead = true;
    counts[action] = result.count;
    for (const row of result.rows) times.push(row[time]);
  };
  /** Uses an RPC, because authors of Echoes aren't readable, not even for themselves. */
  const readEchoes = async () => {
    const total = await callRead('BehavioralEngine.echoes', () =>
      backendClient.rpc('count_own_echoes', { p_from: span[0], p_to: span[1] }),
    );
    isRead ||= total !== undefined;
    counts.echoes = total ?? 0;
  };
  await Promise.all([readEchoes(), ...(Object.keys(ACTION_SOURCES) as ActionType[]).map(read)]);
  return isRead ? { counts, times } : null;
}

export const BehavioralEngine = {
  /** Returns the user's weekly report; null if nothing could be read. */
  async analyze(
    userId: string | null | undefined,
    profile: BehaviorInput['profile'] | null | undefined,
    now = Date.now(),
  ): Promise<BehaviorAnalysis | null> {
    if (!userId) return null;
    const [thisWeek, lastWeek, sample] = await Promise.all([
      readWeek(userId, now - 7 * DAY_MS, now + DAY_MS, true),
      readWeek(userId, now - 14 * DAY_MS, now - 7 * DAY_MS, false),
      callRead('BehavioralEngine.sample', () => backendClient.rpc('score_sample')),
    ]);
    if (!thisWeek || !lastWeek) return null;
    return createBehaviorReport({
      profile: profile ?? {},
      thisWeek: thisWeek.counts,
      lastWeek: lastWeek.counts,
      timestamps: thisWeek.times,
      sample: (sample ?? []).map(Number),
      now,
    });
  },

  _computeTrend: computeTrend,
  _cohortPercentile: cohortPercentile,
  _decayWeightedScore: decayWeightedScore,
};
