export interface IdentityMode {
  key: string;
  label: string;
  icon: string;
  color: string;
  description: string;
}

/** Privacy modes, in the order of the settings. */
export const IDENTITY_MODES = {
  public: {
    key: 'public',
    label: 'Public',
    icon: 'eye',
    color: '#10b981',
    description: 'Full profile visible. You appear in Who Was There.',
  },
  ghost: {
    key: 'ghost',
    label: 'Ghost',
    icon: 'eye-off',
    color: '#8b5cf6',
    description: 'You appear as an alias. Location fuzzed by 500m.',
  },
  celebrity: {
    key: 'celebrity',
    label: 'Incognito',
    icon: 'shield',
    color: '#f59e0b',
    description: "You're invisible, and see only your friends, unless you Drop a Beacon.",
  },
} as const satisfies Record<string, IdentityMode>;

/** Description of the Public mode for users who aren't discoverable, or who don't share their events. */
export const UNLISTED_DESCRIPTION =
  "People who find you see your profile. You don't appear in Who Was There.";

export type IdentityModeKey = keyof typeof IDENTITY_MODES;

export const isIdentityMode = (key: unknown): key is IdentityModeKey =>
  typeof key === 'string' && Object.hasOwn(IDENTITY_MODES, key);
