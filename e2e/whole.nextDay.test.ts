/*
 * Checks that a guest can use the app offline a day after last opening it. The test first waits
 * until the page, the feed and the ticket are stored on the device, then cuts the connection,
 * moves the clock and reloads. What appears afterwards has to come from that storage.
 */
import type { Page } from 'playwright-core';
import { waitUntil } from '../src/core/backend/testing';
import { daysAhead, journey, PHONE, reload } from './journey';

const app = journey();

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

/** Reopens the app a day later, offline. */
async function reopenNextDay(page: Page) {
  // A `Response` can't be passed out of the page, so it is turned into a boolean there.
  await waitUntil(() => page.evaluate(() => caches.match('/').then(Boolean)), Boolean);
  // Clear the HTTP cache: it would hide files that are missing from the offline cache.
  const browser = await page.context().newCDPSession(page);
  await browser.send('Network.clearBrowserCache');
  await page.context().setOffline(true);
  // 86,400,000 ms is 24 hours. An event posted for day 0 is now a day old, while one for day 2 is
  // still a day ahead.
  await page.clock.install({ time: Date.now() + 86_400_000 });
  await reload(page);
}

test('shows the cached feed without past events offline the next day', async () => {
  const [host, guest] = await Promise.all(['host', 'guest'].map((name) => app.backend.person(name)));
  const post = (title: string, days: number) =>
    app.backend.insert('events', {
      author_id: host.id,
      title,
      event_date: daysAhead(days),
      event_time: '19:00',
      end_time: '23:00',
      venue_name: 'The Yard',
    });
  const [, event_id] = [await post('Yesterday Braai', 0), await post('Basement Tapes', 2)];
  await app.backend.insert('event_rsvps', { event_id, user_id: guest.id, status: 'going' });
  const page = await app.open({ as: guest, device: { ...PHONE, serviceWorkers: 'allow' } });
  const card = page.getByRole('article').getByRole('button', { name: 'Basement Tapes', exact: true });
  await card.waitFor();
  // The feed and tickets are cached soon after the start.
  const readStorageKeys = () => page.evaluate(() => Object.keys(localStorage).join());
  // Both keys must exist before going offline, as nothing can be fetched later.
  await waitUntil(readStorageKeys, (keys) => keys.includes('feed_cache') && keys.includes('_ticket_'));
  await reopenNextDay(page);
  await card.waitFor();
  await page.getByText('Last updated 1d ago').waitFor();
  // `count()` doesn't wait, so it comes after the card and the "Last updated" line have appeared.
  // On an unfinished page it would be 0 anyway.
  expect(await page.getByText('Yesterday Braai').count()).toBe(0);
  await card.click();
  await button(page, 'Show Ticket').waitFor();
  await page.getByRole('dialog').getByText('The Yard').first().waitFor();

  // The phone has unloaded the page.
  await reload(page);
  await button(page, 'Show Ticket').click();
  await page.getByRole('img', { name: /^your ticket/i }).waitFor();
});
