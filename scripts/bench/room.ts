/*
 * Inserts chat lines straight into the database and waits until every connected phone has been
 * told of each. All phones share one counter, which is reset before each line, so lines must go
 * out one at a time. Byte totals noted after connecting separate the cost of entering the room
 * from the cost of the lines.
 */
import { query } from '../../server/cluster';
import { connectPhones, PHONE_COUNT } from './phones';
import type { BenchServer } from './serve';

const MESSAGE_COUNT = 20;
const EVENT_ID = '00000000-0000-4000-8000-000000000002';

/**
 * Measures how long a message takes to reach the last of 1,000 phones, and the traffic of one message per
 * second for a minute.
 */
export async function measureEventChat(server: BenchServer): Promise<[string, string][]> {
  await query(
    server.databaseUrl,
    `insert into events (id, author_id, title) select $1, id, 'Room' from profiles limit 1`,
    [EVENT_ID],
  );
  let receivedCount = 0;
  const phones = await connectPhones(server, `event_chat:${EVENT_ID}`, () => void receivedCount++, true);
  const entered = phones.map(({ bytes }) => bytes);
  const times: number[] = [];
  for (let messageIndex = 0; messageIndex < MESSAGE_COUNT; messageIndex++) {
    receivedCount = 0;
    // The clock starts before the insert, so the database's own work is part of the result.
    const started = performance.now();
    await query(
      server.databaseUrl,
      `insert into event_chat_messages (event_id, user_id, message) select $1, id, $2 from profiles limit 1`,
      [EVENT_ID, `Line ${messageIndex}: who has seen the shuttle at the red gate?`],
    );
    // After 30 seconds the wait ends without an error, and about 30,000 ms is recorded.
    while (receivedCount < PHONE_COUNT && performance.now() - started < 30_000)
      await new Promise((resolve) => setTimeout(resolve, 2));
    times.push(performance.now() - started);
  }
  // If the first phone received 12,000 bytes for 20 lines, a line costs 600, and 60 lines make 36
  // KB.
  const perLine = (phones[0].bytes - entered[0]) / MESSAGE_COUNT;
  for (const { socket } of phones) socket.terminate();
  return [
    [
      `a line on ${PHONE_COUNT} phones`,
      `${Math.round(Math.max(...times))} ms, the slowest of ${MESSAGE_COUNT}`,
    ],
    ['a line a second, a minute', `${Math.round((60 * perLine) / 1000)} KB a phone`],
    [`hearing ${PHONE_COUNT} people come in`, `${Math.round(Math.max(...entered) / 1000)} KB`],
  ];
}
