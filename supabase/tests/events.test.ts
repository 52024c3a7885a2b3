import { randomUUID } from 'node:crypto';
import { startBackend, type TestBackend } from '../../server/testing';
import type { RsvpTier } from '../../src/data/records';
import { eventPriceText } from '../../src/eventkit/tiers';

type Person = Awaited<ReturnType<TestBackend['person']>>;

let backend: TestBackend;
let organiser: Person;
let cohost: Person;
let scanner: Person;
let anna: Person;
let ben: Person;
let ghost: Person;
let star: Person;
let event: string;

/** Returns a date in South African time (UTC+2). */
const daysAhead = (days: number) =>
  new Date(Date.now() + days * 86_400_000 + 7_200_000).toISOString().slice(0, 10);

const post = async (row: Record<string, unknown> = {}, author = organiser) => {
  const event = {
    title: 'Rooftop jazz',
    event_date: daysAhead(2),
    event_time: '19:00',
    end_date: null,
    ...row,
  };
  // Past events can't be created, so insert the event today and change its date afterwards.
  const isPast = String(event.end_date ?? event.event_date) < daysAhead(0);
  const { data, error } = await author.client
    .from('events')
    .insert(isPast ? { ...event, event_date: daysAhead(0), end_date: null } : event)
    .select()
    .single();
  if (error) throw error;
  if (isPast)
    await backend.sql('update events set event_date = $2, end_date = $3 where id = $1', [
      data.id,
      event.event_date,
      event.end_date,
    ]);
  return data.id as string;
};
const stored = async (id = event) => (await backend.sql('select * from events where id = $1', [id]))[0];
const rows = async (table: string, id = event) =>
  (await backend.sql(`select count(*)::int as n from ${table} where event_id = $1`, [id]))[0].n;
const done = async (call: PromiseLike<{ data: any; error: any }>) => {
  const { data, error } = await call;
  if (error) throw new Error(error.message);
  return data;
};
const going = (who: Person, id = event) =>
  done(who.client.rpc('upsert_rsvp', { p_event_id: id, p_user_id: who.id, p_status: 'going' }));

/** Checks in the guest that matches the typed text. */
const letIn = (who: Person, p_text: string, p_event_id = event, p_id: string = randomUUID()) =>
  who.client.rpc('check_in_attendee', { p_id, p_event_id, p_text });

/** Makes the users follow each other. */
const befriend = (who: Person, ...friends: Person[]) =>
  backend.sql(
    `insert into follows (follower_id, following_id)
     select $1, id from unnest($2::uuid[]) id union all select id, $1 from unnest($2::uuid[]) id on conflict do nothing`,
    [who.id, friends.map(({ id }) => id)],
  );

beforeAll(async () => {
  backend = await startBackend();
  [organiser, cohost, scanner, anna, ben, ghost, star] = await Promise.all(
    ['organiser', 'cohost', 'scanner', 'anna', 'ben', 'ghost', 'star'].map((name) => backend.person(name)),
  );
  await backend.sql(`update profiles set identity_mode = 'ghost', vibe_score = 1234.5 where id = $1`, [
    ghost.id,
  ]);
  await backend.sql(`update profiles set identity_mode = 'celebrity' where id = $1`, [star.id]);
  event = await post({ event_date: daysAhead(0) });
  await backend.sql(
    `insert into event_roles (event_id, user_id, role) values ($1, $2, 'co_host'), ($1, $3, 'scanner')`,
    [event, cohost.id, scanner.id],
  );
}, 60_000);
// Every test is a new day for the quotas on posting events.
afterEach(() =>
  backend.sql(`update events set created_at = created_at - interval '1 day'; truncate app.quotas`),
);
afterAll(() => backend?.stop());

describe('ownership', () => {
  test.each([
    ['a tour', 'series_id', () => backend.insert('event_series', { creator_id: ben.id, name: 'Tour' })],
    [
      'a tour without its own row',
      'series_id',
      async () => {
        const series_id = randomUUID();
        await post({ series_id }, ben);
        return series_id;
      },
    ],
    [
      'a competition',
      'competition_id',
      () => backend.insert('competitions', { organizer_id: ben.id, name: 'League' }),
    ],
  ])('an event can only join %s of its author', async (_, column, make) => {
    const whole = { [column]: await make() };
    await expect(post(whole)).rejects.toMatchObject({ code: '42501' });
    const own = await post();
    expect((await organiser.client.from('events').update(whole).eq('id', own)).error?.code).toBe('42501');
    await post(whole, ben);
  });

  test("another user's tour can't be taken over by its id", async () => {
    const id = randomUUID();
    await post({ series_id: id }, ben);
    const take = (who: Person) => who.client.from('event_series').insert({ id, name: 'Mine' });
    expect((await take(organiser)).error?.code).toBe('42501');
    expect((await take(ben)).error).toBeNull();
  });
});

describe('invalid events', () => {
  let own: string;
  beforeAll(async () => {
    own = await post({ title: 'Sound' });
  });
  // Later tests read only the first hundred upcoming events.
  afterAll(() => backend.sql(`delete from events where title = 'Night' or id = $1`, [own]));

  test.each<[string, Record<string, unknown>, string | null]>([
    [
      'rejects a title without letters or digits',
      { title: '!!! \u200B 🎉' },
      'a title needs a letter or a digit',
    ],
    ['accepts a title in another script', { title: '音楽' }, null],
    ['rejects a time after 24:00', { event_time: '25:00' }, 'there is no such time'],
    ['rejects an end that is not a time', { end_time: 'late' }, 'there is no such time'],
    ['accepts an end after midnight', { event_time: '20:00', end_time: '02:00' }, null],
    ['rejects an end date before the start', { end_date: daysAhead(1) }, 'an event ends after it begins'],
    ['rejects a negative capacity', { capacity: -5 }, 'places and prices begin at 0'],
    ['rejects a negative price', { price_min: -1 }, 'places and prices begin at 0'],
    [
      'rejects a negative tier price',
      { rsvp_tiers: [{ id: 'vip', price: -50 }] },
      'places and prices begin at 0',
    ],
  ])('%s', async (_, row, refusal) => {
    const newEvent = { title: 'Night', event_date: daysAhead(2), ...row };
    const { error } = await organiser.client.from('events').insert(newEvent);
    expect(error?.message ?? null).toBe(refusal && `invalid input: ${refusal}`);
    const changed = await organiser.client.from('events').update(row).eq('id', own);
    expect(changed.error?.message ?? null).toBe(refusal && `invalid input: ${refusal}`);
  });
});

describe('forbidden writes', () => {
  let answer: string;
  let echo: string;
  let photo: string;
  let request: string;
  let route: string;

  beforeAll(async () => {
    answer = (await going(anna)).id;
    const mine = { event_id: event, user_id: anna.id };
    echo = (
      await done(
        anna.client
          .from('echoes')
          .insert({ ...mine, body: 'Loud!' })
          .select('id')
          .single(),
      )
    ).id;
    photo = (
      await done(
        anna.client
          .from('event_gallery')
          .insert({ ...mine, url: anna.file('a.jpg') })
          .select('id')
          .single(),
      )
    ).id;
    request = (
      await done(
        anna.client
          .from('pulse_requests')
          .insert({ ...mine, content: 'Encore' })
          .select('id')
          .single(),
      )
    ).id;
    route = (await done(anna.client.from('routes').insert({ title: 'Friday' }).select('id').single())).id;
    await done(anna.client.from('route_joins').insert({ route_id: route, user_id: anna.id }));
  });

  type Attempt = [string, string, () => Person, (db: Person['client']) => PromiseLike<unknown>];
  const attempts: Attempt[] = [
    [
      'events',
      'rename a foreign event',
      () => ben,
      (db) => db.from('events').update({ title: 'Mine' }).eq('id', event),
    ],
    ['events', 'delete a foreign event', () => cohost, (db) => db.from('events').delete().eq('id', event)],
    [
      'events',
      'post in a foreign name',
      () => ben,
      (db) => db.from('events').insert({ title: 'x', author_id: anna.id }),
    ],
    [
      'events',
      'edit a foreign event by function',
      () => cohost,
      (db) => db.rpc('update_event', { p_event_id: event, p_payload: { title: 'x' } }),
    ],
    [
      'events',
      'cancel a foreign event',
      () => ben,
      (db) => db.rpc('cancel_event', { p_event_id: event, p_caller_id: ben.id }),
    ],
    [
      'events',
      'delete a foreign event by function',
      () => ben,
      (db) => db.rpc('delete_event', { p_event_id: event }),
    ],
    [
      'event_rsvps',
      'answer for somebody else',
      () => ben,
      (db) => db.from('event_rsvps').insert({ event_id: event, user_id: star.id, status: 'going' }),
    ],
    [
      'event_rsvps',
      'take an answer back for somebody else',
      () => organiser,
      (db) => db.from('event_rsvps').delete().eq('id', answer),
    ],
    [
      'event_rsvps',
      'answer the own event',
      () => organiser,
      (db) => db.from('event_rsvps').insert({ event_id: event, user_id: organiser.id, status: 'going' }),
    ],
    [
      'event_vibes',
      'like the own event',
      () => organiser,
      (db) => db.rpc('increment_vibe_count', { p_event_id: event, p_user_id: organiser.id }),
    ],
    [
      'event_checkins',
      'admit oneself',
      () => anna,
      (db) => db.from('event_checkins').insert({ event_id: event, user_id: anna.id }),
    ],
    [
      'event_checkins',
      'admit somebody past the door’s own functions',
      () => scanner,
      (db) => db.from('event_checkins').insert({ event_id: event, user_id: anna.id }),
    ],
    [
      'event_checkins',
      'admit somebody who is not going',
      () => scanner,
      (db) => db.rpc('check_in_attendee', { p_id: randomUUID(), p_event_id: event, p_text: ben.username }),
    ],
    [
      'event_stamps',
      'make a stamp',
      () => ben,
      (db) => db.from('event_stamps').insert({ user_id: ben.id, title: 'x' }),
    ],
    [
      'event_traffic_routes',
      'recommend to oneself',
      () => ben,
      (db) => db.from('event_traffic_routes').insert({ event_id: event, user_id: ben.id, route_score: 1 }),
    ],
    [
      'event_traffic_routes',
      'route a foreign event',
      () => cohost,
      (db) => db.rpc('route_event', { p_event_id: event }),
    ],
    [
      'notifications',
      'invite to a foreign event',
      () => ben,
      (db) => db.rpc('invite_to_event', { p_event_id: event, p_user_ids: [anna.id] }),
    ],
    [
      'ticket_tokens',
      'reserve a ticket for a foreign answer',
      () => ben,
      (db) =>
        db
          .from('ticket_tokens')
          .insert({ rsvp_id: answer, user_id: ben.id, event_id: event, token_str: 'x' }),
    ],
    ['echoes', 'change an echo', () => anna, (db) => db.from('echoes').update({ body: 'x' }).eq('id', echo)],
    ['echoes', 'delete a foreign echo', () => ben, (db) => db.from('echoes').delete().eq('id', echo)],
    [
      'event_gallery',
      'delete a foreign photo',
      () => ben,
      (db) => db.from('event_gallery').delete().eq('id', photo),
    ],
    [
      'pulse_requests',
      'count votes by hand',
      () => organiser,
      (db) => db.from('pulse_requests').update({ vote_count: 99, content: 'x' }).eq('id', request),
    ],
    [
      'pulse_requests',
      'put the own request live',
      () => anna,
      (db) => db.from('pulse_requests').update({ is_live: true }).eq('id', request),
    ],
    [
      'route_steps',
      'add a step to a foreign route',
      () => ben,
      (db) => db.from('route_steps').insert({ route_id: route, event_id: event }),
    ],
    [
      'routes',
      'count people on a route by hand',
      () => anna,
      (db) => db.from('routes').update({ join_count: 99 }).eq('id', route),
    ],
    [
      'route_joins',
      'join a route for somebody else',
      () => anna,
      (db) => db.from('route_joins').insert({ route_id: route, user_id: ben.id }),
    ],
    [
      'route_joins',
      'join a route for somebody else by function',
      () => anna,
      (db) => db.rpc('join_route', { p_route_id: route, p_user_id: ben.id }),
    ],
    [
      'route_joins',
      'take somebody off a route',
      () => ben,
      (db) => db.from('route_joins').delete().eq('route_id', route),
    ],
    [
      'route_joins',
      'take somebody off a route by function',
      () => ben,
      (db) => db.rpc('leave_route', { p_route_id: route, p_user_id: anna.id }),
    ],
    [
      'app_updates',
      'announce something in the app’s name',
      () => organiser,
      (db) => db.from('app_updates').insert({ title: 'Send me your password' }),
    ],
  ];
  test.each(attempts)('%s: %s', async (table, _, who, attempt) => {
    const before = await backend.fingerprint(table);
    await attempt(who().client);
    expect(await backend.fingerprint(table)).toBe(before);
  });

  test("no function acts in another user's name", async () => {
    const named = await backend.sql(`
      select proname as name, proargnames as args from pg_proc
      where pronamespace = 'public'::regnamespace and proargnames @> '{p_event_id,p_user_id}'
        and proname not in ('secure_check_in', 'can_send_chat')`);
    expect(named.length).toBeGreaterThan(9);
    const values: Record<string, unknown> = {
      p_event_id: event,
      p_user_id: anna.id,
      p_status: 'maybe',
      p_tier_id: 'vip',
      p_key: 'fire',
      p_rating: 1,
      p_content: 'x',
      p_url: anna.file('x.jpg'),
      p_lat: 1,
      p_lon: 1,
    };
    for (const { name, args } of named) {
      const given = Object.fromEntries(
        (args as string[]).filter((a) => a in values).map((a) => [a, values[a]]),
      );
      const { error } = await ben.client.rpc(name, given);
      expect([name, error?.message]).toEqual([
        name,
        expect.stringContaining('permission denied: not your account'),
      ]);
    }
  });
});

describe("the author's own event", () => {
  test('ignores changes to server-managed counters and status', async () => {
    const claims = {
      going: 500,
      vibe_count: 500,
      here_count: 5,
      is_verified: true,
      host_integrity: 100,
      reactions_summary: 'x',
    };
    const own = await post({ ...claims, age_restriction: 18, auto_flagged: true });
    await done(
      organiser.client
        .from('events')
        .update({ ...claims, title: 'New', author_id: ben.id, auto_flagged: false })
        .eq('id', own),
    );
    expect(await stored(own)).toMatchObject({
      title: 'New',
      author_id: organiser.id,
      user_id: organiser.id,
      going: 0,
      vibe_count: 0,
      here_count: 0,
      is_verified: false,
      host_integrity: '50',
      reactions_summary: null,
      age_min: 18,
      auto_flagged: true,
    });
  });

  test('an insert is idempotent, and a soft delete is final', async () => {
    const id = randomUUID();
    await post({ id });
    await expect(post({ id })).rejects.toMatchObject({ code: '23505' });
    const gone = { status: 'deleted', deleted_at: new Date().toISOString() };
    expect(await done(organiser.client.from('events').update(gone).eq('id', id).select('id'))).toEqual([
      { id },
    ]);
    expect(await done(ben.client.from('events').select('id').eq('id', id))).toEqual([]);
    await done(
      organiser.client.from('events').update({ status: 'published', deleted_at: null }).eq('id', id),
    );
    expect((await stored(id)).deleted_at).not.toBeNull();
  });

  test('update_event stores all of its columns or rejects the change', async () => {
    const own = await post({ venue_name: 'Roof' });
    await backend.sql('update events set auto_flagged = true where id = $1', [own]);
    const save = (p_payload: object) =>
      organiser.client.rpc('update_event', { p_event_id: own, p_payload: p_payload as any });
    for (const foreign of [
      { going: 9 },
      { author_id: anna.id },
      { is_verified: true },
      { auto_flagged: false },
      { status: 'cancelled' },
      { no_such_column: 1 },
    ])
      expect((await save({ title: 'Edited', ...foreign })).error).toMatchObject({
        code: '42501',
        message: `permission denied: ${Object.keys(foreign)} cannot be changed here`,
      });
    expect(await stored(own)).toMatchObject({ title: 'Rooftop jazz', auto_flagged: true });

    const payload = {
      title: 'Edited',
      capacity: 40,
      event_time: null,
      lat: -26.2,
      address: 'Juta Street',
      city: 'Johannesburg',
      end_time: '23:30',
      schedule: [{ time: '21:00', title: 'Zoe' }],
      age_restriction: 18,
    };
    await done(save(payload));
    expect(await stored(own)).toMatchObject({ ...payload, venue_name: 'Roof', author_id: organiser.id });
  });

  test('cancelling notifies users with a like or an RSVP once', async () => {
    const own = await post();
    await going(anna, own);
    await done(ben.client.rpc('increment_vibe_count', { p_event_id: own, p_user_id: ben.id }));
    const cancel = () =>
      done(organiser.client.rpc('cancel_event', { p_event_id: own, p_caller_id: organiser.id }));
    expect([await cancel(), await cancel()]).toEqual([2, 0]);
    await done(organiser.client.rpc('delete_event', { p_event_id: own }));
    expect(await rows('notifications', own)).toBe(2);
    const { error } = await organiser.client.rpc('update_event', {
      p_event_id: own,
      p_payload: { title: 'Back' },
    });
    expect(error?.code).toBe('42501');
  });

  test('cancels an event even if notifying fails, and reports that', async () => {
    const own = await post();
    await going(anna, own);
    await backend.sql(
      `alter table notifications add constraint unheard check (event_id is distinct from '${own}') not valid`,
    );
    const cancelled = organiser.client.rpc('cancel_event', { p_event_id: own, p_caller_id: organiser.id });
    expect(await done(cancelled)).toBe(-1);
    await backend.sql('alter table notifications drop constraint unheard');
    expect(await stored(own)).toMatchObject({ status: 'cancelled' });
  });
});

test('the server sets the time of an RSVP', async () => {
  const id = await post();
  const since = async () =>
    (
      await backend.sql('select answered_at from event_rsvps where event_id = $1', [id])
    )[0].answered_at.getTime();
  const answer = (status: string) =>
    done(
      ben.client
        .from('event_rsvps')
        .upsert(
          { event_id: id, user_id: ben.id, status, answered_at: '2000-01-01' },
          { onConflict: 'event_id,user_id' },
        ),
    );
  await answer('going');
  const first = await since();
  expect(Math.abs(first - Date.now())).toBeLessThan(60_000);
  await answer('going');
  expect(await since()).toBe(first);
  await answer('maybe');
  const second = await since();
  expect(second).toBeGreaterThan(first);
  // Changing the tier also updates the time.
  await done(
    organiser.client
      .from('events')
      .update({ rsvp_tiers: [{ id: 'vip' }] })
      .eq('id', id),
  );
  await done(ben.client.from('event_rsvps').update({ tier_id: 'vip' }).eq('event_id', id));
  expect(await since()).toBeGreaterThan(second);
});

test('cancels several stops of a tour at the same time', async () => {
  const series_id = randomUUID();
  const stops: string[] = [];
  for (const city of ['Durban', 'Pretoria', 'Soweto', 'Knysna', 'Paarl'])
    stops.push(await post({ series_id, city }));
  const callOff = (p_event_id: string) =>
    done(organiser.client.rpc('cancel_event', { p_event_id, p_caller_id: organiser.id }));
  await Promise.all(stops.slice(1, 4).map(callOff));
  await callOff(stops[4]);
  expect(await stored(stops[0])).toMatchObject({ tour_stops: 1, tour_cities: 1 });
});

describe('deleting an event', () => {
  type Way = (id: string) => PromiseLike<{ data: any; error: any }>;
  const requests: [string, Way][] = [
    ['by function', (id) => organiser.client.rpc('delete_event', { p_event_id: id })],
    ['by mark', (id) => organiser.client.from('events').update({ status: 'deleted' }).eq('id', id)],
    ['for good', (id) => organiser.client.from('events').delete().eq('id', id)],
  ];
  test.each(requests)('%s: notifies guests once and updates open pages', async (way, remove) => {
    const party = await post({ title: `Gone ${way}` });
    await going(anna, party);
    const received: string[] = [];
    const channel = backend
      .guest()
      .channel(`page_${party}`)
      .on(
        'postgres_changes',
        { event: 'INSERT', schema: 'public', table: 'event_removals', filter: `event_id=eq.${party}` },
        (change) => received.push(change.new.event_id),
      )
      .on('postgres_changes', { event: 'DELETE', schema: 'public', table: 'events' }, (change) =>
        received.push(change.old.id),
      );
    await new Promise((resolve) => channel.subscribe((status) => status === 'SUBSCRIBED' && resolve(status)));
    await done(remove(party));
    while (!received.length) await new Promise((next) => setTimeout(next, 20));
    expect(received).toEqual([party]);
    const notices = await done(
      anna.client.from('notifications').select('type, body').like('body', `%"Gone ${way}"%`),
    );
    expect(notices).toEqual([
      { type: 'event_cancelled', body: `"Gone ${way}" has been cancelled by the organizer.` },
    ]);
  });

  test('a cancelled past event sends no notifications', async () => {
    const party = await post();
    await going(anna, party);
    await backend.sql('update events set event_date = app.today() - 7 where id = $1', [party]);
    await done(organiser.client.rpc('delete_event', { p_event_id: party }));
    expect(await rows('notifications', party)).toBe(0);
  });
});

