/*
 * Drives the organiser's "Manage" tab in a browser page and checks awards, updates and fan
 * rankings. Each test first calls setUpNight, which stores one event with a host and going guests
 * straight in the backend, then opens the event page as the host or a co-host and scrolls to the
 * tab with openManageTab. Results are read where they end up: in database rows, on the winner's
 * own page, or in the clipboard. Routes that abort requests imitate a lost connection, and they
 * are taken away before the app has to recover.
 */
import type { Page } from 'playwright-core';
import { daysAhead, journey, reload, waitUntilStored } from './journey';

const app = journey();

/**
 * `exact` counts for string names only. Playwright ignores it for a regular expression, which
 * decides by itself how much of the name must match.
 */
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });

/**
 * The order of the names matters: the first person becomes the author of the event, and the others
 * get a "going" RSVP and come back as guests in the same order.
 */
async function setUpNight(...names: string[]) {
  const [host, ...guests] = await Promise.all(names.map((name) => app.backend.person(name)));
  const event_id = await app.backend.insert('events', {
    author_id: host.id,
    title: 'Piano on the Roof',
    category: 'music',
    event_date: daysAhead(0),
    event_time: '00:00',
  });
  for (const { id } of guests)
    await app.backend.insert('event_rsvps', { event_id, user_id: id, status: 'going' });
  return { host, guests, event_id, at: `/event/${event_id}` };
}

async function openManageTab(page: Page, tab?: string) {
  const manageTab = page.getByRole('tab', { name: '⚙️ Manage' });
  // The loop has no limit of its own, so if the tab never becomes visible, only a timeout from
  // outside ends it. The short pause gives the page time to load more content between scrolls.
  while (!(await manageTab.isVisible())) {
    await page.mouse.wheel(0, 700);
    await page.waitForTimeout(100);
  }
  await manageTab.click();
  if (tab) await page.getByRole('radio', { name: tab }).click();
}

test('publishes an award from a draft, and shows it to its winner', async () => {
  const { host, guests, at } = await setUpNight('nomsa', 'kagiso', 'other');
  const [winner] = guests;
  const page = await app.open({ as: host, at });
  await openManageTab(page, 'Awards');
  await button(page, 'Create Award').click();
  const sheet = page.getByRole('dialog', { name: 'Create Award' });
  await sheet.getByRole('radio', { name: /Crowd Favourite/ }).click();
  // This first save has a category but no recipient. It must be refused with the sheet still open,
  // since the next steps fill in the same sheet.
  await button(page, 'Save Draft').click();
  await page.getByText('Missing fields. Select a category and enter a recipient name.').waitFor();
  await sheet.getByLabel('Recipient *').fill('kagi');
  await sheet.getByRole('button', { name: 'Give it to @kagiso' }).click();
  // A decimal comma is typed on purpose: "7,5" has to arrive in the database as 7.5.
  await sheet.getByLabel('Stat value').fill('7,5');
  await button(page, 'Save Draft').click();
  await sheet.waitFor({ state: 'detached' });
  const readAwards = () =>
    app.backend.sql(
      'select award_label, recipient_user_id, stat_value::float, is_published from event_awards',
    );
  const award = { award_label: 'Crowd Favourite', recipient_user_id: winner.id, stat_value: 7.5 };
  // The query has no filter, so comparing the whole result also proves that the refused save left
  // no row behind.
  expect(await readAwards()).toEqual([{ ...award, is_published: false }]);

  await button(page, 'Publish Crowd Favourite').click();
  await page.getByText('Published', { exact: true }).waitFor();
  expect(await readAwards()).toEqual([{ ...award, is_published: true }]);
  const theirs = await app.open({ at: '/profile', as: winner });
  await button(theirs, 'Expand Clubs & Awards').click();
  await theirs.getByText('Crowd Favourite').waitFor();
});

