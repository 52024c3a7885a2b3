/*
 * Checks an event's lineup editor and its food menus in a browser, mainly how they behave while
 * data changes underneath them. createFestival stores the event, the tests add acts, roles or
 * vendors directly in the backend, and a page is then opened as the host, a co-host or an ordinary
 * visitor. Small locator helpers find the sheet and the acts again at each use, so they stay valid
 * when the list is drawn anew. Delayed or aborted requests and direct database writes stand for
 * slow networks, lost responses and other people's edits.
 */
import type { Page } from 'playwright-core';
import { DESKTOP, daysAhead, journey } from './journey';

const app = journey();

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });
/**
 * Matches by the end of the dialog's name, so the same helper finds the sheet both for adding and
 * for editing an act.
 */
const sheet = (page: Page) => page.getByRole('dialog', { name: /Lineup$/ });
const acts = (page: Page) => page.getByRole('list', { name: 'Festival Lineup' }).getByRole('listitem');
/**
 * The first line of an item's text is the act's name. Whatever follows it, such as the set time,
 * is cut off.
 */
const actNames = async (page: Page) => (await acts(page).allInnerTexts()).map((text) => text.split('\n')[0]);

/**
 * The festival starts at 14:00 and ends at 04:00, so it runs past midnight. Set times such as
 * 02:00 therefore belong to the end of the programme.
 */
async function createFestival(name: string) {
  const host = await app.backend.person(name);
  const event_id = await app.backend.insert('events', {
    author_id: host.id,
    title: 'Marula Fields',
    category: 'music',
    categories: ['festival_music'],
    event_date: daysAhead(2),
    event_time: '14:00',
    end_time: '04:00',
  });
  return { host, event_id };
}

/** Opens the "Manage" tab. It is far down on the page, which grows while it loads. */
async function openManageTab(page: Page) {
  const tab = page.getByRole('tab', { name: /Manage/ });
  await page.getByRole('heading', { name: 'Marula Fields' }).first().waitFor();
  // Wheel events go to whatever is under the pointer, so the mouse is first placed over the page
  // content. The loop runs until the tab exists in the DOM.
  while (!(await tab.count())) {
    await page.mouse.move(900, 500);
    await page.mouse.wheel(0, 600);
    await page.waitForTimeout(100);
  }
  await tab.click();
}

test('keeps the scroll position while acts are added and edited', async () => {
  const { host, event_id } = await createFestival('fields');
  // Creates 31 acts, from "Act 10" at 15:10 to "Act 40" at 15:40, which is long enough to need
  // scrolling.
  await app.backend.sql(
    `insert into event_lineup (event_id, name, set_start) select $1, 'Act ' || n, '15:' || n from generate_series(10, 40) n`,
    [event_id],
  );
  const page = await app.open({ as: host, at: `/event/${event_id}` });
  await openManageTab(page);
  await button(page, 'Add').click();
  await sheet(page).getByLabel('Name *').waitFor();
  // Enter moves the focus to the next required field of an act.
  for (const input of ['Late Train', '02:00', '03:00']) {
    // The text goes to whichever field has the focus, so the values must stay in the order of the
    // fields: name first, then the two times.
    await page.keyboard.type(input);
    await page.keyboard.press('Enter');
  }
  await button(page, 'Save').click();
  await sheet(page).waitFor({ state: 'detached' });
  await acts(page).getByText('Late Train').waitFor();
  // 02:00 must come after 15:40, because it falls in the night after the start. Sorting by clock
  // time alone would put this act first.
  expect((await actNames(page)).at(-1)).toBe('Late Train');

  const middle = button(page, 'Edit Act 25');
  await middle.scrollIntoViewIfNeeded();
  // Remembers where the act is on the screen before the edit. The position is relative to the
  // viewport, so any jump of the scroll position changes it.
  const before = await middle.boundingBox();
  // The tab bar stays visible above a long lineup.
  expect((await page.getByRole('tab', { name: 'Polls' }).boundingBox())?.y).toBeCloseTo(56, -1);
  await middle.click();
  await sheet(page).getByLabel('Name *').fill('Act 25 and friends');
  await page.route('**/rest/v1/event_lineup*', async (route) => {
    // Holds back every lineup request by 300 ms, so that the list also has to keep its place while
    // a save is slow.
    await new Promise((resolve) => setTimeout(resolve, 300));
    await route.continue();
  });
  await button(page, 'Save').click();
  await button(page, 'Edit Act 25 and friends').waitFor();
  // With a precision of 0, the button may move by less than half a pixel.
  expect((await button(page, 'Edit Act 25 and friends').boundingBox())?.y).toBeCloseTo(before!.y, 0);

  // After removing an act by keyboard, the focus moves to the next one.
  await button(page, 'Remove Act 26').press('Enter');
  await page.getByRole('dialog', { name: 'Remove' }).getByRole('button', { name: 'Remove' }).press('Enter');
  await page.waitForFunction(() => document.activeElement?.textContent?.startsWith('Act 27'));
});

