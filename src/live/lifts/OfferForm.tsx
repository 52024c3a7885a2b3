/*
 * Takes the details of a lift, posts it and reports its id to the board. The draft holds the id
 * along with area, seats and note, so an attempt after coming back still goes out under the same
 * one. Success can show in two ways, as the answer to the write or as the offer turning up among
 * those on the board, and both lead to finish. Time turns a picked hour and minute into the ISO
 * strings that are sent.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { hasBroken } from '../../core/backend/backendClient';
import { useBusy } from '../../core/hooks/useBusy';
import { useDraft } from '../../core/hooks/useDraft';
import { useToday } from '../../core/hooks/useMinute';
import { tell, tellUnsure } from '../../core/tell';
import { newId } from '../../core/text/ids';
import { clock, clockAt, dateAt, localDay } from '../../core/time/time';
import { type CarpoolOffer, Lifts } from '../../data/events/night/lifts';
import { refusalText } from '../../data/kit/refusal';
import type { Event } from '../../data/records';
import { tellRefusal } from '../../eventkit/answer/tellTooYoung';
import { RADIUS, ROW_GAP, SPACING, useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { Group } from '../../ui/form/Group';
import { TimeButton } from '../../ui/form/TimeButton';
import { TextField } from '../../ui/TextField';
import { ToggleRow } from '../../ui/ToggleRow';
import { useArrived } from '../useArrived';
import { seatsOf, timeLabel } from './liftText';

interface Props {
  event: Pick<Event, 'id' | 'event_time' | 'end_time'>;
  userId: string;
  /** What stands on the board. */
  offers: readonly Pick<CarpoolOffer, 'id'>[];
  onPosted: (id: string) => void;
  onCancel: () => void;
}

/**
 * Seats are text because the field edits text; seatsOf makes the number on posting. The casts
 * widen the two times, which would otherwise have the type null alone and refuse a picked value.
 */
const EMPTY = {
  area: '',
  seats: '2',
  note: '',
  leaves: null as string | null,
  isReturning: false,
  returns: null as string | null,
};

