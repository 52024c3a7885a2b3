import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { type Person, startBackend, type TestBackend } from '../../server/testing';

const JOBS_SECRET = 'shown by the scheduler';

// Assigned before the first test.
export let backend: TestBackend;
export let host: Person;
export let team: Person;
export let anna: Person;
export let ben: Person;
export let stranger: Person;

/** Push notifications received by the fake service. */
export let receivedPushes: {
  to: string;
  title: string;
  body: string;
  tag?: string;
  channelId: string;
  sound?: string;
  priority?: string;
  ttl?: number;
}[] = [];
/** How the fake push service responds. */
export const pushBehaviour = {
  /** Number of requests that it accepts before it fails. */
  acceptedRequests: Number.POSITIVE_INFINITY,
  receivedRequests: 0,
  /** Whether the next request exceeds the rate limit. */
  isRateLimited: false,
};
const pushService = createServer(async (request, response) => {
  const messages: typeof receivedPushes = JSON.parse(Buffer.concat(await request.toArray()).toString());
  response.statusCode =
    pushBehaviour.acceptedRequests <= 0 ? 503 : messages.some(({ to }) => to === 'spoiled') ? 400 : 200;
  if (pushBehaviour.isRateLimited) response.statusCode = 429;
  pushBehaviour.isRateLimited = false;
  pushBehaviour.receivedRequests++;
  if (response.statusCode !== 200) return response.end('{}');
  // The real service refuses a batch with tokens of several apps.
  const [otherAppTokens, ownTokens] = [true, false].map((isOther) =>
    messages.map(({ to }) => to).filter((to) => to.startsWith('other app') === isOther),
  );
  if (otherAppTokens.length && ownTokens.length) {
    response.statusCode = 400;
    const details = { '@other/app': otherAppTokens, '@own/app': ownTokens };
    return response.end(JSON.stringify({ errors: [{ code: 'PUSH_TOO_MANY_EXPERIENCE_IDS', details }] }));
  }
  pushBehaviour.acceptedRequests--;
  receivedPushes.push(...messages);
  response.end(JSON.stringify({ data: messages.map(() => ({ status: 'ok' })) }));
});

/** Runs the push function, and replaces `receivedPushes` with what it sends. */
export async function sendPushes() {
  receivedPushes = [];
  const headers = { 'x-jobs-secret': JOBS_SECRET };
  await fetch(`${backend.url}/functions/v1/send-push`, { method: 'POST', headers });
}

export const SATURDAY = '2099-03-07';
export const CUSTOM_DATES = { recurrence_type: 'custom', recurrence_dates: [SATURDAY, '2099-03-10'] };

/** Inserts an event in 2099; returns its id. */
export const postEvent = (row: object = {}) =>
  backend.insert('events', {
    author_id: host.id,
    title: 'Piano on the Roof',
    event_date: SATURDAY,
    event_time: '20:00',
    address: 'Sky Deck',
    city: 'Johannesburg',
    price: '{"general":"150"}',
    ...row,
  });
export const addRsvp = (event: string, who: Person, status = 'going', tier: string | null = null) =>
  backend.insert('event_rsvps', { event_id: event, user_id: who.id, status, tier_id: tier });
export const updateEvent = async (event: string, p_payload: object, who = host) =>
  (await who.client.rpc('update_event', { p_event_id: event, p_payload })).error;
export const notificationsOf = (event: string, who: Person) =>
  backend.sql(
    `select type, title, body, is_silent from notifications
     where event_id = $1 and recipient_id = $2 order by created_at, type`,
    [event, who.id],
  );
/** Moves the event's notifications and changes back in time. */
export const backdateNotifications = (event: string, time: string) =>
  backend.sql(
    `with told as (update app.event_changes set since = since - $2::interval where event_id = $1),
       thrown as (update app.dismissed_notifications set created_at = created_at - $2::interval where event_id = $1)
     update notifications set created_at = created_at - $2::interval where event_id = $1`,
    [event, time],
  );

/** Starts a backend with a fake push service and five users for the tests of one file. */
export function setUpEventChanges() {
  beforeAll(async () => {
    pushService.listen(0, '127.0.0.1');
    await once(pushService, 'listening');
    const { port } = pushService.address() as AddressInfo;
    backend = await startBackend('schema', { JOBS_SECRET, PUSH_SERVICE_URL: `http://127.0.0.1:${port}` });
    [host, team, anna, ben, stranger] = await backend.people('host', 'team', 'anna', 'ben', 'stranger');
  }, 120_000);
  afterAll(async () => {
    await backend?.stop();
    pushService.close();
  });
}
