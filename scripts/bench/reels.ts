/*
 * Times the reels screen from the opening tap and then through hundreds of flicks. One-shot
 * listeners in the page start the clock at the tap or finger lift, and stop it when a video other
 * than the one then playing is running. Their promise sits in `window.moved`, so a listener has to
 * be armed before each gesture and its result read after it. A frame loop left running in the page
 * collects frame times and the highest number of video elements, while heap size is compared
 * between an early and the last flick.
 */
import type { Page } from 'playwright-core';
import { synth } from '../../src/device/synth';
import { MAX_FRAME_MS } from './scrolling';

/**
 * The insert below adds 15 × 15 = 225 rows, so the flicks don't run out of reels.
 */
const FLICK_COUNT = 200;
/** Memory is compared with its size after this many reels. */
const WARM_UP_FLICK_COUNT = 20;
/** Time spent on each reel. */
const VIEW_MS = 250;
const PLAY_TIMEOUT_MS = 60_000;

/** Adds as many reels as a user watches in an evening. */
export const INSERT_MORE_REELS = `
  insert into reels (user_id, caption, media_url, media_type, thumbnail_url, min_age)
  select user_id, caption || n, regexp_replace(media_url, '[^/]+$', 'clip' || n || '.mp4'), 'video', thumbnail_url, 13
  from (select * from reels order by created_at desc limit 15) r, generate_series(1, 15) n`;

/** Browsers play audio files in `<video>`: this measures the app without the cost of decoding video. */
const CLIP = Buffer.from(
  synth({ sampleRate: 8000, voices: [{ f0: 220, dur: 20, gain: 0.1 }] }).split(',')[1],
  'base64',
);

/**
 * An expression, pasted into larger page scripts. `currentTime > 0` demands that playback has
 * really advanced, since a video can be unpaused while it still waits for data.
 */
const PLAYING_VIDEO_SCRIPT = `[...document.querySelectorAll('video')].find((one) =>
  !one.paused && one.currentTime > 0 && !one.closest('[inert]'))`;

/**
 * Measures the time from the tap on the reels button to the first playing video, then flicks through
 * hundreds.
 */
export async function measureReels(page: Page) {
  await page.route(/clip\d+\.mp4$/, (route) => route.fulfill({ contentType: 'audio/wav', body: CLIP }));
  let requests = 0;
  // Set by the first media request and never reset: only the data requests before it are counted.
  let isMedia = false;
  page.on('request', (request) => {
    const { pathname } = new URL(request.url());
    if (/^\/(storage|images)\//.test(pathname)) isMedia = true;
    if (!isMedia && /^\/rest\//.test(pathname) && request.method() !== 'OPTIONS') requests++;
  });
  const devtools = await page.context().newCDPSession(page);
  // The trailing `0` keeps `evaluate` from waiting for the promise, which settles only after the
  // gesture. The timeout starts with the event, and its late `fail` does nothing once `done` was
  // called.
  const watch = (event: string) =>
    page.evaluate(`window.moved = new Promise((done, fail) => addEventListener('${event}', () => {
      setTimeout(() => fail(new Error('No other reel played')), ${PLAY_TIMEOUT_MS});
      const from = performance.now();
      const was = ${PLAYING_VIDEO_SCRIPT};
      const look = () => {
        const now = ${PLAYING_VIDEO_SCRIPT};
        now && now !== was ? done(performance.now() - from) : requestAnimationFrame(look);
      };
      look();
    }, { capture: true, once: true })); 0`);
  const movedCount = async () => Number(await page.evaluate('window.moved'));
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', y?: number) =>
    devtools.send('Input.dispatchTouchEvent', { type, touchPoints: y === undefined ? [] : [{ x: 200, y }] });
  const memory = async () => {
    await devtools.send('HeapProfiler.collectGarbage');
    // `performance.memory` is rounded and updated only every few minutes.
    return (await devtools.send('Runtime.getHeapUsage')).usedSize;
  };

  await watch('click');
  await page.getByRole('button', { name: 'Reels', exact: true }).click();
  const time = await movedCount();
  const requestsBefore = requests;

  // The first callback has no earlier frame to compare with, so it only sets `last`.
  await page.evaluate(`{
    window.frames = [];
    window.players = 0;
    let last = 0;
    const step = (now) => {
      if (last) frames.push(now - last);
      last = now;
      players = Math.max(players, document.querySelectorAll('video').length);
      requestAnimationFrame(step);
    };
    requestAnimationFrame(step);
  }`);
  const next: number[] = [];
  let before = 0;
  for (let flick = 1; flick <= FLICK_COUNT; flick++) {
    await watch('touchend');
    await touch('touchStart', 600);
    // Six moves, from 570 to 420, at least 10 ms apart: a drag of 180 pixels upwards from 600.
    for (let y = 570; y >= 420; y -= 30) {
      await touch('touchMove', y);
      await page.waitForTimeout(10);
    }
    await touch('touchEnd');
    next.push(await movedCount());
    await page.waitForTimeout(VIEW_MS);
    // Growth is relative to this size: 50 MB here and 55 MB at the end give 10 percent.
    if (flick === WARM_UP_FLICK_COUNT) before = await memory();
  }
  const [frames, players] = (await page.evaluate('[frames, players]')) as [number[], number];
  return {
    time,
    requests: requestsBefore,
    next,
    players,
    growth: (100 * (await memory())) / before - 100,
    smooth: (100 * frames.filter((frame) => frame < MAX_FRAME_MS).length) / frames.length,
  };
}
