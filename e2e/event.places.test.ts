/*
 * Checks how an event hands out its places: tiers, waitlists, switching and the admission of new
 * members, along with team updates and follower settings. Most tests create an event, open it for
 * one or more people and then compare the pages with the tables. Several depend on pages staying
 * open while somebody else acts, because the change has to reach them without a reload. The events
 * are deleted after each test, so none carries over into the next.
 */
import type { Page } from 'playwright-core';
import { waitUntil } from '../src/core/backend/testing';
import { daysAhead, journey } from './journey';

const app = journey();

/**
 * Hidden copies of a text don't count, and of several visible ones the first will do.
 */
const expectVisible = (page: Page, text: string | RegExp) =>
  page.getByText(text).filter({ visible: true }).first().waitFor();
/**
 * Takes the last match, which is the button of a dialog when the page below has one of the same
 * name.
 */
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).last();

/**
 * Gives the event a host of its own, named after the title. The extra columns are spread last, so
 * they can override the defaults, such as the date.
 */
async function post(title: string, more: Record<string, unknown> = {}) {
  const host = await app.backend.person(`host of ${title}`);
  const tomorrow = daysAhead(1);
  const row = { author_id: host.id, title, event_date: tomorrow, event_time: '19:00', ...more };
  return { host, id: await app.backend.insert('events', row) };
}

async function signIn(guest: Page, email: string) {
  await guest.getByRole('tab', { name: 'Sign in' }).click();
  // This button shows that the form has switched to signing in; filling in the fields earlier
  // could hit the form being replaced.
  await guest.getByRole('button', { name: 'Forgot password?' }).waitFor();
  await guest.getByLabel('Email', { exact: true }).fill(email);
  await guest.getByLabel('Password', { exact: true }).fill('secret1');
  // The exact name and the button role keep this apart from the tab of the same name.
  await guest.getByRole('button', { name: 'Sign in', exact: true }).click();
}

afterEach(() => app.backend.sql('delete from events'));

