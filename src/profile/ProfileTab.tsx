import { useAuth } from '../shell/session/useAuth';
import { GuestPage } from './GuestPage';
import { OwnPage } from './page/OwnPage';

/** The tab "Rera Vode": the own profile, or what there would be with one. */
export default function ProfileTab() {
  const { user } = useAuth();
  return user ? <OwnPage userId={user.id} /> : <GuestPage />;
}
