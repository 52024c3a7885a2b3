import { checkEventAge, computeAge, isMinor, profileAge } from '../people/age';
import { canView, filterByViewerAge, normalizeForMatch, rateContent } from './contentRating';

test.each([
  ['C0CAINE plug', 'cocaine plug'],
  ['fuuuuck!!!', 'fuck'],
  ['f*ck   this', 'f ck this'],
  ['M@$$A7 party', 'massat party'],
  [null, ''],
])('normalizeForMatch %s: %s', (text, plain) => expect(normalizeForMatch(text)).toBe(plain));

test.each<[string, number, string[], number]>([
  ['', 13, [], 0],
  ['Cold beer and vodka shots', 16, ['alcohol'], 0.15],
  ['C0CAINE plug', 18, ['hard_drugs'], 0.5],
  ['fuuuuck', 16, ['strong_profanity'], 0.15],
  ['f*ck this', 13, [], 0],
  ['Follow us on TikTok!', 13, [], 0],
  ['Kids welcome! Tik Tok: @jol. Tik-Tok dance-off at 3', 13, [], 0],
  ['Dress to kill. All ages welcome', 13, [], 0],
  ['Crack of dawn run with a police escort', 13, [], 0],
  ['Tik Tok famous, selling tik', 18, ['hard_drugs'], 0.5],
  ['Kill all of them', 18, ['hate'], 0.5],
  ['Tikka masala night', 13, [], 0],
  ['Vegas the musical', 13, [], 0],
  ['Selling tik, ask me', 18, ['hard_drugs'], 0.5],
  ['Two strip clubs', 16, ['mild_sexual'], 0.15],
  ['Christmas crackers', 18, ['hard_drugs'], 0.5],
  ['Weeding the garden', 16, ['soft_drugs'], 0.15],
  ['mutilated', 18, ['graphic_violence'], 0.5],
  ['mutilation', 13, [], 0],
  ['Casino night with vodka and a strip club', 16, ['alcohol', 'mild_sexual', 'gambling'], 0.45],
  ['nude vodka', 18, ['sexual', 'alcohol'], 0.65],
  ['nude heroin vodka weed', 18, ['sexual', 'hard_drugs', 'alcohol', 'soft_drugs'], 1],
])('rateContent "%s": %i', (text, minAge, categories, severity) =>
  expect(rateContent(text)).toEqual({
    minAge,
    mature: minAge >= 16,
    severity,
    categories,
    escalate: minAge === 18,
  }),
);

test('prefers a higher declared age', () => {
  expect(rateContent('', { declaredAgeRestriction: '21' })).toMatchObject({ minAge: 21, mature: true });
  expect(rateContent('vodka', { declaredAgeRestriction: 'none' }).minAge).toBe(16);
});

test("shows items according to the viewer's age", () => {
  const items = [
    { min_age: 16 },
    { min_age: 13 },
    { min_age: 0 },
    { min_age: 18, caption: 'Tea' },
    { body: 'Vodka' },
  ];
  const seenAt = (age: number | null) => filterByViewerAge(items, age).map((item) => items.indexOf(item));
  expect(seenAt(null)).toEqual([1, 2]);
  expect(seenAt(15)).toEqual([1, 2]);
  expect(seenAt(17)).toEqual([0, 1, 2, 4]);
  expect(seenAt(18)).toHaveLength(5);
  expect(filterByViewerAge([{ title: 'Tea', note: 'porn' }], 13, ({ note }) => note)).toEqual([]);
  expect(filterByViewerAge(null as never, 13)).toBeNull();
  expect(canView('18', '18')).toBe(true);
});

const now = new Date(2026, 2, 7);

test.each([
  ['2008-03-07', 18],
  ['2008-03-08', 17],
  ['2027-01-01', null],
  ['1896-03-07', null],
  ['no date', null],
  [null, null],
])('computeAge %s: %s', (born, age) => expect(computeAge(born, now)).toBe(age));

test.each([
  [{ birth_date: '2008-03-07', age: 40 }, 18],
  [{ age: 40, birth_year: 2000 }, 40],
  [{ age: '40', birth_year: 2000 }, 26],
  [{ birth_year: 2026 }, 0],
  [{ birth_year: 1900 }, null],
  [null, null],
])('profileAge %j: %s', (profile, age) => expect(profileAge(profile, now)).toBe(age));

test.each([
  [{ birth_date: '2008-03-07' }, false],
  [{ birth_date: '2008-03-08' }, true],
  [{ birth_year: 2008 }, true], // may turn 18 as late as December
  [{ birth_year: 2007 }, false],
  [{ age: 18, birth_year: 2008 }, false],
  [{}, false],
  [null, false],
])('isMinor %j: %s', (profile, isYoung) => expect(isMinor(profile, now)).toBe(isYoung));

test('rejects users below the age limit and allows an unknown age', () => {
  const event = { age_restriction: 18 };
  expect(checkEventAge({ age: 17 }, event, new Date())).toEqual({
    allowed: false,
    requiredAge: 18,
    userAge: 17,
    reason: 'This Yolv is 18+. Add your birthday on your profile if this is a mistake.',
  });
  expect(checkEventAge({ age: 18 }, event, new Date())).toMatchObject({ allowed: true, reason: null });
  expect(checkEventAge({}, event, new Date())).toEqual({
    allowed: true,
    requiredAge: 18,
    userAge: null,
    unknownAge: true,
  });
  expect(checkEventAge({ age: 9 }, {}, new Date())).toEqual({ allowed: true, requiredAge: 0, userAge: 9 });
});
