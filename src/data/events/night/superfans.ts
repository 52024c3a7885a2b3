import { backendClient } from '../../../core/backend/backendClient';
import { callRead } from '../../../core/backend/requests';
import { instantAt, localDay } from '../../../core/time/time';
import { readTouchDowns, type TouchDown } from '../door/touchDowns';
import { fidelityScore, type LoyaltyTier, loyaltyTier } from '../fidelity';

export type FanPeriod = 'month' | 'year' | 'all';

const FAN_TIERS = {
  superfan: {
    label: 'Superfan',
    emoji: '👑',
    suggestion: 'Roll out the red carpet — comp their entry or hand them a VIP upgrade.',
  },
  true_fan: {
    label: 'True Fan',
    emoji: '⭐',
    suggestion: 'Give them a shoutout or a drink on the house — they keep coming back.',
  },
  regular: {
    label: 'Regular',
    emoji: '🔁',
    suggestion: 'Came more than once — a small perk turns them into a superfan.',
  },
  newcomer: {
    label: 'First-timer',
    emoji: '✨',
    suggestion: 'A warm welcome makes a first-timer come back.',
  },
};
export type FanTier = keyof typeof FAN_TIERS;

const ANONYMOUS_MODES = ['ghost', 'anonymous', 'anon', 'incognito', 'celebrity'];

/** Returns whether a check-in is anonymous, so that it can't be assigned to a fan. */
export const isAnonCheckin = (visit?: { identity_mode?: string | null } | null) =>
  ANONYMOUS_MODES.includes(String(visit?.identity_mode ?? '').toLowerCase());

/** Returns the tier for the number of events attended. */
export function fanTier(events: number): FanTier {
  if (events >= 5) return 'superfan';
  if (events >= 3) return 'true_fan';
  return events === 2 ? 'regular' : 'newcomer';
}

/** Returns the start of the current month or year; 0 for "all". */
export function periodStart(period: FanPeriod, now: number | Date = Date.now()) {
  if (period === 'all') return 0;
  const day = localDay(now);
  return instantAt(period === 'month' ? `${day.slice(0, 7)}-01` : `${day.slice(0, 4)}-01-01`)?.getTime() ?? 0;
}

interface FanProfile {
  id: string;
  username: string | null;
  avatar_url: string | null;
}
export type FanProfiles = ReadonlyMap<string, FanProfile>;

export interface Superfan {
  userId: string;
  /** Null if the host may not see the name. */
  username: string | null;
  avatar_url: string | null;
  checkins: number;
  /** Number of different events. */
  events: number;
  lastCheckin: number | null;
  /** Share of the host's events in this period, in percent. */
  sharePct: number;
  fidelity: number;
  loyalty: LoyaltyTier;
  tier: FanTier;
  tierLabel: string;
  tierEmoji: string;
  /** Idea for thanking the fan. */
  suggestion: string;
  dueForReward: boolean;
}

export interface SuperfanRanking {
  period: FanPeriod;
  totalFans: number;
  superfans: number;
  trueFans: number;
  /** Sorted by loyalty, highest first. */
  fans: Superfan[];
}

interface HostEvent {
  id: string;
  event_date: string | null;
}

interface SuperfanInput {
  events?: readonly HostEvent[];
  checkins?: readonly TouchDown[];
  profiles?: FanProfiles;
  period?: FanPeriod;
  now?: number;
  limit?: number;
}

const visitTime = ({ checked_in_at }: TouchDown) => Date.parse(checked_in_at);

