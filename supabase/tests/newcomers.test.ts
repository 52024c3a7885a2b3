import { startBackend, type TestBackend } from '../../server/testing';

/** Fifty accounts made in a minute, in an app that has its people. */

type Person = Awaited<ReturnType<TestBackend['person']>>;

let backend: TestBackend;
let mob: Person[];
let regular: Person;

const done = async (call: PromiseLike<{ data: any; error: any }>) => {
  const { data, error } = await call;
  if (error) throw new Error(error.message);
  return data;
};
const tomorrow = new Date(Date.now() + 26 * 3_600_000).toISOString().slice(0, 10);
const post = ({ client, id }: Person, row: object = {}) =>
  done(
    client
      .from('events')
      .insert({ author_id: id, title: 'Party', event_date: tomorrow, ...row })
      .select('id, by_newcomer, auto_hidden')
      .single(),
  );
const settle = (who: Person[]) =>
  backend.sql(`update profiles set created_at = now() - interval '4 days' where id = any ($1)`, [
    who.map(({ id }) => id),
  ]);

beforeAll(async () => {
  backend = await startBackend();
  await backend.sql(`
    insert into auth.users (id, email) select gen_random_uuid(), 'regular' || n || '@example.com' from generate_series(1, 201) n;
    update profiles set created_at = now() - interval '1 year'`);
  regular = await backend.person('regular');
  await settle([regular]);
  mob = await Promise.all(Array.from({ length: 12 }, (_, at) => backend.person(`mob_${at}`)));
}, 60_000);
afterAll(() => backend?.stop());

test('ten of their events an hour show, none leads what is popular, and the others wait until they are settled', async () => {
  const posted = await Promise.all(mob.flatMap((who) => [post(who), post(who)]));
  expect(posted.filter((event) => !event.auto_hidden)).toHaveLength(10);
  const own = await post(regular);
  expect(own).toMatchObject({ by_newcomer: false, auto_hidden: false });
  for (const { client } of mob)
    for (const { id, auto_hidden } of posted)
      if (!auto_hidden) await client.from('event_vibes').insert({ event_id: id }); // refused for the own ones
  await backend.insert('event_vibes', { event_id: own.id, user_id: mob[0].id });
  const leading = async () =>
    Promise.all([
      done(backend.guest().rpc('find_popular_spots')).then((rows) => rows.map(({ id }: any) => id)),
      done(backend.guest().rpc('get_rising_events')).then((rows) => rows.map((row: any) => row.event_id)),
      done(backend.guest().rpc('happening_now')).then(([first]) => [first.id]),
    ]);
  expect(await leading()).toEqual([[own.id], [own.id], [own.id]]);

  await settle(mob);
  await backend.sql('select run_jobs()');
  const left = await backend.sql('select from events where by_newcomer or auto_hidden');
  expect([left.length, (await leading())[0].length]).toEqual([0, 8]);
});

test('their events stand behind the others of a day until somebody older answers', async () => {
  const event_date = new Date(Date.now() + 9 * 86_400_000).toISOString().slice(0, 10);
  const [host, fan, guest] = await Promise.all(
    ['new_host', 'new_fan', 'old_guest'].map((name) => backend.person(name)),
  );
  await settle([guest]);
  const early = await post(host, { event_date, event_time: '08:00', lat: -26, lon: 28 });
  await backend.sql('update events set auto_hidden = false where id = $1', [early.id]);
  const late = await post(regular, { event_date, event_time: '22:00' });
  const lists = async () => {
    const visitor = backend.guest();
    const near = visitor.rpc('events_near_first', { p_lat: -26, p_lon: 28 }, { get: true });
    const [byTime, nearFirst] = await Promise.all([
      done(visitor.rpc('events_by_time', { p_from: event_date, p_to: event_date })),
      done(near.eq('event_date', event_date)),
    ]);
    return [byTime.events, nearFirst].map((rows) => rows.map(({ id }: any) => id));
  };
  const answer = ({ client }: Person) =>
    done(client.from('event_rsvps').insert({ event_id: early.id, status: 'going' }));
  await answer(fan);
  expect(await lists()).toEqual(Array(2).fill([late.id, early.id]));
  await answer(guest);
  expect(await lists()).toEqual(Array(2).fill([early.id, late.id]));
});

test('two of their events a day are put before a person', async () => {
  const hosts = await Promise.all(Array.from({ length: 4 }, (_, at) => backend.person(`router_${at}`)));
  await backend.sql(`update profiles set city = 'Springbok' where id = $1`, [regular.id]);
  for (const who of hosts) {
    const { id } = await post(who, { audience: { cities: ['Springbok'] } });
    await done(who.client.rpc('route_event', { p_event_id: id }));
  }
  expect(await done(regular.client.from('event_traffic_routes').select('id'))).toHaveLength(2);
});

test('they take places at three events, so that fifty of them don’t sell out the week', async () => {
  const [guest] = await Promise.all([backend.person('takes_places')]);
  const answer = async (who: Person, row: object) => {
    const event_id = await backend.insert('events', {
      author_id: mob[0].id,
      title: 'Small',
      event_date: tomorrow,
      ...row,
    });
    return (await who.client.from('event_rsvps').insert({ event_id, status: 'going' })).error?.message;
  };
  const small = { capacity: 20 };
  const no = 'permission denied: new accounts take places at three events, and at more after three days';
  const answers = [small, {}, small, small, small, {}];
  const refusals = async (who: Person) => {
    const told: unknown[] = [];
    for (const row of answers) told.push(await answer(who, row));
    return told;
  };
  expect(await refusals(guest)).toEqual([undefined, undefined, undefined, undefined, no, undefined]);
  expect(await refusals(regular)).toEqual(Array(6).fill(undefined));
});

test('complaints hide ten events a day by themselves, also those of accounts that waited for it', async () => {
  const events = await Promise.all(
    Array.from({ length: 12 }, () =>
      backend.insert('events', { author_id: regular.id, title: 'Quiet evening', event_date: tomorrow }),
    ),
  );
  await settle(mob);
  for (const [at, target_id] of events.entries()) {
    for (let who = 0; who < 5; who++) {
      const reporter = mob[(at * 5 + who) % mob.length];
      await done(reporter.client.from('reports').insert({ target_id, target_type: 'event', reason: 'Spam' }));
    }
  }
  const hidden = await backend.sql('select from events where auto_hidden and id = any ($1)', [events]);
  expect(hidden).toHaveLength(10);
});

test('all who are not let in ring somebody ten times an hour together, then stand in silence, then not at all', async () => {
  const [star, friend] = await Promise.all(['rung_star', 'stars_friend'].map((name) => backend.person(name)));
  await backend.insert('follows', { follower_id: star.id, following_id: friend.id });
  const event_id = await backend.insert('events', { author_id: star.id, title: 'Hit', event_date: tomorrow });
  const echo = async (who: Person) => {
    const { id } = await done(
      who.client.from('echoes').insert({ event_id, body: 'Call me' }).select('id').single(),
    );
    return done(who.client.rpc('send_notification', { p_type: 'echo', p_subject_id: id }));
  };
  for (const who of mob) {
    await done(who.client.from('event_rsvps').insert({ event_id, status: 'going' }));
    for (let at = 0; at < 4; at++) await echo(who);
  }
  const rung = await backend.sql(
    'select is_silent, count(*)::integer as total from notifications where recipient_id = $1 group by 1 order by 1',
    [star.id],
  );
  expect(rung).toEqual([
    { is_silent: false, total: 10 },
    { is_silent: true, total: 20 },
  ]);
  expect(await echo(friend)).toBe(1);
});
