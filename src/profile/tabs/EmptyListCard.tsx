/*
 * Stands in for a list without rows, as a still card or as one that can be pressed. Both forms
 * share the same style and content, so they look alike until touched; only the wrapper around them
 * differs.
 */
import { StyleSheet, View } from 'react-native';
import { RADIUS, SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';

interface Props {
  icon: string;
  title: string;
  text: string;
  /**
   * Its presence alone turns the card into a pressable.
   */
  onPress?: () => void;
}

/** Empty state of a list; a tap opens the screen that fills it. */
export function EmptyListCard({ icon, title, text, onPress }: Props) {
  const colors = useColors();
  const cardStyle = [styles.card, { backgroundColor: colors.fill }];
  const content = (
    <>
      <View style={[styles.disc, { backgroundColor: colors.tint }]}>
        <Icon name={icon} size={22} color="primaryInk" />
      </View>
      <View style={styles.text}>
        <Text variant="row">{title}</Text>
        <Text variant="caption">{text}</Text>
      </View>
    </>
  );
  // The still form carries no label of its own, as its two texts can be read separately. The
  // pressable one joins them into a single label, title first, with a full stop between.
  if (!onPress) return <View style={cardStyle}>{content}</View>;
  return (
    <PressableScale
      accessibilityLabel={`${title}. ${text}`}
      scaleTo={0.98}
      onPress={onPress}
      style={cardStyle}
    >
      {content}
    </PressableScale>
  );
}

/**
 * A radius of 22 is half of the disc's side and makes it round.
 */
const styles = StyleSheet.create({
  card: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.md,
    borderRadius: RADIUS.glass,
    padding: SPACING.md,
  },
  disc: { width: 44, height: 44, borderRadius: 22, alignItems: 'center', justifyContent: 'center' },
  text: { flex: 1, minWidth: 0, gap: 2 },
});