test('gives the last table to one guest, and a released one to the next', async () => {
  // One table and two guests who want it: exactly one of them can succeed.
  const { id } = await post('Piano on the Roof', {
    rsvp_tiers: JSON.stringify([
      { id: 'general', name: 'General', price: 180, capacity: 0 },
      { id: 'table', name: 'Table', price: 3200, capacity: 1 },
    ]),
  });
  const people = [await app.backend.person('early'), await app.backend.person('eager')];
  const pages = await Promise.all(people.map((as) => app.open({ as, at: `/event/${id}` })));
  const table = (page: Page) => page.getByRole('button', { name: /^Table, / });
  // Both pages must show the free table before anybody taps; otherwise one guest might never get
  // to try.
  for (const page of pages) await table(page).filter({ hasText: '1 left' }).scrollIntoViewIfNeeded();
  // The watchers are set up before the tap, so a message that soon disappears isn't missed. The
  // race then reduces whatever each page shows first to "booked" or "refused".
  const outcomes = await Promise.all(
    pages.map(async (page) => {
      const outcome = Promise.race([
        expectVisible(page, /^Table booked! R/).then(() => 'booked'),
        expectVisible(page, 'Table is sold out.').then(() => 'refused'),
        // The other guest's booking may be shown before this guest taps.
        table(page)
          .filter({ hasText: 'Sold Out', hasNotText: 'Yours' })
          .waitFor()
          .then(() => 'refused'),
      ]);
      // Not awaited, and its failure is ignored: if the other booking arrives first, the button
      // may no longer accept a click. The outcome is judged by the watchers alone.
      void table(page)
        .click()
        .catch(() => {});
      return outcome;
    }),
  );
  // Sorted because either guest may win.
  expect([...outcomes].sort()).toEqual(['booked', 'refused']);
  // From here on the steps go by role, whichever page that turned out to be.
  const [winner, loser] = [outcomes.indexOf('booked'), outcomes.indexOf('refused')];
  await table(pages[winner]).filter({ hasText: 'Yours' }).waitFor();
  await button(pages[winner], 'Show Ticket').click();
  const ticket = pages[winner].getByRole('dialog', { name: /^RSVP/ });
  await ticket.getByText('Table', { exact: true }).waitFor();

  await table(pages[loser]).filter({ hasText: 'Sold Out' }).waitFor();
  await button(pages[loser], 'Join Waitlist').click();
  await expectVisible(pages[loser], '1 person waiting');
  await expectVisible(pages[loser], "You're on the waitlist! We'll notify you if a spot opens.");

  // Changing the answer to "Not Going" gives the table back and so sets off the notice to the
  // waitlist.
  await ticket.getByRole('button', { name: 'Change my answer' }).click();
  await ticket.getByRole('radio', { name: 'Not Going' }).click();
  await ticket.getByRole('button', { name: 'Confirm RSVP' }).click();
  await ticket.getByRole('button', { name: 'Done' }).click();
  const notices = () =>
    app.backend.sql(`select recipient_id, body from notifications where type = 'waitlist'`);
  await waitUntil(notices, (rows) => rows.length > 0);
  // One notice in all, and it goes to the waiting guest, not to the one who gave up the table.
  expect(await notices()).toEqual([
    {
      recipient_id: people[loser].id,
      body: 'Table at "Piano on the Roof" has a place for you. First come, first served.',
    },
  ]);
  // The place is free for whoever comes first, not reserved, so the tier shows "1 left" again.
  await table(pages[loser]).filter({ hasText: '1 left' }).waitFor();
  // A second page of the same person, which starts outside the event and reaches it through the
  // notification.
  const elsewhere = await app.open({ as: people[loser] });
  await elsewhere.getByRole('tab', { name: /^Pings/ }).click();
  await elsewhere.getByText('A spot opened up 🎟️').click();
  await table(elsewhere).click();
  // The booking was made elsewhere, so the two pages that stayed open show that it spreads: to the
  // same person's other page and to the former holder.
  await table(pages[loser]).filter({ hasText: 'Yours' }).waitFor();
  await table(pages[winner]).filter({ hasText: 'Sold Out' }).waitFor();
  // Booking the table also removes the guest's entry from the waitlist.
  expect(await app.backend.sql('select * from event_waitlist')).toEqual([]);
});

test('offers the waitlist instead of RSVP when an event is full', async () => {
  // The limit of one place is used up below, while the tier still has 9. That separates a full
  // event from a full tier.
  const { id } = await post('Cellar Jazz', {
    max_attendees: 1,
    rsvp_tiers: JSON.stringify([{ id: 'bar', name: 'Bar seat', price: 90, capacity: 9 }]),
  });
  const first = await app.backend.person('first');
  await app.backend.insert('event_rsvps', { event_id: id, user_id: first.id, status: 'going' });
  const readWaitlist = () =>
    app.backend.sql('select user_id, tier_id from event_waitlist where event_id = $1', [id]);

  const ayo = await app.backend.person('ayo');
  const page = await app.open({ as: ayo, at: `/event/${id}` });
  await button(page, 'Join Waitlist').click();
  await expectVisible(page, '1 person waiting');
  // A tier can't be booked while the event itself is full.
  expect(await button(page, 'Bar seat, R 90, Sold Out').isDisabled()).toBe(true);
  // tier_id is null because the guest waits for the event as a whole, not for a tier.
  expect(await waitUntil(readWaitlist, (rows) => rows.length > 0)).toEqual([
    { user_id: ayo.id, tier_id: null },
  ]);
  await button(page, 'Leave Waitlist').click();
  await waitUntil(readWaitlist, (rows) => rows.length === 0);
  // An answer such as "Maybe" takes no place, so a full event still accepts it.
  await button(page, 'Other answers').click();
  await page.getByRole('radio', { name: 'Maybe' }).click();
  await button(page, 'Confirm RSVP').click();
  await expectVisible(page, 'Maybe see you there!');

  // A member with an email address is needed here, because this guest starts signed out and signs
  // in through the form.
  const { id: guestId, email } = await app.member('late');
  const guest = await app.open({ at: `/event/${id}` });
  await button(guest, 'Join Waitlist').click();
  // There is no second tap on "Join Waitlist": after the sign-in the page must carry out the first
  // one by itself.
  await signIn(guest, email);
  await expectVisible(guest, "You're on the waitlist! We'll notify you if a spot opens.");
  // Browsers show no notifications for a closed page.
  await expectVisible(guest, 'Notices reach you only while the app is open: look in now and then.');
  // Just the late guest is listed, since ayo left the waitlist above.
  expect(await readWaitlist()).toEqual([{ user_id: guestId, tier_id: null }]);
});

