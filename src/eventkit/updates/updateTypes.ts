interface UpdateTypeInfo {
  /** How one chooses it, where that is longer than its name. */
  choice?: string;
  label: string;
  icon: string;
  /** The main colour of the theme, when it has none of its own. */
  color?: string;
}

/** What an update of an event's team is about. */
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
  // Nobody chooses these any more.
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

/** For a quick word from the event's page; the first is chosen already. */
export const PAGE_UPDATE_OPTIONS = updateOptionsOf(['info', 'hype', 'change', 'shoutout']);
/** For whoever runs the event. */
export const TEAM_UPDATE_OPTIONS = updateOptionsOf([
  'announcement',
  'general',
  'set_now_playing',
  'delay',
  'session_starting',
  'result',
  'safety',
]);

/** While the event is held back, and its guests read nothing of its team's but that something is wrong. */
export const SUSPENDED_UPDATE_OPTIONS = updateOptionsOf(['safety']);

/** Whoever is going gets a ping about these. The others stand on the page, and ping its followers at most. */
export const notifiesGuests = (key: UpdateType) =>
  ['change', 'delay', 'cancellation', 'safety'].includes(key);

/** These ping the event's followers, too. */
export const notifiesFollowers = (key: UpdateType) =>
  ['info', 'hype', 'shoutout', 'announcement', 'result'].includes(key);

export const updateTypeInfoOf = (key: string): UpdateTypeInfo =>
  key in UPDATE_TYPES ? UPDATE_TYPES[key as UpdateType] : { ...UPDATE_TYPES.info, label: key };
