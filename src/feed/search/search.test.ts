import { storage } from '../../core/store/storage';
import { dateFilterToRange } from './dateFilter';
import { aggregateTags } from './hashtags';
import { loadSearchHistory, saveSearch } from './searchHistory';

test.each([
  ['today', '2026-12-23', '2026-12-23 2026-12-23'],
  ['weekend', '2026-12-23', '2026-12-26 2026-12-27'],
  ['weekend', '2026-12-26', '2026-12-26 2026-12-27'],
  ['weekend', '2026-12-27', '2027-01-02 2027-01-03'],
  ['week', '2026-12-28', '2026-12-28 2027-01-04'],
  ['month', '2028-02-10', '2028-02-01 2028-02-29'],
  ['year', '2026-12-23', '2026-01-01 2026-12-31'],
  ['any', '2026-12-23', 'undefined undefined'],
  ['constructor', '2026-12-23', 'undefined undefined'],
])('dateFilterToRange for %s on %s', (value, today, expected) => {
  // Just after midnight, local time.
  const range = dateFilterToRange(value, new Date(`${today}T00:00:01`));
  expect(`${range?.from} ${range?.to}`).toBe(expected);
});

test('counts the hashtags of all texts, ignoring case', () => {
  const tags = aggregateTags(['#Party #party ##x #', null, 'at #café with #Jazz_Night2', '#PARTY']);
  expect(tags.map(({ tag, count }) => `${tag} ${count}`)).toEqual([
    'party 3',
    'x 1',
    'caf 1',
    'jazz_night2 1',
  ]);
  expect(aggregateTags(Array.from({ length: 25 }, (_, index) => `#tag${index}`))).toHaveLength(20);
});

test('saves the last ten searches without duplicates, latest first', async () => {
  await storage.setJson('yolv_search_history', ['rock', 'jazz']);
  expect(await saveSearch(' jazz ')).toEqual(['jazz', 'rock']);
  expect(await saveSearch('Jazz')).toEqual(['Jazz', 'jazz', 'rock']);
  expect(await saveSearch('  ')).toEqual(['Jazz', 'jazz', 'rock']);
  for (let at = 0; at < 9; at++) await saveSearch(`search ${at}`);
  expect(await loadSearchHistory()).toHaveLength(10);
  await storage.set('yolv_search_history', '"not a list"');
  expect(await loadSearchHistory()).toEqual([]);
});
