import { randomUUID } from 'node:crypto';
import WebSocket from 'ws';
import { query } from '../../server/cluster';
import type { Served } from './serve';

const PHONES = 1000;
const LINES = 20;
const EVENT = '00000000-0000-4000-8000-000000000002';

/** A phone in the room, as far as its line goes: each is counted there, and hears all that is written. */
async function enter({ url, key, token }: Served, onLine: () => void) {
  const socket = new WebSocket(`${url.replace('http', 'ws')}/realtime/v1/websocket?apikey=${key}&vsn=2.0.0`);
  const phone = { socket, bytes: 0 };
  const topic = `realtime:event_chat:${EVENT}`;
  const send = (event: string, payload: object) =>
    socket.send(JSON.stringify(['1', event, topic, event, payload]));
  await new Promise((resolve) => socket.once('open', resolve));
  await new Promise<void>((resolve, reject) => {
    socket.on('message', (data: Buffer, isBinary) => {
      phone.bytes += data.length;
      if (isBinary) return onLine();
      const text = data.subarray(0, 400).toString();
      if (!text.startsWith('["1","phx_join"')) return;
      if (text.includes('"status":"ok"')) resolve();
      else reject(new Error(text));
    });
    const presence = { key: randomUUID(), enabled: true };
    send('phx_join', { config: { private: true, presence }, access_token: token });
  });
  send('presence', { event: 'track', payload: {} });
  return phone;
}

/** How long a line takes until it stands on the last of a thousand phones, and what a minute of a line a second weighs. */
export async function roomFigures(served: Served): Promise<[string, string][]> {
  await query(
    served.databaseUrl,
    `insert into events (id, author_id, title) select $1, id, 'Room' from profiles limit 1`,
    [EVENT],
  );
  let heard = 0;
  const phones: Awaited<ReturnType<typeof enter>>[] = [];
  for (let at = 0; at < PHONES; at += 50)
    phones.push(...(await Promise.all(Array.from({ length: 50 }, () => enter(served, () => void heard++)))));
  // Until everybody is counted.
  for (let before = -1, now = 0; now !== before; ) {
    before = now;
    await new Promise((resolve) => setTimeout(resolve, 1000));
    now = phones.reduce((sum, { bytes }) => sum + bytes, 0);
  }
  const entered = phones.map(({ bytes }) => bytes);
  const times: number[] = [];
  for (let line = 0; line < LINES; line++) {
    heard = 0;
    const started = performance.now();
    await query(
      served.databaseUrl,
      `insert into event_chat_messages (event_id, user_id, message) select $1, id, $2 from profiles limit 1`,
      [EVENT, `Line ${line}: who has seen the shuttle at the red gate?`],
    );
    while (heard < PHONES && performance.now() - started < 30_000)
      await new Promise((resolve) => setTimeout(resolve, 2));
    times.push(performance.now() - started);
  }
  const perLine = (phones[0].bytes - entered[0]) / LINES;
  for (const { socket } of phones) socket.terminate();
  return [
    [`a line on ${PHONES} phones`, `${Math.round(Math.max(...times))} ms, the slowest of ${LINES}`],
    ['a line a second, a minute', `${Math.round((60 * perLine) / 1000)} KB a phone`],
    [`hearing ${PHONES} people come in`, `${Math.round(Math.max(...entered) / 1000)} KB`],
  ];
}
