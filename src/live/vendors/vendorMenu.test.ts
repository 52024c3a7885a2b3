/*
 * Tests how stored menus become displayable dishes, how vendors are searched and split into
 * columns, and which events show vendors and team scores. The last two tests compare the guest
 * side with the management configuration, so a kind that gains a feature there but stays hidden
 * from guests makes them fail.
 */
import { formatRand } from '../../core/money/testing';
import { EVENT_MGMT_CONFIG, getEventMgmtConfig, programmeConfig } from '../../data/events/eventKinds';
import type { Vendor } from '../../data/events/vendors';
import type { Event } from '../../data/records';
import { canHaveTeamScores, canHaveVendors } from '../sectionAvailability';
import { filterVendors, parseVendorMenu, splitIntoColumns } from './vendorMenu';

// Numeric text is formatted like a number, and other text is kept. The empty string needs its own
// case because `Number('')` is 0 and would otherwise show as "R 0".
test.each([
  [45, 'R 45'],
  ['45', 'R 45'],
  [0, 'R 0'],
  ['R45', 'R45'],
  ['ask us', 'ask us'],
  ['', ''],
  [null, ''],
  [undefined, ''],
])('shows a dish for %p as "%s"', (price, shown) => {
  expect(parseVendorMenu([{ name: 'Kota', price }], formatRand)).toEqual([
    { name: 'Kota', description: '', price: shown, available: true },
  ]);
});

test('ignores invalid menus and entries', () => {
  // The last menu fails entry by entry for different reasons: null, plain text, no name, and a
  // name that isn't text.
  for (const stored of [null, {}, 'Kota', [null, 'Kota', { price: 3 }, { name: { en: 'Kota' } }]])
    expect(parseVendorMenu(stored, formatRand)).toEqual([]);
  expect(parseVendorMenu([{ name: 'Kota', available: false }], formatRand)[0].available).toBe(false);
});

test('finds vendors by name and category', () => {
  const stalls = [
    { name: 'Two Aunties Kota', category: 'Street Food' },
    { name: 'Thread', category: null },
  ] as Vendor[];
  // A blank query finds both vendors, and upper or lower case makes no difference. The null
  // category must not break the search.
  expect(['  ', 'AUNT', 'food', 'polony'].map((typed) => filterVendors(stalls, typed).length)).toEqual([
    2, 1, 1, 0,
  ]);
  expect(splitIntoColumns([1, 2, 3, 4, 5, 6], 5)).toEqual([[1, 2, 3, 4, 5], [6]]);
});

test('shows vendors and teams only for matching categories', () => {
  const of = (category: string | null, ...categories: string[]) =>
    [canHaveVendors, canHaveTeamScores].map((has) => has({ category, categories } as Event));
  expect(of('festival_music')).toEqual([true, false]);
  expect(of('Pop_Up')).toEqual([true, false]);
  expect(of('coding', 'hackathon')).toEqual([false, true]);
  expect(of('fairytale')).toEqual([false, false]);
  expect(of(null)).toEqual([false, false]);
});

const kindsWith = (feature: 'vendors' | 'judge_scores') =>
  Object.keys(EVENT_MGMT_CONFIG).filter((kind) => getEventMgmtConfig(kind).features.includes(feature));
/**
 * The main category is fixed to 'travel', so the result depends on the kind listed in
 * `categories`.
 */
const as = (kind: string) => ({ category: 'travel', categories: [kind] }) as Event;

test('shows vendors to guests wherever the team can add them', () => {
  const kinds = kindsWith('vendors');
  expect(kinds).toContain('camping');
  // Collects the kinds that fail, so a broken test names them. The check above keeps an empty list
  // from passing unnoticed.
  expect(kinds.filter((kind) => !canHaveVendors(as(kind)))).toEqual([]);
});

test('shows the leaderboard to guests wherever the team can score', () => {
  const kinds = kindsWith('judge_scores');
  expect(kinds).toEqual(expect.arrayContaining(['fashion', 'braai', 'wine_tasting']));
  const contests = ['competition', 'gaming_tourney', 'talent', 'dance_battle'];
  const canScore = (event: Event) => programmeConfig(event).features.includes('judge_scores');
  // The categories are part of the compared values, so a failure shows which event it was.
  for (const event of [...kinds, ...contests].map(as))
    expect([event.categories, canScore(event), canHaveTeamScores(event)]).toEqual([
      event.categories,
      true,
      true,
    ]);
  expect(canHaveTeamScores(as('jazz'))).toBe(false);
});
