/*
 * Opens the app on several devices at once and checks that a change made on one appears on the
 * others without a reload. The pages first have to show the old state, so that the new state can
 * only arrive as an update. In most tests the devices belong to one user; the username test adds a
 * friend who has the conversation open. The last test also takes a phone offline between receiving
 * a ticket and sending its Touch Down.
 */
import type { Page } from 'playwright-core';
import { waitUntil } from '../src/core/backend/testing';
import { formatTimeOfDay, localDay } from '../src/core/time/time';
import { blockOpenProfile, DESKTOP, daysAhead, journey } from './journey';
import { waitForChannel } from './liveChannels';

const app = journey();

/**
 * Takes the first visible match, because a name can occur more than once or on a hidden element,
 * and Playwright refuses to click an ambiguous locator.
 */
const button = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).filter({ visible: true }).first();

test('syncs two devices of one user without counting twice', async () => {
  const { backend } = app;
  const [host, me, friend] = await Promise.all(
    ['dj_host', 'me_myself', 'other_one'].map((name) => backend.person(name)),
  );
  const event_id = await backend.insert('events', {
    author_id: host.id,
    title: 'Deep End',
    event_date: daysAhead(2),
    event_time: '19:00',
  });
  await backend.insert('echoes', { event_id, user_id: friend.id, body: 'Who is in?' });
  // The friend's reaction makes "Love" start at 1 while "Like" starts at 0, so the counts below
  // cover both a first and an additional reaction.
  await backend.insert('event_reactions', { event_id, user_id: friend.id, reaction_key: 'heart' });

  const [phone, laptop, list] = await Promise.all([
    app.open({ as: me, at: `/event/${event_id}` }),
    app.open({ as: me, at: `/event/${event_id}`, device: DESKTOP }),
    app.open({ as: me }),
  ]);
  const press = async (page: Page, names: (string | RegExp)[]) => {
    // Clicks one after the other, in the given order.
    for (const name of names) await button(page, name).click();
  };
  // Makes sure both devices show the starting counts before anything is pressed.
  for (const page of [phone, laptop]) await button(page, 'Like, 0').scrollIntoViewIfNeeded();
  await press(phone, ['Like, 0', 'Love, 1', /^Voru this event/, 'Follow dj_host']);
  // One press must add one on both devices: "Like" goes from 0 to 1 and "Love" from 1 to 2. If a
  // device counted its own press and then the synced one as well, it would show 2 and 3.
  for (const page of [phone, laptop])
    for (const name of ['Like, 1', 'Love, 2', /^Take your vibe back. 1 /, 'Following, unfollow dj_host'])
      await button(page, name).waitFor();
  // The feed, open on a third page, has to follow too.
  for (const name of ['Remove vibe. 1 vibes', 'Following dj_host']) await button(list, name).waitFor();

  // Takes the reactions back on the laptop, though they were made on the phone. Both devices must
  // return to 0 and 1, which fails if the laptop treats them as new.
  await press(laptop, ['Like, 1', 'Love, 2', /^Take your vibe back/]);
  for (const page of [phone, laptop])
    for (const name of ['Like, 0', 'Love, 1', /^Voru this event/]) await button(page, name).waitFor();
  await button(list, 'Voru this event. 0 vibes').waitFor();
});

test('shows a new username on the other device and in open conversations', async () => {
  const [me, friend] = [await app.backend.person('lebo'), await app.backend.person('neo')];
  // The message is already accepted, so the friend can open it as a normal conversation.
  const message = { sender_id: me.id, recipient_id: friend.id, body: 'Tonight?', request_accepted: true };
  await app.backend.insert('messages', message);
  const [phone, laptop, theirs] = await Promise.all([
    app.open({ as: me, at: '/profile' }),
    app.open({ as: me, at: '/profile', device: DESKTOP }),
    app.open({ as: friend }),
  ]);
  await theirs.getByRole('tab', { name: /^Rezuva Vo/ }).click();
  await button(theirs, /^@?lebo/).click();
  // The friend's page and the laptop must show the old name before it changes. Otherwise they
  // might simply load the new one.
  await button(theirs, '@lebo, Online').waitFor();
  await button(laptop, 'Change your username, @lebo').waitFor();
  await button(phone, 'Change your username, @lebo').click();
  await phone.getByLabel('Username', { exact: true }).fill('lebo.m');
  await button(phone, 'Save username').click();
  await button(laptop, 'Change your username, @lebo.m').waitFor();
  await button(theirs, '@lebo.m, Online').waitFor();
});

