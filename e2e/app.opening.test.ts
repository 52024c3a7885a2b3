/*
 * Tests how the static page in `#opening` hands over to the app in `#root`, and what a user sees
 * when code or data arrives late or not at all. Most handover tests call `openSlowly`, which holds
 * back the app's main script; they inspect or tap the static page, then call `takeOver` to release
 * the script and wait for the swap. The other tests delay, abort or change single responses
 * through routes, which have to be in place before the request they concern. Passing an open page
 * on to `openSlowly` keeps its session and `localStorage`, so its second load counts as a return
 * visit.
 */
import type { Page, Request } from 'playwright-core';
import { waitUntil } from '../src/core/backend/testing';
import { journey, PHONE, reload, visit } from './journey';

const app = journey('world', 'shipped');

/**
 * Delivers the first events after the other early responses. The static page waits for those only for 300 ms, and
 * then shows less than the app.
 */
async function deliverEventsLast(page: Page) {
  // Holds the matching requests that have started but not ended. Failed ones are removed as well
  // as finished ones; otherwise a single failure would keep the event list waiting.
  const underway = new Set<Request>();
  const end = (request: Request) => void underway.delete(request);
  page.on('request', (request) => /popular_spots|age_limited/.test(request.url()) && underway.add(request));
  page.on('requestfinished', end).on('requestfailed', end);
  await page.route(/limit=24/, async (route) => {
    // The response is fetched first and then held back, which gives the other requests the time of
    // a round trip to start. If none is underway by then, the condition already holds and the list
    // goes out.
    const response = await route.fetch();
    await waitUntil(() => !underway.size);
    await route.fulfill({ response });
  });
}

/** Opens a page and delays the app's code until the returned `arrive` is called. */
async function openSlowly(
  { to = '/', ...openOptions }: Parameters<typeof app.open>[0] & { to?: string } = {},
  before?: Page,
) {
  // Without a given page, a new one opens on the profile, so the navigation below is a separate,
  // slowed load. `at` comes after the spread options and therefore wins over a caller's value,
  // while `device` can be overridden.
  const page = before ?? (await app.open({ device: PHONE, ...openOptions, at: '/profile' }));
  let arrive = () => {};
  // The promise runs its callback immediately, so `arrive` is the real resolver before the route
  // can need it. Once resolved, it lets later requests for the script pass without delay.
  const code = new Promise<void>((resolve) => {
    arrive = resolve;
  });
  await page.route('**/index-*.js', async (route) => {
    await code;
    await route.continue();
  });
  await deliverEventsLast(page);
  // Waiting for the `load` event would not end here, because the page's deferred script is held
  // back until `arrive` is called.
  await page.goto(app.backend.url + to, { waitUntil: 'commit' });
  // The start page shows a list of cards, any other address used here a dialog. The same role is
  // later expected in `#root`.
  const first = to === '/' ? 'article' : 'dialog';
  await page.locator('#opening').getByRole(first).first().waitFor();
  return {
    page,
    arrive: () => arrive(),
    async takeOver() {
      arrive();
      // The app's content has to exist before the static page's removal is awaited. Afterwards,
      // locators without a container can no longer match both copies.
      await page.locator(`#root [role=${first}]`).first().waitFor({ state: 'attached' });
      await page.locator('#opening').waitFor({ state: 'detached' });
    },
  };
}

