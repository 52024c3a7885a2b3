import { type Person, startBackend, type TestBackend } from '../../server/testing';

type Db = Person['client'];

const cast = ['organiser', 'cohost', 'moderator', 'stranger', 'blocked', 'driver', 'rider'] as const;
type Name = (typeof cast)[number] | 'guest';

let backend: TestBackend;
let people: Record<(typeof cast)[number], Person>;
let event: string;
let otherEvent: string;

const db = (who: Name): Db => (who === 'guest' ? backend.guest() : people[who].client);
const id = (who: (typeof cast)[number]) => people[who].id;
const row = async (table: string, rowId: string) =>
  (await backend.sql(`select * from ${table} where id = $1`, [rowId]))[0];
const slotPoll = () =>
  backend.insert('event_polls', {
    event_id: event,
    author_id: id('driver'),
    question: 'Next?',
    options: '["House", "Kwaito"]',
  });

beforeAll(async () => {
  backend = await startBackend();
  people = Object.fromEntries(
    await Promise.all(cast.map(async (name) => [name, await backend.person(name)])),
  ) as typeof people;
  event = await backend.insert('events', { author_id: id('organiser'), title: 'Street party' });
  otherEvent = await backend.insert('events', { author_id: id('stranger'), title: 'Elsewhere' });
  await backend.insert('event_roles', { event_id: event, user_id: id('cohost'), role: 'co_host' });
  await backend.insert('event_roles', { event_id: event, user_id: id('moderator'), role: 'moderator' });
  await backend.insert('user_blocks', { blocker_id: id('driver'), blocked_id: id('blocked') });
}, 120_000);
afterAll(() => backend?.stop());

describe('permissions', () => {
  const roles: Name[] = ['guest', 'stranger', 'blocked', 'moderator', 'cohost', 'organiser'];
  const managers: Name[] = ['cohost', 'organiser'];
  const moderators: Name[] = ['moderator', ...managers];
  const track = async () => {
    const [playlist] = await backend.sql(
      `insert into event_playlists (event_id) values ($1) on conflict (event_id) do update set event_id = $1 returning id`,
      [event],
    );
    return backend.insert('event_playlist_tracks', {
      playlist_id: playlist.id,
      track_id: 't',
      title: 'Song',
      added_by: id('driver'),
    });
  };
  const lift = () =>
    backend.insert('event_carpools', {
      event_id: event,
      driver_id: id('driver'),
      seats_available: 2,
      departure_area: 'CBD',
    });
  const request = async () =>
    backend.insert('event_carpool_requests', {
      event_id: event,
      carpool_id: await lift(),
      rider_id: id('rider'),
    });

  const attempts: [
    string,
    string,
    Name[],
    () => Promise<any>,
    (db: Db, made: any) => PromiseLike<{ data: unknown }>,
  ][] = [
    ...['event_lineup', 'event_stages', 'event_speakers', 'event_vendors', 'event_teams'].map(
      (table): (typeof attempts)[number] => [
        table,
        'add a row',
        managers,
        async () => {},
        (db) => db.from(table).insert({ event_id: event, name: 'X' }).select('id'),
      ],
    ),
    [
      'event_sessions',
      'put a session live',
      managers,
      () => backend.insert('event_sessions', { event_id: event, title: 'Talk' }),
      (db, rowId) => db.from('event_sessions').update({ is_live: true }).eq('id', rowId).select('id'),
    ],
    [
      'event_setlists',
      'move a song to an event of their own',
      [],
      () => backend.insert('event_setlists', { event_id: event, song_title: 'Song' }),
      (db, rowId) => db.from('event_setlists').update({ event_id: otherEvent }).eq('id', rowId).select('id'),
    ],
    [
      'event_updates',
      'post news',
      managers,
      async () => {},
      (db) =>
        db
          .from('event_updates')
          .insert({ event_id: event, author_id: undefined, body: 'Doors are open' })
          .select('id'),
    ],
    [
      'event_updates',
      'post news as the organiser',
      ['organiser'],
      async () => {},
      (db) =>
        db
          .from('event_updates')
          .insert({ event_id: event, author_id: id('organiser'), message: 'Free beer' })
          .select('id'),
    ],
    [
      'event_roles',
      'give a role',
      ['organiser'],
      async () => {
        await backend.sql('delete from event_roles where user_id = $1', [id('rider')]);
        await backend.sql(
          `insert into event_rsvps (event_id, user_id, status) values ($1, $2, 'going') on conflict do nothing`,
          [event, id('rider')],
        );
      },
      (db) =>
        db
          .from('event_roles')
          .insert({ event_id: event, user_id: id('rider'), role: 'co_host' })
          .select('id'),
    ],
    [
      'event_roles',
      'make the organiser a member of the team',
      [],
      async () => {},
      (db) =>
        db
          .from('event_roles')
          .insert({ event_id: event, user_id: id('organiser'), role: 'co_host' })
          .select('id'),
    ],
    [
      'event_roles',
      'give oneself more rights',
      [],
      async () => {},
      (db) => db.from('event_roles').update({ role: 'co_host' }).eq('event_id', event).select('id'),
    ],
    [
      'event_judge_scores',
      'read who gave what',
      managers,
      () =>
        backend.insert('event_judge_scores', {
          event_id: event,
          judge_id: id('rider'),
          score: 4,
          notes: 'Dull',
        }),
      (db, rowId) => db.from('event_judge_scores').select('judge_name, notes').eq('id', rowId),
    ],
    [
      'event_judge_scores',
      "score under somebody else's name",
      [],
      async () => {},
      (db) =>
        db
          .from('event_judge_scores')
          .insert({ event_id: event, judge_id: id('rider'), score: 9 })
          .select('id'),
    ],
    [
      'event_playlist_tracks',
      'mark a song played',
      moderators,
      track,
      (db, rowId) =>
        db.from('event_playlist_tracks').update({ status: 'played' }).eq('id', rowId).select('id'),
    ],
    [
      'event_playlist_tracks',
      'set the votes of a song',
      [],
      track,
      (db, rowId) => db.from('event_playlist_tracks').update({ votes: 99 }).eq('id', rowId).select('id'),
    ],
    [
      'event_playlist_tracks',
      "remove somebody's song",
      moderators,
      track,
      (db, rowId) => db.from('event_playlist_tracks').delete().eq('id', rowId).select('id'),
    ],
    [
      'event_track_votes',
      'vote past the function',
      [],
      track,
      (db, rowId) =>
        db
          .from('event_track_votes')
          .insert({ track_id: rowId, user_id: id('rider') })
          .select('id'),
    ],
    [
      'event_polls',
      'ask on the polls tab',
      managers,
      async () => {},
      async (db) => {
        const created_by = Object.values(people).find(({ client }) => client === db)?.id ?? null;
        return db
          .from('event_polls')
          .insert({ event_id: event, created_by, question: 'Q', options: ['a', 'b'] })
          .select('id');
      },
    ],
    [
      'event_polls',
      "reword or remove somebody's poll",
      managers,
      slotPoll,
      async (db, rowId) => {
        await db
          .from('event_polls')
          .update({ question: 'Hijacked', options: ['a', 'b'] })
          .eq('id', rowId);
        return db.from('event_polls').delete().eq('id', rowId).select('id');
      },
    ],
    [
      'event_poll_votes',
      'vote past the function',
      [],
      slotPoll,
      (db, rowId) =>
        db
          .from('event_poll_votes')
          .insert({ poll_id: rowId, user_id: id('rider'), option_ids: [0] })
          .select('id'),
    ],
    [
      'event_moments',
      "remove somebody's moment",
      moderators,
      () => backend.insert('event_moments', { event_id: event, user_id: id('rider'), media_url: 'u' }),
      (db, rowId) => db.from('event_moments').delete().eq('id', rowId).select('id'),
    ],
    [
      'event_carpools',
      "change somebody's lift",
      [],
      lift,
      (db, rowId) => db.from('event_carpools').update({ seats_available: 9 }).eq('id', rowId).select('id'),
    ],
    [
      'event_carpool_requests',
      'accept a request directly',
      [],
      request,
      (db, rowId) =>
        db.from('event_carpool_requests').update({ status: 'accepted' }).eq('id', rowId).select('id'),
    ],
    [
      'event_carpool_requests',
      'accept a request for a lift of another driver',
      [],
      request,
      (db, rowId) => db.rpc('accept_carpool_request', { p_request_id: rowId, p_driver_id: id('driver') }),
    ],
    [
      'tam_lift_clubs',
      'offer a lift of the sibling service',
      [],
      async () => {},
      (db) => db.from('tam_lift_clubs').insert({ event_id: event }).select('id'),
    ],
  ];

  test.each(attempts)('%s: %s', async (table, _, allowed, arrange, attempt) => {
    const rowId = await arrange();
    for (const who of roles.filter((name) => !allowed.includes(name))) {
      const before = await backend.fingerprint(table);
      await attempt(db(who), rowId);
      expect([who, await backend.fingerprint(table)]).toEqual([who, before]);
    }
    for (const who of allowed) {
      const { data } = await attempt(db(who), await arrange());
      expect([who, data]).toEqual([who, [expect.anything()]]);
    }
  });

  test.each([
    ['post_event_update', { p_event_id: 'event', p_author: 'other', p_message: 'x' }],
    ['get_or_create_playlist', { p_event_id: 'event', p_user_id: 'other' }],
    ['vote_track', { p_track_id: 'event', p_user_id: 'other' }],
    ['unvote_track', { p_track_id: 'event', p_user_id: 'other' }],
    [
      'create_event_poll',
      { p_event_id: 'event', p_author_id: 'other', p_question: 'x', p_options: ['a', 'b'] },
    ],
    ['cast_poll_vote', { p_poll_id: 'event', p_user_id: 'other', p_option_ids: '[0]' }],
    ['accept_carpool_request', { p_request_id: 'event', p_driver_id: 'other' }],
    ['decline_carpool_request', { p_request_id: 'event', p_driver_id: 'other' }],
  ])('%s refuses to act for another user', async (name, args) => {
    const real = { event, other: id('organiser') } as Record<string, unknown>;
    const callArgs = Object.fromEntries(
      Object.entries(args).map(([key, value]) => [key, real[value as string] ?? value]),
    );
    expect((await db('stranger').rpc(name, callArgs)).error).toMatchObject({
      code: '42501',
      message: 'permission denied: not your account',
    });
    expect((await db('guest').rpc(name, callArgs)).error?.code).toBe('42501');
  });
});

