/*
 * Browser tests for what people say and rate at an event: comments, song requests, crowd votes,
 * reports, removals and star ratings. Each test seeds rows through the backend, opens one or two
 * pages, acts there and then waits for the result on screen or in the database. Where two pages
 * are open, neither is reloaded, so a change that appears on the other one must have arrived live.
 * Elements are found by their accessible names, so a changed label or count makes a wait time out.
 */
import type { Page } from 'playwright-core';
import { waitUntil } from '../src/core/backend/testing';
import { runningEventTimes } from '../src/core/time/testing';
import { DESKTOP, journey, PHONE, reload, visit, waitUntilStored } from './journey';

const app = journey();

/**
 * Takes the first match because the same text may occur more than once, and waitFor rejects an
 * ambiguous locator. It also rejects on a timeout, so callers need no separate assertion.
 */
const expectVisible = (page: Page, text: string | RegExp) => page.getByText(text).first().waitFor();
const echo = (page: Page) => page.getByLabel('Write an Echo');
const echoOf = (page: Page, name: string) => page.getByRole('article', { name: `Echo of ${name}` });
/**
 * Picks the last match in document order. A string also matches part of a longer name, so several
 * buttons can qualify.
 */
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).last();

/** Creates a running event with one Echo and one playlist request; returns its id. */
async function createEvent(title: string) {
  const host = await app.backend.person(`host of ${title}`);
  const event_id = await app.backend.insert('events', {
    author_id: host.id,
    title,
    category: 'music',
    ...runningEventTimes(),
  });
  // Later counts include this row: 'Echoes (3)' is this one plus two posted by the test, and the
  // feed's card starts at '1 comments'.
  await app.backend.insert('echoes', { event_id, user_id: host.id, body: 'Doors at six' });
  await app.backend.insert('pulse_requests', { event_id, user_id: host.id, content: 'Something slow' });
  return event_id;
}

async function openEvent(event: string, as?: { id: string; token: string }, device = DESKTOP) {
  const page = await app.open({ at: `/event/${event}`, as, device });
  await page.getByText('Report Yolv').scrollIntoViewIfNeeded();
  return page;
}

const openTab = (page: Page, name: string) => page.getByRole('tab', { name, exact: true }).click();

test('shows new comments and requests live to other users', async () => {
  const event = await createEvent('Yard Piano');
  const [lebo, ayo] = await Promise.all(['lebo', 'ayo'].map((name) => app.backend.person(name)));
  const [firstPage, secondPage] = await Promise.all([openEvent(event, lebo), openEvent(event, ayo)]);

  await button(firstPage, /^Crowd right now/).click();
  await button(firstPage, 'Vote Packed').click();
  // The vote was cast on the other page, so this text proves a live update. The second vote raises
  // the count to 2, and Packed together with Chilled reads as Busy.
  await expectVisible(secondPage, '1 person voted · last 45 min');
  await button(secondPage, 'Vote Chilled').click();
  await expectVisible(firstPage, '2 people voted · last 45 min');
  await expectVisible(firstPage, '🔥 Busy');

  await echo(firstPage).fill('Who has a car?');
  await echo(firstPage).press('Enter');
  await echoOf(secondPage, 'lebo').getByRole('button', { name: 'Reply to lebo' }).click();
  await echo(secondPage).fill('I do, two seats');
  await button(secondPage, 'Send').click();
  await echoOf(firstPage, 'ayo').getByText('↩ lebo').waitFor();
  await echoOf(firstPage, 'ayo').getByRole('button', { name: 'Like, 0' }).click();
  await echoOf(secondPage, 'ayo').getByRole('button', { name: 'Like, 1' }).waitFor();

  // New Echoes don't reorder the open list. Selecting "New" sorts it again.
  const first = () =>
    secondPage
      .getByRole('article', { name: /^Echo of/ })
      .first()
      .textContent();
  // The question and the answer have both arrived by now, yet the host's Echo must still come
  // first.
  expect(await first()).toContain('Doors at six');
  await secondPage.getByRole('button', { name: 'New', exact: true }).click();
  // Polls, because sorting may take a moment. The question has to lead although the reply to it is
  // newer.
  await waitUntil(first, (text) => !!text?.includes('Who has a car?'));

  for (const page of [firstPage, secondPage]) await openTab(page, 'Playlist');
  await secondPage.getByLabel('Request a song or set…').fill('Taxi Home');
  await secondPage.getByLabel('Request a song or set…').press('Enter');
  // A new request starts with one vote, so the first page waits for 'Taxi Home, 1', and its own
  // vote makes it 2.
  await button(firstPage, 'Vote for Taxi Home, 1').click();
  await button(secondPage, 'Vote for Taxi Home, 2').waitFor();

  await openTab(secondPage, 'Info');
  // The three Echoes are the host's, lebo's and ayo's reply. The count then drops by only one, so
  // the reply outlives the Echo it answers.
  await expectVisible(secondPage, 'Echoes (3)');
  await lebo.client.rpc('panic_disappear');
  await expectVisible(secondPage, 'Echoes (2)');
});

