import { StyleSheet, type TextInputInstance, View } from 'react-native';
import { isPrice } from '../core/money/amount';
import { SPACING } from '../theme';
import { PriceFault } from '../ui/form/PriceFault';
import { TextField } from '../ui/TextField';
import type { PostForm } from './form';

const PRICES = [
  ['entryPrice', 'Entry / Gen (R)', 'e.g. 150'],
  ['vipPrice', 'VIP (R)', 'e.g. 350'],
  ['vvipPrice', 'VVIP (R)', 'e.g. 600'],
] as const;

type Price = (typeof PRICES)[number][0];

interface PriceFieldsProps {
  form: Pick<PostForm, Price>;
  set: (changes: Partial<Pick<PostForm, Price>>) => void;
  isFilled?: (field: Price) => true | undefined;
  /** Is given the first field that holds no price. */
  keep?: (input: TextInputInstance | null) => void;
}

/** The three prices that most events have. */
export function PriceFields({ form, set, isFilled, keep }: PriceFieldsProps) {
  const wrong = PRICES.find(([field]) => !isPrice(form[field]))?.[0];
  return (
    <>
      <View style={styles.prices}>
        {PRICES.map(([field, label, placeholder]) => (
          <TextField
            key={field}
            ref={field === wrong ? keep : undefined}
            label={label}
            placeholder={placeholder}
            inputMode="decimal"
            maxLength={20}
            valid={isPrice(form[field]) ? isFilled?.(field) : false}
            fault={!isPrice(form[field])}
            value={form[field]}
            onChangeText={(text) => set({ [field]: text })}
            style={styles.price}
          />
        ))}
      </View>
      {wrong && <PriceFault typed={form[wrong]} />}
    </>
  );
}

const styles = StyleSheet.create({
  prices: { flexDirection: 'row', alignItems: 'flex-end', gap: SPACING.sm },
  price: { flex: 1 },
});
