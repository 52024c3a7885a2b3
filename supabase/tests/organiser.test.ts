/*
 * Exercises an event backend's access rules, notifications and statistics for hosts, helpers,
 * performers and award winners. One backend serves the whole run: `backend.insert` and
 * `backend.sql` set up or inspect rows, while calls through a person's `client` are the behaviour
 * under test. Five people and one event are created once and shared, so rows left by one test stay
 * visible to those after it. Several expected counts add up rows from both setup hooks, which
 * makes the order of the tests matter. Tests that need a clean slate create their own people and
 * events.
 */
import { type Person, startBackend, type TestBackend } from '../../server/testing';
import { unwrap } from './helpers';

let backend: TestBackend;
let host: Person;
let cohost: Person;
let fan: Person;
let ghost: Person;
let stranger: Person;
let event: string;

/**
 * Returns the new event's id. The date is the UTC day two hours from now: at 23:00 UTC on 1 March
 * the result is 2 March, because the ISO string is cut to its first ten characters.
 */
const post = (author: Person, title: string) =>
  backend.insert('events', {
    author_id: author.id,
    title,
    event_date: new Date(Date.now() + 7_200_000).toISOString().slice(0, 10),
  });

beforeAll(async () => {
  backend = await startBackend();
  // The order of the names must match the order of the variables, since later assertions look for
  // these exact usernames.
  [host, cohost, fan, ghost, stranger] = await backend.people(
    'uncle_host',
    'right_hand',
    'kea_fan',
    'quiet_ghost',
    'stranger',
  );
  event = await post(host, 'Kwela night');
  // The stranger is left out on purpose: several tests need a user with no RSVP to this event.
  for (const { id } of [cohost, fan, ghost])
    await backend.insert('event_rsvps', { event_id: event, user_id: id, status: 'going' });
  await backend.insert('event_roles', { event_id: event, user_id: cohost.id, role: 'co_host' });
  // Only the profile's mode changes, so the RSVP made above keeps existing. Host activity later
  // lists that RSVP under the real username but the same user's other actions under an alias.
  await backend.sql(`update profiles set identity_mode = 'ghost' where id = $1`, [ghost.id]);
}, 60_000);
// If `startBackend` fails, `backend` is still undefined. The optional call then keeps this hook
// from adding a second error that would distract from the first.
afterAll(() => backend?.stop());

