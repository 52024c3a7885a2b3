interface UpdateTypeInfo {
  /** Label in the composer, if it is longer than the normal one. */
  choice?: string;
  label: string;
  icon: string;
  /** Defaults to the theme's primary color. */
  color?: string;
}

/** Types of event updates with their labels and icons. */
const UPDATE_TYPES = {
  info: { label: 'Info', icon: 'info', color: '#06b6d4' },
  hype: { label: 'Hype', icon: 'zap', color: '#f59e0b' },
  change: { label: 'Change', icon: 'alert-circle', color: '#ef4444' },
  shoutout: { label: 'Shout', icon: 'mic', color: '#8b5cf6' },
  announcement: { choice: '📢 Announce', label: 'Announcement', icon: 'mic' },
  general: { choice: '💬 General', label: 'General', icon: 'info', color: '#3b82f6' },
  set_now_playing: { choice: '🎵 Now Playing', label: 'Now playing', icon: 'music', color: '#10b981' },
  delay: { choice: '⏱ Delay', label: 'Delay', icon: 'clock', color: '#f59e0b' },
  session_starting: {
    choice: '▶️ Session Starting',
    label: 'Session starting',
    icon: 'play-circle',
    color: '#06b6d4',
  },
  result: { choice: '🏆 Result', label: 'Result', icon: 'award', color: '#f59e0b' },
  safety: { choice: '⚠️ Safety', label: 'Safety', icon: 'alert-triangle', color: '#ef4444' },
  // Old types that can no longer be selected.
  artist_change: { label: 'Artist change', icon: 'user-check', color: '#8b5cf6' },
  cancellation: { label: 'Cancellation', icon: 'x-circle', color: '#ef4444' },
  vendor_spotlight: { label: 'Vendor spotlight', icon: 'shopping-bag', color: '#f97316' },
  award: { label: 'Award', icon: 'award', color: '#f59e0b' },
  weather: { label: 'Weather', icon: 'cloud', color: '#64748b' },
} satisfies Record<string, UpdateTypeInfo>;

export type UpdateType = keyof typeof UPDATE_TYPES;

const updateOptionsOf = (keys: UpdateType[]) =>
  keys.map((key) => {
    const { choice, ...kind }: UpdateTypeInfo = UPDATE_TYPES[key];
    return choice ? { key, label: choice } : { key, ...kind };
  });

/** Types offered on the event page. The first one is preselected. */
export const PAGE_UPDATE_OPTIONS = updateOptionsOf(['info', 'hype', 'change', 'shoutout']);
/** Types offered in the organiser's tools. */
export const TEAM_UPDATE_OPTIONS = updateOptionsOf([
  'announcement',
  'general',
  'set_now_playing',
  'delay',
  'session_starting',
  'result',
  'safety',
]);

/** Types offered while the event is suspended. Attendees then only receive a standard safety message. */
export const SUSPENDED_UPDATE_OPTIONS = updateOptionsOf(['safety']);

/** Returns whether people who are going get a push notification for this type. */
export const notifiesGuests = (key: UpdateType) =>
  ['change', 'delay', 'cancellation', 'safety'].includes(key);

/** Returns whether followers of the event get a push notification for this type. */
export const notifiesFollowers = (key: UpdateType) =>
  ['info', 'hype', 'shoutout', 'announcement', 'result'].includes(key);

export const updateTypeInfoOf = (key: string): UpdateTypeInfo =>
  key in UPDATE_TYPES ? UPDATE_TYPES[key as UpdateType] : { ...UPDATE_TYPES.info, label: key };
