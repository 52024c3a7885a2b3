import { StyleSheet } from 'react-native';
import { ROW_GAP } from '../theme';
import { InlineError } from '../ui/InlineError';
import type { FeedController } from './useFeed';

/**
 * Shows an error if the trending events failed to load. If the whole feed failed, its own error is enough.
 */
export function TrendingErrorNotice({ feed: { trending, list } }: { feed: FeedController }) {
  if (!trending.hasFailed || list.failed) return null;
  return <InlineError title="Trending unavailable" onRetry={trending.reload} style={styles.row} />;
}

const styles = StyleSheet.create({ row: { marginTop: ROW_GAP } });