test('sends a safety notice to every guest once, despite an app restart', async () => {
  const { guests, event_id, at } = await setUpNight('zola', 'right_hand', 'thabo');
  const [cohost, guest] = guests;
  // The co-host was already a going guest through setUpNight. This row adds the role, and it must
  // exist before the page opens as that person.
  await app.backend.insert('event_roles', { event_id, user_id: cohost.id, role: 'co_host' });
  const page = await app.open({ as: cohost, at });
  await openManageTab(page, 'Updates');
  const text = page.getByRole('textbox', { name: 'Update' });
  await page.getByRole('radio', { name: /Safety/ }).click();
  await text.fill('Leave by the north gate');
  // Reloading before the draft is stored would lose the text, and the check after the reload would
  // then wait in vain.
  await waitUntilStored(page, /Leave by the north gate/);
  await reload(page);
  await openManageTab(page, 'Updates');
  // Polls the live value of the field, because the draft may be filled in some time after the tab
  // has opened.
  await page.waitForFunction(() => document.querySelector('textarea')?.value === 'Leave by the north gate');
  // The update is stored, its response is lost, and the app is closed again.
  await page.route('**/rest/v1/event_updates*', async (route) => {
    // route.fetch sends the POST to the backend, and the abort then hides the answer from the
    // page. Requests with other methods are aborted without being sent.
    if (route.request().method() === 'POST') await route.fetch();
    await route.abort();
  });
  await button(page, 'Post Update').click();
  await page.getByText('No connection. Try again.').waitFor();
  // The routes have to go before the reload, or the page could not load the stored update either.
  await page.unrouteAll();
  await reload(page);
  await openManageTab(page, 'Updates');
  // The delete button shows that the app found the stored update. The draft field must then be
  // empty, so that the same notice is not offered for posting again.
  await button(page, 'Delete “Leave by the north gate”').waitFor();
  await page.waitForFunction(() => document.querySelector('textarea')?.value === '');
  // The guest must have exactly one notification. A second one caused by a repeated post would add
  // another element and fail the comparison.
  expect(await app.backend.sql('select body from notifications where recipient_id = $1', [guest.id])).toEqual(
    [{ body: 'Leave by the north gate' }],
  );

  // The panel disappears for removed team members.
  await app.backend.sql('delete from event_roles where event_id = $1', [event_id]);
  await button(page, 'Post Update').waitFor({ state: 'detached', timeout: 5000 });
});

test('ranks the most active fans, and shares the list without hidden guests', async () => {
  const { host, guests, event_id, at } = await setUpNight('lebo', 'open_fan', 'quiet_fan');
  const [fan, ghost] = guests;
  await app.backend.sql(`update profiles set identity_mode = 'ghost' where id = $1`, [ghost.id]);
  // Both guests get the same like and reaction. Only the first one also gets a check-in, which
  // decides the order of the ranking.
  for (const { id: user_id } of guests) {
    await app.backend.insert('media_likes', { event_id, user_id, media_url: event_id });
    await app.backend.insert('event_reactions', { event_id, user_id, reaction_key: 'fire' });
  }
  await app.backend.insert('live_checkins', { event_id, user_id: fan.id, identity_mode: 'public' });
  const page = await app.open({ as: host, at });
  // Reading the clipboard from page code needs this permission, so it is granted before anything
  // is copied.
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write']);
  await openManageTab(page);
  await button(page, 'Send the numbers').click();
  await page.getByText('Copied. Paste it wherever you want to share it.').waitFor();
  const copiedText = await page.evaluate(() => navigator.clipboard.readText());
  // open_fan has one check-in and one like and comes first. The ghost guest has one like and keeps
  // a place in the list, but as "A fan" instead of by name.
  expect(copiedText).toContain('1. @open_fan — 1 touch down, 1 like\n2. A fan — 1 like');

  // A failed request must not look like an empty list.
  await page.route('**/rpc/poster_insights', (route) => route.abort());
  await button(page, 'Show your real fans').click();
  const card = page.getByRole('region', { name: 'Poster insights' });
  await card.getByText('The numbers could not be loaded').waitFor();
  // One like from each of the two guests gives 2. The total must stay readable although the
  // request for the fans failed.
  expect(await card.innerText()).toMatch(/2\s+Likes/);
  await page.unroute('**/rpc/poster_insights');
  await card.getByRole('button', { name: 'Retry' }).click();
  await card.getByText('@open_fan').waitFor();
  // The count includes the hidden guest. Waiting for it first ensures that the list has loaded
  // before the name is checked to be absent.
  await card.getByText('2 worth rewarding').waitFor();
  expect(await card.innerText()).not.toContain('quiet_fan');
});
