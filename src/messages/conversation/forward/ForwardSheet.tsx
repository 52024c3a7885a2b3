/*
 * Lists the user's other conversations and sends the prepared text to the one that is pressed. The
 * text arrives finished from SelectionBar, and the message goes directly through MessageManager,
 * not through the outbox, so the sheet itself reports success or failure. A success calls onDone,
 * which ends the selection; a failure leaves the sheet open for another try.
 */
import { useRef, useState } from 'react';
import { ActivityIndicator } from 'react-native';
import { newId } from '../../../core/text/ids';
import { messageOf } from '../../../core/text/mask';
import { useRead } from '../../../data/kit/useRead';
import { type Conversation, MessageManager } from '../../../data/messages/messageManager';
import { SEND_FAILED } from '../../../data/messages/sendMessage';
import { useColors } from '../../../theme';
import { ListStates } from '../../../ui/ListStates';
import { Sheet } from '../../../ui/overlay/Sheet';
import { PersonRow } from '../../../ui/PersonRow';
import { useToast } from '../../../ui/toast/ToastProvider';

interface Props {
  text: string;
  userId: string;
  partnerId: string;
  /** Called after the messages are sent. */
  onDone: () => void;
  onClose: () => void;
}

/** Sends the selected messages to another conversation. */
export function ForwardSheet({ text, userId, partnerId, onDone, onClose }: Props) {
  const colors = useColors();
  const toast = useToast();
  // Id of the person being sent to, or null when idle.
  const [sendingTo, setSendingTo] = useState<string | null>(null);
  // Reuse the id when sending to the same person again: an earlier request may have succeeded.
  const ids = useRef(new Map<string, string>());
  const { state, value, reload } = useRead(userId, () => MessageManager.getConversations(userId));
  // The conversation that the messages come from is left out.
  const otherConversations = value?.filter((conversation) => conversation.partnerId !== partnerId) ?? [];

  const shareWith = async ({ partnerId: target, partner }: Conversation) => {
    // While one send is running, presses on any row are ignored.
    if (sendingTo) return;
    const id = ids.current.get(target) ?? newId();
    // The id is stored before sending, so that a retry after a failure finds it. The map lasts as
    // long as the sheet is mounted.
    ids.current.set(target, id);
    setSendingTo(target);
    try {
      await MessageManager.send(userId, target, text, { _pregenId: id });
      toast.show(`Shared selected messages to @${partner.username || 'Raroz'}!`, 'success');
      onDone();
    } catch (error) {
      // The general send failure is replaced by a neutral text, as in the message outbox, where
      // the wording must not reveal a block. Other errors show their own message.
      const why = error ? messageOf(error) : 'Unknown error';
      toast.show(`Failed to share messages: ${why === SEND_FAILED ? 'Please try again' : why}`, 'error');
      // Only a failure unlocks the rows. After a success they stay locked until onDone removes the
      // sheet, so the text can't go to a second person by accident.
      setSendingTo(null);
    }
  };

  return (
    <Sheet title="Forward selected messages to..." maxHeight={0.7} onClose={onClose}>
      <ListStates
        state={state}
        label="Conversations"
        empty="No other active conversations found."
        onRetry={reload}
      >
        {otherConversations.map((conversation) => {
          // The spinner compares this id with sendingTo, which holds a partnerId; both have to
          // name the same person.
          const { id, username, avatar_url: url } = conversation.partner;
          return (
            <PersonRow
              key={id}
              avatar={{ name: username, url, size: 40, background: colors.surface }}
              title={`@${username || 'Raroz'}`}
              accessibilityLabel={`Share with ${username || 'Raroz'}`}
              end={sendingTo === id && <ActivityIndicator size={20} color={colors.primaryInk} />}
              onPress={() => void shareWith(conversation)}
            />
          );
        })}
      </ListStates>
    </Sheet>
  );
}
