import { ScrollView, StyleSheet, View } from 'react-native';
import { feature } from '../core/settings/features';
import { hasDoor, openDoor } from '../shell/doors';
import { useAuth } from '../shell/session/useAuth';
import type { TabProps } from '../shell/tabs';
import { UnbuiltTab } from '../shell/UnbuiltTab';
import { GUTTER, PAGE_END, SPACING } from '../theme';
import { Avatar } from '../ui/Avatar';
import { BrandLogo } from '../ui/BrandLogo';
import { Button } from '../ui/Button';
import { Column } from '../ui/Column';
import { ListRow } from '../ui/ListRow';
import { LiquidBackground } from '../ui/motion/LiquidBackground';
import { Page } from '../ui/Page';
import { ScreenHeader } from '../ui/ScreenHeader';
import { Text } from '../ui/Text';
import { Panel } from './Panel';
import { useLeave } from './useLeave';

const PAGES = [
  {
    door: 'settings',
    icon: 'settings',
    title: 'Settings',
    caption: 'Who sees you, notifications, looks, app lock',
  },
  { door: 'safety', icon: 'shield', title: 'Your Safety', caption: 'Disappear now, emergency contacts' },
  { door: 'findMe', icon: 'radio', title: 'Find Me', caption: 'What others know about you' },
  { door: 'findThem', icon: 'users', title: 'Find Them', caption: 'People around you' },
  { door: 'crossedPaths', icon: 'shuffle', title: 'Crossed', caption: 'People you keep touching down with' },
  { door: 'pathMap', icon: 'map', title: 'My Path Map', caption: 'Where you plan to be' },
] as const;

/** The signed-in person's own corner: who they are, the ways to what they decide, the way out. */
export default function ProfileTab({ onAuthRequired }: TabProps['profile']) {
  const { user, profile } = useAuth();
  const { leaving, leave } = useLeave();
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
          <Panel style={styles.inset}>
            <View>
              {PAGES.filter(({ door }) => door !== 'pathMap' || feature(door)).map(
                ({ door, icon, title, caption }, at) => (
                  <ListRow
                    key={door}
                    icon={icon}
                    title={title}
                    caption={caption}
                    line={at > 0}
                    onPress={() => openDoor(door, {})}
                  />
                ),
              )}
            </View>
          </Panel>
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

const styles = StyleSheet.create({
  page: { paddingBottom: PAGE_END },
  column: { paddingTop: SPACING.sm, gap: GUTTER },
  person: { flexDirection: 'row', alignItems: 'center', gap: GUTTER, paddingHorizontal: GUTTER },
  names: { flex: 1, minWidth: 0, gap: 2 },
  inset: { marginHorizontal: GUTTER },
});