describe('the team', () => {
  // Returns the raw response, so that a test can either unwrap it or inspect its error. The
  // default for `event_id` is evaluated on each call, after `beforeAll` has assigned `event`.
  const give = (who: Person, to: Person, event_id = event) =>
    who.client.from('event_roles').insert({ event_id, user_id: to.id, role: 'scanner' });
  // Reduces each row to a `[username, role]` pair; the team is always that of the shared event.
  const team = async ({ client }: Person) =>
    (await unwrap(client.rpc('event_team', { p_event_id: event }))).map((row: any) => [
      row.username,
      row.role,
    ]);

  // The attempts are wrapped in functions because this table is built while tests are being
  // collected, when `host`, `fan` and `event` are still undefined.
  test.each([
    ['a user without an RSVP', () => give(host, stranger)],
    ['a guest, assigned by a co-host', () => give(cohost, fan)],
    ['a guest, assigned by themselves', () => give(fan, fan)],
    ['an event of another host', async () => give(host, fan, await post(stranger, 'Not yours'))],
  ])('rejects a role for %s', async (_, attempt) => {
    // 42501 is PostgreSQL's code for insufficient privilege, which a row-level security violation
    // also raises.
    expect((await attempt()).error?.code).toBe('42501');
  });

  test('the host can assign, list and remove roles', async () => {
    await unwrap(give(host, ghost));
    // The comparison is order-sensitive: the co-host comes before the scanner. The user in ghost
    // mode appears with the real username here.
    expect(await team(host)).toEqual([
      ['right_hand', 'co_host'],
      ['quiet_ghost', 'scanner'],
    ]);
    // Asking for the team without being the host gives an empty list, not an error, and this
    // includes the co-host.
    expect([await team(cohost), await team(stranger)]).toEqual([[], []]);
    // Puts the team back to the co-host alone. The filter names no event, which is enough because
    // this user holds a single role.
    await unwrap(host.client.from('event_roles').delete().eq('user_id', ghost.id));
    expect(await team(host)).toHaveLength(1);
  });

  test('a full event can still add helpers from users allowed to come', async () => {
    const [full, going, maybeHelper] = await backend.people('full_host', 'last_place', 'would_help');
    const night = await post(full, 'Sold out');
    // With one place, the first "going" fills the event, so the second person's "going" has to
    // fail while "maybe" is still accepted.
    await backend.sql('update events set capacity = 1 where id = $1', [night]);
    const answer = (who: Person, p_status: string) =>
      who.client.rpc('upsert_rsvp', { p_event_id: night, p_user_id: who.id, p_status });
    await unwrap(answer(going, 'going'));
    expect((await answer(maybeHelper, 'going')).error?.message).toMatch(/full/);
    await unwrap(answer(maybeHelper, 'maybe'));
    // A "maybe" is enough to become a helper, so the role doesn't need one of the limited places.
    // The guest list is then read as that helper, using the new role.
    await unwrap(give(full, maybeHelper, night));
    await unwrap(maybeHelper.client.rpc('guest_list', { p_event_id: night }));
    // Having an RSVP row isn't sufficient by itself: a "not going" answer still leads to a refused
    // role.
    await unwrap(answer(stranger, 'not_going'));
    expect((await give(full, stranger, night)).error?.code).toBe('42501');
  });

  test('notifies the host once that a helper is missing, without the reason', async () => {
    const author = await backend.person('worried_host');
    // The direction matters: `from` is the one who blocks. A helper blocking the host gives a
    // notice, while the host blocking the helper gives none.
    const block = (from: Person, to: Person) =>
      from.client.from('user_blocks').insert({ blocker_id: from.id, blocked_id: to.id });
    // Each entry holds a username, the way the helper drops out, and how many notices the host
    // should get. The functions return the last response unawaited or as a promise, and the loop
    // below unwraps it.
    const absences: [string, (helper: Person, night: string) => PromiseLike<any>, number][] = [
      ['blocks', (helper) => block(helper, author), 1],
      ['blocked', (helper) => block(author, helper), 0],
      [
        'tagged_stranger', // has no RSVP, so notifying the host would reveal the block
        async (helper) => {
          await backend.sql('delete from event_rsvps where user_id = $1', [helper.id]);
          return block(helper, author);
        },
        0,
      ],
      ['leaves', ({ client, id }) => client.rpc('request_deletion', { p_user_id: id }), 1],
      [
        'says_no',
        ({ client, id }, night) =>
          client.rpc('upsert_rsvp', { p_event_id: night, p_user_id: id, p_status: 'not_going' }),
        1,
      ],
      [
        'answers_nothing_before', // has no RSVP before declining, like a weekly event's team, which is copied to the next night
        async ({ client, id }, night) => {
          await backend.sql('delete from event_rsvps where user_id = $1', [id]);
          return client.rpc('upsert_rsvp', { p_event_id: night, p_user_id: id, p_status: 'not_going' });
        },
        1,
      ],
      [
        'says_maybe_first',
        async ({ client, id }, night) => {
          // The passing "maybe" must not use up or double the notice: after both answers the host
          // has exactly one.
          const say = (p_status: string) =>
            client.rpc('upsert_rsvp', { p_event_id: night, p_user_id: id, p_status });
          await unwrap(say('maybe'));
          return say('not_going');
        },
        1,
      ],
      [
        'takes_back',
        ({ client, id }, night) => client.rpc('remove_rsvp', { p_event_id: night, p_user_id: id }),
        1,
      ],
    ];
    // The same text is expected for every cause, so the host can't tell a block from a declined
    // invitation or a deleted account.
    const body = `Your scanner isn't coming to "Late" any more. Look for somebody else.`;
    for (const [name, leave, times] of absences) {
      const helper = await backend.person(name);
      const night = { author_id: author.id, title: 'Late', event_date: '2099-01-01' };
      // `at` is the event and user pair shared by the three rows below. Every case gets a new
      // event, so notices from earlier cases don't enter its count although the host is the same.
      const at = { event_id: await backend.insert('events', night), user_id: helper.id };
      await backend.insert('event_rsvps', { ...at, status: 'going' });
      await backend.insert('event_roles', { ...at, role: 'scanner' });
      // The helper is both scanner and DJ, yet one notice is expected, and it names the scanner
      // role.
      await backend.insert('event_guests', { ...at, role: 'dj' });
      await unwrap(leave(helper, at.event_id));
      const told = await backend.sql(
        `select actor_id, body from notifications where event_id = $1 and recipient_id = $2 and type = 'team_gap'`,
        [at.event_id, author.id],
      );
      // The name is on both sides only to show which case failed. `Array(0).fill(…)` is an empty
      // list and `Array(1).fill(…)` holds one notice; the null `actor_id` keeps the helper's
      // identity out of it.
      expect([name, told]).toEqual([name, Array(times).fill({ actor_id: null, body })]);
    }
  });

  test('performers can remove only their own name from the line-up', async () => {
    const [author, dj, other] = await backend.people('books_djs', 'not_me', 'mc');
    const night = { author_id: author.id, title: 'Late', event_date: '2099-01-01' };
    const event_id = await backend.insert('events', night);
    for (const { id } of [dj, other])
      await backend.insert('event_guests', { event_id, user_id: id, role: 'dj', added_by: author.id });
    // The filter matches both performers' rows, so it is the backend's rules that limit the
    // deletion to the caller's own. `select` returns the rows that were really deleted.
    const deletedRows = await unwrap(
      dj.client.from('event_guests').delete().eq('event_id', event_id).select('user_id'),
    );
    expect(deletedRows).toEqual([{ user_id: dj.id }]);
    // No filter on the recipient here, so the single row also shows that the other performer
    // wasn't notified.
    expect(
      await backend.sql('select recipient_id, body from notifications where event_id = $1', [event_id]),
    ).toEqual([
      { recipient_id: author.id, body: `Your DJ isn't coming to "Late" any more. Look for somebody else.` },
    ]);
  });

  test('keeping the account clears the missing-performer notice', async () => {
    const [author, dj] = await backend.people('books_anew', 'nearly_left');
    const night = { author_id: author.id, title: 'Late', event_date: '2099-01-01' };
    const event_id = await backend.insert('events', night);
    await backend.insert('follows', { follower_id: dj.id, following_id: author.id });
    await backend.insert('event_guests', { event_id, user_id: dj.id, role: 'dj', added_by: author.id });
    // Filters by event only, so an empty result means that no notice of any type is left for
    // anybody.
    const readNotices = () =>
      backend.sql('select recipient_id from notifications where event_id = $1', [event_id]);
    await unwrap(dj.client.rpc('request_deletion', { p_user_id: dj.id }));
    expect(await readNotices()).toEqual([{ recipient_id: author.id }]);
    await unwrap(dj.client.rpc('keep_account', { p_user_id: dj.id }));
    expect(await readNotices()).toEqual([]);
  });

  test('updates the notice when a helper changes the RSVP or is removed', async () => {
    const [author, helper] = [await backend.person('calm_host'), await backend.person('undecided')];
    const night = { author_id: author.id, title: 'Later', event_date: '2099-01-01' };
    const at = { event_id: await backend.insert('events', night), user_id: helper.id };
    // Goes through the helper's own client, so each answer takes the same path as a real change of
    // RSVP.
    const say = (p_status: string) =>
      unwrap(helper.client.rpc('upsert_rsvp', { p_event_id: at.event_id, p_user_id: helper.id, p_status }));
    const readNotifications = async (who: Person) =>
      (
        await backend.sql('select type from notifications where event_id = $1 and recipient_id = $2', [
          at.event_id,
          who.id,
        ])
      ).map(({ type }) => type);
    await say('going');
    await unwrap(give(author, helper, at.event_id));
    const { event_id } = at;
    const lift = { event_id, driver_id: helper.id, seats_available: 2, departure_area: 'CBD' };
    // Makes the helper a driver with the host as an accepted rider. A "not going" therefore
    // affects the host twice: a missing scanner and a doubtful lift.
    const carpool_id = await backend.insert('event_carpools', lift);
    await backend.insert('event_carpool_requests', {
      event_id,
      carpool_id,
      rider_id: author.id,
      status: 'accepted',
    });
    // The second round shows that withdrawing the notices doesn't stop them from being created
    // again. The types are sorted because the query has no `order by`.
    for (const _ of ['by a wrong tap', 'in earnest']) {
      await say('not_going');
      expect((await readNotifications(author)).sort()).toEqual(['lift_doubt', 'team_gap']);
      await say('going');
      expect(await readNotifications(author)).toEqual([]);
    }
    await unwrap(author.client.from('event_roles').delete().eq('event_id', at.event_id));
    // This is the helper's only notification for the event: neither getting the role nor changing
    // the answer has left one.
    expect(await readNotifications(helper)).toEqual(['role_over']);
    // Drivers need no RSVP, so their first one may be "not going".
    await backend.sql('delete from event_rsvps where event_id = $1', [event_id]);
    // With the RSVP deleted, this answer creates a row instead of changing one. The role is gone
    // too, so only the lift notice remains.
    await say('not_going');
    expect(await readNotifications(author)).toEqual(['lift_doubt']);
    // The role can only be given again to somebody whose answer allows it, so the RSVP has to be
    // "going" before the loop.
    await say('going');
    for (let i = 0; i < 8; i++) {
      await unwrap(give(author, helper, at.event_id));
      await unwrap(author.client.from('event_roles').delete().eq('event_id', at.event_id));
    }
    // The removal before the loop and the eight inside it make nine, but the helper is notified of
    // only five.
    expect(await readNotifications(helper)).toHaveLength(5);
    // The limit also applies across events of the same host.
    const next = { ...at, event_id: await backend.insert('events', night) };
    await backend.insert('event_rsvps', { ...next, status: 'going' });
    await unwrap(give(author, helper, next.event_id));
    await unwrap(author.client.from('event_roles').delete().eq('event_id', next.event_id));
    expect(
      await backend.sql('select type from notifications where event_id = $1 and recipient_id = $2', [
        next.event_id,
        helper.id,
      ]),
    ).toEqual([]);
  });
});

