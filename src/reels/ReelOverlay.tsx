/*
 * Draws a reel's colour filter and its text stickers in layers above the picture. The tint lies
 * lowest, then the grain of the 'vhs' filter, then the stickers in array order, so a later sticker
 * covers an earlier one.
 */
import { StyleSheet, View } from 'react-native';
import { type ReelMetadata, VISUAL_FILTERS } from '../data/reels/reelMetadata';
import { useColors } from '../theme';
import { Text } from '../ui/Text';

/** Width for which the sizes below are designed. */
const DESIGN_WIDTH = 390;

/** Filter and text stickers over a reel; scales with its parent. */
export function ReelOverlay({
  filter,
  stickers,
  width,
}: Pick<ReelMetadata, 'filter' | 'stickers'> & { width: number }) {
  const colors = useColors();
  // An unknown filter id, or one without a tint, gives no colour layer.
  const tint = VISUAL_FILTERS.find(({ id }) => id === filter)?.tint;
  // Never enlarges: a width of 780 still gives 1. A width of 195 gives 0.5 and a font size of 11,
  // while 0.4 would give 8.8 and is raised to 10 to stay readable.
  const scale = Math.min(width / DESIGN_WIDTH, 1);
  return (
    <View style={styles.whole}>
      {!!tint && <View style={[styles.whole, { backgroundColor: tint }]} />}
      {filter === 'vhs' && <View style={[styles.whole, styles.grain]} />}
      {stickers.map(({ text, y, style }, index) => (
        <View
          key={index}
          style={[styles.sticker, { top: `${y * 100}%`, left: 24 * scale, right: 24 * scale }]}
        >
          <Text
            center
            color="#ffffff"
            allowFontScaling={false}
            style={[
              styles.words,
              { fontSize: Math.max(22 * scale, 10), lineHeight: Math.max(28 * scale, 13) },
              style === 'glow' && { textShadowColor: colors.primary, textShadowRadius: 12 },
            ]}
          >
            {text}
          </Text>
        </View>
      ))}
    </View>
  );
}

/**
 * The overlay ignores touches, so taps and swipes reach the reel below.
 */
const styles = StyleSheet.create({
  whole: { position: 'absolute', top: 0, right: 0, bottom: 0, left: 0, pointerEvents: 'none' },
  grain: {
    backgroundColor: 'rgba(0,0,0,0.03)',
    borderWidth: StyleSheet.hairlineWidth,
    borderStyle: 'dotted',
    borderColor: 'rgba(255,255,255,0.03)',
  },
  sticker: {
    position: 'absolute',
    paddingVertical: 6,
    paddingHorizontal: 8,
    borderRadius: 14,
    backgroundColor: 'rgba(0,0,0,0.5)',
  },
  words: { fontWeight: '900', textShadowOffset: { width: 0, height: 0 } },
});
