import { useAuth } from '../shell/session/useAuth';
import { GuestPage } from './GuestPage';
import { OwnProfilePage } from './page/OwnProfilePage';

/** Tab "Rera Vode": the own profile, or a preview for guests. */
export default function ProfileTab() {
  const { user } = useAuth();
  return user ? <OwnProfilePage userId={user.id} /> : <GuestPage />;
}