/** Returns each visible text with its position, colour and weight. */
const visibleTexts = (page: Page, box: string) =>
  page.evaluate((selector) => {
    // Elements that agree in text, box, colour and weight count once.
    const texts = new Set<string>();
    for (const element of document.querySelectorAll(`${selector} *`)) {
      // Takes only an element's own text, so a parent doesn't repeat its children: `<b>Jazz
      // <i>Night</i></b>` gives "Jazz " and "Night" as two entries.
      const textNodes = [...element.childNodes].filter(({ nodeType }) => nodeType === Node.TEXT_NODE);
      const text = textNodes.map(({ textContent }) => textContent).join('');
      const { x, y, width, height } = element.getBoundingClientRect();
      // Drops elements that start below the window or are less than 2 pixels wide. Those scrolled
      // out above it have a negative `y` and stay in.
      if (!text.trim() || element.tagName === 'STYLE' || y > innerHeight || width < 2) continue;
      // Initials show only until the profile picture has loaded.
      if (text.length === 1 && element.parentElement?.querySelector('img')) continue;
      // Rounding hides differences of a fraction of a pixel: 11.6 and 12.4 both become 12. A shift
      // of a whole pixel changes the entry and shows up in a comparison.
      const { color, fontWeight } = getComputedStyle(element);
      texts.add(
        [text, Math.round(x), Math.round(y), Math.round(width), Math.round(height), color, fontWeight].join(
          ' ',
        ),
      );
    }
    return [...texts];
  }, box);

test.each(['a guest', 'a member'])(
  '%s sees the first events before the app runs, without layout shifts',
  async (who) => {
    const as = who === 'a member' ? await app.backend.person('early') : undefined;
    if (as) {
      await app.backend.sql(
        `update profiles set gender = 'Woman', theme_id = 'rose_noir', city = 'Durban' where id = $1`,
        [as.id],
      );
      // The coordinates lie in Durban, the city set in the profile above, and the event runs from
      // 00:01 to 23:59, so it is under way at almost any time of day.
      await app.backend.sql(
        `insert into events (title, author_id, event_date, event_time, lat, lon, end_time)
         select 'Last Wave', id, app.today(), '00:01', -29.85, 31.03, '23:59' from profiles where id <> $1 limit 1`,
        [as.id],
      );
    }
    const first = await app.open({ as, at: '/profile' });
    // The profile's theme and city are stored as soon as the profile has loaded.
    if (as) {
      // Without these waits, the second load could begin before the theme and city are stored for
      // it.
      await first.getByRole('button', { name: 'Edit Profile' }).waitFor();
      await first.waitForFunction(() => localStorage.getItem('@zuzez_place'));
    }
    const { page, takeOver } = await openSlowly({}, first);
    const background = await page.evaluate(() => getComputedStyle(document.body).backgroundColor);
    // The app's code is still held back, so the static page itself has set this colour. The
    // guest's value is the background `#0d1112` from the app's configuration: 0d = 13, 11 = 17, 12
    // = 18.
    expect(background).toBe(as ? 'rgb(26, 13, 16)' : 'rgb(13, 17, 18)');
    const before = await visibleTexts(page, '#opening');
    const requestedUrls: string[] = [];
    // Listening starts after the static page has its content, so the list holds just what is
    // requested during and after the takeover.
    page.on('request', (request) => requestedUrls.push(request.url()));
    // An empty or nearly empty list would pass the comparison below without proving anything.
    expect(before.length).toBeGreaterThan(25);
    if (as) expect(before.join()).toContain('Last Wave');
    await takeOver();
    const after = await visibleTexts(page, '#root');
    // The comparison goes one way: the app may add texts, but each one from the static page has to
    // reappear with the same box, colour and weight.
    expect(before.filter((text) => !after.includes(text))).toEqual([]);
    // The app reuses the requests that the static page has already sent.
    expect(requestedUrls.filter((url) => /limit=24|popular_spots|age_limited/.test(url))).toEqual([]);
  },
);

test('shows adults 18+ events immediately on the next visit', async () => {
  const as = await app.backend.person('grown');
  await app.backend.sql(`update profiles set birth_date = '1990-01-01' where id = $1`, [as.id]);
  // This event has been running for longer than all others, so it leads the list.
  await app.backend.sql(
    `insert into events (title, author_id, event_date, event_time, end_date, end_time, min_age)
     select 'Two Days Awake', id, app.today() - 1, '00:01', app.today() + 1, '12:00', 18
     from profiles where id <> $1 limit 1`,
    [as.id],
  );
  const first = await app.open({ as });
  await first.getByRole('article').filter({ hasText: 'Two Days Awake' }).waitFor();
  // `takeOver` isn't called in this test, so the event found below comes from the static page. It
  // has one second to appear.
  const { page } = await openSlowly({}, first);
  await page.locator('#opening').getByText('Two Days Awake').first().waitFor({ timeout: 1000 });
  // Left in place, the event would lead the list of later visits that use the same database.
  await app.backend.sql(`delete from events where title = 'Two Days Awake'`);
});

