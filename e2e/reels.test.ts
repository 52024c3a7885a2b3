/*
 * Tests the reels player: playback, swipes, seeking, likes and comments. Before each test the
 * table is emptied and a new author created; `post` then inserts reels and `openReels` opens the
 * player with `clip<number>.mp4` requests answered from generated audio. Most checks go through
 * `waitForPlayback`, which compares the clips now playing and their sound with a text; an empty
 * text means that nothing plays. `post` has to run before the player opens, unless a test is about
 * reels that arrive later.
 */
import type { Page } from 'playwright-core';
import { waitUntil } from '../src/core/backend/testing';
import { synth } from '../src/device/synth';
import { DESKTOP, journey, PHONE } from './journey';

const app = journey();

type Person = Awaited<ReturnType<typeof app.backend.person>>;

/** Browsers play audio files in `<video>`, so the test needs no video file. */
const CLIP = Buffer.from(
  synth({ sampleRate: 8000, voices: [{ f0: 220, dur: 20, gain: 0.1 }] }).split(',')[1],
  'base64',
);

/** After a strong flick, browsers treat a tap as "stop scrolling" for this long. */
const TAP_DELAY_AFTER_FLICK_MS = 900;

/**
 * Owns the reels of the current test. The name starts with "dj" because a test finds the profile
 * button by that prefix, and its random rest keeps authors of different tests apart.
 */
let author: Person;
beforeEach(async () => {
  await app.backend.sql('delete from reels');
  author = await app.backend.person(`dj${Math.random().toString(36).slice(2, 8)}`);
});

/** Creates reels; the first one is the newest. */
async function post(...captions: string[]) {
  const ids: string[] = [];
  // Inserts one after the other, so the ids keep the order of the captions. The index sets both
  // clip and age: "Third" at index 2 gets clip2.mp4 and is two minutes old. Numbering starts at 0
  // again with each call, so a later call adds a reel that is newer than the earlier ones but also
  // uses clip0.
  for (const [at, caption] of captions.entries())
    ids.push(
      await app.backend.insert('reels', {
        user_id: author.id,
        caption,
        media_url: author.file(`clip${at}.mp4`),
        min_age: 13,
        created_at: new Date(Date.now() - at * 60_000),
      }),
    );
  return ids;
}

async function openReels(openOptions: Parameters<typeof app.open>[0] = {}) {
  const page = await app.open(openOptions);
  // Set up before the player opens, so that its first media request is already answered here.
  await page.route(/clip\d+\.mp4$/, (route) => {
    // Browsers seek in media by asking for byte ranges. "bytes=1000-" sends the clip from byte
    // 1000 to its end; without a Range header the answer starts at 0. An end given in the request
    // is ignored.
    const from = Number(/bytes=(\d+)/.exec(route.request().headers().range ?? '')?.[1] ?? 0);
    return route.fulfill({
      status: 206,
      contentType: 'audio/wav',
      headers: { 'content-range': `bytes ${from}-${CLIP.length - 1}/${CLIP.length}` },
      body: CLIP.subarray(from),
    });
  });
  await page.getByRole('button', { name: 'Reels', exact: true }).click();
  return page;
}

/**
 * Matches part of the text: "Reel no 3" would also find "Reel no 33", so captions within a test
 * must not contain each other.
 */
const reel = (page: Page, caption: string) => page.getByRole('article').filter({ hasText: caption });

/** Waits until exactly these videos play, such as "clip0 silent". */
const waitForPlayback = (page: Page, expected: string) =>
  page.waitForFunction(
    (expectedClip) =>
      expectedClip ===
      [...document.querySelectorAll('video')]
        .filter((video) => !video.paused && video.currentTime > 0)
        .map((video) => `${/clip\d+/.exec(video.src)} ${video.muted ? 'silent' : 'loud'}`)
        .join(),
    expected,
  );

/**
 * Swipes vertically around the middle of the phone's screen; a negative distance moves the finger
 * up, to the next reel. For -300 it starts 150 px below the middle and makes five moves of 60 px,
 * ending 150 px above it. The touch events go through the DevTools protocol because Playwright's
 * touchscreen offers taps but no drags.
 */
