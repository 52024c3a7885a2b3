/** What an organiser's update is about. */
export const UPDATE_TYPES = [
  { key: 'info', label: 'Info', icon: 'info', color: '#06b6d4' },
  { key: 'hype', label: 'Hype', icon: 'zap', color: '#f59e0b' },
  { key: 'change', label: 'Change', icon: 'alert-circle', color: '#ef4444' },
  { key: 'shoutout', label: 'Shout', icon: 'mic', color: '#8b5cf6' },
] as const;

export type UpdateType = (typeof UPDATE_TYPES)[number]['key'];

/** Other screens write kinds of their own. */
export const updateType = (key: string) => UPDATE_TYPES.find((type) => type.key === key) ?? UPDATE_TYPES[0];
