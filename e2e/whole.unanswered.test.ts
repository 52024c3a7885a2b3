import type { Page } from 'playwright-core';
import { daysAhead, journey, PHONE, reload } from './journey';

const app = journey();

const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).first().click();

/** Expects an error message when the request fails, and the content after a retry. */
async function expectRetry(
  page: Page,
  request: RegExp,
  open: () => Promise<unknown>,
  errorText: string,
  loadedText: string,
) {
  await page.route(request, (route) => route.abort());
  await open();
  await page.getByText(errorText).waitFor();
  await page.unroute(request);
  await press(page, /^(Retry|Try again)$/);
  await page.getByText(loadedText).first().waitFor();
  expect(await page.getByText(errorText).count()).toBe(0);
}

test('reports a list that failed to load and offers a retry', async () => {
  const [host, fan] = await Promise.all([app.backend.person('host'), app.backend.person('fan')]);
  const event_id = await app.backend.insert('events', {
    author_id: host.id,
    title: 'Deep End',
    event_date: daysAhead(1),
    event_time: '19:00',
  });
  await app.backend.insert('event_rsvps', { event_id, user_id: fan.id, status: 'going' });
  await app.backend.insert('event_reactions', { event_id, user_id: fan.id, reaction_key: 'fire' });
  await app.backend.insert('event_guests', { event_id, guest_name: 'DJ Tira', added_by: host.id });

  const page = await app.open({ as: fan });
  const trending = /rpc\/find_popular_spots|events\?select=id%2C/;
  await expectRetry(page, trending, () => reload(page), 'Trending unavailable', 'Trending Now');
  const reactions = async () => {
    await press(page, 'React to this event');
    await press(page, /^See who reacted/);
  };
  await expectRetry(page, /rpc\/event_reactors/, reactions, 'Reactions unavailable', '@fan');
  const person = () => page.getByText('@fan').first().click();
  await expectRetry(page, /rpc\/(my|shown)_profile/, person, 'The rest could not be loaded', 'Followers');

  // The guest list loads near the visible area, so use a tall viewport.
  const device = { ...PHONE, viewport: { width: 390, height: 1800 } };
  const event = await app.open({ as: fan, at: `/event/${event_id}`, device });
  await expectRetry(event, /\/event_guests\?/, () => reload(event), 'Guests unavailable', 'DJ Tira');
  const going = () => press(event, '1 locked in, See who is going');
  await expectRetry(event, /rpc\/event_attendees/, going, "Who's Locked In unavailable", '@fan');
});

test("reports a host's unanswered request within 20 seconds", async () => {
  const host = await app.backend.person('waits');
  const event = { author_id: host.id, title: 'Silent Disco', event_date: daysAhead(1), event_time: '20:00' };
  const id = await app.backend.insert('events', event);
  const page = await app.open({ as: host, at: `/event/${id}` });
  await press(page, 'Edit this event');
  const sheet = page.getByRole('dialog', { name: 'Edit Event' });
  await sheet.getByLabel('Title', { exact: true }).fill('Loud Disco');
  await page.clock.install();
  await page.route(/\/(rest|auth|storage)\/v1\//, () => {});
  const expectToast = async (text: string) => {
    for (let second = 0; second < 20; second++) await page.clock.runFor(1000);
    await page.getByText(text).waitFor({ timeout: 2000 });
  };
  await sheet.getByRole('button', { name: 'Save Changes' }).click();
  await expectToast('Your changes may not be saved yet');
  for (const [actionName, confirmName, text] of [
    ['Cancel Event', 'Cancel Event', 'It may not be cancelled yet'],
    ['Delete Event', 'Delete', 'It may not be deleted yet'],
  ]) {
    await sheet.getByRole('button', { name: actionName }).click();
    const question = page.getByRole('alertdialog').or(page.getByRole('dialog', { name: actionName }));
    await question.getByRole('button', { name: confirmName, exact: true }).click();
    await expectToast(text);
  }
});
