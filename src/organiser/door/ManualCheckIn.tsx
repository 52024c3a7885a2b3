import { useRef, useState } from 'react';
import { StyleSheet, type TextInputInstance, View } from 'react-native';
import { useBusy } from '../../core/hooks/useBusy';
import { useNow } from '../../core/hooks/useMinute';
import { tell } from '../../core/tell';
import { grouped } from '../../core/text/grouped';
import { type Arrival, Door } from '../../data/events/door/door';
import type { ListedGuest } from '../../data/events/door/guestList';
import { ticketReference } from '../../data/events/door/ticketCode';
import type { EventCounts } from '../../data/events/eventCounts';
import { isDoorShut } from '../../data/events/eventHours';
import type { Event } from '../../data/records';
import { selectAll } from '../../device/selectAll';
import { SPACING, useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { IconButton } from '../../ui/IconButton';
import { confirm } from '../../ui/overlay/ask';
import { Pill } from '../../ui/Pill';
import { Text } from '../../ui/Text';
import { TextField } from '../../ui/TextField';
import { useGuestList } from '../useGuestList';
import { GuestPages } from './GuestPages';
import { ResultLine } from './ResultLine';
import { useAdmission } from './useAdmission';
import { TYPED } from './verdict';

interface ManualCheckInProps {
  event: Event;
  counts: EventCounts | undefined;
  /** The keyboard leaves little room: the heading makes way for the verdict. */
  isLow?: boolean;
  onArrival: (guest: Arrival) => void;
  /** `door` is how many are in now. */
  onUndone: (guest: ListedGuest, door: number) => void;
}

/**
 * For guests whose phone is dead: by name or reference. At a desk with the keyboard alone: type, Enter, next. Once the
 * door is shut, it only says who came.
 */
export function ManualCheckIn({ event, counts, isLow, onArrival, onUndone }: ManualCheckInProps) {
  const eventId = event.id;
  const roles = useRoles();
  const isOver = useNow((now) => isDoorShut(event, now));
  const [text, setText] = useState('');
  const field = useRef<TextInputInstance>(null);
  const typed = text.trim().replace(/^[#@]/, '').trim();
  const guests = useGuestList(eventId, { text: typed, status: 'going' });
  const { verdict, isBusy, admit, clear } = useAdmission((guest) => {
    onArrival(guest);
    const { user_id, admitted_at: checked_in_at } = guest;
    guests.change((row) => (row.user_id === user_id ? { ...row, checked_in_at } : row));
  });
  const [isUndoing, startUndoing, endUndoing] = useBusy();
  const undo = async (guest: ListedGuest) => {
    const isSure = await confirm({
      title: `Undo the check-in of @${guest.username}?`,
      message: 'They count as not here yet, and can be checked in again.',
      action: 'Undo',
    });
    if (!isSure || !startUndoing()) return;
    const result = await Door.undo(eventId, guest);
    endUndoing();
    if ('refusal' in result)
      return tell(result.refusal ?? 'The check-in could not be undone. Try again.', 'error');
    if (!isBusy) clear();
    guests.change((row) => (row.id === guest.id ? { ...row, checked_in_at: null } : row));
    onUndone(guest, result.door);
    // The list may have been outdated: then the guest was checked in again meanwhile, and still is.
    guests.reload();
  };

  const doCheckIn = async () => {
    // While nobody answers, whoever stands there may be asked about again, or the next one.
    if (!typed || (isBusy && !verdict)) return;
    // The next name is typed over this one, whether or not it has been answered by then.
    field.current?.focus();
    if (field.current) selectAll(field.current, text);
    const ask = () => Door.byName(eventId, typed);
    const result = await admit({ eventId, guest: typed, ask, words: TYPED });
    if (result?.ok) setText((now) => (now === text ? '' : now));
  };
  const choose = ({ username }: ListedGuest) => {
    // What was said of the guest before; whoever is still being asked about goes on.
    if (!isBusy) clear();
    setText(`@${username}`);
    field.current?.focus();
  };

  return (
    <GuestPages
      guests={guests}
      empty={typed ? 'Nobody on the guest list matches.' : 'Nobody is going yet.'}
      caption={({ id }) => ticketReference(id)}
      end={({ checked_in_at }) =>
        checked_in_at ? (
          <Pill small icon="check" label="IN" color={roles.success} selected />
        ) : (
          <Text variant="label" color="muted">
            {isOver ? 'Not checked in' : 'Pending'}
          </Text>
        )
      }
      standing={({ checked_in_at }) => (checked_in_at ? 'in' : isOver ? 'not checked in' : 'pending')}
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
                kind={typed ? 'solid' : 'fill'}
                icon="check"
                label="Check in"
                size={48}
                busy={isBusy && !verdict}
                disabled={!typed}
                onPress={() => void doCheckIn()}
              />
            )}
          </View>
          {verdict && <ResultLine result={verdict} />}
          <Text variant="over">
            {`CHECKED IN — ${counts ? `${grouped(counts.door)} / ${grouped(counts.going)}` : '—'}`}
          </Text>
        </View>
      }
    />
  );
}

const styles = StyleSheet.create({
  top: { gap: SPACING.md, paddingVertical: SPACING.md },
  row: { flexDirection: 'row', alignItems: 'flex-end', gap: SPACING.sm },
  field: { flex: 1 },
});
