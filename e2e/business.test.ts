/*
 * Follows a business owner's missions from publishing to their effect on other people's pages, and
 * checks how they survive lost responses and parallel edits. Several pages stand for the owner's
 * devices and for a visitor, while direct database access plays changes made elsewhere and
 * confirms what was stored. Lost responses are simulated by letting a request reach the server and
 * then breaking the connection to the page. The page therefore reports a failure although the row
 * exists, and a retry must not store it twice.
 */
import type { Page } from 'playwright-core';
import { waitUntil } from '../src/core/backend/testing';
import { addDays, localDay } from '../src/core/time/time';
import { blockOpenProfile, DESKTOP, journey, reload, waitUntilStored } from './journey';

const app = journey();
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });
const openHub = (page: Page) => button(page, 'Business').click();
const openTab = (page: Page, name: string) => page.getByRole('radio', { name }).click();

test("shows a mission's offer on another host's event page and opens it on tap", async () => {
  // Promise.all returns the people in the order of the names, so the owner is nomsa, the host
  // sipho and the visitor lerato.
  const [owner, host, visitor] = await Promise.all(
    ['nomsa', 'sipho', 'lerato'].map((name) => app.backend.person(name)),
  );
  const event = await app.backend.insert('events', {
    author_id: host.id,
    title: 'Roof night',
    event_date: addDays(localDay(), 3),
  });
  const page = await app.open({ as: owner, at: '/profile' });
  await openHub(page);
  await page.getByLabel('Business Name *').fill('Nomsa’s Fire');
  await button(page, /^LAUNCH MY/).click();
  await button(page, /^Stage Playbook/).click();
  await button(page, 'Publish 3 stage offers').click();
  await page.getByText('Published 3 stage offers.').waitFor();

  const guest = await app.open({ as: visitor, at: `/event/${event}` });
  const offers = guest.getByRole('region', { name: 'Sponsored Missions' });
  await offers.scrollIntoViewIfNeeded();
  await offers.getByText('Nomsa’s Fire').waitFor();
  // The update runs with the host's own client. throwOnError turns a refused update into an
  // exception here, instead of a timeout at a later wait.
  const setEventStatus = (status: string) =>
    host.client.from('events').update({ status }).eq('id', event).throwOnError();
  await setEventStatus('cancelled');
  // The guest's page is not reloaded, so the offers have to leave by themselves when the event is
  // cancelled, and come back once it is published again.
  await offers.waitFor({ state: 'detached' });
  await setEventStatus('published');
  await button(guest, /^Plan ahead/).click();
  await guest.getByText('@nomsa').first().waitFor();
  await blockOpenProfile(guest);
  await button(guest, 'Report Yolv').waitFor();
  // Blocking the owner's profile must also take the owner's offers off the event page that is
  // still open below.
  await offers.waitFor({ state: 'detached' });

  await reload(page);
  await openHub(page);
  await page.getByText('Eyes On').waitFor();
  await openTab(page, 'Missions & Promos');
  // Exact names matter: without them, "Clicks: 1" would also match "Clicks: 10". The one visitor
  // counts once for reach, although the event was cancelled and published again in between.
  await page.getByLabel('Clicks: 1', { exact: true }).waitFor();
  await page.getByLabel('Reach: 1', { exact: true }).waitFor();
});

test('stores a mission once, despite a closed app and lost responses', async () => {
  const owner = await app.backend.person('thabo');
  await app.backend.insert('business_profiles', { user_id: owner.id, business_name: 'Pap & Co' });
  const page = await app.open({ as: owner, at: '/profile', device: DESKTOP });
  await openHub(page);
  await button(page, 'New Mission').click();
  await button(page, /^Food Festival/).click();
  await page.getByLabel('Mission Name *').fill('Pap night');
  // The reload may come as soon as the name is typed, so the test waits until the draft is stored.
  // Otherwise there might be nothing to restore.
  await waitUntilStored(page, /Pap night/);
  await reload(page);
  await openHub(page);
  await button(page, 'New Mission').click();
  await waitUntil(
    () => page.getByLabel('Mission Name *').inputValue(),
    (name) => name === 'Pap night',
  );
  for (let step = 0; step < 3; step++) await button(page, 'NEXT').click();

  // Preflight requests pass unchanged, as the browser would not send the real request without
  // them. The real one is carried out by route.fetch and then aborted, so the row exists while the
  // page sees a broken connection.
  await page.route(/\/rest\/v1\/ad_campaigns/, async (route) => {
    if (route.request().method() === 'OPTIONS') return route.fallback();
    await route.fetch();
    await route.abort('connectionreset');
  });
  await button(page, 'LAUNCH').click();
  await page.getByText(/Could not save campaign/).waitFor();
  await page.unroute(/\/rest\/v1\/ad_campaigns/);
  await button(page, 'LAUNCH').click();
  await page.getByText('Nobody sees it yet.').waitFor();
  // Both launches reached the server, yet one row is expected. A retry that inserted a new mission
  // would give two.
  expect(
    await app.backend.sql('select name, status from ad_campaigns where owner_id = $1', [owner.id]),
  ).toEqual([{ name: 'Pap night', status: 'draft' }]);
});

