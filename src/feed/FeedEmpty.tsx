import { StyleSheet, View } from 'react-native';
import { GUTTER, SPACING } from '../theme';
import { Late } from '../ui/lateCode';
import { SkeletonCard } from '../ui/motion/SkeletonCard';
import { Text } from '../ui/Text';
import type { Feed } from './useFeed';

const feedNothing = () => import('./FeedNothing');

/** What stands in the list's place: its shape while it loads, then why it is empty. */
export function FeedEmpty({ feed, onPost }: { feed: Feed; onPost: () => void }) {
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
    <Late load={feedNothing} given={{ feed, onPost }}>
      {/* Where no event can be read, its code may not come either. */}
      {list.failed && (
        <Text center style={styles.failed}>
          The feed could not be loaded
        </Text>
      )}
    </Late>
  );
}

const styles = StyleSheet.create({
  // Loading cards bring their own gutter.
  loading: { marginHorizontal: -GUTTER },
  failed: { marginTop: SPACING.xxl },
});
