/*
 * Follows a video from the file chooser to the `reels` table and the file storage. `prepareReel`
 * leaves an open form with a clip and a caption; each test then blocks or delays requests with
 * `page.route`, taps Post, and compares what the page shows with what the backend holds. One test
 * breaks the connection and restarts the app, the other cancels while the reel's row is still
 * being sent.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { waitUntil } from '../src/core/backend/testing';
import { mp4Box } from '../src/device/video/testing';
import { journey, reload } from './journey';

const app = journey();

/**
 * The same text goes into the clip and is searched for in the published file, so both must use
 * this constant.
 */
const LOCATION_TAG = '+26.2041-028.0473/';
/** A real video with GPS coordinates in its metadata. */
const clip = {
  name: 'night.mp4',
  mimeType: 'video/mp4',
  buffer: Buffer.concat([
    readFileSync(join(__dirname, '../supabase/seed/files/clips/house-dj-a.mp4')),
    Buffer.from(mp4Box('uuid', LOCATION_TAG)),
  ]),
};

async function prepareReel(page: Page, caption: string) {
  await page
    .getByRole('button', { name: /^(Post a reel|Create your first reel)$/ })
    .first()
    .click();
  // Starts listening before the click and is awaited after it; a listener added later could miss
  // the event.
  const fileChooser = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: 'Choose from Gallery' }).click();
  await (await fileChooser).setFiles(clip);
  // The focus moves to the sheet's next step.
  await page.waitForFunction(
    () => document.activeElement?.getAttribute('aria-label') === 'Reel Advanced Editor',
  );
  await page.getByLabel('Caption', { exact: true }).fill(caption);
}
const tapPost = (page: Page) => page.getByRole('button', { name: 'Post', exact: true }).click();
const reels = () => app.backend.sql('select * from reels order by created_at');

test('posts an offline reel after a restart, without its location metadata', async () => {
  const [kea, friend] = await Promise.all(['kea', 'friend'].map((name) => app.backend.person(name)));
  const page = await app.open({ at: '/reels', as: kea });
  // The hashtag button below appends to this text, which gives the stored caption "What a #party".
  await prepareReel(page, 'What a');
  await page.getByRole('button', { name: '#party' }).click();
  await page.getByRole('button', { name: 'Text', exact: true }).click();
  await page.getByLabel('Sticker text').fill('Golden hour');
  await page.getByRole('radio', { name: 'Top' }).click();
  await page.getByRole('button', { name: 'Add', exact: true }).click();
  await page.getByLabel('End second (max 30s)').fill('3');
  await page.getByRole('radio', { name: 'Sunset' }).click();

  const blockedUploads = '**/storage/v1/object/reels/**';
  // The file upload and the table request both fail, so neither half of a reel can reach the
  // backend before the restart.
  await page.route(blockedUploads, (route) => route.abort());
  await page.route('**/rest/v1/reels*', (route) => route.abort());
  await tapPost(page);
  await page.getByText('No connection. It will be sent').waitFor();
  // With no row at this point, the row found after the reload must come from the post the app
  // kept.
  expect(await reels()).toEqual([]);
  // The blocks have to go before the reload, or the restarted app couldn't send the waiting reel
  // either.
  await page.unrouteAll();
  await reload(page);
  const [reel] = await waitUntil(reels, (all) => all.length > 0);
  expect(reel).toMatchObject({
    user_id: kea.id,
    caption: 'What a #party',
    media_type: 'video',
    visibility: 'public',
    metadata: {
      filter: 'warm',
      trim: { start: 0, end: 3 },
      stickers: [{ text: 'Golden hour', y: 0.25, style: 'glow' }],
    },
  });
  const [videoFile, first] = await Promise.all([reel.media_url, reel.thumbnail_url].map((url) => fetch(url)));
  expect([videoFile, first].map(({ headers }) => headers.get('content-type'))).toEqual([
    'video/mp4',
    'image/jpeg',
  ]);
  expect(await videoFile.text()).not.toContain(LOCATION_TAG);

  const visitor = await app.open({ as: friend, at: `/?reel=${reel.id}` });
  await visitor.getByText('What a #party').first().waitFor();
  // A position above 0 shows that playback runs, and the width shows that a picture was decoded,
  // not just sound.
  await visitor.waitForFunction(() => {
    const video = document.querySelector('video');
    return !!video && video.currentTime > 0 && video.videoWidth === 540;
  });
});

test('deletes the files of a cancelled upload and restores the form', async () => {
  const lwazi = await app.backend.person('lwazi');
  const page = await app.open({ at: '/reels', as: lwazi });
  await prepareReel(page, 'Too early');
  let letGo = () => {};
  // The promise runs its callback at once, so `letGo` is the real resolver before the route below
  // can wait for it.
  const released = new Promise<void>((resolve) => {
    letGo = resolve;
  });
  await page.route('**/rest/v1/reels*', async (route) => {
    // Holds back just the insert, which keeps the form at "Posting…" until the test has cancelled.
    // Once released, the insert is aborted too, so it can't create a row.
    if (route.request().method() === 'POST') await released;
    await route.abort();
  });
  await tapPost(page);
  await page.getByText('Posting…').waitFor();
  await page.getByRole('button', { name: 'Back', exact: true }).click();
  await page.getByRole('menuitem', { name: /Stop posting/ }).click();
  letGo();
  await page.getByRole('button', { name: 'Post', exact: true, disabled: false }).waitFor();
  expect(await page.getByLabel('Caption', { exact: true }).inputValue()).toBe('Too early');
  const files = () => app.backend.sql('select name from storage.objects where owner_id = $1', [lwazi.id]);
  // Deleting takes a moment after the form is back, so this polls until the user owns no stored
  // file.
  await waitUntil(files, (all) => all.length === 0);
  expect(await app.backend.sql('select from reels where user_id = $1', [lwazi.id])).toEqual([]);

  await page.unrouteAll();
  // Only the caption is entered again: the form must still hold the clip chosen before the
  // cancelled attempt.
  await page.getByLabel('Caption', { exact: true }).fill('Now');
  await tapPost(page);
  await page.getByText('Reel posted!').waitFor();
  expect(await app.backend.sql('select caption from reels where user_id = $1', [lwazi.id])).toEqual([
    { caption: 'Now' },
  ]);
});
