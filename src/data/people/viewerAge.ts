import { readOwnProfileRow, recentOwnProfileRow } from '../../core/backend/ownProfileRow';
import { browserStore } from '../../core/store/browserStore';
import { onSignOut } from '../../core/store/userSession';
import { profileAge } from './age';

/** The last visit's answer: the page before the app shows its first events before anybody can ask. */
const SAVED_AGE_KEY = 'zuzez_viewer_age';

type Row = Awaited<ReturnType<typeof readViewerRow>>;

const saveAge = (userId: string, row: Row) =>
  browserStore.set(SAVED_AGE_KEY, `${userId} ${profileAge(row, new Date()) ?? ''}`);

/** Their row, not their age: an app stays open for days, and somebody turns 18 at midnight. */
let viewer: { id: string; row: Promise<Row>; read?: Row; askedAt: Date } | null = null;

/** The signed-in person's age, their row read once; null when it is not on record or could not be read. */
export async function loadViewerAge(userId: string | null | undefined): Promise<number | null> {
  if (!userId) {
    viewer = null;
    return null;
  }
  // Whoever asks meanwhile gets the same answer, also when none comes.
  if (viewer?.id === userId) return viewer.row.then((read) => profileAge(read, new Date())).catch(() => null);
  const request: NonNullable<typeof viewer> = { id: userId, row: readViewerRow(userId), askedAt: new Date() };
  viewer = request;
  try {
    request.read = await request.row;
    if (viewer === request) saveAge(userId, request.read);
    return profileAge(request.read, new Date());
  } catch {
    if (viewer === request) viewer = null;
    return null;
  }
}

async function readViewerRow(userId: string) {
  const row = await (recentOwnProfileRow(userId) ?? readOwnProfileRow(userId));
  if (row === undefined) throw new Error('not read');
  return row;
}

/** A year alone is none. Undefined when it could not be read. */
export async function hasBirthDate(userId: string) {
  await loadViewerAge(userId);
  return viewer?.id === userId && viewer.read !== undefined ? !!viewer.read?.birth_date : undefined;
}

/** The age as far as it is known at this moment: until it is read, as the last visit read it. */
export function viewerAgeSync(userId: string | null, now: Date) {
  if (!userId) return null;
  if (viewer?.id === userId && viewer.read !== undefined) return profileAge(viewer.read, now);
  const [id, age] = browserStore.get(SAVED_AGE_KEY)?.split(' ') ?? [];
  return id === userId && Number(age) ? Number(age) : null;
}

/** Nothing tells how old this person is: a guest, or a profile without a birthday. */
export const isAgeUnknown = (userId: string | null) =>
  !userId ||
  (viewer?.id === userId && viewer.read !== undefined && profileAge(viewer.read, viewer.askedAt) === null);

/** Their row as it was read anew: they may have said on another device when they were born. */
export function setViewerRow(row: NonNullable<Row>) {
  viewer = { id: row.id, row: Promise.resolve(row), read: row, askedAt: new Date() };
  saveAge(row.id, row);
}

export function resetViewerAge() {
  viewer = null;
  browserStore.remove(SAVED_AGE_KEY);
}
onSignOut(resetViewerAge);
