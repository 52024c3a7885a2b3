import { Pressable, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { GeoUtils } from '../../core/geo';
import { ATTRIBUTIONS } from '../../core/settings/attributions';
import { openLink } from '../../core/text/links';
import { withKmUnit } from '../../core/text/numbers';
import { useColors } from '../../theme';
import { Text } from '../../ui/Text';
import type { EventsMapState } from './EventsMap';

const SCALE_STEPS_KM = [0.1, 0.2, 0.5, 1, 2, 5, 10, 20, 50, 100, 200, 500, 1000];
const MAX_SCALE_WIDTH = 110;

/** Shows the attribution of the street map, or the scale of the offline map. */
export function MapAttribution({ map, style }: { map: EventsMapState; style?: StyleProp<ViewStyle> }) {
  const { streets, view } = map;
  if (streets) {
    return (
      <Pressable
        role="link"
        hitSlop={12}
        onPress={() => void openLink(ATTRIBUTIONS.places.url)}
        style={style}
      >
        <Text variant="small" numberOfLines={1} style={styles.credit}>
          {streets.credit || ATTRIBUTIONS.places.label}
        </Text>
      </Pressable>
    );
  }
  return view && <MapScale view={view} style={style} />;
}

function MapScale({
  view: { window, scale },
  style,
}: {
  view: NonNullable<EventsMapState['view']>;
  style?: StyleProp<ViewStyle>;
}) {
  const colors = useColors();
  const lat = (window.south + window.north) / 2;
  const kmPerPoint = GeoUtils.getDistance(lat, window.west, lat, window.west + scale);
  const km = SCALE_STEPS_KM.findLast((step) => step / kmPerPoint <= MAX_SCALE_WIDTH) ?? SCALE_STEPS_KM[0];
  return (
    <View style={[styles.scale, style]}>
      <View style={[styles.bar, { width: km / kmPerPoint, borderColor: colors.muted }]} />
      <Text variant="small" style={styles.credit}>
        {km < 1 ? `${km * 1000} m` : withKmUnit(km)}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  credit: { fontSize: 11, fontWeight: '500' },
  scale: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  bar: { height: 6, borderWidth: 1.5, borderTopWidth: 0 },
});
