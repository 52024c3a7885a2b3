/*
 * Lists who asks for a seat in one lift, and lets its driver accept or decline them or take the
 * whole lift off. An answer is laid over the read rows at once, then written through
 * useOptimistic, and a reload follows the write whether or not it was stored. statusOf merges the
 * readings with the local answers, and both the rows and the count of given seats go by it.
 * Cancelling runs apart from this with its own busy flag, and hands over to the board once it is
 * done.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useBusy } from '../../core/hooks/useBusy';
import { useOptimistic } from '../../core/hooks/useOptimistic';
import { tell } from '../../core/tell';
import { Lifts, type SeatRequest } from '../../data/events/night/lifts';
import { useRead } from '../../data/kit/useRead';
import { useEventNews } from '../../eventkit/useEventNews';
import { SPACING, useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { IconButton } from '../../ui/IconButton';
import { ListStates } from '../../ui/ListStates';
import { confirm } from '../../ui/overlay/ask';
import { Sheet } from '../../ui/overlay/Sheet';
import { PersonRow } from '../../ui/PersonRow';
import { useSteadyOrder } from '../../ui/useSteadyOrder';
import { SeatState } from './SeatState';
import { wayTo } from './wayTo';

/**
 * What a driver can answer. As 'pending' isn't among them, no answer can be taken back from here.
 */
type Reply = 'accepted' | 'declined';

interface Props {
  eventId: string;
  carpoolId: string;
  /** How many the driver offered. */
  seats: number;
  userId: string | null;
  /** The lift is off, and no longer on the board. */
  onCancelled: () => void;
  onClose: () => void;
}

/** Who asks for a seat in the viewer's own lift, for them to say yes or no. */
export function CarpoolDriverPanel({ eventId, carpoolId, seats, userId, onCancelled, onClose }: Props) {
  // The key names the viewer as well as the lift, so a reading made for one account isn't taken
  // for another's.
  const { state, value, reload } = useRead(`${carpoolId} ${userId}`, () => Lifts.requests(carpoolId));
  // An answer is final: a second tap gives none to the next one, who moves up.
  const { rows, touch } = useSteadyOrder(value ?? []);
  // Answers given in this panel, by request id. An undefined entry counts as no answer, which is
  // how an undo takes one back.
  const [replies, setReplies] = useState<Record<string, Reply | undefined>>({});
  const change = useOptimistic();
  const [isCancelling, startCancelling, endCancelling] = useBusy();
  useEventNews(eventId, 'lifts', reload);

  // A reading that is no longer pending wins; until then the local answer stands in. Read as
  // 'pending' and tapped 'accepted' gives 'accepted', while a request read as 'declined' stays so
  // whatever was tapped.
  const statusOf = ({ id, status }: SeatRequest) =>
    status === 'pending' ? (replies[id] ?? 'pending') : status;

  // The check for a full car goes through statusOf, so answers still on their way count as well.
  // With 3 seats, 2 riders read as accepted and 1 just tapped, 3 >= 3 holds and the next yes is
  // asked about first.
  async function respondToRequest({ id, profiles }: SeatRequest, reply: Reply) {
    // Several can ask for the last seat in one moment, and each yes is a promise.
    const isFull = rows.filter((row) => statusOf(row) === 'accepted').length >= seats;
    const question = {
      title: 'All seats are given',
      message: `You offered ${seats === 1 ? '1 seat' : `${seats} seats`}. Is there room for @${profiles?.username || 'Rider'} too?`,
      action: 'Take along',
    };
    // Declining takes no seat, so it needs no question. A full car is no bar either, as the driver
    // may know of room for one more. Backing out leaves the request pending, with nothing written.
    if (reply === 'accepted' && isFull && !(await confirm(question))) return;
    const isStored = await change({
      key: id,
      isOnce: true,
      // Builds on the latest map, so that answers to two riders in quick succession don't
      // overwrite each other.
      apply: () => setReplies((now) => ({ ...now, [id]: reply })),
      write: () => Lifts.answer(id, userId ?? '', reply),
      undo: () => setReplies((now) => ({ ...now, [id]: undefined })),
      message: 'Could not update request',
    });
    // Where only the answer was lost it is done after all.
    if (!isStored) return reload();
    if (reply === 'accepted') tell('Rider accepted!', 'success');
    else tell('Request declined', 'info');
    // Who is taken along goes by their name now.
    reload();
  }

  // Asks, writes, and closes only on success: after a failure the panel stays open for another
  // try. onCancelled is what closes it and reloads the board.
  async function cancelLift() {
    const isSure = await confirm({
      title: 'Take this lift off?',
      message: 'Your riders get a ping that it is off.',
      action: 'Take it off',
      danger: true,
    });
    // The flag is taken after the question, so backing out doesn't leave the button busy.
    if (!isSure || !startCancelling()) return;
    const isCancelled = await Lifts.cancel(carpoolId);
    // Released before the result is looked at, so that the button works again after a failure too.
    endCancelling();
    if (!isCancelled) return tell('Your lift is still on. Check your connection and try again.', 'error');
    tell('Your lift is off', 'success');
    onCancelled();
  }

  return (
    <Sheet
      title="Rider Requests"
      onClose={onClose}
      footer={
        <Button
          kind="dangerSoft"
          icon="x-circle"
          label="Take this lift off"
          busy={isCancelling}
          onPress={() => void cancelLift()}
        />
      }
    >
      <View {...touch} style={styles.list}>
        <ListStates state={state} empty="No requests yet." label="Requests" onRetry={reload}>
          {rows.map((request) => (
            <Rider
              key={request.id}
              request={request}
              status={statusOf(request)}
              onReply={(reply) => void respondToRequest(request, reply)}
            />
          ))}
        </ListStates>
      </View>
    </Sheet>
  );
}

interface RiderProps {
  request: SeatRequest;
  status: SeatRequest['status'];
  onReply: (reply: Reply) => void;
}

/**
 * One request as a row, with buttons only while its status is pending. Both button labels carry
 * the name, so that each says whom it answers; without a username they say 'Rider'.
 */
function Rider({ request: { profiles }, status, onReply }: RiderProps) {
  const roles = useRoles();
  const name = profiles?.username || 'Rider';
  const button = (icon: string, label: string, color: string, reply: Reply) => (
    <IconButton
      icon={icon}
      label={`${label} ${name}`}
      color={roles.softInk(color)}
      onPress={() => onReply(reply)}
      style={{ backgroundColor: roles.soft(color) }}
    />
  );
  return (
    <PersonRow
      avatar={{ name: profiles?.username ?? '?', url: profiles?.avatar_url, size: 40 }}
      title={`@${name}`}
      onPress={wayTo(profiles)?.open}
      end={
        status === 'pending' ? (
          <View style={styles.buttons}>
            {button('x', 'Decline', roles.danger, 'declined')}
            {button('check', 'Accept', roles.success, 'accepted')}
          </View>
        ) : (
          <SeatState status={status} />
        )
      }
    />
  );
}

const styles = StyleSheet.create({
  list: { gap: SPACING.sm, paddingBottom: SPACING.lg },
  buttons: { flexDirection: 'row', gap: SPACING.sm },
});
