import { backAgain } from '../../core/backend/backAgain';
import { hush, testBackend, until } from '../../core/backend/testing';
import { rand } from '../../core/money/testing';
import { setTeller } from '../../core/tell';
import { HOUR } from '../../core/time/time';
import { unsentKey } from '../../data/kit/unsentKey';
import { ANSWER_WORDS } from './answers';

const world = testBackend();

const VIP = { id: 'vip', name: 'VIP', price: 100 };

/** An event with a tier, open on somebody's phone. */
async function openTiered(name: string) {
  const { readEvent } = await import('../reads');
  const { eventStore } = await import('../eventStore');
  const { backend, app } = world;
  const [host, me] = [await backend.person(`host_${name}`), await backend.person(`me_${name}`)];
  const [{ id }] = await backend.sql(
    `insert into events (author_id, title, event_date, rsvp_tiers) values ($1, 'Deep', app.today() + 1, $2) returning id`,
    [host.id, JSON.stringify([VIP])],
  );
  await app.signIn(me);
  await readEvent(id);
  hush();
  return { id, me, event: eventStore.event(id)! };
}

test.each([
  ['gives way to one that another device gave since', '2 minutes', 0, 'going'],
  ['changes one that was given before', '-1 hour', 0, 'not_going'],
  ['changes the one that was known on a phone whose clock is slow', '2 hours', 3, 'not_going'],
])('an answer that waited for a connection %s', async (_, given, hoursSlow, holds) => {
  const { heldAnswers } = await import('./heldAnswers');
  const { readEvent } = await import('../reads');
  const { backend, app } = world;
  const [host, me] = [
    await backend.person(`host_${holds}${hoursSlow}`),
    await backend.person(`me_${holds}${hoursSlow}`),
  ];
  const [{ id }] = await backend.sql(
    `insert into events (author_id, title, event_date) values ($1, 'Deep', app.today() + 1) returning id`,
    [host.id],
  );
  await app.signIn(me);
  hush();
  const cut = jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Network request failed'));
  heldAnswers.post(me.id, { id, status: 'not_going', was: 'going' });
  await until(() => heldAnswers.all()[0]?.reason);
  await backend.sql(
    `insert into event_rsvps (event_id, user_id, status, created_at, answered_at)
     values ($1, $2, 'going', now() - interval '1 day', now() + $3::interval)`,
    [id, me.id, given],
  );
  cut.mockRestore();
  const { fetch } = globalThis;
  const line = jest.spyOn(globalThis, 'fetch').mockImplementation(async (address, request) => {
    const answer = await fetch(address, request);
    const date = new Date(Date.now() + hoursSlow * HOUR).toUTCString();
    return new Response(await answer.text(), { status: answer.status, headers: { date } });
  });
  for (let reads = 0; reads < 5; reads++) await readEvent(id);
  backAgain.tell();
  await until(() => !heldAnswers.all().length);
  line.mockRestore();
  expect(await backend.sql('select status from event_rsvps where user_id = $1', [me.id])).toEqual([
    { status: holds },
  ]);
});

test.each(['answer', 'booking'])(
  'another %s while an answer that waited is on its way is the last word',
  async (deed) => {
    const { answer, book } = await import('./answering');
    const { heldAnswers } = await import('./heldAnswers');
    const { eventStore } = await import('../eventStore');
    const { RSVPManager } = await import('../../data/events/rsvpManager');
    const { backend, app } = world;
    const [host, me] = [await backend.person(`host_${deed}`), await backend.person(`me_${deed}`)];
    const [{ id }] = await backend.sql(
      `insert into events (author_id, title, event_date, rsvp_tiers) values ($1, 'Deep', app.today() + 1, $2) returning id`,
      [host.id, JSON.stringify([VIP])],
    );
    await app.signIn(me);
    const read = RSVPManager.getAnswer;
    let isAsked = false;
    let goOn = () => {};
    jest.spyOn(RSVPManager, 'getAnswer').mockImplementationOnce(async (...pair) => {
      const stored = await read(...pair);
      isAsked = true;
      await new Promise<void>((resolve) => {
        goOn = resolve;
      });
      return stored;
    });
    heldAnswers.post(me.id, { id, status: 'not_going' });
    await until(() => isAsked);
    const event = eventStore.event(id)!;
    const isStored =
      deed === 'booking' ? book(event, me.id, VIP, rand) : answer(event, me.id, 'going', ANSWER_WORDS.onPage);
    expect(await isStored).toBe(true);
    goOn();
    await new Promise((resolve) => setTimeout(resolve, 500));
    expect(await backend.sql('select status from event_rsvps where user_id = $1', [me.id])).toEqual([
      { status: 'going' },
    ]);
  },
);

