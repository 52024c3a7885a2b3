import { DAY_MS, HOUR_MS } from '../../core/time/time';

/** An action of a fan towards a host. */
export interface FanActivity {
  type: string;
  at: string | number | Date;
  /** Excluded from the score: too many of this type within an hour, or no valid time. */
  _guarded?: true;
}

/** Points for each type of action on the day it happens. */
export const SIGNAL_WEIGHTS: Readonly<Record<string, number>> = {
  touchdown: 10,
  rsvp: 4,
  share: 3,
  comment: 2,
  reaction: 1.5,
  like: 1,
  view: 0.1,
};
/** Number of days after which an action counts half. */
export const DEFAULT_HALF_LIFE_DAYS = 180;
const MAX_PER_HOUR = 30;

const timeOf = ({ at }: FanActivity) => new Date(at).getTime();

/** Marks actions that exceed the hourly limit of their type, so that they don't count. */
export function applyBurstGuard(
  signals: readonly FanActivity[] = [],
  { maxPerHour = MAX_PER_HOUR } = {},
): FanActivity[] {
  const counts = new Map<string, number>();
  return signals.map((signal) => {
    const time = timeOf(signal);
    if (Number.isNaN(time)) return { ...signal, _guarded: true };
    const hour = `${signal.type} ${Math.floor(time / HOUR_MS)}`;
    const count = (counts.get(hour) ?? 0) + 1;
    counts.set(hour, count);
    return count > maxPerHour ? { ...signal, _guarded: true } : signal;
  });
}

/** Returns a fan's loyalty to a host. Older actions count less. */
export function fidelityScore(
  signals: readonly FanActivity[] = [],
  { now = Date.now(), halfLifeDays = DEFAULT_HALF_LIFE_DAYS, maxPerHour = MAX_PER_HOUR } = {},
) {
  let score = 0;
  for (const signal of applyBurstGuard(signals, { maxPerHour })) {
    const age = now - timeOf(signal);
    if (!signal._guarded && age >= 0)
      score += (SIGNAL_WEIGHTS[signal.type] ?? 0) * 0.5 ** (age / DAY_MS / halfLifeDays);
  }
  return Math.round(score * 100) / 100;
}

const LOYALTY_TIERS = [
  { from: 60, key: 'day_one', label: 'Day One', emoji: '🏆' },
  { from: 25, key: 'real_one', label: 'Real One', emoji: '💎' },
  { from: 8, key: 'supporter', label: 'Supporter', emoji: '⭐' },
  { from: 0, key: 'new_energy', label: 'New Energy', emoji: '✨' },
] as const;

const RECIPROCITY_BRACKETS = [
  { from: 75, key: 'community_partner', label: 'Community Partner', emoji: '🤝' },
  { from: 50, key: 'gives_back', label: 'Gives Back', emoji: '🌱' },
  { from: 25, key: 'mostly_takes', label: 'Mostly Takes', emoji: '⚖️' },
  { from: 0, key: 'eats_alone', label: 'Eats Alone', emoji: '🍽️' },
] as const;

function highestStep<S extends { from: number }>(steps: readonly S[], score: number): Omit<S, 'from'> {
  const { from: _, ...step } = steps.find(({ from }) => score >= from) ?? steps[steps.length - 1];
  return step;
}

export const loyaltyTier = (fidelity: number) => highestStep(LOYALTY_TIERS, fidelity);
export type LoyaltyTier = ReturnType<typeof loyaltyTier>;

/** A host's contributions to the community, and how much they use it. */
interface ReciprocityInput {
  freeEvents?: number;
  rewardsIssued?: number;
  hostEngagementsBack?: number;
  paidEvents?: number;
  promoPosts?: number;
}

/** Returns 0 for a host who only takes, 100 for one who only gives. */
export function reciprocityScore({
  freeEvents = 0,
  rewardsIssued = 0,
  hostEngagementsBack = 0,
  paidEvents = 0,
  promoPosts = 0,
}: ReciprocityInput) {
  const give = 3 * freeEvents + 5 * rewardsIssued + 0.25 * Math.min(hostEngagementsBack, 200);
  const take = 2 * paidEvents + 0.5 * promoPosts;
  return give + take === 0 ? 50 : Math.round((100 * give) / (give + take));
}

export const reciprocityBracket = (score: number) => highestStep(RECIPROCITY_BRACKETS, score);