describe('polls', () => {
  /** Returns the voters' pseudonyms, which are different for each poll. */
  const marks = async (poll: string, ...who: (typeof cast)[number][]) =>
    (
      await backend.sql('select app.pseudonym(one, $2) as mark from unnest($1::uuid[]) one', [
        who.map(id),
        `poll ${poll}`,
      ])
    ).map(({ mark }) => mark);

  test("store only the caller's own choice, under a pseudonym", async () => {
    const poll = await slotPoll();
    const [rider, stranger] = await marks(poll, 'rider', 'stranger');
    const vote = (who: Name, votes: object) =>
      db(who).from('event_polls').update({ votes }).eq('id', poll).select('votes');
    await vote('rider', { House: [id('rider'), id('organiser')], Kwaito: [id('cohost')] });
    await vote('stranger', { Kwaito: [id('stranger')], Gqom: [id('stranger')] });
    expect((await row('event_polls', poll)).votes).toEqual({
      House: [rider],
      Kwaito: [stranger],
    });
    await vote('rider', { House: [rider], Kwaito: [id('rider')] });
    await db('stranger').rpc('cast_poll_vote', { p_poll_id: poll, p_votes: {} });
    expect((await row('event_polls', poll)).votes).toEqual({ House: [], Kwaito: [rider] });
    const readChoices = async (who: Name) =>
      (await db(who).rpc('my_poll_choices', { p_event_id: event })).data!.filter(
        (own: { poll_id: string }) => own.poll_id === poll,
      );
    expect([await readChoices('rider'), await readChoices('stranger')]).toEqual([
      [{ poll_id: poll, choice: 'Kwaito' }],
      [],
    ]);
  });

  test('accept votes until the poll ends or its event is removed', async () => {
    const at = await backend.insert('events', { author_id: id('organiser'), title: 'Taken down' });
    const addPoll = (more = {}) =>
      backend.insert('event_polls', {
        event_id: at,
        created_by: id('organiser'),
        question: 'Next?',
        options: '["House", "Kwaito"]',
        ...more,
      });
    const [ended, open] = [
      await addPoll({ ends_at: '2026-01-01' }),
      await addPoll({ ends_at: '2099-01-01' }),
    ];
    const vote = async (p_poll_id: string, who: Name) =>
      (await db(who).rpc('cast_poll_vote', { p_poll_id, p_option_ids: '[0]' })).error?.message;
    expect([await vote(ended, 'rider'), await vote(open, 'rider')]).toEqual([
      expect.stringContaining('has ended'),
      undefined,
    ]);
    await backend.sql('update events set auto_hidden = true where id = $1', [at]);
    expect(await vote(open, 'stranger')).toContain('no longer here');
  });

  test('one member can’t use up the music catalogue’s limit for all', async () => {
    const search = async (who: Name) => (await db(who).rpc('count_music_search')).data;
    await backend.sql(`select app.consume_quota($1, 'music searches', '1 minute', 29)`, [id('rider')]);
    expect([await search('rider'), await search('rider'), await search('driver')]).toEqual([
      true,
      false,
      true,
    ]);
    expect((await backend.guest().rpc('count_music_search')).error?.code).toBe('42501');
  });

  test('allow voting in only one poll at a time', async () => {
    const polls = [await slotPoll(), await slotPoll()];
    const { error } = await db('rider').from('event_polls').update({ votes: {} }).in('id', polls);
    expect(error?.message).toMatch(/one poll at a time/);
  });

  test('count simultaneous votes', async () => {
    const poll = await slotPoll();
    await Promise.all(
      cast.map((who, index) =>
        index % 2
          ? db(who)
              .from('event_polls')
              .update({ votes: { House: [id(who)] } })
              .eq('id', poll)
          : db(who).rpc('cast_poll_vote', { p_poll_id: poll, p_votes: { House: [id(who)] } }),
      ),
    );
    expect((await row('event_polls', poll)).votes.House.sort()).toEqual((await marks(poll, ...cast)).sort());
  });

  test('accept the last of thousands of votes as fast as the first', async () => {
    const poll = await slotPoll();
    await backend.sql(
      `update event_polls set votes = jsonb_build_object('House', (select jsonb_agg(gen_random_uuid()) from generate_series(1, 30000)))
       where id = $1`,
      [poll],
    );
    const vote = async (option: string) =>
      (await db('rider').rpc('cast_poll_vote', { p_poll_id: poll, p_votes: { [option]: [id('rider')] } }))
        .data;
    expect([await vote('House'), await vote('Kwaito')]).toEqual([
      { counts: [30001, 0] },
      { counts: [30000, 1] },
    ]);
  });

  test("return totals and the caller's own choice, but no voters", async () => {
    const poll = await slotPoll();
    await db('rider').rpc('cast_poll_vote', { p_poll_id: poll, p_votes: { House: [id('rider')] } });
    await db('stranger').rpc('cast_poll_vote', { p_poll_id: poll, p_option_ids: '[1]' });
    const visible = async (who: Name) =>
      (await db(who).rpc('event_poll_results', { p_event_id: event })).data!.find(
        (entry: { id: string }) => entry.id === poll,
      );
    const all = { totals: { House: 1, Kwaito: 0 }, vote_counts: [0, 1], slot_title: null };
    expect(await visible('rider')).toMatchObject({ ...all, choice: 'House', picks: [] });
    expect(await visible('stranger')).toMatchObject({ ...all, choice: null, picks: [1] });
    expect(await visible('guest')).toMatchObject({ ...all, choice: null, picks: [] });
    const [rider] = await marks(poll, 'rider');
    expect(JSON.stringify(await visible('guest'))).not.toContain(rider);
  });

  test('appear either in the programme or on the polls tab', async () => {
    const asked = { event_id: event, question: 'Q', options: '["a", "b"]' };
    const polls = [
      [{ author_id: id('rider') }, true],
      [{ schedule_slot: '{"title": "Doors"}' }, true],
      [{ votes: '{"a": ["somebody"]}' }, true],
      [{ created_by: id('organiser') }, false],
      [{ created_by: id('organiser'), votes: '{"a": ["somebody"]}' }, false],
      [{}, false],
    ] as const;
    const ids = await Promise.all(
      polls.map(([more]) => backend.insert('event_polls', { ...asked, ...more })),
    );
    const { data } = await db('guest').rpc('event_poll_results', { p_event_id: event });
    const place = new Map(
      data!.map((poll: { id: string; on_programme: boolean }) => [poll.id, poll.on_programme]),
    );
    expect(ids.map((poll) => place.get(poll))).toEqual(polls.map(([, isOnProgramme]) => isOnProgramme));
  });

  test('can be created through the function, which returns the poll', async () => {
    const asked = { p_event_id: event, p_author_id: id('rider'), p_question: 'Next?', p_options: ['a', 'b'] };
    const { data, error } = await db('rider').rpc('create_event_poll', asked);
    expect([error, data?.author_id, data?.question]).toEqual([null, id('rider'), 'Next?']);
  });

  test("one user can't fill the page with polls", async () => {
    const sendRequest = (more: object) =>
      db('rider')
        .from('event_polls')
        .insert({ event_id: event, author_id: id('rider'), question: 'Q', options: ['a', 'b'], ...more });
    expect((await sendRequest({})).error).toBeNull();
    for (const more of [
      { options: ['a', 'b'.repeat(15_000)] },
      { options: ['a', 'b'.repeat(101)] },
      { schedule_slot: { title: 'x'.repeat(90_000) } },
      { question: 'Q'.repeat(300) },
    ])
      expect((await sendRequest(more)).error?.message).toMatch(/^invalid input: /);
  });

  test('accept one vote per user and only for existing options', async () => {
    const options = '["a", "b", "c"]';
    const single = await backend.insert('event_polls', {
      event_id: event,
      created_by: id('organiser'),
      question: 'Q',
      options,
    });
    const multi = await backend.insert('event_polls', {
      event_id: event,
      question: 'Q',
      options,
      allow_multi_choice: true,
    });
    const vote = (who: Name, poll: string, picks: string) =>
      db(who).rpc('cast_poll_vote', {
        p_poll_id: poll,
        p_user_id: who === 'guest' ? null : id(who),
        p_option_ids: picks,
      });
    for (const refused of ['[3]', '[-1]', '[]', '[null]', '[0,1]', '"x"', 'x']) {
      expect([refused, (await vote('rider', single, refused)).error?.message]).toEqual([
        refused,
        expect.any(String),
      ]);
    }
    const twice = await Promise.all([vote('rider', single, '[0]'), vote('rider', single, '[1]')]);
    expect(twice.filter(({ error }) => error)).toHaveLength(1);
    await vote('driver', multi, '[0,2]');
    expect((await vote('rider', multi, '[2]')).data).toEqual({ counts: [1, 0, 2] });
    const { data: visible } = await db('stranger')
      .from('event_polls')
      .select('vote_counts, event_poll_votes(user_id)')
      .eq('id', multi)
      .single();
    expect(visible).toEqual({ vote_counts: [1, 0, 2], event_poll_votes: [] });
  });
});