test('whoever said Maybe and taps their own tier has a ticket for it, and a plain one after a no', async () => {
  const { answer, book } = await import('./answering');
  const { readEvent, readOwnMarks } = await import('../reads');
  const { eventStore } = await import('../eventStore');
  const { backend, app } = world;
  const [host, me] = [await backend.person('host_unsure'), await backend.person('me_unsure')];
  const vip = { id: 'vip', name: 'VIP', price: 100, capacity: 1 };
  const [{ id }] = await backend.sql(
    `insert into events (author_id, title, event_date, rsvp_tiers) values ($1, 'Deep', app.today() + 1, $2) returning id`,
    [host.id, JSON.stringify([vip])],
  );
  const stored = { event_id: id, user_id: me.id, status: 'maybe', tier_id: 'vip' };
  await backend.insert('event_rsvps', stored);
  await app.signIn(me);
  await readEvent(id);
  await readOwnMarks([id], me.id);
  eventStore.learnMarks(id, { tier: 'vip' }, Date.now());
  const event = eventStore.event(id)!;
  const answers = () => backend.sql('select status, tier_id from event_rsvps where user_id = $1', [me.id]);
  expect(await book(event, me.id, vip, rand)).toBe(true);
  expect(await answers()).toEqual([{ status: 'going', tier_id: 'vip' }]);
  for (const status of ['not_going', 'going'] as const)
    expect(await answer(event, me.id, status, ANSWER_WORDS.onPage)).toBe(true);
  expect(await answers()).toEqual([{ status: 'going', tier_id: null }]);
  expect(eventStore.marks(id)).toMatchObject({ answer: 'going', tier: null });
});

test('an answer that got no reply is sent later, and the last one counts', async () => {
  const { answer } = await import('./answering');
  const { heldAnswers } = await import('./heldAnswers');
  const { readEvent } = await import('../reads');
  const { eventStore } = await import('../eventStore');
  const { storage } = await import('../../core/store/storage');
  const { setTeller } = await import('../../core/tell');
  const { backend, app } = world;
  const [host, me] = [await backend.person('host_full'), await backend.person('me_full')];
  const [{ id }] = await backend.sql(
    `insert into events (author_id, title, event_date) values ($1, 'Deep', app.today() + 1) returning id`,
    [host.id],
  );
  await app.signIn(me);
  await readEvent(id);
  const told = jest.fn();
  setTeller(told);
  hush();
  const cut = jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Network request failed'));
  const event = eventStore.event(id)!;
  const first = answer(event, me.id, 'going', ANSWER_WORDS.inSheet);
  await until(() => eventStore.marks(id).answer === 'going');
  const last = answer(event, me.id, 'not_going', ANSWER_WORDS.inSheet);
  expect(await Promise.all([first, last])).toEqual([false, false]);
  expect(told.mock.calls).toEqual([[expect.stringMatching(/^No reply yet/), 'info']]);
  const kept = () => storage.keys(unsentKey(me.id, 'answer'));
  expect(heldAnswers.all()).toMatchObject([{ id, status: 'not_going' }]);
  expect(await kept()).toHaveLength(1);
  cut.mockRestore();
  backAgain.tell();
  await until(async () => !(await kept()).length);
  setTeller(null);
  expect(await backend.sql('select status from event_rsvps where user_id = $1', [me.id])).toEqual([
    { status: 'not_going' },
  ]);
}, 30_000);

