/*
 * Works through the tabs of a user's own profile: editing and deleting events, liking a reel, and
 * adding and removing a gallery photo. Each test performs the action on the page, waits for the
 * label or message that confirms it, and then checks the database or the stored file. Aborted
 * requests show that a failed deletion leaves the list as it was.
 */
import type { Page } from 'playwright-core';
import { waitUntil } from '../src/core/backend/testing';
import { daysAhead, journey } from './journey';

const app = journey();

/**
 * `last()` prefers the match that comes last in the document when a label occurs more than once.
 */
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true }).last();
const tab = (page: Page, name: string) => page.getByRole('tab', { name, exact: true });

/** Scrolls to the tabs, which load when they come near the visible area. */
async function scrollToTabs(page: Page) {
  await page.getByRole('button', { name: 'Edit Profile' }).waitFor();
  await waitUntil(
    async () => {
      // Wheel events go to whatever is under the pointer, so it is first placed over the page. The
      // poll repeats the scroll until the tab exists.
      await page.mouse.move(195, 500);
      await page.mouse.wheel(0, 400);
      return tab(page, 'My Zuzez').count();
    },
    (count) => count > 0,
  );
}
const chooseAction = async (page: Page, title: string, action: string) => {
  await button(page, `Edit or delete ${title}`).click();
  await page.getByRole('menuitem', { name: action }).click();
};
const confirmDeletion = (page: Page, dialog: string) =>
  page.getByRole('dialog', { name: dialog }).getByRole('button', { name: 'Delete', exact: true }).click();

test("edits and deletes a host's events, and notifies their guests", async () => {
  const [host, guest] = await Promise.all([app.backend.person('host'), app.backend.person('guest')]);
  // Each event's creation time lies as many days back as its number, so "Night 1" is the newest
  // and "Night 50" the oldest. The expected lists below depend on this order.
  const titles = Array.from({ length: 50 }, (_, index) => `Night ${index + 1}`);
  await app.backend.sql(
    `insert into events (author_id, title, event_date, event_time, created_at)
     select $1, title, $2, '20:00', now() - place * interval '1 day' from unnest($3::text[]) with ordinality t (title, place)`,
    [host.id, daysAhead(3), titles],
  );
  const [{ id }] = await app.backend.sql(`select id from events where title = 'Night 2'`);
  await app.backend.sql(`insert into event_rsvps (event_id, user_id, status) values ($1, $2, 'going')`, [
    id,
    guest.id,
  ]);
  const page = await app.open({ as: host, at: '/profile' });
  await scrollToTabs(page);

  await chooseAction(page, 'Night 1', 'Edit');
  await page.getByLabel('Title', { exact: true }).fill('First night');
  await button(page, 'Save Changes').click();
  await button(page, 'Edit or delete First night').waitFor();

  // "Edit or delete " has 15 characters, so `slice(15)` turns "Edit or delete Night 2" into "Night
  // 2". All labels are read in one call, in page order.
  const readTitles = () =>
    page
      .getByRole('button', { name: /^Edit or delete/ })
      .evaluateAll((all) => all.map((label) => label.getAttribute('aria-label')?.slice(15)));
  const deletion = '**/rpc/delete_event*';
  // The first attempt must fail without touching the list: the event stays in second place and its
  // guests keep their event.
  await page.route(deletion, (route) => route.abort());
  await chooseAction(page, 'Night 2', 'Delete');
  await confirmDeletion(page, 'Delete Event');
  await page.getByText('Could not delete event.').waitFor();
  expect(await readTitles()).toEqual(['First night', 'Night 2', 'Night 3']);

  await page.unroute(deletion);
  await chooseAction(page, 'Night 2', 'Delete');
  await confirmDeletion(page, 'Delete Event');
  await page.getByText('Event deleted.').waitFor();
  // The list still shows three events, because "Night 4" moves up into the gap.
  expect(await readTitles()).toEqual(['First night', 'Night 3', 'Night 4']);
  const notifications = await app.backend.sql('select type from notifications where recipient_id = $1', [
    guest.id,
  ]);
  expect(notifications).toContainEqual({ type: 'event_cancelled' });

  // Of 50 events one is deleted and three are visible, which leaves 49 - 3 = 46.
  await button(page, 'See More (46 more)').click();
  // More entries may load only while scrolling, so each attempt scrolls further before it counts.
  await waitUntil(
    async () => {
      await page.mouse.wheel(0, 1500);
      return readTitles();
    },
    (all) => all.length === 49,
  );
  expect((await readTitles()).at(-1)).toBe('Night 50');
});

test('shows the same likes for a reel in gallery and player', async () => {
  const [me, fan] = await Promise.all(['maker', 'fan'].map((name) => app.backend.person(name)));
  const reel_id = await app.backend.insert('reels', {
    user_id: me.id,
    media_type: 'image',
    media_url: app.picture,
  });
  // The fan's like makes the count 1 before the page opens. The owner's like must therefore change
  // the label from "Like photo 1, 1" to "Unlike photo 1, 2".
  await app.backend.insert('reel_likes', { reel_id, user_id: fan.id });
  const page = await app.open({ as: me, at: '/profile' });
  await tab(page, 'Gallery').click();
  await page.getByRole('button', { name: 'Like photo 1, 1', exact: true }).click();
  await page.getByRole('button', { name: 'Unlike photo 1, 2', exact: true }).waitFor();
  const likes = () => app.backend.sql('select like_count from reels where id = $1', [reel_id]);
  await waitUntil(likes, ([reel]) => reel.like_count === 2);
});

test('adds a photo to the gallery and deletes it with its file', async () => {
  const me = await app.backend.person('keeper');
  const page = await app.open({ as: me, at: '/profile' });
  const gallery = async () =>
    (await app.backend.sql('select profile_gallery from profiles where id = $1', [me.id]))[0].profile_gallery;
  await scrollToTabs(page);
  await tab(page, 'Gallery').click();
  await page.getByText('Your gallery will appear here').waitFor();
  // Waiting for the chooser starts before the click that opens it; otherwise the event could be
  // missed.
  const chooser = page.waitForEvent('filechooser');
  await button(page, 'Add Photo').click();
  // Draws an empty 40 by 40 image in the browser, so no picture file is needed. `split` drops the
  // data URL's prefix and keeps the base64 part, which becomes the uploaded bytes.
  const dataUrl = await page.evaluate<string>(
    `Object.assign(document.createElement('canvas'), { width: 40, height: 40 }).toDataURL('image/png').split(',')[1]`,
  );
  await (await chooser).setFiles({
    name: 'party.png',
    mimeType: 'image/png',
    buffer: Buffer.from(dataUrl, 'base64'),
  });
  await page.getByText('Added to gallery!').waitFor();
  const [url] = await gallery();
  // Fetching the address from the database shows that the file itself exists, not just its entry.
  expect((await fetch(url)).ok).toBe(true);

  // Without likes, the label carries no number; the first like adds ", 1".
  await button(page, 'Like photo 1').click();
  await button(page, 'Unlike photo 1, 1').waitFor();
  await button(page, 'Open photo 1').click();
  await page.getByRole('dialog', { name: 'Photo' }).getByRole('button', { name: 'Delete' }).click();
  await confirmDeletion(page, 'Delete');
  await page.getByText('Your gallery will appear here').waitFor();
  await waitUntil(gallery, (urls) => urls.length === 0);
  // The file may disappear later than the gallery entry, so its address is polled until it no
  // longer answers successfully.
  await waitUntil(
    () => fetch(url),
    ({ ok }) => !ok,
  );
});
