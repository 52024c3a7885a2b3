/*
 * One labelled row of five stars that keeps no state of its own: the owner passes value, a tap
 * reports the star's number through onChange, and the row looks different only once the new value
 * comes back.
 */
import { StyleSheet, View } from 'react-native';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';

interface Props {
  label: string;
  /** 0 until a star was tapped. */
  value: number;
  /**
   * Gets 1 to 5. Tapping the chosen star reports it again, so a row can't be set back to 0 from
   * here.
   */
  onChange: (stars: number) => void;
  color: string;
}

export function StarRow({ label, value, onChange, color }: Props) {
  // With value 3, the first three stars are coloured and 27 large, the other two muted and 24, and
  // "3.0" stands at the end. Only the third is checked, as in any radio group.
  return (
    <View style={styles.row}>
      <Text variant="over" style={styles.label}>
        {label}
      </Text>
      <View role="radiogroup" aria-label={label} style={styles.stars}>
        {[1, 2, 3, 4, 5].map((star) => (
          <PressableScale
            key={star}
            accessibilityRole="radio"
            accessibilityLabel={star === 1 ? '1 star' : `${star} stars`}
            accessibilityState={{ checked: star === value }}
            haptic="select"
            onPress={() => onChange(star)}
            style={styles.star}
          >
            <Icon
              name="star"
              // Filled, and its outline.
              material={star <= value}
              size={star <= value ? 27 : 24}
              color={star <= value ? color : 'muted'}
            />
          </PressableScale>
        ))}
      </View>
      <Text variant="row" color="muted" style={styles.value}>
        {value > 0 ? `${value}.0` : ''}
      </Text>
    </View>
  );
}

/**
 * value keeps its width while it is blank, so the stars don't shift at the first tap.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center' },
  // The longest of the three: the stars of all rows stand under each other.
  label: { flexGrow: 1, minWidth: 108 },
  stars: { flexDirection: 'row', flexShrink: 1 },
  star: { width: 38, flexShrink: 1, height: 44, alignItems: 'center', justifyContent: 'center' },
  value: { width: 34, textAlign: 'right', fontVariant: ['tabular-nums'] },
});
