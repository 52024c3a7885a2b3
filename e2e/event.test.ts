/*
 * Browser tests for an event's page, from finding it in the feed to answering, checking in at the
 * venue and sharing. Each test inserts its own event, drives one page, or two where live updates
 * matter, and compares the screen or the stored rows; afterwards the events are deleted. Some
 * tests cut the connection on the way, and there the order matters: the page is loaded first, goes
 * offline, acts, and is brought back online to see what gets stored.
 */
import type { BrowserContextOptions, Page } from 'playwright-core';
import { waitUntil } from '../src/core/backend/testing';
import { runningEventTimes } from '../src/core/time/testing';
import { DESKTOP, daysAhead, journey, PHONE, reload } from './journey';

const app = journey();

const VENUE = { lat: -26.1929, lon: 28.0343 };
/**
 * The longitude stays that of the venue, so the latitude alone sets the distance. Permissions are
 * granted up front because the test doesn't answer browser prompts.
 */
const deviceAt = (latitude: number, device = PHONE): BrowserContextOptions => ({
  ...device,
  permissions: ['geolocation', 'clipboard-read', 'clipboard-write'],
  geolocation: { latitude, longitude: VENUE.lon },
  timezoneId: 'Africa/Johannesburg',
});

const expectVisible = (page: Page, text: string | RegExp) => page.getByText(text).first().waitFor();
/**
 * The exact name matters: 'RSVP' would otherwise also match 'Confirm RSVP', and a click on two
 * matches is an error.
 */
const press = (page: Page, name: string) =>
  page.getByRole('dialog').getByRole('button', { name, exact: true }).click();
const answer = (page: Page, name: string) => page.getByRole('radio', { name, exact: true });
/** Returns the RSVP button at the bottom of the page on a phone. */
const rsvp = (page: Page) => page.getByRole('dialog').getByRole('button', { name: 'RSVP', exact: true });

/**
 * The fields in `more` are spread last, so a caller can replace tomorrow at 19:00 or add columns
 * such as max_attendees.
 */
async function post(title: string, more: Record<string, unknown> = {}) {
  const host = await app.backend.person(`host of ${title}`);
  const tomorrow = daysAhead(1);
  return app.backend.insert('events', {
    author_id: host.id,
    title,
    event_date: tomorrow,
    event_time: '19:00',
    ...VENUE,
    ...more,
  });
}

// The feed must hold no leftovers: the first test clicks in the only article without filtering by
// title.
afterEach(() => app.backend.sql('delete from events'));

test('leads from the feed to RSVP, Touch Down and sharing', async () => {
  const title = 'Piano on the Roof';
  const id = await post(title, {
    ...runningEventTimes(),
    secret_act: 'Lady Blue',
    secret_reveal_threshold: 1,
  });
  const lebo = await app.backend.person('lebo');
  const member = await app.backend.person('watcher');
  const watcher = await app.open({ as: member, at: `/event/${id}`, device: DESKTOP });
  await expectVisible(watcher, '0/1 RSVPs · 1 more to reveal');

  // 0.03 degrees of latitude are about 3.3 km, too far for a Touch Down and in line with the
  // distance expected in the message below.
  const page = await app.open({ as: lebo, device: deviceAt(VENUE.lat + 0.03, DESKTOP) });
  await page.getByRole('article').getByRole('button', { name: title, exact: true }).click();
  await page.getByRole('dialog', { name: `Event details: ${title}` }).waitFor();

  await answer(page, 'Locked In').click();
  await watcher.getByRole('button', { name: /^1 locked in/ }).click();
  await expectVisible(watcher, '@lebo');
  await press(watcher, 'Close');
  await expectVisible(watcher, '🎤 Lady Blue');
  // Change the RSVP while the previous request is still pending.
  await answer(page, 'Not Going').click();
  // Answers in quick succession must end with the last one, Maybe, on both pages and as one row in
  // the table.
  await answer(page, 'Locked In').click();
  await answer(page, 'Maybe').click();
  await expectVisible(page, 'Marked Maybe');
  await expectVisible(watcher, '0 Locked In');
  const rows = (table: string) => app.backend.sql(`select * from ${table} where user_id = $1`, [lebo.id]);
  expect(await rows('event_rsvps')).toMatchObject([{ event_id: id, status: 'maybe' }]);

  await press(page, 'Touch Down');
  // `\s` also matches a no-break space between number and unit. The refused attempt must leave no
  // row behind.
  await expectVisible(page, /You need to be at the venue to Touch Down \(3\.\d\skm away\)/);
  expect(await rows('live_checkins')).toHaveLength(0);
  await page.context().setGeolocation({ latitude: VENUE.lat, longitude: VENUE.lon });
  await press(page, 'Touch Down');
  await expectVisible(page, 'Touched Down! Your footprint is lit. 🔥');
  await reload(page);
  await page.getByRole('radio', { name: 'Maybe', checked: true }).waitFor();
  await expectVisible(watcher, '1 came');
  expect(await rows('live_checkins')).toHaveLength(1);

  await press(page, 'Share this Yolv');
  await expectVisible(page, /^Copied\./);
  const shared = await page.evaluate(() => navigator.clipboard.readText());
  expect(shared).toContain(`/?event=${id}`);
  expect(shared).toContain('1 already there');

  // The watcher's page is still open and has to notice the deletion without a reload.
  await app.backend.sql(`update events set status = 'deleted' where id = $1`, [id]);
  await expectVisible(watcher, 'This Yolv is no longer here');
});

