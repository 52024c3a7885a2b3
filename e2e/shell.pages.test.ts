/*
 * Drives the app in a browser and checks that pages and tabs keep their state when the user leaves
 * and comes back. One test stacks event and profile pages over the feed and walks back through the
 * history; the other hides a tab and shows it again. Both insert their events into the backend
 * first, then open a page and compare scroll positions read straight from the DOM. The steps
 * depend on their order, because a step back undoes one earlier opening.
 */
import type { Locator, Page } from 'playwright-core';
import { waitUntil } from '../src/core/backend/testing';
import { daysAhead, journey, waitUntilTappable } from './journey';

const app = journey();

/**
 * Sixty repeats of 56 characters give 3,360, enough for the page to shorten the text and to scroll
 * once it is expanded. The text ends in a space, which is why the search for it trims first.
 */
const LONG_TEXT = 'Bring a blanket, a friend and something warm for later. '.repeat(60);
/**
 * The whole address has to match, so a leftover query string keeps this waiting until the timeout.
 */
const waitForPath = (page: Page, path: string) => page.waitForURL(app.backend.url + path);

/**
 * Creates the author along with the event, and resolves to the id that the tests expect in
 * `/event/…`.
 */
async function post(title: string, username: string) {
  const { id } = await app.backend.person(username);
  return app.backend.insert('events', {
    author_id: id,
    title,
    description: LONG_TEXT,
    event_date: daysAhead(3),
    event_time: '18:00',
    venue_name: 'Sky Deck',
    category: 'music',
  });
}

/** Clicks without Playwright's automatic scrolling. */
const clickInPlace = (button: Locator) => button.first().evaluate((element: HTMLElement) => element.click());

/** Expands the description and scrolls the page; returns a function that reads the scroll position. */
async function scrollDescription(sheet: Locator, by: number) {
  // Expanding comes first: the shortened text may leave too little height to scroll by the
  // requested distance.
  await clickInPlace(sheet.getByRole('button', { name: /… more$/ }));
  await sheet.getByText(LONG_TEXT.trim()).waitFor();
  // A locator is looked up again on each use, so it can be defined before the attribute exists. If
  // the app rebuilt the page later, the mark would be gone and reading the position would fail.
  const scroller = sheet.locator('[data-journey]');
  await sheet.evaluate((box, to) => {
    const all = [...box.querySelectorAll<HTMLElement>('*')];
    // Takes the first element with more than `to` pixels of hidden height. For 300 and a visible
    // height of 600, the content must be taller than 900; otherwise the browser would cut the
    // position short.
    const scrollable = all.find(
      (each) =>
        each.scrollHeight > each.clientHeight + to && /auto|scroll/.test(getComputedStyle(each).overflowY),
    );
    scrollable?.setAttribute('data-journey', '');
    if (scrollable) scrollable.scrollTop = to;
  }, by);
  return () => scroller.evaluate((each) => each.scrollTop);
}

