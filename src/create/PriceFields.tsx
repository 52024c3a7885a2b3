/*
 * Shows the three standard ticket prices side by side and explains the first one that isn't a
 * valid price. The prices stay as the text the host typed, and validity is worked out anew on each
 * render, so no error state has to be kept or cleared.
 */
import { StyleSheet, type TextInputInstance, View } from 'react-native';
import { isValidPrice } from '../core/money/amount';
import { SPACING } from '../theme';
import { PriceProblem } from '../ui/form/PriceProblem';
import { TextField } from '../ui/TextField';
import type { PostForm } from './postForm';

/**
 * The order sets both the layout and which invalid price counts as first. The const assertion
 * keeps the field names literal, without which PriceField would be any string.
 */
const PRICE_FIELDS = [
  ['entryPrice', 'Entry / Gen (R)', 'e.g. 150'],
  ['vipPrice', 'VIP (R)', 'e.g. 350'],
  ['vvipPrice', 'VVIP (R)', 'e.g. 600'],
] as const;

type PriceField = (typeof PRICE_FIELDS)[number][0];

interface PriceFieldsProps {
  form: Pick<PostForm, PriceField>;
  /**
   * Receives one changed field per keystroke, so the caller must merge it with the other prices.
   */
  set: (changes: Partial<Pick<PostForm, PriceField>>) => void;
  /**
   * Can only confirm a field. The mark for an invalid price comes from isValidPrice, which is
   * checked first.
   */
  isFilled?: (field: PriceField) => true | undefined;
  /** Receives the first field with an invalid price. */
  problemRef?: (input: TextInputInstance | null) => void;
}

/** Fields for the three standard ticket prices. */
export function PriceFields({ form, set, isFilled, problemRef }: PriceFieldsProps) {
  // If VIP and VVIP are both invalid, this is vipPrice: it alone gets problemRef and its text
  // feeds the message, while both fields are still marked as errors. With no invalid price it is
  // undefined and no message shows.
  const invalidField = PRICE_FIELDS.find(([field]) => !isValidPrice(form[field]))?.[0];
  return (
    <>
      <View style={styles.prices}>
        {PRICE_FIELDS.map(([field, label, placeholder]) => (
          <TextField
            key={field}
            ref={field === invalidField ? problemRef : undefined}
            label={label}
            placeholder={placeholder}
            inputMode="decimal"
            maxLength={20}
            valid={isValidPrice(form[field]) ? isFilled?.(field) : false}
            hasError={!isValidPrice(form[field])}
            value={form[field]}
            onChangeText={(text) => set({ [field]: text })}
            style={styles.price}
          />
        ))}
      </View>
      {invalidField && <PriceProblem text={form[invalidField]} />}
    </>
  );
}

/**
 * Aligning to the bottom keeps the inputs level even if one label wraps onto a second line.
 */
const styles = StyleSheet.create({
  prices: { flexDirection: 'row', alignItems: 'flex-end', gap: SPACING.sm },
  price: { flex: 1 },
});