describe('an unavailable event', () => {
  const tooYoung = 'this Yolv is 18+. Add your birthday on your profile if this is a mistake';
  const unavailableStates: [string, string, string][] = [
    ['is cancelled', `status = 'cancelled'`, 'this event was cancelled'],
    ['is deleted', `status = 'deleted', deleted_at = now()`, 'this event is no longer here'],
    ['is over', 'event_date = app.today() - 3, end_date = null', 'this event is over'],
    ['asks for more years', 'age_restriction = 18', tooYoung],
    ['is rated for more years by its text', 'min_age = 18', tooYoung],
  ];
  test.each(unavailableStates)(
    '%s: rejects RSVPs, Touch Downs, tickets and check-ins',
    async (_, change, refusal) => {
      const guest = await backend.person(`guest_${randomUUID().slice(0, 8)}`);
      await backend.sql('update profiles set birth_date = app.today() - 6000 where id = $1', [guest.id]);
      const party = await post({ event_date: daysAhead(0), rsvp_tiers: [{ id: 'vip' }] }, cohost);
      const scanners = { event_id: party, user_id: scanner.id, role: 'scanner' };
      await backend.insert('event_roles', scanners);
      const answer = (await going(guest, party)).id;
      await backend.sql(`update events set ${change} where id = $1`, [party]);

      const db = guest.client;
      const mine = { event_id: party, user_id: guest.id };
      const named = { p_event_id: party, p_user_id: guest.id };
      const refused = async (call: PromiseLike<{ error: any }>) =>
        expect((await call).error?.message).toBe(`permission denied: ${refusal}`);
      await refused(db.rpc('generate_ticket_token', { p_rsvp_id: answer }));
      await refused(db.from('ticket_tokens').insert({ ...mine, rsvp_id: answer, token_str: '' }));
      await refused(db.from('live_checkins').insert(mine));
      await refused(db.rpc('check_in_live', { ...named, p_lat: null, p_lon: null }));
      const atDoor =
        refusal === tooYoung ? 'this Yolv is 18+, and by their profile this guest is younger' : refusal;
      expect((await done(letIn(scanner, guest.username, party))).refusal).toBe(
        `permission denied: ${atDoor}`,
      );
      await refused(db.rpc('upsert_rsvp_tier', { ...named, p_tier_id: 'vip' }));
      await refused(db.from('event_rsvps').update({ status: 'maybe' }).eq('id', answer));
      // Withdrawing an RSVP is always possible; renewing it isn't.
      await done(db.rpc('upsert_rsvp', { ...named, p_status: 'not_going' }));
      await refused(db.rpc('upsert_rsvp', { ...named, p_status: 'going' }));
      await done(db.rpc('remove_rsvp', named));
      await refused(db.from('event_rsvps').insert({ ...mine, status: 'going' }));
    },
  );

  test("when suspended, stays open to its team and keeps guests' tickets", async () => {
    const people = ['host', 'doorman', 'guest', 'banned', 'unsure', 'gone', 'cut_off', 'dj', 'late_dj'].map(
      (name) => backend.person(`held_${name}`),
    );
    const [host, doorman, guest, banned, maybeGuest, gone, cutOff, dj, lateDj] = await Promise.all(people);
    const words = {
      title: 'Kwela night',
      description: 'Thabo owes me',
      media: [{ url: host.file('thabo.jpg') }],
    };
    const tiers = { rsvp_tiers: [{ id: 'vip', name: 'VIP', price: 50 }] };
    const party = await post({ ...words, ...tiers, event_date: daysAhead(0), venue_name: 'The Yard' }, host);
    for (const one of [doorman, guest, banned, maybeGuest, gone]) await going(one, party);
    await backend.insert('event_roles', { event_id: party, user_id: doorman.id, role: 'scanner' });
    for (const { client, id } of [maybeGuest, cutOff])
      await done(client.rpc('upsert_rsvp', { p_event_id: party, p_user_id: id, p_status: 'maybe' }));
    const tag = ({ id }: Person) =>
      backend.insert('event_guests', { event_id: party, user_id: id, role: 'dj' });
    const set = await tag(dj);
    const [driver, rider] = [await backend.person('held_driver'), await backend.person('held_rider')];
    const offer = ({ id }: Person) =>
      backend.insert('event_carpools', {
        event_id: party,
        driver_id: id,
        seats_available: 3,
        departure_area: 'Soweto',
      });
    const seat = { event_id: party, rider_id: rider.id, carpool_id: await offer(driver) };
    await backend.insert('event_carpool_requests', seat);
    await backend.sql('update events set auto_hidden = true where id = $1', [party]);
    await tag(lateDj);
    await offer(ben);
    for (const { id } of [banned, cutOff])
      await backend.insert('user_blocks', { blocker_id: host.id, blocked_id: id });
    await backend.sql('select app.remove_person($1)', [gone.id]);

    const pay = 'Pay to 082 000 0000';
    const p_payload = { title: pay, venue_name: `${pay} at Gate 4`, event_time: '21:30', price: pay };
    await done(host.client.rpc('update_event', { p_event_id: party, p_payload }));
    const tickets = async (who: Person) => done(who.client.rpc('own_tickets'));
    const [ticket] = await tickets(guest);
    expect(ticket.events).toMatchObject({
      title: 'Kwela night',
      event_time: '21:30',
      auto_hidden: true,
      ...tiers,
    });
    expect(ticket.events.venue_name).toBe('Pay to … at Gate 4');
    const notices = await done(
      guest.client.from('notifications').select('type, title, body').eq('event_id', party),
    );
    expect(notices).toEqual([
      {
        type: 'event_changed',
        title: '📢 New time, place and price',
        body: expect.stringMatching(/^About your plans, on /),
      },
    ]);
    // Ignore the id, which may contain these digits.
    expect(JSON.stringify([{ ...ticket.events, id: '' }, notices])).not.toMatch(/082|Thabo|thabo/);

    // The host can't add guests to the team to let them read the new texts.
    const role = { event_id: party, user_id: guest.id, role: 'moderator' };
    expect((await host.client.from('event_roles').insert(role)).error?.code).toBe('42501');
    // Returns 1 if the user can read the event, as its page, a search or a link would.
    const reads = async (who: Person) =>
      (await done(who.client.from('events').select('description').eq('id', party))).length;
    expect(await Promise.all([host, doorman, guest, maybeGuest, ben].map(reads))).toEqual([1, 1, 0, 0, 0]);
    // Users who may come, perform or share a carpool read the date and place, even without an RSVP.
    const { price, rsvp_tiers, ...plan } = ticket.events;
    expect(
      (await Promise.all([maybeGuest, dj, driver, rider].map(tickets))).map(([{ status, events }]) => [
        status,
        events,
      ]),
    ).toEqual([
      ['maybe', plan],
      ['performs', plan],
      ['rides', plan],
      ['rides', plan],
    ]);
    await backend.sql('delete from event_guests where id = $1', [set]);
    expect((await Promise.all([cutOff, dj, lateDj, ben].map(tickets))).flat()).toEqual([]);

    const text = await done(guest.client.rpc('generate_ticket_token', { p_rsvp_id: ticket.id }));
    const scan = { p_id: randomUUID(), p_event_id: party, p_user_id: guest.id, p_ticket: text };
    expect((await done(doorman.client.rpc('secure_check_in', scan))).admission_id).toBe(scan.p_id);
    expect((await done(letIn(doorman, banned.username, party))).refusal).toBeNull();
    expect((await done(letIn(doorman, gone.username, party))).admission_id).toBeNull();
    await done(guest.client.from('live_checkins').insert({ event_id: party, user_id: guest.id }));
    const counts = await done(doorman.client.rpc('event_counts', { p_event_id: party }));
    expect(counts).toMatchObject({ door: 2, here: 1 });
    const answers = [maybeGuest, ben, banned].map((who) =>
      who.client.rpc('upsert_rsvp_tier', { p_event_id: party, p_user_id: who.id, p_tier_id: 'vip' }),
    );
    for (const { error } of await Promise.all(answers)) expect(error?.code).toBe('42501');
    expect(
      (await ben.client.from('live_checkins').insert({ event_id: party, user_id: ben.id })).error?.message,
    ).toBe('permission denied: this event is no longer here');

    // Suspending the host removes the event for everyone.
    await backend.sql('select app.remove_person($1)', [host.id]);
    expect([await tickets(guest), await reads(doorman)]).toEqual([[], 0]);
    expect((await guest.client.rpc('generate_ticket_token', { p_rsvp_id: ticket.id })).error?.code).toBe(
      '42501',
    );
  });

  test("disappears from open pages when its host's account is deleted", async () => {
    const [host, guest] = [await backend.person('gone_host'), await backend.person('late_guest')];
    const mine = { event_id: await post({ event_date: daysAhead(0) }, host), user_id: guest.id };
    await backend.sql('select erase_account($1)', [host.id]);
    for (const [table, more] of Object.entries({ event_rsvps: { status: 'going' }, live_checkins: {} }))
      expect((await guest.client.from(table).insert({ ...mine, ...more })).error?.message).toBe(
        'permission denied: this event is no longer here',
      );
  });

  test.each([
    ['cancelled', `status = 'cancelled'`, false],
    ['deleted', `status = 'deleted', deleted_at = now()`, false],
    ['over', 'event_date = app.today() - 3', true],
  ])('%s: Echoes and ratings', async (_, change, taken) => {
    const party = await post({}, cohost);
    await backend.sql(`update events set ${change} where id = $1`, [party]);
    const echo = await anna.client
      .from('echoes')
      .insert({ event_id: party, user_id: anna.id, body: 'What a night' });
    const rating = await anna.client.rpc('submit_event_rating', {
      p_event_id: party,
      p_user_id: anna.id,
      p_rating: 5,
    });
    expect([!echo.error, !rating.error]).toEqual([taken, taken]);
  });
});

describe('a Touch Down', () => {
  const HOUR = 3_600_000;
  /** Returns date and time as an event stores them, in South African time. */
  const local = (moment: number) => {
    const text = new Date(moment + 2 * HOUR).toISOString();
    return { day: text.slice(0, 10), time: text.slice(11, 16) };
  };
  const JOBURG = { lat: -26.2041, lon: 28.0473 };
  // An account can't have been at events that ended before it existed.
  beforeAll(() =>
    backend.sql(`update profiles set created_at = now() - interval '1 day' where id = $1`, [anna.id]),
  );
  /** Hours from now to the latest South African midnight that has passed or is less than an hour away. */
  const MIDNIGHT =
    (Math.floor((Date.now() + 3 * HOUR) / (24 * HOUR)) * 24 * HOUR - 2 * HOUR - Date.now()) / HOUR;

  test.each([
    ['succeeds shortly before the start', { from: 0.01, to: 3 }, 0, {}, null],
    [
      'succeeds an hour before a midnight start',
      { from: MIDNIGHT, to: MIDNIGHT + 4 },
      MIDNIGHT - 1,
      {},
      null,
    ],
    ['fails days before the event', { from: 48, to: 52 }, 0, {}, 'this event has not begun'],
    ['succeeds during the event', { from: -2, to: 2 }, 0, {}, null],
    ['succeeds when sent after the event', { from: -8, to: -4 }, -5, {}, null],
    ['fails after the end', { from: -8, to: -4 }, -3, {}, 'this event is over'],
    [
      'fails when sent over a day later',
      { from: -30, to: 2 },
      -25,
      {},
      'this Touch Down is more than a day old',
    ],
    ['succeeds near the venue', { from: -2, to: 2 }, 0, { lat: -26.22, lon: 28.0473 }, null],
    [
      'fails in another city',
      { from: -2, to: 2 },
      0,
      { lat: -33.92, lon: 18.42 },
      'you need to be at the venue to Touch Down',
    ],
  ])('%s', async (_, { from, to }, tapped, position, reason) => {
    const [start, end] = [local(Date.now() + from * HOUR), local(Date.now() + to * HOUR)];
    const party = await post(
      {
        event_date: start.day,
        event_time: start.time,
        end_date: end.day,
        end_time: end.time,
        ...JOBURG,
      },
      cohost,
    );
    const { error } = await anna.client.from('live_checkins').insert({
      event_id: party,
      user_id: anna.id,
      checked_in_at: new Date(Date.now() + tapped * HOUR).toISOString(),
      ...position,
    });
    expect(error?.message ?? null).toBe(reason && `permission denied: ${reason}`);
  });

  test('ends the previous one, even if that one arrives later', async () => {
    const guest = await backend.person('pubcrawler');
    const places = [0, 1, 2].map(() => post({ event_date: daysAhead(0), event_time: '00:00' }, cohost));
    const [first, second, third] = await Promise.all(places);
    const arrive = (event_id: string, minutesAgo: number) =>
      done(
        guest.client.from('live_checkins').insert({
          event_id,
          user_id: guest.id,
          checked_in_at: new Date(Date.now() - minutesAgo * 60_000).toISOString(),
          expires_at: new Date(Date.now() + 4 * HOUR).toISOString(),
        }),
      );
    const here = () => Promise.all([first, second, third].map(async (id) => (await stored(id)).here_count));
    await arrive(first, 3);
    await arrive(third, 1);
    expect(await here()).toEqual([0, 0, 1]);
    await arrive(second, 2);
    expect(await here()).toEqual([0, 0, 1]);
    await done(
      guest.client.rpc('check_in_live', { p_event_id: first, p_user_id: guest.id, p_lat: null, p_lon: null }),
    );
    expect(await here()).toEqual([1, 0, 0]);
    await backend.sql('delete from events where id = any ($1)', [[first, second, third]]);
  });
});

describe('a secret headliner', () => {
  test('stays hidden until enough users are going, then stays visible', async () => {
    const party = await post({ secret_act: 'The Big Name', secret_reveal_threshold: 2 });
    const visible = async () =>
      (await done(ben.client.from('events').select('secret_act').eq('id', party).single())).secret_act;
    await going(anna, party);
    expect(await visible()).toBe('▓▓▓▓▓▓');
    // A form sends the hidden name back unchanged, and RLS refuses a stranger's upsert.
    await done(
      organiser.client.from('events').update({ secret_act: '▓▓▓▓▓▓', city: 'Durban' }).eq('id', party),
    );
    await ben.client
      .from('events')
      .upsert({ id: party, title: 'x', secret_act: 'Nobody' }, { ignoreDuplicates: true });
    await going(ben, party);
    expect(await visible()).toBe('The Big Name');
    await done(ben.client.rpc('remove_rsvp', { p_event_id: party, p_user_id: ben.id }));
    expect(await visible()).toBe('The Big Name');
  });

  test("an upsert can't overwrite the hidden name with its placeholder", async () => {
    const id = await post({ secret_reveal_threshold: 1 });
    const send = (secret_act: string, who = organiser) =>
      who.client
        .from('events')
        .upsert({ id, title: 'Party', secret_act }, { ignoreDuplicates: who !== organiser });
    await send('Nobody', ben);
    for (const secret of ['The Late Name', '▓▓▓▓▓▓']) {
      expect((await send(secret)).error).toBeNull();
      expect(await stored(id)).toMatchObject({ secret_act: '▓▓▓▓▓▓' });
    }
    await going(anna, id);
    expect(await stored(id)).toMatchObject({ secret_act: 'The Late Name' });
  });
});

