import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useBusy } from '../../core/hooks/useBusy';
import { useDraft } from '../../core/hooks/useDraft';
import { tell } from '../../core/tell';
import { newId } from '../../core/text/ids';
import { Polls } from '../../data/events/night/polls';
import { refusalText } from '../../data/kit/refusal';
import { RADIUS, SPACING, useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { Text } from '../../ui/Text';
import { TextField } from '../../ui/TextField';
import { ToggleRow } from '../../ui/ToggleRow';
import { useArrived } from '../useArrived';
import { OptionFields } from './OptionFields';
import { readPoll } from './readPoll';

interface CreatePollFormProps {
  eventId: string;
  userId: string;
  /** What is asked already. */
  polls: readonly { id: string }[];
  onCreated: () => void;
  onCancel: () => void;
}

/** The event's team asks everybody something. What was typed outlives a look at another tab. */
export function CreatePollForm({ eventId, userId, polls, onCreated, onCancel }: CreatePollFormProps) {
  const roles = useRoles();
  const [question, setQuestion] = useState('');
  const [options, setOptions] = useState(['', '']);
  const [allow_multi_choice, setMany] = useState(false);
  const [isSending, startSending, endSending] = useBusy();
  // An attempt whose answer was lost may have been stored.
  const [id, setId] = useState(newId);
  const isTyped = [question, ...options].some((text) => text.trim());
  const { clearDraft } = useDraft(
    `draft:poll:${userId}:${eventId}`,
    () => (isTyped ? { id, question, options, allow_multi_choice } : {}),
    (kept) => {
      if (polls.some((poll) => poll.id === kept.id)) return;
      setId(kept.id ?? id);
      setQuestion(kept.question ?? '');
      setOptions(kept.options ?? options);
      setMany(!!kept.allow_multi_choice);
    },
  );

  const finish = () => {
    clearDraft();
    onCreated();
  };
  useArrived({ id, isSending, rows: polls }, finish);

  const post = async () => {
    const poll = readPoll(question, options);
    if (!poll.question) return tell('Question required', 'error');
    if (poll.options.length < 2) return tell('At least 2 options required', 'error');
    if (!startSending()) return;
    try {
      await Polls.askOnTab({ id, event_id: eventId, ...poll, allow_multi_choice }, userId);
      finish();
    } catch (error) {
      tell(`Could not create poll. ${refusalText(error) ?? 'Try again.'}`, 'error');
      endSending();
    }
  };

  const cancel = () => {
    clearDraft();
    onCancel();
  };

  return (
    <View style={[styles.form, { backgroundColor: roles.fill }]}>
      <Text variant="cardTitle">New Poll</Text>
      <TextField
        hideLabel
        label="Question"
        placeholder="Ask your question..."
        maxLength={200}
        value={question}
        onChangeText={setQuestion}
      />
      <OptionFields
        options={options}
        onChange={setOptions}
        most={6}
        letters={100}
        placeholder={(number) => `Option ${number}`}
      />
      <ToggleRow title="Allow multiple choices" value={allow_multi_choice} onChange={setMany} />
      <View style={styles.buttons}>
        <Button kind="secondary" label="Cancel" onPress={cancel} style={styles.button} />
        <Button label="Post Poll" busy={isSending} onPress={() => void post()} style={styles.button} />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  form: { borderRadius: RADIUS.glass, padding: SPACING.md, gap: SPACING.sm },
  buttons: { flexDirection: 'row', gap: SPACING.sm },
  button: { flex: 1 },
});
