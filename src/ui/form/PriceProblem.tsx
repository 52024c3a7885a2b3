import { invalidPriceText, isValidPrice } from '../../core/money/amount';
import { useColors } from '../../theme';
import { Text } from '../Text';

/** Shows an error below the field while the typed price is invalid. */
export function PriceProblem({ text = '' }: { text?: string }) {
  const colors = useColors();
  if (isValidPrice(text)) return null;
  return (
    <Text role="status" variant="caption" color={colors.ink(colors.danger)}>
      {invalidPriceText(text)}
    </Text>
  );
}
