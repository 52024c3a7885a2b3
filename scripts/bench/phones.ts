/*
 * Simulates phones as raw WebSocket clients of a realtime channel. Each opens a socket, joins with
 * the user's token and then hands binary messages to the caller's callback. `connectPhones`
 * returns them once traffic has died down; closing the sockets is left to the caller.
 */
import { randomUUID } from 'node:crypto';
import WebSocket from 'ws';
import type { BenchServer } from './serve';

export const PHONE_COUNT = 1000;
/**
 * Limits how many phones join at the same time.
 */
const BATCH_SIZE = 50;

interface Phone {
  socket: WebSocket;
  /**
   * Counts all frames, text included; `connectPhones` compares the totals to detect silence.
   */
  bytes: number;
}

/** Connects a phone to a channel and receives its messages. `isCounted` also announces its presence. */
async function connectPhone(
  { url, key, token }: BenchServer,
  channel: string,
  onData: (data: Buffer) => void,
  isCounted: boolean,
) {
  const socket = new WebSocket(`${url.replace('http', 'ws')}/realtime/v1/websocket?apikey=${key}&vsn=2.0.0`);
  const phone: Phone = { socket, bytes: 0 };
  const topic = `realtime:${channel}`;
  // The event's name also serves as the message's reference, which the reply repeats.
  const send = (event: string, payload: object) =>
    socket.send(JSON.stringify(['1', event, topic, event, payload]));
  await new Promise((resolve) => socket.once('open', resolve));
  await new Promise<void>((resolve, reject) => {
    // Attached before the join is sent, so the reply cannot be missed. It stays on to deliver
    // later messages.
    socket.on('message', (data: Buffer, isBinary) => {
      phone.bytes += data.length;
      if (isBinary) return onData(data);
      const text = data.subarray(0, 400).toString();
      // Only the reply to the join settles the promise; other text is counted in bytes and
      // ignored.
      if (!text.startsWith('["1","phx_join"')) return;
      if (text.includes('"status":"ok"')) resolve();
      else reject(new Error(text));
    });
    const presence = isCounted ? { key: randomUUID(), enabled: true } : undefined;
    send('phx_join', { config: { private: true, presence }, access_token: token });
  });
  // Presence can be announced only after the join is accepted.
  if (isCounted) send('presence', { event: 'track', payload: {} });
  return phone;
}

/** Connects phones (1,000 by default) and waits until no more messages arrive. */
export async function connectPhones(
  server: BenchServer,
  channel: string,
  onData: (data: Buffer) => void,
  isCounted = false,
  total = PHONE_COUNT,
) {
  const phones: Phone[] = [];
  for (let at = 0; at < total; at += BATCH_SIZE)
    phones.push(
      ...(await Promise.all(
        Array.from({ length: Math.min(BATCH_SIZE, total) }, () =>
          connectPhone(server, channel, onData, isCounted),
        ),
      )),
    );
  // Starts at -1 to force a first wait, then ends when a whole second adds no bytes on any phone.
  for (let before = -1, now = 0; now !== before; ) {
    before = now;
    await new Promise((resolve) => setTimeout(resolve, 1000));
    now = phones.reduce((sum, { bytes }) => sum + bytes, 0);
  }
  return phones;
}
