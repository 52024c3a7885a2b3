/*
 * Checks what visitors without an account can learn about profiles. Setup creates 130 authors with
 * one event each, 30 more than the 100 profiles a visitor may open in an hour. Requests go out
 * either as plain fetches or through the guest client, and app.guest_reads holds what counts
 * towards the limit.
 */
import { startBackend, type TestBackend } from '../../server/testing';
import { daysAhead, unwrap } from './helpers';

/** Tests which profiles visitors without an account can read, and how many. */

const AUTHORS = 130;
let backend: TestBackend;
let authors: { id: string; username: string }[];

beforeAll(async () => {
  backend = await startBackend();
  await backend.sql(
    `insert into auth.users (id, email, raw_user_meta_data)
     select gen_random_uuid(), 'author' || n || '@example.com', jsonb_build_object('username', 'author_' || n, 'birth_year', 1990)
     from generate_series(1, $1::int) n`,
    [AUTHORS],
  );
  // The insert above only names auth.users, so the ids are read back from profiles. Sorting by id
  // as well keeps the order fixed when creation times are equal.
  authors = await backend.sql('select id, username from profiles order by created_at, id');
  for (const { id: author_id } of authors)
    await backend.insert('events', { author_id, title: 'Open stage', event_date: daysAhead(1) });
}, 60_000);
afterAll(() => backend?.stop());
// Each test starts with an unused allowance; otherwise the pages opened in one would count against
// the next.
beforeEach(() => backend.sql('truncate app.guest_reads'));

const read = async (path: string) => {
  const response = await fetch(`${backend.url}/rest/v1/${path}`, { headers: { apikey: backend.anonKey } });
  return response.json();
};
/**
 * Gives the number of rows: 1 if the profile is shown, 0 if it is withheld.
 */
const openPage = async (p_user_id: string) =>
  (await unwrap(backend.guest().rpc('shown_profile', { p_user_id }))).length as number;

test("can't page through all profiles", async () => {
  // Different spellings of the same path, with an extra slash or an encoded letter, must not lead
  // to the list either.
  for (const path of ['profiles', '/profiles', '%70rofiles', 'profiles/'])
    expect([path, JSON.stringify(await read(`${path}?select=username`))]).toEqual([
      path,
      expect.not.stringContaining('author_'),
    ]);
  // Counting is refused as well.
  const { count } = await backend.guest().from('profiles').select('id', { count: 'exact', head: true });
  expect(count).toBe(0);
});

test('opens only profiles of authors of public content', async () => {
  const member = await backend.person('only_a_guest');
  const guest = backend.guest();
  const requests = [
    guest.rpc('shown_profile', { p_user_id: member.id }),
    guest.rpc('shown_profile', { p_username: member.username }),
    guest.rpc('ties_with', { p_user_id: member.id }),
    guest.rpc('search_people', { p_query: member.username }),
  ];
  // The member has published nothing yet, so neither id, username, ties nor search gives anything.
  // The reel below is what opens the page.
  expect(await Promise.all(requests.map(unwrap))).toEqual([[], [], [], []]);
  await backend.insert('reels', { user_id: member.id, media_url: 'https://example.com/a.jpg' });
  expect(await openPage(member.id)).toBe(1);
});

test('opens 100 different profiles an hour, each as often as needed', async () => {
  const opened: number[] = [];
  for (const { id } of authors) opened.push(await openPage(id));
  expect(opened.filter(Boolean)).toHaveLength(100);
  // With the limit used up, the first author still opens because that profile was already counted,
  // while the last one is new and stays closed. Signing in lifts this, as the next lines show.
  expect([await openPage(authors[0].id), await openPage(authors[AUTHORS - 1].id)]).toEqual([1, 0]);
  const member = await backend.person('reads_on');
  const [own] = await unwrap(member.client.rpc('shown_profile', { p_user_id: authors[AUTHORS - 1].id }));
  expect(own.username).toBe(authors[AUTHORS - 1].username);

  // Events still name their hosts.
  const events = await read('events?select=title,profiles(username)&limit=1000');
  expect(events.filter(({ profiles }: any) => profiles?.username)).toHaveLength(AUTHORS);
  const linked = await read(`events?select=profiles(username)&author_id=eq.${authors[AUTHORS - 1].id}`);
  expect(linked).toEqual([{ profiles: { username: authors[AUTHORS - 1].username } }]);

  // Just over an hour old, so the earlier reads no longer count.
  await backend.sql(`update app.guest_reads set since = now() - interval '61 minutes'`);
  expect(await openPage(authors[AUTHORS - 1].id)).toBe(1);
});

test('searches leave room for opening pages', async () => {
  const found = new Set<string>();
  const search = async (p_query: string, p_offset = 0) => {
    const people = await unwrap(backend.guest().rpc('search_people', { p_query, p_offset, p_limit: 1000 }));
    for (const { id } of people) found.add(id);
    return people.length;
  };
  // The requested limit of 1000 is cut to 20, and an offset doesn't reach any further results.
  expect([await search('author'), await search('author', 20)]).toEqual([20, 0]);
  for (const { username } of authors) await search(username);
  // Searching for all 130 names turns up 50 different people in total, which leaves half of the
  // 100 for opening pages.
  expect(found.size).toBe(50);
  // The page must belong to someone no search has found, since a profile already counted would
  // open anyway.
  const others = authors.filter(({ id }) => !found.has(id));
  expect(await openPage(others[0].id)).toBe(1);
});
