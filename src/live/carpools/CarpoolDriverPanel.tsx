import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useBusy } from '../../core/hooks/useBusy';
import { useOptimisticWrite } from '../../core/hooks/useOptimisticWrite';
import { showToast } from '../../core/toast';
import { Carpools, type SeatRequest } from '../../data/events/night/carpools';
import { useRead } from '../../data/kit/useRead';
import { useEventBroadcasts } from '../../eventkit/useEventBroadcasts';
import { SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { IconButton } from '../../ui/IconButton';
import { ListStates } from '../../ui/ListStates';
import { showConfirm } from '../../ui/overlay/prompts';
import { Sheet } from '../../ui/overlay/Sheet';
import { PersonRow } from '../../ui/PersonRow';
import { useStableOrder } from '../../ui/useStableOrder';
import { contactActionFor } from './contactActionFor';
import { SeatStatusText } from './SeatStatusText';

type SeatDecision = 'accepted' | 'declined';

interface Props {
  eventId: string;
  carpoolId: string;
  /** Number of seats offered by the driver. */
  seats: number;
  userId: string | null;
  /** Called after the carpool was cancelled and removed from the board. */
  onCancelled: () => void;
  onClose: () => void;
}

/** Seat requests for the viewer's carpool, to accept or decline. */
export function CarpoolDriverPanel({ eventId, carpoolId, seats, userId, onCancelled, onClose }: Props) {
  const { state, value, reload } = useRead(`${carpoolId} ${userId}`, () => Carpools.requests(carpoolId));
  // Keep the order: responses are final, and a second tap must not hit the row that moves up.
  const { rows, touch } = useStableOrder(value ?? []);
  const [replies, setReplies] = useState<Record<string, SeatDecision | undefined>>({});
  const change = useOptimisticWrite();
  const [isCancelling, startCancelling, endCancelling] = useBusy();
  useEventBroadcasts(eventId, 'lifts', reload);

  const statusOf = ({ id, status }: SeatRequest) =>
    status === 'pending' ? (replies[id] ?? 'pending') : status;

  async function respondToRequest({ id, profiles }: SeatRequest, reply: SeatDecision) {
    // Several riders may request the last seat at once, so confirm before overbooking.
    const isFull = rows.filter((row) => statusOf(row) === 'accepted').length >= seats;
    const question = {
      title: 'All seats are taken',
      message: `You offered ${seats === 1 ? '1 seat' : `${seats} seats`}. Is there room for @${profiles?.username || 'Rider'} too?`,
      action: 'Take along',
    };
    if (reply === 'accepted' && isFull && !(await showConfirm(question))) return;
    const isStored = await change({
      key: id,
      isOnce: true,
      apply: () => setReplies((now) => ({ ...now, [id]: reply })),
      write: () => Carpools.answer(id, userId ?? '', reply),
      undo: () => setReplies((now) => ({ ...now, [id]: undefined })),
      message: 'Could not update request',
    });
    // Reload: the request may have succeeded although its response was lost.
    if (!isStored) return reload();
    if (reply === 'accepted') showToast('Rider accepted!', 'success');
    else showToast('Request declined', 'info');
    // Reload: accepted riders are shown by name.
    reload();
  }

  async function cancelLift() {
    const isConfirmed = await showConfirm({
      title: 'Take this lift off?',
      message: 'Your riders get a ping that it is off.',
      action: 'Take it off',
      danger: true,
    });
    if (!isConfirmed || !startCancelling()) return;
    const isCancelled = await Carpools.cancel(carpoolId);
    endCancelling();
    if (!isCancelled)
      return showToast('Your lift is still on. Check your connection and try again.', 'error');
    showToast('Your lift is off', 'success');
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
            <SeatRequestRow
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

interface SeatRequestRowProps {
  request: SeatRequest;
  status: SeatRequest['status'];
  onReply: (reply: SeatDecision) => void;
}

function SeatRequestRow({ request: { profiles }, status, onReply }: SeatRequestRowProps) {
  const colors = useColors();
  const name = profiles?.username || 'Rider';
  const button = (icon: string, label: string, color: string, reply: SeatDecision) => (
    <IconButton
      icon={icon}
      label={`${label} ${name}`}
      color={colors.softInk(color)}
      onPress={() => onReply(reply)}
      style={{ backgroundColor: colors.soft(color) }}
    />
  );
  return (
    <PersonRow
      avatar={{ name: profiles?.username ?? '?', url: profiles?.avatar_url, size: 40 }}
      title={`@${name}`}
      onPress={contactActionFor(profiles)?.open}
      end={
        status === 'pending' ? (
          <View style={styles.buttons}>
            {button('x', 'Decline', colors.danger, 'declined')}
            {button('check', 'Accept', colors.success, 'accepted')}
          </View>
        ) : (
          <SeatStatusText status={status} />
        )
      }
    />
  );
}

const styles = StyleSheet.create({
  list: { gap: SPACING.sm, paddingBottom: SPACING.lg },
  buttons: { flexDirection: 'row', gap: SPACING.sm },
});
