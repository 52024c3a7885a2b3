import { StyleSheet } from 'react-native';
import { openSignIn } from '../../shell/screens';
import { useAuth } from '../../shell/session/useAuth';
import type { TabProps } from '../../shell/tabs';
import { SPACING } from '../../theme';
import { Column } from '../../ui/Column';
import { EmptyState } from '../../ui/EmptyState';
import { LiquidBackground } from '../../ui/motion/LiquidBackground';
import { ScreenContainer } from '../../ui/ScreenContainer';
import { ScreenHeader } from '../../ui/ScreenHeader';
import { NotificationList, PINGS_HEADER } from './NotificationList';

/** Tab "Pings": notifications of the signed-in user. */
export default function NotificationsScreen({
  onNavigateToEvent,
  onNavigateToCrew,
  tabActive,
}: TabProps['notifications']) {
  const { user } = useAuth();
  return (
    <ScreenContainer background={<LiquidBackground intensity={0.7} />}>
      {user ? (
        <NotificationList
          key={user.id}
          userId={user.id}
          isInFront={tabActive}
          onOpenEvent={onNavigateToEvent}
          onOpenCrew={onNavigateToCrew}
        />
      ) : (
        <Column style={styles.guest}>
          <ScreenHeader {...PINGS_HEADER} />
          <EmptyState
            icon="lock"
            title="Sign in required"
            message="Sign in to see your Pings"
            action={{ label: 'Sign in', onPress: () => openSignIn() }}
            style={styles.middle}
          />
        </Column>
      )}
    </ScreenContainer>
  );
}

const styles = StyleSheet.create({
  guest: { flex: 1, paddingTop: SPACING.sm },
  middle: { flex: 1, justifyContent: 'center' },
});
