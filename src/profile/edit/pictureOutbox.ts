import { readOwnProfileRow } from '../../core/backend/ownProfileRow';
import { createTaskQueue } from '../../core/createTaskQueue';
import { createSessionGuard } from '../../core/store/userSession';
import { thumb } from '../../core/text/thumb';
import { showToast } from '../../core/toast';
import { createOutbox } from '../../data/kit/outbox';
import { removeMedia } from '../../data/kit/storeMedia';
import type { UnsentEntry } from '../../data/kit/unsentStore';
import { UserManager } from '../../data/people/userManager';
import type { OwnProfile, Update } from '../../data/records';
import type { PickedMedia } from '../../device/files/pickMedia';
import { type PictureKind, pickPicture } from '../../shell/pictures/pickPicture';
import { prefetchImage } from '../../ui/media/prefetchImage';

/** A picture that isn't stored in the profile yet. Without a file it removes the current one. */
export type UnsentPicture = UnsentEntry<{ kind: PictureKind }>;

/** Returns the local file while the upload is pending, else the stored URL. */
export const pictureUrlOf = (picture: UnsentPicture | undefined, url: string | null | undefined) =>
  picture && !picture.isLost ? picture.localUri : url;

type Row = NonNullable<Awaited<ReturnType<typeof readOwnProfileRow>>>;
type StoreProfile = (changes: Update<'profiles'>) => Promise<Partial<OwnProfile> | null>;

const PREFETCH_TIMEOUT_MS = 5000;
const COLUMN_BY_KIND = { avatar: 'avatar_url', cover: 'cover_url' } as const;
const STORED_TEXTS = {
  avatar: ['Profile picture updated!', 'Profile picture removed'],
  cover: ['Cover updated!', 'Cover removed'],
  gallery: ['Added to gallery!', ''],
};

/** Serializes profile updates: the gallery is read before it is written. */
const runInQueue = createTaskQueue();

/** Set by the open profile page, which then shows the change at once. */
let storeFromPage: StoreProfile | null = null;
async function saveProfileChanges(userId: string, changes: Update<'profiles'>) {
  const isStored = storeFromPage ? storeFromPage(changes) : UserManager.updateProfile(userId, changes);
  if (!(await isStored)) throw new Error('Please try again');
}

const usesPicture = (row: Pick<Row, 'avatar_url' | 'cover_url' | 'profile_gallery'>, url: string) =>
  [row.avatar_url, row.cover_url, ...row.profile_gallery].includes(url);

async function storePicture({ userId, kind, url }: UnsentPicture): Promise<Row> {
  const row = await readOwnProfileRow(userId);
  if (!row) throw new Error('Please try again');
  if (kind === 'gallery') {
    // An earlier attempt may have succeeded although its response was lost.
    if (url && !row.profile_gallery.includes(url))
      await saveProfileChanges(userId, { profile_gallery: [...row.profile_gallery, url] });
    return row;
  }
  const previousUrl = row[COLUMN_BY_KIND[kind]];
  const changes = { [COLUMN_BY_KIND[kind]]: url ?? null };
  await saveProfileChanges(userId, changes);
  if (previousUrl && !usesPicture({ ...row, ...changes }, previousUrl)) void removeMedia(previousUrl);
  return row;
}

/** Keeps the local file visible until the uploaded one is cached, to avoid an empty frame. */
async function waitForPrefetch({ kind, url }: UnsentPicture) {
  if (kind === 'gallery' || !url) return;
  const imageUrl = kind === 'avatar' ? thumb.avatarLg(url) : thumb.cover(url);
  const timeout = new Promise((resolve) => setTimeout(resolve, PREFETCH_TIMEOUT_MS));
  await Promise.race([prefetchImage(imageUrl).catch(() => {}), timeout]);
}

const outbox = createOutbox<{ kind: PictureKind }, Row>({
  name: 'picture',
  media: ({ kind }) => (kind === 'gallery' ? 'profile' : kind),
  async deliver(picture) {
    const row = await runInQueue(() => storePicture(picture));
    await waitForPrefetch(picture);
    return row;
  },
  async find({ userId, kind, url }) {
    const row = await readOwnProfileRow(userId);
    if (!row) return row;
    const isThere =
      kind === 'gallery'
        ? !!url && row.profile_gallery.includes(url)
        : row[COLUMN_BY_KIND[kind]] === (url ?? null);
    return isThere ? row : null;
  },
});
outbox.onStored((_, { kind, url }) => showToast(STORED_TEXTS[kind][url ? 0 : 1], 'success'));

async function removeFromGallery(userId: string, url: string) {
  const row = await readOwnProfileRow(userId);
  if (!row) return false;
  await saveProfileChanges(userId, {
    profile_gallery: row.profile_gallery.filter((storedUrl) => storedUrl !== url),
  });
  // Delete files that only the gallery used; others may be part of an event.
  if (/\/profile(\.full)?\.\w+$/.test(url)) void removeMedia(url);
  return true;
}

/** Profile picture and cover use a fixed id, so that a new choice replaces the pending one. */
const entryIdOf = (kind: PictureKind) => (kind === 'gallery' ? {} : { id: kind });

export const pictureOutbox = {
  ...outbox,

  /** Registers the open page's update function; returns an unregister function. */
  storeWith(storeProfile: StoreProfile) {
    storeFromPage = storeProfile;
    return () => {
      storeFromPage = null;
    };
  },

  /** Opens the picker and shows the selected file at once. */
  async pick(kind: PictureKind, userId: string) {
    const isSame = createSessionGuard();
    const media = await pickPicture(kind);
    if (media && isSame()) pictureOutbox.add(kind, userId, media);
  },
  add(kind: PictureKind, userId: string, media: PickedMedia) {
    const isVideo = media.type === 'video' || !!media.mimeType?.startsWith('video/');
    outbox.post(userId, { kind, ...entryIdOf(kind) }, { ...media, type: isVideo ? 'video' : 'image' });
  },
  /** Removes the picture or cover and its file. */
  clear: (kind: 'avatar' | 'cover', userId: string) => void outbox.post(userId, { kind, ...entryIdOf(kind) }),

  /** Removes a file from the gallery; returns false if that failed. */
  remove: (userId: string, url: string): Promise<boolean> =>
    runInQueue(() => removeFromGallery(userId, url)).catch(() => false),
};
