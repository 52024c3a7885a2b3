import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';

/**
 * Returns a user's Passport stamps, newest first; undefined if the request fails. For other users, the times
 * are omitted.
 */
export const readPassportStamps = (userId: string) =>
  callRead('readPassportStamps', () => backendClient.rpc('passport', { p_user_id: userId }));

export type PassportStamp = NonNullable<Awaited<ReturnType<typeof readPassportStamps>>>[number];
