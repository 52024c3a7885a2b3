import { randomUUID } from 'node:crypto';
import type { Person } from '../../server/testing';
import {
  anna,
  backend,
  ben,
  checkIn,
  cohost,
  countRows,
  event,
  organiser,
  postEvent,
  readStoredEvent,
  rsvpGoing,
  scanner,
  setUpEvent,
  star,
} from './eventSetup';
import { daysAhead, unwrap } from './helpers';

setUpEvent();

describe('ownership', () => {
  test.each([
    ['a tour', 'series_id', () => backend.insert('event_series', { creator_id: ben.id, name: 'Tour' })],
    [
      'a tour without its own row',
      'series_id',
      async () => {
        const series_id = randomUUID();
        await postEvent({ series_id }, ben);
        return series_id;
      },
    ],
    [
      'a competition',
      'competition_id',
      () => backend.insert('competitions', { organizer_id: ben.id, name: 'League' }),
    ],
  ])('an event can only join %s of its author', async (_, column, make) => {
    const invalidRow = { [column]: await make() };
    await expect(postEvent(invalidRow)).rejects.toMatchObject({ code: '42501' });
    const own = await postEvent();
    expect((await organiser.client.from('events').update(invalidRow).eq('id', own)).error?.code).toBe(
      '42501',
    );
    await postEvent(invalidRow, ben);
  });

  test("another user's tour can't be taken over by its id", async () => {
    const id = randomUUID();
    await postEvent({ series_id: id }, ben);
    const take = (who: Person) => who.client.from('event_series').insert({ id, name: 'Mine' });
    expect((await take(organiser)).error?.code).toBe('42501');
    expect((await take(ben)).error).toBeNull();
  });
});

