import { testBackend } from '../../core/backend/testing';

const world = testBackend();

test('lists shareable events once, the next one first', async () => {
  const me = await world.backend.person('thandi');
  const other = await world.backend.person('lebo');
  await world.app.signIn(me);
  const post = async (title: string, day: string, author = other, status = 'published') => {
    const [{ id }] = await world.backend.sql(
      `insert into events (author_id, title, event_date, event_time, end_time, status)
       values ($1, $2, $3, '20:00', '23:00', $4) returning id`,
      [author.id, title, day, status],
    );
    return id as string;
  };
  const addRsvp = (id: string, status: string, who = me) =>
    world.backend.sql('insert into event_rsvps (event_id, user_id, status) values ($1, $2, $3)', [
      id,
      who.id,
      status,
    ]);
  const save = (id: string, who = me) =>
    world.backend.sql('insert into saved_events (event_id, user_id) values ($1, $2)', [id, who.id]);

  const going = await post('going', '2027-03-09');
  await addRsvp(going, 'going');
  await save(going);
  await addRsvp(await post('maybe', '2027-03-08'), 'maybe');
  await addRsvp(await post('not going', '2027-03-08'), 'not_going');
  const festival = await post('festival', '2027-03-04');
  await world.backend.sql(`update events set end_date = '2027-03-08' where id = $1`, [festival]);
  await addRsvp(festival, 'going');
  await addRsvp(await post('went', '2027-03-01'), 'going');
  await post('own', '2027-03-10', me);
  await save(await post('saved', '2027-03-07'));
  await save(await post('saved and over', '2027-03-02'));
  await save(await post('cancelled', '2027-03-08', other, 'cancelled'));
  const theirs = await post('theirs', '2027-03-08');
  await save(theirs, other);

  const { readShareableEvents } = await import('./shareableEvents');
  const read = await readShareableEvents(me.id, new Date('2027-03-07T12:00:00+02:00'));
  expect(read?.map(({ event, relation }) => [event.title, relation])).toEqual([
    ['festival', 'Going'],
    ['saved', 'Saved'],
    ['maybe', 'Maybe'],
    ['going', 'Going'],
    ['own', 'Yours'],
    ['saved and over', 'Saved'],
  ]);

  // Many events posted at once must not hide the next one.
  await world.backend.sql(
    `insert into events (author_id, title, event_date) select $1, 'later', date '2027-04-01' + n from generate_series(1, 70) n`,
    [me.id],
  );
  const inSeason = await readShareableEvents(me.id, new Date('2027-03-07T12:00:00+02:00'));
  expect(inSeason?.map(({ event }) => event.title)).toContain('own');
});
