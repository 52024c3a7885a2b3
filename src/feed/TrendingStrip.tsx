/*
 * Shows the first trending events as tiles that fade in one after another, sized to the space of
 * the feed. Rows and handlers come from the strips context.
 */
import { StyleSheet } from 'react-native';
import { FadeInView } from '../ui/motion/FadeInView';
import { Rail } from '../ui/Rail';
import { SectionHeader } from '../ui/SectionHeader';
import { useFeedContext, useStripsContext } from './feedContext';
import { TrendingErrorNotice } from './TrendingErrorNotice';
import { TrendingTile } from './TrendingTile';

const MAX_TILES = 6;
/**
 * Multiplied by the index: the first tile starts at once, the sixth after 5 × 60 = 300 ms.
 */
const ANIMATION_STEP_MS = 60;

/** Shows trending events as a horizontal strip of pictures. */
export default function TrendingStrip() {
  const { space } = useFeedContext();
  const { trending, feed } = useStripsContext();
  const { rows, onPress, onSeeAll } = trending;
  // The notice draws nothing unless trending failed while the list itself did not.
  if (!rows.length) return <TrendingErrorNotice feed={feed} />;
  // With a width of 320 and a bleed of 12, 0.56 × 344 gives 193, and the height is 120. Wider
  // spaces stop at 210 by 130.
  const width = Math.round(Math.min(210, 0.56 * (space.width + 2 * space.bleed)));
  const height = Math.round(width * 0.62);
  return (
    <>
      <SectionHeader
        title="Trending Now"
        style={styles.title}
        action={{ label: 'See all', onPress: onSeeAll }}
      />
      <Rail label="Trending" bleed={space.bleed}>
        {rows.slice(0, MAX_TILES).map((row, index) => (
          <FadeInView key={row.event_id ?? index} direction="left" delay={index * ANIMATION_STEP_MS}>
            <TrendingTile
              row={row}
              isTopThree={index < 3}
              size={{ width, height }}
              onPress={() => onPress(row)}
            />
          </FadeInView>
        ))}
      </Rail>
    </>
  );
}

const styles = StyleSheet.create({
  title: { marginTop: 0 },
});
