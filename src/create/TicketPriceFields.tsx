import { StyleSheet, type TextInputInstance, View } from 'react-native';
import { isValidPrice } from '../core/money/amount';
import { SPACING } from '../theme';
import { Button } from '../ui/Button';
import { FieldGroup } from '../ui/form/FieldGroup';
import { PriceProblem } from '../ui/form/PriceProblem';
import { IconButton } from '../ui/IconButton';
import { Pill } from '../ui/Pill';
import { Text } from '../ui/Text';
import { TextField } from '../ui/TextField';
import { PriceFields } from './PriceFields';
import { MAX_TIER_NAME_LENGTH, type PostForm } from './postForm';
import type { PostEventForm } from './usePostEvent';

const SUGGESTED_TIERS = [
  'Early Bird',
  'Phase 1',
  'Phase 2',
  'Phase 3',
  'Golden Circle',
  'Standing',
  'Seated',
  'Table',
  'Row A',
  'Group',
];

type PriceFormValues = Pick<PostForm, 'entryPrice' | 'vipPrice' | 'vvipPrice' | 'extraTiers'>;

interface TicketPricesProps {
  form: PriceFormValues;
  set: (changes: Partial<PriceFormValues>) => void;
  /** Marks the fields filled from a pasted text. */
  isFilled?: PostEventForm['isFilled'];
  problemRef: (input: TextInputInstance | null) => void;
}

export function TicketPriceFields({ form, set, isFilled, problemRef }: TicketPricesProps) {
  const { extraTiers } = form;
  const add = (name: string) => set({ extraTiers: [...extraTiers, { name, price: '' }] });
  const change = (tierIndex: number, changes: { name?: string; price?: string }) =>
    set({
      extraTiers: extraTiers.map((tier, index) => (index === tierIndex ? { ...tier, ...changes } : tier)),
    });
  return (
    <FieldGroup label="Ticket Prices & Entry (Optional)" valid={isFilled?.('extraTiers')}>
      <PriceFields form={form} set={set} isFilled={isFilled} problemRef={problemRef} />
      <Text variant="small" style={styles.more}>
        PHASES, ROWS / ZONES & CUSTOM TIERS (Optional)
      </Text>
      <View style={styles.quick}>
        {SUGGESTED_TIERS.map((name) => (
          <Pill
            key={name}
            small
            label={`+ ${name}`}
            accessibilityLabel={`Add ${name}`}
            onPress={() => {
              if (!extraTiers.some((tier) => tier.name === name)) add(name);
            }}
          />
        ))}
      </View>
      {extraTiers.map((tier, tierIndex) => (
        <View key={tierIndex} style={styles.tierBox}>
          <View style={styles.tier}>
            <TextField
              hideLabel
              label={`Name of tier ${tierIndex + 1}`}
              placeholder="Tier name (e.g. Phase 2 / Golden Circle)"
              characterLimit={MAX_TIER_NAME_LENGTH}
              value={tier.name}
              onChangeText={(name) => change(tierIndex, { name })}
              style={styles.name}
            />
            <TextField
              hideLabel
              label={`Price of ${tier.name || `tier ${tierIndex + 1}`}`}
              placeholder="Price (R)"
              inputMode="decimal"
              maxLength={20}
              value={tier.price}
              onChangeText={(price) => change(tierIndex, { price })}
              hasError={!isValidPrice(tier.price)}
              style={styles.price}
            />
            <IconButton
              kind="plain"
              icon="x-circle"
              iconSize={18}
              label={`Remove ${tier.name || `tier ${tierIndex + 1}`}`}
              onPress={() => set({ extraTiers: extraTiers.filter((_, index) => index !== tierIndex) })}
              style={styles.remove}
            />
          </View>
          <PriceProblem text={tier.price} />
        </View>
      ))}
      <Button
        kind="ghost"
        icon="plus-circle"
        label="Add ticket tier"
        onPress={() => add('')}
        style={styles.add}
      />
    </FieldGroup>
  );
}

const styles = StyleSheet.create({
  price: { flex: 1 },
  more: { marginTop: SPACING.xs },
  quick: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACING.sm },
  tierBox: { gap: SPACING.xs },
  tier: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  name: { flex: 1.8 },
  remove: { marginHorizontal: -SPACING.sm },
  add: { alignSelf: 'flex-start' },
});