/** Offers a lift. Its draft survives leaving the page, without the times: those of another day would mislead. */
export function OfferForm({ event, userId, offers, onPosted, onCancel }: Props) {
  const roles = useRoles();
  // The same id with each attempt: it may have arrived after all.
  const [typed, setTyped] = useState(() => ({ ...EMPTY, id: newId() }));
  const [isPosting, startPosting, endPosting] = useBusy();
  // Merges into the latest state, so that a change to one field keeps the others. The id isn't
  // among the fields of its type, but a restored draft brings its own along.
  const put = (change: Partial<typeof EMPTY>) => setTyped((now) => ({ ...now, ...change }));
  const { id, area, seats, note } = typed;
  // Area or note must be filled for a draft to be worth keeping, since seats start at '2' anyway.
  // A kept draft whose id is already on the board did arrive, so it isn't put back as if it were
  // unsent.
  const { clearDraft } = useDraft(
    `draft:lift:${event.id}:${userId}`,
    () => (area || note ? { id, area, seats, note } : {}),
    (kept) => offers.some((offer) => offer.id === kept.id) || put(kept),
  );
  // The shared end of both ways to success. Without clearing the draft, the next form would start
  // with a lift that is already posted.
  const finish = () => {
    clearDraft();
    tell('Lift offer posted!', 'success');
    onPosted(id);
  };
  useArrived({ id, isSending: isPosting, rows: offers }, finish);

  // The fields are checked before the busy flag is taken, so a missing area or a wrong seat count
  // leaves the form free for the next try.
  async function handlePostOffer() {
    // Null for whatever isn't 1 to 10, such as '0', '11' or an empty field. A valid count is at
    // least 1, so the falsy check below catches nothing else.
    const free = seatsOf(seats);
    if (!area.trim()) return tell('Add your departure area', 'info');
    if (!free) return tell('Seats must be 1–10', 'info');
    if (!startPosting()) return;
    // Taken before the write, so that hasBroken is asked about this attempt and not about an
    // earlier break.
    const since = Date.now();
    // The catch turns a rejection into the result of refusalText, so one variable carries both
    // success and refusal. A return time picked before the toggle was switched off stays in the
    // form but is sent as null.
    const answer = await Lifts.offer({
      id,
      event_id: event.id,
      driver_id: userId,
      seats_available: free,
      departure_area: area.trim(),
      departure_time: typed.leaves,
      return_trip: typed.isReturning,
      return_time: typed.isReturning ? typed.returns : null,
      note: note.trim() || null,
    }).catch(refusalText);
    endPosting();
    // The order matters: true is success; no text together with a broken connection leaves the
    // outcome open, so the user is told it is unsure; the rest is a refusal, with 'Try again.'
    // where it has no text.
    if (answer === true) return finish();
    if (!answer && hasBroken(since)) return tellUnsure('Your lift may not be posted yet');
    tellRefusal(`Could not post offer. ${answer || 'Try again.'}`);
  }

  return (
    <View style={[styles.form, { backgroundColor: roles.surface, borderColor: roles.edge }]}>
      <TextField
        label="DEPARTURE AREA *"
        placeholder="e.g. Sandton, Rosebank"
        most={200}
        value={typed.area}
        onChangeText={(area) => put({ area })}
      />
      <Time
        label="DEPARTURE TIME"
        empty="Tap to set time"
        begins={event.event_time}
        value={typed.leaves}
        onChange={(leaves) => put({ leaves })}
      />
      <TextField
        label="SEATS AVAILABLE"
        inputMode="numeric"
        maxLength={2}
        value={typed.seats}
        onChangeText={(seats) => put({ seats })}
      />
      <ToggleRow
        title="Return trip?"
        caption="I'll also drive riders back"
        value={typed.isReturning}
        onChange={(isReturning) => put({ isReturning })}
      />
      {typed.isReturning && (
        <Time
          label="RETURN TIME"
          empty="Tap to set return time"
          begins={event.end_time}
          value={typed.returns}
          onChange={(returns) => put({ returns })}
        />
      )}
      <TextField
        label="NOTE (optional)"
        placeholder="Any extra info for riders..."
        multiline
        most={5000}
        value={typed.note}
        onChangeText={(note) => put({ note })}
      />
      <View style={styles.buttons}>
        <Button
          kind="secondary"
          label="Cancel"
          disabled={isPosting}
          onPress={() => {
            // Cancelling gives up the draft, unlike leaving the page, which doesn't pass through
            // here.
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

interface TimeProps {
  label: string;
  empty: string;
  /** Where the choice begins: the event's own hour is near the one that is looked for. */
  begins: string | null;
  value: string | null;
  onChange: (value: string | null) => void;
}

/**
 * Picks a time of day, or null when cleared. The picker starts from the value, else from the
 * event's hour, else from 20:00. With begins '18:30' and no value it starts at 18:30, but isSet
 * stays false, so the suggestion isn't taken for a choice.
 */
function Time({ label, empty, begins, value, onChange }: TimeProps) {
  const today = useToday();
  const from = value || dateAt(today, begins || '20:00');
  // clockAt shifts the date so that its UTC fields hold the clock time to show, as timeLabel
  // relies on too. The local getters would shift it a second time by the device's zone.
  const at = from ? clockAt(from) : null;
  return (
    <Group label={label}>
      <TimeButton
        label={label}
        icon="clock"
        empty={empty}
        hour={at?.getUTCHours() ?? 20}
        minute={at?.getUTCMinutes() ?? 0}
        isSet={!!value}
        text={timeLabel(value)}
        onPick={(hour, minute) => onChange(dateAt(localDay(), clock(hour, minute))?.toISOString() ?? null)}
        onClear={() => onChange(null)}
      />
    </Group>
  );
}

const styles = StyleSheet.create({
  buttons: { flexDirection: 'row', gap: ROW_GAP },
  post: { flex: 1 },
  form: { gap: ROW_GAP, borderWidth: 1, borderRadius: RADIUS.glass, padding: SPACING.md },
});