test('shows current events on a return visit, not the cached list', async () => {
  const page = await app.open({ device: PHONE });
  const OLD = 'Told Last Time';
  await page.waitForFunction(() => localStorage.getItem('@zuzez_feed_cache_v2'));
  await page.evaluate((title) => {
    // The callback of `JSON.parse` sees each property at any depth, so all titles in the cache
    // become the old one, however the entries are nested.
    const key = '@zuzez_feed_cache_v2';
    const cachedFeed = JSON.parse(localStorage.getItem(key)!, (name, value) =>
      name === 'title' ? title : value,
    );
    localStorage.setItem(key, JSON.stringify(cachedFeed));
  }, OLD);
  const { takeOver } = await openSlowly({}, page);
  await takeOver();
  // Wait until this visit's list has replaced the changed one in the cache.
  await page.waitForFunction((title) => !localStorage.getItem('@zuzez_feed_cache_v2')!.includes(title), OLD);
  expect(await page.getByRole('article').first().textContent()).not.toContain(OLD);
});

test('keeps the scroll position when the app replaces the static page', async () => {
  const { page, takeOver } = await openSlowly();
  await page.mouse.move(200, 600);
  await page.mouse.wheel(0, 300);
  const card = page.locator('#opening').getByRole('article').nth(2);
  await card.scrollIntoViewIfNeeded();
  // The takeover replaces the card's element, so the label of its second button serves to find the
  // same card again in the app.
  const name = (await card.getByRole('button').nth(1).getAttribute('aria-label'))!;
  const place = (await card.boundingBox())!.y;
  await takeOver();
  const same = page.getByRole('article').filter({ has: page.getByRole('button', { name, exact: true }) });
  // Compares positions within the window, so both a lost scroll position and content inserted
  // above the card would fail.
  expect(Math.abs((await same.boundingBox())!.y - place)).toBeLessThan(10);
});

/**
 * Taps "Sign in / Join" on the banner for signed-out users. Scrolling inserts the banner between the cards.
 */
async function tapSignIn(page: Page) {
  await page.mouse.move(200, 600);
  await page.mouse.wheel(0, 300);
  await page.locator('#opening').getByText('Sign in / Join').click();
}

test('loads pictures below the first screen only on scrolling, if the connection is metered', async () => {
  const page = await app.open({ device: PHONE, at: '/profile' });
  // An init script runs before the page's own scripts on each navigation, so it has to be added
  // before `visit`. The property on the `navigator` object hides the inherited one.
  await page.addInitScript({
    content: `Object.defineProperty(navigator, 'connection', { value: { type: 'cellular' } })`,
  });
  await visit(page, `${app.backend.url}/`);
  // On other connections, the cards below follow after 300 ms.
  await page.waitForTimeout(2000);
  // `naturalWidth` is 0 until a picture has loaded. The count therefore covers loaded pictures
  // that start below the window's lower edge.
  const loadedBelow = () =>
    page.evaluate(
      () =>
        [...document.querySelectorAll<HTMLImageElement>('#root [role=article] img')].filter(
          (image) => image.naturalWidth && image.getBoundingClientRect().top > innerHeight,
        ).length,
    );
  expect(await loadedBelow()).toBe(0);
  await page.mouse.move(200, 600);
  await page.mouse.wheel(0, 20);
  // A count of 0 is falsy and keeps the wait going; the first picture loaded below the window ends
  // it.
  await waitUntil(loadedBelow);
});

test('performs a tap that came before the app was running', async () => {
  const { page, takeOver } = await openSlowly();
  // At this moment only the static page exists. The password field can appear after the takeover
  // only if the app carries out the earlier tap.
  await tapSignIn(page);
  await takeOver();
  await page.getByLabel('Password', { exact: true }).waitFor();
});

