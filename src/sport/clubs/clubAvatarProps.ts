import type { Row } from '../../data/records';
import type { AvatarProps } from '../../ui/Avatar';

/** A club's crest, or a shield for one without. */
export const clubAvatarProps = (
  club: Pick<Row<'clubs'>, 'name' | 'logo_url'> | null,
  color: string,
  size: number,
): AvatarProps =>
  club?.logo_url ? { name: club.name, url: club.logo_url, size } : { badge: { icon: 'shield', color }, size };
