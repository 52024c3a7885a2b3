/*
 * Tests what an event's team sees while roles, check-ins and activity change during a visit. Each
 * test starts with setUpNight, which stores a paid event by a host and the RSVP of one friend, and
 * then opens pages as one or both of them. Changes are made through the other person's page, the
 * backend or the friend's own client, and the open page must follow without a reload. Helper
 * locators wait for elements to appear or to be detached, which gives live updates time to arrive.
 */
import type { Page } from 'playwright-core';
import { DESKTOP, daysAhead, journey, visit } from './journey';

const app = journey();

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });

/**
 * The tuple type demands exactly two names: the host first, then the friend who is going.
 */
async function setUpNight(...names: [string, string]) {
  const [host, friend] = await Promise.all(names.map((name) => app.backend.person(name)));
  // The price of 180 and the friend's single RSVP are the basis of the revenue line "1 × R 180"
  // checked further down.
  const event_id = await app.backend.insert('events', {
    author_id: host.id,
    title: 'Piano on the Roof',
    event_date: daysAhead(0),
    event_time: '00:00',
    price: '180',
  });
  await app.backend.insert('event_rsvps', { event_id, user_id: friend.id, status: 'going' });
  return { host, friend, event_id };
}

test('gives a new co-host the tools live, until the role is removed', async () => {
  const { host, friend, event_id } = await setUpNight('host', 'friend');
  // Both pages are open before any role is given, so the friend's tools can only come from a live
  // change.
  const [hosts, friends] = [
    await app.open({ as: host, at: `/event/${event_id}`, device: DESKTOP }),
    await app.open({ as: friend, at: `/event/${event_id}`, device: DESKTOP }),
  ];
  await button(hosts, 'Manage Team').click();
  // Use only the keyboard.
  await button(hosts, '@friend').focus();
  await hosts.keyboard.press('Enter');
  // The pattern fixes only the start of the name, so further text in the same button does not
  // matter.
  await button(hosts, /^Co-Host/).focus();
  await hosts.keyboard.press('Enter');
  await friends.mouse.move(900, 500);
  await friends.mouse.wheel(0, 500);
  await button(friends, 'Scan tickets').waitFor();
  await button(hosts, 'Revoke the role of @friend').click();
  await button(friends, 'Scan tickets').waitFor({ state: 'detached' });
  await friends.getByText('You are no longer on the team of this Yolv.').waitFor();
});

test('shows the tools when the role is added while the page opens', async () => {
  const { friend, event_id } = await setUpNight('adds_me', 'just_added');
  const page = await app.open({ as: friend, device: DESKTOP });
  // The empty function only satisfies the type checker. A promise runs its executor at once, so
  // `listen` already holds `resolve` when the next statement starts.
  let listen = () => {};
  const isAdded = new Promise<void>((resolve) => {
    listen = resolve;
  });
  // Must be set up before the visit, since it affects only sockets opened afterwards. Messages
  // from the page wait for `isAdded`, so the page cannot subscribe to changes yet, while messages
  // from the server still pass.
  await page.routeWebSocket(/\/realtime\//, (socket) => {
    const server = socket.connectToServer();
    socket.onMessage((message) => void isAdded.then(() => server.send(message)));
  });
  // Starts waiting before the visit, because a response that arrives earlier would be missed. It
  // is awaited only after the navigation.
  const read = page.waitForResponse(/\/event_roles/);
  await visit(page, `/event/${event_id}`);
  await read;
  // The role is added after the first read and before the subscription reaches the server. Neither
  // of the two reports it, so the app has to notice it in another way.
  await app.backend.insert('event_roles', { event_id, user_id: friend.id, role: 'scanner' });
  listen();
  await button(page, 'Scan tickets').waitFor();
});

test("counts check-ins live, and shows the host the team's activity log", async () => {
  const { host, friend, event_id } = await setUpNight('uncle', 'kagiso');
  const page = await app.open({ as: host, at: `/event/${event_id}` });
  await button(page, /^Organizer Dashboard/).click();
  await page.getByRole('img', { name: '0 checked in, 0% rate' }).waitFor();
  // One going guest at R 180. Adding the same friend as a DJ below takes them out of the paying
  // guests and leaves 0.
  await page.getByText('1 × R 180').waitFor();
  // Performers don't pay an entry fee, so the revenue drops.
  await app.backend.insert('event_guests', { event_id, user_id: friend.id, role: 'dj' });
  await page.getByText('0 × R 180').waitFor();
  // The friend is the only one with an RSVP, so a single check-in moves the rate from 0% straight
  // to 100%.
  await app.backend.insert('event_checkins', { event_id, user_id: friend.id });
  await page.getByRole('img', { name: '1 checked in, 100% rate' }).waitFor();

  // After a failed request the numbers stay, with an error message.
  await page.route('**/rpc/event_counts', (route) => route.abort());
  await button(page, 'Refresh').click();
  await page.getByText('The numbers could not be loaded').waitFor();
  // Looks for the old numbers only after the error message is there, so they are known to have
  // outlived the failed request.
  await page.getByRole('img', { name: '1 checked in, 100% rate' }).waitFor();

  await button(page, 'Scan tickets').first().click();
  await page.getByRole('tab', { name: 'Live Feed' }).click();
  const feed = page.getByRole('dialog');
  await feed.getByText(`RSVP'd as "going"`).waitFor();
  // The friend writes this with their own client while the host's feed is open. throwOnError makes
  // a refused insert fail here instead of in the wait below.
  await friend.client.from('event_vibes').insert({ event_id }).throwOnError();
  await feed.getByText('vibed with your event').waitFor();
});

test("lists the host's activity above the events, with aliases for hidden users", async () => {
  const { host, friend, event_id } = await setUpNight('nomsa', 'shy_one');
  await app.backend.sql(`update profiles set identity_mode = 'ghost' where id = $1`, [friend.id]);
  await friend.client.from('event_vibes').insert({ event_id }).throwOnError();
  const page = await app.open({ as: host });
  await page.getByRole('radio', { name: 'Mine' }).click();
  // The two new activities are the RSVP from setUpNight and the vibe inserted above.
  await button(page, 'Activity Center, 2 new in last hour').click();
  const center = page.getByRole('dialog', { name: 'Activity Center' });
  await center.getByText(`RSVP'd to your event "Piano on the Roof"`).waitFor();
  // count() does not wait, so the entry above must be visible first. Of the two activities by the
  // hidden friend, only one may show the handle.
  expect(await center.getByText('@shy_one').count()).toBe(1);
  await center.getByRole('radio', { name: 'Followed' }).click();
  // The host follows nobody in this test, so this filter has to end in the empty message.
  await center.getByText('Your kingdom is quiet...').waitFor();
});
