/*
 * Checks how URL settings are normalized, which features are on before and after the launch, and
 * what is logged for missing settings and uncaught errors. The last two tests change global state,
 * the launch variable and `ErrorUtils`, and put it back in their last lines because other tests
 * share it.
 */
import { feature } from './features';
import { address, replaceLocalhost } from './settings';
import { validateEnv } from './startupGuards';
import { installGlobalErrorHandler, setProductionReporter } from './uncaughtErrors';

test.each([
  ['/', 'https://zuzez.co.za'],
  ['/images/', 'https://zuzez.co.za/images'],
  [' https://a.co.za// ', 'https://a.co.za'],
  [undefined, ''],
])('address(%j) is %j', (value, expected) => expect(address(value, 'https://zuzez.co.za')).toBe(expected));

// The last URL stays unchanged because a colon, a slash or the end must follow the host name.
test.each([
  ['http://localhost:54321', true, 'http://192.168.1.5:54321'],
  ['http://127.0.0.1', true, 'http://192.168.1.5'],
  ['http://localhost:54321', false, 'http://localhost:54321'],
  ['https://localhost.example', true, 'https://localhost.example'],
])('replaceLocalhost(%s) with development %s is %s', (url, development, expected) =>
  expect(replaceLocalhost(url, '192.168.1.5', development)).toBe(expected),
);

test('enables features unless they await their launch', () =>
  expect(['business', 'stories', 'anything'].map(feature)).toEqual([false, true, true]));

test('disables gifts in native apps, even after the launch', () => {
  process.env.EXPO_PUBLIC_LAUNCH = 'everything';
  // The features read the variable once, when their module loads, so a fresh copy has to be loaded
  // after it is set.
  jest.isolateModules(() => {
    const { FEATURES } = require('./features');
    expect(FEATURES).toMatchObject({ business: true, gifting: false });
  });
  delete process.env.EXPO_PUBLIC_LAUNCH;
});

test('logs missing settings, and uncaught errors without secrets', () => {
  const consoleError = jest.spyOn(console, 'error').mockImplementation(() => {});
  validateEnv({ EXPO_PUBLIC_BACKEND_URL: '', EXPO_PUBLIC_BACKEND_KEY: '' });
  expect(consoleError.mock.calls[0][0]).toContain(
    'variables:\n  EXPO_PUBLIC_BACKEND_URL\n  EXPO_PUBLIC_BACKEND_KEY\n\n',
  );

  const { ErrorUtils: platform } = globalThis as any;
  const before = jest.fn();
  let handler: any = before;
  (globalThis as any).ErrorUtils = {
    getGlobalHandler: () => handler,
    setGlobalHandler: (next: unknown) => (handler = next),
  };
  installGlobalErrorHandler();
  // The stack is set by hand so that the logged text doesn't depend on file paths.
  const error = Object.assign(new Error('no mail to a@b.co'), { stack: 'at a@b.co' });
  handler(error, true);
  // The first call is the message from `validateEnv` above.
  expect(consoleError.mock.calls.slice(1)).toEqual([
    ['[Dav Orozo] [FATAL] no mail to [EMAIL]'],
    ['[Stack]', 'at [EMAIL]'],
  ]);
  expect(before).toHaveBeenCalledWith(error, true);

  const reporter = jest.fn(() => {
    throw new Error('no connection');
  });
  setProductionReporter(reporter);
  // `handler` is now a chain: the failing reporter, then the logger, then `before`. The second
  // call of `before` shows that the reporter's exception doesn't break the chain.
  handler(error, true);
  expect(reporter).toHaveBeenCalledWith(error, true);
  expect(before).toHaveBeenCalledTimes(2);
  (globalThis as any).ErrorUtils = platform;
  consoleError.mockRestore();
});
