import { StyleSheet, View } from 'react-native';
import { storageThumb } from '../core/text/thumb';
import { isVideoReel } from '../data/reels/look';
import type { Reel } from '../data/reels/reelsRepository';
import { SmartImage } from '../ui/media/SmartImage';

/** Small enough that its blur costs nothing. */
const WIDTH = 64;

/** Behind a stage lies the reel's own picture, blurred and dim. */
export function Backdrop({ reel }: { reel: Reel }) {
  const picture = reel.thumbnail_url ?? (isVideoReel(reel) ? null : reel.media_url);
  if (!picture) return null;
  return (
    <View style={styles.whole} aria-hidden>
      <SmartImage
        source={storageThumb(picture, WIDTH)}
        blurRadius={24}
        fallbackColor="#000000"
        style={[styles.whole, styles.dim]}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  whole: StyleSheet.absoluteFill,
  dim: { opacity: 0.33 },
});