test("adds a co-host's act once, and refuses changes after the role is removed", async () => {
  const { host, event_id } = await createFestival('marula');
  const helper = await app.backend.person('cohost');
  // The insert returns the id of the role, which is needed later to take away exactly this role.
  const role = await app.backend.insert('event_roles', {
    event_id,
    user_id: helper.id,
    role: 'co_host',
    granted_by: host.id,
  });
  const page = await app.open({ as: helper, at: `/event/${event_id}`, device: DESKTOP });
  await openManageTab(page);
  await page.getByText('No lineup yet — add your first act').waitFor();
  await button(page, 'Add').click();
  await sheet(page).getByLabel('Name *').fill('Kwela Motel');
  // The act is stored, but the response is lost.
  await page.route('**/rest/v1/event_lineup*', async (route) => {
    // Only the POST reaches the backend before its answer is dropped. The app sees a failure
    // although the act now exists.
    if (route.request().method() === 'POST') await route.fetch();
    await route.abort();
  });
  await page.keyboard.press('Enter');
  await page.getByText('No connection. Try again.').waitFor();
  await page.unrouteAll();
  // The sheet is still open with the name filled in. Changing the time before the second attempt
  // shows that the retry also carries new input.
  await sheet(page).getByLabel('Set Start').fill('15:00');
  await page.keyboard.press('Enter');
  await acts(page).getByText('15:00').waitFor();
  // Both attempts together must leave a single act. A retry that simply inserted again would list
  // "Kwela Motel" twice.
  expect(await actNames(page)).toEqual(['Kwela Motel']);
  // Changes by other team members appear without a reload.
  await app.backend.insert('event_lineup', { event_id, name: 'Late Train', set_start: '16:00' });
  await acts(page).getByText('Late Train').waitFor();

  await button(page, 'Edit Kwela Motel').click();
  await sheet(page).getByLabel('Name *').fill('Mine now');
  // The role is deleted while the sheet is open and before Enter submits it, so the change is sent
  // by someone who has just lost the right to make it.
  await app.backend.sql('delete from event_roles where id = $1', [role]);
  await page.keyboard.press('Enter');
  await page.getByText('This was removed, or you no longer run this event.').waitFor();
  const [{ name }] = await app.backend.sql('select name from event_lineup where event_id = $1', [event_id]);
  expect(name).toBe('Kwela Motel');
});

test('shows current prices and sold-out items in an open menu', async () => {
  const { event_id } = await createFestival('market');
  const menu = (...dishes: object[]) => JSON.stringify(dishes);
  await app.backend.insert('event_vendors', {
    event_id,
    name: 'Mama Joy',
    menu_items: menu({ name: 'Kota', price: 45 }, { name: 'Mogodu', price: 80 }),
  });
  // The menu is opened by a person who is neither the author nor on the team, as any visitor would
  // see it.
  const page = await app.open({ as: await app.backend.person('hungry'), at: `/event/${event_id}` });
  const stall = button(page, 'Mama Joy');
  while (!(await stall.count())) {
    await page.mouse.move(200, 600);
    await page.mouse.wheel(0, 600);
    await page.waitForTimeout(100);
  }
  await stall.click();
  await page.getByText('R 45').waitFor();
  // The update replaces the complete menu, so the unchanged dish price is passed again. Kota goes
  // from 45 to 55 and Mogodu becomes unavailable, while the menu on the page stays open.
  await app.backend.sql('update event_vendors set menu_items = $1 where event_id = $2', [
    menu({ name: 'Kota', price: 55 }, { name: 'Mogodu', price: 80, available: false }),
    event_id,
  ]);
  await page.getByText('R 55').waitFor();
  await page.getByRole('list', { name: 'SOLD OUT' }).getByText('Mogodu').waitFor();
});
