import { StyleSheet, View } from 'react-native';
import { GUTTER, SPACING, useColors } from '../theme';
import { IconButton } from '../ui/IconButton';
import { FadeInView } from '../ui/motion/FadeInView';
import { Text } from '../ui/Text';
import { HERO_BUTTON_SIZE } from './HeroButtons';
import type { EventPageProps } from './useEventPage';

/** Height of the header. The tabs stick below it. */
export const WIDE_HEADER_HEIGHT = 64;
/** Width reserved next to the title for the two buttons. */
export const WIDE_HEADER_BUTTONS_WIDTH = 2 * HERO_BUTTON_SIZE + SPACING.sm + SPACING.md;

interface WideEventHeaderProps extends EventPageProps {
  width: number;
  /** True if the event's title has scrolled out of view, so that the header shows it. */
  isScrolled: boolean;
  onClose: () => void;
}

/** Shows the share and close buttons of a wide page, fixed while the text scrolls. */
export function WideEventHeader({ page, width, isScrolled, onClose }: WideEventHeaderProps) {
  const colors = useColors();
  return (
    <View style={[styles.bar, { width }, isScrolled && { backgroundColor: colors.background }]}>
      {isScrolled && (
        <FadeInView direction="none" style={styles.title}>
          <Text variant="heading" numberOfLines={1}>
            {page.event.title || 'Untitled Yolv'}
          </Text>
        </FadeInView>
      )}
      {!page.isClosed && <IconButton icon="share-2" label="Share this Yolv" onPress={page.share} />}
      <IconButton icon="x" label="Close event details" onPress={onClose} />
    </View>
  );
}

const styles = StyleSheet.create({
  bar: {
    position: 'absolute',
    zIndex: 2,
    top: 0,
    right: SPACING.lg,
    height: WIDE_HEADER_HEIGHT,
    paddingHorizontal: GUTTER,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'flex-end',
    gap: SPACING.sm,
    pointerEvents: 'box-none',
  },
  title: { flex: 1, minWidth: 0 },
});
