import { testBackend } from '../../../core/backend/testing';
import { newId } from '../../../core/text/ids';

const world = testBackend();

test('ranks fans without revealing hidden people', async () => {
  const { getHostSuperfans } = await import('./superfans');
  const { getPosterInsights, getHostTotals: getPosterTotals } = await import('../posterInsights');
  const { backend, app } = world;
  const [host, fan, ghost] = await Promise.all(['host', 'fan', 'ghost'].map((name) => backend.person(name)));
  await backend.sql(`update profiles set identity_mode = 'ghost' where id = $1`, [ghost.id]);
  const event = { author_id: host.id, title: 'Kwela night', event_date: '2026-03-07' };
  const [first, second] = [await backend.insert('events', event), await backend.insert('events', event)];
  const comes = (event_id: string, { id }: { id: string }, identity_mode = 'public') =>
    backend.insert('live_checkins', { event_id, user_id: id, identity_mode });
  await Promise.all([
    comes(first, fan),
    comes(second, fan),
    comes(first, ghost),
    comes(second, ghost, 'ghost'),
  ]);
  for (const user_id of [fan.id, ghost.id])
    await backend.insert('media_likes', { media_url: newId(), event_id: first, user_id });

  await app.signIn(host);
  expect(await getHostSuperfans(host.id, { limit: 5 })).toMatchObject({
    totalFans: 2,
    fans: [
      { username: 'fan', checkins: 2, events: 2, sharePct: 100, tier: 'regular' },
      { username: null, checkins: 1, events: 1 },
    ],
  });
  // Actions in ghost mode must not be linked to the user's earlier ones.
  const totals = { likes: 2, reactions: 0, touchdowns: 2, fans: 3 };
  const insights = await getPosterInsights(first);
  expect(insights).toMatchObject({ totals, realFanCount: 2 });
  expect(insights?.likesOverTime.at(-1)?.count).toBe(2);
  expect(insights?.topFans.map(({ username, likes, touchdowns }) => [username, likes, touchdowns])).toEqual(
    expect.arrayContaining([
      ['fan', 1, 1],
      [null, 1, 0],
      [null, 0, 1],
    ]),
  );

  await app.signIn(fan);
  expect([await getPosterTotals(first), await getPosterInsights(first)]).toEqual([undefined, undefined]);
});

test('ranks nobody for a host whose guests are all hidden', async () => {
  const { getHostSuperfans } = await import('./superfans');
  const { getOwnerAttendance } = await import('../../business/attendance');
  const { backend, app } = world;
  const [host, ghost] = await Promise.all(['quiet', 'shy'].map((name) => backend.person(name)));
  const event = { author_id: host.id, title: 'Kwela night', event_date: '2026-03-07' };
  const night = await backend.insert('events', event);
  await app.signIn(host);
  expect(await getHostSuperfans(host.id)).toMatchObject({ totalFans: 0, fans: [] });
  await backend.insert('live_checkins', { event_id: night, user_id: ghost.id, identity_mode: 'ghost' });
  expect(await getHostSuperfans(host.id)).toMatchObject({ totalFans: 0, fans: [] });
  expect(await getOwnerAttendance()).toMatchObject({ totalAttendees: 1 });
  // The guest was visible on the night and has hidden since.
  await backend.sql(`update live_checkins set identity_mode = 'public' where event_id = $1`, [night]);
  await backend.sql(`update profiles set identity_mode = 'ghost' where id = $1`, [ghost.id]);
  expect(await getHostSuperfans(host.id)).toMatchObject({ totalFans: 1, fans: [{ username: null }] });
});
