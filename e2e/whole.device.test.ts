import type { Page } from 'playwright-core';
import { daysAhead, journey, signIn, signOut, visit } from './journey';

const app = journey();

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });
const tab = (page: Page, name: string | RegExp) => page.getByRole('tab', { name, exact: true });

test('shows a second user on the same device nothing of the first', async () => {
  const host = await app.backend.person('host');
  const event_id = await app.backend.insert('events', {
    author_id: host.id,
    title: 'Deep End',
    event_date: daysAhead(2),
    event_time: '19:00',
  });
  const [first, second] = [await app.member('first'), await app.member('second')];
  await app.backend.insert('event_rsvps', { event_id, user_id: first.id, status: 'going' });
  await app.backend.insert('notifications', { recipient_id: first.id, type: 'profile_view', title: 'Seen' });
  await app.backend.insert('messages', { sender_id: host.id, recipient_id: first.id, body: 'Coming?' });

  const page = await app.open();
  await signIn(page, first.email);
  await tab(page, /^Pings, \d/).waitFor();
  await tab(page, /^Rezuva Vo, 1/).waitFor();
  await button(page, /^Settings/)
    .first()
    .click();
  await page.getByRole('radio', { name: 'Ghost' }).click();
  await page.getByRole('radio', { name: 'Ghost', checked: true }).waitFor();
  await button(page, 'Back').click();
  await button(page, /^My Tickets/).click();
  await page.getByRole('img', { name: /^your ticket/i }).waitFor();
  await button(page, 'Back').click();

  await tab(page, 'Vuv Uvod').click();
  const search = page.getByRole('searchbox');
  await search.fill('piano');
  await search.press('Enter');
  await page.getByText('Nothing found for “piano”').waitFor();
  await button(page, 'Clear search').click();
  await button(page, 'Search again: piano').waitFor();
  await button(page, 'Voru this event. 0 vibes').click();
  await button(page, 'Bookmark event: Deep End').click();
  await button(page, 'Pin to your journey').click();
  await button(page, 'Remove from journey').waitFor();
  await button(page, 'Post a Yolv').click();
  await page.getByLabel('Event Title *').fill('Surprise for Sizwe');
  await page.waitForFunction(() => JSON.stringify(localStorage).includes('Surprise'));
  await button(page, 'Close').click();

  await signOut(page);
  // Only the user's journey and draft stay on the device, and no other user sees them.
  const theirs = await page.evaluate(
    (id) => Object.keys(localStorage).filter((key) => (key + localStorage[key]).includes(id)),
    first.id,
  );
  expect(theirs.sort()).toEqual([`@zuzez_journey_${first.id}_v1`, `draft:event:${first.id}`]);
  await tab(page, 'Vuv Uvod').click();
  await button(page, 'Voru this event. 1 vibes').waitFor();

  await signIn(page, second.email);
  await button(page, /^Settings/)
    .first()
    .click();
  await page.getByRole('radio', { name: 'Public', checked: true }).waitFor();
  await button(page, 'Back').click();
  await button(page, /^My Tickets/).click();
  await page.getByText('No tickets yet').waitFor();
  await button(page, 'Back').click();
  await tab(page, 'Pings').waitFor();
  await tab(page, 'Rezuva Vo').waitFor();
  await tab(page, 'Vuv Uvod').click();
  for (const name of ['Voru this event. 1 vibes', 'Bookmark event: Deep End', 'Pin to your journey'])
    await button(page, name).waitFor();
  expect(await page.getByText('piano').count()).toBe(0);
  await button(page, 'Post a Yolv').click();
  const title = page.getByLabel('Event Title *');
  await title.fill('');
  expect(await page.getByText('Your draft is back, as you left it.').count()).toBe(0);
  await button(page, 'Close').click();
  await button(page, 'Deep End').click();
  await page.getByRole('dialog').getByRole('button', { name: 'RSVP', exact: true }).waitFor();
});

test('closes chats in other tabs when signing out offline', async () => {
  const [me, friend] = [await app.member('thabiso'), await app.backend.person('friend')];
  await app.backend.insert('messages', {
    sender_id: friend.id,
    recipient_id: me.id,
    body: 'The code is 4711',
  });
  const page = await app.open();
  await signIn(page, me.email);
  const otherTab = await page.context().newPage();
  await visit(otherTab, `${app.backend.url}/chats`);
  await button(otherTab, /^@friend/).click();
  await otherTab.getByText('The code is 4711').last().waitFor();

  // The app preloads the code of confirmation dialogs some seconds after the start.
  await page.waitForFunction(() =>
    performance.getEntriesByType('resource').some(({ name }) => name.includes('/PromptSheet-')),
  );
  await page.context().setOffline(true);
  await signOut(page);
  await otherTab.getByText('The code is 4711').first().waitFor({ state: 'detached' });
});
