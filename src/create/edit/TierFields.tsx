/*
 * Lists an event's ticket tiers with buttons to edit, reopen and remove them, and shows a form
 * below for the one being edited. The component keeps no copy of the tiers or the typed text: the
 * parent holds both and gets a whole new list through `onChange`, or new form values through
 * `setOpen`. Typed text joins the list here when the form's own button is pressed or another tier
 * is opened. Seat counts read for the event decide whether a removed tier disappears or stays as
 * sold out.
 */
import { StyleSheet, View } from 'react-native';
import { isValidPrice } from '../../core/money/amount';
import type { FormatMoney } from '../../core/money/currency';
import { showToast } from '../../core/toast';
import { readEventSeats } from '../../data/events/door/eventSeats';
import { useRead } from '../../data/kit/useRead';
import type { RsvpTier } from '../../data/records';
import { useCurrency } from '../../device/useCurrency';
import { RADIUS, SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { FieldGroup } from '../../ui/form/FieldGroup';
import { PriceProblem } from '../../ui/form/PriceProblem';
import { IconButton } from '../../ui/IconButton';
import { Text } from '../../ui/Text';
import { TextField } from '../../ui/TextField';
import { MAX_TIER_NAME_LENGTH } from '../postForm';
import {
  applyTierForm,
  createTier,
  removeTier,
  reopenTier,
  type TierFormValues,
  tierProblem,
  toTierForm,
} from './tierForm';

interface TierFieldsProps {
  eventId: string;
  tiers: RsvpTier[];
  onChange: (tiers: RsvpTier[]) => void;
  /** Tier being edited; it is saved together with the others. */
  open: TierFormValues | null;
  setOpen: (tier: TierFormValues | null) => void;
}

/**
 * Builds the caption under a tier's name. Parts that don't apply turn into false and are filtered
 * out, so a capacity of 0, meaning unlimited, shows nothing. A sold-out tier with price 0,
 * capacity 16 and 3 holders reads "Free · 16 spots · Sold out · 3 guests keep it".
 */
const terms = ({ price, capacity, sold_out }: RsvpTier, holderCount: number, money: FormatMoney) =>
  [
    Number(price) > 0 ? money(price) : 'Free',
    Number(capacity) > 0 && `${capacity} spot${Number(capacity) === 1 ? '' : 's'}`,
    sold_out && 'Sold out',
    sold_out && holderCount > 0 && `${holderCount} ${holderCount === 1 ? 'guest keeps' : 'guests keep'} it`,
  ]
    .filter(Boolean)
    .join(' · ');

/** Editor for the ticket tiers that guests choose from when they RSVP. */
export function TierFields({ eventId, tiers, onChange, open, setOpen }: TierFieldsProps) {
  const colors = useColors();
  const money = useCurrency().format;
  // If the request fails, the backend still checks for ticket holders when the changes are saved.
  const { value: seats } = useRead(eventId, async () => (tiers.length ? readEventSeats(eventId) : null));
  /** Keeps the current input when another tier is opened. */
  const openTierForm = (next: TierFormValues) => {
    // Pressing edit on the tier that is already open must do nothing, or the stored values would
    // replace what was typed.
    if (open?.id === next.id) return;
    // Checked before applying, because `applyTierForm` saves an unreadable price as 0. On a
    // problem the current form stays open and the other tier is not opened. An untouched new form
    // passes, and applying it adds nothing since its name is blank.
    const problem = open && tierProblem(open);
    if (problem) return showToast(problem, 'error');
    if (open) onChange(applyTierForm(tiers, open));
    setOpen(next);
  };
  return (
    <FieldGroup
      label="VIP Tiers"
      end={
        <Button kind="smallOutline" icon="plus" label="Add Tier" onPress={() => openTierForm(createTier())} />
      }
    >
      {tiers.map((tier, index) => {
        const name = tier.name || 'Unnamed';
        // Counts as 0 while the seats are loading or when they could not be read, so the remove
        // button then shows for sold-out tiers too.
        const holderCount = seats?.taken[tier.id] ?? 0;
        return (
          <View
            key={tier.id}
            style={[styles.tier, index > 0 && { borderTopWidth: 1, borderTopColor: colors.line }]}
          >
            <View style={styles.text}>
              <Text variant="row">{name}</Text>
              <Text variant="caption">{terms(tier, holderCount, money)}</Text>
            </View>
            <IconButton
              kind="plain"
              icon="edit-2"
              iconSize={18}
              color={colors.muted}
              label={`Edit ${name}`}
              onPress={() => openTierForm(toTierForm(tier))}
            />
            {tier.sold_out && (
              <IconButton
                kind="plain"
                icon="rotate-ccw"
                iconSize={18}
                color={colors.muted}
                label={`Sell ${name} again`}
                onPress={() => onChange(reopenTier(tiers, tier))}
              />
            )}
            {!(tier.sold_out && holderCount) && (
              <IconButton
                kind="plain"
                icon="trash-2"
                iconSize={18}
                color={colors.ink(colors.danger)}
                label={`Remove ${name}`}
                onPress={() => {
                  // With holders the tier stays in the list, marked as sold out, and its remove
                  // button goes away. With none it is dropped from the list.
                  onChange(removeTier(tiers, tier, holderCount));
                  // Close its form, or saving the event would restore the deleted tier.
                  if (open?.id === tier.id) setOpen(null);
                }}
              />
            )}
          </View>
        );
      })}
      {open && (
        <TierForm
          tier={open}
          isExisting={tiers.some(({ id }) => id === open.id)}
          onChange={(changes) => setOpen({ ...open, ...changes })}
          onCancel={() => setOpen(null)}
          onDone={() => {
            // The list must take over the values before the form closes, since `open` is the only
            // place that holds the typed text.
            onChange(applyTierForm(tiers, open));
            setOpen(null);
          }}
        />
      )}
    </FieldGroup>
  );
}

interface TierFormProps {
  tier: TierFormValues;
  /**
   * True if the tier's id is already in the list. It only changes the wording of the button, as
   * `applyTierForm` finds out by id whether to replace or append.
   */
  isExisting: boolean;
  /**
   * Receives just the edited field, which the parent merges into the open tier, so the other
   * fields keep their text.
   */
  onChange: (changes: Partial<TierFormValues>) => void;
  onCancel: () => void;
  onDone: () => void;
}

/**
 * Form without state of its own. Its done button needs a name that isn't blank and a valid price,
 * which is stricter than the check on switching tiers, where an empty form may pass.
 */
function TierForm({ tier, isExisting, onChange, onCancel, onDone }: TierFormProps) {
  const colors = useColors();
  return (
    <View style={[styles.form, { borderColor: colors.line }]}>
      <TextField
        hideLabel
        autoFocus
        label="Tier name"
        placeholder="Tier name (e.g. VIP, Table)"
        characterLimit={MAX_TIER_NAME_LENGTH}
        value={tier.name}
        onChangeText={(name) => onChange({ name })}
      />
      <TextField
        hideLabel
        label="Tier description"
        placeholder="Description (optional)"
        value={tier.description}
        onChangeText={(description) => onChange({ description })}
      />
      <View style={styles.pair}>
        <TextField
          hideLabel
          label="Tier price"
          placeholder="Price (0 = Free)"
          inputMode="decimal"
          value={tier.price}
          hasError={!isValidPrice(tier.price)}
          onChangeText={(price) => onChange({ price })}
          style={styles.part}
        />
        <TextField
          hideLabel
          label="Tier capacity"
          placeholder="Capacity (0 = ∞)"
          inputMode="numeric"
          value={tier.capacity}
          onChangeText={(capacity) => onChange({ capacity })}
          style={styles.part}
        />
      </View>
      <PriceProblem text={tier.price} />
      <View style={styles.pair}>
        <Button kind="secondary" label="Cancel" onPress={onCancel} style={styles.part} />
        <Button
          kind="soft"
          label={isExisting ? 'Update Tier' : 'Add Tier'}
          accessibilityLabel={isExisting ? 'Update this tier' : 'Add this tier'}
          disabled={!tier.name.trim() || !isValidPrice(tier.price)}
          onPress={onDone}
          style={styles.part}
        />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  tier: { flexDirection: 'row', alignItems: 'center', minHeight: 56 },
  text: { flex: 1, minWidth: 0 },
  form: { gap: SPACING.sm, padding: SPACING.md, borderWidth: 1, borderRadius: RADIUS.input },
  pair: { flexDirection: 'row', gap: SPACING.sm },
  part: { flex: 1 },
});
