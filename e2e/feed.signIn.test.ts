import { waitUntil } from '../src/core/backend/testing';
import { findControl, journey } from './journey';

const app = journey('world');

test.each([
  ['Upcoming', 4],
  // The card is beyond the first page of this list, which is ranked again after signing in.
  ['For You', 32],
])('returns to the tapped card after a sign-in far down "%s"', async (list, minScrolls) => {
  const page = await app.open();
  await findControl(page.locator('body'), list).click();
  await page.mouse.move(195, 500);
  const readVisibleName = () =>
    page.getByRole('button', { name: /^Bookmark event/ }).evaluateAll((all) => {
      const isHere = (element: Element) => Math.abs(element.getBoundingClientRect().y - 400) < 300;
      return all.find(isHere)?.ariaLabel;
    });
  let name: string | null | undefined;
  for (let scrolls = 0; scrolls < minScrolls || !name; scrolls++) {
    await page.mouse.wheel(0, 1000);
    await page.waitForTimeout(200);
    name = await readVisibleName();
  }
  // The button is behind the sheet, and its label depends on whether the user has saved the event.
  const names = [name, name.replace('Bookmark event', 'Remove bookmark')];
  const tapped = page.locator(names.map((element) => `[aria-label=${JSON.stringify(element)}]`).join());
  await tapped.click();
  const sheet = page.getByRole('dialog');
  await sheet.getByRole('tab', { name: 'Sign in' }).click();
  await page.getByRole('button', { name: 'Forgot password?' }).waitFor();
  await sheet.getByLabel('Email', { exact: true }).fill('thandi@zuzez.example');
  await sheet.getByLabel('Password', { exact: true }).fill('city-lights-24');
  const top = async () => Math.round((await tapped.boundingBox())?.y ?? -1);
  const before = await top();
  await sheet.getByRole('button', { name: 'Sign in', exact: true }).click();
  await sheet.waitFor({ state: 'detached' });
  // Wait until the signed-in user's events, ranking and strips have loaded.
  await page.waitForTimeout(4000);
  await waitUntil(async () => Math.abs((await top()) - before) < 3);
});
