import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { useBusy } from '../../core/hooks/useBusy';
import { tell } from '../../core/tell';
import { countKin, InviteManager, type KinName } from '../../data/events/inviteManager';
import { useRead } from '../../data/kit/useRead';
import { type DoorProps, openDoor } from '../../shell/doors';
import { SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { EmptyState } from '../../ui/EmptyState';
import { ListStates } from '../../ui/ListStates';
import { Sheet } from '../../ui/overlay/Sheet';
import { KinRow } from './KinRow';

const NAMES: { key: KinName; label: string; icon: string }[] = [
  { key: 'firstName', label: 'Same name', icon: 'user' },
  { key: 'surname', label: 'Same surname', icon: 'users' },
  { key: 'clan', label: 'Same clan', icon: 'award' },
];

const people = (count: number) => `${count} ${count === 1 ? 'person' : 'people'}`;

/** Invites whoever shares a name with the event's author, who learns how many they are and never who. */
export default function InviteByNameModal({ event, onClose }: DoorProps<'inviteKin'>) {
  const [chosen, setChosen] = useState<KinName[]>([]);
  const [isSending, startSending, endSending] = useBusy();
  const kin = useRead('kin', InviteManager.findKin);
  const rows = NAMES.filter(({ key }) => kin.value?.terms[key]);
  const count = kin.value ? countKin(kin.value, chosen) : 0;

  const send = async () => {
    if (!startSending()) return;
    const invited = await InviteManager.inviteKin(event.id, chosen);
    endSending();
    if (invited === undefined || invited === 0) return tell('Could not send invites.', 'error');
    tell(invited === null ? 'Invitations sent 🎉' : `Invited ${people(invited)} 🎉`, 'success');
    onClose();
  };

  const button = !chosen.length ? 'Select people to invite' : count ? `Invite ${people(count)}` : 'Invite';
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
            action={{ label: 'Add my names', onPress: () => void openDoor('findMe', {}) }}
          />
        }
      >
        {rows.map(({ key, ...row }) => (
          <KinRow
            key={key}
            {...row}
            name={kin.value?.terms[key] ?? ''}
            count={kin.value ? countKin(kin.value, [key]) : 0}
            selected={chosen.includes(key)}
            onPress={() =>
              setChosen((now) => (now.includes(key) ? now.filter((one) => one !== key) : [...now, key]))
            }
          />
        ))}
      </ListStates>
      {rows.length > 0 && (
        <Button
          wide
          label={button}
          disabled={!chosen.length}
          busy={isSending}
          onPress={() => void send()}
          style={styles.send}
        />
      )}
    </Sheet>
  );
}

const styles = StyleSheet.create({ send: { marginTop: SPACING.sm } });