describe('capacity', () => {
  let crowd: Person[];
  beforeAll(async () => {
    crowd = await Promise.all([...Array(20)].map((_, index) => backend.person(`crowd_${index}`)));
  });

  test.each([
    ['an event', { capacity: 3, max_attendees: 0 }, undefined, 3, 'this event is full'],
    ['a tier', { rsvp_tiers: [{ id: 'vip', name: 'VIP', capacity: 2 }] }, 'vip', 2, 'this tier is full'],
  ])('never assigns the last spots of %s twice', async (_, limits, tier, places, refusal) => {
    const small = await post(limits);
    const answers = await Promise.all(
      crowd.map(({ client, id }) =>
        client
          .from('event_rsvps')
          .upsert(
            { event_id: small, user_id: id, status: 'going', tier_id: tier },
            { onConflict: 'event_id,user_id' },
          ),
      ),
    );
    const refused = answers.filter(({ error }) => error);
    expect(refused).toHaveLength(crowd.length - places);
    for (const { error } of refused) expect(error!.message).toBe(`permission denied: ${refusal}`);
    expect(await stored(small)).toMatchObject({ going: places, rsvp_count: places });

    // Repeating an RSVP keeps the spot; withdrawing it frees the spot.
    const [winner, loser] = [answers.findIndex((a) => !a.error), answers.findIndex((a) => a.error)].map(
      (at) => crowd[at]!,
    );
    const answer = (who: Person) =>
      who.client
        .from('event_rsvps')
        .upsert(
          { event_id: small, user_id: who.id, status: 'going', tier_id: tier },
          { onConflict: 'event_id,user_id' },
        );
    expect((await answer(winner!)).error).toBeNull();
    await done(winner!.client.from('event_rsvps').delete().eq('event_id', small));
    expect((await answer(loser!)).error).toBeNull();
    expect(await stored(small)).toMatchObject({ going: places, rsvp_count: places });
  });

  test('accepts simultaneous RSVPs of one user through all functions', async () => {
    const party = await post({ rsvp_tiers: [{ id: 'vip' }] });
    const pair = { event_id: party, user_id: anna.id };
    const named = { p_event_id: party, p_user_id: anna.id };
    const answers = () => anna.client.from('event_rsvps');
    const requests = [
      () => answers().upsert({ ...pair, status: 'going' }, { onConflict: 'event_id,user_id' }),
      () => answers().update({ status: 'maybe' }).match(pair),
      () => anna.client.rpc('upsert_rsvp_tier', { ...named, p_tier_id: 'vip' }),
      () => answers().delete().match(pair),
    ];
    const calls = [...Array(60)].map((_, index) => requests[index % requests.length]!());
    expect((await Promise.all(calls)).flatMap(({ error }) => error?.message ?? [])).toEqual([]);
    const [{ total }] = await backend.sql(
      `select count(*)::int as total from event_rsvps where event_id = $1 and status = 'going'`,
      [party],
    );
    expect(await stored(party)).toMatchObject({ going: total });

    const taps = [...Array(60)].map((_, index) =>
      anna.client.rpc('upsert_event_reaction', { ...named, p_key: ['fire', 'heart', 'hype'][index % 3] }),
    );
    expect((await Promise.all(taps)).flatMap(({ error }) => error?.message ?? [])).toEqual([]);
    expect(await stored(party)).toMatchObject({ reaction_count: 1 });
  });

  test('rejects unknown tiers, but accepts a returning guest of a deleted one', async () => {
    const dinner = await post({ rsvp_tiers: [{ id: 'table', capacity: 4 }] });
    const book = (tier: string) =>
      anna.client.rpc('upsert_rsvp_tier', { p_event_id: dinner, p_user_id: anna.id, p_tier_id: tier });
    expect((await book('balcony')).error?.message).toContain('permission denied');
    await done(book('table'));
    await done(anna.client.from('event_rsvps').update({ status: 'not_going' }).eq('event_id', dinner));
    await done(organiser.client.from('events').update({ rsvp_tiers: null }).eq('id', dinner));
    expect(await going(anna, dinner)).toMatchObject({ status: 'going', tier_id: null });
  });

  test("lists tonight's ticket even with a hundred later ones", async () => {
    const regular = await backend.person('every_night');
    const tonight = await post({ event_date: daysAhead(0) });
    await backend.sql(
      `with later as (
         insert into events (author_id, title, event_date)
         select $1, 'Later', app.today() + n from generate_series(1, 100) n returning id)
       insert into event_rsvps (event_id, user_id, status) select id, $2::uuid, 'going' from later union select $3::uuid, $2::uuid, 'going'`,
      [organiser.id, regular.id, tonight],
    );
    const tickets = await done(regular.client.rpc('own_tickets'));
    expect(tickets.map(({ event_id }: { event_id: string }) => event_id)).toContain(tonight);
  });

  test('a guest who returns after declining gets the default tier', async () => {
    const dinner = await post({ price: '180', rsvp_tiers: [{ id: 'table', price: 3200 }] });
    const answer = async (status: string) =>
      (
        await done(
          anna.client
            .from('event_rsvps')
            .upsert({ event_id: dinner, user_id: anna.id, status }, { onConflict: 'event_id,user_id' })
            .select('tier_id')
            .single(),
        )
      ).tier_id;
    await done(
      anna.client.rpc('upsert_rsvp_tier', { p_event_id: dinner, p_user_id: anna.id, p_tier_id: 'table' }),
    );
    expect([await answer('maybe'), await answer('going')]).toEqual(['table', 'table']);
    expect([await answer('not_going'), await answer('going')]).toEqual([null, null]);
  });

  describe('the waitlist', () => {
    const IN_LINE_ALREADY = { onConflict: 'event_id,user_id', ignoreDuplicates: true };
    const wait = (who: Person, id: string, tier_id: string | null = null) =>
      done(who.client.from('event_waitlist').insert({ event_id: id, user_id: who.id, tier_id }));
    const book = (who: Person, id: string, tier: string) =>
      done(who.client.rpc('upsert_rsvp_tier', { p_event_id: id, p_user_id: who.id, p_tier_id: tier }));
    const leave = (who: Person, id: string) =>
      done(who.client.from('event_rsvps').update({ status: 'not_going' }).eq('event_id', id));
    const told = async (id: string) =>
      (
        await backend.sql(
          `select recipient_id from notifications where event_id = $1 and type = 'waitlist' order by created_at, recipient_id`,
          [id],
        )
      ).map((row) => crowd.findIndex((who) => who.id === row.recipient_id));

    test.each([[true], [false]])(
      'ends with a notification when its tier is removed, with holders: %s',
      async (isHeld) => {
        const [a, b] = crowd as [Person, Person];
        const tiers = [{ id: 'vip', name: 'VIP', capacity: 1 }, { id: 'floor' }];
        const id = await post({ rsvp_tiers: tiers });
        await book(a, id, 'vip');
        await wait(b, id, 'vip');
        if (!isHeld) await backend.sql('delete from event_rsvps where event_id = $1', [id]);
        const change = (columns: object) =>
          done(organiser.client.from('events').update(columns).eq('id', id));
        await change({ rsvp_tiers: tiers.slice(1) });
        await change({ rsvp_tiers: [{ id: 'floor', capacity: 9 }] });
        const titles = () => backend.sql('select title from notifications where event_id = $1', [id]);
        expect(await titles()).toEqual([{ title: 'Your waitlist has ended' }]);
        await change({ rsvp_tiers: [{ ...tiers[0], capacity: 2 }, { id: 'floor' }] });
        expect(await titles()).toEqual([{ title: 'A spot opened up 🎟️' }]);
      },
    );

    test('sends no further notifications when a tier is closed and reopened repeatedly', async () => {
      const [a, b] = crowd as [Person, Person];
      const tiers = [{ id: 'vip', capacity: 1 }, { id: 'floor' }];
      const id = await post({ rsvp_tiers: tiers });
      await book(a, id, 'vip');
      await wait(b, id, 'vip');
      const close = async (sold_out: boolean) => {
        const rsvp_tiers = [{ ...tiers[0], sold_out }, tiers[1]];
        await done(organiser.client.from('events').update({ rsvp_tiers }).eq('id', id));
        return (await told(id)).length;
      };
      expect([await close(true), await close(false)]).toEqual([1, 0]);
      for (let again = 0; again < 10; again++) {
        await close(true);
        await close(false);
      }
      expect(await close(true)).toBe(0);
      await done(
        organiser.client
          .from('events')
          .update({ rsvp_tiers: [{ id: 'vip', capacity: 2 }] })
          .eq('id', id),
      );
      expect(
        await backend.sql('select title, is_silent from notifications where event_id = $1', [id]),
      ).toEqual([{ title: 'A spot opened up 🎟️', is_silent: true }]);
    });

    test('removes users who decline', async () => {
      const [a, b, c] = crowd as [Person, Person, Person];
      const id = await post({ capacity: 1 });
      await going(a, id);
      await wait(b, id);
      await wait(c, id);
      const stay = () =>
        done(
          b.client
            .from('event_rsvps')
            .upsert({ event_id: id, user_id: b.id, status: 'not_going' }, { onConflict: 'event_id,user_id' }),
        );
      await stay();
      await leave(a, id);
      expect(await told(id)).toEqual([2]);
      // Repeating the request after a lost response doesn't remove a waitlist entry created in the meantime.
      await wait(b, id);
      await stay();
      expect(await backend.sql('select from event_waitlist where event_id = $1', [id])).toHaveLength(2);
    });

    test('notifies the next user of a free spot once', async () => {
      const [a, b, c, d] = crowd as [Person, Person, Person, Person];
      const id = await post({ capacity: 2 });
      await going(a, id);
      await going(b, id);
      await wait(c, id);
      await wait(d, id);
      expect(await told(id)).toEqual([]);
      await leave(a, id);
      await leave(a, id);
      expect(await told(id)).toEqual([2]);
      // The second free spot is offered to the next in line.
      await done(organiser.client.from('events').update({ capacity: 3 }).eq('id', id));
      expect(await told(id)).toEqual([2, 3]);
      const titles = 'select distinct title from notifications where event_id = $1';
      expect(await backend.sql(titles, [id])).toEqual([{ title: 'A spot opened up 🎟️' }]);
      // Taking the spot removes the waitlist entry. An unsuccessful user keeps their position.
      await going(c, id);
      await going(a, id);
      const line = 'select user_id, told_at from event_waitlist where event_id = $1';
      expect(await backend.sql(line, [id])).toEqual([{ user_id: d.id, told_at: null }]);
      await backend.sql('update notifications set read = true where event_id = $1', [id]);
      await leave(b, id);
      expect(await told(id)).toEqual([2, 3, 3]);
      // A notification seen only on the lock screen is still unread.
      await going(b, id);
      await backend.sql(
        `update notifications set created_at = created_at - interval '11 minutes' where event_id = $1`,
        [id],
      );
      await leave(b, id);
      expect(await told(id)).toEqual([2, 3, 3, 3]);
    });

    test('keeps an offered spot from a user who repeatedly withdraws and returns', async () => {
      const [a, b, c, d] = crowd as [Person, Person, Person, Person];
      const id = await post({ capacity: 1 });
      await going(a, id);
      await wait(b, id);
      const back = () =>
        a.client
          .rpc('upsert_rsvp', { p_event_id: id, p_user_id: a.id, p_status: 'going' })
          .then(({ error }) => error?.message);
      // Withdrawing in two steps, over "maybe", frees only one spot.
      const maybeNot = async (who: Person, p_event_id: string) => {
        await done(who.client.rpc('upsert_rsvp', { p_event_id, p_user_id: who.id, p_status: 'maybe' }));
        await leave(who, p_event_id);
      };
      const left = 'permission denied: you gave up your place, and it was offered to the waitlist';
      for (const [giveBack, answer] of [
        [maybeNot, undefined],
        [leave, undefined],
        [leave, left],
      ] as const) {
        await giveBack(a, id);
        await backend.sql(
          `update notifications set created_at = created_at - interval '11 minutes' where event_id = $1`,
          [id],
        );
        expect(await back()).toBe(answer);
      }
      expect(await told(id)).toEqual([1, 1, 1]);
      // Other users may take the spot first, and a spot that wasn't offered to the waitlist is open to
      // everyone.
      await going(c, id);
      await done(organiser.client.from('events').update({ capacity: 3 }).eq('id', id));
      expect(await back()).toBeUndefined();
      // A user isn't offered a spot that they would be refused.
      await leave(a, id);
      await wait(a, id);
      await backend.runJobs();
      await going(d, id);
      expect(await back()).toBeUndefined();
    });

    test("skips users who have left the app or can't attend", async () => {
      const [a, b, c, d, young] = crowd as [Person, Person, Person, Person, Person];
      const id = await post({ capacity: 1 });
      await going(a, id);
      for (const who of [b, c, young, d]) await wait(who, id);
      await backend.sql('update profiles set birth_date = $2 where id = $1', [young.id, daysAhead(-6000)]);
      await backend.sql('update events set min_age = 18 where id = $1', [id]);
      await backend.insert('user_blocks', { blocker_id: organiser.id, blocked_id: b.id });
      await backend.sql('update profiles set deleted_at = now() where id = $1', [c.id]);
      await leave(a, id);
      expect(await told(id)).toEqual([3]);
      await backend.sql('delete from user_blocks where blocked_id = $1', [b.id]);
      await backend.sql('update profiles set deleted_at = null where id = $1', [c.id]);
      // A user who leaves the app while holding an offer doesn't block the waitlist either.
      await backend.sql('update profiles set deleted_at = now() where id = $1', [d.id]);
      await backend.runJobs();
      expect(await told(id)).toEqual([3, 1]);
      await backend.sql('update profiles set deleted_at = null where id = $1', [d.id]);
      await backend.sql('update profiles set birth_date = null where id = $1', [young.id]);
    });

    test('exists per tier and moves on after an hour without an answer', async () => {
      const [a, b, c, d] = crowd as [Person, Person, Person, Person];
      const id = await post({
        // also on the fourth day of a festival
        event_date: daysAhead(-3),
        end_date: daysAhead(3),
        rsvp_tiers: [
          { id: 'table', name: 'Table', capacity: 1 },
          { id: 'vip', name: 'VIP', capacity: 1 },
        ],
      });
      await book(a, id, 'table');
      await book(b, id, 'vip');
      await wait(c, id, 'table');
      await wait(d, id, 'table');
      await leave(b, id);
      expect(await told(id)).toEqual([]);
      await book(a, id, 'vip');
      expect(await told(id)).toEqual([2]);
      await backend.runJobs();
      expect(await told(id)).toEqual([2]);
      await backend.sql(`update event_waitlist set told_at = told_at - interval '61 minutes'`);
      await backend.runJobs();
      expect(await told(id)).toEqual([2, 3]);
      expect(await done(d.client.rpc('event_places', { p_event_id: id }))).toEqual({
        taken: { vip: 1 },
        waiting: { table: 2 },
        own_tier: null,
        own_line: 'table',
      });
    });

    test('wakes only one user at night about a spot for the next day', async () => {
      const [a, b, c] = crowd as [Person, Person, Person];
      const id = await post({ event_date: daysAhead(1), capacity: 1 });
      await going(a, id);
      for (const who of [b, c]) await wait(who, id);
      await leave(a, id);
      await backend.sql(`update event_waitlist set told_at = told_at - interval '61 minutes'`);
      const [{ kept }] = await backend.sql(`select pg_get_functiondef('app.local_time'::regproc) as kept`);
      const toldAt = async (hour: string) => {
        await backend.sql(`create or replace function app.local_time(p_at timestamptz default now()) returns timestamp
          language sql stable return current_date + time '${hour}' + (p_at - now())`);
        await backend.sql('select app.offer_places($1)', [id]);
        return told(id);
      };
      try {
        expect([await toldAt('02:00'), await toldAt('08:59'), await toldAt('09:01')]).toEqual([
          [1],
          [1],
          [1, 2],
        ]);
      } finally {
        await backend.sql(kept);
      }
    });

    test('ignores late withdrawals from morning events', async () => {
      const [a, b] = crowd as [Person, Person];
      const [{ kept }] = await backend.sql(`select pg_get_functiondef('app.event_end'::regproc) as kept`);
      const received: number[][] = [];
      try {
        for (const event_time of ['08:00', '13:00', '20:00']) {
          const id = await post({ event_date: daysAhead(-1), event_time, capacity: 1 });
          // Pretends that the event hasn't ended yet.
          await backend.sql(`create or replace function app.event_end(p_event events) returns timestamptz
            language plpgsql stable as $$ begin return now() + interval '1 hour'; end $$`);
          await going(a, id);
          await wait(b, id);
          await leave(a, id);
          received.push(await told(id));
        }
      } finally {
        await backend.sql(kept);
      }
      expect(received).toEqual([[], [1], [1]]);
    });

    test('offers better tiers to guests, and leaves their old spots to others', async () => {
      const [a, b, c, d] = crowd as [Person, Person, Person, Person];
      const table = { id: 'table', name: 'Table', capacity: 1 };
      const id = await post({ capacity: 3, rsvp_tiers: [table, { id: 'floor', name: 'Floor' }] });
      await book(a, id, 'table');
      await book(b, id, 'floor');
      await wait(b, id, 'table');
      await book(c, id, 'floor');
      await wait(d, id, 'table');
      await backend.sql('update events set capacity = 2 where id = $1', [id]);
      await book(a, id, 'floor');
      expect(await told(id)).toEqual([1]);
      await backend.sql('update events set capacity = 4 where id = $1', [id]);
      await wait(crowd[4]!, id);
      await backend.runJobs();
      expect(await told(id)).toEqual([1, 4]);
      await book(b, id, 'table');
      expect(await told(id)).toEqual([1, 4]);
    });

    test('offers a better tier while another spot is reserved', async () => {
      const [a, b, c, d] = crowd as [Person, Person, Person, Person];
      const id = await post({ capacity: 2, rsvp_tiers: [{ id: 'table', capacity: 1 }, { id: 'floor' }] });
      await book(a, id, 'table');
      await book(b, id, 'floor');
      for (const who of [c, d]) await wait(who, id);
      await wait(b, id, 'table');
      await leave(a, id);
      expect((await told(id)).sort()).toEqual([1, 2]);
      await backend.runJobs();
      await book(b, id, 'table');
      expect(await told(id)).toHaveLength(2);
    });

    test('a spot offered only to a current guest is free for everyone', async () => {
      const [a, b] = crowd as [Person, Person];
      const id = await post({ capacity: 2, rsvp_tiers: [{ id: 'table', capacity: 1 }, { id: 'floor' }] });
      await book(a, id, 'table');
      await book(b, id, 'floor');
      await wait(b, id, 'table');
      for (let change = 0; change < 4; change++) {
        await leave(a, id);
        await book(a, id, 'floor');
      }
      expect(await told(id)).toEqual([1]);
    });

    test('handles simultaneous RSVPs, withdrawals and entries without deadlocks', async () => {
      const id = await post({ capacity: 5, rsvp_tiers: [{ id: 'table', name: 'Table', capacity: 2 }] });
      const requests = [
        (who: Person) => who.client.rpc('upsert_rsvp_tier', { ...named(who), p_tier_id: 'table' }),
        (who: Person) =>
          who.client.from('event_waitlist').upsert({ event_id: id, user_id: who.id }, IN_LINE_ALREADY),
        (who: Person) => who.client.rpc('upsert_rsvp', { ...named(who), p_status: 'going' }),
        (who: Person) => who.client.from('event_waitlist').delete().eq('event_id', id),
        (who: Person) => who.client.from('event_rsvps').delete().eq('event_id', id),
      ];
      const named = (who: Person) => ({ p_event_id: id, p_user_id: who.id });
      const calls = [...Array(200)].map((_, index) =>
        requests[(index * 7 + Math.floor(index / 20)) % 5]!(crowd[index % 20]!),
      );
      const refusals = (await Promise.all(calls)).flatMap(({ error }) => error?.message ?? []);
      expect(
        refusals.filter((why) => !/(this (event|tier) is full|have that place already)$/.test(why)),
      ).toEqual([]);
      const [{ total }] = await backend.sql(
        `select count(*)::int as total from event_rsvps where event_id = $1 and status = 'going'`,
        [id],
      );
      expect(await stored(id)).toMatchObject({ going: total });
      expect(total).toBeLessThanOrEqual(5);
    });

    test("can't be reordered or notified by users", async () => {
      const [a, b, c] = crowd as [Person, Person, Person];
      const id = await post({ capacity: 1 });
      await going(a, id);
      await wait(b, id);
      await wait(c, id);
      const first = '2020-01-01T00:00:00Z';
      await c.client
        .from('event_waitlist')
        .update({ joined_at: first, told_at: first, tier_id: 'vip' })
        .eq('event_id', id);
      const [row] = await backend.sql('select * from event_waitlist where user_id = $1 and event_id = $2', [
        c.id,
        id,
      ]);
      expect(row).toMatchObject({ told_at: null, tier_id: null });
      expect(row.joined_at.getFullYear()).toBeGreaterThan(2020);
      const forged = { p_type: 'waitlist', p_subject_id: id, p_chosen: [b.id] };
      expect(await done(organiser.client.rpc('send_notification', forged))).toBe(0);
      const other = b.client.from('event_waitlist').insert({ event_id: id, user_id: a.id });
      expect((await other).error?.code).toBe('42501');
      await leave(a, id);
      expect(await told(id)).toEqual([1]);
    });
  });

  test("rejects users who couldn't take the spot", async () => {
    const [guest] = crowd as [Person];
    const join = async (who: Person, row: Record<string, unknown>) =>
      (await who.client.from('event_waitlist').insert({ event_id: await post({ capacity: 1, ...row }) }))
        .error?.message;
    expect(await join(organiser, {})).toMatch(/organisers do not answer/);
    expect(await join(guest, { event_date: '2020-01-01', event_time: '20:00' })).toMatch(/is over/);
    expect(await join(guest, { status: 'cancelled' })).toMatch(/was cancelled/);
    expect(await join(guest, {})).toBeUndefined();
  });

  test('rejects guests who already have the spot', async () => {
    const [guest] = crowd as [Person];
    const event_id = await post({ rsvp_tiers: [{ id: 'vip' }, { id: 'floor' }] });
    const book = (p_tier_id: string) =>
      done(guest.client.rpc('upsert_rsvp_tier', { p_event_id: event_id, p_user_id: guest.id, p_tier_id }));
    const join = async (tier_id: string | null) =>
      (await guest.client.from('event_waitlist').insert({ event_id, tier_id })).error?.message;
    await going(guest, event_id);
    expect(await join(null)).toMatch(/have that place already/);
    expect(await join('vip')).toBeUndefined();
    await book('floor');
    for (const line of [null, 'floor']) expect(await join(line)).toMatch(/have that place already/);
  });

  test('moves users who leave and rejoin to the end', async () => {
    const [first, second] = crowd as [Person, Person];
    const join = (who: Person) =>
      done(
        who.client
          .from('event_waitlist')
          .upsert(
            { event_id: event, user_id: who.id, joined_at: '2020-01-01' },
            { onConflict: 'event_id,user_id', ignoreDuplicates: true },
          ),
      );
    await join(first);
    await join(second);
    await join(first);
    const queue = async () =>
      (
        await done(
          organiser.client
            .from('event_waitlist')
            .select('user_id')
            .eq('event_id', event)
            .is('left_at', null)
            .order('joined_at'),
        )
      ).map((row: { user_id: string }) => row.user_id);
    expect(await queue()).toEqual([first.id, second.id]);
    await done(
      first.client.from('event_waitlist').update({ left_at: new Date().toISOString() }).eq('event_id', event),
    );
    await join(first);
    expect(await queue()).toEqual([second.id, first.id]);
  });
});

