import { StyleSheet, View } from 'react-native';
import { APP_VERSION } from '../../core/settings/settings';
import { type DoorProps, openDoor } from '../../shell/doors';
import { LegalRows } from '../../shell/LegalRows';
import { useAuth } from '../../shell/session/useAuth';
import { GUTTER, SPACING } from '../../theme';
import { ListRow } from '../../ui/ListRow';
import { Sheet } from '../../ui/overlay/Sheet';
import { Panel } from '../Panel';
import { useOwnRow } from '../page/useOwnRow';
import { AccountActions } from './AccountActions';
import { AppearanceCard } from './AppearanceCard';
import { AppLock } from './AppLock';
import { CareerForm } from './CareerForm';
import { NotificationSwitches } from './NotificationSwitches';
import { PrivacyCard } from './PrivacyCard';

/** Everything the user decides about the app and about who sees them. Each control holds at once. */
export default function SettingsScreen({ onClose }: DoorProps<'settings'>) {
  const { user, profile } = useAuth();
  const username = useOwnRow()?.username;
  const email = profile?.email || user?.email;

  return (
    <Sheet kind="full" title="Settings" onClose={onClose}>
      <View style={styles.cards}>
        <Panel rows icon="user" title="Account">
          <View>
            <ListRow icon="edit-2" title="Edit profile" onPress={() => openDoor('editProfile', {})} />
            {!!username && <ListRow icon="at-sign" title="Username" value={`@${username}`} />}
            {!!email && <ListRow icon="mail" title="Email" value={email} />}
          </View>
        </Panel>
        <PrivacyCard />
        <Panel rows icon="bell" title="Notifications">
          <NotificationSwitches />
        </Panel>
        <Panel rows icon="briefcase" title="Career & Looks">
          <CareerForm />
        </Panel>
        <AppearanceCard />
        <Panel rows icon="lock" title="Security">
          <AppLock />
          <ListRow
            icon="shield"
            title="Your sign-in"
            caption={[user?.email, 'Protected by your password'].filter(Boolean).join(' · ')}
          />
        </Panel>
        <Panel rows icon="info" title="About & Support">
          <View>
            <LegalRows />
            <ListRow icon="tag" title="Version" value={APP_VERSION} />
          </View>
        </Panel>
        <Panel rows icon="alert-triangle" title="Account actions">
          <AccountActions />
        </Panel>
      </View>
    </Sheet>
  );
}

const styles = StyleSheet.create({
  cards: { gap: GUTTER, paddingTop: SPACING.sm },
});
