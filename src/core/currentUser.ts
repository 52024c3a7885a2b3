import { backendClient } from './backendClient';

/** The signed-in user's id, or null; asks the session on this device only. */
export async function currentUserId(): Promise<string | null> {
  try {
    const { data } = await backendClient.auth.getSession();
    return data.session?.user.id ?? null;
  } catch {
    return null;
  }
}