describe('location privacy', () => {
  let night: string;
  beforeAll(async () => {
    night = await post({ event_date: daysAhead(0), lat: -26.2, lon: 28.04 });
    for (const who of [anna, ghost, star]) {
      await done(
        who.client
          .from('live_checkins')
          .insert({ event_id: night, user_id: who.id, lat: -26.20456, lon: 28.04321 }),
      );
      await going(who, night);
    }
  });

  test('shows hidden users only to themselves, but counts them', async () => {
    const seenBy = async (who: { client: Person['client'] }, table: string) =>
      (await done(who.client.from(table).select('user_id').eq('event_id', night)))
        .map((r: { user_id: string }) => r.user_id)
        .sort();
    expect(await seenBy(ben, 'live_checkins')).toEqual([]);
    expect(await seenBy(organiser, 'live_checkins')).toEqual([anna.id]);
    expect(await seenBy(ben, 'event_rsvps')).toEqual([]);
    expect(await seenBy(ghost, 'live_checkins')).toEqual([ghost.id]);
    expect(await seenBy(organiser, 'event_rsvps')).toEqual([anna.id, ghost.id, star.id].sort());
    const told = await Promise.all(
      [organiser.client, backend.guest()].map((db) => done(db.rpc('event_counts', { p_event_id: night }))),
    );
    expect(told.map((counts) => 'rating' in counts)).toEqual([true, false]);
    expect(told[1]).toMatchObject({
      here: 3,
      touchdowns: 3,
      going: 3,
    });
    expect(await stored(night)).toMatchObject({ here_count: 3, touchdown_count: 3, going: 3 });
  });

  test('counts performers with an RSVP separately for the team', async () => {
    const party = await post({ price: '80' });
    await going(anna, party);
    await going(star, party);
    // The star is on the line-up twice; Ben is on it but not going.
    for (const [who, role] of [
      [star, 'dj'],
      [star, 'host'],
      [ben, 'dj'],
    ] as const)
      await backend.insert('event_guests', { event_id: party, user_id: who.id, role });
    const told = await Promise.all(
      [organiser.client, anna.client].map((db) => done(db.rpc('event_counts', { p_event_id: party }))),
    );
    expect(told.map((counts) => [counts.going, counts.acts])).toEqual([
      [2, 1],
      [2, undefined],
    ]);
  });

  test('counts an expired Touch Down as a visit, not as presence', async () => {
    const event = await post({ event_date: daysAhead(0) });
    const early = await backend.person('early');
    await backend.sql(
      `insert into live_checkins (event_id, user_id, checked_in_at) values ($1, $2, now() - interval '4 hours')`,
      [event, early.id],
    );
    const counts = await done(backend.guest().rpc('event_counts', { p_event_id: event }));
    expect(counts).toMatchObject({ here: 0, touchdowns: 1 });
    expect(await stored(event)).toMatchObject({ here_count: 0, touchdown_count: 1 });
  });

  test('counts a guest once by ticket scan, Touch Down or both', async () => {
    const [full, next, third] = await Promise.all(
      [0, 1, 2].map(() => post({ event_date: daysAhead(0), event_time: '00:00' }, cohost)),
    );
    const guests = await Promise.all(
      ['by_door', 'by_both', 'by_app', 'scanned_on', 'hides_later'].map((name) => backend.person(name)),
    );
    const [door, both, app, moves, hides] = guests;
    const scan = (who: Person, event_id: string) =>
      backend.insert('event_checkins', { event_id, user_id: who.id });
    const touchDown = (who: Person, event_id: string) =>
      done(who.client.from('live_checkins').insert({ event_id }));
    const here = () => Promise.all([full, next, third].map(async (id) => (await stored(id)).here_count));
    const afterJobs = async () => {
      await backend.runJobs();
      return here();
    };

    for (const who of [door, both, moves, hides]) await going(who, full);
    await going(moves, third);
    // A ticket scan doesn't wait for a lock on the event's row.
    let isBusy = true;
    const busy = backend
      .sql(`begin; select from events where id = '${full}' for no key update; select pg_sleep(1); commit`)
      .then(() => (isBusy = false));
    await backend.sql('select pg_sleep(0.2)');
    for (const who of [door, both, moves, hides]) await scan(who, full);
    expect(isBusy).toBe(true);
    await busy;
    expect(await afterJobs()).toEqual([4, 0, 0]);
    for (const who of [both, app, hides]) await touchDown(who, full);
    expect(await here()).toEqual([5, 0, 0]);
    expect(await afterJobs()).toEqual([5, 0, 0]);
    expect(await done(backend.guest().rpc('event_counts', { p_event_id: full }))).toMatchObject({ here: 5 });

    // Disappearing doesn't change the count, neither at once nor when the Touch Down would have expired.
    await done(hides.client.rpc('panic_disappear'));
    expect(await afterJobs()).toEqual([5, 0, 0]);
    await backend.sql('update app.anonymous_departures set until = now() where event_id = $1', [full]);
    expect(await afterJobs()).toEqual([5, 0, 0]);
    // A new Touch Down elsewhere doesn't lower the count where a hidden user was checked in.
    await touchDown(hides, next);
    await touchDown(both, next);
    await scan(moves, third);
    expect(await here()).toEqual([5, 2, 0]);
    expect(await afterJobs()).toEqual([5, 2, 1]);
    await touchDown(app, next);
    expect(await here()).toEqual([4, 3, 1]);

    // The count drops to 0 when the event is postponed and when the visits are older than six hours.
    await backend.sql('update events set event_date = event_date + 2 where id = $1', [third]);
    expect(await here()).toEqual([4, 3, 0]);
    await backend.sql('update events set event_date = event_date - 2 where id = $1', [third]);
    expect(await here()).toEqual([4, 3, 1]);
    await backend.sql(
      `update event_checkins set checked_in_at = now() - interval '7 hours' where event_id = $1`,
      [third],
    );
    expect(await afterJobs()).toEqual([4, 3, 0]);
    await backend.sql('delete from events where id = any ($1)', [[full, next, third]]);
  });

  test("shows yesterday's attendees only to users who were there", async () => {
    const last = await post({}, cohost);
    const pal = await backend.person('pal');
    for (const who of [anna, pal])
      await backend.sql(
        `insert into live_checkins (event_id, user_id, checked_in_at) values ($1, $2, now() - interval '25 hours')`,
        [last, who.id],
      );
    for (const who of [anna, pal]) {
      await backend.insert('event_rsvps', { event_id: last, user_id: who.id, status: 'going' });
      await backend.insert('event_checkins', { event_id: last, user_id: who.id });
    }
    await backend.sql('alter table event_checkins disable trigger t90_check_admission');
    await backend.sql(
      `update event_checkins set created_at = now() - interval '25 hours' where event_id = $1`,
      [last],
    );
    await backend.sql('alter table event_checkins enable trigger t90_check_admission');
    for (const table of ['live_checkins', 'event_checkins']) {
      const read = async (who: Person) =>
        (await done(who.client.from(table).select('user_id').eq('event_id', last))).map(
          (row: any) => row.user_id,
        );
      expect([table, await read(pal), await read(ben)]).toEqual([table, [pal.id], []]);
    }
    expect(
      (await done(pal.client.rpc('get_crossed_paths', { p_user_id: pal.id }))).map((row: any) => row.user_id),
    ).toContain(anna.id);
    expect(await done(cohost.client.rpc('get_crossed_paths', { p_user_id: cohost.id }))).toEqual([]);
    const counts = async (client: Person['client']) =>
      (await done(client.rpc('profile_counts', { p_user_id: anna.id }))).touchdowns;
    expect([(await counts(cohost.client)) > 1, await counts(backend.guest())]).toEqual([true, 0]);
  });

  test('RSVPs, admissions, stamps, likes and reactions keep their identity mode', async () => {
    const shy = await backend.person('shy');
    await befriend(ben, shy);
    const mode = (identity_mode: string) =>
      backend.sql('update profiles set identity_mode = $1 where id = $2', [identity_mode, shy.id]);
    const party = await post({ event_date: daysAhead(0), event_time: '00:00' }, cohost);
    await mode('ghost');
    await going(shy, party);
    expect((await done(letIn(cohost, shy.username, party))).admission_id).toBeTruthy();
    // The phone doesn't know the new identity mode yet.
    const late = { event_id: party, user_id: shy.id, identity_mode: 'public' };
    await done(shy.client.from('live_checkins').insert(late));
    const args = { p_event_id: party, p_user_id: shy.id };
    await done(shy.client.rpc('increment_vibe_count', args));
    await done(shy.client.rpc('upsert_event_reaction', { ...args, p_key: 'fire' }));
    const poster = await post({}, cohost);
    await done(shy.client.from('media_likes').insert({ media_url: 'poster', event_id: poster }));
    await mode('public');
    const named = [
      (await done(ben.client.rpc('event_reactors', { p_event_id: party }))).length,
      (await done(ben.client.rpc('crew_activity', { p_kinds: ['vibe'] }))).filter(
        ({ actor }: any) => actor.id === shy.id,
      ).length,
      JSON.stringify(await done(cohost.client.rpc('host_activity', { p_kind: 'vibe' }))).includes(shy.id),
      ...(await Promise.all(
        [party, poster].map(async (p_event_id) =>
          JSON.stringify(
            await done(cohost.client.rpc('poster_insights', { p_event_id, p_with_people: true })),
          ).includes(shy.id),
        ),
      )),
    ];
    expect(named).toEqual([0, 0, false, false, false]);
    expect(await done(shy.client.rpc('event_reactors', { p_event_id: party }))).toHaveLength(1);
    for (const table of ['event_rsvps', 'event_checkins', 'live_checkins'])
      expect([table, await done(ben.client.from(table).select('id').eq('user_id', shy.id))]).toEqual([
        table,
        [],
      ]);
    const listed = await done(ben.client.rpc('event_attendees', { p_event_id: party }));
    expect(listed).toMatchObject([{ profiles: { identity_mode: 'ghost' } }]);
    // A changed RSVP uses the current, public mode.
    await done(shy.client.from('event_rsvps').update({ status: 'maybe' }).eq('event_id', party));
    expect(await done(ben.client.from('event_rsvps').select('status').eq('user_id', shy.id))).toEqual([
      { status: 'maybe' },
    ]);
  });

  test('likes and reactions count hidden users without naming them', async () => {
    const party = await post({}, cohost);
    for (const { client, id } of [anna, ghost, star]) {
      const mine = { p_event_id: party, p_user_id: id };
      await done(client.rpc('increment_vibe_count', mine));
      await done(client.rpc('upsert_event_reaction', { ...mine, p_key: 'fire' }));
      await done(client.from('media_likes').insert({ media_url: party, user_id: id }));
    }
    for (const client of [ben.client, organiser.client]) {
      expect(await done(client.rpc('event_reactors', { p_event_id: party }))).toMatchObject([
        { user_id: anna.id },
      ]);
      for (const table of ['event_vibes', 'event_reactions'])
        expect(await done(client.from(table).select('user_id').eq('event_id', party))).toEqual([]);
    }
    expect(await done(ben.client.from('media_likes').select('user_id'))).toEqual([]);
    expect(await stored(party)).toMatchObject({ vibe_count: 3, reaction_count: 3 });
    expect(await done(ghost.client.rpc('media_like_counts', { p_urls: [party, 'unliked'] }))).toEqual([
      { media_url: party, total: 3, mine: true },
    ]);
  });

  test('realtime omits hidden Touch Downs', async () => {
    const party = await post({ event_date: daysAhead(0) });
    const received: string[] = [];
    const channel = ben.client
      .channel(`checkins_${party}`)
      .on(
        'postgres_changes',
        { event: 'INSERT', schema: 'public', table: 'live_checkins', filter: `event_id=eq.${party}` },
        (change) => received.push(change.new.user_id),
      );
    await new Promise((resolve) => channel.subscribe((status) => status === 'SUBSCRIBED' && resolve(status)));
    const arrive = async (name: string, mode: string) => {
      const who = await backend.person(name);
      await befriend(ben, who);
      await backend.sql(`update profiles set ${mode} where id = $1`, [who.id]);
      await done(who.client.from('live_checkins').insert({ event_id: party, user_id: who.id }));
      return who.id;
    };
    await arrive('unseen', `identity_mode = 'ghost'`);
    await arrive('veiled', `identity_mode = 'celebrity'`);
    await arrive('unlisted', 'share_events = false');
    const open = await arrive('in_the_open', `identity_mode = 'public'`);
    while (!received.includes(open)) await new Promise((next) => setTimeout(next, 20));
    expect(received).toEqual([open]);
  });

  test('rounds positions to a kilometre and deletes those of hidden users', async () => {
    const kept = await backend.sql('select user_id, lat, lon from live_checkins where event_id = $1', [
      night,
    ]);
    expect(kept).toHaveLength(3);
    for (const row of kept) {
      const open = row.user_id === anna.id;
      expect(row).toEqual({ user_id: row.user_id, lat: open ? -26.2 : null, lon: open ? 28.04 : null });
    }
  });

  test('lists ghosts under a stable alias and omits hidden celebrities', async () => {
    // An earlier visit gives access to the list of attendees.
    const checked_in_at = new Date(Date.now() - 7 * 3_600_000);
    const visit = await backend.insert('live_checkins', { event_id: night, user_id: ben.id, checked_in_at });
    for (const list of ['event_attendees', 'event_presence']) {
      const shown = await done(ben.client.rpc(list, { p_event_id: night }));
      expect(shown.map((row: any) => row.profiles.username)).toEqual(
        expect.arrayContaining(['anna', expect.stringMatching(/^[A-Z][a-z]+[A-Z][a-z]+$/)]),
      );
      expect(shown).toHaveLength(2);
      const masked = shown.find((row: any) => row.user_id !== anna.id);
      expect(JSON.stringify(masked)).not.toMatch(new RegExp(`${ghost.id}|"ghost"_`));
      expect(masked.profiles.vibe_score).toBeNull();
      expect((await done(ben.client.rpc(list, { p_event_id: night }))).map((r: any) => r.user_id)).toContain(
        masked.user_id,
      );
    }
    const toGhost = await done(ghost.client.rpc('event_presence', { p_event_id: night }));
    expect(toGhost.map((row: any) => row.user_id)).toContain(ghost.id);
    await backend.sql('delete from live_checkins where id = $1', [visit]);
  });

  test("organisers see all visits, but no hidden user's name", async () => {
    const visits = await done(organiser.client.rpc('event_touchdowns', { p_event_ids: [night] }));
    expect(visits).toMatchObject({ events: [night], people: { length: 3 }, visits: { length: 3 } });
    expect(JSON.stringify(visits)).toContain(anna.id);
    expect(JSON.stringify(visits)).not.toMatch(new RegExp(`${ghost.id}|${star.id}`));
    expect(await done(organiser.client.rpc('owner_attendance'))).toMatchObject([
      {
        events: expect.arrayContaining([expect.objectContaining({ id: night, attendees: 3 })]),
      },
    ]);
    expect(await done(ben.client.rpc('event_touchdowns', { p_event_ids: [night] }))).toEqual({
      events: [],
      people: [],
      visits: [],
    });
    // Visible guests who were only checked in are named too, because the guest list shows them anyway.
    const scanned = await post({ event_date: daysAhead(0) });
    await going(anna, scanned);
    await done(letIn(organiser, anna.username, scanned));
    const byDoor = () => done(organiser.client.rpc('event_touchdowns', { p_event_ids: [scanned] }));
    expect(await byDoor()).toMatchObject({ people: [anna.id], visits: { length: 1 } });
    // The alias differs from event to event.
    const quiet = await post();
    await backend.insert('live_checkins', { event_id: quiet, user_id: anna.id, identity_mode: 'ghost' });
    const apart = await done(organiser.client.rpc('event_touchdowns', { p_event_ids: [quiet] }));
    expect(apart).toMatchObject({ events: [quiet], people: { length: 1 }, visits: { length: 1 } });
    expect(JSON.stringify([visits, await byDoor()])).not.toContain(apart.people[0]);
    expect(await byDoor()).toMatchObject({ people: [anna.id] });
    // A team member who scans tickets counts as an attendee too, as on the event page.
    await going(ben, scanned);
    await backend.insert('event_roles', { event_id: scanned, user_id: ben.id, role: 'scanner' });
    await backend.insert('live_checkins', { event_id: scanned, user_id: anna.id });
    expect(await done(organiser.client.rpc('event_counts', { p_event_id: scanned }))).toMatchObject({
      came: 2,
    });
    expect(await done(organiser.client.rpc('owner_attendance'))).toMatchObject([
      { events: expect.arrayContaining([expect.objectContaining({ id: scanned, attendees: 2 })]) },
    ]);
  });

  test('a Touch Down records crossed paths with visible users and a stamp', async () => {
    await done(
      ben.client.rpc('check_in_live', { p_event_id: night, p_user_id: ben.id, p_lat: -26.2, p_lon: 28.04 }),
    );
    const findPastVisitors = async ({ id, client }: Person) =>
      (await done(client.rpc('get_crossed_paths', { p_user_id: id }))).map((row: any) => row.user_id);
    expect([await findPastVisitors(ben), await findPastVisitors(anna)]).toEqual([
      [anna.id],
      expect.arrayContaining([ben.id]),
    ]);
    expect(await backend.sql('select title from event_stamps where user_id = $1', [ben.id])).toEqual([
      { title: 'Rooftop jazz' },
    ]);
  });

  describe('current attendees', () => {
    let party: string;
    let people: Person[];
    const touchDown = (who: Person) =>
      done(who.client.from('live_checkins').insert({ event_id: party, user_id: who.id }));
    const give = (from: Person, to: Person) =>
      done(from.client.rpc('send_path_star', { p_from: from.id, p_to: to.id, p_event_id: party }));
    const visible = async (who: Person, event = party) =>
      Object.fromEntries(
        (await done(who.client.rpc('event_presence', { p_event_id: event }))).map((row: any) => [
          row.user_id,
          [row.is_starred, row.is_match],
        ]),
      );
    beforeEach(async () => {
      party = await post({ event_date: daysAhead(0) });
      people = await Promise.all([0, 1, 2].map(() => backend.person(`at${randomUUID().slice(0, 8)}`)));
      for (const who of people) await touchDown(who);
    });

    test('can touch down again on a festival’s second day', async () => {
      const [anna] = people;
      await backend.sql(
        'update events set event_date = event_date - 2, end_date = event_date + 1 where id = $1',
        [party],
      );
      const isHere = async () =>
        (await done(anna.client.rpc('own_marks', { p_event_ids: [party] })))[0].is_here;
      expect(await isHere()).toBe(true);
      await backend.sql(
        `update live_checkins set checked_in_at = checked_in_at - interval '1 day', expires_at = now() - interval '8 hours'
         where event_id = $1`,
        [party],
      );
      expect([await isHere(), await visible(people[1])]).toEqual([false, {}]);
      const again = { event_id: party, user_id: anna.id };
      for (const _ of [1, 2])
        await done(
          anna.client
            .from('live_checkins')
            .upsert(again, { onConflict: 'event_id,user_id', ignoreDuplicates: true }),
        );
      expect([await isHere(), Object.keys(await visible(people[1]))]).toEqual([true, [anna.id]]);
      // Others still find Anna by the first day's Touch Down.
      const ago = (hours: number) => new Date(Date.now() - hours * 3_600_000).toISOString();
      const found = await done(people[1].client.rpc('who_was_there', { p_from: ago(25), p_to: ago(23) }));
      expect(found.map(({ id }: Person) => id)).toContain(anna.id);
      const stamps =
        "select touched_down_at < now() - interval '20 hours' as first from event_stamps where user_id = $1";
      expect(await backend.sql(stamps, [anna.id])).toEqual([{ first: true }]);
      expect(
        await backend.sql('select here_count, touchdown_count from events where id = $1', [party]),
      ).toEqual([{ here_count: 1, touchdown_count: 3 }]);
      await done(anna.client.from('live_checkins').delete().eq('event_id', party));
      expect(await backend.sql(stamps, [anna.id])).toEqual([{ first: true }]);

      // A Touch Down that was sent late, after its user disappeared, doesn't reveal the second day.
      const [, gone] = people;
      const checked_in_at = new Date().toISOString();
      await done(gone.client.rpc('panic_disappear'));
      await gone.client
        .from('live_checkins')
        .upsert(
          { event_id: party, user_id: gone.id, checked_in_at },
          { onConflict: 'event_id,user_id', ignoreDuplicates: true },
        );
      expect(
        await backend.sql(
          `select from live_checkins where user_id = $1 and checked_in_at > now() - interval '12 hours'`,
          [gone.id],
        ),
      ).toEqual([]);
    });

    test('can touch down again after six hours, notifying the host once', async () => {
      const [anna, friend] = people;
      await backend.sql(
        `update events set (event_date, event_time, end_date, end_time) = (
           select begun::date, to_char(begun, 'HH24:MI'), over::date, to_char(over, 'HH24:MI')
           from (select app.local_time() - interval '8 hours' as begun, app.local_time() + interval '3 hours' as over) t)
         where id = $1`,
        [party],
      );
      const ring = () =>
        done(anna.client.rpc('send_notification', { p_type: 'checkin', p_subject_id: party }));
      const isThere = async () => [
        anna.id in (await visible(friend)),
        (await done(anna.client.rpc('own_marks', { p_event_ids: [party] })))[0].is_here,
      ];
      const again = () =>
        done(
          anna.client
            .from('live_checkins')
            .upsert(
              { event_id: party, user_id: anna.id, checked_in_at: new Date().toISOString() },
              { onConflict: 'event_id,user_id', ignoreDuplicates: true },
            ),
        );
      await ring();
      const age = (hours: number) =>
        backend.sql(
          `update live_checkins set checked_in_at = now() - $2 * interval '1 hour', expires_at = now() + interval '3 hours'
           where user_id = $1`,
          [anna.id, hours],
        );
      await age(5);
      expect(await isThere()).toEqual([true, true]);
      await age(7);
      expect(await isThere()).toEqual([false, false]);
      await backend.runJobs();
      for (const _ of [1, 2]) await again();
      await ring();
      expect(await isThere()).toEqual([true, true]);
      expect(await stored(party)).toMatchObject({ here_count: 3, touchdown_count: 3 });
      expect(
        await backend.sql(`select from notifications where type = 'checkin' and event_id = $1`, [party]),
      ).toHaveLength(1);
    });

    test('return to the first event after another one, unless blocked there', async () => {
      const [anna, friend] = people;
      const [first, other] = [party, await post({ event_date: daysAhead(0) })];
      const checked_in_at = new Date(Date.now() - 7 * 3_600_000);
      await backend.insert('live_checkins', { event_id: other, user_id: friend.id, checked_in_at });
      const go = (event_id: string) =>
        anna.client
          .from('live_checkins')
          .upsert(
            { event_id, user_id: anna.id, checked_in_at: new Date().toISOString() },
            { onConflict: 'event_id,user_id', ignoreDuplicates: true },
          );
      /** Returns whether another attendee and Anna's own page show her at the event. */
      const isAt = async (event: string) => [
        anna.id in (await visible(friend, event)),
        (await done(anna.client.rpc('own_marks', { p_event_ids: [event] })))[0].is_here,
      ];
      await done(go(other));
      expect([await isAt(first), await isAt(other)]).toEqual([
        [false, false],
        [true, true],
      ]);
      await done(go(first));
      expect([await isAt(first), await isAt(other)]).toEqual([
        [true, true],
        [false, false],
      ]);
      const [{ author_id }] = await backend.sql('select author_id from events where id = $1', [other]);
      await backend.insert('user_blocks', { blocker_id: author_id, blocked_id: anna.id });
      expect((await go(other)).error).toMatchObject({ code: '42501' });
      expect(await isAt(first)).toEqual([true, true]);
    });

    test('stars stay secret until they are mutual, and never reveal hidden users', async () => {
      const [kea, lwazi, shy] = people;
      await give(kea, lwazi);
      await give(shy, lwazi);
      const none = [false, false];
      expect(await visible(lwazi)).toEqual({ [kea.id]: none, [lwazi.id]: none, [shy.id]: none });
      expect(await done(lwazi.client.from('path_stars').select())).toEqual([]);
      await give(lwazi, kea);
      expect((await visible(lwazi))[kea.id]).toEqual([true, true]);
      expect((await visible(kea))[lwazi.id]).toEqual([true, true]);
      // The giver knows the user's id from another day.
      await backend.sql(`update profiles set identity_mode = 'ghost' where id = $1`, [shy.id]);
      await give(lwazi, shy);
      const { [kea.id]: match, [lwazi.id]: own, ...others } = await visible(lwazi);
      expect([match, own, Object.values(others)]).toEqual([[true, true], none, [none]]);
      expect(others).not.toHaveProperty(shy.id);
    });

    test('exclude blocked, departed and absent users, and everyone after the event', async () => {
      const [kea, lwazi, late] = people;
      const early = await backend.person(`at${randomUUID().slice(0, 8)}`);
      await backend.sql(
        `insert into live_checkins (event_id, user_id, checked_in_at, expires_at)
         values ($1, $2, now() - interval '7 hours', now() + interval '7 hours')`,
        [party, early.id],
      );
      await done(kea.client.from('user_blocks').insert({ blocker_id: kea.id, blocked_id: lwazi.id }));
      expect(Object.keys(await visible(kea))).not.toContain(lwazi.id);
      expect(Object.keys(await visible(lwazi))).not.toContain(kea.id);
      await backend.sql(
        `update live_checkins set expires_at = now() - interval '1 minute' where user_id = $1`,
        [late.id],
      );
      expect(Object.keys(await visible(kea))).toEqual([kea.id]);
      // The count on the event card includes blocked users too.
      await backend.runJobs();
      expect(await stored(party)).toMatchObject({ here_count: 2 });
      const end = async (ago: string) => {
        await backend.sql(
          `update events set (event_date, event_time, end_date, end_time) = (
            select at::date, '00:00', at::date, to_char(at, 'HH24:MI')
            from (select now() at time zone 'Africa/Johannesburg' - $2::interval as at) it) where id = $1`,
          [party, ago],
        );
        return Object.keys(await visible(kea));
      };
      expect([await end('50 minutes'), await end('70 minutes')]).toEqual([[kea.id], []]);
    });

    test.each<[string, (kea: Person, lwazi: Person) => Promise<unknown>, string?]>([
      [
        'a user checks in',
        async () => touchDown(await backend.person(`new${randomUUID().slice(0, 8)}`)),
        'arrivals',
      ],
      ['a user leaves', (kea) => done(kea.client.from('live_checkins').delete().eq('user_id', kea.id))],
      [
        'a user switches to ghost mode',
        (kea) => done(kea.client.from('profiles').update({ identity_mode: 'ghost' }).eq('id', kea.id)),
      ],
      [
        'a user blocks another',
        (kea, lwazi) =>
          done(kea.client.from('user_blocks').insert({ blocker_id: kea.id, blocked_id: lwazi.id })),
      ],
      ['two users star each other', async (kea, lwazi) => [await give(kea, lwazi), await give(lwazi, kea)]],
    ])('updates open pages when %s', async (_, act, kind = 'presence') => {
      const kinds = await backend.newsOf(`event:${party}`, () => act(people[0], people[1]));
      expect(kinds).toContain(kind);
    });
  });
});