test.each([
  ['an answer', 'event_rsvps', 'going', 600],
  ['a booking', 'upsert_rsvp_tier', 'not_going', 15],
])(
  '%s that was on its way when the phone was put away gives way to an answer given elsewhere since',
  async (deed, way, since, seconds) => {
    const { answer, book } = await import('./answering');
    const { heldAnswers } = await import('./heldAnswers');
    const { eventStore } = await import('../eventStore');
    const { id, me, event } = await openTiered(since);
    const { fetch } = globalThis;
    let wake: (() => void) | undefined;
    const line = jest.spyOn(globalThis, 'fetch').mockImplementation((address, request) => {
      if (wake || request?.method === 'GET' || !`${address}`.includes(way)) return fetch(address, request);
      return new Promise((_, reject) => {
        wake = () => reject(new TypeError('Network request failed'));
      });
    });
    const unheard =
      deed === 'a booking'
        ? book(event, me.id, VIP, rand)
        : answer(event, me.id, 'maybe', ANSWER_WORDS.onPage);
    await until(() => wake);
    await world.backend.sql(
      `insert into event_rsvps (event_id, user_id, status, answered_at) values ($1, $2, $3, now() + interval '2 minutes')`,
      [id, me.id, since],
    );
    const { now } = Date;
    const clock = jest.spyOn(Date, 'now').mockImplementation(() => now() + seconds * 1000);
    wake!();
    expect(await unheard).toBe(false);
    await until(() => !heldAnswers.all().length);
    clock.mockRestore();
    line.mockRestore();
    expect(await world.backend.sql('select status from event_rsvps where user_id = $1', [me.id])).toEqual([
      { status: since },
    ]);
    await until(() => eventStore.marks(id).answer === since);
  },
  30_000,
);

test('an answer on its way is not taken for one that an earlier run of the app has left', async () => {
  const { answer } = await import('./answering');
  const { heldAnswers } = await import('./heldAnswers');
  const { readEvent } = await import('../reads');
  const { eventStore } = await import('../eventStore');
  const { storage } = await import('../../core/store/storage');
  const { backend, app } = world;
  const [host, me] = [await backend.person('host_planner'), await backend.person('me_planner')];
  const [{ id }] = await backend.sql(
    `insert into events (author_id, title, event_date) values ($1, 'Deep', app.today() + 1) returning id`,
    [host.id],
  );
  await app.signIn(me);
  await readEvent(id);
  const kept = () => storage.keys(unsentKey(me.id, 'answer'));
  hush();
  const cut = jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Network request failed'));
  const unheard = answer(eventStore.event(id)!, me.id, 'maybe', ANSWER_WORDS.onPage);
  await until(async () => (await kept()).length);
  // Its page opens meanwhile.
  heldAnswers.open(me.id);
  expect(await unheard).toBe(false);
  cut.mockRestore();
  backAgain.tell();
  await until(async () => !(await kept()).length);
  expect(await backend.sql('select status from event_rsvps where user_id = $1', [me.id])).toEqual([
    { status: 'maybe' },
  ]);
}, 30_000);

