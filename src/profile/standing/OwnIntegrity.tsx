import { useOwnRow } from '../page/useOwnRow';
import { SocialIntegrityBadge } from './SocialIntegrityBadge';

export default function OwnIntegrity() {
  const row = useOwnRow();
  return row && <SocialIntegrityBadge size="large" score={row.social_integrity_score} />;
}
