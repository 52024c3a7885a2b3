import { StyleSheet, View } from 'react-native';
import { isPrice } from '../../core/money/amount';
import type { Money } from '../../core/money/currency';
import { tell } from '../../core/tell';
import { readEventPlaces } from '../../data/events/door/eventPlaces';
import { useRead } from '../../data/kit/useRead';
import type { RsvpTier } from '../../data/records';
import { useCurrency } from '../../device/useCurrency';
import { RADIUS, SPACING, useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { Group } from '../../ui/form/Group';
import { PriceFault } from '../../ui/form/PriceFault';
import { IconButton } from '../../ui/IconButton';
import { Text } from '../../ui/Text';
import { TextField } from '../../ui/TextField';
import { TIER_LETTERS } from '../form';
import { newTier, type OpenTier, openTier, reopened, tierFault, withoutTier, withTier } from './tiers';

interface TierFieldsProps {
  eventId: string;
  tiers: RsvpTier[];
  onChange: (tiers: RsvpTier[]) => void;
  /** The tier that is being typed: it is saved with the others. */
  open: OpenTier | null;
  setOpen: (tier: OpenTier | null) => void;
}

const terms = ({ price, capacity, sold_out }: RsvpTier, holders: number, money: Money) =>
  [
    Number(price) > 0 ? money(price) : 'Free',
    Number(capacity) > 0 && `${capacity} spot${Number(capacity) === 1 ? '' : 's'}`,
    sold_out && 'Sold out',
    sold_out && holders > 0 && `${holders} ${holders === 1 ? 'guest keeps' : 'guests keep'} it`,
  ]
    .filter(Boolean)
    .join(' · ');

/** The experiences that guests choose from when they answer. */
export function TierFields({ eventId, tiers, onChange, open, setOpen }: TierFieldsProps) {
  const roles = useRoles();
  const money = useCurrency().format;
  // Whoever could not be counted is found by the backend when the changes are saved.
  const { value: places } = useRead(eventId, async () => (tiers.length ? readEventPlaces(eventId) : null));
  /** What was typed into one tier stays when another is opened. */
  const turnTo = (next: OpenTier) => {
    if (open?.id === next.id) return;
    const fault = open && tierFault(open);
    if (fault) return tell(fault, 'error');
    if (open) onChange(withTier(tiers, open));
    setOpen(next);
  };
  return (
    <Group
      label="VIP Tiers"
      end={<Button kind="smallOutline" icon="plus" label="Add Tier" onPress={() => turnTo(newTier())} />}
    >
      {tiers.map((tier, at) => {
        const name = tier.name || 'Unnamed';
        const holders = places?.taken[tier.id] ?? 0;
        return (
          <View
            key={tier.id}
            style={[styles.tier, at > 0 && { borderTopWidth: 1, borderTopColor: roles.line }]}
          >
            <View style={styles.text}>
              <Text variant="row">{name}</Text>
              <Text variant="caption">{terms(tier, holders, money)}</Text>
            </View>
            <IconButton
              kind="plain"
              icon="edit-2"
              iconSize={18}
              color={roles.muted}
              label={`Edit ${name}`}
              onPress={() => turnTo(openTier(tier))}
            />
            {tier.sold_out && (
              <IconButton
                kind="plain"
                icon="rotate-ccw"
                iconSize={18}
                color={roles.muted}
                label={`Sell ${name} again`}
                onPress={() => onChange(reopened(tiers, tier))}
              />
            )}
            {!(tier.sold_out && holders) && (
              <IconButton
                kind="plain"
                icon="trash-2"
                iconSize={18}
                color={roles.ink(roles.danger)}
                label={`Remove ${name}`}
                onPress={() => {
                  onChange(withoutTier(tiers, tier, holders));
                  // Saved with the event, its form would bring it back.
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
          isKnown={tiers.some(({ id }) => id === open.id)}
          onChange={(changes) => setOpen({ ...open, ...changes })}
          onCancel={() => setOpen(null)}
          onDone={() => {
            onChange(withTier(tiers, open));
            setOpen(null);
          }}
        />
      )}
    </Group>
  );
}

interface TierFormProps {
  tier: OpenTier;
  isKnown: boolean;
  onChange: (changes: Partial<OpenTier>) => void;
  onCancel: () => void;
  onDone: () => void;
}

function TierForm({ tier, isKnown, onChange, onCancel, onDone }: TierFormProps) {
  const roles = useRoles();
  return (
    <View style={[styles.form, { borderColor: roles.line }]}>
      <TextField
        hideLabel
        autoFocus
        label="Tier name"
        placeholder="Tier name (e.g. VIP, Table)"
        most={TIER_LETTERS}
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
          fault={!isPrice(tier.price)}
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
      <PriceFault typed={tier.price} />
      <View style={styles.pair}>
        <Button kind="secondary" label="Cancel" onPress={onCancel} style={styles.part} />
        <Button
          kind="soft"
          label={isKnown ? 'Update Tier' : 'Add Tier'}
          accessibilityLabel={isKnown ? 'Update this tier' : 'Add this tier'}
          disabled={!tier.name.trim() || !isPrice(tier.price)}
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
