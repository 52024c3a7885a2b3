import { query } from '../../server/cluster';
import { openPhones, PHONES } from './phones';
import type { Served } from './serve';

const EVENT = '00000000-0000-4000-8000-000000000003';
const POLL = '00000000-0000-4000-8000-000000000004';
const SECONDS = 15;
const VOTES_A_SECOND = Math.ceil(1000 / 60);

/** How long the last vote of a crowd takes until it stands on the last of a thousand pages, and what a minute of votes weighs. */
export async function voteFigures(served: Served): Promise<[string, string][]> {
  const sql = (text: string, values: unknown[] = []) => query(served.databaseUrl, text, values);
  await sql(`insert into events (id, author_id, title) select $1, id, 'Vote' from profiles limit 1`, [EVENT]);
  await sql(
    `insert into event_polls (id, event_id, question, options, created_by)
     select $1, $2, 'One more. Which one?', '["Long Road", "Velvet", "You pick"]', id from profiles limit 1`,
    [POLL, EVENT],
  );
  const { rows: people } = await sql('select id from profiles order by id limit $1', [
    SECONDS * VOTES_A_SECOND,
  ]);
  const last = `${people.length}]`;
  let informed = 0;
  const phones = await openPhones(served, `event:${EVENT}`, (data) => {
    // All choose the last option.
    if (data.toString().replaceAll(' ', '').includes(last)) informed++;
  });
  const before = phones[0].bytes;
  let votedAt = 0;
  for (const [at, { id }] of people.entries()) {
    await sql(`insert into event_poll_votes (poll_id, user_id, option_ids) values ($1, $2, '[2]')`, [
      POLL,
      id,
    ]);
    votedAt = performance.now();
    if (at < people.length - 1) await new Promise((resolve) => setTimeout(resolve, 1000 / VOTES_A_SECOND));
  }
  while (informed < PHONES && performance.now() - votedAt < 30_000)
    await new Promise((resolve) => setTimeout(resolve, 2));
  const took = performance.now() - votedAt;
  const aMinute = ((phones[0].bytes - before) * 60) / SECONDS;
  for (const { socket } of phones) socket.terminate();
  return [
    [`the last of many votes on ${PHONES} pages`, informed < PHONES ? 'never' : `${Math.round(took)} ms`],
    ['1,000 votes in a minute', `${Math.round(aMinute / 1000)} KB a phone`],
  ];
}
