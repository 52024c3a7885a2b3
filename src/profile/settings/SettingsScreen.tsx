import { StyleSheet, View } from 'react-native';
import { APP_VERSION } from '../../core/settings/settings';
import { LegalRows } from '../../shell/LegalRows';
import { openScreen, type ScreenProps } from '../../shell/screens';
import { useAuth } from '../../shell/session/useAuth';
import { useEmailChange } from '../../shell/session/useEmailChange';
import { GUTTER, SPACING } from '../../theme';
import { ListRow } from '../../ui/ListRow';
import { Sheet } from '../../ui/overlay/Sheet';
import { useOwnProfileRow } from '../page/useOwnProfileRow';
import { SettingsPanel } from '../SettingsPanel';
import { AccountActions } from './AccountActions';
import { AppearanceCard } from './AppearanceCard';
import { AppLockSetting } from './AppLockSetting';
import { CareerForm } from './CareerForm';
import { NotificationSwitches } from './NotificationSwitches';
import { PrivacyCard } from './PrivacyCard';

/** Settings of the app and of the user's privacy. Changes apply immediately. */
export default function SettingsScreen({ onClose }: ScreenProps<'settings'>) {
  const { user } = useAuth();
  const username = useOwnProfileRow()?.username;
  const newEmail = useEmailChange();

  return (
    <Sheet kind="full" title="Settings" onClose={onClose}>
      <View style={styles.cards}>
        <SettingsPanel rows icon="user" title="Account">
          <View>
            <ListRow icon="edit-2" title="Edit profile" onPress={() => openScreen('editProfile', {})} />
            {!!username && <ListRow icon="at-sign" title="Username" value={`@${username}`} />}
            {!!user?.email && (
              <ListRow
                icon="mail"
                title="Email"
                value={newEmail ? undefined : user.email}
                caption={newEmail ? `${user.email}\nWaiting for you to confirm ${newEmail}` : undefined}
                onPress={() => openScreen('changeEmail', {})}
              />
            )}
          </View>
        </SettingsPanel>
        <PrivacyCard />
        <SettingsPanel rows icon="bell" title="Notifications">
          <NotificationSwitches />
        </SettingsPanel>
        <SettingsPanel rows icon="briefcase" title="Career & Looks">
          <CareerForm />
        </SettingsPanel>
        <AppearanceCard />
        <SettingsPanel rows icon="lock" title="Security">
          <AppLockSetting />
          <ListRow
            icon="shield"
            title="Your sign-in"
            caption={[user?.email, 'Protected by your password'].filter(Boolean).join(' · ')}
          />
        </SettingsPanel>
        <SettingsPanel rows icon="info" title="About & Support">
          <View>
            <LegalRows />
            <ListRow icon="tag" title="Version" value={APP_VERSION} />
          </View>
        </SettingsPanel>
        <SettingsPanel rows icon="alert-triangle" title="Account actions">
          <AccountActions />
        </SettingsPanel>
      </View>
    </Sheet>
  );
}

const styles = StyleSheet.create({
  cards: { gap: GUTTER, paddingTop: SPACING.sm },
});