test('an answer whose event is overrun holds up no other', async () => {
  const { heldAnswers } = await import('./heldAnswers');
  const { backend, app } = world;
  const [host, me] = [await backend.person('host_two'), await backend.person('me_two')];
  const [overrun, calm] = await backend.sql(
    `insert into events (author_id, title, event_date)
     select $1, 'Deep', app.today() + 1 from generate_series(1, 2) returning id`,
    [host.id],
  );
  await app.signIn(me);
  hush();
  const { fetch } = globalThis;
  const line = jest.spyOn(globalThis, 'fetch').mockImplementation(async (address, request) => {
    const isStuck = request?.method !== 'GET' && `${address} ${request?.body}`.includes(overrun.id);
    return isStuck ? new Response('{"code":"57014"}', { status: 500 }) : fetch(address, request);
  });
  for (const { id } of [overrun, calm]) heldAnswers.post(me.id, { id, status: 'going' });
  await until(() => heldAnswers.all().length === 1);
  expect(heldAnswers.all()).toMatchObject([{ id: overrun.id }]);
  line.mockRestore();
  backAgain.tell();
  await until(() => !heldAnswers.all().length);
}, 30_000);

test('whoever waits to be going still is when no tier can be booked', async () => {
  const { answer, book } = await import('./answering');
  const { heldAnswers } = await import('./heldAnswers');
  const { me, event } = await openTiered('tier');
  const cut = jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Network request failed'));
  expect(await answer(event, me.id, 'going', ANSWER_WORDS.onPage)).toBe(false);
  expect(await book(event, me.id, VIP, rand)).toBe(false);
  cut.mockRestore();
  backAgain.tell();
  await until(() => !heldAnswers.all().length);
  expect(await world.backend.sql('select status from event_rsvps where user_id = $1', [me.id])).toEqual([
    { status: 'going' },
  ]);
}, 30_000);

test("a tier is nobody's while it is being booked; without an answer they hear within seconds that it may not be", async () => {
  const { book } = await import('./answering');
  const { eventStore } = await import('../eventStore');
  const { id, me, event } = await openTiered('silent');
  const { fetch } = globalThis;
  const { now } = Date;
  let tries = 0;
  let meanwhile: object | undefined;
  const told = jest.fn();
  setTeller(told);
  // Begun a while ago: what broke in the future would count for the next tests too.
  const clock = jest.spyOn(Date, 'now').mockImplementation(() => now() - 60_000 + tries * 15_000);
  const line = jest.spyOn(globalThis, 'fetch').mockImplementation(async (address, request) => {
    if (request?.method === 'GET' || !/event_rsvps|upsert_rsvp/.test(`${address}`))
      return fetch(address, request);
    tries++;
    meanwhile = eventStore.marks(id);
    throw new TypeError('Network request failed');
  });
  expect(await book(event, me.id, VIP, rand)).toBe(false);
  clock.mockRestore();
  line.mockRestore();
  setTeller(null);
  expect(tries).toBe(1);
  expect(told.mock.calls.map(([words]) => words)).toEqual([
    expect.stringMatching(/^No answer\. VIP may not be/),
  ]);
  for (const marks of [meanwhile, eventStore.marks(id)])
    expect(marks).toMatchObject({ answer: null, tier: null });
}, 30_000);

test.each([
  ['no', null, 'not_going', null],
  ['no once more', 'not_going', 'not_going', null],
  ['maybe', 'going', 'maybe', 'vip'],
] as const)(
  'who says %s while a tier is being booked reads what is stored',
  async (_, before, next, tier) => {
    const { answer, book } = await import('./answering');
    const { eventStore } = await import('../eventStore');
    const { id, me, event } = await openTiered(`rethinks_${before}`);
    if (before) await answer(event, me.id, before, ANSWER_WORDS.onPage);
    const { fetch } = globalThis;
    let goOn: (() => void) | undefined;
    const line = jest.spyOn(globalThis, 'fetch').mockImplementation(async (address, request) => {
      const sent = await fetch(address, request);
      if (`${address}`.includes('upsert_rsvp_tier'))
        await new Promise<void>((resolve) => {
          goOn = resolve;
        });
      return sent;
    });
    const booked = book(event, me.id, VIP, rand);
    await until(() => goOn);
    const answered = answer(event, me.id, next, ANSWER_WORDS.onPage);
    await until(() => eventStore.underway(id, 'answer') === 2);
    goOn!();
    await Promise.all([booked, answered]);
    line.mockRestore();
    const stored = await world.backend.sql('select status, tier_id from event_rsvps where user_id = $1', [
      me.id,
    ]);
    expect(stored).toEqual([{ status: next, tier_id: tier }]);
    expect(eventStore.marks(id)).toMatchObject({ answer: next, tier });
  },
  30_000,
);

