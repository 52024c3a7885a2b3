import { type Person, startBackend, type TestBackend } from '../../server/testing';

// Assigned before the first test.
export let backend: TestBackend;
export let ada: Person;
export let ben: Person;
export let admin: Person;

export const readStoredProfile = async ({ id }: { id: string }) =>
  (await backend.sql('select * from profiles where id = $1', [id]))[0];
export const updateProfile = (who: Person, values: Record<string, unknown>) =>
  who.client.from('profiles').update(values).eq('id', who.id).select('id');
/** A birth date whose anniversary is today, in South African time. */
export const BIRTHDAY_TODAY = `1996-${new Date(Date.now() + 7_200_000).toISOString().slice(5, 10)}`;
export const follow = (who: Person, whom: Person) =>
  who.client.rpc('follow_user', { p_follower_id: who.id, p_following_id: whom.id });

/** Starts a backend with two users and an admin for the tests of one file. */
export function setUpPeople() {
  beforeAll(async () => {
    backend = await startBackend();
    [ada, ben, admin] = await backend.people('ada', 'ben', 'admin');
    await backend.sql(`update profiles set role = 'admin' where id = $1`, [admin.id]);
  }, 60_000);
  afterAll(() => backend?.stop());
}
