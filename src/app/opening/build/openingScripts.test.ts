/*
 * Builds the opening's two scripts and runs each in a Node VM context against a hand-made
 * `window`, so the tests need no real browser. `openPage` feeds in prepared backend answers,
 * waits, and returns the HTML appended last together with every logged error. The tests then check
 * which events that HTML contains, once without a user id and once with one.
 */
import { createContext, runInContext } from 'node:vm';
import { buildOpeningScripts } from './openingScripts';

/**
 * The date is one day ahead in UTC, so the event is upcoming whenever the test runs.
 */
const event = (id: string, title: string) => ({
  id,
  title,
  event_date: new Date(Date.now() + 86_400_000).toISOString().slice(0, 10),
  event_time: '19:00',
  venue_name: 'The Yard',
  category: 'jazz',
  status: 'published',
  author_id: 'host',
  going: 3,
  media: ['https://pictures.example/a.jpg'],
  profiles: { id: 'host', username: 'thandi', avatar_url: null },
});

/**
 * `clone` returns the same object and `bodyUsed` stays false, so several readers can take the rows
 * from one answer.
 */
const answer = (rows: unknown) => {
  const response = { ok: true, bodyUsed: false, clone: () => response, json: async () => rows };
  return Promise.resolve(response);
};

/** Simulates the browser functions that the script needs. Returns the rendered HTML. */
async function openPage(script: 'feed' | 'event', userId: string | null) {
  const appendedElements: { innerHTML: string }[] = [];
  const problems: unknown[] = [];
  const box = () => ({
    style: {},
    innerHTML: '',
    remove() {},
    insertAdjacentHTML() {},
    addEventListener() {},
    querySelector: () => box(),
    getBoundingClientRect: () => ({ width: 0 }),
    // Elements appended inside any box land in the same list as those appended to `body`.
    append: (element: { innerHTML: string }) => appendedElements.push(element),
  });
  const page: Record<string, unknown> = {
    innerWidth: 390,
    innerHeight: 2000,
    devicePixelRatio: 2,
    location: { pathname: '/', search: '', hash: '', origin: 'http://localhost' },
    localStorage: { getItem: () => null, setItem() {} },
    matchMedia: () => ({ matches: false, addEventListener() {} }),
    navigator: { userAgent: 'test', language: 'en-ZA' },
    getComputedStyle: () => ({ getPropertyValue: () => '0px' }),
    addEventListener() {},
    // Callbacks passed here never run, so the HTML must appear without an animation frame.
    requestAnimationFrame() {},
    setTimeout,
    performance,
    URL,
    URLSearchParams,
    console: { ...console, error: (...messages: unknown[]) => problems.push(...messages.map(String)) },
    document: {
      documentElement: { style: {} },
      addEventListener() {},
      fonts: [{ family: 'line-icons' }, { family: 'material-icons' }],
      querySelector: (selector: string) => (selector === '#opening' ? null : { content: '' }),
      head: { append() {} },
      createElement: box,
      body: { append: (element: { innerHTML: string }) => appendedElements.push(element) },
    },
    earlyRequests: {
      userId,
      token: 'token',
      responses: {
        events: answer([event('1', 'Rooftop jazz'), event('2', 'Night market')]),
        trending: answer([]),
      },
    },
  };
  // Makes `window.x` and the bare global `x` read the same property.
  page.window = page;
  // `whole` yields self-contained IIFE scripts named `feed.js` and `event.js`; `runInContext`
  // can't run the ES modules of the split build.
  const scripts = await buildOpeningScripts({ EXPO_PUBLIC_BACKEND_URL: '/' }, { whole: true });
  runInContext(scripts.find(({ name }) => name === `${script}.js`)!.text, createContext(page));
  // The answers arrive through promises, so rendering may finish only after the script has
  // returned.
  await new Promise((resolve) => setTimeout(resolve, 500));
  return { text: appendedElements.at(-1)?.innerHTML, problems };
}

const PEOPLE: [string, string | null][] = [
  ['a guest', null],
  ['a member', 'me'],
];

test.each(PEOPLE)('renders only the card in view before the app runs, for %s', async (_, userId) => {
  const { text, problems } = await openPage('feed', userId);
  expect(problems).toEqual([]);
  expect(text).toContain('Rooftop jazz');
  expect(text).toContain('The Yard');
  // Both events are in the answer, so this fails if the feed renders more than its first card.
  expect(text).not.toContain('Night market');
});

test.each(PEOPLE)('renders the linked event before the app runs, for %s', async (_, userId) => {
  const { text, problems } = await openPage('event', userId);
  expect(problems).toEqual([]);
  expect(text).toContain('Rooftop jazz');
  expect(text).toContain('The Yard');
  expect(text).not.toContain('Night market');
});
