import { execFileSync } from 'node:child_process';
import type { Browser, Page } from 'playwright-core';
import { binPath } from '../scripts/app-build';
import { synth } from '../src/device/synth';

/**
 * A page with only the app's players: `draw([props, …])` renders them, `ended` lists the players that
 * finished.
 */
const PLAYER_PAGE = `
  import { flushSync } from 'react-dom';
  import { createRoot } from 'react-dom/client';
  import { audioState } from './src/ui/media/audioState';
  import { InlinePlayer } from './src/ui/media/InlinePlayer';
  import { createPlayer } from './src/ui/media/player';
  const root = createRoot(document.body.appendChild(document.createElement('div')));
  const shared = createPlayer();
  const ended = [];
  const draw = (players) => flushSync(() => root.render(players.map(({ id, isShared, ...props }) =>
    <div key={id} id={id} style={{ position: 'relative', width: 90, height: 160 }}>
      <InlinePlayer playing loop fit="cover" player={isShared ? shared : undefined} onLoading={() => {}}
        onEnd={() => ended.push(id)} {...props} />
    </div>)));
  /** Returns each video's furthest position, and where it restarted after a jump back. */
  const watch = async (ms) => {
    const places = {};
    for (const until = performance.now() + ms; performance.now() < until; await new Promise(requestAnimationFrame))
      for (const video of document.querySelectorAll('video')) {
        const { id } = video.closest('[id]');
        const { last, first } = places[id] ?? { last: 0, first: null };
        const at = video.currentTime;
        places[id] = { last: Math.max(last, at), first: first ?? (at < last - 0.3 ? at : null) };
      }
    return places;
  };
  Object.assign(window, { audioState, shared, ended, draw, watch });
`;

const { kept } = globalThis as unknown as { kept: { browser(): Promise<Browser> } };
const createClip = (seconds: number) =>
  synth({ sampleRate: 8000, voices: [{ f0: 220, dur: seconds, gain: 0.1 }] });
const LONG_CLIP = createClip(20);
const OTHER_CLIP = createClip(21);
let script: string;
let page: Page;
// Timers can be late on a busy machine; a real error fails twice.
jest.retryTimes(1, { logErrorsBeforeRetry: true });

beforeAll(() => {
  script = execFileSync(
    binPath('esbuild'),
    [
      '--bundle',
      '--loader=tsx',
      '--jsx=automatic',
      '--resolve-extensions=.web.tsx,.web.ts,.tsx,.ts,.js',
      '--alias:react-native=react-native-web',
      '--define:process.env.NODE_ENV="production"',
    ],
    { input: PLAYER_PAGE, encoding: 'utf8' },
  );
});
beforeEach(async () => {
  page = await (await kept.browser()).newPage();
  await page.addScriptTag({ content: script });
});
afterEach(() => page.close());

const renderPlayers = (...players: Record<string, unknown>[]) =>
  page.evaluate((playerProps) => (window as any).draw(playerProps), players);

/** Waits until exactly these players play, such as "feed loud, tile silent". */
const waitForPlayback = (expected: string) =>
  page.waitForFunction(
    (expectedPlayers) =>
      expectedPlayers ===
      [...document.querySelectorAll('video')]
        .filter((video) => !video.paused && video.currentTime > 0)
        .map((video) => `${video.closest('[id]')!.id} ${video.muted ? 'silent' : 'loud'}`)
        .join(', '),
    expected,
  );

test('plays one sound at a time and resumes the previous player', async () => {
  const feed = { id: 'feed', source: LONG_CLIP, muted: false };
  const tile = { id: 'tile', source: LONG_CLIP, isDecoration: true };
  await renderPlayers(feed, tile);
  await waitForPlayback('feed loud, tile silent');
  await renderPlayers(feed, tile, { id: 'story', source: LONG_CLIP, muted: false });
  await waitForPlayback('tile silent, story loud');
  await renderPlayers(feed, tile);
  await waitForPlayback('feed loud, tile silent');
});

test('hands a player over between pages without interrupting it', async () => {
  await page.evaluate(() => (window as any).audioState.setMuted(false));
  await renderPlayers({ id: 'first', source: LONG_CLIP, isShared: true });
  await waitForPlayback('first loud');
  await page.evaluate(() => {
    (window as any).element = document.querySelector('video');
    (window as any).shared.seek(12);
  });
  await renderPlayers({ id: 'first', source: LONG_CLIP, isShared: true, playing: false });
  await waitForPlayback('');
  await renderPlayers({ id: 'first', source: LONG_CLIP, isShared: true });
  await waitForPlayback('first loud');
  const at = () => page.evaluate(() => (window as any).shared.position);
  expect(await at()).toBeGreaterThanOrEqual(12);
  await renderPlayers({ id: 'second', source: OTHER_CLIP, isShared: true });
  await waitForPlayback('second loud');
  expect(await at()).toBeLessThan(12);
  expect(
    await page.evaluate(
      () =>
        document.querySelectorAll('video').length === 1 &&
        document.querySelector('#second video') === (window as any).element,
    ),
  ).toBe(true);
});

test('ends a clip on time at every speed, and loops only on request', async () => {
  const clip = { start: 0.5, end: 1 };
  const speeds = [0.5, 1, 3];
  await renderPlayers(
    ...speeds.map((speed) => ({ id: `x${speed}`, source: LONG_CLIP, isDecoration: true, clip, speed })),
    { id: 'once', source: LONG_CLIP, isDecoration: true, clip, speed: 3, loop: false },
    { id: 'odd', source: LONG_CLIP, isDecoration: true, clip: { start: 1, end: 1 }, speed: 3 },
  );
  const { once, odd, ...loops } = await page.evaluate(() => (window as any).watch(3500));
  for (const [id, { last, first }] of Object.entries<{ last: number; first: number }>(loops))
    expect([id, Math.abs(last - 1) < 0.1, Math.abs(first - 0.5) < 0.1]).toEqual([id, true, true]);
  expect(Math.abs(once.last - 1)).toBeLessThan(0.1);
  expect(await page.evaluate(() => (window as any).ended)).toEqual(['once']);
  expect(odd.last).toBeGreaterThan(3);
});

test('plays muted when the browser refuses sound, until the user unmutes', async () => {
  await page.evaluate(() => {
    const { play } = HTMLMediaElement.prototype;
    HTMLMediaElement.prototype.play = function () {
      if (this.muted || (window as any).wasTapped) return play.call(this);
      this.pause();
      return Promise.reject(
        new DOMException('play() can only be initiated by a user gesture.', 'NotAllowedError'),
      );
    };
    (window as any).audioState.setMuted(false);
  });
  await renderPlayers({ id: 'reel', source: LONG_CLIP });
  await waitForPlayback('reel silent');
  expect(await page.evaluate(() => (window as any).audioState.isMuted)).toBe(true);
  await page.evaluate(() => {
    (window as any).wasTapped = true;
    (window as any).audioState.setMuted(false);
  });
  await waitForPlayback('reel loud');
});
