import { StyleSheet, View } from 'react-native';
import { storageThumb } from '../core/text/thumb';
import { isVideoReel } from '../data/reels/reelMetadata';
import type { Reel } from '../data/reels/reelsRepository';
import { alpha } from '../theme';
import { gradient } from '../ui/gradient';
import { SmartImage } from '../ui/media/SmartImage';

/** Low resolution, which makes the blur cheap. */
const BLURRED_IMAGE_WIDTH = 64;

/** Blurred and dimmed image of the reel with its aura, shown behind the reel in wide windows. */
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

/** Glow around the reel; it fades out towards the edges. */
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
