/*
 * Drives an event's chat room through real browser pages against a running backend. The helpers
 * open an event, enter its chat and find messages by their accessible labels; the tests then act
 * as several users at once and compare what each page shows. Because pages update asynchronously,
 * a step usually waits for visible text or a stored row before the next one starts. The first test
 * builds up one room step by step, so its sections depend on the messages left by the earlier
 * ones. The two shorter tests check that the event page and the chat stay usable side by side.
 */
import type { Page } from 'playwright-core';
import { waitUntil } from '../src/core/backend/testing';
import { runningEventTimes } from '../src/core/time/testing';
import { DESKTOP, daysAhead, journey } from './journey';

const app = journey();

/**
 * Playwright ignores `exact` when the name is a regular expression, so a pattern needs its own
 * anchors, while a plain string must match the whole name.
 */
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });
const input = (page: Page) => page.getByRole('textbox', { name: 'Message' });
const lines = (page: Page) => page.getByRole('log');
const line = (page: Page, name: RegExp) => lines(page).getByRole('group', { name }).last();
const sendMessage = async (page: Page, text: string) => {
  await input(page).fill(text);
  await button(page, 'Send').click();
};

/**
 * Returns only once the message field exists, so callers can send at once. Without a device, the
 * page opens with the default of `app.open`.
 */
async function openRoom(event: string, as: { id: string; token: string }, device?: typeof DESKTOP) {
  const page = await app.open({ at: `/event/${event}`, as, device });
  await button(page, 'Event Chat').last().click();
  await input(page).waitFor();
  return page;
}

/** Returns the messages in visual order: the list keeps its rows in any DOM order. */
async function seen(page: Page) {
  const rows = await lines(page).getByRole('group').all();
  // The pattern strips the author up to the first ": " and everything from a comma followed by two
  // digits. A label like "naledi: At the bar, 21:15" becomes "At the bar", while "Mine, thank you"
  // keeps its comma because no digits follow it. A row without a box counts as position 0 and
  // sorts to the top.
  const positions = await Promise.all(
    rows.map(async (row) => ({
      text: (await row.getAttribute('aria-label'))?.replace(/^.*?: |, \d\d.*$/g, ''),
      top: (await row.boundingBox())?.y ?? 0,
    })),
  );
  return positions.sort((a, b) => a.top - b.top).map(({ text }) => text);
}

