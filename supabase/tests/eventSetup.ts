import { randomUUID } from 'node:crypto';
import { type Person, startBackend, type TestBackend } from '../../server/testing';
import { daysAhead, unwrap } from './helpers';

// Assigned before the first test.
export let backend: TestBackend;
export let organiser: Person;
export let cohost: Person;
export let scanner: Person;
export let anna: Person;
export let ben: Person;
export let ghost: Person;
export let star: Person;
export let event: string;

/** Posts an event through the API, also with a past date; returns its id. */
export const postEvent = async (row: Record<string, unknown> = {}, author = organiser) => {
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
export const readStoredEvent = async (id = event) =>
  (await backend.sql('select * from events where id = $1', [id]))[0];
export const countRows = async (table: string, id = event) =>
  (await backend.sql(`select count(*)::int as n from ${table} where event_id = $1`, [id]))[0].n;
export const rsvpGoing = (who: Person, id = event) =>
  unwrap(who.client.rpc('upsert_rsvp', { p_event_id: id, p_user_id: who.id, p_status: 'going' }));

/** Checks in the guest whose name or ticket reference matches the text. */
export const checkIn = (who: Person, p_text: string, p_event_id = event, p_id: string = randomUUID()) =>
  who.client.rpc('check_in_attendee', { p_id, p_event_id, p_text });

/** Makes the users follow each other. */
export const followEachOther = (who: Person, ...friends: Person[]) =>
  backend.sql(
    `insert into follows (follower_id, following_id)
     select $1, id from unnest($2::uuid[]) id union all select id, $1 from unnest($2::uuid[]) id on conflict do nothing`,
    [who.id, friends.map(({ id }) => id)],
  );

/** Starts a backend with an event, its team and some guests for the tests of one file. */
export function setUpEvent() {
  beforeAll(async () => {
    backend = await startBackend();
    [organiser, cohost, scanner, anna, ben, ghost, star] = await backend.people(
      'organiser',
      'cohost',
      'scanner',
      'anna',
      'ben',
      'ghost',
      'star',
    );
    await backend.sql(`update profiles set identity_mode = 'ghost', vibe_score = 1234.5 where id = $1`, [
      ghost.id,
    ]);
    await backend.sql(`update profiles set identity_mode = 'celebrity' where id = $1`, [star.id]);
    event = await postEvent({ event_date: daysAhead(0) });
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
}