async function flick(page: Page, by: number) {
  const { width, height } = PHONE.viewport!;
  const devtools = await page.context().newCDPSession(page);
  const send = (type: 'touchStart' | 'touchMove' | 'touchEnd', y?: number) =>
    devtools.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: y === undefined ? [] : [{ x: width / 2, y: height / 2 + y }],
    });
  await send('touchStart', -by / 2);
  for (let step = 1; step <= 5; step++) {
    await send('touchMove', -by / 2 + (by * step) / 5);
    // About one frame per move, so the browser sees a finger in motion and not a single jump.
    await page.waitForTimeout(16);
  }
  await send('touchEnd');
}

test('plays one reel at a time, and keeps the sound on', async () => {
  await post('First', 'Second', 'Third');
  const page = await openReels();
  await waitForPlayback(page, 'clip0 silent');
  await page.getByRole('button', { name: 'Turn sound on' }).click();
  await waitForPlayback(page, 'clip0 loud');
  await flick(page, -300);
  await waitForPlayback(page, 'clip1 loud');
  await flick(page, -300);
  await waitForPlayback(page, 'clip2 loud');
  await flick(page, 300);
  await waitForPlayback(page, 'clip1 loud');
  await page.waitForTimeout(TAP_DELAY_AFTER_FLICK_MS);
  // This tap pauses the reel and the next one resumes it. Without the wait before it, the tap
  // would merely end the scrolling.
  await page.touchscreen.tap(195, 300);
  await waitForPlayback(page, '');

  // A hidden tab unmounts its player, and restores reel and position later.
  await page.touchscreen.tap(195, 300);
  await waitForPlayback(page, 'clip1 loud');
  await page.evaluate(() => {
    // Nine seconds into a 20-second clip is far enough that a restart from 0 can't be mistaken for
    // the restored position.
    for (const video of document.querySelectorAll('video')) if (!video.paused) video.currentTime = 9;
  });
  await page.getByRole('tab', { name: 'Lineup' }).click();
  // Once no video element is left, the position can't simply survive in the old player.
  await page.waitForFunction(() => !document.querySelector('video'));
  await page.getByRole('tab', { name: 'Vuv Uvod' }).click();
  await page.getByRole('button', { name: 'Reels', exact: true }).click();
  await waitForPlayback(page, 'clip1 loud');
  expect(
    await page.evaluate(() => [...document.querySelectorAll('video')].some((v) => v.currentTime >= 9)),
  ).toBe(true);
});

test('returns to the same reel when the system cancels the swipe', async () => {
  await post('First', 'Second');
  const page = await openReels();
  await waitForPlayback(page, 'clip0 silent');
  const devtools = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchCancel', y?: number) =>
    devtools.send('Input.dispatchTouchEvent', { type, touchPoints: y === undefined ? [] : [{ x: 195, y }] });
  const top = async () => (await reel(page, 'First').boundingBox())?.y;
  const before = await top();
  await touch('touchStart', 600);
  // Drags up by 280 px, from 600 to 320, and keeps the finger down. The next check needs the reel
  // to have followed by more than 100 px, so that there is something to return from.
  for (let y = 580; y > 300; y -= 20) await touch('touchMove', y);
  expect(await top()).toBeLessThan(before! - 100);
  await touch('touchCancel');
  // The reel may glide back, so its position is polled until it equals the one before the touch.
  await waitUntil(top, (y) => y === before);
});

test('seeks to the tapped position of the progress bar', async () => {
  await post('Only');
  const page = await openReels();
  await waitForPlayback(page, 'clip0 silent');
  // The element with `scaleX` is the filled part, and its width changes with playback. Its parent
  // spans the whole bar, so positions are measured there. The filter skips bars that aren't
  // visible.
  const progressBar = page.locator('[style*=scaleX]').locator('..').filter({ visible: true }).first();
  const { x, y, width } = (await progressBar.boundingBox())!;
  // Three quarters of 20 seconds is second 15, and the check asks for more than 14. Playback alone
  // can't get there within the timeout of three seconds, so only a seek passes.
  await page.touchscreen.tap(x + 0.75 * width, y);
  const isThere = () => [...document.querySelectorAll('video')].some((v) => v.currentTime > 0.7 * v.duration);
  await page.waitForFunction(isThere, null, { timeout: 3000 });
});

