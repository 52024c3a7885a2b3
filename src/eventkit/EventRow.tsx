import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { thumb } from '../core/text/thumb';
import { ROW_GAP, SPACING } from '../theme';
import { SmartImage } from '../ui/media/SmartImage';
import { PressableScale } from '../ui/PressableScale';
import { Text } from '../ui/Text';

const FADED_PICTURE_OPACITY = 0.55;

interface EventRowProps {
  title: string;
  picture: string | null | undefined;
  /** Accessibility label of the whole row. */
  label: string;
  size?: number;
  titleLines?: number;
  /** Set for past and cancelled events. */
  isFaded?: boolean;
  /** Shown on the corner of the picture. */
  badge?: ReactNode;
  /** Shown above the title, such as the category. */
  aboveTitle?: ReactNode;
  /** Shown below the title. */
  children?: ReactNode;
  /** Shown before the picture. */
  start?: ReactNode;
  /** Shown at the end of the row. */
  end?: ReactNode;
  onPress: () => void;
  style?: StyleProp<ViewStyle>;
}

export function EventRow({
  title,
  picture,
  label,
  size = 60,
  titleLines = 1,
  isFaded = false,
  badge,
  aboveTitle,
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
          style={{
            width: size,
            height: size,
            borderRadius: 12,
            opacity: isFaded ? FADED_PICTURE_OPACITY : 1,
          }}
        />
        <View style={styles.badge}>{badge}</View>
      </View>
      <View style={styles.text}>
        {aboveTitle}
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