test('lets guests read everything, asks for sign-in to RSVP, and refuses full events', async () => {
  const id = await post('Cellar Jazz', { max_attendees: 1 });
  const first = await app.backend.person('first');
  // This takes the only seat. Raising the limit to 2 below must free one on the open page, where
  // the guest's click then leads to the sign-in form instead of a stored answer.
  await app.backend.insert('event_rsvps', { event_id: id, user_id: first.id, status: 'going' });
  const page = await app.open({ at: `/event/${id}`, device: DESKTOP });
  await expectVisible(page, 'SOLD OUT');
  expect(await answer(page, 'Locked In').isDisabled()).toBe(true);
  await app.backend.sql('update events set max_attendees = 2 where id = $1', [id]);
  await expectVisible(page, '1 spot left');
  await answer(page, 'Locked In').click();
  await page.getByLabel('Email', { exact: true }).waitFor();
});

async function signInInSheet(page: Page, email: string) {
  await page.getByRole('tab', { name: 'Sign in' }).click();
  // An Email field can already be there before the tab is chosen, so this wait ensures that the
  // sign-in form is showing when the fields are filled.
  await page.getByRole('button', { name: 'Forgot password?' }).waitFor();
  await page.getByLabel('Email', { exact: true }).fill(email);
  await page.getByLabel('Password', { exact: true }).fill('secret1');
  await press(page, 'Sign in');
}

test("stores a guest's RSVP from the poster's side after sign-in", async () => {
  const id = await post('Courtyard Cinema');
  const { email } = await app.member('usher');
  const page = await app.open({ at: `/event/${id}`, device: DESKTOP });
  // The guest answers before signing in. The choice must be remembered and stored without a second
  // click.
  await answer(page, 'Maybe').click();
  await signInInSheet(page, email);
  await expectVisible(page, 'Marked Maybe');
  await page.getByRole('radio', { name: 'Maybe', checked: true }).waitFor();
});

test('opens the RSVP sheet after a guest has signed in', async () => {
  const id = await post('Rooftop Reading');
  const { email } = await app.member('reader');
  const page = await app.open({ at: `/event/${id}` });
  await press(page, 'RSVP');
  await signInInSheet(page, email);
  // There is no second press on RSVP: after sign-in the sheet has to open by itself.
  await answer(page, 'Locked In').click();
  await press(page, 'Confirm RSVP');
  await expectVisible(page, "You're Locked In!");
});

test('shows an offline Touch Down immediately and stores it later', async () => {
  const id = await post('Deep End', runningEventTimes());
  const ayo = await app.backend.person('ayo');
  const page = await app.open({ at: `/event/${id}`, as: ayo, device: deviceAt(VENUE.lat) });
  await rsvp(page).waitFor();
  await page.context().setOffline(true);
  await press(page, 'Touch Down');
  await expectVisible(page, /^You're offline — we'll log your Touch Down/);
  await page.getByRole('button', { name: 'Crossed Paths' }).waitFor();
  const readCheckIns = () => app.backend.sql('select * from live_checkins where user_id = $1', [ayo.id]);
  // The page already behaves as checked in, but the database must still have no row. Reconnecting
  // alone, with no further tap, then sends the check-in.
  expect(await readCheckIns()).toHaveLength(0);
  await page.context().setOffline(false);
  await waitUntil(readCheckIns, (rows) => rows.length === 1);
});

