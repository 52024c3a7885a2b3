import { StyleSheet, View } from 'react-native';
import { thumb } from '../../core/text/thumb';
import type { TrendingItem } from '../../data/ranking/trendingManager';
import type { TrendingModalProps } from '../../eventkit/card/props';
import { ROW_GAP, SPACING, useRoles } from '../../theme';
import { Icon } from '../../ui/Icon';
import { SmartImage } from '../../ui/media/SmartImage';
import { Sheet } from '../../ui/overlay/Sheet';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { trendingName } from '../TrendingStrip';

/** Everything that trends, in its order. */
export default function TrendingModal({ trending, onSelectEvent, onClose }: TrendingModalProps) {
  return (
    <Sheet title="Trending Zuzez" maxHeight={0.9} onClose={onClose}>
      {trending.map((row, at) => (
        <TrendingRow
          key={row.event_id ?? at}
          row={row}
          leads={at < 3}
          onPress={() => {
            onClose();
            onSelectEvent(row);
          }}
        />
      ))}
    </Sheet>
  );
}

function TrendingRow({ row, leads, onPress }: { row: TrendingItem; leads: boolean; onPress: () => void }) {
  const roles = useRoles();
  const name = trendingName(row);
  const vibing = `${row.rsvp_count || row.going || 0} vibing`;
  return (
    <PressableScale
      accessibilityLabel={`Trending: ${name}, ${vibing}`}
      scaleTo={0.98}
      onPress={onPress}
      style={styles.row}
    >
      <View>
        <SmartImage source={thumb.thumbnail(row.image)} style={styles.picture} />
        <View style={[styles.badge, { backgroundColor: leads ? roles.primary : roles.scrim }]}>
          <Icon name="trending-up" size={13} color={leads ? roles.onPrimary : '#ffffff'} />
        </View>
      </View>
      <View style={styles.text}>
        <Text variant="row" numberOfLines={1}>
          {name}
        </Text>
        <View style={styles.meta}>
          <Icon name="zap" size={13} color="primaryInk" />
          <Text variant="small" numberOfLines={1} style={styles.count}>
            {vibing}
          </Text>
          {!!row.address && (
            <>
              <Icon name="map-pin" size={13} color="muted" style={styles.pin} />
              <Text variant="small" numberOfLines={1} style={styles.place}>
                {row.address}
              </Text>
            </>
          )}
        </View>
      </View>
      <Icon name="chevron-right" size={17} color="muted" />
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: ROW_GAP, paddingVertical: 6, borderRadius: 14 },
  picture: { width: 70, height: 70, borderRadius: 12 },
  badge: {
    position: 'absolute',
    top: 5,
    left: 5,
    width: 24,
    height: 24,
    borderRadius: 12,
    alignItems: 'center',
    justifyContent: 'center',
  },
  text: { flex: 1, minWidth: 0, gap: SPACING.xs },
  meta: { flexDirection: 'row', alignItems: 'center', gap: SPACING.xs },
  count: { flexShrink: 0 },
  pin: { marginLeft: 6 },
  place: { flexShrink: 1 },
});
