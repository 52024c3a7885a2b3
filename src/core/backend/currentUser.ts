import { getStoredSession } from './ownSession';

/** Returns the signed-in user's id, or null. Reads the stored session without a request. */
export const currentUserId = async (): Promise<string | null> => (await getStoredSession())?.user.id ?? null;
