import { revenueOf } from './revenue';

test.each([
  [null, 'Free', 'No entry fee'],
  ['0', 'Free', 'No entry fee'],
  ['R150', 'Free', 'No entry fee'],
  ['{not json', 'Free', 'No entry fee'],
  [{ general: '0', vip: '300' }, 'Free', 'No entry fee'],
  ['180', 'R 2,160', '12 × R 180'],
  ['{"general": 150, "vip": 300}', 'R 1,800', '12 × R 150'],
  [{ Presale: '50', Door: '80', other: '10 tables' }, 'R 600', '12 × R 50'],
  [{ general: '', vip: '99.50' }, 'R 1,194', '12 × R 99.50'],
])('twelve guests at %j', (price, value, note) => {
  expect(revenueOf(price, 12)).toEqual({ value, note });
});
