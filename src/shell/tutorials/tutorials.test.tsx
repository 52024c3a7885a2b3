/*
 * Tests the tutorial table, the stored progress and the automatic welcome tutorial through the
 * real provider and hook. Each test starts with an empty storage key and fake timers, mounts both
 * with `start`, then moves the clock and reads the current context value. Progress is seeded
 * before mounting, because the provider reads it only once.
 */
import Feather from '@expo/vector-icons/Feather';
import { act, renderHook } from '@testing-library/react-native';
import { storage } from '../../core/store/storage';
import { closeScreen, openScreen, registerScreens } from '../screens';
import { TutorialProvider, useTutorial } from './TutorialProvider';
import { TUTORIAL_CATEGORIES, tutorialsForFeatures } from './tutorials';
import { useWelcomeTutorial } from './useWelcomeTutorial';

const KEY = '@zuzez_tutorials_done_v1';
const flags = globalThis as { __E2E__?: boolean };

beforeEach(async () => {
  jest.useFakeTimers();
  await storage.remove(KEY);
});
afterEach(() => {
  jest.restoreAllMocks();
  jest.useRealTimers();
  // The flag is global and would otherwise keep the welcome tutorial closed in later tests.
  delete flags.__E2E__;
});

/**
 * Mounts the welcome hook inside the provider. `isLinked` makes it wait for a linked event until
 * `arrive` is called; `now` reads the latest render, so its result shouldn't be kept across steps.
 */
async function start(isLinked = false) {
  const { result, rerender } = renderHook(
    ({ isAwaited }: { isAwaited: boolean }) => {
      useWelcomeTutorial(isAwaited);
      return useTutorial();
    },
    { wrapper: TutorialProvider, initialProps: { isAwaited: isLinked } },
  );
  // Lets the read of the stored progress finish, so that tests begin with a ready provider.
  await act(async () => {});
  const later = (ms: number) => act(async () => void (await jest.advanceTimersByTimeAsync(ms)));
  return { now: () => result.current, later, arrive: () => rerender({ isAwaited: false }) };
}

test('contains all tutorials with unique ids and valid icons', () => {
  const all = tutorialsForFeatures(() => true);
  // Compares the count with the number of distinct ids, so a duplicate id fails as well as a
  // missing tutorial. Both numbers, and the 84 steps below, change whenever the table does.
  expect([all.length, new Set(all.map(({ id }) => id)).size]).toEqual([25, 25]);
  const steps = all.flatMap((tutorial) => tutorial.steps);
  expect(steps).toHaveLength(84);
  const icons = [...all, ...steps].map(({ icon }) => icon);
  expect(icons.filter((icon) => !(icon in Feather.glyphMap))).toEqual([]);
  const unlisted = all.filter(
    ({ category }) => ![...TUTORIAL_CATEGORIES, 'Biz Hub & Missions'].includes(category),
  );
  // The only tutorial allowed outside the listed categories. Any other with an unlisted category
  // fails here.
  expect(unlisted.map(({ id }) => id)).toEqual(['your_safety']);
  expect(all.find(({ category }) => category === 'Event Management')?.id).toBe('event_management');
});

test("mentions no features that aren't launched", () => {
  // Turns off just these two features and searches the whole serialized table, so a mention inside
  // a step of another tutorial is found too.
  const text = JSON.stringify(tutorialsForFeatures((name) => !['business', 'pathMap'].includes(name)));
  expect(text).not.toMatch(/Biz Hub|Mission|path map/i);
  expect(text).toContain('Manage Your Event');
});

test('opens the welcome tutorial once, and again after a reset', async () => {
  const { now, later } = await start();
  await later(1100);
  // Nothing is open at 1100 ms and the tutorial is there at 1300 ms, so the delay must end between
  // the two.
  expect(now().activeTutorial).toBeNull();
  await later(200);
  expect(now().activeTutorial).toMatchObject({ tutorial: { id: 'welcome' }, startStep: 0 });
  // The launch is stored on opening, not on completion, so closing the tutorial unfinished doesn't
  // bring it back.
  expect(await storage.getJson(KEY)).toEqual({ completed: [], hasLaunched: true });
  act(() => now().closeTutorial());
  await later(5000);
  expect(now().activeTutorial).toBeNull();
  act(() => now().resetAll());
  expect(await storage.get(KEY)).toBeNull();
  await later(1300);
  expect(now().activeTutorial).toMatchObject({ tutorial: { id: 'welcome' } });
  // The welcome tutorial doesn't replace one that the user has opened meanwhile.
  act(() => now().closeTutorial());
  act(() => now().resetAll());
  // The user's tutorial opens within the delay that the reset has started again.
  await act(async () => void (await now().openTutorial('echoes')));
  await later(1300);
  expect(now().activeTutorial).toMatchObject({ tutorial: { id: 'echoes' } });
});

