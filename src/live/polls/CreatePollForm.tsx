/*
 * Collects a question and its options, posts them as one poll and keeps unfinished input as a
 * draft per user and event. Typing changes only local state; posting normalizes and checks it,
 * then sends it under the id of the attempt. A direct answer and a late confirmation share one
 * handler, which clears the draft before telling the parent. A failed attempt leaves the input and
 * the id in place for a retry.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useBusy } from '../../core/hooks/useBusy';
import { useDraft } from '../../core/hooks/useDraft';
import { newId } from '../../core/text/ids';
import { showToast } from '../../core/toast';
import { Polls } from '../../data/events/night/polls';
import { RADIUS, SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { Text } from '../../ui/Text';
import { TextField } from '../../ui/TextField';
import { ToggleRow } from '../../ui/ToggleRow';
import { useLateConfirmation } from '../useLateConfirmation';
import { normalizePoll } from './normalizePoll';
import { PollOptionFields } from './PollOptionFields';

interface CreatePollFormProps {
  eventId: string;
  userId: string;
  /** Existing polls, to recognize a draft that was already posted. */
  polls: readonly { id: string }[];
  onCreated: () => void;
  onCancel: () => void;
}

/** Form for the event's team to create a poll. Its draft survives switching tabs. */
export function CreatePollForm({ eventId, userId, polls, onCreated, onCancel }: CreatePollFormProps) {
  const colors = useColors();
  const [question, setQuestion] = useState('');
  const [options, setOptions] = useState(['', '']);
  const [allowsMultipleChoices, setAllowsMultipleChoices] = useState(false);
  const [isSending, startSending, endSending] = useBusy();
  // Each attempt uses the same id, since an earlier one may have been stored although its response was lost.
  const [id, setId] = useState(newId);
  // Spaces alone don't count as input, nor does the switch for multiple choices, so such a form
  // yields an empty draft.
  const hasInput = [question, ...options].some((text) => text.trim());
  const { clearDraft } = useDraft(
    `draft:poll:${userId}:${eventId}`,
    () => (hasInput ? { id, question, options, allow_multi_choice: allowsMultipleChoices } : {}),
    (restored) => {
      // A stored poll with the draft's id means that the attempt succeeded. Restoring it would
      // offer the same poll again, so the form keeps its fresh id and empty fields.
      if (polls.some((poll) => poll.id === restored.id)) return;
      // The id returns together with the text, so a retry after switching tabs still belongs to
      // the earlier attempt.
      setId(restored.id ?? id);
      setQuestion(restored.question ?? '');
      setOptions(restored.options ?? options);
      setAllowsMultipleChoices(!!restored.allow_multi_choice);
    },
  );

  const handlePosted = () => {
    clearDraft();
    onCreated();
  };
  useLateConfirmation({ id, isSending, rows: polls }, handlePosted);

  const post = async () => {
    // The checks use the normalized poll and come before the busy state, so a refusal has nothing
    // to undo: 'Yes', ' Yes ' and an empty field shrink to one option and are refused.
    const poll = normalizePoll(question, options);
    if (!poll.question) return showToast('Question required', 'error');
    if (poll.options.length < 2) return showToast('At least 2 options required', 'error');
    if (!startSending()) return;
    const newPoll = { id, event_id: eventId, ...poll, allow_multi_choice: allowsMultipleChoices };
    const { isStored, reason } = await Polls.askOnTab(newPoll, userId);
    // Success leaves the form busy, since the handler makes the parent close it; the failure path
    // below has to end the busy state itself.
    if (isStored) return handlePosted();
    showToast(`Could not create poll. ${reason ?? 'Try again.'}`, 'error');
    endSending();
  };

  // Clears the draft first, or the abandoned text would come back when the form is opened again.
  const cancel = () => {
    clearDraft();
    onCancel();
  };

  return (
    <View style={[styles.form, { backgroundColor: colors.fill }]}>
      <Text variant="cardTitle">New Poll</Text>
      <TextField
        hideLabel
        label="Question"
        placeholder="Ask your question..."
        maxLength={200}
        value={question}
        onChangeText={setQuestion}
      />
      <PollOptionFields
        options={options}
        onChange={setOptions}
        maxOptions={6}
        maxLength={100}
        placeholder={(number) => `Option ${number}`}
      />
      <ToggleRow
        title="Allow multiple choices"
        value={allowsMultipleChoices}
        onChange={setAllowsMultipleChoices}
      />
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
