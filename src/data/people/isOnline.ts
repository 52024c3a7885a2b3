interface OnlineStatus {
  is_online?: boolean | null;
  last_seen?: string | null;
}

const MINUTE_MS = 60_000;

/**
 * Returns whether a user is shown as online: for 10 minutes after the last activity, or for 5 minutes if
 * `is_online` is false.
 */
export function isOnline(profile: OnlineStatus | null | undefined, now: Date): boolean {
  if (!profile) return false;
  const { is_online, last_seen } = profile;
  if (!last_seen) return is_online === true;
  const age = now.getTime() - new Date(last_seen).getTime();
  return is_online === true ? !(age > 10 * MINUTE_MS) : age <= 5 * MINUTE_MS;
}
