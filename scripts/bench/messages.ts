/*
 * Plays a busy event and counts the live messages that one page would receive. Two sockets stand
 * for that page, one on the event's channel and one on the channel of all events. Guests then act
 * at a fixed pace, and the count is scaled to a minute.
 */
import { query } from '../../server/cluster';
import { connectPhones } from './phones';
import type { BenchServer } from './serve';

const EVENT_ID = '00000000-0000-4000-8000-000000000005';
/**
 * Two guests a second make 60 guests, each with all six actions.
 */
const DURATION_S = 30;

/** Actions of guests at a busy event, several per second. */
const ACTIONS = [
  `insert into event_rsvps (event_id, user_id, status) values ($1, $2, 'going')`,
  'insert into live_checkins (event_id, user_id) values ($1, $2)',
  'insert into event_vibes (event_id, user_id) values ($1, $2)',
  `insert into echoes (event_id, user_id, body) values ($1, $2, 'What a night')`,
  `insert into event_reactions (event_id, user_id, reaction_key) values ($1, $2, 'fire')`,
  'insert into event_crowd_votes (event_id, user_id, level) values ($1, $2, 2)',
];

/** Measures the number of messages. The hosted platform bills each message once per receiving page. */
export async function measureRealtimeMessages(server: BenchServer): Promise<[string, string][]> {
  const sql = (text: string, values: unknown[] = []) => query(server.databaseUrl, text, values);
  // The host comes from the end of the id order and the guests from its start.
  await sql(
    `insert into events (id, author_id, title, event_date, event_time, end_date)
     select $1, id, 'Busy', app.today(), '00:00', app.today() + 1 from profiles order by id desc limit 1`,
    [EVENT_ID],
  );
  let messages = 0;
  const pages = [
    ...(await connectPhones(server, `event:${EVENT_ID}`, () => void messages++, false, 1)),
    ...(await connectPhones(server, 'events', () => void messages++, false, 1)),
  ];
  const { rows: people } = await sql('select id from profiles order by id limit $1', [DURATION_S * 2]);
  // Drops what arrived while connecting, so only the guests' actions count.
  messages = 0;
  const started = performance.now();
  for (const [index, { id }] of people.entries()) {
    for (const action of ACTIONS) await sql(action, [EVENT_ID, id]);
    // Due times are counted from the start, so delays do not add up: the third guest's slot ends
    // at 1,500 ms. A late guest is followed without a pause.
    const next = started + (index + 1) * 500;
    await new Promise((resolve) => setTimeout(resolve, Math.max(0, next - performance.now())));
  }
  // Uses the time that really passed: 400 messages in 30 seconds are 800 a minute.
  const minutes = (performance.now() - started) / 60_000;
  for (const { socket } of pages) socket.terminate();
  return [["live messages to a busy event's page", `${Math.round(messages / minutes)} a minute`]];
}
