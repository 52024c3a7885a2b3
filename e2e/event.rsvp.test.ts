/*
 * Runs end-to-end tests of a guest's way from an event's card in the feed through the RSVP sheet
 * to the ticket, including age limits, full, suspended and cancelled events, and lost connections.
 * `post` inserts an event, `answer` opens the sheet, `choose` selects an option, and "Confirm
 * RSVP" submits it. `expectQrCode` compares the drawn code with a token that the test requests
 * from the backend itself. Several tests change rows while a page is open, to see that the page
 * follows without a reload.
 */
import type { Page } from 'playwright-core';
import QRCode from 'qrcode';
import { waitUntil } from '../src/core/backend/testing';
import { daysAhead, journey, PHONE, reload, visit } from './journey';

const app = journey();

/**
 * `exact` keeps "RSVP" from matching "Confirm RSVP" as well. It has no effect on regular
 * expressions.
 */
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });
const choose = (page: Page, name: string) => page.getByRole('radio', { name, exact: true }).click();
const expectVisible = (page: Page, text: string | RegExp) => page.getByText(text).first().waitFor();

/** Taps the RSVP button on an event's card in the feed. */
const answer = (page: Page, title: string) =>
  page
    .getByRole('article')
    .filter({ has: button(page, title) })
    .getByRole('button', { name: 'RSVP', exact: true })
    .click();

/**
 * The host's name contains the title, so two events in one test get different hosts. The event has
 * no time unless `more` sets one.
 */
async function post(title: string, more: Record<string, unknown> = {}) {
  const host = await app.backend.person(`host of ${title}`);
  const tomorrow = daysAhead(1);
  return app.backend.insert('events', { author_id: host.id, title, event_date: tomorrow, ...more });
}

afterEach(() => app.backend.sql('delete from events'));

/** Expects the visible QR code to encode this text: every dark run starts at the right module. */
async function expectQrCode(page: Page, text: string) {
  // Requiring a path makes the wait last until the code is drawn, not just until its frame exists.
  const code = page.getByRole('img', { name: /^your ticket/i }).locator('svg:has(path)');
  await code.waitFor();
  // The error correction level changes the modules, so it has to equal the level the app draws
  // with. `data` is one flat list, row after row, with `size` modules per row.
  const { data, size } = QRCode.create(text, { errorCorrectionLevel: 'L' }).modules;
  // Width of one module in the units of the path. A width of 210 for 21 modules gives 10.
  const cell = Number(await code.getAttribute('width')) / size;
  // Each match is a move command, which gives the point where a dark run starts.
  const runs = (await code.locator('path').getAttribute('d'))!.matchAll(/M([\d.]+) ([\d.]+)/g);
  // Turns a point into an index in `data`. With 21 modules of width 10, "M30 25" is row 2, column
  // 3, so 2 * 21 + 3 = 45. The expected list has the dark modules that start a row or follow a
  // light one. The check for the row start is needed because index 20 ends row 0 and index 21
  // starts row 1, so they aren't neighbours. The order is compared too, so the path must run row
  // by row.
  expect([...runs].map(([, x, y]) => Math.floor(+y / cell) * size + Math.round(+x / cell))).toEqual(
    [...data.keys()].filter((at) => data[at] && (at % size === 0 || !data[at - 1])),
  );
}

test('scrolls the birthday field into view when an RSVP requires it', async () => {
  await post('Late Vinyl', { age_restriction: 18 });
  const as = await app.backend.person('too_young');
  // 6000 days are a little over 16 years, which is below the limit of 18.
  await app.backend.sql('update profiles set birth_date = app.today() - 6000 where id = $1', [as.id]);
  // Motion is explicitly allowed here, so scrolling may be animated and the position is polled
  // below.
  const page = await app.open({ as, device: { ...PHONE, reducedMotion: 'no-preference' } });
  await answer(page, 'Late Vinyl');
  await choose(page, 'Maybe');
  await button(page, 'Check my birthday').click();
  // The field must end up near the left edge of the screen while the page itself hasn't shifted
  // sideways.
  await waitUntil(() =>
    page
      .getByPlaceholder('DD')
      .evaluate((field) => field.getBoundingClientRect().left < 50 && visualViewport!.pageLeft === 0),
  );
});

