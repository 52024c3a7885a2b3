import type { Row } from '../../data/records';
import type { AvatarProps } from '../../ui/Avatar';

/** Returns the avatar of a club, with a shield icon if it has no logo. */
export const clubAvatarProps = (
  club: Pick<Row<'clubs'>, 'name' | 'logo_url'> | null,
  color: string,
  size: number,
): AvatarProps =>
  club?.logo_url ? { name: club.name, url: club.logo_url, size } : { badge: { icon: 'shield', color }, size };
