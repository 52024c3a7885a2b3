/*
 * Runs the feed in a browser page and checks what it lists, searches and filters, and where it
 * stands after a sign-in, a change of date or a live update. The tests put people and events into
 * the database, open a page and then find cards and buttons by their accessible names, so titles
 * and counts in the data have to agree with the labels. Where the page needs time, they poll with
 * waitUntil or wait for an element to appear or go. All tests share one app. Events are deleted
 * after each test but people are not, which is why each test uses usernames of its own.
 */
import type { Page } from 'playwright-core';
import { waitUntil } from '../src/core/backend/testing';
import { DESKTOP, daysAhead, journey, reload } from './journey';
import { waitForChannel } from './liveChannels';

const app = journey();

const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).first().click();
/**
 * The title has to match exactly, or 'Night 1' would also find the cards of 'Night 10' to 'Night
 * 14'.
 */
const card = (page: Page, title: string) =>
  page.getByRole('article').filter({ has: page.getByRole('button', { name: title, exact: true }) });
/**
 * Matches the label with and without the user's own vibe, 'Remove vibe. 1 vibes' as well as 'Voru
 * this event. 1 vibes'. The full stop and space before the number keep 1 from matching 11.
 */
const vibes = (page: Page, count: number) =>
  page.getByRole('button', { name: new RegExp(`\\. ${count} vibes$`) }).first();

type Row = Record<string, string | number | boolean>;

/** Creates events of one host, one per day from tomorrow on; returns their ids. */
async function post(authorId: string, titles: string[], more: Row = {}) {
  const ids: string[] = [];
  for (const [at, title] of titles.entries()) {
    // Values in `more` replace the defaults, as 'gaming' does for the category. It must not
    // contain event_date: the insert already names that column, and Postgres rejects a column
    // given twice.
    const row: Row = { title, author_id: authorId, event_time: '19:00', category: 'music', ...more };
    const columns = Object.keys(row);
    // The third title has index 2 and gets the date today + 3. Column names become part of the
    // statement while values are passed as parameters; keys and values come from the same object,
    // so $1 belongs to the first column.
    const [event] = await app.backend.sql(
      `insert into events (event_date, ${columns.join()})
       values (app.today() + ${at + 1}, ${columns.map((_, columnIndex) => `$${columnIndex + 1}`).join()}) returning id`,
      Object.values(row),
    );
    ids.push(event.id);
  }
  return ids;
}

// Titles such as 'Deep End' and totals such as 'Recent Zuzez · 2' recur in several tests, so
// leftover events would change their results.
afterEach(() => app.backend.sql('delete from events'));

test('continues at the next remaining card after several days', async () => {
  const host = await app.backend.person('sleeper_host');
  // Night A is tomorrow, so Night D is on day 4 and ends at 22:00, and Night E is on day 5. Early
  // on day 5, D is over and E is the next event.
  const titles = [...'ABCDEFGHIJKL'].map((letter) => `Night ${letter}`);
  await post(host.id, titles, { end_time: '22:00' });
  const page = await app.open();
  // Puts the page's date and timers under the test's control, so that days can pass without
  // waiting.
  await page.clock.install();
  const isInView = async (title: string) => {
    // The box is null while the card is not visible, which counts as out of view.
    const box = await card(page, title).boundingBox();
    return !!box && box.y > -100 && box.y < 500;
  };
  // Wheel events go to whatever is under the pointer, so it has to be over the list first.
  await page.mouse.move(200, 400);
  await waitUntil(async () => {
    await page.mouse.wheel(0, 200);
    await page.clock.runFor(200);
    return isInView('Night D');
  });
  await page.clock.runFor(1000);
  await page.getByRole('tab', { name: 'Lineup' }).click();
  await page.clock.runFor(1000);
  // The date jumps while another tab is open, and setSystemTime fires no timers. Returning to the
  // feed is what has to bring the list up to date.
  await page.clock.setSystemTime(`${daysAhead(5)}T04:00:00Z`);
  await page.getByRole('tab', { name: 'Vuv Uvod' }).click();
  await page.clock.runFor(2000);
  await card(page, 'Night D').waitFor({ state: 'detached' });
  expect(await isInView('Night E')).toBe(true);
});