test("keeps a tier's waitlist position when the whole event sells out", async () => {
  // Two places in all, one of them in the booth. Selling the booth fills the tier, and one more
  // guest then fills the event.
  const { id } = await post('Vinyl Cellar', {
    max_attendees: 2,
    rsvp_tiers: JSON.stringify([{ id: 'booth', name: 'Booth', price: 500, capacity: 1 }]),
  });
  const [first, second, ayo] = await Promise.all(
    ['booth_first', 'seat_second', 'ayo_waits'].map((name) => app.backend.person(name)),
  );
  const going = { event_id: id, status: 'going' };
  await app.backend.insert('event_rsvps', { ...going, user_id: first.id, tier_id: 'booth' });
  const page = await app.open({ as: ayo, at: `/event/${id}` });
  await button(page, 'Join Waitlist').click();
  await expectVisible(page, "You're on the waitlist! We'll notify you if a spot opens.");
  // A guest without a tier takes the second place, 2 of 2, while ayo is already waiting for the
  // booth.
  await app.backend.insert('event_rsvps', { ...going, user_id: second.id });
  await expectVisible(page, 'Event is full');
  // The page must go on showing the wait for the booth instead of offering a new one for the whole
  // event.
  await expectVisible(page, 'Booth waitlist');
  await expectVisible(page, '1 person waiting');
  // Matches either label, takes the last such button and requires it to say "Leave". Looking for
  // "Leave Waitlist" alone would miss a "Join" button placed after it.
  await button(page, /^(Join|Leave) Waitlist$/)
    .filter({ hasText: 'Leave' })
    .waitFor();

  // This user is already on the waitlist, and signs in after tapping "Join Waitlist" while signed out.
  const { id: lateGuest, email } = await app.member('waits_late');
  // Entered directly in the table before the sign-in, so the page finds out about it only
  // afterwards.
  await app.backend.insert('event_waitlist', { event_id: id, user_id: lateGuest, tier_id: 'booth' });
  const guest = await app.open({ at: `/event/${id}` });
  await button(guest, 'Join Waitlist').click();
  await signIn(guest, email);
  await button(guest, 'Leave Waitlist').waitFor();
  await guest.waitForTimeout(1500); // time in which the tapped action could continue
  // Two rows, both still for the booth: the continued tap has neither added an entry nor replaced
  // the tier by null.
  expect(
    await app.backend.sql('select tier_id from event_waitlist where event_id = $1 order by joined_at', [id]),
  ).toEqual([{ tier_id: 'booth' }, { tier_id: 'booth' }]);
});

