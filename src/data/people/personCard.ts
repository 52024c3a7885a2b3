import type { OwnProfile } from '../records';

/** Who wrote something at an event, as the viewer may know them: by name, or under an alias that leads nowhere. */
export interface PersonCard {
  id: string;
  username: string;
  avatar_url: string | null;
  writing_style: string | null;
  is_verified: boolean;
  /** known: they hide from others, and the viewer shares a lift with them. */
  identity_mode: 'public' | 'known' | 'ghost';
  is_mine: boolean;
}

/** Rows as the backend lists them, each with its author's card. */
export type WithAuthorCard<R extends { profiles: unknown }> = Omit<R, 'profiles'> & {
  profiles: PersonCard | null;
};

/** For what the viewer has just written. */
export const ownPersonCard = (id: string, profile: Partial<OwnProfile> | null | undefined): PersonCard => ({
  id,
  username: profile?.username ?? 'You',
  avatar_url: profile?.avatar_url ?? null,
  writing_style: profile?.writing_style ?? null,
  is_verified: !!profile?.is_verified,
  identity_mode: 'public',
  is_mine: true,
});
