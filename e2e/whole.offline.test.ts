/*
 * Follows one guest through a long offline spell at an event. The guest signs in and opens the
 * ticket online, touches down offline, and stays offline for two hours of simulated time. When the
 * connection returns, the queued Touch Down has to arrive and a new RSVP answer has to be saved
 * under the same account. Requests are watched from the moment of reconnecting, to catch any sent
 * without the user's session.
 */
import type { Page } from 'playwright-core';
import { waitUntil } from '../src/core/backend/testing';
import { formatTimeOfDay, localDay } from '../src/core/time/time';
import { journey, openSignIn, PHONE } from './journey';

const app = journey();

/**
 * Used both for the event and for the device's simulated position, so the guest is at the venue.
 */
const VENUE = { lat: -26.1929, lon: 28.0343 };
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });
const expectVisible = (page: Page, text: string | RegExp) => page.getByText(text).first().waitFor();
const openTab = (page: Page, tab: string) => page.getByRole('tab', { name: tab }).click();

test('sends everything after two hours offline with an expired session', async () => {
  const account = { email: 'ayanda@example.com', password: 'secret1' };
  // Signs up with a known password, because the test signs in through the form.
  const { data } = await app.backend
    .guest()
    .auth.signUp({ ...account, options: { data: { username: 'ayanda' } } });
  const userId = data.user!.id;
  const host = await app.backend.person('host');
  const event_id = await app.backend.insert('events', {
    author_id: host.id,
    title: 'Basement Tapes',
    event_date: localDay(),
    event_time: formatTimeOfDay(Date.now()),
    ...VENUE,
  });
  await app.backend.insert('event_rsvps', { event_id, user_id: userId, status: 'going' });

  const page = await app.open({
    device: {
      ...PHONE,
      permissions: ['geolocation'],
      geolocation: { latitude: VENUE.lat, longitude: VENUE.lon },
      timezoneId: 'Africa/Johannesburg',
    },
  });
  // Installed before the sign-in, so the app's timers already follow the clock that is later
  // moved.
  await page.clock.install();
  await openSignIn(page);
  await page.getByLabel('Email', { exact: true }).fill(account.email);
  await page.getByLabel('Password', { exact: true }).fill(account.password);
  await button(page, 'Sign in').click();
  await expectVisible(page, '@ayanda');
  await button(page, /^My Tickets/).click();
  await page.getByRole('img', { name: /^your ticket/i }).waitFor();
  await button(page, 'Back').click();
  await openTab(page, 'Vuv Uvod');
  await page.getByRole('article').getByRole('button', { name: 'Basement Tapes', exact: true }).click();
  await button(page, 'Show Ticket').waitFor();

  await page.context().setOffline(true);
  await button(page, 'Touch Down').click();
  // The first Touch Down asks how visible the user wants to be.
  await page.getByRole('menuitem', { name: /^Public/ }).click();
  await expectVisible(page, /^You're offline — we'll log your Touch Down/);
  // Skips two hours at once, in the format hours, minutes, seconds.
  await page.clock.fastForward('02:00:00');
  await button(page, 'Crossed Paths').waitFor();
  await button(page, 'Close event details').click();
  await openTab(page, 'Rera Vode');
  await expectVisible(page, '@ayanda');
  await button(page, /^My Tickets/).click();
  await page.getByRole('img', { name: /^your ticket/i }).waitFor();
  await button(page, 'Back').click();

  // Advance a minute, after which attempts to refresh the session give up.
  for (let tries = 0; tries < 10; tries++) {
    await page.clock.fastForward(6000);
    await page.waitForTimeout(50);
  }

  // Collects data requests that carry the public key in place of a user's token. The listener is
  // added before the connection returns, so the first requests are included.
  const guestRequests: string[] = [];
  page.on('request', (request) => {
    const isGuest = request.headers().authorization === `Bearer ${app.backend.anonKey}`;
    if (isGuest && request.url().includes('/rest/')) guestRequests.push(request.url());
  });
  await page.context().setOffline(false);
  const readCheckIns = () => app.backend.sql('select * from live_checkins where user_id = $1', [userId]);
  // Expects exactly one row, so a Touch Down that was sent twice doesn't pass.
  await waitUntil(readCheckIns, (rows) => rows.length === 1);
  await openTab(page, 'Vuv Uvod');
  await page.getByRole('article').getByRole('button', { name: 'Basement Tapes', exact: true }).click();
  await button(page, 'Crossed Paths').waitFor();
  await button(page, 'Show Ticket').click();
  await button(page, 'Change my answer').click();
  await page.getByRole('radio', { name: 'Maybe', exact: true }).click();
  await button(page, 'Confirm RSVP').click();
  await waitUntil(
    () => app.backend.sql('select status from event_rsvps where user_id = $1', [userId]),
    ([rsvp]) => rsvp.status === 'maybe',
  );
  // Checked last, so it covers the reconnection, the Touch Down and the changed answer.
  expect(guestRequests).toEqual([]);
});