test('count one song vote per user, even simultaneous ones', async () => {
  const { data: playlists } = await Promise.all(
    cast.map((who) => db(who).rpc('get_or_create_playlist', { p_event_id: otherEvent, p_user_id: id(who) })),
  ).then((responses) => ({ data: new Set(responses.map(({ data }) => data.id)) }));
  expect(playlists.size).toBe(1);
  const { data: song } = await db('rider')
    .from('event_playlist_tracks')
    .insert({
      playlist_id: [...playlists][0],
      track_id: 'x',
      title: 'Song',
      added_by: id('rider'),
      votes: 50,
      status: 'played',
    })
    .select('id, votes, status')
    .single()
    .throwOnError();
  expect(song).toMatchObject({ votes: 0, status: 'requested' });
  const vote = (who: Name, name = 'vote_track') =>
    db(who).rpc(name, { p_track_id: song.id, p_user_id: id(who as 'rider') });
  await Promise.all([...cast, ...cast].map((who) => vote(who)));
  expect((await row('event_playlist_tracks', song.id)).votes).toBe(cast.length);
  await vote('rider', 'unvote_track');
  expect((await vote('rider', 'unvote_track')).data).toBe(cast.length - 1);
});

test('queue a song once, even for three simultaneous requests', async () => {
  const { data: playlist } = await db('rider').rpc('get_or_create_playlist', {
    p_event_id: event,
    p_user_id: id('rider'),
  });
  const sendRequest = (who: 'rider' | 'driver' | 'stranger') =>
    db(who)
      .from('event_playlist_tracks')
      .insert({ playlist_id: playlist.id, track_id: 'again', title: 'Again', added_by: id(who) });
  const responses = await Promise.all([sendRequest('rider'), sendRequest('driver'), sendRequest('stranger')]);
  expect(responses.filter(({ error }) => !error)).toHaveLength(1);
  await backend.sql(`update event_playlist_tracks set status = 'played' where track_id = 'again'`);
  expect((await sendRequest('rider')).error).toBeNull();
});

test('hides the programme and updates of deleted events and removed acts', async () => {
  const event_id = await backend.insert('events', { author_id: id('organiser'), title: 'Secret set' });
  await backend.insert('event_lineup', { event_id, name: 'Oskido' });
  await backend.insert('event_lineup', { event_id, name: 'Cancelled', deleted_at: new Date().toISOString() });
  await backend.insert('event_stages', { event_id, name: 'Main' });
  await backend.insert('event_sessions', { event_id, title: 'Talk' });
  await backend.insert('event_vendors', { event_id, name: 'Kota', contact: '082 000 0000' });
  const author = { event_id, author_id: id('organiser') };
  await backend.insert('event_updates', { ...author, message: 'The gate is at 12 Vilakazi Street' });
  await backend.insert('sport_media', { event_id, uploader_id: id('organiser'), media_url: 'u13.jpg' });
  const read = async (who: Name) => {
    const rows = await Promise.all(
      [
        ...'lineup stages sessions vendors updates'.split(' ').map((part) => `event_${part}`),
        'sport_media',
      ].map((table) => db(who).from(table).select('id').eq('event_id', event_id)),
    );
    return rows.map(({ data }) => data?.length);
  };
  const listed = async (who: Name) =>
    (
      await Promise.all(
        ['updates_at', 'match_pictures'].map((name) => db(who).rpc(name, { p_event_id: event_id })),
      )
    ).map(({ data }) => data?.length);
  const all = Array(6).fill(1);
  expect([await read('guest'), await read('stranger'), await listed('guest')]).toEqual([all, all, [1, 1]]);
  await backend.sql('update events set auto_hidden = true where id = $1', [event_id]);
  const none = Array(6).fill(0);
  expect([await read('guest'), await read('stranger'), await listed('guest')]).toEqual([none, none, [0, 0]]);
  expect(await listed('organiser')).toEqual([1, 1]);
  await backend.sql('update events set deleted_at = now() where id = $1', [event_id]);
  expect(await listed('organiser')).toEqual([0, 0]);
});

test('only one act plays at a time', async () => {
  const responses = await Promise.all(
    ['A', 'B', 'C', 'D', 'E', 'F'].map((artist_name, index) =>
      db(index % 2 ? 'cohost' : 'organiser')
        .from('event_now_playing')
        .insert({ event_id: event, artist_name, is_active: true }),
    ),
  );
  expect(responses.map(({ error }) => error)).toEqual(Array(6).fill(null));
  const acts = await backend.sql(
    `select is_active, ended_at is null as open from event_now_playing where event_id = $1`,
    [event],
  );
  expect(acts.filter(({ is_active, open }) => is_active && open)).toHaveLength(1);
  expect(acts.filter(({ is_active, open }) => !is_active && !open)).toHaveLength(5);
});

test("ends yesterday's closing act overnight, but not the current one", async () => {
  const day = (days: number) => new Date(Date.now() + days * 86_400_000).toISOString().slice(0, 10);
  const days = { author_id: id('organiser'), event_date: day(-3), event_time: '12:00', end_date: day(2) };
  const playing = async (title: string, hours: number) => {
    const event_id = await backend.insert('events', { ...days, title });
    const started_at = new Date(Date.now() - hours * 3_600_000);
    await backend.insert('event_now_playing', { event_id, artist_name: title, started_at, is_active: true });
  };
  await playing('Closing act', 30);
  await playing('Sunrise set', 1);
  await backend.sql(`delete from app.job_runs where name = 'figures'`);
  await backend.runJobs();
  expect(
    await backend.sql(
      `select artist_name, is_active from event_now_playing where artist_name like '% act' or artist_name like '% set'
       order by artist_name`,
    ),
  ).toEqual([
    { artist_name: 'Closing act', is_active: false },
    { artist_name: 'Sunrise set', is_active: true },
  ]);
});