test("doesn't move tappable controls when a section loads late", async () => {
  const event = await createEvent('Slow Street');
  const [lebo, guest] = await Promise.all(['lesedi', 'tumi'].map((name) => app.backend.person(name)));
  // The client returns a database error as a value. Without throwOnError a refused vote would go
  // unnoticed here and only show as a timeout at the end.
  await lebo.client.from('event_crowd_votes').insert({ event_id: event, level: 3 }).throwOnError();
  const page = await app.open({ as: guest });
  let releaseRequest = () => {};
  const released = new Promise<void>((resolve) => {
    releaseRequest = resolve;
  });
  // Holds the crowd request until the promise is resolved; later ones pass straight through. The
  // route has to be in place before the visit, which is why the page is first opened without the
  // event's path.
  await page.route('**/rpc/event_crowd', async (route) => {
    await released;
    await route.continue();
  });
  await visit(page, `${app.backend.url}/event/${event}`);
  await page.getByText('Report Yolv').scrollIntoViewIfNeeded();
  await expectVisible(page, 'Crowd right now');
  // Gives the follow button time to appear too early. isVisible answers at once, so without this
  // pause the check could pass merely because the page was still rendering.
  await page.waitForTimeout(1500);
  const follow = button(page, 'Follow event');
  expect(await follow.isVisible()).toBe(false);
  releaseRequest();
  await expectVisible(page, '1 person voted · last 45 min');
  await follow.waitFor();
});

test('keeps unsent text when the phone is rotated', async () => {
  const event = await createEvent('Sideways');
  const page = await openEvent(event, await app.backend.person('zinzi'), PHONE);
  await openTab(page, 'Playlist');
  const song = page.getByLabel('Request a song or set…');
  await song.fill('Half a title');
  // Turns the phone to landscape and back. 844 is above the limit of 800, so the radio must become
  // visible; in portrait it must leave the page. Waiting for that ensures that the layout has
  // switched before the text is read.
  for (const viewport of [{ width: 844, height: 390 }, PHONE.viewport!]) {
    await page.setViewportSize(viewport);
    // In landscape the RSVP options are on the page, in portrait in a sheet.
    await page
      .getByRole('radio', { name: 'Maybe' })
      .waitFor({ state: viewport.width > 800 ? 'visible' : 'detached' });
    expect(await song.inputValue()).toBe('Half a title');
  }
});

