/** A message of the client library's socket protocol 2.0.0, sent as text or binary. */
export interface SocketMessage {
  joinRef: string | null;
  ref: string | null;
  topic: string;
  event: string;
  payload: any;
}

const USER_BROADCAST_PUSH = 3;
const USER_BROADCAST = 4;
const JSON_ENCODING = 1;

/**
 * Returns null for a message that can't be read, so callers must check for it.
 */
export function decodeMessage(data: Buffer, isBinary: boolean): SocketMessage | null {
  if (isBinary) return decodeBroadcast(data);
  try {
    const [joinRef, ref, topic, event, payload] = JSON.parse(data.toString());
    return typeof topic === 'string' && typeof event === 'string'
      ? { joinRef, ref, topic, event, payload }
      : null;
  } catch {
    return null;
  }
}

function decodeBroadcast(data: Buffer): SocketMessage | null {
  // Seven bytes come first: the kind, five lengths and the encoding. The parts follow in the order
  // of their lengths.
  if (data.length < 7 || data[0] !== USER_BROADCAST_PUSH) return null;
  let offset = 7;
  const next = (length: number) => {
    offset += length;
    return data.toString('utf8', offset - length, offset);
  };
  // Each call moves the offset, so the order of these reads must not change. A part of length 0
  // becomes an empty string, not null.
  const [joinRef, ref, topic, event] = [next(data[1]), next(data[2]), next(data[3]), next(data[4])];
  // Skips a part that isn't used.
  next(data[5]);
  const content = data.subarray(offset);
  try {
    const payload = data[6] === JSON_ENCODING ? JSON.parse(content.toString()) : content;
    return { joinRef, ref, topic, event: 'broadcast', payload: { type: 'broadcast', event, payload } };
  } catch {
    return null;
  }
}

export const encodeMessage = ({ joinRef, ref, topic, event, payload }: SocketMessage) =>
  JSON.stringify([joinRef, ref, topic, event, payload]);

export function encodeBroadcast(topic: string, event: string, payload: unknown): Buffer {
  const binary = Buffer.isBuffer(payload);
  const names = [Buffer.from(topic), Buffer.from(event)];
  // Lengths count bytes, not characters, and each must fit in one byte, so at most 255. Topic
  // "room:1" and event "hi" with a JSON payload give 4, 6, 2, 0, 1.
  const header = Buffer.from([
    USER_BROADCAST,
    names[0].length,
    names[1].length,
    0,
    binary ? 0 : JSON_ENCODING,
  ]);
  return Buffer.concat([header, ...names, binary ? payload : Buffer.from(JSON.stringify(payload ?? {}))]);
}
