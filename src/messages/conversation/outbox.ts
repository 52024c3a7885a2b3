import { useSyncExternalStore } from 'react';
import { forgetWithPerson, samePerson } from '../../core/store/personal';
import { storage } from '../../core/store/storage';
import { tell } from '../../core/tell';
import { newId, secretText } from '../../core/text/ids';
import { messageOf } from '../../core/text/mask';
import { storageExtension } from '../../core/text/mediaTypes';
import { MessageManager, type MessageType, NOT_STORED } from '../../data/messages/messageManager';
import { ownMessages } from '../../data/messages/ownMessages';
import type { DirectMessage } from '../../data/records';
import { haptics } from '../../device/haptics';
import { forgetFile, keepFile, keptFile } from '../../device/keptFiles';
import { watchConnection } from '../../device/networkState';
import { SoundFX } from '../../device/soundFx';
import { uploadToStorage } from '../../device/uploadToStorage';
import { isConversationInFront } from '../../shell/inFront';
import { isPhotoLost, type ThreadMessage } from './thread';
import { unsentKey } from './unsentKey';

export interface Unsent extends ThreadMessage {
  sending: 'waiting' | 'failed';
  /** Of the picked photo. */
  mimeType?: string;
}

const NO_CONNECTION = 'No connection';
/** Whether the backend was in trouble or somebody doesn't want to hear more is told to nobody. */
const UNSAID = 'Please try again';
const PHOTO_GONE = 'This photo is no longer here. Pick it again.';

/** What one person has written and the backend doesn't have yet; it outlives the screen and the app's end. */
let unsent: readonly Unsent[] = [];
let owner: string | null = null;
let opening: Promise<unknown> = Promise.resolve();
let endFeed = () => {};
const watchers = new Set<() => void>();
const storedListeners = new Set<(stored: DirectMessage) => void>();
/** To whom something is on its way. */
const busy = new Set<string>();

function show(next: readonly Unsent[]) {
  unsent = next;
  for (const watcher of watchers) watcher();
}

const keyOf = ({ sender_id, id }: Unsent) => unsentKey(sender_id, id);

function put(message: Unsent) {
  const isKnown = unsent.some(({ id }) => id === message.id);
  show(isKnown ? unsent.map((one) => (one.id === message.id ? message : one)) : [...unsent, message]);
  void storage.setJson(keyOf(message), message);
}

function drop(message: Unsent) {
  show(unsent.filter(({ id }) => id !== message.id));
  void storage.remove(keyOf(message));
  if (message.localUri) void forgetFile(message.id).catch(() => {});
}

forgetWithPerson(() => {
  owner = null;
  endFeed();
  busy.clear();
  show([]);
});

function arrived(message: Unsent, stored: DirectMessage) {
  // Shown as stored first: it never leaves the screen in between.
  for (const listener of storedListeners) listener(stored);
  drop(message);
}

function fail(message: Unsent, reason: string) {
  put({ ...message, sending: 'failed', reason });
  if (reason === NO_CONNECTION) return;
  SoundFX.play('error');
  // In its conversation it says so itself.
  if (!isConversationInFront(message.recipient_id)) tell(`Message failed: ${reason}`, 'error');
}

/** A failure may have cost the answer alone: what is stored after all, else why it isn't. */
async function settle({ id }: Unsent, error: unknown): Promise<DirectMessage | string> {
  const found = await MessageManager.find(id);
  if (found !== null) return found ?? NO_CONNECTION;
  const reason = messageOf(error);
  return reason === NOT_STORED ? UNSAID : reason;
}

async function deliver(message: Unsent): Promise<DirectMessage | string> {
  try {
    return await MessageManager.send(message.sender_id, message.recipient_id, message.body, {
      _pregenId: message.id,
      messageType: message.message_type as MessageType,
      mediaUrl: message.media_url,
      parent_id: message.parent_id,
      event_id: message.event_id,
      latitude: message.latitude,
      longitude: message.longitude,
    });
  } catch (error) {
    return settle(message, error);
  }
}

const isReady = ({ sending, localUri, media_url }: Unsent) =>
  sending === 'waiting' && (!localUri || !!media_url);

/** To one person one goes after the other, as they were written: without a connection all of them wait. */
async function work(partnerId: string) {
  if (busy.has(partnerId)) return;
  busy.add(partnerId);
  const isSame = samePerson();
  const next = () => unsent.find((one) => one.recipient_id === partnerId && isReady(one));
  for (let message = next(); message; message = next()) {
    const answer = await deliver(message);
    if (!isSame()) return;
    if (typeof answer === 'object') {
      arrived(message, answer);
      haptics.medium();
      SoundFX.play('messageSent');
    } else if (answer === NO_CONNECTION)
      for (let held = next(); held; held = next()) fail(held, NO_CONNECTION);
    else fail(message, answer);
  }
  busy.delete(partnerId);
}

