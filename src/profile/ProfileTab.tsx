import { useEffect, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { tell } from '../core/tell';
import { Biometric } from '../device/biometrics';
import { hasDoor, openDoor } from '../shell/doors';
import { useAuth } from '../shell/session/useAuth';
import type { TabProps } from '../shell/tabs';
import { UnbuiltTab } from '../shell/UnbuiltTab';
import { GUTTER, PAGE_END, SPACING, useRoles } from '../theme';
import { Avatar } from '../ui/Avatar';
import { BrandLogo } from '../ui/BrandLogo';
import { Button } from '../ui/Button';
import { Column } from '../ui/Column';
import { Icon } from '../ui/Icon';
import { ListRow } from '../ui/ListRow';
import { LiquidBackground } from '../ui/motion/LiquidBackground';
import { confirm } from '../ui/overlay/ask';
import { Page } from '../ui/Page';
import { ScreenHeader } from '../ui/ScreenHeader';
import { Text } from '../ui/Text';
import { ToggleRow } from '../ui/ToggleRow';
import { PrivacyModes } from './PrivacyModes';

/** The signed-in person's own corner: who they are, how others see them, the lock, the way out. */
export default function ProfileTab({ onAuthRequired }: TabProps['profile']) {
  const { user, profile, signOut } = useAuth();
  const [leaving, setLeaving] = useState(false);
  if (!user) {
    return (
      <UnbuiltTab
        title="Rera Vode"
        line="Sign in to keep events, find your crew and post your own."
        heading="What is yours with an account"
        holds={[
          { icon: 'check-circle', text: 'Your place at events, with a ticket for the door' },
          { icon: 'users', text: 'The people you go out with' },
          { icon: 'shield', text: 'You decide who sees you, and when' },
        ]}
        action={{ label: 'Sign in', onPress: onAuthRequired }}
      />
    );
  }

  const leave = async () => {
    const sure = await confirm({
      title: 'Sign out?',
      message: 'You can come back any time.',
      action: 'Sign out',
    });
    if (!sure) return;
    setLeaving(true);
    await signOut();
    setLeaving(false);
  };

  const name = profile?.display_name || profile?.username;
  return (
    <Page background={<LiquidBackground intensity={0.9} />}>
      <ScrollView contentContainerStyle={styles.page}>
        <Column style={styles.column}>
          <ScreenHeader title="Rera Vode" mark={<BrandLogo size={34} />} />
          <View style={styles.person}>
            <Avatar name={profile?.username} url={profile?.avatar_url} size={84} ring />
            <View style={styles.names}>
              {!!name && (
                <Text variant="title" numberOfLines={2}>
                  {name}
                </Text>
              )}
              {!!profile && <Text color="primaryInk">@{profile.username}</Text>}
              {!!profile?.bio && <Text>{profile.bio}</Text>}
            </View>
          </View>
          {hasDoor('myTickets') && (
            <Button
              kind="soft"
              icon="ticket-outline"
              material
              label="My Tickets"
              onPress={() => openDoor('myTickets', {})}
              style={styles.inset}
            />
          )}
          <Panel icon="shield" title="Who sees you">
            <PrivacyModes />
            {hasDoor('blockedPeople') && (
              <ListRow icon="slash" title="Blocked people" onPress={() => openDoor('blockedPeople', {})} />
            )}
          </Panel>
          <AppLock />
          <Button
            kind="secondary"
            icon="log-out"
            label="Sign out"
            busy={leaving}
            onPress={leave}
            style={styles.inset}
          />
        </Column>
      </ScrollView>
    </Page>
  );
}

function Panel({ icon, title, children }: { icon: string; title: string; children: React.ReactNode }) {
  const roles = useRoles();
  return (
    <View
      style={[
        styles.panel,
        { backgroundColor: roles.surface, borderColor: roles.edge, borderTopColor: roles.edgeTop },
      ]}
    >
      <View style={styles.title}>
        <View style={[styles.disc, { backgroundColor: roles.tint }]}>
          <Icon name={icon} size={16} color="primaryInk" />
        </View>
        <Text variant="heading">{title}</Text>
      </View>
      {children}
    </View>
  );
}

/** Hidden on devices that cannot ask who is holding them. */
function AppLock() {
  const [on, setOn] = useState<boolean | null>(null);
  const [label, setLabel] = useState('Biometrics');
  useEffect(() => {
    const look = async () => {
      if (!(await Biometric.isAvailable())) return;
      setLabel(await Biometric.label());
      setOn(await Biometric.isLockEnabled());
    };
    void look();
  }, []);
  if (on === null) return null;

  const change = async (next: boolean) => {
    if (
      !(await Biometric.authenticate(
        next ? 'Confirm to turn the app lock on' : 'Confirm to turn the app lock off',
      ))
    )
      return;
    if (await Biometric.setLockEnabled(next)) setOn(next);
    else tell('The app lock could not be changed. Try again.', 'error');
  };
  return (
    <Panel icon="lock" title="App lock">
      <ToggleRow
        title={`Unlock with ${label}`}
        caption="Asked whenever you come back"
        value={on}
        onChange={change}
      />
    </Panel>
  );
}

const styles = StyleSheet.create({
  page: { paddingBottom: PAGE_END },
  column: { paddingTop: SPACING.sm, gap: GUTTER },
  person: { flexDirection: 'row', alignItems: 'center', gap: GUTTER, paddingHorizontal: GUTTER },
  names: { flex: 1, minWidth: 0, gap: 2 },
  panel: { marginHorizontal: GUTTER, padding: GUTTER, gap: 12, borderRadius: 22, borderWidth: 1 },
  title: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  disc: { width: 32, height: 32, borderRadius: 16, alignItems: 'center', justifyContent: 'center' },
  inset: { marginHorizontal: GUTTER },
});