test('switches to another tier only after a confirmation', async () => {
  const { id } = await post('Runway Show', {
    rsvp_tiers: JSON.stringify([
      { id: 'standing', name: 'Standing', price: 150, capacity: 9 },
      { id: 'front', name: 'Front row', price: 300, capacity: 9 },
    ]),
  });
  const zola = await app.backend.person('zola');
  // Undefined until the first booking, which the route below uses to tell a first booking from a
  // switch.
  const readRsvp = async () =>
    (await app.backend.sql('select tier_id from event_rsvps where user_id = $1', [zola.id]))[0];
  const page = await app.open({ as: zola, at: `/event/${id}` });
  const tier = (name: RegExp) => page.getByRole('button', { name });
  // On a slow connection the tier stays busy until the response; no seat is reserved in the meantime.
  await page.route(/upsert_rsvp_tier/, async (route) => {
    // The lookahead skips the tier the guest already has, so the busy one must be the tier just
    // tapped.
    await tier(/^(Standing|Front row), (?!.*yours)/)
      .and(page.locator('[aria-busy=true]'))
      .waitFor();
    // Read before the request is sent on, so the table still has the old state: no ticket during
    // the first booking, and the ticket for Standing during the switch.
    expect(await button(page, 'Show Ticket').count()).toBe((await readRsvp()) ? 1 : 0);
    // The server books here, but the page doesn't get the answer until the fulfill below.
    const response = await route.fetch();
    // The number of free seats is broadcast before the response arrives.
    await page.waitForTimeout(2500);
    await route.fulfill({ response });
  });
  await tier(/^Standing, /).click();
  await expectVisible(page, /^Standing booked!/);
  // 9 places - 1 booked = 8 left.
  await tier(/^Standing, .* 8 left, yours/).waitFor();
  await tier(/^Front row, /).click();
  const question = page.getByRole('dialog', { name: 'Change to Front row?' });
  await question.getByText('You give up your place in Standing.').waitFor();
  await question.getByRole('button', { name: 'Cancel' }).click();
  // Cancelling leaves the booking as it was.
  expect(await readRsvp()).toEqual({ tier_id: 'standing' });
  await tier(/^Front row, /).click();
  // The locator found a dialog that has since closed; it is looked up again, so it serves for the
  // second question too.
  await question.getByRole('button', { name: 'Book Front row' }).click();
  await expectVisible(page, /^Front row booked!/);
  // The switch replaces the tier of the guest's booking, so the first row read is now the front
  // row.
  expect(await readRsvp()).toEqual({ tier_id: 'front' });
});

test("shows the team's updates on every open page", async () => {
  const { id, host } = await post('Kasi Market');
  // The second page belongs to a signed-out reader, and is open before the update is written.
  const [page, reader] = await Promise.all([
    app.open({ as: host, at: `/event/${id}` }),
    app.open({ at: `/event/${id}` }),
  ]);
  for (const openPage of [page, reader]) await openPage.getByText('Report Yolv').scrollIntoViewIfNeeded();
  await button(page, /^Event Updates/).click();
  await page.getByRole('radio', { name: 'Change' }).click();
  // The markup must come out as typed. If the page rendered it as HTML, the tags would vanish and
  // the reader's check below would find no such text.
  await page.getByLabel('Update', { exact: true }).fill('<b>Doors</b> at eight');
  await button(page, 'Post update').click();
  await expectVisible(page, 'Update posted!');
  await expectVisible(reader, '<b>Doors</b> at eight');
  // The message is stored unchanged too, so showing it as plain text is up to the page.
  expect(await app.backend.sql('select author_id, update_type, message from event_updates')).toEqual([
    { author_id: host.id, update_type: 'change', message: '<b>Doors</b> at eight' },
  ]);
});

