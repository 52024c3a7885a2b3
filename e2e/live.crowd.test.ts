import type { Locator, Page, Route } from 'playwright-core';
import { waitUntil } from '../src/core/backend/testing';
import { runningEventTimes } from '../src/core/time/testing';
import { DESKTOP, journey } from './journey';

const app = journey();

const button = (page: Page | Locator, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true });
const tab = (page: Page, name: string) => page.getByRole('tab', { name }).click();

/** Creates an account through the sign-up API; returns its id and access token. */
async function signUpMember(username: string) {
  const account = { email: `${username}@example.com`, password: 'secret1', options: { data: { username } } };
  const { session } = (await app.backend.guest().auth.signUp(account)).data;
  return { id: session!.user.id as string, token: session!.access_token as string };
}

/** Opens a running event for its organiser (desktop) and two guests (phones). */
async function setUpNight(name: string) {
  const [host, naledi, kagiso] = await Promise.all(
    ['host', 'naledi', 'kagiso'].map((person) => signUpMember(`${person}_${name}`)),
  );
  const event = await app.backend.insert('events', {
    author_id: host.id,
    title: 'Amber Room',
    ...runningEventTimes(),
  });
  const at = `/event/${event}`;
  const [desk, firstGuestPage, secondGuestPage] = await Promise.all([
    app.open({ at, as: host, device: DESKTOP }),
    app.open({ at, as: naledi }),
    app.open({ at, as: kagiso }),
  ]);
  return {
    event,
    desk,
    hers: firstGuestPage,
    his: secondGuestPage,
    all: [desk, firstGuestPage, secondGuestPage],
  };
}

test('shows stored poll results on every page, despite a lost response', async () => {
  const { event, desk, hers: firstGuestPage, his: secondGuestPage, all } = await setUpNight('polls');
  for (const page of all) await tab(page, 'Polls');
  await button(desk, 'New Poll').click();
  await desk.getByRole('textbox', { name: 'Question' }).fill('One more. Which one?');
  await desk.getByRole('textbox', { name: 'Option 1' }).fill('Long Road');
  await desk.getByRole('textbox', { name: 'Option 2' }).fill('Velvet');
  await button(desk, 'Post Poll').click();

  await firstGuestPage.route(/cast_poll_vote/, async (route) => {
    await route.fetch();
    await route.abort('connectionreset');
  });
  const vote = async (page: Page, option: string) => {
    await page.getByRole('radio', { name: option }).click();
    await button(page, 'Cast Vote').click();
    await page.getByRole('img', { name: new RegExp(`^${option}.*your vote$`) }).waitFor();
  };
  await vote(firstGuestPage, 'Velvet');
  expect(await firstGuestPage.getByText(/Vote failed/).count()).toBe(0);
  await Promise.all([vote(secondGuestPage, 'Velvet'), vote(desk, 'Long Road')]);
  for (const page of all) {
    await page.getByRole('img', { name: /^Velvet, 67%, 2 votes/ }).waitFor();
    await page.getByRole('img', { name: /^Long Road, 33%, 1 vote/ }).waitFor();
  }
  const [poll] = await app.backend.sql('select vote_counts from event_polls where event_id = $1', [event]);
  expect(poll.vote_counts).toEqual([1, 2]);
});

test('lets guests request songs with a message and vote for them', async () => {
  const { desk, hers: firstGuestPage, his: secondGuestPage, all } = await setUpNight('songs');
  for (const page of all) await tab(page, 'Playlist');
  await button(firstGuestPage, 'Request a Song').click();
  const search = firstGuestPage.getByRole('dialog', { name: 'Request a Song' });
  await search.getByRole('searchbox').fill('moon yusuf');
  await button(search, /^Mielie Moon, /).click();
  const title = 'Mielie Moon';
  const dialog = firstGuestPage.getByRole('dialog', { name: title });
  await dialog.getByRole('textbox', { name: 'Message to the DJ' }).fill('It is my birthday');
  await button(dialog, 'Send request').click();

  for (const page of all) await page.getByText('“It is my birthday”').waitFor();
  await button(secondGuestPage, `Vote for ${title}, 0 votes`).click();
  await button(firstGuestPage, /^Vote for .*, [01] votes?$/).click();
  for (const page of all) await button(page, `Vote for ${title}, 2 votes`).waitFor();
  // Only the event's team can mark a song as played.
  expect(await button(firstGuestPage, `Mark as played: ${title}`).count()).toBe(0);
  await button(desk, `Mark as played: ${title}`).click();
  for (const page of all) await page.getByText(/1 played ✓/).waitFor();
});

