import { cleanup, render } from '@testing-library/react-native/pure';
import { testBackend, waitUntil } from '../../core/backend/testing';
import { dismissToast, expectVisible, tapThrough } from './userActions';

type Row = Record<string, unknown>;
type Person = { id: string; token: string };

/**
 * What is pressed; what changes then, and nothing else; the first words that come into sight; and those that come
 * instead when the database refuses. A refusal leaves all as it was: the same press then does it after all, and once,
 * though a nervous finger taps twice.
 */
type TapCase = [way: string, changes: Row, says?: string, refused?: string];

/** From now on the database can refuse whatever a caller wants to change. */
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
 * The whole app as on a phone, without a browser, over a backend of this file's own. It runs once for all tests:
 * whoever opens it signs in after the last one.
 */
export function renderApp() {
  const testApp = testBackend();
  let follow: ((link: string) => void) | undefined;
  // More than one waits for what doesn't come, so that the fault is named.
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

    /** Reads one row, whenever it is called. */
    row:
      (query: string, ...values: unknown[]) =>
      async (): Promise<Row> =>
        (await testApp.backend.sql(query, values))[0],

    /** The device may hand over a link ("/profile/sipho"). */
    async open(person: Person, link?: string) {
      await testApp.app.signIn(person);
      await (follow ? enter() : start());
      if (link) follow?.(link);
    },

    /** What the app hears live. */
    channels: () => testApp.app.services.getChannels().map(({ topic }) => topic),

    /** Meanwhile nothing can be changed. */
    async refused(work: () => Promise<unknown>) {
      await testApp.backend.sql('update refusing set is_on = true');
      await work().finally(() => testApp.backend.sql('update refusing set is_on = false'));
    },

    /** Meanwhile nothing can be read either. */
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
