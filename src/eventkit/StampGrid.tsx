import { StyleSheet, View } from 'react-native';
import type { PassportStamp } from '../data/events/stamps';
import { alpha, SPACING, useColors } from '../theme';
import { Icon } from '../ui/Icon';
import { Text } from '../ui/Text';

/** Shows the stamps of a Passport, one for each event attended. */
export function StampGrid({ stamps, size = 64 }: { stamps: readonly PassportStamp[]; size?: number }) {
  return (
    <View role="list" style={styles.grid}>
      {stamps.map((stamp) => (
        <StampBadge key={stamp.id} stamp={stamp} size={size} />
      ))}
    </View>
  );
}

function StampBadge({ stamp, size }: { stamp: PassportStamp; size: number }) {
  const { title, venue_name, stamp_color, stamp_icon } = stamp;
  const colors = useColors();
  const stampColor = stamp_color || colors.primary;
  const color = colors.ink(stampColor);
  const circleStyle = { width: size, height: size, borderRadius: size / 2 };
  return (
    <View role="listitem" style={styles.stamp}>
      <View
        style={[styles.disc, circleStyle, { borderColor: color, backgroundColor: alpha(stampColor, 0.08) }]}
      >
        <Icon name={stamp_icon || 'award'} size={Math.round(size * 0.375)} color={color} />
      </View>
      <Text variant="small" color="text" center numberOfLines={2} style={[styles.name, styles.title]}>
        {title}
      </Text>
      {!!venue_name && (
        <Text variant="small" center numberOfLines={1} style={styles.name}>
          {venue_name}
        </Text>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  grid: { flexDirection: 'row', flexWrap: 'wrap', rowGap: SPACING.lg, paddingTop: SPACING.sm },
  stamp: { width: '33.33%', alignItems: 'center', gap: SPACING.xs, paddingHorizontal: SPACING.xs },
  disc: {
    borderWidth: 2,
    borderStyle: 'dashed',
    alignItems: 'center',
    justifyContent: 'center',
    marginBottom: 2,
  },
  name: { maxWidth: '100%' },
  title: { fontWeight: '800' },
});