describe('host activity', () => {
  const read = (who: Person, args = {}) => unwrap(who.client.rpc('host_activity', args));
  // Sorting makes the result independent of the order in which the rows arrive, so tests can
  // compare plain lists.
  const describeRows = (rows: any[]) => rows.map(({ kind, person }) => `${kind} ${person.username}`).sort();
  /** Maximum length allowed by the form. */
  const REVIEW = 'The stairs were dark. '.padEnd(300, '.');

  beforeAll(async () => {
    // The host also writes an Echo, but gets no vibe. That Echo must not show up in the host's own
    // activity, and the counts below depend on this.
    for (const { id: user_id } of [fan, ghost, host]) {
      if (user_id !== host.id) await backend.insert('event_vibes', { event_id: event, user_id });
      await backend.insert('echoes', { event_id: event, user_id, body: 'Here we go' });
    }
    for (const { id: user_id } of [fan, ghost])
      await backend.insert('event_ratings', { event_id: event, user_id, rating: 4, review: REVIEW });
    for (const { id } of [fan, ghost])
      await backend.insert('follows', { follower_id: id, following_id: host.id });
    // A second event makes the unfiltered list differ from the one for a single event: it adds
    // this vibe and the two follows.
    const other = await post(host, 'Second night');
    await backend.insert('event_vibes', { event_id: other, user_id: fan.id });
  });

  test('is visible to the host, with aliases for hidden users', async () => {
    const rows = await read(host, { p_event_id: event });
    // Keeps only the rows with a real username. The three missing from the nine are the ghost's
    // vibe, Echo and rating, which appear under another name.
    const visibleNames = describeRows(rows).filter((row) => /kea_fan|quiet_ghost|right_hand/.test(row));
    // Three RSVPs, two vibes, two Echoes and two ratings make nine. Follows belong to no event and
    // aren't included.
    expect(rows).toHaveLength(9);
    expect(rows.find(({ kind }: any) => kind === 'rating').words).toBe(REVIEW);
    expect(visibleNames).toEqual([
      'echo kea_fan',
      'rating kea_fan',
      'rsvp kea_fan',
      'rsvp quiet_ghost',
      'rsvp right_hand',
      'vibe kea_fan',
    ]);
    // RSVP rows are left out because they show the real user. For the others the whole row is
    // searched as JSON, so the id may not appear in any field, however deep.
    const hiding = rows.filter(
      ({ person, kind }: any) => person.identity_mode === 'ghost' && kind !== 'rsvp',
    );
    expect(JSON.stringify(hiding)).not.toContain(ghost.id);
    // The table doesn't link the review to the user in ghost mode.
    expect(await unwrap(host.client.from('event_ratings').select('user_id'))).toEqual([]);
    // Signed-in users who aren't the host get an empty list, even the co-host, whereas a guest may
    // not call the function at all.
    for (const who of [cohost, fan, stranger]) expect(await read(who, { p_event_id: event })).toEqual([]);
    expect((await backend.guest().rpc('host_activity')).error?.message).toContain('permission denied');
  });

  test('pages through events and followers, newest first, without duplicates', async () => {
    const all = await read(host);
    // The nine rows of the shared event, two follows and the vibe at the second event make twelve.
    // The next test adds more activity for this host, so it has to come later.
    expect(all).toHaveLength(12);
    expect(all.map((row: any) => row.created_at)).toEqual(
      all
        .map((row: any) => row.created_at)
        .sort()
        .reverse(),
    );
    // Set equal timestamps, as after a migration, to test the paging by id.
    await backend.sql('update event_vibes set created_at = date_trunc($1, now())', ['day']);
    const ids: string[] = [];
    // `last` is undefined on the first pass, so the first page has no lower bound to start from.
    // Twelve rows give six full pages, and the seventh, empty one ends the loop.
    for (let last: any; ; ) {
      const page = await read(host, { p_limit: 2, p_before: last?.created_at, p_after: last?.id });
      if (!page.length) break;
      ids.push(...page.map((row: any) => row.id));
      last = page.at(-1);
    }
    // The sets reveal a missing row and the length below reveals a repeated one. The order isn't
    // compared, because the changed timestamps have moved the vibes.
    expect(new Set(ids)).toEqual(new Set(all.map((row: any) => row.id)));
    expect(ids).toHaveLength(12);
    expect(describeRows(await read(host, { p_kind: 'follow' }))).toHaveLength(2);
  });

  test('keeps the alias of Echoes and reviews written in ghost mode', async () => {
    const critic = await backend.person('shy_critic');
    const night = await post(host, 'Sour night');
    // Changes the critic's own profile, so the later switch to public is one a user can make at
    // any time.
    const mode = (identity_mode: string) =>
      unwrap(critic.client.from('profiles').update({ identity_mode }).eq('id', critic.id));
    await mode('ghost');
    await unwrap(critic.client.from('echoes').insert({ event_id: night, body: 'Warm beer' }));
    const rate = (review: string) =>
      unwrap(
        critic.client.rpc('submit_event_rating', {
          p_event_id: night,
          p_user_id: critic.id,
          p_rating: 1,
          p_review: review,
        }),
      );
    await rate('Never again');
    await mode('public');
    // Rating again replaces the text but must keep the alias from the first version, even though
    // the profile is public by now.
    await rate('Never, ever again');
    const rows = await read(host, { p_event_id: night });
    // One review remains, in its newer wording, and it comes before the Echo because the list
    // starts with the newest.
    expect(rows.map(({ words }: any) => words)).toEqual(['Never, ever again', 'Warm beer']);
    expect(JSON.stringify(rows)).not.toMatch(new RegExp(`${critic.id}|shy_critic`));
  });
});