test('shows a shared event before the app runs, with one request', async () => {
  const [{ id }] = await app.backend.sql(
    `insert into events (title, description, author_id, event_date, event_time, venue_name, category, price)
     select 'Far Away Jazz', 'Bring a blanket.', id, app.today() + 60, '19:00', 'The Yard', 'music', 80
     from profiles limit 1 returning id`,
  );
  const { page, takeOver } = await openSlowly({ to: `/event/${id}` });
  // Compare texts without positions: relative times change, and the report link moves when sections load.
  const visibleWords = async (box: string) =>
    (await visibleTexts(page, box))
      .filter((text) => /^[a-z]{2}/i.test(text) && !text.startsWith('Report'))
      .map((text) => text.replace(/( -?\d+){4}(?= rgb)/, ''));
  const place = async (box: string) =>
    (await page.locator(`${box} [role=heading]`, { hasText: 'Far Away Jazz' }).first().boundingBox())!.y;
  // Four numbers are cut from each entry: "The Yard 16 320 90 20 rgb(1,2,3) 400" becomes "The Yard
  // rgb(1,2,3) 400". A change of colour or weight still counts as a difference.
  const before = await visibleWords('#opening');
  const positionBefore = await place('#opening');
  expect(before.join()).toMatch(/Far Away Jazz.*The Yard/);
  const requestedUrls: string[] = [];
  page.on('request', (request) => requestedUrls.push(request.url()));
  await takeOver();
  // The app may show further words once its sections have loaded, but none of the earlier ones may
  // be missing.
  expect(await visibleWords('#root')).toEqual(expect.arrayContaining(before));
  expect(Math.abs((await place('#root')) - positionBefore)).toBeLessThan(3);
  expect(requestedUrls.filter((url) => /limit=24|popular_spots|age_limited/.test(url))).toEqual([]);
  await page.getByRole('button', { name: 'Close event details' }).click();
  await page.getByRole('article').first().waitFor();
});

/** Delays the request for an event until the returned `arrive` is called. */
async function delayEvent(page: Page, id: string) {
  let arrive = () => {};
  const responseDelay = new Promise<void>((resolve) => {
    arrive = resolve;
  });
  // The pattern contains the event's id, so requests for events that don't name it, such as the
  // feed's, aren't delayed.
  await page.route(`**/rest/v1/events?*${id}*`, async (route) => {
    await responseDelay;
    await route.continue();
  });
  return arrive;
}

test.each(['followed', 'loaded anew'])(
  'shows progress and allows switching tabs while a shared event loads: %s',
  async (how) => {
    const [{ id }] = await app.backend.sql(`select id from events where event_date > app.today() limit 1`);
    const page = await app.open({ device: PHONE, at: how === 'followed' ? '/profile' : `/event/${id}` });
    // Lets the event open once before the delay is set up, so that only the reload has to wait.
    if (how !== 'followed') await page.getByRole('dialog').first().waitFor();
    const arrive = await delayEvent(page, id);
    if (how === 'followed') await page.goto(`${app.backend.url}/event/${id}`, { waitUntil: 'commit' });
    else await page.reload({ waitUntil: 'commit' });
    const explore = page.getByRole('tab', { name: 'Explore' });
    await explore.waitFor();
    await page.getByRole('progressbar', { name: 'Opening' }).waitFor();
    // The URL stays, so reloading the page still follows the link.
    expect(new URL(page.url()).pathname).toBe(`/event/${id}`);
    await explore.click();
    await page.getByRole('heading', { name: 'Explore' }).first().waitFor();
    // The response arrives after the user has moved on. The following second gives it time to open
    // the dialog by mistake.
    arrive();
    await page.waitForTimeout(1000);
    expect(await page.getByRole('dialog').count()).toBe(0);
  },
);