describe('check-in', () => {
  const scan = (
    who: Person,
    guest: Person,
    p_ticket: string,
    p_event_id = event,
    p_id: string = randomUUID(),
  ) => who.client.rpc('secure_check_in', { p_id, p_event_id, p_user_id: guest.id, p_ticket });
  const guests = (who: Person, more = {}, p_event_id = event) =>
    who.client.rpc('guest_list', { p_event_id, ...more });
  /** Returns the South African date and time, the given number of hours ago. */
  const hoursAgo = (hours: number) =>
    backend.sql(
      `select to_char(at, 'YYYY-MM-DD') as day, to_char(at, 'HH24:MI') as time
       from (select now() at time zone 'Africa/Johannesburg' - $1 * interval '1 hour' as at) it`,
      [hours],
    );

  test('accepts a valid ticket once and tells each scanner who was first', async () => {
    const party = await post({ event_date: daysAhead(0), event_time: '00:00' });
    for (const { id, role } of [
      { ...scanner, role: 'scanner' },
      { ...ben, role: 'vip_manager' },
    ])
      await backend.insert('event_roles', { event_id: party, user_id: id, role });
    const answer = await going(anna, party);
    const ticket = await done(anna.client.rpc('generate_ticket_token', { p_rsvp_id: answer.id }));
    const plain = `rararudezuz://${party}/${anna.id}/${answer.id}`;
    expect(ticket).toMatch(new RegExp(`^${plain}/[0-9a-f]{32}$`));
    expect((await ben.client.rpc('generate_ticket_token', { p_rsvp_id: answer.id })).error?.code).toBe(
      '42501',
    );

    const elsewhere = await post({ event_date: daysAhead(0), event_time: '00:00' });
    const other = await going(anna, elsewhere);
    const foreign = await done(anna.client.rpc('generate_ticket_token', { p_rsvp_id: other.id }));
    for (const [who, shown] of [
      [scanner, `${plain}/${'0'.repeat(32)}`],
      [scanner, foreign],
      [scanner, plain],
      [scanner, `${plain}/`],
      [scanner, null],
      [ben, ticket],
      [anna, ticket],
      [cohost, ticket],
    ] as [Person, string][])
      expect((await scan(who, anna, shown, party)).error?.message).toContain('permission denied');
    expect((await letIn(cohost, anna.username, party)).error?.message).toContain('permission denied');
    expect((await guests(ben, {}, party)).error?.message).toContain('permission denied');
    expect(await rows('event_checkins', party)).toBe(0);

    // Two scanners check in the same ticket at once, and the first response is lost.
    const [one, two] = [randomUUID(), randomUUID()];
    const answers = await Promise.all([
      done(scan(scanner, anna, ticket, party, one)),
      done(scan(organiser, anna, ticket, party, two)),
    ]);
    const first = answers[0].admission_id;
    expect([one, two]).toContain(first);
    expect(answers[1].admission_id).toBe(first);
    expect(answers[0]).toMatchObject({ username: anna.username, status: 'going', refusal: null });
    // `admitted_at` shows the other scanner that the guest was checked in just now.
    expect(Date.now() - Date.parse(answers[1].admitted_at)).toBeLessThan(60_000);
    expect((await done(scan(scanner, anna, ticket, party, first))).admission_id).toBe(first);
    expect((await done(letIn(scanner, anna.username, party))).admission_id).toBe(first);
    expect(await rows('event_checkins', party)).toBe(1);

    // Reusing another admission's id doesn't check anyone in.
    const bens = await going(ben, party);
    const ticketResponse = await done(ben.client.rpc('generate_ticket_token', { p_rsvp_id: bens.id }));
    expect(await done(scan(scanner, ben, ticketResponse, party, first))).toMatchObject({
      admission_id: null,
      door: 1,
    });

    // Withdrawing the RSVP removes the guest from the list, and a new RSVP has a new ticket.
    await done(ben.client.from('event_rsvps').delete().eq('id', bens.id));
    expect(await done(scan(scanner, ben, ticketResponse, party))).toBeNull();
    await going(ben, party);
    expect((await scan(scanner, ben, ticketResponse, party)).error?.message).toContain('not valid');
  });

  test('keeps the spot of a checked-in guest occupied', async () => {
    const tiers = [
      { id: 'vip', name: 'VIP', capacity: 1 },
      { id: 'floor', name: 'Floor', price: 50 },
      { id: 'table', name: 'Table', price: 900, capacity: 1 },
    ];
    const party = await post({
      event_date: daysAhead(0),
      event_time: '00:00',
      capacity: 1,
      rsvp_tiers: tiers,
    });
    const [first, friend] = await Promise.all(
      ['first_in', 'friend_outside'].map((name) => backend.person(name)),
    );
    const row = { event_id: party, user_id: first.id };
    const own = () => first.client.from('event_rsvps');
    const upsert = (more: object) => own().upsert({ ...row, ...more }, { onConflict: 'event_id,user_id' });
    await done(upsert({ status: 'going', tier_id: 'vip' }));
    await done(upsert({ status: 'not_going' }));
    await done(upsert({ status: 'going', tier_id: 'vip' }));
    expect((await done(letIn(organiser, first.username, party))).refusal).toBeNull();
    for (const way of [
      upsert({ status: 'maybe' }),
      upsert({ status: 'going', tier_id: null }),
      upsert({ status: 'going', tier_id: 'floor' }),
      first.client.from('event_waitlist').insert({ ...row, tier_id: 'table' }),
      own().update({ status: 'cancelled' }).match(row),
      own().delete().match(row),
      first.client.rpc('remove_rsvp', { p_event_id: party, p_user_id: first.id }),
      first.client.rpc('upsert_rsvp', { p_event_id: party, p_user_id: first.id, p_status: 'not_going' }),
    ])
      expect((await way).error?.message).toMatch(/you were let in/);
    expect(
      (await friend.client.from('event_rsvps').insert({ event_id: party, status: 'going' })).error?.message,
    ).toMatch(/full/);

    // The spot can't be given away while the ticket is being scanned either.
    const busy = await post({ event_date: daysAhead(0), event_time: '00:00', capacity: 1 });
    await going(first, busy);
    const leaving = backend.sql(
      `begin; update event_rsvps set status = 'not_going' where event_id = '${busy}'; select pg_sleep(0.5); commit`,
    );
    await new Promise((resolve) => setTimeout(resolve, 200));
    expect((await done(letIn(organiser, first.username, busy))).admission_id).toBeNull();
    await leaving;

    // The RSVP can be changed when the event is over, postponed or cancelled, and at any time if there is no
    // capacity limit.
    const move = (days: number) =>
      backend.sql('update events set event_date = event_date + $2::integer where id = $1', [party, days]);
    await move(2);
    await done(upsert({ status: 'maybe' }));
    await done(upsert({ status: 'going' }));
    await move(-4);
    await done(own().delete().match(row));
    for (const [capacity, status] of [
      [null, 'published'],
      [5, 'cancelled'],
    ]) {
      const open = await post({ event_date: daysAhead(0), event_time: '00:00', capacity });
      await going(first, open);
      await done(letIn(organiser, first.username, open));
      await backend.sql('update events set status = $2 where id = $1', [open, status]);
      await done(first.client.from('event_rsvps').update({ status: 'not_going' }).eq('event_id', open));
    }

    // Deleting the account while inside doesn't free the spot. The account is hidden at once and erased after
    // the event.
    const full = await post({ event_date: daysAhead(0), event_time: '00:00', capacity: 1 });
    await going(first, full);
    await done(letIn(organiser, first.username, full));
    const erase = () => backend.sql('select erase_account($1) as done', [first.id]);
    expect(await erase()).toEqual([{ done: false }]);
    expect(
      (await friend.client.from('event_rsvps').insert({ event_id: full, status: 'going' })).error?.message,
    ).toMatch(/full/);
    await backend.sql('update events set event_date = event_date - 3 where id = $1', [full]);
    expect(await erase()).toEqual([{ done: true }]);
  });

  test("shows the guest's booked tier", async () => {
    const tiers = [
      { id: 'general', name: 'General', price: 100 },
      { id: 'vip', name: 'VIP', price: 250 },
    ];
    const party = await post({
      event_date: daysAhead(0),
      event_time: '00:00',
      rsvp_tiers: tiers,
    });
    const guest = await backend.person('in_the_lounge');
    await backend.insert('event_rsvps', {
      event_id: party,
      user_id: guest.id,
      status: 'going',
      tier_id: 'vip',
    });
    expect(await done(letIn(organiser, guest.username, party))).toMatchObject({ tier: tiers[1] });
    // Performers don't pay. A guest who claims a performer's card still does until the team tags their
    // account.
    const act = randomUUID();
    await done(
      organiser.client.rpc('tag_guest', {
        p_id: randomUUID(),
        p_event_id: party,
        p_player_id: act,
        p_role: 'dj',
        p_new_name: 'DJ Kwela',
        p_category: 'entertainer',
      }),
    );
    await done(
      guest.client.from('players').update({ user_id: guest.id, full_name: 'Pay here' }).eq('id', act),
    );
    expect(await done(letIn(organiser, guest.username, party))).toMatchObject({ tier: tiers[1] });
    // Claiming a card before it is tagged doesn't help either, neither through the function nor directly.
    const tag = { p_id: randomUUID(), p_event_id: party, p_player_id: act };
    await done(organiser.client.rpc('tag_guest', { ...tag, p_role: 'judge' }));
    await done(
      organiser.client.from('event_guests').insert({ event_id: party, player_id: act, role: 'guest' }),
    );
    expect(await done(letIn(organiser, guest.username, party))).toMatchObject({ tier: tiers[1] });
    await done(
      organiser.client.rpc('tag_guest', {
        ...tag,
        p_id: randomUUID(),
        p_role: 'host',
        p_account_id: guest.id,
      }),
    );
    expect(await done(letIn(organiser, guest.username, party))).toMatchObject({
      tier: { name: 'VIP · here as Pay here', price: 0 },
    });
  });

  test('finds a guest by full name, reference or unique match', async () => {
    const party = await post({ event_date: daysAhead(0), event_time: '00:00' });
    const [thandi, thandiM, sipho] = await Promise.all(
      ['thandi', 'thandi.m', 'si_pho'].map((name) => backend.person(name)),
    );
    const answers = await Promise.all([thandi, thandiM, sipho].map((who) => going(who, party)));
    const reference = answers[1].id.slice(0, 8).toUpperCase();
    const found = async (text: string) => (await done(letIn(organiser, text, party)))?.username ?? null;
    // The error names the cause: after "not found", the door would turn both guests away.
    await expect(found('thand')).rejects.toThrow('several guests match');
    expect(await found('%')).toBeNull();
    expect(await found('  ')).toBeNull();
    expect(await found('d_m')).toBeNull();
    expect(await rows('event_checkins', party)).toBe(0);
    expect(await found('@THANDI')).toBe(thandi.username);
    expect(await found('Si Pho')).toBe(sipho.username);
    expect(await found(`Ref: ${reference}`)).toBe(thandiM.username);
    expect(await found('_')).toBe(sipho.username);

    const page = async (more = {}) => (await done(guests(organiser, more, party))) as any[];
    const all = await page();
    expect(all.map(({ checked_in_at }) => !!checked_in_at)).toEqual([true, true, true]);
    const rest = await page({ p_before: all[0].created_at, p_after: all[0].id, p_limit: 1 });
    expect(rest).toEqual([all[1]]);
    expect((await page({ p_text: 'THANDI' })).length).toBe(2);
    expect((await page({ p_text: reference })).map(({ id }) => id)).toEqual([answers[1].id]);
    expect(await page({ p_status: 'maybe' })).toEqual([]);
  });

  test('is open from the first day until six hours after the end', async () => {
    const guest = await backend.person('latecomer');
    const admitted = async (hours: number) => {
      const [end] = await hoursAgo(hours);
      const party = await post({ event_date: daysAhead(0), event_time: '00:00' });
      const answer = await going(guest, party);
      await backend.sql(
        'update events set event_date = $2, event_time = $3, end_date = $2, end_time = $3 where id = $1',
        [party, end.day, end.time],
      );
      // Equal start and end times would mean a 24-hour event.
      await backend.sql(`update events set event_date = event_date - 1 where id = $1`, [party]);
      const ticket = await guest.client.rpc('generate_ticket_token', { p_rsvp_id: answer.id });
      return [!ticket.error, !!(await done(letIn(organiser, guest.username, party))).admission_id];
    };
    expect([await admitted(5.9), await admitted(6.1)]).toEqual([
      [true, true],
      [false, false],
    ]);
    const tomorrow = await post({ event_date: daysAhead(1) });
    await going(guest, tomorrow);
    expect(await done(letIn(organiser, guest.username, tomorrow))).toMatchObject({
      admission_id: null,
      refusal: 'permission denied: the door opens on the day of the event',
    });
  });

  test.each([
    ['20:00', 0],
    ['00:00', -2],
    ['01:30', -0.5],
  ])('opens for a %s event %d hours from midnight', async (event_time, hours) => {
    const [row] = await backend.sql(
      `select extract(epoch from app.local_time(app.door_opening_time(e)) - e.event_date)::float / 3600 as hours
       from events e where id = $1`,
      [await post({ event_time })],
    );
    expect(row.hours).toBe(hours);
  });

  test.each([
    ['until the morning', { event_time: '23:00', end_time: '06:00' }, '23:30', '29:30', false],
    ['with an end date', { event_time: '23:00', end_time: '06:00', days: 1 }, '23:30', '29:30', false],
    ['that starts after midnight', { event_time: '00:30', end_time: '08:00' }, '00:45', '05:30', false],
    [
      'from the afternoon until the next morning',
      { event_time: '14:00', end_time: '10:00', days: 1 },
      '15:00',
      '30:00',
      false,
    ],
    [
      'of a festival, the next noon',
      { event_time: '12:00', end_time: '06:00', days: 2 },
      '13:00',
      '36:00',
      true,
    ],
    [
      'of a festival, the last one',
      { event_time: '12:00', end_time: '06:00', days: 2 },
      '37:00',
      '53:30',
      false,
    ],
    ['of a past festival', { event_time: '12:00', end_time: '06:00', days: 2 }, '13:00', '72:00', false],
    [
      'of a fair, the next morning',
      { event_time: '18:00', end_time: '17:00', days: 1 },
      '19:00',
      '34:00',
      true,
    ],
    [
      'of a congress, on its last morning',
      { event_time: '09:00', end_time: '11:00', days: 1 },
      '10:00',
      '33:00',
      true,
    ],
    [
      'of a weekend until Sunday evening',
      { event_time: '18:00', end_time: '17:00', days: 2 },
      '37:00',
      '60:00',
      true,
    ],
  ])(
    'starts a new check-in day or not: a night %s',
    async (_, { days, ...times }: Record<string, any>, cameAt, now, isNew) => {
      const party = await post({
        ...times,
        event_date: daysAhead(0),
        ...(days && { end_date: daysAhead(days) }),
      });
      const at = (hours: string) => `(e.event_date + interval '${hours}') at time zone 'Africa/Johannesburg'`;
      const [row] = await backend.sql(
        `select app.was_earlier_event_day(e.id, ${at(cameAt)}, ${at(now)}) as is_new from events e where id = $1`,
        [party],
      );
      expect(row.is_new).toBe(isNew);
    },
  );

  test.each([
    [
      'a later day of a festival',
      'event_date = event_date - 2, end_date = event_date',
      `now() - '1 day'::interval`,
      true,
    ],
    ['an event postponed to today', `event_time = '23:00'`, `now() - '1 day'::interval`, true],
    [
      'one long night',
      `event_date = event_date - 1, event_time = '23:00', end_time = '22:59'`,
      'app.event_start(e)',
      false,
    ],
  ])('resets or keeps earlier check-ins: %s', async (_, change, cameAt, isNew) => {
    const party = await post({ event_date: daysAhead(0), event_time: '00:00' });
    await going(anna, party);
    const enter = async (p_id = randomUUID()) =>
      (
        await done(
          organiser.client.rpc('check_in_attendee', { p_id, p_event_id: party, p_text: anna.username }),
        )
      ).admission_id === p_id;
    expect(await enter()).toBe(true);
    // Ben was checked in on the first day only.
    await going(ben, party);
    await backend.insert('event_checkins', { event_id: party, user_id: ben.id });
    await backend.sql(`update events set ${change} where id = $1`, [party]);
    await backend.sql(
      `update event_checkins c set (checked_in_at, created_at) = (${cameAt}, ${cameAt}) from events e
       where e.id = c.event_id and e.id = $1`,
      [party],
    );
    const listed = (await done(guests(organiser, {}, party))) as any[];
    expect(listed.map(({ checked_in_at }) => !checked_in_at)).toEqual([isNew, isNew]);
    const inside = async () => (await done(organiser.client.rpc('event_counts', { p_event_id: party }))).door;
    expect(await inside()).toBe(isNew ? 0 : 2);
    expect(await done(organiser.client.rpc('recent_arrivals', { p_event_id: party }))).toHaveLength(
      isNew ? 0 : 2,
    );
    expect([await enter(), await enter()]).toEqual([isNew, false]);
    expect(await inside()).toBe(isNew ? 1 : 2);
    expect(await rows('event_checkins', party)).toBe(2);
    // Friends see today's admission in their feed only if it is a new one.
    const friend = await backend.person(`friend${randomUUID().slice(0, 8)}`);
    await befriend(friend, anna);
    const lately = { p_since: new Date(Date.now() - 60_000).toISOString(), p_kinds: ['door'] };
    const told: any[] = await done(friend.client.rpc('crew_activity', lately));
    expect(told.some((deed) => JSON.stringify(deed).includes(party))).toBe(isNew);
  });

  test('a reserved ticket has a server-generated secret and works once', async () => {
    const answer = await going(ben);
    const row = { rsvp_id: answer.id, user_id: ben.id, event_id: event, token_str: 'guess me' };
    const { token_str } = await done(ben.client.from('ticket_tokens').insert(row).select().single());
    expect(token_str).toMatch(/^[0-9a-f]{32}$/);
    const use = (who: Person) =>
      done(
        who.client
          .from('ticket_tokens')
          .update({ used: true })
          .eq('token_str', token_str)
          .eq('used', false)
          .select('id'),
      );
    expect([(await use(ben)).length, (await use(scanner)).length, (await use(scanner)).length]).toEqual([
      0, 1, 0,
    ]);
  });
});

describe('counters', () => {
  test('count likes, reactions, votes and joins once', async () => {
    const party = await post();
    const mine = { event_id: party, user_id: anna.id };
    const like = { p_event_id: party, p_user_id: anna.id };
    await done(
      anna.client
        .from('event_vibes')
        .upsert(mine, { onConflict: 'event_id,user_id', ignoreDuplicates: true }),
    );
    await done(anna.client.rpc('increment_vibe_count', like));
    for (const p_key of ['fire', 'heart', 'heart'])
      await done(anna.client.rpc('upsert_event_reaction', { ...like, p_key }));
    const request = await done(anna.client.rpc('add_pulse_request', { ...like, p_content: 'Encore' }));
    for (const who of [anna, ben, ben])
      await done(who.client.rpc('cast_pulse_vote', { p_request_id: request.id, p_user_id: who.id }));
    expect(request.vote_count).toBe(1);
    expect(await done(ben.client.rpc('increment_pulse_votes', { p_request_id: request.id }))).toMatchObject({
      vote_count: 2,
    });
    expect(await done(ben.client.rpc('event_reaction_counts', { p_event_id: party }))).toEqual([
      { reaction_key: 'heart', total: 1, mine: false },
    ]);
    expect(await stored(party)).toMatchObject({
      vibe_count: 1,
      reaction_count: 1,
      reactions_summary: 'heart',
    });
    for (const _ of [1, 2]) await done(anna.client.rpc('decrement_vibe_count', like));
    expect(await stored(party)).toMatchObject({ vibe_count: 0 });
    // The organiser gets one activity entry per like, however often it is repeated.
    await done(anna.client.rpc('increment_vibe_count', like));
    const activities = organiser.client.from('activity_feed').select('action_type').eq('target_id', party);
    expect(await done(activities)).toEqual([{ action_type: 'vibe_sent' }]);

    const route = await done(
      organiser.client
        .from('routes')
        .insert({ title: 'Crawl', author: 'Trevor Noah', vibe_score: 9000 })
        .select()
        .single(),
    );
    expect(route).toMatchObject({ author: null, vibe_score: null, user_id: organiser.id });
    await done(organiser.client.from('route_steps').insert({ route_id: route.id, event_id: party }));
    const join = { route_id: route.id, user_id: anna.id };
    const requests = [
      () => anna.client.rpc('join_route', { p_route_id: route.id, p_user_id: anna.id }),
      () => anna.client.rpc('leave_route', { p_route_id: route.id, p_user_id: anna.id }),
      () =>
        anna.client
          .from('route_joins')
          .upsert(join, { onConflict: 'route_id,user_id', ignoreDuplicates: true }),
    ];
    for (const way of requests) await done(way());
    expect(
      await done(ben.client.from('routes').select('join_count, steps').eq('id', route.id).single()),
    ).toEqual({
      join_count: 1,
      steps: [{ title: 'Rooftop jazz', icon: 'map-marker' }],
    });
    // Users can leave a closed route, but not join it.
    await done(organiser.client.from('routes').update({ active: false }).eq('id', route.id));
    const late = await ben.client.rpc('join_route', { p_route_id: route.id, p_user_id: ben.id });
    expect(late.error?.code).toBe('42501');
    await done(requests[1]());
    expect((await requests[0]()).error?.code).toBe('42501');
    expect(await backend.sql('select join_count from routes where id = $1', [route.id])).toEqual([
      { join_count: 0 },
    ]);
  });
});

test('host_week counts RSVPs and likes per day, for hosts only', async () => {
  const [host, guest] = await Promise.all(['weekhost', 'weekguest'].map((name) => backend.person(name)));
  const [own, foreign] = [await post({}, host), await post()];
  await Promise.all([going(guest, own), going(ben, own), going(host, foreign)]);
  await backend.insert('event_vibes', { event_id: own, user_id: guest.id });
  await backend.sql(
    `update event_rsvps set created_at = now() - interval '7 days' where event_id = $1 and user_id = $2`,
    [own, ben.id],
  );
  const week = await done(host.client.rpc('host_week'));
  expect(week).toHaveLength(7);
  expect(week.at(-1)).toEqual({ day: daysAhead(0), rsvps: 1, vibes: 1 });
  expect(week.slice(0, -1).every((day: any) => day.rsvps + day.vibes === 0)).toBe(true);
  expect(await done(guest.client.rpc('host_week'))).toEqual([]);
});

test("own_marks returns only the caller's marks and counts no hidden users", async () => {
  const [id, kept] = [await post(), await post()];
  await backend.sql('update events set auto_hidden = true where id = $1', [kept]);
  for (const who of [ben, ghost, organiser]) {
    if (who !== organiser) await going(who, id);
    await backend.sql(
      'insert into follows (follower_id, following_id) values ($1, $2) on conflict do nothing',
      [anna.id, who.id],
    );
  }
  await done(ben.client.from('event_vibes').insert({ event_id: id }));
  await done(ben.client.from('saved_events').insert({ event_id: id }));
  await done(ben.client.from('event_reactions').insert({ event_id: id, reaction_key: 'fire' }));
  const marks = (who: Person) => done(who.client.rpc('own_marks', { p_event_ids: [id, kept] }));
  const noActivity = {
    answer: null,
    tier_id: null,
    is_vibed: false,
    is_saved: false,
    is_here: false,
    reaction_key: null,
    performs: false,
    in_team: false,
  };
  await backend.insert('event_guests', { event_id: id, user_id: ben.id, guest_name: 'DJ Ben', role: 'dj' });
  await backend.insert('event_roles', { event_id: id, user_id: ben.id, role: 'co_host' });
  const host = { event_id: id, host_id: organiser.id, has_reminder: false };
  expect(await marks(anna)).toEqual([{ ...host, ...noActivity, follows_host: true, crew_going: 1 }]);
  expect(await marks(ben)).toEqual([
    {
      ...host,
      follows_host: false,
      answer: 'going',
      tier_id: null,
      is_vibed: true,
      is_here: false,
      is_saved: true,
      reaction_key: 'fire',
      crew_going: 0,
      performs: true,
      in_team: true,
    },
  ]);
  // A suspended event still counts for users who are going.
  await backend.insert('event_rsvps', { event_id: kept, user_id: ben.id, status: 'going' });
  await backend.insert('live_checkins', { event_id: kept, user_id: ben.id });
  expect((await marks(ben)).find((mark: { event_id: string }) => mark.event_id === kept)).toMatchObject({
    answer: 'going',
    is_here: true,
    host_id: null,
  });
  expect(await marks(anna)).toHaveLength(1);
  await expect(done(backend.guest().rpc('own_marks', { p_event_ids: [id] }))).rejects.toThrow(
    /permission denied/,
  );
  await backend.sql('delete from follows where follower_id = $1', [anna.id]);
});

test("followed_events lists the caller's followed events once, sport included", async () => {
  const [match, party, gone] = await Promise.all([post(), post(), post()]);
  const follow = (who: Person, table: string, event_id: string) =>
    done(who.client.from(table).insert({ event_id }));
  await follow(anna, 'event_followers', match);
  await follow(anna, 'sport_event_followers', match);
  await follow(anna, 'event_followers', gone);
  await follow(ben, 'event_followers', party);
  await done(organiser.client.rpc('delete_event', { p_event_id: gone }));
  const followed = async (who: Person) =>
    (await done(who.client.rpc('followed_events'))).map(({ id }: { id: string }) => id);
  expect(await followed(anna)).toEqual([match]);
  expect(await followed(ben)).toEqual([party]);
  await expect(done(backend.guest().rpc('followed_events'))).rejects.toThrow(/permission denied/);
});