test('returns a guest to the same position after sign-in', async () => {
  const host = await app.backend.person('host1');
  const titles = ['Piano on the Roof', 'Cellar Jazz', 'Kasi Night Market', 'Gallery Crawl', 'Deep End'];
  await post(host.id, titles, { venue_name: 'Sky Deck', price: '150' });
  const email = 'guest1@example.com';
  await app.backend
    .guest()
    .auth.signUp({ email, password: 'secret1', options: { data: { username: 'guest1' } } });

  const page = await app.open();
  // The test doesn't assume an order of the cards: it reads the second one and looks up which
  // title it shows.
  const text = await page.getByRole('article').nth(1).innerText();
  const visibleCard = card(page, titles.find((title) => text.includes(title))!);
  const vibeButton = visibleCard.getByRole('button', { name: /^Voru this event/ });
  await vibeButton.scrollIntoViewIfNeeded();
  await page.waitForTimeout(500);
  const buttonTop = async () => (await vibeButton.boundingBox())!.y;
  const before = await buttonTop();
  await vibeButton.click();
  const sheet = page.getByRole('dialog');
  await sheet.getByRole('tab', { name: 'Sign in' }).click();
  // This button belongs to the sign-in form, so the fields are filled only once that form is
  // showing.
  await page.getByRole('button', { name: 'Forgot password?' }).waitFor();
  await sheet.getByLabel('Email', { exact: true }).fill(email);
  await sheet.getByLabel('Password', { exact: true }).fill('secret1');
  await sheet.getByRole('button', { name: 'Sign in', exact: true }).click();
  await sheet.waitFor({ state: 'detached' });
  // The greeting disappears after the sign-in, which could move the cards, so the button is
  // measured only after that.
  await page.getByText('What’s on tonight, near you.').waitFor({ state: 'detached' });
  await page.waitForTimeout(500);
  expect(Math.abs((await buttonTop()) - before)).toBeLessThan(5);
  // The guest's tap only opened the sheet. The button still offers a vibe after the sign-in, and
  // this tap is the one that brings the count to 1.
  await vibeButton.click();
  await visibleCard.getByRole('button', { name: 'Remove vibe. 1 vibes' }).waitFor();
});

// Each row has the start of the journey for the test's title, a username and the options for
// opening the page. The form must open by itself after the sign-in, without a second tap on 'Post
// a Yolv'.
test.each([
  ['the feed', 'newhost', {}],
  ['the sidebar', 'newhost_wide', { device: DESKTOP }],
  ['the sidebar beside another tab', 'newhost_explore', { device: DESKTOP, at: '/explore' }],
])('opens the event form after a guest has signed in to post from %s', async (_, username, options) => {
  const { email } = await app.member(username);
  const page = await app.open(options);
  await page.getByRole('button', { name: 'Post a Yolv' }).first().click();
  const sheet = page.getByRole('dialog');
  await sheet.getByRole('tab', { name: 'Sign in' }).click();
  await page.getByRole('button', { name: 'Forgot password?' }).waitFor();
  await sheet.getByLabel('Email', { exact: true }).fill(email);
  await sheet.getByLabel('Password', { exact: true }).fill('secret1');
  await sheet.getByRole('button', { name: 'Sign in', exact: true }).click();
  await page.getByRole('dialog', { name: 'New Royal Vibe' }).waitFor();
});

