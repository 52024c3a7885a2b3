/*
 * Checks what the app remembers as seen: the welcome tutorial and the unread counts in the tab
 * names. Each test opens a page from the shared `app` and finds elements by role, accessible name
 * or exact text. Two tests follow the tutorial through the page and localStorage; the third has
 * two people act through the backend while a page is open, so its counts must change without a
 * reload.
 */
import type { Page } from 'playwright-core';
import { DESKTOP, journey, reload, waitUntilTappable } from './journey';
import { waitForChannel } from './liveChannels';

const app = journey();

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();
const expectVisible = (page: Page, text: string) => page.getByText(text, { exact: true }).waitFor();
const expectHidden = (page: Page, text: string) =>
  page.getByText(text, { exact: true }).waitFor({ state: 'detached' });

test('shows the welcome tutorial only at the first launch', async () => {
  const page = await app.open({ firstLaunch: true });
  await expectVisible(page, 'MOVE 1 OF 3');
  expect(await page.getByRole('button', { name: 'Back', exact: true }).count()).toBe(0);
  await press(page, 'NEXT');
  await expectVisible(page, 'MOVE 2 OF 3');
  // Quick taps on "Back" aren't lost.
  await press(page, 'Back');
  // Two presses reach move 3 only if the tap on Back counted: 2, 1, 2, 3.
  await press(page, 'NEXT');
  await press(page, 'NEXT');
  await expectVisible(page, 'MOVE 3 OF 3');
  await press(page, 'DONE');
  await expectHidden(page, 'MOVE 3 OF 3');
  await reload(page);
  await page.getByRole('tab', { name: 'Explore' }).waitFor();
  // Nothing signals that a tutorial stays away, so it gets two seconds to appear before the count.
  await page.waitForTimeout(2000);
  expect(await page.getByText(/^MOVE/).count()).toBe(0);
});

test('counts the welcome tutorial as completed when it is skipped', async () => {
  const page = await app.open({ firstLaunch: true, device: DESKTOP });
  await expectVisible(page, 'MOVE 1 OF 3');
  await waitUntilTappable(page);
  await page.keyboard.press('Escape');
  await expectHidden(page, 'MOVE 1 OF 3');
  const record = await page.evaluate(() => localStorage.getItem('@zuzez_tutorials_done_v1'));
  expect(JSON.parse(record!)).toEqual({ completed: ['welcome'], hasLaunched: true });
});

test('counts new notifications and messages live until they are read', async () => {
  const [lebo, thabo] = await Promise.all([app.backend.person('lebo'), app.backend.person('thabo')]);
  const page = await app.open({ as: lebo });
  const tab = (name: string | RegExp) => page.getByRole('tab', { name, exact: true });
  // The subscription must be live before the notification is sent, which is meant to arrive
  // through it.
  await waitForChannel(page, 'own_notifications');
  await thabo.client.rpc('send_notification', { p_type: 'profile_view', p_subject_id: lebo.id });
  await expectVisible(page, 'thabo viewed your profile');
  await tab(/^Pings, \d/).waitFor();

  await thabo.client.from('messages').insert({ sender_id: thabo.id, recipient_id: lebo.id, body: 'Coming?' });
  await expectVisible(page, '💬 New message in Rezuva Vo');
  await tab(/^Rezuva Vo, 1/).waitFor();

  const now = new Date().toISOString();
  await lebo.client.from('messages').update({ read_at: now }).eq('recipient_id', lebo.id);
  await lebo.client.from('notifications').update({ read: true }).eq('recipient_id', lebo.id);
  // With `exact`, a string must match the whole name, so this waits until the count after the
  // comma is gone.
  await tab('Rezuva Vo').waitFor();
  await tab('Pings').waitFor();
});
