import { useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { useOptimistic } from '../../core/hooks/useOptimistic';
import { tell } from '../../core/tell';
import { AnalyticsManager } from '../../data/business/analyticsManager';
import { Market } from '../../data/economy/market';
import { TrustLedger } from '../../data/economy/trustLedger';
import { keyOf } from '../../data/kit/cacheKeys';
import { outdated } from '../../data/kit/outdated';
import { useOutdated } from '../../data/kit/useOutdated';
import { useRead } from '../../data/kit/useRead';
import type { DoorProps } from '../../shell/doors';
import { useAuth } from '../../shell/session/useAuth';
import { COLUMN, GUTTER, PAGE_END, ROW_GAP } from '../../theme';
import { ErrorState } from '../../ui/ErrorState';
import { IconButton } from '../../ui/IconButton';
import { InlineError } from '../../ui/InlineError';
import { Sheet } from '../../ui/overlay/Sheet';
import { PullToRefresh } from '../../ui/PullToRefresh';
import { ScreenHeader } from '../../ui/ScreenHeader';
import { Skeleton } from '../../ui/Skeleton';
import { useReturns } from '../../ui/useReturns';
import { useIsListed } from '../market/useIsListed';
import { Earnings } from './Earnings';
import { Feedback } from './Feedback';
import { OpenSwitch } from './OpenSwitch';
import { ProviderSetupModal } from './ProviderSetupModal';
import { ProviderTiles } from './ProviderTiles';

async function readHub(userId: string) {
  const [stats, score] = await Promise.all([
    AnalyticsManager.getProviderStats(userId),
    TrustLedger.getSISScore(userId),
  ]);
  return stats && score !== undefined ? { stats, score } : undefined;
}

/** What the work of a provider has brought in, and whether they take more of it. */
export default function ProviderDashboardScreen({ onClose }: DoorProps<'providerHub'>) {
  const userId = useAuth().user?.id ?? '';
  const isListed = useIsListed();
  // A client may release a job while the hub stands open.
  const part = [useOutdated(keyOf('provider_stats', userId)), useReturns()].join(' ');
  const { state, value, reload, change } = useRead(userId, () => readHub(userId), part);
  const [isSettingUp, setSettingUp] = useState(false);
  const [isToggling, setToggling] = useState(false);
  const write = useOptimistic();
  const stats = value?.stats;

  const readAnew = () => outdated('booking', { providerId: userId });

  async function toggle() {
    if (!stats || isToggling) return;
    const isOpen = !stats.isAvailable;
    if (isOpen && !stats.isSetUp) {
      tell('First say what you do and what it costs.', 'info');
      return setSettingUp(true);
    }
    const show = (isAvailable: boolean) => () =>
      void change((now) => ({ ...now, stats: { ...now.stats, isAvailable } }));
    setToggling(true);
    const isStored = await write({
      apply: show(isOpen),
      async write() {
        const { isStored, reason } = await Market.saveOffer({ user_id: userId, available: isOpen });
        if (!isStored) throw new Error(reason ?? 'Failed to update status');
        return true;
      },
      undo: show(!isOpen),
    });
    setToggling(false);
    if (isStored) tell(isOpen ? "You're now Open for Business!" : 'Status set to Offline', 'success');
  }

  return (
    <Sheet
      kind="full"
      label="Provider Hub"
      scroll={false}
      padded={false}
      onClose={onClose}
      header={
        <View style={styles.header}>
          <ScreenHeader
            title="Provider Hub"
            onBack={onClose}
            actions={
              <IconButton
                icon="settings"
                label="Provider settings"
                kind="plain"
                onPress={() => setSettingUp(true)}
              />
            }
          />
        </View>
      }
    >
      <ScrollView
        refreshControl={<PullToRefresh refreshing={state === 'loading' && !!value} onRefresh={readAnew} />}
        contentContainerStyle={styles.page}
      >
        {state === 'error' && value && <InlineError title="Could not load the latest" onRetry={reload} />}
        {stats && value ? (
          <>
            <OpenSwitch
              isOpen={stats.isAvailable}
              isSetUp={stats.isSetUp}
              isListed={isListed}
              isBusy={isToggling}
              onToggle={() => void toggle()}
            />
            <Earnings stats={stats} onSetUp={() => setSettingUp(true)} />
            <ProviderTiles stats={stats} score={value.score} />
            <Feedback reviews={stats.recentReviews} />
          </>
        ) : state === 'error' ? (
          <ErrorState
            title="Your hub could not be loaded"
            message="Check your connection and try again."
            onRetry={reload}
          />
        ) : (
          <View role="status" aria-busy aria-label="Loading" style={styles.loading}>
            <Skeleton height={56} radius={18} />
            <Skeleton height={220} radius={18} />
            <Skeleton height={76} radius={18} />
            <Skeleton height={76} radius={18} />
          </View>
        )}
      </ScrollView>
      {isSettingUp && (
        <ProviderSetupModal
          userId={userId}
          onClose={() => setSettingUp(false)}
          onSaveSuccess={() => tell('Settings updated', 'success')}
        />
      )}
    </Sheet>
  );
}

const styles = StyleSheet.create({
  header: { width: '100%', maxWidth: COLUMN.feed, alignSelf: 'center' },
  page: { gap: ROW_GAP, paddingHorizontal: GUTTER, paddingTop: 4, paddingBottom: PAGE_END },
  loading: { gap: ROW_GAP },
});
