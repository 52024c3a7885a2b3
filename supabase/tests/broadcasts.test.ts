/*
 * Starts a test backend and checks the news that it sends to open event pages: what a signed-out
 * listener receives must match what a read returns, without revealing the ids of users. One setup
 * creates an event with a poll, a song and a photo, and the tests share these ids through module
 * variables. The usual path is to listen first, then act through a client or SQL, then poll until
 * the news arrives. Rows stay in the database between tests and some tests use what earlier ones
 * left, so their order matters. The last tests cover throttling, the pace under load and
 * deadlocks.
 */
import { randomUUID } from 'node:crypto';
import { type Person, startBackend, type TestBackend } from '../../server/testing';
import { waitUntil } from '../../src/core/backend/testing';
import { unwrap } from './helpers';

let backend: TestBackend;
let host: Person;
let fan: Person;
let ghost: Person;
let event: string;
let poll: string;
let song: string;
let photo: string;

beforeAll(async () => {
  backend = await startBackend();
  [host, fan, ghost] = await backend.people('uncle_host', 'kea_fan', 'quiet_ghost');
  await backend.sql(`update profiles set identity_mode = 'ghost' where id = $1`, [ghost.id]);
  // The path of a picture contains its owner's id.
  await backend.sql(`update profiles set avatar_url = '/avatars/' || id || '/me.png'`);
  // The event starts at midnight of the database's current date and ends a day later, so it is
  // running whenever the tests start. Nine VIP places leave room for both users who take one.
  [{ id: event }] = await backend.sql(
    `insert into events (author_id, title, event_date, event_time, end_date, rsvp_tiers)
     values ($1, 'Kwela night', app.today(), '00:00', app.today() + 1, '[{"id": "vip", "name": "VIP", "capacity": 9}]')
     returning id`,
    [host.id],
  );
  const pollRow = {
    event_id: event,
    author_id: host.id,
    question: 'Last song?',
    options: '["Slow", "Fast"]',
  };
  poll = await backend.insert('event_polls', pollRow);
  const playlist_id = await backend.insert('event_playlists', { event_id: event });
  song = await backend.insert('event_playlist_tracks', {
    playlist_id,
    track_id: 't',
    title: 'Velvet',
    added_by: host.id,
  });
  photo = await backend.insert('event_gallery', {
    event_id: event,
    user_id: host.id,
    url: host.file('1.png'),
  });
}, 60_000);
// If startBackend fails, backend is still undefined. Without the optional call, this hook would
// add a second error to the real one.
afterAll(() => backend?.stop());

/**
 * One kind of news out of a message. The news is null when the broadcast only tells pages to
 * refetch.
 */
interface ReceivedBroadcast {
  kind: string;
  number: number;
  news: any;
}

/** Collects all broadcasts that a signed-out user receives on a topic. */
async function listen(topic: string) {
  const received: ReceivedBroadcast[] = [];
  const channel = backend.guest().channel(topic, { config: { private: true } });
  channel.on('broadcast', { event: 'news' }, ({ payload }: any) => {
    // A message can carry several kinds at once. { counts: { number: 3, news }, door: { number: 1,
    // news } } becomes two records, in order of arrival, so findLast returns the latest state of a
    // kind.
    for (const [kind, update] of Object.entries<any>(payload)) received.push({ kind, ...update });
  });
  // Wait for the subscription, because news sent before it would never reach the array. The caller
  // gets the same array that the handler keeps filling, so it can poll it after acting.
  await new Promise((resolve) => channel.subscribe((status) => status === 'SUBSCRIBED' && resolve(null)));
  return received;
}