test('carpools: refuses blocked users and drivers, and decides each request once', async () => {
  const carpool = await backend.insert('event_carpools', {
    event_id: event,
    driver_id: id('driver'),
    seats_available: 1,
    departure_area: 'CBD',
  });
  const sendRequest = (who: Name) =>
    db(who)
      .from('event_carpool_requests')
      .insert({ carpool_id: carpool, event_id: otherEvent, rider_id: id(who as 'rider'), status: 'accepted' })
      .select()
      .single();
  expect((await sendRequest('blocked')).error?.message).toBe(
    'permission denied: not possible with this person',
  );
  expect((await sendRequest('driver')).error?.message).toBe('permission denied: this is your own lift');
  const { data: request } = await sendRequest('rider');
  expect(request).toMatchObject({ status: 'pending', event_id: event });
  const responses = await Promise.all(
    ['accept', 'decline', 'accept'].map((answer) =>
      db('driver').rpc(`${answer}_carpool_request`, { p_request_id: request.id, p_driver_id: id('driver') }),
    ),
  );
  // Repeating the first decision succeeds, because its response may have been lost.
  const { status } = await row('event_carpool_requests', request.id);
  const accepts = status === 'accepted';
  expect(responses.map(({ data }) => data === true)).toEqual([accepts, !accepts, accepts]);
  await db('rider').from('event_carpool_requests').delete().eq('id', request.id);
  expect(await row('event_carpool_requests', request.id)).toBeTruthy();
});

test("song requests and carpools don't reveal hidden users", async () => {
  const hidden = await backend.person('hidden', {});
  await backend.sql(`update profiles set identity_mode = 'ghost' where id = $1`, [hidden.id]);
  const night = await backend.insert('events', { author_id: id('organiser'), title: 'Late show' });
  const playlist_id = await backend.insert('event_playlists', { event_id: night });
  const wish = { playlist_id, track_id: 't', title: 'Song', added_by: hidden.id };
  expect((await hidden.client.from('event_playlist_tracks').insert(wish)).error).toBeNull();
  const offer = { event_id: night, driver_id: hidden.id, seats_available: 2, departure_area: 'CBD' };
  expect((await hidden.client.from('event_carpools').insert(offer)).error).toBeNull();

  for (const [table, column] of [
    ['event_playlist_tracks', 'added_by'],
    ['event_carpools', 'driver_id'],
  ])
    expect((await db('rider').from(table).select(column)).error?.message).toContain('permission denied');
  const lists = (client: Db) =>
    Promise.all([
      client.rpc('playlist_tracks', { p_playlist_id: playlist_id }),
      client.rpc('event_lifts', { p_event_id: night }),
    ]).then((responses) => responses.map(({ data }) => data![0]));
  for (const who of ['rider', 'guest'] as Name[])
    for (const row of await lists(db(who))) {
      expect(row.profiles).toMatchObject({ username: expect.stringMatching(/^([A-Z][a-z]+){2}$/) });
      expect(JSON.stringify(row)).not.toMatch(`${hidden.id}|hidden`);
    }
  expect((await lists(hidden.client)).map(({ profiles }) => profiles.username)).toEqual(['hidden', 'hidden']);

  // An accepted passenger sees the driver's name.
  const [, lift] = await lists(db('rider'));
  const request = { carpool_id: lift.id, event_id: night, rider_id: id('rider') };
  const { data: asked } = await db('rider')
    .from('event_carpool_requests')
    .insert(request)
    .select('id')
    .single();
  const requests = async (client: Db) =>
    (await client.rpc('lift_requests', { p_carpool_id: lift.id })).data.map((entry: any) => entry.id);
  expect([await requests(hidden.client), await requests(db('stranger'))]).toEqual([[asked!.id], []]);
  await hidden.client.rpc('accept_carpool_request', { p_request_id: asked!.id, p_driver_id: hidden.id });
  expect((await lists(db('rider')))[1]).toMatchObject({
    seats_taken: 1,
    my_request_status: 'accepted',
    profiles: { username: 'hidden', identity_mode: 'known' },
  });
  // The driver's profile stays hidden, but driver and passenger can send each other messages.
  const message = { sender_id: id('rider'), recipient_id: hidden.id, body: 'Where do you stand?' };
  expect((await db('rider').from('messages').insert(message)).error).toBeNull();
});

test("shows a hidden passenger's name only to the driver who accepted them", async () => {
  const shy = await backend.person('shy');
  await backend.sql(`update profiles set identity_mode = 'ghost' where id = $1`, [shy.id]);
  const night = await backend.insert('events', { author_id: id('organiser'), title: 'Last round' });
  const offer = { event_id: night, driver_id: id('driver'), seats_available: 2, departure_area: 'CBD' };
  const carpool_id = await backend.insert('event_carpools', offer);
  const request = { carpool_id, event_id: night, rider_id: shy.id };
  expect((await shy.client.from('event_carpool_requests').insert(request)).error).toBeNull();
  await shy.client.from('echoes').insert({ event_id: night, body: 'Anybody going south?' });
  // Leaving ghost mode doesn't reveal what was done in it.
  await backend.sql(`update profiles set identity_mode = 'public' where id = $1`, [shy.id]);

  const asked = async (client: Db) =>
    (await client.rpc('lift_requests', { p_carpool_id: carpool_id })).data ?? [];
  const [pending] = await asked(db('driver'));
  const [echo] = (await db('driver').rpc('event_echoes', { p_event_id: night })).data;
  expect(JSON.stringify([pending, echo])).not.toMatch(`${shy.id}|shy`);
  expect(pending.profiles.id).not.toBe(echo.profiles.id);
  expect((await db('driver').from('event_carpool_requests').select('rider_id')).data).toEqual([]);

  const accept = () =>
    db('driver').rpc('accept_carpool_request', { p_request_id: pending.id, p_driver_id: id('driver') });
  // A request can't be accepted days after the event.
  const happened = (when: string) =>
    backend.sql(`update events set event_date = ${when} where id = $1`, [night]);
  await happened('app.today() - 3');
  expect((await accept()).error?.message).toMatch(/not open to you/);
  expect(
    (await db('rider').from('event_carpool_requests').insert({ carpool_id, event_id: night })).error?.message,
  ).toMatch(/over/);
  // A seat at a cancelled event can't be accepted, because the passenger would rely on it.
  await backend.sql(`update events set event_date = app.today() + 1, status = 'cancelled' where id = $1`, [
    night,
  ]);
  expect((await accept()).error?.message).toMatch(/was called off/);
  await backend.sql(`update events set status = 'published' where id = $1`, [night]);
  await happened('app.today() - 1'); // passengers may ride home the next morning
  // The pick-up point can't change once a seat is accepted.
  const change = async (lift: object) =>
    (await db('driver').from('event_carpools').update(lift).eq('id', carpool_id)).error?.message;
  expect(await change({ departure_area: 'Gate 4', note: 'By the tree' })).toBeUndefined();
  await accept();
  for (const place of [{ departure_area: 'Gate 5' }, { note: 'By the fence' }])
    expect(await change(place)).toMatch(/a passenger relies on this lift/);
  expect((await asked(db('driver')))[0]).toMatchObject({ status: 'accepted', profiles: { username: 'shy' } });
  for (const who of ['organiser', 'stranger', 'guest'] as Name[]) expect(await asked(db(who))).toEqual([]);
});

