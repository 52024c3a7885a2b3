import { createSignal } from '../../core/signal';
import { storage } from '../../core/store/storage';
import { onSignOut } from '../../core/store/userSession';
import { findUnsentFile, removeUnsentFile, saveUnsentFile } from '../../device/files/unsentFiles';
import type { PickedFile } from './storeMedia';
import { unsentKey } from './unsentKey';

interface UnsentFields {
  /** Also the id of what gets stored: a second try stores nothing twice. */
  id: string;
  userId: string;
  /** Entries leave in the order of writing. */
  created_at: string;
  sending: 'waiting' | 'failed';
  /** When the person asked for another try. */
  asked_at?: string;
  /** Why it failed, in words for the user. */
  reason?: string;
  /** The photo or video it carries, on this device. */
  localUri?: string;
  file?: Omit<PickedFile, 'uri'>;
  /** Where its file is stored already. */
  url?: string;
  /** How much of the file has left, from 0 to 1. */
  part?: number;
  /** How large the file is as it leaves; missing while it is made ready. */
  bytes?: number;
  /** The device has lost the file before it was stored: only picking it again helps. */
  isLost?: boolean;
}

/** An entry of an outbox: its own fields, and how far it is. */
export type Unsent<T = object> = T & UnsentFields;

/** Of one writing: the same id may be written anew. */
const entryKey = ({ userId, id, created_at }: UnsentFields) => `${userId}:${id}:${created_at}`;
const lostFileText = ({ file }: UnsentFields) =>
  `This ${file?.type === 'video' ? 'video' : 'photo'} is no longer here. Pick it again.`;

/** With its file, or without when the device has lost it: then it can't be sent, and says so. */
async function withStoredFile<T extends UnsentFields>(entry: T): Promise<T> {
  if (!entry.localUri) return entry;
  const uri = (await findUnsentFile(entryKey(entry), entry.localUri).catch(() => null)) ?? entry.url;
  if (uri) return { ...entry, localUri: uri };
  return { ...entry, localUri: undefined, isLost: true, sending: 'failed', reason: lostFileText(entry) };
}

function deleteEntryFile(entry: UnsentFields, isStored = false) {
  // Photos are shown on from here, and are small.
  const storedUri = isStored && entry.file?.type === 'video' ? entry.localUri : undefined;
  if (entry.localUri) void removeUnsentFile(entryKey(entry), storedUri).catch(() => {});
}

/** What one person has made of a kind and not sent yet: shown here, and kept on the device under their id. */
export function createUnsentStore<T extends object>(name: string) {
  type Entry = Unsent<T>;
  let entries: readonly Entry[] = [];
  const changes = createSignal();
  /** What the device holds for sure. */
  const savedKeys = new Set<string>();
  /** What leaves another way in this run of the app. */
  const aside = new Set<string>();
  const keyOf = ({ userId, id }: UnsentFields) => unsentKey(userId, name, id);

  function show(next: readonly Entry[]) {
    entries = next;
    changes.emit();
  }
  /** The entry as it is now; nothing once it is gone, or written anew under the same id. */
  const current = ({ id, created_at }: UnsentFields) =>
    entries.find((other) => other.id === id && other.created_at === created_at);

  onSignOut(() => {
    savedKeys.clear();
    aside.clear();
    show([]);
  });

  /** Answers the entry with the changes; nothing when it is gone. */
  function change(entry: Entry, changes: Partial<UnsentFields>): Entry | undefined {
    const now = current(entry);
    if (!now) return;
    const next = { ...now, part: undefined, ...changes };
    show(entries.map((other) => (other === now ? next : other)));
    if (changes.part === undefined) void saveEntry(next);
    return next;
  }
  /** Whether another tab has sent it, taken it back or written it anew. */
  async function isGone(entry: Entry) {
    if (!savedKeys.has(entryKey(entry))) return false;
    const there = await storage.getJson<Entry>(keyOf(entry));
    return !there || there.created_at > entry.created_at;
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
    // It may have left sooner than the device had kept its file.
    if (!current(entry)) deleteEntryFile(entry);
  }

  /** Keeps what leaves another way, for an app that ends meanwhile. Answers how to let it go. */
  function setAside(entry: Entry) {
    const key = keyOf(entry);
    aside.add(entryKey(entry));
    const keeping = storage.setJson(key, entry);
    return async () => {
      await keeping;
      // Something newer may stand in its place.
      if ((await storage.getJson<Entry>(key))?.created_at === entry.created_at) await storage.remove(key);
    };
  }

  /** It stays on the device. */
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

  /** What the person left here in an earlier run of the app. */
  async function read(userId: string): Promise<Entry[]> {
    const keys = await storage.keys(unsentKey(userId, name, ''));
    const read = await Promise.all(keys.map((key) => storage.getJson(key)));
    const isLeft = (other: Entry | null) => other?.userId === userId && !aside.has(entryKey(other));
    return Promise.all(read.filter(isLeft).map((other: Entry) => withStoredFile(other)));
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
    /** Earlier entries stand before what was written since. */
    restore(earlier: Entry[]) {
      const isReplaced = ({ id }: Entry) => entries.some((other) => other.id === id);
      const missing = earlier.filter((other) => !isReplaced(other));
      for (const other of earlier) if (isReplaced(other) && !current(other)) deleteEntryFile(other);
      for (const entry of missing) savedKeys.add(entryKey(entry));
      show([...missing.sort((a, b) => (a.created_at < b.created_at ? -1 : 1)), ...entries]);
    },
  };
}
