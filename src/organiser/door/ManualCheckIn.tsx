/*
 * Finds a guest among those going and checks them in by typed name or ticket reference. One text
 * field drives both the list's search and the check-in request, and pressing a row merely fills
 * that field. Results are applied to the visible rows here and passed to the parent, which keeps
 * the counts. Once the door is closed, the same list remains for searching only.
 */
import { useRef, useState } from 'react';
import { StyleSheet, type TextInputInstance, View } from 'react-native';
import { useBusy } from '../../core/hooks/useBusy';
import { useNow } from '../../core/hooks/useMinute';
import { groupThousands } from '../../core/text/numbers';
import { showToast } from '../../core/toast';
import { type DoorGuest, GuestAdmission } from '../../data/events/door/guestAdmission';
import type { GuestListEntry } from '../../data/events/door/guestList';
import { ticketReference } from '../../data/events/door/ticketCode';
import type { EventCounts } from '../../data/events/eventCounts';
import { isDoorClosed } from '../../data/events/eventHours';
import type { Event } from '../../data/records';
import { selectFieldText } from '../../device/selectFieldText';
import { SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { IconButton } from '../../ui/IconButton';
import { showConfirm } from '../../ui/overlay/prompts';
import { Pill } from '../../ui/Pill';
import { Text } from '../../ui/Text';
import { TextField } from '../../ui/TextField';
import { useGuestList } from '../useGuestList';
import { PagedGuestList } from './PagedGuestList';
import { ResultBanner } from './ResultBanner';
import { useAdmission } from './useAdmission';
import { MANUAL_CHECK_IN_TEXTS } from './verdict';

interface ManualCheckInProps {
  event: Event;
  /**
   * Undefined until known, which shows as a dash.
   */
  counts: EventCounts | undefined;
  /** Hides the heading, because the keyboard leaves little room. */
  isLow?: boolean;
  onArrival: (guest: DoorGuest) => void;
  /**
   * `checkedInCount` is the total after the undo, not a difference.
   */
  onUndone: (guest: GuestListEntry, checkedInCount: number) => void;
}

/**
 * Checks guests in by name or reference, if their phone is dead. Works by keyboard: type, Enter, repeat.
 * After the event it only shows who came.
 */
export function ManualCheckIn({ event, counts, isLow, onArrival, onUndone }: ManualCheckInProps) {
  const eventId = event.id;
  const colors = useColors();
  // Switches off the check-in button, Enter and undo while the panel stays open.
  const isOver = useNow((now) => isDoorClosed(event, now));
  const [text, setText] = useState('');
  const field = useRef<TextInputInstance>(null);
  // Strips one leading # or @. The second trim removes a space behind it, so " @ sam " becomes
  // "sam". Input of only "@" becomes empty, which disables checking in.
  const searchText = text.trim().replace(/^[#@]/, '').trim();
  const guests = useGuestList(eventId, { text: searchText, status: 'going' });
  // The parent hears of the arrival first, then the loaded rows are patched, so the pill changes
  // without a reload. Rows are matched by `user_id`, because the admission result identifies the
  // guest by user.
  const { verdict, isBusy, admit, clear } = useAdmission((guest) => {
    onArrival(guest);
    const { user_id, admitted_at: checked_in_at } = guest;
    guests.change((row) => (row.user_id === user_id ? { ...row, checked_in_at } : row));
  });
  const [isUndoing, startUndoing, endUndoing] = useBusy();
  // The lock is taken after the confirmation, so cancelling leaves nothing to release. If another
  // undo is already running, `startUndoing` returns false and this one stops.
  const undo = async (guest: GuestListEntry) => {
    const isConfirmed = await showConfirm({
      title: `Undo the check-in of @${guest.username}?`,
      message: 'They count as not here yet, and can be checked in again.',
      action: 'Undo',
    });
    if (!isConfirmed || !startUndoing()) return;
    const result = await GuestAdmission.undo(eventId, guest);
    endUndoing();
    // The presence of `refusal` marks a failure, even when its value is null or undefined; the
    // general message then stands in. Rows and counts stay untouched in that case.
    if ('refusal' in result)
      return showToast(result.refusal ?? 'The check-in could not be undone. Try again.', 'error');
    if (!isBusy) clear();
    // Patches the row at once, so the guest shows as pending before the reload below has finished.
    guests.change((row) => (row.id === guest.id ? { ...row, checked_in_at: null } : row));
    onUndone(guest, result.door);
    // The list may have been stale: another device has checked the guest in again.
    guests.reload();
  };

  const doCheckIn = async () => {
    // Wait for the response. Once the offline result is shown, the user can retry or check in the next guest.
    if (!searchText || (isBusy && !verdict)) return;
    // Select the text, so that the next name replaces it.
    field.current?.focus();
    // Selects the raw `text`, which is what the field holds, not the stripped search text.
    if (field.current) selectFieldText(field.current, text);
    // The request keeps the `searchText` of this submission, so typing on doesn't change who is
    // checked in.
    const request = () => GuestAdmission.admitByName(eventId, searchText);
    const result = await admit({ eventId, guest: searchText, request, texts: MANUAL_CHECK_IN_TEXTS });
    if (result?.ok) setText((now) => (now === text ? '' : now));
  };
  // Only fills in the name; Enter or the button must still confirm it. The @ added here is
  // stripped again by `searchText`.
  const choose = ({ username }: GuestListEntry) => {
    // Clear the previous result; a pending request continues.
    if (!isBusy) clear();
    setText(`@${username}`);
    field.current?.focus();
  };

  // The Undo button needs a checked-in guest and an open door. `submitBehavior="submit"` keeps the
  // field focused after Enter, so the next name can be typed straight away. The check button shows
  // as busy only until a verdict appears, matching the guard in `doCheckIn`, which allows a new
  // attempt from then on.
  return (
    <PagedGuestList
      guests={guests}
      empty={searchText ? 'Nobody on the guest list matches.' : 'Nobody is going yet.'}
      caption={({ id }) => ticketReference(id)}
      end={({ checked_in_at }) =>
        checked_in_at ? (
          <Pill small icon="check" label="IN" color={colors.success} selected />
        ) : (
          <Text variant="label" color="muted">
            {isOver ? 'Not checked in' : 'Pending'}
          </Text>
        )
      }
      statusLabel={({ checked_in_at }) => (checked_in_at ? 'in' : isOver ? 'not checked in' : 'pending')}
      onPress={choose}
      action={(guest) =>
        guest.checked_in_at &&
        !isOver && (
          <Button
            kind="smallQuiet"
            label="Undo"
            accessibilityLabel={`Undo the check-in of @${guest.username}`}
            disabled={isUndoing}
            onPress={() => void undo(guest)}
          />
        )
      }
      top={
        <View style={styles.top}>
          {!isLow && !isOver && <Text variant="over">VERIFY TICKET AT DOOR</Text>}
          <View style={styles.row}>
            <TextField
              ref={field}
              label={isOver ? 'Search guests' : "Enter the guest's @username"}
              hideLabel={!isOver}
              hint={isOver ? undefined : "Enter the guest's @username"}
              placeholder="Ticket ref or @username..."
              value={text}
              onChangeText={setText}
              autoFocus={!isOver}
              autoCapitalize="none"
              autoCorrect={false}
              autoComplete="off"
              returnKeyType="done"
              submitBehavior="submit"
              onSubmitEditing={isOver ? undefined : () => void doCheckIn()}
              style={styles.field}
            />
            {!isOver && (
              <IconButton
                kind={searchText ? 'solid' : 'fill'}
                icon="check"
                label="Check in"
                size={48}
                busy={isBusy && !verdict}
                disabled={!searchText}
                onPress={() => void doCheckIn()}
              />
            )}
          </View>
          {verdict && <ResultBanner result={verdict} />}
          <Text variant="over">
            {`CHECKED IN — ${counts ? `${groupThousands(counts.door)} / ${groupThousands(counts.going)}` : '—'}`}
          </Text>
        </View>
      }
    />
  );
}

/**
 * `flex-end` lines the button up with the bottom of the field, whatever the field shows above its
 * input.
 */
const styles = StyleSheet.create({
  top: { gap: SPACING.md, paddingVertical: SPACING.md },
  row: { flexDirection: 'row', alignItems: 'flex-end', gap: SPACING.sm },
  field: { flex: 1 },
});
