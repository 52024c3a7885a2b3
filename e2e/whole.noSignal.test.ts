/*
 * Checks what the app can do without a usable connection, and what it sends once the connection is
 * back. The tests break the network in different ways: fully offline, with requests that never
 * finish, or with just the requests for the user's own profile failing. Each one first waits until
 * the data it depends on is stored, because cutting the connection earlier would test an empty
 * cache. Results are read from the screen, from `localStorage` and the cache, or from the
 * database.
 */
import type { Page } from 'playwright-core';
import { waitUntil } from '../src/core/backend/testing';
import { runningEventTimes } from '../src/core/time/testing';
import { journey, PHONE, reload, visit } from './journey';

const app = journey();

/** Takes the page offline. Chromium resets `setOffline` at a reload, so requests are aborted as well. */
async function goOffline(page: Page) {
  await page.context().setOffline(true);
  await page.context().route('**', (route) => route.abort());
}
async function goOnline(page: Page) {
  // Removes all routes set on the context, not just the one from `goOffline`. Routes set on a page
  // with `page.route` stay.
  await page.context().unrouteAll();
  await page.context().setOffline(false);
}

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });
/** Waits for the ticket with its QR code. */
const expectTicket = (page: Page) =>
  page
    .getByRole('img', { name: /^your ticket/i })
    .locator('svg:has(path)')
    .waitFor();

test('opens tickets and tutorials, and hides the user, offline after a reload', async () => {
  const [host, guest] = await Promise.all(['host', 'guest'].map((name) => app.backend.person(name)));
  const event_id = await app.backend.insert('events', {
    author_id: host.id,
    title: 'Basement Tapes',
    ...runningEventTimes(),
  });
  await app.backend.insert('event_rsvps', { event_id, user_id: guest.id, status: 'going' });

  // The reloads below happen offline, so the device has to allow a service worker that can answer
  // them.
  const page = await app.open({ as: guest, device: { ...PHONE, serviceWorkers: 'allow' } });
  // The RSVP was made on another device, and its ticket never opened on this one.
  const isKept = () =>
    page.evaluate(() =>
      caches
        .match('/')
        .then((kept) => !!kept && Object.keys(localStorage).some((key) => key.includes('_ticket_'))),
    );
  // Waits for both the cached start page and a stored ticket. With just one of them, either the
  // reload or the ticket would fail offline.
  await waitUntil(isKept, (kept) => kept);

  // Clear the HTTP cache: it would hide files that are missing from the offline cache.
  const browser = await page.context().newCDPSession(page);
  await browser.send('Network.clearBrowserCache');
  await goOffline(page);
  // Open the ticket in the page that is still loaded, then after a reload.
  await page.getByRole('article').getByRole('button', { name: 'Basement Tapes', exact: true }).click();
  await button(page, 'Show Ticket').click();
  await expectTicket(page);
  await reload(page);
  await page.getByRole('tab', { name: 'Rera Vode' }).click();
  await button(page, /^My Tickets/).click();
  await expectTicket(page);
  await button(page, 'Back').click();

  // The badges load when scrolled near, and this phone has no cached counts.
  const badges = page.getByText('Achievements unavailable');
  // Scrolls 300 pixels per attempt until the text shows, so the test doesn't depend on how long
  // the profile is.
  await waitUntil(async () => {
    await page.mouse.wheel(0, 300);
    return badges.isVisible();
  });
  await button(page, 'Tutorials').click();
  await button(page, 'Start Vuv Uvod').click();
  await page.getByText('MOVE 1 OF 4').waitFor();

  await reload(page);
  await page.getByRole('tab', { name: 'Rera Vode' }).click();
  await button(page, 'Settings').first().click();
  await page.getByRole('button', { name: /^Disappear now/ }).click();
  await button(page, 'Disappear').click();
  // Offline, the choice can't reach the server, so the app has to say that others may still see
  // the user.
  await page.getByText(/^Others may still see you/).waitFor();
});

