import { testBackend } from '../../core/backend/testing';

const world = testBackend();

test('lists active events of a user, latest first, in pages', async () => {
  const me = await world.backend.person('thandi');
  const other = await world.backend.person('lebo');
  await world.app.signIn(me);
  const post = async (title: string, author = other, status = 'published') => {
    const [{ id }] = await world.backend.sql(
      `insert into events (author_id, title, status, deleted_at, created_at) values ($1, $2, $3,
         case when $3 = 'deleted' then now() end, clock_timestamp()) returning id`,
      [author.id, title, status],
    );
    return id as string;
  };
  const keep = (table: string, id: string, who = me, role?: string) =>
    world.backend.sql(
      `insert into ${table} (event_id, user_id, created_at${role ? ', role' : ''})
       values ($1, $2, clock_timestamp()${role ? `, '${role}'` : ''})`,
      [id, who.id],
    );
  for (const title of ['first', 'second', 'third']) await post(title, me);
  await post('called off', me, 'cancelled');
  await post('deleted', me, 'deleted');
  const [jazz, deletedEvent] = [await post('jazz'), await post('gone', other, 'deleted')];
  const piano = await post('piano');
  for (const table of ['saved_events', 'event_vibes'])
    for (const id of [piano, deletedEvent, jazz]) await keep(table, id);
  await keep('saved_events', piano, other);
  await keep('event_roles', piano, me, 'scanner');
  await keep('event_roles', jazz, me, 'co_host');

  const { OwnEvents } = await import('./ownEvents');
  const titles = async (list: keyof typeof OwnEvents, from = 0, to = 9) => {
    const page = await OwnEvents[list](me.id, from, to);
    return (
      page && [page.total, ...page.rows.map(({ title, profiles }) => `${title} by ${profiles?.username}`)]
    );
  };
  expect(await titles('posted', 0, 1)).toEqual([3, 'third by thandi', 'second by thandi']);
  expect(await titles('posted', 2, 3)).toEqual([3, 'first by thandi']);
  for (const list of ['saved', 'vibed'] as const)
    expect(await titles(list)).toEqual([2, 'jazz by lebo', 'piano by lebo']);
  expect(await titles('coHosted')).toEqual([1, 'jazz by lebo']);
  expect(await titles('followed')).toEqual([0]);
});

test('the events of a host: the next one first, then past ones, the latest first', async () => {
  const host = await world.backend.person('sipho');
  await world.backend.sql(
    `insert into events (author_id, title, event_date, event_time)
     select $1, title, app.today() + day, hour from (values
       ('last week', -7, '20:00'), ('next month', 30, '20:00'), ('tonight', 0, '20:00'), ('this morning', 0, '06:00'),
       ('last month', -30, '20:00'), ('no date yet', null, null)) as e(title, day, hour)`,
    [host.id],
  );
  const { readHostedEvents } = await import('./ownEvents');
  const titles = async (from: number, to: number) => {
    const page = await readHostedEvents(host.id, from, to);
    return page && [page.total, ...page.rows.map(({ title }) => title)];
  };
  expect(await titles(0, 2)).toEqual([6, 'this morning', 'tonight', 'next month']);
  expect(await titles(3, 9)).toEqual([6, 'no date yet', 'last week', 'last month']);
});
