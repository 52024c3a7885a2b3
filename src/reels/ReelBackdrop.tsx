import { StyleSheet, View } from 'react-native';
import { storageThumb } from '../core/text/thumb';
import { isVideoReel } from '../data/reels/reelMetadata';
import type { Reel } from '../data/reels/reelsRepository';
import { alpha } from '../theme';
import { gradient } from '../ui/gradient';
import { SmartImage } from '../ui/media/SmartImage';

/** Small enough that its blur costs nothing. */
const BLURRED_IMAGE_WIDTH = 64;

/** Behind a stage lies the reel's own picture, blurred and dim, in the light that was chosen for it. */
export function ReelBackdrop({ reel }: { reel: Reel }) {
  const picture = reel.thumbnail_url ?? (isVideoReel(reel) ? null : reel.media_url);
  return (
    <View style={styles.whole} aria-hidden>
      {!!picture && (
        <SmartImage
          source={storageThumb(picture, BLURRED_IMAGE_WIDTH)}
          blurRadius={24}
          fallbackColor="#000000"
          style={[styles.whole, styles.dim]}
        />
      )}
      <ReelAura color={reel.metadata.vibeColor} />
    </View>
  );
}

/** The light around a reel; further out, what lies behind keeps its own colours. */
export function ReelAura({ color }: { color: string }) {
  const light = gradient(
    `radial-gradient(circle at 50% 50%, ${alpha(color, 0.34)}, ${alpha(color, 0.2)} 35%, ${alpha(color, 0)} 75%)`,
  );
  return <View style={[styles.whole, light]} />;
}

const styles = StyleSheet.create({
  whole: StyleSheet.absoluteFill,
  dim: { opacity: 0.33 },
});
