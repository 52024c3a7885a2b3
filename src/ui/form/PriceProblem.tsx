import { invalidPriceText, isValidPrice } from '../../core/money/amount';
import { useColors } from '../../theme';
import { Text } from '../Text';

/** Stands below a price that is none, while it is typed. */
export function PriceProblem({ text = '' }: { text?: string }) {
  const colors = useColors();
  if (isValidPrice(text)) return null;
  return (
    <Text role="status" variant="caption" color={colors.ink(colors.danger)}>
      {invalidPriceText(text)}
    </Text>
  );
}
