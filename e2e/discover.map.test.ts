/*
 * Checks the Scout map and its list of nearby events for a user at a fixed position. Each test
 * starts with one event close by and three around Pretoria, so widening the radius raises the
 * count from 1 to 4. `openScout` and `openCityWide` wait for these counts, which means that the
 * list is loaded when they return. The tests cover the map's position after a visit to the
 * details, live changes, offline use and a browser without canvas support.
 */
import type { Page } from 'playwright-core';
import { waitUntil } from '../src/core/backend/testing';
import { DESKTOP, daysAhead, journey, PHONE } from './journey';

const app = journey();

/** Source of the map's street tiles. */
const STREET_TILES_URL = 'https://tiles.openfreemap.org/planet';
const HERE = { geolocation: { latitude: -26.2, longitude: 28.04 }, permissions: ['geolocation'] };
const tomorrow = () => daysAhead(1);

let host: Awaited<ReturnType<typeof app.backend.person>>;
const post = (title: string, lat: number, lon: number, row: object = {}) =>
  host.client
    .from('events')
    .insert({ title, lat, lon, event_date: tomorrow(), event_time: '19:00', venue_name: title, ...row })
    .throwOnError();

beforeEach(async () => {
  host = await app.backend.person(`host_${Date.now()}`);
  await app.backend.sql('delete from events');
  // This event is about 1.1 km from `HERE`. Pretoria Braai lies about 50 km north and 16 km east,
  // roughly 52 km in a straight line, and the other two are also just over 50 km away. Moving any
  // of them closer can break the count in `openScout`.
  await post('Jazz at Home', -26.195, 28.03, { category: 'music' });
  for (const [at, title] of ['Pretoria Braai', 'Pretoria Beats', 'Pretoria Comedy'].entries())
    await post(title, -25.75 - at * 0.008, 28.2 + at * 0.01, { category: ['food', 'music', 'comedy'][at] });
});

/** Opens the Scout map. It starts with events within 50 km; Pretoria is slightly further away. */
const openScout = async (page: Page) => {
  await page.getByRole('tab', { name: 'Explore' }).click();
  await page.getByRole('button', { name: /events near you/i }).click();
  await page.getByRole('status').getByText('1 event within 50 km').waitFor();
};

const openCityWide = async (page: Page) => {
  await openScout(page);
  await page.getByRole('radio', { name: 'City-wide' }).click();
  await page.getByRole('status').getByText('4 events coming up near you').waitFor();
};

test.each(['with streets', 'without the tile service'])(
  "keeps the map's position after opening an event: %s",
  async (streets) => {
    const page = await app.open({ device: { ...DESKTOP, ...HERE } });
    // The route has to be in place before the map opens and asks for its tiles. The text awaited
    // below differs per case: the attribution of the tiles, or a plain distance such as "10 km".
    if (streets === 'with streets')
      await page.route(STREET_TILES_URL, async (route) =>
        route.fulfill({ json: await (await fetch(`${app.backend.url}/outside/streets`)).json() }),
      );
    await openCityWide(page);
    const pin = (name: string) => page.getByRole('button', { name, exact: true });
    await pin('Jazz at Home').waitFor();
    await page
      .getByText(streets === 'with streets' ? '© Stand-in streets' : /^\d+\skm$/)
      .last()
      .waitFor();

    const pretoria = pin('3 events here');
    // Zooms out one step at a time until the three Pretoria events share one pin. A wait that
    // times out is swallowed and leads to the next step; after five steps the click below fails if
    // the pin is still missing.
    for (let tries = 0; tries < 5 && !(await pretoria.isVisible()); tries++) {
      await pin('Zoom out').click();
      await pretoria.waitFor({ timeout: 1500 }).catch(() => {});
    }
    await pretoria.click();
    await pin('Pretoria Beats').waitFor();
    await page.getByRole('radio', { name: 'Food', exact: true }).click();
    await pin('Pretoria Beats').waitFor({ state: 'detached' });

    await pin('Pretoria Braai').press('Enter');
    const pinPosition = () => pin('Pretoria Braai').boundingBox();
    // The box is only taken once the pin is 58 wide, so a size that is still changing can't spoil
    // the later comparison. A null box keeps the wait going.
    const before = await waitUntil(pinPosition, (box) => box?.width === 58);
    expect(await page.evaluate(() => document.activeElement?.ariaLabel)).toBe('Pretoria Braai');
    await page.getByRole('group', { name: 'Pretoria Braai' }).getByRole('button', { name: 'View' }).click();
    await page.getByRole('dialog', { name: /Pretoria Braai/ }).waitFor();
    await page.getByRole('button', { name: 'Close event details' }).click();
    await page.getByRole('dialog', { name: /Pretoria Braai/ }).waitFor({ state: 'detached' });
    // Compares x, y, width and height, so even a small shift of the map fails.
    expect(await pinPosition()).toEqual(before);
    expect(await page.getByRole('radio', { name: 'Food', exact: true }).isChecked()).toBe(true);
  },
);

