/*
 * Runs outboxes against a test backend and checks what ends up in the messages table, in the
 * outbox's list and among the refused reasons. Each test creates people, signs one in, builds an
 * outbox through `notes` and posts entries, often while `writesEnd` holds up or breaks `fetch`.
 * Restarts are played by running the sign-out handlers, reconnects by emitting the signal by hand.
 * Requests have to be restored before a test expects delivery, and `arrives` then waits for the
 * stored texts.
 */
import { testBackend, waitUntil } from '../../core/backend/testing';
import { newId } from '../../core/text/ids';
import type { UnsentEntry } from './unsentStore';

const world = testBackend();
type Person = Awaited<ReturnType<typeof world.backend.person>>;
interface Note {
  to: string;
  text: string;
}

/**
 * The name is the prefix of the storage keys, so a fresh one keeps entries of one test from being
 * restored in another. Tests that pass a name share storage on purpose, to play a restart or a
 * second tab.
 */
let sent = 0;
/** Creates a separate outbox for each test. */
async function notes(name = `note${sent++}`, holdsMs?: number) {
  const { createOutbox } = await import('./outbox');
  const { MessageManager } = await import('../messages/messageManager');
  const refused: string[] = [];
  const box = createOutbox<Note, { id: string }>({
    name,
    holdsMs,
    queueOf: ({ to }) => to,
    // The message is stored under the entry's ID, which lets `find` tell whether it arrived when
    // the response was lost.
    deliver: ({ id, userId, to, text }) => MessageManager.send(userId, to, text, { _pregenId: id }),
    find: ({ id }) => MessageManager.find(id),
    onRefused: ({ reason }) => refused.push(reason!),
  });
  return { ...box, refused, texts: () => box.all().map(({ text }) => text) };
}

const stored = async (to: Person) =>
  (
    await world.backend.sql('select body from messages where recipient_id = $1 order by created_at', [to.id])
  ).map(({ body }) => body);
/**
 * Compares the whole list, so a duplicate, missing or reordered message keeps it from matching.
 */
const arrives = (to: Person, ...texts: string[]) =>
  waitUntil(
    () => stored(to),
    (all) => all.join() === texts.join(),
  );
/**
 * Gives the reason of a failed entry, and false while it is still waiting or when there is no
 * entry.
 */
const failed = (entry?: UnsentEntry) => entry?.sending === 'failed' && entry.reason;

/** Replaces the responses of requests that store messages, until the returned function is called. */
function writesEnd(respond: (send: () => Promise<Response>) => Promise<Response>, only = /POST/) {
  // Keeps the current `fetch`, because calling the global one inside the mock would call the mock
  // again. For the same reason, restore one replacement before making the next.
  const { fetch } = globalThis;
  const fetchMock = jest
    .spyOn(globalThis, 'fetch')
    .mockImplementation((address, request) =>
      only.test(request?.method ?? 'GET') ? respond(() => fetch(address, request)) : fetch(address, request),
    );
  return () => fetchMock.mockRestore();
}
const cut = async () => {
  // Node's `fetch` reports a broken connection with this error type and message.
  throw new TypeError('fetch failed');
};
const comeBack = async () => (await import('../../core/backend/connectionSignals')).backendReconnected.emit();
/** Simulates a restart: only the device's storage remains. */
const endApp = async () => (await import('../../core/store/userSession')).runSignOutHandlers();

beforeEach(() => jest.spyOn(console, 'error').mockImplementation(() => {}));

test('sends each queue in order, independent of the others', async () => {
  const [me, friend, slow] = await world.backend.people('ann', 'ben', 'slow');
  await world.app.signIn(me);
  const box = await notes();
  let letGo = () => {};
  const release = new Promise<void>((resolve) => {
    letGo = resolve;
  });
  const { fetch } = globalThis;
  const fetchSpy = jest.spyOn(globalThis, 'fetch').mockImplementation(async (address, request) => {
    // Only requests that mention the slow recipient are held, so the other queue has a free
    // connection.
    if (String(request?.body).includes(slow.id)) await release;
    return fetch(address, request);
  });
  // Posted first on purpose: if both recipients shared a queue, the three texts below would wait
  // behind this one.
  box.post(me.id, { to: slow.id, text: 'later' });
  for (const text of ['one', 'two', 'three']) box.post(me.id, { to: friend.id, text });
  expect(box.texts()).toEqual(['later', 'one', 'two', 'three']);
  await arrives(friend, 'one', 'two', 'three');
  await waitUntil(() => box.texts().join() === 'later');
  letGo();
  await arrives(slow, 'later');
  fetchSpy.mockRestore();
  await waitUntil(() => !box.all().length);
});

