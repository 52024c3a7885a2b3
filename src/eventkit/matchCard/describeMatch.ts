import { getOwnValue } from '../../core/text/records';
import type { MatchCard } from './parseMatchCard';

const STATUS_LABELS: Record<string, string> = { live: 'LIVE', half_time: 'HT', completed: 'FT' };
const SPOKEN_STATUS: Record<string, string> = {
  live: ', live',
  half_time: ', half time',
  completed: ', full time',
};

const isSet = (value?: number | null) => value !== null && value !== undefined;

/**
 * Returns the texts in the middle of a match card and its accessibility label. `kickoff` comes from
 * `kickoffLabel`.
 */
export function describeMatch(match: MatchCard, kickoff: string | null) {
  const { home, away, home_score, away_score, home_score_pens, away_score_pens } = match;
  if (isSet(home_score) && isSet(away_score)) {
    return {
      pill: getOwnValue(STATUS_LABELS, match.status) ?? '',
      score: `${home_score} – ${away_score}`,
      penalties:
        isSet(home_score_pens) && isSet(away_score_pens)
          ? `(${home_score_pens}–${away_score_pens} pens)`
          : null,
      kickoff: null,
      spoken: `Match: ${home.name} ${home_score}, ${away.name} ${away_score}${getOwnValue(SPOKEN_STATUS, match.status) ?? ''}`,
    };
  }
  return {
    pill: '',
    score: null,
    penalties: null,
    kickoff,
    spoken: `Upcoming match: ${home.name} versus ${away.name}${kickoff ? `, ${kickoff}` : ''}`,
  };
}
