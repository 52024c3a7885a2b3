import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';

/** What somebody's Passport holds, the newest first; undefined when it could not be read. Others' comes without hours. */
export const readPassportStamps = (userId: string) =>
  callRead('readStamps', () => backendClient.rpc('passport', { p_user_id: userId }));

export type PassportStamp = NonNullable<Awaited<ReturnType<typeof readPassportStamps>>>[number];
