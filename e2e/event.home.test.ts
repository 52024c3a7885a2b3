/*
 * Tests shared lifts on an event's page with several people looking at it at once. Riders and
 * drivers act in their own pages, and the checks compare what reaches the others or the database.
 * The first test moves by keyboard alone where it can, using a helper that tabs to a control; the
 * second taps fixed points on the screen, and the third enters the page through notifications.
 */
import type { Page } from 'playwright-core';
import { waitUntil } from '../src/core/backend/testing';
import { runningEventTimes } from '../src/core/time/testing';
import { DESKTOP, daysAhead, journey } from './journey';

const app = journey();

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name });

/** Presses Tab until the control has the focus, then backwards if its section has loaded too late. */
async function tabTo(page: Page, name: RegExp) {
  // Reads the name of the focused control: its label or, without one, its text.
  const at = () =>
    page.evaluate(() => {
      const { activeElement: here } = document;
      return here?.getAttribute('aria-label') ?? here?.textContent ?? '';
    });
  let key = 'Tab';
  // 120 presses are the limit, so a missing control ends in the failed expectation below, which
  // prints where the focus stopped, and not in an endless loop.
  for (let press = 0; press < 120 && !name.test(await at()); press++) {
    // This button stands for the end of the page. From here the direction stays reversed, to reach
    // sections that appeared behind the focus.
    if ((await at()) === 'Report Yolv') key = 'Shift+Tab';
    await page.keyboard.press(key);
    // Sections load as the focus comes near them.
    await page.waitForTimeout(50);
  }
  expect(await at()).toMatch(name);
}

test("hides an anonymous rider's name from everybody but the driver", async () => {
  const [host, naledi, shy, lwazi] = await Promise.all(
    ['host', 'naledi', 'shy', 'lwazi'].map((name) => app.backend.person(name)),
  );
  // Set before the pages open, so shy is anonymous from the first request on.
  await app.backend.sql(`update profiles set identity_mode = 'ghost' where id = $1`, [shy.id]);
  const event_id = await app.backend.insert('events', {
    author_id: host.id,
    title: 'Late show',
    ...runningEventTimes(),
  });
  // With a single seat, shy's pending request is enough for lwazi to see "Full", before the driver
  // has accepted anybody.
  const car = { event_id, driver_id: naledi.id, seats_available: 1, departure_area: 'Melville' };
  await app.backend.insert('event_carpools', car);

  const [guestPage, driver, otherGuestPage] = await Promise.all([
    app.open({ at: `/event/${event_id}`, as: shy, device: DESKTOP }),
    app.open({ at: `/event/${event_id}`, as: naledi }),
    app.open({ at: `/event/${event_id}`, as: lwazi, device: DESKTOP }),
  ]);
  await tabTo(guestPage, /^Request Seat from naledi/);
  await guestPage.keyboard.press('Enter');
  await guestPage.getByText('Pending').waitFor();
  // The pressed button has disappeared; the next Tab continues from its position.
  await tabTo(guestPage, /^Lift of naledi/);

  // lwazi isn't part of this lift, so the page offers a report, and the name must stay hidden
  // there.
  await tabTo(otherGuestPage, /^Report lift of naledi/);
  await otherGuestPage.getByText('Full').waitFor();
  await tabTo(driver, /^Manage/);
  await driver.keyboard.press('Enter');
  await button(driver, /^Accept /).click();
  // The driver is the exception and gets the name once the rider is accepted.
  await driver.getByText('@shy').waitFor();
  await guestPage.getByText('Accepted').waitFor();
  // count() reads the page once without waiting, so it runs after the acceptance has reached the
  // rider's page.
  expect(await otherGuestPage.getByText('shy').count()).toBe(0);
});

