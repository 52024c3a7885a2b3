import { useAuth } from '../../shell/session/useAuth';

/** The days in a row on which the signed-in person used the app. */
export const useStreak = () => useAuth().profile?.current_streak ?? 0;