test('a block ends a shared carpool without revealing an alias', async () => {
  const [wary, shy, open, hidden] = await backend.people('wary', 'shy_rider', 'open_rider', 'hidden_driver');
  await backend.sql(`update profiles set identity_mode = 'ghost' where id = any ($1)`, [
    [wary.id, shy.id, hidden.id],
  ]);
  const event_id = await backend.insert('events', { author_id: id('organiser'), title: 'Last train' });
  const offer = (driver_id: string) =>
    backend.insert('event_carpools', { event_id, driver_id, seats_available: 3, departure_area: 'CBD' });
  const [lift, unseen] = [await offer(id('driver')), await offer(hidden.id)];
  const sendRequest = async ({ id: rider_id, client }: typeof shy, carpool_id: string): Promise<string> => {
    const request = { carpool_id, event_id, rider_id };
    return (await client.from('event_carpool_requests').insert(request).select('id').single()).data!.id;
  };
  const accept = (client: Db, p_driver_id: string, p_request_id: string) =>
    client.rpc('accept_carpool_request', { p_request_id, p_driver_id }).throwOnError();
  const block = (client: Db, blocker_id: string, blocked_id: string) =>
    client.from('user_blocks').insert({ blocker_id, blocked_id }).throwOnError();
  const asked = async () =>
    (await db('driver').rpc('lift_requests', { p_carpool_id: lift })).data.map((entry: any) => entry.id);
  const offered = async (client: Db) =>
    (await client.rpc('event_lifts', { p_event_id: event_id })).data.map((entry: any) => entry.id);

  const [first, second, third] = [
    await sendRequest(wary, lift),
    await sendRequest(shy, lift),
    await sendRequest(open, lift),
  ];
  await accept(db('driver'), id('driver'), third);
  await accept(hidden.client, hidden.id, await sendRequest(open, unseen));
  expect(await asked()).toEqual([first, second, third]);
  expect(await offered(open.client)).toEqual([unseen, lift]);

  // A request under an alias stays visible after a block: its disappearance would reveal the user.
  await block(db('driver'), id('driver'), shy.id);
  await block(wary.client, wary.id, id('driver'));
  expect(await asked()).toEqual([first, second, third]);
  await accept(db('driver'), id('driver'), first);
  expect(await asked()).toEqual([second, third]);
  const rooms = await wary.client.from('dm_rooms').select().throwOnError();
  expect(rooms.data).toEqual([]);

  await block(db('driver'), id('driver'), open.id);
  await block(hidden.client, hidden.id, open.id);
  expect([await asked(), await offered(open.client)]).toEqual([[second], []]);
  // After a block, the passenger's seat is free again.
  const readSeatsTaken = async () => {
    const { data: own } = await db('driver').rpc('event_lifts', { p_event_id: event_id });
    return own.find((entry: any) => entry.id === lift).seats_taken;
  };
  expect(await readSeatsTaken()).toBe(1);
  // The driver can't see the request of a blocked user to decline it, so the request doesn't take up a seat.
  const pest = await backend.person('pest');
  const pending = [second, await sendRequest(pest, lift)];
  expect(await readSeatsTaken()).toBe(2);
  await block(db('driver'), id('driver'), pest.id);
  expect([await asked(), await readSeatsTaken()]).toEqual([[second], 1]);
  const afraid = await backend.person('afraid');
  await sendRequest(afraid, lift);
  expect(await readSeatsTaken()).toBe(2);
  await afraid.client.rpc('panic_disappear').throwOnError();
  expect([await asked(), await readSeatsTaken()]).toEqual([[second], 1]);
  await backend.sql('delete from user_blocks where $1 in (blocker_id, blocked_id)', [id('driver')]);
  // Ending the block makes the requests pending again; the seat may have been taken.
  expect([await asked(), await readSeatsTaken()]).toEqual([pending, 2]);
  const notifications = await backend.sql(
    `select title from notifications where type = 'lift_off' and recipient_id = any ($1) order by title`,
    [[wary.id, id('driver')]],
  );
  expect(notifications.map(({ title }) => title)).toEqual([
    "A rider isn't coming along",
    'Your lift is off 🚫',
  ]);
});

test('names carpool partners to each other when the event is deleted', async () => {
  const [driver, rider, requester] = await backend.people('home_driver', 'home_rider', 'home_asker');
  const deleted = async (startOffset: string, ends: string) => {
    const event_id = await backend.insert('events', { author_id: id('organiser'), title: 'Last song' });
    await backend.sql(
      `update events set event_date = b::date, event_time = to_char(b, 'HH24:MI'), end_date = e::date, end_time = to_char(e, 'HH24:MI')
       from (select app.local_time() + $2::interval as b, app.local_time() + $3::interval as e) at where id = $1`,
      [event_id, startOffset, ends],
    );
    const offer = { event_id, driver_id: driver.id, seats_available: 2, departure_area: 'Gate 2' };
    const seat = { event_id, carpool_id: await backend.insert('event_carpools', offer) };
    await backend.insert('event_carpool_requests', { ...seat, rider_id: rider.id, status: 'accepted' });
    await backend.insert('event_carpool_requests', { ...seat, rider_id: requester.id });
    await db('organiser').rpc('delete_event', { p_event_id: event_id }).throwOnError();
    return backend.sql(
      `select recipient_id, left(body, 12) as names, data ->> 'rides_with' as rides_with from notifications
       where event_id = $1 and type = 'lift_doubt' order by names`,
      [event_id],
    );
  };
  const both = [
    { recipient_id: rider.id, names: '@home_driver', rides_with: driver.id },
    { recipient_id: driver.id, names: '@home_rider ', rides_with: rider.id },
  ];
  expect(await deleted('-5 hours', '2 hours')).toEqual(both);
  expect(await deleted('-5 hours', '-1 hour')).toEqual(both);
  // Passengers may already be waiting at the pick-up point.
  expect(await deleted('1 hour', '6 hours')).toEqual(both);
  // This long before the event, no passenger is on the way.
  expect(await deleted('20 hours', '25 hours')).toEqual([]);
});

test("an unaccepted seat request ends when the user isn't going any more", async () => {
  const [driver, rider] = await backend.people('full_driver', 'fickle_rider');
  const event_id = await backend.insert('events', { author_id: id('organiser'), title: 'Choir' });
  const offer = { event_id, driver_id: driver.id, seats_available: 1, departure_area: 'Gate 3' };
  const carpool_id = await backend.insert('event_carpools', offer);
  const answer = (status: string) =>
    rider.client
      .from('event_rsvps')
      .upsert({ event_id, user_id: rider.id, status }, { onConflict: 'event_id,user_id' })
      .throwOnError();
  const readSeatsTaken = async () => (await row('event_carpools', carpool_id)).seats_taken;
  await answer('going');
  await rider.client
    .from('event_carpool_requests')
    .insert({ event_id, carpool_id, rider_id: rider.id })
    .throwOnError();
  await answer('maybe');
  expect(await readSeatsTaken()).toBe(1);
  await answer('not_going');
  expect(await readSeatsTaken()).toBe(0);
});

test.each([
  ['before the event', 24, 'another way there, and home'],
  ['after the event', -4, 'another way home'],
])('a carpool cancelled %s tells passengers which way they still need', async (_, hours, way) => {
  const [starts] = await backend.sql(
    `select at::date::text as event_date, to_char(at, 'HH24:MI') as event_time,
       to_char(at + interval '2 hours', 'HH24:MI') as end_time
     from (select now() at time zone 'Africa/Johannesburg' + $1 * interval '1 hour' as at) start`,
    [hours],
  );
  const event_id = await backend.insert('events', {
    author_id: id('organiser'),
    title: 'Concert',
    ...starts,
  });
  const [driver, rider] = await Promise.all(
    ['driver', 'rider'].map((name) => backend.person(`${name}_${Math.abs(hours)}`)),
  );
  const carpool_id = await backend.insert('event_carpools', {
    event_id,
    driver_id: driver.id,
    seats_available: 3,
    departure_area: 'CBD',
  });
  const seat = { carpool_id, event_id, rider_id: rider.id, status: 'accepted' };
  await backend.insert('event_carpool_requests', seat);
  await driver.client.from('event_carpools').delete().eq('id', carpool_id).throwOnError();
  const notifications = await backend.sql(
    `select body from notifications where recipient_id = $1 and type = 'lift_off'`,
    [rider.id],
  );
  expect(notifications).toEqual([{ body: expect.stringContaining(`Look for ${way}.`) }]);
});