describe('audience stats', () => {
  const read = (who: Person, p_event_id: string) =>
    who.client.rpc('poster_insights', { p_event_id, p_with_people: true });
  // Leaves a like and a reaction, and a Touch Down unless the mode is null. The mode is stored
  // with the Touch Down itself, independently of the profile.
  const mark = async (event_id: string, { id: user_id }: Person, identity_mode: string | null) => {
    await backend.insert('media_likes', { event_id, user_id, media_url: event_id });
    await backend.insert('event_reactions', { event_id, user_id, reaction_key: 'fire' });
    if (identity_mode) await backend.insert('live_checkins', { event_id, user_id, identity_mode });
  };

  test('are visible to managers and list hidden users under generated ids', async () => {
    const night = await post(host, 'Poster night');
    await mark(night, fan, 'public');
    await mark(night, ghost, 'ghost');
    for (const { id: user_id } of [stranger, host]) // the host's own views don't count
      await backend.insert('event_views', { event_id: night, user_id, view_count: 3 });
    // The stranger's three views count as three views but a reach of one. The host's three appear
    // in neither number.
    const totals = { likes: 2, reactions: 2, touchdowns: 2, views: 3, reach: 1, fans: 2 };
    const { people, ...told } = await unwrap(read(host, night));
    expect(told).toMatchObject({ totals, likes: { length: 2 }, reactions: { length: 2 } });
    expect(people).toHaveLength(2);
    // Touch Downs are listed as positions in `people`. The total above counts two, but only the
    // public one is listed, so the ghost's can't be linked to a position.
    expect(told.touchdowns).toEqual([people.indexOf(fan.id)]);
    expect(people).not.toContain(ghost.id);
    // Without `p_with_people` the answer contains the totals and nothing else.
    expect(await unwrap(host.client.rpc('poster_insights', { p_event_id: night }))).toEqual({ totals });
    // The co-host is refused as well, because that role belongs to the shared event. It has to be
    // given for this event before the same call succeeds.
    for (const who of [stranger, fan, cohost]) expect((await read(who, night)).error?.code).toBe('42501');
    await backend.insert('event_roles', { event_id: night, user_id: cohost.id, role: 'co_host' });
    expect((await unwrap(read(cohost, night))).people).toHaveLength(2);
  });

  test("don't reveal who was hidden at another event of the host", async () => {
    const [open, hidden] = [await post(host, 'In the open'), await post(host, 'In hiding')];
    const shy = await backend.person('shy_at_times');
    const regulars = async () => (await unwrap(host.client.rpc('owner_attendance')))[0].regulars;
    // Taken before the visits, to compare with the number afterwards. If the ghost visit were
    // joined with the public one, this person could become a regular, and the change would give it
    // away.
    const before = await regulars();
    await mark(open, shy, 'public');
    await mark(hidden, shy, 'ghost');
    // The person is at position 0 in `people`, and the zeros in the other lists point there. The
    // event visited openly may show the real id.
    expect(await unwrap(read(host, open))).toMatchObject({
      people: [shy.id],
      likes: [[0, 0]],
      reactions: [0],
      touchdowns: [0],
    });
    // A public Touch Down with its exact time doesn't reveal the one in ghost mode.
    const touchdowns = await unwrap(host.client.rpc('event_touchdowns', { p_event_ids: [open, hidden] }));
    // Each visit starts with a position in `events`, then one in `people`, then a time. For the
    // visit `[1, 0, …]` this finds `events[1]` and returns `people[0]`.
    const visitor = (event: string) =>
      touchdowns.people[touchdowns.visits.find(([at]: number[]) => touchdowns.events[at] === event)[1]];
    expect(visitor(open)).toBe(shy.id);
    expect(visitor(hidden)).not.toBe(shy.id);
    // Touch Downs in ghost mode are rounded to the hour, so that they can't be matched with ticket scans.
    expect(touchdowns.visits.find(([at]: number[]) => touchdowns.events[at] === hidden)[2] % 3600).toBe(0);
    expect(await regulars()).toBe(before);
  });
});

