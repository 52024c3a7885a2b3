import type { TestBackend } from '../../server/testing';

type Client = Awaited<ReturnType<TestBackend['person']>>['client'];
type Args = Record<string, unknown>;

/** Functions that only read data but are `volatile`, because they log their calls. */
const VOLATILE_READ_FUNCTIONS = [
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
 * Returns a function that reads every table and calls every read function as a given user. `about` contains
 * the functions' arguments by name.
 */
export async function createDatabaseReader(backend: TestBackend, about: Args) {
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
    [VOLATILE_READ_FUNCTIONS],
  );
  return async (client: Client, callerArgs: Args = {}) => {
    const args = { ...about, ...callerArgs };
    const requests = [
      ...Object.entries<string>(tables).map(([name, columns]) => ({
        name,
        answer: client.from(name).select(columns).limit(1000),
      })),
      ...Object.entries<string[]>(functions).map(([name, names]) => ({
        name,
        answer: client.rpc(
          name,
          Object.fromEntries(names.filter((key) => args[key]).map((key) => [key, args[key]])),
        ),
      })),
    ];
    return Promise.all(
      requests.map(async ({ name, answer: query }) => ({
        name,
        text: JSON.stringify((await query).data) ?? '',
      })),
    );
  };
}

/** Returns a function that lists the tables and functions whose response contains one of the texts. */
export async function createLeakFinder(backend: TestBackend, searchTexts: string[], about: Args) {
  const read = await createDatabaseReader(backend, about);
  return async (client: Client, callerArgs?: Args) =>
    (await read(client, callerArgs))
      .filter(({ text }) => searchTexts.some((searchText) => text.includes(searchText)))
      .map(({ name }) => name);
}