describe('invalid events', () => {
  let own: string;
  beforeAll(async () => {
    own = await postEvent({ title: 'Sound' });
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
  let rsvpId: string;
  let echo: string;
  let photo: string;
  let request: string;
  let route: string;

  beforeAll(async () => {
    rsvpId = (await rsvpGoing(anna)).id;
    const mine = { event_id: event, user_id: anna.id };
    echo = (
      await unwrap(
        anna.client
          .from('echoes')
          .insert({ ...mine, body: 'Loud!' })
          .select('id')
          .single(),
      )
    ).id;
    photo = (
      await unwrap(
        anna.client
          .from('event_gallery')
          .insert({ ...mine, url: anna.file('a.jpg') })
          .select('id')
          .single(),
      )
    ).id;
    request = (
      await unwrap(
        anna.client
          .from('pulse_requests')
          .insert({ ...mine, content: 'Encore' })
          .select('id')
          .single(),
      )
    ).id;
    route = (await unwrap(anna.client.from('routes').insert({ title: 'Friday' }).select('id').single())).id;
    await unwrap(anna.client.from('route_joins').insert({ route_id: route, user_id: anna.id }));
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
      (db) => db.from('event_rsvps').delete().eq('id', rsvpId),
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
          .insert({ rsvp_id: rsvpId, user_id: ben.id, event_id: event, token_str: 'x' }),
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
      const callArgs = Object.fromEntries(
        (args as string[]).filter((a) => a in values).map((a) => [a, values[a]]),
      );
      const { error } = await ben.client.rpc(name, callArgs);
      expect({ name, message: error?.message }).toEqual({
        name,
        message: expect.stringContaining('permission denied: not your account'),
      });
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
    const own = await postEvent({ ...claims, age_restriction: 18, auto_flagged: true });
    await unwrap(
      organiser.client
        .from('events')
        .update({ ...claims, title: 'New', author_id: ben.id, auto_flagged: false })
        .eq('id', own),
    );
    expect(await readStoredEvent(own)).toMatchObject({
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
    await postEvent({ id });
    await expect(postEvent({ id })).rejects.toMatchObject({ code: '23505' });
    const gone = { status: 'deleted', deleted_at: new Date().toISOString() };
    expect(await unwrap(organiser.client.from('events').update(gone).eq('id', id).select('id'))).toEqual([
      { id },
    ]);
    expect(await unwrap(ben.client.from('events').select('id').eq('id', id))).toEqual([]);
    await unwrap(
      organiser.client.from('events').update({ status: 'published', deleted_at: null }).eq('id', id),
    );
    expect((await readStoredEvent(id)).deleted_at).not.toBeNull();
  });

  test('update_event stores all of its columns or rejects the change', async () => {
    const own = await postEvent({ venue_name: 'Roof' });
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
    expect(await readStoredEvent(own)).toMatchObject({ title: 'Rooftop jazz', auto_flagged: true });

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
    await unwrap(save(payload));
    expect(await readStoredEvent(own)).toMatchObject({
      ...payload,
      venue_name: 'Roof',
      author_id: organiser.id,
    });
  });

  test('cancelling notifies users with a like or an RSVP once', async () => {
    const own = await postEvent();
    await rsvpGoing(anna, own);
    await unwrap(ben.client.rpc('increment_vibe_count', { p_event_id: own, p_user_id: ben.id }));
    const cancel = () =>
      unwrap(organiser.client.rpc('cancel_event', { p_event_id: own, p_caller_id: organiser.id }));
    expect([await cancel(), await cancel()]).toEqual([2, 0]);
    await unwrap(organiser.client.rpc('delete_event', { p_event_id: own }));
    expect(await countRows('notifications', own)).toBe(2);
    const { error } = await organiser.client.rpc('update_event', {
      p_event_id: own,
      p_payload: { title: 'Back' },
    });
    expect(error?.code).toBe('42501');
  });

  test('cancels an event even if notifying fails, and reports that', async () => {
    const own = await postEvent();
    await rsvpGoing(anna, own);
    await backend.sql(
      `alter table notifications add constraint unheard check (event_id is distinct from '${own}') not valid`,
    );
    const cancelled = organiser.client.rpc('cancel_event', { p_event_id: own, p_caller_id: organiser.id });
    expect(await unwrap(cancelled)).toBe(-1);
    await backend.sql('alter table notifications drop constraint unheard');
    expect(await readStoredEvent(own)).toMatchObject({ status: 'cancelled' });
  });
});

test('cancels several stops of a tour at the same time', async () => {
  const series_id = randomUUID();
  const stops: string[] = [];
  for (const city of ['Durban', 'Pretoria', 'Soweto', 'Knysna', 'Paarl'])
    stops.push(await postEvent({ series_id, city }));
  const callOff = (p_event_id: string) =>
    unwrap(organiser.client.rpc('cancel_event', { p_event_id, p_caller_id: organiser.id }));
  await Promise.all(stops.slice(1, 4).map(callOff));
  await callOff(stops[4]);
  expect(await readStoredEvent(stops[0])).toMatchObject({ tour_stops: 1, tour_cities: 1 });
});

describe('deleting an event', () => {
  type Way = (id: string) => PromiseLike<{ data: any; error: any }>;
  const requests: [string, Way][] = [
    ['by function', (id) => organiser.client.rpc('delete_event', { p_event_id: id })],
    ['by mark', (id) => organiser.client.from('events').update({ status: 'deleted' }).eq('id', id)],
    ['for good', (id) => organiser.client.from('events').delete().eq('id', id)],
  ];
  test.each(requests)('%s: notifies guests once and updates open pages', async (way, remove) => {
    const party = await postEvent({ title: `Gone ${way}` });
    await rsvpGoing(anna, party);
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
    await unwrap(remove(party));
    while (!received.length) await new Promise((next) => setTimeout(next, 20));
    expect(received).toEqual([party]);
    const notices = await unwrap(
      anna.client.from('notifications').select('type, body').like('body', `%"Gone ${way}"%`),
    );
    expect(notices).toEqual([
      { type: 'event_cancelled', body: `"Gone ${way}" has been cancelled by the organizer.` },
    ]);
  });

  test('a cancelled past event sends no notifications', async () => {
    const party = await postEvent();
    await rsvpGoing(anna, party);
    await backend.sql('update events set event_date = app.today() - 7 where id = $1', [party]);
    await unwrap(organiser.client.rpc('delete_event', { p_event_id: party }));
    expect(await countRows('notifications', party)).toBe(0);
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
      const party = await postEvent({ event_date: daysAhead(0), rsvp_tiers: [{ id: 'vip' }] }, cohost);
      const scanners = { event_id: party, user_id: scanner.id, role: 'scanner' };
      await backend.insert('event_roles', scanners);
      const rsvpId = (await rsvpGoing(guest, party)).id;
      await backend.sql(`update events set ${change} where id = $1`, [party]);

      const db = guest.client;
      const mine = { event_id: party, user_id: guest.id };
      const named = { p_event_id: party, p_user_id: guest.id };
      const refused = async (call: PromiseLike<{ error: any }>) =>
        expect((await call).error?.message).toBe(`permission denied: ${refusal}`);
      await refused(db.rpc('generate_ticket_token', { p_rsvp_id: rsvpId }));
      await refused(db.from('ticket_tokens').insert({ ...mine, rsvp_id: rsvpId, token_str: '' }));
      await refused(db.from('live_checkins').insert(mine));
      await refused(db.rpc('check_in_live', { ...named, p_lat: null, p_lon: null }));
      const atDoor =
        refusal === tooYoung ? 'this Yolv is 18+, and by their profile this guest is younger' : refusal;
      expect((await unwrap(checkIn(scanner, guest.username, party))).refusal).toBe(
        `permission denied: ${atDoor}`,
      );
      await refused(db.rpc('upsert_rsvp_tier', { ...named, p_tier_id: 'vip' }));
      await refused(db.from('event_rsvps').update({ status: 'maybe' }).eq('id', rsvpId));
      // Withdrawing an RSVP is always possible; renewing it isn't.
      await unwrap(db.rpc('upsert_rsvp', { ...named, p_status: 'not_going' }));
      await refused(db.rpc('upsert_rsvp', { ...named, p_status: 'going' }));
      await unwrap(db.rpc('remove_rsvp', named));
      await refused(db.from('event_rsvps').insert({ ...mine, status: 'going' }));
    },
  );

  test("when suspended, stays open to its team and keeps guests' tickets", async () => {
    const people = ['host', 'doorman', 'guest', 'banned', 'unsure', 'gone', 'cut_off', 'dj', 'late_dj'].map(
      (name) => backend.person(`held_${name}`),
    );
    const [host, doorman, guest, banned, maybeGuest, gone, cutOff, dj, lateDj] = await Promise.all(people);
    const texts = {
      title: 'Kwela night',
      description: 'Thabo owes me',
      media: [{ url: host.file('thabo.jpg') }],
    };
    const tiers = { rsvp_tiers: [{ id: 'vip', name: 'VIP', price: 50 }] };
    const party = await postEvent(
      { ...texts, ...tiers, event_date: daysAhead(0), venue_name: 'The Yard' },
      host,
    );
    for (const person of [doorman, guest, banned, maybeGuest, gone]) await rsvpGoing(person, party);
    await backend.insert('event_roles', { event_id: party, user_id: doorman.id, role: 'scanner' });
    for (const { client, id } of [maybeGuest, cutOff])
      await unwrap(client.rpc('upsert_rsvp', { p_event_id: party, p_user_id: id, p_status: 'maybe' }));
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
    await unwrap(host.client.rpc('update_event', { p_event_id: party, p_payload }));
    const tickets = async (who: Person) => unwrap(who.client.rpc('own_tickets'));
    const [ticket] = await tickets(guest);
    expect(ticket.events).toMatchObject({
      title: 'Kwela night',
      event_time: '21:30',
      auto_hidden: true,
      ...tiers,
    });
    expect(ticket.events.venue_name).toBe('Pay to … at Gate 4');
    const notices = await unwrap(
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
    // Returns 1 if the user can read the event, 0 if not.
    const reads = async (who: Person) =>
      (await unwrap(who.client.from('events').select('description').eq('id', party))).length;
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

    const text = await unwrap(guest.client.rpc('generate_ticket_token', { p_rsvp_id: ticket.id }));
    const scan = { p_id: randomUUID(), p_event_id: party, p_user_id: guest.id, p_ticket: text };
    expect((await unwrap(doorman.client.rpc('secure_check_in', scan))).admission_id).toBe(scan.p_id);
    expect((await unwrap(checkIn(doorman, banned.username, party))).refusal).toBeNull();
    expect((await unwrap(checkIn(doorman, gone.username, party))).admission_id).toBeNull();
    await unwrap(guest.client.from('live_checkins').insert({ event_id: party, user_id: guest.id }));
    const counts = await unwrap(doorman.client.rpc('event_counts', { p_event_id: party }));
    expect(counts).toMatchObject({ door: 2, here: 1 });
    const tierRequests = [maybeGuest, ben, banned].map((who) =>
      who.client.rpc('upsert_rsvp_tier', { p_event_id: party, p_user_id: who.id, p_tier_id: 'vip' }),
    );
    for (const { error } of await Promise.all(tierRequests)) expect(error?.code).toBe('42501');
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
    const mine = { event_id: await postEvent({ event_date: daysAhead(0) }, host), user_id: guest.id };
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
  ])('%s: Echoes and ratings', async (_, change, isAccepted) => {
    const party = await postEvent({}, cohost);
    await backend.sql(`update events set ${change} where id = $1`, [party]);
    const echo = await anna.client
      .from('echoes')
      .insert({ event_id: party, user_id: anna.id, body: 'What a night' });
    const rating = await anna.client.rpc('submit_event_rating', {
      p_event_id: party,
      p_user_id: anna.id,
      p_rating: 5,
    });
    expect([!echo.error, !rating.error]).toEqual([isAccepted, isAccepted]);
  });
});

describe('a secret headliner', () => {
  test('stays hidden until enough users are going, then stays visible', async () => {
    const party = await postEvent({ secret_act: 'The Big Name', secret_reveal_threshold: 2 });
    const visible = async () =>
      (await unwrap(ben.client.from('events').select('secret_act').eq('id', party).single())).secret_act;
    await rsvpGoing(anna, party);
    expect(await visible()).toBe('▓▓▓▓▓▓');
    // A form sends the hidden name back unchanged, and RLS refuses a stranger's upsert.
    await unwrap(
      organiser.client.from('events').update({ secret_act: '▓▓▓▓▓▓', city: 'Durban' }).eq('id', party),
    );
    await ben.client
      .from('events')
      .upsert({ id: party, title: 'x', secret_act: 'Nobody' }, { ignoreDuplicates: true });
    await rsvpGoing(ben, party);
    expect(await visible()).toBe('The Big Name');
    await unwrap(ben.client.rpc('remove_rsvp', { p_event_id: party, p_user_id: ben.id }));
    expect(await visible()).toBe('The Big Name');
  });

  test("an upsert can't overwrite the hidden name with its placeholder", async () => {
    const id = await postEvent({ secret_reveal_threshold: 1 });
    const send = (secret_act: string, who = organiser) =>
      who.client
        .from('events')
        .upsert({ id, title: 'Party', secret_act }, { ignoreDuplicates: who !== organiser });
    await send('Nobody', ben);
    for (const secret of ['The Late Name', '▓▓▓▓▓▓']) {
      expect((await send(secret)).error).toBeNull();
      expect(await readStoredEvent(id)).toMatchObject({ secret_act: '▓▓▓▓▓▓' });
    }
    await rsvpGoing(anna, id);
    expect(await readStoredEvent(id)).toMatchObject({ secret_act: 'The Late Name' });
  });
});

describe('blocks at events', () => {
  let host: Person;
  let foe: Person;
  let party: string;
  const rowIds: Record<string, string> = {};

  beforeAll(async () => {
    [host, foe] = await backend.people('host', 'foe');
    party = await postEvent({}, host);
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
    await backend.insert('event_crowd_votes', {
      event_id: await postEvent({}, anna),
      user_id: foe.id,
      level: 3,
    });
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
    await unwrap(
      blocker.client.from('user_blocks').insert({ blocker_id: blocker.id, blocked_id: blocked.id }),
    );
    for (const [actionName, who, attempt] of actions) {
      const { error } = await attempt(who().client);
      const refused = expect.stringMatching(/^permission denied: not possible with this person( unless|$)/);
      expect({ deed: actionName, message: error?.message }).toEqual({ deed: actionName, message: refused });
    }
    await unwrap(blocker.client.from('user_blocks').delete().eq('blocked_id', blocked.id));
  });

  test('a block removes the role and still allows deleting earlier content', async () => {
    await rsvpGoing(foe, party);
    await unwrap(host.client.from('event_roles').insert({ ...own(), role: 'co_host' }));
    await unwrap(foe.client.rpc('increment_vibe_count', { p_event_id: party, p_user_id: foe.id }));
    await unwrap(host.client.from('user_blocks').insert({ blocker_id: host.id, blocked_id: foe.id }));
    await unwrap(
      foe.client.rpc('upsert_rsvp', { p_event_id: party, p_user_id: foe.id, p_status: 'not_going' }),
    );
    await unwrap(foe.client.rpc('decrement_vibe_count', { p_event_id: party, p_user_id: foe.id }));
    expect(await readStoredEvent(party)).toMatchObject({ going: 0, vibe_count: 0 });
    expect(await countRows('event_roles', party)).toBe(0);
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
    await unwrap(anna.client.from(table).upsert({ ...mine, ...row }, { ignoreDuplicates: true }));
  await unwrap(anna.client.rpc('record_event_view', { p_event_id: event, p_dwell_ms: 900, p_opened: true }));
  await backend.insert('event_waitlist', mine);
  const [{ id: rsvp_id }] = await backend.sql('select id from event_rsvps where event_id = $1', [event]);
  await backend.insert('ticket_tokens', { ...mine, rsvp_id, token_str: 'ticket' });
  expect(await unwrap(organiser.client.from('events').delete().eq('id', event).select('id'))).toEqual([
    { id: event },
  ]);
  const tables = await backend.sql(`
    select c.table_schema || '.' || c.table_name as name from information_schema.columns c join information_schema.tables t using (table_schema, table_name)
    where c.table_schema in ('public', 'app') and c.column_name = 'event_id' and t.table_type = 'BASE TABLE'`);
  expect(tables.length).toBeGreaterThan(40);
  for (const { name } of tables) expect([name, await countRows(name)]).toEqual([name, 0]);
});

test('erasing an account removes its RSVPs and likes from the counts', async () => {
  const party = await postEvent({ event_date: daysAhead(0) });
  await rsvpGoing(ben, party);
  const mine = { event_id: party, user_id: ben.id };
  await unwrap(ben.client.from('event_vibes').insert(mine));
  await unwrap(ben.client.from('live_checkins').insert(mine));
  await unwrap(ben.client.from('echoes').insert({ ...mine, body: 'Bye' }));
  await unwrap(ben.client.from('pulse_requests').insert({ ...mine, content: 'One more' }));
  await backend.sql('delete from auth.users where id = $1', [ben.id]);
  expect(await readStoredEvent(party)).toMatchObject({
    going: 0,
    rsvp_count: 0,
    vibe_count: 0,
    touchdown_count: 0,
    here_count: 0,
    echo_count: 0,
  });
});
