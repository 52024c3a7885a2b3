import { StyleSheet, View } from 'react-native';
import type { SeatRequestStatus } from '../../data/events/night/carpools';
import { useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import { statusMeta } from './carpoolText';

interface Props {
  status: SeatRequestStatus | null;
  /** Reason why no seat can be requested. */
  unavailableText?: string;
}

/** Status of a seat request as plain text, without an action. */
export function SeatStatusText({ status, unavailableText = 'Full' }: Props) {
  const colors = useColors();
  const { label, color, icon } = status
    ? statusMeta(status, colors.primary)
    : { label: unavailableText, color: colors.danger, icon: 'x' };
  const ink = colors.ink(color);
  return (
    <View role="status" style={styles.state}>
      <Icon name={icon} size={18} color={ink} />
      <Text variant="row" color={ink}>
        {label}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  state: { minHeight: 44, flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: 6 },
});
