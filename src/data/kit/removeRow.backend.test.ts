/*
 * Checks that deleting a row counts as successful once the row is gone, even if the backend's
 * answer was lost. For each kind of row, another user's attempt must fail and leave the row in
 * place. The owner then deletes it with the responses dropped, and once more when nothing is left.
 */
import {
  addMatchWithTwoUsers,
  dropResponses,
  muteConsoleErrors,
  testBackend,
} from '../../core/backend/testing';

const world = testBackend();

type Of = { event_id: string; me: string };
/** Table, inserted row, delete function, and number of automatic attempts. */
type Kind = [
  table: string,
  row: (of: Of) => Record<string, unknown>,
  remove: (id: string, of: Of) => Promise<unknown>,
  tries: number,
];

const kinds: Kind[] = [
  [
    'event_moments',
    ({ event_id, me }) => ({ event_id, user_id: me, media_url: 'a.jpg', media_type: 'image' }),
    async (id) => (await import('../events/userContent')).UserContent.remove('moment', id),
    2,
  ],
  [
    'event_lineup',
    ({ event_id }) => ({ event_id, name: 'DJ Tira' }),
    async (id) => (await import('../events/programme')).LineupManager.delete(id).then(() => true),
    1,
  ],
];

let people: Awaited<ReturnType<typeof addMatchWithTwoUsers>>;
beforeAll(async () => {
  people = await addMatchWithTwoUsers(world.backend);
});

test.each(kinds)(
  'reports a row of %s as deleted after a lost response',
  async (table, row, remove, tries) => {
    muteConsoleErrors();
    const { me, other, event: event_id } = people;
    const of = { event_id, me: me.id };
    const id = await world.backend.insert(table, row(of));
    const stored = () => world.backend.sql(`select id from ${table} where id = $1`, [id]);
    await world.app.signIn(other);
    // A refusal may come as a rejection or as false; both count the same here.
    expect(await remove(id, of).catch(() => false)).toBe(false);
    expect(await stored()).toHaveLength(1);

    await world.app.signIn(me);
    // As many responses are dropped as there are automatic attempts, so a retry alone can't supply
    // the answer.
    dropResponses(table, tries);
    expect(await remove(id, of)).toBe(true);
    expect(await stored()).toEqual([]);
    expect(await remove(id, of)).toBe(true);
    jest.restoreAllMocks();
  },
);