describe('broadcasts to open pages', () => {
  const at = (who: Person, more = {}) => ({ p_event_id: event, p_user_id: who.id, ...more });
  const read = (name: string) => unwrap(backend.guest().rpc(name, { p_event_id: event }));
  // Turns rows into an object by key: [{ level: 2, total: 1 }] becomes { 2: 1 }, the form in which
  // the news carries these totals.
  const totals = (rows: any[], key: string) => Object.fromEntries(rows.map((row) => [row[key], row.total]));

  // Each case holds the kind of news, an action that causes it, and a read of the current state in
  // the same form as the news. A new kind needs all three to be covered by the test below.
  const broadcastCases: [string, (who: Person) => PromiseLike<any>, () => Promise<unknown>][] = [
    [
      'counts',
      (who) => who.client.rpc('check_in_live', at(who, { p_lat: null, p_lon: null })),
      () => read('event_counts'),
    ],
    [
      'door',
      async (who) => {
        await unwrap(who.client.rpc('upsert_rsvp', at(who, { p_status: 'going' })));
        // The insert helper returns just the new id, so wrap it in the shape of a client response,
        // whose error the test checks.
        return {
          error: null,
          data: await backend.insert('event_checkins', { event_id: event, user_id: who.id }),
        };
      },
      async () => (await read('event_counts')).door,
    ],
    [
      'places',
      (who) => who.client.rpc('upsert_rsvp_tier', at(who, { p_tier_id: 'vip' })),
      async () => {
        const { taken, waiting } = await read('event_places');
        return { taken, waiting };
      },
    ],
    [
      'reactions',
      (who) => who.client.rpc('upsert_event_reaction', at(who, { p_key: 'fire' })),
      async () => totals(await read('event_reaction_counts'), 'reaction_key'),
    ],
    [
      'crowd',
      (who) => who.client.from('event_crowd_votes').insert({ event_id: event, user_id: who.id, level: 2 }),
      async () => totals(await read('event_crowd'), 'level'),
    ],
    [
      'requests',
      (who) => who.client.rpc('add_pulse_request', at(who, { p_content: 'Jerusalema' })),
      async () => {
        // The news contains only the latest request, so read one row. to_jsonb gives the time as
        // the database's JSON text, including microseconds that a JavaScript date would drop.
        const [last] = await backend.sql(
          `select id, content, vote_count, is_live, to_jsonb(created_at) as created_at
           from pulse_requests r order by r.created_at desc limit 1`,
        );
        return { [last.id]: last };
      },
    ],
    [
      'photo_likes',
      (who) => who.client.rpc('like_photo', { p_photo_id: photo, p_on: true }),
      async () => {
        const [{ id, like_count }] = await read('event_photos');
        return { [id]: like_count };
      },
    ],
    [
      'polls',
      (who) => who.client.rpc('cast_poll_vote', { p_poll_id: poll, p_votes: { Slow: [who.id] } }),
      async () => {
        const [{ id, totals, vote_counts }] = await read('event_poll_results');
        return { [id]: { totals, vote_counts } };
      },
    ],
    [
      'songs',
      (who) => who.client.rpc('vote_track', { p_track_id: song, p_user_id: who.id }),
      async () => {
        const [{ id, votes, status }] = await read('event_songs');
        return { [id]: { votes, status } };
      },
    ],
  ];
  test('contain the same counts as a read, without names', async () => {
    const received = await listen(`event:${event}`);
    // The public user and the ghost do the same things, so the totals must include the ghost while
    // the messages reveal neither of them.
    for (const who of [fan, ghost]) {
      for (const [, act] of broadcastCases) expect((await act(who)).error).toBeNull();
      for (const [kind, , now] of broadcastCases) {
        const latestNews = async () => [
          sorted(received.findLast((one) => one.kind === kind)?.news),
          sorted(await now()),
        ];
        // News arrives with a delay, so compare again until it matches a fresh read. The
        // comparison uses JSON text, which depends on the order of keys, so both sides are sorted
        // first.
        await waitUntil(latestNews, ([news, read]) => JSON.stringify(news) === JSON.stringify(read));
      }
    }
    // Check everything received and not only the latest state, so that an id in an earlier message
    // fails the test too.
    const all = JSON.stringify(received);
    for (const { id } of [fan, ghost]) expect(all).not.toContain(id);
    expect(all).not.toMatch(/kea_fan|quiet_ghost/);
  });

  test('every change of event_counts sends an update', async () => {
    const [guest, act, helper] = await backend.people('thabo_guest', 'dj_lerato', 'sipho_helper');
    // The event began yesterday and ends tomorrow, so it has started but isn't over. This allows
    // steps from before, during and after the start.
    const night = await backend.insert('events', {
      author_id: host.id,
      title: 'Amapiano night',
      event_date: new Date(Date.now() - 86_400_000).toISOString().slice(0, 10),
      event_time: '18:00',
      end_date: new Date(Date.now() + 86_400_000).toISOString().slice(0, 10),
      rsvp_tiers: '[{"id": "vip", "name": "VIP"}, {"id": "early", "name": "Early", "capacity": 1}]',
    });
    const guestRow = { event_id: night, user_id: guest.id };
    const rsvp = (who: Person, p_status: string) =>
      who.client.rpc('upsert_rsvp', { p_event_id: night, p_user_id: who.id, p_status });
    const tier = (who: Person, p_tier_id: string) =>
      who.client.rpc('upsert_rsvp_tier', { p_event_id: night, p_user_id: who.id, p_tier_id });
    const add = (table: string, row: object) => guest.client.from(table).insert({ ...guestRow, ...row });
    const role = { event_id: night, user_id: helper.id, role: 'scanner', granted_by: host.id };
    await backend.insert('event_guests', { event_id: night, user_id: act.id, role: 'performer' });
    // The helper takes the only early place, so the tier is full when the guest joins its
    // waitlist.
    await unwrap(tier(helper, 'early'));

    const admit = async ({ id }: Person) => ({
      data: await backend.insert('event_checkins', { event_id: night, user_id: id }),
      error: null,
    });

    const counts = () => unwrap(host.client.rpc('event_counts', { p_event_id: night }));
    // Each step names the field of event_counts that it must change. The order matters: rows must
    // exist before they are updated or deleted, and the guest joins the waitlist before going.
    const steps: [string, () => PromiseLike<any>][] = [
      ['not_going', () => rsvp(guest, 'not_going')],
      ['waitlist', () => add('event_waitlist', { tier_id: 'early' })],
      ['waitlist', () => guest.client.from('event_waitlist').delete().match(guestRow)],
      ['going', () => rsvp(guest, 'going')],
      ['tiers', () => tier(guest, 'vip')],
      ['followers', () => add('event_followers', {})],
      ['followers', () => guest.client.from('event_followers').delete().match(guestRow)],
      ['sport_followers', () => add('sport_event_followers', {})],
      ['messages', () => add('event_chat_messages', { message: 'Sharp!' })],
      [
        'messages',
        () => guest.client.from('event_chat_messages').update({ deleted: true }).eq('event_id', night),
      ],
      ['rating', () => add('event_ratings', { rating: 4 })],
      ['rating', () => guest.client.from('event_ratings').update({ rating: 5 }).match(guestRow)],
      ['acts', () => rsvp(act, 'going')],
      ['came', () => admit(act)],
      ['came', () => host.client.from('event_roles').insert(role)],
      ['vibes', () => add('event_vibes', {})],
      ['echoes', () => add('echoes', { body: 'What a night' })],
    ];
    // Collect the fields without news instead of stopping at the first, so that one run lists all
    // of them.
    const silent: string[] = [];
    for (const [field, step] of steps) {
      const before = await counts();
      const kinds = await backend.newsOf(`event:${night}`, () => unwrap(step()));
      const after = await counts();
      // A step that leaves its field unchanged would prove nothing about broadcasts. The object
      // around the value puts the field's name into the failure message.
      expect({ [field]: after[field] }).not.toEqual({ [field]: before[field] });
      // Only the event's team can read the rating and the acts, so their changes let only the team's pages
      // refetch.
      const kind = ['rating', 'acts'].includes(field) ? 'team_counts' : 'counts';
      if (!kinds.includes(kind)) silent.push(field);
    }
    expect(silent).toEqual([]);
  });

  test("contain an update's text and visible author, and its deletion", async () => {
    await backend.insert('event_roles', { event_id: event, user_id: ghost.id, role: 'co_host' });
    const received = await listen(`event:${event}`);
    // The "in" check also finds an entry whose value is null, which is how the news reports a
    // deleted update. An update without any news gives undefined instead.
    const latestNews = (id: string) =>
      received.findLast(({ kind, news }) => kind === 'updates' && id in news)?.news[id];
    const post = async (who: Person, id = randomUUID()) => {
      await unwrap(
        who.client
          .from('event_updates')
          .insert({ id, event_id: event, author_id: who.id, message: 'Doors!' }),
      );
      return id;
    };
    const [open, hidden] = [await post(host), await post(ghost)];
    await waitUntil(() => latestNews(open) && latestNews(hidden));
    expect([latestNews(open), latestNews(hidden)]).toMatchObject([
      { message: 'Doors!', profiles: { username: 'uncle_host' } },
      { message: 'Doors!', profiles: null },
    ]);
    await unwrap(host.client.from('event_updates').delete().eq('id', open));
    await waitUntil(() => latestNews(open) === null);
    const all = JSON.stringify(received);
    // Even the visible author appears only by username. This also covers picture addresses,
    // because the setup put each owner's id into them.
    for (const { id } of [host, ghost]) expect(all).not.toContain(id);
  });

  test('only announce presence and posts, which each page refetches', async () => {
    const received = await listen(`event:${event}`);
    await unwrap(
      fan.client.from('echoes').insert({ event_id: event, user_id: fan.id, body: 'What a night' }),
    );
    // The row exists because the first test checked this user in. Deleting it is what changes the
    // presence here.
    await unwrap(fan.client.from('live_checkins').delete().eq('user_id', fan.id));
    await waitUntil(() => ['echoes', 'presence'].every((kind) => received.some((one) => one.kind === kind)));
    // Only counts may carry data here, and news of other kinds must be empty. Comparing pairs
    // shows the kind in a failure.
    for (const { kind, news } of received) expect([kind, !news]).toEqual([kind, !['counts'].includes(kind)]);
  });
});

