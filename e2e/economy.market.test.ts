/*
 * Takes service bookings through their whole life: booking, payment, review and dispute, plus
 * posting a gig. `createClientAndDriver` prepares two people and one service, `openMarket` leads
 * to the marketplace, and the result is checked both on the page and in the database. Several
 * tests use `withLostResponses`, where the backend does the work but the app sees a failure. The
 * app then has to find out what was stored, rather than book or pay twice.
 */
import type { Page } from 'playwright-core';
import { waitUntil } from '../src/core/backend/testing';
import { addDays, localDay } from '../src/core/time/time';
import { DESKTOP, journey, reload } from './journey';

// Run the build with the launch settings of the release: the marketplace is already open there.
const app = journey('schema', 'shipped');

const SOWETO = { lat: -26.25, lon: 27.9 };
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });

/** Runs `act` while matching requests are stored without returning a response. */
async function withLostResponses(page: Page, request: RegExp, act: () => Promise<unknown>) {
  // `route.fetch()` carries out the request on the backend, and the abort then hides the answer
  // from the page. Preflight requests pass through, because the browser would not send the real
  // request without their answer. Without the final `unroute`, later requests would lose their
  // answers as well.
  await page.route(request, async (route) => {
    if (route.request().method() === 'OPTIONS') return route.fallback();
    await route.fetch();
    await route.abort('connectionreset');
  });
  await act();
  await page.unroute(request);
}

async function createClientAndDriver(...names: [client: string, driver: string]) {
  // `Promise.all` keeps the order of the names, so the first person is the client and the second
  // the driver.
  const [client, driver] = await Promise.all(names.map((name) => app.backend.person(name)));
  await app.backend.sql('update profiles set lat = $1, lon = $2', [SOWETO.lat, SOWETO.lon]);
  // The agreed price is the middle of this range: (350 + 900) / 2 = R 625, stored as 62,500 cents.
  // Tests that expect an amount depend on these two numbers.
  await app.backend.insert('service_nodes', {
    user_id: driver.id,
    service_type: 'Bakkie',
    price_min: 350,
    price_max: 900,
    available: true,
  });
  return { client, driver };
}

async function openMarket(page: Page) {
  // The "Start Discovery" section loads above the marketplace and moves it.
  await button(page, 'Start Discovery').waitFor();
  await button(page, /^Yolv services/).click();
  await page.getByRole('heading', { name: 'Service Nodes' }).waitFor();
}

/**
 * Returns a function, so that each call reads the current rows and one reader can serve before and
 * after a step.
 */
const createBookingReader = (client: { id: string }) => () =>
  app.backend.sql('select status, amount_cents, pickup_address from service_bookings where client_id = $1', [
    client.id,
  ]);

test('books and pays a transport service once, despite lost responses', async () => {
  const { client, driver } = await createClientAndDriver('nomvula', 'bongani');
  const readBookings = createBookingReader(client);
  const page = await app.open({ as: client, at: '/explore' });
  await openMarket(page);
  await button(page, 'Book bongani').click();
  const lock = button(page, 'Book');
  await lock.click();
  await page.getByText('Please fill in all fields').waitFor();
  await page.getByLabel('Pickup Address').fill('7 Vilakazi St');
  await page.getByLabel('Drop-off Address').fill('264 Fox St');
  const when = page.getByLabel('Date & Time');
  // Yesterday's date has to be refused before anything is sent; the same form then goes through
  // with a date nine days ahead.
  await when.fill(`${addDays(localDay(), -1)} 09:00`);
  await lock.click();
  await page.getByText('This day has passed. Check the year.').waitFor();
  await when.fill(`${addDays(localDay(), 9)} 09:00`);

  // The pattern also covers reads of the bookings, so the app can't look up what became of its
  // request and has to report a failure, although the row is stored.
  await withLostResponses(page, /\/rest\/v1\/service_bookings/, async () => {
    await lock.click();
    await page.getByText(/^Booking failed/).waitFor();
  });
  // The page is closed during the request: the next attempt finds the booking that the first one stored.
  await reload(page);
  await openMarket(page);
  await button(page, 'Book bongani').click();
  // Different details are entered on purpose of comparison: if the second attempt made a new
  // booking, the pickup address would be "Elsewhere" and the table would hold two rows.
  for (const field of ['Pickup Address', 'Drop-off Address', 'Date & Time'])
    await page.getByLabel(field).fill('Elsewhere');
  await lock.click();
  await page.getByText('7 Vilakazi St').waitFor();
  await page.getByText('The app takes no payment yet. Pay each other directly.').first().waitFor();
  expect(await readBookings()).toEqual([
    { status: 'escrow_held', amount_cents: 62_500, pickup_address: '7 Vilakazi St' },
  ]);

  const his = await app.open({ as: driver, at: '/notifications', device: DESKTOP });
  await his.getByText('You have a new booking').click();
  await his.getByRole('group', { name: 'From' }).getByText('7 Vilakazi St').waitFor();
  await his.getByRole('link', { name: '@nomvula' }).press('Enter');
  await his.getByRole('button', { name: 'Message' }).first().waitFor();

  const received = button(page, 'Cargo Received ✓');
  await received.click();
  // Cancelling the confirmation must leave the money held, as the next check shows.
  await button(page, 'Cancel').click();
  expect((await readBookings())[0].status).toBe('escrow_held');
  // Only requests with `provider_id` in the query lose their answer here. The success message has
  // to appear inside this block, while the answers are still being dropped.
  await withLostResponses(page, /\/rest\/v1\/service_bookings\?.*provider_id/, async () => {
    await received.click();
    // The confirmation has a button with the same name, so there are two matches now and the last
    // one confirms.
    await received.last().click();
    await page.getByText('The job is done!').waitFor();
  });
  const [{ wallet_balance }] = await app.backend.sql('select wallet_balance from profiles where id = $1', [
    driver.id,
  ]);
  // The driver gets 62,500 cents as R 625. A second payment after the lost response would make it
  // 1,250. `Number` lets the comparison work whether the balance arrives as a string or a number.
  expect([(await readBookings()).map(({ status }) => status), Number(wallet_balance)]).toEqual([
    ['completed'],
    625,
  ]);
  await page.getByText('85 · 1 client').waitFor();
});