test('shows that an RSVP still needs confirmation below long content', async () => {
  await post('A Long Table Under the Old Trees of Kirstenbosch', {
    event_time: '19:00',
    venue_name: 'The Conservatory Lawn Behind the Lower Gate',
    city: 'Cape Town',
    capacity: 40,
    cover_url: app.picture,
  });
  // A small screen, together with the long title, the venue and the cover, leaves little room for
  // the button.
  const viewport = { width: 320, height: 568 };
  const page = await app.open({ as: await app.backend.person('small'), device: { ...PHONE, viewport } });
  await answer(page, 'A Long Table Under the Old Trees of Kirstenbosch');
  await choose(page, 'Locked In');
  // Measured before the click, because Playwright scrolls an element into view to click it, which
  // would hide the problem this test looks for. The bottom edge has to lie above 568.
  const { y, height } = (await button(page, 'Confirm RSVP').boundingBox())!;
  expect(y + height).toBeLessThan(viewport.height);
  await button(page, 'Confirm RSVP').click();
  await page.getByRole('status').getByText("You're Locked In! 🎉").waitFor();
});

test('leads from age check to RSVP and ticket, which stays available', async () => {
  const id = await post('Piano on the Roof', { venue_name: 'Sky Deck' });
  await post('Cellar Jazz', { age_restriction: 18 });
  const lebo = await app.backend.person('lebo');
  // The birth date makes the guest about 16, too young for one of the two events. The identity
  // mode leads to the privacy note expected further down.
  await app.backend.sql(
    `update profiles set birth_date = app.today() - 6000, identity_mode = 'ghost' where id = $1`,
    [lebo.id],
  );
  const page = await app.open({ as: lebo });

  await answer(page, 'Cellar Jazz');
  await choose(page, 'Maybe');
  await expectVisible(page, 'This Yolv is 18+. Add your birthday on your profile if this is a mistake.');
  // Choosing an option doesn't enable the button while the age check fails.
  expect(await button(page, 'Confirm RSVP').isDisabled()).toBe(true);
  await button(page, 'Close').click();

  await answer(page, 'Piano on the Roof');
  await choose(page, 'Locked In');
  await expectVisible(page, /^Nobody sees that you're going, except the host's team/);
  await button(page, 'Confirm RSVP').click();
  await expectVisible(page, "You're Locked In! 🎉");
  const [rsvp] = await app.backend.sql('select * from event_rsvps where user_id = $1', [lebo.id]);
  expect(rsvp).toMatchObject({ event_id: id, status: 'going' });
  // The test and the page request the token separately, so the comparison relies on one RSVP
  // yielding the same token again.
  const { data: ticket } = await lebo.client.rpc('generate_ticket_token', { p_rsvp_id: rsvp.id });
  await expectQrCode(page, ticket);
  // An id starting with "3f2a9c1e" gives "Ref: 3F2A9C1E".
  const reference = `Ref: ${rsvp.id.slice(0, 8).toUpperCase()}`;
  await expectVisible(page, reference);
  await button(page, 'Done').click();

  // Reloading drops what the page held in memory, so the ticket has to be found again from the
  // profile.
  await reload(page);
  await page.getByRole('tab', { name: 'Rera Vode' }).click();
  await button(page, /^My Tickets/).click();
  await expectVisible(page, reference);
  await page.getByRole('dialog').getByText('Sky Deck').waitFor();
  await expectQrCode(page, ticket);

  // Open the ticket offline, as at the venue's entrance.
  await button(page, 'Back').click();
  // The app is already loaded and has shown this ticket online, so it must now do without
  // requests.
  await page.context().setOffline(true);
  await button(page, /^My Tickets/).click();
  await page.getByRole('dialog').getByText('Sky Deck').waitFor();
  await expectQrCode(page, ticket);
});

test('asks performers for no entry fee, even offline or before opening the event', async () => {
  const event_id = await post('Deep Night', { price: '{"general":"150"}' });
  const [dj, guest] = [await app.backend.person('dj'), await app.backend.person('guest')];
  // Both are going to the same event and differ just in the `event_guests` row below, which makes
  // one of them a performer.
  for (const { id } of [dj, guest])
    await app.backend.insert('event_rsvps', { event_id, user_id: id, status: 'going' });
  await app.backend.insert('event_guests', { event_id, user_id: dj.id, role: 'dj' });
  const price = 'R 150 still to pay';
  // The number is how often the price may appear on the ticket: once for the guest, not at all for
  // the performer.
  for (const [as, isAsked] of [
    [guest, 1],
    [dj, 0],
  ] as const) {
    const page = await app.open({ as, at: '/profile' });
    await button(page, /^My Tickets/).click();
    await expectVisible(page, /^Ref: /);
    // Polled, because the price can change after the reference is shown. For the performer, a
    // count of 0 has a meaning only once the ticket is open.
    await waitUntil(async () => (await page.getByText(price).count()) === isAsked);
    // Opening the event page stores the ticket for offline use as well.
    await visit(page, `/event/${event_id}`);
    // Goes to the ticket, back to the answers and to the ticket again, so the ticket must also
    // survive a look at the options.
    for (const name of ['Show Ticket', 'Change my answer', 'Show Ticket'])
      await button(page, name).last().click();
    await page
      .getByRole('img', { name: /^your ticket/i })
      .locator('svg:has(path)')
      .waitFor();
    await page.getByRole('button', { name: 'Done', exact: true }).click();
    // Offline, the app restarts with nothing but the ticket.
    await waitUntil(() =>
      page.evaluate(() => Object.keys(localStorage).some((key) => key.includes('_ticket_'))),
    );
    // Blocks the data requests but not the app's own files. With the whole connection off, the
    // visit below couldn't load the page.
    await page.route('**/rest/**', (route) => route.abort());
    await visit(page, '/profile');
    await button(page, /^My Tickets/).click();
    await expectVisible(page, /^Ref: /);
    // The reference is visible by now, so the ticket has been built from stored data and the count
    // can be read at once.
    expect(await page.getByText(price).count()).toBe(isAsked);
  }
});

