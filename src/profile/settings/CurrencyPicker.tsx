/*
 * Lets the user pick the currency for prices from chips in an expandable row. The chosen currency
 * and the symbol in use are compared, and a caption explains the case where they differ because
 * there are no exchange rates.
 */
import { CURRENCIES } from '../../core/money/currencies';
import { useCurrency } from '../../device/useCurrency';
import { ChipRow } from '../../ui/ChipRow';
import { DataCredit } from '../../ui/DataCredit';
import { Text } from '../../ui/Text';
import { ExpandableRow } from '../ExpandableRow';

/**
 * A currency whose symbol is its own code shows the code once, instead of the same letters twice.
 */
const CURRENCY_OPTIONS = Object.values(CURRENCIES).map(({ code, symbol, name }) => ({
  key: code,
  accessibilityLabel: `${name} (${code})`,
  label: symbol === code ? code : `${symbol} ${code}`,
}));

export function CurrencyPicker() {
  const { currency, symbol, rate, setCurrency } = useCurrency();
  return (
    <ExpandableRow icon="dollar-sign" title="Currency" value={currency.code} hasSeparator>
      <ChipRow
        label="Currency"
        options={CURRENCY_OPTIONS}
        value={currency.code}
        onChange={setCurrency}
        wrap
      />
      {symbol !== currency.symbol && (
        <Text variant="caption">Prices stay in rand until there are exchange rates.</Text>
      )}
      {rate !== 1 && <DataCredit source="rates" />}
    </ExpandableRow>
  );
}