test('marks an entry as stored when only the response is lost', async () => {
  const [me, friend] = await world.backend.people('cas', 'dan');
  await world.app.signIn(me);
  const box = await notes();
  const storedIds: string[] = [];
  box.onStored(({ id }) => storedIds.push(id));
  const mend = writesEnd(async (send) => {
    // The message is stored before the error is thrown. `deliver` therefore fails, but `find`
    // returns the row, and the outbox treats the entry as delivered instead of sending it again.
    await send();
    return cut();
  });
  const { id } = box.post(me.id, { to: friend.id, text: 'once' });
  await waitUntil(() => storedIds.length);
  mend();
  expect([storedIds, box.all(), box.refused, await stored(friend)]).toEqual([[id], [], [], ['once']]);
});

test('retries once after a reconnect without a manual retry', async () => {
  const [me] = await world.backend.people('zed');
  await world.app.signIn(me);
  const { createOutbox } = await import('./outbox');
  const tries: string[] = [];
  const onRefused = jest.fn();
  const box = createOutbox<object, true>({
    name: 'tunnel',
    async deliver({ id }) {
      // `push` returns the new length, so the first attempt fails and the second succeeds.
      if (tries.push(id) === 2) return true;
      // The reconnect happens while the attempt is running. The entry isn't marked as failed yet,
      // so the reconnect handler skips it; the queue's loop must notice the changed count and try
      // again instead of reporting a refusal.
      await comeBack();
      throw new Error('Please try again');
    },
    find: async () => null,
    onRefused,
  });
  const { id } = box.post(me.id, {});
  await waitUntil(() => !box.all().length);
  expect([tries, onRefused.mock.calls]).toEqual([[id, id], []]);
});

test('sends entries of the last app run before new ones', async () => {
  const [me, friend] = await world.backend.people('eve', 'fay');
  await world.app.signIn(me);
  const name = 'kept';
  const box = await notes(name);
  const mend = writesEnd(cut, /./);
  for (const text of ['one', 'two']) box.post(me.id, { to: friend.id, text });
  // Only 'one' is attempted. Its failure pauses the queue, which marks 'two' with the same reason.
  await waitUntil(() => box.all().every((entry) => failed(entry) === 'No connection'));
  await endApp();
  mend();
  const next = await notes(name);
  // `post` opens the outbox itself and starts sending only after the stored entries are read, so
  // 'three' goes last.
  next.post(me.id, { to: friend.id, text: 'three' });
  await arrives(friend, 'one', 'two', 'three');
  expect(next.refused).toEqual([]);
  await waitUntil(() => !next.all().length);
  await endApp();
  // Opening again reads the storage anew. An empty list after the pause shows that delivered
  // entries are gone from the device, not just from the screen.
  next.open(me.id);
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(next.all()).toEqual([]);
});

