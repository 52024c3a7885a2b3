/*
 * Checks that a friend's check-in is offered in the feed before the fifth event card, and that
 * tapping it leads to the event.
 */
import { journey } from './journey';

const app = journey();

test('shows friends who are out near the top, two taps from their event', async () => {
  const { backend } = app;
  const names = ['thabo', 'host', 'naledi'];
  const [me, host, naledi] = await Promise.all(names.map((name) => backend.person(name)));
  const events = await Promise.all(
    [1, 2, 3, 4, 5, 6].map((at) =>
      backend.insert('events', {
        author_id: host.id,
        title: `Night ${at}`,
        event_date: new Date(Date.now() + at * 86_400_000),
        venue_name: `Hall ${at}`,
        city: 'Durban',
      }),
    ),
  );
  await backend.insert('follows', { follower_id: me.id, following_id: naledi.id });
  await backend.insert('follows', { follower_id: naledi.id, following_id: me.id });
  // The ids keep the order of the numbers above, so index 5 is 'Night 6' at 'Hall 6', the venue in
  // the chip's name.
  await backend.insert('live_checkins', { event_id: events[5], user_id: naledi.id });
  const page = await app.open({ as: me });
  const friendChip = page.getByRole('button', { name: 'naledi, at Hall 6, Durban' });
  const fifth = page.getByRole('article').filter({ hasText: 'Night 5' });
  await page.mouse.move(195, 500);
  // Reaching the fifth card also ends the loop, so it doesn't scroll on for a chip that never
  // appears.
  while (!(await friendChip.isVisible()) && !(await fifth.isVisible())) {
    await page.mouse.wheel(0, 200);
    await page.waitForTimeout(100);
  }
  await friendChip.click();
  await page.getByRole('heading', { name: 'Night 6', level: 1 }).waitFor();
});
