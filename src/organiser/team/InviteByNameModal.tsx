/*
 * Lets a host tick which of their own names to go by and sends one invite request for the ticked
 * kinds. The read result decides which rows appear and supplies their numbers, while the ticked
 * keys drive the button's label and whether it can be pressed. `send` passes those same keys on;
 * success closes the sheet, and failure leaves it open with the ticks kept.
 */
import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { useBusy } from '../../core/hooks/useBusy';
import { showToast } from '../../core/toast';
import { countPeopleSharingNames, InviteManager, type SharedNameType } from '../../data/events/inviteManager';
import { useRead } from '../../data/kit/useRead';
import { openScreen, type ScreenProps } from '../../shell/screens';
import { useAuth } from '../../shell/session/useAuth';
import { SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { EmptyState } from '../../ui/EmptyState';
import { ListStates } from '../../ui/ListStates';
import { Sheet } from '../../ui/overlay/Sheet';
import { SharedNameRow } from './SharedNameRow';

/**
 * Row order on screen follows this order. The keys also index `terms` in the read result, so they
 * must match its field names.
 */
const NAME_TYPES: { key: SharedNameType; label: string; icon: string }[] = [
  { key: 'firstName', label: 'Same name', icon: 'user' },
  { key: 'surname', label: 'Same surname', icon: 'users' },
  { key: 'clan', label: 'Same clan', icon: 'award' },
];

const peopleCountText = (count: number) => `${count} ${count === 1 ? 'person' : 'people'}`;

/** Invites users who share a name with the host. The host only sees their number. */
export default function InviteByNameModal({ event, onClose }: ScreenProps<'inviteKin'>) {
  // Holds keys in the order they were ticked. The row's toggle removes a key that is present and
  // appends one that is not, so no key occurs twice.
  const [selectedNames, setSelectedNames] = useState<SharedNameType[]>([]);
  const [isSending, startSending, endSending] = useBusy();
  const { profile } = useAuth();
  // Joined into one string so that a changed profile name makes `useRead` read again. Missing
  // names leave empty places: a first name A and clan C without a surname give "A,,C", which
  // differs from "A,C,".
  const names = [profile?.first_name, profile?.surname, profile?.clan_name].join();
  const kin = useRead('kin', InviteManager.findKin, names);
  // A name type with a missing or empty term gets no row. Before the read has a value there are no
  // rows, which also hides the button.
  const rows = NAME_TYPES.filter(({ key }) => kin.value?.terms[key]);
  const count = kin.value ? countPeopleSharingNames(kin.value, selectedNames) : 0;

  const send = async () => {
    // Stops before any request when `startSending` refuses, so a second tap during a send does not
    // invite twice.
    if (!startSending()) return;
    const invited = await InviteManager.inviteKin(event.id, selectedNames);
    endSending();
    // `undefined` and 0 both count as failure. `null` must pass this check: it is a success
    // without a known number, and gets the general message below.
    if (invited === undefined || invited === 0) return showToast('Could not send invites.', 'error');
    showToast(invited === null ? 'Invitations sent 🎉' : `Invited ${peopleCountText(invited)} 🎉`, 'success');
    onClose();
  };

  // With nothing ticked the button asks for a choice. A count of 12 gives "Invite 12 people", and
  // a count of 0 gives a plain "Invite" that can still be pressed, because `disabled` looks at the
  // selection and not at the count.
  const button = !selectedNames.length
    ? 'Select people to invite'
    : count
      ? `Invite ${peopleCountText(count)}`
      : 'Invite';
  return (
    <Sheet
      title="Invite your people"
      caption={`Share ${event.title || 'this event'} with people who share your name`}
      onClose={onClose}
    >
      <ListStates
        state={kin.state}
        label="Your names"
        onRetry={kin.reload}
        empty={
          <EmptyState
            icon="user-x"
            title="Who are your people?"
            message="Add your name, surname and clan name in your profile first — then you can invite people who share them."
            action={{ label: 'Add my names', onPress: () => void openScreen('findMe', {}) }}
          />
        }
      >
        {rows.map(({ key, ...row }) => (
          <SharedNameRow
            key={key}
            {...row}
            name={kin.value?.terms[key] ?? ''}
            count={kin.value ? countPeopleSharingNames(kin.value, [key]) : 0}
            selected={selectedNames.includes(key)}
            onPress={() =>
              setSelectedNames((now) =>
                now.includes(key) ? now.filter((name) => name !== key) : [...now, key],
              )
            }
          />
        ))}
      </ListStates>
      {rows.length > 0 && (
        <Button
          wide
          label={button}
          disabled={!selectedNames.length}
          busy={isSending}
          onPress={() => void send()}
          style={styles.send}
        />
      )}
    </Sheet>
  );
}

const styles = StyleSheet.create({ send: { marginTop: SPACING.sm } });
