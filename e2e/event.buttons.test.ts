/*
 * Presses the buttons of an event's page in the order a guest could, and checks after the presses
 * what was stored and what is shown. The first test goes through one long sequence in which a row
 * often needs the state left by the row before, then repeats the RSVP with the server refusing it.
 * The second fills an event with enough guests that the list has to be cut short.
 */
import { readFileSync } from 'node:fs';
import type { Download } from 'playwright-core';
import { createInteractionReader, daysAhead, journey, pressEach } from './journey';

const app = journey();

test("stores every action on an event's page", async () => {
  const [host, friend, lebo] = await Promise.all(
    ['host', 'friend', 'lebo'].map((name) => app.backend.person(name)),
  );
  const id = await app.backend.insert('events', {
    author_id: host.id,
    title: 'Deep End',
    event_date: daysAhead(2),
    event_time: '19:00',
    venue_name: 'Sky Deck',
    ticket_url: 'https://tickets.example.com/deep-end',
    media: JSON.stringify([{ url: app.picture, type: 'image' }]),
  });
  // This guest accounts for the "1 locked in" below; lebo's own answers come on top of it.
  await app.backend.insert('event_rsvps', { event_id: id, user_id: friend.id, status: 'going' });
  const page = await app.open({ at: `/event/${id}`, as: lebo });
  const readInteractions = createInteractionReader(app.backend, lebo.id, id);
  // A locator is resolved anew at each use, so this follows the dialogs as they open and close:
  // "Close" refers to whichever is on top at that moment.
  const onTop = page.getByRole('dialog').last();
  const saved: Download[] = [];
  // Listening starts before the presses, as a download that begins earlier would be missed.
  page.on('download', (file) => saved.push(file));

  // A row holds a button's name, the stored values to expect and, for some, a text to appear. The
  // order is binding: "Unlike this image" exists after a like, and "Show Ticket" after the answer
  // "going". Likes, follows, vibes and reminders go to 1 and back to 0.
  await pressEach(onTop, readInteractions, [
    ['Share this Yolv', {}, /^Copied\./],
    ['Like this image', { likes: 1 }],
    ['Unlike this image', { likes: 0 }],
    ['Download image', {}],
    ['Follow host', { follows: 1 }],
    ['Following, unfollow host', { follows: 0 }],
    ["View host's profile", {}, '@host'],
    ['Close', {}],
    ['Voru this event. 0 Vibes', { vibes: 1 }, '⚡ Voru sent!'],
    ['Take your vibe back. 1 Voru', { vibes: 0 }],
    ['1 locked in, See who is going', {}, "Who's Locked In (1)"],
    ['Close', {}],
    ['RSVP', {}, 'Are you going?'],
    ['Locked In', {}],
    ['Confirm RSVP', { answer: 'going' }, "You're Locked In! 🎉"],
    ['Done', {}],
    ['Show Ticket', {}, 'Your ticket — show at door'],
    ['Change my answer', {}, 'Are you going?'],
    ['Not Going', {}],
    ['Confirm RSVP', { answer: 'not_going' }, 'RSVP saved'],
    ['Done', {}],
    ['Remind Me', { reminders: 1 }, 'Reminder set — 1 hour before'],
    ['Reminder On', { reminders: 0 }, 'Reminder cancelled'],
    ['Add to Calendar', {}, /^Open the saved file/],
    ['Get Passes', {}, /tickets\.example\.com/],
    ['Cancel', {}],
    ['Report Yolv', {}, 'Report Event'],
    ['Safety concern', {}],
    ['Submit Report', { reports: 1 }, 'Report Submitted'],
    ['Done', {}],
  ]);
  expect(saved.map((file) => file.suggestedFilename())).toEqual(['Dav Orozo.png', 'event.ics']);
  // path() waits until the download has finished. Index 1 is the calendar file, because the image
  // was saved first.
  expect(readFileSync(await saved[1].path(), 'utf8')).toContain('SUMMARY:Deep End');

  // Refuses both the direct table request and the RPC, whichever the page uses to save the answer.
  await page.route(/rest.*(event_rsvps|upsert_rsvp)/, (route) =>
    route.fulfill({ status: 403, json: { code: '42501', message: 'permission denied' } }),
  );
  await pressEach(onTop, readInteractions, [
    ['RSVP', {}, 'Are you going?'],
    ['Locked In', {}],
    ['Confirm RSVP', {}, 'Could not save RSVP. Try again.'],
    ['Close', {}],
  ]);
  // After the refusal the page must not keep the answer it tried to save: the count is still the
  // friend's 1, and the button offers "RSVP" again.
  await onTop.getByRole('button', { name: /^1 locked in/ }).waitFor();
  await onTop.getByRole('button', { name: 'RSVP', exact: true }).waitFor();

  // Opening a map needs no confirmation, unlike other external links.
  const map = page.context().waitForEvent('request', (request) => request.url().includes('q=Sky%20Deck'));
  await onTop.getByRole('button', { name: 'Sky Deck', exact: true }).click();
  await map;
  await pressEach(onTop, readInteractions, [['Close event details', {}]]);
  await onTop.waitFor({ state: 'detached' });
});

test('names the first guests of a large event, and counts all', async () => {
  const host = await app.backend.person('full_host');
  const id = await app.backend.insert('events', {
    author_id: host.id,
    title: 'Full House',
    event_date: daysAhead(1),
  });
  // Adds users full_1 to full_53 in one statement instead of creating 53 people one by one.
  await app.backend.sql(
    `with people as (
       insert into auth.users (id, email, raw_user_meta_data)
       select gen_random_uuid(), n || '@full.example', jsonb_build_object('username', 'full_' || n)
       from generate_series(1, 53) n returning id)
     select id from people`,
  );
  // The digit in the pattern keeps the host, full_host, off the guest list, so exactly 53 people
  // are going.
  await app.backend.sql(
    `insert into event_rsvps (event_id, user_id, status)
     select $1, id, 'going' from profiles where username ~ '^full_\\d'`,
    [id],
  );
  const page = await app.open({ as: host, at: `/event/${id}` });
  await page.getByRole('button', { name: /^53 locked in/ }).click();
  await page.getByText("Who's Locked In (53)").waitFor();
  // 53 - 3 = 50 guests are listed by name.
  await page.getByText('and 3 more').waitFor();
});
