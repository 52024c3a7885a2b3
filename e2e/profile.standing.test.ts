import { until } from '../src/core/backend/testing';
import { DAY, utcDay } from '../src/core/time/time';
import { journey, reload } from './journey';

const app = journey();

test('who leaves the app open overnight keeps the streak, also abroad', async () => {
  const thuli = await app.backend.person('thuli');
  const streak = async () => {
    const [row] = await app.backend.sql('select current_streak from profiles where id = $1', [thuli.id]);
    return row.current_streak;
  };
  const page = await app.open({ as: thuli });
  await until(streak, (days) => days === 1);
  // It is yesterday again, and nothing has been counted.
  await app.backend.sql('update profiles set current_streak = 0, last_active = null where id = $1', [
    thuli.id,
  ]);
  // Half past ten in London is past midnight at home, half past nine is not.
  await page.clock.install({ time: `${utcDay(Date.now() - DAY)}T22:30Z` });
  await reload(page);
  await until(streak, (days) => days === 1);
  await page.clock.fastForward('23:00:00');
  await page.getByRole('tab', { name: 'Explore' }).click();
  await until(streak, (days) => days === 2);
});

test('a friend follows an invitation, makes an account, and the sender sees that somebody joined', async () => {
  const lindi = await app.backend.person('lindi');
  const page = await app.open({ at: `/join?ref=${lindi.id.slice(0, 8).toUpperCase()}` });
  const sheet = page.getByRole('dialog', { name: /Create your account/ });
  await sheet.getByLabel('Username *').fill('@friend');
  await sheet.getByLabel('Email', { exact: true }).fill('friend@example.com');
  await sheet.getByLabel('Password', { exact: true }).fill('secret1');
  await sheet.getByRole('button', { name: 'CONTINUE →' }).click();
  await sheet.getByRole('button', { name: 'CREATE ACCOUNT' }).click();
  await sheet.waitFor({ state: 'detached' });
  const joined = () => app.backend.sql('select referral_count from profiles where id = $1', [lindi.id]);
  expect(await until(joined, ([row]) => row.referral_count > 0)).toEqual([{ referral_count: 1 }]);

  const own = await app.open({ as: lindi, at: '/profile' });
  await own.getByRole('button', { name: 'Expand Invite Friends' }).click();
  await own.getByText('1 joined').waitFor();
});
