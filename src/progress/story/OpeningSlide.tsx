import { StyleSheet, View } from 'react-native';
import { SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';

export function OpeningSlide({ year }: { year: number }) {
  const colors = useColors();
  return (
    <View style={styles.slide}>
      <View style={[styles.disc, { backgroundColor: colors.tint }]}>
        <Icon name="award" size={56} color="primaryInk" />
      </View>
      <Text color="primaryInk" allowFontScaling={false} style={styles.year}>
        {year}
      </Text>
      <Text variant="display" center style={styles.name}>
        {'NIGHTLIFE\nWRAPPED'}
      </Text>
      <Text color="muted" center>
        {'Your year in review, 100% verified.\nNo inflated numbers. Just real vibes.'}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  slide: { alignItems: 'center', gap: SPACING.md },
  disc: { width: 112, height: 112, borderRadius: 56, alignItems: 'center', justifyContent: 'center' },
  year: { fontSize: 96, lineHeight: 104, fontWeight: '900', letterSpacing: -4 },
  name: { fontSize: 36, lineHeight: 40, letterSpacing: 1 },
});
