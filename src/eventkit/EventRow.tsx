import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { thumb } from '../core/text/thumb';
import { ROW_GAP, SPACING } from '../theme';
import { SmartImage } from '../ui/media/SmartImage';
import { PressableScale } from '../ui/PressableScale';
import { Text } from '../ui/Text';

interface EventRowProps {
  title: string;
  picture: string | null | undefined;
  /** The whole row in words. */
  label: string;
  size?: number;
  /** Lies on the picture's corner. */
  badge?: ReactNode;
  /** What kind of event it is, over the title. */
  over?: ReactNode;
  /** What stands under the title. */
  children?: ReactNode;
  /** What stands at the row's end. */
  end?: ReactNode;
  onPress: () => void;
}

/** An event as one row of a list. */
export function EventRow({
  title,
  picture,
  label,
  size = 60,
  badge,
  over,
  children,
  end,
  onPress,
}: EventRowProps) {
  return (
    <PressableScale accessibilityLabel={label} scaleTo={0.98} onPress={onPress} style={styles.row}>
      <View>
        <SmartImage
          source={thumb.thumbnail(picture)}
          style={{ width: size, height: size, borderRadius: 12 }}
        />
        <View style={styles.badge}>{badge}</View>
      </View>
      <View style={styles.text}>
        {over}
        <Text variant="row" numberOfLines={1}>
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
