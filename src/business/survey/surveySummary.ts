import { groupThousands } from '../../core/text/numbers';
import { shortDate } from '../../core/time/dates';
import { localDay } from '../../core/time/time';
import type { OwnSurvey } from '../../data/business/surveys';

export const isSurveyOver = ({ expires_at }: Pick<OwnSurvey, 'expires_at'>, now: Date) =>
  !!expires_at && Date.parse(expires_at) <= now.getTime();

/** Returns "128 answers · 4 options · +5 XP · ends 26 Dec". */
export function surveySummaryOf(survey: OwnSurvey, now: Date) {
  const { answers, answer_type, options, reward_xp, expires_at, is_active, is_taken_down } = survey;
  const isOver = isSurveyOver(survey, now);
  return [
    answers === null
      ? 'Results from 10 answers on'
      : `${groupThousands(answers)} answer${answers === 1 ? '' : 's'}`,
    answer_type === 'text' ? 'free text' : `${options.length} options`,
    reward_xp > 0 && `+${reward_xp} XP`,
    expires_at && `${isOver ? 'ended' : 'ends'} ${shortDate(localDay(expires_at))}`,
    is_taken_down ? 'REMOVED BY A MODERATOR' : !is_active && !isOver && 'PAUSED',
  ]
    .filter(Boolean)
    .join(' · ');
}
