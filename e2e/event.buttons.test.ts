import { readFileSync } from 'node:fs';
import type { Download } from 'playwright-core';
import { deedsOf, journey, PICTURE, pressEach } from './journey';

const app = journey();

test("a member presses everything on an event's page, and what it promises is stored", async () => {
  const [host, friend, lebo] = await Promise.all(
    ['host', 'friend', 'lebo'].map((name) => app.backend.person(name)),
  );
  const id = await app.backend.insert('events', {
    author_id: host.id,
    title: 'Deep End',
    event_date: new Date(Date.now() + 2 * 86_400_000).toISOString().slice(0, 10),
    event_time: '19:00',
    venue_name: 'Sky Deck',
    ticket_url: 'https://tickets.example.com/deep-end',
    media: JSON.stringify([{ url: PICTURE, type: 'image' }]),
  });
  await app.backend.insert('event_rsvps', { event_id: id, user_id: friend.id, status: 'going' });
  const page = await app.open({ at: `/event/${id}`, as: lebo });
  const stored = deedsOf(app.backend, lebo.id, id);
  const onTop = page.getByRole('dialog').last();
  const saved: Download[] = [];
  page.on('download', (file) => saved.push(file));

  await pressEach(onTop, stored, [
    ['Share this Yolv', {}, /^Copied\./],
    ['Like this image', { likes: 1 }],
    ['Unlike this image', { likes: 0 }],
    ['Download image', {}],
    ['Follow host', { follows: 1 }],
    ['Unfollow host', { follows: 0 }],
    ["View host's profile", {}, '@host'],
    ['Close', {}],
    ['Voru this event. 0 Vibes', { vibes: 1 }, '⚡ Voru sent!'],
    ['Take your vibe back. 1 Voru', { vibes: 0 }],
    ['See who is going: friend', {}, "Who's Locked In (1)"],
    ['Close', {}],
    ['1 Locked In', {}, "Who's Locked In (1)"],
    ['Close', {}],
    ['Locked In', { answer: 'going' }, "You're Locked In!"],
    ['Show Ticket', {}, 'Your ticket — show at door'],
    ['Done', {}],
    ['Maybe', { answer: 'maybe' }, 'Marked Maybe'],
    ['Not Going', { answer: 'not_going' }],
    ['Touch Down', {}, 'Touch Down opens on the day of the Yolv'],
    ['Remind Me', { reminders: 1 }, 'Reminder set — 1 hour before'],
    ['Reminder On', { reminders: 0 }, 'Reminder cancelled'],
    ['Add to Calendar', {}, /^Open the saved file/],
    ['Sky Deck', {}, /q=Sky%20Deck/],
    ['Cancel', {}],
    ['Get Passes', {}, /tickets\.example\.com/],
    ['Cancel', {}],
    ['Report Yolv', {}, 'Report Event'],
    ['Safety concern', {}],
    ['Submit Report', { reports: 1 }, 'Report Submitted'],
    ['Done', {}],
  ]);
  expect(saved.map((file) => file.suggestedFilename())).toEqual(['Dav Orozo.png', 'event.ics']);
  expect(readFileSync(await saved[1].path(), 'utf8')).toContain('SUMMARY:Deep End');

  await page.route(/rest.*(event_rsvps|upsert_rsvp)/, (route) =>
    route.fulfill({ status: 403, json: { code: '42501', message: 'permission denied' } }),
  );
  await pressEach(onTop, stored, [['Locked In', {}, 'Could not Voru. Try again.']]);
  await page.getByRole('radio', { name: 'Not Going', checked: true }).waitFor();
  await onTop.getByRole('button', { name: '1 Locked In', exact: true }).waitFor();
  await pressEach(onTop, stored, [['Close event details', {}]]);
  await onTop.waitFor({ state: 'detached' });
});
