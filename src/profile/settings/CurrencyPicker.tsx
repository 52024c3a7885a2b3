import { CURRENCIES } from '../../core/money/currencies';
import { useCurrency } from '../../device/useCurrency';
import { ChipRow } from '../../ui/ChipRow';
import { Credit } from '../../ui/Credit';
import { Text } from '../../ui/Text';
import { Unfolding } from '../Unfolding';

const OPTIONS = Object.values(CURRENCIES).map(({ code, symbol, name }) => ({
  key: code,
  accessibilityLabel: `${name} (${code})`,
  label: symbol === code ? code : `${symbol} ${code}`,
}));

/** In which money prices are shown. */
export function CurrencyPicker() {
  const { currency, symbol, rate, setCurrency } = useCurrency();
  return (
    <Unfolding icon="dollar-sign" title="Currency" value={currency.code} line>
      <ChipRow label="Currency" options={OPTIONS} value={currency.code} onChange={setCurrency} wrap />
      {symbol !== currency.symbol && (
        <Text variant="caption">Prices stay in rand until there are exchange rates.</Text>
      )}
      {rate !== 1 && <Credit of="rates" />}
    </Unfolding>
  );
}