test('notifies everyone who relies on a cancelled carpool', async () => {
  const [requester, rider, otherRider] = await backend.people('asker', 'rider_two', 'rider_three');
  const event_id = await backend.insert('events', { author_id: id('organiser'), title: 'Last bus' });
  const lift = async (driver: typeof requester, riders: (typeof requester)[]) => {
    const offer = { event_id, driver_id: driver.id, seats_available: 3, departure_area: 'CBD' };
    const carpool_id = await backend.insert('event_carpools', offer);
    for (const who of riders) {
      const request = { carpool_id, event_id, rider_id: who.id };
      const { data } = await who.client.from('event_carpool_requests').insert(request).select('id').single();
      if (who === requester) continue;
      const answer = { p_request_id: data!.id, p_driver_id: driver.id };
      await driver.client.rpc('accept_carpool_request', answer).throwOnError();
    }
    return carpool_id;
  };
  /** Returns the titles of the user's notifications and deletes them. */
  const takeNotifications = async (who: typeof requester) => {
    const notifications = await backend.sql(
      'select title from notifications where recipient_id = $1 order by title',
      [who.id],
    );
    await backend.sql('delete from notifications where recipient_id = $1', [who.id]);
    return notifications.map(({ title }) => title);
  };
  const readAllNotifications = async () => [
    await takeNotifications(driver),
    await takeNotifications(requester),
    await takeNotifications(rider),
  ];
  const driver = await backend.person('last_driver');
  const [seatRequestedTitle, seat, off] = [
    'Somebody asks for a seat 🚗',
    'You have a seat 🚗',
    'Your lift is off 🚫',
  ];

  const withdrawn = await lift(driver, [requester, rider]);
  expect(await readAllNotifications()).toEqual([[seatRequestedTitle, seatRequestedTitle], [], [seat]]);
  const hesitantRider = await backend.person('steps_back');
  const seatFor = { carpool_id: withdrawn, event_id, rider_id: hesitantRider.id };
  await hesitantRider.client.from('event_carpool_requests').insert(seatFor).throwOnError();
  await hesitantRider.client
    .from('event_carpool_requests')
    .delete()
    .eq('rider_id', hesitantRider.id)
    .throwOnError();
  expect(await takeNotifications(driver)).toEqual([]);
  // Withdrawing and repeating a request notifies the driver only once.
  for (let attempt = 0; attempt < 3; attempt++) {
    const requests = () => requester.client.from('event_carpool_requests');
    await requests().delete().eq('carpool_id', withdrawn).throwOnError();
    await requests().insert({ carpool_id: withdrawn, event_id, rider_id: requester.id }).throwOnError();
  }
  expect(await takeNotifications(driver)).toEqual([seatRequestedTitle]);
  // The limit per carpool also applies to requests from many accounts.
  await backend.sql(`select app.consume_quota($1, 'seats asked for', '1 day', 30)`, [withdrawn]);
  const fiftiethUser = await backend.person('fiftieth');
  const request = { carpool_id: withdrawn, event_id, rider_id: fiftiethUser.id };
  await fiftiethUser.client.from('event_carpool_requests').insert(request).throwOnError();
  await fiftiethUser.client
    .from('event_carpool_requests')
    .delete()
    .eq('rider_id', fiftiethUser.id)
    .throwOnError();
  expect(await takeNotifications(driver)).toEqual([]);
  // Clients can't send these notifications themselves.
  const { data: mine } = await rider.client.from('event_carpool_requests').select('id').single();
  for (const p_type of ['lift_seat', 'lift_off'])
    expect(
      (await rider.client.rpc('send_notification', { p_type, p_subject_id: mine!.id, p_chosen: [driver.id] }))
        .data,
    ).toBe(0);
  // Pending passengers and drivers without an RSVP aren't asked to confirm.
  const getRequestStatus = (who: typeof requester, status: string) =>
    who.client
      .from('event_rsvps')
      .upsert({ event_id, user_id: who.id, status }, { onConflict: 'event_id,user_id' })
      .throwOnError();
  const doubt = 'Is your lift still on? 🚗';
  for (const who of [driver, requester, rider]) await getRequestStatus(who, 'going');
  await getRequestStatus(requester, 'not_going');
  expect(await readAllNotifications()).toEqual([[], [], []]);
  await getRequestStatus(driver, 'not_going');
  expect(await readAllNotifications()).toEqual([[], [], [doubt]]);
  await rider.client.from('event_rsvps').delete().eq('user_id', rider.id).throwOnError();
  expect(await readAllNotifications()).toEqual([[doubt], [], []]);

  // A passenger who changes their mind has to request a seat again.
  await requester.client
    .from('event_carpool_requests')
    .insert({ carpool_id: withdrawn, event_id, rider_id: requester.id })
    .throwOnError();
  await driver.client.from('event_carpools').delete().eq('id', withdrawn).throwOnError();
  expect(await readAllNotifications()).toEqual([[], [off], [off]]);

  // If the whole event is cancelled, passengers aren't told to find another way.
  const late = await lift(driver, [rider]);
  await readAllNotifications();
  const dated = (day: string | null, status: string) =>
    backend.sql(`update events set event_date = $2, event_time = '20:00', status = $3 where id = $1`, [
      event_id,
      day,
      status,
    ]);
  await dated('2099-03-07', 'cancelled');
  await readAllNotifications();
  await driver.client.from('event_carpools').delete().eq('id', late).throwOnError();
  expect(await readAllNotifications()).toEqual([[], [], []]);
  await dated(null, 'published');
  await readAllNotifications();
  await backend.sql('delete from app.dismissed_notifications');

  // A block notifies accepted passengers only. A pending passenger doesn't learn of it.
  await lift(driver, [requester, rider, otherRider]);
  await readAllNotifications();
  for (const { id: blocked_id } of [requester, rider])
    await driver.client.from('user_blocks').insert({ blocker_id: driver.id, blocked_id }).throwOnError();
  expect(await readAllNotifications()).toEqual([[], [], [off]]);

  await otherRider.client.rpc('request_deletion', { p_user_id: otherRider.id }).throwOnError();
  expect(await readAllNotifications()).toEqual([["A rider isn't coming along"], [], []]);
  const { data: remaining } = await driver.client.rpc('event_lifts', { p_event_id: event_id });
  expect(remaining).toMatchObject([{ seats_taken: 0 }]);
  // Keeping the account doesn't restore the seat, which another passenger may have taken.
  await otherRider.client.rpc('keep_account', { p_user_id: otherRider.id }).throwOnError();
  expect((await otherRider.client.from('event_carpool_requests').select('status')).data).toEqual([]);

  const back = await backend.person('driver_who_is_back');
  await lift(back, [requester, rider]);
  await readAllNotifications();
  await back.client.rpc('request_deletion', { p_user_id: back.id }).throwOnError();
  expect(await readAllNotifications()).toEqual([[], [off], [off]]);
  await back.client.rpc('keep_account', { p_user_id: back.id }).throwOnError();
  expect((await back.client.from('event_carpools').select('id')).data).toEqual([]);

  // Passengers are warned about a blocked passenger, whether the seat or the block came first.
  const blockedPassengerTitle = 'Who rides with you 🚗';
  const shared = await lift(back, [rider, otherRider]);
  await readAllNotifications();
  const blocks = { blocker_id: rider.id, blocked_id: otherRider.id };
  await rider.client.from('user_blocks').insert(blocks).throwOnError();
  expect([await takeNotifications(rider), await takeNotifications(otherRider)]).toEqual([
    [blockedPassengerTitle],
    [seat],
  ]);
  await backend.sql('delete from event_carpools where id = $1', [shared]);
  for (const who of [rider, otherRider]) await takeNotifications(who);
  await backend.sql('delete from app.dismissed_notifications');
  await lift(back, [rider, otherRider]);
  expect([await takeNotifications(rider), await takeNotifications(otherRider)]).toEqual([
    [blockedPassengerTitle, seat],
    [seat],
  ]);

  // The warning doesn't reveal minors, or users who had blocked the passenger first.
  const [lurker, wary, child] = await backend.people('lurker', 'wary_rider', 'child_rider');
  const block = ({ client, id }: typeof requester, to: typeof requester) =>
    client.from('user_blocks').insert({ blocker_id: id, blocked_id: to.id }).throwOnError();
  await backend.sql(`update profiles set identity_mode = 'ghost' where id = $1`, [lurker.id]);
  await block(wary, lurker);
  await backend.insert('follows', { follower_id: child.id, following_id: back.id });
  await lift(back, [wary, lurker, child]);
  await backend.sql(`update profiles set birth_date = now() - interval '15 years' where id = $1`, [child.id]);
  for (const whom of [wary, child]) await block(lurker, whom);
  await block(child, wary);
  expect([await takeNotifications(lurker), await takeNotifications(child)]).toEqual([
    [seat],
    [blockedPassengerTitle, seat],
  ]);
  // A passenger is warned about a user they blocked, even if that user blocks them back.
  await block(lurker, otherRider);
  await block(otherRider, lurker);
  await lift(back, [lurker, otherRider]);
  expect(await takeNotifications(lurker)).toEqual([blockedPassengerTitle, seat]);
  const first = { blocker_id: lurker.id, blocked_id: requester.id, created_at: '2020-01-01' };
  expect((await lurker.client.from('user_blocks').insert(first)).error?.code).toBe('42501');

  // When the driver disappears, the accepted seats are cancelled for good.
  const scared = await backend.person('scared_driver');
  const p_carpool_id = await lift(scared, [requester, rider]);
  await readAllNotifications();
  await scared.client.rpc('panic_disappear').throwOnError();
  expect(await readAllNotifications()).toEqual([[], [off], [off]]);
  await scared.client.rpc('undo_panic').throwOnError();
  expect((await scared.client.rpc('lift_requests', { p_carpool_id })).data).toEqual([]);

  // The driver still sees accepted passengers who use "Disappear now", but not pending ones.
  const [afraid, pending] = [await backend.person('afraid_rider'), await backend.person('waiting_rider')];
  const home = await lift(scared, [afraid, pending]);
  await backend.sql(`update event_carpool_requests set status = 'pending' where rider_id = $1`, [pending.id]);
  await readAllNotifications();
  for (const { client } of [afraid, pending]) await client.rpc('panic_disappear').throwOnError();
  const waits = 'select id from event_carpool_requests where rider_id = $1';
  const tooLate = { p_request_id: (await backend.sql(waits, [pending.id]))[0].id, p_driver_id: scared.id };
  expect((await scared.client.rpc('accept_carpool_request', tooLate)).error?.code).toBe('42501');
  const { data: aboard } = await scared.client.rpc('lift_requests', { p_carpool_id: home });
  expect(aboard).toMatchObject([{ status: 'accepted', profiles: { username: 'afraid_rider' } }]);
  expect(await readAllNotifications()).toEqual([[], [], []]);

  const next = await backend.person('next_driver');
  await lift(next, [requester, rider]);
  await backend.sql('select erase_account($1)', [next.id]); // erasing the account removes the driver's name from the notifications
  expect(await readAllNotifications()).toEqual([[], [off], [off]]);
});

