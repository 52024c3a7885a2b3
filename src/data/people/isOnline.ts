interface OnlineStatus {
  is_online?: boolean | null;
  last_seen?: string | null;
}

const MINUTE_MS = 60_000;

/**
 * Returns whether a user counts as online: until 10 minutes after the last activity if flagged online, else
 * for 5 minutes.
 */
export function isOnline(profile: OnlineStatus | null | undefined, now: Date): boolean {
  if (!profile) return false;
  const { is_online, last_seen } = profile;
  if (!last_seen) return is_online === true;
  const age = now.getTime() - new Date(last_seen).getTime();
  return is_online === true ? !(age > 10 * MINUTE_MS) : age <= 5 * MINUTE_MS;
}
