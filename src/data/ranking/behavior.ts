import { DAY_MS } from '../../core/time/time';
import { getVibeLevel } from '../progress/levels';

export interface Trend {
  direction: 'up' | 'down' | 'flat';
  delta: number;
  pct: number;
}

export interface Cohort {
  percentile: number;
  label: string;
}

export interface BehaviorAnalysis {
  insight: string;
  tips: string[];
  next_milestone: string | null;
  trend: Trend;
  cohort: Cohort;
  decay_score: number;
  action_roi: { action: string; pts_per_action: number }[];
}

export interface WeekCounts {
  rsvps: number;
  vibes: number;
  touchdowns: number;
  echoes: number;
  events: number;
}

export interface BehaviorInput {
  profile: {
    avatar_url?: string | null;
    bio?: string | null;
    interests?: readonly string[] | null;
    vibe_score?: number | null;
    current_streak?: number | null;
    followers_count?: number | null;
  };
  thisWeek: WeekCounts;
  lastWeek: WeekCounts;
  /** Times of this week's actions. */
  timestamps: (string | number | Date)[];
  /** Voru Scores of other active users, for comparison. */
  sample: number[];
  now?: number;
}

const HALF_LIFE_MS = 3.5 * DAY_MS;

export function computeTrend(thisWeek: number, lastWeek: number): Trend {
  if (!lastWeek)
    return thisWeek
      ? { direction: 'up', delta: thisWeek, pct: 100 }
      : { direction: 'flat', delta: 0, pct: 0 };
  const delta = thisWeek - lastWeek;
  return {
    direction: delta > 0 ? 'up' : delta < 0 ? 'down' : 'flat',
    delta,
    pct: Math.round((delta / lastWeek) * 100),
  };
}

const COHORT_LABELS: [from: number, label: string][] = [
  [90, 'top 10%'],
  [75, 'top 25%'],
  [50, 'above average'],
  [25, 'below average'],
  [0, 'bottom 25%'],
];

export function cohortPercentile(value: number, sample: readonly number[]): Cohort {
  if (!sample.length) return { percentile: 50, label: 'average' };
  const below = sample.filter((score) => score < value).length;
  const percentile = Math.round((below / sample.length) * 100);
  return { percentile, label: COHORT_LABELS.find(([from]) => percentile >= from)![1] };
}

/** Sums up the actions. Each one counts 1 when new and loses half its value every 3½ days. */
export const decayWeightedScore = (timestamps: BehaviorInput['timestamps'], now = Date.now()) =>
  timestamps.reduce<number>((sum, time) => sum + 0.5 ** ((now - new Date(time).getTime()) / HALF_LIFE_MS), 0);

const total = (week: WeekCounts) => Object.values(week).reduce((sum, count) => sum + count, 0);

const suggestedActions = ({ touchdowns, events, rsvps, vibes }: WeekCounts) =>
  [
    touchdowns === 0 && { action: 'Touch Down at an event', pts_per_action: 25 },
    events === 0 && { action: 'Post a Yolv', pts_per_action: 15 },
    rsvps < 2 && { action: 'RSVP to upcoming Zuzez', pts_per_action: 5 },
    vibes < 5 && { action: 'Send Vibes on events', pts_per_action: 2 },
  ].filter((action) => action !== false);

function insightOf(decay: number, actions: number, { direction, pct }: Trend, { label }: Cohort) {
  if (decay === 0) return 'No activity this week. Touch down, RSVP or send a Vibe, and it shows here.';
  if (decay < 1)
    return `Low engagement momentum this week (${actions} action${actions === 1 ? '' : 's'}). A little each week counts more than one burst.`;
  if (decay < 3) {
    const trendText = { up: '↑ up', down: '↓ down', flat: 'steady' }[direction];
    return `${actions} actions this week (${trendText} ${Math.abs(pct)}% vs last week). You're in the mix — push one more action to hit the momentum threshold.`;
  }
  return `Strong week — decay-weighted momentum of ${decay.toFixed(1)}. You're in the ${label} of all vibers right now.`;
}

function nextMilestone(score: number) {
  const { next, toNext } = getVibeLevel(score);
  return next ? `${points(toNext)} pts to ${next}` : null;
}

/** Rounds up, because scores have up to 8 decimals. */
const points = (value: number) => Math.ceil(value);

type PrioritizedTip = [priority: number, text: string];

function tipsOf(
  { profile, sample }: BehaviorInput,
  trend: Trend,
  cohort: Cohort,
  best: { action: string; pts_per_action: number }[],
) {
  const score = Number(profile.vibe_score) || 0;
  const streak = profile.current_streak ?? 0;
  const followers = profile.followers_count ?? 0;
  const tips: PrioritizedTip[] = [];
  if (!profile.avatar_url)
    tips.push([10, 'Add a profile photo — vibers with photos get 3× more profile visits.']);
  if (!profile.bio?.trim()) tips.push([9, 'Write a short bio so others know what Zuzez you live for.']);
  if (!profile.interests?.length) tips.push([8, 'Set your interests to unlock personalised feed ranking.']);
  if (trend.direction === 'down' && trend.pct < -30)
    tips.push([
      7,
      `Your activity dropped ${-trend.pct}% vs last week. A single RSVP or Touch Down will reverse the trend.`,
    ]);
  else if (trend.direction === 'up' && trend.pct > 20)
    tips.push([3, `You're up ${trend.pct}% from last week. Momentum is everything — keep it going.`]);
  if (streak >= 7)
    tips.push([2, `${streak}-day streak — you're earning the Loyal Raroz badge. Don't break the chain.`]);
  else if (streak > 0)
    tips.push([4, `${streak}-day streak — ${7 - streak} more days to unlock the Loyal Raroz badge.`]);
  if (cohort.percentile < 30 && score > 0) {
    const median = [...sample].sort((a, b) => a - b)[Math.floor(sample.length / 2)];
    const gap = points(Math.max(0, median - score));
    tips.push([6, `You're in the ${cohort.label} of vibers. The gap to the top 50% is ${gap} pts.`]);
  } else if (cohort.percentile >= 75)
    tips.push([1, `You're in the ${cohort.label} of all vibers. You're setting the standard.`]);
  if (best.length)
    tips.push([5, `Highest return this week: ${best[0].action} (${best[0].pts_per_action} pts/action).`]);
  if (followers < 10)
    tips.push([
      5,
      `You have ${followers} followers. Follow vibers whose taste matches yours — your feed improves with every connection.`,
    ]);
  return tips
    .sort(([a], [b]) => b - a)
    .map(([, text]) => text)
    .slice(0, 4);
}

/** Creates the weekly report with suggestions from a user's activity. */
export function createBehaviorReport(input: BehaviorInput): BehaviorAnalysis {
  const { profile, thisWeek, lastWeek, timestamps, sample, now } = input;
  const trend = computeTrend(total(thisWeek), total(lastWeek));
  const score = Number(profile.vibe_score) || 0;
  const cohort = cohortPercentile(score, sample);
  const decay = Number(decayWeightedScore(timestamps, now).toFixed(2));
  const best = suggestedActions(thisWeek);
  return {
    insight: insightOf(decay, total(thisWeek), trend, cohort),
    tips: tipsOf(input, trend, cohort, best),
    next_milestone: nextMilestone(score),
    trend,
    cohort,
    decay_score: decay,
    action_roi: best.slice(0, 3),
  };
}
