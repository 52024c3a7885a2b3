import { isPrice, noPrice } from '../../core/money/amount';
import { useRoles } from '../../theme';
import { Text } from '../Text';

/** Stands below a price that is none, while it is typed. */
export function PriceFault({ typed = '' }: { typed?: string }) {
  const roles = useRoles();
  if (isPrice(typed)) return null;
  return (
    <Text role="status" variant="caption" color={roles.ink(roles.danger)}>
      {noPrice(typed)}
    </Text>
  );
}
