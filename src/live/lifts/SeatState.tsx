import { StyleSheet, View } from 'react-native';
import type { RequestStatus } from '../../data/events/night/lifts';
import { useRoles } from '../../theme';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import { statusMeta } from './liftText';

interface Props {
  status: RequestStatus | null;
  /** Why there is no seat to ask for. */
  none?: string;
}

/** What became of a request, in words: there is nothing to press. */
export function SeatState({ status, none = 'Full' }: Props) {
  const roles = useRoles();
  const { label, color, icon } = status
    ? statusMeta(status, roles.primary)
    : { label: none, color: roles.danger, icon: 'x' };
  const ink = roles.ink(color);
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
