import type { OwnProfile } from '../records';

/** Author of a post at an event, as the viewer may see them: by name or under an untraceable alias. */
export interface PersonCard {
  id: string;
  username: string;
  avatar_url: string | null;
  writing_style: string | null;
  is_verified: boolean;
  /** "known": others see an alias, but the viewer sees the name, because they share a carpool. */
  identity_mode: 'public' | 'known' | 'ghost';
  is_mine: boolean;
}

/** A backend row with its author's card. */
export type WithAuthorCard<R extends { profiles: unknown }> = Omit<R, 'profiles'> & {
  profiles: PersonCard | null;
};

/** Returns the signed-in user's card, for posts that were just written. */
export const ownPersonCard = (id: string, profile: Partial<OwnProfile> | null | undefined): PersonCard => ({
  id,
  username: profile?.username ?? 'You',
  avatar_url: profile?.avatar_url ?? null,
  writing_style: profile?.writing_style ?? null,
  is_verified: !!profile?.is_verified,
  identity_mode: 'public',
  is_mine: true,
});