test('asks for confirmation when price or service changed before the booking', async () => {
  const { client } = await createClientAndDriver('zodwa', 'yusuf');
  const readBookings = createBookingReader(client);
  const page = await app.open({ as: client, at: '/explore', device: DESKTOP });
  await openMarket(page);
  await button(page, 'Book yusuf').click();
  // The date field accepts free text: "Here" is no date, yet the booking at the end of this test
  // goes through with it.
  for (const field of ['Pickup Address', 'Drop-off Address', 'Date & Time'])
    await page.getByLabel(field).fill('Here');
  // The sheet is already open with the old price. The new middle is (350 + 9,650) / 2 = R 5,000,
  // and the first tap may only announce it.
  await app.backend.sql('update service_nodes set price_max = 9650');
  const lock = button(page, 'Book');
  await lock.click();
  await page.getByText('The price is now R 5,000. Nothing was booked yet.').waitFor();
  expect(await readBookings()).toEqual([]);
  await app.backend.sql(`update service_nodes set service_type = 'Packing'`);
  await lock.click();
  await page.getByText('They offer something else now, Packing. Nothing was booked.').waitFor();
  expect(await readBookings()).toEqual([]);
  // The sheet now shows the provider's new service, so the next tap books it.
  await page.getByRole('dialog').getByText('Packing', { exact: true }).waitFor();
  await lock.click();
  await page.getByText('R 5,000 is the agreed price.').waitFor();
  expect(
    await app.backend.sql('select service_type from service_bookings where client_id = $1', [client.id]),
  ).toEqual([{ service_type: 'Packing' }]);
});

test("doesn't confuse a new job with an old one whose response was lost", async () => {
  const { client, driver } = await createClientAndDriver('naledi', 'sizwe');
  const page = await app.open({ as: client, at: '/explore' });
  await openMarket(page);
  const lock = async (where: string) => {
    await button(page, 'Book sizwe').click();
    for (const field of ['Pickup Address', 'Drop-off Address', 'Date & Time'])
      await page.getByRole('textbox', { name: field }).fill(where);
    await button(page, 'Book').click();
  };
  const close = () => button(page, 'Close').last().click();
  const discard = async () => {
    await close();
    await button(page, 'Discard').click();
  };
  await withLostResponses(page, /\/rest\/v1\/service_bookings/, async () => {
    await lock('Soweto');
    await page.getByText(/^Booking failed/).waitFor();
  });
  // The first job is stored but the app never learned of it. Once it is completed, it must no
  // longer count as the result of a new attempt, so the next booking has to add a second row.
  await app.backend.sql(`update service_bookings set status = 'completed' where client_id = $1`, [client.id]);
  await discard();
  await lock('Maboneng');
  await page.getByText('Booked!').waitFor();
  // The reader is called at once, so this name holds the rows here, not a function as in the tests
  // above. Sorting makes the check independent of the order in the database.
  const readBookings = await createBookingReader(client)();
  expect(readBookings.map(({ status, pickup_address }) => [pickup_address, status]).sort()).toEqual([
    ['Maboneng', 'escrow_held'],
    ['Soweto', 'completed'],
  ]);
  await close();

  // The list on the page was loaded earlier and still offers the provider. The refusal comes on
  // booking, and the provider leaves the list afterwards.
  await app.backend.sql('update service_nodes set available = false where user_id = $1', [driver.id]);
  await lock('Melville');
  await page.getByText('This provider is not available.').waitFor();
  await discard();
  await button(page, 'Book sizwe').waitFor({ state: 'detached' });
});

