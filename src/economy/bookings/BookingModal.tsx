import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { MOST } from '../../core/text/limits';
import type { ServiceNode } from '../../data/economy/market';
import { useIsOffline } from '../../device/network/useIsOffline';
import { useCurrency } from '../../device/useCurrency';
import { ROW_GAP, SPACING, useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { ChipRow } from '../../ui/ChipRow';
import { Group } from '../../ui/form/Group';
import { Icon } from '../../ui/Icon';
import { Sheet } from '../../ui/overlay/Sheet';
import { Text } from '../../ui/Text';
import { TextField } from '../../ui/TextField';
import { NO_PAYMENT } from './booking';
import { ProofOfArrival } from './ProofOfArrival';
import { CARGO_TYPES, type Job, useBooking } from './useBooking';

interface Props {
  provider: ServiceNode;
  currentUserId: string;
  onClose: () => void;
  /** What the provider offers has changed since it was read. */
  onRefused?: () => void;
}

const EMPTY: Job = { cargo: 'Furniture', pickup: '', dropoff: '', when: '' };

const FIELDS = [
  ['pickup', 'Pickup Address', 'Enter pickup address...', MOST['service_bookings.pickup_address']],
  ['dropoff', 'Drop-off Address', 'Enter drop-off address...', MOST['service_bookings.dropoff_address']],
  ['when', 'Date & Time', 'e.g. 2026-05-15 09:00', MOST['service_bookings.scheduled_at']],
] as const;

/** Books a provider; the booking stays open until the client marks the job as done. */
export function BookingModal({ provider, currentUserId, onClose, onRefused }: Props) {
  const roles = useRoles();
  const money = useCurrency().format;
  const isOffline = useIsOffline();
  const { price, type, booking, isLocking, lock } = useBooking(provider, currentUserId, onRefused);
  const [job, setJob] = useState(EMPTY);
  const put = (change: Partial<Job>) => setJob((now) => ({ ...now, ...change }));
  const isBegun = !!(job.pickup || job.dropoff || job.when);

  if (booking) return <ProofOfArrival booking={booking} onClose={onClose} />;
  return (
    <Sheet
      title={`Book ${provider.username}`}
      caption={type ?? undefined}
      onClose={onClose}
      maxHeight={0.9}
      closeOnVeil={!isBegun}
      isUnsaved={isBegun && !isLocking}
      footer={
        <>
          <View style={styles.price}>
            <Icon name="tag" size={18} color="muted" />
            <Text color="muted">
              Estimated:{' '}
              <Text variant="number" color={roles.ink(roles.success)}>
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
            {NO_PAYMENT}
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
        <Group label="Cargo Type">
          <ChipRow
            label="Cargo Type"
            wrap
            options={CARGO_TYPES.map((key) => ({ key, label: key }))}
            value={job.cargo}
            onChange={(cargo) => put({ cargo })}
          />
        </Group>
        {FIELDS.map(([key, label, placeholder, most]) => (
          <TextField
            key={key}
            label={label}
            placeholder={placeholder}
            most={most}
            value={job[key]}
            onChangeText={(text) => put({ [key]: text })}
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