test.each<[string, (page: Page) => Promise<unknown>]>([
  ['the back button', (page) => page.goBack()],
  ['a tap on the first tab', (page) => page.getByRole('tab').first().click()],
])('%s leaves a slowly loading shared event for the feed', async (_, leave) => {
  const [{ id }] = await app.backend.sql(`select id from events where event_date > app.today() limit 1`);
  const page = await app.open({ at: '/profile' });
  const arrive = await delayEvent(page, id);
  await page.goto(`${app.backend.url}/event/${id}`, { waitUntil: 'commit' });
  await page.getByRole('tab').first().waitFor();
  await page.getByRole('progressbar', { name: 'Opening' }).waitFor();
  await leave(page);
  // The event's response is still held back here, so the feed has to appear without waiting for
  // it.
  await page.getByRole('article').first().waitFor({ timeout: 5000 });
  await page.waitForURL(`${app.backend.url}/`);
  arrive();
  await page.waitForTimeout(1000);
  expect(await page.getByRole('dialog').count()).toBe(0);
});

test("shows an error when the code of a shared event's page fails to load", async () => {
  const [{ id }] = await app.backend.sql(`select id from events where event_date > app.today() limit 1`);
  const page = await app.open({ device: PHONE, at: '/profile' });
  await page.route('**/eventPage-*.js', (route) => route.abort());
  // Takes `arrive` instead of `takeOver`, which would wait for a dialog in `#root` that can't come
  // without its code.
  const { arrive } = await openSlowly({ to: `/event/${id}` }, page);
  // Abort the feed's requests too: the loaded feed would replace the static page.
  await page.route('**/rest/**', (route) => route.abort());
  arrive();
  await page.getByText('This could not be opened.').waitFor({ timeout: 8000 });
  await page.locator('#opening').waitFor({ state: 'detached', timeout: 1000 });
});