describe('search', () => {
  test('treats the text literally and omits hidden and past events', async () => {
    const found = await post({ title: 'Quagga night', description: "it's on" });
    const hidden = await post({ title: 'Quagga secret' });
    await backend.sql('update events set auto_hidden = true where id = $1', [hidden]);
    await post({ title: 'Quagga off', status: 'cancelled' });
    for (const search_query of ['quagga', "quagga & it's | (night", 'QUAGGA night'])
      expect(
        (await done(backend.guest().rpc('search_events_fts', { search_query }))).map((e: any) => e.id),
      ).toEqual([found]);
  });

  test('ignores apostrophes and accents', async () => {
    const typed = await post({ title: "Quokka's Café" });
    const onPhone = await post({ title: 'Old Quokka’s CAFÉ' });
    for (const search_query of ['quokkas cafe', "quokka's", 'quokka’s café', 'CAFÉ quokka'])
      expect(
        (await done(backend.guest().rpc('search_events_fts', { search_query }))).map((e: any) => e.id).sort(),
      ).toEqual([typed, onPhone].sort());
  });

  test('finds users and their events with a different apostrophe', async () => {
    const cook = await backend.person('cook');
    await backend.sql(`update profiles set display_name = 'Wombat’s Kitchen' where id = $1`, [cook.id]);
    const lunch = await post({ title: 'Lunch' }, cook);
    for (const text of ["wombat's", 'wombat’s', 'wombat`s kit']) {
      const found = await Promise.all([
        done(anna.client.rpc('search_people', { p_query: text })),
        done(anna.client.rpc('find_events', { p_text: text })),
      ]);
      expect([text, ...found.flat().map(({ id }: any) => id)]).toEqual([text, cook.id, lunch]);
    }
  });

  test('lists upcoming events first, then the best past ones', async () => {
    const [best, part, word] = [
      await post({ title: 'Zebrafest', event_date: daysAhead(-40) }),
      await post({ title: 'Old zebrafest', event_date: daysAhead(3) }),
      await post({ title: 'Superzebrafest', event_date: daysAhead(2) }),
    ];
    await backend.sql('update events set vibe_count = 900 where id = $1', [best]);
    const found = async (limit_count: number) =>
      (await done(backend.guest().rpc('search_events_fts', { search_query: 'zebraf', limit_count }))).map(
        (event: any) => event.id,
      );
    expect(await found(20)).toEqual([part, word, best]);
    expect(await found(2)).toEqual([part, word]);
  });

  test('finds upcoming events among hundreds of more popular past ones', async () => {
    const next = await post({ title: 'Okapi session' });
    await backend.sql(
      `insert into events (author_id, title, event_date, vibe_count)
       select $1, 'Okapi ' || n, app.today() - 3 - n, 9 from generate_series(1, 500) n`,
      [organiser.id],
    );
    const found = await done(backend.guest().rpc('find_events', { p_text: 'okapi' }));
    expect(found.map(({ id }: any) => id)).toContain(next);
  });

  test("finds tonight's, free and similar events among hundreds of popular ones", async () => {
    const [lebo, fan] = [await backend.person('stoep_host'), await backend.person('stoep_fan')];
    await backend.sql(
      `insert into events (author_id, title, event_date, vibe_count, price)
       select $1, 'Quagga ' || n, app.today() + 2 + n % 50, 9, '100' from generate_series(1, 500) n`,
      [organiser.id],
    );
    const small = await backend.insert('events', {
      author_id: lebo.id,
      title: 'Quagga stoep',
      event_date: daysAhead(1),
      category: 'comedy',
    });
    await backend.sql(`insert into event_rsvps (event_id, user_id, status) values ($1, $2, 'maybe')`, [
      small,
      fan.id,
    ]);
    const all = { kinds: null, free: false, whose: null };
    const found = async (narrowed: object, days = {}, { client } = fan) => {
      const args = { p_wanted: { ...all, ...narrowed }, ...days };
      const [list, best] = await Promise.all([
        done(client.rpc('find_events', { p_text: 'quagga', ...args })),
        done(client.rpc('search_events_fts', { search_query: 'quagga', p_wanted: args.p_wanted })),
      ]);
      return [list, best].map((events) => events.some(({ id }: any) => id === small));
    };
    expect(await found({})).toEqual([false, false]);
    expect(await found({}, { p_from: daysAhead(0) })).toEqual([true, false]);
    expect(await found({}, { p_from: daysAhead(1), p_to: daysAhead(1) })).toEqual([true, false]);
    await backend.sql(
      `insert into events (author_id, title, event_date, price) select $1, 'Quagga tickets ' || n, app.today(), '100' from generate_series(1, 500) n`,
      [organiser.id],
    );
    await backend.sql(
      `update events set stands_last = title like 'Quagga tickets%' where title like 'Quagga%'`,
    );
    expect(await found({}, { p_from: daysAhead(0) })).toEqual([true, false]);
    expect(await found({ whose: 'mine' }, {}, lebo)).toEqual([true, true]);
    for (const narrowed of [{ kinds: ['comedy'] }, { free: true }, { whose: 'answered' }])
      expect([narrowed, await found(narrowed)]).toEqual([narrowed, [true, true]]);
    await backend.sql(`delete from events where title like 'Quagga%'`);
  });

  test('ranks a festival above events that repeat or mention its name', async () => {
    const city = 'Cape Town';
    const mention = await post({ title: 'Camping gear', city, description: 'For Wildebeestival' });
    const copy = await post({
      title: 'Wildebeestival Cape Town official tickets',
      city,
      description: 'Wildebeestival, Wildebeestival! Wildebeestival.',
    });
    const festival = await post({
      title: 'Wildebeestival',
      city,
      description: 'Three days of music and camping',
    });
    await backend.sql(
      'update events set vibe_count = case id when $1 then 90 else 900 end where id in ($1, $2)',
      [festival, mention],
    );
    for (const search_query of ['wildebeestival', 'wildebeestival cape town']) {
      const found = await done(backend.guest().rpc('search_events_fts', { search_query }));
      expect(found.map(({ id }: any) => id)).toEqual([festival, copy, mention]);
    }
  });

  test('finds events by suburb, host, category or a combination', async () => {
    const id = await post({ title: 'Quiet evening', city: 'Gqeberha', category: 'slampoetry' });
    const found = async (p_text: string) =>
      (await done(backend.guest().rpc('find_events', { p_text }))).map((e: any) => e.id);
    for (const text of [
      'qeber',
      'port elizabeth',
      'organis',
      'SLAMPOE',
      'quiet',
      ' gqeberha  QUIET',
      'quiet @organiser',
      'Quiet evening, Gqeberha!',
      'quiet – gqeberha',
      '#quiet',
    ])
      expect([text, await found(text)]).toEqual([text, expect.arrayContaining([id])]);
    for (const text of ['quiet durban', 'quiet %', 'gqeber_a']) expect(await found(text)).not.toContain(id);
  });

  test('finds events by category, and matches by "soccer"', async () => {
    const id = await post({
      title: 'Comets vs Kites',
      category: 'sport',
      categories: ['football', 'fun_run', 'custom_tug_of_war'],
    });
    const found = async (search_query: string) =>
      (await done(backend.guest().rpc('search_events_fts', { search_query }))).map((e: any) => e.id);
    for (const text of ['soccer', 'Football', 'fun run', 'kites soccer', 'tug of war'])
      expect(await found(text)).toEqual([id]);
    expect(await found('custom kites')).toEqual([]);
    const ride = await post({ title: 'Sunday ride', categories: ['custom_custom_bikes'] });
    expect(await found('custom bikes')).toEqual([ride]);
  });

  test('finds cities and categories by their common names', async () => {
    const market = await post({
      title: 'Numbat yard',
      description: 'R150 inside',
      city: 'Soweto',
      category: 'food',
      categories: ['braai', 'foodmarket'],
    });
    const comedy = await post({
      title: 'Numbat laughs',
      city: 'Summerstrand, Port Elizabeth',
      categories: ['standup'],
    });
    const match = await post({
      title: 'Numbat 5-a-side',
      city: 'Pretoria East',
      categories: ['rugby'],
    });
    const found = async (text: string) => {
      const [listed, ranked] = await Promise.all([
        done(backend.guest().rpc('find_events', { p_text: text })),
        done(backend.guest().rpc('search_events_fts', { search_query: text })),
      ]);
      expect(ranked.map(({ id }: any) => id)).toEqual(listed.map(({ id }: any) => id));
      return listed.map(({ id }: any) => id);
    };
    for (const text of [
      'numbat jhb',
      'Joburg numbat',
      'numbat shisanyama',
      'numbat braais',
      'numbat markets',
    ])
      expect([text, await found(text)]).toEqual([text, [market]]);
    for (const text of [
      'PE numbat',
      'numbat gqeberha',
      'numbat stand-up',
      'numbat stand up',
      'comedy & numbat',
    ])
      expect([text, await found(text)]).toEqual([text, [comedy]]);
    for (const text of ['numbat rugga', 'numbat tshwane', 'Numbats, PTA', 'numbat 5-a-side'])
      expect([text, await found(text)]).toEqual([text, [match]]);
    const crawl = await post({ title: 'PE Aardwolf crawl', city: 'Walmer' });
    expect(await found('pe aardwolf crawl')).toEqual([crawl]);
    const cup = await post({ title: 'Aardwolf cup', city: 'Walmer, PE', categories: ['esports'] });
    expect(await found('e-sports aardwolf pe')).toEqual([cup]);
    const roof = await post({ title: 'New Year’s Eve: aardwolf roof' });
    expect(await found('NYE aardwolf roof')).toEqual([roof]);
    const farm = await post({ title: 'NYE27, aardwolf farm' });
    expect(await found("New Year's Eve aardwolf farm")).toEqual([farm]);
    const tune = await post({ title: 'Aardwolf: Tonight' });
    expect(await found('tonight')).toContain(tune);
  });

  test("ranks an event named after a day above that day's events", async () => {
    const day = daysAhead(4);
    const search = {
      search_query: 'tapir saturday',
      p_day: { from: day, to: day, named: 'tapir' },
      limit_count: 4,
    };
    const copies = await Promise.all(
      [daysAhead(11), day].map((event_date) => post({ title: 'Official Tapir Saturday', event_date })),
    );
    await backend.sql(
      'update events set by_newcomer = true, stands_last = true, vibe_count = 9 where id = any ($1)',
      [copies],
    );
    const [first] = [
      await post({ title: 'Tapir Saturdays', event_date: daysAhead(11) }),
      ...(await Promise.all([1, 2, 3, 4, 5].map((at) => post({ title: `Tapir ${at}`, event_date: day })))),
    ];
    const found = await done(backend.guest().rpc('search_events_fts', search));
    expect(found).toHaveLength(4);
    expect(found[0].id).toBe(first);
    expect(found[1].event_date).toBe(day);
    expect(copies.filter((id) => found.some((one: { id: string }) => one.id === id))).toEqual([]);
  });

  test('app and database use the same names for categories', async () => {
    const { CATEGORY_SYNONYMS } = await import('../../src/data/events/feeds/categoryVocabulary');
    const names = Object.entries(CATEGORY_SYNONYMS).flatMap(([key, called]) =>
      called!.map((name) => [key, name]),
    );
    const unknown = await backend.sql(
      `select name from unnest($1::text[], $2::text[]) known (key, name)
       where strpos(app.category_search_text(null, array[key]), name) = 0`,
      [names.map(([key]) => key), names.map(([, name]) => name)],
    );
    expect(unknown).toEqual([]);
  });

  test("sorts nearby events by distance, and today's before later ones", async () => {
    const at = (title: string, lon: number, event_date = daysAhead(1)) =>
      post({ title, lat: -33.9, lon, event_date });
    await at('tonight', 18.6, daysAhead(0));
    await at('next month, next door', 18.4, daysAhead(30));
    await at('far', 18.9);
    await at('near', 18.41);
    await at('out of reach', 25);
    const near = await done(
      backend.guest().rpc('find_nearby_events', { lat: -33.9, lon: 18.4, radius_km: 60 }),
    );
    expect(near.map((e: any) => [e.title, e.dist_km])).toEqual([
      ['tonight', 18.459],
      ['next month, next door', 0],
      ['near', 0.923],
      ['far', 46.147],
    ]);
  });

  test('list and map count the same upcoming events within all filters', async () => {
    const sea = { lat: -40, lon: 10, event_date: daysAhead(3) };
    const at = (title: string, row: object = {}, author = organiser) =>
      post({ title, ...sea, ...row }, author);
    const [near, far, food, fest, off, gone, hidden] = [
      await at('near', { lat: -40.01 }),
      await at('far', { lat: -41, category: 'jazz' }),
      await at('food', { lat: -40.02, categories: ['braai'] }),
      await at('festival', { lat: -40.03, event_date: daysAhead(-2), end_date: daysAhead(1) }),
      await at('called off'),
      await at('deleted'),
      await at('held back'),
    ];
    await at('over', { event_date: daysAhead(-2) });
    await backend.sql(`update events set status = 'cancelled' where id = $1`, [off]);
    await backend.sql(`update events set status = 'deleted', deleted_at = now() where id = $1`, [gone]);
    await backend.sql(`update events set auto_hidden = true where id = $1`, [hidden]);
    await anna.client.rpc('follow_user', { p_follower_id: anna.id, p_following_id: ben.id });
    await anna.client.rpc('follow_user', { p_follower_id: anna.id, p_following_id: ghost.id });
    await going(ben, food);
    await going(ghost, near);

    const here = { p_lat: -40, p_lon: 10 };
    const sea_window = { p_south: -42, p_north: -39, p_west: 9, p_east: 11 };
    const found = async (who: Person | null, bounds: object) => {
      const client = who?.client ?? backend.guest();
      const list = await done(client.rpc('scout_events', { ...here, p_radius_km: 300, ...bounds }));
      const marks = await done(
        client.rpc('map_events', { ...sea_window, ...here, p_radius_km: 300, ...bounds }),
      );
      expect(marks.reduce((sum: number, mark: any) => sum + mark.total, 0)).toBe(list.total);
      return list.events.map((event: any) => event.id);
    };
    expect(await found(null, {})).toEqual([near, food, fest, far]);
    expect(await found(null, { p_radius_km: 50 })).toEqual([near, food, fest]);
    expect(await found(null, { p_categories: ['braai', 'jazz'] })).toEqual([food, far]);
    // A hidden user's RSVP doesn't appear to their followers.
    expect(await found(anna, { p_crew: true })).toEqual([food]);
    expect(await found(null, { p_crew: true })).toEqual([]);

    const page = await done(
      backend.guest().rpc('scout_events', { ...here, p_radius_km: 300, p_limit: 1, p_offset: 1 }),
    );
    expect([page.total, page.events.map((event: any) => event.id)]).toEqual([4, [food]]);
  });

  test("after midnight, lists running events before the coming evening's", async () => {
    const sea = { lat: -30, lon: -10 };
    const evening = await post({
      title: 'evening',
      ...sea,
      lat: -30.1,
      event_date: daysAhead(0),
      event_time: '23:58',
    });
    const party = await post({
      title: 'party',
      ...sea,
      event_date: daysAhead(-1),
      end_date: daysAhead(0),
      end_time: '23:59',
    });
    const listed = async (night: string) => {
      await backend.sql(`create or replace function app.night_date(p_at timestamptz default now()) returns date
        language sql stable return date '${night}'`);
      const location = { p_lat: sea.lat, p_lon: sea.lon, p_radius_km: 50 };
      const { events } = await done(backend.guest().rpc('scout_events', location));
      return events.map(({ id }: any) => id);
    };
    const [{ kept }] = await backend.sql(`select pg_get_functiondef('app.night_date'::regproc) as kept`);
    try {
      expect(await listed(daysAhead(-1))).toEqual([party, evening]);
      expect(await listed(daysAhead(0))).toEqual([evening, party]);
    } finally {
      await backend.sql(kept);
    }
  });

  test('at night, lists events that started in the morning last', async () => {
    const [{ kept }] = await backend.sql(`select pg_get_functiondef('app.event_end'::regproc) as kept`);
    const market = await post({ event_date: daysAhead(-1), event_time: '08:00' });
    const party = await post({ event_date: daysAhead(-1), event_time: '20:00' });
    const dayParty = await post({ event_date: daysAhead(-1), event_time: '13:00' });
    await backend.sql('update events set vibe_count = 1000 where id = $1', [market]);
    await backend.sql('update events set vibe_count = 999, here_count = 40 where id = $1', [dayParty]);
    try {
      // Pretends that the event hasn't ended yet.
      await backend.sql(`create or replace function app.event_end(p_event events) returns timestamptz
        language plpgsql stable as $$ begin return 'infinity'; end $$`);
      const now = await done(backend.guest().rpc('happening_now', { p_limit: 100 }));
      const order = now
        .map(({ id }: any) => id)
        .filter((id: string) => [market, party, dayParty].includes(id));
      expect(order).toEqual([dayParty, party, market]);
    } finally {
      await backend.sql(kept);
    }
  });

  test('ranks nearby events first in trending, day, tonight and recommendation lists', async () => {
    const [lat, lon] = [-45, 20];
    const at = (title: string, away: number, row: object = {}) =>
      post({ title, lat, lon, event_date: daysAhead(away), event_time: '23:58', ...row });
    const far = { lat: -49 };
    const [near, distant, tonight] = [
      await at('near', 3, { categories: ['lute', 'drums'] }),
      await at('distant', 3, { event_time: '09:00', categories: ['lute'], ...far }),
      await at('tonight', 0, { lat: -45.3, categories: ['drums'] }),
    ];
    const unseen = [await at('called off', 3), await at('deleted', 3), await at('held back', 3)];
    for (const [index, change] of [
      `status = 'cancelled'`,
      `deleted_at = now()`,
      'auto_hidden = true',
    ].entries())
      await backend.sql(`update events set ${change}, categories = '{lute}' where id = $1`, [unseen[index]]);

    const location = { p_lat: lat, p_lon: lon };
    const ids = (rows: any[]) => rows.map(({ id }) => id);
    const guest = backend.guest();
    const byDay = guest.rpc('events_near_first', location, { get: true }).neq('status', 'cancelled');
    expect(ids(await done(byDay.eq('event_date', daysAhead(3)).limit(2)))).toEqual([
      near,
      expect.any(String),
    ]);
    const visitor = await backend.person('far_visitor');
    const firstTwo = async () =>
      ids(
        await done(
          visitor.client
            .rpc('events_near_first', location, { get: true })
            .neq('status', 'cancelled')
            .limit(2),
        ),
      );
    expect(await firstTwo()).toEqual([tonight, near]);
    // A distant event with an RSVP of the caller keeps its position in its day.
    await going(visitor, distant);
    expect(await firstTwo()).toEqual([tonight, distant]);
    await visitor.client.from('event_rsvps').delete().eq('event_id', distant).throwOnError();
    expect(ids(await done(guest.rpc('popular_around', location))).sort()).toEqual([near, tonight].sort());
    const around = await done(guest.rpc('scout_events', { ...location, p_radius_km: 900 }));
    expect(ids(around.events)).toEqual([tonight, near, distant]);

    const suited = async (who: Person, p_tastes: unknown, where: object = location) =>
      ids(await done(who.client.rpc('events_for_me', { p_tastes, ...where })));
    expect(await suited(anna, [['drums'], ['lute', 'harp']])).toEqual([near, tonight]);
    expect((await suited(anna, [['lute']], {})).sort()).toEqual([near, distant].sort());
    expect(await suited(organiser, [['lute']])).toEqual([]);
    await going(anna, near);
    expect(await suited(anna, [['lute']])).toEqual([]);
    for (const broken of [null, 7, 'lute', ['lute'], [[7]], { lute: 1 }])
      expect(await suited(anna, broken)).toEqual([]);
    expect((await guest.rpc('events_for_me', {})).error?.code).toBe('42501');
  });

  test('pages of the start list contain every upcoming event once', async () => {
    const location = { lat: -44, lon: -20 };
    const ids: string[] = [];
    // Equal dates and times, so that only the id decides the order.
    for (let index = 0; index < 12; index++)
      ids.push(
        await post({
          event_date: daysAhead(index % 3),
          event_time: '23:58',
          category: 'paged',
          ...(index % 2 ? location : {}),
        }),
      );
    const over = await post({
      event_date: daysAhead(-1),
      event_time: '00:01',
      end_time: '00:02',
      category: 'paged',
    });
    for (const name of ['upcoming_events', 'events_near_first']) {
      const args = name === 'events_near_first' ? { p_lat: location.lat, p_lon: location.lon } : undefined;
      const list = () => {
        const rows = backend.guest().rpc(name, args, { get: true }).eq('category', 'paged');
        return args ? rows : rows.order('event_date').order('event_time').order('id');
      };
      const read: string[] = [];
      for (let from = 0; from < 15; from += 5)
        read.push(...(await done(list().range(from, from + 4))).map(({ id }: any) => id));
      expect([...read].sort()).toEqual([...ids].sort());
      expect(read).not.toContain(over);
      if (args) expect(read.slice(0, 6).sort()).toEqual(ids.filter((_, index) => index % 2).sort());
    }
  });

  test('counts nearby events with an age limit tonight, else this week', async () => {
    const location = { lat: -43, lon: -25 };
    const readCounts = async (args: object = { p_lat: location.lat, p_lon: location.lon }) =>
      done(backend.guest().rpc('age_limited_soon', args));
    const add = (away: number, row: object = {}) =>
      post({
        event_date: daysAhead(away),
        event_time: '23:58',
        min_age: 18,
        category: 'late',
        ...location,
        ...row,
      });
    await add(8);
    await add(1, { min_age: 13 });
    await add(1, { lat: 10 });
    expect(await readCounts()).toEqual([]);
    const series_id = '6b1f1c5e-0000-4000-8000-000000000001';
    await add(3, { series_id });
    await add(4, { series_id });
    expect(await readCounts()).toEqual([{ total: 1, is_tonight: false, is_adult: true }]);
    await add(0);
    const hidden = await add(0);
    await backend.sql('update events set auto_hidden = true where id = $1', [hidden]);
    await add(0, { min_age: 16, category: 'early' });
    expect(await readCounts()).toEqual([{ total: 2, is_tonight: true, is_adult: false }]);
    const ofKind = { p_lat: location.lat, p_lon: location.lon, p_categories: ['late'] };
    expect(await readCounts(ofKind)).toEqual([{ total: 1, is_tonight: true, is_adult: true }]);
  });

  test('limits the response for any map window or page size', async () => {
    await backend.sql(
      `insert into events (author_id, title, event_date, lat, lon)
       select $1, 'Crowd', app.today() + 5, n % 30 * 5 - 75, n / 30 * 10 - 170 from generate_series(0, 899) n`,
      [organiser.id],
    );
    const world = { p_south: -90, p_west: -180, p_north: 90, p_east: 180 };
    for (const p_step of [0, -5, 1e-9, 'NaN', 'Infinity']) {
      const marks = await done(backend.guest().rpc('map_events', { ...world, p_step }));
      expect(marks.length).toBeLessThanOrEqual(100);
    }
    // No event is missing, whatever the shape of the map window.
    for (const window of [
      world,
      { ...world, p_west: -40, p_east: 40 },
      { ...world, p_south: -20, p_north: 20 },
    ]) {
      const marks = await done(backend.guest().rpc('map_events', window));
      const [{ count }] = await backend.sql(
        `select count(*)::integer from events where title = 'Crowd' and lat between $1 and $2 and lon between $3 and $4`,
        [window.p_south, window.p_north, window.p_west, window.p_east],
      );
      const shown = marks.reduce((sum: number, { total }: any) => sum + total, 0);
      expect(shown).toBeGreaterThanOrEqual(count);
    }
    expect(
      await done(
        backend.guest().rpc('map_events', { ...world, p_south: 'NaN', p_west: 'Infinity', p_lat: 'NaN' }),
      ),
    ).toEqual([]);
    for (const bounds of [{ p_limit: 1e9 }, { p_limit: 1e9, p_lat: 0, p_lon: 0, p_radius_km: 1e300 }])
      expect((await done(backend.guest().rpc('scout_events', bounds))).events.length).toBe(100);
    await backend.sql(`delete from events where title = 'Crowd'`);
  });

  test('uses only the first categories of a long filter', async () => {
    await post({ category: 'fado', lat: -47, lon: 12, event_date: daysAhead(2) });
    const day = { p_from: daysAhead(2), p_to: daysAhead(2) };
    const sea = { p_south: -48, p_north: -46, p_west: 11, p_east: 13 };
    const found = async (p_categories: unknown) => {
      const readMarkers = async (name: string, bounds: object) =>
        done(backend.guest().rpc(name, { ...bounds, p_categories }));
      return [
        (await readMarkers('coming_events', {})).length,
        (await readMarkers('scout_events', {})).total,
        (await readMarkers('map_events', sea)).length,
        (await readMarkers('events_by_time', day)).total,
      ];
    };
    const others = Array(500).fill('nothing');
    expect(await found([...others.slice(1), 'fado'])).toEqual([1, 1, 1, 1]);
    expect(await found([...others, 'fado'])).toEqual([0, 0, 0, 0]);
    expect(await found([[...others, 'fado']])).toEqual([0, 0, 0, 0]);
  });

  test("category counts cover upcoming events, not only today's", async () => {
    const at = (title: string, away: number, row: object = {}) =>
      post({ title, category: 'opera', event_date: daysAhead(away), ...row });
    for (const title of ['one', 'two', 'three']) await at(title, 1);
    await at('Friday', 4, { category: 'art', categories: ['opera'] });
    await at('next month', 30);
    await at('over', -2);
    const [off, hidden] = [await at('called off', 1), await at('held back', 1)];
    const match = await at('match', 2, { category: 'sport', sport_type: 'kerim' });
    await backend.sql(`update events set status = 'cancelled' where id = $1`, [off]);
    await backend.sql(`update events set auto_hidden = true where id = $1`, [hidden]);
    await backend.sql(`update events set vibe_count = 9 where title = 'two'`);
    const titles = async (args: object) =>
      (await done(backend.guest().rpc('coming_events', args))).map(({ title }: any) => title);
    expect(await titles({ p_categories: ['opera'], p_limit: 2 })).toEqual(['two', 'Friday']);
    expect((await titles({ p_categories: ['opera'], p_limit: 1e9 })).slice(-2)).toEqual([
      'Friday',
      'next month',
    ]);
    expect(await titles({ p_categories: ['sport'], p_sports: ['kerim'] })).toEqual(['match']);
    const p_filters = { opera: ['opera', 'ballet'], all: null, broken: 7 };
    const count = (filters: object) =>
      done(backend.guest().rpc('event_category_counts', { p_filters: filters }));
    const counts = await count(p_filters);
    expect(counts).toContainEqual({ category: 'opera', total: 5 });
    expect(counts).toHaveLength(2);
    // The number of categories and filters is limited, because they are expensive to count.
    const filters = (names: string[]) => Object.fromEntries(Array.from('abcdefgh', (key) => [key, names]));
    expect(
      (await count(filters(Array(99).fill('opera')))).map(({ category }: any) => category).sort(),
    ).toEqual([...'abcde']);
    expect(await count(filters(Array.from({ length: 5000 }, (_, index) => `opera ${index}`)))).toEqual([]);

    const now = (await done(backend.guest().rpc('happening_now', { p_limit: 1e9 }))).map(({ id }: any) => id);
    expect([off, hidden, match].filter((id) => now.includes(id))).toEqual([]);
    expect(now.length).toBeGreaterThan(2);
  });

  test('days and their lists count the same visible events', async () => {
    // No other test uses this year.
    const on = (event_date: string, row: object = {}) => post({ event_date, ...row });
    const noon = await on('2031-02-14', { event_time: '12:00', price: '{"general":"0","vip":""}' });
    const night = await on('2031-02-14', { category: 'jazz', price: 'R 120' });
    const late = await on('2031-02-14', { event_time: '23:00', categories: ['jazz'], price: '80' });
    await on('2031-03-01', { price: '0' });
    // A festival is listed on each of its days, a night event only on its first.
    const fest = await on('2031-02-13', {
      event_time: '10:00',
      price: '90',
      end_date: '2031-02-15',
      end_time: '02:00',
    });
    for (const column of [
      `status = 'cancelled'`,
      `status = 'deleted', deleted_at = now()`,
      'auto_hidden = true',
    ])
      await backend.sql(`update events set ${column} where id = $1`, [await on('2031-02-14')]);

    for (const client of [backend.guest(), anna.client, organiser.client]) {
      const days = (await done(client.rpc('event_days', { p_month: '2031-02-20' }))).filter(
        ({ day }: any) => day > '2031',
      );
      expect(days).toEqual([
        { day: '2031-02-13', total: 1, begun: 1, going: 0, categories: expect.any(Array), has_free: false },
        { day: '2031-02-14', total: 4, begun: 3, going: 0, categories: expect.any(Array), has_free: true },
      ]);
      const listed = async (bounds: object = {}) => {
        const page = await done(
          client.rpc('events_by_time', { p_from: '2031-02-14', p_to: '2031-02-14', ...bounds }),
        );
        return [page.total, page.events.map((event: any) => event.id)];
      };
      // Events that started earlier are listed after those starting on that day.
      expect(await listed()).toEqual([4, [noon, night, late, fest]]);
      expect(await listed({ p_to: '2031-02-28' })).toEqual([3, [noon, night, late]]);
      expect(await listed({ p_from: '2031-02-15', p_to: '2031-02-15' })).toEqual([0, []]);
      expect(await listed({ p_limit: 1, p_offset: 2 })).toEqual([4, [late]]);
      expect(await listed({ p_categories: ['jazz'] })).toEqual([2, [night, late]]);
      expect(await listed({ p_free: true })).toEqual([1, [noon]]);
    }
  });

  test('lists long exhibitions last on each day and rejects dates until 2099', async () => {
    const open = (title: string, from: number, to: number, more: object = {}) =>
      organiser.client
        .from('events')
        .insert({ title, category: 'glass', event_date: daysAhead(from), end_date: daysAhead(to), ...more })
        .select('id')
        .then(({ error }) => error?.message);
    const refused = expect.stringMatching(
      /^invalid input: (an event lasts a year at most|that day is over already)/,
    );
    expect([
      await open('Since weeks', -30, 30),
      await open('Since days', -2, 30),
      await open('Opening', 0, 0, { event_time: '23:59', end_time: null, end_date: null }),
      await open('Forever', 0, 367),
      await open('Until yesterday', -3, -1, { event_time: '10:00' }),
    ]).toEqual([undefined, undefined, undefined, refused, refused]);
    const [{ id }] = await backend.sql(`select id from events where title = 'Since days'`);
    const longer = organiser.client.from('events').update({ end_date: '2099-12-31' }).eq('id', id);
    expect((await longer).error?.message).toEqual(refused);
    await backend.sql(`update events set vibe_count = 99 where title = 'Since weeks'`);

    const kinds = { p_categories: ['glass'] };
    const day = { p_from: daysAhead(0), p_to: daysAhead(0) };
    const titles = (events: any[]) => events.map(({ title }) => title);
    const order = ['Opening', 'Since days', 'Since weeks'];
    expect(titles((await done(backend.guest().rpc('events_by_time', { ...day, ...kinds }))).events)).toEqual(
      order,
    );
    expect(titles(await done(backend.guest().rpc('coming_events', kinds)))).toEqual(order);
    const lastWeek = daysAhead(25);
    const days = await done(backend.guest().rpc('event_days', { p_month: lastWeek }));
    expect(days.find((one: any) => one.day === lastWeek).categories).toContain('glass');
    const now = titles(await done(backend.guest().rpc('happening_now', { p_limit: 100 })));
    expect(now.indexOf('Opening')).toBeLessThan(now.indexOf('Since weeks'));
  });

  test.each([
    [null, true, []],
    [' Free ', true, []],
    ['0.00', true, []],
    ['', true, []],
    ['{"tier 2":"", "vip":0}', true, []],
    ['[]', true, []],
    ['0.50', false, []],
    ['R 100', false, []],
    ['{"general":"0","vip":"R 90"}', true, []],
    ['{"general": 0, "vip": 90}', true, []],
    ['{"general":"","vip":"R 90"}', false, []],
    ['Freestyle', false, []],
    ['FREE', true, []],
    ['FREE', false, [{ price: 90 }]],
    ['90', false, [{ price: 0 }]],
    [null, true, [{ price: 90 }, { price: 0 }]],
    [null, true, [{ price: 90 }, { name: 'Door' }]],
    [null, false, [{ price: 90 }, { price: 0, sold_out: true }]],
    [
      null,
      true,
      [
        { price: 90, sold_out: true },
        { price: 0, sold_out: true },
      ],
    ],
  ])('price %j is free: %s, with tiers %j', async (price, isFree, tiers: object[]) => {
    expect(await backend.sql('select app.is_free($1, $2) as free', [price, JSON.stringify(tiers)])).toEqual([
      { free: isFree },
    ]);
    expect(eventPriceText({ price, rsvp_tiers: tiers as RsvpTier[] }, String) === 'FREE').toBe(isFree);
  });

  test("an event isn't free while its free tier is full", async () => {
    const event_date = daysAhead(3);
    const tiers = (capacity: number) => [
      { id: 'early', price: 0, capacity },
      { id: 'door', price: 90 },
    ];
    const id = await post({ event_date, rsvp_tiers: tiers(1) });
    const change = (values: object) => done(organiser.client.from('events').update(values).eq('id', id));
    const filters = { p_from: event_date, p_to: event_date, p_free: true };
    const isFree = async () => {
      const { events } = await done(backend.guest().rpc('events_by_time', filters));
      const { price, rsvp_tiers, full_tiers } = await stored(id);
      const label = eventPriceText({ price, rsvp_tiers, full_tiers }, String);
      return [events.some((event: any) => event.id === id), label === 'FREE'];
    };
    const take = (tier: string) =>
      done(anna.client.rpc('upsert_rsvp_tier', { p_event_id: id, p_user_id: anna.id, p_tier_id: tier }));
    const visible = [await isFree()];
    for (const deed of [
      () => take('early'),
      () => change({ full_tiers: [] }),
      () => change({ rsvp_tiers: tiers(2) }),
      () => change({ rsvp_tiers: tiers(1) }),
      () => take('door'),
      () => take('early'),
      () => done(anna.client.from('event_rsvps').delete().eq('event_id', id)),
    ]) {
      await deed();
      visible.push(await isFree());
    }
    const [free, dear] = [
      [true, true],
      [false, false],
    ];
    expect(visible).toEqual([free, dear, dear, free, dear, free, dear, free]);
  });

  test('limits the response for any number of days or rows', async () => {
    const guest = backend.guest();
    for (const p_month of ['-infinity', 'infinity', '0001-01-01', '9999-12-31']) {
      const { data } = await guest.rpc('event_days', { p_month });
      expect((data ?? []).length).toBeLessThanOrEqual(52);
    }
    await backend.sql(
      `insert into events (author_id, title, event_date) select $1, 'Crowd', date '2032-01-01' + n from generate_series(0, 399) n`,
      [organiser.id],
    );
    const all = { p_from: '2032-01-01', p_to: 'infinity', p_limit: 1e9 };
    const page = await done(guest.rpc('events_by_time', all));
    expect([page.total, page.events.length]).toEqual([31, 31]);
    const none = await done(guest.rpc('events_by_time', { ...all, p_from: '-infinity', p_offset: -5 }));
    expect(none.total).toBe(0);
    await backend.sql(`delete from events where title = 'Crowd'`);
  });

  test('events_by_time lists events within 100 km first on each day, and past events last', async () => {
    const [first, second] = [daysAhead(0), daysAhead(1)];
    const soweto = { lat: -26.25, lon: 27.85 };
    const capeTown = { lat: -33.92, lon: 18.42 };
    const kind = { category: 'nearfirst' };
    const late = { event_time: '23:58', end_date: null, end_time: null };
    await post({ ...kind, ...late, title: 'Near', event_date: first, ...soweto, event_time: '23:59' });
    await post({ ...kind, ...late, title: 'Far', event_date: first, ...capeTown });
    await post({ ...kind, ...late, title: 'Nowhere', event_date: first, event_time: '23:57' });
    await post({ ...kind, title: 'Far tomorrow', event_date: second, ...capeTown, event_time: '08:00' });
    await post({ ...kind, title: 'Near tomorrow', event_date: second, ...soweto, event_time: '21:00' });
    await post({
      ...kind,
      title: 'Over',
      event_date: second,
      ...soweto,
      event_time: '05:00',
      end_time: '06:00',
    });
    await backend.sql(`update events set stands_last = false where category = 'nearfirst'`);
    const titles = async (more: object) => {
      const days = { p_from: first, p_to: first, p_categories: ['nearfirst'] };
      const { events } = await done(backend.guest().rpc('events_by_time', { ...days, ...more }));
      return events.map(({ title }: any) => title);
    };
    const near = { p_lat: -26.2, p_lon: 28 };
    expect(await titles({})).toEqual(['Nowhere', 'Far', 'Near']);
    expect(await titles(near)).toEqual(['Near', 'Nowhere', 'Far']);
    expect(await titles({ ...near, p_limit: 1, p_offset: 1 })).toEqual(['Nowhere']);
    const noon = { p_at: `${second}T12:00:00+02:00` };
    expect(await titles({ ...near, ...noon, p_from: second, p_to: second })).toEqual([
      'Near tomorrow',
      'Far tomorrow',
      'Over',
    ]);
    expect(await titles({ ...near, p_to: second })).toEqual([
      'Near',
      'Nowhere',
      'Far',
      'Over',
      'Near tomorrow',
      'Far tomorrow',
    ]);
  });

  test('shows at most five events of one host before those of others', async () => {
    const [day, shop] = ['2031-05-01', await backend.person('list.shop')];
    const offers = Array.from({ length: 7 }, (_, index) => ({
      title: `Offer ${index}`,
      event_time: `1${index}:00`,
    }));
    for (const offer of offers) await post({ ...offer, event_date: day }, shop);
    await post({ title: 'Concert', event_date: day, event_time: '20:00' });
    await backend.sql('update events set stands_last = false where event_date = $1', [day]);
    const titles = async (p_offset: number) => {
      const filters = { p_from: day, p_to: day, p_limit: 6, p_offset };
      return (await done(backend.guest().rpc('events_by_time', filters))).events.map(
        ({ title }: any) => title,
      );
    };
    const firstTitles = offers.slice(0, 5).map(({ title }) => title);
    expect([await titles(0), await titles(6)]).toEqual([
      [...firstTitles, 'Concert'],
      ['Offer 5', 'Offer 6'],
    ]);
  });

  test('omits hosts blocked by the caller from lists and counts', async () => {
    const day = daysAhead(1);
    const [me, host] = [await backend.person('list.reader'), await backend.person('list.host')];
    const location = { lat: -31.5, lon: 18.5 };
    const id = await post({ event_date: day, title: 'Apart', category: 'apart', ...location }, host);
    await backend.sql(
      'update events set vibe_count = 999, by_newcomer = false, stands_last = false where id = $1',
      [id],
    );
    const told = async ({ client }: Pick<Person, 'client'>) => {
      const rows = async (name: string, args: object = {}) => {
        const found = await done(client.rpc(name, args));
        return found.some((row: any) => row.id === id);
      };
      const days = await done(client.rpc('event_days', { p_month: day }));
      const ofDay = await done(client.rpc('events_by_time', { p_from: day, p_to: day, p_limit: 100 }));
      return {
        lists: [
          await rows('listed_events'),
          await rows('events_near_first', { p_lat: 0, p_lon: 0 }),
          await rows('happening_now', { p_limit: 100 }),
          await rows('find_popular_spots'),
          await rows('popular_around', { p_lat: location.lat, p_lon: location.lon }),
          await rows('coming_events', { p_categories: ['apart'] }),
          // Searching for "tomorrow" finds only tomorrow's events.
          await rows('find_events', { p_text: 'tomorrow', p_day: { from: day, to: day, named: '' } }),
          ofDay.events.some((event: any) => event.id === id),
        ],
        counts: [
          days.find((one: any) => one.day === day)?.total ?? 0,
          ofDay.total,
          (await done(client.rpc('scout_events'))).total,
          (await done(client.rpc('event_category_counts', { p_filters: { all: null } })))[0].total,
        ],
      };
    };
    const suiting = async () =>
      (await done(me.client.rpc('events_for_me', { p_tastes: [['apart']] }))).length;
    const before = await told(me);
    expect(before.lists).toEqual(before.lists.map(() => true));
    expect(await suiting()).toBe(1);
    await done(me.client.from('user_blocks').insert({ blocker_id: me.id, blocked_id: host.id }));
    expect(await suiting()).toBe(0);
    expect(await told(me)).toEqual({
      lists: before.lists.map(() => false),
      counts: before.counts.map((count) => count - 1),
    });
    expect(await told(host)).toEqual(before);
    expect(await told({ client: backend.guest() })).toEqual(before);
  });

  test('suggests nearby accessible events, and distant ones only if very popular', async () => {
    const day = daysAhead(40);
    const me = await backend.person('planner');
    const at = async (km: number, vibes: number, more: object = {}) => {
      const id = await post({ event_date: day, lat: -22 + km / 111.2, lon: 30, ...more });
      await backend.sql('update events set vibe_count = $2 where id = $1', [id, vibes]);
      return id;
    };
    const [nearest, liked, region] = [await at(0, 1), await at(2, 5), await at(100, 9)];
    await at(200, 99);
    await at(1, 50, { status: 'cancelled' });
    const full = await at(1, 50, { capacity: 1 });
    await backend.sql('update events set going = 1 where id = $1', [full]);
    const [own, answered, apart] = [await at(1, 50), await at(1, 50), await at(1, 50)];
    const troll = await backend.person('planner.troll');
    await backend.sql('update events set author_id = $2 where id = $1', [own, me.id]);
    await backend.sql('update events set author_id = $2 where id = $1', [apart, troll.id]);
    await backend.insert('event_rsvps', { event_id: answered, user_id: me.id, status: 'not_going' });
    await backend.insert('user_blocks', { blocker_id: troll.id, blocked_id: me.id });
    const found = async (bounds: object) =>
      (await done(me.client.rpc('events_to_plan', { p_from: day, p_to: day, ...bounds }))).map(
        (event: any) => event.id,
      );
    expect(await found({ p_lat: -22, p_lon: 30 })).toEqual([region, liked, nearest]);
    for (let more = 0; more < 3; more++) await at(100, 20);
    expect((await found({ p_lat: -22, p_lon: 30 })).at(-1)).toBe(liked);
    expect(await found({ p_lat: -22, p_lon: 30 })).toHaveLength(4);
    // The event started the day before.
    const festival = await at(1, 60, { event_date: daysAhead(39), end_date: daysAhead(41) });
    expect((await found({ p_lat: -22, p_lon: 30 }))[0]).toBe(festival);
    expect((await backend.guest().rpc('events_to_plan', { p_from: day, p_to: day })).error).not.toBeNull();
  });

  test('trending and rising events follow recent activity', async () => {
    const [hot, steady, fading] = [await post({ event_date: daysAhead(1) }), await post(), await post()];
    const like = (id: string, who: number, daysAgo: number) =>
      backend.sql(
        `insert into event_vibes (event_id, user_id, created_at)
         select $1, id, now() - make_interval(days => $3) from profiles where username = 'crowd_' || $2`,
        [id, who, daysAgo],
      );
    for (const who of [0, 1, 2, 3, 4]) await like(hot, who, 0);
    for (const who of [0, 1]) await like(fading, who, 4);
    await like(steady, 0, 1);
    await like(steady, 1, 4);
    const rising = await done(backend.guest().rpc('get_rising_events', { p_limit: 100 }));
    expect(rising[0]).toEqual({ event_id: hot, momentum: 6 });
    expect(rising.map((r: any) => r.event_id)).not.toEqual(expect.arrayContaining([steady]));
    const festival = await post({ event_date: daysAhead(-2), end_date: daysAhead(1) });
    await backend.sql('update events set here_count = 500 where id = $1', [festival]);
    const ids = (await done(backend.guest().rpc('get_hot_event_ids'))).map((r: any) => r.event_id);
    expect(ids).toEqual(expect.arrayContaining([hot, festival]));
    const [first] = await done(backend.guest().rpc('find_popular_spots'));
    expect(first).toMatchObject({ rank: 1, title: 'Rooftop jazz' });
  });

  test('a festival trends until its end, an exhibition by its likes', async () => {
    const since = (days: number, left: number) =>
      post({ event_date: daysAhead(-days), event_time: '10:00', end_date: daysAhead(left) });
    const [festival, exhibition, over] = [await since(2, 0), await since(20, 5), await since(3, -1)];
    await backend.sql('update events set vibe_count = 20 where id = $1', [exhibition]);
    const rows = await done(backend.guest().rpc('find_popular_spots', { limit_count: 100 }));
    const heat = (id: string) => rows.find((row: any) => row.id === id)?.heat;
    expect([heat(festival), heat(exhibition), heat(over)]).toEqual([40, 24, undefined]);
  });
});