function toSuperfan(userId: string, visits: TouchDown[], eventCount: number, now: number): Superfan {
  const events = new Set(visits.map(({ event_id }) => event_id)).size;
  const tier = fanTier(events);
  const { label, emoji, suggestion } = FAN_TIERS[tier];
  const fidelity = fidelityScore(
    visits.map(({ checked_in_at }) => ({ type: 'touchdown', at: checked_in_at })),
    { now },
  );
  return {
    userId,
    username: null,
    avatar_url: null,
    checkins: visits.length,
    events,
    lastCheckin: visits.reduce((last, visit) => Math.max(last, visitTime(visit)), 0) || null,
    sharePct: eventCount ? Math.min(100, Math.round((100 * events) / eventCount)) : 0,
    fidelity,
    loyalty: loyaltyTier(fidelity),
    tier,
    tierLabel: label,
    tierEmoji: emoji,
    suggestion,
    dueForReward: tier === 'superfan' || tier === 'true_fan',
  };
}

const named = <F extends { userId: string }>(fan: F, profiles: FanProfiles) => {
  const { username = null, avatar_url = null } = profiles.get(fan.userId) ?? {};
  return { ...fan, username, avatar_url };
};

/** Ranks a host's fans by loyalty, based on check-ins at the host's events. */
export function rankSuperfans({
  events = [],
  checkins = [],
  profiles = new Map(),
  period = 'all',
  now = Date.now(),
  limit = 20,
}: SuperfanInput): SuperfanRanking {
  const start = periodStart(period, now);
  const ids = new Set(events.map(({ id }) => id));
  const inPeriod = events.filter(({ event_date }) => Date.parse(event_date ?? '1970-01-01') >= start).length;
  const eventCount = (period === 'all' ? 0 : inPeriod) || events.length;

  const visits = new Map<string, TouchDown[]>();
  for (const visit of checkins) {
    if (!visit || !ids.has(visit.event_id) || isAnonCheckin(visit) || !(visitTime(visit) >= start)) continue;
    const visitorStats = visits.get(visit.user_id);
    if (visitorStats) visitorStats.push(visit);
    else visits.set(visit.user_id, [visit]);
  }

  const fans = [...visits]
    .map(([userId, visitorStats]) => toSuperfan(userId, visitorStats, eventCount, now))
    .sort(
      (a, b) =>
        b.fidelity - a.fidelity ||
        b.events - a.events ||
        b.checkins - a.checkins ||
        (b.lastCheckin ?? 0) - (a.lastCheckin ?? 0),
    );
  return {
    period,
    totalFans: fans.length,
    superfans: fans.filter(({ tier }) => tier === 'superfan').length,
    trueFans: fans.filter(({ tier }) => tier === 'true_fan').length,
    fans: fans.slice(0, limit).map((fan) => named(fan, profiles)),
  };
}

/**
 * Adds names and pictures to the given fans; undefined if the request fails. Called for the top fans only,
 * instead of reading thousands of profiles.
 */
export async function withProfileNames<F extends { userId: string }>(fans: readonly F[]) {
  if (!fans.length) return [];
  const rows = await callRead('Superfans.names', () =>
    backendClient
      .from('profiles')
      .select('id, username, avatar_url')
      .in(
        'id',
        fans.map(({ userId }) => userId),
      ),
  );
  const profiles = rows && new Map(rows.map((row) => [row.id, row]));
  return profiles && fans.map((fan) => named(fan, profiles));
}

/** For hosts with more events, only the newest count. */
const MAX_EVENTS = 300;

/** Returns the regular guests of the signed-in host's events; undefined if the request fails. */
export async function getHostSuperfans(
  hostId: string | null | undefined,
  { period = 'all', limit = 20 }: Pick<SuperfanInput, 'period' | 'limit'> = {},
): Promise<SuperfanRanking | undefined> {
  if (!hostId) return rankSuperfans({ period });
  const [events, checkins] = await Promise.all([
    callRead('Superfans.events', () =>
      backendClient
        .from('events')
        .select('id, event_date')
        .eq('author_id', hostId)
        .order('event_date', { ascending: false, nullsFirst: false })
        .limit(MAX_EVENTS),
    ),
    readTouchDowns(),
  ]);
  if (!events || !checkins) return undefined;
  const ranking = rankSuperfans({ events, checkins, period, limit });
  const fans = await withProfileNames(ranking.fans);
  return fans && { ...ranking, fans };
}
