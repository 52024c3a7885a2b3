import type { Page } from 'playwright-core';
import { waitUntil } from '../src/core/backend/testing';
import { runningEventTimes } from '../src/core/time/testing';
import { journey, visit } from './journey';

const app = journey();

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });

async function createLeague(name: string, sport = 'football') {
  const coach = await app.backend.person(name);
  const event_id = await app.backend.insert('events', {
    author_id: coach.id,
    title: 'Zola Sunday League',
    category: 'sport',
    categories: [sport],
    ...runningEventTimes(),
  });
  return { coach, event_id };
}

/** Opens the "Manage" tab. It is far down on the page, which grows while it loads. */
async function openManageTab(page: Page) {
  const tab = page.getByRole('tab', { name: /Manage/ });
  await page.getByRole('heading', { name: 'Zola Sunday League' }).first().waitFor();
  while (!(await tab.count())) {
    await page.mouse.move(200, 500);
    await page.mouse.wheel(0, 600);
    await page.waitForTimeout(100);
  }
  await tab.click();
}

test("shows a goal live on a spectator's open page", async () => {
  const { coach, event_id } = await createLeague('coach');
  const page = await app.open({ as: coach, at: `/event/${event_id}` });
  await openManageTab(page);
  for (const name of ['Zola Comets', 'Dube Kites']) {
    await button(page, 'Add').click();
    await page.getByRole('dialog', { name: 'Add Team' }).getByLabel('Team Name *').fill(name);
    await button(page, 'Save Team').click();
    await page.getByRole('listitem').filter({ hasText: name }).waitFor();
  }
  await page.getByText('Fixtures', { exact: true }).click();
  await button(page, 'Add Fixture').click();
  await button(page, 'Create Fixture').click();
  await page.getByText('Fixture created').waitFor();
  const config = await app.backend.sql('select sport_type from event_sport_config where event_id = $1', [
    event_id,
  ]);
  expect(config).toEqual([{ sport_type: 'soccer' }]);

  const fan = await app.backend.person('athome');
  const home = await app.open({ as: fan, at: `/event/${event_id}` });
  await home
    .getByRole('img', { name: /Upcoming match: Zola Comets versus Dube Kites/ })
    .first()
    .waitFor();

  // A goal takes three taps.
  await button(page, /^Zola Comets – : – Dube Kites/).click();
  await button(page, 'One more for Zola Comets').click();
  await button(page, 'Save Score').click();
  await home.getByRole('img', { name: 'Match: Zola Comets 1, Dube Kites 0, live' }).first().waitFor();
  await button(page, /^Zola Comets 1 : 0 Dube Kites, Live/).waitFor();
});

test('doesn\'t move "Who will win?" when content above loads late', async () => {
  const { event_id } = await createLeague('late');
  for (const name of ['Lions', 'Bulls']) await app.backend.insert('sport_teams', { event_id, name });
  const fan = await app.backend.person('thumb');
  const page = await app.open({ as: fan });
  let arrive = () => {};
  const released = new Promise<void>((resolve) => {
    arrive = resolve;
  });
  await page.route(/event_reaction|forecast/, async (route) => {
    await released;
    await route.fallback();
  });
  await visit(page, `/event/${event_id}`);
  const lions = button(page, 'Lions');
  while (!(await lions.count())) {
    await page.mouse.move(200, 500);
    await page.mouse.wheel(0, 400);
    await page.waitForTimeout(100);
  }
  await button(page, 'Fire').and(page.locator('[aria-disabled=true]')).waitFor();
  await page.waitForTimeout(500);
  const before = await lions.boundingBox();
  arrive();
  await button(page, 'Fire').and(page.locator(':not([aria-disabled=true])')).waitFor();
  await page.waitForTimeout(500);
  expect(await lions.boundingBox()).toEqual(before);
});

test('merges scores of two co-hosts, and keeps a score that failed to save', async () => {
  const { coach, event_id } = await createLeague('first');
  const otherCoach = await app.backend.person('second');
  await app.backend.insert('event_roles', { event_id, user_id: otherCoach.id, role: 'co_host' });
  const [home_team_id, away_team_id] = await Promise.all(
    ['Lions', 'Bulls'].map((name, position) =>
      app.backend.insert('sport_teams', { event_id, name, position }),
    ),
  );
  const match = await app.backend.insert('sport_matches', {
    event_id,
    home_team_id,
    away_team_id,
    status: 'live',
  });
  const [coachPage, otherCoachPage] = await Promise.all(
    [coach, otherCoach].map((as) => app.open({ as, at: `/event/${event_id}` })),
  );
  for (const page of [coachPage, otherCoachPage]) {
    await openManageTab(page);
    await button(page, /^Lions 0 : 0 Bulls/).click();
  }
  await button(coachPage, 'One more for Lions').click();
  await button(otherCoachPage, 'One more for Bulls').click();
  await button(otherCoachPage, 'Save Score').click();
  // The open dialog updates the other team's score.
  await coachPage.getByRole('group', { name: 'Bulls' }).getByText('1', { exact: true }).waitFor();

  await coachPage.context().setOffline(true);
  await button(coachPage, 'Save Score').click();
  await coachPage.getByText('No connection. Try again.').waitFor();
  await coachPage.getByRole('group', { name: 'Lions' }).getByText('1', { exact: true }).waitFor();
  await coachPage.context().setOffline(false);
  await button(coachPage, 'Save Score').click();
  const readScore = async () =>
    (await app.backend.sql('select home_score, away_score from sport_matches where id = $1', [match]))[0];
  await waitUntil(async () => (await readScore()).home_score === 1);
  expect(await readScore()).toEqual({ home_score: 1, away_score: 1 });
});

test('closes only its own match after a slow save', async () => {
  const { coach, event_id } = await createLeague('patient');
  const teams = await Promise.all(
    ['Lions', 'Bulls', 'Sharks', 'Kites'].map((name, position) =>
      app.backend.insert('sport_teams', { event_id, name, position }),
    ),
  );
  for (const [home_team_id, away_team_id] of [teams.slice(0, 2), teams.slice(2)])
    await app.backend.insert('sport_matches', { event_id, home_team_id, away_team_id, status: 'live' });
  const page = await app.open({ as: coach, at: `/event/${event_id}` });
  await openManageTab(page);
  let arrive = () => {};
  const released = new Promise<void>((resolve) => {
    arrive = resolve;
  });
  await page.route(/rest\/v1\/sport_matches/, async (route) => {
    if (route.request().method() === 'PATCH') await released;
    await route.fallback();
  });
  const dialog = page.getByRole('dialog', { name: 'Update Score' });
  await button(page, /^Lions 0 : 0 Bulls/).click();
  await button(page, 'One more for Lions').click();
  await button(page, 'Save Score').click();
  await dialog.getByRole('button', { name: 'Close' }).click();
  await dialog.waitFor({ state: 'detached' });
  await button(page, /^Sharks 0 : 0 Kites/).click();
  await button(page, 'One more for Sharks').click();
  arrive();
  await page.getByText('Score updated').waitFor();
  await button(page, 'Save Score').click();
  await button(page, /^Sharks 1 : 0 Kites/).waitFor();
  await button(page, /^Lions 1 : 0 Bulls/).waitFor();
});
