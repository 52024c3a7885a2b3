import type { Page } from 'playwright-core';
import { DESKTOP, JOIN_BUTTON_LABEL, journey } from './journey';

const app = journey();

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();
const type = (page: Page, label: string, text: string) => page.getByLabel(label, { exact: true }).fill(text);
const expectVisible = (page: Page, text: string | RegExp) => page.getByText(text).first().waitFor();
const openTab = (page: Page, tab: string) => page.getByRole('tab', { name: tab }).click();

async function signUp(page: Page, username: string) {
  await openTab(page, 'Rera Vode');
  await press(page, JOIN_BUTTON_LABEL);
  await type(page, 'Username *', username);
  await type(page, 'Email', `${username}@example.com`);
  await type(page, 'Password', 'secret1');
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
  const title = 'Sunset Sessions';
  const [host, fan] = await Promise.all([app.open(), app.open({ device: DESKTOP })]);
  await Promise.all([signUp(host, 'naledi'), signUp(fan, 'sizwe')]);

  await postEvent(host, title);
  const card = (page: Page) => page.getByRole('article').getByRole('button', { name: title, exact: true });
  await card(host).click();
  const ownEvent = host.getByRole('dialog', { name: `Event details: ${title}` });
  await ownEvent.getByText('0 Locked In').waitFor();

  await card(fan).click();
  await fan.getByRole('radio', { name: 'Locked In', exact: true }).click();
  await expectVisible(host, /^Someone locked in to .*Sunset Sessions/);
  await ownEvent.getByText('1 Locked In').waitFor();

  await press(fan, 'Show Ticket');
  await fan
    .getByRole('img', { name: /^your ticket/i })
    .locator('svg:has(path)')
    .waitFor();
  const [rsvp] = await app.backend.sql('select id, status from event_rsvps');
  expect(rsvp.status).toBe('going');
  await expectVisible(fan, `Ref: ${rsvp.id.slice(0, 8).toUpperCase()}`);

  await press(host, 'Close event details');
  await host.getByRole('tab', { name: 'Pings, 1 unread notification' }).waitFor();
  // Hosts can't RSVP to their own events; their card shows the host tools instead.
  const hostCard = host.getByRole('article');
  await hostCard.getByText('Admin', { exact: true }).last().waitFor();
  expect(await hostCard.getByRole('button', { name: 'RSVP', exact: true }).count()).toBe(0);
});