test('who thinks better of it while their age is read is not going', async () => {
  const { answer } = await import('./answering');
  const { readEvent } = await import('../reads');
  const { eventStore } = await import('../eventStore');
  const { backend, app } = world;
  const [host, me] = [
    await backend.person('host_adults'),
    await backend.person('me_adult', { birth_date: '1990-01-01' }),
  ];
  const [{ id }] = await backend.sql(
    `insert into events (author_id, title, event_date, age_restriction) values ($1, 'Deep', app.today() + 1, 18) returning id`,
    [host.id],
  );
  await app.signIn(me);
  await readEvent(id);
  const { fetch } = globalThis;
  const slow = jest.spyOn(globalThis, 'fetch').mockImplementation(async (address, request) => {
    if (String(address).includes('my_profile')) await new Promise((resolve) => setTimeout(resolve, 700));
    return fetch(address, request);
  });
  const event = eventStore.event(id)!;
  const answers = [
    answer(event, me.id, 'going', ANSWER_WORDS.onPage),
    answer(event, me.id, 'not_going', ANSWER_WORDS.onPage),
  ];
  expect(await Promise.all(answers)).toEqual([false, true]);
  slow.mockRestore();
  expect(await backend.sql('select status from event_rsvps where user_id = $1', [me.id])).toEqual([
    { status: 'not_going' },
  ]);
});

test('an answer stays on the device until it is stored, for an app that ends meanwhile', async () => {
  const { answer } = await import('./answering');
  const { readEvent } = await import('../reads');
  const { eventStore } = await import('../eventStore');
  const { RSVPManager } = await import('../../data/events/rsvpManager');
  const { storage } = await import('../../core/store/storage');
  const { backend, app } = world;
  const [host, me] = [await backend.person('host_end'), await backend.person('me_end')];
  const [{ id }] = await backend.sql(
    `insert into events (author_id, title, event_date) values ($1, 'Deep', app.today() + 1) returning id`,
    [host.id],
  );
  await app.signIn(me);
  await readEvent(id);
  const kept = () => storage.keys(unsentKey(me.id, 'answer'));
  const whileSent = jest
    .spyOn(RSVPManager, 'upsert')
    .mockImplementationOnce(async () => !!(await kept()).length);
  expect(await answer(eventStore.event(id)!, me.id, 'going', ANSWER_WORDS.onPage)).toBe(true);
  expect(whileSent).toHaveBeenCalled();
  await until(async () => !(await kept()).length);
});

test.each([
  ['is not told of when it was stored by then', 'me', []],
  ['says which event has no place left', 'other', [['Deep is sold out.', 'error']]],
])('an answer that was left when the app ended %s', async (_, holder, says) => {
  const { heldAnswers } = await import('./heldAnswers');
  const { forgetPerson } = await import('../../core/store/personal');
  const { storage } = await import('../../core/store/storage');
  const { setTeller } = await import('../../core/tell');
  const { backend, app } = world;
  const [host, me, other] = await Promise.all(
    ['host', 'me', 'other'].map((name) => backend.person(`${name}_last_${holder}`)),
  );
  const [{ id }] = await backend.sql(
    `insert into events (author_id, title, event_date, capacity) values ($1, 'Deep', app.today() + 1, 1) returning id`,
    [host.id],
  );
  await app.signIn(me);
  const user_id = holder === 'me' ? me.id : other.id;
  await backend.insert('event_rsvps', { event_id: id, user_id, status: 'going' });
  heldAnswers.setAside(me.id, { id, status: 'going' });
  const kept = () => storage.keys(unsentKey(me.id, 'answer'));
  await until(async () => (await kept()).length);
  const told = jest.fn();
  setTeller(told);
  forgetPerson();
  heldAnswers.open(me.id);
  await until(async () => !(await kept()).length);
  setTeller(null);
  expect(told.mock.calls).toEqual(says);
});

