import { openSignIn } from '../../shell/doors';
import { useAuth } from '../../shell/session/useAuth';
import type { TabProps } from '../../shell/tabs';
import { EmptyState } from '../../ui/EmptyState';
import { LiquidBackground } from '../../ui/motion/LiquidBackground';
import { Page } from '../../ui/Page';
import { NoticeList } from './NoticeList';

/** The tab "Pings": what happened around the signed-in person. */
export default function NotificationsScreen({
  onNavigateToEvent,
  onNavigateToCrew,
  tabActive,
}: TabProps['notifications']) {
  const { user } = useAuth();
  return (
    <Page background={<LiquidBackground intensity={0.7} />} style={!user && { justifyContent: 'center' }}>
      {user ? (
        <NoticeList
          key={user.id}
          userId={user.id}
          isInFront={tabActive}
          onOpenEvent={(id) => onNavigateToEvent({ id })}
          onOpenCrew={onNavigateToCrew}
        />
      ) : (
        <EmptyState
          icon="lock"
          title="Sign in required"
          message="Sign in to see your Pings"
          action={{ label: 'Sign In', onPress: () => openSignIn() }}
        />
      )}
    </Page>
  );
}
