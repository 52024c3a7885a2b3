/*
 * Checks the frame around the pages: links, browser history, tabs, gestures, window width and the
 * connection notices. Events and hosts are written to the backend first; then a page opens at some
 * address and the tests compare the address with what is visible. Failures are made by blocking
 * chosen requests and lifting the block later, often without any further click, so the app has to
 * recover by itself. History steps build on the ones before them and can't be reordered.
 */
import type { Page } from 'playwright-core';
import { DESKTOP, JOIN_BUTTON_LABEL, journey, reload, visit, waitUntilTappable } from './journey';

const app = journey();

const expectVisible = (page: Page, text: string | RegExp) => page.getByText(text).first().waitFor();
const tab = (page: Page, name: string) => page.getByRole('tab', { name });
const waitForPath = (page: Page, path: string) => page.waitForURL(app.backend.url + path);

/**
 * Writes the event directly to the database, three days after the database's own `app.today()`, so
 * it is upcoming whatever the clock of the test machine says.
 */
async function createHostWithEvent(username: string, title: string) {
  const host = await app.backend.person(username);
  const [event] = await app.backend.sql(
    `insert into events (title, description, author_id, event_date, event_time, venue_name, category)
     values ($1, 'Four decks and one sunset', $2, app.today() + 3, '18:00', 'Sky Deck', 'music') returning id`,
    [title, host.id],
  );
  return { host, eventId: event.id as string };
}

test('opens a shared link directly, with working back and forward buttons', async () => {
  const { eventId } = await createHostWithEvent('mpho', 'Piano on the Roof');
  const page = await app.open({ at: `/?event=${eventId}` });
  const event = page.getByRole('dialog', { name: 'Piano on the Roof' });
  await event.waitFor();
  // The link with a query is rewritten to the path form, which the later steps expect.
  await waitForPath(page, `/event/${eventId}`);

  await waitUntilTappable(page);
  // The link was the first address opened, yet going back must close the event and show the feed
  // instead of leaving the app.
  await page.goBack();
  await event.waitFor({ state: 'detached' });
  await waitForPath(page, '/');
  await page.goForward();
  await event.waitFor();
  await reload(page);
  await event.waitFor();
  await waitUntilTappable(page);
  // Closing with the keyboard has to restore the address too, just like the back button.
  await page.keyboard.press('Escape');
  await waitForPath(page, '/');

  await tab(page, 'Explore').click();
  await tab(page, 'Lineup').click();
  await waitForPath(page, '/calendar');
  await page.goBack();
  await waitForPath(page, '/explore');
  expect(await tab(page, 'Explore').getAttribute('aria-selected')).toBe('true');

  // A fresh random id has the right form but belongs to no event, unlike the misspelled path
  // further down, which matches no page at all.
  await page.goto(`${app.backend.url}/event/${crypto.randomUUID()}`);
  await expectVisible(page, 'This event is gone');
  await page.getByRole('button', { name: 'See what’s on' }).click();
  await page.getByText('This event is gone').waitFor({ state: 'detached' });
  await page.goto(`${app.backend.url}/evnets/today`);
  await expectVisible(page, 'This page does not exist');

  // "Back" from a linked profile leads through the profile tab to the previous page.
  await visit(page, '/calendar');
  await visit(page, '/profile/mpho');
  await page.getByRole('dialog', { name: '@mpho' }).waitFor();
  await waitUntilTappable(page);
  await page.goBack();
  await waitForPath(page, '/profile');
  await page.goBack();
  await waitForPath(page, '/calendar');
});

test("opens a friend's link when the connection returns", async () => {
  const { eventId } = await createHostWithEvent('zanele', 'Deep End');
  const page = await app.open();
  const reads = /rpc\/shown_profile/;
  await page.route(reads, (route) => route.abort());
  await visit(page, '/profile/zanele');
  await expectVisible(page, 'This profile could not be opened. Check your connection and try again.');
  // While the profile can't be loaded, the address falls back to the tab below it. After the block
  // is lifted, the app must retry unasked and restore the full path.
  await waitForPath(page, '/profile');
  await page.unroute(reads);
  await page.getByRole('dialog', { name: '@zanele' }).waitFor();
  await waitForPath(page, '/profile/zanele');

  // Mobile browsers reload the page after switching apps.
  await page.route(reads, (route) => route.abort());
  await reload(page);
  await waitForPath(page, '/profile');
  await page.unroute(reads);
  await page.getByRole('dialog', { name: '@zanele' }).waitFor();

  // The event loads, but the code of its page doesn't.
  const rest = /eventPage-|rpc\/find_popular_spots/;
  await page.route(rest, (route) => route.abort());
  await visit(page, `/event/${eventId}`);
  await expectVisible(page, 'This could not be opened. Check your connection and try again.');
  await waitForPath(page, '/');
  await page.unroute(rest);
  await page.getByRole('dialog', { name: 'Deep End' }).waitFor();
});

