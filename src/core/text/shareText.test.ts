import { buildShareText, eventShareUrl } from './shareText';
import { GENDER_STYLES, STYLES, stylesForGender, transform } from './writingStyles';

const link = (id?: string) => `Tap to see who's going 👉 ${eventShareUrl(id)}`;

test.each<[string, object, string[]]>([
  ['no details', {}, ['🎉 "A Yolv" on Dav Orozo', '🆓 FREE entry', '', link()]],
  [
    'all details',
    {
      id: 'e1',
      title: 'Jazz',
      event_date: '2026-03-07',
      event_time: '18:00',
      venue_name: 'Orbit',
      city: 'Joburg',
      price: '150',
      here_count: 3,
      going: 12,
    },
    [
      '🎉 "Jazz" on Dav Orozo',
      '📅 Sat, 07 Mar · 18:00',
      '📍 Orbit',
      '🔥 3 already there  ·  ✅ 12 locked in',
      '',
      link('e1'),
    ],
  ],
  [
    'a cancelled status and no attendees',
    { price: 'free', status: 'cancelled', event_date: 'soon', here_count: 0, touchdown_count: 5 },
    ['🎉 "A Yolv" on Dav Orozo', '🚫 Called off', '🆓 FREE entry', '', link()],
  ],
])('builds the share text for an event with %s', (_, event, expectedLines) =>
  expect(buildShareText(event).split('\n')).toEqual(expectedLines),
);

test('links to the web app or to the preview server', () => {
  expect(eventShareUrl('e1')).toMatch(/\/\?event=e1$/);
  expect(eventShareUrl('e1', { ogMetaBase: 'https://og.example/' })).toBe(
    'https://og.example/og-meta/event/e1',
  );
});

test.each([
  ['Hi 5', 'bold', '𝐇𝐢 𝟓'],
  ['Hi 5', 'italic', '𝐻𝑖 5'],
  ['he', 'italic', 'ℎ𝑒'],
  ['Be Good', 'script', 'ℬℯ 𝒢ℴℴ𝒹'],
  ['CZa', 'fraktur', 'ℭℨ𝔞'],
  ['NZ 9', 'doubleStruck', 'ℕℤ 𝟡'],
  ['a b', 'underline', 'a̲ b̲'],
  ['🎉a', 'strike', '🎉̶a̶'],
  ['Aa 019', 'circled', 'Ⓐⓐ ⓪①⑨'],
  ['Aa 0', 'fullwidth', 'Ａａ ０'],
  ['Sax 1', 'smallCaps', 'sᴀx 1'],
  ['Hi', 'constructor', 'Hi'],
  [null, 'bold', ''],
])('transform(%j, %s) is %s', (text, style, styled) => expect(transform(text, style)).toBe(styled));

test('offers fifteen valid styles per gender', () => {
  for (const keys of Object.values(GENDER_STYLES)) {
    expect(new Set(keys).size).toBe(15);
    expect(keys.every((key) => key in STYLES && key !== 'normal')).toBe(true);
  }
  expect(stylesForGender('non binary')[0]).toEqual({ key: 'doubleStruck', label: 'Outline' });
  expect(stylesForGender('non_binary')).toEqual(stylesForGender('male'));
});

test.each([
  ['a 1', 'a̶ 1̶'],
  ['🇿🇦!', '🇿🇦̶!̶'],
  ['👋🏾', '👋🏾̶'],
  ['👩🏾‍🚀❤️', '👩🏾‍🚀̶❤️̶'],
])('strikes through whole characters in %s', (text, struck) =>
  expect(transform(text, 'strike')).toBe(struck),
);
