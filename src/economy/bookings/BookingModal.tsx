import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { MAX_LENGTHS } from '../../core/text/limits';
import type { ServiceNode } from '../../data/economy/market';
import { useIsOffline } from '../../device/network/useIsOffline';
import { useCurrency } from '../../device/useCurrency';
import { ROW_GAP, SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { ChipRow } from '../../ui/ChipRow';
import { FieldGroup } from '../../ui/form/FieldGroup';
import { Icon } from '../../ui/Icon';
import { Sheet } from '../../ui/overlay/Sheet';
import { Text } from '../../ui/Text';
import { TextField } from '../../ui/TextField';
import { BookingConfirmation } from './BookingConfirmation';
import { NO_PAYMENT_NOTE } from './bookingText';
import { type BookingForm, CARGO_TYPES, useCreateBooking } from './useCreateBooking';

interface Props {
  provider: ServiceNode;
  currentUserId: string;
  onClose: () => void;
  /** Called when the provider's offer has changed since it was fetched. */
  onRefused?: () => void;
}

const EMPTY_BOOKING_FORM: BookingForm = { cargo: 'Furniture', pickup: '', dropoff: '', when: '' };

const TEXT_FIELDS = [
  ['pickup', 'Pickup Address', 'Enter pickup address...', MAX_LENGTHS['service_bookings.pickup_address']],
  [
    'dropoff',
    'Drop-off Address',
    'Enter drop-off address...',
    MAX_LENGTHS['service_bookings.dropoff_address'],
  ],
  ['when', 'Date & Time', 'e.g. 2026-05-15 09:00', MAX_LENGTHS['service_bookings.scheduled_at']],
] as const;

/** Books a provider. The booking stays open until the client marks the job as done. */
export function BookingModal({ provider, currentUserId, onClose, onRefused }: Props) {
  const colors = useColors();
  const money = useCurrency().format;
  const isOffline = useIsOffline();
  const { price, type, booking, isLocking, lock } = useCreateBooking(provider, currentUserId, onRefused);
  const [job, setJob] = useState(EMPTY_BOOKING_FORM);
  const updateForm = (change: Partial<BookingForm>) => setJob((now) => ({ ...now, ...change }));
  const hasInput = !!(job.pickup || job.dropoff || job.when);

  if (booking) return <BookingConfirmation booking={booking} onClose={onClose} />;
  return (
    <Sheet
      title={`Book ${provider.username}`}
      caption={type ?? undefined}
      onClose={onClose}
      maxHeight={0.9}
      closeOnBackdrop={!hasInput}
      isUnsaved={hasInput && !isLocking}
      footer={
        <>
          <View style={styles.price}>
            <Icon name="tag" size={18} color="muted" />
            <Text color="muted">
              Estimated:{' '}
              <Text variant="number" color={colors.ink(colors.success)}>
                {money(price)}
              </Text>
            </Text>
          </View>
          <Button
            icon="calendar"
            label="Book"
            busy={isLocking}
            disabled={isOffline}
            onPress={() => void lock(job)}
          />
          <Text variant="caption" center style={styles.note}>
            {NO_PAYMENT_NOTE}
          </Text>
          {isOffline && (
            <Text variant="caption" center>
              You need a connection for this.
            </Text>
          )}
        </>
      }
    >
      <View style={styles.form}>
        <FieldGroup label="Cargo Type">
          <ChipRow
            label="Cargo Type"
            wrap
            options={CARGO_TYPES.map((key) => ({ key, label: key }))}
            value={job.cargo}
            onChange={(cargo) => updateForm({ cargo })}
          />
        </FieldGroup>
        {TEXT_FIELDS.map(([key, label, placeholder, maxLength]) => (
          <TextField
            key={key}
            label={label}
            placeholder={placeholder}
            characterLimit={maxLength}
            value={job[key]}
            onChangeText={(text) => updateForm({ [key]: text })}
          />
        ))}
      </View>
    </Sheet>
  );
}

const styles = StyleSheet.create({
  form: { gap: 16, paddingBottom: SPACING.sm },
  price: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm, marginBottom: ROW_GAP },
  note: { marginTop: SPACING.sm },
});
