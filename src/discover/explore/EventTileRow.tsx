import { View } from 'react-native';
import type { Event } from '../../data/records';
import { GUTTER, RADIUS } from '../../theme';
import { FadeInView } from '../../ui/motion/FadeInView';
import { Rail } from '../../ui/Rail';
import { Skeleton } from '../../ui/Skeleton';
import { ExploreTile } from './ExploreTile';
import { useExploreContext } from './exploreContext';

const HEADER_HEIGHT = 56;
/** Height of label, title and location below the picture. */
const TILE_TEXT_HEIGHT = 74;
const REVEAL_STEP_MS = 40;
/** Further tiles are outside the viewport when the row appears. */
const MAX_REVEAL_STEPS = 6;

/**
 * Reserves the height of a section that may be empty, so that sections below don't move up and load too
 * early.
 */
export function TileRowSpacer() {
  const { tile } = useExploreContext().size;
  return <View style={{ height: tile.height + TILE_TEXT_HEIGHT + HEADER_HEIGHT }} />;
}

export function TileRowSkeleton() {
  const { tile } = useExploreContext().size;
  return (
    <View
      role="status"
      aria-busy
      aria-label="Loading events"
      style={{ height: tile.height + TILE_TEXT_HEIGHT }}
    >
      <Rail label="Loading events" bleed={GUTTER}>
        {[0, 1, 2].map((index) => (
          <Skeleton key={index} {...tile} radius={RADIUS.glass} />
        ))}
      </Rail>
    </View>
  );
}

interface Props {
  label: string;
  events: readonly (Event & { _risingPct?: number })[];
}

export function EventTileRow({ label, events }: Props) {
  return (
    <Rail label={label} bleed={GUTTER}>
      {events.map((event, index) => (
        <FadeInView
          key={event.id}
          direction="right"
          delay={Math.min(index, MAX_REVEAL_STEPS) * REVEAL_STEP_MS}
        >
          <ExploreTile event={event} risingPercent={event._risingPct} />
        </FadeInView>
      ))}
    </Rail>
  );
}