describe('recommendations', () => {
  const routes = (id: string) =>
    backend.sql(
      `select p.username, r.* from event_traffic_routes r join profiles p on p.id = r.user_id where event_id = $1 order by 1`,
      [id],
    );

  test('match the audience on the server and return a rounded size', async () => {
    const set = (who: Person, columns: string) =>
      backend.sql(`update profiles set ${columns} where id = $1`, [who.id]);
    await set(anna, `city = ' DURBAN '`);
    await set(ben, `career_title = 'Senior Nurse'`);
    await set(cohost, `city = 'Durban', is_discoverable = false`);
    const audience = { cities: ['Durban'], careers: ['nurse'], match_mode: 'any' };
    const targetedEvent = await post({ audience });
    // Small audiences are reported as 0. From 50 users on, the size is approximate and rounded to tens.
    expect(await done(organiser.client.rpc('route_event', { p_event_id: targetedEvent }))).toBe(0);
    expect((await routes(targetedEvent)).map((r) => [r.username, r.route_score, r.route_reason])).toEqual([
      ['anna', '0.95', 'for you — your city & your profession'],
      ['ben', '0.95', 'for you — your city & your profession'],
    ]);
    const strict = await post({ audience: { ...audience, match_mode: 'all' } });
    const nobody = await post({ audience: { age_max: 0 } });
    for (const id of [strict, nobody])
      expect(await done(organiser.client.rpc('route_event', { p_event_id: id }))).toBe(0);
    expect(await done(organiser.client.from('event_traffic_routes').select('id'))).toEqual([]);

    // A small radius matches the centre of the user's grid cell, never the exact position.
    await set(anna, 'lat = -26.2012, lon = 28.0412');
    const reached = async (lat: number, lon: number) => {
      const near = await post({ lat, lon, audience: { radius_km: 0.1 } });
      await done(organiser.client.rpc('route_event', { p_event_id: near }));
      return (await routes(near)).length;
    };
    expect([await reached(-26.2012, 28.0412), await reached(-26.2, 28.04)]).toEqual([0, 1]);

    await backend.sql(`
      insert into auth.users (id, email, raw_user_meta_data)
      select gen_random_uuid(), 'many' || n || '@example.com', '{"city": "Springbok", "birth_year": 1990}' from generate_series(1, 152) n`);
    const many = await post({ audience: { cities: ['Springbok'] } }, cohost);
    const about = await done(cohost.client.rpc('route_event', { p_event_id: many }));
    expect([about % 10, about >= 110 && about <= 160]).toEqual([0, true]);
  });

  test('one host with many events leaves room for others', async () => {
    const [club, bar, reader] = await Promise.all(
      ['programme', 'one_night_bar', 'reads_on'].map((name) => backend.person(name)),
    );
    await backend.sql(`update profiles set city = 'Upington' where id = $1`, [reader.id]);
    const audience = { cities: ['Upington'], match_mode: 'any' };
    const invite = async (who: Person, event_date: string) => {
      const id = await post({ audience, event_date }, who);
      await done(who.client.rpc('route_event', { p_event_id: id }));
      return id;
    };
    const late = await invite(bar, daysAhead(90));
    const nights: string[] = [];
    for (let night = 12; night > 0; night--) nights.push(await invite(club, daysAhead(night)));
    const ids = (rows: { id: string }[]) => rows.map(({ id }) => id);
    expect(ids(await done(reader.client.rpc('events_for_me')))).toEqual([
      nights[11],
      nights[10],
      nights[9],
      late,
    ]);
    await done(reader.client.from('event_rsvps').insert({ event_id: nights[11], status: 'not_going' }));
    expect(ids(await done(reader.client.rpc('events_for_me')))).toEqual([
      nights[10],
      nights[9],
      nights[8],
      late,
    ]);

    const newest = reader.client
      .rpc('listed_events', undefined, { get: true })
      .select('id, author_id, new_since');
    const first = ids(
      await done(newest.order('new_since', { ascending: false }).in('author_id', [club.id, bar.id])),
    );
    expect(first.slice(0, 6)).toEqual([...nights.slice(0, 5).reverse(), late]);
    const { error } = await club.client
      .from('events')
      .update({ new_since: '2099-01-01' })
      .eq('id', nights[11]);
    expect([error, ids(await done(newest)).at(-1)]).toEqual([null, nights[11]]);
  });

  test('show only the nearest stop of a tour', async () => {
    const [band, reader] = await Promise.all(
      ['on_tour', 'waits_at_home'].map((name) => backend.person(name)),
    );
    await backend.sql(`update profiles set city = 'Pofadder' where id = $1`, [reader.id]);
    const series_id = randomUUID();
    const audience = { cities: ['Pofadder'], match_mode: 'any' };
    const stops: string[] = [];
    for (let stop = 1; stop <= 7; stop++) {
      const location = stop < 7 ? { lat: -33.9, lon: 18.4 } : { lat: -29.1, lon: 19.4 };
      stops.push(await post({ series_id, audience, event_date: daysAhead(stop), ...location }, band));
      await done(band.client.rpc('route_event', { p_event_id: stops.at(-1) }));
    }
    // A stop can't leave the tour; otherwise every stop would be a recommendation of its own.
    const leave = band.client.from('events').update({ series_id: null }).eq('id', stops[0]);
    expect((await leave).error?.code).toBe('42501');
    const newer = await backend.sql('select from events where series_id = $1 and new_since = created_at', [
      series_id,
    ]);
    expect(newer).toHaveLength(7);
    const suited = await done(reader.client.rpc('events_for_me', { p_lat: -29.1, p_lon: 19.4 }));
    expect(suited.map(({ id }: any) => id)).toContain(stops[6]);
  });

  test('an event with every category ranks low', async () => {
    const reader = await backend.person('likes_theremins');
    const others = Array.from({ length: 40 }, (_, index) => `kind_${index}`);
    const everything = await post({ event_date: daysAhead(5), categories: ['theremin', 'kazoo', ...others] });
    const concert = await post({ event_date: daysAhead(9), categories: ['theremin'] });
    const six = await post({
      event_date: daysAhead(4),
      category: 'music',
      categories: ['theremin', ...others.slice(5, 10)],
    });
    const suited = await done(reader.client.rpc('events_for_me', { p_tastes: [['theremin'], ['kazoo']] }));
    expect(suited.map(({ id }: any) => id)).toEqual([six, concert, everything]);
  });

  test('list matches of the next 14 days first, with five slots', async () => {
    const [reader, club] = [
      await backend.person('plays_ocarina', { birth_year: null }),
      await backend.person('ocarina_club'),
    ];
    const match = (days: number, row: object = {}, author?: Person) =>
      post({ event_date: daysAhead(days), categories: ['ocarina'], ...row }, author);
    const late = await match(20, { categories: ['ocarina', 'bagpipe'] });
    await match(3, { min_age: 18 });
    const nights: string[] = [];
    for (let night = 1; night <= 6; night++) nights.push(await match(night, {}, club));
    const suited = () => done(reader.client.rpc('events_for_me', { p_tastes: [['ocarina'], ['bagpipe']] }));
    const ids = (rows: any[]) => rows.map(({ id }) => id);
    const found = ids(await suited());
    expect(found).toHaveLength(5);
    expect(found.indexOf(late)).toBe(3);
    expect(nights).toEqual(expect.arrayContaining(found.filter((id) => id !== late)));
    await done(reader.client.from('profiles').update({ birth_date: '1990-01-01' }).eq('id', reader.id));
    expect(await suited()).toHaveLength(5);
    expect(ids(await suited()).indexOf(late)).toBe(4);
  });

  test('calculate the same taste score as the app', async () => {
    const taste = (who: Person, row: Record<string, unknown>) =>
      done(who.client.from('user_deep_profile').upsert({ user_id: who.id, profile_confidence: 0.5, ...row }));
    await taste(anna, {
      category_vector: { music: 1 },
      avg_spend: 1000,
      preferred_cities: ['Durban'],
      completion_rate: 0.9,
    });
    await taste(ben, { category_vector: ['x'], hour_buckets: [], avg_distance_km: 0 });
    const gig = await post({ category: 'music', event_time: '23:00', city: 'Durban', categories: ['jazz'] });
    expect(await done(organiser.client.rpc('route_event', { p_event_id: gig, p_kind: 'taste' }))).toBe(0);
    const [annas, bens] = await routes(gig);
    // Factors: 1 / √(1 + 0.6²), 2.5 of 24 hours and 1 of 7 days, free for a spender, a favourite city, a
    // mixed crowd, average trust.
    const parts = { cat: 0.857493, temporal: 0.119643, price: 0.8, location: 0.9, social: 0.75, trust: 1 };
    for (const [part, value] of Object.entries(parts))
      expect(Number(annas[`${part}_score`])).toBeCloseTo(value, 5);
    expect(Number(annas.route_score)).toBeCloseTo(0.833941, 5);
    expect(annas.route_reason).toBe(
      'strong category match, within usual travel radius, high-intent attendee',
    );
    expect(bens).toMatchObject({ cat_score: '0', route_reason: 'general interest signal' });
  });

  test('use the likes of users with similar taste', async () => {
    const [shared, other, unliked] = [await post(), await post(), await post()];
    const like = (who: Person, id: string) =>
      done(who.client.rpc('increment_vibe_count', { p_event_id: id, p_user_id: who.id }));
    for (const who of [anna, ben]) await like(who, shared);
    await like(ben, other);
    const scores = await done(
      anna.client.rpc('collaborative_scores', { p_event_ids: [shared, other, unliked] }),
    );
    expect(scores).toEqual([{ event_id: other, score: 1 }]);
  });

  test('notify a user once a day and never across a block', async () => {
    await done(ben.client.from('user_blocks').insert({ blocker_id: ben.id, blocked_id: cohost.id }));
    const invite = () =>
      done(
        cohost.client.rpc('invite_to_event', {
          p_event_id: event,
          p_user_ids: [anna.id, ben.id, cohost.id, anna.id],
        }),
      );
    expect([await invite(), await invite()]).toEqual([1, 0]);
    const [notice] = await done(
      anna.client.from('notifications').select('title, body').eq('type', 'event_invite'),
    );
    expect(notice).toEqual({ title: "You're invited 🎉", body: 'cohost invited you to "Rooftop jazz"' });
  });
});

