/*
 * Checks the Explore page and the roulette with events placed a few hours before or after the
 * current time. `post` writes these events for the `host` that `beforeEach` renews, after which
 * all older events are deleted, so the tests can rely on exact results. The first test goes
 * through live updates, the mood filter and the scroll position; the second spins the wheel with
 * and without a matching event.
 */
import type { Locator, Page } from 'playwright-core';
import { waitUntil } from '../src/core/backend/testing';
import { shortDate } from '../src/core/time/dates';
import { DAY_MS, formatTimeOfDay, HOUR_MS, localDay } from '../src/core/time/time';
import { DESKTOP, journey } from './journey';
import { waitForChannel } from './liveChannels';

const app = journey();

let host: Awaited<ReturnType<typeof app.backend.person>>;
/**
 * Date and time come from the same moment, so an event two hours ahead at 23:00 gets tomorrow's
 * date and 01:00. `row` is spread last and can override any default, such as the category.
 */
const post = (title: string, hoursAhead: number, row: object = {}) => {
  const start = Date.now() + hoursAhead * HOUR_MS;
  const at = { event_date: localDay(start), event_time: formatTimeOfDay(start) };
  return app.backend.insert('events', {
    author_id: host.id,
    title,
    ...at,
    end_time: formatTimeOfDay(start + HOUR_MS),
    venue_name: 'The Yard',
    category: 'music',
    ...row,
  });
};

/** Flicks the strip; the touch ends before the browser reports any scrolling. */
async function flick(page: Page, strip: Locator) {
  await strip.scrollIntoViewIfNeeded();
  const { y, height } = (await strip.boundingBox())!;
  const touch = await page.context().newCDPSession(page);
  // The finger goes down at x = 300, moves left to 200 and 100, and lifts at null, which sends an
  // empty list of touch points. The wait below ends once `scrollLeft` is no longer 0.
  for (const x of [300, 200, 100, null]) {
    const type = x === 300 ? 'touchStart' : x ? 'touchMove' : 'touchEnd';
    const touchPoints = x ? [{ x, y: y + height / 2 }] : [];
    await touch.send('Input.dispatchTouchEvent', { type, touchPoints });
  }
  await waitUntil(() => strip.evaluate((element) => element.scrollLeft), Boolean);
}

beforeEach(async () => {
  host = await app.backend.person(`host_${Date.now()}`);
  await app.backend.sql('delete from events');
});

test('finds an event by mood, restores the scroll position and shows new events live', async () => {
  for (let n = 0; n < 12; n++) await post(`Tonight ${n}`, 2);
  await post('Braai', 72, { category: 'food' });
  await post('Amapiano Rooftop', 72);
  const page = await app.open({ at: '/explore' });
  await page.getByRole('button', { name: /^Featured event: Tonight/ }).waitFor();

  // The page has to be subscribed before the insert, or the new event could be missed.
  await waitForChannel(page, 'events_feed');
  await post('Pop-up Gig', 1);
  await page.getByRole('button', { name: /^Event: Pop-up Gig/ }).waitFor();

  await flick(page, page.getByRole('list', { name: 'Happening now' }));
  await page.getByRole('checkbox', { name: 'Hype' }).press(' ');
  const results = page.getByRole('list', { name: 'Hype Zuzez' });
  const day = shortDate(localDay(Date.now() + 3 * DAY_MS), { weekday: true });
  const concert = results.getByRole('button', {
    name: new RegExp(`^Event: Amapiano Rooftop, .*${day}, .*0 vibing$`),
  });
  // Each poll scrolls to the current end again, because the strip can grow when more cards are
  // rendered.
  await waitUntil(async () => {
    await results.evaluate((strip) => {
      strip.scrollLeft = strip.scrollWidth;
    });
    return concert.isVisible();
  }, Boolean);
  await concert.click();
  await page.getByRole('dialog', { name: /Amapiano Rooftop/ }).waitFor();
  await page.getByRole('button', { name: 'Close event details' }).click();
  // Nothing scrolls the strip after the dialog closes, so the card has to be back by itself.
  await concert.waitFor();
  expect(await results.getByRole('button', { name: /Braai/ }).count()).toBe(0);

  await page.getByRole('button', { name: 'See all, Hype Zuzez' }).click();
  await results.waitFor({ state: 'detached' });
});

test('picks an available event in the roulette, or reports that there is none', async () => {
  // These events started 90 minutes ago and last one hour, so they ended half an hour ago. Each of
  // the three spins can only land on the one still to come.
  for (const n of [1, 2, 3]) await post(`Over ${n}`, -1.5);
  await post('Still to come', 5);
  const page = await app.open({ device: DESKTOP });
  await page.getByRole('button', { name: 'Voru Roulette' }).click();
  const sheet = page.getByRole('dialog', { name: 'Voru Roulette' });
  for (let spin = 0; spin < 3; spin++) {
    await sheet.getByRole('button', { name: 'Spin the Wheel' }).click();
    await sheet.getByRole('status').getByText('Still to come').waitFor();
  }
  await sheet.getByRole('radio', { name: 'Comedy' }).click();
  await sheet.getByRole('button', { name: 'Spin the Wheel' }).click();
  await sheet.getByText(/^No Comedy here/).waitFor();

  await sheet.getByRole('radio', { name: 'Music' }).click();
  await sheet.getByRole('button', { name: 'Spin the Wheel' }).click();
  await sheet.getByRole('button', { name: 'Open Event Details' }).click();
  await page.getByRole('dialog', { name: /Still to come/ }).waitFor();
});
