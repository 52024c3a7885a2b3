/*
 * Loads a provider's stats and trust score as one value and lays them out as switch, earnings,
 * tiles and reviews. Toggling availability patches that loaded value in place, so the switch and
 * the other sections keep reading from the same stats. The setup form opens over the page from the
 * header, from the earnings card, or from an attempt to go online before the offer is set up.
 */
import { useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { useOptimisticWrite } from '../../core/hooks/useOptimisticWrite';
import { showToast } from '../../core/toast';
import { AnalyticsManager } from '../../data/business/analyticsManager';
import { Marketplace } from '../../data/economy/market';
import { TrustLedger } from '../../data/economy/trustLedger';
import { queryKey } from '../../data/kit/cacheKeys';
import { invalidate } from '../../data/kit/invalidate';
import { useCacheRevision } from '../../data/kit/useCacheRevision';
import { useRead } from '../../data/kit/useRead';
import type { ScreenProps } from '../../shell/screens';
import { useAuth } from '../../shell/session/useAuth';
import { COLUMN_WIDTH, GUTTER, PAGE_BOTTOM_SPACE, ROW_GAP } from '../../theme';
import { ErrorState } from '../../ui/ErrorState';
import { IconButton } from '../../ui/IconButton';
import { InlineError } from '../../ui/InlineError';
import { Sheet } from '../../ui/overlay/Sheet';
import { PullToRefresh } from '../../ui/PullToRefresh';
import { ScreenHeader } from '../../ui/ScreenHeader';
import { Skeleton } from '../../ui/Skeleton';
import { useResumeCount } from '../../ui/useResumeCount';
import { useIsListedInMarket } from '../market/useIsListedInMarket';
import { AvailabilitySwitch } from './AvailabilitySwitch';
import { ProviderEarnings } from './ProviderEarnings';
import { ProviderReviews } from './ProviderReviews';
import { ProviderSetupModal } from './ProviderSetupModal';
import { ProviderStatTiles } from './ProviderStatTiles';

/**
 * Both requests run at the same time, and the result is all or nothing: if one of them yields
 * nothing, the whole read is undefined, and the page never has to draw stats without a score.
 */
async function readDashboard(userId: string) {
  const [stats, score] = await Promise.all([
    AnalyticsManager.getProviderStats(userId),
    TrustLedger.getSISScore(userId),
  ]);
  // The score is compared with undefined because 0 is a real score: stats with a score of 0 count
  // as loaded, where a plain truth test would throw them away.
  return stats && score !== undefined ? { stats, score } : undefined;
}

/** Dashboard of a provider: earnings, reviews and availability. */
export default function ProviderDashboardScreen({ onClose }: ScreenProps<'providerHub'>) {
  const userId = useAuth().user?.id ?? '';
  const isListed = useIsListedInMarket();
  // Refetch: a client may mark a job as done while the dashboard is open.
  const refetchKey = [useCacheRevision(queryKey('provider_stats', userId)), useResumeCount()].join(' ');
  // The joined refetchKey changes when either of its two parts does. The change function edits the
  // value already loaded, which lets toggle show the new state before it is stored.
  const { state, value, reload, change } = useRead(userId, () => readDashboard(userId), refetchKey);
  const [isSettingUp, setSettingUp] = useState(false);
  const [isToggling, setToggling] = useState(false);
  const write = useOptimisticWrite();
  const stats = value?.stats;

  const refetch = () => invalidate('booking', { providerId: userId });

  // Shows the new availability first, stores it second and puts the old one back on failure. It
  // does nothing before the stats are there or while an earlier toggle runs, since two overlapping
  // writes could undo each other's result.
  async function toggle() {
    if (!stats || isToggling) return;
    const isOpen = !stats.isAvailable;
    // Only going online needs a finished setup. A provider who is offline without one gets the
    // form instead, and nothing is stored; going offline passes this check either way.
    if (isOpen && !stats.isSetUp) {
      showToast('First say what you do and what it costs.', 'info');
      return setSettingUp(true);
    }
    // Returns a callback for write to run later and changes nothing by itself. It patches the
    // value current at that moment, not the one captured at the press, so figures that arrived in
    // between survive both the change and its undo.
    const show = (isAvailable: boolean) => () =>
      void change((now) => ({ ...now, stats: { ...now.stats, isAvailable } }));
    // Set before the first await, so that the row is blocked for the whole write, and cleared only
    // after write has settled.
    setToggling(true);
    const isStored = await write({
      apply: show(isOpen),
      async write() {
        const { isStored, reason } = await Marketplace.saveOffer({ user_id: userId, available: isOpen });
        // saveOffer reports a refusal in its result. Throwing turns that into a failed write;
        // returning normally would count as success and leave the wrong state on screen.
        if (!isStored) throw new Error(reason ?? 'Failed to update status');
        return true;
      },
      undo: show(!isOpen),
    });
    setToggling(false);
    if (isStored) showToast(isOpen ? "You're now Open for Business!" : 'Status set to Offline', 'success');
  }

  // What appears depends on state and value together. With a value the sections stay visible, even
  // during a new read or after a failed one, which only adds an inline error above them. Without a
  // value an error fills the page, and otherwise skeletons do. The pull spinner also needs a
  // value, so a first load shows skeletons alone.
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
        refreshControl={<PullToRefresh refreshing={state === 'loading' && !!value} onRefresh={refetch} />}
        contentContainerStyle={styles.page}
      >
        {state === 'error' && value && <InlineError title="Could not load the latest" onRetry={reload} />}
        {stats && value ? (
          <>
            <AvailabilitySwitch
              isOpen={stats.isAvailable}
              isSetUp={stats.isSetUp}
              isListed={isListed}
              isBusy={isToggling}
              onToggle={() => void toggle()}
            />
            <ProviderEarnings stats={stats} onSetUp={() => setSettingUp(true)} />
            <ProviderStatTiles stats={stats} score={value.score} />
            <ProviderReviews reviews={stats.recentReviews} />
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
          onSaveSuccess={() => showToast('Settings updated', 'success')}
        />
      )}
    </Sheet>
  );
}

const styles = StyleSheet.create({
  header: { width: '100%', maxWidth: COLUMN_WIDTH.feed, alignSelf: 'center' },
  page: { gap: ROW_GAP, paddingHorizontal: GUTTER, paddingTop: 4, paddingBottom: PAGE_BOTTOM_SPACE },
  loading: { gap: ROW_GAP },
});