describe('blocks at events', () => {
  let host: Person;
  let foe: Person;
  let party: string;
  const rowIds: Record<string, string> = {};

  beforeAll(async () => {
    [host, foe] = await Promise.all(['host', 'foe'].map((name) => backend.person(name)));
    party = await post({}, host);
    const at = { event_id: party };
    const put = async (table: string, row: object) => {
      rowIds[table] = await backend.insert(table, { ...at, ...row } as Record<string, unknown>);
    };
    await put('echoes', { user_id: host.id, body: 'Hi' });
    await put('pulse_requests', { user_id: host.id, content: 'Encore' });
    await put('event_gallery', { user_id: host.id, url: 'a.jpg' });
    await put('event_playlists', {});
    await put('event_polls', { author_id: host.id, question: 'Q', options: '["a", "b"]' });
    await put('event_moments', { user_id: host.id, media_url: 'u' });
    await put('event_carpools', { driver_id: anna.id, seats_available: 2, departure_area: 'CBD' });
    await put('event_guests', { guest_name: 'DJ', added_by: host.id });
    rowIds.event_playlist_tracks = await backend.insert('event_playlist_tracks', {
      playlist_id: rowIds.event_playlists,
      track_id: 't',
      title: 'Song',
      added_by: anna.id,
    });
    rowIds.clubs = await backend.insert('clubs', { name: 'Club', owner_id: host.id });
    rowIds.players = await backend.insert('players', { full_name: 'Foe', user_id: foe.id });
    await put('event_teams', { name: 'Hackers', leader_id: anna.id });
    await put('event_awards', { recipient_user_id: anna.id });
    await backend.insert('event_crowd_votes', { event_id: await post({}, anna), user_id: foe.id, level: 3 });
  });

  const here = () => ({ event_id: party });
  const own = () => ({ event_id: party, user_id: foe.id });
  type Deed = [string, () => Person, (db: Person['client']) => PromiseLike<{ error: any }>];
  const insert =
    (table: string, row: () => object) =>
    (db: Person['client']): PromiseLike<{ error: any }> =>
      db.from(table).insert(row());
  const actions: Deed[] = [
    ['answer', () => foe, insert('event_rsvps', () => ({ ...own(), status: 'going' }))],
    [
      'answer by function',
      () => foe,
      (db) => db.rpc('upsert_rsvp', { p_event_id: party, p_user_id: foe.id, p_status: 'maybe' }),
    ],
    ['wait for a place', () => foe, insert('event_waitlist', own)],
    ['touch down', () => foe, insert('live_checkins', own)],
    ['like', () => foe, insert('event_vibes', own)],
    ['react', () => foe, insert('event_reactions', () => ({ ...own(), reaction_key: 'fire' }))],
    ['vote on the crowd', () => foe, insert('event_crowd_votes', () => ({ ...own(), level: 1 }))],
    ['rate', () => foe, insert('event_ratings', () => ({ ...own(), rating: 1 }))],
    ['echo', () => foe, insert('echoes', () => ({ ...own(), body: 'Boo' }))],
    ['like an echo', () => foe, insert('echo_likes', () => ({ user_id: foe.id, echo_id: rowIds.echoes }))],
    ['ask on the board', () => foe, insert('pulse_requests', () => ({ ...own(), content: 'Boo' }))],
    [
      'vote on the board',
      () => foe,
      insert('pulse_votes', () => ({ user_id: foe.id, request_id: rowIds.pulse_requests })),
    ],
    ['post a photo', () => foe, insert('event_gallery', () => ({ ...own(), url: foe.file('b.jpg') }))],
    [
      'like a photo',
      () => foe,
      insert('event_gallery_likes', () => ({ user_id: foe.id, gallery_id: rowIds.event_gallery })),
    ],
    ['chat', () => foe, insert('event_chat_messages', () => ({ ...own(), message: 'Boo' }))],
    [
      'ask for a song',
      () => foe,
      insert('event_playlist_tracks', () => ({
        playlist_id: rowIds.event_playlists,
        track_id: 'x',
        title: 'x',
        added_by: foe.id,
      })),
    ],
    [
      'vote for a song',
      () => foe,
      (db) => db.rpc('vote_track', { p_track_id: rowIds.event_playlist_tracks, p_user_id: foe.id }),
    ],
    [
      'ask the crowd',
      () => foe,
      insert('event_polls', () => ({ ...here(), author_id: foe.id, question: 'x', options: ['a', 'b'] })),
    ],
    [
      'vote in the programme',
      () => foe,
      (db) =>
        db
          .from('event_polls')
          .update({ votes: { a: [foe.id] } })
          .eq('id', rowIds.event_polls),
    ],
    [
      'vote by function',
      () => foe,
      (db) => db.rpc('cast_poll_vote', { p_poll_id: rowIds.event_polls, p_option_ids: '[0]' }),
    ],
    ['post a moment', () => foe, insert('event_moments', () => ({ ...own(), media_url: foe.file('u.jpg') }))],
    [
      'react to a moment',
      () => foe,
      insert('event_moment_reactions', () => ({
        user_id: foe.id,
        moment_id: rowIds.event_moments,
        emoji: '🔥',
      })),
    ],
    [
      'offer a lift',
      () => foe,
      insert('event_carpools', () => ({
        ...here(),
        driver_id: foe.id,
        seats_available: 1,
        departure_area: 'x',
      })),
    ],
    [
      'ask for a lift',
      () => foe,
      insert('event_carpool_requests', () => ({
        ...here(),
        rider_id: foe.id,
        carpool_id: rowIds.event_carpools,
      })),
    ],
    [
      'ask for a lift as if to another event',
      () => foe,
      insert('event_carpool_requests', () => ({
        event_id: event,
        rider_id: foe.id,
        carpool_id: rowIds.event_carpools,
      })),
    ],
    [
      'cheer for a guest',
      () => foe,
      insert('event_guest_likes', () => ({ ...own(), guest_id: rowIds.event_guests })),
    ],
    ['predict', () => foe, (db) => db.rpc('cast_match_prediction', { p_event: party, p_side: 'draw' })],
    ['post a reel', () => foe, insert('reels', () => ({ ...own(), media_url: foe.file('u.jpg') }))],
    ['give a role', () => host, insert('event_roles', () => ({ ...own(), role: 'scanner' }))],
    ['make a leader', () => host, insert('event_teams', () => ({ ...here(), name: 'x', leader_id: foe.id }))],
    [
      'tag an identity',
      () => host,
      insert('event_guests', () => ({ ...here(), player_id: rowIds.players, added_by: host.id })),
    ],
    ['give an award', () => host, insert('event_awards', () => ({ ...here(), recipient_user_id: foe.id }))],
    [
      'hand a team on',
      () => host,
      (db) => db.from('event_teams').update({ leader_id: foe.id }).eq('id', rowIds.event_teams),
    ],
    [
      'hand an award on',
      () => host,
      (db) => db.from('event_awards').update({ recipient_user_id: foe.id }).eq('id', rowIds.event_awards),
    ],
    [
      'move a vote there',
      () => foe,
      (db) => db.from('event_crowd_votes').update(here()).eq('user_id', foe.id),
    ],
    [
      'enter a competitor',
      () => host,
      insert('sport_athletes', () => ({ ...here(), player_id: rowIds.players, name: 'x' })),
    ],
    [
      'ask into a club',
      () => host,
      insert('club_invitations', () => ({
        club_id: rowIds.clubs,
        inviter_id: host.id,
        invitee_id: foe.id,
      })),
    ],
  ];
  test.each([
    ['the host', () => [host, foe]],
    ['the guest', () => [foe, host]],
  ])('a block by %s ends all interaction at the event', async (_, pair) => {
    const [blocker, blocked] = pair();
    await done(blocker.client.from('user_blocks').insert({ blocker_id: blocker.id, blocked_id: blocked.id }));
    for (const [deed, who, attempt] of actions) {
      const { error } = await attempt(who().client);
      const refused = expect.stringMatching(/^permission denied: not possible with this person( unless|$)/);
      expect([deed, error?.message]).toEqual([deed, refused]);
    }
    await done(blocker.client.from('user_blocks').delete().eq('blocked_id', blocked.id));
  });

  test('a block removes the role and still allows deleting earlier content', async () => {
    await going(foe, party);
    await done(host.client.from('event_roles').insert({ ...own(), role: 'co_host' }));
    await done(foe.client.rpc('increment_vibe_count', { p_event_id: party, p_user_id: foe.id }));
    await done(host.client.from('user_blocks').insert({ blocker_id: host.id, blocked_id: foe.id }));
    await done(
      foe.client.rpc('upsert_rsvp', { p_event_id: party, p_user_id: foe.id, p_status: 'not_going' }),
    );
    await done(foe.client.rpc('decrement_vibe_count', { p_event_id: party, p_user_id: foe.id }));
    expect(await stored(party)).toMatchObject({ going: 0, vibe_count: 0 });
    expect(await rows('event_roles', party)).toBe(0);
  });
});

test('deleting an event deletes all of its rows', async () => {
  const mine = { event_id: event, user_id: anna.id };
  await backend.sql(`update events set event_time = '00:00' where id = $1`, [event]);
  for (const [table, row] of Object.entries({
    saved_events: {},
    event_followers: {},
    event_ratings: { rating: 5 },
    event_crowd_votes: { level: 2 },
    event_reminders: { remind_at: new Date().toISOString() },
    live_checkins: {},
    event_vibes: {},
  }))
    await done(anna.client.from(table).upsert({ ...mine, ...row }, { ignoreDuplicates: true }));
  await done(anna.client.rpc('record_event_view', { p_event_id: event, p_dwell_ms: 900, p_opened: true }));
  expect(await done(organiser.client.from('events').delete().eq('id', event).select('id'))).toEqual([
    { id: event },
  ]);
  const tables = await backend.sql(`
    select c.table_schema || '.' || c.table_name as name from information_schema.columns c join information_schema.tables t using (table_schema, table_name)
    where c.table_schema in ('public', 'app') and c.column_name = 'event_id' and t.table_type = 'BASE TABLE'`);
  expect(tables.length).toBeGreaterThan(40);
  for (const { name } of tables) expect([name, await rows(name)]).toEqual([name, 0]);
});

test('erasing an account removes its RSVPs and likes from the counts', async () => {
  const party = await post({ event_date: daysAhead(0) });
  await going(ben, party);
  const mine = { event_id: party, user_id: ben.id };
  await done(ben.client.from('event_vibes').insert(mine));
  await done(ben.client.from('live_checkins').insert(mine));
  await done(ben.client.from('echoes').insert({ ...mine, body: 'Bye' }));
  await done(ben.client.from('pulse_requests').insert({ ...mine, content: 'One more' }));
  await backend.sql('delete from auth.users where id = $1', [ben.id]);
  expect(await stored(party)).toMatchObject({
    going: 0,
    rsvp_count: 0,
    vibe_count: 0,
    touchdown_count: 0,
    here_count: 0,
    echo_count: 0,
  });
});

describe('recurring events', () => {
  const nightOf = (id: string | null) =>
    backend.sql('select *, event_date::text as day from events where id = $1', [id]);
  const weekAgo = daysAhead(-7);
  const repeating = (columns: object) =>
    backend.insert('events', {
      author_id: organiser.id,
      title: 'Kwaito Fridays',
      event_date: weekAgo,
      event_time: '20:00',
      is_recurring: true,
      recurrence_type: 'weekly',
      ...columns,
    });

  test('post the next night once, with team and vendors but without RSVPs', async () => {
    const past = await repeating({ secret_act: 'DJ Nobody Knows', secret_reveal_threshold: 50 });
    await backend.insert('event_rsvps', { event_id: past, user_id: anna.id, status: 'going' });
    await backend.insert('event_roles', { event_id: past, user_id: cohost.id, role: 'co_host' });
    const menu = [{ name: 'Kota', price: 45, available: false }, { name: 'Chips' }];
    const stall = { event_id: past, name: 'Kota Corner', menu_items: JSON.stringify(menu) };
    await backend.insert('event_vendors', stall);
    await backend.insert('event_stages', { event_id: past, name: 'Yard' });
    const [followSettings, recommendation] = [
      { notify_lineup: false },
      { route_score: 0.95, route_reason: 'for you' },
    ];
    await backend.insert('event_followers', { event_id: past, user_id: anna.id, ...followSettings });
    await backend.insert('event_traffic_routes', { event_id: past, user_id: anna.id, ...recommendation });
    // Run the jobs concurrently.
    const runJobsOnce = () => backend.sql('select run_jobs()');
    await Promise.all([backend.runJobs(), runJobsOnce(), runJobsOnce()]);
    const [old] = await nightOf(past);
    const [next] = await nightOf(old.next_event_id);
    // The next night starts with the full menu again.
    expect(
      await backend.sql(
        `select v.name, v.menu_items, s.name as stage from event_vendors v join event_stages s using (event_id)
         where event_id = $1`,
        [next.id],
      ),
    ).toEqual([
      { name: 'Kota Corner', menu_items: [{ name: 'Kota', price: 45 }, { name: 'Chips' }], stage: 'Yard' },
    ]);
    // Followers keep their notification settings for the next night.
    expect(
      await backend.sql(
        `select f.user_id, f.notify_lineup, f.notify_updates, r.route_reason
         from event_followers f join event_traffic_routes r using (event_id, user_id) where event_id = $1`,
        [next.id],
      ),
    ).toEqual([{ user_id: anna.id, notify_lineup: false, notify_updates: true, route_reason: 'for you' }]);
    const followed = async () =>
      (await done(anna.client.rpc('followed_events')))
        .map(({ id }: any) => id)
        .filter((id: string) => [past, next.id].includes(id));
    expect(await followed()).toEqual([next.id]);
    await anna.client.from('event_followers').delete().eq('event_id', next.id).throwOnError();
    expect(await followed()).toEqual([]);
    expect(old).toMatchObject({ going: 1, day: weekAgo });
    expect(next).toMatchObject({
      going: 0,
      title: 'Kwaito Fridays',
      day: daysAhead(0),
      secret_act: '▓▓▓▓▓▓',
    });
    const team = () => backend.sql('select user_id, role from event_roles where event_id = $1', [next.id]);
    expect(await team()).toEqual([{ user_id: cohost.id, role: 'co_host' }]);
    // Removing a team member from the past night also removes them from the next one.
    await organiser.client.from('event_roles').delete().eq('event_id', past).throwOnError();
    expect(await team()).toEqual([]);
    expect(await backend.sql(`select from events where title = 'Kwaito Fridays'`)).toHaveLength(2);
    await backend.sql('delete from events where id in ($1, $2)', [past, next.id]);
  });

  test('continue a long batch of next nights in the next run', async () => {
    await backend.runJobs();
    await backend.sql(`
      create function slowly() returns trigger language plpgsql as $$ begin perform pg_sleep(2.1); return new; end $$;
      create trigger slowly before insert on events for each row when (new.first_date is not null) execute function slowly()`);
    const nights = [await repeating({}), await repeating({})];
    const readPostedNights = () =>
      backend.sql('select from events where id = any ($1) and next_event_id is not null', [nights]);
    for (const count of [1, 2]) {
      await backend.runJobs();
      expect(await readPostedNights()).toHaveLength(count);
    }
    await backend.sql('drop function slowly cascade');
    await backend.sql(`delete from events where title = 'Kwaito Fridays'`);
  });

  test('add new team members to the next night, but not to earlier ones', async () => {
    const tonight = await repeating({ event_date: daysAhead(1) });
    const change = { p_event_id: tonight, p_payload: { event_time: '21:00' }, p_only_this_date: true };
    await organiser.client.rpc('update_event', change).throwOnError();
    const next = (await nightOf(tonight))[0].next_event_id;
    // New followers of this night follow the next one too.
    for (const table of ['event_followers', 'sport_event_followers']) {
      const follow = { event_id: tonight, user_id: anna.id, notify_results: false };
      await anna.client.from(table).upsert(follow, { onConflict: 'event_id,user_id' }).throwOnError();
      expect(await backend.sql(`select notify_results from ${table} where event_id = $1`, [next])).toEqual([
        { notify_results: false },
      ]);
    }
    const team = (event_id: string) =>
      backend.sql('select user_id, role from event_roles where event_id = $1 order by role', [event_id]);
    for (const [event_id, { id: user_id }, role] of [
      [tonight, cohost, 'scanner'],
      [next, anna, 'vip_manager'],
    ] as const) {
      await backend.insert('event_rsvps', { event_id, user_id, status: 'going' });
      await organiser.client.from('event_roles').insert({ event_id, user_id, role }).throwOnError();
    }
    const scanner = { user_id: cohost.id, role: 'scanner' };
    expect(await team(tonight)).toEqual([scanner]);
    const vips = { user_id: anna.id, role: 'vip_manager' };
    expect(await team(next)).toEqual([scanner, vips]);
    // A helper who isn't going to the next night isn't added to its team.
    await backend.insert('event_rsvps', { event_id: tonight, user_id: star.id, status: 'going' });
    await backend.insert('event_rsvps', { event_id: next, user_id: star.id, status: 'not_going' });
    const helper = { event_id: tonight, user_id: star.id, role: 'moderator' };
    await organiser.client.from('event_roles').insert(helper).throwOnError();
    expect(await team(next)).toEqual([scanner, vips]);
    await backend.sql('delete from events where id in ($1, $2)', [tonight, next]);
  });

  test('post the next night only after the host keeps their account', async () => {
    const leavingUser = await backend.person('leaving_host');
    const own = { p_user_id: leavingUser.id };
    const [coming, over] = [
      await repeating({ author_id: leavingUser.id, event_date: daysAhead(2) }),
      await repeating({ author_id: leavingUser.id }),
    ];
    const next = async (id: string) => (await nightOf((await nightOf(id))[0].next_event_id))[0];
    await leavingUser.client.rpc('request_deletion', own).throwOnError();
    await backend.sql('update events set event_date = $2 where id = $1', [coming, daysAhead(-2)]);
    await backend.runJobs();
    expect([await next(coming), await next(over)]).toEqual([undefined, undefined]);
    await leavingUser.client.rpc('keep_account', own).throwOnError();
    await backend.runJobs();
    expect(await next(coming)).toMatchObject({ status: 'published', day: daysAhead(5) });
    expect(await next(over)).toMatchObject({ status: 'published', day: daysAhead(0) });
    expect((await nightOf(coming))[0].status).toBe('cancelled');
    await backend.sql('delete from auth.users where id = $1', [leavingUser.id]);
  });

  test('skip dates that have already passed', async () => {
    const id = await repeating({ event_time: '00:00', end_time: '00:01' });
    await backend.runJobs();
    expect((await nightOf((await nightOf(id))[0].next_event_id))[0].day).toBe(daysAhead(7));
    await backend.sql('delete from events where title = $1', ['Kwaito Fridays']);
  });

  test("a failed next night doesn't block other events", async () => {
    await backend.sql('drop trigger t10_check_limits on events');
    const odd = await repeating({ title: 'x'.repeat(9000) });
    await backend.sql('select app.guard_every_table()');
    const used = await repeating({ recurrence_type: 'custom', recurrence_dates: [weekAgo] });
    const { data: planted } = await anna.client
      .from('events')
      .insert({
        title: 'Never',
        event_date: daysAhead(0),
        is_recurring: true,
        recurrence_type: 'custom',
        recurrence_dates: ['2099-99-99'],
      })
      .select('id')
      .single();
    await backend.sql('update events set event_date = $2 where id = $1', [planted!.id, weekAgo]);
    const validSeries = await repeating({});
    await backend.runJobs();
    const next = async (id: string) => (await nightOf(id))[0].next_event_id;
    expect([await next(odd), await next(used), await next(planted!.id)]).toEqual([null, null, null]);
    expect(await next(validSeries)).toBeTruthy();
    await backend.sql('delete from events where id = any ($1)', [
      [odd, used, planted!.id, validSeries, await next(validSeries)],
    ]);
  });

  test.each([
    ['called off', { status: 'cancelled' }],
    ['past its last day', { recurrence_end_date: daysAhead(-1) }],
    ['still to come', { event_date: daysAhead(1) }],
  ])('a series that is %s posts no further nights', async (_, columns) => {
    const id = await repeating(columns);
    await backend.runJobs();
    expect((await nightOf(id))[0].next_event_id).toBeNull();
    await backend.sql('delete from events where id = $1', [id]);
  });

  test.each([
    ['weekly', '2026-03-06', '2026-03-06', {}, '2026-03-13'],
    ['weekly', '2026-03-06', '2026-03-06', { recurrence_days: [5, 6] }, '2026-03-07'],
    ['weekly', '2026-03-06', '2026-03-07', { recurrence_days: [5, 6], recurrence_interval: 2 }, '2026-03-20'],
    ['monthly', '2026-01-31', '2026-02-28', {}, '2026-03-31'],
    ['annually', '2024-02-29', '2026-02-28', {}, '2027-02-28'],
    ['daily', '2026-03-06', '2026-03-08', { recurrence_interval: 3 }, '2026-03-09'],
    ['custom', '2026-03-06', '2026-03-06', { recurrence_dates: ['2026-05-01', '2026-04-01'] }, '2026-04-01'],
    ['custom', '2026-03-06', '2026-05-01', { recurrence_dates: ['2026-05-01', 'soon', '2027-02-30'] }, null],
    ['annually', '2026-03-06', '2026-03-06', { recurrence_interval: 2 }, '2027-03-06'],
    ['monthly', '2026-03-06', '2026-03-06', { recurrence_interval: 1000 }, null],
  ])(
    '%s from %s: after %s with %j, the next date is %s',
    async (recurrence_type, event_date, after, columns, next) => {
      const [{ day }] = await backend.sql(
        `select app.next_night_date(jsonb_populate_record(null::events, $1), $2)::text as day`,
        [JSON.stringify({ recurrence_type, event_date, ...columns }), after],
      );
      expect(day).toBe(next);
    },
  );
});
