import { useSyncExternalStore } from 'react';
import { forgetWithPerson, samePerson } from '../../core/store/personal';
import { storage } from '../../core/store/storage';
import { newId, secretText } from '../../core/text/ids';
import { messageOf } from '../../core/text/mask';
import { storageExtension } from '../../core/text/mediaTypes';
import { MessageManager, type MessageType } from '../../data/messages/messageManager';
import type { DirectMessage } from '../../data/records';
import { watchConnection } from '../../device/networkState';
import { SoundFX } from '../../device/soundFx';
import { uploadToStorage } from '../../device/uploadToStorage';
import type { ThreadMessage } from './thread';

export interface Unsent extends ThreadMessage {
  sending: 'waiting' | 'failed';
  /** Of the picked photo. */
  mimeType?: string;
}

type Listener = (stored: DirectMessage) => void;

const keyOf = (userId: string) => `@zuzez_unsent_${userId}`;
const NO_CONNECTION = 'No connection';

/** What one person has written and the backend doesn't have yet; it outlives the screen and the app's end. */
let unsent: readonly Unsent[] = [];
let owner: string | null = null;
let reading: Promise<void> | null = null;
let isConnected = true;
const watchers = new Set<() => void>();
const storedListeners = new Set<Listener>();

function put(next: readonly Unsent[]) {
  unsent = next;
  for (const watcher of watchers) watcher();
  // A picked photo is here only as long as the app runs.
  const kept = next.filter(({ localUri }) => !localUri);
  if (owner) void (kept.length ? storage.setJson(keyOf(owner), kept) : storage.remove(keyOf(owner)));
}

forgetWithPerson(() => {
  owner = null;
  reading = null;
  put([]);
});

const change = (id: string, fields: Partial<Unsent>) =>
  put(unsent.map((one) => (one.id === id ? { ...one, ...fields } : one)));

async function send(message: Unsent) {
  const isSame = samePerson();
  const { id, sender_id, recipient_id, localUri, mimeType } = message;
  try {
    const place = `${sender_id}/dm_${Date.now()}_${secretText()}.${storageExtension(mimeType ?? 'image/jpeg')}`;
    const mediaUrl = localUri
      ? await uploadToStorage(localUri, 'chat_media', place, { mimeType })
      : message.media_url;
    if (!isSame()) return;
    const stored = await MessageManager.send(sender_id, recipient_id, message.body, {
      _pregenId: id,
      messageType: message.message_type as MessageType,
      mediaUrl,
      parent_id: message.parent_id,
      event_id: message.event_id,
      latitude: message.latitude,
      longitude: message.longitude,
    });
    if (!isSame()) return;
    // Shown as stored first: it never leaves the screen in between.
    for (const listener of storedListeners) listener(stored);
    put(unsent.filter((one) => one.id !== id));
    SoundFX.play('messageSent');
  } catch (error) {
    if (!isSame()) return;
    change(id, { sending: 'failed', reason: isConnected ? messageOf(error) : NO_CONNECTION });
    if (isConnected) SoundFX.play('error');
  }
}

/** What was on its way when the app ended, or failed for want of a connection, goes out by itself. */
function goOn(isDue: (message: Unsent) => boolean) {
  for (const message of unsent.filter(isDue)) outbox.retry(message.id);
}

watchConnection((connected) => {
  const isBack = connected && !isConnected;
  isConnected = connected;
  if (isBack) goOn(({ reason }) => reason === NO_CONNECTION);
});

export const outbox = {
  /** Reads what waited on this device for the person, once. */
  open(userId: string) {
    if (owner === userId) return reading;
    owner = userId;
    const isSame = samePerson();
    reading = storage.getJson<Unsent[]>(keyOf(userId)).then((kept) => {
      if (!isSame() || !Array.isArray(kept) || !kept.length) return;
      put([...kept.filter(({ id }) => !unsent.some((one) => one.id === id)), ...unsent]);
      goOn(({ id, sending }) => sending === 'waiting' && kept.some((one) => one.id === id));
    });
    return reading;
  },

  /** Stands in the conversation at once and is sent behind. */
  post(fields: Pick<Unsent, 'sender_id' | 'recipient_id'> & Partial<Unsent>) {
    const now = new Date().toISOString();
    const message: Unsent = {
      id: newId(),
      body: null,
      message_type: 'text',
      media_url: null,
      parent_id: null,
      event_id: null,
      latitude: null,
      longitude: null,
      is_request: false,
      request_accepted: false,
      delivered_at: null,
      read_at: null,
      deleted_at: null,
      reaction: null,
      created_at: now,
      ...fields,
      sending: 'waiting',
    };
    put([...unsent, message]);
    void send(message);
  },

  /** An earlier try that arrived after all is found again by its id. */
  retry(id: string) {
    const message = unsent.find((one) => one.id === id);
    if (!message) return;
    change(id, { sending: 'waiting', reason: undefined });
    void send(message);
  },

  /** Answers what is given up. */
  take(id: string): Unsent | undefined {
    const message = unsent.find((one) => one.id === id);
    put(unsent.filter((one) => one.id !== id));
    return message;
  },

  onStored(listener: Listener) {
    storedListeners.add(listener);
    return () => void storedListeners.delete(listener);
  },
};

const watch = (watcher: () => void) => {
  watchers.add(watcher);
  return () => void watchers.delete(watcher);
};
const now = () => unsent;

/** In the order in which they were written. */
export const useUnsent = () => useSyncExternalStore(watch, now, now);
