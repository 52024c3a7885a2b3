import { useAuth } from '../../shell/session/useAuth';
import { SocialIntegrityBadge } from './SocialIntegrityBadge';

export default function OwnIntegrity() {
  const { profile } = useAuth();
  return profile && <SocialIntegrityBadge size="large" score={profile.social_integrity_score} />;
}
