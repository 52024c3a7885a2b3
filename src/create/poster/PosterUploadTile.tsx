import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { RADIUS, ROW_GAP, SPACING, useColors } from '../../theme';
import { descriptionProps } from '../../ui/descriptionProps';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { canScanPoster } from './scanPoster';

interface PosterUploadTileProps {
  /** Scan progress from 0 to 1, or null if no scan is running. */
  progress: number | null;
  /** Hides the caption to leave room for the button next to the tile. */
  isSmall: boolean;
  onPress: () => void;
}

/** Tile that uploads a poster and scans its text. */
export function PosterUploadTile({ progress, isSmall, onPress }: PosterUploadTileProps) {
  const colors = useColors();
  const canScan = canScanPoster();
  const isBusy = progress !== null;
  const title = isBusy
    ? `Reading your poster… ${Math.round(progress * 100)}%`
    : canScan && !isSmall
      ? 'Upload poster → auto-fill'
      : 'Upload your poster';
  const caption = isBusy
    ? 'First scan downloads the reader — hang tight.'
    : canScan
      ? "Got a flyer? Upload it and we'll read the title, date, time, venue & price for you — just check and tweak."
      : "Got a flyer? Add it here — then paste its caption below and we'll fill the details in for you.";
  return (
    <PressableScale
      accessibilityLabel={title}
      {...descriptionProps(caption)}
      accessibilityState={{ busy: isBusy, disabled: isBusy }}
      disabled={isBusy}
      scaleTo={0.98}
      onPress={onPress}
      style={[
        styles.tile,
        isSmall && styles.small,
        { borderColor: colors.tintLine, backgroundColor: colors.tint },
      ]}
    >
      {isBusy ? (
        <ActivityIndicator size={20} color={colors.primaryInk} />
      ) : isSmall ? (
        <Icon name="image" size={18} color="primaryInk" />
      ) : (
        <View style={[styles.disc, { backgroundColor: colors.tintLine }]}>
          <Icon name="image" size={20} color="primaryInk" />
        </View>
      )}
      <View style={!isSmall && styles.text}>
        <Text variant="row" color={isSmall ? 'primaryInk' : 'text'}>
          {title}
        </Text>
        {!isSmall && <Text variant="caption">{caption}</Text>}
      </View>
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  tile: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.md,
    padding: SPACING.md,
    borderWidth: 1,
    borderStyle: 'dashed',
    borderRadius: RADIUS.input,
  },
  small: { flexGrow: 1, minHeight: 44, gap: ROW_GAP, paddingVertical: 0, justifyContent: 'center' },
  disc: { width: 44, height: 44, borderRadius: 22, alignItems: 'center', justifyContent: 'center' },
  text: { flex: 1, minWidth: 0 },
});
