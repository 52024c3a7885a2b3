/*
 * Runs whole captions through `fillFromText` and compares the resulting form with the summary
 * stored next to each caption. The form is first reduced to lines of "name: value", so one string
 * comparison covers all the fields listed here, and a field that was filled by mistake fails the
 * test too.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { instantAt } from '../../core/time/time';
import { fillFromText } from '../fillFormFromText';
import { EMPTY_FORM } from '../postForm';

/** Flyer captions, each followed by the expected form fields. */
const FLYERS = readFileSync(join(__dirname, 'flyers.txt'), 'utf8')
  .trim()
  .split(/\n=+\n/)
  .map((entry) => entry.split('\n--- understood\n'));
// `fillFromText` isn't given a date here, so the clock is frozen to keep dates without a year
// stable.
beforeAll(() => jest.useFakeTimers({ now: instantAt('2026-10-20', '15:00')! }));
afterAll(() => jest.useRealTimers());

function filledFields(text: string) {
  const form = { ...EMPTY_FORM, ...fillFromText(EMPTY_FORM, text).changes };
  const clock = (hour: number | null, minute: number | null) => `${hour}:${String(minute).padStart(2, '0')}`;
  // Form prices are strings, so "0" passes this filter and shows as free, while an empty price is
  // dropped.
  const prices = [
    { name: 'general', price: form.entryPrice },
    { name: 'VIP', price: form.vipPrice },
    { name: 'VVIP', price: form.vvipPrice },
    ...form.extraTiers,
  ].filter(({ price }) => price);
  // The order of these keys must match the order of the lines in flyers.txt.
  const fields: Record<string, unknown[]> = {
    title: [form.title],
    when: [
      form.pickedDate,
      form.timeSet && clock(form.pickedHour, form.pickedMinute),
      form.endDate,
      form.endTimeSet && clock(form.endHour, form.endMinute),
    ],
    venue: [form.address],
    city: [form.city],
    prices: prices.map(({ name, price }) => (price === '0' ? 'free' : `${name} R${price}`)),
    capacity: [form.capacity],
    ages: [form.ageMin, form.ageMax],
    contact: [form.contactPhone, form.contactEmail],
    tickets: [form.ticketUrl],
  };
  return Object.entries(fields)
    .map(([name, values]) => [name, values.filter(Boolean).join(' · ')])
    .filter(([, value]) => value)
    .map(([name, value]) => `${name}: ${value}`)
    .join('\n');
}

test.each(FLYERS.map(([text, fields]) => [text.split('\n')[0], text, fields]))(
  'fills the form from the flyer "%s"',
  (_, text, fields) => expect(filledFields(text)).toBe(fields),
);
