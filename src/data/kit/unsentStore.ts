import { createSignal } from '../../core/signal';
import { storage } from '../../core/store/storage';
import { onSignOut } from '../../core/store/userSession';
import { findUnsentFile, removeUnsentFile, saveUnsentFile } from '../../device/files/unsentFiles';
import type { PickedFile } from './storeMedia';
import { unsentKey } from './unsentKey';

interface UnsentFields {
  /** ID of the entry and of the stored row, so that retries don't create duplicates. */
  id: string;
  userId: string;
  /** Time of creation, which determines the order of sending. */
  created_at: string;
  sending: 'waiting' | 'failed';
  /** Time of the last manual retry. */
  asked_at?: string;
  /** Why sending failed, as a message for the user. */
  reason?: string;
  /** Local URI of the attached photo or video. */
  localUri?: string;
  file?: Omit<PickedFile, 'uri'>;
  /** URL of the uploaded file. */
  url?: string;
  /** Upload progress, from 0 to 1. */
  part?: number;
  /** Size of the upload; missing while the file is being prepared. */
  bytes?: number;
  /** The local file was lost before the upload, so the user must pick it again. */
  isLost?: boolean;
}

/** An outbox entry: its own fields and its sending state. */
export type UnsentEntry<T = object> = T & UnsentFields;

/** Includes the creation time, because the same ID can be reused for a new version. */
const entryKey = ({ userId, id, created_at }: UnsentFields) => `${userId}:${id}:${created_at}`;
const lostFileText = ({ file }: UnsentFields) =>
  `This ${file?.type === 'video' ? 'video' : 'photo'} is no longer here. Pick it again.`;

/** Returns the entry with its stored file. If the device has lost the file, the entry is marked as failed. */
async function withStoredFile<T extends UnsentFields>(entry: T): Promise<T> {
  if (!entry.localUri) return entry;
  const uri = (await findUnsentFile(entryKey(entry), entry.localUri).catch(() => null)) ?? entry.url;
  if (uri) return { ...entry, localUri: uri };
  return { ...entry, localUri: undefined, isLost: true, sending: 'failed', reason: lostFileText(entry) };
}

function deleteEntryFile(entry: UnsentFields, isStored = false) {
  // On phones, only uploaded videos are deleted. Photos are small, and the screen still shows the local copy.
  const storedUri = isStored && entry.file?.type === 'video' ? entry.localUri : undefined;
  if (entry.localUri) void removeUnsentFile(entryKey(entry), storedUri).catch(() => {});
}

/** Stores a user's unsent entries of one kind, in memory and on the device. */
export function createUnsentStore<T extends object>(name: string) {
  type Entry = UnsentEntry<T>;
  let entries: readonly Entry[] = [];
  const changes = createSignal();
  /** Entries that are definitely stored on the device. */
  const savedKeys = new Set<string>();
  /** Entries that their caller sends itself in this app run. */
  const callerSentKeys = new Set<string>();
  const keyOf = ({ userId, id }: UnsentFields) => unsentKey(userId, name, id);

  function show(next: readonly Entry[]) {
    entries = next;
    changes.emit();
  }
  /** Returns the current state of the entry; undefined if it was removed or replaced. */
  const current = ({ id, created_at }: UnsentFields) =>
    entries.find((other) => other.id === id && other.created_at === created_at);

  onSignOut(() => {
    savedKeys.clear();
    callerSentKeys.clear();
    show([]);
  });

  /** Updates an entry and returns it; undefined if it was removed. */
  function change(entry: Entry, changes: Partial<UnsentFields>): Entry | undefined {
    const now = current(entry);
    if (!now) return;
    const next = { ...now, part: undefined, ...changes };
    show(entries.map((other) => (other === now ? next : other)));
    if (changes.part === undefined) void saveEntry(next);
    return next;
  }
  /** Returns whether another tab has sent, withdrawn or replaced the entry. */
  async function isGone(entry: Entry) {
    if (!savedKeys.has(entryKey(entry))) return false;
    const storedEntry = await storage.getJson<Entry>(keyOf(entry));
    return !storedEntry || storedEntry.created_at > entry.created_at;
  }
  async function saveEntry(entry: Entry) {
    if (await isGone(entry)) return hide(entry);
    const now = current(entry);
    if (now && (await storage.setJson(keyOf(now), now))) savedKeys.add(entryKey(now));
  }

  async function add(entry: Entry) {
    show([...entries, entry]);
    void saveEntry(entry);
    if (!entry.localUri) return;
    await saveUnsentFile(entryKey(entry), entry.localUri).catch(() => {});
    // The entry may have been sent before its file was copied.
    if (!current(entry)) deleteEntryFile(entry);
  }

  /**
   * Stores an entry that its caller sends itself, in case the app ends meanwhile. Returns a function that
   * removes it.
   */
  function setAside(entry: Entry) {
    const key = keyOf(entry);
    callerSentKeys.add(entryKey(entry));
    const saving = storage.setJson(key, entry);
    return async () => {
      await saving;
      // Don't remove a newer entry with the same ID.
      if ((await storage.getJson<Entry>(key))?.created_at === entry.created_at) await storage.remove(key);
    };
  }

  /** Removes the entry from the list, but not from the device. */
  function hide(entry: Entry) {
    const now = current(entry);
    if (now) show(entries.filter((other) => other !== now));
  }

  function drop(entry: Entry, isStored = false) {
    hide(entry);
    savedKeys.delete(entryKey(entry));
    void storage.remove(keyOf(entry));
    deleteEntryFile(entry, isStored);
  }

  /** Returns the user's entries of an earlier app run. */
  async function read(userId: string): Promise<Entry[]> {
    const keys = await storage.keys(unsentKey(userId, name, ''));
    const read = await Promise.all(keys.map((key) => storage.getJson(key)));
    const isRestorable = (other: Entry | null) =>
      other?.userId === userId && !callerSentKeys.has(entryKey(other));
    return Promise.all(read.filter(isRestorable).map((other: Entry) => withStoredFile(other)));
  }

  return {
    all: () => entries,
    watch: changes.watch,
    byId: (id: string) => entries.find((other) => other.id === id),
    current,
    add,
    setAside,
    change,
    hide,
    drop,
    read,
    isGone,
    /** Adds the entries of an earlier app run before those created since. */
    restore(earlier: Entry[]) {
      const isReplaced = ({ id }: Entry) => entries.some((other) => other.id === id);
      const missing = earlier.filter((other) => !isReplaced(other));
      for (const other of earlier) if (isReplaced(other) && !current(other)) deleteEntryFile(other);
      for (const entry of missing) savedKeys.add(entryKey(entry));
      show([...missing.sort((a, b) => (a.created_at < b.created_at ? -1 : 1)), ...entries]);
    },
  };
}
