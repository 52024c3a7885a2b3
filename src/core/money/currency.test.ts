import { leadingNumber } from './amount';
import { CURRENCIES, currencyForCountry } from './currencies';
import { type FormatMoney, formatConvertedPrice, formatPrice, priceLabel } from './currency';
import { formatRand } from './testing';

test.each<[unknown, string, string]>([
  [12.5, 'ZAR', 'R 12.50'],
  [250, 'USD', '$250'],
  [-50, 'KES', '-KSh 50'],
  [0.999, 'ZAR', 'R 1.00'],
  [1234567.5, 'ZAR', 'R 1,234,567.50'],
  [1000, 'XXX', 'R 1,000'],
  ['soon', 'ZAR', 'R 0'],
  ['soon', 'USD', '$0'],
])('formatPrice(%j, %s) is %s', (amount, code, text) => expect(formatPrice(amount, code)).toBe(text));

test.each<[unknown, string]>([
  [null, 'FREE'],
  ['free ', 'FREE'],
  ['0', 'FREE'],
  [' ', 'FREE'],
  [150, 'R 150'],
  ['150', 'R 150'],
  ['R50 at the door', 'R50 at the door'],
  ['{"general":"150","vip":"R300"}', 'From R 150'],
  [{ general: 150, vip: 150 }, 'R 150'],
  ['{"general":"0","vip":""}', 'FREE'],
  ['{"general":"0","vip":"200"}', 'FREE'],
  ['{"general":"","vip":"200"}', 'R 200'],
  ['{"general":"150","other":"2 tables for 10"}', 'R 150'],
  ['{"other":"2 tables"}', 'TICKETS'],
  ['{broken', '{broken'],
])('priceLabel(%j) is %s', (price, label) => expect(priceLabel(price, formatRand)).toBe(label));

test('converts rand amounts for display', () => {
  const dollars: FormatMoney = (amount, options) =>
    formatConvertedPrice(amount, CURRENCIES.USD, 0.055, options);
  expect([dollars(100), dollars(100, { decimals: true }), priceLabel(1000, dollars)]).toEqual([
    '$5.50',
    '$5.50',
    '$55',
  ]);
});

test('currencyForCountry falls back to rand', () => {
  expect(['de', 'SN', 'JP', null].map((country) => currencyForCountry(country).code)).toEqual([
    'EUR',
    'XOF',
    'ZAR',
    'ZAR',
  ]);
});

test.each([
  ['1 000 points', 1000],
  ['7,5', 7.5],
  ['12 goals', 12],
  ['many', null],
])('reads the number at the start of "%s"', (text, number) => expect(leadingNumber(text)).toBe(number));
