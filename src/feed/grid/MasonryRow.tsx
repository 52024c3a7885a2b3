import { StyleSheet, View } from 'react-native';
import type { CardEvent } from '../../eventkit/card/props';
import { InlineError } from '../../ui/InlineError';
import { useLazyComponent } from '../../ui/lazyComponent';
import { useFeedContext } from '../feedContext';

const load = () => import('./MasonryFeed');

/** Shows events as tiles. The grid's code is loaded when the user first selects it. */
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
