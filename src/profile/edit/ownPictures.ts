import { useSyncExternalStore } from 'react';
import { readOwnRow } from '../../core/backend/ownRow';
import { forgetWithPerson, samePerson } from '../../core/store/personal';
import { storage } from '../../core/store/storage';
import { tell } from '../../core/tell';
import { newId, secretText } from '../../core/text/ids';
import { messageOf } from '../../core/text/mask';
import { storageExtension } from '../../core/text/mediaTypes';
import { thumb } from '../../core/text/thumb';
import type { OwnProfile, Update } from '../../data/records';
import { forgetFile, keepFile, keptFile } from '../../device/keptFiles';
import { watchConnection } from '../../device/networkState';
import type { PickedMedia } from '../../device/pickMedia';
import { removeFromStorage, uploadToStorage } from '../../device/uploadToStorage';
import { type PictureKind, pickPicture } from '../../shell/pictures/pickPicture';
import { fetchPicture } from '../../ui/media/fetchPicture';

/** A picture that the person chose and their profile doesn't hold yet. */
export interface OwnPicture {
  id: string;
  userId: string;
  kind: PictureKind;
  /** On this device. */
  uri: string;
  isVideo: boolean;
  mimeType?: string;
  name?: string;
  state: 'waiting' | 'failed';
  /** Why it failed. */
  reason?: string;
  /** Where its file is stored already. */
  url?: string;
}

type StoreProfile = (changes: Update<'profiles'>) => Promise<Partial<OwnProfile> | null>;

const PATIENCE_MS = 5000;
const NO_CONNECTION = 'No connection';
const GONE = 'This picture is no longer here. Pick it again.';
const PLACES = {
  avatar: { bucket: 'avatars', stored: 'Profile picture updated!' },
  cover: { bucket: 'avatars', stored: 'Cover updated!' },
  gallery: { bucket: 'event-media', stored: 'Added to gallery!' },
} as const;

let pictures: readonly OwnPicture[] = [];
let owner: string | null = null;
let storeProfile: StoreProfile = async () => null;
let isConnected = true;
/** Files of a kind go one after the other, and so do changes of the row: a long video keeps no face waiting. */
const lines: Partial<Record<PictureKind | 'row', Promise<unknown>>> = {};
/** What is being sent, by picture. */
const underway = new Map<string, AbortController>();
const watchers = new Set<() => void>();

const keyOf = ({ userId, id }: OwnPicture) => `own_picture:${userId}:${id}`;
const isHeld = (id: string) => pictures.some((one) => one.id === id);

function show(next: readonly OwnPicture[]) {
  pictures = next;
  for (const watcher of watchers) watcher();
}

function put(picture: OwnPicture) {
  show(
    isHeld(picture.id)
      ? pictures.map((one) => (one.id === picture.id ? picture : one))
      : [...pictures, picture],
  );
  void storage.setJson(keyOf(picture), picture);
}

function drop(picture: OwnPicture) {
  underway.get(picture.id)?.abort();
  show(pictures.filter(({ id }) => id !== picture.id));
  void storage.remove(keyOf(picture));
  void forgetFile(picture.id).catch(() => {});
}

forgetWithPerson(() => {
  owner = null;
  for (const sending of underway.values()) sending.abort();
  show([]);
});

async function storeFile({ userId, kind, uri, isVideo, mimeType, name }: OwnPicture, signal: AbortSignal) {
  const ending = storageExtension(mimeType ?? (isVideo ? 'video/mp4' : null), name ?? '');
  // Nobody guesses the address of a picture that is not shown yet.
  const path = `${userId}/${kind}_${Date.now()}_${secretText(8)}.${ending}`;
  return uploadToStorage(uri, PLACES[kind].bucket, path, { mimeType, signal });
}

async function storeInRow({ userId, kind }: OwnPicture, url: string) {
  if (kind !== 'gallery') return storeProfile(kind === 'avatar' ? { avatar_url: url } : { cover_url: url });
  // As it is now: another device may have added to it.
  const row = await readOwnRow(userId);
  if (!row) return null;
  // The answer to an earlier try may have been lost on its way.
  const others = row.profile_gallery.filter((one) => one !== url);
  return storeProfile({ profile_gallery: [...others, url] });
}

