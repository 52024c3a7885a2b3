import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useBusy } from '../../core/hooks/useBusy';
import { useDraft } from '../../core/hooks/useDraft';
import { useToday } from '../../core/hooks/useMinute';
import { newId } from '../../core/text/ids';
import { formatClock, instantAt, localDay, toLocalClock } from '../../core/time/time';
import { showToast, showUnconfirmedToast } from '../../core/toast';
import { type CarpoolOffer, Carpools } from '../../data/events/night/carpools';
import type { Event } from '../../data/records';
import { showRsvpRefusal } from '../../eventkit/rsvp/ageLimitPrompts';
import { RADIUS, ROW_GAP, SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { FieldGroup } from '../../ui/form/FieldGroup';
import { TimeButton } from '../../ui/form/TimeButton';
import { TextField } from '../../ui/TextField';
import { ToggleRow } from '../../ui/ToggleRow';
import { useLateConfirmation } from '../useLateConfirmation';
import { parseSeatCount, timeLabel } from './carpoolText';

interface Props {
  event: Pick<Event, 'id' | 'event_time' | 'end_time'>;
  userId: string;
  /** Carpools currently on the board. */
  offers: readonly Pick<CarpoolOffer, 'id'>[];
  onPosted: (id: string) => void;
  onCancel: () => void;
}

const EMPTY_OFFER = {
  area: '',
  seats: '2',
  note: '',
  leaves: null as string | null,
  isReturning: false,
  returns: null as string | null,
};

/** Form to offer a carpool. The draft is saved without times, which would be wrong on another day. */
export function CarpoolOfferForm({ event, userId, offers, onPosted, onCancel }: Props) {
  const colors = useColors();
  // Use the same id for each attempt: an earlier one may have been stored.
  const [values, setValues] = useState(() => ({ ...EMPTY_OFFER, id: newId() }));
  const [isPosting, startPosting, endPosting] = useBusy();
  const updateForm = (change: Partial<typeof EMPTY_OFFER>) => setValues((now) => ({ ...now, ...change }));
  const { id, area, seats, note } = values;
  const { clearDraft } = useDraft(
    `draft:lift:${event.id}:${userId}`,
    () => (area || note ? { id, area, seats, note } : {}),
    (restored) => offers.some((offer) => offer.id === restored.id) || updateForm(restored),
  );
  const handlePosted = () => {
    clearDraft();
    showToast('Lift offer posted!', 'success');
    onPosted(id);
  };
  useLateConfirmation({ id, isSending: isPosting, rows: offers }, handlePosted);

  async function handlePostOffer() {
    const seatCount = parseSeatCount(seats);
    if (!area.trim()) return showToast('Add your departure area', 'info');
    if (!seatCount) return showToast('Seats must be 1–10', 'info');
    if (!startPosting()) return;
    const { isStored, reason } = await Carpools.offer({
      id,
      event_id: event.id,
      driver_id: userId,
      seats_available: seatCount,
      departure_area: area.trim(),
      departure_time: values.leaves,
      return_trip: values.isReturning,
      return_time: values.isReturning ? values.returns : null,
      note: note.trim() || null,
    });
    endPosting();
    if (isStored) return handlePosted();
    if (isStored === undefined) return showUnconfirmedToast('Your lift may not be posted yet');
    showRsvpRefusal(`Could not post offer. ${reason || 'Try again.'}`);
  }

  return (
    <View style={[styles.form, { backgroundColor: colors.surface, borderColor: colors.edge }]}>
      <TextField
        label="DEPARTURE AREA *"
        placeholder="e.g. Sandton, Rosebank"
        characterLimit={200}
        value={values.area}
        onChangeText={(area) => updateForm({ area })}
      />
      <TimeField
        label="DEPARTURE TIME"
        empty="Tap to set time"
        initialTime={event.event_time}
        value={values.leaves}
        onChange={(leaves) => updateForm({ leaves })}
      />
      <TextField
        label="SEATS AVAILABLE"
        inputMode="numeric"
        maxLength={2}
        value={values.seats}
        onChangeText={(seats) => updateForm({ seats })}
      />
      <ToggleRow
        title="Return trip?"
        caption="I'll also drive riders back"
        value={values.isReturning}
        onChange={(isReturning) => updateForm({ isReturning })}
      />
      {values.isReturning && (
        <TimeField
          label="RETURN TIME"
          empty="Tap to set return time"
          initialTime={event.end_time}
          value={values.returns}
          onChange={(returns) => updateForm({ returns })}
        />
      )}
      <TextField
        label="NOTE (optional)"
        placeholder="Any extra info for riders..."
        multiline
        characterLimit={5000}
        value={values.note}
        onChangeText={(note) => updateForm({ note })}
      />
      <View style={styles.buttons}>
        <Button
          kind="secondary"
          label="Cancel"
          disabled={isPosting}
          onPress={() => {
            clearDraft();
            onCancel();
          }}
        />
        <Button
          kind="soft"
          label="Post Offer"
          busy={isPosting}
          onPress={() => void handlePostOffer()}
          style={styles.post}
        />
      </View>
    </View>
  );
}

interface TimeFieldProps {
  label: string;
  empty: string;
  /** Initial time of the picker, based on the event's own time. */
  initialTime: string | null;
  value: string | null;
  onChange: (value: string | null) => void;
}

function TimeField({ label, empty, initialTime, value, onChange }: TimeFieldProps) {
  const today = useToday();
  const from = value || instantAt(today, initialTime || '20:00');
  const localTime = from ? toLocalClock(from) : null;
  return (
    <FieldGroup label={label}>
      <TimeButton
        label={label}
        icon="clock"
        empty={empty}
        hour={localTime?.getUTCHours() ?? 20}
        minute={localTime?.getUTCMinutes() ?? 0}
        isSet={!!value}
        text={timeLabel(value)}
        onPick={(hour, minute) =>
          onChange(instantAt(localDay(), formatClock(hour, minute))?.toISOString() ?? null)
        }
        onClear={() => onChange(null)}
      />
    </FieldGroup>
  );
}

const styles = StyleSheet.create({
  buttons: { flexDirection: 'row', gap: ROW_GAP },
  post: { flex: 1 },
  form: { gap: ROW_GAP, borderWidth: 1, borderRadius: RADIUS.glass, padding: SPACING.md },
});