describe('awards', () => {
  // `row` is spread last, so it can replace any default, including the event. With no recipient in
  // `row`, the award carries only the name.
  const give = (who: Person, row = {}) =>
    who.client
      .from('event_awards')
      .insert({ event_id: event, created_by: who.id, recipient_name: 'Kea', ...row })
      .select('id')
      .single();
  // A row that the reader may not see is missing from the result rather than an error, so
  // visibility is simply whether one row comes back.
  const isVisible = async ({ client }: Pick<Person, 'client'>, id: string) =>
    (await unwrap(client.from('event_awards').select('id').eq('id', id))).length === 1;

  test('are visible to the winner and managers, and hidden by a block', async () => {
    const { id } = await unwrap(give(cohost, { recipient_user_id: fan.id }));
    // The results are in the order host, co-host, winner, stranger, guest. Only the third changes
    // when the award is published.
    const readers = async () =>
      Promise.all(
        [host, cohost, fan, stranger, { client: backend.guest() }].map((who) => isVisible(who, id)),
      );
    expect(await readers()).toEqual([true, true, false, false, false]);
    await unwrap(host.client.from('event_awards').update({ is_published: true }).eq('id', id));
    expect(await readers()).toEqual([true, true, true, false, false]);
    // The co-host gave the award at the host's event, and a block of either one hides it. Each
    // block is removed before the next round, so both are tested separately.
    for (const blocked_id of [host.id, cohost.id]) {
      await unwrap(fan.client.from('user_blocks').insert({ blocker_id: fan.id, blocked_id }));
      expect(await isVisible(fan, id)).toBe(false);
      await unwrap(fan.client.from('user_blocks').delete().eq('blocked_id', blocked_id));
    }
    expect(await isVisible(fan, id)).toBe(true);
  });

  test('a withdrawn award also removes its notification', async () => {
    const { id } = await unwrap(give(host, { recipient_user_id: fan.id, is_published: true }));
    // Finds notifications by the award's id, so those about other awards don't count.
    const told = () => backend.sql('select id from notifications where subject_id = $1', [id]);
    await unwrap(host.client.rpc('send_notification', { p_type: 'rating', p_subject_id: id }));
    expect(await told()).toHaveLength(1);
    await unwrap(host.client.from('event_awards').delete().eq('id', id));
    expect(await told()).toEqual([]);
  });

  test('to a club appear on its page, name-only ones stay with the team', async () => {
    const club = await backend.insert('clubs', { name: 'Kwela Club', owner_id: fan.id });
    const cup = await unwrap(give(host, { recipient_club_id: club, is_published: true }));
    const nameOnlyAward = await unwrap(give(host, { is_published: true }));
    const guest = { client: backend.guest() };
    // A published award without a linked recipient stays hidden from a guest and from an ordinary
    // attendee, while the club's is public.
    expect([
      await isVisible(guest, cup.id),
      await isVisible(guest, nameOnlyAward.id),
      await isVisible(fan, nameOnlyAward.id),
    ]).toEqual([true, false, false]);
    expect((await give(stranger, { recipient_user_id: fan.id })).error?.code).toBe('42501');
  });

  test("to a stranger's club are limited to three and disappear with the event", async () => {
    const [giver, coach] = await backend.people('shamer', 'shamed_coach');
    const event_id = await post(giver, 'Cup');
    const recipient_club_id = await backend.insert('clubs', { name: 'Good Club', owner_id: coach.id });
    const shame = { event_id, award_label: 'He hits kids', is_published: true };
    const awards: Awaited<ReturnType<typeof give>>[] = [];
    for (let at = 0; at < 4; at++) awards.push(await give(giver, { ...shame, recipient_club_id }));
    // The first three are accepted and the fourth is refused. The responses are kept whole because
    // the first award's id is needed later.
    expect(awards.map(({ error }) => error?.code)).toEqual([undefined, undefined, undefined, '42501']);
    const player = await backend.person('cup_player');
    await backend.insert('club_memberships', { club_id: recipient_club_id, user_id: player.id });
    const answer = await backend.insert('event_rsvps', { event_id, user_id: player.id, status: 'not_going' });
    // A member who declined doesn't lift the limit. Once the same RSVP says "going", another award
    // to the club is accepted.
    expect((await give(giver, { ...shame, recipient_club_id })).error?.code).toBe('42501');
    await backend.sql(`update event_rsvps set status = 'going' where id = $1`, [answer]);
    expect((await give(giver, { ...shame, recipient_club_id })).error).toBeNull();
    const ownAward = await backend.insert('event_awards', { ...shame, recipient_user_id: coach.id });
    const guest = { client: backend.guest() };
    const read = async () => [await isVisible(guest, awards[0].data!.id), await isVisible(coach, ownAward)];
    expect(await read()).toEqual([true, true]);
    await backend.sql(`update events set status = 'deleted' where id = $1`, [event_id]);
    await backend.sql('update event_removals set by_moderators = true where event_id = $1', [event_id]);
    expect(await read()).toEqual([false, false]);
    // The award rows weren't deleted, but with the event gone none of them may count as a trophy
    // any more.
    const [club] = await backend.sql('select trophies_count from clubs where id = $1', [recipient_club_id]);
    expect(club).toEqual({ trophies_count: 0 });
  });

  test('share the daily limit for notifications to strangers', async () => {
    const party = await post(stranger, 'Prize night');
    let notifiedCount = 0;
    // Every award goes to a different person, so the limit of three per recipient can't be the
    // cause. All eight are given, but only five notifications are sent.
    for (let at = 0; at < 8; at++) {
      const { id: recipient_user_id } = await backend.person(`lucky_${at}`);
      const { id } = await unwrap(give(stranger, { event_id: party, recipient_user_id, is_published: true }));
      notifiedCount += await unwrap(
        stranger.client.rpc('send_notification', { p_type: 'rating', p_subject_id: id }),
      );
    }
    expect(notifiedCount).toBe(5);
  });

  test('notify only on the day they are published', async () => {
    const [giver, woman] = await backend.people('dater', 'dated');
    const event_id = await post(giver, 'Prize night');
    const award = { event_id, recipient_user_id: woman.id, is_published: true };
    // The giver sends a date far in the future. It must not keep the award new, or the second call
    // below could notify again.
    const { id } = await unwrap(give(giver, { ...award, created_at: '2099-01-01' }));
    const ring = () => unwrap(giver.client.rpc('send_notification', { p_type: 'rating', p_subject_id: id }));
    expect(await ring()).toBe(1);
    // Moves the publishing and the first notification back by a day in one statement. PostgreSQL
    // runs the update in the `with` part even though the main update never reads from it.
    await backend.sql(
      `with awards as (update event_awards set published_at = published_at - interval '1 day' where event_id = $1)
       update notifications set created_at = created_at - interval '1 day' where event_id = $1`,
      [event_id],
    );
    expect(await ring()).toBe(0);
  });

  test('notify the winner when an older draft is published, not earlier', async () => {
    const { id } = await unwrap(give(host, { recipient_user_id: fan.id }));
    // The draft is a day old before publishing, so the final result of 1 shows that the day is
    // counted from publishing and not from creation.
    await backend.sql(`update event_awards set created_at = now() - interval '1 day' where id = $1`, [id]);
    const notify = () => unwrap(host.client.rpc('send_notification', { p_type: 'rating', p_subject_id: id }));
    expect(await notify()).toBe(0);
    await unwrap(host.client.from('event_awards').update({ is_published: true }).eq('id', id));
    expect(await notify()).toBe(1);
  });

  test('to a stranger are limited to three until they come to the event', async () => {
    const [giver, woman] = await backend.people('award_giver', 'award_taker');
    const event_id = await post(giver, 'Prize night');
    const award = { event_id, recipient_user_id: woman.id, is_published: true };
    const refusals: unknown[] = [];
    // The second and third awards are deleted at once, so only one is left when the fourth is
    // refused: deleting doesn't give back a place.
    for (let at = 0; at < 4; at++) {
      const { data, error } = await give(giver, { ...award, award_label: `I see you ${at}` });
      refusals.push(error?.message);
      if (at) await giver.client.from('event_awards').delete().eq('id', data?.id);
    }
    const tooMany = expect.stringContaining('three awards');
    expect(refusals).toEqual([undefined, undefined, undefined, tooMany]);
    // Changing the text would be another way to send more messages, so the winner must still read
    // the first label.
    await giver.client.from('event_awards').update({ award_label: 'Answer me' }).eq('event_id', event_id);
    const labels = await unwrap(
      woman.client.from('event_awards').select('award_label').eq('event_id', event_id),
    );
    expect(labels).toEqual([{ award_label: 'I see you 0' }]);
    // An award without a recipient can't be assigned to this user later: the limit still applies.
    await backend.sql(`update app.quotas set since = since - interval '2 days' where user_key = $1`, [
      giver.id,
    ]);
    await backend.runJobs();
    const { id } = await unwrap(give(giver, { ...award, recipient_user_id: null }));
    // The query is only sent when it is awaited on the next line.
    const handOn = giver.client.from('event_awards').update({ recipient_user_id: woman.id }).eq('id', id);
    expect((await handOn).error?.message).toEqual(tooMany);
    const setRsvp = (status: string) =>
      backend.insert('event_rsvps', { event_id, user_id: woman.id, status });
    await setRsvp('going');
    expect((await give(giver, award)).error).toBeNull();

    // Minors receive award texts only from people they know, and not from hosts whose invitation they
    // declined.
    await backend.sql('delete from event_rsvps where user_id = $1', [woman.id]);
    await setRsvp('not_going');
    // Clears the earlier awards and quotas, so that the limit of three doesn't get in the way. The
    // different error message confirms which rule refused.
    await backend.sql('delete from event_awards where event_id = $1', [event_id]);
    await backend.sql('delete from app.quotas where user_key = $1', [giver.id]);
    await backend.sql(`update profiles set birth_date = app.today() - interval '15 years' where id = $1`, [
      woman.id,
    ]);
    // Sharing a crew isn't enough, because a minor may be in it through a friend.
    const crew_id = await backend.insert('crews', { name: 'Squad', owner_id: giver.id });
    for (const user_id of [giver.id, woman.id]) await backend.insert('crew_members', { crew_id, user_id });
    expect((await give(giver, award)).error?.message).toContain('not possible with this person');
    // A draft from the time when the minor followed the giver can't be published any more.
    const draft = await backend.insert('event_awards', {
      ...award,
      created_by: giver.id,
      is_published: false,
    });
    // Returns the error message, or undefined when the award was published.
    const publish = async () =>
      (await giver.client.from('event_awards').update({ is_published: true }).eq('id', draft)).error?.message;
    expect(await publish()).toContain('not possible with this person');
    await backend.sql('delete from event_rsvps where user_id = $1', [woman.id]);
    // A "maybe" is enough to lift the refusal, both for a new award and for publishing the waiting
    // draft.
    await setRsvp('maybe');
    expect((await give(giver, award)).error).toBeNull();
    expect(await publish()).toBeUndefined();
  });
});

test('counts each attendee once, by ticket scan, Touch Down or both', async () => {
  const night = await post(host, 'Two doors');
  const [byDoor, byPhone, both, left] = await backend.people('by_door', 'by_phone', 'by_both', 'by_taxi');
  // Three people get a ticket scan and three a Touch Down, with two of them in both groups. Adding
  // the two would give six, but there are four attendees.
  for (const { id, client } of [byDoor, both, left, byPhone]) {
    await backend.insert('event_rsvps', { event_id: night, user_id: id, status: 'going' });
    if (id !== byPhone.id) await backend.insert('event_checkins', { event_id: night, user_id: id });
    if (id !== byDoor.id) await unwrap(client.from('live_checkins').insert({ event_id: night }));
  }
  // Disappearing must not lower the count: this person is still one of the four below.
  await unwrap(left.client.rpc('panic_disappear'));
  expect((await unwrap(backend.guest().rpc('event_tonight', { p_event_id: night }))).came).toBe(4);
  // The total also includes the person who only had a ticket scan, so it equals the public count
  // and not the three Touch Downs.
  const { totals } = await unwrap(host.client.rpc('poster_insights', { p_event_id: night }));
  expect(totals.touchdowns).toBe(4);
});
