import { callRead, callStore, callWrite, isWriteOk } from './requests';
import {
  attemptWithBackoff,
  NOT_WRITTEN,
  resilient,
  resilientRead,
  resilientWrite,
  withRetry,
} from './resilient';

const timeout = { status: 503, message: 'away' };
const refused = { code: '42501', message: 'permission denied for table' };
const missing = { code: 'PGRST204', message: 'no such column' };
const duplicate = { code: '23505', message: 'duplicate key value violates unique constraint' };
const raise = (error: unknown) => () => {
  throw error;
};
const answer = (value: unknown) => () => value;

let waits: number[];

beforeEach(() => {
  waits = [];
  jest.spyOn(Math, 'random').mockReturnValue(0.5);
  jest.spyOn(console, 'error').mockImplementation(() => {});
  jest.spyOn(globalThis, 'setTimeout').mockImplementation(((next: () => void, ms: number) => {
    waits.push(ms);
    queueMicrotask(next);
    return 0;
  }) as never);
});
afterEach(() => jest.restoreAllMocks());

/** Alternatives as [function, expected number of calls]. */
test.each<[string, [() => unknown, number][], object, unknown, number[]]>([
  [
    'the first success',
    [
      [answer('a'), 1],
      [answer('b'), 0],
    ],
    {},
    'a',
    [],
  ],
  [
    'null as a success',
    [
      [answer(null), 1],
      [answer('b'), 0],
    ],
    { fallbackValue: 'f' },
    null,
    [],
  ],
  [
    'a fallback after repeated timeouts',
    [
      [raise(timeout), 3],
      [answer('b'), 1],
    ],
    {},
    'b',
    [360, 660],
  ],
  [
    'a returned fatal error',
    [
      [answer({ error: refused }), 1],
      [answer('b'), 0],
    ],
    { onExhausted: answer('m') },
    { error: refused },
    [],
  ],
  [
    'a thrown fatal error',
    [
      [raise({ status: 404 }), 1],
      [answer('b'), 0],
    ],
    { fallbackValue: 'f' },
    'f',
    [],
  ],
  [
    'a thrown fatal error with onExhausted',
    [
      [raise({ status: 404 }), 1],
      [answer('b'), 0],
    ],
    { onExhausted: answer('m') },
    'm',
    [],
  ],
  [
    'a returned constraint violation',
    [
      [answer({ error: duplicate }), 1],
      [answer('b'), 1],
    ],
    {},
    'b',
    [],
  ],
  [
    'thrown constraint violations',
    [
      [raise(duplicate), 1],
      [raise(duplicate), 1],
    ],
    { fallbackValue: 'f' },
    'f',
    [],
  ],
  [
    'a thrown missing-column error',
    [
      [raise(missing), 1],
      [answer('b'), 1],
    ],
    {},
    'b',
    [],
  ],
  [
    'a returned missing-column error',
    [
      [answer({ error: missing }), 3],
      [answer('b'), 1],
    ],
    {},
    'b',
    [360, 660],
  ],
  [
    'status 500 with a fatal message',
    [[raise({ status: 500, message: 'permission denied' }), 2]],
    { attemptsPerTier: 2, baseMs: 100 },
    null,
    [120],
  ],
  [
    'onExhausted with doubled retry delay',
    [[raise(timeout), 2]],
    { attemptsPerTier: 2, baseMs: 100, onExhausted: raise(timeout), fallbackValue: 'f' },
    'f',
    [120, 240],
  ],
])('resilient handles %s', async (_, alternatives, options, result, expectedWaits) => {
  const runs = alternatives.map(() => 0);
  const tiers = alternatives.map(([alternative], index) => () => {
    runs[index]++;
    return alternative();
  });
  expect(await resilient(tiers, options)).toEqual(result);
  expect(runs).toEqual(alternatives.map(([, count]) => count));
  expect(waits).toEqual(expectedWaits);
});

test('names the operation if it fails without an error', async () => {
  await expect(withRetry(answer(1), { maxAttempts: 0 })).rejects.toThrow('withRetry failed after 0 attempts');
  await expect(attemptWithBackoff(raise(null), 1, 1, 'x:tier6')).rejects.toThrow(
    'x:tier6 failed after 1 attempts',
  );
  expect(await resilientRead(raise(timeout), raise(timeout), raise(timeout))).toEqual([]);
});

test('distinguishes queued writes from lost ones', async () => {
  const enqueue = jest.fn();
  const queued = await resilientWrite(raise(timeout), undefined, enqueue);
  expect([queued, isWriteOk(queued), enqueue.mock.calls.length]).toEqual([{ queued: true }, true, 1]);
  const timeoutResult = await resilientWrite(raise(timeout));
  expect([timeoutResult, timeoutResult === NOT_WRITTEN, isWriteOk(timeoutResult)]).toEqual([
    { queued: true },
    true,
    false,
  ]);
});

test.each<[string, unknown, boolean, unknown]>([
  ['an insert without returned rows', { data: null, error: null, status: 201 }, true, null],
  ['a changed row', { data: [{ id: 1 }], error: null }, true, [{ id: 1 }]],
  ['an update that changed no row', { data: [], error: null }, false, []],
  ['a response with an error', { data: null, error: refused }, false, undefined],
  ['false', false, false, false],
  ['null', null, false, null],
])('callWrite and callRead handle %s', async (_, result, stored, read) => {
  expect(await callWrite('test', async () => result)).toBe(stored);
  expect(await callRead('test', async () => result)).toEqual(read);
});

test('retries alternatives and treats thrown errors as failures', async () => {
  const row = { data: { id: 7 }, error: null };
  expect(await callStore('test', [raise(timeout), answer(row)])).toEqual({ isStored: true, data: { id: 7 } });
  expect(await callRead('test', raise(timeout), { fallback: 'fallback' })).toBe('fallback');
  expect(await callRead('test', [raise(timeout)], { fallback: 'fallback' })).toBe('fallback');
  expect(await callWrite('test', raise(timeout))).toBe(false);
});
