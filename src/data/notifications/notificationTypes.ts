/** How the open app shows a notification. */
interface NotificationTypeInfo {
  /**
   * Whether it may interrupt the user at night: "high" always, "low" never, not even by day. Must match
   * `sound` in the database's `app.notification_types`, which decides for push notifications.
   */
  priority?: 'high' | 'low';
  /** Text of the toast, by default the body. */
  text?: 'title' | 'title and body';
  /** How long the toast stays: guests who miss it may go to the wrong place, or wait for a lift. */
  toast?: 'important' | 'lift';
  /** A screen shows it already: the one on which the user did it, or the event's page. */
  shownBy?: 'own action' | 'event page';
  /** Open lists of bookings and gigs must be refetched. */
  isAboutJob?: boolean;
}

/** Types that aren't listed show their body as a toast. Icons and links are in `src/messages/notifications`. */
const NOTIFICATION_TYPES: Readonly<Record<string, NotificationTypeInfo>> = {
  message: { priority: 'high' },
  waitlist: { priority: 'high' },
  event_day: { priority: 'high' },
  event_back: { priority: 'high' },
  event_changed: { priority: 'high', toast: 'important' },
  event_cancelled: { priority: 'high', toast: 'important' },
  event_update: { priority: 'high', text: 'title and body', toast: 'important', shownBy: 'event page' },
  event_held: { priority: 'high' },
  event_role: { priority: 'high' },
  role_over: { priority: 'high', toast: 'important', shownBy: 'event page' },
  team_gap: { priority: 'high', toast: 'important' },
  set_changed: { priority: 'high', text: 'title and body', toast: 'important' },
  act_off: { priority: 'high', text: 'title and body', toast: 'important' },
  lineup_change: { text: 'title and body' },
  session_starting: { priority: 'high', text: 'title and body' },
  now_playing: { priority: 'high', text: 'title and body' },
  sport_goal: { priority: 'high' },
  sport_result: { priority: 'high', text: 'title and body' },
  sport_fixture: { text: 'title and body' },
  crew_out: { priority: 'high' },
  lift_seat: { priority: 'high' },
  lift_off: { priority: 'high', toast: 'lift' },
  lift_doubt: { priority: 'high', toast: 'lift' },
  lift_beside: { priority: 'high', toast: 'lift' },
  booking: { text: 'title', isAboutJob: true },
  booked: { shownBy: 'own action', isAboutJob: true },
  booking_doubt: { isAboutJob: true },
  disputed: { isAboutJob: true },
  settled: { isAboutJob: true },
  gig_taken: { text: 'title', isAboutJob: true },
  took_gig: { shownBy: 'own action', isAboutJob: true },
  gig_off: { isAboutJob: true },
  gig_doubt: { isAboutJob: true },
  gift: { text: 'title' },
  rating: { text: 'title' },
  follow: { text: 'title' },
  mission_down: { text: 'title and body' },
  level_up: { text: 'title' },
  missed_digest: { text: 'title' },
  profile_view: { priority: 'low', text: 'title' },
  view: { priority: 'low' },
  reel_view: { priority: 'low' },
};

export const notificationTypeOf = (type: string | null | undefined): NotificationTypeInfo =>
  (Object.hasOwn(NOTIFICATION_TYPES, type ?? '') && NOTIFICATION_TYPES[type ?? '']) || {};