test('goes back through five open pages, each at its scroll position', async () => {
  const ids = [
    await post('Roof Piano', 'mpho'),
    await post('Cellar Jazz', 'lebo'),
    await post('Dawn Drums', 'zola'),
  ];
  const page = await app.open();
  const event = (title: string) => page.getByRole('dialog', { name: `Event details: ${title}` });
  const person = (name: string) => page.getByRole('dialog', { name: `@${name}` });
  // Opens an event from the feed below: profiles of this test have no events.
  const openEvent = (title: string) =>
    page
      .locator(`[role=article] [aria-label="${title}"]`)
      .first()
      .evaluate((card: HTMLElement) => card.click());

  await openEvent('Roof Piano');
  await waitForPath(page, `/event/${ids[0]}`);
  // The two events use different distances, 300 and 200, so mixed-up positions would show.
  const first = await scrollDescription(event('Roof Piano'), 300);
  await waitUntilTappable(page);
  await clickInPlace(event('Roof Piano').getByRole('button', { name: "View mpho's profile" }));
  await person('mpho').waitFor();
  await waitUntilTappable(page);
  await openEvent('Cellar Jazz');
  const second = await scrollDescription(event('Cellar Jazz'), 200);
  await waitUntilTappable(page);
  await clickInPlace(event('Cellar Jazz').getByRole('button', { name: "View lebo's profile" }));
  await person('lebo').waitFor();
  await waitUntilTappable(page);
  await openEvent('Dawn Drums');
  await waitForPath(page, `/event/${ids[2]}`);
  await event('Dawn Drums').waitFor();
  await waitUntilTappable(page);

  // Five openings lie above the feed: event, profile, event, profile, event. Five steps back
  // therefore end at `/`.
  await page.goBack();
  await waitForPath(page, '/profile/lebo');
  await person('lebo').waitFor();
  // Closed pages must leave the DOM, not just become invisible.
  await event('Dawn Drums').waitFor({ state: 'detached' });
  await page.goBack();
  await waitForPath(page, `/event/${ids[1]}`);
  expect(await second()).toBe(200);
  await page.goBack();
  await waitForPath(page, '/profile/mpho');
  await person('mpho').waitFor();
  await page.goBack();
  await waitForPath(page, `/event/${ids[0]}`);
  expect(await first()).toBe(300);
  await page.goBack();
  await waitForPath(page, '/');
  await page.getByRole('dialog').waitFor({ state: 'detached' });

  // The event page was removed on the way back, so going forward has to build it again from the
  // history entry.
  await page.goForward();
  await event('Roof Piano').waitFor();
  await waitForPath(page, `/event/${ids[0]}`);
  await waitUntilTappable(page);
  await page.goBack();
  await page.getByRole('dialog').waitFor({ state: 'detached' });

  // Going back three steps closes all pages at once, and forward navigation still works.
  await page.getByRole('tab', { name: 'Explore' }).click();
  await waitForPath(page, '/explore');
  await openEvent('Roof Piano');
  await waitUntilTappable(page);
  await clickInPlace(event('Roof Piano').getByRole('button', { name: "View mpho's profile" }));
  await person('mpho').waitFor();
  await waitUntilTappable(page);
  // The entries are `/`, `/explore`, the event and the profile, so three steps back from the
  // profile land on `/`. One step forward then reaches `/explore`, without the pages that were
  // above it.
  await page.evaluate(() => history.go(-3));
  await waitForPath(page, '/');
  await page.getByRole('dialog').first().waitFor({ state: 'detached' });
  await waitUntilTappable(page);
  await page.goForward();
  await waitForPath(page, '/explore');
  expect(await page.getByRole('dialog').count()).toBe(0);
});

test('suspends a hidden tab and restores its scroll position', async () => {
  const host = await app.backend.person('thabo');
  // Thirty events spread over five days: `n % 5` adds 0 to 4, so event 7 takes place in 2 + 2 = 4
  // days. Every event has its own picture address, so that image requests can be counted.
  await app.backend.sql(
    `insert into events (author_id, title, event_date, event_time, venue_name, category, media)
     select $1, 'Night ' || n, app.today() + 2 + n % 5, '18:00', 'Sky Deck', 'music',
       jsonb_build_array(jsonb_build_object('type', 'image', 'url', $2 || n || '.png'))
     from generate_series(1, 30) n`,
    [host.id, `${app.backend.url}/storage/v1/object/public/event-media/`],
  );
  const page = await app.open();
  const cards = page.locator('#root [role=article]');
  await cards.nth(1).waitFor();
  // Moves the list by a distance and returns where it really ended up; `scroll(0)` just reads the
  // position. The loop climbs from the first card to the nearest ancestor that scrolls.
  const scroll = (by: number) =>
    cards.first().evaluate((card, way) => {
      let list = card.parentElement as HTMLElement;
      while (!/auto|scroll/.test(getComputedStyle(list).overflowY)) list = list.parentElement as HTMLElement;
      list.scrollTop += way;
      return list.scrollTop;
    }, by);
  // The list grows while it loads.
  await waitUntil(async () => (await scroll(2000 - (await scroll(0)))) === 2000);
  await page.waitForTimeout(1500);
  const before = { cards: await cards.count(), at: await scroll(0) };
  expect(before.at).toBe(2000);
  // Counts from here on, after the pause above has given the first pictures time to load.
  let pictures = 0;
  page.on('request', (request) => {
    if (request.resourceType() === 'image') pictures++;
  });

  await page.getByRole('tab', { name: 'Pings' }).click();
  await page.waitForTimeout(1500);
  // While hidden, the tab keeps its cards and requests no pictures.
  expect([await cards.count(), pictures]).toEqual([before.cards, 0]);
  // The new number can reach the screen only by a fresh read, so seeing 77 proves that the
  // returning tab updates its data.
  await app.backend.sql('update events set vibe_count = 77');
  await page.getByRole('tab', { name: 'Vuv Uvod' }).click();
  await cards.getByText('77', { exact: true }).first().waitFor();
  await page.waitForTimeout(1500);
  expect({ cards: await cards.count(), at: await scroll(0) }).toEqual(before);
  // Some requests are tolerated, but far fewer than the thirty pictures that exist.
  expect(pictures).toBeLessThan(10);
});
