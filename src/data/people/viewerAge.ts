import { readOwnRow, recentOwnRow } from '../../core/backend/ownRow';
import { forgetWithPerson } from '../../core/store/personal';
import { profileAge } from './age';

let viewer: { id: string; age: Promise<number | null>; known?: number | null } | null = null;

/** The signed-in person's age, read once; null when it is not on record or could not be read. */
export async function loadViewerAge(userId: string | null | undefined): Promise<number | null> {
  if (!userId) {
    viewer = null;
    return null;
  }
  if (viewer?.id === userId) return viewer.age;
  const asked = { id: userId, age: readAge(userId) } as NonNullable<typeof viewer>;
  viewer = asked;
  try {
    asked.known = await asked.age;
    return asked.known;
  } catch {
    if (viewer === asked) viewer = null;
    return null;
  }
}

async function readAge(userId: string) {
  const row = await (recentOwnRow(userId) ?? readOwnRow(userId));
  if (row === undefined) throw new Error('not read');
  return profileAge(row);
}

/** The age as far as it is known at this moment. */
export const viewerAgeSync = () => viewer?.known ?? null;

/** Nothing tells how old this person is: a guest, or a profile without a birthday. */
export const isAgeMissing = (userId: string | null) =>
  !userId || (viewer?.id === userId && viewer.known === null);

export function resetViewerAge() {
  viewer = null;
}
forgetWithPerson(resetViewerAge);
