/*
 * Creates an event with a poll, connects the phones, and votes in two phases. A crowd votes at a
 * steady rate to measure traffic, then a few more people vote one by one to measure delay. The
 * phones' callback recognises a measured vote by the new total in the broadcast, so it depends on
 * the exact number of votes cast before.
 */
import { query } from '../../server/cluster';
import { connectPhones, PHONE_COUNT } from './phones';
import type { BenchServer } from './serve';

const EVENT_ID = '00000000-0000-4000-8000-000000000003';
const POLL_ID = '00000000-0000-4000-8000-000000000004';
const DURATION_S = 15;
/**
 * 16.7 rounded up to 17 votes a second.
 */
const VOTES_PER_SECOND = Math.ceil(1000 / 60);
/** Number of votes to measure. Results are broadcast once a second, so a single vote's delay is random. */
const MEASURED_VOTE_COUNT = 8;

/**
 * Measures how long a vote takes to reach the last of 1,000 pages, and the traffic of one minute of voting.
 */
export async function measureVotes(server: BenchServer): Promise<[string, string][]> {
  const sql = (text: string, values: unknown[] = []) => query(server.databaseUrl, text, values);
  await sql(`insert into events (id, author_id, title) select $1, id, 'Vote' from profiles limit 1`, [
    EVENT_ID,
  ]);
  await sql(
    `insert into event_polls (id, event_id, question, options, created_by)
     select $1, $2, 'One more. Which one?', '["Long Road", "Velvet", "You pick"]', id from profiles limit 1`,
    [POLL_ID, EVENT_ID],
  );
  // 15 × 17 + 8 = 263 different people, so that nobody votes twice.
  const { rows: people } = await sql('select id from profiles order by id limit $1', [
    DURATION_S * VOTES_PER_SECOND + MEASURED_VOTE_COUNT,
  ]);
  // While this is empty, the callback ignores the crowd's broadcasts.
  let last = '';
  let informed = 0;
  const phones = await connectPhones(server, `event:${EVENT_ID}`, (data) => {
    // All votes are for the last option.
    if (last && data.toString().replaceAll(' ', '').includes(last)) informed++;
  });
  const vote = (id: string) =>
    sql(`insert into event_poll_votes (poll_id, user_id, option_ids) values ($1, $2, '[2]')`, [POLL_ID, id]);
  const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
  const before = phones[0].bytes;
  const crowd = people.slice(MEASURED_VOTE_COUNT);
  for (const { id } of crowd) {
    await vote(id);
    await pause(1000 / VOTES_PER_SECOND);
  }
  // 15 seconds of traffic are scaled to 60, which is four times the bytes.
  const aMinute = ((phones[0].bytes - before) * 60) / DURATION_S;
  const durations: number[] = [];
  for (const [at, { id }] of people.slice(0, MEASURED_VOTE_COUNT).entries()) {
    // The pauses grow from 1,000 to 1,875 ms in steps of 125, which spreads the votes over the
    // one-second rhythm of the broadcasts.
    await pause(1000 + (at * 1000) / MEASURED_VOTE_COUNT);
    informed = 0;
    // After a crowd of 255, the first measured vote makes the list of counts end in `256]`. This
    // must be set before voting, or a quick broadcast would be missed.
    last = `${crowd.length + at + 1}]`;
    await vote(id);
    const votedAt = performance.now();
    while (informed < PHONE_COUNT && performance.now() - votedAt < 30_000) await pause(2);
    // A vote that didn't reach all phones in time counts as infinite, so it shows in the reported
    // maximum.
    durations.push(informed < PHONE_COUNT ? Number.POSITIVE_INFINITY : performance.now() - votedAt);
  }
  for (const { socket } of phones) socket.terminate();
  return [
    [
      `a vote among many on ${PHONE_COUNT} pages`,
      `${Math.round(Math.min(...durations))} to ${Math.round(Math.max(...durations))} ms`,
    ],
    ['1,000 votes in a minute', `${Math.round(aMinute / 1000)} KB a phone`],
  ];
}
