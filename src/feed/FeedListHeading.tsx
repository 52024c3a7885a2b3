/*
 * Renders the feed's title and card count in a transparent one-pixel box outside the layout flow.
 */
import { StyleSheet, View } from 'react-native';
import { Text } from '../ui/Text';

/** Names the list and its length for screen readers. */
export function FeedListHeading({ count, hasMore }: { count: number; hasMore: boolean }) {
  // With 20 cards and more to load it reads "Recent Zuzez · 20+"; without cards, hasMore adds
  // nothing.
  return (
    <View style={styles.spoken}>
      <Text variant="title">{`Recent Zuzez${count ? ` · ${count}${hasMore ? '+' : ''}` : ''}`}</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  spoken: { position: 'absolute', width: 1, height: 1, overflow: 'hidden', opacity: 0 },
});