test('are throttled, send the last state and continue after a failure', async () => {
  const topic = `event:${event}`;
  await backend.sql(`insert into app.broadcast_types values ('event', 'tally', '2 seconds')`);
  // The replacement stays for the rest of the file, so later tests can't rely on payloads. Its
  // tally counts the followers of all events, so it reaches 25 only because the earlier test
  // removed the follower it added.
  await backend.sql(`
    create or replace function app.broadcast_payload(p_topic text, p_kind text, p_id uuid, p_row_ids uuid[]) returns jsonb
    language plpgsql as $$
    begin
      case p_kind
        when 'tally' then return (select jsonb_build_object('votes', count(*)) from public.event_followers);
        when 'broken' then return 1 / 0;
        when 'endless' then return to_jsonb(repeat('!', 30000));
        else return null;
      end case;
    end $$`);
  const received = await listen(topic);
  const people = await Promise.all(Array.from({ length: 25 }, (_, index) => backend.person(`voter${index}`)));
  const startedAt = Date.now();
  // 25 changes at least 100 ms apart take 2.5 seconds or more, longer than the interval of 2
  // seconds. Several changes therefore fall between two broadcasts.
  for (const { id } of people) {
    await backend.insert('event_followers', { event_id: event, user_id: id });
    await backend.sql(
      `select app.queue_broadcast($1, kind) from unnest(array['tally', 'broken', 'endless']) kind`,
      [topic],
    );
    await new Promise((resolve) => setTimeout(resolve, 100));
  }
  const of = (kind: string) => received.filter((one) => one.kind === kind);
  // The last change usually falls into a waiting period. Its state must still arrive, or pages
  // would keep an old total.
  await waitUntil(() => of('tally').at(-1)?.news.votes === people.length);
  const numbers = of('tally').map(({ number }) => number);
  // The numbers must rise by one without gaps or repeats: if the first is 7, three broadcasts give
  // 7, 8, 9.
  expect(numbers).toEqual(numbers.map((_, index) => numbers[0] + index));
  // After 4.5 seconds this allows 2 + 3 = 5 broadcasts, far fewer than the 25 changes. Dividing by
  // 1500 instead of 2000 leaves some tolerance for timing.
  expect(numbers.length).toBeLessThanOrEqual(2 + (Date.now() - startedAt) / 1500);
  // Broadcasts that fail or are too large are sent without a payload, and pages refetch.
  for (const kind of ['broken', 'endless']) expect([kind, of(kind)[0].news]).toEqual([kind, null]);
});

