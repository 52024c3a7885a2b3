import { useAuth } from '../shell/session/useAuth';
import { SignedOutProfile } from './GuestPage';
import { OwnProfilePage } from './page/OwnProfilePage';

/** Tab "Rera Vode": the own profile; signed-out users see the benefits of an account. */
export default function ProfileTab() {
  const { user } = useAuth();
  return user ? <OwnProfilePage userId={user.id} /> : <SignedOutProfile />;
}
