import { waitUntil } from '../src/core/backend/testing';
import { findControl, journey } from './journey';

const app = journey('world');

test.each([
  ['Upcoming', 4],
  // Beyond the first page, which is ranked again for members.
  ['For You', 32],
])('returns to the tapped card after a sign-in far down "%s"', async (list, turns) => {
  const page = await app.open();
  await findControl(page.locator('body'), list).click();
  await page.mouse.move(195, 500);
  const inSight = () =>
    page.getByRole('button', { name: /^Bookmark event/ }).evaluateAll((all) => {
      const isHere = (element: Element) => Math.abs(element.getBoundingClientRect().y - 400) < 300;
      return all.find(isHere)?.ariaLabel;
    });
  let name: string | null | undefined;
  for (let scrolls = 0; scrolls < turns || !name; scrolls++) {
    await page.mouse.wheel(0, 1000);
    await page.waitForTimeout(200);
    name = await inSight();
  }
  // Finds the button behind the sheet too, whether or not the member has saved the event.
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
  // The member's events, ranking and strips load in the meantime, later on a busy machine.
  await page.waitForTimeout(4000);
  await waitUntil(async () => Math.abs((await top()) - before) < 3);
});
