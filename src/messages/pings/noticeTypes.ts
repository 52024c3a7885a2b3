/**
 * Maps each kind of notice to an icon, a colour and the sort of page it belongs to, with the look
 * and the destination kept in one entry per kind. Code that draws a row goes through styleOf,
 * which copes with kinds the table doesn't list. Its return type hides the destination, so code
 * that handles a tap has to read the table itself and decide what an unlisted kind does.
 */
export interface NoticeType {
  /**
   * A plain string, so the compiler won't notice a misspelt icon name.
   */
  icon: string;
  /**
   * A fixed hex value, the same whatever theme is active.
   */
  color: string;
  /**
   * Null means that there is nowhere to go; no entry with null sets hint, because hint promises a
   * destination.
   */
  leadsTo: 'event' | 'person' | 'crew' | 'bookings' | null;
  /** Says that a tap leads somewhere. */
  hint?: boolean;
  /** How much of its text a row shows, when two lines would cut off what somebody has to know. */
  lines?: number;
}

/**
 * Spread into several entries and into the fallback of styleOf, so a change here recolours all of
 * them at once. The vibe entry spells out the same values itself and would not follow.
 */
const VIBE = { icon: 'zap', color: '#f97316' };

/** How each kind of notice looks, and what a tap on it opens. */
export const NOTIFICATION_TYPE_STYLES: Readonly<Record<string, NoticeType>> = {
  vibe: { icon: 'zap', color: '#f97316', leadsTo: 'event', hint: true },
  rsvp: { icon: 'check-circle', color: '#10b981', leadsTo: 'event', hint: true },
  checkin: { ...VIBE, leadsTo: 'event' },
  echo: { icon: 'message-circle', color: '#8b5cf6', leadsTo: 'event', hint: true },
  comment: { icon: 'message-square', color: '#3b82f6', leadsTo: 'event' },
  rating: { icon: 'award', color: '#ec4899', leadsTo: 'event', hint: true },
  event_day: { icon: 'calendar', color: '#10b981', leadsTo: 'event', hint: true },
  event_changed: { icon: 'calendar', color: '#f59e0b', leadsTo: 'event', hint: true, lines: 5 },
  event_cancelled: { ...VIBE, leadsTo: 'event', lines: 5 },
  event_back: { ...VIBE, leadsTo: 'event', lines: 5 },
  event_update: { icon: 'radio', color: '#06b6d4', leadsTo: 'event', hint: true, lines: 5 },
  sport_goal: { icon: 'target', color: '#10b981', leadsTo: 'event', hint: true },
  sport_result: { icon: 'flag', color: '#3b82f6', leadsTo: 'event', hint: true },
  sport_fixture: { icon: 'calendar', color: '#8b5cf6', leadsTo: 'event', hint: true },
  now_playing: { icon: 'music', color: '#ec4899', leadsTo: 'event', hint: true },
  lineup_change: { icon: 'alert-circle', color: '#f59e0b', leadsTo: 'event', hint: true },
  session_starting: { icon: 'play-circle', color: '#06b6d4', leadsTo: 'event', hint: true },
  follow: { icon: 'user-plus', color: '#06b6d4', leadsTo: 'person', hint: true },
  profile_view: { icon: 'eye', color: '#a78bfa', leadsTo: 'person', hint: true },
  message: { ...VIBE, leadsTo: 'person' },
  missed_digest: { icon: 'compass', color: '#8b5cf6', leadsTo: null },
  booking: { icon: 'truck', color: '#10b981', leadsTo: 'bookings', hint: true },
  booked: { icon: 'truck', color: '#3b82f6', leadsTo: 'bookings', hint: true },
  disputed: { icon: 'alert-triangle', color: '#f59e0b', leadsTo: 'bookings', hint: true, lines: 4 },
  settled: { icon: 'check-circle', color: '#3b82f6', leadsTo: 'bookings', hint: true, lines: 4 },
  booking_doubt: { icon: 'truck', color: '#f59e0b', leadsTo: 'bookings', hint: true, lines: 5 },
  gig_taken: { icon: 'briefcase', color: '#10b981', leadsTo: 'person', hint: true, lines: 5 },
  took_gig: { icon: 'briefcase', color: '#3b82f6', leadsTo: 'person', hint: true, lines: 30 },
  gig_off: { icon: 'briefcase', color: '#f59e0b', leadsTo: null, lines: 5 },
  gig_doubt: { icon: 'briefcase', color: '#f59e0b', leadsTo: null, lines: 5 },
  mission_down: { icon: 'target', color: '#ef4444', leadsTo: null, lines: 5 },
  lift_seat: { icon: 'navigation', color: '#10b981', leadsTo: 'event', hint: true, lines: 5 },
  lift_off: { icon: 'navigation', color: '#ef4444', leadsTo: 'event', hint: true, lines: 5 },
  lift_doubt: { icon: 'navigation', color: '#f59e0b', leadsTo: 'event', hint: true, lines: 5 },
  lift_beside: { icon: 'navigation', color: '#f59e0b', leadsTo: 'event', hint: true, lines: 5 },
  team_gap: { icon: 'users', color: '#f59e0b', leadsTo: 'event', hint: true, lines: 5 },
  event_held: { icon: 'eye-off', color: '#f59e0b', leadsTo: 'event', hint: true, lines: 5 },
  set_changed: { icon: 'clock', color: '#f59e0b', leadsTo: 'event', hint: true, lines: 5 },
  act_off: { icon: 'users', color: '#f59e0b', leadsTo: 'event', hint: true, lines: 5 },
  gift: { icon: 'gift', color: '#ec4899', leadsTo: 'event', hint: true },
  crew_invite: { icon: 'users', color: '#7c3aed', leadsTo: 'crew', hint: true },
  royal: { icon: 'star', color: '#f59e0b', leadsTo: null },
};

/**
 * Object.hasOwn matters because a plain lookup of a type such as 'constructor' would find what
 * every object inherits and return that as a style. A listed kind like 'rsvp' gives its shared
 * table entry, which callers must not modify; an unlisted one gets a new object with the common
 * look and five lines, so that an unfamiliar text is less likely to be cut off.
 */
export const styleOf = (type: string): Omit<NoticeType, 'leadsTo'> =>
  Object.hasOwn(NOTIFICATION_TYPE_STYLES, type) ? NOTIFICATION_TYPE_STYLES[type] : { ...VIBE, lines: 5 };
