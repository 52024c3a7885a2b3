/*
 * Runs against one backend that is started before the tests and shared by them, together with the
 * users `host` and `reader`. Each test creates its own events through `room`, so limits and
 * messages in one chat don't disturb another. Writes go through a user's own client, and the
 * results are then read back as different people (the author, a bystander, a blocked user, a
 * signed-out guest) to compare what each may learn. `say` returns the `writer` value stored with a
 * message, which is what the alias checks compare.
 */
import { type Person, startBackend, type TestBackend } from '../../server/testing';
import { unwrap } from './helpers';

/** Tests the event chat: rate limits, and the anonymity of users in ghost mode. */

let backend: TestBackend;
let host: Person;
let reader: Person;

const room = () => backend.insert('events', { author_id: host.id, title: 'Night' });
/**
 * `more` is spread last, so a test can send extra columns, such as a forged `writer`. The returned
 * row shows what the database kept.
 */
const say = ({ client, id: user_id }: Person, event_id: string, message: string, more = {}) =>
  unwrap(
    client
      .from('event_chat_messages')
      .insert({ event_id, user_id, message, ...more })
      .select('writer')
      .single(),
  );

beforeAll(async () => {
  backend = await startBackend();
  [host, reader] = await backend.people('host', 'reader');
}, 60_000);
// The optional call matters when `startBackend` fails: `backend` is then still undefined, and a
// plain call would add a second error.
afterAll(() => backend?.stop());

test('allows twenty messages a minute, in one or many requests', async () => {
  const [event, otherEvent] = [await room(), await room()];
  const pest = await backend.person('pest');
  const messages = (count: number, event_id = event) =>
    Array.from({ length: count }, (_, index) => ({ event_id, user_id: pest.id, message: `Line ${index}` }));
  const insert = (rows: object[]) => pest.client.from('event_chat_messages').insert(rows);
  // A single request of 60 rows is refused as a whole. It must not use up the allowance either, or
  // fewer than 20 of the next inserts would succeed.
  expect((await insert(messages(60))).error?.message).toMatch(/too many requests\. Wait \d+s before/);
  // The 25 requests run at the same time, so the count has to hold under concurrent inserts: 20
  // pass and 5 fail.
  const responses = await Promise.all(messages(25).map((message) => insert([message])));
  expect(responses.filter(({ error }) => !error)).toHaveLength(20);
  // The limit affects neither other chats nor other users.
  expect((await insert(messages(1, otherEvent))).error).toBeNull();
  await say(reader, event, 'Quiet again');
});

test("gives a ghost an alias that can't be linked to their name", async () => {
  const [event, elsewhere] = [await room(), await room()];
  const thandi = await backend.person('thandi');
  const ex = await backend.person('ex');
  await unwrap(thandi.client.from('user_blocks').insert({ blocker_id: thandi.id, blocked_id: ex.id }));
  // The client claims to be the host here. The set below has five distinct values only if that
  // claim was ignored and Thandi's alias differs between events and between modes.
  const { writer: namedWriter } = await say(thandi, event, 'Here I am', { writer: host.id });
  const { writer: there } = await say(thandi, elsewhere, 'Here too');
  await unwrap(thandi.client.from('profiles').update({ identity_mode: 'ghost' }).eq('id', thandi.id));
  const { writer: hidden } = await say(thandi, event, 'Not here');
  expect(new Set([namedWriter, there, hidden, thandi.id, host.id]).size).toBe(5);

  const names = async (client: Person['client']) => {
    // Asks also for an alias from another event and for the real user id, since neither may lead a
    // reader to the name.
    const writerArgs = { p_event_id: event, p_writers: [hidden, there, thandi.id] };
    const cards = await unwrap(client.rpc('room_writers', writerArgs));
    const messages = await unwrap(client.rpc('event_lines', { p_event_id: event }));
    // Two messages, because the third one was written in `elsewhere`.
    expect(messages).toHaveLength(2);
    return [...new Set([...cards, ...messages].map(({ profiles }: any) => profiles.username))];
  };
  // The set removes duplicates, so one name here means that the author sees herself behind both
  // messages and every returned card.
  expect(await names(thandi.client)).toEqual(['thandi']);
  for (const client of [reader.client, ex.client, backend.guest(), host.client])
    expect(await names(client)).not.toContain('thandi');

  await unwrap(thandi.client.from('profiles').update({ identity_mode: 'public' }).eq('id', thandi.id));
  // Messages written in ghost mode keep their alias.
  expect(await names(reader.client)).toEqual([expect.not.stringContaining('thandi'), 'thandi']);
  // The block still applies in public mode, and guests are covered because the blocked user could
  // simply sign out.
  for (const client of [ex.client, backend.guest()]) expect(await names(client)).not.toContain('thandi');
});