test('shows the ticket in the RSVP sheet once a queued RSVP is sent', async () => {
  await post('Slow Line');
  const page = await app.open({ as: await app.backend.person('patient') });
  await answer(page, 'Slow Line');
  await choose(page, 'Locked In');
  // The connection drops after the choice and before the confirmation, so the RSVP can't reach the
  // backend yet.
  await page.context().setOffline(true);
  await button(page, 'Confirm RSVP').click();
  // Leaves the RSVP unsent for a second, so that it doesn't simply succeed on a connection that is
  // back at once.
  await page.waitForTimeout(1000);
  await page.context().setOffline(false);
  // Nothing is confirmed a second time, so the button shows that the waiting RSVP was sent after
  // reconnecting.
  await page.getByRole('dialog').getByRole('button', { name: 'Show Ticket' }).click();
  await expectVisible(page, /^Ref: /);
});

test('opens the ticket of a suspended event, whose page explains the review', async () => {
  // The description serves as a marker: it must be missing while the event is suspended and return
  // afterwards.
  const id = await post('Kwela Night', {
    event_date: daysAhead(0),
    venue_name: 'Old Mill',
    description: 'Thabo owes me',
  });
  const busi = await app.backend.person('busi');
  // The RSVP's id is kept to request the token that the second phone's code is compared with.
  const rsvp_id = await app.backend.insert('event_rsvps', {
    event_id: id,
    user_id: busi.id,
    status: 'going',
  });
  // The RSVP exists before the event is suspended, so this guest already has a ticket at that
  // moment.
  await app.backend.sql('update events set auto_hidden = true where id = $1', [id]);
  const page = await app.open({ at: '/profile', as: busi });
  await button(page, /^My Tickets/).click();
  await expectVisible(page, 'We are checking this Yolv. Your ticket stays valid.');
  await button(page, /^Open Kwela Night, /).click();
  await expectVisible(page, /^Our team is checking this Yolv, so its page is closed/);
  // Checked after the explanation has appeared, since a page that is still loading would pass this
  // as well.
  expect(await page.getByText('Thabo owes me').count()).toBe(0);
  // A link opens the ticket too, on a phone without cached data.
  const otherPhone = await app.open({ at: `/event/${id}`, as: busi });
  await button(otherPhone, 'Show Ticket').click();
  const { data: ticket } = await busi.client.rpc('generate_ticket_token', { p_rsvp_id: rsvp_id });
  await expectQrCode(otherPhone, ticket);
  await button(otherPhone, 'Done').click();
  // A "maybe" RSVP shows the location, but no ticket.
  const maybeGuest = await app.backend.person('may_come');
  await app.backend.insert('event_rsvps', { event_id: id, user_id: maybeGuest.id, status: 'maybe' });
  const plan = await app.open({ at: `/event/${id}`, as: maybeGuest });
  await expectVisible(plan, 'Our team is checking this Yolv, so its page is closed for now.');
  await expectVisible(plan, /Old Mill/);
  // The venue is already visible, so the page has loaded and missing buttons are a result, not a
  // delay.
  expect(await plan.getByRole('button', { name: /^(Show Ticket|RSVP)$/ }).count()).toBe(0);
  // When the event is restored, its open page shows everything again.
  await app.backend.sql('update events set auto_hidden = false where id = $1', [id]);
  // This phone isn't reloaded after the ticket was closed, so the description has to arrive by
  // itself.
  await expectVisible(otherPhone, 'Thabo owes me');
  await button(otherPhone, /^Message raroz_/).waitFor();
});

