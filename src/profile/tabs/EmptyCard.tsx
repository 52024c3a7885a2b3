/*
 * Draws a card with an icon in a disc, a title and a line of text. The content is built once and
 * then placed in one of two shells, a plain view or a pressable, depending on whether a handler
 * was given.
 */
import { StyleSheet, View } from 'react-native';
import { RADIUS, SPACING, useRoles } from '../../theme';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';

interface Props {
  icon: string;
  title: string;
  line: string;
  /**
   * Leave it out when a tap has nowhere to lead.
   */
  onPress?: () => void;
}

/** In place of a list that holds nothing yet; a tap leads to what would fill it. */
export function EmptyCard({ icon, title, line, onPress }: Props) {
  const roles = useRoles();
  const look = [styles.card, { backgroundColor: roles.fill }];
  const words = (
    <>
      <View style={[styles.disc, { backgroundColor: roles.tint }]}>
        <Icon name={icon} size={22} color="primaryInk" />
      </View>
      <View style={styles.text}>
        <Text variant="row">{title}</Text>
        <Text variant="caption">{line}</Text>
      </View>
    </>
  );
  // Without a handler the card must not react to touch or pass for a button, so it gets no
  // pressable around it.
  if (!onPress) return <View style={look}>{words}</View>;
  return (
    <PressableScale accessibilityLabel={`${title}. ${line}`} scaleTo={0.98} onPress={onPress} style={look}>
      {words}
    </PressableScale>
  );
}

/**
 * The text column takes the remaining width and may shrink, so long lines wrap beside the disc,
 * which keeps its 44 points.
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
