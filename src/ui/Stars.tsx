import { StyleSheet, View } from 'react-native';
import { GOLD, useRoles } from '../theme';
import { choiceKeys } from './choiceKeys';
import { Icon } from './Icon';
import { PressableScale } from './PressableScale';

const FIVE = [1, 2, 3, 4, 5];

interface PickerProps {
  /** What is rated. */
  label: string;
  /** 0 until a star was tapped. */
  value: number;
  onChange: (stars: number) => void;
  color: string;
}

/** One to five stars to choose from. */
export function StarPicker({ label, value, onChange, color }: PickerProps) {
  return (
    <View role="radiogroup" aria-label={label} {...choiceKeys} style={styles.picker}>
      {FIVE.map((star) => (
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
  );
}

/** How many of five somebody has. */
export function Stars({ count, size = 15 }: { count: number; size?: number }) {
  const roles = useRoles();
  return (
    <View role="img" aria-label={`${count} of 5 stars`} style={styles.stars}>
      {FIVE.map((star) => (
        <Icon
          key={star}
          name="star"
          material
          size={size}
          color={star <= count ? roles.ink(GOLD) : roles.fillStrong}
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
