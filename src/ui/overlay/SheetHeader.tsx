/*
 * Chooses between the app's screen header for pages and a compact title row for sheets and cards,
 * or renders nothing if there is nothing to head.
 */
import { StyleSheet, View, type ViewStyle } from 'react-native';
import { SPACING } from '../../theme';
import { IconButton } from '../IconButton';
import { ScreenHeader } from '../ScreenHeader';
import { Text } from '../Text';
import type { SheetProps } from './Sheet';

type SheetHeaderProps = Pick<SheetProps, 'title' | 'caption' | 'actions' | 'closeButton' | 'onClose'> & {
  isPage: boolean;
  /** Column style of a full page. */
  column?: ViewStyle;
};

/** The title and close button of a sheet, or the header of a full page. */
export function SheetHeader({
  title,
  caption,
  actions,
  closeButton,
  onClose,
  isPage,
  column,
}: SheetHeaderProps) {
  // A caption or actions alone don't produce a header. Without a title, a page gets none, and a
  // sheet gets one only for its close button.
  if (!title && (isPage || !closeButton)) return null;
  if (isPage)
    return (
      <View style={column}>
        <ScreenHeader title={title ?? ''} caption={caption} onBack={onClose} actions={actions} />
      </View>
    );
  // The text block stays even without a title, because its `flex` pushes the actions and the close
  // button to the right edge.
  return (
    <View style={styles.row}>
      <View style={styles.text}>
        {!!title && (
          <Text variant="sheetTitle" numberOfLines={2}>
            {title}
          </Text>
        )}
        {!!caption && <Text variant="caption">{caption}</Text>}
      </View>
      {actions}
      {closeButton && <IconButton icon="x" label="Close" onPress={onClose} />}
    </View>
  );
}

/**
 * `minWidth: 0` lets a long title wrap or truncate instead of pushing the buttons out of the row.
 */
const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.sm,
    paddingTop: SPACING.lg,
    paddingBottom: 12,
    paddingLeft: SPACING.lg,
    paddingRight: SPACING.md,
  },
  text: { flex: 1, minWidth: 0, gap: SPACING.xs },
});
