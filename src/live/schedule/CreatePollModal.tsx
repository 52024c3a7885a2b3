import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { useBusy } from '../../core/hooks/useBusy';
import { newId } from '../../core/text/ids';
import { showToast } from '../../core/toast';
import { Polls } from '../../data/events/night/polls';
import type { ScheduleSlot } from '../../data/records';
import { SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { FieldGroup } from '../../ui/form/FieldGroup';
import { Sheet } from '../../ui/overlay/Sheet';
import { TextField } from '../../ui/TextField';
import { normalizePoll } from '../polls/normalizePoll';
import { PollOptionFields } from '../polls/PollOptionFields';
import { useLateConfirmation } from '../useLateConfirmation';

interface CreatePollModalProps {
  eventId: string;
  userId: string;
  /** Slot the poll is about, or null for the whole event. */
  slot: ScheduleSlot | null;
  /** Existing polls, to recognize this one if its response was lost. */
  polls: readonly { id: string }[];
  onClose: (isCreated: boolean) => void;
}

/** Form to create a poll about the programme. */
export function CreatePollModal({ eventId, userId, slot, polls, onClose }: CreatePollModalProps) {
  const [question, setQuestion] = useState('');
  const [options, setOptions] = useState(['', '']);
  const [isSending, startSending, endSending] = useBusy();
  // A retry uses the same id, since the first attempt may have been stored.
  const [id] = useState(newId);
  const handlePosted = () => {
    showToast('Poll created! 🗳️', 'success');
    onClose(true);
  };
  useLateConfirmation({ id, isSending, rows: polls }, handlePosted);

  const create = async () => {
    const poll = normalizePoll(question, options);
    if (!poll.question) return showToast('Add a question first.', 'error');
    if (poll.options.length < 2) return showToast('Need at least 2 options.', 'error');
    if (!startSending()) return;
    const newPoll = { id, event_id: eventId, ...poll };
    const { isStored, reason } = await Polls.askOnProgramme(newPoll, userId, slot);
    endSending();
    if (!isStored) return showToast(`Could not create poll — ${reason || 'try again.'}`, 'error');
    handlePosted();
  };

  return (
    <Sheet
      title="Create a poll"
      caption={slot ? `for ${slot.time || '—'} — ${slot.title || slot.performer || ''}` : undefined}
      closeOnBackdrop={false}
      isUnsaved={!!(question + options.join('')) && !isSending}
      onClose={() => onClose(false)}
      footer={<Button wide label="Launch poll 🗳️" busy={isSending} onPress={() => void create()} />}
    >
      <TextField
        label="Your question *"
        placeholder={`e.g. ${slot?.performer ? `What should ${slot.performer} play first?` : 'Which artist should perform next?'}`}
        multiline
        maxLength={140}
        value={question}
        onChangeText={setQuestion}
        style={styles.question}
      />
      <FieldGroup label="Options (2–8)">
        <PollOptionFields
          options={options}
          onChange={setOptions}
          maxOptions={8}
          maxLength={80}
          placeholder={(number) => `Option ${number}…`}
        />
      </FieldGroup>
    </Sheet>
  );
}

const styles = StyleSheet.create({ question: { marginBottom: SPACING.lg } });
