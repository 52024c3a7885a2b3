import type { StyleProp, TextStyle } from 'react-native';
import { useNow } from '../../core/hooks/useMinute';
import { isMinor, UNDER_18_EFFECT } from '../../data/people/age';
import { Text } from '../../ui/Text';

interface Props {
  /** As it is typed, if it can be right. */
  born: Parameters<typeof isMinor>[0];
  style?: StyleProp<TextStyle>;
}

/** Beside a birthday that makes somebody under 18: with a slip in the year an adult's ticket opens no door for weeks. */
export const MinorNote = ({ born, style }: Props) =>
  useNow((now) => isMinor(born, now)) && (
    <Text variant="caption" role="status" style={style}>
      {UNDER_18_EFFECT} Check the year: if you correct it later, Zuzez with an age limit stay closed to you
      for 30 days.
    </Text>
  );