test('closes a conversation on other devices when the user is blocked', async () => {
  const [me, pest] = [await app.backend.person('me_again'), await app.backend.person('pest')];
  const [phone, laptop] = await Promise.all([
    app.open({ as: me, at: `/profile/${pest.username}` }),
    app.open({ as: me, at: `/profile/${pest.username}`, device: DESKTOP }),
  ]);
  await button(phone, 'Message').click();
  const conversation = phone.getByRole('dialog', { name: 'Conversation with pest' });
  // The conversation has to be open before the block, since waiting for a missing dialog to be
  // detached succeeds at once.
  await conversation.waitFor();
  await blockOpenProfile(laptop);
  await conversation.waitFor({ state: 'detached' });
});

test('removes an open ticket when the seat is cancelled on another device', async () => {
  const { backend } = app;
  const [host, me] = [await backend.person('piano_host'), await backend.person('going_out')];
  const event_id = await backend.insert('events', {
    author_id: host.id,
    title: 'Piano Night',
    event_date: daysAhead(1),
    event_time: '19:00',
  });
  await backend.insert('event_rsvps', { event_id, user_id: me.id, status: 'going' });
  // The ticket can be opened from the event and from the profile, so both places are tested.
  const [phone, tablet, laptop] = await Promise.all([
    app.open({ as: me, at: `/event/${event_id}` }),
    app.open({ as: me, at: '/profile' }),
    app.open({ as: me, at: `/event/${event_id}`, device: DESKTOP }),
  ]);
  await button(phone, 'Show Ticket').click();
  await button(tablet, /^My Tickets/).click();
  const ticket = (page: Page) => page.getByRole('img', { name: /^your ticket/i });
  // Both tickets must be on screen first; a ticket that never opened would also count as detached.
  for (const page of [phone, tablet]) await ticket(page).waitFor();
  // Changing the answer to "Maybe" gives up the seat, so the ticket is no longer valid.
  await laptop.getByRole('radio', { name: 'Maybe' }).click();
  for (const page of [phone, tablet]) await ticket(page).waitFor({ state: 'detached' });
});

test('syncs a ticket to an offline phone, and its Touch Down to the laptop', async () => {
  const { backend } = app;
  const [host, me] = [await backend.person('cellar_host'), await backend.person('off_the_net')];
  const event_id = await backend.insert('events', {
    author_id: host.id,
    title: 'Basement Tapes',
    event_date: localDay(),
    event_time: formatTimeOfDay(Date.now()),
  });
  const phone = await app.open({ as: me });
  // Wait until the tickets are cached at startup.
  const isStarted = phone.waitForResponse(/own_tickets/);
  const laptop = await app.open({ as: me, at: `/event/${event_id}`, device: DESKTOP });
  // The phone must have finished its first read of the tickets and joined its own channel. The
  // RSVP made next can then reach it only as a live update.
  await Promise.all([isStarted, waitForChannel(phone, `own:${me.id}`)]);
  await laptop.getByRole('radio', { name: 'Locked In' }).click();
  // The ticket has to be stored before the phone goes offline.
  await waitUntil(() =>
    phone.evaluate(() => Object.keys(localStorage).some((key) => key.includes('_ticket_'))),
  );

  await phone.context().setOffline(true);
  await phone.getByRole('article').getByRole('button', { name: 'Basement Tapes', exact: true }).click();
  await button(phone, 'Touch Down').click();
  await phone.getByText(/^You're offline — we'll log your Touch Down/).waitFor();
  await phone.context().setOffline(false);
  // The laptop shows this button only after the phone has reconnected and sent its queued Touch
  // Down. The laptop itself isn't touched.
  await button(laptop, 'Crossed Paths').waitFor();
});