test('opens a card tapped before the app runs, and goes back to the feed', async () => {
  const { page, takeOver } = await openSlowly();
  const opening = page.locator('#opening');
  const name = (await opening
    .getByRole('article')
    .first()
    .getByRole('button')
    .first()
    .getAttribute('aria-label'))!;
  // The label starts with the title, followed by a comma and more details: "Jazz Night, Friday"
  // gives "Jazz Night". The dialog and the exact button name are looked up with this part.
  const title = name.split(',')[0];
  const event = page.getByRole('dialog', { name: `Event details: ${title}` });
  const tap = () =>
    opening
      .getByRole('article')
      .first()
      .getByRole('button', { name: title, exact: true })
      .click({ position: { x: 20, y: 16 } });
  const close = event.getByRole('button', { name: 'Close event details' });
  // The first round opens and closes the event while the app's code is held back. The second
  // leaves it open, so the takeover happens with a dialog on screen.
  await tap();
  await event.waitFor();
  await close.click();
  await event.waitFor({ state: 'detached' });
  await tap();
  await event.waitFor();
  await takeOver();
  // The app has to give the open event its own address, so that closing it can lead back to the
  // start page's.
  await page.waitForURL(/\/event\//);
  await close.click();
  await event.waitFor({ state: 'detached' });
  await page.waitForURL(`${app.backend.url}/`);
});

test('reports a lost connection during startup and offers a retry', async () => {
  const page = await app.open({ at: '/profile' });
  // Fails one request only, so "Try again" gets the real script.
  await page.route('**/index-*.js', (route) => route.abort(), { times: 1 });
  await page.goto(app.backend.url, { waitUntil: 'commit' });
  await page.getByText('The app could not be loaded. Check your connection.').waitFor();
  await page.getByRole('button', { name: 'Try again' }).click();
  await page.locator('#root').getByRole('article').first().waitFor();
});

test('shows an error when the code of a later screen fails to load', async () => {
  const page = await app.open();
  await page.route('**/SignInSheet-*.js', (route) => route.abort());
  await page.getByText('Sign in / Join').click();
  await page.getByText('This could not be opened. Check your connection and try again.').first().waitFor();
  // The message for a failed startup must not appear as well, since the app itself is already
  // running.
  expect(await page.getByText('The app could not be loaded. Check your connection.').count()).toBe(0);
});

test('loads a screen at the next tap after its shared code failed', async () => {
  const page = await app.open();
  await page.route('**/__common-*.js', (route) => route.abort(), { times: 1 });
  await page.getByRole('button', { name: 'Voru Roulette' }).click();
  await page.getByText('This could not be opened. Check your connection and try again.').first().waitFor();
  await page.getByRole('button', { name: 'Voru Roulette' }).click();
  await page.getByRole('radio', { name: 'Surprise Me' }).waitFor();
  await page.getByRole('dialog').getByRole('button', { name: 'Close' }).click();
  // The reactions depend on the same shared file, as the next test shows, so they too have to work
  // after its first request failed.
  await page.getByRole('button', { name: 'React to this event' }).first().click();
  await page.getByRole('group', { name: 'Reactions' }).waitFor();
});

test('reports reactions whose code failed to load, and loads them on retry', async () => {
  const page = await app.open();
  await page.route('**/__common-*.js', (route) => route.abort(), { times: 1 });
  await page.getByRole('button', { name: 'React to this event' }).first().click();
  await page.getByText('Reactions unavailable').waitFor();
  await page.getByRole('button', { name: 'Retry' }).click();
  await page.getByRole('group', { name: 'Reactions' }).waitFor();
});

test('offers a reload when a newer release has replaced a code file', async () => {
  const page = await app.open();
  // A 404 for the code of both screens imitates files that a release has removed.
  await page.route(/(SignInSheet|CalendarPage)-\w+\.js/, (route) => route.fulfill({ status: 404 }));
  await page.route(`${app.backend.url}/`, async (route) => {
    // Renames the main script in the start page, for example from `index-ab12.js` to `index-0.js`,
    // so the server appears to offer another release than the one running.
    const now = await route.fetch();
    await route.fulfill({ body: (await now.text()).replace(/index-\w+(\.js" defer)/, 'index-0$1') });
  });
  await page.getByText('Sign in / Join').click();
  const question = page.getByRole('dialog', { name: 'A new version is ready' });
  await question.getByRole('button', { name: 'Cancel' }).click();

  // After the question has been cancelled, the second missing screen shows its message in place,
  // with its own reload button.
  await page.getByRole('tab', { name: 'Lineup' }).click();
  await page.getByText('Reload the app to open Lineup.').waitFor();
  // Removes both routes before the reload, which then gets the real start page and code files.
  await page.unrouteAll();
  await page.getByRole('alert').getByRole('button', { name: 'Reload' }).click();
  await page.getByRole('heading', { name: 'Lineup' }).first().waitFor();
});

test('drops an early tap when another element covers its target', async () => {
  const { page, takeOver } = await openSlowly();
  await tapSignIn(page);
  await page.evaluate(() => {
    const cover = document.createElement('button');
    cover.ariaLabel = 'Something else';
    // The cover fills the window and lies above the page. It marks itself when clicked, which
    // reveals a tap performed at the old position instead of on its original target.
    cover.style.cssText = 'position:fixed;inset:0;z-index:9';
    cover.onclick = () => cover.setAttribute('data-hit', '');
    document.body.append(cover);
  });
  await takeOver();
  // Gives a late tap time to land before the mark is looked for.
  await page.waitForTimeout(300);
  expect(await page.locator('[data-hit]').count()).toBe(0);
});

test('enables unreleased features only with the launch setting', async () => {
  const page = await app.open();
  const services = page.getByRole('button', { name: /^Yolv services · live/ });
  await page.getByRole('tab', { name: 'Explore' }).click();
  // Waits for the unreleased form of the button first. Otherwise a count of 0 could just mean that
  // the tab hasn't finished loading.
  await page.getByRole('button', { name: /^Yolv services\./ }).waitFor();
  expect(await services.count()).toBe(0);
  await page.getByRole('tab', { name: 'Vuv Uvod' }).click();
  // Fills in the empty launch setting on its way to the browser. It takes effect with the reload
  // below, because the page already open has read the original start page.
  await page.route(`${app.backend.url}/`, async (route) => {
    const response = await route.fetch();
    const body = (await response.text()).replace(
      'name="launch" content=""',
      'name="launch" content="everything"',
    );
    await route.fulfill({ response, body });
  });
  await reload(page);
  await page.getByRole('tab', { name: 'Explore' }).click();
  await services.waitFor();
});
