/*
 * Shows the user's integrity score as a large badge once their profile row is available.
 */
import { useOwnProfileRow } from '../page/useOwnProfileRow';
import { SocialIntegrityBadge } from './SocialIntegrityBadge';

export default function OwnIntegrityBadge() {
  const row = useOwnProfileRow();
  return row && <SocialIntegrityBadge size="large" score={row.social_integrity_score} />;
}
