/*
 * Runs end-to-end tests in which a host moves, edits or cancels an event while pages showing it
 * are open, then checks what those pages show and, in most tests, what the database holds. `post`
 * inserts an event with its host straight into the backend, `openEditSheet` takes the host's page
 * to the form, and `stored` reads the row back after a change. Waiting for a text or button serves
 * as the assertion for the interface. The tests share one `app`, so events and users are deleted
 * after each of them.
 */
import type { Page } from 'playwright-core';
import { DESKTOP, daysAhead, journey } from './journey';

const app = journey();
const TITLE = 'Piano on the Roof';

/**
 * `waitFor` waits until the text is visible and rejects at the timeout, so it asserts without
 * `expect`. Taking the first match keeps Playwright from rejecting a text that occurs twice.
 */
const expectVisible = (page: Page, text: string | RegExp) => page.getByText(text).first().waitFor();
/**
 * Without `exact`, a string matches part of a name and ignores case. Among several matches, the
 * one latest in the DOM is used.
 */
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).last();
const stored = async (id: string) => (await app.backend.sql('select * from events where id = $1', [id]))[0];

/**
 * `more` is spread last, so a test can override the default of tomorrow at 19:00. The host is
 * returned too, because tests sign in or call backend functions as the author.
 */
async function post(more: Record<string, unknown> = {}) {
  const host = await app.backend.person('host');
  const row = { author_id: host.id, title: TITLE, event_date: daysAhead(1), event_time: '19:00', ...more };
  return { host, id: await app.backend.insert('events', row) };
}
/**
 * The page must already show the event to its host. The returned locator is resolved on use, so
 * callers can also wait for the sheet to be detached.
 */
const openEditSheet = async (page: Page) => {
  const eventPage = page.getByRole('dialog', { name: /^Event details/ });
  await eventPage.getByRole('button', { name: 'Edit this event' }).click();
  return page.getByRole('dialog', { name: 'Edit Event' });
};

// The feed test expects an empty feed once its own two events are cancelled, so no event may
// remain from an earlier test.
afterEach(() => app.backend.sql('delete from events; delete from auth.users'));

test("syncs an RSVP between devices, and shows a postponed event's new time everywhere", async () => {
  const { host, id } = await post({ address: 'Sky Deck', city: 'Johannesburg' });
  const guest = await app.backend.person('guest');
  const phone = await app.open({ as: guest, at: `/event/${id}` });
  const laptop = await app.open({ as: guest, at: `/event/${id}`, device: DESKTOP });
  // Tab leads from the RSVP options to the ticket.
  await laptop.getByRole('radio', { name: 'Locked In' }).press('Enter');
  await button(laptop, 'Show Ticket').waitFor();
  // Three presses move the focus from "Locked In" past the other two options to the ticket button.
  // The names just document the stops; the loop uses their number.
  for (const _ of ['Maybe', 'Not Going', 'Show Ticket']) await laptop.keyboard.press('Tab');
  expect(await button(laptop, 'Show Ticket').evaluate((element) => element === document.activeElement)).toBe(
    true,
  );
  // Nothing was clicked on the phone, so its ticket button proves that the laptop's answer arrived
  // there.
  await button(phone, 'Show Ticket').waitFor();

  const wallet = await app.open({ at: '/profile', as: guest });
  await button(wallet, /My Tickets/i).click();
  const expectHour = (page: Page, hour: string) =>
    page.getByRole('dialog').getByText(hour).filter({ visible: true }).first().waitFor();
  // Seeing the old time first proves that 21:30 below comes from an update and not from the first
  // load.
  await expectHour(wallet, '19:00');

  const change = { p_event_id: id, p_payload: { event_time: '21:30' } };
  // The client reports a failed call in `error` instead of throwing, so without this check a
  // refused change would surface later as a timeout.
  expect((await host.client.rpc('update_event', change)).error).toBeNull();
  // Matches an ending such as "is now on Friday, 5 June at 21:30."
  await expectVisible(phone, /is now on \w+, \d+ \w+ at 21:30\.$/);
  for (const page of [phone, laptop, wallet]) await expectHour(page, '21:30');
  await phone.goBack();
  await phone.getByRole('tab', { name: /Pings/ }).click();
  await expectVisible(phone, '📢 New time');
});

