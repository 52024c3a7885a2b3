/*
 * Checks profile values that depend on the calendar or on other people: the visit streak, the last
 * active day and the number of friends who joined. The app writes these values in the background,
 * so the tests poll the database with `waitUntil` until the change arrives.
 */
import { waitUntil } from '../src/core/backend/testing';
import { DAY_MS, localDay } from '../src/core/time/time';
import { journey, PHONE, reload } from './journey';

const app = journey();

test('continues the streak when the app stays open overnight', async () => {
  const thuli = await app.backend.person('thuli');
  const streak = async () => {
    const [row] = await app.backend.sql('select current_streak from profiles where id = $1', [thuli.id]);
    return row.current_streak;
  };
  const page = await app.open({ as: thuli });
  // The first visit has to be counted before the clock changes, so that the streak grows from 1 to
  // 2.
  await waitUntil(streak, (days) => days === 1);
  // Set the clock back by a day.
  await page.clock.install({ time: Date.now() - DAY_MS });
  // Only the browser's clock moves. The visit sent by this reload must finish before the next line
  // sets the last visit to yesterday, or it could overwrite that date.
  await Promise.all([page.waitForResponse(/rpc\/log_visit/), reload(page)]);
  await app.backend.sql('update profiles set last_active = app.today() - 1 where id = $1', [thuli.id]);
  // Brings the page from yesterday back to the present without another reload.
  await page.clock.fastForward('24:00:00');
  await page.getByRole('tab', { name: 'Explore' }).click();
  await waitUntil(streak, (days) => days === 2);
});

test('counts an evening abroad for the day in South Africa', async () => {
  // At any hour, the date in one of these two zones differs from South Africa's.
  const timezoneId = ['Pacific/Kiritimati', 'Pacific/Pago_Pago'].find(
    (zone) => new Intl.DateTimeFormat('en-CA', { timeZone: zone }).format() !== localDay(),
  );
  const zola = await app.backend.person('zola');
  await app.open({ as: zola, device: { ...PHONE, timezoneId } });
  const lastDay = async () => {
    const [row] = await app.backend.sql('select last_active::text as day from profiles where id = $1', [
      zola.id,
    ]);
    return row.day;
  };
  // `Boolean` waits until the date is no longer null.
  expect(await waitUntil(lastDay, Boolean)).toBe(localDay());
});

test('credits the sender when a friend signs up by invitation', async () => {
  const lindi = await app.backend.person('lindi');
  // The invitation code is the first eight characters of the sender's id, in capitals.
  const page = await app.open({ at: `/join?ref=${lindi.id.slice(0, 8).toUpperCase()}` });
  const sheet = page.getByRole('dialog', { name: /Create your account/ });
  await sheet.getByLabel('Username *').fill('@friend');
  await sheet.getByLabel('Email', { exact: true }).fill('friend@example.com');
  await sheet.getByLabel('Password', { exact: true }).fill('secret1');
  await sheet.getByRole('button', { name: 'Continue' }).click();
  await sheet.getByRole('button', { name: 'Create account' }).click();
  await sheet.waitFor({ state: 'detached' });
  const readReferralCount = () =>
    app.backend.sql('select referral_count from profiles where id = $1', [lindi.id]);
  // Polling stops at any count above 0; the comparison with 1 then catches a double credit.
  expect(await waitUntil(readReferralCount, ([row]) => row.referral_count > 0)).toEqual([
    { referral_count: 1 },
  ]);

  const ownProfile = await app.open({ as: lindi, at: '/profile' });
  await ownProfile.getByRole('button', { name: 'Expand Invite Friends' }).click();
  await ownProfile.getByText('1 joined').waitFor();
});
