/*
 * Follows what users collect from their nights out: badges, the yearly recap, a ranking among
 * friends and progress in the tutorials. The tests seed events and scores through the backend,
 * then watch how open pages react. Several of them check that something does not happen, such as a
 * second announcement or an extra request, so they first wait for a state in which it could have
 * happened.
 */
import type { Page } from 'playwright-core';
import { waitUntil } from '../src/core/backend/testing';
import { DESKTOP, journey, PHONE, reload, waitUntilTappable } from './journey';
import { waitForChannel } from './liveChannels';

const app = journey();

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });
const exactText = (page: Page, text: string) => page.getByText(text, { exact: true });

/** Returns the effective opacity of an element, including its ancestors. */
function opacityOf(element: Element) {
  // CSS opacity isn't inherited: text inside a half-transparent parent still reports 1.
  // Multiplying up to the root gives what is visible, for example 0.5 * 0.5 = 0.25 for two such
  // layers.
  let light = 1;
  for (let ancestor: Element | null = element; ancestor; ancestor = ancestor.parentElement)
    light *= Number(getComputedStyle(ancestor).opacity);
  return light;
}

/** Creates an event that is running now, so that guests can touch down. */
const createEvent = (author_id: string, title: string) =>
  app.backend.insert('events', {
    author_id,
    title,
    venue_name: 'Old Foundry',
    city: 'Soweto',
    category: 'music',
    event_date: new Date(),
    event_time: '00:00',
  });

test('awards a first badge and announces it once', async () => {
  const [zola, host] = [await app.backend.person('zola'), await app.backend.person('host')];
  const event = await createEvent(host.id, 'First night');
  const page = await app.open({ as: zola, at: '/profile' });
  const tab = (name: string) => page.getByRole('tab', { name }).click();
  const strip = page.getByRole('list', { name: 'Achievements' });
  // The state is part of the label, so the locked and the earned badge are found by different
  // locators.
  const badge = (state: string) => strip.getByLabel(`Committed, ${state}: RSVPd to your first event`);
  await badge('locked').waitFor();

  // The profile is left before the RSVP is sent from outside the page, so the badge has to change
  // when the user comes back.
  await tab('Explore');
  await zola.client.rpc('upsert_rsvp', { p_event_id: event, p_user_id: zola.id, p_status: 'going' });
  await tab('Rera Vode');
  await badge('earned').waitFor();
  // The badge is stored as seen only after the strip was visible.
  const readBadges = async () =>
    (await app.backend.sql('select badges from profiles where id = $1', [zola.id]))[0].badges;
  // At this point the badge is earned but hasn't been scrolled into view, so neither the stored
  // list nor the banner may show it.
  expect(await readBadges()).toEqual([]);
  const badgeBanner = exactText(page, 'NEW ACHIEVEMENT UNLOCKED!');
  expect(await badgeBanner.count()).toBe(0);
  await badge('earned').evaluate((card) => card.scrollIntoView({ block: 'center' }));
  await badgeBanner.waitFor();
  await waitUntil(readBadges, (badges) => badges.includes('committed'));
  await badgeBanner.waitFor({ state: 'detached' });

  await reload(page);
  await badge('earned').evaluate((card) => card.scrollIntoView({ block: 'center' }));
  // An absence can't be awaited, so the test gives the banner time to appear before counting.
  await page.waitForTimeout(1500);
  expect(await badgeBanner.count()).toBe(0);

  // A failed count must not remove earned badges.
  await page.route('**/rpc/my_badge_counts*', (request) => request.abort());
  await reload(page);
  await badge('earned').evaluate((card) => card.scrollIntoView({ block: 'center' }));
  await page.waitForTimeout(1500);
  // The count request fails on this load, so the badge can't be derived from fresh numbers and
  // must still appear as earned.
  expect(await badge('earned').count()).toBe(1);
  expect(await readBadges()).toContain('committed');
});

test.each([
  ['phone', { ...PHONE, reducedMotion: 'no-preference' as const }],
  ['desktop', DESKTOP],
])('keeps the yearly recap after the host has left, and shares it: %s', async (kind, device) => {
  // The names contain the device kind because both runs create their own users and usernames would
  // otherwise collide.
  const [lebo, host] = [await app.backend.person(`lebo_${kind}`), await app.backend.person(`host_${kind}`)];
  const event = await createEvent(host.id, 'Last dance');
  await lebo.client.rpc('check_in_live', { p_event_id: event, p_user_id: lebo.id, p_lat: null, p_lon: null });
  // The host is deleted only after the check-in, which needs the event to exist. The recap must
  // still know the venue and the city afterwards.
  await app.backend.sql('delete from auth.users where id = $1', [host.id]);

  const page = await app.open({ as: lebo, at: '/profile', device });
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write']);
  await button(page, 'Expand Your Recap').click();
  await button(page, /Open the story recap$/).click();
  const story = page.getByRole('dialog', { name: /Wrapped$/ });
  const opening = story.getByText('NIGHTLIFE');
  await opening.waitFor();
  // Going back during the transition shows the first slide again.
  await page.keyboard.press('ArrowRight');
  await page.keyboard.press('ArrowLeft');
  // Playwright counts even fully transparent text as visible, so `waitFor` would not notice a
  // slide stuck in its transition. The test therefore polls until the combined opacity is 1.
  await waitUntil(
    () => opening.evaluate(opacityOf),
    (opacity) => opacity === 1,
  );
  const { width, height } = page.viewportSize()!;
  // A tap on the left side of the first slide does nothing.
  await page.mouse.click(width / 2 - 100, height / 2);
  // This tap lands 100 pixels right of the center and moves on by one slide. The venue count must
  // come next, which also shows that the tap on the left changed nothing.
  await page.mouse.click(width / 2 + 100, height / 2);
  await story.getByLabel('1 Venues Visited').waitFor();
  await page.keyboard.press('ArrowRight');
  await story.getByText('Old Foundry').waitFor();
  await page.keyboard.press('ArrowRight');
  await story.getByRole('img', { name: /1 night, 1 venue, 1 city$/ }).waitFor();
  // Without a share sheet, the text is copied.
  await page.evaluate(() => Object.defineProperty(navigator, 'share', { value: undefined }));
  await button(page, 'Share Story Recap').click();
  await exactText(page, 'Copied. Paste it wherever you want to share it.').waitFor();
  // Reading the clipboard works because the permission was granted when the page opened.
  expect(await page.evaluate(() => navigator.clipboard.readText())).toMatch(
    /🔥 1 verified night out\n📍 1 venue · 1 city\n🏠 Home base: Old Foundry/,
  );
  // On the last slide, going forward closes the recap.
  await page.keyboard.press('ArrowRight');
  await story.waitFor({ state: 'detached' });
});

