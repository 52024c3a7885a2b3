import { StyleSheet } from 'react-native';
import { FadeInView } from '../ui/motion/FadeInView';
import { Rail } from '../ui/Rail';
import { SectionHeader } from '../ui/SectionHeader';
import { useFeedShared, useStrips } from './feedContext';
import { TrendingMissing } from './TrendingMissing';
import { TrendingTile } from './TrendingTile';

const TILES = 6;
const STEP_MS = 60;

/** What everybody talks about, as a strip of pictures. */
export default function TrendingStrip() {
  const { space } = useFeedShared();
  const { trending, feed } = useStrips();
  const { rows, onPress, onSeeAll } = trending;
  if (!rows.length) return <TrendingMissing feed={feed} />;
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
        {rows.slice(0, TILES).map((row, at) => (
          <FadeInView key={row.event_id ?? at} direction="left" delay={at * STEP_MS}>
            <TrendingTile row={row} leads={at < 3} size={{ width, height }} onPress={() => onPress(row)} />
          </FadeInView>
        ))}
      </Rail>
    </>
  );
}

const styles = StyleSheet.create({
  title: { marginTop: 0 },
});
