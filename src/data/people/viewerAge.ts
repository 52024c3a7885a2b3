import { readOwnProfileRow, recentOwnProfileRow } from '../../core/backend/ownProfileRow';
import { browserStore } from '../../core/store/browserStore';
import { onSignOut } from '../../core/store/userSession';
import { profileAge } from './age';

/** The HTML page reads the age from here, to filter its first events before the app has loaded. */
const SAVED_AGE_KEY = 'zuzez_viewer_age';

type Row = Awaited<ReturnType<typeof readViewerRow>>;

const saveAge = (userId: string, row: Row) =>
  browserStore.set(SAVED_AGE_KEY, `${userId} ${profileAge(row, new Date()) ?? ''}`);

/** Caches the profile row instead of the age, because the app may stay open over an 18th birthday. */
let viewer: { id: string; row: Promise<Row>; read?: Row; askedAt: Date } | null = null;

/**
 * Returns the signed-in user's age and reads the profile only once; null if the age is unknown or the request
 * fails.
 */
export async function loadViewerAge(userId: string | null | undefined): Promise<number | null> {
  if (!userId) {
    viewer = null;
    return null;
  }
  // Simultaneous calls share the request and its failure.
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

/** Returns whether a complete birth date is set; undefined if the request fails. */
export async function hasBirthDate(userId: string) {
  await loadViewerAge(userId);
  return viewer?.id === userId && viewer.read !== undefined ? !!viewer.read?.birth_date : undefined;
}

/** Returns the known age without waiting. Until the profile is loaded, that is the age of the last visit. */
export function viewerAgeSync(userId: string | null, now: Date) {
  if (!userId) return null;
  if (viewer?.id === userId && viewer.read !== undefined) return profileAge(viewer.read, now);
  const [id, age] = browserStore.get(SAVED_AGE_KEY)?.split(' ') ?? [];
  return id === userId && Number(age) ? Number(age) : null;
}

/** Returns whether the age is unknown: for signed-out users and for profiles without a birthday or age. */
export const isViewerAgeUnknown = (userId: string | null) =>
  !userId ||
  (viewer?.id === userId && viewer.read !== undefined && profileAge(viewer.read, viewer.askedAt) === null);

/** Updates the cached profile row, for example after a change on another device. */
export function setViewerProfile(row: NonNullable<Row>) {
  viewer = { id: row.id, row: Promise.resolve(row), read: row, askedAt: new Date() };
  saveAge(row.id, row);
}

export function resetViewerAge() {
  viewer = null;
  browserStore.remove(SAVED_AGE_KEY);
}
onSignOut(resetViewerAge);