test('syncs a room between three devices after a reconnect, including deletions', async () => {
  const [host, naledi, kagiso] = await Promise.all(
    ['host', 'naledi', 'kagiso'].map((name) => app.backend.person(name)),
  );
  const event = await app.backend.insert('events', {
    author_id: host.id,
    title: 'Amber Room',
    ...runningEventTimes(),
  });
  // The host enters alone first, because the invitation to write the first message has to be seen
  // while the room is still empty.
  const desk = await openRoom(event, host, DESKTOP);
  await desk.getByText('Be the first to break the vibe!').waitFor();
  // The page next to the chat stays usable.
  await button(desk, /^Crowd right now/).click();
  await button(desk, 'Vote Packed').click();
  // A select without columns still returns one empty row per vote, which is enough to count them.
  await waitUntil(
    () => app.backend.sql('select from event_crowd_votes where event_id = $1', [event]),
    (votes) => votes.length === 1,
  );
  const [nalediPage, kagisoPage] = [await openRoom(event, naledi), await openRoom(event, kagiso)];
  const all = [desk, nalediPage, kagisoPage];
  // Each page has to count three people before anyone writes. Otherwise a message could reach a
  // page with its first load instead of live.
  for (const page of all) await page.getByText('3 vibing now').waitFor();

  await sendMessage(desk, 'Free shuttle at the red gate until 01:00');
  await sendMessage(nalediPage, 'Phone found at the front bar');
  await line(kagisoPage, /^naledi: Phone found/).click({ button: 'right' });
  await kagisoPage.getByRole('menuitem', { name: 'Reply' }).click();
  await sendMessage(kagisoPage, 'Mine, thank you');
  // The quoted message is a button inside the reply, and it is checked on the page of the person
  // who was quoted.
  await line(nalediPage, /^kagiso: Mine, thank you/)
    .getByRole('button', { name: /^@naledi: Phone found/ })
    .waitFor();

  await kagisoPage.context().setOffline(true);
  // This message is written before "At the bar" but can't leave the device yet. Waiting for the
  // other message on the host's page makes sure that it is delivered before the connection
  // returns, so the expected order below has "Where are you?" last.
  await sendMessage(kagisoPage, 'Where are you?');
  await lines(kagisoPage).getByText('No connection').waitFor();
  await sendMessage(nalediPage, 'At the bar');
  await line(desk, /^naledi: At the bar/).waitFor();
  await kagisoPage.context().setOffline(false);
  const expectedTexts = [
    'Free shuttle at the red gate until 01:00',
    'Phone found at the front bar',
    'Mine, thank you',
    'At the bar',
    'Where are you?',
  ];
  // Polls instead of comparing once, since a page may still be fetching or reordering messages
  // after the reconnect.
  for (const page of all)
    await waitUntil(
      () => seen(page),
      (texts) => texts.join() === expectedTexts.join(),
    );

  await line(desk, /^You: Free shuttle/).click({ button: 'right' });
  await desk.getByRole('menuitem', { name: 'Pin message' }).click();
  for (const page of all) await button(page, /^Pinned: Free shuttle/).waitFor();
  // A count doesn't wait, but the pinned message is already visible on this page, so a button to
  // unpin it would have been found.
  expect(await button(nalediPage, 'Unpin').count()).toBe(0);
  // Pictures are optional: with the variable set to a folder, the pages are saved there as
  // room0.png to room2.png.
  if (process.env.PICTURES)
    for (const [at, page] of all.entries())
      await page.screenshot({ path: `${process.env.PICTURES}/room${at}.png` });
  await line(desk, /^You: Free shuttle/).click({ button: 'right' });
  await desk.getByRole('menuitem', { name: 'Delete' }).click();
  // The host deletes a guest's message here, after one of their own above.
  await line(desk, /^kagiso: Mine/).click({ button: 'right' });
  await desk.getByRole('menuitem', { name: 'Delete' }).click();
  for (const page of all) {
    // Searches the whole page and not just the list, so the pinned copy has to disappear too.
    // `first()` permits several matches, and the wait ends when none is left.
    await page.getByText('Free shuttle').first().waitFor({ state: 'detached' });
    await waitUntil(
      () => seen(page),
      (texts) => texts.join() === 'Phone found at the front bar,At the bar,Where are you?',
    );
  }
  await line(desk, /^naledi: At the bar/).click({ button: 'right' });
  await desk.getByRole('menuitem', { name: 'Remove all from this person' }).click();
  // The menu item only asks for confirmation; this button carries out the removal.
  await button(desk, 'Remove all').click();
  for (const page of all) {
    for (const text of ['Phone found', 'At the bar'])
      await lines(page).getByText(text).first().waitFor({ state: 'detached' });
    // The third person's message has to survive, which shows that the removal was limited to one
    // author.
    expect(await seen(page)).toEqual(['Where are you?']);
  }
});

test('opens pages from a chat above both panes, and returns to them', async () => {
  const host = await app.backend.person('zola');
  const party = (title: string) =>
    app.backend.insert('events', {
      author_id: host.id,
      title,
      event_date: daysAhead(1),
      event_time: '20:00',
    });
  const [first, next] = [await party('Amber Room'), await party('Blue Room')];
  const page = await openRoom(first, host, DESKTOP);
  await sendMessage(page, `${app.backend.url}/event/${next}`);
  // The event's id is part of the link that was just sent, so its text finds the link in the list.
  await lines(page).getByText(next).click();
  const close = page
    .getByRole('dialog', { name: 'Event details: Blue Room' })
    .getByLabel('Close event details');
  await close.click();
  // Typing starts only after the dialog has gone. The message field must then still work without
  // opening the chat again.
  await close.waitFor({ state: 'detached' });
  await sendMessage(page, 'See you there');
  await lines(page).getByText('See you there').waitFor();
});

test('allows an RSVP while the chat with the host is open', async () => {
  const [host, guest] = [await app.backend.person('themba'), await app.backend.person('palesa')];
  const party = { author_id: host.id, title: 'Green Room', event_date: daysAhead(1), event_time: '20:00' };
  const event_id = await app.backend.insert('events', party);
  const page = await app.open({ at: `/event/${event_id}`, as: guest, device: DESKTOP });
  await button(page, 'Message themba').click();
  await input(page).waitFor();
  // Playwright clicks only what can receive the pointer, so this step fails if the open chat
  // covers the RSVP choices.
  await page.getByRole('radio', { name: 'Maybe' }).click();
  await waitUntil(
    () => app.backend.sql('select from event_rsvps where event_id = $1', [event_id]),
    (rsvps) => rsvps.length === 1,
  );
});
