/*
 * Draws a picked file as a rounded square with an optional badge in the middle. Photos show their
 * own image, while videos get a plain filled box.
 */
import { StyleSheet, View } from 'react-native';
import { useColors } from '../theme';
import { Icon } from '../ui/Icon';
import { SmartImage } from '../ui/media/SmartImage';
import type { FormMediaItem } from './postForm';

/** Square thumbnail of a picked photo or video. */
export function MediaThumb({ item, size }: { item: FormMediaItem; size: number }) {
  const colors = useColors();
  // Shared by the outer view and its content, so both have the same size and corners.
  const box = { width: size, height: size, borderRadius: 12 };
  // A problem wins over the type: a video with a problem shows the alert, not the play sign. A
  // photo without one gets null and no badge.
  const icon = item.problem ? 'alert-circle' : item.type === 'video' ? 'play' : null;
  return (
    <View style={box}>
      {item.type === 'video' ? (
        <View style={[box, { backgroundColor: colors.fillStrong }]} />
      ) : (
        <SmartImage source={item.uri} style={box} accessibilityLabel={item.name} />
      )}
      {icon && (
        <View style={styles.middle}>
          <View
            style={[styles.disc, { backgroundColor: item.problem ? colors.dangerSolid : colors.scrimSoft }]}
          >
            <Icon name={icon} size={16} color="#ffffff" />
          </View>
        </View>
      )}
    </View>
  );
}

/**
 * The middle layer covers the whole thumbnail to centre the disc, whose radius of 16 is half its
 * side and makes it a circle.
 */
const styles = StyleSheet.create({
  middle: { ...StyleSheet.absoluteFill, alignItems: 'center', justifyContent: 'center' },
  disc: { width: 32, height: 32, borderRadius: 16, alignItems: 'center', justifyContent: 'center' },
});
