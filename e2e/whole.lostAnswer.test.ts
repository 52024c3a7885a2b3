/*
 * Checks that the app recovers when the server carries out a request but the answer never arrives.
 * Routes forward each matching request to the real backend and then reset the connection, so the
 * database and the app's view of it disagree. The tests then restore the connection or let the app
 * retry, and compare the screen with rows read by SQL. Most rounds end in a state that is correct
 * only if nothing was written twice or wrongly undone.
 */
import type { Page } from 'playwright-core';
import { waitUntil } from '../src/core/backend/testing';
import { DESKTOP, daysAhead, journey, reload } from './journey';

const app = journey();

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

/** Stores write requests without returning the responses. */
const loseResponses = (page: Page, request: RegExp) =>
  page.route(request, async (route) => {
    // Reads pass through, so the app can still find out what the server has stored.
    if (route.request().method() === 'GET') return route.fallback();
    // The order matters: the fetch completes the write on the server before the page sees the
    // connection fail. Aborting first would test a request that never arrived.
    await route.fetch();
    await route.abort('connectionreset');
  });

test('creates an event once when its response is lost and the app closed', async () => {
  const host = await app.backend.person('host');
  const page = await app.open({ as: host });
  const openSheet = () => button(page, 'Post a Yolv').first().click();
  await openSheet();
  await page.getByLabel('Event Title *').fill('Rooftop Vinyl');
  await page.getByLabel("What's the vibe? *").fill('Vinyl, wine and a warm roof.');
  await page.getByLabel('Venue / Address *').fill('Sky Deck, Braamfontein');
  await page.getByRole('button', { name: /^Date:/ }).click();
  const calendar = page.getByRole('dialog', { name: 'Pick a date' });
  // Going to the next month keeps the date in the future whatever today's date is.
  await calendar.getByRole('button', { name: 'Next month' }).click();
  await calendar.getByRole('button', { name: /^9 / }).click();
  await calendar.getByRole('button', { name: /0?9 .* 20\d\d$/ }).click();
  await calendar.waitFor({ state: 'detached' });
  await button(page, 'Next').click();
  await button(page, 'Next').click();
  await loseResponses(page, /\/rest\/v1\/events/);
  await button(page, 'Announce event').click();
  await page.getByText(/No connection\. Nothing is lost/).waitFor();
  // The route belongs to the page and survives a reload, so it has to be removed before the app
  // starts again.
  await page.unroute(/\/rest\/v1\/events/);

  await reload(page);
  await openSheet();
  await page.getByText('Rooftop Vinyl is out there already.').waitFor();
  // The form must come back empty. A restored draft would invite the host to post the same event
  // again.
  expect(await page.getByLabel('Event Title *').inputValue()).toBe('');
  // The query has no filter, so it counts all stored events, and a repeated insert would give 2.
  expect(await app.backend.sql('select title from events')).toHaveLength(1);
});

test('shows stored changes as saved after lost responses', async () => {
  const [host, fan] = await Promise.all([app.backend.person('dj'), app.backend.person('fan')]);
  const event_date = daysAhead(1);
  const id = await app.backend.insert('events', { author_id: host.id, title: 'Deep End', event_date });
  const page = await app.open({ as: fan, at: `/event/${id}`, device: DESKTOP });
  const going = page.getByRole('radio', { name: 'Locked In' });
  await going.waitFor();
  await loseResponses(page, /\/rest\/v1\/(event_rsvps|rpc\/upsert_rsvp)/);
  await going.click();
  await page.getByText(/^No reply yet/).waitFor();
  // Reads the database directly to prove that the write got through. There may be no row at first,
  // hence `rsvp?.status`.
  await waitUntil(
    () => app.backend.sql('select status from event_rsvps where user_id = $1', [fan.id]),
    ([rsvp]) => rsvp?.status === 'going',
  );
  // The answer has to end up selected on screen even though the page got a connection error for
  // its write.
  await page.getByRole('radio', { name: 'Locked In', checked: true }).waitFor();
});

