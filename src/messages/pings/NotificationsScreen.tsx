import { StyleSheet } from 'react-native';
import { openSignIn } from '../../shell/doors';
import { useAuth } from '../../shell/session/useAuth';
import type { TabProps } from '../../shell/tabs';
import { SPACING } from '../../theme';
import { Column } from '../../ui/Column';
import { EmptyState } from '../../ui/EmptyState';
import { LiquidBackground } from '../../ui/motion/LiquidBackground';
import { Page } from '../../ui/Page';
import { ScreenHeader } from '../../ui/ScreenHeader';
import { HEADER, NoticeList } from './NoticeList';

/** The tab "Pings": what happened around the signed-in person. */
export default function NotificationsScreen({
  onNavigateToEvent,
  onNavigateToCrew,
  tabActive,
}: TabProps['notifications']) {
  const { user } = useAuth();
  return (
    <Page background={<LiquidBackground intensity={0.7} />}>
      {user ? (
        <NoticeList
          key={user.id}
          userId={user.id}
          isInFront={tabActive}
          onOpenEvent={onNavigateToEvent}
          onOpenCrew={onNavigateToCrew}
        />
      ) : (
        <Column style={styles.guest}>
          <ScreenHeader {...HEADER} />
          <EmptyState
            icon="lock"
            title="Sign in required"
            message="Sign in to see your Pings"
            action={{ label: 'Sign in', onPress: () => openSignIn() }}
            style={styles.middle}
          />
        </Column>
      )}
    </Page>
  );
}

const styles = StyleSheet.create({
  guest: { flex: 1, paddingTop: SPACING.sm },
  middle: { flex: 1, justifyContent: 'center' },
});