test.each([
  ['finger', PHONE],
  ['mouse', DESKTOP],
])('seeks to where a %s releases the progress bar', async (_, device) => {
  await post('Only');
  const page = await openReels({ device });
  await waitForPlayback(page, 'clip0 silent');
  const progressBar = page.locator('[style*=scaleX]').locator('..').filter({ visible: true }).first();
  const { x, y, width } = (await progressBar.boundingBox())!;
  const devtools = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', at?: number) =>
    devtools.send('Input.dispatchTouchEvent', { type, touchPoints: at === undefined ? [] : [{ x: at, y }] });
  const isMouse = device === DESKTOP;
  // Lets mouse and finger share one drag below; the height stays that of the bar.
  const move = (at: number) => (isMouse ? page.mouse.move(at, y) : touch('touchMove', at));

  // `mouse.down` presses wherever the pointer is, so the pointer has to be on the bar first. A
  // touch brings its own position.
  if (isMouse) await page.mouse.move(x + 0.2 * width, y);
  await (isMouse ? page.mouse.down() : touch('touchStart', x + 0.2 * width));
  await page.waitForTimeout(150);
  // Drags from 20% to nearly 80% of the bar in steps of 2%.
  for (let part = 0.2; part < 0.8; part += 0.02) await move(x + part * width);
  await (isMouse ? page.mouse.up() : touch('touchEnd'));
  await page.waitForTimeout(300);
  const part = await page.evaluate(() => {
    const video = document.querySelector('video')!;
    return video.currentTime / video.duration;
  });
  // More than 13 of the 20 seconds: well beyond the start of the drag at 20%, with some room below
  // the release point.
  expect(part).toBeGreaterThan(0.65);
  // The same drag must not also count as a gesture that opens a profile.
  expect(page.url()).not.toContain('/profile/');
  if (isMouse) return;

  // The system cancels the touch for its own back gesture: the progress bar returns to the reel's position.
  await touch('touchStart', x + 0.6 * width);
  // Drags back to about 10% of the bar. If the cancelled touch still counted as a seek, the bar
  // would stay there; instead it must show more than 65% again.
  for (let part = 0.6; part > 0.1; part -= 0.02) await touch('touchMove', x + part * width);
  await devtools.send('Input.dispatchTouchEvent', { type: 'touchCancel', touchPoints: [] });
  await page.waitForFunction(() => {
    const played = document.querySelector<HTMLElement>('[style*=scaleX]')!;
    return Number(/scaleX\((.+)\)/.exec(played.style.transform)![1]) > 0.65;
  });
});

test('returns to the reel after a guest has signed in to like it', async () => {
  await post('First', 'Second');
  // Creates the account without signing the page in, so the player opens for a guest.
  const { email } = await app.member('zodwa');
  const page = await openReels();
  await waitForPlayback(page, 'clip0 silent');
  await flick(page, -300);
  await waitForPlayback(page, 'clip1 silent');
  const like = (count: string) =>
    reel(page, 'Second')
      .getByRole('button', { name: `Like${count}`, exact: true })
      .click();
  await page.waitForTimeout(TAP_DELAY_AFTER_FLICK_MS);
  await like(', 0');
  const sheet = page.getByRole('dialog');
  await sheet.getByRole('tab', { name: 'Sign in' }).click();
  // This button tells the sign-in form from the sign-up form, so the fields filled next are the
  // right ones.
  await page.getByRole('button', { name: 'Forgot password?' }).waitFor();
  await sheet.getByLabel('Email', { exact: true }).fill(email);
  await sheet.getByLabel('Password', { exact: true }).fill('secret1');
  await sheet.getByRole('button', { name: 'Sign in', exact: true }).click();
  await sheet.waitFor({ state: 'detached' });
  await page.getByRole('button', { name: 'Post a reel' }).waitFor();
  await waitForPlayback(page, 'clip1 silent');
  // The guest's tap just opened the dialog: the count is still 0, and the like has to be given
  // again.
  await like(', 0');
  await reel(page, 'Second').getByRole('button', { name: 'Like, 1', exact: true }).waitFor();
});

