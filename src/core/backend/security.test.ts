/*
 * Checks link opening, text cleaning, filter building, call limiting, validation and masking by
 * comparing results with literal expectations. Links go to a mocked opener and confirmations to a
 * recording handler, so a test can see what was opened and whether a question came first. The
 * clock is faked and moved by hand, which makes the timing results exact. Throttle, write and
 * rate-limit state lives across calls under a key, so those tests use separate keys.
 */
import { setConfirmHandler } from '../confirm';
import { genderKey } from '../text/gender';
import { maskSecrets } from '../text/mask';
import { openUrl } from '../text/openUrl';
import { anyColumnContains, inList } from './filters';
import { SecurityService as Security, safeOpenExternal, sanitizeSearch } from './security';

// Jest hoists this above the imports, so the security module receives the stub as well.
jest.mock('../text/openUrl', () => ({
  openUrl: jest.fn(async () => {}),
  canOpenUrl: async () => true,
}));

const opened = openUrl as jest.Mock;
let asked: string[];

beforeEach(() => {
  jest.useFakeTimers({ now: 1_000_000 });
  jest.spyOn(console, 'warn').mockImplementation(() => {});
  // Clears recorded calls but keeps the async stub; without it, the exact call counts below would
  // include earlier tests.
  opened.mockClear();
  asked = [];
  // Approves unless the message contains "declined", which is how the declined.example row is
  // asked about yet stays unopened.
  setConfirmHandler(async ({ message }) => {
    asked.push(message?.split('\n')[2] ?? '');
    return !message?.includes('declined');
  });
});
afterEach(() => jest.useRealTimers());

test.each([
  ['https://a.co.za/x', 'https://a.co.za/x', true],
  ['a.co.za', null, false],
  ['//evil.example', 'https://evil.example', true],
  ['/\\evil.example', 'https:/\\evil.example', true],
  ['https://declined.example', null, true],
  ['whatsapp://send?text=hi', 'whatsapp://send?text=hi', false],
  ['tel:0115550101', 'tel:0115550101', false],
  ['/event/1', '/event/1', false],
  ['javascript:alert(1)', null, false],
  [' JavaScript:alert(1)', null, false],
  ['file:///etc/passwd', null, false],
  ['', null, false],
])('safeOpenURL(%j) opens %j', async (address, target, question) => {
  expect(await Security.safeOpenURL(address)).toBe(target !== null);
  // Flattening the argument lists also proves that an accepted address is opened exactly once.
  expect(opened.mock.calls.flat()).toEqual(target ? [target] : []);
  expect(asked.length > 0).toBe(question);
});

test('safeOpenExternal adds https, blocks other schemes and needs a confirmation', async () => {
  expect(await safeOpenExternal(' tickets.example ')).toBe(true);
  expect(opened).toHaveBeenCalledWith('https://tickets.example');
  expect(await safeOpenExternal('javascript:alert(1)')).toBe(false);
  // With no handler the confirmation counts as refused, so the call total stays at the one from
  // tickets.example.
  setConfirmHandler(null);
  expect(await safeOpenExternal('https://tickets.example')).toBe(false);
  expect(opened).toHaveBeenCalledTimes(1);
});

// Removing the inner part can join a new match: "javajavascript:script:x" becomes "javascript:x",
// which must go too, leaving "x". Handler-like text outside a tag, such as "one=1", stays.
test.each([
  ['Hi <img src=x onerror=alert(1)> <b onclick="go()">you</b>', 'Hi  <b >you</b>'],
  ['money=500 and one=1', 'money=500 and one=1'],
  ['a<script>x()</script>b<svg/onload=x()></svg>c', 'abc'],
  ['<scr<script>a</script>ipt>x</script>', ''],
  ['java script: javajavascript:script:x', 'java script: x'],
  ['<img>', '<img>'],
])('sanitizeContent(%j)', (text, clean) => expect(Security.sanitizeContent(text)).toBe(clean));

test.each([
  ['jazz, (live) 50%', 'jazz live 50'],
  ['a_b*c\\d:e', 'a b c d e'],
  ['%,()', ''],
  [null, ''],
  ['x'.repeat(100), 'x'.repeat(80)],
])('sanitizeSearch(%j)', (text, clean) => expect(sanitizeSearch(text)).toBe(clean));

test('escapes typed text in filters', () => {
  expect(inList(['a,b', 'say "hi"', 'c\\'])).toBe('("a,b","say \\"hi\\"","c\\\\")');
  // A typed % gets a backslash for the pattern, doubled for the quoted value. The * and ’ each
  // become _, which matches one character.
  expect(anyColumnContains(['title', 'city'], '50%_*’')).toBe(
    'title.ilike."%50\\\\%\\\\___%",city.ilike."%50\\\\%\\\\___%"',
  );
});

test("isThrottled: rejected calls don't extend the interval", () => {
  const at = (ms: number) => {
    jest.setSystemTime(1_000_000 + ms);
    return Security.isThrottled('tap');
  };
  // 2001 passes because it is measured from the accepted call at 0, not the rejected one at 1999;
  // 2002 is then 1 ms after an accepted call.
  expect([at(0), at(1999), at(2001), at(2002)]).toEqual([false, true, false, true]);
});

