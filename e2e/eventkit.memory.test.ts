/*
 * Browser tests that the feed's card and the event page agree on what a user has done, and that
 * the feed catches up after a lost connection. The first test acts on both views in turn, compares
 * the stored rows, then signs out and lets a second member use the same page, who must see the
 * totals but none of the first one's choices. Many button names carry state and count, so waiting
 * for a name checks both.
 */
import type { Page, WebSocketRoute } from 'playwright-core';
import { waitUntil } from '../src/core/backend/testing';
import { daysAhead, journey, reload, signIn, signOut } from './journey';

const app = journey();

const TITLE = 'Piano on the Roof';

const card = (page: Page) =>
  page.getByRole('article').filter({ has: page.getByRole('button', { name: TITLE }) });
/**
 * `exact` has no effect when a regular expression is passed.
 */
const cardButton = (page: Page, name: string | RegExp) =>
  card(page).getByRole('button', { name, exact: true });
const pageButton = (page: Page, name: string | RegExp) =>
  page.getByRole('dialog').getByRole('button', { name, exact: true });
const trending = (page: Page, going: number) =>
  page.getByRole('button', { name: `${TITLE}, ${going} Locked In` });
/**
 * Tries up to 20 times, 500 ms apart, so for about ten seconds. The final wait fails if a dialog
 * is still open.
 */
const closePage = async (page: Page) => {
  // A toast covers the button for some seconds, and taps right after it closes are ignored.
  for (let tries = 0; tries < 20 && (await page.getByRole('dialog').count()); tries++) {
    await page.keyboard.press('Escape');
    await page.waitForTimeout(500);
  }
  await page.getByRole('dialog').waitFor({ state: 'detached' });
};

const feed = (page: Page) => page.getByRole('tab', { name: 'Vuv Uvod' }).click();

afterEach(() => app.backend.sql('delete from events'));

