import { cleanup, render } from '@testing-library/react-native/pure';
import { testBackend, waitUntil } from '../../core/backend/testing';
import { dismissToast, expectVisible, tapThrough } from './userActions';

type Row = Record<string, unknown>;
type Person = { id: string; token: string };

/**
 * One step: the labels to tap, the expected database changes, the expected text, and the text after a
 * refusal.
 *
 * A refused step must change nothing. The test then repeats it with a double tap, which must store the change
 * once.
 */
type TapCase = [path: string, changes: Row, expectedText?: string, refusalText?: string];

/** Lets tests refuse all writes by users with a switch in the database. */
const REFUSE_WRITES_SQL = `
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

const isEqualJson = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b);

/**
 * Renders the whole native app with a backend of its own. The app starts once per test file; `open` signs in
 * the next user.
 */
export function renderApp() {
  const testApp = testBackend();
  let follow: ((link: string) => void) | undefined;
  // Several waits can fail in one test. A shorter timeout would hide which one.
  jest.setTimeout(120_000);
  beforeAll(() => testApp.backend.sql(REFUSE_WRITES_SQL));
  afterAll(cleanup);

  const start = async () => {
    const { incomingLinks } = await import('../../shell/links/incomingLinks');
    incomingLinks.watch = (onLink) => {
      follow = onLink;
      return () => {};
    };
    const { App } = await import('../App');
    render(<App />);
    await waitUntil(() => follow);
  };
  const enter = async () => {
    const { getStoredSession, authChanges } = await import('../../core/backend/ownSession');
    authChanges.emit('SIGNED_IN', await getStoredSession());
  };

  const app = {
    get backend() {
      return testApp.backend;
    },

    people: (...names: string[]) => Promise.all(names.map((name) => testApp.backend.person(name))),

    /** Returns a function that reads one row. */
    row:
      (query: string, ...values: unknown[]) =>
      async (): Promise<Row> =>
        (await testApp.backend.sql(query, values))[0],

    /** Signs the person in. `link` simulates a link from the device ("/profile/sipho"). */
    async open(person: Person, link?: string) {
      await testApp.app.signIn(person);
      await (follow ? enter() : start());
      if (link) follow?.(link);
    },

    /** Returns the topics of all open realtime channels. */
    channels: () => testApp.app.services.getChannels().map(({ topic }) => topic),

    /** Runs `work` while the database refuses all writes. */
    async refused(work: () => Promise<unknown>) {
      await testApp.backend.sql('update refusing set is_on = true');
      await work().finally(() => testApp.backend.sql('update refusing set is_on = false'));
    },

    /** Runs `work` while the database refuses all reads and writes. */
    async unreadable(work: () => Promise<unknown>) {
      await testApp.backend.sql('revoke usage on schema public from public, anon, authenticated');
      await work().finally(() => testApp.backend.sql('grant usage on schema public to public'));
    },

    async pressEach(readState: () => Promise<Row>, presses: TapCase[]) {
      for (const [path, changes, expectedText, refusalText] of presses) {
        const before = await readState();
        if (refusalText) {
          await app.refused(async () => {
            await tapThrough(path);
            await expectVisible(refusalText);
            expect([`refused: ${path}`, await readState()]).toEqual([`refused: ${path}`, before]);
          });
          await dismissToast();
        }
        await tapThrough(path, refusalText ? 2 : 1);
        if (expectedText) await expectVisible(expectedText);
        const after = { ...before, ...changes };
        await waitUntil(readState, (now) => isEqualJson(now, after)).catch(() => {});
        expect([path, await readState()]).toEqual([path, after]);
        await dismissToast();
      }
    },
  };
  return app;
}