test("a blocked user can't follow the blocker under an alias", async () => {
  const event = await room();
  const [lindi, ex] = await backend.people('lindi', 'lindis_ex');
  // Adds one entry to each of the four lists. The body is also part of the file name, so entries
  // without text can be sorted by `text` too.
  const speak = async (body: string) => {
    await say(lindi, event, body);
    await unwrap(lindi.client.from('echoes').insert({ event_id: event, body }));
    const url = lindi.file(`${body}.jpg`);
    await unwrap(lindi.client.from('event_gallery').insert({ event_id: event, user_id: lindi.id, url }));
    const moment = { event_id: event, user_id: lindi.id, media_url: url };
    await unwrap(lindi.client.from('event_moments').insert(moment));
  };
  const text = (row: any): string => row.message ?? row.body ?? row.url ?? row.media_url;
  /** Returns the visible author of each entry, by list, oldest first. */
  const readAuthors = async ({ client }: Pick<Person, 'client'>) => {
    // The order of these names is relied on below: index 0 is messages, 1 is echoes, and 2 onwards
    // is pictures.
    const lists = ['event_lines', 'event_echoes', 'event_photos', 'moments_at'];
    const rows = await Promise.all(lists.map((list) => unwrap(client.rpc(list, { p_event_id: event }))));
    return rows.map((list) =>
      list
        .sort((a: any, b: any) => text(a).localeCompare(text(b)))
        .map(({ writer, profiles }: any) => ({ writer, ...profiles })),
    );
  };
  const block = (who: Person, blocked_id: string) =>
    unwrap(who.client.from('user_blocks').insert({ blocker_id: who.id, blocked_id }));

  await speak('a_before');
  const earlierAuthors = (await readAuthors(ex)).flat();
  expect(earlierAuthors.map(({ id }) => id)).toEqual(Array(4).fill(lindi.id));
  await block(lindi, ex.id);
  await speak('b_after');
  // Lindi stays anonymous, even if the user she blocked also blocks her.
  for (const step of [() => {}, () => block(ex, lindi.id)]) {
    await step();
    // This `reader` hides the shared one inside the loop. The check after the loop uses the shared
    // user again.
    for (const reader of [ex, { client: backend.guest() }]) {
      // A user blocked by Lindi doesn't see her pictures.
      const [messages, ...otherLists] = (await readAuthors(reader)).filter((list) => list.length);
      const [before, after] = [messages[0], messages.at(-1)];
      // The old message keeps the writer value that was seen before the block, and the new one
      // must not be flagged as silenced.
      expect([before.writer, after.is_silenced]).toEqual([earlierAuthors[0].writer, false]);
      expect(after.writer).not.toBe(before.writer);
      expect(after.username).not.toBe(before.username);
      const later = otherLists.map((list) => list.at(-1).id);
      // With two entries in a list, `slice(0, -1)` leaves the one from before the block. Its
      // author id must be neither Lindi's real id nor the id on any later entry, or the two could
      // be joined.
      for (const { id } of [before, ...otherLists.flatMap((list) => list.slice(0, -1))]) {
        expect(id).not.toBe(lindi.id);
        expect([after.id, ...later]).not.toContain(id);
      }
    }
  }
  // Content that the blocked user can read only signed out doesn't reveal Lindi.
  const ride = { event_id: event, driver_id: lindi.id, seats_available: 2, departure_area: 'CBD' };
  await unwrap(lindi.client.from('event_carpools').insert(ride));
  const reel = await backend.insert('reels', {
    event_id: event,
    user_id: host.id,
    media_url: host.file('a.mp4'),
  });
  await unwrap(
    lindi.client.from('reel_comments').insert({ reel_id: reel, user_id: lindi.id, body: 'Leaving' }),
  );
  const guest = backend.guest();
  const [[lift], [comment], [echo, laterEcho]] = await Promise.all([
    unwrap(guest.rpc('event_lifts', { p_event_id: event })),
    unwrap(guest.rpc('read_reel_comments', { p_reel_id: reel })),
    readAuthors({ client: guest }).then((lists) => lists[1]),
  ]);
  const pictures = (await readAuthors({ client: guest })).slice(2).flat();
  // An id shared between a ride, a comment or a picture and an echo would link the echo to the
  // same person.
  for (const { id } of [lift.profiles, comment.profiles, ...pictures])
    expect([echo.id, laterEcho.id]).not.toContain(id);
  expect(laterEcho.id).not.toBe(echo.id);
  // For readers outside the block, Lindi is the author of both entries.
  for (const list of await readAuthors(reader))
    expect(list.map(({ id }: any) => id)).toEqual([lindi.id, lindi.id]);
  expect((await readAuthors(lindi)).flat().every(({ is_mine }) => is_mine)).toBe(true);
});

test('marks moderators unless they are hidden', async () => {
  const event = await room();
  const helper = await backend.person('helper');
  await backend.insert('event_roles', { event_id: event, user_id: helper.id, role: 'moderator' });
  for (const who of [host, helper, reader]) await say(who, event, 'Hello');
  // The host has no row in `event_roles`, yet is expected among the moderators as the event's
  // author.
  const marked = async () =>
    (await unwrap(reader.client.rpc('event_lines', { p_event_id: event })))
      .filter(({ profiles }: any) => profiles.is_moderator)
      .map(({ profiles }: any) => profiles.username);
  expect((await marked()).sort()).toEqual(['helper', 'host']);
  const messages = await unwrap(reader.client.rpc('event_lines', { p_event_id: event }));
  const hosts = messages.filter(({ profiles }: any) => profiles.is_host);
  expect(hosts.map(({ profiles }: any) => profiles.username)).toEqual(['host']);
  // The helper's message was written before this change, so the mark must follow the current mode
  // and not the mode at the time of writing.
  await unwrap(helper.client.from('profiles').update({ identity_mode: 'ghost' }).eq('id', helper.id));
  expect(await marked()).toEqual(['host']);
});

test('only the database broadcasts messages, and a removed event has no chat', async () => {
  const event = await room();
  const rights = async () => {
    const claims = JSON.stringify({ sub: reader.id, role: 'authenticated' });
    const [row] = await backend.sql('select * from realtime.topic_rights($1, $2, $3)', [
      `event_chat:${event}`,
      'authenticated',
      claims,
    ]);
    return [row.receives.length > 0, row.sends];
  };
  // A user may receive on the topic but send presence alone, so a client can't broadcast a made-up
  // message.
  expect(await rights()).toEqual([true, ['presence']]);
  // Setting `deleted_at` keeps the row, so the rights must depend on that column and not on the
  // event's existence.
  await backend.sql('update events set deleted_at = now() where id = $1', [event]);
  expect(await rights()).toEqual([false, []]);
});