test('shows a posted moment within seconds and lets its author delete it', async () => {
  const { event, hers: firstGuestPage, his: secondGuestPage } = await setUpNight('moments');
  for (const page of [firstGuestPage, secondGuestPage])
    await page.getByText('Report Yolv').scrollIntoViewIfNeeded();
  await button(secondGuestPage, /^Moments/).waitFor();
  await button(firstGuestPage, /^Moments/).click();
  const sheet = firstGuestPage.getByRole('dialog', { name: 'Add a Moment' });
  await sheet.getByLabel('Caption').fill('Everybody sings');
  await button(sheet, 'Close').click();
  await button(firstGuestPage, 'Keep').click();
  const chooser = firstGuestPage.waitForEvent('filechooser');
  await button(sheet, 'Tap to pick photo or video').click();
  await (await chooser).setFiles('assets/favicon.png');
  // The upload fails after its form has closed: reopened, the form still has the picture.
  const refuse = async (route: Route) => {
    await sheet.waitFor({ state: 'detached' });
    await route.fulfill({ status: 400, json: { message: 'Come back later' } });
  };
  const storage = /object\/event-media/;
  await firstGuestPage.route(storage, refuse);
  await button(sheet, 'Post Moment').click();
  await button(sheet, 'Close').click();
  await firstGuestPage.getByText(/Your moment waits in its form/).waitFor();
  await firstGuestPage.unroute(storage);
  await button(firstGuestPage, /^Moments/).click();
  await button(sheet, 'Post Moment').click();

  await button(secondGuestPage, 'Moment by naledi_moments').click();
  await secondGuestPage.getByText('@naledi_moments').waitFor();
  await secondGuestPage.getByText('Everybody sings').waitFor();
  // The open menu pauses the timer.
  await button(secondGuestPage, 'More').last().click();
  await button(firstGuestPage, 'Your Moment').click();
  await button(firstGuestPage, 'More').last().click();
  await firstGuestPage.getByRole('menuitem', { name: /Delete|Remove/ }).click();
  await firstGuestPage
    .getByRole('dialog')
    .last()
    .getByRole('button', { name: /Delete|Remove/ })
    .click();
  await waitUntil(
    () => app.backend.sql('select from event_moments where event_id = $1', [event]),
    (rows) => rows.length === 0,
  );
  await secondGuestPage.getByText('@naledi_moments').waitFor({ state: 'detached' });
  await secondGuestPage.getByRole('button', { name: /^Moment by naledi/ }).waitFor({ state: 'detached' });
});

test('shows the current act on every page without layout shifts', async () => {
  const { event, desk, his: secondGuestPage } = await setUpNight('acts');
  await app.backend.insert('event_lineup', { event_id: event, name: 'Gold Teeth', position: 1 });
  const panel = secondGuestPage.getByRole('region', { name: 'Live now' });
  await panel.waitFor();
  const top = async () => (await panel.boundingBox())!.y;
  const before = await top();
  await button(desk, 'Set Now Playing').click();
  // The schedule below contains the act's name as well.
  await button(desk.getByRole('dialog', { name: 'Set Now Playing' }), /^Gold Teeth/).click();
  await secondGuestPage.getByRole('img', { name: 'Now playing: set by Gold Teeth' }).waitFor();
  expect(await top()).toBe(before);
  await button(desk, /^Now playing/).click();
  await button(desk, 'Clear what is playing').click();
  await secondGuestPage
    .getByText('LAST KNOWN')
    .or(secondGuestPage.getByRole('img', { name: /^Now playing/ }))
    .first()
    .waitFor({ state: 'detached' });
});