test('returns to the tapped event after sign-in, despite a new ranking', async () => {
  const host = await app.backend.person('hostOfFive');
  const tomorrow = { event_date: daysAhead(1), venue_name: 'Sky Deck' };
  // The index sets the hour, so One starts at 10:00 and Five, with index 4, at 14:00. Only Five
  // has coordinates in Cape Town, the city of the member who signs in, so the new ranking should
  // move it from the end to the top.
  for (const [at, title] of ['One', 'Two', 'Three', 'Four', 'Five'].entries())
    await app.backend.insert('events', {
      ...{ ...tomorrow, author_id: host.id, title, category: 'music', event_time: `1${at}:00` },
      ...(title === 'Five' ? { lat: -33.92, lon: 18.42 } : { lat: -26.2, lon: 28.05 }),
    });
  const email = 'capetonian@example.com';
  const data = { username: 'capetonian', city: 'Cape Town' };
  await app.backend.guest().auth.signUp({ email, password: 'secret1', options: { data } });

  const page = await app.open();
  const lastCard = card(page, 'Five');
  await page.mouse.move(195, 500);
  // Cards further down are not in the page until the list gets near them, and count() returns 0 at
  // once instead of waiting.
  while (!(await lastCard.count())) await page.mouse.wheel(0, 400).then(() => page.waitForTimeout(200));
  // Wait until the list has stopped scrolling and loading, which would move the button.
  await page.waitForTimeout(1000);
  await lastCard.getByRole('button', { name: /^Voru this event/ }).click();
  const sheet = page.getByRole('dialog');
  await sheet.getByRole('tab', { name: 'Sign in' }).click();
  await page.getByRole('button', { name: 'Forgot password?' }).waitFor();
  await sheet.getByLabel('Email', { exact: true }).fill(email);
  await sheet.getByLabel('Password', { exact: true }).fill('secret1');
  await sheet.getByRole('button', { name: 'Sign in', exact: true }).click();
  await sheet.waitFor({ state: 'detached' });
  // First waits for the new ranking, with Five as the first card. Checked the other way round, the
  // position could already pass on the old list.
  await waitUntil(async () => (await page.getByRole('article').first().innerText()).includes('Five'));
  await waitUntil(async () => {
    const top = (await lastCard.boundingBox())?.y ?? -1;
    return top > 0 && top < 400;
  });
});

test('shows age-restricted events as soon as the birth year is entered', async () => {
  const [host, fan] = await Promise.all([
    app.backend.person('late_host'),
    app.backend.person('late_fan', { birth_year: null }),
  ]);
  await post(host.id, ['Late Show'], { min_age: 18 });
  const page = await app.open({ as: fan, device: DESKTOP });
  // The only event is hidden, so the page has to say so and give the reason.
  await page.getByText('1 event with an age limit is hidden: your profile has no birthday.').waitFor();
  await page.getByText('Only events with an age limit').waitFor();
  await page.getByRole('tab', { name: 'Rera Vode' }).click();
  await press(page, 'Edit Profile');
  await page.getByLabel('Birth Year', { exact: true }).fill('1990');
  await press(page, 'Save Profile');
  await page.getByText('Profile updated!').waitFor();
  // The page isn't reloaded after saving, so the open feed has to pick up the new birth year
  // itself.
  await page.getByRole('tab', { name: 'Vuv Uvod' }).click();
  await card(page, 'Late Show').waitFor();
});