test('stores notification preferences of a followed event, or keeps the sheet open', async () => {
  // Use an event in three days: the evening before, the crowd section loads above the button and moves it.
  const { id } = await post('Vinyl & Wine', { event_date: daysAhead(3) });
  const lebo = await app.backend.person('lebo');
  const page = await app.open({ as: lebo, at: `/event/${id}` });
  // The button ignores taps until it knows whether the user follows the event.
  await button(page, 'Follow event').and(page.locator(':not([aria-busy=true])')).click();
  await button(page, 'Notification preferences').click();
  const sheet = page.getByRole('dialog', { name: 'Notify me about' });
  // One switch is turned off and the others are left alone, so the row below shows both the change
  // and the defaults.
  await sheet.getByRole('switch', { name: 'Now playing' }).click();
  // Cuts the whole browser context off, which makes the save fail without any special response.
  await page.context().setOffline(true);
  await sheet.getByRole('button', { name: 'Save' }).click();
  await expectVisible(page, 'Could not save. Try again.');
  await page.context().setOffline(false);
  // The switch isn't touched again: the sheet must have kept the choice through the failed
  // attempt.
  await sheet.getByRole('button', { name: 'Save' }).click();
  await sheet.waitFor({ state: 'detached' });
  const rows = () =>
    app.backend.sql(
      'select user_id, notify_lineup, notify_nowplaying, notify_updates, notify_results from event_followers',
    );
  expect(await rows()).toEqual([
    {
      user_id: lebo.id,
      notify_lineup: true,
      notify_nowplaying: false,
      notify_updates: true,
      notify_results: true,
    },
  ]);
  await button(page, 'Following, unfollow event').click();
  await button(page, 'Follow event').waitFor();
  // Unfollowing removes the row, and the preferences go with it. The table is polled because the
  // button may change before the deletion is stored.
  await waitUntil(rows, (all) => all.length === 0);
});

test('puts new members on the waitlist until the host admits them', async () => {
  // Creates many members and backdates all profiles that exist so far. The order matters: whoever
  // is created after this statement counts as new.
  await app.backend.sql(`
    insert into auth.users (id, email) select gen_random_uuid(), 'here' || n || '@example.com' from generate_series(1, 201) n;
    update profiles set created_at = now() - interval '1 year'`);
  const { host, id } = await post('Supper Club', { capacity: 2 });
  // The host was created after the statement above and needs the same backdating, or would be a
  // new member as well.
  await app.backend.sql(`update profiles set created_at = now() - interval '1 year' where id = $1`, [
    host.id,
  ]);
  // Left with today's date, so both are new members.
  const [first, second] = [await app.backend.person('first_new'), await app.backend.person('second_new')];
  // One of the two places is taken. The second guest could still fit in, so the waitlist offered
  // below comes from being new, not from a full event.
  await app.backend.insert('event_rsvps', { event_id: id, user_id: first.id, status: 'going' });

  const guests = await app.open({ as: second, at: `/event/${id}` });
  await button(guests, 'RSVP').click();
  const sheet = guests.getByRole('dialog', { name: /^RSVP/ });
  await sheet.getByRole('radio', { name: 'Locked In' }).click();
  await sheet.getByRole('button', { name: 'Confirm RSVP' }).click();
  // Confirming didn't save the answer but led to this question.
  await expectVisible(guests, 'Join the waitlist?');
  await button(guests, 'Join Waitlist').click();
  await expectVisible(guests, "You're on the waitlist! We'll notify you if a spot opens.");

  const hosts = await app.open({ as: host, at: `/event/${id}` });
  const admitButton = button(hosts, 'Let them in');
  // The wheel scrolls whatever lies under the pointer, so the pointer must be over the page first.
  await hosts.mouse.move(195, 500);
  // Scrolls 300 pixels per attempt until the button exists. The scroll resolves to false, which
  // makes waitUntil try again.
  await waitUntil(async () => (await admitButton.count()) > 0 || hosts.mouse.wheel(0, 300).then(() => false));
  await admitButton.click();
  await expectVisible(hosts, 'Let new members in?');
  // The same name as the button that opened the question; the helper's last match is the one in
  // the dialog.
  await button(hosts, 'Let them in').click();
  await expectVisible(hosts, 'The waitlist is being notified now, in order.');
  await button(hosts, 'Let them in').waitFor({ state: 'detached' });

  // The guest's sheet has stayed open with the answer selected. The same button that led to the
  // waitlist now saves it, because the host has admitted new members.
  await sheet.getByRole('button', { name: 'Confirm RSVP' }).click();
  await sheet.getByRole('button', { name: 'Done' }).waitFor();
});
