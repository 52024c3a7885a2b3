import { StyleSheet, View } from 'react-native';
import type { CardEvent } from '../../eventkit/card/props';
import { InlineError } from '../../ui/InlineError';
import { useLazyComponent } from '../../ui/lazyComponent';
import { useFeedContext } from '../feedContext';

const load = () => import('./MasonryFeed');

/** Some events as tiles. Their code comes when somebody first wants the grid: the feed opens as a list. */
export function MasonryRow({ events }: { events: CardEvent[] }) {
  const { space, handlers } = useFeedContext();
  const { Part: Grid, failed, retry } = useLazyComponent(load);
  return (
    <View style={[styles.row, { marginLeft: space.left }]}>
      {failed && <InlineError title="The grid could not be loaded" onRetry={retry} />}
      {Grid && <Grid events={events} width={space.width} onSelectEvent={handlers.onSelectEvent} />}
    </View>
  );
}

const styles = StyleSheet.create({ row: { paddingBottom: 10 } });
