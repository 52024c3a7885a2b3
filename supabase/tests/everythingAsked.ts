import type { TestBackend } from '../../server/testing';

type Client = Awaited<ReturnType<TestBackend['person']>>['client'];
type Given = Record<string, unknown>;

/** Functions that count who asks them, or so: they change something, and answer all the same. */
const ANSWERING = [
  'event_attendees',
  'event_presence',
  'who_was_there',
  'get_safe_nearby_ravazu',
  'get_conversations',
  'search_people',
  'shown_profile',
  'market_offers',
  'market_gigs',
];

/**
 * Reads every table and asks every function as somebody; answers what each of them says.
 * `about` are the arguments that are known, by their names.
 */
export async function everythingRead(backend: TestBackend, about: Given) {
  const [{ tables, functions }] = await backend.sql(
    `
    select
      (select jsonb_object_agg(table_name, columns) from (
        select table_name, string_agg(column_name, ',') as columns from information_schema.column_privileges
        where table_schema = 'public' and grantee = 'authenticated' and privilege_type = 'SELECT'
        group by table_name) t) as tables,
      (select jsonb_object_agg(proname, coalesce(to_jsonb(proargnames[:pronargs]), '[]')) from pg_proc
       where pronamespace = 'public'::regnamespace and has_function_privilege('authenticated', oid, 'execute')
         and (provolatile <> 'v' or proname = any ($1))) as functions`,
    [ANSWERING],
  );
  return async (client: Client, own: Given = {}) => {
    const given = { ...about, ...own };
    const asked = [
      ...Object.entries<string>(tables).map(([name, columns]) => ({
        name,
        answer: client.from(name).select(columns).limit(1000),
      })),
      ...Object.entries<string[]>(functions).map(([name, names]) => ({
        name,
        answer: client.rpc(
          name,
          Object.fromEntries(names.filter((key) => given[key]).map((key) => [key, given[key]])),
        ),
      })),
    ];
    return Promise.all(
      asked.map(async ({ name, answer }) => ({ name, text: JSON.stringify((await answer).data) ?? '' })),
    );
  };
}

/** The same, and which of them say one of the words. */
export async function everythingAsked(backend: TestBackend, words: string[], about: Given) {
  const read = await everythingRead(backend, about);
  return async (client: Client, own?: Given) =>
    (await read(client, own))
      .filter(({ text }) => words.some((word) => text.includes(word)))
      .map(({ name }) => name);
}