test('gives the last seat to one of two guests; the other can choose "Maybe"', async () => {
  const id = await post('Deep End', { capacity: 1 });
  const people = [await app.backend.person('early'), await app.backend.person('eager')];
  const pages = await Promise.all(people.map((as) => app.open({ as })));
  // Both guests see the free seat and choose it before either confirms. Confirming inside this
  // loop would let the second guest see a full event from the start.
  for (const page of pages) {
    await answer(page, 'Deep End');
    await expectVisible(page, '1 spot left');
    await choose(page, 'Locked In');
  }
  await Promise.all(pages.map((page) => button(page, 'Confirm RSVP').click()));

  // Resolves to a label for whichever result the page shows first, and rejects if neither appears
  // in time.
  const outcome = (page: Page) =>
    Promise.race([
      expectVisible(page, "You're Locked In! 🎉").then(() => 'going'),
      button(page, 'Event Full')
        .waitFor()
        .then(() => 'refused'),
    ]);
  const outcomes = await Promise.all(pages.map(outcome));
  // Either guest may win, so the results are sorted for the comparison. Sorting a copy keeps
  // `outcomes` in the order of `pages`, which the index below depends on.
  expect([...outcomes].sort()).toEqual(['going', 'refused']);
  // With two guests, `1 - refusedIndex` is the other one: if guest 0 was refused, guest 1 has the
  // seat.
  const refusedIndex = outcomes.indexOf('refused');
  await expectVisible(pages[refusedIndex], 'This Yolv is sold out. You can still answer Maybe.');
  await choose(pages[refusedIndex], 'Maybe');
  await button(pages[refusedIndex], 'Confirm RSVP').click();
  await expectVisible(pages[refusedIndex], 'Maybe see you there!');
  // Exactly two rows prove that the refused attempt left none behind. Sorting by status makes the
  // order independent of who won.
  expect(
    await app.backend.sql('select user_id, status from event_rsvps where event_id = $1 order by status', [
      id,
    ]),
  ).toEqual([
    { user_id: people[1 - refusedIndex].id, status: 'going' },
    { user_id: people[refusedIndex].id, status: 'maybe' },
  ]);

  await app.backend.sql(`update events set status = 'cancelled' where id = $1`, [id]);
  await expectVisible(pages[1 - refusedIndex], 'This Yolv was cancelled');
  // The notice of the cancellation has to replace the confirmation, not appear next to it.
  expect(await pages[1 - refusedIndex].getByText("You're Locked In! 🎉").count()).toBe(0);
});

test('shows in the open RSVP sheet that an event was moved or cancelled', async () => {
  const id = await post('Low Tide', { event_time: '18:00' });
  const page = await app.open({ as: await app.backend.person('ayanda') });
  await answer(page, 'Low Tide');
  // The answer is chosen but not confirmed, so the sheet stays open while the event changes
  // underneath.
  await choose(page, 'Maybe');
  await app.backend.sql(`update events set event_time = '20:30' where id = $1`, [id]);
  // Looks inside the dialog, because the card in the feed behind it could show the new time as
  // well.
  await page.getByRole('dialog').getByText('20:30').waitFor();
  await app.backend.sql(`update events set status = 'cancelled' where id = $1`, [id]);
  await expectVisible(page, 'This Yolv was cancelled');
  expect(await button(page, 'Confirm RSVP').isDisabled()).toBe(true);
});

test('keeps price and ticket usable at double zoom, with a scannable code', async () => {
  const id = await post('Salt River Jam', { price: { general: '150' } });
  const nomsa = await app.backend.person('nomsa');
  await app.backend.insert('event_rsvps', { event_id: id, user_id: nomsa.id, status: 'going' });
  // Zooming to 200% halves the space in CSS pixels, so a phone of 390 by 844 is left with 195 by
  // 422.
  const viewport = { width: 195, height: 422 };
  const guest = await app.open({ at: `/event/${id}`, device: { ...PHONE, viewport } });
  await guest.getByRole('dialog').getByText('R 150', { exact: true }).waitFor();
  const page = await app.open({ as: nomsa, at: `/event/${id}`, device: { ...PHONE, viewport } });
  // The button has to stay wide enough to read and tap, and its right edge may not pass the edge
  // of the screen.
  const { x, width } = (await button(page, 'Show Ticket').boundingBox())!;
  expect(width).toBeGreaterThan(90);
  expect(x + width).toBeLessThanOrEqual(viewport.width);
  await button(page, 'Show Ticket').click();
  // The QR code with its white margin fits the card, which clips wider content.
  const code = page.getByRole('img', { name: /^your ticket/i });
  // Runs in the browser. In a dialog 195 pixels wide, the frame has to be narrower than 195 - 32 =
  // 163.
  const isWhole = (frame: Element) =>
    frame.getBoundingClientRect().width < frame.closest('[role=dialog]')!.clientWidth - 32;
  expect(await code.evaluate(isWhole)).toBe(true);
});
