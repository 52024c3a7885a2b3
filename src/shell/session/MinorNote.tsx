import type { StyleProp, TextStyle } from 'react-native';
import { useNow } from '../../core/hooks/useMinute';
import { isMinor, UNDER_18_EFFECT } from '../../data/people/age';
import { Text } from '../../ui/Text';

interface Props {
  /** The typed birthday, if it is valid. */
  born: Parameters<typeof isMinor>[0];
  style?: StyleProp<TextStyle>;
}

/**
 * Shown for a birthday under 18. With a typo in the year, an adult would be excluded from events with an age
 * limit for weeks.
 */
export const MinorNote = ({ born, style }: Props) =>
  useNow((now) => isMinor(born, now)) && (
    <Text variant="caption" role="status" style={style}>
      {UNDER_18_EFFECT} Check the year: if you correct it later, Zuzez with an age limit stay closed to you
      for 30 days.
    </Text>
  );