test('shows own interactions everywhere, but not to the next user', async () => {
  const host = await app.backend.person('host');
  const tomorrow = daysAhead(1);
  const id = await app.backend.insert('events', {
    author_id: host.id,
    title: TITLE,
    event_date: tomorrow,
    event_time: '19:00',
  });
  const [first, second] = [await app.member('first'), await app.member('second')];
  const page = await app.open();
  await signIn(page, first.email);
  await feed(page);

  await cardButton(page, TITLE).click();
  await pageButton(page, 'Voru this event. 0 Vibes').click();
  await pageButton(page, 'RSVP').click();
  await page.getByRole('radio', { name: 'Locked In' }).click();
  await pageButton(page, 'Confirm RSVP').click();
  await pageButton(page, 'Done').click();
  await pageButton(page, 'Follow host').click();
  await pageButton(page, 'Take your vibe back. 1 Voru').waitFor();
  await pageButton(page, 'Following, unfollow host').waitFor();
  await closePage(page);
  // The actions were taken on the event page; the card has to show them without a reload.
  await cardButton(page, 'Remove vibe. 1 vibes').waitFor();
  await cardButton(page, 'Following host').waitFor();
  await cardButton(page, 'Locked In: your answer').waitFor();
  await trending(page, 1).waitFor();

  await cardButton(page, `Bookmark event: ${TITLE}`).click();
  await cardButton(page, 'React to this event').click();
  await cardButton(page, 'Fire').click();
  await cardButton(page, 'React to this event').click();
  await cardButton(page, /^See who reacted/).waitFor();
  await cardButton(page, 'React to this event').click();
  await cardButton(page, 'Remove vibe. 1 vibes').click();
  // Listen before the click so that a fast answer isn't missed. It is awaited before following
  // again; otherwise the two requests could overlap and the unfollow might win.
  const isUnfollowed = page.waitForResponse(/rpc\/unfollow_user/);
  await cardButton(page, 'Following host').click();
  await page.getByRole('button', { name: 'Switch to grid view' }).click();
  await page.getByRole('button', { name: `Open event: ${TITLE}` }).click();
  await pageButton(page, 'Voru this event. 0 Vibes').click();
  await isUnfollowed;
  await pageButton(page, 'Follow host').click();
  await pageButton(page, 'Show Ticket').waitFor();
  await closePage(page);
  await page.getByRole('button', { name: 'Switch to list view' }).click();
  await cardButton(page, 'Remove vibe. 1 vibes').waitFor();
  await cardButton(page, 'Following host').waitFor();

  // The ::int casts turn the bigint counts into integers that can equal the numbers below. A
  // missing reaction or answer reads as null.
  const readInteractions = () =>
    app.backend.sql(
      `select (select count(*)::int from event_vibes where user_id = $1 and event_id = $2) as vibes,
        (select count(*)::int from saved_events where user_id = $1 and event_id = $2) as saved,
        (select count(*)::int from follows where follower_id = $1 and following_id = $3) as follows,
        (select reaction_key from event_reactions where user_id = $1 and event_id = $2) as reaction,
        (select status from event_rsvps where user_id = $1 and event_id = $2) as answer`,
      [first.id, id, host.id],
    );
  const all = { vibes: 1, saved: 1, follows: 1, reaction: 'fire', answer: 'going' };
  // The text comparison needs the keys of `all` in the order of the selected columns. Vibe and
  // follow were switched on, off and on again, so both must end at 1; polling allows for requests
  // still under way.
  expect(await waitUntil(readInteractions, ([row]) => JSON.stringify(row) === JSON.stringify(all))).toEqual([
    all,
  ]);

  // Leaves a search in the history, which must be gone after sign-out.
  const search = page.getByRole('searchbox');
  await search.fill('piano');
  await search.press('Enter');
  await page.getByRole('button', { name: 'Clear search', exact: true }).click();
  await page.getByRole('button', { name: 'Search again: piano' }).waitFor();

  await signOut(page);
  const storedData = await page.evaluate(() => JSON.stringify(localStorage));
  expect(storedData).not.toContain(first.id);
  expect(storedData).not.toContain('piano');

  await signIn(page, second.email);
  await feed(page);
  // The first user's vibe still counts, but the button offers to add one rather than remove it.
  await cardButton(page, 'Voru this event. 1 vibes').waitFor();
  await cardButton(page, `Bookmark event: ${TITLE}`).waitFor();
  await cardButton(page, 'Follow host').waitFor();
  expect(await page.getByRole('button', { name: 'Search again: piano' }).count()).toBe(0);
  await cardButton(page, 'React to this event').click();
  await cardButton(page, 'Fire').waitFor();
  expect(await card(page).getByRole('button', { name: 'Fire', pressed: true }).count()).toBe(0);
  await cardButton(page, TITLE).click();
  await pageButton(page, 'Voru this event. 1 Voru').waitFor();
  await pageButton(page, /^1 locked in/).waitFor();
  await pageButton(page, 'RSVP').waitFor();
});

test('loads missed changes in the feed after a reconnect', async () => {
  const host = await app.backend.person('late_host');
  const row = {
    author_id: host.id,
    event_date: daysAhead(1),
  };
  const id = await app.backend.insert('events', { ...row, title: TITLE });
  const page = await app.open();
  const sockets: WebSocketRoute[] = [];
  // Only sockets opened after this call are routed, hence the reload. They are connected to the
  // server and kept so that the test can cut them later.
  await page.routeWebSocket(/\/realtime\//, (socket) => {
    sockets.push(socket);
    socket.connectToServer();
  });
  await reload(page);
  await cardButton(page, 'Voru this event. 0 vibes').waitFor();
  await waitUntil(() => sockets.length);
  await page.waitForTimeout(1000);

  let isAway = true;
  // The newer route takes precedence. While isAway is true it closes each new connection, so the
  // page can't reconnect by itself.
  await page.routeWebSocket(/\/realtime\//, (socket) => (isAway ? socket.close() : socket.connectToServer()));
  for (const socket of sockets) await socket.close();
  await app.backend.sql('update events set vibe_count = 7 where id = $1', [id]);
  await app.backend.insert('events', { ...row, title: 'Sunrise Set' });
  await page.waitForTimeout(1000);
  // Still 0: the change was really missed, so the 7 below must come from loading again after the
  // reconnect.
  await cardButton(page, 'Voru this event. 0 vibes').waitFor();
  isAway = false;
  await cardButton(page, 'Voru this event. 7 vibes').waitFor();
  // The count of 2 includes the event added during the outage. 'attached' accepts the text even
  // where it isn't visible.
  await page.getByText('Recent Zuzez · 2').waitFor({ state: 'attached' });
});
