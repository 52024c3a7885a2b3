/*
 * Shows ratings of one to five stars, as a picker that works like a group of radio buttons and as
 * a read-only row. Neither keeps the rating itself; both draw it from their props.
 */
import { StyleSheet, View } from 'react-native';
import { GOLD, useColors } from '../theme';
import { Icon } from './Icon';
import { PressableScale } from './PressableScale';
import { arrowKeyNavigation } from './rovingFocus';

/**
 * Each entry is a star's key and also the rating it stands for.
 */
const STAR_VALUES = [1, 2, 3, 4, 5];

interface StarPickerProps {
  /** Name of the rated item, for screen readers. */
  label: string;
  /** 0 until the user selects a rating. */
  value: number;
  /**
   * Receives 1 to 5, also when the current star is pressed again; no star reports 0.
   */
  onChange: (stars: number) => void;
  color: string;
}

/**
 * Filling and checking differ: with a value of 3 the first three stars are filled, but only the
 * third is checked, as a radio group has one choice. A value of 0 checks none.
 */
export function StarPicker({ label, value, onChange, color }: StarPickerProps) {
  return (
    <View role="radiogroup" aria-label={label} {...arrowKeyNavigation} style={styles.picker}>
      {STAR_VALUES.map((star) => (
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
            // The material icon is filled, the line icon outlined.
            material={star <= value}
            size={star <= value ? 27 : 24}
            color={star <= value ? color : 'muted'}
          />
        </PressableScale>
      ))}
    </View>
  );
}

/**
 * Screen readers get one label for the whole row. Only whole stars are filled, so 3.7 fills three.
 */
export function StarRating({ count, size = 15 }: { count: number; size?: number }) {
  const colors = useColors();
  return (
    <View role="img" aria-label={`${count} of 5 stars`} style={styles.stars}>
      {STAR_VALUES.map((star) => (
        <Icon
          key={star}
          name="star"
          material
          size={size}
          color={star <= count ? colors.ink(GOLD) : colors.fillStrong}
        />
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  picker: { flexDirection: 'row', flexShrink: 1 },
  star: { width: 38, flexShrink: 1, height: 44, alignItems: 'center', justifyContent: 'center' },
  stars: { flexDirection: 'row', gap: 1 },
});