test('queues an offline RSVP and stores it despite a closed app', async () => {
  const id = await post('Basement Tapes');
  const lwazi = await app.backend.person('lwazi');
  const page = await app.open({ at: `/event/${id}`, as: lwazi });
  // Takes over the page's timers so that the waiting time below can be skipped through quickly.
  await page.clock.install();
  await press(page, 'RSVP');
  await answer(page, 'Locked In').click();
  await page.context().setOffline(true);
  await press(page, 'Confirm RSVP');
  await expectVisible(page, /^You're offline — we'll send your answer/);
  await press(page, 'Close');
  await rsvp(page).waitFor();
  await expectVisible(page, 'Not sent yet');
  // While the RSVP is queued, the app sends no request and shows no error.
  const writes = /\/rest\/v1\/(event_rsvps|rpc\/upsert_rsvp)/;
  const early: string[] = [];
  page.on('request', (request) => {
    if (request.method() !== 'GET' && writes.test(request.url())) early.push(request.url());
  });
  // Advances the page by 10 × 2 = 20 seconds. The short real pauses let a request that a timer has
  // started show up in the list.
  for (let tries = 0; tries < 10; tries++) {
    await page.clock.fastForward(2000);
    await page.waitForTimeout(50);
  }
  expect(early).toEqual([]);
  // Close the app during the request.
  await page.route(writes, (route) => (route.request().method() === 'GET' ? route.fallback() : undefined));
  // Writes now hang, because their handler neither answers nor continues them. The wait is set up
  // before going online, or the request could leave unnoticed.
  const leaving = page.waitForRequest((request) => writes.test(request.url()) && request.method() !== 'GET');
  await page.context().setOffline(false);
  await leaving;
  // Reloading cuts off the request in flight. The queue must survive this and, once the route is
  // gone, send the RSVP on the next load.
  await reload(page);
  await expectVisible(page, 'Not sent yet');
  await page.unroute(writes);
  await reload(page);
  await page.getByRole('button', { name: 'Show Ticket', exact: true }).waitFor();
  const readRsvps = () => app.backend.sql('select status from event_rsvps where user_id = $1', [lwazi.id]);
  expect(await waitUntil(readRsvps, (rows) => rows.length > 0)).toEqual([{ status: 'going' }]);
});

test('keeps the seat when an offline cancellation is undone', async () => {
  const id = await post('Second Thoughts');
  const anele = await app.backend.person('anele');
  await app.backend.insert('event_rsvps', { event_id: id, user_id: anele.id, status: 'going' });
  const page = await app.open({ at: `/event/${id}`, as: anele });
  await press(page, 'Show Ticket');
  await expectVisible(page, 'Your ticket — show at door');
  await press(page, 'Change my answer');
  await page.context().setOffline(true);
  await answer(page, 'Not Going').click();
  await press(page, 'Confirm RSVP');
  await expectVisible(page, /^You're offline — we'll send your answer/);
  await answer(page, 'Locked In').click();
  // Back at the stored answer, the button may carry either label; the test accepts both.
  await page
    .getByRole('button', { name: /^(Confirm RSVP|Show Ticket)$/ })
    .last()
    .click();
  await page.context().setOffline(false);
  // The row says 'going' from the start, so polling for it would succeed at once. The pause gives
  // a leftover cancellation time to reach the database and fail the test.
  await page.waitForTimeout(3000);
  expect(await app.backend.sql('select status from event_rsvps where user_id = $1', [anele.id])).toEqual([
    { status: 'going' },
  ]);
});

test('shows on an open page that the event has ended', async () => {
  const id = await post('Night Swim', runningEventTimes());
  // Open the page signed out: a session would expire in the meantime.
  const page = await app.open({ at: `/event/${id}` });
  // The clock is installed before the reload so that the page runs on it from the start.
  await page.clock.install();
  await reload(page);
  await rsvp(page).waitFor();
  await page.clock.fastForward('24:00:00');
  await expectVisible(page, /^Ended /);
  await rsvp(page).waitFor({ state: 'detached' });
});

test('keeps the ticket accessible for guests still queueing at the end', async () => {
  // Computes an event that began two hours ago and ended one hour ago in Johannesburg time: at
  // 20:00 it ran from 18:00 to 19:00. The date is taken from the start, so shortly after midnight
  // it is yesterday's.
  const [times] = await app.backend.sql(
    `select to_char(at, 'YYYY-MM-DD') as event_date, to_char(at, 'HH24:MI') as event_time,
       to_char(at + interval '1 hour', 'HH24:MI') as end_time
     from (select now() at time zone 'Africa/Johannesburg' - interval '2 hours' as at) it`,
  );
  const id = await post('Last Train', times);
  const zinhle = await app.backend.person('zinhle');
  await app.backend.insert('event_rsvps', { event_id: id, user_id: zinhle.id, status: 'going' });
  const page = await app.open({ at: `/event/${id}`, as: zinhle });
  await expectVisible(page, /^Ended /);
  await press(page, 'Show Ticket');
  await expectVisible(page, 'Your ticket — show at door');
});
