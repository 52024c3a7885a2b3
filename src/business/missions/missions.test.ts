/*
 * Covers the displayed state of missions, the business name check, the stats formatting and the
 * conversion and validation of the mission form. The cases are tables or small literals with fixed
 * dates, so the outcome doesn't depend on the day the tests run. Missions are built by `stored`,
 * which starts from one that is running and lets each case change what it is about.
 */
import type { AdCampaign } from '../../data/business/businessManager';
import {
  EMPTY_MISSION_FORM,
  findMissionProblem,
  type MissionForm,
  toMissionForm,
  toMissionRow,
} from './builder/missionForm';
import { clickThroughRate, formatRand, returnOnInvestment } from './formatStats';
import { mentionsBusinessName } from './mentionsBusinessName';
import { missionStateOf } from './missionState';

/**
 * The cast is needed because only a few fields of a campaign are set. Overrides are spread last
 * and replace whole values: a case that passes its own `targeting` must repeat `event_phases`, or
 * it ends up in the "choose its Yolv phases" branch.
 */
const stored = (more: object) =>
  ({
    status: 'active',
    headline: 'Late plates',
    targeting: { event_phases: ['pre_event'] },
    ...more,
  }) as unknown as AdCampaign;

// Each row holds a title, the overrides, the expected status and a pattern for the description. In
// the last row, `lifestyle` is set but must not appear in the sentence: the pattern expects
// "until" directly after "SA Braai".
test.each<[string, object, string, RegExp]>([
  ['new', { status: 'draft' }, 'draft', /^Nobody sees it yet\.$/],
  ['running', {}, 'active', /^Shown to everybody until you pause it\. An event has room for three/],
  ['on its last day', { end_date: '2027-01-08' }, 'active', /until .*8 Jan/],
  ['the day after its last day', { end_date: '2027-01-07' }, 'ended', /^It ran until/],
  ['before its first day', { start_date: '2027-01-09' }, 'active', /^From .*9 Jan until you pause it/],
  ['without event phases', { targeting: {} }, 'active', /choose its Yolv phases/],
  ['without a headline', { headline: ' ', subline: '' }, 'active', /Write a headline/],
  ['hidden by reports', { auto_hidden: true }, 'hidden', /until our team has looked/],
  ['of a newcomer', { stands_last: true }, 'active', /yours come last/],
  ['removed by a moderator', { is_taken_down: true }, 'removed', /moderator/],
  [
    'with a targeted audience',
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
    /^Shown to women from 18 in Durban who like SA Braai until you pause it\./,
  ],
])('returns the status of a mission: %s', (_, more, status, description) => {
  // The dates in the table lie around this moment, 8 January. Noon keeps these cases away from the
  // rule for the hours after midnight, which has its own test.
  const state = missionStateOf(stored(more), new Date('2027-01-08T12:00+02:00'));
  expect(state.status).toBe(status);
  expect(state.description).toMatch(description);
});

test('keeps a mission active until the night of its last day ends', () => {
  const at = (time: string) =>
    missionStateOf(stored({ end_date: '2026-12-31' }), new Date(`2027-01-01T${time}+02:00`)).status;
  // Both times fall on 1 January, one day after the end date. 00:30 still counts as the night of
  // 31 December, 05:30 no longer does.
  expect([at('00:30'), at('05:30')]).toEqual(['active', 'ended']);
});

test('detects whether an ad contains the business name', () => {
  // Neither text contains the name, so the first check fails. The second offer has it in capitals,
  // which must match because case is ignored.
  const offer = { business_name: 'Nomsa’s Fire', headline: 'Late plates', subline: '' };
  expect(mentionsBusinessName(offer)).toBe(false);
  expect(mentionsBusinessName({ ...offer, subline: 'NOMSA’S FIRE · Since 1998' })).toBe(true);
});

test('shows a dash for stats without a value', () => {
  // 7 of 200 is 3.5%. Without impressions there is nothing to divide by, hence the dash.
  expect([
    clickThroughRate({ impressions: 200, clicks: 7 }),
    clickThroughRate({ impressions: 0, clicks: 0 }),
  ]).toEqual(['3.5%', '—']);
  // Earning 250 on 100 spent is a profit of 150%, and earning nothing loses all of it, -100%. With
  // nothing spent, no percentage exists.
  expect([returnOnInvestment(250, 100), returnOnInvestment(0, 100), returnOnInvestment(90, 0)]).toEqual([
    '150%',
    '-100%',
    '—',
  ]);
  // A zero amount shows the dash just like a missing one.
  expect([formatRand(1250.4), formatRand(0), formatRand(null)]).toEqual(['R1,250', '—', '—']);
});

// Each row changes a valid form and names the field that must be reported, or `undefined` if the
// form must pass. An empty `age_max` means no upper limit, so 45 to '' passes while 45 to 18
// fails. The range 13 to 17 is in order and is still rejected.
test.each<[Partial<MissionForm>, string | undefined]>([
  [{ name: ' ' }, 'name'],
  [{ start_date: '2027-01-09', end_date: '2027-01-08' }, 'end_date'],
  [{ headline: 'x'.repeat(201) }, 'headline'],
  [{ cta_url: 'javascript:alert(1)' }, 'cta_url'],
  [{ cta_url: 'none' }, 'cta_url'],
  [{ cta_url: 'zuzez.example/menu' }, undefined],
  [{ budget_total: 'lots' }, 'budget_total'],
  [{ budget_total: '-5' }, 'budget_total'],
  [{ budget_total: 'R1,500' }, undefined],
  [{ targeting: { demographics: { age_min: '45', age_max: '18' } } }, 'targeting'],
  [{ targeting: { demographics: { age_min: '45', age_max: '' } } }, undefined],
  [{ targeting: { demographics: { age_min: '13', age_max: '17' } } }, 'targeting'],
])('rejects a mission with %j because of %s', (changes, field) =>
  expect(findMissionProblem({ ...EMPTY_MISSION_FORM, name: 'Pap night', ...changes })?.field).toBe(field),
);

test('converts a mission form to a row and back', () => {
  // The inputs are deliberately untidy: spaces around the name, a blank button text, a link
  // without a scheme and a budget with currency sign and comma.
  const form = {
    ...EMPTY_MISSION_FORM,
    name: ' Pap night ',
    cta_text: ' ',
    cta_url: 'zuzez.example/menu',
    budget_total: 'R1,500',
    phases: ['post_event'],
    targeting: { demographics: { gender: ['Female'] } },
  };
  // The phases move into `targeting.event_phases` of the row, next to the other targeting.
  const row = toMissionRow(form, 'id', 'shop');
  expect(row).toMatchObject({
    name: 'Pap night',
    cta_text: 'Learn More',
    cta_url: 'https://zuzez.example/menu',
    budget_total: 1500,
    targeting: { event_phases: ['post_event'], demographics: { gender: ['Female'] } },
  });
  // `toMatchObject` ignores additional properties, so this proves that phases and targeting
  // survive the round trip, not that nothing else was added.
  expect(toMissionForm(stored(row), '')).toMatchObject({ phases: form.phases, targeting: form.targeting });
});
