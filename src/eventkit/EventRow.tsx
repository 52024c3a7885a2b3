import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { thumb } from '../core/text/thumb';
import { ROW_GAP, SPACING } from '../theme';
import { SmartImage } from '../ui/media/SmartImage';
import { PressableScale } from '../ui/PressableScale';
import { Text } from '../ui/Text';

/** How much of the picture is left of an event that is over. */
const PAST_OPACITY = 0.55;

interface EventRowProps {
  title: string;
  picture: string | null | undefined;
  /** The whole row in words. */
  label: string;
  size?: number;
  titleLines?: number;
  /** It is over. */
  isFaded?: boolean;
  /** Lies on the picture's corner. */
  badge?: ReactNode;
  /** What kind of event it is, over the title. */
  over?: ReactNode;
  /** What stands under the title. */
  children?: ReactNode;
  /** What stands before the picture. */
  start?: ReactNode;
  /** What stands at the row's end. */
  end?: ReactNode;
  onPress: () => void;
  style?: StyleProp<ViewStyle>;
}

/** An event as one row of a list. */
export function EventRow({
  title,
  picture,
  label,
  size = 60,
  titleLines = 1,
  isFaded = false,
  badge,
  over,
  children,
  start,
  end,
  onPress,
  style,
}: EventRowProps) {
  return (
    <PressableScale accessibilityLabel={label} scaleTo={0.98} onPress={onPress} style={[styles.row, style]}>
      {start}
      <View>
        <SmartImage
          source={thumb.row(picture)}
          contentPosition="top"
          style={{ width: size, height: size, borderRadius: 12, opacity: isFaded ? PAST_OPACITY : 1 }}
        />
        <View style={styles.badge}>{badge}</View>
      </View>
      <View style={styles.text}>
        {over}
        <Text variant="row" color={isFaded ? 'muted' : 'text'} numberOfLines={titleLines}>
          {title}
        </Text>
        <View style={styles.facts}>{children}</View>
      </View>
      {end}
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: ROW_GAP, paddingVertical: 6, borderRadius: 14 },
  badge: { position: 'absolute', top: 5, left: 5 },
  text: { flex: 1, minWidth: 0, gap: SPACING.xs },
  facts: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: SPACING.xs },
});
