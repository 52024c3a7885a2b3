import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { useBusy } from '../../core/hooks/useBusy';
import { tell } from '../../core/tell';
import { newId } from '../../core/text/ids';
import { Polls } from '../../data/events/night/polls';
import { refusalText } from '../../data/kit/refusal';
import type { ScheduleSlot } from '../../data/records';
import { SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { Group } from '../../ui/form/Group';
import { Sheet } from '../../ui/overlay/Sheet';
import { TextField } from '../../ui/TextField';
import { OptionFields } from '../polls/OptionFields';
import { readPoll } from '../polls/readPoll';
import { useArrived } from '../useArrived';

interface CreatePollModalProps {
  eventId: string;
  userId: string;
  /** What it asks about; null for the event as a whole. */
  slot: ScheduleSlot | null;
  /** What is asked already. */
  polls: readonly { id: string }[];
  onClose: (isCreated: boolean) => void;
}

/** Asks the crowd about the programme. */
export function CreatePollModal({ eventId, userId, slot, polls, onClose }: CreatePollModalProps) {
  const [question, setQuestion] = useState('');
  const [options, setOptions] = useState(['', '']);
  const [isSending, startSending, endSending] = useBusy();
  // An attempt whose answer was lost may have been stored.
  const [id] = useState(newId);
  const finish = () => {
    tell('Poll created! 🗳️', 'success');
    onClose(true);
  };
  useArrived({ id, isSending, rows: polls }, finish);

  const create = async () => {
    const poll = readPoll(question, options);
    if (!poll.question) return tell('Add a question first.', 'error');
    if (poll.options.length < 2) return tell('Need at least 2 options.', 'error');
    if (!startSending()) return;
    const asked = { id, event_id: eventId, ...poll };
    const answer = await Polls.askOnProgramme(asked, userId, slot).catch(refusalText);
    endSending();
    if (answer !== true) return tell(`Could not create poll — ${answer || 'try again.'}`, 'error');
    finish();
  };

  return (
    <Sheet
      title="Create a poll"
      caption={slot ? `for ${slot.time || '—'} — ${slot.title || slot.performer || ''}` : undefined}
      closeOnVeil={false}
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
      <Group label="Options (2–8)">
        <OptionFields
          options={options}
          onChange={setOptions}
          most={8}
          letters={80}
          placeholder={(number) => `Option ${number}…`}
        />
      </Group>
    </Sheet>
  );
}

const styles = StyleSheet.create({ question: { marginBottom: SPACING.lg } });