test('lets a client complete and rate a booking by keyboard', async () => {
  const { client, driver } = await createClientAndDriver('lindiwe', 'kagiso');
  // The row is inserted without a status, so the table's default applies; the app treats such a
  // booking as agreed and lets the client complete it.
  await app.backend.insert('service_bookings', {
    client_id: client.id,
    provider_id: driver.id,
    service_type: 'Bakkie',
    amount_cents: 62_500,
  });
  const page = await app.open({ as: client, at: '/explore', device: DESKTOP });
  await openMarket(page);
  await button(page, 'My Bookings').press('Enter');
  await button(page, 'Job done ✓').press('Enter');
  await page
    .getByRole('dialog', { name: 'Is the job done?' })
    .getByRole('button', { name: 'Job done ✓' })
    .press('Enter');
  // One step left from 5 stars is 4 stars, the rating expected in the table below.
  await page.getByRole('radio', { name: '5 stars' }).press('ArrowLeft');
  await page.keyboard.press('Space');
  await page.getByLabel('Feedback').fill('Late, but he phoned first');
  await button(page, 'SUBMIT REVIEW').press('Enter');
  await page.getByText('Review sent.').waitFor();
  // The pressed button has disappeared; the focus moves to the booking.
  await page.locator(':focus[aria-label="Bakkie, R 625, completed"]').waitFor();
  expect(
    await app.backend.sql('select rating from service_reviews where provider_id = $1', [driver.id]),
  ).toEqual([{ rating: 4 }]);
});

test('shows a dispute live in the open booking', async () => {
  const { client, driver } = await createClientAndDriver('palesa', 'themba');
  await app.backend.insert('service_bookings', {
    client_id: client.id,
    provider_id: driver.id,
    service_type: 'Bakkie',
    amount_cents: 62_500,
  });
  // Both pages show the booking as agreed before the dispute starts. The driver's page is not
  // touched after that, so the new status has to arrive live.
  const [page, his] = await Promise.all(
    [client, driver].map(async (as) => {
      const gigPage = await app.open({ as, at: '/explore' });
      await openMarket(gigPage);
      await button(gigPage, 'My Bookings').click();
      await gigPage.getByText('AGREED', { exact: true }).waitFor();
      return gigPage;
    }),
  );
  await button(page, 'Dispute').click();
  await page
    .getByRole('dialog', { name: 'Open a dispute?' })
    .getByRole('button', { name: 'Dispute' })
    .click();
  await his.getByText('DISPUTED', { exact: true }).waitFor();
});

test('shows a posted gig in the list, with all its details on tap', async () => {
  const page = await app.open({ as: await app.backend.person('host'), at: '/explore' });
  await openMarket(page);
  await button(page, 'Gig Mode').click();
  await button(page, 'Post Gig').click();
  await page.getByLabel('Title *').fill('Two at the gate');
  await page.getByRole('radio', { name: 'Event Crew' }).click();
  await page
    .getByLabel('Description *')
    .fill(`${'Until the last guest has gone home. '.repeat(6)}Bring a torch.`);
  await page.getByLabel('Pay (Rands) *').fill('400');
  await button(page, 'POST GIG').click();
  const details = page.getByRole('article', { name: 'Two at the gate' }).getByText(/Bring a torch/);
  // Measures how many pixels of the text are cut off. The last sentence is in the page even while
  // it is clipped, which is why `getByText` finds it before the tap. Afterwards fewer than 3
  // pixels may remain, which leaves room for rounding.
  const hidden = () => details.evaluate((text) => text.scrollHeight - text.clientHeight);
  expect(await hidden()).toBeGreaterThan(10);
  await details.click();
  await waitUntil(hidden, (height) => height < 3);
});