test('searches and filters the feed', async () => {
  const [host, fan] = await Promise.all([
    app.backend.person('host2'),
    app.backend.person('fan2', { birth_year: null }),
  ]);
  await post(host.id, ['Cellar Jazz', 'Deep End'], { venue_name: 'The Cellar' });
  await post(host.id, ['Chess in the Park'], {
    category: 'gaming',
    description: 'Bring a #board_game',
    city: 'Johannesburg',
  });
  // `post` creates future events only, so this one is moved 99 days back afterwards.
  const [past] = await post(host.id, ['Last Summer'], { city: 'Gqeberha' });
  await app.backend.sql('update events set event_date = app.today() - 99 where id = $1', [past]);
  await post(host.id, ['Late Show'], { min_age: 18 });
  const page = await app.open({ as: fan, device: DESKTOP });
  const failures: string[] = [];
  // Collects uncaught errors of the page, so the test also fails when one is thrown while the
  // lists still look right.
  page.on('pageerror', ({ message }) => failures.push(message));
  await card(page, 'Cellar Jazz').waitFor();
  // Counts Cellar Jazz, Deep End and Chess in the Park. Last Summer is over, and Late Show is
  // hidden because the member has no birth year.
  await page.getByText('Recent Zuzez · 3').waitFor();
  await page.getByText(/^1 event (tonight|this week) is 18\+$/).waitFor();

  const search = page.getByRole('searchbox');
  // Finds two events, as Deep End takes place at 'The Cellar'. Upper and lower case make no
  // difference.
  await search.fill('CELLAR');
  await page.getByText('Recent Zuzez · 2').waitFor();
  await search.fill('deep');
  await page.getByText('Recent Zuzez · 1').waitFor();
  // Enter submits the search, which is later offered as 'Search again: deep' when the empty field
  // is clicked.
  await search.press('Enter');
  await press(page, 'Clear search');
  await page.getByText('Recent Zuzez · 3').waitFor();
  await search.click();
  await press(page, 'Search again: deep');
  await page.getByText('Recent Zuzez · 1').waitFor();
  // 'jozi' appears nowhere in the event, whose city is Johannesburg, so the search has to know the
  // nickname.
  await search.fill('chess jozi');
  await card(page, 'Chess in the Park').waitFor();

  // Open lists don't add events of new hosts, but the search finds them.
  const [first] = await post(host.id, ['Backyard Disco'], { stands_last: true });
  await search.fill('backyard');
  await card(page, 'Backyard Disco').waitFor();
  // Removes the extra event, so the total is 3 again in the steps below.
  await app.backend.sql('delete from events where id = $1', [first]);

  await search.fill('nothing like it');
  await page.getByText('Nothing found for “nothing like it”').waitFor();
  await press(page, 'Clear search and filters');
  await page.getByText('Recent Zuzez · 3').waitFor();

  // Past events are found when the filter includes all dates.
  await search.fill('gqeberha');
  await press(page, 'Search all dates');
  await card(page, 'Last Summer').waitFor();
  await press(page, 'Clear search');
  // With the past event still included the total would be 4.
  await page.getByRole('radio', { name: 'Upcoming' }).click();
  await page.getByText('Recent Zuzez · 3').waitFor();

  // Hashtags render when the row is scrolled to them.
  await page.getByRole('toolbar', { name: 'When and what' }).hover();
  // The distance is larger than the row needs; the browser stops at its end.
  await page.mouse.wheel(9000, 0);
  await press(page, /^board_game/);
  await card(page, 'Chess in the Park').waitFor();
  await page.getByText('Recent Zuzez · 1').waitFor();
  // A second press removes the hashtag filter, so that Music alone leaves the two music events.
  await press(page, /^board_game/);
  await page.getByRole('button', { name: 'Music', exact: true }).click();
  await page.getByText('Recent Zuzez · 2').waitFor();
  // The earliest event is tomorrow, so today is empty. Pressing again removes only this filter;
  // Music stays on, hence 2 in 'For You'.
  await page.getByRole('button', { name: 'Today' }).click();
  await page.getByText('Nothing Upcoming Yet').waitFor();
  await page.getByRole('button', { name: 'Today' }).click();
  await page.getByRole('radio', { name: 'For You' }).click();
  await page.getByText('Recent Zuzez · 2').waitFor();
  await press(page, 'Switch to grid view');
  await press(page, 'Open event: Deep End');
  await page.getByRole('dialog', { name: 'Deep End' }).waitFor();
  expect(failures).toEqual([]);
});

const scrollToEvent = (page: Page, title: string) =>
  waitUntil(async () => {
    // The browser limits the value to the end of each list. The jump is repeated because the list
    // can grow whenever its end is reached.
    await page.evaluate(() => {
      for (const box of document.querySelectorAll('div'))
        if (box.querySelector('article, [role=article]')) box.scrollTop = 1e7;
    });
    return card(page, title).isVisible();
  });

test('lists hundreds of events in time order, and finds the last one', async () => {
  const host = await app.backend.person('host of hundreds');
  // Creates one event per hour, so the order by time is the order of n. The integer division puts
  // Night 230 on day 1 + 9 at 14:00, as 230 is 9 times 24 plus 14.
  await app.backend.sql(
    `insert into events (author_id, title, event_date, event_time)
     select $1, 'Night ' || n, app.today() + 1 + n / 24, lpad((n % 24)::text, 2, '0') || ':00'
     from generate_series(1, 230) n`,
    [host.id],
  );
  const page = await app.open();
  await card(page, 'Night 1').waitFor();
  await scrollToEvent(page, 'Night 230');
  // The neighbour must be there exactly once, neither skipped nor repeated.
  expect(await card(page, 'Night 229').count()).toBe(1);

  // Starts again from the top, so the search has to find an event far down the list.
  await reload(page);
  await page.getByRole('searchbox').fill('night 228');
  await card(page, 'Night 228').waitFor();
});

