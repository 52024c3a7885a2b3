import { getStoredSession } from './ownSession';

/** The signed-in user's id, or null; asks the sign-in on this device only. */
export const currentUserId = async (): Promise<string | null> => (await getStoredSession())?.user.id ?? null;
