import { StyleSheet, View } from 'react-native';
import { alpha, blendOver, ROW_GAP } from '../../theme';
import { Text } from '../../ui/Text';
import { MONTH_ABBREVIATIONS } from '../nights/wrapped';

const SKYLINE_HEIGHT = 210;
const HOUSE_WIDTH = 21.5;
/** Distance between windows. Storeys get lower if a month has more nights than fit. */
const STOREY_HEIGHT = 17;
const MAX_FULL_STOREYS = 10;
const ROOF_HEIGHT = 14;

/** Background houses: x, width and height. */
const BACKGROUND_HOUSES = [
  [0, 12, 90],
  [16, 24, 90],
  [40, 22, 67],
  [65, 34, 111],
  [102, 26, 70],
  [143, 28, 62],
  [170, 28, 60],
  [197, 28, 113],
  [228, 26, 86],
  [262, 24, 76],
  [288, 24, 102],
  [312, 24, 90],
  [338, 4, 100],
] as const;

/** One house per month, with one lit window per night; the fullest month is brightest. */
export function MonthSkyline({ months, primary }: { months: readonly number[]; primary: string }) {
  const maxCount = Math.max(...months);
  /** Month with the most nights; the first one if several are equal. */
  const fullest = months.indexOf(maxCount);
  const storey = Math.min(STOREY_HEIGHT, (STOREY_HEIGHT * MAX_FULL_STOREYS) / maxCount);
  const backgroundColor = blendOver(alpha(primary, 0.2), '#060a0b');
  return (
    <View aria-hidden importantForAccessibility="no-hide-descendants">
      <View style={styles.sky}>
        {BACKGROUND_HOUSES.map(([left, width, height]) => (
          <View key={left} style={[styles.far, { left, width, height, backgroundColor }]} />
        ))}
        <View style={[styles.far, { left: 123, width: 10, height: 140, backgroundColor }]} />
        <View style={[styles.far, styles.lookout, { backgroundColor }]} />
        <View style={[styles.far, { left: 127, width: 2, height: 180, backgroundColor }]} />
        <View style={styles.lamp} />
        <View style={styles.houses}>
          {months.map((nights, month) => (
            <View
              key={MONTH_ABBREVIATIONS[month]}
              style={[
                styles.house,
                { height: ROOF_HEIGHT + nights * storey, borderTopColor: alpha(primary, nights ? 0.5 : 0.2) },
              ]}
            >
              {Array.from({ length: nights }, (_, night) => (
                <View
                  key={night}
                  style={{
                    height: storey * 0.6,
                    marginBottom: storey * 0.4,
                    marginHorizontal: 3.5,
                    borderRadius: Math.min(2.5, storey * 0.2),
                    backgroundColor:
                      month === fullest ? '#fde7a6' : (month + night) % 3 === 0 ? '#e9a545' : '#e8be6c',
                  }}
                />
              ))}
            </View>
          ))}
        </View>
      </View>
      <View style={styles.months}>
        {MONTH_ABBREVIATIONS.map((name, month) => (
          <Text
            key={name}
            allowFontScaling={false}
            center
            color={month === fullest ? '#ffffff' : 'rgba(255,255,255,0.6)'}
            style={styles.month}
          >
            {name[0]}
          </Text>
        ))}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  sky: { height: SKYLINE_HEIGHT, justifyContent: 'flex-end' },
  far: { position: 'absolute', bottom: 0 },
  lookout: {
    left: 109,
    width: 38,
    height: 24,
    bottom: 134,
    borderTopLeftRadius: 2,
    borderTopRightRadius: 2,
    borderBottomLeftRadius: 12,
    borderBottomRightRadius: 12,
  },
  lamp: {
    position: 'absolute',
    left: 125.5,
    bottom: 180,
    width: 5,
    height: 5,
    borderRadius: 3,
    backgroundColor: '#ff5a52',
  },
  houses: {
    flexDirection: 'row',
    alignItems: 'flex-end',
    justifyContent: 'space-between',
    paddingHorizontal: 20,
  },
  house: {
    width: HOUSE_WIDTH,
    justifyContent: 'flex-end',
    borderTopWidth: 1,
    borderTopLeftRadius: 2,
    borderTopRightRadius: 2,
    backgroundColor: '#060a0b',
  },
  months: {
    flexDirection: 'row',
    justifyContent: 'space-between',
    paddingHorizontal: 20,
    paddingTop: ROW_GAP / 2,
    backgroundColor: '#060a0b',
  },
  month: { width: HOUSE_WIDTH, fontSize: 11, lineHeight: 14, fontWeight: '800' },
});
