/*
 * Checks the calendar page: filters, live changes, arrow keys, the user's own RSVPs and recovery
 * after a lost connection. Before each test a new `host` replaces the old one and all events are
 * deleted; then two events are posted for the same coming Friday. The tests change rows through
 * the clients of the host or the guest while the page is open, and wait for it to follow without a
 * reload.
 */
import { addDays, localDay, weekdayOf } from '../src/core/time/time';
import { DESKTOP, journey, reload } from './journey';

const app = journey();

/** Returns the coming Friday, never today. */
const nextFriday = () => addDays(localDay(), ((4 - weekdayOf(localDay()) + 7) % 7) + 1);

let host: Awaited<ReturnType<typeof app.backend.person>>;
/**
 * Without an `event_date` in `row`, the event falls on the coming Friday, 1 to 7 days ahead: on a
 * Thursday (4) the formula gives 0 + 1 = 1 day, on a Friday (5) it gives 6 + 1 = 7. The returned
 * id lets a test change the row later.
 */
const post = async (title: string, row: object = {}) => {
  const { data } = await host.client
    .from('events')
    .insert({ title, event_date: nextFriday(), event_time: '19:00', venue_name: 'The Yard', ...row })
    .select('id')
    .single()
    .throwOnError();
  return data.id as string;
};

beforeEach(async () => {
  host = await app.backend.person(`host_${Date.now()}`);
  await app.backend.sql('delete from events');
  // The main category is not music; the Music filter has to find this event through `categories`.
  await post('Concert on the Roof', { category: 'nightlife', categories: ['concert'] });
  await post('Friday Braai', { category: 'food' });
});

test('finds a Friday concert by taps, and shows new events live', async () => {
  const page = await app.open({ at: '/calendar' });
  await page.getByRole('button', { name: /^Friday, .*, has events$/ }).click();
  await page.getByRole('status').getByText('2 yolvs').waitFor();
  await page.getByRole('radio', { name: 'Music', exact: true }).click();
  const card = (title: string) => page.getByRole('button', { name: new RegExp(`^${title}, 19:00`) });
  await card('Friday Braai').waitFor({ state: 'detached' });

  const newEvent = await post('Surprise Concert', { category: 'music' });
  await card('Surprise Concert').waitFor();
  // `count()` below doesn't wait. This event is therefore posted before the cancellation, and the
  // count is taken once the cancellation has reached the page.
  await post('Surprise Braai', { category: 'food' });
  await host.client.from('events').update({ status: 'cancelled' }).eq('id', newEvent).throwOnError();
  await card('Surprise Concert').waitFor({ state: 'detached' });
  expect(await card('Surprise Braai').count()).toBe(0);

  await card('Concert on the Roof').click();
  await page.getByRole('dialog', { name: /Concert on the Roof/ }).waitFor();
  await page.getByRole('button', { name: 'Close event details' }).click();
  await card('Concert on the Roof').waitFor();
  expect(await page.getByRole('radio', { name: 'Music', exact: true }).isChecked()).toBe(true);
});

test("moves between days with arrow keys, and lists the user's own RSVPs", async () => {
  const me = await app.backend.person(`me_${Date.now()}`);
  const event = await post('Jazz in the Yard', { event_date: addDays(localDay(), 7) });
  const rsvp = { event_id: event, user_id: me.id };
  await me.client
    .from('event_rsvps')
    .insert({ ...rsvp, status: 'maybe' })
    .throwOnError();
  const page = await app.open({ at: '/calendar', as: me, device: DESKTOP });
  await page.getByRole('radio', { name: '⚡ Locked In' }).click();
  await page.getByText('No yolvs on this day').waitFor();
  await page.getByRole('button', { name: /, today/ }).click();
  // One row down is one week, from today to the event's date at +7. After the event moves to +8,
  // one step to the right reaches it again.
  await page.keyboard.press('ArrowDown');
  const jazz = page.getByRole('button', { name: /^Jazz in the Yard, .*Maybe/ }).first();
  await jazz.waitFor();
  const newDate = { event_date: addDays(localDay(), 8) };
  await host.client.from('events').update(newDate).eq('id', event).throwOnError();
  await page.getByText('No yolvs on this day').waitFor();
  await page.keyboard.press('ArrowRight');
  await jazz.waitFor();
  await me.client.from('event_rsvps').delete().match(rsvp).throwOnError();
  await jazz.waitFor({ state: 'detached' });
});

test('loads a failed day when the backend is reachable again', async () => {
  await post('Late Show', { event_date: localDay(), event_time: '23:59' });
  const page = await app.open();
  // The fake clock has to be installed before the reload, so that the app starts its timers on it.
  await page.clock.install();
  await reload(page);
  // Wait for the app's first connection check.
  await page.clock.runFor(2000);
  // The matcher is kept in a constant because `unroute` needs the same function to remove the
  // handler. Other paths, such as the app's own files, still load.
  const isBackend = (url: URL) => /^\/(rest|auth|realtime)\//.test(url.pathname);
  await page.route(isBackend, (route) => route.abort());
  await page.getByRole('tab', { name: 'Lineup' }).click();
  await page.getByText('This day could not be loaded').waitFor();
  await page.clock.fastForward(15_000);
  await page.getByText('No internet connection').waitFor();
  await page.unroute(isBackend);
  // Jumps over the wait for the next connection check. After that, the failed day has to load
  // without another tap.
  await page.clock.fastForward(15_000);
  await page.getByText('Back online').waitFor();
  await page
    .getByRole('button', { name: /^Late Show/ })
    .first()
    .waitFor({ timeout: 8000 });
});
