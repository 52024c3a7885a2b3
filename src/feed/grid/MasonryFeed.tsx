import { StyleSheet, View } from 'react-native';
import type { CardEvent } from '../../eventkit/card/props';
import { GridTile } from './GridTile';
import { packMasonry } from './masonry';

const TILE_GAP = 10;
const MAX_TILE_WIDTH = 230;

export interface MasonryFeedProps {
  events: CardEvent[];
  /** Available width. */
  width: number;
  onSelectEvent: (event: CardEvent) => void;
}

/** Shows the feed as a grid of pictures with two or more columns. */
export default function MasonryFeed({ events, width, onSelectEvent }: MasonryFeedProps) {
  const columns = Math.max(2, Math.round(width / MAX_TILE_WIDTH));
  const tile = (width - TILE_GAP * (columns - 1)) / columns;
  if (!events.length) return null;
  return (
    <View style={styles.columns}>
      {packMasonry(events, { columns }).map((items, column) => (
        <View key={column} style={[styles.column, { width: tile }]}>
          {items.map(({ event, aspect }) => (
            <GridTile
              key={event.id}
              event={event}
              width={tile}
              height={Math.round(tile * aspect)}
              onSelectEvent={onSelectEvent}
            />
          ))}
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  columns: { flexDirection: 'row', gap: TILE_GAP },
  column: { gap: TILE_GAP },
});