test.each([
  ['a festival’s camp site', 40, 20, ['Your lift is off 🚫']],
  ['a party, asked for afterwards', 6, 1, ['Your lift is off 🚫']],
  ['a party, from which everybody is home', 6, 12, []],
  ['a party, home with a seat that was asked for at its end', 6, 7, []],
])(
  'notifies waiting passengers the next morning too: from %s',
  async (title, hours, asked, notifications) => {
    const ends: ((driver: Person, lift: string) => PromiseLike<unknown>)[] = [
      ({ client }, lift) => client.from('event_carpools').delete().eq('id', lift).throwOnError(),
      ({ client }) => client.rpc('panic_disappear').throwOnError(),
    ];
    for (const [at, end] of ends.entries()) {
      const driver = await backend.person(`home_${hours}_${asked}_${at}`);
      const [night] = await backend.sql(
        `insert into events (author_id, title, event_date, event_time, end_date, end_time)
         select $1, $2, began::date, to_char(began, 'HH24:MI'), ended::date, to_char(ended, 'HH24:MI')
         from app.local_time(now() - interval '8 hours') ended, lateral (select ended - $3 * interval '1 hour') b (began)
         returning id as event_id`,
        [id('organiser'), title, hours],
      );
      const offer = { ...night, driver_id: driver.id, seats_available: 2, departure_area: 'Gate' };
      const carpool_id = await backend.insert('event_carpools', offer);
      const created_at = new Date(Date.now() - asked * 3_600_000);
      const seat = { ...night, carpool_id, rider_id: id('rider'), status: 'accepted', created_at };
      await backend.insert('event_carpool_requests', seat);
      await end(driver, carpool_id);
      const notices = await backend.sql('select title from notifications where event_id = $1', [
        night.event_id,
      ]);
      expect(notices.map((notice) => notice.title)).toEqual(notifications);
    }
  },
);

test("disappearing cancels the user's carpools tonight, but not later ones", async () => {
  const driver = await backend.person('night_driver');
  const nights: string[] = [];
  for (const days of [1, 2]) {
    const [night] = await backend.sql(
      `insert into events (author_id, title, event_date, event_time) values ($1, 'Sunrise run', app.today() + $2::integer, '08:00')
       returning id as event_id`,
      [id('organiser'), days],
    );
    const offer = { ...night, driver_id: driver.id, seats_available: 2, departure_area: 'Gate' };
    const carpool_id = await backend.insert('event_carpools', offer);
    const seat = { ...night, carpool_id, rider_id: id('rider'), status: 'accepted' };
    await backend.insert('event_carpool_requests', seat);
    nights.push(night.event_id);
  }
  await driver.client.rpc('panic_disappear').throwOnError();
  const off = await backend.sql(
    `select event_id from notifications where event_id = any ($1) and type = 'lift_off'`,
    [nights],
  );
  expect(off).toEqual([{ event_id: nights[0] }]);
});

test('minors share carpools only with people they follow', async () => {
  const kid = await backend.person('kid');
  await backend.sql(`update profiles set birth_date = now() - interval '15 years' where id = $1`, [kid.id]);
  const night = await backend.insert('events', { author_id: id('organiser'), title: 'School disco' });
  const offer = (driver_id: string) =>
    backend.insert('event_carpools', {
      event_id: night,
      driver_id,
      seats_available: 2,
      departure_area: 'CBD',
    });
  const lifts = { adult: await offer(id('driver')), child: await offer(kid.id) };
  const visible = async (client: Db) =>
    (await client.rpc('event_lifts', { p_event_id: night })).data.map((entry: any) => entry.id).sort();
  const sendRequest = async (client: Db, carpool_id: string, rider_id: string) =>
    (await client.from('event_carpool_requests').insert({ carpool_id, event_id: night, rider_id })).error
      ?.message;
  const refusal = 'permission denied: not possible with this person';

  expect([await visible(kid.client), await visible(db('rider')), await visible(db('guest'))]).toEqual([
    [lifts.child],
    [lifts.adult],
    [lifts.adult],
  ]);
  expect(await sendRequest(kid.client, lifts.adult, kid.id)).toBe(refusal);
  expect(await sendRequest(db('rider'), lifts.child, id('rider'))).toBe(refusal);

  await backend.insert('follows', { follower_id: kid.id, following_id: id('driver') });
  expect(await visible(kid.client)).toEqual(Object.values(lifts).sort());
  expect(await visible(db('driver'))).toEqual(Object.values(lifts).sort());
  expect(await sendRequest(kid.client, lifts.adult, kid.id)).toBeUndefined();
  // In ghost mode, the driver's carpool is hidden from followers: it would reveal the driver.
  await backend.sql(`update profiles set identity_mode = 'ghost' where id = $1`, [id('driver')]);
  expect(await visible(kid.client)).toEqual([lifts.child]);
  // An accepted passenger still sees the pick-up point.
  await backend.sql(`update event_carpool_requests set status = 'accepted' where rider_id = $1`, [kid.id]);
  expect(await visible(kid.client)).toEqual(Object.values(lifts).sort());
  await backend.sql(`update profiles set identity_mode = 'public' where id = $1`, [id('driver')]);
});

test('becoming a minor ends carpools with strangers and notifies both sides', async () => {
  const [kid, driver, friend] = await backend.people('young_after_all', 'drives_strangers', 'drives_friends');
  await kid.client.from('follows').insert({ follower_id: kid.id, following_id: friend.id }).throwOnError();
  const event_id = await backend.insert('events', { author_id: id('organiser'), title: 'School disco' });
  for (const { id: driver_id, client } of [driver, friend]) {
    const offer = { event_id, driver_id, seats_available: 2, departure_area: 'CBD' };
    const carpool_id = await backend.insert('event_carpools', offer);
    const asked = { event_id, carpool_id, rider_id: kid.id };
    const { data: seat } = await kid.client
      .from('event_carpool_requests')
      .insert(asked)
      .select('id')
      .single()
      .throwOnError();
    const answer = { p_request_id: seat!.id, p_driver_id: driver_id };
    await client.rpc('accept_carpool_request', answer).throwOnError();
  }
  const birthday = { birth_date: `${new Date().getFullYear() - 15}-01-01` };
  await kid.client.from('profiles').update(birthday).eq('id', kid.id).throwOnError();
  const { data: lifts } = await kid.client.rpc('event_lifts', { p_event_id: event_id });
  expect(lifts).toMatchObject([{ driver_id: friend.id, my_request_status: 'accepted' }]);
  const notifications = [kid, driver, friend].map(async ({ client }) => {
    const { data } = await client.from('notifications').select('title').eq('type', 'lift_off');
    return data!.map(({ title }: { title: string }) => title);
  });
  expect(await Promise.all(notifications)).toEqual([
    ['Your lift is off 🚫'],
    ["A rider isn't coming along"],
    [],
  ]);
  expect(
    await backend.sql('select from event_carpool_requests where event_id = $1', [event_id]),
  ).toHaveLength(1);
});

