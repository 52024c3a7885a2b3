import { backendClient } from '../../core/backend/backendClient';
import { resilient } from '../../core/backend/resilient';
import { newId } from '../../core/text/ids';
import { refusalText } from '../kit/refusal';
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
  /** The id of the copy that is shown already. */
  _pregenId?: string;
}

const SEND_INTERVAL_MS = 500;
const sendQueues = new Map<string, Promise<void>>();

/** What is sent to one person goes one after the other, in order and with a pause, however quickly it was written. */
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

/** Text alone, with nothing that the backend has to look at. */
export const isPlainText = ({
  message_type,
  media_url,
  parent_id,
  event_id,
  latitude,
}: Partial<DirectMessage>) =>
  message_type === 'text' && !media_url && !parent_id && !event_id && latitude === null;

/** All that is said of a failure which the backend did not explain. */
export const SEND_FAILED = 'Message send exhausted all tiers';

/** A line that died without a word holds up what was written after it no longer than this. */
const REQUEST_TIMEOUT_MS = 10_000;
function timeoutSignal() {
  const limit = new AbortController();
  setTimeout(() => limit.abort(), REQUEST_TIMEOUT_MS);
  return limit.signal;
}

export const selectMessage = (id: string) =>
  backendClient.from('messages').select('*').eq('id', id).abortSignal(timeoutSignal()).maybeSingle();

/** Every attempt sends the same id: an earlier attempt that arrived is found again instead of stored twice. */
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
 * Answers the stored message once its turn came; raises an error whose text is meant for the user. The backend tells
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