test('keeps a paused mission paused when two devices edit it', async () => {
  const owner = await app.backend.person('zola');
  const shop = await app.backend.insert('business_profiles', { user_id: owner.id, business_name: 'Zola' });
  const page = await app.open({ as: owner, at: '/profile' });
  /** Returns no response to write requests, although they are stored. */
  const loseResponses = (table: string) =>
    page.route(`**/rest/v1/${table}*`, async (route) => {
      // Reads pass through, so the page can still load its data while its writes seem to fail.
      if (!['POST', 'PATCH'].includes(route.request().method())) return route.fallback();
      await route.fetch();
      await route.abort('connectionreset');
    });
  await openHub(page);
  await button(page, /^Stage Playbook/).click();
  await loseResponses('ad_campaigns');
  await button(page, 'Publish 3 stage offers').click();
  await page.getByText('Could not publish. Please try again.').waitFor();
  await page.unroute('**/rest/v1/ad_campaigns*');
  // The draft must be stored before the reload, so that the next attempt can be linked to the
  // offers that the first one already saved.
  await waitUntilStored(page, /draft:stages:/);
  await reload(page);
  await openHub(page);
  await openTab(page, 'Missions & Promos');
  await button(page, /^Stage Playbook/).click();
  await page.waitForTimeout(300);
  // The three offers are already stored from the first attempt. Publishing again must reuse them,
  // which the list of exactly three rows further down confirms.
  await button(page, 'Publish 3 stage offers').click();
  await page.getByText('Published 3 stage offers.').waitFor();

  // The laptop pauses a mission while the phone still shows it as running.
  const laptop = await app.open({ as: owner, at: '/profile', device: DESKTOP });
  await openHub(laptop);
  await openTab(laptop, 'Missions & Promos');
  await button(laptop, 'Pause IN THE YOLV offer').click();
  await button(laptop, 'Resume IN THE YOLV offer').waitFor();
  // The price correction below selects its row by status, so the pause has to be stored first and
  // to concern a single mission.
  await waitUntil(
    () => app.backend.sql("select id from ad_campaigns where status = 'paused'"),
    (paused) => paused.length === 1,
  );
  // A partner who has the hub open corrects a price.
  await owner.client
    .from('ad_campaigns')
    .update({ headline: 'Wors for R35' })
    .eq('status', 'paused')
    .throwOnError();
  // The phone loaded this mission before the pause and the new price. Its update changes the name
  // and must not send back the old status or headline.
  await button(page, 'Edit IN THE YOLV offer').click();
  await page.getByLabel('Mission Name *').fill('Wors at the gate');
  for (let step = 0; step < 3; step++) await button(page, 'NEXT').click();
  await button(page, 'UPDATE').click();
  await button(page, 'Resume Wors at the gate').waitFor();
  // The comparison with the headline is done in SQL, so has_price is true just for the corrected
  // mission. Sorting by status and then name makes the order of the rows predictable.
  expect(
    await app.backend.sql(
      `select name, status, headline = 'Wors for R35' as has_price from ad_campaigns where business_id = $1
       order by status, name`,
      [shop],
    ),
  ).toEqual([
    { name: 'BEFORE THE YOLV offer', status: 'active', has_price: false },
    { name: 'POST YOLV offer', status: 'active', has_price: false },
    { name: 'Wors at the gate', status: 'paused', has_price: true },
  ]);

  await openTab(page, 'The Crowd');
  await button(page, 'ASK').click();
  await button(page, 'ASK THE COMMUNITY').click();
  await page.getByLabel('Question', { exact: true }).fill('Pap or rice?');
  await page.getByLabel('Option 1', { exact: true }).fill('One');
  await page.getByLabel('Option 2', { exact: true }).fill('Other');
  await loseResponses('surveys');
  await button(page, 'GO LIVE').click();
  await page.getByText(/Could not post the question/).waitFor();
  await page.unroute('**/rest/v1/surveys*');
  // The first question was stored although its response was lost. A retry that merely returned
  // that row would leave "Beef or chicken?" out of the list.
  await page.getByLabel('Question', { exact: true }).fill('Beef or chicken?');
  await button(page, 'GO LIVE').click();
  await page.getByRole('list', { name: 'Your questions' }).getByText('Beef or chicken?').waitFor();
});
