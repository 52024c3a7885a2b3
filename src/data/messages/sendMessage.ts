import { backendClient } from '../../core/backend/backendClient';
import { refusalText } from '../../core/backend/requests';
import { resilient } from '../../core/backend/resilient';
import { newId } from '../../core/text/ids';
import type { DirectMessage } from '../records';

export type MessageType = 'text' | 'image' | 'location' | 'vibe_card';

interface SendOptions {
  messageType?: MessageType;
  type?: MessageType;
  mediaUrl?: string | null;
  parent_id?: string | null;
  event_id?: string | null;
  latitude?: number | null;
  longitude?: number | null;
  /** ID of the optimistic copy on the screen. */
  _pregenId?: string;
}

const SEND_INTERVAL_MS = 500;
const sendQueues = new Map<string, Promise<void>>();

/** Sends messages to one person in order, with a pause between them. */
function enqueueSend<T>(pair: string, write: () => Promise<T>): Promise<T> {
  let startedAt = 0;
  const writing = (sendQueues.get(pair) ?? Promise.resolve()).then(() => {
    startedAt = Date.now();
    return write();
  });
  const queueEnd = writing
    .catch(() => {})
    .then(
      () => new Promise<void>((resolve) => setTimeout(resolve, startedAt + SEND_INTERVAL_MS - Date.now())),
    )
    .then(() => {
      if (sendQueues.get(pair) === queueEnd) sendQueues.delete(pair);
    });
  sendQueues.set(pair, queueEnd);
  return writing;
}

/** Returns whether the message is plain text, without content that the backend must check. */
export const isPlainTextMessage = ({
  message_type,
  media_url,
  parent_id,
  event_id,
  latitude,
}: Partial<DirectMessage>) =>
  message_type === 'text' && !media_url && !parent_id && !event_id && latitude === null;

/** Error text for failures without a reason from the backend. */
export const SEND_FAILED = 'Message send exhausted all tiers';

/** Aborts requests on a dead connection, so that later messages aren't blocked. */
const REQUEST_TIMEOUT_MS = 10_000;
function timeoutSignal() {
  const limit = new AbortController();
  setTimeout(() => limit.abort(), REQUEST_TIMEOUT_MS);
  return limit.signal;
}

export const selectMessage = (id: string) =>
  backendClient.from('messages').select('*').eq('id', id).abortSignal(timeoutSignal()).maybeSingle();

/** Stores a message. All attempts send the same ID: if an earlier one was stored, its row is returned. */
async function store(row: Partial<DirectMessage> & Pick<DirectMessage, 'id' | 'sender_id' | 'recipient_id'>) {
  const insert = async () => {
    const response = await backendClient
      .from('messages')
      .insert(row)
      .select('*')
      .abortSignal(timeoutSignal())
      .single();
    return response.error?.code === '23505' ? selectMessage(row.id) : response;
  };
  const result = await resilient<Awaited<ReturnType<typeof insert>> | null>([insert], {
    attemptsPerTier: 2,
    baseMs: 400,
    label: 'MessageManager.sendMessage',
  });
  if (result?.data) return result.data as DirectMessage;
  throw new Error(refusalText(result?.error) ?? SEND_FAILED);
}

/**
 * Sends a message and returns it as stored. Throws an error with a message for the user. The backend notifies
 * the recipient.
 */
export const sendMessage = (
  senderId: string,
  recipientId: string,
  text: string | null | undefined,
  options: SendOptions = {},
): Promise<DirectMessage> =>
  enqueueSend(`${senderId}_${recipientId}`, () =>
    store({
      id: options._pregenId ?? newId(),
      sender_id: senderId,
      recipient_id: recipientId,
      body: text?.trim() || null,
      message_type: options.messageType ?? options.type ?? 'text',
      media_url: options.mediaUrl ?? null,
      parent_id: options.parent_id ?? null,
      event_id: options.event_id ?? null,
      latitude: options.latitude ?? null,
      longitude: options.longitude ?? null,
    }),
  );