test('updates list and map live when events are added, moved or cancelled', async () => {
  const page = await app.open({ at: '/explore', device: { ...DESKTOP, ...HERE } });
  await openCityWide(page);
  await page.getByRole('button', { name: 'Jazz at Home', exact: true }).waitFor();
  await post('Rooftop Surprise', -26.21, 28.06);
  await page.getByRole('button', { name: /^Rooftop Surprise, .*\skm away$/ }).waitFor();
  await page.getByRole('button', { name: 'Rooftop Surprise', exact: true }).waitFor();
  await page.getByRole('status').getByText('5 events').waitFor();

  const change = (row: object) =>
    host.client.from('events').update(row).eq('title', 'Rooftop Surprise').throwOnError();
  // About 58 km away, the event loses its own pin on the map but stays in the list, where the card
  // shows the new distance.
  await change({ lat: -25.7, lon: 28.2 });
  await page.getByRole('button', { name: 'Rooftop Surprise', exact: true }).waitFor({ state: 'detached' });
  await page.getByRole('button', { name: /^Rooftop Surprise, .* 5\d\skm away$/ }).waitFor();
  await change({ lat: -26.21, lon: 28.06 });
  await page.getByRole('button', { name: 'Rooftop Surprise', exact: true }).waitFor();
  await change({ status: 'cancelled' });
  await page
    .getByRole('button', { name: /^Rooftop Surprise/ })
    .first()
    .waitFor({ state: 'detached' });
  await page.getByRole('status').getByText('4 events').waitFor();

  // Keyboard users can skip the list.
  await page.getByRole('button', { name: 'Skip to the map' }).focus();
  await page.keyboard.press('Enter');
  expect(await page.evaluate(() => document.activeElement?.ariaLabel)).toBe('Center map on my location');

  // Offline, the map shows the list's cached events.
  await page.getByRole('button', { name: 'Back', exact: true }).click();
  await page.route('**/rest/**', (route) => route.abort());
  // This waits for "1 event within 50 km" again: the radius is back at its start value, and the
  // list can still count its events without the backend.
  await openScout(page);
  await page.getByText('The map could not be refreshed').waitFor();
  await page.getByRole('button', { name: 'Jazz at Home', exact: true }).waitFor();
});

test("falls back to a list and a canvas when the map can't run", async () => {
  const page = await app.open({ device: { ...PHONE, ...HERE } });
  // The override only lasts as long as the loaded page, so it comes after `open` and before the
  // map is created.
  await page.evaluate('HTMLCanvasElement.prototype.getContext = () => null');
  await openCityWide(page);
  await page.getByRole('button', { name: /^Jazz at Home, .*km away$/ }).waitFor();
  await page.getByRole('button', { name: 'View on Map (4)' }).click();
  await page.getByText('4 pinned · 4 total').waitFor();
  await page.getByRole('button', { name: 'Jazz at Home', exact: true }).click();
  // One digit before the point fits Jazz at Home at about 1.1 km, but none of the Pretoria events.
  await page.getByText(/^📍 \d\.\d\skm away$/).waitFor();
});