test("reports a comment and lets the event's team remove it", async () => {
  const event = await createEvent('Loud Corner');
  const [rude, guest, helper] = await Promise.all(
    ['rude', 'guest', 'helper'].map((name) => app.backend.person(name)),
  );
  await app.backend.insert('event_roles', { event_id: event, user_id: helper.id, role: 'moderator' });
  const echoId = await app.backend.insert('echoes', { event_id: event, user_id: rude.id, body: 'Go home' });
  const requestId = await app.backend.insert('pulse_requests', {
    event_id: event,
    user_id: rude.id,
    content: 'Silence',
  });
  const [firstPage, secondPage] = await Promise.all([openEvent(event, guest), openEvent(event, helper)]);
  const openMoreMenu = (page: Page, name: string) => button(page, `More about ${name}`).click();

  await openMoreMenu(firstPage, 'the Echo of rude');
  await firstPage.getByRole('menuitem', { name: 'Report' }).waitFor();
  // count doesn't wait, so the menu must be open first. Someone outside the team gets Report and
  // nothing else.
  expect(await firstPage.getByRole('menuitem').count()).toBe(1);
  await firstPage.getByRole('menuitem', { name: 'Report' }).click();
  await firstPage.getByRole('radio', { name: 'Hate speech' }).click();
  await button(firstPage, 'Submit Report').click();
  await expectVisible(firstPage, 'Report Submitted');
  expect(await app.backend.sql('select target_type, target_id from reports')).toEqual([
    { target_type: 'echo', target_id: echoId },
  ]);
  await button(firstPage, 'Done').click();

  // Opens the entry's menu, picks the item and confirms with a button of the same name. The roles
  // differ, menuitem and button, so the two locators can't be confused.
  const takeDown = async (name: string) => {
    await openMoreMenu(secondPage, name);
    await secondPage.getByRole('menuitem', { name: 'Take down' }).click();
    await button(secondPage, 'Take down').click();
  };
  await takeDown('the Echo of rude');
  await echoOf(firstPage, 'rude').waitFor({ state: 'detached' });
  for (const page of [firstPage, secondPage]) await openTab(page, 'Playlist');
  await button(firstPage, /^Vote for Silence/).waitFor();
  await takeDown('Silence');
  await button(firstPage, /^Vote for Silence/).waitFor({ state: 'detached' });
  // The query selects no columns: a surviving row would come back as an empty object, so only an
  // empty array means that the row is gone.
  expect(await app.backend.sql('select from pulse_requests where id = $1', [requestId])).toEqual([]);

  for (const body of ['Buy now', 'Buy here'])
    await rude.client.from('echoes').insert({ event_id: event, body }).throwOnError();
  await rude.client.from('pulse_requests').insert({ event_id: event, content: 'Call me' }).throwOnError();
  // Acts on the menu that is already open, so a click on a 'More about' button must come first.
  const removeAll = async () => {
    await secondPage.getByRole('menuitem', { name: 'Remove all from this person' }).click();
    await button(secondPage, 'Remove all').click();
  };
  await openMoreMenu(secondPage, 'Call me');
  await removeAll();
  for (const page of [firstPage, secondPage])
    await button(page, /^Vote for Call me/).waitFor({ state: 'detached' });
  // Requests are anonymous. Removing all of a user's requests must not remove their Echoes, which would
  // reveal the author.
  for (const page of [firstPage, secondPage]) await openTab(page, 'Info');
  // nth(1) is the second match, so this waits until both Echoes are shown after the request was
  // removed.
  await echoOf(secondPage, 'rude').nth(1).waitFor();
  await button(secondPage, 'More about the Echo of rude').click();
  await removeAll();
  // The locator is evaluated anew on each check. If only one of the two were removed, first()
  // would match the other and the wait would go on.
  for (const page of [firstPage, secondPage])
    await echoOf(page, 'rude').first().waitFor({ state: 'detached' });
});

