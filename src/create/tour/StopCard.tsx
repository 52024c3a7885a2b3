import { StyleSheet, View } from 'react-native';
import { MOST } from '../../core/text/limits';
import { RADIUS, SPACING, useRoles } from '../../theme';
import { DayButton } from '../../ui/form/DayButton';
import { TimeButton } from '../../ui/form/TimeButton';
import { Icon } from '../../ui/Icon';
import { IconButton } from '../../ui/IconButton';
import { Text } from '../../ui/Text';
import { TextField } from '../../ui/TextField';
import { nightStart } from '../days';
import type { TourStop } from '../form';
import { stopName } from './stops';

interface StopCardProps {
  stop: TourStop;
  /** Counted from 1, as they stand in the form. */
  place: number;
  onChange: (changes: Partial<TourStop>) => void;
  onRemove?: () => void;
}

/** One city of a tour: where, when, and its own tickets. */
export function StopCard({ stop, place, onChange, onRemove }: StopCardProps) {
  const roles = useRoles();
  const name = `Stop ${place}`;
  if (stop.storedAs)
    return (
      <View style={[styles.card, styles.row, { backgroundColor: roles.soft(roles.success) }]}>
        <Icon name="check-circle" size={18} color={roles.softInk(roles.success)} />
        <Text variant="row" style={styles.part}>
          {name} is saved: {stopName(stop)}
        </Text>
      </View>
    );
  const night = nightStart(stop.date, stop.hour, stop.timeSet);
  return (
    <View role="group" aria-label={name} style={[styles.card, { backgroundColor: roles.surface }]}>
      <View style={styles.row}>
        <Text variant="row" style={styles.part}>
          {name}
        </Text>
        {onRemove && (
          <IconButton
            kind="plain"
            icon="x-circle"
            iconSize={18}
            label={`Remove stop ${place}`}
            onPress={onRemove}
          />
        )}
      </View>
      <TextField
        hideLabel
        label={`Venue of stop ${place}`}
        placeholder="Venue / address *"
        value={stop.venue}
        onChangeText={(venue) => onChange({ venue })}
        most={MOST['events.venue_name']}
      />
      <TextField
        hideLabel
        label={`City of stop ${place}`}
        placeholder="City (e.g. Cape Town)"
        value={stop.city}
        onChangeText={(city) => onChange({ city })}
        most={MOST['events.city']}
      />
      <View style={styles.row}>
        <DayButton
          label={`Date of stop ${place}`}
          empty="Date *"
          day={stop.date}
          onPick={(date) => onChange({ date })}
          style={styles.part}
        />
        <TimeButton
          label={`Time of stop ${place}`}
          empty="Time"
          hour={stop.hour}
          minute={stop.minute}
          isSet={stop.timeSet}
          onPick={(hour, minute) => onChange({ hour, minute, timeSet: true })}
          style={styles.part}
        />
      </View>
      {night && <Text variant="caption">{night}</Text>}
      <TextField
        hideLabel
        label={`Ticket link of stop ${place}`}
        placeholder="This stop's ticket link (optional)"
        value={stop.ticketUrl}
        onChangeText={(ticketUrl) => onChange({ ticketUrl })}
        most={MOST['events.ticket_url']}
        inputMode="url"
        autoCapitalize="none"
        autoCorrect={false}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  card: { borderRadius: RADIUS.input, padding: SPACING.md, gap: SPACING.sm },
  row: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  part: { flex: 1 },
});
