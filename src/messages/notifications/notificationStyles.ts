export interface NotificationTypeStyle {
  icon: string;
  color: string;
  opens: 'event' | 'person' | 'crew' | 'bookings' | 'console' | null;
  /** Adds "tap to view" below the text. */
  hasChevron?: boolean;
  /** Maximum lines of text, for messages that must not be cut off. */
  maxLines?: number;
}

const VIBE_STYLE = { icon: 'zap', color: '#f97316' };

export const NOTIFICATION_TYPE_STYLES: Readonly<Record<string, NotificationTypeStyle>> = {
  vibe: { icon: 'zap', color: '#f97316', opens: 'event', hasChevron: true },
  rsvp: { icon: 'check-circle', color: '#10b981', opens: 'event', hasChevron: true },
  checkin: { ...VIBE_STYLE, opens: 'event' },
  echo: { icon: 'message-circle', color: '#8b5cf6', opens: 'event', hasChevron: true },
  comment: { icon: 'message-square', color: '#3b82f6', opens: 'event' },
  rating: { icon: 'award', color: '#ec4899', opens: 'event', hasChevron: true },
  event_day: { icon: 'calendar', color: '#10b981', opens: 'event', hasChevron: true },
  event_changed: { icon: 'calendar', color: '#f59e0b', opens: 'event', hasChevron: true, maxLines: 5 },
  event_cancelled: { ...VIBE_STYLE, opens: 'event', maxLines: 5 },
  event_back: { ...VIBE_STYLE, opens: 'event', maxLines: 5 },
  event_update: { icon: 'radio', color: '#06b6d4', opens: 'event', hasChevron: true, maxLines: 5 },
  sport_goal: { icon: 'target', color: '#10b981', opens: 'event', hasChevron: true },
  sport_result: { icon: 'flag', color: '#3b82f6', opens: 'event', hasChevron: true },
  sport_fixture: { icon: 'calendar', color: '#8b5cf6', opens: 'event', hasChevron: true },
  now_playing: { icon: 'music', color: '#ec4899', opens: 'event', hasChevron: true },
  lineup_change: { icon: 'alert-circle', color: '#f59e0b', opens: 'event', hasChevron: true },
  session_starting: { icon: 'play-circle', color: '#06b6d4', opens: 'event', hasChevron: true },
  follow: { icon: 'user-plus', color: '#06b6d4', opens: 'person', hasChevron: true },
  profile_view: { icon: 'eye', color: '#a78bfa', opens: 'person', hasChevron: true },
  message: { ...VIBE_STYLE, opens: 'person' },
  missed_digest: { icon: 'compass', color: '#8b5cf6', opens: null },
  booking: { icon: 'truck', color: '#10b981', opens: 'bookings', hasChevron: true },
  booked: { icon: 'truck', color: '#3b82f6', opens: 'bookings', hasChevron: true },
  disputed: { icon: 'alert-triangle', color: '#f59e0b', opens: 'bookings', hasChevron: true, maxLines: 4 },
  settled: { icon: 'check-circle', color: '#3b82f6', opens: 'bookings', hasChevron: true, maxLines: 4 },
  booking_doubt: { icon: 'truck', color: '#f59e0b', opens: 'bookings', hasChevron: true, maxLines: 5 },
  gig_taken: { icon: 'briefcase', color: '#10b981', opens: 'person', hasChevron: true, maxLines: 5 },
  took_gig: { icon: 'briefcase', color: '#3b82f6', opens: 'person', hasChevron: true, maxLines: 30 },
  gig_off: { icon: 'briefcase', color: '#f59e0b', opens: null, maxLines: 5 },
  gig_doubt: { icon: 'briefcase', color: '#f59e0b', opens: null, maxLines: 5 },
  mission_down: { icon: 'target', color: '#ef4444', opens: null, maxLines: 5 },
  moderation_case: { icon: 'shield', color: '#ef4444', opens: 'console', hasChevron: true },
  lift_seat: { icon: 'navigation', color: '#10b981', opens: 'event', hasChevron: true, maxLines: 5 },
  lift_off: { icon: 'navigation', color: '#ef4444', opens: 'event', hasChevron: true, maxLines: 5 },
  lift_doubt: { icon: 'navigation', color: '#f59e0b', opens: 'event', hasChevron: true, maxLines: 5 },
  lift_beside: { icon: 'navigation', color: '#f59e0b', opens: 'event', hasChevron: true, maxLines: 5 },
  team_gap: { icon: 'users', color: '#f59e0b', opens: 'event', hasChevron: true, maxLines: 5 },
  event_held: { icon: 'eye-off', color: '#f59e0b', opens: 'event', hasChevron: true, maxLines: 5 },
  set_changed: { icon: 'clock', color: '#f59e0b', opens: 'event', hasChevron: true, maxLines: 5 },
  act_off: { icon: 'users', color: '#f59e0b', opens: 'event', hasChevron: true, maxLines: 5 },
  gift: { icon: 'gift', color: '#ec4899', opens: 'event', hasChevron: true },
  crew_invite: { icon: 'users', color: '#7c3aed', opens: 'crew', hasChevron: true },
  royal: { icon: 'star', color: '#f59e0b', opens: null },
};

export const notificationStyleOf = (type: string): Omit<NotificationTypeStyle, 'opens'> =>
  Object.hasOwn(NOTIFICATION_TYPE_STYLES, type)
    ? NOTIFICATION_TYPE_STYLES[type]
    : { ...VIBE_STYLE, maxLines: 5 };
