/*
 * Browser tests for the attendance shown at a running event and for matches between two people
 * there. Both create an event that is under way, add check-ins through the page or directly in the
 * tables, and compare the counts on screen. The first keeps two users' pages open side by side,
 * because each may see a different selection of the same guests.
 */
import { waitUntil } from '../src/core/backend/testing';
import { journey } from './journey';

const app = journey();

/** Returns the time in South Africa, `minutes` from now. */
const localTimestamp = (minutes: number) => new Date(Date.now() + 7_200_000 + minutes * 60_000).toISOString();

const createEvent = async (title: string) => {
  const host = await app.backend.person(`host_${title.toLowerCase()}`);
  // From 90 minutes ago to 30 minutes ahead. At 00:30 local time that is 23:00 yesterday to 01:00
  // today, so start and end need their own dates. The slices take 'YYYY-MM-DD' and 'HH:MM' from
  // the ISO text.
  const [from, to] = [localTimestamp(-90), localTimestamp(30)];
  return app.backend.insert('events', {
    author_id: host.id,
    title,
    event_date: from.slice(0, 10),
    event_time: from.slice(11, 16),
    end_date: to.slice(0, 10),
    end_time: to.slice(11, 16),
    category: 'music',
  });
};

test('shows a mutual match to both users, and hides hidden guests', async () => {
  const event = await createEvent('Stars');
  const [kea, lwazi, shy, rival] = await Promise.all(
    ['kea', 'lwazi', 'shy', 'rival'].map((name) => app.backend.person(name)),
  );
  await app.backend.sql(`update profiles set identity_mode = 'ghost' where id = $1`, [shy.id]);
  const [keas, lwazis] = await Promise.all([kea, lwazi].map((as) => app.open({ as })));
  const bar = (page: typeof keas) => page.getByRole('region', { name: 'Who is here' });

  // Scroll to the bar at the bottom of the event's card.
  for (const page of [keas, lwazis]) {
    // The wheel scrolls what lies under the pointer, so the pointer must be over the card first.
    await page.getByRole('article').getByText('Stars').first().hover();
    await page.mouse.wheel(0, 400);
  }
  await bar(keas).getByText('Be the first to check in').waitFor();
  for (const page of [keas, lwazis]) {
    await bar(page).getByRole('button', { name: 'CHECK IN', exact: true }).click();
    await bar(page).getByRole('button', { name: 'CHECKED IN' }).waitFor();
  }
  await app.backend.insert('live_checkins', { event_id: event, user_id: shy.id });
  // The block has to exist before rival checks in, or kea could briefly see rival.
  await app.backend.insert('user_blocks', { blocker_id: rival.id, blocked_id: kea.id });
  await app.backend.insert('live_checkins', { event_id: event, user_id: rival.id });
  // The count includes attendees whom the user can't see.
  for (const [page, otherCount] of [
    [keas, 1],
    [lwazis, 2],
  ] as const) {
    // Four are here: kea, lwazi, shy and rival. The ghost can't be starred, so kea can star only
    // lwazi, while lwazi can star kea and rival. The space in /^Star / keeps 'Starred' out.
    await bar(page).getByText('4 people here now').waitFor();
    await bar(page).getByText('👻 Ghost').waitFor();
    expect(
      await bar(page)
        .getByRole('button', { name: /^Star / })
        .count(),
    ).toBe(otherCount);
  }

  await bar(keas).getByRole('button', { name: 'Star lwazi' }).click();
  await bar(keas).getByRole('button', { name: 'Starred lwazi' }).waitFor();
  expect(await bar(lwazis).getByText('💬 Match!').count()).toBe(0);
  // Start waiting before the click, since a toast could be gone by the time the other page is
  // checked.
  const matchToasts = [keas, lwazis].map((page) => page.getByText(/^💬 Mutual match!/).waitFor());
  await bar(lwazis).getByRole('button', { name: 'Star kea' }).click();
  await Promise.all(matchToasts);
  for (const page of [keas, lwazis]) await bar(page).getByText('💬 Match!').waitFor();

  // After a match, the first message needs no acceptance.
  await waitUntil(
    () => app.backend.sql('select from dm_rooms'),
    (rooms) => rooms.length === 1,
  );
  await bar(keas).getByText('💬 Match!').click();
  await keas.getByRole('dialog').getByText('lwazi').first().waitFor();
});

test('shows the same attendance on the card and the event page', async () => {
  const event_id = await createEvent('Doors');
  const guests = await Promise.all(['in_one', 'in_two', 'in_three'].map((name) => app.backend.person(name)));
  for (const { id: user_id } of guests) {
    await app.backend.insert('event_rsvps', { event_id, user_id, status: 'going' });
    await app.backend.insert('event_checkins', { event_id, user_id });
  }
  // The first guest is now in both check-in tables but must be counted once: 3, not 4.
  await app.backend.insert('live_checkins', { event_id, user_id: guests[0].id });
  await app.backend.runJobs();
  const page = await app.open({ as: guests[0] });
  const card = page.getByRole('article').filter({ hasText: 'Doors' });
  await card.getByText('Doors').first().hover();
  await page.mouse.wheel(0, 700);
  await card.getByText('3 people here now').waitFor();
  const night = await app.open({ as: guests[1], at: `/event/${event_id}` });
  await night.getByText('3 came').waitFor();
});
