/*
 * General-purpose card of the hub, either static or pressable as a whole. The same content is
 * built once and then wrapped in a plain `View` or, if `onPress` is given, in a `PressableScale`.
 */
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { RADIUS, SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { IconTile } from './IconTile';

interface InfoCardProps {
  icon: string;
  title: string;
  text: string;
  /** Small text below the description. */
  note?: string;
  /**
   * Passed on to `IconTile`, which uses the theme's tint if it is missing.
   */
  color?: string;
  /** Makes the whole card pressable. */
  onPress?: () => void;
  /** Button at the end of the card. */
  end?: ReactNode;
}

/** Card with an icon, a title and a short text. */
export function InfoCard({ icon, title, text, note, color, onPress, end }: InfoCardProps) {
  const colors = useColors();
  // The chevron appears only with `onPress`, as a sign that the card leads somewhere. `end` is
  // independent of it.
  const inside = (
    <>
      <IconTile icon={icon} color={color} />
      <View style={styles.words}>
        <Text variant="row">{title}</Text>
        <Text variant="caption">{text}</Text>
        {!!note && <Text variant="small">{note}</Text>}
      </View>
      {end}
      {onPress && <Icon name="chevron-right" size={17} color="muted" />}
    </>
  );
  const cardStyle = [styles.card, { backgroundColor: colors.fill }];
  if (!onPress) return <View style={cardStyle}>{inside}</View>;
  return (
    <PressableScale
      accessibilityLabel={`${title}, ${text}`}
      scaleTo={0.98}
      onPress={onPress}
      style={cardStyle}
    >
      {inside}
    </PressableScale>
  );
}

/**
 * `words` takes the space left by the tile and the end element, and `minWidth: 0` lets long text
 * wrap inside it.
 */
const styles = StyleSheet.create({
  card: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.md,
    borderRadius: RADIUS.glass,
    padding: SPACING.md,
  },
  words: { flex: 1, minWidth: 0, gap: 2 },
});
