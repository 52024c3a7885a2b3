import { StyleSheet, View } from 'react-native';
import { GUTTER, SPACING } from '../theme';
import { Lazy } from '../ui/lazyComponent';
import { SkeletonCard } from '../ui/motion/SkeletonCard';
import { Text } from '../ui/Text';
import type { FeedController } from './useFeed';

const loadEmptyMessage = () => import('./EmptyFeedMessage');

/** Shows placeholders while the feed loads, then the reason why it is empty. */
export function FeedPlaceholder({ feed, onPostEvent }: { feed: FeedController; onPostEvent: () => void }) {
  const { list } = feed;
  if (list.busy) {
    return (
      <View role="status" aria-busy aria-label="Loading" style={styles.loading}>
        <SkeletonCard />
        <SkeletonCard />
        <SkeletonCard />
      </View>
    );
  }
  return (
    <Lazy load={loadEmptyMessage} props={{ feed, onPostEvent }}>
      {/* Offline, this component's code may fail to load too. */}
      {list.failed && (
        <Text center style={styles.failed}>
          The feed could not be loaded
        </Text>
      )}
    </Lazy>
  );
}

const styles = StyleSheet.create({
  // Skeleton cards have their own margin.
  loading: { marginHorizontal: -GUTTER },
  failed: { marginTop: SPACING.xxl },
});
