/*
 * Checks the survey form's validation, its conversion to a row and the owner's summary line. All
 * cases start from a valid base and override single fields, and time is passed in, so results
 * don't depend on the day of the run.
 */
import type { OwnSurvey } from '../../data/business/surveys';
import { EMPTY_SURVEY_FORM, findSurveyProblem, toSurveyRow } from './surveyForm';
import { surveySummaryOf } from './surveySummary';

const NOW = Date.parse('2026-12-20T10:00:00Z');
/**
 * Outer spaces and an empty option are there on purpose: the base must pass validation and come
 * out trimmed, with two options.
 */
const form = { ...EMPTY_SURVEY_FORM, question: ' Wors or lamb? ', options: ['Wors ', '', 'Lamb'] };

// An empty message means valid. Free text needs no options, and duplicates are found regardless of
// case and outer spaces.
test.each([
  ['', {}],
  ['Ask a question first', { question: '  ' }],
  ['Give people at least 2 options', { options: ['Wors', ' '] }],
  ['', { options: [], answer_type: 'text' as const }],
  ['Two of the options are the same', { options: ['Wors', 'wors '] }],
  ['Questions and options can’t hold links', { options: ['Wors', 'See bit.ly/x'] }],
])('validates a survey: "%s"', (problem, more) => {
  expect(findSurveyProblem({ ...form, ...more })).toBe(problem);
});

test('converts a survey form to a row', () => {
  // 99 XP is capped at 50, and one day ends exactly 24 hours after NOW.
  expect(toSurveyRow({ ...form, xp: '99', days: '1' }, NOW)).toEqual({
    question: 'Wors or lamb?',
    answer_type: 'single',
    options: ['Wors', 'Lamb'],
    reward_xp: 50,
    expires_at: '2026-12-21T10:00:00.000Z',
  });
  // Free text drops the options, empty XP becomes 0, and 0 days means no end.
  expect(toSurveyRow({ ...form, answer_type: 'text', xp: '', days: '0' }, NOW)).toMatchObject({
    options: [],
    reward_xp: 0,
    expires_at: null,
  });
});

test.each<[string, Partial<OwnSurvey>]>([
  ['1 answer · 2 options · +5 XP · ends 26 Dec', { answers: 1, expires_at: '2026-12-26T08:00:00Z' }],
  ['0 answers · free text · PAUSED', { answers: 0, answer_type: 'text', reward_xp: 0, is_active: false }],
  ['7 answers · 2 options · +5 XP · ended 19 Dec', { answers: 7, expires_at: '2026-12-19T08:00:00Z' }],
  ['Results from 10 answers on · 2 options · +5 XP', { answers: null }],
])('summarizes a survey as "%s"', (facts, more) => {
  // Holds just the fields set here, hence the cast. The overrides come last so that they win.
  const survey = {
    options: ['Wors', 'Lamb'],
    answer_type: 'single',
    reward_xp: 5,
    is_active: true,
    is_taken_down: false,
    expires_at: null,
    ...more,
  } as unknown as OwnSurvey;
  expect(surveySummaryOf(survey, new Date(NOW))).toBe(facts);
});