test('includes all events of the new day in a list opened before midnight', async () => {
  const host = await app.backend.person('host of two days');
  // Gives today 59 events and later days up to 60, one minute apart. Day 230 is on day 3 at 11:50,
  // 230 minutes after 08:00.
  await app.backend.sql(
    `insert into events (author_id, title, event_date, event_time)
     select $1, 'Day ' || n, app.today() + n / 60, to_char(time '08:00' + n * interval '1 minute', 'HH24:MI')
     from generate_series(1, 230) n`,
    [host.id],
  );
  const page = await app.open();
  await page.getByRole('article').first().waitFor();
  // The clock changes only after the list has loaded. 22:10 UTC is 00:10 of the next day at UTC+2,
  // so the date there changes before the rest is scrolled into view.
  await page.clock.install({ time: `${daysAhead(0)}T22:10:00Z` });
  await scrollToEvent(page, 'Day 230');
});

test('moves the keyboard focus in visual order', async () => {
  const [host, fan] = await Promise.all([app.backend.person('host5'), app.backend.person('fan5')]);
  // The query strings make two different addresses from one picture, so each event has two images.
  const media = JSON.stringify([1, 2].map((at) => ({ type: 'image', url: `${app.picture}?${at}` })));
  const titles = Array.from({ length: 14 }, (_, index) => `Night ${index + 1}`);
  await post(host.id, titles, { media });
  const page = await app.open({ as: fan, device: DESKTOP });
  const focused = () =>
    page.evaluate(() => {
      const at = document.activeElement as HTMLElement;
      return at.getAttribute('aria-label') || at.textContent;
    });

  // The filters are one tab stop; arrow keys move between them.
  await page.getByRole('button', { name: 'Today' }).focus();
  await page.keyboard.press('ArrowRight');
  expect(await focused()).toBe('Weekend');
  await page.keyboard.press('Tab');
  // Tab has to leave the whole row of filters and land on the first card. The comma rules out
  // Night 10 to 14.
  expect(await focused()).toMatch(/^Night 1,/);

  // The list reuses rows while scrolling; their order in the page must match the screen.
  await page.mouse.move(600, 500);
  // Scrolls 4200 pixels down and 3000 back up, so rows are reused in both directions and the list
  // doesn't end at its top.
  for (const by of [700, -500]) {
    for (let step = 0; step < 6; step++) {
      await page.mouse.wheel(0, by);
      await page.waitForTimeout(150);
    }
  }
  const pictures: string[] = [];
  await card(page, 'Night 5').getByRole('button').first().focus();
  // Other buttons lie between the pictures, so stops whose label doesn't start with a title are
  // passed over. The limit of 60 stops ends the loop if the focus never reaches four pictures.
  for (let stop = 0; stop < 60 && pictures.length < 4; stop++) {
    const [, title] = /^(Night \d+),/.exec(await focused()) ?? [];
    if (title) pictures.push(title);
    await page.keyboard.press('Tab');
  }
  expect(pictures).toEqual(['Night 5', 'Night 6', 'Night 7', 'Night 8']);
});

