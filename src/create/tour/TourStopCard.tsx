import { StyleSheet, View } from 'react-native';
import { MAX_LENGTHS } from '../../core/text/limits';
import { RADIUS, SPACING, useColors } from '../../theme';
import { DateButton } from '../../ui/form/DateButton';
import { TimeButton } from '../../ui/form/TimeButton';
import { Icon } from '../../ui/Icon';
import { IconButton } from '../../ui/IconButton';
import { Text } from '../../ui/Text';
import { TextField } from '../../ui/TextField';
import { nightStartWarning } from '../eventTimes';
import type { TourStopForm } from '../postForm';
import { stopLabel } from './tourStops';

interface TourStopCardProps {
  stop: TourStopForm;
  /** Position in the form, starting at 1. */
  stopNumber: number;
  onChange: (changes: Partial<TourStopForm>) => void;
  onRemove?: () => void;
}

/** Form for one stop of a tour, with its own date, venue and tickets. */
export function TourStopCard({ stop, stopNumber, onChange, onRemove }: TourStopCardProps) {
  const colors = useColors();
  const name = `Stop ${stopNumber}`;
  if (stop.storedAs)
    return (
      <View style={[styles.card, styles.row, { backgroundColor: colors.soft(colors.success) }]}>
        <Icon name="check-circle" size={18} color={colors.softInk(colors.success)} />
        <Text variant="row" style={styles.part}>
          {name} is saved: {stopLabel(stop)}
        </Text>
      </View>
    );
  const night = nightStartWarning(stop.date, stop.hour, stop.timeSet);
  return (
    <View role="group" aria-label={name} style={[styles.card, { backgroundColor: colors.surface }]}>
      <View style={styles.row}>
        <Text variant="row" style={styles.part}>
          {name}
        </Text>
        {onRemove && (
          <IconButton
            kind="plain"
            icon="x-circle"
            iconSize={18}
            label={`Remove stop ${stopNumber}`}
            onPress={onRemove}
          />
        )}
      </View>
      <TextField
        hideLabel
        label={`Venue of stop ${stopNumber}`}
        placeholder="Venue / address *"
        value={stop.venue}
        onChangeText={(venue) => onChange({ venue })}
        characterLimit={MAX_LENGTHS['events.venue_name']}
      />
      <TextField
        hideLabel
        label={`City of stop ${stopNumber}`}
        placeholder="City (e.g. Cape Town)"
        value={stop.city}
        onChangeText={(city) => onChange({ city })}
        characterLimit={MAX_LENGTHS['events.city']}
      />
      <View style={styles.row}>
        <DateButton
          label={`Date of stop ${stopNumber}`}
          empty="Date *"
          day={stop.date}
          onPick={(date) => onChange({ date })}
          style={styles.part}
        />
        <TimeButton
          label={`Time of stop ${stopNumber}`}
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
        label={`Ticket link of stop ${stopNumber}`}
        placeholder="This stop's ticket link (optional)"
        value={stop.ticketUrl}
        onChangeText={(ticketUrl) => onChange({ ticketUrl })}
        characterLimit={MAX_LENGTHS['events.ticket_url']}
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
