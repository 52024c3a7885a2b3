/*
 * Fills in the sheet for a new event in a browser and checks the result in the page and, for the
 * tour, in the database. The tour test enters five stops with falling dates, cuts the connection
 * while they are being sent, and expects a second tap to store the missing ones without
 * duplicates. The poster test uploads an image, waits for the title to be filled in, and records
 * requests to origins other than the backend's.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Locator, Page } from 'playwright-core';
import sharp from 'sharp';
import { findControl, journey } from './journey';

const app = journey();

async function openSheet(page: Page) {
  await findControl(page.locator('body'), 'Post a Yolv').click();
  const sheet = page.getByRole('dialog', { name: 'New Royal Vibe' });
  await sheet.waitFor();
  return sheet;
}
const fill = (sheet: Locator, label: string, text: string) =>
  sheet.getByLabel(label, { exact: true }).fill(text);

async function pickDay(page: Page, sheet: Locator, button: RegExp, day: number) {
  await findControl(sheet, button).click();
  const calendar = page.getByRole('dialog', { name: 'Pick a date' });
  await findControl(calendar, 'Next month').click();
  // The space ends the day number, so day 2 would not match "20 ". The next click needs a label
  // that also ends in a year.
  await findControl(calendar, new RegExp(`^${day} `)).click();
  await findControl(calendar, new RegExp(`0?${day} .* 20\\d\\d$`)).click();
  await calendar.waitFor({ state: 'detached' });
}

test('completes a tour of five cities after a lost connection, with one tap', async () => {
  const host = await app.backend.person('host');
  const page = await app.open({ as: host });
  const sheet = await openSheet(page);
  await fill(sheet, 'Event Title *', 'Groove');
  await fill(sheet, "What's the vibe? *", 'One band, five towns.');
  await fill(sheet, 'Venue / Address *', 'Hall of Durban');
  await findControl(sheet, 'Make this a Tour').click();
  const cities = ['Durban', 'Soweto', 'Paarl', 'Gqeberha', 'Polokwane'];
  for (const [at, city] of cities.entries()) {
    const stopNumber = at + 1;
    // The sheet starts with two stops, so only stops 3, 4 and 5 have to be added.
    if (stopNumber > 2) await findControl(sheet, 'Add stop').click();
    await fill(sheet, `Venue of stop ${stopNumber}`, `Hall of ${city}`);
    await fill(sheet, `City of stop ${stopNumber}`, city);
    // Dates fall as stop numbers rise: Durban gets the 20th, Polokwane the 16th. The stored tour
    // must follow the dates, so the checks below expect the cities in reverse.
    await pickDay(page, sheet, new RegExp(`^Date of stop ${stopNumber}:`), 20 - at);
  }
  await sheet.getByText('5 stops · 5 cities').waitFor();
  await findControl(sheet, 'Next').click();

  await findControl(sheet, 'New competition').click();
  // The name is typed with spaces around it and looked up without them, so it has to be trimmed on
  // the way.
  await fill(sheet, 'Name of the league', ' Sunday League ');
  await findControl(sheet, 'Next').click();
  await sheet.getByText(/The league “Sunday League” is not there yet/).waitFor();
  await findControl(sheet, 'Create competition').click();
  await sheet.getByText(/The league “Sunday League” is not there yet/).waitFor({ state: 'detached' });
  await sheet.getByRole('radio', { name: 'Sunday League', checked: true }).waitFor();
  await sheet.getByText(/^Which sport is it/).waitFor();
  await findControl(sheet, 'Next').click();

  const summary = ['🗺️ Groove: 5 stops · 5 cities', ...cities.map((city) => `📍 Hall of ${city}`)];
  for (const summaryLine of summary) await sheet.getByText(summaryLine, { exact: true }).waitFor();

  // `begins` is true when the series starts on the earliest date of the host's events. The left
  // join keeps a stop without a competition in the result, with a null league.
  const readStops = () =>
    app.backend.sql(
      `select e.city, e.tour_stop_index, c.name as league, s.stop_count, s.city_count, s.starts_on = min(e.event_date) over () as begins
       from events e join event_series s on s.id = e.series_id left join competitions c on c.id = e.competition_id
       where e.author_id = $1 order by tour_stop_index`,
      [host.id],
    );
  let sentCount = 0;
  let isBroken = false;
  await page.route('**/rest/v1/**', (route) => {
    const isEvent = route.request().method() === 'POST' && /\/events\?/.test(route.request().url());
    // The third event POST breaks the connection, and the flag then blocks every REST request,
    // retries included. The test for exactly 3 keeps later POSTs from setting the flag again once
    // it is cleared.
    if (isEvent && ++sentCount === 3) isBroken = true;
    return isBroken ? route.abort() : route.continue();
  });
  await findControl(sheet, 'Announce tour').click();
  await sheet.getByText(/Not saved yet: Paarl .*, Soweto .*, Durban /).waitFor({ timeout: 60_000 });
  // The array length has to match too, so a third stored stop would fail here.
  expect(await readStops()).toMatchObject([
    { city: 'Polokwane', stop_count: 2 },
    { city: 'Gqeberha', stop_count: 2 },
  ]);

  isBroken = false;
  await findControl(sheet, 'Announce tour').click();
  await sheet.waitFor({ state: 'detached' });
  expect(await readStops()).toEqual(
    cities.toReversed().map((city, index) => ({
      city,
      tour_stop_index: index + 1,
      league: 'Sunday League',
      stop_count: 5,
      city_count: 5,
      begins: true,
    })),
  );
});

test('reads the text of a poster without external services', async () => {
  const page = await app.open({ as: await app.backend.person('painter') });
  const strangers: string[] = [];
  page.on('request', (request) => {
    const { origin, protocol } = new URL(request.url());
    // Data and blob URLs have no http protocol and are skipped.
    if (protocol.startsWith('http') && origin !== new URL(app.backend.url).origin) strangers.push(origin);
  });
  const sheet = await openSheet(page);
  const poster = join(__dirname, '../supabase/seed/files/events/kasi-night-market.webp');
  // The wait has to start before the click, or the file chooser could open unnoticed.
  const [chooser] = await Promise.all([
    page.waitForEvent('filechooser'),
    findControl(sheet, 'Upload poster → auto-fill').click(),
  ]);
  await chooser.setFiles({
    name: 'poster.png',
    mimeType: 'image/png',
    buffer: await sharp(readFileSync(poster)).png().toBuffer(),
  });
  await sheet.getByText(/^Filled \d+:/).waitFor({ timeout: 90_000 });
  expect(await sheet.getByLabel('Event Title *').inputValue()).toMatch(/^Kasi/);
  expect(strangers).toEqual([]);
});