test('updates other feeds live without changing their scroll position', async () => {
  const [host, fan] = await Promise.all([app.backend.person('host3'), app.backend.person('fan3')]);
  const [first] = await post(host.id, [
    'Deep End',
    'Cellar Jazz',
    'Gallery Crawl',
    'Harbour Walk',
    'Night Run',
  ]);
  const page = await app.open({ as: fan, device: DESKTOP });
  await card(page, 'Deep End').waitFor();
  await vibes(page, 0).waitFor();
  // The other member's vibe must not be sent before the page is subscribed, or the page could miss
  // it.
  await waitForChannel(page, 'events_feed');

  const otherMember = await app.backend.person('other3');
  const vibe = await otherMember.client.from('event_vibes').insert({ event_id: first });
  expect(vibe.error).toBeNull();
  await vibes(page, 1).waitFor();

  await press(page, /^Voru this event\. 1 vibes/);
  await vibes(page, 2).waitFor();
  await press(page, 'Remove vibe. 2 vibes');
  await vibes(page, 1).waitFor();
  // Two quick taps end in the state of the last one.
  await vibes(page, 1).dblclick();
  // The count is 1 both before and after the two taps, so the test waits before checking. The
  // query then confirms that only the other member's vibe is stored.
  await page.waitForTimeout(1000);
  await vibes(page, 1).waitFor();
  expect(await app.backend.sql('select user_id from event_vibes')).toEqual([{ user_id: otherMember.id }]);

  // Makes saving the reaction fail. The page must report it and show 'Fire' as not pressed when
  // the reactions are opened again.
  await page.route('**/rpc/upsert_event_reaction', (route) => route.abort());
  await press(page, 'React to this event');
  await press(page, 'Fire');
  await page.getByText('Your reaction was not saved. Try again.').waitFor();
  await press(page, 'React to this event');
  expect(await page.getByRole('button', { name: 'Fire', pressed: true }).count()).toBe(0);
  await press(page, 'React to this event');

  await page.mouse.move(600, 500);
  // Scrolls down first, because the new event is today and belongs above all the others. The
  // visible card must stay within 3 pixels although a row is added above it.
  await page.mouse.wheel(0, 500);
  await page.waitForTimeout(500);
  const jazz = card(page, 'Cellar Jazz');
  const before = (await jazz.boundingBox())!.y;
  const newEvent = await host.client
    .from('events')
    .insert({ title: 'Sunrise Set', event_date: daysAhead(0), event_time: '23:00' });
  expect(newEvent.error).toBeNull();
  // The heading may be scrolled out of view by now, so it only has to exist in the page.
  await page.getByText('Recent Zuzez · 6').waitFor({ state: 'attached' });
  await page.waitForTimeout(500);
  expect(Math.abs((await jazz.boundingBox())!.y - before)).toBeLessThan(3);
  await page.mouse.wheel(0, -3000);
  await card(page, 'Sunrise Set').waitFor();

  // Cancelled events disappear from every list, including the one next to the cards.
  const trending = page.getByRole('complementary').getByRole('button', { name: /Cellar Jazz/ });
  // Must be seen first, otherwise the wait for its removal would succeed at once.
  await trending.waitFor();
  await host.client.from('events').update({ status: 'cancelled' }).eq('title', 'Cellar Jazz').throwOnError();
  await trending.waitFor({ state: 'detached' });
  await jazz.waitFor({ state: 'detached' });
});

test('shows the cached list offline, but only to the same user', async () => {
  const [host, fan] = await Promise.all([app.backend.person('host4'), app.backend.person('fan4')]);
  await post(host.id, ['Deep End', 'Cellar Jazz']);
  const page = await app.open({ as: fan });
  await page.getByText('Recent Zuzez · 2').waitFor();
  // Without this wait the reload could come before the list is stored, leaving nothing to show
  // offline.
  await page.waitForFunction(() => localStorage.getItem('@zuzez_feed_cache_v2'));

  // Blocks paths such as /rest/v1/events but not the page's own files, so the page itself can
  // still be reloaded.
  const isBackend = (url: URL) => /^\/(rest|auth|realtime)\//.test(url.pathname);
  await page.route(isBackend, (route) => route.abort());
  await reload(page);
  await page.getByText('Recent Zuzez · 2').waitFor();
  await page.getByText('Failed to load yolvs. Check your connection.').waitFor();
  // The error message must appear along with the cached list, not replace it.
  await page.getByText('Recent Zuzez · 2').waitFor();

  // Removing the token signs the member out but leaves the cached list in place. The guest must
  // not get to see it.
  await page.evaluate(() => {
    for (const key of Object.keys(localStorage))
      if (key.endsWith('-auth-token')) localStorage.removeItem(key);
  });
  await page.route(/FeedNothing/, (route) => route.abort());
  await reload(page);
  await page.getByText('The feed could not be loaded').waitFor();
  await page.unroute(/FeedNothing/);
  await page.getByRole('button', { name: 'Try again' }).waitFor();
  // A handler is removed by the same function it was added with, which is why isBackend is a
  // constant.
  await page.unroute(isBackend);
  // The list reloads without a tap when the backend is reachable again.
  await page.getByText('Recent Zuzez · 2').waitFor();
}, 60_000);