test('once: joins repeated writes and runs new values in order', async () => {
  const order: string[] = [];
  const write = (name: string, result: unknown) => async () => {
    order.push(name);
    // Yields midway, so overlapping writes would show up as interleaved names in the order list.
    await null;
    order.push(`${name} done`);
    return result;
  };
  // The three calls start without awaiting: the repeat shares the pending result "A", while the
  // changed value waits for "on done".
  const first = Security.once('vibe', true, 1000, write('on', 'A'));
  const repeated = Security.once('vibe', true, 1000, write('again', 'B'));
  const removed = Security.once('vibe', false, 1000, write('off', 'C'));
  expect(await Promise.all([first, repeated, removed])).toEqual(['A', 'A', 'C']);
  expect(await Security.once('vibe', false, 1000, write('off again', 'D'))).toBe('C');
  expect(await Security.once('vibe', true, 1000, write('on anew', false))).toBe(false);
  // A false result is not kept, so the same value runs again inside the interval.
  expect(await Security.once('vibe', true, 1000, write('retry', 'E'))).toBe('E');
  expect(order.filter((name) => !name.endsWith('done'))).toEqual(['on', 'off', 'on anew', 'retry']);
  expect(order.slice(0, 4)).toEqual(['on', 'on done', 'off', 'off done']);
});

test('rateLimitCheck refuses the eleventh call within a minute', () => {
  const calls = Array.from({ length: 10 }, () => Security.rateLimitCheck('mail'));
  expect(calls.every(({ allowed }) => allowed)).toBe(true);
  // 60 s minus 18.5 s leaves 41.5 s, reported rounded up as 42.
  jest.advanceTimersByTime(18_500);
  expect(Security.rateLimitCheck('mail')).toEqual({
    allowed: false,
    message: 'Too many requests. Wait 42s before trying again.',
  });
  jest.advanceTimersByTime(41_501);
  expect(Security.rateLimitCheck('mail').allowed).toBe(true);
  // Uses up the allowance, so the next call passes only because the clock moved back two hours.
  while (Security.rateLimitCheck('mail').allowed);
  jest.setSystemTime(Date.now() - 7_200_000);
  expect(Security.rateLimitCheck('mail').allowed).toBe(true);
});

// toBe is exact, so summed fractions must land on 0.9 without rounding residue.
test.each([
  ['HELLO THERE!!! COME NOW!!!', 0.4],
  [`sooooooo ${'http://a.b '.repeat(4)}`, 0.9],
  ['SOOOOOOOO LOUD', 0.6],
  ['🎉'.repeat(12), 0.4],
  ['see you there', 0],
])('spamScore(%j) is %d', (text, score) => expect(Security.spamScore(text)).toBe(score));

// Shouting with repeated marks passes alone, but counts as spam alongside a phone number or web
// address.
test.each([
  ['HAPPY NEW YEAR 2027!!!!!!!', false],
  ['CHEAP TICKETS!!!!!!! 082 555 1234', true],
  ['WINNNNNNNN AT WWW.A.B', true],
])('isSpam(%j) is %p', (text, spam) => expect(Security.isSpam(text)).toBe(spam));

// Calls are wrapped in functions so that a throwing validator runs inside the try below, not while
// the table is built.
test.each<[() => unknown, unknown]>([
  [() => Security.validatePrice(12.5), '12.50'],
  [() => Security.validatePrice(''), 'FREE'],
  [() => Security.validatePrice(-1), 'Price must be a positive number or FREE.'],
  [() => Security.validatePrice('100001'), 'Price seems unreasonably high — check the value.'],
  [() => Security.validateTextInput(' a ', { field: 'Name', minLen: 2 }), 'Name is too short (min 2 chars).'],
  [() => Security.validateUrl(' '), null],
  [() => Security.validateUrl('ftp://x', { field: 'Link' }), 'Link is not a valid URL.'],
  [() => Security.maskEmail('ab@x.co'), '*@x.co'],
  [() => Security.maskEmail('thandi@x.co'), 'th***@x.co'],
  [() => Security.redactObject({ author_id: 1, title: 'x' }), { author_id: '[REDACTED]', title: 'x' }],
  [() => Security.sanitizePayload({ a: { constructor: 1, b: [2] } }), { a: { b: [2] } }],
])('%s', (run, expected) => {
  let result: unknown;
  try {
    result = run();
  } catch (error) {
    result = (error as Error).message;
  }
  expect(result).toEqual(expected);
});

test('masks secrets in logged text', () => {
  const jwt = `eyJ${'a'.repeat(30)}.b-c_d`;
  // The final pk_live_1 stays because its tail is too short to count as a key.
  expect(
    maskSecrets(`thandi.m@mail.co.za ${jwt} sb-${'x1'.repeat(12)} pk_live_${'k'.repeat(24)} pk_live_1`),
  ).toBe('[EMAIL] [JWT] [TOKEN] [KEY] pk_live_1');
});

// "Woman" contains "man", so a plain substring test would pick the wrong key.
test.each([
  ['Man', 'male'],
  ['male', 'male'],
  ['Woman', 'female'],
  ['Non-binary', 'non_binary'],
  ['non binary', 'non_binary'],
  ['nonbinary', 'non_binary'],
  ['Other', null],
  ['Prefer not to say', null],
  [null, null],
])('genderKey(%j) is %j', (stored, key) => expect(genderKey(stored)).toBe(key));
