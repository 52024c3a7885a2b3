import { StyleSheet } from 'react-native';
import { ROW_GAP } from '../theme';
import { InlineError } from '../ui/InlineError';
import type { FeedController } from './useFeed';

/** In place of what trends when it never came. A feed that failed too says so itself. */
export function TrendingErrorNotice({ feed: { trending, list } }: { feed: FeedController }) {
  if (!trending.isMissing || list.failed) return null;
  return <InlineError title="Trending unavailable" onRetry={trending.reload} style={styles.row} />;
}

const styles = StyleSheet.create({ row: { marginTop: ROW_GAP } });