test('a team leader can submit the project, but not change its scores', async () => {
  const team = await backend.insert('event_teams', {
    event_id: event,
    name: 'Coders',
    leader_id: id('driver'),
  });
  const { data: score } = await db('cohost')
    .from('event_judge_scores')
    .insert({
      event_id: event,
      judge_id: id('cohost'),
      judge_name: 'me@example.com',
      participant_id: team,
      score: 7,
    })
    .select()
    .single();
  expect(score.judge_name).toBe('cohost');
  await db('driver')
    .from('event_teams')
    .update({ project_title: 'App', submitted: true, score: 100, leader_id: id('stranger') })
    .eq('id', team);
  expect(await row('event_teams', team)).toMatchObject({
    project_title: 'App',
    submitted: true,
    score: null,
    leader_id: id('driver'),
  });
  await db('organiser').from('event_teams').delete().eq('id', team);
  expect(await row('event_judge_scores', score.id)).toBeUndefined();
  // A team can't be moved in from the user's own event with its scores.
  const own = await backend.insert('events', { author_id: id('driver'), title: 'Practice' });
  const winner = await backend.insert('event_teams', {
    event_id: own,
    name: 'Us',
    leader_id: id('driver'),
    score: 100,
  });
  await db('driver').from('event_teams').update({ event_id: event }).eq('id', winner);
  expect(await row('event_teams', winner)).toMatchObject({ event_id: own });
});

test('a moment expires within a day and shows its views only to its author', async () => {
  const { data: moment } = await db('rider')
    .from('event_moments')
    .insert({
      event_id: event,
      user_id: id('rider'),
      media_url: people.rider.file('u.jpg'),
      expires_at: '2090-01-01T00:00Z',
      view_count: 500,
    })
    .select('id, view_count, expires_at')
    .single()
    .throwOnError();
  expect(moment.view_count).toBe(0);
  expect(Date.parse(moment.expires_at) - Date.now()).toBeLessThan(24 * 3600_000 + 1000);
  const view = (who: Name) => db(who).rpc('see_moments', { p_moment_ids: [moment.id] });
  await view('rider');
  await view('stranger');
  expect((await row('event_moments', moment.id)).view_count).toBe(1);
  await db('stranger').rpc('see_moments', { p_moment_ids: Array(200).fill(moment.id) });
  await view('stranger');
  expect((await row('event_moments', moment.id)).view_count).toBe(10);
  for (const _ of [1, 2]) {
    const { error } = await db('stranger')
      .from('event_moment_views')
      .upsert({ moment_id: moment.id, viewer_id: id('stranger') }, { onConflict: 'moment_id,viewer_id' });
    expect(error).toBeNull();
  }
  await db('stranger')
    .from('event_moment_reactions')
    .insert({ moment_id: moment.id, user_id: id('stranger'), emoji: '❤️' });
  const insult = { moment_id: moment.id, user_id: id('stranger'), emoji: 'you are ugly' };
  expect((await db('stranger').from('event_moment_reactions').insert(insult)).error).not.toBeNull();
  const visible = async (who: Name) =>
    (await db(who).from('event_moment_reactions').select('emoji').eq('moment_id', moment.id)).data;
  expect([await visible('rider'), await visible('cohost')]).toEqual([[{ emoji: '❤️' }], []]);
  const hide = (mode: string) =>
    backend.sql('update profiles set identity_mode = $2 where id = $1', [id('stranger'), mode]);
  // A reaction stays visible when its author enters ghost mode: its disappearance would reveal who gave it.
  await hide('ghost');
  expect(await visible('rider')).toEqual([{ emoji: '❤️' }]);
  await hide('public');

  const countVisibleMoments = async (who: Name) =>
    (await db(who).from('event_moments').select('id').eq('id', moment.id)).data!.length;
  expect(await countVisibleMoments('guest')).toBe(1);
  await backend.sql('update event_moments set expires_at = now() where id = $1', [moment.id]);
  expect([
    await countVisibleMoments('rider'),
    await countVisibleMoments('organiser'),
    await countVisibleMoments('guest'),
  ]).toEqual([1, 0, 0]);
  const late = { moment_id: moment.id, user_id: id('stranger'), emoji: '🔥' };
  expect((await db('stranger').from('event_moment_reactions').insert(late)).error?.code).toBe('42501');
});

test('authors find their own moment among many', async () => {
  const event_id = await backend.insert('events', { author_id: id('organiser'), title: 'Full house' });
  const show = (who: Person, name: string) =>
    backend.insert('event_moments', { event_id, user_id: who.id, media_url: who.file(`${name}.jpg`) });
  const mine = await show(people.rider, 'regretted');
  for (let at = 0; at < 30; at++) await show(people.driver, `m${at}`);
  const visible = async (who: Name) =>
    (await db(who).rpc('moments_at', { p_event_id: event_id })).data!.map((moment: any) => moment.id);
  const [own, visibleToOthers] = [await visible('rider'), await visible('stranger')];
  expect([own.length, own.at(-1)]).toEqual([31, mine]);
  expect(visibleToOthers).toEqual(own.slice(0, 30));
});

test('erases an account together with its dependent likes, RSVPs and songs', async () => {
  const [leavingUser, host] = [await backend.person('leaver'), await backend.person('host')];
  const cup = await backend.insert('competitions', { name: 'Cup', organizer_id: leavingUser.id });
  const match = await backend.insert('events', { author_id: host.id, title: 'Final', competition_id: cup });
  await backend.insert('event_rsvps', { event_id: match, user_id: leavingUser.id, status: 'going' });
  await backend.insert('event_vibes', { event_id: match, user_id: leavingUser.id });
  const own = await backend.insert('events', { author_id: leavingUser.id, title: 'After party' });
  const playlist_id = await backend.insert('event_playlists', { event_id: own });
  const song = await backend.insert('event_playlist_tracks', {
    playlist_id,
    track_id: 'x',
    title: 'Song',
    added_by: leavingUser.id,
  });
  await backend.insert('event_track_votes', { track_id: song, user_id: leavingUser.id });
  const { error } = await (await backend.service()).rpc('erase_account', { p_user_id: leavingUser.id });
  expect(error).toBeNull();
  expect(await row('events', match)).toMatchObject({ going: 0, vibe_count: 0, competition_id: null });
  expect(await row('event_playlist_tracks', song)).toBeUndefined();
});

test('deleting an event deletes its content, and accounts leave nothing behind', async () => {
  const shared = await backend.insert('messages', {
    sender_id: id('rider'),
    recipient_id: id('driver'),
    event_id: event,
  });
  const tables: string[] = (
    await backend.sql(
      `select table_name from information_schema.columns
       where table_schema = 'public' and column_name = 'event_id' and table_name like any (array['event\\_%', 'tam\\_%'])`,
    )
  ).map(({ table_name }) => table_name);
  const remaining = async () => {
    const tablesWithRows = await Promise.all(
      tables.map(async (table) =>
        (await backend.sql(`select 1 from ${table} where event_id = $1`, [event])).length ? table : [],
      ),
    );
    return tablesWithRows.flat();
  };
  expect((await remaining()).length).toBeGreaterThan(10);
  expect((await db('organiser').from('events').delete().eq('id', event).select('id')).data).toEqual([
    { id: event },
  ]);
  expect(await remaining()).toEqual([]);
  expect(await row('messages', shared)).toMatchObject({ event_id: null });
  await backend.sql('delete from auth.users');
  expect(await backend.sql('select 1 from messages union all select 1 from event_playlist_tracks')).toEqual(
    [],
  );
});