/** A photo takes its turn once it is uploaded, and holds up no words. */
async function upload(message: Unsent) {
  const isSame = samePerson();
  const { id, sender_id, recipient_id, localUri, mimeType } = message;
  const place = `${sender_id}/dm_${Date.now()}_${secretText()}.${storageExtension(mimeType ?? 'image/jpeg')}`;
  try {
    const media_url = await uploadToStorage(localUri!, 'chat_media', place, { mimeType });
    if (!isSame() || !unsent.some((one) => one.id === id)) return;
    put({ ...message, media_url });
    void work(recipient_id);
  } catch (error) {
    const reason = await settle(message, error);
    if (isSame() && unsent.some((one) => one.id === id) && typeof reason === 'string') fail(message, reason);
  }
}

function start(message: Unsent) {
  if (isReady(message)) void work(message.recipient_id);
  else if (message.sending === 'waiting') void upload(message);
}

function again(messages: Unsent[]) {
  const waiting = messages.map((message) => ({ ...message, sending: 'waiting' as const, reason: undefined }));
  waiting.forEach(put);
  waiting.forEach(start);
}

/** What only wanted a connection goes out by itself once there is one. */
const goOn = () => again(unsent.filter(({ reason }) => reason === NO_CONNECTION));

let isConnected = true;
watchConnection((connected) => {
  if (connected && !isConnected) goOn();
  isConnected = connected;
});

let newest = 0;
/** In the order of writing, also within a moment. */
function timeOfWriting() {
  newest = Math.max(newest + 1, Date.now());
  return new Date(newest).toISOString();
}

/** With its photo, or without when the device has lost it: then it can't be sent, and says so. */
async function withPhoto(message: Unsent): Promise<Unsent> {
  const { id, localUri } = message;
  if (!localUri) return message;
  const uri = await keptFile(id, localUri).catch(() => null);
  if (uri || message.media_url) return { ...message, localUri: uri ?? undefined };
  return { ...message, localUri: undefined, sending: 'failed', reason: PHOTO_GONE };
}

async function readKept(userId: string) {
  const isSame = samePerson();
  const keys = await storage.keys(unsentKey(userId));
  const read = await Promise.all(keys.map((key) => storage.getJson<Unsent>(key)));
  const kept = await Promise.all(
    read
      .filter((message): message is Unsent => message?.sender_id === userId)
      .filter(({ id }) => !unsent.some((one) => one.id === id))
      .map(withPhoto),
  );
  if (!isSame() || !kept.length) return;
  kept.sort((a, b) => (a.created_at < b.created_at ? -1 : 1));
  show([...kept, ...unsent]);
  again(kept.filter(({ sending, reason }) => sending === 'waiting' || reason === NO_CONNECTION));
}

export const outbox = {
  /** Reads what waited on this device for the person, once. */
  open(userId: string) {
    if (owner === userId) return;
    owner = userId;
    endFeed();
    endFeed = ownMessages.watch(userId, { onReturn: goOn });
    opening = readKept(userId);
  },

  /** Stands in the conversation at once and is sent behind. */
  post(fields: Pick<Unsent, 'sender_id' | 'recipient_id'> & Partial<Unsent>) {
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
      created_at: timeOfWriting(),
      ...fields,
      sending: 'waiting',
    };
    put(message);
    if (message.localUri) void keepFile(message.id, message.localUri).catch(() => {});
    // What was written before the app's end comes first.
    void opening.then(() => start(message));
  },

  /** With it goes whatever waits for the same person and the same connection. */
  retry(id: string) {
    const message = unsent.find((one) => one.id === id);
    if (message?.sending !== 'failed' || isPhotoLost(message)) return;
    const { recipient_id, reason } = message;
    again(
      reason === NO_CONNECTION
        ? unsent.filter((one) => one.recipient_id === recipient_id && one.reason === reason)
        : [message],
    );
  },

  /** Answers what is given up; nothing when it arrived after all. */
  async take(id: string): Promise<Unsent | undefined> {
    const stored = await MessageManager.find(id);
    const message = unsent.find((one) => one.id === id);
    if (message && stored) arrived(message, stored);
    else if (message) {
      drop(message);
      return message;
    }
  },

  onStored(listener: (stored: DirectMessage) => void) {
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