test('pauses reels under other pages, and adds new ones without moving the current one', async () => {
  await post('First', 'Second');
  const me = await app.backend.person('viewer');
  const page = await openReels({ as: me });
  await waitForPlayback(page, 'clip0 silent');
  await page.getByRole('button', { name: /^Open profile of dj/ }).click();
  // The profile lies over the player as a dialog, and the reel below it must stop until the dialog
  // closes.
  await waitForPlayback(page, '');
  await page.getByRole('dialog').getByRole('button', { name: 'Close' }).click();
  await waitForPlayback(page, 'clip0 silent');

  await post('Just now');
  // The new reel is inserted above the current one, outside the visible area.
  await page.getByText('Just now').waitFor({ state: 'attached' });
  expect(await reel(page, 'First').isVisible()).toBe(true);
  await waitForPlayback(page, 'clip0 silent');
  await flick(page, 300);
  // Takes the first article outside any `inert` element as the current reel. Text alone wouldn't
  // do, since the new reel is in the page before anyone swipes to it.
  await page.waitForFunction(() =>
    document.querySelector('[role=article]:not([inert] *)')?.textContent?.includes('Just now'),
  );
});

test('opens an old reel by link, then continues with the newest', async () => {
  // Index 33 is the oldest reel, 33 minutes back. The swipe from it must lead to index 0, the
  // newest, although nothing older follows.
  const ids = await post(...Array.from({ length: 34 }, (_, index) => `Reel no ${index}`));
  const page = await app.open({ at: `/?reel=${ids[33]}` });
  await reel(page, 'Reel no 33').waitFor();
  await flick(page, -300);
  await reel(page, 'Reel no 0').waitFor();
});

test('moves one reel per wheel turn or key, with comments next to the video', async () => {
  const [first] = await post('First', 'Second', 'Third', 'Fourth');
  const [typist, ex] = [await app.backend.person('typist'), await app.backend.person('ex')];
  // With this block in place, the comment inserted next must be missing from both the list and the
  // count: hence "Be the first to comment" and "Comments, 0".
  await app.backend.insert('user_blocks', { blocker_id: typist.id, blocked_id: ex.id });
  await app.backend.insert('reel_comments', { reel_id: first, user_id: ex.id, body: 'Unheard' });
  const page = await openReels({ device: DESKTOP, as: typist });
  await waitForPlayback(page, 'clip0 silent');
  await page.getByRole('button', { name: /^Comments/ }).click();
  await page.getByRole('complementary', { name: 'Comments' }).getByText('Be the first to comment').waitFor();
  await page.getByRole('button', { name: 'Comments, 0' }).waitFor();
  await waitForPlayback(page, 'clip0 silent');
  // Scroll next to the video, which covers only part of a wide window.
  await page.mouse.move(860, 400);
  // Five wheel events in a burst stand for one turn of the wheel. They must move on by one reel,
  // to clip1, not by five.
  await Promise.all(Array.from({ length: 5 }, () => page.mouse.wheel(0, 240)));
  await waitForPlayback(page, 'clip1 silent');
  await page.keyboard.press('ArrowDown');
  await waitForPlayback(page, 'clip2 silent');
  await page.keyboard.press('Space');
  await waitForPlayback(page, '');
  await page.keyboard.press('Space');

  // Arrow keys still work when a button next to the video has the focus.
  await page.getByRole('button', { name: 'Save' }).focus();
  // Moves the focus on from Save by keyboard, so the arrow key is pressed while another control
  // has it.
  await page.keyboard.press('Tab');
  await page.keyboard.press('ArrowDown');
  await waitForPlayback(page, 'clip3 silent');
  await page.keyboard.press('ArrowUp');
  await page.getByRole('textbox', { name: 'Add a comment' }).click();
  await page.keyboard.type('Up and down');
  // In the text field the arrow key belongs to the text. The last check expects "Third", where
  // ArrowUp had led, to be still there.
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Enter');
  await page.getByRole('article', { name: /^Comment of typist/ }).waitFor();
  await page.getByRole('button', { name: 'Comments, 1' }).waitFor();
  expect(await reel(page, 'Third').isVisible()).toBe(true);
});

