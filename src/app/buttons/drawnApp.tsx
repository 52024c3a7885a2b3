import { cleanup, render } from '@testing-library/react-native/pure';
import { testBackend, until } from '../../core/backend/testing';
import { press, readToast, see } from './hand';

type Row = Record<string, unknown>;
type Person = { id: string; token: string };

/**
 * What is pressed; what changes then, and nothing else; the first words that come into sight; and those that come
 * instead when the database refuses. A refusal leaves all as it was: the same press then does it after all, and once,
 * though a nervous finger taps twice.
 */
type Press = [way: string, changes: Row, says?: string, refused?: string];

/** From now on the database can refuse whatever a caller wants to change. */
const REFUSING = `
  create table refusing as select false as is_on;
  create function refuse() returns trigger language plpgsql security definer as $$ begin
    if (select is_on from public.refusing) and auth.uid() is not null then
      raise insufficient_privilege using message = 'permission denied';
    end if;
    return null;
  end $$;
  do $$ declare changed text; begin
    for changed in select tablename from pg_tables where schemaname = 'public' and tablename <> 'refusing' loop
      execute format(
        'create trigger refuse before insert or update or delete on %I for each statement execute function refuse()',
        changed);
    end loop;
  end $$`;

const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other);

/**
 * The whole app as on a phone, without a browser, over a backend of this file's own. It runs once for all tests:
 * whoever opens it signs in after the last one.
 */
export function drawnApp() {
  const given = testBackend();
  let follow: ((link: string) => void) | undefined;
  // More than one waits for what doesn't come, so that the fault is named.
  jest.setTimeout(120_000);
  beforeAll(() => given.backend.sql(REFUSING));
  afterAll(cleanup);

  const start = async () => {
    const { incomingLinks } = await import('../../shell/links/incomingLinks');
    incomingLinks.watch = (onLink) => {
      follow = onLink;
      return () => {};
    };
    const { App } = await import('../App');
    render(<App />);
    await until(() => follow);
  };
  const enter = async () => {
    const { keptSession, signInChanges } = await import('../../core/backend/ownSession');
    signInChanges.tell('SIGNED_IN', await keptSession());
  };

  const app = {
    get backend() {
      return given.backend;
    },

    people: (...names: string[]) => Promise.all(names.map((name) => given.backend.person(name))),

    /** Reads one row, whenever it is called. */
    row:
      (query: string, ...values: unknown[]) =>
      async (): Promise<Row> =>
        (await given.backend.sql(query, values))[0],

    /** The device may hand over a link ("/profile/sipho"). */
    async open(person: Person, link?: string) {
      await given.app.signIn(person);
      await (follow ? enter() : start());
      if (link) follow?.(link);
    },

    /** What the app hears live. */
    channels: () => given.app.services.getChannels().map(({ topic }) => topic),

    /** Meanwhile nothing can be changed. */
    async refused(work: () => Promise<unknown>) {
      await given.backend.sql('update refusing set is_on = true');
      await work().finally(() => given.backend.sql('update refusing set is_on = false'));
    },

    /** Meanwhile nothing can be read either. */
    async unreadable(work: () => Promise<unknown>) {
      await given.backend.sql('revoke usage on schema public from public, anon, authenticated');
      await work().finally(() => given.backend.sql('grant usage on schema public to public'));
    },

    async pressEach(look: () => Promise<Row>, presses: Press[]) {
      for (const [way, changes, says, refused] of presses) {
        const before = await look();
        if (refused) {
          await app.refused(async () => {
            await press(way);
            await see(refused);
            expect([`refused: ${way}`, await look()]).toEqual([`refused: ${way}`, before]);
          });
          await readToast();
        }
        await press(way, refused ? 2 : 1);
        if (says) await see(says);
        const after = { ...before, ...changes };
        await until(look, (now) => isSame(now, after)).catch(() => {});
        expect([way, await look()]).toEqual([way, after]);
        await readToast();
      }
    },
  };
  return app;
}
