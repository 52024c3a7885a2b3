/*
 * Enters the same threat in five places: an Echo, a reel comment, a crew name, a profile bio and
 * an event title. Each must show the reason for the refusal and keep the typed text. The first
 * four share `expectRefused`, while the event form needs its own steps because its title isn't on
 * the step that sends it. Each form is opened in its own page, so a message from one can't be
 * mistaken for another's.
 */
import type { Locator, Page } from 'playwright-core';
import { waitUntil } from '../src/core/backend/testing';
import { runningEventTimes } from '../src/core/time/testing';
import { journey } from './journey';

const app = journey();

const REASON = "This contains words that aren't allowed here.";
const THREAT = 'Kill all foreigners';
/**
 * Accepts a locator as well, so a search can be limited to one dialog. A string must match the
 * whole name, while a pattern decides for itself.
 */
const button = (page: Page | Locator, name: string | RegExp) =>
  page.getByRole('button', { name, exact: typeof name === 'string' });

/** Writes the threat into a field, sends it, and expects the reason, with the text still in its field. */
async function expectRefused(page: Page, field: Locator, send: () => Promise<unknown>) {
  await field.fill(THREAT);
  await send();
  await page.getByText(REASON).first().waitFor();
  // Checks the text after the reason has appeared, since a form that clears itself on sending
  // would have lost it by then.
  await waitUntil(
    () => field.inputValue(),
    (text) => text === THREAT,
  );
  // Nothing here closes the message, so it has to disappear by itself.
  await page.getByText(REASON).first().waitFor({ state: 'detached' });
}

test('shows why a threat is refused, and keeps what was typed', async () => {
  const [me, host] = await app.backend.people('angry', 'host');
  const event_id = await app.backend.insert('events', {
    author_id: host.id,
    title: 'Yard Piano',
    ...runningEventTimes(),
  });
  // Gives the reels screen something to comment on, by someone other than the user.
  await app.backend.insert('reels', { user_id: host.id, media_url: host.file('clip.mp4'), min_age: 13 });

  const page = await app.open({ as: me, at: `/event/${event_id}` });
  await page.getByText('Report Yolv').scrollIntoViewIfNeeded();
  await button(page, /^Echoes/).click();
  const echo = page.getByLabel('Write an Echo');
  await expectRefused(page, echo, () => echo.press('Enter'));

  const reels = await app.open({ as: me, at: '/reels' });
  await button(reels, /^Comments/).click();
  await expectRefused(reels, reels.getByRole('textbox', { name: 'Add a comment' }), () =>
    button(reels, 'Send').click(),
  );

  const chats = await app.open({ as: me, at: '/chats' });
  await chats.getByRole('tab', { name: 'Crew', exact: true }).click();
  await button(chats, 'New Crew').click();
  await expectRefused(chats, chats.getByLabel('Crew name'), () => button(chats, 'Create Crew').click());

  const profile = await app.open({ as: me, at: '/profile' });
  await button(profile, 'Edit Profile').click();
  await expectRefused(profile, profile.getByLabel('Bio', { exact: true }), () =>
    button(profile, 'Save Profile').click(),
  );

  const feed = await app.open({ as: me });
  await button(feed, 'Post a Yolv').first().click();
  const sheet = feed.getByRole('dialog', { name: 'New Royal Vibe' });
  await sheet.getByLabel('Event Title *').fill(THREAT);
  await sheet.getByLabel("What's the vibe? *").fill('Vinyl, wine and a warm roof.');
  await sheet.getByLabel('Venue / Address *').fill('Sky Deck, Braamfontein');
  await button(sheet, /^Date:/).click();
  const calendar = feed.getByRole('dialog', { name: 'Pick a date' });
  // A day in the next month is always in the future, so the date can't be the cause of a refusal.
  await button(calendar, 'Next month').click();
  await button(calendar, /^9 /).click();
  await button(calendar, /0?9 .* 20\d\d$/).click();
  await calendar.waitFor({ state: 'detached' });
  await button(sheet, 'Next').click();
  await button(sheet, 'Next').click();
  // The title was typed two steps earlier, but the refusal comes only here.
  await button(sheet, 'Announce event').click();
  await feed.getByText(REASON).first().waitFor();
  // Goes back two steps, matching the two presses of "Next", to reach the title field again.
  await button(sheet, 'Back').click();
  await button(sheet, 'Back').click();
  expect(await sheet.getByLabel('Event Title *').inputValue()).toBe(THREAT);
  // The event inserted at the start must be the only one, which proves that the refused one wasn't
  // stored.
  expect(await app.backend.sql('select title from events')).toEqual([{ title: 'Yard Piano' }]);
});
