import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { groupThousands, pluralize } from '../../core/text/numbers';
import { alpha, GUTTER, useColors } from '../../theme';
import { BrandLogo } from '../../ui/BrandLogo';
import { gradient } from '../../ui/gradient';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import type { WrappedYear } from '../nights/wrapped';
import { MonthSkyline } from './MonthSkyline';

/** Design size; the card is scaled to fit. */
const CARD_WIDTH = 342;
const CARD_HEIGHT = 604;
const MAX_SCALE = 1.3;
const MAX_DIGITS_WIDTH = 306;

/** Image of the recap for sharing: always dark, and without pressable elements. */
export function WrappedShareCard({ wrapped, months }: { wrapped: WrappedYear; months: readonly number[] }) {
  const { primary, scrimInk } = useColors();
  const [scale, setScale] = useState(0);
  /** Digit widths differ between system fonts, so measure them. */
  const [digits, setDigits] = useState(MAX_DIGITS_WIDTH);
  const { year, headline, total, venueCount, cityCount } = wrapped;
  const ink = scrimInk(primary);
  const glow = gradient(
    `radial-gradient(circle at 50% 52%, ${alpha(ink, 0.5)}, ${alpha(ink, 0.16)} 42%, ${alpha(ink, 0)} 70%)`,
  );
  return (
    <View
      onLayout={({ nativeEvent: { layout } }) =>
        setScale(Math.min(layout.width / CARD_WIDTH, layout.height / CARD_HEIGHT, MAX_SCALE))
      }
      style={styles.room}
    >
      <View
        accessible
        role="img"
        aria-label={`${year} WRAPPED. ${headline}. ${pluralize(total, 'night')}, ${pluralize(venueCount, 'venue')}, ${pluralize(cityCount, 'city', 'cities')}`}
        style={[
          styles.card,
          { borderColor: alpha(ink, 0.4), opacity: scale ? 1 : 0, transform: [{ scale }] },
        ]}
      >
        <View style={[styles.light, glow]} />
        <View style={styles.brand}>
          <BrandLogo size={28} />
          <Text allowFontScaling={false} color="#ffffff" style={styles.name}>
            DAV OROZO
          </Text>
          <Icon name="award" size={22} color={ink} />
        </View>
        <View style={styles.year}>
          <Text
            allowFontScaling={false}
            color={ink}
            onLayout={({ nativeEvent: { layout } }) => setDigits(layout.width)}
            style={[styles.digits, { transform: [{ scale: Math.min(1, MAX_DIGITS_WIDTH / digits) }] }]}
          >
            {year}
          </Text>
        </View>
        <View style={styles.wrapped}>
          {[...'WRAPPED'].map((letter, index) => (
            <Text key={index} allowFontScaling={false} color="#ffffff" style={styles.letter}>
              {letter}
            </Text>
          ))}
        </View>
        <MonthSkyline months={months} primary={ink} />
        <View style={styles.foot}>
          <Text allowFontScaling={false} color="#ffffff" numberOfLines={2} style={styles.headline}>
            {headline}
          </Text>
          <View style={styles.figures}>
            {(
              [
                [total, 'Nights'],
                [venueCount, 'Venues'],
                [cityCount, 'Cities'],
              ] as const
            ).map(([value, label]) => (
              <View key={label} style={styles.figure}>
                <Text
                  allowFontScaling={false}
                  color="#ffffff"
                  style={[styles.value, value > 999 && styles.narrower]}
                >
                  {groupThousands(value)}
                </Text>
                <Text allowFontScaling={false} color="rgba(255,255,255,0.75)" style={styles.label}>
                  {label}
                </Text>
              </View>
            ))}
          </View>
        </View>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  room: { flex: 1, alignSelf: 'stretch', alignItems: 'center', justifyContent: 'center' },
  card: {
    width: CARD_WIDTH,
    height: CARD_HEIGHT,
    flexShrink: 0,
    borderRadius: 22,
    borderWidth: 1,
    overflow: 'hidden',
    backgroundColor: '#060a0b',
  },
  light: { position: 'absolute', top: 0, left: 0, right: 0, height: 420 },
  brand: { flexDirection: 'row', alignItems: 'center', gap: 10, paddingTop: 18, paddingHorizontal: 20 },
  name: { flex: 1, fontSize: 14, lineHeight: 18, fontWeight: '900', letterSpacing: 1.2 },
  year: { height: 122, flexDirection: 'row', alignItems: 'center', justifyContent: 'center' },
  // Negative letter spacing would cut off the last digit, so extend the box.
  digits: {
    flexShrink: 0,
    paddingRight: 6,
    fontSize: 132,
    lineHeight: 122,
    fontWeight: '900',
    letterSpacing: -6,
  },
  wrapped: { flexDirection: 'row', justifyContent: 'space-between', paddingHorizontal: 24 },
  letter: { fontSize: 20, lineHeight: 24, fontWeight: '900' },
  foot: { flex: 1, justifyContent: 'space-evenly', paddingHorizontal: 20, backgroundColor: '#060a0b' },
  headline: { fontSize: 26, lineHeight: 30, fontWeight: '900', letterSpacing: -0.5 },
  figures: {
    flexDirection: 'row',
    gap: GUTTER,
    paddingTop: 10,
    borderTopWidth: 1,
    borderTopColor: 'rgba(255,255,255,0.2)',
  },
  figure: { flex: 1 },
  value: { fontSize: 36, lineHeight: 40, fontWeight: '900', letterSpacing: -1 },
  narrower: { fontSize: 28 },
  label: { fontSize: 14, lineHeight: 18, fontWeight: '600' },
});
