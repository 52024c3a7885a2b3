import { startTransition, useEffect, useState } from 'react';
import { StatusBar, StyleSheet, Text, View } from 'react-native';
import { SafeAreaInsetsContext, useSafeAreaInsets } from 'react-native-safe-area-context';
import { BrowserHints } from '../shell/BrowserHints';
import { DoorHost } from '../shell/DoorHost';
import { closeDoor, type DoorName, type Doors, openDoor, openDoors, openSignIn } from '../shell/doors';
import { Fading } from '../shell/Fading';
import { deadLink, useDeadLink } from '../shell/links/deadLink';
import { useDeviceLinks } from '../shell/links/useDeviceLinks';
import { OfflineBanner } from '../shell/OfflineBanner';
import { OnItsWay } from '../shell/OnItsWay';
import { SidebarNav } from '../shell/SidebarNav';
import { useAuth } from '../shell/session/useAuth';
import { useThemeOfGender } from '../shell/session/useThemeOfGender';
import { useEventFirst } from '../shell/start/useEventFirst';
import { TabBar } from '../shell/TabBar';
import type { Unread } from '../shell/TabIcon';
import { TabScreens } from '../shell/TabScreens';
import { TABS, type TabKey } from '../shell/tabs';
import { useTutorial } from '../shell/tutorials/TutorialProvider';
import { tabAtStart, useAddress } from '../shell/useAddress';
import { useBackButton } from '../shell/useBackButton';
import { useNavigation } from '../shell/useNavigation';
import { usePrefetchTabs } from '../shell/usePrefetchTabs';
import { useTabSwipe } from '../shell/useTabSwipe';
import { useRoles } from '../theme';
import { Late } from '../ui/lateCode';
import { LogoAction } from '../ui/logoAction';
import { useWindow } from '../ui/useWindow';
import { tabs } from './tabs';

const afterStart = () => import('./AfterStart');
const deadLinkPage = () => import('../shell/links/DeadLinkPage');

/** Open with these props, or closed. After the app lock it stands already, with what was typed. */
function stand<K extends DoorName>(name: K, props: Doors[K] | false) {
  if (!props) closeDoor(name);
  else if (!openDoors.get().some((door) => door.name === name)) openDoor(name, props);
}

/** The frame of the app: its tabs, the way between them, and what opens over them. */
export function MainNavigator() {
  const roles = useRoles();
  const { wide } = useWindow();
  const insets = useSafeAreaInsets();
  const { user, profile, recoveryMode, endRecovery } = useAuth();
  const isLeaving = !!profile?.deletion_requested_at;
  const { activeTutorial } = useTutorial();
  const navigation = useNavigation(tabAtStart());
  const { tab } = navigation;
  const lostLink = useDeadLink();
  // Another tab or another link takes its place.
  useEffect(() => deadLink.close, [tab, navigation.turn, navigation.refreshKey]);
  const [isOpen, setOpen] = useState(true);
  const [unread, setUnread] = useState<Unread>({});

  const { isAlone, isAwaited, giveUp } = useEventFirst(navigation.turn + navigation.refreshKey > 0);
  useAddress(navigation, giveUp);
  useBackButton(navigation);
  usePrefetchTabs(tabs);
  useThemeOfGender();
  useDeviceLinks(navigation.openLink);
  const swipe = useTabSwipe(navigation);

  // All that is open closes when somebody else comes, and they may come through such a link, too.
  useEffect(() => stand('newPassword', recoveryMode && { onDone: endRecovery }), [recoveryMode, user?.id]);
  // An account that waits to be erased is hidden from everybody: its owner decides first.
  useEffect(() => stand('keepAccount', isLeaving && {}), [isLeaving]);
  useEffect(() => stand('tutorialSteps', !!activeTutorial && {}), [activeTutorial]);

  const openConsole = profile?.role === 'admin' ? () => void openDoor('adminConsole', {}) : undefined;

  // The feed shows at once what was posted from it.
  const postEvent = () => {
    if (tab === 'feed') navigation.openInFeed({ id: 'create' });
    else if (user) openDoor('postEvent', {});
    else openSignIn();
  };
  /** The screen renders while the finger is still down. */
  const onTabTouch = (key: TabKey) => startTransition(() => navigation.mount(key));
  const common = { onNavigateToEvent: navigation.openInFeed };
  const screens = (
    <Fading turn={navigation.turn}>
      <TabScreens
        tabs={tabs}
        current={tab}
        mounted={isAlone ? [] : navigation.mounted}
        propsFor={{
          feed: {
            mode: 'drop',
            targetEvent: navigation.targetEvent,
            onTargetHandled: navigation.targetHandled,
            refreshKey: navigation.refreshKey,
            onNavigateToServices: () => navigation.show('explore'),
            onNavigateToReels: navigation.toReels,
          },
          reels: {
            ...common,
            initialReelId: navigation.initialReelId,
            onInitialReelHandled: navigation.reelHandled,
            onExitToDrop: () => navigation.change('feed'),
            tabActive: tab === 'reels',
          },
          explore: { ...common, tabActive: tab === 'explore' },
          calendar: common,
          chats: {
            ...common,
            isCrewAsked: navigation.isCrewAsked,
            onCrewShown: navigation.crewShown,
          },
          notifications: {
            ...common,
            tabActive: tab === 'notifications',
            onNavigateToCrew: navigation.toCrew,
          },
          profile: common,
        }}
      />
    </Fading>
  );

  return (
    <View style={[styles.fill, { backgroundColor: roles.background }]}>
      <StatusBar barStyle={roles.dark ? 'light-content' : 'dark-content'} />
      <Text accessibilityLiveRegion="polite" role="status" style={styles.spoken}>
        {TABS.find(({ key }) => key === tab)?.label}
      </Text>
      {/* The screens keep their place in it at every width, and with it what is open and typed there. */}
      <View style={[styles.fill, wide && styles.beside]}>
        {wide && (
          <SidebarNav
            currentTab={tab}
            onTabTouch={onTabTouch}
            onTabChange={navigation.change}
            isOpen={isOpen}
            onToggle={() => setOpen((now) => !now)}
            onPost={postEvent}
            onGodView={openConsole}
            {...unread}
          />
        )}
        <View style={[styles.fill, wide && { paddingRight: insets.right }]}>
          <View
            {...(!wide && swipe)}
            style={[styles.fill, !wide && { paddingLeft: insets.left, paddingRight: insets.right }]}
          >
            {/* The tab bar keeps clear of the bottom edge. */}
            <SafeAreaInsetsContext value={wide ? insets : { ...insets, bottom: 0, left: 0, right: 0 }}>
              <LogoAction value={openConsole}>{isAwaited ? <OnItsWay /> : screens}</LogoAction>
              {lostLink && (
                <Late
                  load={deadLinkPage}
                  given={{
                    reason: lostLink,
                    onLeave() {
                      deadLink.close();
                      navigation.show('feed');
                    },
                  }}
                />
              )}
            </SafeAreaInsetsContext>
          </View>
          <BrowserHints />
          <OfflineBanner />
          {!wide && (
            <TabBar currentTab={tab} onTabTouch={onTabTouch} onTabChange={navigation.change} {...unread} />
          )}
        </View>
      </View>
      <DoorHost />
      <Late load={afterStart} given={{ navigation, isAlone, onUnread: setUnread }} />
    </View>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  beside: { flexDirection: 'row' },
  spoken: { position: 'absolute', width: 1, height: 1, overflow: 'hidden', opacity: 0 },
});