test('lets guests browse by tap, swipe and keyboard, and offers sign-in', async () => {
  await createHostWithEvent('thandi', 'Garden session'); // without an account, only hosts can be seen
  // The link has a capital letter, while the name was created in lower case; the profile must be
  // found anyway.
  const page = await app.open({ at: '/profile/Thandi' });
  await expectVisible(page, '@thandi');
  await waitUntilTappable(page);
  await page.getByRole('button', { name: 'Follow', exact: true }).click();
  await expectVisible(page, 'Create your account');
  // The sign-in form lies over the profile, so its “Close” button is the last one in the document.
  await page.getByRole('button', { name: 'Close' }).last().click();
  await page.getByText('Create your account').waitFor({ state: 'detached' });
  await page.keyboard.press('Escape');
  await waitForPath(page, '/profile');
  await page.getByRole('button', { name: JOIN_BUTTON_LABEL }).click();
  await expectVisible(page, 'Create your account');
  await page.getByRole('button', { name: 'Close' }).last().click();
  await page.getByText('Create your account').waitFor({ state: 'detached' });

  await tab(page, 'Rezuva Vo').click();
  await waitForPath(page, '/chats');
  // Sends touches through Chromium's debugging protocol, so they arrive as real input rather than
  // as events made by a script.
  const touch = await page.context().newCDPSession(page);
  // Without `x` the list of touch points is empty, as the end of a touch requires. The height
  // stays at 600, which makes every swipe exactly horizontal.
  const finger = (type: string, x?: number) =>
    touch.send('Input.dispatchTouchEvent', {
      type: type as 'touchStart',
      touchPoints: x === undefined ? [] : [{ x, y: 600 }],
    });
  const swipe = async (from: number, ...through: number[]) => {
    await finger('touchStart', from);
    for (const x of through) await finger('touchMove', x);
    await finger('touchEnd');
  };
  // From 300 to 170 is 130 pixels to the left, which leads to the next tab. The swipe from 100 to
  // 230 covers the same distance to the right and leads back.
  await swipe(300, 280, 250, 210, 170);
  await waitForPath(page, '/notifications');
  // A busy device reports the whole swipe as one event.
  await swipe(100, 230);
  await waitForPath(page, '/chats');

  // The touched element may be removed during the swipe, such as a placeholder card of a loading tab.
  let loadScript = () => {};
  // The promise runs its function at once, so `loadScript` is the real release before the route is
  // set up. Until it is called, the tab's script waits and the placeholder cards stay.
  const released = new Promise<void>((resolve) => {
    loadScript = resolve;
  });
  await page.route(/CalendarPage/, (route) => released.then(() => route.continue()));
  await tab(page, 'Lineup').click();
  const greyCard = page.getByLabel('Loading event').filter({ visible: true });
  await greyCard.last().waitFor();
  // The finger goes down on a placeholder, which disappears before the finger moves. The swipe of
  // 130 pixels must still lead from “Lineup” to the next tab.
  await finger('touchStart', 300);
  loadScript();
  await greyCard.first().waitFor({ state: 'detached' });
  await finger('touchMove', 170);
  await finger('touchEnd');
  await waitForPath(page, '/chats');
  await tab(page, 'Pings').click();
  await waitForPath(page, '/notifications');

  // “Pings” is open, but the focus is on “Lineup”. The arrow key has to count from the focused
  // tab, so it opens the neighbour of “Lineup”.
  await tab(page, 'Lineup').focus();
  await page.keyboard.press('ArrowRight');
  await waitForPath(page, '/chats');
});

test('shows a collapsible sidebar on wide and a tab bar on narrow windows', async () => {
  const page = await app.open({ at: '/explore', device: DESKTOP });
  // The filter is applied again on each use, so the same locator finds the search box that is
  // visible in either layout.
  const search = page.getByRole('searchbox').filter({ visible: true });
  await search.fill('zzz');
  await page.getByRole('button', { name: 'Collapse sidebar' }).click();
  await page.getByRole('button', { name: 'Expand sidebar' }).waitFor();
  await page.setViewportSize({ width: 899, height: 800 });
  await page.getByRole('button', { name: 'Expand sidebar' }).waitFor({ state: 'detached' });
  // Changing the layout must not rebuild the page, or the typed text would be lost.
  expect(await search.inputValue()).toBe('zzz');
  await tab(page, 'Pings').click();
  await waitForPath(page, '/notifications');
});

test('keeps the user signed in offline, and reports the reconnect', async () => {
  const lebo = await app.backend.person('lebo');
  const page = await app.open({ as: lebo, at: '/profile' });
  await expectVisible(page, '@lebo');

  // Matches the backend's paths only. The app's own files come from the same address and must
  // still load, or the reload would show nothing.
  const isBackend = (url: URL) => /^\/(rest|auth|storage|realtime|functions)\//.test(url.pathname);
  await page.route(isBackend, (route) => route.abort());
  // The clock has to be installed before the reload, so that the timers of the new document can be
  // moved forward.
  await page.clock.install();
  await reload(page);
  await expectVisible(page, 'No internet connection');
  await page.getByRole('button', { name: 'Edit Profile' }).waitFor();

  await page.unroute(isBackend);
  // Skips 15 seconds, so the next connection check is due without a real wait.
  await page.clock.fastForward(15_000);
  await expectVisible(page, 'Back online');
  await expectVisible(page, '@lebo');

  // The browser's offline event is faster than the next connection check.
  await page.context().setOffline(true);
  await page.getByText('No internet connection').waitFor({ timeout: 10_000 });
  await page.context().setOffline(false);
  await page.getByText('Back online').waitFor({ timeout: 10_000 });
});