test('restores an event when the host reverts a change that seemed to fail', async () => {
  const host = await app.backend.person('unsure');
  const event = { title: 'Deep End', description: 'A night out', venue_name: 'The Yard' };
  const at = { event_date: daysAhead(1), event_time: '21:00', end_time: '23:00' };
  const id = await app.backend.insert('events', { author_id: host.id, ...event, ...at });
  const page = await app.open({ as: host, at: `/event/${id}`, device: DESKTOP });
  await button(page, 'Edit this event').click();
  const sheet = page.getByRole('dialog', { name: 'Edit Event' });
  // Saves a title, waits for the given text, and returns the title that the database then holds.
  // Waiting first matters, because the row could still be unchanged right after the click.
  const save = async (title: string, expectedText: string | RegExp) => {
    await sheet.getByLabel(/Title/).first().fill(title);
    await sheet.getByRole('button', { name: /Save/ }).click();
    await page.getByText(expectedText).first().waitFor();
    return (await app.backend.sql('select title from events where id = $1', [id]))[0].title;
  };
  const everything = /\/rest\/v1\//;
  // Unlike `loseResponses`, this drops the answers to reads as well, so the app can't check
  // whether its change was stored.
  await page.route(everything, async (route) => {
    await route.fetch();
    await route.abort('connectionreset');
  });
  expect(await save('Shallow End', /Your changes may not be saved yet/)).toBe('Shallow End');
  await page.unroute(everything);
  // "Deep End" is the title the page was loaded with. If the app compared only with that, it would
  // see nothing to save and leave "Shallow End" in the database.
  expect(await save('Deep End', 'Event updated!')).toBe('Deep End');
});

test('shows the stored state once a failed event page can load', async () => {
  const [host, fan] = await Promise.all([app.backend.person('dj_two'), app.backend.person('fan_two')]);
  const event_date = daysAhead(1);
  const id = await app.backend.insert('events', { author_id: host.id, title: 'Far End', event_date });
  const page = await app.open({ as: fan, at: `/event/${id}`, device: DESKTOP });
  await page.clock.install();
  // The reload starts the app under the installed clock, so its timers can be moved with
  // `fastForward`.
  await reload(page);
  await button(page, 'Follow dj_two').waitFor();
  const everything = /\/(rest|auth)\/v1\//;
  const dropResponses = () =>
    page.route(everything, async (route) => {
      await route.fetch();
      // A request may still be pending when the connection returns.
      await route.abort('connectionreset').catch(() => {});
    });
  await dropResponses();
  await button(page, 'Follow dj_two').click();
  await page.getByText('Could not save follow').waitFor();
  // The button returns to "Follow" although the server has stored the follow. This wrong state is
  // what the app must correct later.
  await button(page, 'Follow dj_two').waitFor();
  // The realtime connection stays open during this.
  await page.clock.fastForward(15_000);
  await page.getByText('No internet connection').waitFor();
  await page.unroute(everything);
  await page.clock.fastForward(15_000);
  // No click comes between the failure and this point, so the button can change only because the
  // app read the stored state again.
  await button(page, 'Following, unfollow dj_two').waitFor({ timeout: 10_000 });

  // Repeat with an interruption so short that the app never shows "offline".
  await page.clock.fastForward(60_000);
  await dropResponses();
  await button(page, 'Following, unfollow dj_two').click();
  await page.getByText('Could not unfollow').waitFor();
  await button(page, 'Follow event').click();
  await page.getByText('Could not follow. Try again.').waitFor();
  await page.unroute(everything);
  // The lost requests did reach the server: dj_two is unfollowed and the event is followed. The
  // screen must therefore end as the opposite of what the error messages suggested. Each attempt
  // moves the clock 15 seconds to let the app's timers run.
  for (const name of ['Follow dj_two', 'Following, unfollow event'])
    await waitUntil(async () => {
      await page.clock.fastForward(15_000);
      return button(page, name).isVisible();
    });
});

test('adds a photo once when its responses are lost', async () => {
  const request = /\/rest\/v1\/(profiles|rpc\/update_profile)/;
  const me = await app.backend.person('gallery');
  const page = await app.open({ as: me, at: '/profile' });
  await page.getByRole('tab', { name: 'Gallery' }).click();
  await loseResponses(page, request);
  // Starts listening before the click, since the event would be missed if the chooser opened
  // first.
  const chooser = page.waitForEvent('filechooser');
  await button(page, 'Add Photo').click();
  await (await chooser).setFiles('assets/favicon.png');
  await page.getByText('Added to gallery!').waitFor();
  await button(page, 'Open photo 1').waitFor();
  const [{ profile_gallery }] = await app.backend.sql('select profile_gallery from profiles where id = $1', [
    me.id,
  ]);
  // A retry that appended the photo again would make this 2.
  expect(profile_gallery).toHaveLength(1);
});