test('keeps the reel in place while a comment is being written', async () => {
  const [first] = await post('First', 'Second');
  const page = await openReels({ as: await app.backend.person('slow_typist') });
  await waitForPlayback(page, 'clip0 silent');
  await page.getByRole('button', { name: 'More' }).click();
  await page.getByRole('menuitem', { name: 'Playback controls' }).click();
  await page.getByRole('switch', { name: /^Auto-Advance/ }).click();
  await page.getByRole('button', { name: 'Apply Settings' }).click();
  // Jumps to 0.2 seconds before the end, so that the test needn't wait through 20 seconds of
  // audio.
  const nearEnd = () =>
    page.evaluate(() => {
      for (const video of document.querySelectorAll('video'))
        if (!video.paused) video.currentTime = video.duration - 0.2;
    });

  await page.getByRole('button', { name: /^Comments/ }).click();
  const field = page.getByRole('textbox', { name: 'Add a comment' });
  await field.fill('What a');
  await nearEnd();
  // Having been near second 20, a playing video below second 9 must have started again. So with a
  // draft in the field, the reel repeats although auto-advance was switched.
  await page.waitForFunction(() =>
    [...document.querySelectorAll('video')].some(
      ({ paused, currentTime }) => !paused && currentTime > 0 && currentTime < 9,
    ),
  );
  await field.fill('What a first');
  await page.getByRole('button', { name: 'Send', exact: true }).click();
  await page.getByRole('article', { name: /^Comment of slow_typist/ }).waitFor();
  await page.getByRole('button', { name: 'Close', exact: true }).click();
  // The same jump as before, now with the comment sent and the sheet closed: this time the end
  // leads to the next reel.
  await nearEnd();
  await waitForPlayback(page, 'clip1 silent');
  expect(await app.backend.sql('select reel_id, body from reel_comments')).toEqual([
    { reel_id: first, body: 'What a first' },
  ]);
});

test('restores a comment that failed after its sheet was closed', async () => {
  await post('Only');
  const page = await openReels({ as: await app.backend.person('swift') });
  const comments = page.getByRole('button', { name: /^Comments/ });
  const field = page.getByRole('textbox', { name: 'Add a comment' });
  await page.route('**/rest/v1/reel_comments*', (route) => route.abort());
  await comments.click();
  await field.fill('Who is this?');
  await page.getByRole('button', { name: 'Send', exact: true }).click();
  // Closes the sheet right after sending, so the failure has to be reported outside it.
  await page.getByRole('button', { name: 'Close', exact: true }).click();
  await page.getByText(/Couldn't post your comment/).waitFor();
  await page.unrouteAll();
  await comments.click();
  // Reads the field's value, which isn't part of the page's text, and polls because the draft may
  // return after the sheet opens.
  await page.waitForFunction(
    () =>
      document.querySelector<HTMLTextAreaElement>('[aria-label="Add a comment"]')?.value === 'Who is this?',
  );
});

test('stores a comment once when its response was lost', async () => {
  await post('Only');
  const page = await openReels({ as: await app.backend.person('unsure') });
  const comments = page.getByRole('button', { name: /^Comments/ });
  const field = page.getByRole('textbox', { name: 'Add a comment' });
  const send = page.getByRole('button', { name: 'Send', exact: true });
  await page.route('**/rest/v1/reel_comments*', async (route) => {
    // Lets the request reach the backend and then drops the answer: the comment is stored, but the
    // page takes it for failed.
    await route.fetch();
    await route.abort();
  });
  await comments.click();
  await field.fill('Who is this?');
  await send.click();
  await page.getByText(/Couldn't post your comment/).waitFor();
  // Wait until the draft is stored.
  await page.waitForTimeout(800);
  await page.unrouteAll();
  await page.getByRole('button', { name: 'Close', exact: true }).click();
  await comments.click();
  await page.waitForFunction(
    () =>
      document.querySelector<HTMLTextAreaElement>('[aria-label="Add a comment"]')?.value === 'Who is this?',
  );
  await send.click();
  // A second row would need time to arrive, so the test waits before it counts. Sending the
  // restored draft again must leave the one row from the first attempt.
  await page.waitForTimeout(1000);
  expect(await app.backend.sql('select body from reel_comments')).toHaveLength(1);
});
