/**
 * Types that may interrupt the user at night. Must match `app.can_make_sound` in the database, which decides
 * for push notifications and also considers the event's date.
 */
const HIGH_PRIORITY_TYPES = new Set([
  'message',
  'event_day',
  'event_changed',
  'event_cancelled',
  'event_back',
  'event_update',
  'session_starting',
  'crew_out',
  'waitlist',
  'lift_seat',
  'lift_off',
  'lift_doubt',
  'lift_beside',
  'event_role',
  'role_over',
  'team_gap',
  'event_held',
  'set_changed',
  'act_off',
  'sport_goal',
  'sport_result',
  'now_playing',
]);
const LOW_PRIORITY_TYPES = new Set(['profile_view', 'view', 'reel_view']);

/** Local hours; by default from 22 to 8. */
export interface QuietHours {
  quietEnabled?: boolean;
  quietStart?: number;
  quietEnd?: number;
}

export function notificationPriority(type: string | null | undefined): 'high' | 'normal' | 'low' {
  if (HIGH_PRIORITY_TYPES.has(type ?? '')) return 'high';
  return LOW_PRIORITY_TYPES.has(type ?? '') ? 'low' : 'normal';
}

const hourOr = (value: number | undefined, usual: number) => (Number.isFinite(value) ? value! : usual);

export function isQuietHours(now = new Date(), settings: QuietHours = {}): boolean {
  if (settings.quietEnabled === false) return false;
  const start = hourOr(settings.quietStart, 22);
  const end = hourOr(settings.quietEnd, 8);
  const hour = now.getHours();
  return start < end ? hour >= start && hour < end : hour >= start || hour < end;
}

/** Returns whether a notification of this type may interrupt the user now. */
export function shouldInterrupt(
  type: string | null | undefined,
  now = new Date(),
  settings: QuietHours = {},
): boolean {
  const priority = notificationPriority(type);
  return priority !== 'low' && (priority === 'high' || !isQuietHours(now, settings));
}
