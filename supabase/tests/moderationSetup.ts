import { type Person, startBackend, type TestBackend } from '../../server/testing';

// Assigned before the first test.
export let backend: TestBackend;
export let admin: Person;
export let ada: Person;

export const moderate = (p_type: string, p_id: string, p_action: string, by = admin) =>
  by.client.rpc('moderate_content', { p_type, p_id, p_action });
export const applyModeration = async (p_type: string, p_id: string, p_action: 'remove' | 'restore') =>
  expect((await moderate(p_type, p_id, p_action)).error).toBeNull();
export const suspendPerson = ({ id }: Pick<Person, 'id'>) =>
  backend.sql('select app.remove_person($1)', [id]);
export const restorePerson = ({ id }: Pick<Person, 'id'>) =>
  backend.sql('select app.restore_person($1)', [id]);
export const report = (
  { client }: Person,
  target_type: string,
  target_id: string,
  reason = 'Other',
  details = '',
) => client.from('reports').insert({ target_type, target_id, reason, details }).throwOnError();
export const addFutureEvent = (author: Pick<Person, 'id'>, row = {}) =>
  backend.insert('events', { author_id: author.id, title: 'Jazz', event_date: '2099-01-01', ...row });
export const addReel = (author: Pick<Person, 'id'>, row = {}) =>
  backend.insert('reels', { user_id: author.id, media_url: 'clip', ...row });
/** Creates an account that is old enough for its reports to count. */
export const addEstablishedUser = async (name: string, days = 4) => {
  const person = await backend.person(name);
  await backend.sql(`update profiles set created_at = now() - make_interval(days => $2) where id = $1`, [
    person.id,
    days,
  ]);
  return person;
};
/** Returns for each row whether another user can read it. */
export const areVisible = async (table: string, ids: string[]) => {
  const { data } = await ada.client.from(table).select('id').in('id', ids);
  return ids.map((id) => data!.some((row) => row.id === id));
};

/** Starts a backend with an admin and a user for the tests of one file. */
export function setUpModeration() {
  beforeAll(async () => {
    backend = await startBackend();
    [admin, ada] = await backend.people('admin', 'ada');
    await backend.sql(`update profiles set role = 'admin' where id = $1`, [admin.id]);
  }, 60_000);
  afterAll(() => backend?.stop());
}