test("ignores a driver's second tap when another rider has moved up", async () => {
  const [driver, first, second] = await Promise.all(
    ['driver', 'first', 'second'].map((name) => app.backend.person(name)),
  );
  const event_id = await app.backend.insert('events', {
    author_id: driver.id,
    title: 'Last train',
    ...runningEventTimes(),
  });
  // Three seats for two riders: the second request can't stay pending just because the car is
  // full.
  const car = { event_id, driver_id: driver.id, seats_available: 3, departure_area: 'Melville' };
  const carpool_id = await app.backend.insert('event_carpools', car);
  // Inserted one after the other, so that created_at gives the order the final query relies on.
  for (const { id: rider_id } of [first, second])
    await app.backend.insert('event_carpool_requests', { carpool_id, rider_id, event_id });

  const page = await app.open({ at: `/event/${event_id}`, as: driver });
  await tabTo(page, /^Manage, your lift/);
  await page.keyboard.press('Enter');
  const accept = button(page, /^Accept /);
  // Both requests must be listed before the position is measured, or the list could still shift.
  await accept.nth(1).waitFor();
  // The taps use a fixed point instead of the locator. Once the first rider is accepted, the
  // second one's button may lie under the same finger, and that is the accident to rule out.
  const { x, y } = (await accept.first().boundingBox())!;
  await page.touchscreen.tap(x + 10, y + 10);
  await page.getByText('Accepted').waitFor();
  // Wait until the list has been refetched.
  await page.waitForTimeout(400);
  // Same point, soon after the list has changed. The second rider must remain pending.
  await page.touchscreen.tap(x + 10, y + 10);
  await page.waitForTimeout(400);
  const requestsQuery = 'select status from event_carpool_requests where carpool_id = $1 order by created_at';
  expect(await app.backend.sql(requestsQuery, [carpool_id])).toEqual([
    { status: 'accepted' },
    { status: 'pending' },
  ]);
});

test("opens the driver's own lift from a seat request's notification", async () => {
  const [driver, rider, secondRider] = await Promise.all(
    ['at_the_wheel', 'along', 'late'].map((name) => app.backend.person(name)),
  );
  const event_id = await app.backend.insert('events', {
    author_id: rider.id,
    title: 'Long page',
    event_date: daysAhead(1),
  });
  const car = { event_id, driver_id: driver.id, seats_available: 3, departure_area: 'Melville' };
  const carpool_id = await app.backend.insert('event_carpools', car);
  // Sends the request as the rider, under that user's own permissions, and throws if it is
  // refused, so the test doesn't wait in vain for a notification.
  const requestSeat = ({ id, client }: typeof rider) =>
    client.from('event_carpool_requests').insert({ carpool_id, event_id, rider_id: id }).throwOnError();
  await requestSeat(rider);

  const page = await app.open({ at: '/notifications', as: driver });
  await page.getByText('Somebody asks for a seat').click();
  const manage = button(page, 'Manage, your lift');
  await manage.waitFor();
  const [lift, title] = [manage, page.getByRole('heading', { name: 'Long page' })];
  // Opened from the notification, the page puts the driver's lift above the event's title.
  expect((await lift.boundingBox())!.y).toBeLessThan((await title.boundingBox())!.y);

  // Another request arrives as a system notification, and is tapped while the page is scrolled down.
  await button(page, 'Report Yolv').scrollIntoViewIfNeeded();
  // A negative y means that the lift has left the screen at the top; without this the final check
  // would prove nothing.
  expect((await lift.boundingBox())!.y).toBeLessThan(0);
  // Replaces the browser's Notification with a class that keeps the notice in window.notice, and
  // makes the page count as hidden until there is one. The event at the end lets the page notice
  // that it is hidden. All this must be in place before the second request is sent.
  await page.evaluate(`localStorage.setItem('zuzez_web_push', '1');
    window.Notification = class { static permission = 'granted'; constructor() { window.notice = this; } close() {} };
    Object.defineProperty(document, 'visibilityState', { get: () => window.notice ? 'visible' : 'hidden' });
    document.dispatchEvent(new Event('visibilitychange'))`);
  await requestSeat(secondRider);
  await waitUntil(() => page.evaluate('!!window.notice'));
  // Plays the user's return: the page learns that it is visible again, then the notice's click
  // handler runs as if tapped.
  await page.evaluate(`document.dispatchEvent(new Event('visibilitychange')); window.notice.onclick()`);
  await waitUntil(async () => (await lift.boundingBox())!.y > 0);
});
