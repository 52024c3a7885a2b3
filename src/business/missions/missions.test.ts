import type { AdCampaign } from '../../data/business/businessManager';
import { ctr, rand, roi } from './figures';
import { missionState } from './missionState';

const stored = (more: object) =>
  ({ status: 'active', targeting: { event_phases: ['pre_event'] }, ...more }) as unknown as AdCampaign;

test.each<[string, object, string, RegExp]>([
  ['new', { status: 'draft' }, 'draft', /^Nobody sees it yet\.$/],
  ['running', {}, 'active', /^Shown to everybody until you pause it\.$/],
  ['on its last day', { end_date: '2027-01-08' }, 'active', /until .*8 Jan/],
  ['a day later', { end_date: '2027-01-07' }, 'ended', /^It ran until/],
  ['before its first day', { start_date: '2027-01-09' }, 'active', /^From .*9 Jan until you pause it/],
  ['in no phase', { targeting: {} }, 'active', /choose its Yolv phases/],
  ['taken down', { is_taken_down: true }, 'removed', /moderator/],
  [
    'for some',
    {
      targeting: {
        event_phases: ['pre_event'],
        demographics: { gender: ['Female'], age_min: '18' },
        geographic: { cities: ['Durban'] },
        interests: { food_types: ['SA Braai'] },
        lifestyle: { diet: ['Halaal'] },
      },
    },
    'active',
    /^Shown to women from 18 in Durban who like SA Braai until you pause it\.$/,
  ],
])('a mission %s', (_, more, status, line) => {
  const state = missionState(stored(more), '2027-01-08');
  expect(state.status).toBe(status);
  expect(state.line).toMatch(line);
});

test('figures without a value say so', () => {
  expect([ctr({ impressions: 200, clicks: 7 }), ctr({ impressions: 0, clicks: 0 })]).toEqual(['3.5%', '—']);
  expect([roi(250, 100), roi(0, 100), roi(90, 0)]).toEqual(['150%', '-100%', '—']);
  expect([rand(1250.4), rand(0), rand(null)]).toEqual(['R1\u00a0250', '—', '—']);
});
