import { useState } from 'react';
import { FlatList, StyleSheet, View } from 'react-native';
import { PLATFORM } from '../../core/settings/platform';
import { showToast } from '../../core/toast';
import type { GigPost, ServiceNode } from '../../data/economy/market';
import type { ScreenProps } from '../../shell/screens';
import { COLUMN_WIDTH, GUTTER, PAGE_BOTTOM_SPACE } from '../../theme';
import { Column, useColumnWidth } from '../../ui/Column';
import { EmptyState } from '../../ui/EmptyState';
import { ErrorState } from '../../ui/ErrorState';
import { IconButton } from '../../ui/IconButton';
import { InlineError } from '../../ui/InlineError';
import { Sheet } from '../../ui/overlay/Sheet';
import { PullToRefresh } from '../../ui/PullToRefresh';
import { Skeleton } from '../../ui/Skeleton';
import { Text } from '../../ui/Text';
import { BookingModal } from '../bookings/BookingModal';
import { GigModeCard } from '../gigs/GigModeCard';
import { PostGigModal } from '../gigs/PostGigModal';
import { MarketHeader } from './MarketHeader';
import { ServiceCard } from './ServiceCard';
import { useIsListedInMarket } from './useIsListedInMarket';
import { MARKET_RADII, useMarket } from './useMarket';

const TWO_COLUMN_MIN_WIDTH = 700;

/** Marketplace for moving help, event services and small paid jobs. */
export default function ServiceMarketplace({ onClose }: ScreenProps<'services'>) {
  return (
    <Sheet
      kind="full"
      label="Service Nodes"
      scroll={false}
      padded={false}
      width={COLUMN_WIDTH.browse}
      onClose={onClose}
      header={
        <View style={styles.header}>
          <IconButton icon="arrow-left" label="Back" kind="plain" iconSize={22} onPress={onClose} />
          <Text variant="title">Service Nodes</Text>
        </View>
      }
    >
      <Column max={COLUMN_WIDTH.browse} style={styles.page}>
        <MarketList />
      </Column>
    </Sheet>
  );
}

function MarketList() {
  const isListed = useIsListedInMarket();
  const market = useMarket();
  const column = useColumnWidth();
  const columns = column >= TWO_COLUMN_MIN_WIDTH ? 2 : 1;
  // A single card in the last row keeps its column's width.
  const width = columns > 1 ? (column - 3 * GUTTER) / 2 : undefined;
  const [provider, setProvider] = useState<ServiceNode | null>(null);
  const [isPosting, setPosting] = useState(false);
  const { userId, isGigMode, offers, gigs } = market;
  const list = isGigMode ? gigs : offers;

  const offerCard = (offer: ServiceNode) => (
    <ServiceCard
      provider={offer}
      isOwn={offer.user_id === userId}
      onBook={(selected) => market.openForm(() => setProvider(selected))}
    />
  );
  const gigCard = (gig: GigPost) => (
    <GigModeCard
      gig={gig}
      isHidden={!isListed}
      onAccept={market.acceptGig}
      onClose={(gig) => void market.closeGig(gig)}
    />
  );

  return (
    <>
      <FlatList<ServiceNode | GigPost>
        // FlatList can't change `numColumns` after mounting.
        key={columns}
        numColumns={columns}
        data={list.rows}
        keyExtractor={({ id }) => id}
        renderItem={({ item }) => (
          <View style={[styles.cell, { width }]}>{'title' in item ? gigCard(item) : offerCard(item)}</View>
        )}
        columnWrapperStyle={columns > 1 && styles.pair}
        ListHeaderComponent={
          <View>
            <MarketHeader market={market} onPostGig={() => setPosting(true)} />
            {list.state === 'error' && list.rows.length > 0 && (
              <InlineError title="Could not load the latest" onRetry={list.reload} style={styles.fault} />
            )}
          </View>
        }
        ListEmptyComponent={<EmptyMarket market={market} />}
        onEndReached={list.more}
        onEndReachedThreshold={1}
        refreshControl={<PullToRefresh refreshing={list.isRefreshing} onRefresh={list.refresh} />}
        initialNumToRender={6}
        contentContainerStyle={styles.list}
      />
      {provider && userId && (
        <BookingModal
          provider={provider}
          currentUserId={userId}
          onClose={() => setProvider(null)}
          onRefused={offers.reload}
        />
      )}
      {isPosting && (
        <PostGigModal
          onClose={() => setPosting(false)}
          onPostSuccess={(category) => {
            showToast('Gig posted successfully!', 'success');
            // Show the tab that contains the new gig, or the user may post it twice.
            market.setTab(category === 'crew' ? 'Event Logistics' : 'Moving Help');
            gigs.refresh();
          }}
        />
      )}
    </>
  );
}

/** Shows why the list is empty: loading, an error or no results. */
function EmptyMarket({ market }: { market: ReturnType<typeof useMarket> }) {
  const { isGigMode, radius, hasLocation } = market;
  const { state, reload, loadedKey } = isGigMode ? market.gigs : market.offers;
  if (state === 'error')
    return (
      <ErrorState
        title={isGigMode ? 'Failed to load active gigs.' : 'Failed to load service providers.'}
        message="Check your connection and try again."
        onRetry={reload}
      />
    );
  if (state === 'loading' || loadedKey === undefined)
    return (
      <View role="status" aria-busy aria-label="Loading" style={styles.loading}>
        {[0, 1, 2, 3].map((at) => (
          <Skeleton key={at} height={180} radius={18} />
        ))}
      </View>
    );
  const where = hasLocation ? ` within ${radius}` : '';
  const widerRadius = hasLocation && MARKET_RADII[MARKET_RADII.indexOf(radius) + 1];
  const action = widerRadius
    ? {
        label: `Look within ${widerRadius}`,
        kind: 'small' as const,
        onPress: () => market.setRadius(widerRadius),
      }
    : PLATFORM === 'web' // browsers have no pull to refresh
      ? { label: 'Refresh', kind: 'small' as const, onPress: reload }
      : undefined;
  const refreshHint = PLATFORM === 'web' ? 'New ones appear here.' : 'Pull to refresh.';
  return isGigMode ? (
    <EmptyState
      icon="alert-circle"
      title={`No gigs available${where}.`}
      message={widerRadius ? 'Try expanding the radius.' : refreshHint}
      action={action}
    />
  ) : (
    <EmptyState
      icon="truck"
      title={`No providers found${where}.`}
      message={widerRadius ? 'Try expanding the radius.' : refreshHint}
      action={action}
    />
  );
}

const styles = StyleSheet.create({
  header: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    minHeight: 52,
    width: '100%',
    maxWidth: COLUMN_WIDTH.browse,
    alignSelf: 'center',
    paddingHorizontal: 4,
  },
  page: { flex: 1, minHeight: 0 },
  list: { paddingHorizontal: GUTTER, paddingTop: 4, paddingBottom: PAGE_BOTTOM_SPACE },
  pair: { gap: GUTTER },
  cell: { paddingBottom: GUTTER },
  fault: { marginBottom: 12 },
  loading: { gap: GUTTER },
});
