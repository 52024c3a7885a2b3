import type { Page } from 'playwright-core';
import { journey, PHONE, reload } from './journey';

const app = journey('world', 'shipped');

/** A phone whose connection takes its time with the app's code; `arrive` lets it through. */
async function openSlowly(
  { to = '/', ...openOptions }: Parameters<typeof app.open>[0] & { to?: string } = {},
  before?: Page,
) {
  const page = before ?? (await app.open({ device: PHONE, ...openOptions, at: '/profile' }));
  let arrive = () => {};
  const code = new Promise<void>((resolve) => {
    arrive = resolve;
  });
  await page.route('**/index-*.js', async (route) => {
    await code;
    await route.continue();
  });
  await page.goto(app.backend.url + to, { waitUntil: 'commit' });
  const first = to === '/' ? 'article' : 'dialog';
  await page.locator('#opening').getByRole(first).first().waitFor();
  return {
    page,
    arrive: () => arrive(),
    async takeOver() {
      arrive();
      await page.locator(`#root [role=${first}]`).first().waitFor({ state: 'attached' });
      await page.locator('#opening').waitFor({ state: 'detached' });
    },
  };
}

/** Every text on screen with its place, its colour and its weight. */
const visibleTexts = (page: Page, box: string) =>
  page.evaluate((selector) => {
    const texts = new Set<string>();
    for (const element of document.querySelectorAll(`${selector} *`)) {
      const textNodes = [...element.childNodes].filter(({ nodeType }) => nodeType === Node.TEXT_NODE);
      const text = textNodes.map(({ textContent }) => textContent).join('');
      const { x, y, width, height } = element.getBoundingClientRect();
      if (!text.trim() || element.tagName === 'STYLE' || y > innerHeight || width < 2) continue;
      // An initial shows only until its picture has loaded.
      if (text.length === 1 && element.parentElement?.querySelector('img')) continue;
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
  '%s sees the first events before the app runs, and nothing moves when it does',
  async (who) => {
    const as = who === 'a member' ? await app.backend.person('early') : undefined;
    if (as) {
      await app.backend.sql(
        `update profiles set gender = 'Woman', theme_id = 'rose_noir', city = 'Durban' where id = $1`,
        [as.id],
      );
      await app.backend.sql(
        `insert into events (title, author_id, event_date, event_time, lat, lon, end_time)
         select 'Last Wave', id, app.today(), '00:01', -29.85, 31.03, '23:59' from profiles where id <> $1 limit 1`,
        [as.id],
      );
    }
    const first = await app.open({ as, at: '/profile' });
    // Their colours have come with what else is theirs, and so has their city.
    if (as) {
      await first.getByRole('button', { name: 'Edit Profile' }).waitFor();
      await first.waitForFunction(() => localStorage.getItem('@zuzez_place'));
    }
    const { page, takeOver } = await openSlowly({}, first);
    const background = await page.evaluate(() => getComputedStyle(document.body).backgroundColor);
    expect(background).toBe(as ? 'rgb(26, 13, 16)' : 'rgb(13, 17, 18)');
    const before = await visibleTexts(page, '#opening');
    const requestedUrls: string[] = [];
    page.on('request', (request) => requestedUrls.push(request.url()));
    expect(before.length).toBeGreaterThan(25);
    if (as) expect(before.join()).toContain('Last Wave');
    await takeOver();
    const after = await visibleTexts(page, '#root');
    expect(before.filter((text) => !after.includes(text))).toEqual([]);
    // The app takes what the page has asked for already.
    expect(requestedUrls.filter((url) => /limit=24|popular_spots|age_limited/.test(url))).toEqual([]);
  },
);

test('who is of age sees a night for adults from the start, on the next visit', async () => {
  const as = await app.backend.person('grown');
  await app.backend.sql(`update profiles set birth_date = '1990-01-01' where id = $1`, [as.id]);
  // It has been running for longest, so it leads the list.
  await app.backend.sql(
    `insert into events (title, author_id, event_date, event_time, end_date, end_time, min_age)
     select 'Two Days Awake', id, app.today() - 1, '00:01', app.today() + 1, '12:00', 18
     from profiles where id <> $1 limit 1`,
    [as.id],
  );
  const first = await app.open({ as });
  await first.getByRole('article').filter({ hasText: 'Two Days Awake' }).waitFor();
  const { page } = await openSlowly({}, first);
  await page.locator('#opening').getByText('Two Days Awake').first().waitFor({ timeout: 1000 });
  await app.backend.sql(`delete from events where title = 'Two Days Awake'`);
});

test('who comes back reads what has changed since, not what the last visit left', async () => {
  const page = await app.open({ device: PHONE });
  const OLD = 'Told Last Time';
  await page.waitForFunction(() => localStorage.getItem('@zuzez_feed_cache_v2'));
  await page.evaluate((title) => {
    const key = '@zuzez_feed_cache_v2';
    const kept = JSON.parse(localStorage.getItem(key)!, (name, value) => (name === 'title' ? title : value));
    localStorage.setItem(key, JSON.stringify(kept));
  }, OLD);
  const { takeOver } = await openSlowly({}, page);
  await takeOver();
  // By then the list of this visit is kept.
  await page.waitForFunction((title) => !localStorage.getItem('@zuzez_feed_cache_v2')!.includes(title), OLD);
  expect(await page.getByRole('article').first().textContent()).not.toContain(OLD);
});

test('what is scrolled before the app runs stays where it is', async () => {
  const { page, takeOver } = await openSlowly();
  await page.mouse.move(200, 600);
  await page.mouse.wheel(0, 300);
  const card = page.locator('#opening').getByRole('article').nth(2);
  await card.scrollIntoViewIfNeeded();
  const name = (await card.getByRole('button').nth(1).getAttribute('aria-label'))!;
  const place = (await card.boundingBox())!.y;
  await takeOver();
  const same = page.getByRole('article').filter({ has: page.getByRole('button', { name, exact: true }) });
  expect(Math.abs((await same.boundingBox())!.y - place)).toBeLessThan(10);
});

/** The banner for guests stands between the cards, which are added on scrolling. */
async function tapSignIn(page: Page) {
  await page.mouse.move(200, 600);
  await page.mouse.wheel(0, 300);
  await page.locator('#opening').getByText('Sign in / Join').click();
}

test('what is tapped before the app runs opens when it does', async () => {
  const { page, takeOver } = await openSlowly();
  await tapSignIn(page);
  await takeOver();
  await page.getByLabel('Password', { exact: true }).waitFor();
});

test('a shared event stands before the app runs, from one request, and nothing moves when it does', async () => {
  const [{ id }] = await app.backend.sql(
    `insert into events (title, description, author_id, event_date, event_time, venue_name, category, price)
     select 'Far Away Jazz', 'Bring a blanket.', id, app.today() + 60, '19:00', 'The Yard', 'music', 80
     from profiles limit 1 returning id`,
  );
  const { page, takeOver } = await openSlowly({ to: `/event/${id}` });
  // Minutes go by, and the foot of the page moves down when sections come.
  const words = async (box: string) =>
    (await visibleTexts(page, box))
      .filter((text) => /^[a-z]{2}/i.test(text) && !text.startsWith('Report'))
      .map((text) => text.replace(/( -?\d+){4}(?= rgb)/, ''));
  const place = async (box: string) =>
    (await page.locator(`${box} [role=heading]`, { hasText: 'Far Away Jazz' }).first().boundingBox())!.y;
  const before = await words('#opening');
  const positionBefore = await place('#opening');
  expect(before.join()).toMatch(/Far Away Jazz.*The Yard/);
  const requestedUrls: string[] = [];
  page.on('request', (request) => requestedUrls.push(request.url()));
  await takeOver();
  expect(await words('#root')).toEqual(expect.arrayContaining(before));
  expect(Math.abs((await place('#root')) - positionBefore)).toBeLessThan(3);
  expect(requestedUrls.filter((url) => /limit=24|popular_spots|age_limited/.test(url))).toEqual([]);
  await page.getByRole('button', { name: 'Close event details' }).click();
  await page.getByRole('article').first().waitFor();
});

/** The line keeps an event back until `arrive`. */
async function delayEvent(page: Page, id: string) {
  let arrive = () => {};
  const line = new Promise<void>((resolve) => {
    arrive = resolve;
  });
  await page.route(`**/rest/v1/events?*${id}*`, async (route) => {
    await line;
    await route.continue();
  });
  return arrive;
}

test.each(['followed', 'loaded anew'])(
  'a shared event, %s, that is long in coming shows that it is on its way, and keeps nobody from another tab',
  async (how) => {
    const [{ id }] = await app.backend.sql(`select id from events where event_date > app.today() limit 1`);
    const page = await app.open({ device: PHONE, at: how === 'followed' ? '/profile' : `/event/${id}` });
    if (how !== 'followed') await page.getByRole('dialog').first().waitFor();
    const arrive = await delayEvent(page, id);
    if (how === 'followed') await page.goto(`${app.backend.url}/event/${id}`, { waitUntil: 'commit' });
    else await page.reload({ waitUntil: 'commit' });
    const explore = page.getByRole('tab', { name: 'Explore' });
    await explore.waitFor();
    await page.getByRole('progressbar', { name: 'Opening' }).waitFor();
    // Whoever loads it anew meanwhile still follows the link.
    expect(new URL(page.url()).pathname).toBe(`/event/${id}`);
    await explore.click();
    await page.getByRole('heading', { name: 'Explore' }).first().waitFor();
    arrive();
    await page.waitForTimeout(1000);
    expect(await page.getByRole('dialog').count()).toBe(0);
  },
);

test.each<[string, (page: Page) => Promise<unknown>]>([
  ['a step back', (page) => page.goBack()],
  ['a tap on the tab below it', (page) => page.getByRole('tab').first().click()],
])('%s gives up on a shared event that is long in coming: the feed is there, and stays', async (_, leave) => {
  const [{ id }] = await app.backend.sql(`select id from events where event_date > app.today() limit 1`);
  const page = await app.open({ at: '/profile' });
  const arrive = await delayEvent(page, id);
  await page.goto(`${app.backend.url}/event/${id}`, { waitUntil: 'commit' });
  await page.getByRole('tab').first().waitFor();
  await page.getByRole('progressbar', { name: 'Opening' }).waitFor();
  await leave(page);
  await page.getByRole('article').first().waitFor({ timeout: 5000 });
  await page.waitForURL(`${app.backend.url}/`);
  arrive();
  await page.waitForTimeout(1000);
  expect(await page.getByRole('dialog').count()).toBe(0);
});

test('a shared event whose own page does not come gives way to what is said of it', async () => {
  const [{ id }] = await app.backend.sql(`select id from events where event_date > app.today() limit 1`);
  const page = await app.open({ device: PHONE, at: '/profile' });
  await page.route('**/eventPage-*.js', (route) => route.abort());
  const { arrive } = await openSlowly({ to: `/event/${id}` }, page);
  // Nor does the feed below come, which would take over.
  await page.route('**/rest/**', (route) => route.abort());
  arrive();
  await page.getByText('This could not be opened.').waitFor({ timeout: 8000 });
  await page.locator('#opening').waitFor({ state: 'detached', timeout: 1000 });
});

test('a card tapped before the app runs opens its page at once, and leads back to the feed', async () => {
  const { page, takeOver } = await openSlowly();
  const opening = page.locator('#opening');
  const name = (await opening
    .getByRole('article')
    .first()
    .getByRole('button')
    .first()
    .getAttribute('aria-label'))!;
  const title = name.split(',')[0];
  const event = page.getByRole('dialog', { name: `Event details: ${title}` });
  const tap = () =>
    opening
      .getByRole('article')
      .first()
      .getByRole('button', { name: title, exact: true })
      .click({ position: { x: 20, y: 16 } });
  const close = event.getByRole('button', { name: 'Close event details' });
  await tap();
  await event.waitFor();
  await close.click();
  await event.waitFor({ state: 'detached' });
  await tap();
  await event.waitFor();
  await takeOver();
  await page.waitForURL(/\/event\//);
  await close.click();
  await event.waitFor({ state: 'detached' });
  await page.waitForURL(`${app.backend.url}/`);
});

test('a connection lost while the app is on its way is told, with another try', async () => {
  const page = await app.open({ at: '/profile' });
  await page.route('**/index-*.js', (route) => route.abort(), { times: 1 });
  await page.goto(app.backend.url, { waitUntil: 'commit' });
  await page.getByText('The app could not be loaded. Check your connection.').waitFor();
  await page.getByRole('button', { name: 'Try again' }).click();
  await page.locator('#root').getByRole('article').first().waitFor();
});

test('a later screen whose code does not come says so itself: the app is there', async () => {
  const page = await app.open();
  await page.route('**/SignInSheet-*.js', (route) => route.abort());
  await page.getByText('Sign in / Join').click();
  await page.getByText('This could not be opened. Check your connection and try again.').first().waitFor();
  expect(await page.getByText('The app could not be loaded. Check your connection.').count()).toBe(0);
});

test('a part whose shared code was lost opens at the next tap, and leaves the others whole', async () => {
  const page = await app.open();
  await page.route('**/__common-*.js', (route) => route.abort(), { times: 1 });
  await page.getByRole('button', { name: 'Voru Roulette' }).click();
  await page.getByText('This could not be opened. Check your connection and try again.').first().waitFor();
  await page.getByRole('button', { name: 'Voru Roulette' }).click();
  await page.getByRole('radio', { name: 'Surprise Me' }).waitFor();
  await page.getByRole('dialog').getByRole('button', { name: 'Close' }).click();
  await page.getByRole('button', { name: 'React to this event' }).first().click();
  await page.getByRole('group', { name: 'Reactions' }).waitFor();
});

test('reactions whose code was lost say so, and come when asked again', async () => {
  const page = await app.open();
  await page.route('**/__common-*.js', (route) => route.abort(), { times: 1 });
  await page.getByRole('button', { name: 'React to this event' }).first().click();
  await page.getByText('Reactions unavailable').waitFor();
  await page.getByRole('button', { name: 'Retry' }).click();
  await page.getByRole('group', { name: 'Reactions' }).waitFor();
});

test('a page that outlives its version says so where a file is gone, and one tap brings the new one', async () => {
  const page = await app.open();
  await page.route(/(SignInSheet|CalendarPage)-\w+\.js/, (route) => route.fulfill({ status: 404 }));
  await page.route(`${app.backend.url}/`, async (route) => {
    const now = await route.fetch();
    await route.fulfill({ body: (await now.text()).replace(/index-\w+(\.js" defer)/, 'index-0$1') });
  });
  await page.getByText('Sign in / Join').click();
  const question = page.getByRole('dialog', { name: 'A new version is ready' });
  await question.getByRole('button', { name: 'Cancel' }).click();

  await page.getByRole('tab', { name: 'Lineup' }).click();
  await page.getByText('Reload the app to open Lineup.').waitFor();
  await page.unrouteAll();
  await page.getByRole('alert').getByRole('button', { name: 'Reload' }).click();
  await page.getByRole('heading', { name: 'Lineup' }).first().waitFor();
});

test('a tap is not given to something else that lies there by then', async () => {
  const { page, takeOver } = await openSlowly();
  await tapSignIn(page);
  await page.evaluate(() => {
    const cover = document.createElement('button');
    cover.ariaLabel = 'Something else';
    cover.style.cssText = 'position:fixed;inset:0;z-index:9';
    cover.onclick = () => cover.setAttribute('data-hit', '');
    document.body.append(cover);
  });
  await takeOver();
  await page.waitForTimeout(300);
  expect(await page.locator('[data-hit]').count()).toBe(0);
});

test('what waits for its launch is closed as shipped; one word in the same page opens it', async () => {
  const page = await app.open();
  const services = page.getByRole('button', { name: /^Yolv services · live/ });
  await page.getByRole('tab', { name: 'Explore' }).click();
  await page.getByRole('button', { name: /^Yolv services\./ }).waitFor();
  expect(await services.count()).toBe(0);
  await page.getByRole('tab', { name: 'Vuv Uvod' }).click();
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
