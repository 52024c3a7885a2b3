import { readOwnRow } from '../../core/backend/ownRow';
import { oneByOne } from '../../core/oneByOne';
import { samePerson } from '../../core/store/personal';
import { tell } from '../../core/tell';
import { thumb } from '../../core/text/thumb';
import { createOutbox } from '../../data/kit/outbox';
import { removeMedia } from '../../data/kit/storeMedia';
import type { Unsent } from '../../data/kit/unsent';
import { UserManager } from '../../data/people/userManager';
import type { OwnProfile, Update } from '../../data/records';
import type { PickedMedia } from '../../device/files/pickMedia';
import { type PictureKind, pickPicture } from '../../shell/pictures/pickPicture';
import { fetchPicture } from '../../ui/media/fetchPicture';

/** A picture that the person chose and their profile doesn't hold yet; without a file, the one it holds goes. */
export type OwnPicture = Unsent<{ kind: PictureKind }>;

/** What its place shows meanwhile. */
export const shownAs = (picture: OwnPicture | undefined, url: string | null | undefined) =>
  picture && !picture.isLost ? picture.localUri : url;

type Row = NonNullable<Awaited<ReturnType<typeof readOwnRow>>>;
type StoreProfile = (changes: Update<'profiles'>) => Promise<Partial<OwnProfile> | null>;

const PATIENCE_MS = 5000;
const COLUMNS = { avatar: 'avatar_url', cover: 'cover_url' } as const;
const STORED = {
  avatar: ['Profile picture updated!', 'Profile picture removed'],
  cover: ['Cover updated!', 'Cover removed'],
  gallery: ['Added to gallery!', ''],
};

/** For changes of the row: a list in it is read before it is written. */
const inTurn = oneByOne();

/** The page shows at once what it stores itself; without it the profile hears of the change. */
let storeOnPage: StoreProfile | null = null;
async function store(userId: string, changes: Update<'profiles'>) {
  const stored = storeOnPage ? storeOnPage(changes) : UserManager.updateProfile(userId, changes);
  if (!(await stored)) throw new Error('Please try again');
}

const shows = (row: Pick<Row, 'avatar_url' | 'cover_url' | 'profile_gallery'>, url: string) =>
  [row.avatar_url, row.cover_url, ...row.profile_gallery].includes(url);

async function storeInRow({ userId, kind, url }: OwnPicture): Promise<Row> {
  const row = await readOwnRow(userId);
  if (!row) throw new Error('Please try again');
  if (kind === 'gallery') {
    // The answer to an earlier try may have been lost on its way.
    if (url && !row.profile_gallery.includes(url))
      await store(userId, { profile_gallery: [...row.profile_gallery, url] });
    return row;
  }
  const former = row[COLUMNS[kind]];
  const changes = { [COLUMNS[kind]]: url ?? null };
  await store(userId, changes);
  if (former && !shows({ ...row, ...changes }, former)) void removeMedia(former);
  return row;
}

/** The one on this device stands in its place until the stored one is here: nobody sees an empty frame. */
async function untilShown({ kind, url }: OwnPicture) {
  if (kind === 'gallery' || !url) return;
  const shown = kind === 'avatar' ? thumb.avatarLg(url) : thumb.cover(url);
  const patience = new Promise((resolve) => setTimeout(resolve, PATIENCE_MS));
  await Promise.race([fetchPicture(shown).catch(() => {}), patience]);
}

const outbox = createOutbox<{ kind: PictureKind }, Row>({
  name: 'picture',
  media: ({ kind }) => (kind === 'gallery' ? 'profile' : kind),
  async deliver(picture) {
    const row = await inTurn(() => storeInRow(picture));
    await untilShown(picture);
    return row;
  },
  async find({ userId, kind, url }) {
    const row = await readOwnRow(userId);
    if (!row) return row;
    const isThere =
      kind === 'gallery' ? !!url && row.profile_gallery.includes(url) : row[COLUMNS[kind]] === (url ?? null);
    return isThere ? row : null;
  },
});
outbox.onStored((_, { kind, url }) => tell(STORED[kind][url ? 0 : 1], 'success'));

async function takeOut(userId: string, url: string) {
  const row = await readOwnRow(userId);
  if (!row) return false;
  await store(userId, { profile_gallery: row.profile_gallery.filter((one) => one !== url) });
  // What only the gallery showed goes too; other files may stand elsewhere.
  if (/\/profile(\.full)?\.\w+$/.test(url)) void removeMedia(url);
  return true;
}

/** There is one face and one cover: the new choice takes the place of the one before. */
const placeOf = (kind: PictureKind) => (kind === 'gallery' ? {} : { id: kind });

export const ownPictures = {
  ...outbox,

  /** Answers its own end. */
  storeWith(storeProfile: StoreProfile) {
    storeOnPage = storeProfile;
    return () => {
      storeOnPage = null;
    };
  },

  /** Lets the person choose one, which is shown at once; nothing happens when they think better of it. */
  async pick(kind: PictureKind, userId: string) {
    const isSame = samePerson();
    const media = await pickPicture(kind);
    if (media && isSame()) ownPictures.add(kind, userId, media);
  },
  add(kind: PictureKind, userId: string, media: PickedMedia) {
    const isVideo = media.type === 'video' || !!media.mimeType?.startsWith('video/');
    outbox.post(userId, { kind, ...placeOf(kind) }, { ...media, type: isVideo ? 'video' : 'image' });
  },
  /** The face or the cover goes, with its file. */
  clear: (kind: 'avatar' | 'cover', userId: string) => void outbox.post(userId, { kind, ...placeOf(kind) }),

  /** Out of the gallery, with its file; false when it is still there. */
  remove: (userId: string, url: string): Promise<boolean> =>
    inTurn(() => takeOut(userId, url)).catch(() => false),
};