test('waits for a manual retry when an entry is too old', async () => {
  const [me, friend] = await world.backend.people('vic', 'wes');
  await world.app.signIn(me);
  const HOLDS_MS = 2000;
  const box = await notes(undefined, HOLDS_MS);
  // The message is stored, but all responses are lost, including that of `find`. The entry stays
  // listed as unsent although it has arrived.
  const lose = writesEnd(async (send) => {
    await send();
    return cut();
  }, /./);
  box.post(me.id, { to: friend.id, text: 'arrived' });
  await waitUntil(() => failed(box.all()[0]) === 'No connection');
  lose();
  const mend = writesEnd(cut, /./);
  const { id } = box.post(me.id, { to: friend.id, text: 'At the gate, where are you?' });
  await waitUntil(() => box.all().every((entry) => failed(entry) === 'No connection'));
  await endApp();
  // Afterwards both entries are older than the limit of 2000 ms, so neither is delivered
  // automatically. The outbox still asks `find`: the first entry turns out to be stored and leaves
  // the list, the second is refused as too old.
  await new Promise((resolve) => setTimeout(resolve, HOLDS_MS));
  mend();
  box.open(me.id);
  await waitUntil(() => box.refused.length);
  // A reconnect resends only entries whose reason is 'No connection', so the expired one must stay
  // where it is.
  await comeBack();
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect([box.texts(), box.refused]).toEqual([
    ['At the gate, where are you?'],
    ['No connection at the time'],
  ]);
  expect(await stored(friend)).toEqual(['arrived']);
  // A manual retry sets `asked_at` to now, and the age counts from there, so the old entry may be
  // sent again.
  box.retry(id);
  await arrives(friend, 'arrived', 'At the gate, where are you?');
});

test('hides and keeps unsent entries of the previous user', async () => {
  const [me, friend, other] = await world.backend.people('gus', 'hal', 'ida');
  await world.app.signIn(me);
  const box = await notes();
  const mend = writesEnd(cut, /./);
  for (const text of ['mine', 'mine too']) box.post(me.id, { to: friend.id, text });
  await waitUntil(() => box.all().every((entry) => failed(entry) === 'No connection'));
  mend();

  // Another tab's sign-in is visible before this tab has cleared its state.
  await world.app.signIn(other);
  const fetchSpy = jest.spyOn(globalThis, 'fetch');
  // The reconnect makes the outbox try the entries, but the signed-in user isn't their owner. It
  // hides them without a request, which empties the list.
  await comeBack();
  await waitUntil(() => !box.all().length);
  await endApp();
  box.post(other.id, { to: friend.id, text: 'theirs' });
  await arrives(friend, 'theirs');
  await comeBack();
  expect(fetchSpy.mock.calls.filter(([, request]) => String(request?.body).includes('mine'))).toEqual([]);
  fetchSpy.mockRestore();

  await endApp();
  await world.app.signIn(me);
  box.open(me.id);
  // Hiding left the entries in the device's storage, so they are sent once their owner is back.
  await arrives(friend, 'theirs', 'mine', 'mine too');
});

test('stops the queue when another user signs in', async () => {
  const [me, friend, other] = await world.backend.people('jon', 'kim', 'leo');
  await world.app.signIn(me);
  const box = await notes();
  const mend = writesEnd(async (send) => {
    const response = await send();
    // The user changes after the message is stored but before the outbox sees the response. The
    // loop must stop there, or 'second' would go out during the other user's session.
    await world.app.signIn(other);
    await endApp();
    return response;
  });
  for (const text of ['first', 'second']) box.post(me.id, { to: friend.id, text });
  await arrives(friend, 'first');
  await waitUntil(() => !box.all().length);
  mend();
  await comeBack();
  await new Promise((resolve) => setTimeout(resolve, 700));
  expect([await stored(friend), box.refused]).toEqual([['first'], []]);
  await world.app.signIn(me);
  box.open(me.id);
  // The exact comparison also rules out a second copy of 'first'.
  await arrives(friend, 'first', 'second');
});

test('shows the reason for a rejection and continues other queues', async () => {
  const [me, star, friend] = await world.backend.people('mia', 'ned', 'ola');
  await world.app.signIn(me);
  const box = await notes();
  for (const text of ['1', '2', '3', '4']) box.post(me.id, { to: star.id, text });
  box.post(me.id, { to: friend.id, text: 'hello' });
  await arrives(friend, 'hello');
  const [last] = await waitUntil(
    () => box.all(),
    (all) => all.length === 1 && failed(all[0]),
  );
  // The backend takes three messages to this person and rejects the fourth until the request is
  // accepted. The rejection reaches `onRefused` once and doesn't hold up 'hello', which has its
  // own queue.
  expect([last.text, last.reason, box.refused]).toEqual(['4', 'Wait for them to accept.', [last.reason]]);
  await comeBack();
  await endApp();
  box.open(me.id);
  // Rejected entries are restored after a restart but not resent, so the reason is still there and
  // only `retry` sends it.
  await waitUntil(() => failed(box.all()[0]));
  await world.backend.sql('update messages set request_accepted = true where recipient_id = $1', [star.id]);
  box.retry(last.id);
  await arrives(star, '1', '2', '3', '4');
});

