import { MOST, tooLong } from '../../core/text/limits';
import { DAY } from '../../core/time/time';
import { type AnswerType, holdsLink } from '../../data/business/surveys';

/** A question while it is written: numbers as typed. */
export interface SurveyForm {
  question: string;
  answer_type: AnswerType;
  options: string[];
  xp: string;
  days: string;
}

export const EMPTY_SURVEY: SurveyForm = {
  question: '',
  answer_type: 'single',
  options: ['', ''],
  xp: '5',
  days: '14',
};
export const MOST_QUESTION = MOST['surveys.question'];
export const MOST_OPTION = 60;
export const MOST_OPTIONS = 6;

const answersOf = ({ answer_type, options }: SurveyForm) =>
  answer_type === 'text' ? [] : options.map((option) => option.trim()).filter(Boolean);
const wholeNumber = (typed: string) => Number.parseInt(typed, 10) || 0;

/** Why it can't be asked so, if it can't. */
export function faultOf(form: SurveyForm): string {
  const answers = answersOf(form);
  const all = [form.question, ...answers];
  if (!form.question.trim()) return 'Ask a question first';
  if (form.answer_type !== 'text' && answers.length < 2) return 'Give people at least 2 options';
  if (new Set(answers.map((answer) => answer.toLowerCase())).size < answers.length)
    return 'Two of the options are the same';
  if (tooLong(form.question, MOST_QUESTION) || answers.some((answer) => tooLong(answer, MOST_OPTION)))
    return 'Keep it shorter: one of the texts is too long';
  return all.some(holdsLink) ? 'Questions and options can’t hold links' : '';
}

/** As it is stored; without days it runs until it is paused. */
export function rowOf(form: SurveyForm, now: number) {
  const days = wholeNumber(form.days);
  return {
    question: form.question.trim(),
    answer_type: form.answer_type,
    options: answersOf(form),
    reward_xp: Math.min(50, Math.max(0, wholeNumber(form.xp))),
    expires_at: days > 0 ? new Date(now + days * DAY).toISOString() : null,
  };
}
