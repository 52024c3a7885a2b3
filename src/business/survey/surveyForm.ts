import { excessLengthText, MAX_LENGTHS } from '../../core/text/limits';
import { DAY_MS } from '../../core/time/time';
import { containsLink, type SurveyAnswerType } from '../../data/business/surveys';

/** Form values of a survey; numbers as typed. */
export interface SurveyForm {
  question: string;
  answer_type: SurveyAnswerType;
  options: string[];
  xp: string;
  days: string;
}

export const EMPTY_SURVEY_FORM: SurveyForm = {
  question: '',
  answer_type: 'single',
  options: ['', ''],
  xp: '5',
  days: '14',
};
export const MAX_QUESTION_LENGTH = MAX_LENGTHS['surveys.question'];
export const MAX_OPTION_LENGTH = 60;
export const MAX_OPTIONS = 6;

const filledOptionsOf = ({ answer_type, options }: SurveyForm) =>
  answer_type === 'text' ? [] : options.map((option) => option.trim()).filter(Boolean);
const parseWholeNumber = (text: string) => Number.parseInt(text, 10) || 0;

/** Returns the first validation problem, or an empty string. */
export function findSurveyProblem(form: SurveyForm): string {
  const options = filledOptionsOf(form);
  const all = [form.question, ...options];
  if (!form.question.trim()) return 'Ask a question first';
  if (form.answer_type !== 'text' && options.length < 2) return 'Give people at least 2 options';
  if (new Set(options.map((option) => option.toLowerCase())).size < options.length)
    return 'Two of the options are the same';
  if (
    excessLengthText(form.question, MAX_QUESTION_LENGTH) ||
    options.some((option) => excessLengthText(option, MAX_OPTION_LENGTH))
  )
    return 'Keep it shorter: one of the texts is too long';
  return all.some(containsLink) ? 'Questions and options can’t hold links' : '';
}

/** Returns the database row; without a duration the survey runs until it is paused. */
export function toSurveyRow(form: SurveyForm, now: number) {
  const days = parseWholeNumber(form.days);
  return {
    question: form.question.trim(),
    answer_type: form.answer_type,
    options: filledOptionsOf(form),
    reward_xp: Math.min(50, Math.max(0, parseWholeNumber(form.xp))),
    expires_at: days > 0 ? new Date(now + days * DAY_MS).toISOString() : null,
  };
}