test.each([
  ['is put off', 'event_date = event_date + 2', /^New plans for Deep: \w{3}, \d\d \w+, 19:00, The Yard\.$/],
  ['goes elsewhere', "venue_name = 'The Barn'", /^New plans for Deep: .*, The Barn\.$/],
  ['is called off', "status = 'cancelled'", /^Deep was cancelled$/],
  ['gets another price', 'price = 50', null],
  ['is found on the map', 'lat = -29.85, lon = 31.02', null],
  ['goes to another town', "city = 'Durban'", /^New plans for Deep: .*, The Yard, Durban\.$/],
])(
  'whoever says without a connection that they come hears that it %s meanwhile',
  async (name, change, says) => {
    const { answer } = await import('./answering');
    const { readEvent } = await import('../reads');
    const { eventStore } = await import('../eventStore');
    const { storage } = await import('../../core/store/storage');
    const { setTeller } = await import('../../core/tell');
    const { backend, app } = world;
    const handle = name.replace(/\W/g, '_');
    const [host, me] = [await backend.person(`host_${handle}`), await backend.person(`me_${handle}`)];
    const [{ id }] = await backend.sql(
      `insert into events (author_id, title, event_date, event_time, venue_name)
     values ($1, 'Deep', app.today() + 1, '19:00', 'The Yard') returning id`,
      [host.id],
    );
    await app.signIn(me);
    await readEvent(id);
    hush();
    const cut = jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Network request failed'));
    expect(await answer(eventStore.event(id)!, me.id, 'going', ANSWER_WORDS.onPage)).toBe(false);
    await backend.sql(`update events set ${change} where id = $1`, [id]);
    const told: string[] = [];
    setTeller((words) => void told.push(words));
    cut.mockRestore();
    backAgain.tell();
    await until(async () => !(await storage.keys(unsentKey(me.id, 'answer'))).length);
    setTeller(null);
    const others = told.filter((words) => words !== "You're Locked In!");
    expect(others).toEqual(says ? [expect.stringMatching(says)] : []);
  },
  30_000,
);

test('who gives up waiting for a place without signal reads that they still wait', async () => {
  const connection = await import('../../device/network/connection');
  const { setTeller } = await import('../../core/tell');
  const { ANY_PLACE } = await import('../../data/events/door/eventPlaces');
  const { answer } = await import('./answering');
  const { heldAnswers } = await import('./heldAnswers');
  const { eventStore } = await import('../eventStore');
  const { readEvent, readOwnMarks } = await import('../reads');
  const { backend, app } = world;
  const [host, me] = [await backend.person('host_of_line'), await backend.person('me_in_line')];
  const id = await backend.insert('events', { author_id: host.id, title: 'Deep', event_date: '2099-03-06' });
  const pair = { event_id: id, user_id: me.id };
  await backend.insert('event_rsvps', { ...pair, status: 'not_going' });
  await me.client.from('event_waitlist').insert(pair).throwOnError();
  await app.signIn(me);
  await readEvent(id);
  await readOwnMarks([id], me.id);
  eventStore.mark(id, { line: ANY_PLACE });
  hush();
  const told: string[] = [];
  setTeller((message) => told.push(message));
  const spies = [
    jest.spyOn(connection, 'isOffline').mockReturnValue(true),
    jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Network request failed')),
  ];
  expect(await answer(eventStore.event(id)!, me.id, 'not_going', ANSWER_WORDS.onPage)).toBe(false);
  for (const spy of spies) spy.mockRestore();
  expect([told, heldAnswers.all()]).toEqual([['Could not update waitlist. Try again.'], []]);
});