test('opens an event and queues a Touch Down when requests hang', async () => {
  const [host, guest] = await Promise.all(['owner', 'holder'].map((name) => app.backend.person(name)));
  const event_id = await app.backend.insert('events', {
    author_id: host.id,
    title: 'Bunker',
    ...runningEventTimes(),
    age_restriction: 18,
  });
  // Makes the guest an adult, as the event has an age limit of 18.
  await app.backend.sql("update profiles set birth_date = '1999-01-01' where id = $1", [guest.id]);
  await app.backend.insert('event_rsvps', { event_id, user_id: guest.id, status: 'going' });
  const page = await app.open({ as: guest });
  const kept = () => page.evaluate(() => Object.keys(localStorage).join());
  await waitUntil(kept, (keys) => keys.includes('feed_cache') && keys.includes('_ticket_'));

  // The handler neither answers nor aborts, so these requests stay pending without any error. An
  // app that reacts only to failed requests would wait forever here.
  await page.route(/\/(rest|auth)\/v1\//, () => {});
  await page.goto(`${app.backend.url}/event/${event_id}`);
  await button(page, 'Show Ticket').waitFor();
  await button(page, 'Touch Down').last().click();
  // The queue must be in storage before the reload, which discards whatever the page holds in
  // memory.
  await waitUntil(kept, (keys) => keys.includes('pending_checkins'));
  // The app doesn't ask for the queued Touch Down again.
  await reload(page);
  await button(page, 'Show Ticket').waitFor();
  // `count()` doesn't wait, so the ticket button above serves as the sign that the event has been
  // drawn.
  expect(await button(page, 'Touch Down').count()).toBe(0);
  await button(page, 'Show Ticket').click();
  await expectTicket(page);
});

test('caches a ticket from another device while the app is open', async () => {
  const [host, guest] = await Promise.all(
    ['cellar_host', 'two_phones'].map((name) => app.backend.person(name)),
  );
  const event = { author_id: host.id, title: 'Vault', ...runningEventTimes() };
  const event_id = await app.backend.insert('events', event);
  const page = await app.open({ as: guest });
  await page.clock.install();
  await reload(page);
  // Listens before the clock moves, so the response can't slip by. This read has to finish before
  // the RSVP is inserted; otherwise it could already contain the ticket, and the test would pass
  // without a later refresh.
  const read = page.waitForResponse(/own_tickets/);
  await page.clock.fastForward(10_000);
  await read;
  await app.backend.insert('event_rsvps', { event_id, user_id: guest.id, status: 'going' });
  // A short interruption, such as in an elevator.
  await page.context().setOffline(true);
  await page.getByText('No internet connection').waitFor();
  await page.context().setOffline(false);
  // Moves the clock 3 seconds per attempt. The page isn't reloaded, so the running app itself has
  // to fetch and store the new ticket.
  await waitUntil(async () => {
    await page.clock.fastForward(3000);
    return page.evaluate(() => Object.keys(localStorage).some((key) => key.includes('_ticket_')));
  });
});

test('caches the app for offline use after an interrupted first visit', async () => {
  const page = await app.open({ device: { ...PHONE, serviceWorkers: 'allow' } });
  // Cuts the connection right after opening, before the test has seen anything cached.
  await goOffline(page);
  // Wait longer than caching the offline files would take.
  await page.waitForTimeout(9000);
  await goOnline(page);
  // There is no reload after the connection returns, so the page that is already open has to get
  // the caching finished.
  await waitUntil(() => page.evaluate(() => caches.match('/').then(Boolean)), Boolean);
  await goOffline(page);
  await reload(page);
  await page.getByRole('tab', { name: 'Rera Vode' }).waitFor();
});

test('sends an offline RSVP after the app was restarted offline', async () => {
  const [host, guest] = await Promise.all(['dj', 'early_guest'].map((name) => app.backend.person(name)));
  const event_id = await app.backend.insert('events', {
    author_id: host.id,
    title: 'Cellar',
    ...runningEventTimes(),
  });
  // `as const` keeps the type as the literal "allow". In a separate variable it would otherwise
  // widen to `string`.
  const device = { ...PHONE, serviceWorkers: 'allow' as const };
  const page = await app.open({ as: guest, at: `/event/${event_id}`, device });
  await waitUntil(() => page.evaluate(() => caches.match('/').then(Boolean)), Boolean);
  await page.getByRole('button', { name: /^RSVP/ }).click();
  await page.getByRole('radio', { name: 'Locked In' }).click();
  // The answer is chosen online but confirmed offline, so the confirmation can't be sent directly.
  await goOffline(page);
  await button(page, 'Confirm RSVP').click();
  await page.getByText(/^You're offline — we'll send your answer/).waitFor();
  // Changes the address without loading anything, so the reload starts at the feed. The stored
  // answer must then be sent without its event page being open.
  await page.evaluate(() => history.replaceState(null, '', '/'));
  await reload(page);
  await page.getByRole('tab', { name: 'Rera Vode' }).waitFor();
  // Wait until the app has checked its queue of unsent changes.
  await page.waitForTimeout(4000);
  await goOnline(page);
  await waitUntil(
    () => app.backend.sql('select status from event_rsvps where user_id = $1', [guest.id]),
    ([rsvp]) => rsvp?.status === 'going',
  );
});

test('posts as a ghost after an offline switch to "Ghost"', async () => {
  const [host, me] = await Promise.all(
    ['loft_host', 'by_the_stairs'].map((name) => app.backend.person(name)),
  );
  const event_id = await app.backend.insert('events', {
    author_id: host.id,
    title: 'Loft',
    ...runningEventTimes(),
  });
  await app.backend.insert('event_rsvps', { event_id, user_id: me.id, status: 'going' });
  const page = await app.open({ as: me, at: '/profile' });
  await button(page, 'Settings').first().click();
  const ownRow = /\/rest\/v1\/(profiles|rpc\/update_profile)/;
  // Blocks just the profile requests. Chat requests still work, so a message could go out under
  // the old identity before the switch to "Ghost" is stored.
  await page.route(ownRow, (route) => route.abort());
  await page.getByRole('radio', { name: 'Ghost' }).click();
  await page.getByText(/^Not saved yet/).waitFor();

  await visit(page, `/event/${event_id}`);
  await button(page, 'Event Chat').click();
  await page.getByLabel('Message', { exact: true }).fill('I am by the stairs');
  await button(page, 'Send').click();
  // The failed sending must show before the block is lifted. Otherwise the profile change could be
  // saved first and the risky order would never occur.
  await page.getByText('No connection').first().waitFor();
  await page.unroute(ownRow);
  const readChatModes = () => app.backend.sql('select identity_mode from event_chat_messages');
  // Compares all rows, so a message sent under another mode fails the test, and so does a
  // duplicate.
  expect(await waitUntil(readChatModes, (rows) => rows.length > 0)).toEqual([{ identity_mode: 'ghost' }]);
});

test('keeps a theme chosen offline and stores it in the profile later', async () => {
  const me = await app.backend.person('painter');
  const row = () => app.backend.sql('select theme_id from profiles where id = $1', [me.id]);
  await app.backend.sql("update profiles set theme_id = 'wabi_sabi' where id = $1", [me.id]);
  const page = await app.open({ as: me, at: '/profile' });
  const vaporwave = (checked?: boolean) => page.getByRole('radio', { name: 'Vaporwave', checked });
  await button(page, 'Settings').first().click();
  await vaporwave().waitFor();
  await goOffline(page);
  await vaporwave().click();
  await vaporwave(true).waitFor();
  // The choice must be in storage before the reload. The fallback to an empty string covers a key
  // that isn't set yet.
  await waitUntil(() => page.evaluate(() => (localStorage['@zuzez_theme'] ?? '').includes('3')), Boolean);
  // Proves that the server still has the old theme, so the later value can come only from the
  // stored choice.
  expect(await row()).toEqual([{ theme_id: 'wabi_sabi' }]);

  await goOnline(page);
  // On this start the profile still says "wabi_sabi" while the device says "vaporwave". The local
  // choice must win and be written to the profile, not be overwritten by it.
  await reload(page);
  await waitUntil(row, ([{ theme_id }]) => theme_id === 'vaporwave');
  await button(page, 'Settings').first().click();
  await vaporwave(true).waitFor();
});