/** The one on this device stands in its place until the stored one is here: nobody sees an empty frame. */
async function untilShown({ kind }: OwnPicture, url: string) {
  if (kind === 'gallery') return;
  const shown = kind === 'avatar' ? thumb.avatarLg(url) : thumb.cover(url);
  const patience = new Promise((resolve) => setTimeout(resolve, PATIENCE_MS));
  await Promise.race([fetchPicture(shown).catch(() => {}), patience]);
}

async function send({ id }: OwnPicture) {
  const isSame = samePerson();
  const held = () => (isSame() ? pictures.find((one) => one.id === id) : undefined);
  const picture = held();
  if (picture?.state !== 'waiting') return;
  const sending = new AbortController();
  underway.set(id, sending);
  try {
    const url = picture.url ?? (await storeFile(picture, sending.signal));
    if (!held()) return;
    put({ ...picture, url });
    if (!(await inLine('row', () => storeInRow(picture, url)))) throw new Error('Please try again');
    await untilShown(picture, url);
    if (!isSame()) return;
    drop(picture);
    tell(PLACES[picture.kind].stored, 'success');
  } catch (error) {
    const now = held();
    const message = messageOf(error);
    const reason = !isConnected || /network/i.test(message) ? NO_CONNECTION : message;
    if (now) put({ ...now, state: 'failed', reason });
  } finally {
    underway.delete(id);
  }
}

async function takeOut(userId: string, url: string) {
  const row = await readOwnRow(userId);
  const rest = row?.profile_gallery.filter((one) => one !== url);
  if (!rest || !(await storeProfile({ profile_gallery: rest }))) return false;
  // What only the gallery showed goes too; other files may stand elsewhere.
  if (url.includes(`/${userId}/gallery_`)) void removeFromStorage(url);
  return true;
}

function inLine<T>(name: keyof typeof lines, run: () => Promise<T>): Promise<T> {
  const turn = (lines[name] ?? Promise.resolve()).then(run);
  lines[name] = turn.catch(() => {});
  return turn;
}

function start(picture: OwnPicture) {
  put({ ...picture, state: 'waiting', reason: undefined });
  void inLine(picture.kind, () => send(picture));
}

/** What only wanted a connection goes out by itself once there is one. */
const goOn = () => pictures.filter(({ reason }) => reason === NO_CONNECTION).forEach(start);

watchConnection((connected) => {
  if (connected && !isConnected) goOn();
  isConnected = connected;
});

async function readKept(userId: string) {
  const isSame = samePerson();
  const keys = await storage.keys(`own_picture:${userId}:`);
  const read = await Promise.all(keys.map((key) => storage.getJson<OwnPicture>(key)));
  for (const picture of read) {
    if (picture?.userId !== userId || isHeld(picture.id)) continue;
    const uri = await keptFile(picture.id, picture.uri).catch(() => null);
    if (!isSame()) return;
    if (uri) start({ ...picture, uri });
    else put({ ...picture, state: 'failed', reason: GONE });
  }
}

export const ownPictures = {
  /** Goes on with what waits on this device for the person. */
  open(userId: string, store: StoreProfile) {
    storeProfile = store;
    if (owner === userId) return goOn();
    owner = userId;
    void readKept(userId);
  },

  /** Shown at once, and stored behind. */
  add(kind: PictureKind, userId: string, { uri, type, mimeType, name }: PickedMedia) {
    const isVideo = type === 'video' || !!mimeType?.startsWith('video/');
    // There is one face and one cover: the new choice ends the one before.
    if (kind !== 'gallery') pictures.filter((one) => one.kind === kind).forEach(drop);
    const id = newId();
    void keepFile(id, uri).catch(() => {});
    start({ id, userId, kind, uri, isVideo, mimeType, name, state: 'waiting' });
  },

  /** Lets the person choose one; nothing happens when they think better of it. */
  async pick(kind: PictureKind, userId: string) {
    const isSame = samePerson();
    const media = await pickPicture(kind);
    if (media && isSame()) ownPictures.add(kind, userId, media);
  },

  /** Out of the gallery, with its file; false when it is still there. */
  remove(userId: string, url: string): Promise<boolean> {
    return inLine('row', () => takeOut(userId, url)).catch(() => false);
  },

  retry: (picture: OwnPicture) => start(picture),
  /** The profile stays as it was. */
  giveUp: drop,
};

const watch = (watcher: () => void) => {
  watchers.add(watcher);
  return () => void watchers.delete(watcher);
};
const now = () => pictures;

/** What is on its way, in the order in which it was chosen. */
export const useOwnPictures = () => useSyncExternalStore(watch, now, now);