test('updates ranks of friends live and removes a hidden friend', async () => {
  const names = ['ayo', 'bea', 'cal'];
  const [ayo, bea, cal] = await Promise.all(names.map((name) => app.backend.person(name)));
  const score = (id: string, points: number) =>
    app.backend.sql('update profiles set own_score = $2 where id = $1', [id, points]);
  // The starting order is cal with 6000, ayo with 5000 and bea with 4000.
  await Promise.all([score(ayo.id, 5000), score(bea.id, 4000), score(cal.id, 6000)]);
  const pages = await Promise.all([ayo, bea].map((as) => app.open({ as, at: '/profile' })));
  const order = async (page: Page) => {
    // Read all labels in one call: a row may disappear between two calls.
    const spoken = await page
      .getByRole('button', { name: /^#\d+, (ayo|bea|cal),/ })
      .evaluateAll((rows) => rows.map((row) => row.getAttribute('aria-label')!));
    // Keeps the first two parts of each label, so "#1, cal, ..." becomes "#1 cal". Sorting puts
    // them in rank order, which works as text because the ranks have one digit.
    return spoken.map((label) => label.split(', ').slice(0, 2).join(' ')).sort();
  };
  for (const page of pages) {
    await button(page, 'Leaderboard').click();
    await waitUntil(
      () => order(page),
      (ranking) => ranking.join() === '#1 cal,#2 ayo,#3 bea',
    );
    // The scores may change only once both boards are subscribed, or the broadcast could be
    // missed.
    await waitForChannel(page, 'leaderboard_rt');
  }
  // Counting starts after the boards have loaded, so their initial requests aren't included. A
  // matching address adds 1, any other adds 0.
  let requestCount = 0;
  for (const page of pages)
    page.on('request', (request) => (requestCount += Number(/score_board/.test(request.url()))));
  // 5500 lies between ayo's 5000 and cal's 6000, so bea moves up exactly one place.
  await score(bea.id, 5500);
  for (const page of pages)
    await waitUntil(
      () => order(page),
      (ranking) => ranking.join() === '#1 cal,#2 bea,#3 ayo',
    );
  // New scores arrive by broadcast, so open boards send no requests.
  expect(requestCount).toBe(0);
  // The change is made with cal's own client. The others must close the gap, so bea moves to first
  // place.
  await cal.client.from('profiles').update({ identity_mode: 'ghost' }).eq('id', cal.id);
  for (const page of pages)
    await waitUntil(
      () => order(page),
      (ranking) => ranking.join() === '#1 bea,#2 ayo',
    );

  const [page] = pages;
  await button(page, /^#1, bea/).click();
  await page.getByRole('dialog', { name: /bea/ }).waitFor();
  await waitUntilTappable(page);
  await page.keyboard.press('Escape');
  // Escape must close only the profile dialog; the board beneath it has to remain usable.
  await button(page, /^#1, bea/).waitFor();
});

test('finds a tutorial, plays it once and remembers it', async () => {
  // Progress of automated browsers isn't stored; `firstLaunch` hides the automation.
  const device = { ...PHONE, reducedMotion: 'no-preference' as const };
  const page = await app.open({ at: '/explore', firstLaunch: true, device });
  await button(page, 'Skip').click();
  const academy = page.getByRole('dialog', { name: 'Zuzez Academy' });
  const open = () => button(page, /^App tutorials/).click();
  await open();
  // The capitals check that the search finds "Touching Down" regardless of case.
  await academy.getByRole('searchbox').fill('TOUCHING');
  await academy.getByRole('button', { name: /^START Touching Down/ }).click();
  await exactText(page, 'MOVE 1 OF 3').waitFor();
  // The Academy has to make way while the tutorial plays. Two presses of "NEXT" lead from move 1
  // to move 3, where "DONE" ends it.
  expect(await academy.count()).toBe(0);
  await button(page, 'NEXT').click();
  await button(page, 'NEXT').click();
  await button(page, 'DONE').click();
  // After the reload, "REPLAY" instead of "START" can come only from stored progress.
  await reload(page);
  await open();
  await academy.getByRole('button', { name: /^REPLAY Touching Down/ }).waitFor();
  await academy.getByRole('searchbox').fill('zzz');
  await exactText(page, 'No Academy moves match "zzz"').waitFor();
});
