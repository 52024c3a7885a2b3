import { runningEventTimes } from '../src/core/time/testing';
import { journey, PHONE, reload } from './journey';

const app = journey();
const VENUE = { latitude: -26.2, longitude: 28.04 };

const post = (title: string, hostId: string, more: object = {}) =>
  app.backend.insert('events', {
    title,
    author_id: hostId,
    ...runningEventTimes(),
    ...more,
  });

// Delete the alerts: one would replace the top line that the next test checks.
afterEach(() => app.backend.sql('delete from events; delete from tam_alerts'));

test('offers the Touch Down at the venue until the user has checked in', async () => {
  const [host, lebo] = await Promise.all(['host1', 'lebo1'].map((name) => app.backend.person(name)));
  const venueColumns = { lat: VENUE.latitude, lon: VENUE.longitude, venue_name: 'Sky Deck' };
  const id = await post('Deep End', host.id, venueColumns);
  await lebo.client.from('event_rsvps').insert({ event_id: id, user_id: lebo.id, status: 'going' });

  const device = { ...PHONE, geolocation: VENUE, permissions: ['geolocation'] };
  const page = await app.open({ as: lebo, device });
  const offer = page.getByRole('button', { name: 'Touch Down at Deep End' });
  await offer.click();
  const event = page.getByRole('dialog', { name: 'Deep End' });
  await event
    .getByRole('button', { name: /^Touch Down/ })
    .first()
    .click();
  await page.getByText('Touched Down!').waitFor();
  expect(await app.backend.sql('select event_id from live_checkins where user_id = $1', [lebo.id])).toEqual([
    { event_id: id },
  ]);
  const crossed = page.getByRole('dialog', { name: 'Crossed Paths' });
  await crossed.getByRole('button', { name: 'Back' }).click();
  await event.getByRole('button', { name: 'Close event details' }).click();
  await event.waitFor({ state: 'detached' });
  expect(await offer.count()).toBe(0);
});

test("opens a sponsored card's event, and keeps a dismissed card hidden", async () => {
  const [host, lebo] = await Promise.all(['host2', 'lebo2'].map((name) => app.backend.person(name)));
  const ids = await Promise.all(Array.from({ length: 9 }, (_, index) => post(`Night ${index + 1}`, host.id)));
  await app.backend.sql(
    `insert into contextual_ads (type, event_id, headline) values ('event', $1, 'Nine nights')`,
    [ids[8]],
  );
  const page = await app.open({ as: lebo });
  const card = page.getByRole('group', { name: 'Sponsored' });
  const scrollTo = async (isThere: () => Promise<boolean>, by: number) => {
    for (let step = 0; step < 30 && !(await isThere()); step++) {
      await page.mouse.wheel(0, by);
      await page.waitForTimeout(150);
    }
  };
  await page.mouse.move(200, 500);
  await scrollTo(() => card.isVisible(), 400);
  await card.getByRole('button', { name: 'View: Nine nights' }).click();
  await page.getByRole('dialog').getByText('Night 9').first().waitFor();
  await page.getByRole('button', { name: 'Close event details' }).click();
  await card.getByRole('button', { name: 'Close sponsored card' }).click();
  await card.waitFor({ state: 'detached' });
  await scrollTo(async () => false, -400);
  await scrollTo(async () => false, 400);
  expect(await card.count()).toBe(0);
});

test('shows a new safety alert on every screen until it is closed', async () => {
  const host = await app.backend.person('host3');
  await post('Deep End', host.id);
  const lebo = await app.backend.person('warned_lebo');
  await app.backend.sql(`update profiles set location = 'Soweto, Johannesburg' where id = $1`, [lebo.id]);
  const page = await app.open({ as: lebo });
  await page.getByRole('button', { name: 'Deep End', exact: true }).first().click();
  const event = page.getByRole('dialog', { name: 'Deep End' });
  await event.waitFor();
  const raise = (title: string) =>
    app.backend.insert('tam_alerts', { title, severity: 'panic', suburb: 'Soweto' });
  await raise('Road closed');
  const close = page.getByRole('button', { name: 'Close alert' });
  await page.getByRole('alert').getByText('Road closed  Soweto').waitFor();
  await close.click();
  await page.keyboard.press('Escape');
  await event.waitFor({ state: 'detached' });
  expect(await close.count()).toBe(0);
  await raise('Bridge down');
  await page.getByRole('alert').getByText('Bridge down').waitFor();
  await reload(page);
  // The alert wasn't closed, so it is shown again after a reload.
  await page.getByRole('alert').getByText('Bridge down').waitFor();
  expect(await close.count()).toBe(1);
});