test('withdraws an entry in all tabs unless it has arrived', async () => {
  const [me, friend] = await world.backend.people('pam', 'quinn');
  await world.app.signIn(me);
  const [box, otherTab] = [await notes('shared'), await notes('shared')];
  const mend = writesEnd(cut, /./);
  const { id } = box.post(me.id, { to: friend.id, text: 'no' });
  await waitUntil(() => failed(box.all()[0]));
  otherTab.open(me.id);
  await waitUntil(() => failed(otherTab.all()[0]));
  // Nobody can say whether the entry arrived while all requests fail. An unknown outcome counts as
  // not stored, so withdrawing works offline.
  expect(await box.withdraw(id)).toMatchObject({ id, text: 'no' });
  mend();
  await comeBack();
  // The other tab still lists the entry. On the reconnect it finds the entry gone from the shared
  // storage and hides it instead of sending it.
  await waitUntil(() => !otherTab.all().length);

  box.post(me.id, { to: friend.id, text: 'no again', id });
  // `withdraw` marks the ID before the queue starts, so this text is never sent.
  expect(await box.withdraw(id)).toMatchObject({ id });
  const lose = writesEnd(async (send) => {
    await send();
    return cut();
  });
  const arrived = box.post(me.id, { to: friend.id, text: 'yes' });
  await arrives(friend, 'yes');
  // The message is stored by now, so there is nothing left to withdraw and the result is
  // undefined.
  expect(await box.withdraw(arrived.id)).toBeUndefined();
  lose();
  expect([await stored(friend), box.all()]).toEqual([['yes'], []]);
});

test('sends the latest version when two tabs edit an entry', async () => {
  const [me, friend] = await world.backend.people('rae', 'sol');
  await world.app.signIn(me);
  const [box, otherTab] = [await notes('anew'), await notes('anew')];
  const mend = writesEnd(cut, /./);
  const { id } = box.post(me.id, { to: friend.id, text: 'I come' });
  await waitUntil(() => failed(box.all()[0]));
  // Posting under the same ID replaces the version in the storage that both tabs share.
  otherTab.post(me.id, { to: friend.id, text: 'I stay', id });
  await waitUntil(() => failed(otherTab.all()[0]));
  box.retry(id);
  // All requests still fail, so the list can't empty through a delivery. The first tab gives up
  // its outdated version.
  await waitUntil(() => !box.all().length);
  mend();
  await comeBack();
  await arrives(friend, 'I stay');
});

test('retries a broken write although the device stayed online', async () => {
  const [me, friend] = await world.backend.people('briefly', 'patient');
  await world.app.signIn(me);
  const box = await notes();
  // Only writes break, so `find` answers that nothing is stored. The outbox counts a broken
  // connection and retries.
  const mend = writesEnd(cut);
  const { id } = box.post(me.id, { to: friend.id, text: 'Here?' });
  await waitUntil(() => failed(box.all().find((entry) => entry.id === id)) === 'No connection');
  mend();
  // No reconnect is emitted, so the retry timer has to send the entry, at first after five
  // seconds.
  await arrives(friend, 'Here?');
  expect(box.refused).toEqual([]);
});

test('sends an entry set aside only after a restart', async () => {
  const [me, friend] = await world.backend.people('tia', 'uma');
  await world.app.signIn(me);
  const box = await notes();
  // Only the function for 'done' is kept. Calling it discards that copy, while 'left' stands for
  // an entry whose sender never finished.
  const [letGo] = ['done', 'left'].map((text) => box.setAside(me.id, { id: newId(), to: friend.id, text }));
  await letGo();
  await endApp();
  box.open(me.id);
  await arrives(friend, 'left');
  await waitUntil(() => !box.all().length);
});
