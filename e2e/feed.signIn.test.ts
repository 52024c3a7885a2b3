import { until } from '../src/core/backend/testing';
import { journey } from './journey';

const app = journey('world');

test('a guest who signs in far down a full feed is back at the card they tapped', async () => {
  const page = await app.open();
  await page.mouse.move(195, 500);
  const inSight = () =>
    page.getByRole('button', { name: /^Bookmark event/ }).evaluateAll((all) => {
      const isHere = (one: Element) => Math.abs(one.getBoundingClientRect().y - 400) < 300;
      return all.find(isHere)?.ariaLabel;
    });
  let name: string | null | undefined;
  for (let turn = 0; turn < 8 || !name; turn++) {
    await page.mouse.wheel(0, 500);
    await page.waitForTimeout(200);
    name = await inSight();
  }
  // Behind the sheet too.
  const tapped = page.getByRole('button', { name, exact: true, includeHidden: true });
  await tapped.click();
  const sheet = page.getByRole('dialog');
  await sheet.getByRole('tab', { name: 'Sign in' }).click();
  await sheet.getByLabel('Email', { exact: true }).fill('thandi@zuzez.example');
  await sheet.getByLabel('Password', { exact: true }).fill('city-lights-24');
  const top = async () => Math.round((await tapped.boundingBox())?.y ?? -1);
  const before = await top();
  await sheet.getByRole('button', { name: 'Sign in', exact: true }).click();
  await sheet.waitFor({ state: 'detached' });
  // The person's own events, their order and strips come meanwhile, on a busy machine later.
  await page.waitForTimeout(4000);
  await until(async () => Math.abs((await top()) - before) < 3);
});
