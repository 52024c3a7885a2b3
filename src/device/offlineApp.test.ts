/**
 * Runs `cacheApp` against a simulated server and browser cache, both plain maps. A release fills
 * `served`, `cacheApp` copies it into `box`, and the tests compare what `box` then holds. The
 * cache carries over from the first test to the second.
 */
const SITE = 'https://zuzez.example';
const page = (...names: string[]) => `<meta name="kept" content="${names.join(' ')}">`;

/** Files on the simulated server, by path. */
const served = new Map<string, string>();
/** The simulated browser cache. */
const box = new Map<string, Response>();
/**
 * Records the listeners added to `document`, so that a test can call them itself.
 */
const look = jest.fn();

// The tests import `cacheApp` dynamically, after this has run, so its modules load with these
// globals in place.
beforeAll(() => {
  const nothing = { register: async () => ({}), ready: Promise.resolve() };
  Object.assign(globalThis, {
    __DEV__: false,
    navigator: { onLine: true, serviceWorker: nothing },
    addEventListener() {},
    document: { scripts: [], addEventListener: look },
    caches: {
      open: async () => ({
        keys: async () => [...box.keys()].map((name) => ({ url: SITE + name })),
        put: async (name: string, response: Response) => void box.set(name, response),
        delete: async (name: string) => box.delete(name),
      }),
    },
    // Like many hosts, respond to missing files with the start page.
    fetch: async (name: string) => {
      // A missing file thus arrives with status 200 but as HTML, which `fetchAppFile` rejects for
      // every path except `/`.
      const type = served.has(name) && name !== '/' ? 'text/javascript' : 'text/html';
      return new Response(served.get(name) ?? served.get('/'), { headers: { 'content-type': type } });
    },
  });
});

test('an open page keeps its cached files after a release', async () => {
  const { cacheApp } = await import('./offlineApp.web');
  const release = (name: string) => {
    served.clear();
    served.set('/', page(name)).set(name, name);
  };
  release('/old.js');
  await cacheApp();
  release('/new.js');
  const setHidden = (hidden: boolean) => {
    Object.assign(document, { hidden });
    for (const [, listener] of look.mock.calls) listener();
  };
  setHidden(true);
  // Ten minutes pass while hidden, far beyond the 20 seconds that `onResume` requires. Another
  // cache update now would delete `/old.js`.
  const clock = jest.spyOn(Date, 'now').mockReturnValue(Date.now() + 600_000);
  setHidden(false);
  clock.mockRestore();
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect([...box.keys()]).toContain('/old.js');
});

test('replaces the cached version only when the new one is complete', async () => {
  const { cacheApp } = await import('./offlineApp.web');
  const release = async (names: string[], missing = '') => {
    served.clear();
    served.set('/', page(...names));
    for (const name of names) if (name !== missing) served.set(name, name);
    await cacheApp();
    return { files: [...box.keys()].sort(), page: await box.get('/')?.clone().text() };
  };
  const first = { files: ['/', '/a1.js', '/b1.js'], page: page('/a1.js', '/b1.js') };
  expect(await release(['/a1.js', '/b1.js'])).toEqual(first);
  // `/a2.js` may already be stored when `/c2.js` fails, so the old files must be present but
  // needn't be the only ones.
  const incomplete = await release(['/a2.js', '/b1.js', '/c2.js'], '/c2.js');
  expect(incomplete.page).toBe(first.page);
  expect(incomplete.files).toEqual(expect.arrayContaining(first.files));
  expect(await release(['/a2.js', '/b1.js', '/c2.js'])).toEqual({
    files: ['/', '/a2.js', '/b1.js', '/c2.js'],
    page: page('/a2.js', '/b1.js', '/c2.js'),
  });
});
