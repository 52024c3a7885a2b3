import { randomUUID } from 'node:crypto';
import type { Page } from 'playwright-core';
import { DESKTOP, JOIN_BUTTON_LABEL, journey, visit } from './journey';

const app = journey();

/** A place on a card where no other button lies on top. */
const POSTER = { x: 24, y: 24 };

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();
const type = (page: Page, label: string, text: string) => page.getByLabel(label, { exact: true }).fill(text);
const expectVisible = (page: Page, text: string | RegExp) => page.getByText(text).first().waitFor();
const openTab = (page: Page, tab: string) => page.getByRole('tab', { name: tab }).click();

async function signUp(page: Page, username: string) {
  await openTab(page, 'Rera Vode');
  await press(page, JOIN_BUTTON_LABEL);
  await type(page, 'Username *', username);
  // A real mailbox: mails that bounce would harm the sender's reputation.
  const [mailbox, host] = (process.env.CONTACT_EMAIL ?? 'test@example.com').split('@');
  await type(page, 'Email', `${mailbox}+${username}@${host}`);
  await type(page, 'Password', randomUUID()); // deployed sites refuse common ones
  await press(page, 'Continue');
  await type(page, 'City', 'Johannesburg');
  await type(page, 'Day', '1');
  await type(page, 'Month', '1');
  await type(page, 'Year', '1999');
  await press(page, 'Create account');
  await expectVisible(page, `@${username}`);
  await openTab(page, 'Vuv Uvod');
}

async function postEvent(page: Page, title: string) {
  await page.getByRole('button', { name: 'Post a Yolv' }).first().click();
  await type(page, 'Event Title *', title);
  await type(page, "What's the vibe? *", 'Vinyl, wine and a warm roof.');
  await type(page, 'Venue / Address *', 'Sky Deck, Braamfontein');
  await page.getByRole('button', { name: /^Date:/ }).click();
  const calendar = page.getByRole('dialog', { name: 'Pick a date' });
  await press(page, 'Next month');
  await calendar.getByRole('button', { name: /^9 / }).click();
  await calendar.getByRole('button', { name: /0?9 .* 20\d\d$/ }).click();
  await calendar.waitFor({ state: 'detached' });
  await press(page, 'Next');
  await expectVisible(page, 'Step 2 of 3');
  await press(page, 'Next');
  await press(page, 'Announce event');
}

test("leads from a new event to a guest's ticket, and notifies the host", async () => {
  // Also runs on a deployed site, where earlier runs have left their accounts and events.
  const run = Date.now().toString(36).slice(-5);
  const title = `Sunset ${run}`;
  const [host, fan] = await Promise.all([app.open(), app.open({ device: DESKTOP })]);
  await Promise.all([signUp(host, `naledi_${run}`), signUp(fan, `sizwe_${run}`)]);

  await postEvent(host, title);
  const card = (page: Page) => page.getByRole('article').getByRole('button', { name: title, exact: true });
  await card(host).click({ position: POSTER });
  const ownEvent = host.getByRole('dialog', { name: `Event details: ${title}` });
  await ownEvent.getByText('0 Locked In').waitFor();

  await visit(fan, host.url());
  await fan.getByRole('radio', { name: 'Locked In', exact: true }).click();
  await expectVisible(host, RegExp(`^Someone locked in to .*${title}`));
  await ownEvent.getByText('1 Locked In').waitFor();

  await press(fan, 'Show Ticket');
  await fan
    .getByRole('img', { name: /^your ticket/i })
    .locator('svg:has(path)')
    .waitFor();
  await expectVisible(fan, /Ref: [0-9A-F]{8}/);

  await press(host, 'Close event details');
  await host.getByRole('tab', { name: 'Pings, 1 unread notification' }).waitFor();
  // Hosts can't RSVP to their own events; their card shows the host tools instead.
  const hostCard = host.getByRole('article').filter({ hasText: title });
  await hostCard.getByText('Admin', { exact: true }).last().waitFor();
  expect(await hostCard.getByRole('button', { name: 'RSVP', exact: true }).count()).toBe(0);
});
