import { matchesName } from '../../core/text/matchesName';
import { playerName } from '../../data/sport/talentConfig';
import type { TopPlayer } from '../../data/sport/talentEngine';

/** Metrics to rank by; `key` is the backend's value. */
export const TALENT_METRICS = [
  { key: 'rating', label: 'Rating', short: 'RTG', column: 'career_rating' },
  { key: 'events', label: 'Events', short: 'EVT', column: 'career_events' },
  { key: 'goals', label: 'Highlights', short: 'HLT', column: 'career_goals' },
  { key: 'awards', label: 'Awards', short: 'AWD', column: 'career_awards' },
  { key: 'followers', label: 'Fans', short: 'FAN', column: 'follower_count' },
] as const;
export type TalentMetric = (typeof TALENT_METRICS)[number]['key'];

/** Both limits are inclusive; null means no limit. */
export const AGE_GROUPS = [
  { key: 'all', label: 'All ages', min: null, max: null },
  { key: 'u18', label: 'U-18', min: null, max: 17 },
  { key: 'u20', label: 'U-20', min: null, max: 19 },
  { key: 'u23', label: 'U-23', min: null, max: 22 },
  { key: 'senior', label: 'Senior', min: 23, max: null },
] as const;
export type AgeGroupKey = (typeof AGE_GROUPS)[number]['key'];

const metricOf = (metric: TalentMetric) =>
  TALENT_METRICS.find(({ key }) => key === metric) ?? TALENT_METRICS[0];
export const metricLabel = (metric: TalentMetric) => metricOf(metric).label;

export function metricValue(row: Partial<TopPlayer>, metric: TalentMetric): number {
  const { column } = metricOf(metric);
  const value = Number(row[column]) || 0;
  return metric === 'rating' ? Math.round(value * 10) / 10 : value;
}

/** Returns the player's other metrics, e.g. "7.5 RTG". */
export const otherMetricTexts = (row: TopPlayer, metric: TalentMetric) =>
  TALENT_METRICS.filter(({ key }) => key !== metric && metricValue(row, key) > 0).map(
    ({ key, short }) => `${metricValue(row, key)} ${short}`,
  );

/** Filters by player or club name and keeps the order. */
export const filterByName = (rows: readonly TopPlayer[], query: string) =>
  rows.filter((row) => matchesName([playerName(row), row.current_club_name], query));

/** Returns how many rows are on the podium: none while searching or with fewer than three rows. */
export const podiumSize = (rows: readonly TopPlayer[], query: string) =>
  query.trim() || rows.length < 3 ? 0 : 3;

export const playerSummary = ({ current_club_name, headline, primary_position, age, region }: TopPlayer) =>
  [current_club_name, headline || primary_position, age !== null && `${age}y`, region]
    .filter(Boolean)
    .join(' · ') || 'No club yet';
