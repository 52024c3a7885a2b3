import { useAuth } from '../shell/session/useAuth';
import { GuestPage } from './GuestPage';
import { OwnProfilePage } from './page/OwnProfilePage';

/** The tab "Rera Vode": the own profile, or what there would be with one. */
export default function ProfileTab() {
  const { user } = useAuth();
  return user ? <OwnProfilePage userId={user.id} /> : <GuestPage />;
}
