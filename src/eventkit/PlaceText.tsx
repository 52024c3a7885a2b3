import type { ComponentProps } from 'react';
import { StyleSheet, View } from 'react-native';
import { Text } from '../ui/Text';
import { placeName } from './eventText';
import { type Placed, useOtherCity } from './otherCity';

interface Props extends Pick<ComponentProps<typeof Text>, 'variant' | 'color'> {
  event: Placed;
}

/** Where it is, in one line: however long the venue's name is, another city than the viewer's own stays in sight. */
export function PlaceText({ event, ...look }: Props) {
  const name = placeName(event);
  const city = useOtherCity(event);
  return (
    <View style={styles.line}>
      {!!name && (
        <Text {...look} numberOfLines={1} style={styles.name}>
          {name}
        </Text>
      )}
      {!!city && (
        <Text {...look} numberOfLines={1} style={styles.city}>
          {name ? `, ${city}` : city}
        </Text>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  line: { flexDirection: 'row', flexShrink: 1, minWidth: 0 },
  name: { flexShrink: 1 },
  city: { flexShrink: 0, maxWidth: '100%' },
});