test('keeps an Echo that failed to send, and stores it once', async () => {
  const event = await createEvent('Tunnel Jazz');
  const zola = await app.backend.person('zola');
  const readEchoes = () => app.backend.sql('select body from echoes where user_id = $1', [zola.id]);
  const page = await openEvent(event, zola);
  await echo(page).waitFor();
  await page.context().setOffline(true);
  await echo(page).fill('On my way');
  await echo(page).press('Enter');
  await expectVisible(page, /^Couldn't post/);
  await waitUntil(
    () => echo(page).inputValue(),
    (text) => text === 'On my way',
  );
  await page.context().setOffline(false);

  // The next attempt is stored, but its response is lost.
  await page.route('**/rest/v1/echoes*', async (route) => {
    // Carries out the request on the server, then drops the answer. The row exists although the
    // page sees a network error.
    await route.fetch();
    await route.abort();
  });
  await button(page, 'Send').click();
  await waitUntil(readEchoes, (rows) => rows.length === 1);
  await waitUntil(
    () => echo(page).inputValue(),
    (text) => text === 'On my way',
  );
  await page.unroute('**/rest/v1/echoes*');
  // The draft contains the failed comment's ID.
  await waitUntilStored(page, /"text":"On my way","to":null,"id":"\w/);
  // Reload only once the draft is stored; an earlier reload could lose the ID.
  await reload(page);
  await page.getByText('Report Yolv').scrollIntoViewIfNeeded();
  await waitUntil(
    () => echo(page).inputValue(),
    (text) => text === 'On my way',
  );
  // Sends the comment a second time, with the ID from the draft. The single row at the end shows
  // that the repeat didn't become another Echo.
  await button(page, 'Send').click();
  await waitUntil(
    () => echo(page).inputValue(),
    (text) => text === '',
  );
  await echoOf(page, 'zola').waitFor();
  expect(await readEchoes()).toEqual([{ body: 'On my way' }]);
});

test("stores a rating from the feed's card as one number", async () => {
  // The feed renders only cards near its top.
  await app.backend.sql('delete from events');
  const event = await createEvent('Cellar Choir');
  const nandi = await app.backend.person('nandi');
  const page = await app.open({ as: nandi });
  const card = page.getByRole('article').filter({ hasText: 'Cellar Choir' });
  const rate = (row: string, stars: string) =>
    card.getByRole('radiogroup', { name: row }).getByRole('radio', { name: stars }).click();
  await card.getByRole('button', { name: 'Open comments. 1 comments' }).click();
  await card.getByText('Doors at six').waitFor();
  await card.getByRole('button', { name: 'Rate this event' }).click();
  await rate('ATMOSPHERE', '5 stars');
  await button(page, 'Submit Feedback').click();
  await expectVisible(page, 'Give an overall rating first!');
  await rate('OVERALL', '4 stars');
  // The spaces around the text are trimmed before storage. The ratings, 4 overall and 5 for
  // atmosphere, end up as the single number 5.
  await card.getByLabel('Review').fill(' Loud enough ');
  await button(page, 'Submit Feedback').click();
  await expectVisible(page, 'Rating submitted!');
  expect(
    await app.backend.sql('select rating, review from event_ratings where event_id = $1', [event]),
  ).toEqual([{ rating: 5, review: 'Loud enough' }]);
  // The rating is still there after a reload.
  await reload(page);
  await card.getByRole('button', { name: 'Open comments. 1 comments' }).click();
  await card.getByRole('button', { name: 'Rate this event' }).click();
  await waitUntil(
    () => card.getByLabel('Review').inputValue(),
    (text) => text === 'Loud enough',
  );
  // The user chose 4 here, but only the combined 5 was stored, so that is what the reloaded form
  // shows.
  expect(
    await card
      .getByRole('radiogroup', { name: 'OVERALL' })
      .getByRole('radio', { name: '5 stars' })
      .isChecked(),
  ).toBe(true);
  // Members of the event's team can't rate it.
  await app.backend.insert('event_roles', { event_id: event, user_id: nandi.id, role: 'co_host' });
  await reload(page);
  // Zero buttons would also be counted before the card has rendered, so wait for the card first.
  await card.getByRole('button', { name: 'Open comments. 1 comments' }).waitFor();
  await waitUntil(
    () => card.getByRole('button', { name: 'Rate this event' }).count(),
    (count) => count === 0,
  );
});
