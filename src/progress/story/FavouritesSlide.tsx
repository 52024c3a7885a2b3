import { StyleSheet, View } from 'react-native';
import { GUTTER, RADIUS, ROW_GAP, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import type { WrappedYear } from '../nights/wrapped';

interface FavouriteProps {
  icon: string;
  heading: string;
  name: string;
  times?: string;
}

function Favourite({ icon, heading, name, times }: FavouriteProps) {
  const colors = useColors();
  return (
    <View style={[styles.row, { backgroundColor: colors.surface, borderColor: colors.edge }]}>
      <View style={[styles.tile, { backgroundColor: colors.tint }]}>
        <Icon name={icon} size={24} color="primaryInk" />
      </View>
      <View style={styles.words}>
        <Text variant="over">{heading}</Text>
        <Text variant="title" role="none" numberOfLines={2}>
          {name}
        </Text>
        {times && <Text variant="caption">{times}</Text>}
      </View>
    </View>
  );
}

export function FavouritesSlide({ wrapped: { topVenue, topScene, busiestMonth } }: { wrapped: WrappedYear }) {
  return (
    <View style={styles.slide}>
      {topVenue && (
        <Favourite
          icon="map-pin"
          heading="HOME BASE"
          name={topVenue.name}
          times={`${topVenue.count} touch downs`}
        />
      )}
      {topScene && <Favourite icon="zap" heading="YOUR SCENE" name={topScene.name.toUpperCase()} />}
      {busiestMonth && (
        <Favourite
          icon="calendar"
          heading="BIGGEST MONTH"
          name={busiestMonth.name}
          times={`${busiestMonth.count} check-ins`}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  slide: { alignSelf: 'stretch', gap: ROW_GAP },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: GUTTER,
    padding: GUTTER,
    borderRadius: RADIUS.card,
    borderWidth: 1,
  },
  tile: { width: 52, height: 52, borderRadius: 14, alignItems: 'center', justifyContent: 'center' },
  words: { flex: 1, minWidth: 0, gap: 2 },
});