test('update card counts less often with more than 50 open apps', async () => {
  const pace = async () => {
    await backend.sql('select app.pace_broadcasts()');
    const [{ seconds }] = await backend.sql(
      `select extract(epoch from min_interval)::integer as seconds from app.broadcast_types where topic = 'events' and kind = 'counts'`,
    );
    return seconds;
  };
  await backend.sql('delete from app.heartbeats');
  expect(await pace()).toBe(2);
  // 51 is the first number above the limit, so the interval must rise from 2 to 10 seconds.
  await backend.sql(
    `with added as (
       insert into auth.users (id, email, raw_user_meta_data)
       select gen_random_uuid(), 'open' || n || '@example.com', jsonb_build_object('username', 'open_' || n)
       from generate_series(1, 51) n returning id)
     insert into app.heartbeats (user_id) select id from added`,
  );
  expect(await pace()).toBe(10);
  // Heartbeats that are six minutes old no longer count as open apps, so the pace must return to 2
  // seconds.
  await backend.sql(`update app.heartbeats set seen_at = now() - interval '6 minutes'`);
  expect(await pace()).toBe(2);
});

test('simultaneous visits and RSVPs cause no deadlock', async () => {
  const events = [event];
  for (const title of ['Upstairs', 'Backyard'])
    events.push(
      (
        await backend.sql(
          `insert into events (author_id, title, event_date, event_time, end_date)
           values ($1, $2, app.today(), '00:00', app.today() + 1) returning id`,
          [host.id, title],
        )
      )[0].id,
    );
  const people = await Promise.all(Array.from({ length: 40 }, (_, index) => backend.person(`guest${index}`)));
  const refused = new Map<string, number>();
  /** Half of the users visit the events in reverse order, to provoke deadlocks. */
  const evening = async ({ id, client }: Person, at: number) => {
    const way = at % 2 ? events : [...events].reverse();
    const actions = [
      ...way.map(
        (one) => () =>
          client.rpc('check_in_live', { p_event_id: one, p_user_id: id, p_lat: null, p_lon: null }),
      ),
      ...way.map(
        (one) => () => client.rpc('upsert_rsvp', { p_event_id: one, p_user_id: id, p_status: 'going' }),
      ),
      () => client.from('profiles').update({ identity_mode: 'ghost' }).eq('id', id),
      () => client.rpc('panic_disappear'),
      () => client.rpc('undo_panic'),
      ...way.map((one) => () => client.rpc('remove_rsvp', { p_event_id: one, p_user_id: id })),
    ];
    // Each round ends by removing the RSVPs, so the next one starts by creating them again. A
    // user's own calls run one after another, and the conflicts come from 40 users at once.
    for (let round = 0; round < 4; round++)
      for (const action of actions) {
        const { error } = (await action()) as { error: { message: string } | null };
        // Count the errors by message instead of throwing, so a failure shows each message and how
        // often it occurred.
        if (error) refused.set(error.message, (refused.get(error.message) ?? 0) + 1);
      }
  };
  let isOver = false;
  // The background jobs run all the time during the visits, because they can compete for the same
  // rows.
  const jobs = (async () => {
    while (!isOver) await backend.runJobs();
  })();
  await Promise.all(people.map(evening));
  isOver = true;
  // Let the last run of the jobs finish before the test ends, or it could still be working while
  // the backend stops.
  await jobs;
  expect([...refused]).toEqual([]);
}, 60_000);

/** Sorts the keys of nested objects, for comparisons. */
function sorted(value: any): any {
  // Primitive values, null and undefined stay as they are. Arrays become objects with their
  // indexes as keys, so [5, 6] gives { 0: 5, 1: 6 }. This is fine only while both sides of a
  // comparison pass through here.
  if (!value || typeof value !== 'object') return value;
  return Object.fromEntries(
    Object.keys(value)
      .sort()
      .map((key) => [key, sorted(value[key])]),
  );
}
