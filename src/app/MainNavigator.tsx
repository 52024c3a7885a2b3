import { startTransition, useEffect, useState } from 'react';
import { StatusBar, StyleSheet, Text, View } from 'react-native';
import { SafeAreaInsetsContext, useSafeAreaInsets } from 'react-native-safe-area-context';
import { useContinueAfterSignIn } from '../eventkit/useContinueAfterSignIn';
import { BrowserHints } from '../shell/BrowserHints';
import { DelayedSpinner } from '../shell/DelayedSpinner';
import { FadeOnChange } from '../shell/FadeOnChange';
import { deadLink, useDeadLink } from '../shell/links/deadLink';
import { useDeviceLinks } from '../shell/links/useDeviceLinks';
import { OfflineBanner } from '../shell/OfflineBanner';
import { ScreenHost } from '../shell/ScreenHost';
import { SidebarNav } from '../shell/SidebarNav';
import {
  closeScreen,
  openScreen,
  openSignIn,
  type ScreenName,
  type ScreenParams,
  screenStack,
} from '../shell/screens';
import { useAuth } from '../shell/session/useAuth';
import { useGenderTheme } from '../shell/session/useGenderTheme';
import { useLinkedEventFirst } from '../shell/start/useLinkedEventFirst';
import { TabBar } from '../shell/TabBar';
import type { UnreadCounts } from '../shell/TabIcon';
import { TabScreens } from '../shell/TabScreens';
import { TABS, type TabKey } from '../shell/tabs';
import { useTutorial } from '../shell/tutorials/TutorialProvider';
import { useBackButton } from '../shell/useBackButton';
import { useNavigation } from '../shell/useNavigation';
import { usePrefetchTabs } from '../shell/usePrefetchTabs';
import { useTabSwipe } from '../shell/useTabSwipe';
import { getInitialTab, useUrlSync } from '../shell/useUrlSync';
import { useColors } from '../theme';
import { LogoActionContext } from '../ui/LogoActionContext';
import { Lazy } from '../ui/lazyComponent';
import { useWindow } from '../ui/useWindow';
import { tabs } from './tabs';

const loadAfterStart = () => import('./AfterStart');
const loadDeadLinkPage = () => import('../shell/links/DeadLinkPage');

/**
 * Opens the screen, or closes it if `props` is false. Effects run again after the app lock, so a screen that
 * is already open stays as it is.
 */
function setScreenOpen<K extends ScreenName>(name: K, props: ScreenParams[K] | false) {
  if (!props) closeScreen(name);
  else if (!screenStack.get().some((entry) => entry.name === name)) openScreen(name, props);
}

/** Renders the tabs, the navigation between them and the screens above them. */
export function MainNavigator() {
  const colors = useColors();
  const { isWide } = useWindow();
  const insets = useSafeAreaInsets();
  const { user, profile, recoveryMode, endRecovery } = useAuth();
  const isLeaving = !!profile?.deletion_requested_at;
  const { activeTutorial } = useTutorial();
  const navigation = useNavigation(getInitialTab());
  const { tab } = navigation;
  const lostLink = useDeadLink();
  // Closes the page of a dead link when the user changes the tab or taps the current one.
  useEffect(() => deadLink.close, [tab, navigation.tabChanges, navigation.refreshKey]);
  const [isOpen, setOpen] = useState(true);
  const [unread, setUnread] = useState<UnreadCounts>({});

  const { defersTabs, isLinkedEventPending, stopWaiting } = useLinkedEventFirst(
    navigation.tabChanges + navigation.refreshKey > 0,
  );
  useUrlSync(navigation, stopWaiting);
  useBackButton(navigation);
  usePrefetchTabs(tabs);
  useGenderTheme();
  useDeviceLinks(navigation.openLink);
  const swipe = useTabSwipe(navigation);

  // A change of user closes all screens. Opening the recovery link may change the user, so show this screen
  // again.
  useEffect(
    () => setScreenOpen('newPassword', recoveryMode && { onDone: endRecovery }),
    [recoveryMode, user?.id],
  );
  // An account with a pending deletion is hidden. Its owner has to decide before using the app.
  useEffect(() => setScreenOpen('keepAccount', isLeaving && {}), [isLeaving]);
  useEffect(() => setScreenOpen('tutorialSteps', !!activeTutorial && {}), [activeTutorial]);

  const openConsole = profile?.role === 'admin' ? () => void openScreen('adminConsole', {}) : undefined;

  const afterSignIn = useContinueAfterSignIn(user?.id ?? null);
  const openPostForm = () => void openScreen('postEvent', {});
  const postEvent = () => {
    // On the feed, the form opens inside the feed, which then shows the new event at once.
    if (tab === 'feed') return navigation.openInFeed({ id: 'create' });
    if (user) return openPostForm();
    afterSignIn.tap(openPostForm);
    openSignIn();
  };
  /** Mounts the screen on touch down, before the tab changes. */
  const onTabTouch = (key: TabKey) => startTransition(() => navigation.mount(key));
  const common = { onNavigateToEvent: navigation.openInFeed };
  const screens = (
    <FadeOnChange trigger={navigation.tabChanges}>
      <TabScreens
        tabs={tabs}
        current={tab}
        mounted={defersTabs ? [] : navigation.mounted}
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
            isCrewRequested: navigation.isCrewRequested,
            onCrewShown: navigation.crewShown,
          },
          notifications: {
            ...common,
            tabActive: tab === 'notifications',
            onNavigateToCrew: navigation.openCrew,
          },
          profile: common,
        }}
      />
    </FadeOnChange>
  );

  return (
    <View style={[styles.fill, { backgroundColor: colors.background }]}>
      <StatusBar barStyle={colors.dark ? 'light-content' : 'dark-content'} />
      <Text accessibilityLiveRegion="polite" role="status" style={styles.spoken}>
        {TABS.find(({ key }) => key === tab)?.label}
      </Text>
      {/* Keep the screens at the same position in the tree at every width, so that they don't lose their state. */}
      <View style={[styles.fill, isWide && styles.row]}>
        {isWide && (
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
        <View style={[styles.fill, isWide && { paddingRight: insets.right }]}>
          <View
            {...(!isWide && swipe)}
            style={[styles.fill, !isWide && { paddingLeft: insets.left, paddingRight: insets.right }]}
          >
            {/* The tab bar already applies the bottom inset. */}
            <SafeAreaInsetsContext value={isWide ? insets : { ...insets, bottom: 0, left: 0, right: 0 }}>
              <LogoActionContext value={openConsole}>
                {isLinkedEventPending ? <DelayedSpinner /> : screens}
              </LogoActionContext>
              {lostLink && (
                <Lazy
                  load={loadDeadLinkPage}
                  props={{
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
          {!isWide && (
            <TabBar currentTab={tab} onTabTouch={onTabTouch} onTabChange={navigation.change} {...unread} />
          )}
        </View>
      </View>
      <ScreenHost />
      <Lazy load={loadAfterStart} props={{ navigation, defersTabs, onUnread: setUnread }} />
    </View>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  row: { flexDirection: 'row' },
  spoken: { position: 'absolute', width: 1, height: 1, overflow: 'hidden', opacity: 0 },
});
