import { entryOf } from '../../core/text/records';
import type { MatchCard } from './parseMatchCard';

const PILLS: Record<string, string> = { live: 'LIVE', half_time: 'HT', completed: 'FT' };
const SPOKEN: Record<string, string> = { live: ', live', half_time: ', half time', completed: ', full time' };

const known = (value?: number | null) => value !== null && value !== undefined;

/** What the middle of a match card says, and the whole card in words; `kickoff` is its `kickoffLabel`. */
export function describeMatch(match: MatchCard, kickoff: string | null) {
  const { home, away, home_score, away_score, home_score_pens, away_score_pens } = match;
  if (known(home_score) && known(away_score)) {
    return {
      pill: entryOf(PILLS, match.status) ?? '',
      score: `${home_score} – ${away_score}`,
      penalties:
        known(home_score_pens) && known(away_score_pens)
          ? `(${home_score_pens}–${away_score_pens} pens)`
          : null,
      kickoff: null,
      spoken: `Match: ${home.name} ${home_score}, ${away.name} ${away_score}${entryOf(SPOKEN, match.status) ?? ''}`,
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