test('opens a linked event before the welcome tutorial', async () => {
  registerScreens({ event: async () => ({ default: () => null }) });
  const { now, later, arrive } = await start(true);
  // Far longer than the usual delay, to show that waiting for the link holds the tutorial back,
  // not the clock.
  await later(5000);
  expect(now().activeTutorial).toBeNull();
  openScreen('event', { event: { id: 'linked' } as never });
  arrive();
  await later(5000);
  // The link is no longer awaited, but the open event page still holds the tutorial back until it
  // closes.
  expect(now().activeTutorial).toBeNull();
  closeScreen('event');
  await later(1300);
  expect(now().activeTutorial).toMatchObject({ tutorial: { id: 'welcome' } });
});

test('delays the welcome tutorial if an event opens while it loads', async () => {
  let arrive = () => {};
  // Keeps the screen of the tutorial steps loading until `arrive` is called, which leaves time to
  // open an event in between.
  const steps = new Promise<void>((resolve) => (arrive = resolve));
  const Screen = { default: () => null };
  registerScreens({ event: async () => Screen, tutorialSteps: () => steps.then(() => Screen) });
  const { now, later } = await start();
  await later(1300);
  openScreen('event', { event: { id: 'tapped' } as never });
  arrive();
  await later(5000);
  expect(now().activeTutorial).toBeNull();
  closeScreen('event');
  await later(1300);
  expect(now().activeTutorial).toMatchObject({ tutorial: { id: 'welcome' } });
});

test('merges new progress with stored progress that loads late', async () => {
  let arrive = (_: unknown) => {};
  // Replaces only the first read, the provider's own. The read at the end of the test reaches the
  // real storage.
  jest.spyOn(storage, 'getJson').mockReturnValueOnce(new Promise((resolve) => (arrive = resolve)));
  const { now, later } = await start();
  await later(5000);
  // The welcome tutorial stays closed while it is unknown whether it was offered before.
  expect(now().activeTutorial).toBeNull();
  act(() => now().markCompleted('echoes'));
  await act(async () => arrive({ completed: ['welcome', 'profile'], hasLaunched: true }));
  // Stored ids come first and the early one last, and the merged list is also written back.
  expect(now().completed).toEqual(['welcome', 'profile', 'echoes']);
  expect(await storage.getJson(KEY)).toEqual({
    completed: ['welcome', 'profile', 'echoes'],
    hasLaunched: true,
  });
});

// Neither a string in place of the list nor 1 in place of true is converted: they give an empty
// list and false.
test.each([
  ['from an older version', { completed: ['echoes'] }, { completed: ['echoes'], hasLaunched: false }],
  ['without a list', { hasLaunched: true }, { completed: [], hasLaunched: true }],
  ['with invalid types', { completed: 'echoes', hasLaunched: 1 }, { completed: [], hasLaunched: false }],
])('reads stored progress: %s', async (_, stored, expected) => {
  await storage.setJson(KEY, stored);
  expect((await start()).now()).toMatchObject(expected);
});

test('opens tutorials at a step and completes each once', async () => {
  // With `hasLaunched` already stored, the welcome tutorial doesn't open by itself and can't
  // disturb the steps below.
  await storage.setJson(KEY, { completed: [], hasLaunched: true });
  const { now } = await start();
  await act(async () => expect(await now().openTutorial('welcome', 2)).toBe(true));
  await act(async () => expect(await now().openTutorial('nothing')).toBe(false));
  expect(now().activeTutorial).toMatchObject({ tutorial: { id: 'welcome' }, startStep: 2 });
  const setJsonSpy = jest.spyOn(storage, 'setJson');
  act(() => now().markCompleted('welcome'));
  act(() => now().markCompleted('welcome'));
  expect(now().completed).toEqual(['welcome']);
  // The first mark adds an id and writes. The second gets the same progress object back from
  // `addCompleted`, so nothing is written.
  expect(setJsonSpy).toHaveBeenCalledTimes(1);
});

test('opens nothing during automated tests', async () => {
  // Must be set before mounting, because the provider reads it once for its initial state.
  flags.__E2E__ = true;
  const { now, later } = await start();
  await later(5000);
  expect(now()).toMatchObject({ completed: ['welcome'], activeTutorial: null });
});