test('keeps a removed tier for its guests, and cancels one date of a series', async () => {
  const tiers = [
    { id: 'vip', name: 'VIP', price: 450 },
    { id: 'table', name: 'Table', price: 3200 },
  ];
  const { host, id } = await post({
    price: '{"general":"150","Early Bird":"90"}',
    rsvp_tiers: JSON.stringify(tiers),
    is_recurring: true,
    recurrence_type: 'weekly',
  });
  const guest = await app.backend.person('guest');
  // The guest holds a VIP ticket and nobody holds "Table", so removing both tiers has to end
  // differently.
  await app.backend.insert('event_rsvps', {
    event_id: id,
    user_id: guest.id,
    status: 'going',
    tier_id: 'vip',
  });
  const page = await app.open({ as: host, at: `/event/${id}`, device: DESKTOP });
  let sheet = await openEditSheet(page);
  await sheet.getByRole('button', { name: 'Remove Early Bird' }).click();
  await sheet.getByRole('button', { name: 'Remove Table' }).click();
  await sheet.getByRole('button', { name: 'Remove VIP' }).click();
  await sheet.getByText(/Sold out · 1 guest keeps it/).waitFor();
  await sheet.getByRole('button', { name: 'Save Changes' }).click();
  // Saving an event of a series first asks which dates to change. The menu is looked up on the
  // page, not inside the sheet.
  await page.getByRole('menuitem', { name: /^All dates/ }).click();
  await expectVisible(page, 'Event updated!');
  // Arrays must match in length here, so the single entry also proves that "Table" is gone, while
  // VIP stays, marked as sold out.
  expect(await stored(id)).toMatchObject({
    price: '{"general":"150"}',
    rsvp_tiers: [{ ...tiers[0], sold_out: true }],
  });

  sheet = await openEditSheet(page);
  await sheet.getByRole('button', { name: 'Cancel Event' }).click();
  await page.getByRole('menuitem', { name: /^Only this date/ }).click();
  await expectVisible(page, 'Event cancelled — attendees notified');
  const phone = await app.open({ as: guest, at: `/event/${id}` });
  await button(phone, 'See the next date').click();
  await phone.getByRole('button', { name: 'RSVP', exact: true }).last().waitFor();
  // The inner call reads the cancelled date to find its successor, the outer one reads that
  // successor. It has no tiers, as the remaining one was kept just for a guest of the first date.
  expect(await stored((await stored(id)).next_event_id)).toMatchObject({
    status: 'published',
    rsvp_tiers: null,
  });
});

test("restores a weekly event's venue after a change for one night", async () => {
  // The first date is 1 day ahead and the next one 1 + 7 = 8 days ahead, exactly the end date. A
  // third would fall on day 15, so the series has two dates.
  const { host, id } = await post({
    address: 'Sky Deck',
    is_recurring: true,
    recurrence_type: 'weekly',
    recurrence_end_date: daysAhead(8),
  });
  const page = await app.open({ as: host, at: `/event/${id}` });
  // Stops after the click on save, because the first call is followed by a question about the
  // dates and the second is not. The caller waits for the returned sheet to close.
  const move = async (venue: string) => {
    const sheet = await openEditSheet(page);
    await sheet.getByLabel('Venue').fill(venue);
    await sheet.getByRole('button', { name: 'Save Changes' }).click();
    return sheet;
  };
  const sheet = await move('The Courtyard');
  await page.getByRole('menuitem', { name: /^Only this date/ }).click();
  // The row is read after the sheet has closed, since an earlier read could still find the old
  // venue.
  await sheet.waitFor({ state: 'detached' });
  const movedEvent = await stored(id);
  expect(movedEvent.address).toBe('The Courtyard');
  const next = await stored(movedEvent.next_event_id);
  expect(next).toMatchObject({ address: 'Sky Deck', status: 'published' });

  // The next date is a separate event by now, so the app doesn't ask which dates to change.
  await (await move('The Barn')).waitFor({ state: 'detached' });
  await expectVisible(page, 'Event updated! The next date has a page of its own and stays as it is.');
  expect([(await stored(id)).address, (await stored(next.id)).address]).toEqual(['The Barn', 'Sky Deck']);

  // Cancelling the last date doesn't cancel the earlier one.
  const last = await app.open({ as: host, at: `/event/${next.id}` });
  await (await openEditSheet(last)).getByRole('button', { name: 'Cancel Event' }).click();
  // No date follows this one, so a confirmation appears instead of the menu of dates. Either
  // dialog role is accepted.
  const question = last.getByRole('alertdialog').or(last.getByRole('dialog', { name: 'Cancel Event' }));
  await question.getByRole('button', { name: 'Cancel Event' }).click();
  await expectVisible(last, /^Event cancelled/);
  expect([(await stored(id)).status, (await stored(next.id)).status]).toEqual(['published', 'cancelled']);

  await (await openEditSheet(page)).getByRole('button', { name: 'Cancel Event' }).click();
  await page.getByRole('menuitem', { name: /^All dates/ }).click();
  await expectVisible(page, /^Event cancelled/);
  expect([(await stored(id)).status, (await stored(next.id)).status]).toEqual(['cancelled', 'cancelled']);
  await expectVisible(page, 'This Yolv was cancelled');
  await page.getByText('See the next date').waitFor({ state: 'detached' });
});

test('shows the feed again when its events were cancelled in the meantime', async () => {
  const { host, id } = await post();
  const later = { author_id: host.id, title: 'Jazz in the Yard', event_date: daysAhead(2) };
  const laterEvent = await app.backend.insert('events', later);
  const page = await app.open({ as: await app.backend.person('guest') });
  await expectVisible(page, TITLE);
  // The order matters: after the first cancellation the later event must still be listed, and
  // after the second the feed is empty.
  for (const [cancelledId, expectedText] of [
    [id, 'Jazz in the Yard'],
    [laterEvent, 'Nothing Upcoming Yet'],
  ] as const) {
    // The feed is left before the cancellation and opened again after it, so it has to cope with a
    // list that went out of date.
    await page.getByRole('tab', { name: 'Lineup' }).click();
    await host.client.rpc('cancel_event', { p_event_id: cancelledId, p_caller_id: host.id });
    await page.getByRole('tab', { name: 'Vuv Uvod' }).click();
    await page.getByText(expectedText).filter({ visible: true }).first().waitFor();
    // `count` doesn't wait, so this comes after the expected text has appeared.
    expect(await page.getByText(/hit a snag/).count()).toBe(0);
  }
});
